import { DAY } from '../../src/core/day';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Text } from '../../src/core/texts';
import { isRunning, rowsOf, type Run, stillRunning } from './schedule';
import { type RunProgress, runProgressOf, fillText, onActivity } from './state';
import { sendActivityChanges } from './activityChanges';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, ITEM, parseRewards } from '../player/rewards';

// Game in which players catch falling coins and other things. It runs in the client. At its end, the client requests
// the reward for what the player has caught, such as "1:12,3:2": twelve times the thing in row 1 of `HolidayCoin`, and
// twice that in row 3. `rewardForCatch` limits what is paid.

const THINGS_PER_GAME = 59;
/** Longest time of a game in seconds, with the countdown and the delay of the final request. */
const LONGEST_GAME_SECONDS = 70;

interface LastGame {
  game: number;
  rewardStr: string;
  /** Start of the event in which the last game was played. */
  start?: number;
  /** How many of each caught thing the event had paid when the game ended. */
  taken?: RunProgress['taken'];
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, {
  show: (_context, run, { taken }) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'HolidayCoin').values()].map(({ id, num }) => [
        id,
        { proc: String(taken[id] ?? 0), totalproc: String(num) },
      ]),
    ),
  }),
});

/** Gives the rewards for what the player has caught. `game` is the time at which his game began. */
on('ProtoActivity_ActivityHolidayDropRewardReq', ({ activityId, items, game }, context) => {
  const { server, player, now } = context;
  const lastGame = player.slice<LastGame>('coinGame', () => ({ game: 0, rewardStr: '' }));
  // The client repeats the request because it did not receive the reply.
  if (game && game === lastGame.game) return { rewardStr: lastGame.rewardStr };
  // A game pauses while its page is hidden. So it may have begun long ago, but at most a day.
  const began = Math.max(Math.min(game || now, now - LONGEST_GAME_SECONDS), now - DAY);
  // The event may have ended during the game.
  const run = stillRunning(context, activityId) ?? stillRunning({ server, now: began }, activityId);
  need(run?.define.panelid === PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, Text.IS_OVER);
  const isOver = !isRunning(run, now);
  // The player's progress in an ended event may already have been deleted.
  const taken = isOver ? { ...(lastGame.start === run.start && lastGame.taken) } : runProgressOf(player, run).taken;
  const rewardStr = rewardForCatch(run, taken, items);
  Object.assign(lastGame, { game, rewardStr, start: run.start, taken: { ...taken } });
  if (parseRewards(rewardStr).length) give(context, rewardStr);
  if (!isOver) sendActivityChanges(context, run);
  return { rewardStr };
});

/** Reads the things that a player has caught: "id:count,…". Entries that are not valid are left out. */
function caughtThings(run: Run, items: string) {
  return items.split(',').flatMap((entry) => {
    const [id, count] = entry.split(':').map(Number);
    const thing = rowsOf(run, 'HolidayCoin').get(String(id));
    return thing && Number.isInteger(count) ? { id, count, thing } : [];
  });
}

/**
 * Reward for the things that a player has caught in one game. Pays for no more things than fall in a game, and for no
 * more of each thing than the event allows. `taken` counts the paid things of the whole event.
 */
function rewardForCatch(run: Run, taken: RunProgress['taken'], items: string): string {
  let mostInGame = THINGS_PER_GAME;
  const rewards: string[] = [];
  for (const { id, count, thing } of caughtThings(run, items)) {
    const { item, num: limitOfEvent, numev: itemsForEach } = thing;
    const paidBefore = taken[id] ?? 0;
    const paidCount = Math.min(count, mostInGame, limitOfEvent - paidBefore);
    if (paidCount <= 0) continue;
    mostInGame -= paidCount;
    taken[id] = paidBefore + paidCount;
    // In some rows, `item` is a placeholder for the activity's own coin.
    rewards.push(`${ITEM}:${fillText(item, run.define.itemid)}:${paidCount * itemsForEach}`);
  }
  return rewards.join(',');
}
