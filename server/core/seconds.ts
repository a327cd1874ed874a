import { setTimeout as pause } from 'node:timers/promises';
import type { GameServer } from './GameServer';
import { payPending } from './later';
import { settleEndedPeriods } from './periods';

/** Steps of something that takes long; between them it may rest. */
export type Steps = Iterable<unknown>;

const watchers: ((server: GameServer) => Steps | void)[] = [];

/** Runs every second, for what happens in the world without anybody asking. Whoever has much to do yields after each step. */
export function everySecond(happen: (server: GameServer) => Steps | void): void {
  watchers.push(happen);
}

function* happenings(server: GameServer): Steps {
  for (const happen of watchers) {
    try {
      yield* happen(server) ?? [];
    } catch (error) {
      server.report(error);
    }
    yield;
  }
}

function* second(server: GameServer): Steps {
  yield* happenings(server);
  yield* payPending(server);
}

export function runSteps(steps: Steps): void {
  const all = steps[Symbol.iterator]();
  while (!all.next().done);
}

/** Reads tables and maps, before anybody is there who would have to wait. Thousands of letters may wait, too: they are left to the next ones. */
export function passFirstSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(happenings(server));
}

export function passSecond(server: GameServer): void {
  settleEndedPeriods(server);
  runSteps(second(server));
}

/** Milliseconds that the world may take at a time, so that players need not wait for answers. */
const TURN = 6;
/** How many turns the world leaves to players who keep the server busy. */
const COURTESY = 50;

async function letOthersGoFirst(): Promise<void> {
  for (let left = COURTESY; left > 0; left--) {
    const start = performance.now();
    await pause(TURN);
    if (performance.now() - start < 2 * TURN) return;
  }
}

export async function runStepsInTurns(server: GameServer, steps: Steps): Promise<void> {
  let end = performance.now() + TURN;
  for (const _step of steps) {
    if (performance.now() < end) continue;
    server.save();
    await letOthersGoFirst();
    if (!server.isOpen) return;
    end = performance.now() + TURN;
  }
}

const passing = new WeakSet<GameServer>();

/** The same while players are there. */
export async function letSecondPass(server: GameServer): Promise<void> {
  settleEndedPeriods(server);
  if (passing.has(server)) return;
  passing.add(server);
  await runStepsInTurns(server, second(server));
  passing.delete(server);
}
