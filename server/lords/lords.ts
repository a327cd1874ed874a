import { DAY, MINUTE } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { attributesOf, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { settleEndedPeriods } from '../core/periods';
import { runSteps, runStepsInTurns, type Steps } from '../core/seconds';
import { grow } from './growth';
import { nameOf } from './names';
import { lifeOf } from './presence';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';

export interface Moment {
  server: GameServer;
  /** When he does it. After a rest of the server that is earlier than its own time. */
  now: number;
  /** Gives him the same numbers whenever the same time is lived. */
  random: () => number;
}

interface Habit {
  minutes: number;
  act: (lord: Player, moment: Moment) => void;
  lords: number;
}

const habits: Habit[] = [];

/** What every lord, or the first so many, does once in so many seconds, at least once a day; each of them at another time. */
export function addHabit(every: number, act: Habit['act'], lords = Infinity): void {
  habits.push({ minutes: Math.round(every / MINUTE), act, lords });
}

addHabit(DAY, (lord, { server, now }) => grow(lord, server.openedAt, now));

/** How many have come so far. */
export const countComputerPlayers = (server: GameServer): number => lifeOf(server).count;
export const computerPlayerAt = (server: GameServer, index: number): Player =>
  server.playerByUid(FIRST_COMPUTER_PLAYER + index)!;

/** Those who have come so far: a new world needs some seconds to make them all. */
export function computerPlayersOf(server: GameServer): Player[] {
  return Array.from({ length: countComputerPlayers(server) }, (_, i) => computerPlayerAt(server, i));
}

/** Nobody where the world has none. */
export function anyComputerPlayer(server: GameServer, random: () => number): Player | null {
  const count = countComputerPlayers(server);
  return count ? computerPlayerAt(server, Math.floor(random() * count)) : null;
}

const TRIES = 50;

/** One of those who fit. */
export function findComputerPlayer(
  server: GameServer,
  random: () => number,
  fits: (lord: Player) => boolean,
): Player | null {
  for (let i = 0; i < TRIES; i++) {
    const lord = anyComputerPlayer(server, random);
    if (!lord || fits(lord)) return lord;
  }
  return null;
}

/** Some are many times as strong as others: fewer would often miss by a fifth. */
const ASKED_FOR_POWER = 300;

/** What the power of a lord, or of one who fits, is in the middle; 0 where the world has none. */
export function meanPower(
  server: GameServer,
  random: () => number,
  fits: (lord: Player) => boolean = () => true,
): number {
  const some = Array.from({ length: ASKED_FOR_POWER }, () => findComputerPlayer(server, random, fits));
  const powers = some.flatMap((lord) => (lord ? attributesOf(lord)[POWER] : []));
  return powers.length ? powers.reduce((sum, one) => sum + one, 0) / powers.length : 0;
}

/** Makes the lords that are missing, and lives the minutes that have passed, of a long rest the last day. */
export function runHabits(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(living(server));
}

function* living(server: GameServer): Steps {
  // What they have done may be saved at each step, so their slice is asked for anew.
  while (lifeOf(server).count < server.lords) {
    const index = lifeOf(server).count++;
    const lord = server.addComputerPlayer(FIRST_COMPUTER_PLAYER + index);
    profileOf(lord).name = nameOf(index);
    grow(lord, server.openedAt, server.now);
    yield;
  }
  const life = lifeOf(server);
  // Else it is tried again in a minute.
  if (life.count > server.lords && !server.retireComputerPlayers(FIRST_COMPUTER_PLAYER + server.lords)) return;
  life.count = server.lords;
  const last = Math.floor(server.now / MINUTE);
  life.minute = Math.max(life.minute, last - DAY / MINUTE);
  while (life.minute < last) {
    lifeOf(server).minute++;
    for (const [i, habit] of habits.entries()) yield* liveMinute(server, life, habit, i);
    yield;
  }
}

function* liveMinute(
  server: GameServer,
  { minute, count }: { minute: number; count: number },
  { minutes, act, lords }: Habit,
  index: number,
): Steps {
  for (let i = minute % minutes; i < Math.min(count, lords); i += minutes) {
    const lord = server.playerByUid(FIRST_COMPUTER_PLAYER + i)!;
    const random = seeded(minute * 31 + i * 7919 + index);
    try {
      act(lord, { server, now: minute * MINUTE, random });
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

/** The last minute that each server has lived; all of them while it is at it. */
const lived = new WeakMap<GameServer, number>();

export async function goOn(server: GameServer): Promise<void> {
  const minute = Math.floor(server.now / MINUTE);
  if (lived.get(server)! >= minute) return;
  lived.set(server, Infinity);
  await runStepsInTurns(server, living(server));
  lived.set(server, minute);
}
