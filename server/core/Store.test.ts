import Database from 'libsql';
import { scryptSync } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { bag } from '../player/rewards';
import { atOnce } from './atOnce';
import { keepSession } from './sessions';
import { POWER, rankBy } from './Standings';
import { Store } from './Store';
import { dataFolder } from '../testing/dataFolder';

let folder: string;

beforeEach(() => {
  folder = dataFolder();
});

it('keeps players and the world over a restart, and loads only who is asked for', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  bag(livia)[20001] = 7;
  first.world.slice('cities', () => ({ held: [3] }));
  first.close();
  const second = new Store(folder);
  expect(second.login('livia', 'guess', 6)).toBeNull();
  const again = second.byUid(livia.uid)!;
  expect([again.record, bag(again)[20001], Object.keys(again.record.slices)]).toMatchObject([
    { account: 'livia', created: 5 },
    7,
    ['bag'],
  ]);
  expect(second.world.slice('cities', () => ({ held: [] }))).toEqual({ held: [3] });
  second.close();
});

it('lets accounts of earlier versions in, and makes their passwords as hard to guess as new ones', async () => {
  const first = new Store(folder);
  const { uid } = first.login('livia', 'secret', 5)!;
  first.close();
  const old = new Database(join(folder, 'world.db'));
  const hash = scryptSync('secret', '5a17', 32, { N: 1024 }).toString('hex');
  old.exec(`UPDATE account SET salt = '5a17', hash = '${hash}'`);
  old.close();
  const second = new Store(folder);
  const enter = (password: string) => second.login('livia', password, 6)?.uid;
  expect([enter('guess'), enter('secret')]).toEqual([undefined, uid]);
  await expect.poll(() => second.accountOf('livia')!.salt).toContain(':16384');
  expect([enter('guess'), enter('secret')]).toEqual([undefined, uid]);
  second.close();
});

it('lets whoever comes back in his session in without hashing his password, also after a restart', async () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  keepSession(livia, 'her token');
  first.close();
  const second = new Store(folder);
  const enter = async (session: string) =>
    second.login('livia', '', 6, await second.hashFor('livia', '', session))?.uid;
  expect([await enter('a guess'), await enter(''), await enter('her token')]).toEqual([
    undefined,
    undefined,
    livia.uid,
  ]);
  second.close();
});

it('lets one server use a folder, and never replaces what it cannot read', () => {
  const first = new Store(folder);
  expect(() => new Store(folder)).toThrow('Another game server uses');
  first.close();
  const file = join(folder, 'world.db');
  writeFileSync(file, 'not a database, but somebody may still need it');
  expect(() => new Store(folder)).toThrow('cannot be read');
  expect(readFileSync(file, 'utf8')).toContain('somebody may still need it');
});

it('keeps what could not be written for the next time', () => {
  const store = new Store(folder);
  const livia = store.login('livia', 'secret', 5)!;
  store.save();
  const other = new Database(join(folder, 'world.db'));
  other.exec('BEGIN IMMEDIATE');
  bag(livia)[20001] = 7;
  expect(() => store.save()).toThrow('locked');
  other.exec('ROLLBACK');
  other.close();
  store.close();
  const again = new Store(folder);
  expect(bag(again.byUid(livia.uid)!)[20001]).toBe(7);
  again.close();
});

it('keeps what somebody changes after he has asked for a ranking', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  const own = bag(livia);
  const prizes = first.world.slice('prizes', () => ({ paid: 0 }));
  first.standings.top(POWER, 1);
  own[20001] = 7;
  prizes.paid = 1;
  first.close();
  const second = new Store(folder);
  expect([bag(second.byUid(livia.uid)!)[20001], second.world.look('prizes', () => ({ paid: 0 }))]).toEqual([
    7,
    { paid: 1 },
  ]);
  second.close();
});

it('saves what is new or otherwise behind a change, and nothing that was only asked for', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  const camp = () => livia.slice('camp', () => ({ since: 3, tents: [{ men: 4 }] }));
  atOnce(camp);
  first.save();
  atOnce(camp);
  expect(livia.touched.size).toBe(0);
  atOnce(() => {
    const [tent] = camp().tents;
    tent.men = 5;
    first.standings.top(POWER, 1);
    tent.men = 6;
  });
  first.close();
  const second = new Store(folder);
  expect(second.byUid(livia.uid)!.look('camp', () => ({}))).toEqual({ since: 3, tents: [{ men: 6 }] });
  second.close();
});

it('saves nothing of a turn before all of it is done, whoever asks for a ranking meanwhile', () => {
  const store = new Store(folder);
  const file = new Database(join(folder, 'world.db'));
  const saved = () =>
    (file.prepare("SELECT count(*) AS count FROM slice WHERE name = 'prizes'").get() as never)['count'];
  store.standings.meanwhile(() => {
    store.world.slice('prizes', () => ({ paid: 1 }));
    store.standings.top(POWER, 1);
    expect(saved()).toBe(0);
  });
  store.standings.top(POWER, 1);
  expect(saved()).toBe(1);
  file.close();
  store.close();
});

it('of equals in a ranking whoever got there first stands first, also after a restart and in older worlds', () => {
  const COINS = 1;
  rankBy(COINS, (player) => ({ score: [bag(player)[1] ?? 0], shown: bag(player)[2] ?? 0 }));
  let store = new Store(folder);
  const names = ['anna', 'boris', 'carla'];
  const has = (name: string, coins: number, now: number) => {
    store.standings.now = () => now;
    bag(store.login(name, 'secret', 5)!)[1] = coins;
    store.save();
  };
  const order = () => store.standings.top(COINS, 3).map(({ uid }) => names[uid - store.accountOf('anna')!.uid]);
  const placeOf = (name: string) => store.standings.of(COINS, store.accountOf(name)!.uid)?.rank;
  has('anna', 3, 10);
  has('boris', 7, 20);
  store.close();

  const old = new Database(join(folder, 'world.db'));
  old.exec('DROP INDEX standing_places; ALTER TABLE standing DROP COLUMN since');
  old.close();
  store = new Store(folder);
  has('carla', 7, 30);
  has('anna', 7, 40);
  expect(order()).toEqual(['boris', 'carla', 'anna']);
  store.close();

  store = new Store(folder);
  store.standings.now = () => 50;
  // What is shown of him has nothing to do with his place.
  bag(store.login('carla', 'secret', 5)!)[2] = 1;
  expect(order()).toEqual(['boris', 'carla', 'anna']);
  expect(names.map(placeOf)).toEqual([3, 1, 2]);
  store.close();
});
