import type Database from 'libsql';
import { reportError } from './complain';
import type { Player } from './Player';
import { statements, writeRows } from './statements';

/** The ranking of lords by their power. */
export const POWER_RANKING = 101;
/** The one by their level. */
export const LEVEL_RANKING = 102;

/** Where a lord stands in one ranking. */
export interface Standing {
  /** What counts, the more important first. */
  score: number[];
  /** What is told of him there. */
  shown: unknown;
  /** By what he can be found. */
  name?: string;
}

type Rule = (player: Player, now: number) => Standing | null;
/** With the names of the slices that they have asked for so far. */
const rules = new Map<number, { rule: Rule; asks: Set<string> }>();

/** Adds a ranking: the rule runs whenever something of a lord has changed that it asks for, and gives nothing for those who do not appear. */
export function rankBy(type: number, rule: Rule): void {
  rules.set(type, { rule, asks: new Set() });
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
/** Whoever keeps his score also keeps the time since when he has it. */
const WRITE_ANEW = `ON CONFLICT DO UPDATE SET since = iif(a = excluded.a AND b = excluded.b, since, excluded.since),
  a = excluded.a, b = excluded.b, name = excluded.name, shown = excluded.shown`;

/** The rankings of all lords, kept in the order in which they are read; of equals whoever got there first stands first. */
export class Standings {
  /** Server seconds, for what lasts a day. */
  now: () => number = () => Date.now() / 1000;
  private readonly sql: (text: string) => Database.Statement;
  /** What stands in the database, by lord and ranking: most changes of a lord move him in none. */
  private kept = new WeakMap<Player, Map<number, string>>();
  /** Lords whose places were counted since the start; a new ranking must find them. */
  private readonly counted = new Set<number>();

  constructor(
    db: Database.Database,
    /** Brings what has changed since the last save. False when it cannot be saved: then they stay as they were. */
    private refresh: () => boolean | void = () => {},
  ) {
    db.exec(`
      CREATE TABLE IF NOT EXISTS standing (type INTEGER, uid INTEGER, a REAL, b REAL, name TEXT, shown TEXT, since REAL NOT NULL DEFAULT 0, PRIMARY KEY (type, uid)) WITHOUT ROWID;
      DROP INDEX IF EXISTS standing_order;
    `);
    // Older worlds do not know since when: those who stand there were first.
    const isKnown = db.prepare("SELECT 1 FROM pragma_table_info('standing') WHERE name = 'since'").get();
    if (!isKnown) db.exec('ALTER TABLE standing ADD COLUMN since REAL NOT NULL DEFAULT 0');
    db.exec('CREATE INDEX IF NOT EXISTS standing_places ON standing (type, a DESC, b DESC, since, uid)');
    this.sql = statements(db);
  }

  /** Counts a lord's places anew; if it is known what has changed of him, only those that depend on it. */
  keep(player: Player, changed?: readonly string[]): void {
    const isWhole = !changed || !this.counted.has(player.uid);
    this.counted.add(player.uid);
    let kept = this.kept.get(player);
    if (!kept) this.kept.set(player, (kept = new Map()));
    const rows = [];
    for (const [type, { rule, asks }] of rules) {
      if (!isWhole && !changed.some((name) => asks.has(name))) continue;
      let standing: Standing | null;
      let shownText: string;
      try {
        standing = player.read(() => rule(player, this.now()), asks);
        shownText = JSON.stringify(standing?.shown) ?? '';
      } catch (error) {
        reportError(`Ranking ${type} cannot place some lords, who stay where they were:`, error);
        continue;
      }
      const { score: [a, b = 0] = [], name = '' } = standing ?? {};
      const text = standing ? `${a} ${b} ${name} ${shownText}` : '';
      if (kept.get(type) === text) continue;
      kept.set(type, text);
      if (standing) rows.push([type, player.uid, a!, b, name, shownText, this.now()]);
      else this.sql('DELETE FROM standing WHERE type = ? AND uid = ?').run(type, player.uid);
    }
    writeRows(this.sql, 'standing', rows, WRITE_ANEW);
  }

  /** They stay as they are now while that is done: nothing of it is saved before all of it. */
  meanwhile(act: () => void): void {
    if (this.refresh() === false) throw new Error('this waits until the world can be saved');
    const { refresh } = this;
    this.refresh = () => {};
    try {
      act();
    } finally {
      this.refresh = refresh;
    }
  }

  /** After something could not be written. */
  forget(): void {
    this.kept = new WeakMap();
    this.counted.clear();
  }

  top(type: number, count: number): Ranked[] {
    this.refresh();
    return (this.sql(`SELECT * FROM standing WHERE type = ? ${ORDER} LIMIT ?`).all(type, count) as Row[]).map(ranked);
  }

  /** Lords whose first score lies within these bounds, the lowest first. */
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

  /** How many have at least this first score. */
  count(type: number, least: number): number {
    this.refresh();
    const text = 'SELECT count(*) AS found FROM standing WHERE type = ? AND a >= ?';
    return (this.sql(text).get(type, least) as { found: number }).found;
  }

  /** What is told of these lords, by uid. */
  among(type: number, uids: number[]): Map<number, Ranked> {
    this.refresh();
    const rows = this.sql('SELECT * FROM standing WHERE type = ? AND uid IN (SELECT value FROM json_each(?))').all(
      type,
      JSON.stringify(uids),
    ) as Row[];
    return new Map(rows.map((one) => [one.uid, ranked(one)]));
  }

  /** Those whose name holds a text. */
  named(type: number, text: string, count: number): Ranked[] {
    this.refresh();
    const rows = this.sql(
      `SELECT * FROM standing WHERE type = ? AND instr(lower(name), lower(?)) ${ORDER} LIMIT ?`,
    ).all(type, text, count);
    return (rows as Row[]).map(ranked);
  }

  /** A lord's place from 1 on, with what is told of him. */
  of(type: number, uid: number): (Ranked & { rank: number }) | null {
    this.refresh();
    const own = this.sql('SELECT * FROM standing WHERE type = ? AND uid = ?').get(type, uid) as Row | undefined;
    if (!own) return null;
    const count = (where: string, ...values: number[]) =>
      (
        this.sql(`SELECT count(*) AS found FROM standing WHERE type = ? AND ${where}`).get(type, ...values) as {
          found: number;
        }
      ).found;
    const equals = count('a = ? AND (b > ? OR (b = ? AND (since, uid) < (?, ?)))', own.a, own.b, own.b, own.since, uid);
    return { ...ranked(own), rank: count('a > ?', own.a) + equals + 1 };
  }
}
