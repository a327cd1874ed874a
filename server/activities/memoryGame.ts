import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { rowsOf, type Run } from './schedule';
import { dayOfRun, startOfGameDay } from '../../src/core/day';
import { type RunProgress, onActivity } from './state';
import { gameDay } from '../core/daily';
import { need } from '../core/Refusal';
import { mergeRewards } from '../player/rewards';
import { withCoin } from './festival';

// The memory game of the festival: the player turns over cards to find pairs. Each day has another row of
// `HolidayCard`, with its own cards and two prizes: one for finding all pairs, and another one for doing so in few
// turns. Each prize is paid once a day. The game runs in the client, which claims the prizes when all pairs are found.

/** What a client claims when the player has found all pairs: he needed few turns for it, or many. */
const WON_IN_FEW_TURNS = 100;
const WON_IN_MANY_TURNS = 101;

/** Cards and prizes of the day on which the client received them. */
function boardOf(run: Run, { counters }: RunProgress) {
  const boards = [...rowsOf(run, 'HolidayCard').values()];
  // Before the activity begins, players see the cards of its first day.
  return boards[(dayOfRun(run.start, startOfGameDay(counters.day)) - 1) % boards.length];
}

onActivity(PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD, {
  isGame: true,
  /** The counters `every` and `perfect` are 1 if the player has won the first or second prize today. */
  show({ now }, run, progress) {
    const today = gameDay(now);
    const isNewDay = !(progress.counters.day >= today);
    if (isNewDay) Object.assign(progress.counters, { day: today, every: 0, perfect: 0, games: 0 });
    const tempId = boardOf(run, progress).id;
    const { day, every, perfect, games } = progress.counters;
    // Clients deal new cards when one of these values has changed. `refTime` changes with each game.
    return { counters: { tempId, every, perfect, refTime: 100 * day + games } };
  },
  /**
   * Pays the prizes when the player has found all pairs: one for any victory, another one for a victory in few turns.
   * He can play again, but gets each prize only once a day.
   */
  claim(_context, run, progress, result) {
    const { counters } = progress;
    // `show` sets `day` when the client receives its cards.
    const hasReceivedCards = !!counters.day;
    need([WON_IN_FEW_TURNS, WON_IN_MANY_TURNS].includes(result) && hasReceivedCards);
    const { rewards: prize, rewards1: prizeForFewTurns } = boardOf(run, progress);
    const prizes = [onceADay(counters, 'every', prize)];
    if (result === WON_IN_FEW_TURNS) prizes.push(onceADay(counters, 'perfect', prizeForFewTurns));
    counters.games++;
    return { row: result, reward: withCoin(mergeRewards(prizes), run) };
  },
});

/** Returns a prize, or '' if the player has already won it today. The counter `wonKey` remembers that. */
function onceADay(counters: RunProgress['counters'], wonKey: 'every' | 'perfect', prize: string): string {
  const isAlreadyWon = !!counters[wonKey];
  counters[wonKey] = 1;
  return isAlreadyWon ? '' : prize;
}
