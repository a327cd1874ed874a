import { MINUTE } from '../../src/core/day';
import { tryStep } from './atOnce';
import { saveByEntry } from './entryRows';
import type { GameServer } from './GameServer';
import type { WorldSlices } from './WorldSlices';

// Work that affects many players, such as a mail for each of them at the end of a period. It is divided into tasks,
// which are saved in the world and run one by one, while requests are answered in between. So a restart loses no task.
//
// `later` registers a kind of task. Each second, `runPendingTasks` runs the saved tasks, in the order of their numbers.

interface PendingTask {
  /** Kind of the task. */
  name: string;
  task: unknown;
  /** Time before which a failed task is not repeated, in server seconds. */
  notBefore?: number;
}

const kinds = new Map<string, (server: GameServer, task: never) => void>();
const PENDING = 'later';
saveByEntry(PENDING, 'all');
const noTasks = () => ({ all: {} as Record<string, PendingTask> });
/** By world, the number of the newest task, whether or not it is done. The next task gets the number after it. */
const lastNumbers = new WeakMap<object, number>();

/**
 * Registers a kind of task, which `act` carries out, and returns the function that schedules one. A failed task is
 * repeated and does not stop the others.
 */
export function later<T>(
  name: string,
  act: (server: GameServer, task: T) => void,
): (server: GameServer, task: T) => void {
  kinds.set(name, act);
  return ({ world }, task) => {
    // After a restart, the numbers continue after those of the tasks that are still waiting.
    const lastSaved = () => Number(Object.keys(world.look(PENDING, noTasks).all).at(-1) ?? 0);
    const number = (lastNumbers.get(world) ?? lastSaved()) + 1;
    lastNumbers.set(world, number);
    tasksToChange(world, number)[number] = { name, task };
  };
}

/** The saved tasks, of which the caller may change only the one with this number. */
const tasksToChange = (world: WorldSlices, number: number | string): Record<string, PendingTask> =>
  world.entries(PENDING, noTasks, number);

/** Runs the tasks that are waiting. Yields after each one, so that requests can be answered in between. */
export function* runPendingTasks(server: GameServer): Iterable<void> {
  const { world } = server;
  for (const number of Object.keys(world.look(PENDING, noTasks).all)) {
    const { name, task, notBefore = 0 } = world.look(PENDING, noTasks).all[number];
    const act = kinds.get(name);
    const isDue = server.now >= notBefore;
    // A task of another version of the server, which this one does not know, stays saved.
    if (!isDue || !act) continue;
    const isDone = tryStep(server, () => {
      delete tasksToChange(world, number)[number];
      act(server, task as never);
    });
    // A failure has undone the removal. Replaces the task by one that waits for a minute.
    if (!isDone) tasksToChange(world, number)[number] = { name, task, notBefore: server.now + MINUTE };
    yield;
  }
}
