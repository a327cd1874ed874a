import Database from 'libsql';
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { lockFolder } from './folderLock';
import { Player, type PlayerRecord } from './Player';
import { Slices } from './Slices';
import { Standings } from './Standings';

const SAVE_AFTER_MS = 300;
const WORLD = 0;
const FIRST_UID = 10_001;

interface Account {
  uid: number;
  name: string;
  created: number;
  salt: string;
  hash: string;
}

/** What went wrong at the start, in words for whoever started the server. */
export class StoreError extends Error {}

/**
 * Everything that the server keeps: accounts, what players and the world have, and the rankings. Without a folder it ends with
 * the server. Who is not there costs no memory: a player is loaded when somebody asks for him, slice by slice.
 */
export class Store {
  readonly standings: Standings;
  /** What belongs to nobody alone: legions, cities, auctions, times. */
  readonly world: Slices;
  private readonly db: Database.Database;
  private readonly players = new Map<number, WeakRef<Player>>();
  /** Asked for since the last save; this also keeps them alive until then. */
  private readonly changed = new Set<Player>();
  private readonly written = new WeakMap<object, Map<string, string>>();
  private worldChanged = false;
  private timer: NodeJS.Timeout | null = null;
  private leave: () => void = () => {};

  constructor(folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
      const leave = lockFolder(folder);
      if (!leave) throw new StoreError(`Another game server uses ${folder}. End it, or choose another folder: DATA=…`);
      this.leave = leave;
    }
    try {
      this.db = open(folder);
    } catch (error) {
      this.leave();
      throw error;
    }
    this.standings = new Standings(this.db, () => this.save());
    this.world = new Slices(
      {},
      () => {
        this.worldChanged = true;
        this.saveSoon();
      },
      (name) => this.load(WORLD, name),
    );
    if (folder) this.takeOver(join(folder, 'accounts.json'));
  }

  /** The player of an account, which the first login makes. Nothing for a wrong password. */
  login(name: string, password: string, now: number): Player | null {
    const known = this.accountOf(name);
    if (known && !timingSafeEqual(Buffer.from(known.hash, 'hex'), hash(password, known.salt))) return null;
    return this.playerOf(known ?? this.create(name, password, now));
  }

  accountOf(name: string): Account | undefined {
    return this.db.prepare('SELECT * FROM account WHERE name = ?').get(name) as Account | undefined;
  }

  byUid(uid: number): Player | null {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const account = this.db.prepare('SELECT * FROM account WHERE uid = ?').get(uid) as Account | undefined;
    return account ? this.playerOf(account) : null;
  }

  /** Writes what was asked for since the last time, in one transaction. */
  save(): void {
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
    if (!this.changed.size && !this.worldChanged) return;
    const players = [...this.changed];
    this.db.transaction(() => {
      for (const player of players) this.standings.keep(player);
      for (const player of players) this.write(player.uid, player.record.slices, player.touched);
      this.write(WORLD, this.world.slices, this.world.touched);
    })();
    this.changed.clear();
    this.worldChanged = false;
  }

  close(): void {
    this.save();
    this.db.close();
    this.leave();
  }

  private write(uid: number, slices: Record<string, unknown>, touched: Set<string>): void {
    let before = this.written.get(slices);
    if (!before) this.written.set(slices, (before = new Map()));
    for (const name of touched) {
      const text = JSON.stringify(slices[name], plain);
      if (text === before.get(name)) continue;
      this.db.prepare('INSERT OR REPLACE INTO slice VALUES (?, ?, ?)').run(uid, name, text);
      before.set(name, text);
    }
    touched.clear();
  }

  private load(uid: number, name: string): unknown {
    const found = this.db.prepare('SELECT value FROM slice WHERE uid = ? AND name = ?').get(uid, name) as
      | { value: string }
      | undefined;
    return found && JSON.parse(found.value);
  }

  private playerOf({ uid, name, created }: Account): Player {
    const held = this.players.get(uid)?.deref();
    if (held) return held;
    const record: PlayerRecord = { uid, account: name, created, slices: {} };
    const changed = (one: Player) => {
      this.changed.add(one);
      this.saveSoon();
    };
    const player = new Player(record, changed, (slice) => this.load(uid, slice));
    this.players.set(uid, new WeakRef(player));
    return player;
  }

  private create(name: string, password: string, now: number): Account {
    const salt = randomBytes(16).toString('hex');
    const { last } = this.db.prepare('SELECT max(uid) AS last FROM account').get() as { last: number | null };
    const account = {
      uid: Math.max(FIRST_UID, (last ?? 0) + 1),
      name,
      created: now,
      salt,
      hash: hash(password, salt).toString('hex'),
    };
    this.insert(account);
    return account;
  }

  private insert({ uid, name, created, salt, hash: secret }: Account): void {
    this.db.prepare('INSERT INTO account VALUES (?, ?, ?, ?, ?)').run(uid, name, created, salt, secret);
  }

  /** Accounts of the time when one file held them all. */
  private takeOver(file: string): void {
    if (!existsSync(file)) return;
    let old: (Account & PlayerRecord)[];
    try {
      old = JSON.parse(readFileSync(file, 'utf8'));
    } catch {
      throw new StoreError(`${file} cannot be read. Mend it, or move it away to begin without its accounts.`);
    }
    this.db.transaction(() => {
      for (const { account, slices, ...one } of old) {
        this.insert({ ...one, name: account });
        this.write(one.uid, slices, new Set(Object.keys(slices)));
      }
    })();
    renameSync(file, `${file}.taken`);
    for (const { uid } of old) this.changed.add(this.byUid(uid)!);
    this.save();
  }

  private saveSoon(): void {
    this.timer ??= setTimeout(() => {
      this.timer = null;
      try {
        this.save();
      } catch (error) {
        // A full disk must not end the game that is going on.
        console.error('the world could not be saved', error);
      }
    }, SAVE_AFTER_MS);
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
    throw new StoreError(
      `${file} cannot be read (${(error as Error).message}). Mend it, or move it away to begin a new world.`,
    );
  }
}

/** Ids of messages that a feature kept as they came. */
function plain(_key: string, value: unknown): unknown {
  return typeof value === 'bigint' ? Number(value) : value;
}

// Cheap enough for a test server that hundreds of sessions log in to at once.
const COST = { N: 1024, r: 8, p: 1 };

function hash(password: string, salt: string): Buffer {
  return scryptSync(password, salt, 32, COST);
}
