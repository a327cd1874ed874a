import type Database from 'libsql';
import type { Player } from './Player';
import { statements } from './statements';

/** The ranking of lords by their power. */
export const POWER = 101;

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
const rules = new Map<number, Rule>();

/** Adds a ranking: the rule runs whenever something of a lord has changed, and gives nothing for those who do not appear. */
export function rankBy(type: number, rule: Rule): void {
  rules.set(type, rule);
}

interface Row {
  uid: number;
  a: number;
  b: number;
  shown: string;
}

export interface Ranked {
  uid: number;
  score: number[];
  shown: unknown;
}

const ranked = ({ uid, a, b, shown }: Row): Ranked => ({ uid, score: [a, b], shown: JSON.parse(shown) });
const ORDER = 'ORDER BY a DESC, b DESC, uid';

/** The rankings of all lords, kept in the order in which they are read; equals stand by who came first. */
export class Standings {
  /** Server seconds, for what lasts a day. */
  now: () => number = () => Date.now() / 1000;
  private readonly sql: (text: string) => Database.Statement;
  /** What stands in the database, by lord and ranking: most changes of a lord move him in none. */
  private readonly kept = new WeakMap<Player, Map<number, string>>();

  constructor(
    db: Database.Database,
    /** Brings what has changed since the last save. */
    private readonly refresh: () => void = () => {},
  ) {
    db.exec(`
      CREATE TABLE IF NOT EXISTS standing (type INTEGER, uid INTEGER, a REAL, b REAL, name TEXT, shown TEXT, PRIMARY KEY (type, uid)) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS standing_order ON standing (type, a DESC, b DESC, uid);
    `);
    this.sql = statements(db);
  }

  keep(player: Player): void {
    let kept = this.kept.get(player);
    if (!kept) this.kept.set(player, (kept = new Map()));
    for (const [type, rule] of rules) {
      const standing = rule(player, this.now());
      const text = JSON.stringify(standing);
      if (kept.get(type) === text) continue;
      kept.set(type, text);
      if (!standing) this.sql('DELETE FROM standing WHERE type = ? AND uid = ?').run(type, player.uid);
      else {
        const [a, b = 0] = standing.score;
        const shown = JSON.stringify(standing.shown);
        this.sql('INSERT OR REPLACE INTO standing VALUES (?, ?, ?, ?, ?, ?)').run(
          type,
          player.uid,
          a,
          b,
          standing.name ?? '',
          shown,
        );
      }
    }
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
    const equals = count('a = ? AND (b > ? OR (b = ? AND uid < ?))', own.a, own.b, own.b, uid);
    return { ...ranked(own), rank: count('a > ?', own.a) + equals + 1 };
  }
}
