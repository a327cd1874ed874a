import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { attributesOf, LEVEL } from '../player/attributes';
import { onVictory } from '../battle/battles';
import { onCardDays, paysToday, takeCardDay } from '../shop/cardDays';
import { CARD_NAMES, CARD_OF_TASK, cardEnd } from '../shop/cards';
import type { Context } from '../core/Context';
import { dailyCountsOf, gameDay } from '../core/daily';
import { countDeed, Deed, deedsToday } from './deeds';
import { meetsCondition } from '../player/functions';
import { afterEachAnswer, on, onAnswered } from '../core/handlers';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, multiplyRewards, mergeRewards } from '../player/rewards';
import { rankBy } from '../core/Standings';
import { memoize, row, table } from '../core/tables';
import { reachedCount } from './guideMissions';
import { CLAIMABLE, OPEN } from './rewardStatus';
import { chapterStates, serverTasks } from './serverMissions';
import { translate } from '../core/translation';

// Daily tasks and achievements, and rewards for the soldiers killed on one day. The tasks count deeds of the player,
// most of which are noticed here when the requests for them have been answered.

/** Kinds of tasks, as clients number them. */
const DAILY = 1;
const ACHIEVEMENT = 2;
/** Rewards of the daily boxes grow with the player's level: [from level, multiplier]. */
const BOX_GROWTH = [
  [1, 1],
  [20, 2],
  [40, 3],
];
const MOST_RANKED = 50;

type Task = Init<Messages['ProtoMission.MissionData']> & { mId: number; status: number; bindIds: number[] };

// Events that tasks count

/** Counts a login today. A player who is still online when a new day begins gets it without logging in again. */
function countLogin(context: Context): void {
  if (!deedsToday(context, Deed.CAME)) countDeed(context, Deed.CAME);
}

onAnswered('ProtoPlayer_PlayerLoginReq', countLogin);
onVictory((context) => countDeed(context, Deed.BATTLE_WON));
onAnswered('ProtoInstance_InstanceMopupInstReq', (context, _request, { dropStr }) =>
  countDeed(context, Deed.SWEPT, dropStr?.length),
);
onAnswered('ProtoHero_HeroUseItemUpLvReq', (context) => countDeed(context, Deed.HERO_TAUGHT));
for (const name of ['ProtoHero_HeroTrainReq', 'ProtoHero_HeroOneKeyTrainReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.HERO_TRAINED));
for (const name of ['ProtoHero_HeroUpSkillReq', 'ProtoHero_HeroOneKeyUpSkillReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.SKILL_IMPROVED));
for (const name of [
  'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq',
  'ProtoManor_ManorImmediateBuildOrUpGradeBuildReq',
] as const)
  onAnswered(name, (context) => countDeed(context, Deed.BUILT));
for (const name of ['ProtoShop_ShopBuyShopItemReq', 'ProtoCampaign_CampaignTogetherBuyPurchaseReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.BOUGHT));
for (const name of [
  'ProtoHero_HeroGetGenRecruitReq',
  'ProtoHero_HeroGoldOneRecruitReq',
  'ProtoHero_HeroGoldTenRecruitReq',
] as const) {
  onAnswered(name, (context, _request, { rewardInfo }) => countDeed(context, Deed.HERO_RECRUITED, rewardInfo?.length));
}
onAnswered('ProtoSmithy_SmithyForgingEquipReq', (context) => countDeed(context, Deed.FORGED));
for (const name of ['ProtoChat_ChatReq', 'ProtoMail_MailWriteMailReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.WROTE));
onAnswered('ProtoFaction_FactionDonateSkillReq', (context) => countDeed(context, Deed.GAVE_TO_LEGION));
onAnswered('ProtoFaction_FactionGetPersonRewardReq', (context) => countDeed(context, Deed.LEGION_MISSION));

// Daily tasks and achievements

/** Reads the goal of a task from its column `times`. */
const goalOf = memoize((times: unknown) => Number(splitList(times)[0] ?? 1));

/** The daily tasks that the player has not claimed today. */
function dailyTasks(context: Context): Task[] {
  const { player, now } = context;
  const today = dailyCountsOf(player, now);
  const unclaimedTasks = [...table('MISSION').values()].filter(({ id }) => !today[`task_${id}`]);
  return unclaimedTasks.map(({ id, type, times }) => {
    // Some tasks bring the daily reward of a card: they are done while the player has the card.
    const card = CARD_OF_TASK[type];
    const count = card ? Number(paysToday(cardEnd(player, card), now)) : deedsToday(context, type);
    return task(id, count, goalOf(times));
  });
}

for (const [taskType, card] of Object.entries(CARD_OF_TASK))
  onCardDays(CARD_NAMES[card], {
    until: (player) => cardEnd(player, card),
    reward: () => [...table('MISSION').values()].find(({ type }) => type === Number(taskType))!.rewards,
  });

function task(mId: number, count: number, goal: number, bindIds: number[] = []): Task {
  return {
    mId,
    progress: Math.min(count, goal),
    totalProgress: goal,
    status: count >= goal ? CLAIMABLE : OPEN,
    bindIds,
  };
}

const achievementsClaimedBy = (player: Player) => player.slice('achievements', () => ({ taken: [] as number[] })).taken;

/**
 * Several achievements can count the same, such as victories. Only the next one of them is sent. Its `bindIds` contains
 * it and all later ones that the player has reached: they are claimed together.
 */
function achievements({ player }: Context): Task[] {
  const achievementsByType = new Map<number, { id: number; goal: number }[]>();
  const claimed = achievementsClaimedBy(player);
  for (const { id, type, times: goal } of table('ACHIEVE').values()) {
    if (claimed.includes(id)) continue;
    achievementsByType.set(type, [...(achievementsByType.get(type) ?? []), { id, goal: goalOf(goal) }]);
  }
  return [...achievementsByType].map(([type, [next, ...later]]) => {
    const count = reachedCount(player, type, 0);
    const reachedLater = later.filter(({ goal }) => count >= goal).map(({ id }) => id);
    return task(next.id, count, next.goal, [next.id, ...reachedLater]);
  });
}

type Lists = [kind: number, Pick<Task, 'mId' | 'status'>[]][];
const allTasks = (context: Context): Lists => [
  [DAILY, dailyTasks(context)],
  [ACHIEVEMENT, achievements(context)],
  ...serverTasks(context),
];

/** Tasks that each client received last, by kind and id. */
const sentTasks = new WeakMap<Player, Map<string, string>>();
const textsByTask = (lists: Lists) =>
  new Map(
    lists.flatMap(([kind, tasks]) =>
      tasks.map((shownTask) => [`${kind}:${shownTask.mId}`, JSON.stringify(shownTask)] as const),
    ),
  );

/** Reward boxes that the player has claimed today, as the points that they need: "20,40,…". */
const takenBoxes = ({ player, now }: Context) =>
  [...table('MISSION_BOX').values()]
    .map(({ condition: neededPoints }) => neededPoints)
    .filter((neededPoints) => dailyCountsOf(player, now)[`box_${neededPoints}`])
    .join(',');
const activePointsOf = ({ player, now }: Context) => dailyCountsOf(player, now).activePoints ?? 0;

on('ProtoMission_MissionGetAllMissionInfoReq', (_request, context) => {
  const lists = allTasks(context);
  sentTasks.set(context.player, textsByTask(lists));
  return {
    allMissionData: Object.fromEntries(
      lists.map(([kind, tasks]) => [
        kind,
        { missionData: Object.fromEntries(tasks.map((shownTask) => [shownTask.mId, shownTask])) },
      ]),
    ),
    activeNum: activePointsOf(context),
    activeReward: takenBoxes(context),
    tempActiveRewards: Object.fromEntries(
      BOX_GROWTH.map(([level, factor]) => [
        level,
        { rewards: [...table('MISSION_BOX').values()].map(({ rewards }) => multiplyRewards(rewards, factor)) },
      ]),
    ),
    chapterReward: chapterStates(context),
  };
});

/** Sends the tasks that have changed. */
afterEachAnswer((context) => {
  const receivedTexts = sentTasks.get(context.player);
  if (!receivedTexts) return;
  countLogin(context);
  const lists = allTasks(context);
  const texts = textsByTask(lists);
  sentTasks.set(context.player, texts);
  for (const [kind, tasks] of lists)
    for (const changedTask of tasks.filter(
      ({ mId }) => receivedTexts.get(`${kind}:${mId}`) !== texts.get(`${kind}:${mId}`),
    ))
      context.pushAfter('ProtoMission_MissionUpdateReq', { type: kind, ...changedTask });
});

/**
 * Claims daily tasks or achievements. With `getall`, an achievement is claimed together with all later ones of its type
 * that the player has reached.
 */
on('ProtoMission_MissionAcqMissionRewardReq', ({ mtype, mId, getall }, context) => {
  const isDaily = mtype === DAILY;
  need(isDaily || mtype === ACHIEVEMENT);
  const taskTable = isDaily ? 'MISSION' : 'ACHIEVE';
  const tasks = new Map((isDaily ? dailyTasks : achievements)(context).map((shownTask) => [shownTask.mId, shownTask]));

  const ids = [...new Set(mId)];
  const isClaimable = (id: number) =>
    tasks.get(id)?.status === CLAIMABLE && meetsCondition(context.player, row(taskTable, id)!.openlv);
  need(ids.length && ids.every(isClaimable), Text.NOT_OPEN);
  const claimedIds = isDaily || !getall ? ids : ids.flatMap((id) => tasks.get(id)!.bindIds);

  if (isDaily) {
    const today = dailyCountsOf(context.player, context.now);
    for (const id of claimedIds) {
      today[`task_${id}`] = 1;
      // Unclaimed daily rewards of cards are mailed the next day, so note that this one was claimed.
      const card = CARD_OF_TASK[row('MISSION', id)!.type];
      if (card) takeCardDay(context, CARD_NAMES[card]);
    }
    const earnedPoints = claimedIds.reduce((sum, id) => sum + row('MISSION', id)!.active, 0);
    today.activePoints = activePointsOf(context) + earnedPoints;
    countDeed(context, Deed.EARNED_POINTS, earnedPoints);
  } else achievementsClaimedBy(context.player).push(...claimedIds);

  give(context, mergeRewards(claimedIds.map((id) => row(taskTable, id)!.rewards)));
  return { mtype, mId: ids, getall, activeNum: activePointsOf(context) };
});

/** Claims the box of the day that needs `activeNum` points. */
on('ProtoMission_MissionGetActiveNumRewardReq', ({ activeNum }, context) => {
  const { player, now } = context;
  const box = [...table('MISSION_BOX').values()].find(({ condition }) => condition === activeNum);
  const today = dailyCountsOf(player, now);
  need(box && activePointsOf(context) >= activeNum && !today[`box_${activeNum}`], Text.NOT_OPEN);
  today[`box_${activeNum}`] = 1;
  const [, factor] = BOX_GROWTH.findLast(([level]) => level <= attributesOf(player)[LEVEL])!;
  give(context, multiplyRewards(box.rewards, factor));
  return { activeReward: takenBoxes(context) };
});

// Rewards and rankings for the kills of a day

/** Where soldiers were killed. Each has its own rewards and ranking. */
export enum KilledIn {
  CITY_WARS = 1,
  FIELD_MAP = 2,
}
const KILL_FIELDS = [KilledIn.CITY_WARS, KilledIn.FIELD_MAP] as const;
const KILL_TABLES = {
  [KilledIn.CITY_WARS]: 'FACTION_KILL_REWARD',
  [KilledIn.FIELD_MAP]: 'BATTLE_KILL_REWARD',
} as const;
const killsOf = (player: Player, now: number, field: number) => dailyCountsOf(player, now)[`kills_${field}`] ?? 0;

function takenKillRewards({ player, now }: Context, field: KilledIn): string {
  return [...table(KILL_TABLES[field]).keys()]
    .filter((id) => dailyCountsOf(player, now)[`killReward_${field}_${id}`])
    .join(',');
}

interface KillReward {
  /** Player level needed to claim the reward. The player may still reach it on the same day. */
  lv: number;
  reward: string;
}

/** Rewards for which the player has killed enough enemies today, and which he has not claimed. */
function openKillRewards({ player, now }: Context): KillReward[] {
  const today = dailyCountsOf(player, now);
  return KILL_FIELDS.flatMap((field) => {
    const kills = killsOf(player, now, field);
    const isTaken = (id: number) => !!today[`killReward_${field}_${id}`];
    const openRows = [...table(KILL_TABLES[field]).values()].filter(({ id, num }) => kills >= num && !isTaken(id));
    return openRows.map(({ lv, reward }) => ({ lv, reward }));
  });
}

/**
 * Unclaimed rewards for the kills of a day. Troops also fight while the player is offline, so these rewards are sent by
 * mail the next day.
 */
const killRewards = ofPeriod<{ day: number; open: KillReward[] }>(
  'killRewards',
  'day',
  ({ now }) => gameDay(now),
  () => ({ open: [] }),
  ({ player }, { open }) => ({
    [translate('Kills of the day')]: open
      .filter(({ lv }) => attributesOf(player)[LEVEL] >= lv)
      .map(({ reward }) => reward),
  }),
);

/** The score begins with the day, so players with kills from today rank above all others. */
const KILL_RANKING = 900;
const KILL_AWARDS = { [KilledIn.CITY_WARS]: 29, [KilledIn.FIELD_MAP]: 30 };
for (const field of KILL_FIELDS) {
  rankBy(KILL_RANKING + field, (player, now) => {
    const kills = killsOf(player, now, field);
    return kills ? { score: [gameDay(now), kills], shown: profileOf(player).name } : null;
  });
  prizeFor({
    ranking: KILL_RANKING + field,
    awards: KILL_AWARDS[field],
    name: field === KilledIn.CITY_WARS ? translate('Kills in City Wars') : translate('Kills on the Wide Land'),
    days: 1,
    counts: ([day], now) => day === gameDay(now),
  });
}

/** The player's kills of today, the rewards for them that he has claimed, and his rank if it is requested. */
function killInfo(context: Context, rank = 0) {
  const { player, now } = context;
  return {
    rank,
    warScore: killsOf(player, now, KilledIn.CITY_WARS),
    qhScore: killsOf(player, now, KilledIn.FIELD_MAP),
    warIndex: takenKillRewards(context, KilledIn.CITY_WARS),
    qhIndex: takenKillRewards(context, KilledIn.FIELD_MAP),
  };
}

/** Counts soldiers killed by a player's troops. */
export function countKills(context: Context, field: KilledIn, kills: number): void {
  dailyCountsOf(context.player, context.now)[`kills_${field}`] = killsOf(context.player, context.now, field) + kills;
  if (field === KilledIn.CITY_WARS) countDeed(context, Deed.KILLED_IN_WARS, kills);
  killRewards(context).open = openKillRewards(context);
  context.pushAfter('ProtoMission_MissionUpdateDayMissReq', { dayMiss: killInfo(context) });
}

on('ProtoMission_MissionUpdateDayMissReq', (_request, context) => ({ dayMiss: killInfo(context) }));

/** Returns today's ranking by kills. */
on('ProtoMission_MissionGetDayMissRankReq', ({ type }, context) => {
  need(type === KilledIn.CITY_WARS || type === KilledIn.FIELD_MAP);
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

/** Claims a reward for the kills of today. */
on('ProtoMission_MissionGetDayMissRewardReq', ({ type, index }, context) => {
  need(type === KilledIn.CITY_WARS || type === KilledIn.FIELD_MAP);
  const { player, now } = context;
  const goal = row(KILL_TABLES[type], index);
  const today = dailyCountsOf(player, now);
  const takenKey = `killReward_${type}_${index}`;
  const isReached = goal && killsOf(player, now, type) >= goal.num && attributesOf(player)[LEVEL] >= goal.lv;
  need(isReached && !today[takenKey], Text.NOT_OPEN);
  today[takenKey] = 1;
  killRewards(context).open = openKillRewards(context);
  give(context, goal.reward);
  return { type, index };
});
