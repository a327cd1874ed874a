import crypto from 'node:crypto';
import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rowsOf } from '../../server/core/entryRows';
import { GameServer } from '../../server/core/GameServer';
import { passSecond } from '../../server/core/seconds';
import { Slices } from '../../server/core/Slices';
import { Store } from '../../server/core/Store';
import { startServer } from '../../server/main';
import { seeded } from '../../src/core/seeded';
import { toJson } from './RandomBot';

/** The clock of all servers, in milliseconds. Only the script moves it. */
let clock = Date.UTC(2030, 4, 15, 10);
Date.now = () => clock;

// The same seed gives the same course on every machine: each second has enough time for all its work, messages are not
// delayed, tokens are predictable, and worlds are saved only by the script.
let workTime = 0;
let isInSecond = false;
performance.now = () => (isInSecond ? workTime : (workTime += 1000));
let secretCount = 0;
crypto.randomBytes = ((size: number) => Buffer.alloc(size, `${++secretCount} `)) as typeof crypto.randomBytes;
syncBuiltinESMExports();
Object.assign(Store.prototype, { saveSoon() {} });

/**
 * Stops the timers of all servers, because the script itself calls `passSecond`. Errors of the servers go to `report`.
 */
export const reportServerErrors = (report: (error: unknown) => void) =>
  Object.assign(GameServer.prototype, { scheduleStep() {}, report });

const folders = new Set<string>();

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'soak-'));
  folders.add(folder);
  return folder;
}

function remove(folder: string): void {
  rmSync(folder, { recursive: true });
  folders.delete(folder);
}

export const removeWorlds = (): void => folders.forEach(remove);

/** Copies the files that would be left if the server were killed now. */
function copyData(data: string): string {
  const copy = newFolder();
  for (const file of ['world.db', 'world.db-wal'])
    if (existsSync(join(data, file))) copyFileSync(join(data, file), join(copy, file));
  return copy;
}

export interface World {
  server: GameServer;
  data: string;
}

/**
 * The first value of each slice (a named part of the saved data), as JSON. Reading a missing slice creates it without
 * saving it, so `unsavedFaults` compares with this value.
 */
const firstValues = new WeakMap<object, string>();
const { make } = Slices.prototype as unknown as { make(name: string, maker: () => object): object };
Object.assign(Slices.prototype, {
  make(this: Slices, name: string, maker: () => object) {
    const slice = make.call(this, name, maker);
    firstValues.set(slice, toJson(slice));
    return slice;
  },
});

/** Reading creates these values again after a restart, so they need not be saved. */
const CREATED_BY_READING = [
  /^{"day":\d+,"counts":{}}$/,
  /^{"week":\d+,"stars":0}$/,
  /^{"worn":\d+,"held":{("\d+":{"state":\d,"endTime":0},?)*}}$/,
  /^{"made":0,"pieces":{},"suits":{("\d+":{"levels":{},"stones":{}},?)*}}$/,
];

/** Finds data that has changed in memory but was not saved, and that a restart would lose. */
export function* unsavedFaults(server: GameServer): Generator<string> {
  server.save();
  const store = server['store'];
  const players = [...store['players'].values()].flatMap((held) => held.deref() ?? []);
  const saved = store['db'].prepare('SELECT name, value FROM slice WHERE uid = ?');
  for (const { uid, slices } of [{ uid: 0, slices: server.world.slices }, ...players]) {
    const rows = saved.all(uid) as { name: string; value: string }[];
    const texts = new Map(rows.map(({ name, value }) => [name, value]));
    const all = Object.keys(slices).flatMap((name) =>
      [...rowsOf(name, slices, texts.keys())].map(([row, value]) => ({
        name: row,
        value,
        slice: slices[name] as object,
      })),
    );
    for (const { name, value, slice } of all) {
      const before = texts.get(name) ?? firstValues.get(slice);
      const now = toJson(value);
      if (now === before || CREATED_BY_READING.some((text) => text.test(now))) continue;
      const from = [...now].findIndex((letter, i) => letter !== before?.[i]);
      const part = (text = '') => text.slice(Math.max(0, from - 60), from + 60);
      yield `"${name}" of ${uid ? 'a player' : 'the world'} was not saved: ${part(now)} is still ${part(before)}`;
    }
  }
}

export const openWorld = async (data = newFolder()): Promise<World> => ({
  server: await startServer({ data, lords: 40, forDevelopers: true }),
  data,
});

export async function closeWorld({ server, data }: World): Promise<void> {
  await server.close();
  remove(data);
}

/**
 * Runs `play` in a copy of the world. Clock and random numbers are restored afterwards, and the original does not
 * change.
 */
export async function inCopy<T>({ data, server }: World, play: (world: World) => Promise<T>): Promise<T> {
  const now = clock;
  const { random } = Math;
  server.save();
  const worldCopy = await openWorld(copyData(data));
  try {
    return await play(worldCopy);
  } finally {
    await closeWorld(worldCopy);
    clock = now;
    Math.random = random;
  }
}

/** Stops the server for this time and starts it again. With `isKilled`, the changes since the last save are lost. */
export async function restart(world: World, seconds: number, isKilled = false): Promise<void> {
  const { data } = world;
  if (isKilled) world.data = copyData(data);
  await world.server.close();
  if (isKilled) remove(data);
  moveClock(seconds);
  Object.assign(world, await openWorld(world.data));
}

/** Moves the clock. Servers notice this with the next request or second. */
export function moveClock(seconds: number): void {
  clock += seconds * 1000;
  // Random numbers depend only on the time, so that a repeated run has the same course.
  Math.random = seeded(clock / 1000);
}

export function passTime(server: GameServer, seconds = 1): void {
  moveClock(seconds);
  isInSecond = true;
  passSecond(server);
  isInSecond = false;
  // Saved here, so that a killed server loses only later changes.
  server.save();
}
