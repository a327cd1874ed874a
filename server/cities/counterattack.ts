import { DAY, DAY_TURN, HOUR, midnight } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { nextRound } from '../../src/events/counterattack/counterattackRules';
import type { GameServer } from '../core/GameServer';
import { setting, table } from '../core/tables';

// Every eight weeks the land strikes back: for a day its armies march on the cities, and some time later all of them fall.

const EVERY = 56;
/** It begins with this chapter of the server's missions; the cities fall with the last one. */
const CHAPTER = 3;
const ROUNDS = 5;
/** The last round is over by then. */
const ROUND_SECONDS = 1800;

type Clock = Pick<GameServer, 'now' | 'openedAt'>;

/** Times in server seconds. */
interface Cycle {
  number: number;
  /** From then on everybody is told of it. */
  announced: number;
  rounds: number[];
  over: number;
  /** For so long its result can be looked at. */
  closes: number;
  reset: number;
  /** When the next one takes its place. */
  ends: number;
}

/** The one that goes on or was the last; before the first one, that one. */
export function cycleOf({ now, openedAt = now }: Clock): Cycle {
  const chapters = [...table('ServerChapter').values()];
  const first = midnight(openedAt) + chapters[CHAPTER - 1].day * DAY;
  const number = Math.max(0, Math.floor((now - first) / (EVERY * DAY)) || 0);
  const start = first + number * EVERY * DAY;
  const last = chapters.at(-1)!;
  const hours = setting(Setting.COUNTERATTACK_HOURS);
  const rounds = [start + Number(splitList(hours)[0]) * HOUR];
  while (rounds.length < ROUNDS) {
    const before = rounds.at(-1)!;
    rounds.push(nextRound(before, midnight(before), hours));
  }
  const over = rounds.at(-1)! + ROUND_SECONDS;
  return {
    number,
    announced: start,
    rounds,
    over,
    closes: over + DAY,
    reset: start + (last.day + last.days - chapters[CHAPTER - 1].day) * DAY + DAY_TURN,
    ends: start + EVERY * DAY,
  };
}

/** How often the world was thrown back. */
export function resetsOf(clock: Clock): number {
  const { number, reset } = cycleOf(clock);
  return number + Number(clock.now >= reset);
}

/** Also when it is over, for a while. */
export function isResetShown(clock: Clock): boolean {
  const { announced, closes } = cycleOf(clock);
  return clock.now >= announced && clock.now < closes;
}

/** The next round's time, on its day. */
export const roundAhead = (clock: Clock): number | undefined =>
  clock.now < cycleOf(clock).announced ? undefined : cycleOf(clock).rounds.find((at) => at > clock.now);

interface Attack {
  cycle: number;
  /** Rounds whose armies have marched. */
  marched: number;
  /** Groups that each lord has beaten. */
  kills: Record<string, number>;
  isPaid: boolean;
}

const nothing = (): Attack => ({ cycle: -1, marched: 0, kills: {}, isPaid: false });

export const attackOf = ({ world }: Pick<GameServer, 'world'>): Readonly<Attack> =>
  world.look('counterattack', nothing);

/** Until its defenders have been paid. Clients show its prizes so long. */
export function isUnderWay(server: GameServer): boolean {
  const { cycle, isPaid } = attackOf(server);
  return isResetShown(server) && !(isPaid && cycle === cycleOf(server).number);
}

/** What has happened in this cycle, to change it. */
export function changeAttack(server: GameServer): Attack {
  const own = server.world.slice('counterattack', nothing);
  const { number } = cycleOf(server);
  return own.cycle === number ? own : Object.assign(own, nothing(), { cycle: number });
}

export function countDefence(server: GameServer, defenders: Record<string, number>): void {
  const { kills } = changeAttack(server);
  for (const [uid, count] of Object.entries(defenders)) if (count) kills[uid] = (kills[uid] ?? 0) + count;
}
