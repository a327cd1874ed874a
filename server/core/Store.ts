import Database from 'libsql';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { noteChanges } from './atOnce';
import { lockFolder } from './folderLock';
import { hash, hashNow, isCheap, isSame, type Secret } from './passwords';
import { Player, type PlayerRecord } from './Player';
import { isHisSession } from './sessions';
import { Slices } from './Slices';
import { StartError } from './StartError';
import { Standings } from './Standings';
import { statements, writeRows } from './statements';
import { FIRST_UID } from './uids';

const SAVE_AFTER_MS = 300;
const WORLD = 0;

interface Account extends Secret {
  uid: number;
  /** Nobody can log in without. */
  name: string | null;
  created: number;
}

/**
 * Everything that the server keeps: accounts, what players and the world have, and the rankings. Without a folder it ends with
 * the server. Who is not there costs no memory: a player is loaded when somebody asks for him, slice by slice.
 */
export class Store {
  readonly standings: Standings;
  /** What belongs to nobody alone: legions, cities, auctions, times. */
  readonly world: Slices;
  private readonly db: Database.Database;
  private readonly sql: (text: string) => Database.Statement;
  private readonly players = new Map<number, WeakRef<Player>>();
  /** Asked for since the last save; this also keeps them alive until then. */
  private readonly changed = new Set<Player>();
  private readonly underWay: { one: Slices; names: string[] }[] = [];
  private readonly held = new WeakMap<object, Map<string, string>>();
  private timer: NodeJS.Timeout | null = null;
  private leave: () => void = () => {};
  private readonly isOnDisk: boolean;
  private hasFailed = false;

  constructor(folder?: string) {
    this.isOnDisk = !!folder;
    if (folder) {
      mkdirSync(folder, { recursive: true });
      const leave = lockFolder(folder);
      if (!leave) throw new StartError(`Another game server uses ${folder}. End it, or choose another folder: DATA=…`);
      this.leave = leave;
    }
    try {
      this.db = open(folder);
    } catch (error) {
      this.leave();
      throw error;
    }
    this.sql = statements(this.db);
    this.standings = new Standings(this.db, () => this.saveSoFar());
    this.world = new Slices(
      {},
      () => this.saveSoon(),
      (name) => this.load(WORLD, this.world.slices, name),
    );
  }

  /** The player of an account, which the first login makes. Nothing for a wrong password. `hashed` is what `hashFor` has answered. */
  login(name: string, password: string, now: number, hashed?: Secret): Player | null {
    const known = this.accountOf(name);
    // Somebody else may have made the account since.
    const isOfAccount = hashed && (!known || hashed.salt === known.salt);
    const secret = isOfAccount ? hashed : hashNow(password, known?.salt);
    if (known && !isSame(secret, known)) return null;
    // What fails is done at his next login.
    if (known && isCheap(known)) this.renewSecret(known.uid, password).catch(() => {});
    return this.playerOf(known ?? this.create(name, secret, now));
  }

  /** Beforehand, while others are answered: it takes long, so that nobody can try many passwords. Whoever comes back in his session need not wait. */
  async hashFor(name: string, password: string, session: string): Promise<Secret> {
    const known = this.accountOf(name);
    if (known && session && isHisSession(this.playerOf(known), session)) return known;
    return hash(password, known?.salt);
  }

  private async renewSecret(uid: number, password: string): Promise<void> {
    const { salt, hash: secret } = await hash(password);
    this.sql('UPDATE account SET salt = ?, hash = ? WHERE uid = ?').run(salt, secret, uid);
  }

  accountOf(name: string): Account | undefined {
    return this.sql('SELECT * FROM account WHERE name = ?').get(name) as Account | undefined;
  }

  /** A lord for whom nobody plays. */
  addLord(uid: number, created: number): Player {
    const known = this.byUid(uid);
    if (known) return known;
    const account = { uid, name: null, created, salt: '', hash: '' };
    this.insert(account);
    return this.playerOf(account);
  }

  /** A second account with the same password, which has what the player has now; his legion keeps only him. */
  copy({ uid }: Player, name: string): Player {
    this.save();
    const known = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account;
    const copy = { ...known, uid: this.nextUid(), name };
    this.insert(copy);
    this.sql("INSERT INTO slice SELECT ?, name, value FROM slice WHERE uid = ? AND name != 'legion'").run(
      copy.uid,
      uid,
    );
    return this.playerOf(copy);
  }

  /** They leave the rankings, but stay where they are: legions, posts and battles know them. */
  restLords(from: number): void {
    this.save();
    this.sql('DELETE FROM standing WHERE uid >= ? AND uid < ?').run(from, FIRST_UID);
  }

  byUid(uid: number): Player | null {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const account = this.sql('SELECT * FROM account WHERE uid = ?').get(uid) as Account | undefined;
    return account ? this.playerOf(account) : null;
  }

  /** For rankings. Whoever asks for one may go on changing what he holds, so that is looked at again. */
  private saveSoFar(): void {
    noteChanges();
    for (const one of [...this.changed, this.world])
      if (one.touched.size) this.underWay.push({ one, names: [...one.touched] });
    this.write();
    if (this.underWay.length) this.saveSoon();
  }

  /** Writes what has changed since the last time, in one transaction. */
  save(): void {
    noteChanges();
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
    for (const { one, names } of this.underWay.splice(0)) {
      for (const name of names) one.touched.add(name);
      if (one instanceof Player) this.changed.add(one);
    }
    this.write();
  }

  private write(): void {
    if (!this.changed.size && !this.world.touched.size) return;
    const players = [...this.changed].map((player) => ({ player, texts: this.changesOf(player.uid, player) }));
    const ofWorld = this.changesOf(WORLD, this.world);
    try {
      this.db.transaction(() => {
        for (const { player, texts } of players) {
          this.writeSlices(player.uid, texts);
          this.standings.keep(player, [...texts.keys()]);
        }
        this.writeSlices(WORLD, ofWorld);
      })();
    } catch (error) {
      this.standings.forget();
      throw error;
    }
    // What could not be written is tried again the next time.
    for (const { player, texts } of players) this.settle(player.uid, player, texts);
    this.settle(WORLD, this.world, ofWorld);
    this.changed.clear();
  }

  /** A full disk must not end the game that is going on. */
  trySave(): boolean {
    try {
      this.save();
      this.hasFailed = false;
    } catch (error) {
      console.error('the world could not be saved', error);
      this.hasFailed = true;
    }
    return !this.hasFailed;
  }

  /** Before players are told of it. What failed is tried again later. */
  saveNow(): void {
    if (this.isOnDisk && !this.hasFailed) this.trySave();
  }

  close(): void {
    this.save();
    // All of it into the one file.
    this.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    this.db.close();
    this.leave();
  }

  /** Slices that were asked for and no longer are as the database holds them. */
  private changesOf(uid: number, { slices, touched }: Slices): Map<string, string> {
    const held = this.textsOf(uid, slices);
    const changes = new Map<string, string>();
    for (const name of touched) {
      const text = textOf(slices[name]);
      if (text !== held.get(name)) changes.set(name, text);
    }
    return changes;
  }

  private writeSlices(uid: number, texts: Map<string, string>): void {
    writeRows(
      this.sql,
      'slice',
      [...texts].map(([name, text]) => [uid, name, text]),
    );
  }

  private settle(uid: number, { slices, touched }: Slices, written: Map<string, string>): void {
    const held = this.textsOf(uid, slices);
    for (const [name, text] of written) held.set(name, text);
    touched.clear();
  }

  private load(uid: number, slices: Record<string, unknown>, name: string): unknown {
    const text = this.textsOf(uid, slices).get(name);
    return text === undefined ? undefined : JSON.parse(text);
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
    return Math.max(FIRST_UID, (last ?? 0) + 1);
  }

  private create(name: string, secret: Secret, now: number): Account {
    const account = { uid: this.nextUid(), name, created: now, ...secret };
    this.insert(account);
    return account;
  }

  private insert({ uid, name, created, salt, hash: secret }: Account): void {
    this.sql('INSERT INTO account VALUES (?, ?, ?, ?, ?)').run(uid, name, created, salt, secret);
  }

  private saveSoon(): void {
    this.timer ??= setTimeout(() => this.trySave(), SAVE_AFTER_MS);
  }
}

function open(folder?: string): Database.Database {
  const file = folder ? join(folder, 'world.db') : ':memory:';
  try {
    const db = new Database(file);
    db.exec(`
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = NORMAL;
      CREATE TABLE IF NOT EXISTS account (uid INTEGER PRIMARY KEY, name TEXT UNIQUE, created INTEGER, salt TEXT, hash TEXT);
      CREATE TABLE IF NOT EXISTS slice (uid INTEGER, name TEXT, value TEXT, PRIMARY KEY (uid, name)) WITHOUT ROWID;
    `);
    return db;
  } catch (error) {
    throw new StartError(
      `${file} cannot be read (${(error as Error).message}). Mend it, or move it away to begin a new world.`,
    );
  }
}

function textOf(slice: unknown): string {
  try {
    return JSON.stringify(slice);
  } catch {
    // Ids of messages that a feature kept as they came.
    return JSON.stringify(slice, (_key, value) => (typeof value === 'bigint' ? Number(value) : value));
  }
}
