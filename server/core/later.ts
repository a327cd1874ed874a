import { MINUTE } from '../../src/core/day';
import { tryStep } from './atOnce';
import { saveByEntry } from './entryRows';
import type { GameServer } from './GameServer';

interface Waiting {
  name: string;
  task: unknown;
  /** After it has failed. */
  notBefore?: number;
}

const kinds = new Map<string, (server: GameServer, task: never) => void>();
const WAITING = 'later';
saveByEntry(WAITING, 'all');
const none = () => ({ all: {} as Record<string, Waiting> });
/** Of those that came last. */
const numbers = new WeakMap<object, number>();

/**
 * For what a turn brings to many, such as their letters: it is done one after the other while players are answered, and waits in the
 * world, so that no restart ends it. What fails is tried again and holds up nothing else.
 */
export function later<T>(
  name: string,
  act: (server: GameServer, task: T) => void,
): (server: GameServer, task: T) => void {
  kinds.set(name, act);
  return ({ world }, task) => {
    const last = numbers.get(world) ?? Number(Object.keys(world.look(WAITING, none).all).at(-1) ?? 0);
    const number = last + 1;
    numbers.set(world, number);
    world.entries(WAITING, none, number)[number] = { name, task };
  };
}

export function* payPending(server: GameServer): Iterable<void> {
  const { world } = server;
  for (const number of Object.keys(world.look(WAITING, none).all)) {
    const { name, task, notBefore = 0 } = world.look(WAITING, none).all[number];
    const act = kinds.get(name);
    if (server.now < notBefore || !act) continue;
    const all = () => world.entries(WAITING, none, number);
    const isDone = tryStep(server, () => {
      delete all()[number];
      act(server, task as never);
    });
    if (!isDone) all()[number] = { name, task, notBefore: server.now + MINUTE };
    yield;
  }
}
