import type Database from 'libsql';
import { closeSync, fdatasync, mkdirSync, openSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import { noteChanges } from './atOnce';
import { reportError } from './complain';
import { addEntries, forgetRow, rowsOf } from './entryRows';
import { lockFolder } from './folderLock';
import { firstSalt, hash, hashPassword, isCheap, isSame, markOf, type Secret } from './passwords';
import { Player, type PlayerRecord } from './Player';
import { isHisSession } from './sessions';
import { type Slices, WorldSlices } from './Slices';
import { Standings } from './Standings';
import { statements, writeRows } from './statements';
import { FIRST_UID } from './uids';
import { changesOf, closeWorld, inUse, openWorld, worldFile } from './worldFile';

const SAVE_AFTER_MS = 300;
/** After it has failed. */
export const TRY_AGAIN_MS = 1000;
const BETWEEN_RENEWALS_MS = 200;
const WORLD = 0;
/** Written with one statement. */
const MOST_ROWS = 500;

interface Account extends Secret {
  uid: number;
  /** Nobody can log in without. */
  name: string | null;
  created: number;
}

const toDisk = promisify(fdatasync);

/**
 * Everything that the server keeps: accounts, what players and the world have, and the rankings. Without a folder it ends with
 * the server. Who is not there costs no memory: a player is loaded when somebody asks for him, slice by slice.
 */
export class Store {
  readonly standings: Standings;
  /** What belongs to nobody alone: legions, cities, auctions, times. */
  readonly world: WorldSlices;
  private readonly db: Database.Database;
  private readonly sql: (text: string) => Database.Statement;
  private readonly players = new Map<number, WeakRef<Player>>();
  /** Asked for since the last save; this also keeps them alive until then. */
  private readonly changed = new Set<Player>();
  /** Saved with what they have: thousands come at once. */
  private readonly newcomers = new Map<Player, Account>();
  /** Takes back what we know of the database when a transaction fails. */
  private readonly unsure: (() => void)[] = [];
  private readonly underWay: { one: Slices; names: string[] }[] = [];
  private readonly held = new WeakMap<object, Map<string, string>>();
  /** By uid, the marks of passwords that were right. */
  private readonly proven = new Map<number, string>();
  private renewals = Promise.resolve();
  private timer: NodeJS.Timeout | null = null;
  private leave: () => void = () => {};
  private hasFailed = false;
  private notBefore = 0;
  /** Open, to ask the disk itself for what was saved last. */
  private changesFile?: number;
  /** How many rows had changed when it had all. */
  private sureUntil = 0;

  constructor(private readonly folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
      const leave = lockFolder(folder);
      if (!leave) throw inUse(folder);
      this.leave = leave;
    }
    try {
      this.db = openWorld(folder);
    } catch (error) {
      this.leave();
      throw error;
    }
    this.sql = statements(this.db);
    this.standings = new Standings(this.db, () => this.saveSoFar());
    this.world = new WorldSlices(
      {},
      () => this.saveSoon(),
      (name) => this.load(WORLD, this.world.slices, name),
    );
  }

  /** The player of an account, which the first login makes. Nothing for a wrong password. `hashed` is what `hashFor` has answered. */
  login(name: string, password: string, now: number, hashed?: Secret): Player | null {
    const known = this.accountOf(name);
    if (known && !this.isRight(known, password, hashed)) return null;
    const account = known ?? this.create(name, hashed ?? hashPassword(password, firstSalt()), now);
    if (isCheap(account)) {
      this.proven.set(account.uid, markOf(password));
      this.renewals = this.renewals.then(() => this.renewSecret(name, password)).catch(() => {});
    }
    return this.playerOf(account);
  }

  private isRight(known: Account, password: string, hashed?: Secret): boolean {
    if (this.proven.get(known.uid) === markOf(password)) return true;
    return isSame(hashed?.salt === known.salt ? hashed : hashPassword(password, known.salt), known);
  }

  /**
   * Beforehand, while others are answered: it takes long, so that nobody can try many passwords. Whoever comes back in his session, or has
   * shown his password since the server began, need not wait.
   */
  async hashFor(
    name: string,
    password: string,
    session: string,
    address?: string,
    isWanted?: () => boolean,
  ): Promise<Secret> {
    const known = this.accountOf(name);
    const isProven = known && this.proven.get(known.uid) === markOf(password);
    // Cheap ones are hashed anew from the password that he gives now: it must be his.
    if (isProven || (known && !isCheap(known) && this.isInSession(name, session))) return known;
    const secret = await hash(password, address, known?.salt ?? firstSalt(), isWanted);
    if (known && isSame(secret, known)) this.proven.set(known.uid, markOf(password));
    return secret;
  }

  isInSession(name: string, session: string): boolean {
    const known = session ? this.accountOf(name) : undefined;
    return !!known && isHisSession(this.playerOf(known), session);
  }

  /** One after the other and with pauses, beside those who come. What fails is done at the next login. */
  private async renewSecret(name: string, password: string): Promise<void> {
    const isDue = () => this.db.open && isCheap(this.accountOf(name)!);
    if (!isDue()) return;
    await pause(BETWEEN_RENEWALS_MS, undefined, { ref: false });
    const { salt, hash: secret } = await hash(password);
    if (isDue())
      this.save(() => this.sql('UPDATE account SET salt = ?, hash = ? WHERE name = ?').run(salt, secret, name));
  }

  accountOf(name: string): Account | undefined {
    const known = this.sql('SELECT * FROM account WHERE name = ?').get(name) as Account | undefined;
    return known ?? [...this.newcomers.values()].find((one) => one.name === name);
  }

  /** A lord for whom nobody plays. */
  addLord(uid: number, created: number): Player {
    const known = this.byUid(uid);
    if (known) return known;
    return this.add({ uid, name: null, created, salt: '', hash: '' });
  }

  /** Also while nothing can be saved: nobody hears of it before it is. */
  private add(account: Account): Player {
    const player = this.playerOf(account);
    this.newcomers.set(player, account);
    this.saveSoon();
    return player;
  }

  /** A second account with the same password, which has what the player has now; his legion keeps only him. */
  copy({ uid }: Player, name: string): Player {
    this.save();
    const known = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account;
    const copy = { ...known, uid: this.nextUid(), name };
    this.save(() => {
      this.insert(copy);
      this.sql("INSERT INTO slice SELECT ?, name, value FROM slice WHERE uid = ? AND name != 'legion'").run(
        copy.uid,
        uid,
      );
    });
    return this.playerOf(copy);
  }

  /** They leave the rankings, but stay where they are: legions, posts and battles know them. False when that cannot be saved. */
  restLords(from: number): boolean {
    return this.trySave(() => this.sql('DELETE FROM standing WHERE uid >= ? AND uid < ?').run(from, FIRST_UID));
  }

  byUid(uid: number): Player | null {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const account = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account | undefined;
    return account ? this.playerOf(account) : null;
  }

  /**
   * For rankings. Whoever asks for one may go on changing what he holds, so that is looked at again, and nothing half done stays on the
   * disk: only `save` ends the transaction. False when it fails.
   */
  private saveSoFar(): boolean {
    if (performance.now() < this.notBefore) return false;
    noteChanges();
    for (const one of [...this.changed, this.world])
      if (one.touched.size) this.underWay.push({ one, names: [...one.touched] });
    try {
      this.write(true);
    } catch (error) {
      this.fail(error);
      return false;
    }
    if (this.underWay.length) this.saveSoon();
    return true;
  }

  /** Writes what has changed since the last time, in one transaction; `also` adds what stands in no slice. */
  save(also?: () => void): void {
    noteChanges();
    for (const { one, names } of this.underWay.splice(0)) {
      for (const name of names) one.touched.add(name);
      if (one instanceof Player) this.changed.add(one);
    }
    if (this.world.isGuarded) this.findMissed();
    this.write(false, also);
    // When it fails, the timer tries again.
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
  }

  /** What has changed unseen would be lost with the next start. */
  private findMissed(): void {
    const { slices, touched, handedOut } = this.world;
    const held = this.textsOf(WORLD, slices);
    const missed = [...handedOut]
      .filter((name) => held.has(name) && !touched.has(name))
      .flatMap((name) => [...rowsOf(name, slices, held.keys())])
      .flatMap(([row, value]) => (!touched.has(row) && textOf(value) !== held.get(row) ? row : []));
    handedOut.clear();
    for (const name of missed) touched.add(name);
    if (missed.length)
      throw new Error(`"${missed.join()}" was changed by somebody who had not asked for it with slice`);
  }

  private write(isMidway: boolean, also?: () => void): void {
    // A full disk ends it by itself, also while somebody only reads.
    if (this.unsure.length && !this.db.inTransaction) this.takeBack();
    const isAny = this.changed.size || this.world.touched.size || this.newcomers.size || also;
    if (!isAny && !this.db.inTransaction) return;
    const players = [...this.changed].map((player) => ({
      player,
      texts: this.changesIn(player.uid, player, isMidway),
    }));
    const ofWorld = this.changesIn(WORLD, this.world, isMidway);
    try {
      // A statement that finds the database locked would stay at work, and nothing could be saved after it.
      if (!this.db.inTransaction) this.db.exec('BEGIN IMMEDIATE');
      for (const account of this.newcomers.values()) this.insert(account);
      for (const { player, texts } of players) {
        this.writeSlices(player.uid, texts);
        this.standings.keep(player, [...texts.keys()]);
      }
      this.writeSlices(WORLD, ofWorld);
      also?.();
      if (!isMidway) this.db.exec('COMMIT');
    } catch (error) {
      if (this.db.inTransaction) this.db.exec('ROLLBACK');
      this.takeBack();
      throw error;
    }
    // What could not be written is tried again the next time.
    for (const { player, texts } of players) this.settle(player.uid, player, texts);
    this.settle(WORLD, this.world, ofWorld);
    this.changed.clear();
    const written = [...this.newcomers];
    this.newcomers.clear();
    this.unsure.push(() => written.forEach((one) => this.newcomers.set(...one)));
    if (!isMidway) this.unsure.length = 0;
  }

  private takeBack(): void {
    for (const one of this.unsure.splice(0).reverse()) one();
    this.standings.forget();
  }

  /** False when it fails, such as on a full disk: it is tried again every second. */
  trySave(also?: () => void): boolean {
    if (performance.now() < this.notBefore) {
      this.saveSoon();
      return false;
    }
    try {
      this.save(also);
    } catch (error) {
      this.fail(error);
      return false;
    }
    if (this.hasFailed) console.info('The world is saved again.');
    this.hasFailed = false;
    return true;
  }

  private fail(error: unknown): void {
    if (!this.hasFailed)
      console.error(
        `The world cannot be saved (${(error as Error).message}), so players get no answers. Is the disk full? Make room: the server tries again every second, and ends only when all is saved.`,
      );
    this.hasFailed = true;
    this.notBefore = performance.now() + TRY_AGAIN_MS / 2;
    this.saveSoon(TRY_AGAIN_MS);
  }

  /**
   * Answers when all that has happened so far stays, however the server ends, also by a power cut. False when that fails. Only the disk is
   * slow, and only this waits for it: SQLite would let everybody wait.
   */
  async keep(): Promise<boolean> {
    if (!this.folder) return true;
    if (!this.trySave()) return false;
    const { changes } = this.sql('SELECT total_changes() AS changes').get() as { changes: number };
    if (changes === this.sureUntil) return true;
    try {
      this.changesFile ??= openSync(changesOf(worldFile(this.folder)), 'r+');
      await toDisk(this.changesFile);
    } catch (error) {
      this.fail(error);
      return false;
    }
    this.sureUntil = changes;
    return true;
  }

  close(): void {
    this.save();
    if (this.changesFile !== undefined) closeSync(this.changesFile);
    closeWorld(this.db);
    this.leave();
  }

  /** Slices that were asked for and no longer are as the database holds them. */
  private changesIn(uid: number, { slices, touched }: Slices, isMidway: boolean): Map<string, string | undefined> {
    const held = this.textsOf(uid, slices);
    const changes = new Map<string, string | undefined>();
    for (const name of touched)
      for (const [row, value] of rowsOf(name, slices, held.keys()))
        try {
          const text = textOf(value);
          if (text !== held.get(row)) changes.set(row, text);
        } catch (error) {
          // It would be gone with the next start anyway, and all that comes after it.
          if (!isMidway) forgetRow(row, slices, held);
          const whose = uid ? `of lord ${uid}` : 'of the world';
          reportError(`"${row}" ${whose} cannot be saved, and goes back to what was saved last:`, error);
        }
    return changes;
  }

  private writeSlices(uid: number, texts: Map<string, string | undefined>): void {
    const rows = [...texts].flatMap(([name, text]) => (text === undefined ? [] : [[uid, name, text]]));
    for (let from = 0; from < rows.length; from += MOST_ROWS)
      writeRows(this.sql, 'slice', rows.slice(from, from + MOST_ROWS));
    for (const [name, text] of texts)
      if (text === undefined) this.sql('DELETE FROM slice WHERE uid = ? AND name = ?').run(uid, name);
  }

  private settle(uid: number, { slices, touched }: Slices, written: Map<string, string | undefined>): void {
    const held = this.textsOf(uid, slices);
    const hold = (name: string, text?: string) => (text === undefined ? held.delete(name) : held.set(name, text));
    for (const [name, text] of written) {
      const before = held.get(name);
      hold(name, text);
      this.unsure.push(() => hold(name, before));
    }
    touched.clear();
  }

  private load(uid: number, slices: Record<string, unknown>, name: string): unknown {
    const texts = this.textsOf(uid, slices);
    const text = texts.get(name);
    if (text === undefined) return undefined;
    const slice = JSON.parse(text);
    if (uid === WORLD && !addEntries(name, slice, texts)) this.world.touched.add(name);
    return slice;
  }

  /** The slices as the database holds them. */
  private textsOf(uid: number, slices: object): Map<string, string> {
    let texts = this.held.get(slices);
    if (!texts) {
      const rows = this.sql('SELECT name, value FROM slice WHERE uid = ?').all(uid) as {
        name: string;
        value: string;
      }[];
      this.held.set(slices, (texts = new Map(rows.map(({ name, value }) => [name, value]))));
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

  private create(name: string, secret: Secret, now: number): Account {
    const account = { uid: this.nextUid(), name, created: now, ...secret };
    this.add(account);
    return account;
  }

  private insert({ uid, name, created, salt, hash: secret }: Account): void {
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
    // Ids of messages that a feature kept as they came.
    return JSON.stringify(slice, (_key, value) => (typeof value === 'bigint' ? Number(value) : value));
  }
}
