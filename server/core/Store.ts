import type Database from 'libsql';
import { closeSync, fdatasync, mkdirSync, openSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import { notifyChanges } from './atOnce';
import { reportError } from './complain';
import { addEntries, forgetRow, rowsOf } from './entryRows';
import { lockFolder } from './folderLock';
import { firstSalt, hashInBackground, hashPassword, isCheap, isSameHash, digestOf, type Secret } from './passwords';
import { Player, type PlayerRecord } from './Player';
import { isHisSession } from './sessions';
import { type Slices, WorldSlices } from './Slices';
import { Standings } from './Standings';
import { statements, writeRows } from './statements';
import { FIRST_UID } from './uids';
import { changesOf, closeWorld, folderInUseError, openWorld, worldFile } from './worldFile';

const SAVE_AFTER_MS = 300;
/** Milliseconds until a failed save is repeated. */
export const RETRY_AFTER_MS = 1000;
const BETWEEN_RENEWALS_MS = 200;
const WORLD_UID = 0;
/** Most rows that are written with one statement. */
const MAX_ROWS = 500;

interface Account extends Secret {
  uid: number;
  /** Null for computer players, so that no client can log in as one. */
  name: string | null;
  created: number;
}

const flushToDisk = promisify(fdatasync);

/**
 * The server's database: accounts, slices (named parts of the saved data) of players and of the world, and rankings.
 * Without a folder it is in memory only. A player is loaded when he is first needed, slice by slice, so players who are
 * offline take no memory.
 */
export class Store {
  readonly standings: Standings;
  /** State that belongs to no single player, such as legions, cities and auctions. */
  readonly world: WorldSlices;
  private readonly db: Database.Database;
  private readonly sql: (text: string) => Database.Statement;
  private readonly players = new Map<number, WeakRef<Player>>();
  /** Players with slices to compare at the next save. These references keep them in memory until then. */
  private readonly changed = new Set<Player>();
  /**
   * New accounts that are not written yet. The next save writes them together, since thousands may be created at once.
   */
  private readonly newcomers = new Map<Player, Account>();
  /**
   * Functions that run in reverse order when a transaction fails, so that the fields of this class match the database
   * again.
   */
  private readonly undoAfterFailure: (() => void)[] = [];
  /**
   * Slices that `writeMidway` has written into the open transaction. They may still change or be rolled back, so `save`
   * compares them again.
   */
  private readonly writtenMidway: { one: Slices; names: string[] }[] = [];
  /** The JSON text of each row as the database has it, for the slices of each player and of the world. */
  private readonly savedTexts = new WeakMap<object, Map<string, string>>();
  /** By uid, the digest (`digestOf`) of a password that was right, so that later logins need not hash it again. */
  private readonly provenPasswords = new Map<number, string>();
  private renewals = Promise.resolve();
  private timer: NodeJS.Timeout | null = null;
  private unlockFolder: () => void = () => {};
  private hasFailed = false;
  private nextAttemptAt = 0;
  /** The file of SQLite's latest changes, opened to force it to the disk. */
  private changesFileHandle?: number;
  /** The database's count of changed rows when everything was last on the disk. */
  private rowChangesOnDisk = 0;

  constructor(private readonly folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
      const leave = lockFolder(folder);
      if (!leave) throw folderInUseError(folder);
      this.unlockFolder = leave;
    }
    try {
      this.db = openWorld(folder);
    } catch (error) {
      this.unlockFolder();
      throw error;
    }
    this.sql = statements(this.db);
    this.standings = new Standings(this.db, () => this.writeMidway());
    this.world = new WorldSlices(
      {},
      () => this.saveSoon(),
      (name) => this.load(WORLD_UID, this.world.slices, name),
    );
  }

  /**
   * Returns the player of an account, or null for a wrong password. The first login creates the account. `hashed` is
   * the result of `hashFor`.
   */
  login(name: string, password: string, now: number, hashed?: Secret): Player | null {
    const known = this.accountOf(name);
    if (known && !this.isRight(known, password, hashed)) return null;
    const account = known ?? this.createAccount(name, hashed ?? hashPassword(password, firstSalt()), now);
    if (isCheap(account)) {
      this.provenPasswords.set(account.uid, digestOf(password));
      this.renewals = this.renewals.then(() => this.renewSecret(name, password)).catch(() => {});
    }
    return this.playerOf(account);
  }

  private isRight(known: Account, password: string, hashed?: Secret): boolean {
    if (this.provenPasswords.get(known.uid) === digestOf(password)) return true;
    return isSameHash(hashed?.salt === known.salt ? hashed : hashPassword(password, known.salt), known);
  }

  /**
   * Hashes a password before `login`, while other requests are answered. Hashing is slow on purpose, so that nobody can
   * try many passwords. A client that continues its session, or whose password was right since the server's start, need
   * not wait.
   */
  async hashFor(
    name: string,
    password: string,
    session: string,
    address?: string,
    isWanted?: () => boolean,
  ): Promise<Secret> {
    const known = this.accountOf(name);
    const isProven = known && this.provenPasswords.get(known.uid) === digestOf(password);
    // A cheap hash is replaced by a new hash of the password in this login, so that password must be checked even
    // within a session.
    if (isProven || (known && !isCheap(known) && this.isInSession(name, session))) return known;
    const secret = await hashInBackground(password, address, known?.salt ?? firstSalt(), isWanted);
    if (known && isSameHash(secret, known)) this.provenPasswords.set(known.uid, digestOf(password));
    return secret;
  }

  isInSession(name: string, session: string): boolean {
    const known = session ? this.accountOf(name) : undefined;
    return !!known && isHisSession(this.playerOf(known), session);
  }

  /**
   * Replaces the cheap hash of a new account by an expensive one. Accounts are processed one after the other with
   * pauses, so that logins are not delayed. If it fails, the next login tries again.
   */
  private async renewSecret(name: string, password: string): Promise<void> {
    const isDue = () => this.db.open && isCheap(this.accountOf(name)!);
    if (!isDue()) return;
    await pause(BETWEEN_RENEWALS_MS, undefined, { ref: false });
    const { salt, hash: secret } = await hashInBackground(password);
    if (isDue())
      this.save(() => this.sql('UPDATE account SET salt = ?, hash = ? WHERE name = ?').run(salt, secret, name));
  }

  accountOf(name: string): Account | undefined {
    const known = this.sql('SELECT * FROM account WHERE name = ?').get(name) as Account | undefined;
    return known ?? [...this.newcomers.values()].find((one) => one.name === name);
  }

  /** Creates a computer player, or returns the existing one. */
  addComputerPlayer(uid: number, created: number): Player {
    const known = this.byUid(uid);
    if (known) return known;
    return this.addAccount({ uid, name: null, created, salt: '', hash: '' });
  }

  /**
   * Adds an account, even while the database cannot be saved: no client receives anything about the new player before
   * he is saved.
   */
  private addAccount(account: Account): Player {
    const player = this.playerOf(account);
    this.newcomers.set(player, account);
    this.saveSoon();
    return player;
  }

  /**
   * Copies a player to a new account with the same password. The copy is in no legion, since the legion lists only the
   * original.
   */
  copy({ uid }: Player, name: string): Player {
    this.save();
    const known = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account;
    const copy = { ...known, uid: this.nextUid(), name };
    this.save(() => {
      this.insertAccount(copy);
      this.sql("INSERT INTO slice SELECT ?, name, value FROM slice WHERE uid = ? AND name != 'legion'").run(
        copy.uid,
        uid,
      );
    });
    return this.playerOf(copy);
  }

  /**
   * Removes surplus computer players from the rankings. These players stay in the database, since legions, offices and
   * battles refer to them. Returns false when the change cannot be saved.
   */
  retireComputerPlayers(from: number): boolean {
    return this.trySave(() => this.sql('DELETE FROM standing WHERE uid >= ? AND uid < ?').run(from, FIRST_UID));
  }

  byUid(uid: number): Player | null {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const account = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account | undefined;
    return account ? this.playerOf(account) : null;
  }

  /**
   * Writes changes before a ranking is read, without ending the transaction: only `save` does that. The code that reads
   * the ranking may be in the middle of a change, which must not stay on the disk if it fails. Returns false when
   * writing fails.
   */
  private writeMidway(): boolean {
    if (performance.now() < this.nextAttemptAt) return false;
    notifyChanges();
    for (const one of [...this.changed, this.world])
      if (one.touched.size) this.writtenMidway.push({ one, names: [...one.touched] });
    try {
      this.write(true);
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    if (this.writtenMidway.length) this.saveSoon();
    return true;
  }

  /**
   * Writes everything that has changed since the last save in one transaction. `also` adds changes outside of slices.
   */
  save(also?: () => void): void {
    notifyChanges();
    for (const { one, names } of this.writtenMidway.splice(0)) {
      for (const name of names) one.touched.add(name);
      if (one instanceof Player) this.changed.add(one);
    }
    if (this.world.isGuarded) this.needNoMissedChanges();
    this.write(false, also);
    // The timer is stopped only after a successful save. If `write` throws an error, the timer repeats the save.
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
  }

  /**
   * Throws if a slice of the world was changed without a call of `slice`. Outside of tests and development such a
   * change would be lost with the next start.
   */
  private needNoMissedChanges(): void {
    const { slices, touched, handedOut } = this.world;
    const held = this.textsOf(WORLD_UID, slices);
    const missed = [...handedOut]
      .filter((name) => held.has(name) && !touched.has(name))
      .flatMap((name) => [...rowsOf(name, slices, held.keys())])
      .flatMap(([row, value]) => (!touched.has(row) && textOf(value) !== held.get(row) ? row : []));
    handedOut.clear();
    for (const name of missed) touched.add(name);
    if (missed.length)
      throw new Error(
        `"${missed.join()}" was changed without a call of world.slice. Request it with slice before each change`,
      );
  }

  private write(isMidway: boolean, also?: () => void): void {
    // A full disk makes SQLite roll back the transaction by itself, even while data is only read.
    if (this.undoAfterFailure.length && !this.db.inTransaction) this.undoWrites();
    const isAny = this.changed.size || this.world.touched.size || this.newcomers.size || also;
    if (!isAny && !this.db.inTransaction) return;
    const players = [...this.changed].map((player) => ({
      player,
      texts: this.changesIn(player.uid, player, isMidway),
    }));
    const ofWorld = this.changesIn(WORLD_UID, this.world, isMidway);
    try {
      // Locks the database first. A later statement that finds it locked would stay active, and nothing could be saved
      // after it.
      if (!this.db.inTransaction) this.db.exec('BEGIN IMMEDIATE');
      for (const account of this.newcomers.values()) this.insertAccount(account);
      for (const { player, texts } of players) {
        this.writeSlices(player.uid, texts);
        this.standings.updatePlayer(player, [...texts.keys()]);
      }
      this.writeSlices(WORLD_UID, ofWorld);
      also?.();
      if (!isMidway) this.db.exec('COMMIT');
    } catch (error) {
      if (this.db.inTransaction) this.db.exec('ROLLBACK');
      this.undoWrites();
      throw error;
    }
    // Only now the slices count as saved. After an error above, the next save writes them again.
    for (const { player, texts } of players) this.noteWritten(player.uid, player, texts);
    this.noteWritten(WORLD_UID, this.world, ofWorld);
    this.changed.clear();
    const written = [...this.newcomers];
    this.newcomers.clear();
    this.undoAfterFailure.push(() => written.forEach((one) => this.newcomers.set(...one)));
    if (!isMidway) this.undoAfterFailure.length = 0;
  }

  private undoWrites(): void {
    for (const one of this.undoAfterFailure.splice(0).reverse()) one();
    this.standings.clearCache();
  }

  /** Like `save`, but returns false when it fails, such as on a full disk. Saving is then repeated every second. */
  trySave(also?: () => void): boolean {
    if (performance.now() < this.nextAttemptAt) {
      this.saveSoon();
      return false;
    }
    try {
      this.save(also);
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    if (this.hasFailed) console.info('The world is saved again.');
    this.hasFailed = false;
    return true;
  }

  private noteFailure(error: unknown): void {
    if (!this.hasFailed)
      console.error(
        `The world cannot be saved (${(error as Error).message}), so players get no answers. Is the disk full? Make room: the server tries again every second, and ends only when all is saved.`,
      );
    this.hasFailed = true;
    this.nextAttemptAt = performance.now() + RETRY_AFTER_MS / 2;
    this.saveSoon(RETRY_AFTER_MS);
  }

  /**
   * Resolves to true when everything so far is on the disk, where even a power cut cannot lose it, and to false when
   * that fails. Only this function waits for the disk. If SQLite did, it would block the whole server.
   */
  async saveToDisk(): Promise<boolean> {
    if (!this.folder) return true;
    if (!this.trySave()) return false;
    const { changes } = this.sql('SELECT total_changes() AS changes').get() as { changes: number };
    if (changes === this.rowChangesOnDisk) return true;
    try {
      this.changesFileHandle ??= openSync(changesOf(worldFile(this.folder)), 'r+');
      await flushToDisk(this.changesFileHandle);
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    this.rowChangesOnDisk = changes;
    return true;
  }

  close(): void {
    this.save();
    if (this.changesFileHandle !== undefined) closeSync(this.changesFileHandle);
    closeWorld(this.db);
    this.unlockFolder();
  }

  /** Rows of requested slices that differ from the database. An undefined text means that the row is to be deleted. */
  private changesIn(uid: number, { slices, touched }: Slices, isMidway: boolean): Map<string, string | undefined> {
    const held = this.textsOf(uid, slices);
    const changes = new Map<string, string | undefined>();
    for (const name of touched)
      for (const [row, value] of rowsOf(name, slices, held.keys()))
        try {
          const text = textOf(value);
          if (text !== held.get(row)) changes.set(row, text);
        } catch (error) {
          // A restart would lose this value and all later changes to it, so go back to the saved value now.
          if (!isMidway) forgetRow(row, slices, held);
          const whose = uid ? `of lord ${uid}` : 'of the world';
          reportError(`"${row}" ${whose} cannot be saved, and goes back to what was saved last:`, error);
        }
    return changes;
  }

  private writeSlices(uid: number, texts: Map<string, string | undefined>): void {
    const rows = [...texts].flatMap(([name, text]) => (text === undefined ? [] : [[uid, name, text]]));
    for (let from = 0; from < rows.length; from += MAX_ROWS)
      writeRows(this.sql, 'slice', rows.slice(from, from + MAX_ROWS));
    for (const [name, text] of texts)
      if (text === undefined) this.sql('DELETE FROM slice WHERE uid = ? AND name = ?').run(uid, name);
  }

  private noteWritten(uid: number, { slices, touched }: Slices, written: Map<string, string | undefined>): void {
    const held = this.textsOf(uid, slices);
    const hold = (name: string, text?: string) => (text === undefined ? held.delete(name) : held.set(name, text));
    for (const [name, text] of written) {
      const before = held.get(name);
      hold(name, text);
      this.undoAfterFailure.push(() => hold(name, before));
    }
    touched.clear();
  }

  private load(uid: number, slices: Record<string, unknown>, name: string): unknown {
    const texts = this.textsOf(uid, slices);
    const text = texts.get(name);
    if (text === undefined) return undefined;
    const slice = JSON.parse(text);
    if (uid === WORLD_UID && !addEntries(name, slice, texts)) this.world.touched.add(name);
    return slice;
  }

  /** The JSON texts of all rows as the database has them. */
  private textsOf(uid: number, slices: object): Map<string, string> {
    let texts = this.savedTexts.get(slices);
    if (!texts) {
      const rows = this.sql('SELECT name, value FROM slice WHERE uid = ?').all(uid) as {
        name: string;
        value: string;
      }[];
      this.savedTexts.set(slices, (texts = new Map(rows.map(({ name, value }) => [name, value]))));
    }
    return texts;
  }

  private playerOf({ uid, name, created }: Account): Player {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const record: PlayerRecord = { uid, account: name ?? '', created, slices: {} };
    const changed = (one: Player) => {
      this.changed.add(one);
      this.saveSoon();
    };
    const player = new Player(record, changed, (slice) => this.load(uid, record.slices, slice));
    this.players.set(uid, new WeakRef(player));
    return player;
  }

  private nextUid(): number {
    const { last } = this.sql('SELECT max(uid) AS last FROM account').get() as { last: number | null };
    return 1 + Math.max(FIRST_UID - 1, last ?? 0, ...[...this.newcomers.values()].map(({ uid }) => uid));
  }

  private createAccount(name: string, secret: Secret, now: number): Account {
    const account = { uid: this.nextUid(), name, created: now, ...secret };
    this.addAccount(account);
    return account;
  }

  private insertAccount({ uid, name, created, salt, hash: secret }: Account): void {
    this.sql('INSERT INTO account VALUES (?, ?, ?, ?, ?)').run(uid, name, created, salt, secret);
  }

  private saveSoon(after = SAVE_AFTER_MS): void {
    if (!this.db.open) return;
    this.timer ??= setTimeout(() => {
      this.timer = null;
      this.trySave();
    }, after);
  }
}

function textOf(slice: unknown): string | undefined {
  try {
    return JSON.stringify(slice);
  } catch {
    // Features may store ids from messages, which are of type `bigint`. JSON has no such type.
    return JSON.stringify(slice, (_key, value) => (typeof value === 'bigint' ? Number(value) : value));
  }
}
