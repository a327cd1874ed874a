import { DAY, GAME_DAY_START, HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { nextRound } from '../../src/events/counterattack/counterattackRules';
import type { GameServer } from '../core/GameServer';
import { setting, table } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';

// The counterattack: every eight weeks, NPC armies attack the cities for a day. Some time later all cities fall to the
// NPC legion.

/** The counterattack begins with this chapter of the server missions. The cities fall with the last chapter. */
const ATTACK_CHAPTER = 3;
const ROUNDS = 5;

type Clock = Pick<GameServer, 'now' | 'openedAt'>;

/** A cycle of the counterattack. All times are in server seconds. */
interface Cycle {
  number: number;
  /** Clients show the counterattack from this time on. */
  announced: number;
  /** Start of each round. */
  rounds: number[];
  lastRoundEnds: number;
  /** Clients show the counterattack until this time. */
  resultShownUntil: number;
  /** When all cities fall to the NPC legion. */
  citiesFall: number;
  nextCycleBegins: number;
}

/**
 * Day of the first attack after the server's opening, and the days from an attack to the fall of the cities. The cities
 * fall when the last chapter of the server missions ends.
 */
function calendar(): { dayOfAttack: number; daysToFall: number } {
  const chapters = [...table('ServerChapter').values()];
  const { day: dayOfAttack } = chapters[ATTACK_CHAPTER - 1];
  const lastChapter = chapters.at(-1)!;
  return { dayOfAttack, daysToFall: lastChapter.day + lastChapter.days - dayOfAttack };
}

/** Days between the starts of two counterattacks. */
const DAYS_BETWEEN_STARTS = 56;
/** The longest duration of a round. */
const ROUND_SECONDS = 1800;

/**
 * The current cycle, or the first one if none has begun: a day of NPC attacks, and some time later the fall of all
 * cities. With today's tables, NPC armies attack on day 24 after the server's opening, the cities fall on day 40, and
 * the next cycle begins on day 80.
 */
export function cycleOf({ now, openedAt }: Clock): Cycle {
  const { dayOfAttack, daysToFall } = calendar();
  const firstStart = midnight(openedAt) + dayOfAttack * DAY;
  const cycleSeconds = DAYS_BETWEEN_STARTS * DAY;
  const number = Math.max(0, Math.floor((now - firstStart) / cycleSeconds));
  const start = firstStart + number * cycleSeconds;
  const rounds = roundsFrom(start);
  const lastRoundEnds = rounds.at(-1)! + ROUND_SECONDS;
  return {
    number,
    announced: start,
    rounds,
    lastRoundEnds,
    resultShownUntil: lastRoundEnds + DAY,
    citiesFall: start + daysToFall * DAY + GAME_DAY_START,
    nextCycleBegins: start + cycleSeconds,
  };
}

/** Start of each round of a counterattack, in server seconds. `start`: midnight of its day. */
function roundsFrom(start: number): number[] {
  // "first hour,last hour,seconds between two rounds"
  const hours = setting(Setting.COUNTERATTACK_HOURS);
  const [firstHour] = splitList(hours).map(Number);
  const rounds = [start + firstHour * HOUR];
  while (rounds.length < ROUNDS) {
    const before = rounds.at(-1)!;
    rounds.push(nextRound(before, midnight(before), hours));
  }
  return rounds;
}

/** How often all cities have fallen to the NPC legion. */
export function resetsOf(clock: Clock): number {
  const { number, citiesFall } = cycleOf(clock);
  return number + Number(clock.now >= citiesFall);
}

/** Whether clients show the counterattack: from its announcement until a day after its last round. */
export function isResetShown(clock: Clock): boolean {
  const { announced, resultShownUntil } = cycleOf(clock);
  return clock.now >= announced && clock.now < resultShownUntil;
}

/** Start of the next round; undefined before the day of the counterattack and after its last round. */
export const roundAhead = (clock: Clock): number | undefined => {
  const { announced, rounds } = cycleOf(clock);
  return clock.now < announced ? undefined : rounds.find((start) => start > clock.now);
};

interface Attack {
  cycle: number;
  /** Number of rounds whose armies have set out. */
  marched: number;
  /** Groups that each player has defeated, by player uid. */
  kills: Record<string, number>;
  isPaid: boolean;
}

const noAttack = (): Attack => ({ cycle: -1, marched: 0, kills: {}, isPaid: false });

export const attackOf = ({ world }: Pick<GameServer, 'world'>): DeepReadonly<Attack> =>
  world.look('counterattack', noAttack);

/**
 * Whether the counterattack is running: it ends when its defenders have been paid. Clients show its prizes until then.
 */
export function isUnderWay(server: GameServer): boolean {
  const { cycle, isPaid } = attackOf(server);
  const isOver = isPaid && cycle === cycleOf(server).number;
  return isResetShown(server) && !isOver;
}

/** Returns the record of the current counterattack, which the caller may change. Replaces that of an earlier one. */
export function changeAttack(server: GameServer): Attack {
  const attack = server.world.slice('counterattack', noAttack);
  const { number } = cycleOf(server);
  return attack.cycle === number ? attack : Object.assign(attack, noAttack(), { cycle: number });
}

/** Adds the groups that players have defeated in one city. `defenders`: their number by player uid. */
export function countDefence(server: GameServer, defenders: Record<string, number>): void {
  const { kills } = changeAttack(server);
  for (const [uid, count] of Object.entries(defenders)) if (count) kills[uid] = (kills[uid] ?? 0) + count;
}
