import { PrestigeReward } from '../../src/legion/rules';
import { ofWeek } from '../core/weekly';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { table } from '../core/tables';
import { mergeRewards } from '../player/rewards';
import { everyLegion, type Legion, legionByUid } from './legions';
import {
  owedToLeavers,
  payLegions,
  playersOf,
  RANK_PRIZES,
  sendShare,
  takenInOldRecord,
  UNCLAIMED_MAIL,
} from './legionShares';
import { translate } from '../core/translation';

// Prestige of the legions. It starts at 0 each week.

interface Prestige {
  total: number;
  day: number;
  today: number;
  /** When the legion reached its total. */
  since?: number;
  /** Prestige that each member has earned this week and last week. */
  members: Record<string, { now: number; last: number }>;
}

const newPrestige = (): Prestige => ({ total: 0, day: 0, today: 0, members: {} });
type All = Record<string, Prestige>;

/** Sorts legions by prestige. Of legions with equal prestige, the first to reach it leads. */
const byTotal = (all: All) => (a: number | string, b: number | string) =>
  (all[b]?.total ?? 0) - (all[a]?.total ?? 0) || (all[a]?.since ?? 0) - (all[b]?.since ?? 0);

/** Weekly goals of a legion's prestige, with a reward for each member. */
export const prestigeGoals = () =>
  [...table('FACTION_PRESTIGE_REWARD').values()].filter(({ type }) => type === PrestigeReward.LEGION);

const GOALS_TITLE = translate("Goals of the legion's prestige");

function takeRewards(total: number, taken: number[]): string[] {
  const open = prestigeGoals().filter(({ id, point }) => point <= total && !taken.includes(id));
  taken.push(...open.map(({ id }) => id));
  return open.map(({ rewards }) => rewards);
}

function payLastWeek(server: GameServer, last: All, next: All): void {
  for (const [uid, { members, total }] of Object.entries(last)) {
    const legion = legionByUid(server, Number(uid));
    for (const player of legion ? playersOf(legion) : [])
      sendShare(
        server,
        player,
        UNCLAIMED_MAIL,
        GOALS_TITLE,
        mergeRewards(takeRewards(total, takenGoals(server, player))),
      );
    const prestige = (next[uid] = newPrestige());
    for (const [member, { now }] of Object.entries(members)) if (now) prestige.members[member] = { now: 0, last: now };
  }
  const winners = Object.keys(last).filter((uid) => last[uid].total > 0 && legionByUid(server, Number(uid)));
  payLegions(server, winners.sort(byTotal(last)).map(Number), RANK_PRIZES.prestige, translate('Legions by prestige'));
}

const prestigeOfAll = ofWeek('prestige', (): All => ({}), payLastWeek);
/**
 * Ids of the goals whose reward each player has taken. Must be declared after `prestigeOfAll`: a new week resets both
 * in this order, and `payLastWeek` still reads the old ids.
 */
const goalsTaken = ofWeek('prestigeGoals', (): Record<string, number[]> => ({}));
export const takenGoals = (server: GameServer, uid: number): number[] =>
  (goalsTaken(server)[uid] ??= takenInOldRecord(server, uid, 'prestigeRewards', 'taken') ?? []);

owedToLeavers(({ server, player }, legion) => ({
  [GOALS_TITLE]: takeRewards(prestigeOf(server, legion).total, takenGoals(server, player.uid)),
}));

export function prestigeOf(server: GameServer, { uid }: Pick<Legion, 'uid'>): Prestige {
  const prestige = (prestigeOfAll(server)[uid] ??= newPrestige());
  const day = gameDay(server.now);
  if (prestige.day < day) {
    prestige.day = day;
    prestige.today = 0;
  }
  return prestige;
}

export function earnPrestige(server: GameServer, legion: Legion, amount: number, member?: number): void {
  const prestige = prestigeOf(server, legion);
  prestige.total += amount;
  prestige.today += amount;
  prestige.since = server.now;
  if (member) (prestige.members[member] ??= { now: 0, last: 0 }).now += amount;
}

/** Legions that have earned prestige this week, the best first. Others get no prize. */
export function prestigeRanking(server: GameServer): Legion[] {
  const prestiges = prestigeOfAll(server);
  const winners = everyLegion(server).filter(({ uid }) => prestiges[uid]?.total > 0);
  return winners.sort((a, b) => byTotal(prestiges)(a.uid, b.uid) || a.uid - b.uid);
}
