import { setTimeout as pause } from 'node:timers/promises';
import type { GameServer } from './GameServer';
import { runPendingTasks } from './later';
import { settleEndedPeriods } from './periods';

// What happens every second without a request, such as wars, marches and the acts of computer players. Features
// register it with `everySecond`. Tasks of `later` follow, such as mails to all players at the end of a day.
//
// All this can take much longer than a second, and the server must answer requests meanwhile. So it is divided into
// small steps. A running server calls `runSecondInTurns`, which runs some steps, then lets the server answer requests,
// and so on. `passFirstSecond` and `passSecond` run all steps at once, at the start and in tests.

/** Long work, divided into steps. The server can answer requests between two steps. */
export type Steps = Iterable<unknown>;

const everySecondHandlers: ((server: GameServer) => Steps | void)[] = [];

/**
 * Registers a function that runs every second, for what happens in the world without a request. Long work yields after
 * each step.
 */
export function everySecond(happen: (server: GameServer) => Steps | void): void {
  everySecondHandlers.push(happen);
}

/** The steps of all functions of `everySecond`. An error in one of them does not stop the others. */
function* handlerSteps(server: GameServer): Steps {
  for (const happen of everySecondHandlers) {
    try {
      const steps = happen(server) ?? [];
      yield* steps;
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

/** All steps of a second. */
function* stepsOfSecond(server: GameServer): Steps {
  yield* handlerSteps(server);
  yield* runPendingTasks(server);
}

// In small parts, while the server answers requests

const runningSeconds = new WeakSet<GameServer>();

/** Runs a second in small steps, while requests are answered in between. */
export async function runSecondInTurns(server: GameServer): Promise<void> {
  settleEndedPeriods(server);
  // The last second may still be running on a busy server.
  if (runningSeconds.has(server)) return;
  runningSeconds.add(server);
  await runStepsInTurns(server, stepsOfSecond(server));
  runningSeconds.delete(server);
}

/** Milliseconds for which long work may run without a break, so that players need not wait for replies. */
const STEP_MS = 6;

/** Runs long work in parts of a few milliseconds. Between them, what was done is saved and requests are answered. */
export async function runStepsInTurns(server: GameServer, steps: Steps): Promise<void> {
  let pauseAt = performance.now() + STEP_MS;
  // Each turn of the loop runs one step.
  for (const _step of steps) {
    if (performance.now() < pauseAt) continue;
    server.save();
    await waitForPlayers();
    if (!server.isOpen) return;
    pauseAt = performance.now() + STEP_MS;
  }
}

/** How many times long work waits `STEP_MS` milliseconds for players who keep the server busy. */
const MAX_WAITS = 50;

/** Waits until the server is no longer busy with requests, but not forever. */
async function waitForPlayers(): Promise<void> {
  for (let waits = 0; waits < MAX_WAITS; waits++) {
    const start = performance.now();
    await pause(STEP_MS);
    // A timer that fires much too late shows that requests were answered meanwhile.
    const isBusy = performance.now() - start >= 2 * STEP_MS;
    if (!isBusy) return;
  }
}

// At once

/**
 * Runs the first second when the server starts, so that tables and maps are loaded before a player has to wait for
 * them. Tasks of `later` are left out, since there may be thousands.
 */
export function passFirstSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(handlerSteps(server));
}

/** Runs a whole second at once. For tests, which move the clock. */
export function passSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(stepsOfSecond(server));
}

/** Runs all steps of long work without a break. */
export function runSteps(steps: Steps): void {
  const all = steps[Symbol.iterator]();
  while (!all.next().done);
}
