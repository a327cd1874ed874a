import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { onCardDays, paysToday, takeCardDay } from '../shop/cardDays';
import { CARD_NAMES, CARD_OF_TASK, cardEnd } from '../shop/cards';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { countDeed, Deed, deedsToday } from './deeds';
import { meetsCondition } from '../player/functions';
import { afterEachReply, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, multiplyRewards, mergeRewards } from '../player/rewards';
import { existingRow, memoize, table } from '../core/tables';
import { reachedCount } from './guideMissions';
import { CLAIMABLE, OPEN } from './rewardStatus';
import { chapterStates, serverTasks } from './serverMissions';
import { countLogin } from './taskDeeds';
import { LEVEL, attributesOf } from '../player/attributes';

// Daily tasks and achievements. They count deeds of the player (`taskDeeds`).
//
// Some daily tasks bring the daily reward of a card that the player has bought (`CARD_OF_TASK`). They are done on each
// day of the card. If he does not claim one, `cardDays` mails him the reward the next day.

/** Kinds of tasks, as clients number them. */
const DAILY = 1;
const ACHIEVEMENT = 2;

type TaskRecord = Init<Messages['ProtoMission.MissionData']> & { mId: number; status: number; bindIds: number[] };

/** The tasks of each kind. Those of `serverMissions` have no `bindIds`. */
type Lists = [kind: number, Pick<TaskRecord, 'mId' | 'status'>[]][];

// The lists of tasks

on('ProtoMission_MissionGetAllMissionInfoReq', (_request, context) => {
  const lists = allTasks(context);
  sentTasks.set(context.player, textsByTask(lists));
  return {
    allMissionData: Object.fromEntries(
      lists.map(([kind, tasks]) => [kind, { missionData: Object.fromEntries(tasks.map((task) => [task.mId, task])) }]),
    ),
    activeNum: activePointsOf(context),
    activeReward: takenBoxes(context),
    // The contents of the daily reward boxes, by the player level from which they apply.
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
afterEachReply((context) => {
  const receivedTexts = sentTasks.get(context.player);
  if (!receivedTexts) return;
  countLogin(context);
  const lists = allTasks(context);
  const texts = textsByTask(lists);
  sentTasks.set(context.player, texts);
  for (const [kind, tasks] of lists) {
    const changedTasks = tasks.filter(({ mId }) => receivedTexts.get(`${kind}:${mId}`) !== texts.get(`${kind}:${mId}`));
    for (const task of changedTasks) context.pushAfter('ProtoMission_MissionUpdateReq', { type: kind, ...task });
  }
});

/** Tasks that each client received last, by kind and id. */
const sentTasks = new WeakMap<Player, Map<string, string>>();

const textsByTask = (lists: Lists) =>
  new Map(
    lists.flatMap(([kind, tasks]) => tasks.map((task) => [`${kind}:${task.mId}`, JSON.stringify(task)] as const)),
  );

const allTasks = (context: Context): Lists => [
  [DAILY, dailyTasks(context)],
  [ACHIEVEMENT, achievements(context)],
  ...serverTasks(context),
];

/** The daily tasks that the player has not claimed today. */
function dailyTasks(context: Context): TaskRecord[] {
  const { player, now } = context;
  const today = dailyCountsOf(player, now);
  const unclaimedTasks = [...table('MISSION').values()].filter(({ id }) => !today[`task_${id}`]);
  return unclaimedTasks.map(({ id, type, times }) => {
    const card = CARD_OF_TASK[type];
    const count = card ? Number(paysToday(cardEnd(player, card), now)) : deedsToday(context, type);
    return taskRecord(id, count, goalOf(times));
  });
}

/**
 * Several achievements can count the same, such as victories. Only the next one of them is sent. Its `bindIds` contains
 * it and all later ones that the player has reached: they are claimed together.
 */
function achievements({ player }: Context): TaskRecord[] {
  const achievementsByType = new Map<number, { id: number; goal: number }[]>();
  const claimed = achievementsClaimedBy(player);
  for (const { id, type, times: goal } of table('ACHIEVE').values()) {
    if (claimed.includes(id)) continue;
    achievementsByType.set(type, [...(achievementsByType.get(type) ?? []), { id, goal: goalOf(goal) }]);
  }
  // The table lists the achievements of each type by rising goals.
  return [...achievementsByType].map(([type, [next, ...later]]) => {
    const count = reachedCount(player, type, 0);
    const reachedLater = later.filter(({ goal }) => count >= goal).map(({ id }) => id);
    return taskRecord(next.id, count, next.goal, [next.id, ...reachedLater]);
  });
}

const achievementsClaimedBy = (player: Player) => player.slice('achievements', () => ({ taken: [] as number[] })).taken;

function taskRecord(mId: number, count: number, goal: number, bindIds: number[] = []): TaskRecord {
  return {
    mId,
    progress: Math.min(count, goal),
    totalProgress: goal,
    status: count >= goal ? CLAIMABLE : OPEN,
    bindIds,
  };
}

/** Reads the goal of a task from its column `times`. */
const goalOf = memoize((times: unknown) => Number(splitList(times)[0] ?? 1));

// Claiming

/**
 * Claims daily tasks or achievements. With `getall`, an achievement is claimed together with all later ones of its type
 * that the player has reached.
 */
on('ProtoMission_MissionAcqMissionRewardReq', ({ mtype, mId, getall }, context) => {
  const isDaily = mtype === DAILY;
  need(isDaily || mtype === ACHIEVEMENT);
  const taskTable = isDaily ? 'MISSION' : 'ACHIEVE';
  const tasks = new Map((isDaily ? dailyTasks : achievements)(context).map((task) => [task.mId, task]));

  const ids = [...new Set(mId)];
  const isClaimable = (id: number) =>
    tasks.get(id)?.status === CLAIMABLE && meetsCondition(context.player, existingRow(taskTable, id).openlv);
  need(ids.length && ids.every(isClaimable), Text.NOT_OPEN);
  const claimedIds = isDaily || !getall ? ids : ids.flatMap((id) => tasks.get(id)!.bindIds);

  if (isDaily) {
    const today = dailyCountsOf(context.player, context.now);
    for (const id of claimedIds) {
      today[`task_${id}`] = 1;
      // Notes that the card's reward was claimed, so that it is not mailed.
      const card = CARD_OF_TASK[existingRow('MISSION', id).type];
      if (card) takeCardDay(context, CARD_NAMES[card]);
    }
    const earnedPoints = claimedIds.reduce((sum, id) => sum + existingRow('MISSION', id).active, 0);
    today.activePoints = activePointsOf(context) + earnedPoints;
    countDeed(context, Deed.EARNED_POINTS, earnedPoints);
  } else achievementsClaimedBy(context.player).push(...claimedIds);

  give(context, mergeRewards(claimedIds.map((id) => existingRow(taskTable, id).rewards)));
  return { mtype, mId: ids, getall, activeNum: activePointsOf(context) };
});

// Lets `cardDays` mail the rewards of cards that players do not claim.
for (const [taskType, card] of Object.entries(CARD_OF_TASK))
  onCardDays(CARD_NAMES[card], {
    until: (player) => cardEnd(player, card),
    reward: () => [...table('MISSION').values()].find(({ type }) => type === Number(taskType))!.rewards,
  });

// The reward boxes of the day, which open with the points that the player has earned by daily tasks

/** Rewards of the daily boxes grow with the player's level: [from level, multiplier]. */
export const BOX_GROWTH = [
  [1, 1],
  [20, 2],
  [40, 3],
];

/** Claims a box of the day. The request names it by the points that it needs. */
on('ProtoMission_MissionGetActiveNumRewardReq', ({ activeNum: neededPoints }, context) => {
  const { player, now } = context;
  const box = [...table('MISSION_BOX').values()].find(({ condition }) => condition === neededPoints);
  const today = dailyCountsOf(player, now);
  need(box && activePointsOf(context) >= neededPoints && !today[`box_${neededPoints}`], Text.NOT_OPEN);
  today[`box_${neededPoints}`] = 1;
  const [, factor] = BOX_GROWTH.findLast(([level]) => level <= attributesOf(player)[LEVEL])!;
  give(context, multiplyRewards(box.rewards, factor));
  return { activeReward: takenBoxes(context) };
});

/** Reward boxes that the player has claimed today, as the points that they need: "20,40,…". */
export const takenBoxes = ({ player, now }: Context) =>
  [...table('MISSION_BOX').values()]
    .map(({ condition: neededPoints }) => neededPoints)
    .filter((neededPoints) => dailyCountsOf(player, now)[`box_${neededPoints}`])
    .join(',');

/** The points that the player has earned today. */
export const activePointsOf = ({ player, now }: Context) => dailyCountsOf(player, now).activePoints ?? 0;
