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
import { inWords } from './Lord';

/** Milliseconds. Time passes only when the tool says so, and then everywhere. */
let clock = Date.UTC(2030, 4, 15, 10);
Date.now = () => clock;

// The same seed brings the same days, however busy the machine is: a second has time for all that happens in it, no news wait for
// their round, secrets are known, and worlds are saved only when the tool says so.
let moment = 0;
let isPassing = false;
performance.now = () => (isPassing ? moment : (moment += 1000));
let secrets = 0;
crypto.randomBytes = ((size: number) => Buffer.alloc(size, `${++secrets} `)) as typeof crypto.randomBytes;
syncBuiltinESMExports();
Object.assign(Store.prototype, { saveSoon() {} });

/** Every server leaves its seconds to the tool, and tells it what fails. */
export const hearFailures = (report: (error: unknown) => void) =>
  Object.assign(GameServer.prototype, { waitForSecond() {}, report });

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

/** What would be found on the disk if the server were killed now. */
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

/** As they were made: who has only looked at one has not saved it. */
const fresh = new WeakMap<object, string>();
const { make } = Slices.prototype as unknown as { make(name: string, maker: () => object): object };
Object.assign(Slices.prototype, {
  make(this: Slices, name: string, maker: () => object) {
    const slice = make.call(this, name, maker);
    fresh.set(slice, inWords(slice));
    return slice;
  },
});

/** Whoever only reads these renews them, and would again after a start. */
const RENEWED = [
  /^{"day":\d+,"counts":{}}$/,
  /^{"week":\d+,"stars":0}$/,
  /^{"worn":\d+,"held":{("\d+":{"state":\d,"endTime":0},?)*}}$/,
  /^{"made":0,"pieces":{},"suits":{("\d+":{"levels":{},"stones":{}},?)*}}$/,
];

/** What has changed in memory and would be gone with the next start. */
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
      const before = texts.get(name) ?? fresh.get(slice);
      const now = inWords(value);
      if (now === before || RENEWED.some((text) => text.test(now))) continue;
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

export async function close({ server, data }: World): Promise<void> {
  await server.close();
  remove(data);
}

/** A world of its own that goes on from here; nothing of it comes back. */
export async function branch<T>({ data, server }: World, live: (world: World) => Promise<T>): Promise<T> {
  const now = clock;
  const { random } = Math;
  server.save();
  const own = await openWorld(copyData(data));
  try {
    return await live(own);
  } finally {
    await close(own);
    clock = now;
    Math.random = random;
  }
}

/** The server rests meanwhile. */
export async function restart(world: World, seconds: number, isKilled = false): Promise<void> {
  const { data } = world;
  if (isKilled) world.data = copyData(data);
  await world.server.close();
  if (isKilled) remove(data);
  jump(seconds);
  Object.assign(world, await openWorld(world.data));
}

/** The clock jumps: what is due happens when somebody asks, or with the next second. */
export function jump(seconds: number): void {
  clock += seconds * 1000;
  // The same moment brings the same luck.
  Math.random = seeded(clock / 1000);
}

export function pass(server: GameServer, seconds = 1): void {
  jump(seconds);
  isPassing = true;
  passSecond(server);
  isPassing = false;
  // What comes after it is lost when the server is killed.
  server.save();
}
