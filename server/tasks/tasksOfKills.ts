import { KillKind } from '../../src/tasks/KillKind';
import { Text } from '../../src/core/texts';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay } from '../core/daily';
import { countDeed, Deed } from './deeds';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { rankBy } from '../core/Standings';
import { row, table } from '../core/tables';
import { translate } from '../core/translation';
import './tasks'; // Keeps the order in which both files register their functions.

// Rewards and rankings for the soldiers that a player's troops have killed on one day. Troops fight also while he is
// offline, so the rewards that he does not claim are mailed to him the next day (`savedRewards`).

const KILL_FIELDS = [KillKind.CITY_WAR, KillKind.FIELD_MAP] as const;
const KILL_TABLES = {
  [KillKind.CITY_WAR]: 'FACTION_KILL_REWARD',
  [KillKind.FIELD_MAP]: 'BATTLE_KILL_REWARD',
} as const;

/** Counts soldiers killed by a player's troops. */
export function countKills(context: Context, field: KillKind, kills: number): void {
  dailyCountsOf(context.player, context.now)[`kills_${field}`] = killsOf(context.player, context.now, field) + kills;
  if (field === KillKind.CITY_WAR) countDeed(context, Deed.KILLED_IN_WARS, kills);
  saveUnclaimedRewards(context);
  context.pushAfter('ProtoMission_MissionUpdateDayMissReq', { dayMiss: killInfo(context) });
}

const killsOf = (player: Player, now: number, field: number) => dailyCountsOf(player, now)[`kills_${field}`] ?? 0;

/** The player's kills of today, the rewards for them that he has claimed, and his rank if it is requested. */
function killInfo(context: Context, rank = 0) {
  const { player, now } = context;
  return {
    rank,
    warScore: killsOf(player, now, KillKind.CITY_WAR),
    qhScore: killsOf(player, now, KillKind.FIELD_MAP),
    warIndex: claimedRewards(context, KillKind.CITY_WAR),
    qhIndex: claimedRewards(context, KillKind.FIELD_MAP),
  };
}

on('ProtoMission_MissionUpdateDayMissReq', (_request, context) => ({ dayMiss: killInfo(context) }));

// Rewards

/** Claims a reward for the kills of today. */
on('ProtoMission_MissionGetDayMissRewardReq', ({ type, index }, context) => {
  need(type === KillKind.CITY_WAR || type === KillKind.FIELD_MAP);
  const { player, now } = context;
  const goal = row(KILL_TABLES[type], index);
  const today = dailyCountsOf(player, now);
  const claimedKey = `killReward_${type}_${index}`;
  const isReached = goal && killsOf(player, now, type) >= goal.num && attributesOf(player)[LEVEL] >= goal.lv;
  need(isReached && !today[claimedKey], Text.NOT_OPEN);
  today[claimedKey] = 1;
  saveUnclaimedRewards(context);
  give(context, goal.reward);
  return { type, index };
});

/** Ids of the rewards that the player has claimed today, separated by commas. */
function claimedRewards({ player, now }: Context, field: KillKind): string {
  return [...table(KILL_TABLES[field]).keys()]
    .filter((id) => dailyCountsOf(player, now)[`killReward_${field}_${id}`])
    .join(',');
}

interface KillReward {
  /** Player level needed to claim the reward. The player may still reach it on the same day. */
  lv: number;
  reward: string;
}

/** What is in `open` at the end of the day is mailed. */
const savedRewards = ofPeriod<{ day: number; open: KillReward[] }>({
  name: 'killRewards',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: () => ({ open: [] }),
  unclaimedRewards: ({ player }, { open }) => ({
    [translate('Kills of the day')]: open
      .filter(({ lv }) => attributesOf(player)[LEVEL] >= lv)
      .map(({ reward }) => reward),
  }),
});

/**
 * Called after each kill and each claim. The rewards must be saved, because they cannot be found out when the day is
 * over: the kills are counted anew then.
 */
function saveUnclaimedRewards(context: Context): void {
  savedRewards(context).open = unclaimedRewards(context);
}

/** Rewards for which the player has killed enough enemies today, and which he has not claimed. */
function unclaimedRewards({ player, now }: Context): KillReward[] {
  const today = dailyCountsOf(player, now);
  return KILL_FIELDS.flatMap((field) => {
    const kills = killsOf(player, now, field);
    const isClaimed = (id: number) => !!today[`killReward_${field}_${id}`];
    const unclaimedRows = [...table(KILL_TABLES[field]).values()].filter(
      ({ id, num }) => kills >= num && !isClaimed(id),
    );
    return unclaimedRows.map(({ lv, reward }) => ({ lv, reward }));
  });
}

// Rankings

/** The score begins with the day, so players with kills from today rank above all others. */
const KILL_RANKING = 900;
const KILL_AWARDS = { [KillKind.CITY_WAR]: 29, [KillKind.FIELD_MAP]: 30 };
const MOST_RANKED = 50;

for (const field of KILL_FIELDS) {
  rankBy(KILL_RANKING + field, (player, now) => {
    const kills = killsOf(player, now, field);
    return kills ? { score: [gameDay(now), kills], shown: profileOf(player).name } : null;
  });
  prizeFor({
    ranking: KILL_RANKING + field,
    awards: KILL_AWARDS[field],
    name: field === KillKind.CITY_WAR ? translate('Kills in City Wars') : translate('Kills on the Wide Land'),
    days: 1,
    counts: ([day], now) => day === gameDay(now),
  });
}

/** Returns today's ranking by kills. */
on('ProtoMission_MissionGetDayMissRankReq', ({ type }, context) => {
  need(type === KillKind.CITY_WAR || type === KillKind.FIELD_MAP);
  const { standings } = context.server;
  const today = standings
    .top(KILL_RANKING + type, MOST_RANKED)
    .filter(({ score: [day] }) => day === gameDay(context.now));
  return {
    type,
    dayMiss: killInfo(context, standings.of(KILL_RANKING + type, context.player.uid)?.rank),
    dayMissRank: today.map(({ uid, score: [, kills], shown }, i) => ({
      rank: i + 1,
      playerUid: uid,
      playerName: shown as string,
      killNum: kills,
    })),
  };
});
