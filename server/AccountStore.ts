import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Player, type PlayerRecord } from './Player';

interface Account extends PlayerRecord {
  salt: string;
  hash: string;
}

const SAVE_AFTER_MS = 500;

/** Accounts by name, kept in one file; without a folder they end with the server. */
export class AccountStore {
  private readonly accounts = new Map<string, Account>();
  private readonly players = new Map<string, Player>();
  private timer: NodeJS.Timeout | null = null;
  private readonly file: string | null;

  constructor(folder?: string) {
    this.file = folder ? join(folder, 'accounts.json') : null;
    if (!folder) return;
    mkdirSync(folder, { recursive: true });
    try {
      for (const account of JSON.parse(readFileSync(this.file!, 'utf8')) as Account[])
        this.accounts.set(account.account, account);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return;
      // A damaged file is set aside, not overwritten.
      renameSync(this.file!, `${this.file}.damaged`);
      console.warn('accounts.json was damaged and has been set aside');
    }
  }

  /** The player of an account, which the first login makes. Nothing for a wrong password. */
  login(name: string, password: string, now: number): Player | null {
    const known = this.accounts.get(name);
    if (known && !timingSafeEqual(Buffer.from(known.hash, 'hex'), hash(password, known.salt))) return null;
    const account = known ?? this.create(name, password, now);
    return this.playerOf(account);
  }

  byUid(uid: number): Player | null {
    const account = [...this.accounts.values()].find((one) => one.uid === uid);
    return account ? this.playerOf(account) : null;
  }

  get all(): Player[] {
    return [...this.accounts.values()].map((account) => this.playerOf(account));
  }

  private playerOf(account: Account): Player {
    let player = this.players.get(account.account);
    if (!player) this.players.set(account.account, (player = new Player(account, () => this.saveSoon())));
    return player;
  }

  save(): void {
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
    if (!this.file) return;
    writeFileSync(`${this.file}.new`, JSON.stringify([...this.accounts.values()], plain));
    renameSync(`${this.file}.new`, this.file);
  }

  private create(name: string, password: string, now: number): Account {
    const salt = randomBytes(16).toString('hex');
    const account: Account = {
      uid: 10_001 + this.accounts.size,
      account: name,
      created: now,
      slices: {},
      salt,
      hash: hash(password, salt).toString('hex'),
    };
    this.accounts.set(name, account);
    this.saveSoon();
    return account;
  }

  private saveSoon(): void {
    this.timer ??= setTimeout(() => {
      try {
        this.save();
      } catch (error) {
        // A full disk must not end the game that is going on.
        console.error('the accounts could not be saved', error);
      }
    }, SAVE_AFTER_MS);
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
