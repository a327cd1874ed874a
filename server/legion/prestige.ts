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
  /** Prestige that the legion has earned this week. */
  total: number;
  /** Prestige that it has earned on the game day `day`. */
  today: number;
  day: number;
  /** When the legion reached its total. */
  since?: number;
  /** Prestige that each member has earned this week and last week. */
  members: Record<string, { now: number; last: number }>;
}

const newPrestige = (): Prestige => ({ total: 0, day: 0, today: 0, members: {} });
/** Prestige by uid of the legion. */
type PrestigeOfAll = Record<string, Prestige>;

/** Sorts legions by prestige. Of legions with equal prestige, the first to reach it leads. */
const byTotal = (all: PrestigeOfAll) => (a: number | string, b: number | string) =>
  (all[b]?.total ?? 0) - (all[a]?.total ?? 0) || (all[a]?.since ?? 0) - (all[b]?.since ?? 0);

/** Weekly goals of a legion's prestige, with a reward for each member. */
export const prestigeGoals = () =>
  [...table('FACTION_PRESTIGE_REWARD').values()].filter(({ type }) => type === PrestigeReward.LEGION);

const GOALS_TITLE = translate("Goals of the legion's prestige");

/** Returns the rewards of all goals that the legion has reached with `total` prestige, and notes them in `taken`. */
function takeRewards(total: number, taken: number[]): string[] {
  const unclaimedGoals = prestigeGoals().filter(({ id, point }) => point <= total && !taken.includes(id));
  taken.push(...unclaimedGoals.map(({ id }) => id));
  return unclaimedGoals.map(({ rewards }) => rewards);
}

/**
 * Ends a week of prestige: mails unclaimed rewards and the prizes of the best legions. The prestige of the new week
 * (`next`) begins at 0.
 */
function payLastWeek(server: GameServer, last: PrestigeOfAll, next: PrestigeOfAll): void {
  for (const [legionUid, { members, total }] of Object.entries(last)) {
    const legion = legionByUid(server, Number(legionUid));
    for (const uid of legion ? playersOf(legion) : []) {
      const rewards = mergeRewards(takeRewards(total, takenGoals(server, uid)));
      sendShare(server, uid, UNCLAIMED_MAIL, GOALS_TITLE, rewards);
    }

    // The list of members still shows what each has earned last week.
    next[legionUid] = newPrestige();
    for (const [uid, { now: earned }] of Object.entries(members))
      if (earned) next[legionUid].members[uid] = { now: 0, last: earned };
  }
  const winners = Object.keys(last).filter((uid) => last[uid].total > 0 && legionByUid(server, Number(uid)));
  payLegions(server, winners.sort(byTotal(last)).map(Number), RANK_PRIZES.prestige, translate('Legions by prestige'));
}

const prestigeOfAll = ofWeek('prestige', (): PrestigeOfAll => ({}), payLastWeek);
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

/** The legion's prestige of this week. `today` starts at 0 each day. */
export function prestigeOf(server: GameServer, { uid }: Pick<Legion, 'uid'>): Prestige {
  const prestige = (prestigeOfAll(server)[uid] ??= newPrestige());
  const day = gameDay(server.now);
  if (prestige.day < day) {
    prestige.day = day;
    prestige.today = 0;
  }
  return prestige;
}

/** Adds prestige. `member` is the uid of the member who has earned it; undefined if all have earned it together. */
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
