import type Database from 'libsql';
import { reportError } from './complain';
import type { Player } from './Player';
import { statements, writeRows } from './statements';

// The rankings of all players. A feature adds a ranking with `rankBy`. When a player's changes are saved,
// `updatePlayer` computes his place in the rankings that depend on them, and writes it to the database. Before a
// ranking is read, all changes are saved, so that it is up to date.

/** Type of the ranking by power. */
export const POWER_RANKING = 101;
/** Type of the ranking by level. */
export const LEVEL_RANKING = 102;

/** A player's entry in one ranking. */
export interface Standing {
  /** Players are ranked by the first number. If it is equal, the second number decides. */
  score: number[];
  /** What clients show of the player in this ranking. */
  shown: unknown;
  /** The name by which `named` finds the player. */
  name?: string;
}

type Rule = (player: Player, now: number) => Standing | null;
interface RankingRule {
  rule: Rule;
  /** Names of the slices (parts of a player's saved data) that `rule` has read so far. */
  slicesRead: Set<string>;
}

/** All rankings by type. */
const rules = new Map<number, RankingRule>();

/**
 * Adds a ranking. `rule` runs again when a slice that it has read changes. For players who are not listed, `rule`
 * returns null.
 */
export function rankBy(type: number, rule: Rule): void {
  rules.set(type, { rule, slicesRead: new Set() });
}

/** The rankings in the database, which sorts them. Of equal scores, the one that was reached first is ahead. */
export class Standings {
  /** Server seconds, for rules with scores that count for a day only. */
  now: () => number = () => Date.now() / 1000;
  private readonly sql: (text: string) => Database.Statement;
  /**
   * The last written row by player and ranking, or `NOT_LISTED`. Unchanged rows are not written again, since most
   * changes of a player change no ranking.
   */
  private lastRows = new WeakMap<Player, Map<number, string>>();
  /** Set while `withFrozenRankings` runs. */
  private areUpdatesPaused = false;
  /**
   * Uids of players for whom all rules have run since the start. The first time all must run, since a ranking may be
   * new.
   */
  private readonly fullyComputed = new Set<number>();

  /** Creates the table and its index if the database does not have them. */
  constructor(
    db: Database.Database,
    /**
     * Writes everything that has changed since the last save. Returns false when that fails; the rankings then stay as
     * they are.
     */
    private readonly writeChanges: () => boolean | void = () => {},
  ) {
    db.exec(`
      CREATE TABLE IF NOT EXISTS standing (type INTEGER, uid INTEGER, a REAL, b REAL, name TEXT, shown TEXT, since REAL NOT NULL DEFAULT 0, PRIMARY KEY (type, uid)) WITHOUT ROWID;
      DROP INDEX IF EXISTS standing_order;
    `);
    // Databases of older servers have no `since`. Their entries get 0, so they are ahead of equal scores.
    const hasSince = db.prepare("SELECT 1 FROM pragma_table_info('standing') WHERE name = 'since'").get();
    if (!hasSince) db.exec('ALTER TABLE standing ADD COLUMN since REAL NOT NULL DEFAULT 0');
    db.exec('CREATE INDEX IF NOT EXISTS standing_places ON standing (type, a DESC, b DESC, since, uid)');
    this.sql = statements(db);
  }

  /**
   * Updates the player's entries in all rankings. `changed`: names of the changed parts (slices) of his saved data;
   * rankings whose `rule` has read none of them are skipped.
   */
  updatePlayer(player: Player, changed?: readonly string[]): void {
    const isFirstTime = !this.fullyComputed.has(player.uid);
    this.fullyComputed.add(player.uid);
    let lastRows = this.lastRows.get(player);
    if (!lastRows) this.lastRows.set(player, (lastRows = new Map()));

    const rowsToWrite = [];
    for (const [type, { rule, slicesRead }] of rules) {
      const isAffected = !changed || isFirstTime || changed.some((slice) => slicesRead.has(slice));
      if (!isAffected) continue;

      let values: Values | null;
      try {
        values = valuesOf(player.read(() => rule(player, this.now()), slicesRead));
      } catch (error) {
        reportError(`Ranking ${type} cannot place some lords, who stay where they were:`, error);
        continue;
      }

      const row = values ? values.join(' ') : NOT_LISTED;
      if (lastRows.get(type) === row) continue;
      lastRows.set(type, row);
      if (values) rowsToWrite.push([type, player.uid, ...values, this.now()]);
      else this.sql('DELETE FROM standing WHERE type = ? AND uid = ?').run(type, player.uid);
    }
    writeRows(this.sql, 'standing', rowsToWrite, REPLACE_OLD_ROW);
  }

  /**
   * Brings the rankings up to date before one is read, unless `withFrozenRankings` is running. Returns false if the
   * changes cannot be written.
   */
  private update(): boolean {
    return this.areUpdatesPaused || this.writeChanges() !== false;
  }

  /** Runs `act`, during which all rankings stay as they are now, whatever it changes. */
  withFrozenRankings(act: () => void): void {
    const areUpToDate = this.update();
    if (!areUpToDate)
      throw new Error('The world cannot be saved, so the rankings cannot be used now. This is tried again later.');
    const werePaused = this.areUpdatesPaused;
    this.areUpdatesPaused = true;
    try {
      act();
    } finally {
      this.areUpdatesPaused = werePaused;
    }
  }

  /** Called after a failed write, when it is unknown which rows the database has. */
  clearCache(): void {
    this.lastRows = new WeakMap();
    this.fullyComputed.clear();
  }

  top(type: number, count: number): Ranked[] {
    this.update();
    const rows = this.sql(`SELECT * FROM standing WHERE type = ? ${ORDER} LIMIT ?`).all(type, count);
    return (rows as Row[]).map(rankedOf);
  }

  /** Players whose first score is between `least` and `most`, the lowest first. */
  within(type: number, least: number, most: number, count: number): Ranked[] {
    this.update();
    const query = this.sql('SELECT * FROM standing WHERE type = ? AND a >= ? AND a <= ? ORDER BY a, uid LIMIT ?');
    return (query.all(type, least, most, count) as Row[]).map(rankedOf);
  }

  /** Number of players whose first score is at least `least`. */
  count(type: number, least: number): number {
    this.update();
    const query = this.sql('SELECT count(*) AS found FROM standing WHERE type = ? AND a >= ?');
    return (query.get(type, least) as { found: number }).found;
  }

  /** The entries of the given players, by uid. */
  among(type: number, uids: number[]): Map<number, Ranked> {
    this.update();
    const query = this.sql('SELECT * FROM standing WHERE type = ? AND uid IN (SELECT value FROM json_each(?))');
    const rows = query.all(type, JSON.stringify(uids)) as Row[];
    return new Map(rows.map((row) => [row.uid, rankedOf(row)]));
  }

  /** Players whose name contains `text`. */
  named(type: number, text: string, count: number): Ranked[] {
    this.update();
    const query = this.sql(`SELECT * FROM standing WHERE type = ? AND instr(lower(name), lower(?)) ${ORDER} LIMIT ?`);
    return (query.all(type, text, count) as Row[]).map(rankedOf);
  }

  /** A player's entry with his rank, which starts at 1. */
  of(type: number, uid: number): (Ranked & { rank: number }) | null {
    this.update();
    const row = this.sql('SELECT * FROM standing WHERE type = ? AND uid = ?').get(type, uid) as Row | undefined;
    if (!row) return null;
    // Columns `a` and `b` are the two numbers of the score.
    const { a, b, since } = row;
    const count = (where: string, ...values: number[]) => {
      const query = this.sql(`SELECT count(*) AS found FROM standing WHERE type = ? AND ${where}`);
      return (query.get(type, ...values) as { found: number }).found;
    };
    const playersWithHigherScore = count('a > ?', a);
    // Players with an equal first number are ordered by the higher second number, then by the earlier time, then by
    // the lower uid.
    const playersAheadOfEquals = count('a = ? AND (b > ? OR (b = ? AND (since, uid) < (?, ?)))', a, b, b, since, uid);
    return { ...rankedOf(row), rank: playersWithHigherScore + playersAheadOfEquals + 1 };
  }
}

// Rows of the database

/** A row of the database table `standing`. `a` and `b` are the two numbers of `score`, and `shown` is JSON. */
interface Row {
  uid: number;
  a: number;
  b: number;
  name: string;
  shown: string;
  since: number;
}

/** An entry of a ranking, as other files read it. */
export interface Ranked {
  uid: number;
  name: string;
  score: number[];
  shown: unknown;
}

function rankedOf({ uid, a, b, name, shown }: Row): Ranked {
  return { uid, name, score: [a, b], shown: JSON.parse(shown) };
}

type Values = [a: number, b: number, name: string, shown: string];

/** A player's entry as values of the row's columns. */
function valuesOf(standing: Standing | null): Values | null {
  if (!standing) return null;
  const { score, name = '', shown } = standing;
  const [a, b = 0] = score;
  return [a, b, name, JSON.stringify(shown) ?? ''];
}

const ORDER = 'ORDER BY a DESC, b DESC, since, uid';
/** Replaces a player's old row. `since`, the time at which he reached his score, stays if the score is the same. */
const REPLACE_OLD_ROW = `ON CONFLICT DO UPDATE SET since = iif(a = excluded.a AND b = excluded.b, since, excluded.since),
  a = excluded.a, b = excluded.b, name = excluded.name, shown = excluded.shown`;

/** Value in `Standings.lastRows` for a ranking in which the player has no row. */
const NOT_LISTED = '';
