import { ofWeek } from '../core/weekly';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { everyLegion, type Legion } from './legions';
import { payLegions, PRIZES } from './legionShares';
import { everySecond } from '../core/seconds';

// The name that legions make for themselves, week by week.

interface Prestige {
  total: number;
  day: number;
  today: number;
  /** By member: this week's and the last one's. */
  members: Record<string, { now: number; last: number }>;
}

const fresh = (): Prestige => ({ total: 0, day: 0, today: 0, members: {} });
type All = Record<string, Prestige>;

const byTotal = (all: All) => (a: number | string, b: number | string) => (all[b]?.total ?? 0) - (all[a]?.total ?? 0);

function settle(server: GameServer, last: All, next: All): void {
  for (const [uid, { members }] of Object.entries(last)) {
    const own = (next[uid] = fresh());
    for (const [member, { now }] of Object.entries(members)) if (now) own.members[member] = { now: 0, last: now };
  }
  const winners = Object.keys(last).filter((uid) => last[uid].total > 0);
  payLegions(server, winners.sort(byTotal(last)).map(Number), PRIZES.prestige, 'Legions by prestige');
}

const all = (server: GameServer): All => ofWeek(server, 'prestige', (): All => ({}), settle);
everySecond((server) => void all(server));

export function prestigeOf(server: GameServer, { uid }: Pick<Legion, 'uid'>): Prestige {
  const own = (all(server)[uid] ??= fresh());
  const day = gameDay(server.now);
  if (own.day !== day) {
    own.day = day;
    own.today = 0;
  }
  return own;
}

export function earnPrestige(server: GameServer, legion: Legion, amount: number, member?: number): void {
  const own = prestigeOf(server, legion);
  own.total += amount;
  own.today += amount;
  if (member) (own.members[member] ??= { now: 0, last: 0 }).now += amount;
}

/** All legions, the best first. */
export function prestigeRanking(server: GameServer): Legion[] {
  const known = all(server);
  return everyLegion(server).sort((a, b) => byTotal(known)(a.uid, b.uid) || a.uid - b.uid);
}
