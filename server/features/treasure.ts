/*
 * Runs an activity in which a player pays to dig at a place and draws at random one of the prizes
 * left in its chapter. `taken` serves both as the record of opened places and as the list of
 * prizes already gone, while `counters.floor` decides which chapters are open.
 */
import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { chapterOf, getRelChapterId } from '../../src/activity/treasureGround';
import { rowsOf, type Run } from '../activities/schedule';
import { onActivity, TAKEN } from '../activities/state';
import { need } from '../Refusal';
import { pay } from '../rewards';
import { setting } from '../tables';

const BEST = 1;

const prizesOf = (run: Run, chapter: number) =>
  [...rowsOf(run, 'TreasureExp').values()].filter(({ type }) => type === chapter);

/** Places to dig: each holds one of the prizes that its chapter has left. `taken` holds the prize by place. */
onActivity(ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION, {
  show: (_context, _run, { taken, counters }) => ({
    rows: Object.fromEntries(
      Object.entries(taken).map(([spot, prize]) => [spot, { proc: String(prize), totalproc: '1', status: TAKEN }]),
    ),
    counters: { floor: counters.floor ?? 0 },
  }),
  claim(context, run, { taken, counters }, spot) {
    const chapter = chapterOf(spot);
    const prizes = prizesOf(run, chapter);
    const first = getRelChapterId(chapter, 1);
    // A chapter has as many places as prizes, so a place not yet opened still finds one left. With
    // floor 1, chapters up to 2 are open.
    need(spot >= first && spot < first + prizes.length && chapter <= (counters.floor ?? 0) + 1, Text.NOT_OPEN);
    need(!taken[spot], Text.CLAIMED);
    const found = Object.values(taken);
    const left = prizes.filter(({ id }) => !found.includes(id));
    pay(context, setting(Setting.DIG_COST));
    const prize = left[Math.floor(Math.random() * left.length)];
    taken[spot] = prize.id;
    // Finding the best prize of chapter 2 sets the floor to 2, which opens chapter 3.
    if (prize.grade === BEST) counters.floor = chapter;
    return { row: spot, reward: prize.rewards };
  },
});
