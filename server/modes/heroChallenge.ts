import { BattleType } from '../../src/core/BattleType';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { isStageOf } from '../../src/pve/heroLadder/heroLadderRules';
import { type Run, rowsOf, needRunning, stillRunning } from '../activities/schedule';
import { type Deeds, deedsOf, onActivity, OPEN, TAKEN, sendActivityChanges } from '../activities/state';
import { needTeam } from '../battle/bans';
import { onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';

const PANELS = [PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE, PanelManageIdx.ACTIVITY_TIMELIMIT_ACT];
const TYPE = BattleType.COMBAT_TYPE_SJTZ;

const ladderOf = (run: Run) =>
  [...rowsOf(run, 'HeroChallenge_1').values()].filter((row) => isStageOf(row, run.plan.level1));
const nextStage = (run: Run, { taken }: Deeds) => ladderOf(run).find(({ id }) => !taken[id]);

for (const panel of PANELS)
  onActivity(panel, {
    show: (_context, run, { taken }) => ({
      rows: Object.fromEntries(ladderOf(run).map(({ id }) => [id, { status: taken[id] ? TAKEN : OPEN }])),
    }),
  });

/** Returns the running challenge with this activity id. Refuses any other activity. */
function needLadder(context: Context, activityId: number): Run {
  const run = needRunning(context, activityId);
  need(PANELS.includes(run.define.panelid));
  return run;
}

onBattle(TYPE, {
  open(context, instId, params) {
    const { player } = context;
    const run = needLadder(context, Number(params));
    const row = nextStage(run, deedsOf(player, run));
    need(row?.id === instId, Text.STAGES_BEFORE_FIRST);
    needTeam(player, TYPE, row.ban);
    return openStage(player, TYPE, instId, enemyOf(row));
  },
  stake(context, instId, params) {
    const stage = rowsOf(needLadder(context, Number(params)), 'HeroChallenge_1').get(String(instId))!;
    return { dropStr: stage.rewards };
  },
  end(context, { instId, stars, params, stake: { dropStr } }) {
    if (!stars) return;
    const run = stillRunning(context, Number(params));
    if (run) deedsOf(context.player, run).taken[instId] = 1;
    give(context, dropStr);
    if (run) sendActivityChanges(context, run);
    return { dropStr };
  },
});

/** The first hero in `herohead` leads the enemies. */
export const enemyOf = ({ id, herohead, powershow }: { id: number; herohead: string | number; powershow: number }) => ({
  stage: `challenge${id}`,
  level: Math.max(1, Math.round((powershow - 30_000) / 9700)),
  power: powershow,
  chief: Number(splitList(herohead)[0]),
});
