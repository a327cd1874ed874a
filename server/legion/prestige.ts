import { ofWeek } from '../core/weekly';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { table } from '../core/tables';
import { together } from '../player/rewards';
import { everyLegion, type Legion, legionByUid } from './legions';
import { owedToLeavers, payLegions, playersOf, PRIZES, sendShare, takenBefore, UNCLAIMED } from './legionShares';
import { translate } from '../core/translation';

// The name that legions make for themselves, week by week.

interface Prestige {
  total: number;
  day: number;
  today: number;
  /** When it had its total. */
  since?: number;
  /** By member: this week's and the last one's. */
  members: Record<string, { now: number; last: number }>;
}

const fresh = (): Prestige => ({ total: 0, day: 0, today: 0, members: {} });
type All = Record<string, Prestige>;

/** Of equals the one that came first. */
const byTotal = (all: All) => (a: number | string, b: number | string) =>
  (all[b]?.total ?? 0) - (all[a]?.total ?? 0) || (all[a]?.since ?? 0) - (all[b]?.since ?? 0);

/** What a legion's prestige of the week brings to each member. */
export const prestigeGoals = () => [...table('FACTION_PRESTIGE_REWARD').values()].filter(({ type }) => type === 1);

const GOALS = translate("Goals of the legion's prestige");

function takeOpen(total: number, taken: number[]): string[] {
  const open = prestigeGoals().filter(({ id, point }) => point <= total && !taken.includes(id));
  taken.push(...open.map(({ id }) => id));
  return open.map(({ rewards }) => rewards);
}

function settle(server: GameServer, last: All, next: All): void {
  for (const [uid, { members, total }] of Object.entries(last)) {
    const legion = legionByUid(server, Number(uid));
    for (const player of legion ? playersOf(legion) : [])
      sendShare(server, player, UNCLAIMED, GOALS, together(takeOpen(total, takenGoals(server, player))));
    const own = (next[uid] = fresh());
    for (const [member, { now }] of Object.entries(members)) if (now) own.members[member] = { now: 0, last: now };
  }
  const winners = Object.keys(last).filter((uid) => last[uid].total > 0 && legionByUid(server, Number(uid)));
  payLegions(server, winners.sort(byTotal(last)).map(Number), PRIZES.prestige, translate('Legions by prestige'));
}

const all = ofWeek('prestige', (): All => ({}), settle);
/** Ids of goals by player. They are forgotten after the prestige has been settled. */
const goalsTaken = ofWeek('prestigeGoals', (): Record<string, number[]> => ({}));
export const takenGoals = (server: GameServer, uid: number): number[] =>
  (goalsTaken(server)[uid] ??= takenBefore(server, uid, 'prestigeRewards', 'taken') ?? []);

owedToLeavers(({ server, player }, legion) => ({
  [GOALS]: takeOpen(prestigeOf(server, legion).total, takenGoals(server, player.uid)),
}));

export function prestigeOf(server: GameServer, { uid }: Pick<Legion, 'uid'>): Prestige {
  const own = (all(server)[uid] ??= fresh());
  const day = gameDay(server.now);
  if (own.day < day) {
    own.day = day;
    own.today = 0;
  }
  return own;
}

export function earnPrestige(server: GameServer, legion: Legion, amount: number, member?: number): void {
  const own = prestigeOf(server, legion);
  own.total += amount;
  own.today += amount;
  own.since = server.now;
  if (member) (own.members[member] ??= { now: 0, last: 0 }).now += amount;
}

/** The legions that have earned any this week, the best first: no others get a prize. */
export function prestigeRanking(server: GameServer): Legion[] {
  const known = all(server);
  const winners = everyLegion(server).filter(({ uid }) => known[uid]?.total > 0);
  return winners.sort((a, b) => byTotal(known)(a.uid, b.uid) || a.uid - b.uid);
}
