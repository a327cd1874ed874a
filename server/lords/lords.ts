import { DAY, MINUTE } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { settleEndedPeriods } from '../core/periods';
import { runSteps, runStepsInTurns, type Steps } from '../core/seconds';
import { grow } from './growth';
import { nameOf } from './names';
import { simulationOf } from './presence';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { computerPlayerAt } from './computerPlayers';

// The simulation of the computer players ("lords"), who fill the world. A habit is something that they do again and
// again, such as a fight in the arena every eight hours. Subjects register habits with `addHabit`.
//
// `simulateInTurns`, which the server calls every second, runs `simulate` once a minute: it creates missing computer
// players and then lets some of them follow each habit. `computerPlayers` finds computer players.

/** When and with which random numbers a computer player follows a habit. */
export interface Moment {
  server: GameServer;
  /** Server seconds. After a stop of the server, the minutes since then are simulated, so this is in the past. */
  now: number;
  /** Random numbers that are the same whenever the same minute is simulated. */
  random: () => number;
}

interface Habit {
  /** Minutes after which the same computer player follows the habit again. */
  minutes: number;
  act: (computerPlayer: Player, moment: Moment) => void;
  /** Number of computer players who have the habit. */
  mostPlayers: number;
}

const habits: Habit[] = [];

/**
 * Registers an action that each computer player does every `every` seconds, at most a day: after a long stop, only the
 * last day is simulated. With `mostPlayers`, only that many computer players do it.
 */
export function addHabit(every: number, act: Habit['act'], mostPlayers = Infinity): void {
  habits.push({ minutes: Math.round(every / MINUTE), act, mostPlayers });
}

addHabit(DAY, (computerPlayer, { server, now }) => grow(computerPlayer, server.openedAt, now));

/** The last minute that was simulated on each server; infinity while a simulation is running. */
const lastMinutes = new WeakMap<GameServer, number>();

/** Simulates each new minute, in small steps between which the server answers requests. Called every second. */
export async function simulateInTurns(server: GameServer): Promise<void> {
  const minute = Math.floor(server.now / MINUTE);
  if (lastMinutes.get(server)! >= minute) return;
  lastMinutes.set(server, Infinity);
  await runStepsInTurns(server, simulate(server));
  lastMinutes.set(server, minute);
}

/** Simulates at once all minutes that have passed. For tests, which move the clock. */
export function runHabits(server: GameServer): void {
  // Every second the server does this itself, before it calls `simulateInTurns`.
  settleEndedPeriods(server);
  runSteps(simulate(server));
}

/**
 * Creates missing computer players, removes surplus ones, and lets all of them act for each minute that has passed.
 * Other work of the server can run at each `yield`.
 */
function* simulate(server: GameServer): Steps {
  // The world may be saved at each `yield`. So `simulationOf` is called for each change: changes of an earlier result
  // would not be saved.
  while (simulationOf(server).count < server.computerPlayers) {
    const index = simulationOf(server).count++;
    const computerPlayer = server.addComputerPlayer(FIRST_COMPUTER_PLAYER + index);
    profileOf(computerPlayer).name = nameOf(index);
    grow(computerPlayer, server.openedAt, server.now);
    yield;
  }

  const hasSurplus = simulationOf(server).count > server.computerPlayers;
  // If the surplus players cannot be removed now, the next simulation tries again.
  if (hasSurplus && !server.retireComputerPlayers(FIRST_COMPUTER_PLAYER + server.computerPlayers)) return;
  simulationOf(server).count = server.computerPlayers;

  const currentMinute = Math.floor(server.now / MINUTE);
  // After a long stop of the server, only the last day is simulated.
  simulationOf(server).minute = Math.max(simulationOf(server).minute, currentMinute - DAY / MINUTE);

  while (simulationOf(server).minute < currentMinute) {
    simulationOf(server).minute++;
    for (const [habitIndex, habit] of habits.entries())
      yield* followHabit(server, simulationOf(server), habit, habitIndex);
    yield;
  }
}

/**
 * Lets some of the computer players follow a habit in one minute, so that they do not all act at the same time. For a
 * habit of every 60 minutes, these are every sixtieth player.
 */
function* followHabit(
  server: GameServer,
  { minute, count: allPlayers }: { minute: number; count: number },
  { minutes: minutesBetween, act, mostPlayers }: Habit,
  habitIndex: number,
): Steps {
  const playerCount = Math.min(allPlayers, mostPlayers);
  const firstPlayer = minute % minutesBetween;
  for (let playerIndex = firstPlayer; playerIndex < playerCount; playerIndex += minutesBetween) {
    const computerPlayer = computerPlayerAt(server, playerIndex);
    // The same minute always has the same random numbers, but they differ by player and habit.
    const random = seeded(minute * 31 + playerIndex * 7919 + habitIndex);
    try {
      act(computerPlayer, { server, now: minute * MINUTE, random });
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}
