import { MINUTE } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { CLAIMABLE, OPEN, rewardStatus, TAKEN } from '../activities/state';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { renewWhenChanged } from '../core/renewals';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { existingRow, table } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { reachedCount } from './guideMissions';
import { translate } from '../core/translation';
import { type Mission, begunChapters, chaptersOf, chapterOf, type Chapter } from './chapters';
import { goalOf, lastEnd, countOfWorld } from './sharedProgress';

// Missions that all players of a server share, in chapters of some days each (see `chapters`). Beside them, each player
// has missions for clearing cities of the campaign.
//
// All players work together on most missions (`sharedProgress`); the goal of the others must be reached by each player
// himself. Every player claims the rewards of the missions and of completed chapters. After the last chapter,
// `endChapters` mails him those that he has not claimed.

/** Ids of the missions, cities and chapters whose rewards the player has claimed. */
interface Claims {
  missions: number[];
  cities: number[];
  chapters: number[];
  /** Whether the chapters are over for this player and his unclaimed rewards were sent. */
  isSettled?: boolean;
}

const claimsOf = (player: Player) =>
  player.slice<Claims>('serverMissions', () => ({ missions: [], cities: [], chapters: [] }));

// The missions, with what the player has reached and claimed

const CITY_MISSION = 3;
const SERVER_MISSION = 4;

/** Missions for clearing cities of the campaign, and missions of the chapters, by kind. */
export function serverTasks(context: Context): [kind: number, TaskRecord[]][] {
  const { player } = context;
  const clearedCities = countClearedCities(player);
  const cityTasks = [...table('CITY_REWARDS').values()].map(({ id, target: neededCities }) => {
    const isReached = clearedCities >= neededCities;
    // Progress 0 or 1, with the goal 1.
    return taskRecord(id, Number(isReached), 1, claimsOf(player).cities.includes(id));
  });
  const missionTasks = [...table('SERVER_MISSION').values()].map((mission) => missionRecord(context, mission));
  return [
    [CITY_MISSION, cityTasks],
    [SERVER_MISSION, missionTasks],
  ];
}

/** A mission with the player's progress, as clients receive it. */
type TaskRecord = Init<Messages['ProtoMission.MissionData']> & { mId: number; status: number };

/** A mission of a chapter. Its progress is that of all players together, or that of this player. */
function missionRecord({ server, player }: Context, mission: Mission): TaskRecord {
  const { id, type, each: isForEachPlayer } = mission;
  const count = isForEachPlayer ? reachedCount(player, type, 0) : countOfWorld(server, mission);
  return taskRecord(id, count, goalOf(server, mission), claimsOf(player).missions.includes(id));
}

function taskRecord(mId: number, count: number, totalProgress: number, isClaimed: boolean): TaskRecord {
  const progress = Math.min(count, totalProgress);
  return { mId, progress, totalProgress, status: rewardStatus(isClaimed, progress >= totalProgress) };
}

/** States of the chapter rewards. The first one belongs to key 1. */
export const chapterStates = ({ player }: Context): number[] =>
  [...table('ServerChapter').keys()].map((id) => (claimsOf(player).chapters.includes(Number(id)) ? TAKEN : OPEN));

/** Whether the goals of all missions of a chapter are reached. */
const isChapterDone = (context: Context, { missions }: Chapter): boolean =>
  missions.every((mission) => missionRecord(context, mission).status !== OPEN);

// Claiming rewards

/** Claims a mission for clearing cities, or a mission of a chapter that has begun. */
on('ProtoMission_MissionAcqServerMissionRewardReq', ({ type: kind, mId }, context) => {
  const { server, player } = context;
  needUnsettled(player);
  const tasks = new Map(serverTasks(context)).get(kind);
  const isClaimable = tasks?.some(({ mId: id, status }) => id === mId && status === CLAIMABLE);
  need(isClaimable, Text.NOT_OPEN);
  const isForCities = kind === CITY_MISSION;
  need(isForCities || chapterOf(server, mId), Text.NOT_OPEN);
  claimsOf(player)[isForCities ? 'cities' : 'missions'].push(mId);
  give(context, existingRow(isForCities ? 'CITY_REWARDS' : 'SERVER_MISSION', mId).rewards);
  return { type: kind, mId };
});

on('ProtoMission_MissionAcqServerMissionChapterRewardReq', ({ chapter: chapterId }, context) => {
  needUnsettled(context.player);
  const { chapters: claimedChapters } = claimsOf(context.player);
  const chapter = begunChapters(context.server).find(({ id }) => id === chapterId);
  need(chapter && !claimedChapters.includes(chapterId), Text.NOT_OPEN);
  need(isChapterDone(context, chapter), Text.CONDITIONS_NOT_MET);
  claimedChapters.push(chapterId);
  give(context, chapter.rewards);
  return { chapter: chapterId };
});

/** Refuses claims after the end of the chapters: unclaimed rewards are then sent by mail. */
const needUnsettled = (player: Player) => need(!claimsOf(player).isSettled, Text.IS_OVER);

// After the last chapter

onLogin(endChapters);

/**
 * Once a minute, sends each online player what others have added to the shared missions: `changePlayer` sends all tasks
 * that have changed. After the last chapter, this also ends the chapters for players who stay online.
 */
everySecond((server) => {
  for (const { player } of server.everyone) {
    // Each player has another second of the minute, to spread the work.
    const isPlayersSecond = player && (Math.floor(server.now) + player.uid) % MINUTE === 0;
    if (isPlayersSecond) changePlayer(server, player, endChapters);
  }
});

// After `endChapters`, the player's client receives all missions again, since their rewards now count as claimed.
renewWhenChanged('ProtoMission_MissionGetAllMissionInfoReq', ({ player }) => claimsOf(player).isSettled);

/** After the last chapter, sends the player the rewards that he has not claimed by mail. Does so once. */
function endChapters(context: Context): void {
  const { server, player } = context;
  const end = lastEnd(server);
  const claimed = claimsOf(player);
  const isOver = server.now >= end;
  if (!isOver || claimed.isSettled) return;
  claimed.isSettled = true;
  const hasJoinedLater = player.record.created >= end;
  if (hasJoinedLater) return;
  const rewards = claimAll(context);
  if (!rewards.length) return;
  sendMail(server, player, {
    kind: MailKind.SYSTEM,
    // The template has the whole text, without placeholders.
    template: UNCLAIMED_MAIL,
    title: '',
    text: '',
    sender: translate('The Chancellor'),
    rewards: mergeRewards(rewards),
  });
}

const UNCLAIMED_MAIL = 1106;

/** Marks all chapters and missions that the player can claim as claimed, and returns their rewards. */
function claimAll(context: Context): string[] {
  const claimed = claimsOf(context.player);
  const chapters = chaptersOf(context.server).filter(
    (chapter) => !claimed.chapters.includes(chapter.id) && isChapterDone(context, chapter),
  );

  const tasks = new Map(serverTasks(context));
  const claimableIds = (kind: number) =>
    tasks
      .get(kind)!
      .filter(({ status }) => status === CLAIMABLE)
      .map(({ mId }) => mId);
  const missions = claimableIds(SERVER_MISSION);
  const cities = claimableIds(CITY_MISSION);

  claimed.chapters.push(...chapters.map(({ id }) => id));
  claimed.missions.push(...missions);
  claimed.cities.push(...cities);

  return [
    ...chapters.map(({ rewards }) => rewards),
    ...missions.map((id) => existingRow('SERVER_MISSION', id).rewards),
    ...cities.map((id) => existingRow('CITY_REWARDS', id).rewards),
  ];
}

/** When the chapters begin and end, for clients. */
export const chapterTimes = (server: GameServer) => ({
  tasks: chaptersOf(server).map(({ type, start, end }) => ({ tp: type, start: start * 1000, end: end * 1000 })),
});
