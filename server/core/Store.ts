import type Database from 'libsql';
import { closeSync, fdatasync, mkdirSync, openSync } from 'node:fs';
import { promisify } from 'node:util';
import { markChangesForSaving } from './atOnce';
import { lockFolder } from './folderLock';
import { PasswordChecks } from './PasswordChecks';
import { firstSalt, hashPassword, isCheap, type Secret } from './passwords';
import { Player, type PlayerRecord } from './Player';
import { isHisSession } from './sessions';
import { SliceRows, WORLD_UID } from './SliceRows';
import { type Slices } from './Slices';
import { WorldSlices } from './WorldSlices';
import { Standings } from './Standings';
import { statements } from './statements';
import { FIRST_UID } from './uids';
import { changesOf, closeWorld, folderInUseError, openWorld, worldFile } from './worldFile';

const SAVE_AFTER_MS = 300;
/** Milliseconds until a failed save is repeated. */
export const RETRY_AFTER_MS = 1000;

export interface Account extends Secret {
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
 *
 * The course of a change:
 *
 * 1. When a slice may have changed, `saveSoon` schedules a save.
 * 2. `save` lets `write` compare the slice with the text that the database has, and write the difference. If that
 *    fails, everything stays unsaved, and the save is repeated every second.
 * 3. Before clients receive anything about the change, the server calls `saveToDisk`.
 *
 * If a ranking is read before the save, `writeMidway` writes the change first, so that the ranking is up to date.
 */
export class Store {
  readonly passwords = new PasswordChecks(this);
  readonly standings: Standings;
  /** State that belongs to no single player, such as legions, cities and auctions. */
  readonly world: WorldSlices;
  private readonly db: Database.Database;
  private readonly sql: (text: string) => Database.Statement;
  private readonly rows: SliceRows;
  private unlockFolder: () => void = () => {};

  /** Players in memory, by uid. */
  private readonly players = new Map<number, WeakRef<Player>>();

  // What the next save writes

  /** Players with slices to compare at the next save. These references keep them in memory until then. */
  private readonly changed = new Set<Player>();
  /**
   * New accounts that are not written yet. The next save writes them together, since thousands may be created at once.
   */
  private readonly newcomers = new Map<Player, Account>();
  /**
   * Slices that `writeMidway` has written into the open transaction. They may still change or be rolled back, so `save`
   * compares them again.
   */
  private readonly writtenMidway: { owner: Slices; names: string[] }[] = [];
  /**
   * Functions that run in reverse order when a transaction fails, so that the fields of this class match the database
   * again.
   */
  private readonly undoAfterFailure: (() => void)[] = [];

  // When it saves

  /** Runs while a save is scheduled. */
  private timer: NodeJS.Timeout | null = null;
  /** Whether the last save has failed. */
  private hasFailed = false;
  /** After a failure: when the next save may be tried, as a value of `performance.now`. */
  private nextAttemptAt = 0;

  /** The file of SQLite's latest changes, opened to force it to the disk. */
  private changesFileHandle?: number;
  /** The database's count of changed rows when everything was last on the disk. */
  private rowChangesOnDisk = 0;

  /** Opens the database. Fails if another server uses the folder. */
  constructor(private readonly folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
      const unlock = lockFolder(folder);
      if (!unlock) throw folderInUseError(folder);
      this.unlockFolder = unlock;
    }
    try {
      this.db = openWorld(folder);
    } catch (error) {
      this.unlockFolder();
      throw error;
    }
    this.sql = statements(this.db);
    this.rows = new SliceRows(this.sql, this.undoAfterFailure);
    this.standings = new Standings(this.db, () => this.writeMidway());
    this.world = new WorldSlices(
      {},
      () => this.saveSoon(),
      (name) => this.rows.readOfWorld(this.world, name),
    );
  }

  /** False after `close`. */
  get isOpen(): boolean {
    return this.db.open;
  }

  // Accounts

  /**
   * Returns the player of an account, or null for a wrong password. The first login creates the account. `hashed` is
   * the result of `PasswordChecks.hashFor`.
   */
  login(name: string, password: string, now: number, hashed?: Secret): Player | null {
    const existing = this.accountOf(name);
    if (existing && !this.passwords.isRight(existing, password, hashed)) return null;
    let account = existing;
    if (!account) {
      const secret = hashed ?? hashPassword(password, firstSalt());
      account = { uid: this.nextUid(), name, created: now, ...secret };
      this.addAccount(account);
    }
    if (isCheap(account)) this.passwords.replaceCheapHash(name, account, password);
    return this.playerOf(account);
  }

  /** Replaces the hashed password of an account. */
  saveSecret(name: string, { salt, hash: secret }: Secret): void {
    this.save(() => this.sql('UPDATE account SET salt = ?, hash = ? WHERE name = ?').run(salt, secret, name));
  }

  accountOf(name: string): Account | undefined {
    const saved = this.sql('SELECT * FROM account WHERE name = ?').get(name) as Account | undefined;
    return saved ?? [...this.newcomers.values()].find((account) => account.name === name);
  }

  /** Whether `session` is the token of the account's latest session. */
  isInSession(name: string, session: string): boolean {
    const account = session ? this.accountOf(name) : undefined;
    return !!account && isHisSession(this.playerOf(account), session);
  }

  /** Creates a computer player, or returns the existing one. */
  addComputerPlayer(uid: number, created: number): Player {
    return this.byUid(uid) ?? this.addAccount({ uid, name: null, created, salt: '', hash: '' });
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

  private nextUid(): number {
    const { lastSaved } = this.sql('SELECT max(uid) AS lastSaved FROM account').get() as { lastSaved: number | null };
    const unsaved = [...this.newcomers.values()].map(({ uid }) => uid);
    return 1 + Math.max(FIRST_UID - 1, lastSaved ?? 0, ...unsaved);
  }

  /**
   * Copies a player to a new account with the same password. The copy is in no legion, since the legion lists only the
   * original.
   */
  copy({ uid }: Player, name: string): Player {
    this.save();
    const original = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account;
    const copy = { ...original, uid: this.nextUid(), name };
    this.save(() => {
      this.insertAccount(copy);
      this.sql("INSERT INTO slice SELECT ?, name, value FROM slice WHERE uid = ? AND name != 'legion'").run(
        copy.uid,
        uid,
      );
    });
    return this.playerOf(copy);
  }

  private insertAccount({ uid, name, created, salt, hash: secret }: Account): void {
    this.sql('INSERT INTO account VALUES (?, ?, ?, ?, ?)').run(uid, name, created, salt, secret);
  }

  /**
   * Removes surplus computer players from the rankings. These players stay in the database, since legions, offices and
   * battles refer to them. Returns false when the change cannot be saved.
   */
  retireComputerPlayers(from: number): boolean {
    return this.trySave(() => this.sql('DELETE FROM standing WHERE uid >= ? AND uid < ?').run(from, FIRST_UID));
  }

  // Players

  byUid(uid: number): Player | null {
    const loaded = this.players.get(uid)?.deref();
    if (loaded) return loaded;
    const account = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account | undefined;
    return account ? this.playerOf(account) : null;
  }

  /** The player of an account. While he is in memory there is only one object for him. */
  private playerOf({ uid, name, created }: Account): Player {
    const loaded = this.players.get(uid)?.deref();
    if (loaded) return loaded;
    const record: PlayerRecord = { uid, account: name ?? '', created, slices: {} };
    const saveChanged = (changedPlayer: Player) => {
      this.changed.add(changedPlayer);
      this.saveSoon();
    };
    const player = new Player(record, saveChanged, (slice) => this.rows.read(uid, record.slices, slice));
    this.players.set(uid, new WeakRef(player));
    return player;
  }

  // Saving changes

  private saveSoon(after = SAVE_AFTER_MS): void {
    if (!this.db.open) return;
    this.timer ??= setTimeout(() => {
      this.timer = null;
      this.trySave();
    }, after);
  }

  /** Like `save`, but returns false when it fails, such as on a full disk. Saving is then repeated every second. */
  trySave(writeOthers?: () => void): boolean {
    const mustWait = performance.now() < this.nextAttemptAt;
    if (mustWait) {
      this.saveSoon();
      return false;
    }
    try {
      this.save(writeOthers);
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    if (this.hasFailed) console.info('The world is saved again.');
    this.hasFailed = false;
    return true;
  }

  /** Logs only the first of several failures, and repeats the save after a second. */
  private noteFailure(error: unknown): void {
    if (!this.hasFailed)
      console.error(
        `The world cannot be saved (${(error as Error).message}), so players get no replies. Is the disk full? Make room: the server tries again every second, and ends only when all is saved.`,
      );
    this.hasFailed = true;
    this.nextAttemptAt = performance.now() + RETRY_AFTER_MS / 2;
    this.saveSoon(RETRY_AFTER_MS);
  }

  /**
   * Writes everything that has changed since the last save in one transaction. `writeOthers` adds changes outside of
   * slices.
   */
  save(writeOthers?: () => void): void {
    // Includes what an unfinished change has done so far.
    markChangesForSaving();
    // Slices that `writeMidway` has written may have changed since, or may have been rolled back.
    for (const { owner, names } of this.writtenMidway.splice(0)) {
      for (const name of names) owner.possibleChanges.add(name);
      if (owner instanceof Player) this.changed.add(owner);
    }
    // Only in tests and for developers.
    if (this.world.isGuarded) this.needNoMissedChanges();
    this.write({ writeOthers });
    // The timer is stopped only after a successful save. If `write` throws an error, the timer repeats the save.
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
  }

  /**
   * Throws if a slice of the world was changed without a call of `slice`. Outside of tests and development such a
   * change would be lost with the next start.
   */
  private needNoMissedChanges(): void {
    const { possibleChanges, requestedSlices } = this.world;
    const missedRows = [...requestedSlices].flatMap((slice) => this.rows.missedIn(this.world, slice));
    requestedSlices.clear();
    // The next save writes these changes, so that the error is thrown only once for them.
    for (const row of missedRows) possibleChanges.add(row);
    if (missedRows.length)
      throw new Error(
        `"${missedRows.join()}" was changed without a call of world.slice. Request it with slice before each change`,
      );
  }

  /**
   * Writes all changes into the database before a ranking is read from it. The transaction stays open until `save`: the
   * code that reads the ranking may be in the middle of a change, which must not stay on the disk if it fails. Returns
   * false when writing fails.
   */
  private writeMidway(): boolean {
    const mustWait = performance.now() < this.nextAttemptAt;
    if (mustWait) return false;
    // Includes what the unfinished change has done so far.
    markChangesForSaving();
    // The unfinished change may continue or be undone. So `save` compares its slices with the database again.
    for (const owner of [...this.changed, this.world])
      if (owner.possibleChanges.size) this.writtenMidway.push({ owner, names: [...owner.possibleChanges] });
    try {
      this.write({ isMidway: true });
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    // The next save ends the transaction.
    if (this.writtenMidway.length) this.saveSoon();
    return true;
  }

  /**
   * Writes new accounts, changed slices and the rankings that depend on them. `writeOthers` writes changes outside of
   * slices. `isMidway`: in the middle of a change, which may still fail. The transaction then stays open.
   */
  private write({ isMidway = false, writeOthers }: { isMidway?: boolean; writeOthers?: () => void }): void {
    // A full disk makes SQLite roll back the transaction by itself, even while data is only read.
    const hasWritten = this.undoAfterFailure.length > 0;
    if (hasWritten && !this.db.inTransaction) this.undoWrites();
    const hasChanges = this.changed.size || this.world.possibleChanges.size || this.newcomers.size || writeOthers;
    // An open transaction must be ended even without changes.
    const hasNothingToDo = !hasChanges && !this.db.inTransaction;
    if (hasNothingToDo) return;

    const rowsByPlayer = new Map(
      [...this.changed].map((player) => [player, this.rows.changesIn(player.uid, player, isMidway)]),
    );
    const worldRows = this.rows.changesIn(WORLD_UID, this.world, isMidway);
    this.runInTransaction({ keepOpen: isMidway }, () => {
      for (const account of this.newcomers.values()) this.insertAccount(account);
      for (const [player, rows] of rowsByPlayer) {
        this.rows.write(player.uid, rows);
        this.standings.updatePlayer(player, [...rows.keys()]);
      }
      this.rows.write(WORLD_UID, worldRows);
      writeOthers?.();
    });

    // After an error above, the next save writes everything again.
    for (const [player, rows] of rowsByPlayer) this.rows.noteWritten(player.uid, player, rows);
    this.rows.noteWritten(WORLD_UID, this.world, worldRows);
    this.changed.clear();
    const writtenNewcomers = [...this.newcomers];
    this.newcomers.clear();
    this.undoAfterFailure.push(() =>
      writtenNewcomers.forEach(([player, account]) => this.newcomers.set(player, account)),
    );
    // After a commit nothing can be undone any more.
    if (!isMidway) this.undoAfterFailure.length = 0;
  }

  /** Runs `writeAll` in the open transaction, or in a new one. If it fails, the whole transaction is rolled back. */
  private runInTransaction({ keepOpen }: { keepOpen: boolean }, writeAll: () => void): void {
    try {
      // `IMMEDIATE` fails at once if another process has locked the database. Otherwise the first write would fail, and
      // its statement would prevent all later saves.
      if (!this.db.inTransaction) this.db.exec('BEGIN IMMEDIATE');
      writeAll();
      if (!keepOpen) this.db.exec('COMMIT');
    } catch (error) {
      if (this.db.inTransaction) this.db.exec('ROLLBACK');
      this.undoWrites();
      throw error;
    }
  }

  /** Called when the transaction was rolled back: what it had written counts as unsaved again. */
  private undoWrites(): void {
    for (const undo of this.undoAfterFailure.splice(0).reverse()) undo();
    this.standings.clearCache();
  }

  // The disk

  /**
   * Resolves to true when everything so far is on the disk, where even a power cut cannot lose it, and to false when
   * that fails. SQLite itself does not wait for the disk, because that would block the whole server.
   */
  async saveToDisk(): Promise<boolean> {
    const isInMemory = !this.folder;
    if (isInMemory) return true;
    if (!this.trySave()) return false;
    const { rowChanges } = this.sql('SELECT total_changes() AS rowChanges').get() as { rowChanges: number };
    const isAlreadyOnDisk = rowChanges === this.rowChangesOnDisk;
    if (isAlreadyOnDisk) return true;
    try {
      // SQLite has written the latest changes to this file, but the system may still have them in memory only.
      this.changesFileHandle ??= openSync(changesOf(worldFile(this.folder!)), 'r+');
      await flushToDisk(this.changesFileHandle);
    } catch (error) {
      this.noteFailure(error);
      return false;
    }
    // Not the present count: more rows may have changed during the flush.
    this.rowChangesOnDisk = rowChanges;
    return true;
  }

  close(): void {
    this.save();
    if (this.changesFileHandle !== undefined) closeSync(this.changesFileHandle);
    closeWorld(this.db);
    this.unlockFolder();
  }
}
