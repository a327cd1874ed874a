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
import { lifeOf as simulationOf } from './presence';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';

// Computer players, who fill the world. Their habits are what they do again and again. Once a minute the server lets
// some of them follow each habit.

export interface Moment {
  server: GameServer;
  /**
   * When the computer player acts, in server seconds. After a stop of the server this is earlier than the server's own
   * time.
   */
  now: number;
  /** Random numbers that are the same whenever the same minute is simulated. */
  random: () => number;
}

interface Habit {
  minutes: number;
  act: (lord: Player, moment: Moment) => void;
  lords: number;
}

const habits: Habit[] = [];

/**
 * Registers an action that each computer player does every `every` seconds, at most a day: after a long stop, only the
 * last day is simulated. With `lords`, only that many computer players do it.
 */
export function addHabit(every: number, act: Habit['act'], lords = Infinity): void {
  habits.push({ minutes: Math.round(every / MINUTE), act, lords });
}

addHabit(DAY, (lord, { server, now }) => grow(lord, server.openedAt, now));

/** The number of computer players that exist so far. */
export const countComputerPlayers = (server: GameServer): number => simulationOf(server).count;
export const computerPlayerAt = (server: GameServer, index: number): Player =>
  server.playerByUid(FIRST_COMPUTER_PLAYER + index)!;

/** All computer players that exist so far. A new world needs some seconds to create them. */
export function computerPlayersOf(server: GameServer): Player[] {
  return Array.from({ length: countComputerPlayers(server) }, (_, i) => computerPlayerAt(server, i));
}

/** A random computer player, or null if the world has none. */
export function anyComputerPlayer(server: GameServer, random: () => number): Player | null {
  const count = countComputerPlayers(server);
  return count ? computerPlayerAt(server, Math.floor(random() * count)) : null;
}

const MAX_TRIES = 50;

/** A random computer player for whom `fits` returns true. */
export function findComputerPlayer(
  server: GameServer,
  random: () => number,
  fits: (lord: Player) => boolean,
): Player | null {
  for (let i = 0; i < MAX_TRIES; i++) {
    const lord = anyComputerPlayer(server, random);
    if (!lord || fits(lord)) return lord;
  }
  return null;
}

/**
 * Number of computer players from which the average power is computed. Their power differs by a large factor, so the
 * average of a smaller sample would often be wrong by a fifth.
 */
const SAMPLE_SIZE = 300;

/** The average power of computer players for whom `fits` returns true; 0 if the world has none. */
export function meanPower(
  server: GameServer,
  random: () => number,
  fits: (lord: Player) => boolean = () => true,
): number {
  const sample = Array.from({ length: SAMPLE_SIZE }, () => findComputerPlayer(server, random, fits));
  const powers = sample.flatMap((lord) => (lord ? attributesOf(lord)[POWER] : []));
  return powers.length ? powers.reduce((sum, power) => sum + power, 0) / powers.length : 0;
}

/** The same minute always has the same random numbers, but they differ by player and habit. */
const randomFor = (minute: number, player: number, habit: number) => seeded(minute * 31 + player * 7919 + habit);

/**
 * Lets some of the computer players follow a habit in one minute, so that they do not all act at the same time. For a
 * habit of every 60 minutes, these are every sixtieth player. Other work of the server can run after each player.
 */
function* simulateMinute(
  server: GameServer,
  { minute, count: allPlayers }: { minute: number; count: number },
  { minutes: minutesBetween, act, lords: mostPlayers }: Habit,
  habitIndex: number,
): Steps {
  const playerCount = Math.min(allPlayers, mostPlayers);
  const firstPlayer = minute % minutesBetween;
  for (let playerIndex = firstPlayer; playerIndex < playerCount; playerIndex += minutesBetween) {
    const lord = computerPlayerAt(server, playerIndex);
    const random = randomFor(minute, playerIndex, habitIndex);
    try {
      act(lord, { server, now: minute * MINUTE, random });
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

/**
 * The steps of `runHabits`: creates missing computer players, removes surplus ones, and lets all of them act for each
 * minute that has passed. Other work of the server can run at each `yield`.
 */
function* simulate(server: GameServer): Steps {
  // The world may be saved at each `yield`. So `simulationOf` is called for each change: changes of an earlier result
  // would not be saved.
  while (simulationOf(server).count < server.lords) {
    const index = simulationOf(server).count++;
    const lord = server.addComputerPlayer(FIRST_COMPUTER_PLAYER + index);
    profileOf(lord).name = nameOf(index);
    grow(lord, server.openedAt, server.now);
    yield;
  }

  const hasSurplus = simulationOf(server).count > server.lords;
  // If the surplus players cannot be removed now, the next simulation tries again.
  if (hasSurplus && !server.retireComputerPlayers(FIRST_COMPUTER_PLAYER + server.lords)) return;
  simulationOf(server).count = server.lords;

  const currentMinute = Math.floor(server.now / MINUTE);
  // After a long stop of the server, only the last day is simulated.
  simulationOf(server).minute = Math.max(simulationOf(server).minute, currentMinute - DAY / MINUTE);

  while (simulationOf(server).minute < currentMinute) {
    simulationOf(server).minute++;
    for (const [habitIndex, habit] of habits.entries())
      yield* simulateMinute(server, simulationOf(server), habit, habitIndex);
    yield;
  }
}

/**
 * Creates missing computer players and simulates the minutes that have passed. After a long stop only the last day is
 * simulated.
 */
export function runHabits(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(simulate(server));
}

/** The last minute that was simulated on each server; infinity while a simulation is running. */
const lastMinutes = new WeakMap<GameServer, number>();

export async function simulateInTurns(server: GameServer): Promise<void> {
  const minute = Math.floor(server.now / MINUTE);
  if (lastMinutes.get(server)! >= minute) return;
  lastMinutes.set(server, Infinity);
  await runStepsInTurns(server, simulate(server));
  lastMinutes.set(server, minute);
}
