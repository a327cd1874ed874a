/*
 * Runs `Store` against real database files. The usual path is to open a store, change accounts or
 * slices, close it, and compare what a second store loads from the same folder. The first store
 * has to be closed before that, since a folder accepts one server at a time. Where the result of a
 * load is not enough, a test opens `world.db` with a connection of its own, reads the store's
 * private `db`, or makes a save fail. Spies on shared objects are removed by `onTestFinished`, so
 * that they do not reach the next test.
 */
import Database from 'libsql';
import { scryptSync } from 'node:crypto';
import { copyFileSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { seeded } from '../../src/core/seeded';
import { bagOf } from '../player/rewards';
import { allOrNothing } from './atOnce';
import { saveByEntry } from './entryRows';
import { hashPassword } from './passwords';
import { refuse } from './Refusal';
import { keepSession } from './sessions';
import { POWER_RANKING, rankBy } from './Standings';
import { Store } from './Store';
import { copyWorld } from './worldFile';
import { dataFolder } from '../testing/dataFolder';

/**
 * The ranking that some tests define for themselves with `rankBy`. Their rules take the score from
 * entry 1 of the bag.
 */
const COINS = 1;
/** Any item of a player. */
const ITEM = 20001;

let folder: string;

/**
 * Passed to `save` as `writeOthers`, it throws after the accounts and slices were written but
 * before the commit, so the whole transaction is rolled back.
 */
const onFullDisk = () => {
  throw new Error('the disk is full');
};

beforeEach(() => {
  folder = dataFolder();
});

it('keeps players and the world after a restart, and loads only players who are needed', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  bagOf(livia)[ITEM] = 7;
  first.world.slice('cities', () => ({ held: [3] }));
  first.close();
  const second = new Store(folder);
  expect(second.login('livia', 'guess', 6)).toBeNull();
  // `byUid` reads only the account. The list below is evaluated in order: `bagOf` loads the bag,
  // and only then are the loaded slices listed, so `bag` must be the only one.
  const again = second.byUid(livia.uid)!;
  expect([again.record, bagOf(again)[ITEM], Object.keys(again.record.slices)]).toMatchObject([
    { account: 'livia', created: 5 },
    7,
    ['bag'],
  ]);
  // The initial value differs from the saved one, so `[3]` can only come from the database.
  expect(second.world.slice('cities', () => ({ held: [] }))).toEqual({ held: [3] });
  second.close();
});

it('accepts accounts of earlier versions, and replaces their cheap password hashes', async () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  const { uid } = livia;
  keepSession(livia, 'her token');
  first.close();
  // Opened only after `first.close()`, to put an old hash in place of the one that the login has
  // saved.
  const old = new Database(join(folder, 'world.db'));
  const hash = scryptSync('secret', '5a17', 32, { N: 1024 }).toString('hex');
  old.exec(`UPDATE account SET salt = '5a17', hash = '${hash}'`);
  old.close();
  const second = new Store(folder);
  const enter = (password: string) => second.login('livia', password, 6)?.uid;
  // The password of this login replaces the cheap hash, so it must be right even within a session.
  expect(second.login('livia', 'guess', 6, await second.passwords.hashFor('livia', 'guess', 'her token'))).toBeNull();
  // A wrong password must not start the replacement. The right one logs in at once with the old
  // hash and starts it.
  expect([enter('guess'), enter('secret')]).toEqual([undefined, uid]);
  // The new hash may be saved after `login` has returned, so the test waits until the stored salt
  // has the new form.
  await expect.poll(() => second.accountOf('livia')!.salt).toContain(':16384');
  // The same two logins again, now checked against the new hash.
  expect([enter('guess'), enter('secret')]).toEqual([undefined, uid]);
  second.close();
});

it('accepts a continued session without hashing the password, also after a restart', async () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5, hashPassword('secret'))!;
  keepSession(livia, 'her token');
  first.close();
  const second = new Store(folder);
  // The password is empty here, so only the session token can let the player in.
  const enter = async (session: string) =>
    second.login('livia', '', 6, await second.passwords.hashFor('livia', '', session))?.uid;
  expect([await enter('a guess'), await enter(''), await enter('her token')]).toEqual([
    undefined,
    undefined,
    livia.uid,
  ]);
  second.close();
});

it('lets only one server use a folder, and refuses databases that it cannot read', () => {
  const first = new Store(folder);
  expect(() => new Store(folder)).toThrow('Another game server uses');
  // Windows does not delete a file that a server has open, so this part of the test is left out there.
  if (process.platform !== 'win32') rmSync(join(folder, 'lock.db'));
  // The second server must be refused even when `lock.db` is gone, as long as the first one runs.
  expect(() => new Store(folder)).toThrow('Another game server uses');
  first.close();
  const file = join(folder, 'world.db');
  const newer = new Database(file);
  newer.exec('PRAGMA user_version = 99');
  newer.close();
  expect(() => new Store(folder)).toThrow('written by a newer game server');
  writeFileSync(file, 'not a database, but somebody may still need it');
  // This error, and not the one about another server, also shows that the constructor releases the
  // folder when the database cannot be opened.
  expect(() => new Store(folder)).toThrow('cannot be read');
  // A file that cannot be read must keep its content and not give way to a new world.
  expect(readFileSync(file, 'utf8')).toContain('somebody may still need it');
});

it('repeats a failed save, and still accepts new players until then', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  const store = new Store(folder);
  const livia = store.login('livia', 'secret', 5)!;
  // Livia's account must be in the database before it is locked, so that only later changes wait
  // for the repeated save.
  store.save();
  const other = new Database(join(folder, 'world.db'));
  // Takes the write lock from a second connection. The store's own `BEGIN IMMEDIATE` then fails at
  // once.
  other.exec('BEGIN IMMEDIATE');
  bagOf(livia)[ITEM] = 7;
  expect(() => store.save()).toThrow('locked');
  // This goes through `trySave`, which logs the error and returns false where `save` would throw.
  expect(store.retireComputerPlayers(1)).toBe(false);
  const marcus = store.login('marcus', 'secret', 5)!;
  // Marcus exists only among the unsaved newcomers. His password must be checked there, and his
  // uid must count for the next one: with Livia at n, he has n + 1 and Cato gets n + 2.
  const others = [store.login('marcus', 'other', 5), store.login('marcus', 'secret', 5), store.login('cato', '', 5)];
  expect(others.map((one) => one && one.uid - livia.uid)).toEqual([null, 1, 2]);
  other.exec('ROLLBACK');
  other.close();
  // `close` calls `save` directly, so the waiting time after a failure does not delay it.
  store.close();
  const again = new Store(folder);
  expect(bagOf(again.byUid(livia.uid)!)[ITEM]).toBe(7);
  expect(again.login('marcus', 'secret', 5)!.uid).toBe(marcus.uid);
  again.close();
});

it('writes changes again that a full disk has rolled back during a read', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  bagOf(livia)[ITEM] = 7;
  // Reading the ranking writes the account and the bag into a transaction that stays open.
  first.standings.top(POWER_RANKING, 1);
  // Does what SQLite does by itself on a full disk. The store still counts the bag as written. The
  // next write must notice that there are writes to undo but no open transaction, and write the
  // bag again.
  first['db'].exec('ROLLBACK');
  first.login('marcus', 'secret', 5);
  first.close();
  const second = new Store(folder);
  expect(bagOf(second.byUid(livia.uid)!)[ITEM]).toBe(7);
  second.close();
});

it('saves each entry of a large slice in its own row, converts older worlds, and deletes the rows of removed entries', () => {
  saveByEntry('huts', 'all');
  const none = () => ({ built: 0, all: {} as Record<string, { men: number }> });
  const hut = (store: Store, key: string) => store.world.entries<{ men: number }>('huts', none, key);
  // The detour through JSON makes a plain copy that `toEqual` can compare.
  const seen = (store: Store) => JSON.parse(JSON.stringify(store.world.look('huts', none)));
  const first = new Store(folder);
  const old = JSON.stringify({ built: 3, all: { a: { men: 1 }, b: { men: 2 }, c: { men: 3 } } });
  // The form of older worlds: the whole slice in one row, under the uid of the world.
  first['db'].exec(`INSERT INTO slice VALUES (0, 'huts', '${old}')`);
  delete hut(first, 'a').a;
  first.save();
  const rows = () => first['db'].prepare("SELECT name || value FROM slice WHERE name LIKE 'huts%'").pluck().all();
  // The main row keeps all but the entries, and each entry has a row named after the slice and its
  // key. The entry `a` was deleted before the conversion was saved, so it gets no row.
  expect(rows()).toEqual(['huts{"built":3,"all":{}}', 'huts/b{"men":2}', 'huts/c{"men":3}']);
  // The refusal must bring `b` back, so its row has to survive the saves below.
  expect(() => allOrNothing(() => (delete hut(first, 'b').b, refuse()))).toThrow('refused');
  hut(first, 'd').d = { men: 4 };
  delete hut(first, 'c').c;
  // The new row of `d` and the deletion of `c` are rolled back here, so `close` has to write both
  // again.
  expect(() => first.save(onFullDisk)).toThrow('full');
  first.close();
  const second = new Store(folder);
  expect(seen(second)).toEqual({ built: 3, all: { b: { men: 2 }, d: { men: 4 } } });
  // Replaces the whole collection instead of single entries. The rows of `b` and `d` must go,
  // though nobody deleted them by key.
  second.world.slice('huts', none).all = { e: { men: 5 } };
  second.close();
  const third = new Store(folder);
  expect(seen(third)).toEqual({ built: 3, all: { e: { men: 5 } } });
  third.close();
});

it('saves all other entries of a large slice when one of them cannot be saved', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  saveByEntry('huts', 'all');
  const none = () => ({ all: {} as Record<string, { men: number; itself?: object }> });
  const hut = ({ world }: Store, key: string) => world.entries<{ men: number; itself?: object }>('huts', none, key);
  const first = new Store(folder);
  for (const key of ['a', 'b']) hut(first, key)[key] = { men: 1 };
  first.save();
  for (const key of ['a', 'b', 'c']) hut(first, key)[key] = { men: 2 };
  // An object that contains itself cannot be turned into JSON, so `a` and `c` cannot be saved.
  for (const key of ['a', 'c']) hut(first, key)[key].itself = hut(first, key)[key];
  first.save();
  // `a` returns to its last saved value, `b` keeps the new one, and `c` disappears because it was
  // never saved.
  const huts = { all: { a: { men: 1 }, b: { men: 2 } } };
  expect(first.world.look('huts', none)).toEqual(huts);
  first.close();
  const second = new Store(folder);
  expect(second.world.look('huts', none)).toEqual(huts);
  second.close();
});

it('gives the same results as plain objects after any mix of changes, refusals, saves and loads', () => {
  interface Tent {
    men: number;
    guests: { men: number }[];
  }
  const none = () => ({ all: [] as Tent[], named: {} as Record<string, Tent> });
  type Camps = Record<'own' | 'other', ReturnType<typeof none>>;
  // Each step makes the same change to either kind of camps. Several move objects between the two
  // slices or swap whole collections, so that an object is changed in another place than the one
  // it was loaded from.
  const steps: ((camps: Camps, n: number) => unknown)[] = [
    ({ own }, n) => own.all.unshift({ men: n, guests: [{ men: n }] }),
    ({ own }, n) => (own.named[n % 4] = { men: n, guests: [] }),
    ({ own }, n) => own.all.push(...own.all.splice(n % 3, 2)),
    ({ own }) => own.all.sort((a, b) => a.men - b.men),
    ({ own }, n) => (own.all = own.all.filter(({ men }) => men !== n)),
    ({ own, other }, n) => other.all.push(...own.all.splice(n % 3, 2)),
    ({ own, other }) => ([own.named, other.named] = [other.named, own.named]),
    ({ other }, n) => other.all.forEach(({ guests }) => guests.push({ men: n })),
    ({ other }, n) => other.all.flatMap(({ guests }) => guests).forEach((guest) => (guest.men += n)),
    ({ other }, n) => delete other.named[n % 4],
  ];
  const random = seeded(5);
  const below = (most: number) => Math.floor(random() * most);
  let store = new Store(folder);
  let plain: Camps = { own: none(), other: none() };
  // Requests the slices anew each time, since `store` is replaced at a restart.
  const camps = (): Camps => ({ own: store.world.slice('own', none), other: store.world.slice('other', none) });
  for (let round = 0; round < 300; round++) {
    const before = JSON.stringify(plain);
    // One to four steps per round, each as a pair of an index into `steps` and a number from 0 to
    // 8.
    const todo = Array.from({ length: 1 + below(4) }, () => [below(steps.length), below(9)]);
    const change = (all: Camps) => todo.forEach(([step, n]) => allOrNothing(() => steps[step](all, n)));
    const isRefused = below(3) === 0;
    change(plain);
    if (isRefused) plain = JSON.parse(before);
    // Every step is already complete in its own `allOrNothing` when the outer one is refused, and
    // must be undone all the same.
    const act = () => allOrNothing(() => (change(camps()), isRefused && refuse()));
    if (isRefused) expect(act).toThrow('refused');
    else act();
    // Restarts in about one of thirty rounds, so roughly ten times in all. In between, the objects
    // in memory live through many changes.
    if (below(30) === 0) {
      store.close();
      store = new Store(folder);
    }
    expect(store.world.look('own', none)).toEqual(plain.own);
    expect(store.world.look('other', none)).toEqual(plain.other);
  }
  store.close();
});

it('saves changes that are made after a ranking was read', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  const own = bagOf(livia);
  const prizes = first.world.slice('prizes', () => ({ paid: 0 }));
  first.standings.top(POWER_RANKING, 1);
  // `own` and `prizes` were requested before the ranking was read and are not requested again.
  // They are saved only because `save` compares once more what `writeMidway` has written.
  own[ITEM] = 7;
  prizes.paid = 1;
  first.close();
  const second = new Store(folder);
  expect([bagOf(second.byUid(livia.uid)!)[ITEM], second.world.look('prizes', () => ({ paid: 0 }))]).toEqual([
    7,
    { paid: 1 },
  ]);
  second.close();
});

it('saves new and changed slices after a change, but none that was only requested', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  const camp = () => livia.slice('camp', () => ({ since: 3, tents: [{ men: 4 }] }));
  allOrNothing(camp);
  first.save();
  allOrNothing(camp);
  // Requesting a slice marks it as possibly changed. Without a real change, nothing may be left to
  // compare when the change ends.
  expect(livia.possibleChanges.size).toBe(0);
  allOrNothing(() => {
    const [tent] = camp().tents;
    tent.men = 5;
    // Writes 5 men into the open transaction in the middle of the change. The 6 that follow must
    // still replace them.
    first.standings.top(POWER_RANKING, 1);
    tent.men = 6;
  });
  first.close();
  const second = new Store(folder);
  expect(second.byUid(livia.uid)!.look('camp', () => ({}))).toEqual({ since: 3, tents: [{ men: 6 }] });
  second.close();
});

it('keeps rankings unchanged while a period is settled, and writes no unfinished change for them', () => {
  rankBy(COINS, (player) => ({ score: [bagOf(player)[1] ?? 0], shown: '' }));
  const store = new Store(folder);
  const livia = store.login('livia', 'secret', 5)!;
  // A separate connection sees only what is committed, not what the store has written into its
  // open transaction.
  const file = new Database(join(folder, 'world.db'));
  const saved = () => file.prepare("SELECT value FROM slice WHERE name = 'bag'").pluck().all();
  const coins = () => store.standings.top(COINS, 1)[0]?.score[0];
  bagOf(livia)[1] = 1;
  store.standings.withFrozenRankings(() => {
    bagOf(livia)[1] = 2;
    expect(coins()).toBe(1);
  });
  // Once the period is settled the ranking shows 2 coins, but the bag behind it is not committed
  // yet, so the file has no row for it.
  expect([coins(), saved()]).toEqual([2, []]);
  bagOf(livia)[1] = 3;
  store.save();
  expect(saved()).toEqual(['{"1":3}']);
  file.close();
  store.close();
});

it('saves all other players when a value of one cannot be saved or ranked, and restores that value', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => error.mockRestore());
  rankBy(COINS, (player) => {
    if (player.record.account === 'livia') throw new Error('this rule fails');
    return { score: [bagOf(player)[1]], shown: '' };
  });
  const first = new Store(folder);
  const [livia, marcus] = ['livia', 'marcus'].map((name) => first.login(name, 'secret', 5)!);
  const prizes = () => first.world.slice('prizes', () => ({ paid: 1 }));
  prizes();
  bagOf(livia)[1] = 7;
  first.save();
  Object.assign(bagOf(livia), { itself: bagOf(livia) });
  // A property that throws as soon as it is read, so the slice cannot be turned into JSON.
  Object.defineProperty(prizes(), 'fails', { enumerable: true, get: () => JSON.parse('{') });
  bagOf(marcus)[1] = 8;
  // Fails for another reason than the two broken values. The next save must write Marcus's 8
  // coins, which were rolled back.
  expect(() => first.save(onFullDisk)).toThrow('full');
  first.save();
  // The broken values were replaced by the last saved ones, so changes continue from there: the
  // bag becomes 7 and 9, and `paid` goes from 1 to 2.
  bagOf(livia)[2] = 9;
  prizes().paid++;
  first.close();
  const second = new Store(folder);
  expect([livia, marcus].map(({ uid }) => bagOf(second.byUid(uid)!))).toEqual([{ 1: 7, 2: 9 }, { 1: 8 }]);
  expect(second.world.look('prizes', () => ({}))).toEqual({ paid: 2 });
  // Livia has no place, since the rule throws for her, but this must not keep Marcus out.
  expect(second.standings.top(COINS, 9).map(({ uid }) => uid)).toEqual([marcus.uid]);
  const reported = error.mock.calls.map(([what]) => what).join();
  // Splitting at a text that occurs once gives two parts, so each problem must be reported exactly
  // once, however many saves met it.
  for (const what of [`"bag" of lord ${livia.uid}`, '"prizes" of the world', `Ranking ${COINS}`])
    expect(reported.split(what)).toHaveLength(2);
  second.close();
});

it('can continue from a copy of a running world, whatever files a crash has left beside it', () => {
  const first = new Store(folder);
  const livia = first.login('livia', 'secret', 5)!;
  bagOf(livia)[ITEM] = 7;
  first.save();
  const copy = copyWorld(folder);
  bagOf(livia)[ITEM] = 8;
  first.save();
  const crashed = dataFolder();
  // This file holds changes made after the copy, such as the 8. If SQLite applied it to the copy,
  // the bag would not have 7. It is taken while `first` is open, since SQLite usually deletes it
  // when the last connection closes.
  copyFileSync(join(folder, 'world.db-wal'), join(crashed, 'world.db-wal'));
  copyFileSync(copy, join(crashed, 'world.db'));
  first.close();
  const second = new Store(crashed);
  expect(bagOf(second.byUid(livia.uid)!)[ITEM]).toBe(7);
  second.close();
});

it('deletes an unfinished copy when the disk is full', () => {
  new Store(folder).close();
  const files = readdirSync(folder);
  // Kept so that the replacement can pass on all other statements without calling itself.
  const { exec } = Database.prototype;
  // A `function` and not an arrow function, because `this` must be the database on which `exec`
  // was called.
  const writes = vi.spyOn(Database.prototype, 'exec').mockImplementation(function (this: Database.Database, sql) {
    const copy = /^VACUUM INTO '(.+)'$/.exec(sql)?.[1];
    if (!copy) return exec.call(this, sql);
    for (const end of ['', '-journal']) writeFileSync(copy + end, '');
    return onFullDisk();
  });
  onTestFinished(() => writes.mockRestore());
  expect(() => copyWorld(folder)).toThrow('full');
  // Neither the partial copy nor its journal may stay behind.
  expect(readdirSync(folder)).toEqual(files);
});

it('ranks the earlier of two equal scores first, also after a restart and in older worlds', () => {
  rankBy(COINS, (player) => ({ score: [bagOf(player)[1] ?? 0], shown: bagOf(player)[2] ?? 0 }));
  let store = new Store(folder);
  const names = ['anna', 'boris', 'carla'];
  // Sets the clock before the save, so that it is known when each player reached his score.
  const has = (name: string, coins: number, now: number) => {
    store.standings.now = () => now;
    bagOf(store.login(name, 'secret', 5)!)[1] = coins;
    store.save();
  };
  // Uids are given in the order of the first logins, so the distance from Anna's uid is the index
  // in `names`.
  const order = () => store.standings.top(COINS, 3).map(({ uid }) => names[uid - store.accountOf('anna')!.uid]);
  const placeOf = (name: string) => store.standings.of(COINS, store.accountOf(name)!.uid)?.rank;
  has('anna', 3, 10);
  has('boris', 7, 20);
  store.close();

  const old = new Database(join(folder, 'world.db'));
  // Turns the file into an older world, whose rankings did not record the time of a score. The
  // index goes first, since SQLite does not drop a column that an index uses.
  old.exec('DROP INDEX standing_places; ALTER TABLE standing DROP COLUMN since');
  old.close();
  store = new Store(folder);
  has('carla', 7, 30);
  has('anna', 7, 40);
  // All three have 7 coins. Boris had them before the conversion, Carla at 30 and Anna at 40, so
  // Anna comes last although her uid is the lowest.
  expect(order()).toEqual(['boris', 'carla', 'anna']);
  store.close();

  store = new Store(folder);
  store.standings.now = () => 50;
  // A change of the data shown in a ranking does not change the player's rank.
  bagOf(store.login('carla', 'secret', 5)!)[2] = 1;
  // If the new data at 50 counted as a new score, Carla would fall behind Anna.
  expect(order()).toEqual(['boris', 'carla', 'anna']);
  expect(names.map(placeOf)).toEqual([3, 1, 2]);
  store.close();
});
