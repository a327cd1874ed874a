import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { chapterOf, getRelChapterId } from '../../src/activity/treasureGround';
import { rowsOf, type Run } from '../activities/schedule';
import { claimPack, packState, sellPack } from '../activities/packs';
import { CLAIMABLE, type Deeds, type Granted, onActivity, OPEN, TAKEN } from '../activities/state';
import { countSince } from '../activities/steps';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { type Row, setting } from '../core/tables';

/** `grade` of the prize that opens the next chapter. */
const BEST_GRADE = 1;

const prizesOf = (run: Run, chapter: number) =>
  [...rowsOf(run, 'TreasureExp').values()].filter(({ type }) => type === chapter);

// Tasks and offers of the treasure exploration

type Extra = Row<'TreasureExpTask'>;
const TASK = 1;
const extras = (run: Run) => rowsOf(run, 'TreasureExpTask', 1);
const packOf = ({ id, recharge, rewards }: Extra) => ({ id, rechargeid: recharge, rewards });

function extraState(context: Context, run: Run, deeds: Deeds, extra: Extra) {
  if (extra.type !== TASK) return packState(deeds, packOf(extra));
  const count = countSince(context, run, deeds, extra.deed);
  const status = deeds.taken[extra.id] ? TAKEN : count >= extra.goal ? CLAIMABLE : OPEN;
  return { proc: String(Math.min(count, extra.goal)), totalproc: String(extra.goal), status };
}

function takeExtra(context: Context, run: Run, deeds: Deeds, extra: Extra): Granted {
  if (extra.recharge) return claimPack(deeds, packOf(extra));
  const { status } = extraState(context, run, deeds, extra);
  need(status === (extra.type === TASK ? CLAIMABLE : OPEN), Text.NOT_REACHED);
  if (extra.cost) pay(context, extra.cost);
  deeds.taken[extra.id] = 1;
  return { row: extra.id, reward: extra.rewards };
}

/**
 * The player digs at places. Each place holds one of the chapter's remaining prizes; `taken` stores the found prizes by
 * place.
 */
onActivity(ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION, {
  show(context, run, deeds) {
    const { taken, counters } = deeds;
    const spots = Object.entries(taken)
      .filter(([spot]) => !extras(run).has(spot))
      .map(([spot, prize]) => [spot, { proc: String(prize), totalproc: '1', status: TAKEN }]);
    const others = [...extras(run).values()].map((extra) => [extra.id, extraState(context, run, deeds, extra)]);
    return { rows: Object.fromEntries([...spots, ...others]), counters: { floor: counters.floor ?? 0 } };
  },
  claim(context, run, deeds, spot) {
    const { taken, counters } = deeds;
    const extra = extras(run).get(String(spot));
    if (extra) return takeExtra(context, run, deeds, extra);
    const chapter = chapterOf(spot);
    const prizes = prizesOf(run, chapter);
    const first = getRelChapterId(chapter, 1);
    need(spot >= first && spot < first + prizes.length && chapter <= (counters.floor ?? 0) + 1, Text.NOT_OPEN);
    need(!taken[spot], Text.CLAIMED);
    const found = Object.values(taken);
    const left = prizes.filter(({ id }) => !found.includes(id));
    pay(context, setting(Setting.DIG_COST));
    const prize = left[Math.floor(Math.random() * left.length)];
    taken[spot] = prize.id;
    if (prize.grade === BEST_GRADE) counters.floor = chapter;
    return { row: spot, reward: prize.rewards };
  },
  sell(_context, run, deeds, product, [id]) {
    const extra = extras(run).get(id);
    return sellPack(deeds, extra && packOf(extra), product);
  },
});
