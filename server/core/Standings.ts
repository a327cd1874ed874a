import type Database from 'libsql';
import { reportError } from './complain';
import type { Player } from './Player';
import { statements, writeRows } from './statements';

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
/**
 * All rankings by type. `slicesRead`: names of the slices (parts of a player's saved data) that `rule` has read so far.
 */
const rules = new Map<number, { rule: Rule; slicesRead: Set<string> }>();

/**
 * Adds a ranking. `rule` runs again when a slice that it has read changes. For players who are not listed, `rule`
 * returns null.
 */
export function rankBy(type: number, rule: Rule): void {
  rules.set(type, { rule, slicesRead: new Set() });
}

interface Row {
  uid: number;
  a: number;
  b: number;
  name: string;
  shown: string;
  since: number;
}

export interface Ranked {
  uid: number;
  name: string;
  score: number[];
  shown: unknown;
}

const ranked = ({ uid, a, b, name, shown }: Row): Ranked => ({ uid, name, score: [a, b], shown: JSON.parse(shown) });
const ORDER = 'ORDER BY a DESC, b DESC, since, uid';
/** Replaces a player's old row. `since`, the time at which he reached his score, stays if the score is the same. */
const ON_CONFLICT = `ON CONFLICT DO UPDATE SET since = iif(a = excluded.a AND b = excluded.b, since, excluded.since),
  a = excluded.a, b = excluded.b, name = excluded.name, shown = excluded.shown`;

/** The rankings of all players, sorted by the database. Of equal scores, the one that was reached first is ahead. */
export class Standings {
  /** Server seconds, for rules with scores that count for a day only. */
  now: () => number = () => Date.now() / 1000;
  private readonly sql: (text: string) => Database.Statement;
  /**
   * The last written row by player and ranking. Unchanged rows are not written again, since most changes of a player
   * change no ranking.
   */
  private lastRows = new WeakMap<Player, Map<number, string>>();
  /**
   * Uids of players for whom all rules have run since the start. The first time all must run, since a ranking may be
   * new.
   */
  private readonly fullyComputed = new Set<number>();

  constructor(
    db: Database.Database,
    /**
     * Writes everything that has changed since the last save. Returns false when that fails; the rankings then stay as
     * they are.
     */
    private refresh: () => boolean | void = () => {},
  ) {
    db.exec(`
      CREATE TABLE IF NOT EXISTS standing (type INTEGER, uid INTEGER, a REAL, b REAL, name TEXT, shown TEXT, since REAL NOT NULL DEFAULT 0, PRIMARY KEY (type, uid)) WITHOUT ROWID;
      DROP INDEX IF EXISTS standing_order;
    `);
    // Databases of older servers have no `since`. Their entries get 0, so they are ahead of equal scores.
    const isKnown = db.prepare("SELECT 1 FROM pragma_table_info('standing') WHERE name = 'since'").get();
    if (!isKnown) db.exec('ALTER TABLE standing ADD COLUMN since REAL NOT NULL DEFAULT 0');
    db.exec('CREATE INDEX IF NOT EXISTS standing_places ON standing (type, a DESC, b DESC, since, uid)');
    this.sql = statements(db);
  }

  /**
   * Updates the player's entries in all rankings. `changed`: names of the changed parts (slices) of his saved data;
   * rankings whose `rule` has read none of them are skipped.
   */
  updatePlayer(player: Player, changed?: readonly string[]): void {
    const runsAll = !changed || !this.fullyComputed.has(player.uid);
    this.fullyComputed.add(player.uid);
    let kept = this.lastRows.get(player);
    if (!kept) this.lastRows.set(player, (kept = new Map()));
    const changedRows = [];
    for (const [type, { rule, slicesRead }] of rules) {
      if (!runsAll && !changed.some((name) => slicesRead.has(name))) continue;
      let standing: Standing | null;
      let shownText: string;
      try {
        standing = player.read(() => rule(player, this.now()), slicesRead);
        shownText = JSON.stringify(standing?.shown) ?? '';
      } catch (error) {
        reportError(`Ranking ${type} cannot place some lords, who stay where they were:`, error);
        continue;
      }
      const { score: [a, b = 0] = [], name = '' } = standing ?? {};
      const text = standing ? `${a} ${b} ${name} ${shownText}` : '';
      if (kept.get(type) === text) continue;
      kept.set(type, text);
      if (standing) changedRows.push([type, player.uid, a!, b, name, shownText, this.now()]);
      else this.sql('DELETE FROM standing WHERE type = ? AND uid = ?').run(type, player.uid);
    }
    writeRows(this.sql, 'standing', changedRows, ON_CONFLICT);
  }

  /**
   * Reading a ranking usually writes all changes first. While `act` runs this is switched off, so that its changes are
   * written only when all are done.
   */
  withoutUpdates(act: () => void): void {
    if (this.refresh() === false)
      throw new Error('The world cannot be saved, so the rankings cannot be used now. This is tried again later.');
    const { refresh } = this;
    this.refresh = () => {};
    try {
      act();
    } finally {
      this.refresh = refresh;
    }
  }

  /** Called after a failed write, when it is unknown which rows the database has. */
  clearCache(): void {
    this.lastRows = new WeakMap();
    this.fullyComputed.clear();
  }

  top(type: number, count: number): Ranked[] {
    this.refresh();
    return (this.sql(`SELECT * FROM standing WHERE type = ? ${ORDER} LIMIT ?`).all(type, count) as Row[]).map(ranked);
  }

  /** Players whose first score is between `least` and `most`, the lowest first. */
  within(type: number, least: number, most: number, count: number): Ranked[] {
    this.refresh();
    return (
      this.sql('SELECT * FROM standing WHERE type = ? AND a >= ? AND a <= ? ORDER BY a, uid LIMIT ?').all(
        type,
        least,
        most,
        count,
      ) as Row[]
    ).map(ranked);
  }

  /** Number of players whose first score is at least `least`. */
  count(type: number, least: number): number {
    this.refresh();
    const text = 'SELECT count(*) AS found FROM standing WHERE type = ? AND a >= ?';
    return (this.sql(text).get(type, least) as { found: number }).found;
  }

  /** The entries of the given players, by uid. */
  among(type: number, uids: number[]): Map<number, Ranked> {
    this.refresh();
    const rows = this.sql('SELECT * FROM standing WHERE type = ? AND uid IN (SELECT value FROM json_each(?))').all(
      type,
      JSON.stringify(uids),
    ) as Row[];
    return new Map(rows.map((one) => [one.uid, ranked(one)]));
  }

  /** Players whose name contains `text`. */
  named(type: number, text: string, count: number): Ranked[] {
    this.refresh();
    const rows = this.sql(
      `SELECT * FROM standing WHERE type = ? AND instr(lower(name), lower(?)) ${ORDER} LIMIT ?`,
    ).all(type, text, count);
    return (rows as Row[]).map(ranked);
  }

  /** A player's entry with his rank, which starts at 1. */
  of(type: number, uid: number): (Ranked & { rank: number }) | null {
    this.refresh();
    const entry = this.sql('SELECT * FROM standing WHERE type = ? AND uid = ?').get(type, uid) as Row | undefined;
    if (!entry) return null;
    const count = (where: string, ...values: number[]) =>
      (
        this.sql(`SELECT count(*) AS found FROM standing WHERE type = ? AND ${where}`).get(type, ...values) as {
          found: number;
        }
      ).found;
    const equals = count(
      'a = ? AND (b > ? OR (b = ? AND (since, uid) < (?, ?)))',
      entry.a,
      entry.b,
      entry.b,
      entry.since,
      uid,
    );
    return { ...ranked(entry), rank: count('a > ?', entry.a) + equals + 1 };
  }
}
