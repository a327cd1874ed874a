import { setTimeout as pause } from 'node:timers/promises';
import type { GameServer } from './GameServer';
import { runPendingTasks } from './later';
import { settleEndedPeriods } from './periods';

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

function* secondHandlerSteps(server: GameServer): Steps {
  for (const happen of everySecondHandlers) {
    try {
      yield* happen(server) ?? [];
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

function* secondSteps(server: GameServer): Steps {
  yield* secondHandlerSteps(server);
  yield* runPendingTasks(server);
}

export function runSteps(steps: Steps): void {
  const all = steps[Symbol.iterator]();
  while (!all.next().done);
}

/**
 * Runs the first second when the server starts, so that tables and maps are loaded before a player has to wait for
 * them. Tasks of `later` are left out, since there may be thousands.
 */
export function passFirstSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(secondHandlerSteps(server));
}

export function passSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(secondSteps(server));
}

/** Milliseconds for which long work may run without a break, so that players need not wait for replies. */
const STEP_MS = 6;
/** How many times long work waits `STEP_MS` milliseconds for players who keep the server busy. */
const MAX_WAITS = 50;

async function waitForPlayers(): Promise<void> {
  for (let left = MAX_WAITS; left > 0; left--) {
    const start = performance.now();
    await pause(STEP_MS);
    if (performance.now() - start < 2 * STEP_MS) return;
  }
}

export async function runStepsInTurns(server: GameServer, steps: Steps): Promise<void> {
  let end = performance.now() + STEP_MS;
  for (const _step of steps) {
    if (performance.now() < end) continue;
    server.save();
    await waitForPlayers();
    if (!server.isOpen) return;
    end = performance.now() + STEP_MS;
  }
}

const runningSeconds = new WeakSet<GameServer>();

/** Runs a second in small steps, while requests are answered in between. */
export async function runSecondInTurns(server: GameServer): Promise<void> {
  settleEndedPeriods(server);
  if (runningSeconds.has(server)) return;
  runningSeconds.add(server);
  await runStepsInTurns(server, secondSteps(server));
  runningSeconds.delete(server);
}
