import { HOUR, MINUTE } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { NPC_LEGION } from '../../src/worldmap/cityRules';
import { CLAIMABLE, OPEN, rewardStatus, TAKEN } from '../activities/state';
import { type City, everyCity, isNormal } from '../cities/cities';
import type { Context } from '../core/Context';
import { type Deed, onDeed } from './deeds';
import { warOf, decidedThrone } from '../field/warState';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { MailKind, sendMail } from '../social/mails';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { renewWhenChanged } from '../core/renewals';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { row, table } from '../core/tables';
import { countClearedCities } from '../campaign/campaign';
import { reachedCount } from './guideMissions';
import { translate } from '../core/translation';
import { type Mission, begunChapters, chaptersOf, chapterOf, type Chapter } from './chapters';

// Missions that all players of a server share, in chapters of some days each (see `chapters`).
//
// The deeds of all players count together for most missions (`countTogether`); the goal of the others must be reached
// by each player himself. Every player claims the rewards of the missions and of completed chapters. After the last
// chapter, `endChapters` mails him those that he has not claimed.

/**
 * Kinds of missions that count something in the whole world, such as the cities held. All other missions count deeds of
 * players.
 */
export enum WorldDeed {
  CITIES_HELD = 201,
  LEGENDS_BEATEN = 202,
  WARS_FOR_THE_THRONE = 203,
}

const CITY_MISSION = 3;
const SERVER_MISSION = 4;
/** Ranking of players by the number of campaign cities in which they have won all stages. */
const CLEARED_CITIES_RANKING = 401;
/** Part of a chapter's time after which computer players have completed their share of its missions. */
const COMPUTER_PLAYERS_DONE_AFTER = 0.6;
const SECONDS_BETWEEN_ACTIONS = 6 * HOUR;

type Task = Init<Messages['ProtoMission.MissionData']> & { mId: number; status: number };

/** When the chapters begin and end, for clients. */
export const chapterTimes = (server: GameServer) => ({
  tasks: chaptersOf(server).map(({ type, start, end }) => ({ tp: type, start: start * 1000, end: end * 1000 })),
});

// Progress shared by all players

const countsOf = (server: GameServer) => server.world.slice('serverMissions', () => ({}) as Record<string, number>);
const isOfWorld = ({ type }: Pick<Mission, 'type'>) => type in WorldDeed;
/** Goal of a mission. If all players count together, it grows with the number of computer players. */
const goalOf = (server: GameServer, { type, times, each }: Mission) =>
  each || isOfWorld({ type }) ? times : times * Math.max(1, server.lords);

/** Adds to the shared missions of all chapters that have begun. */
export function countTogether(server: GameServer, type: Deed | WorldDeed, times = 1): void {
  for (const mission of begunChapters(server).flatMap(({ missions }) => missions))
    if (mission.type === type && !mission.each) addCount(server, mission, times);
}

function addCount(server: GameServer, mission: Mission, times: number): void {
  const counts = countsOf(server);
  counts[mission.id] = Math.min(goalOf(server, mission), (counts[mission.id] ?? 0) + times);
}

for (const type of new Set([...table('SERVER_MISSION').values()].map((mission) => mission.type)))
  onDeed(type, ({ server }, times) => countTogether(server, type, times));

/** Computer players contribute their share to every mission of a chapter, with some random variation. */
addHabit(SECONDS_BETWEEN_ACTIONS, (_lord, { server, now, random }) => {
  for (const { start, end, missions } of chaptersOf(server)) {
    const hasBegun = start <= now;
    if (!hasBegun) continue;
    const actionsUntilDone = ((end - start) * COMPUTER_PLAYERS_DONE_AFTER) / SECONDS_BETWEEN_ACTIONS;
    for (const mission of missions)
      if (!mission.each && !isOfWorld(mission))
        addCount(server, mission, Math.floor((2 * mission.times * random()) / actionsUntilDone + random()));
  }
});

/** When the last chapter ends, in server seconds. */
const lastEnd = (server: GameServer): number => chaptersOf(server).at(-1)!.end;

/**
 * Progress of all players together in a shared mission. Held cities and wars for the throne are counted now, other
 * deeds when they happen. After the end of the chapters the cities are reset, so the progress that was saved before
 * counts.
 */
function countOfWorld(server: GameServer, { id, type }: Mission): number {
  const savedCount = countsOf(server)[id];
  const isOver = server.now >= lastEnd(server);
  if (isOver && savedCount !== undefined) return savedCount;
  switch (type) {
    case WorldDeed.CITIES_HELD: {
      const isHeldByPlayers = ({ owner }: City) => !!owner && owner !== NPC_LEGION;
      return everyCity(server).filter((city) => isNormal(city.id) && isHeldByPlayers(city)).length;
    }
    case WorldDeed.WARS_FOR_THE_THRONE: {
      const chapterStart = chapterOf(server, id)?.start ?? Infinity;
      const roundsOfChapter = warOf(server).rounds.filter(({ start = 0 }) => start >= chapterStart);
      return roundsOfChapter.filter(decidedThrone).length;
    }
    default:
      return savedCount ?? 0;
  }
}

/** The cities are reset when the chapters end, so save the counts that were reached. */
onPeriodEnd('chapters', lastEnd, (server) => {
  for (const mission of chaptersOf(server).flatMap(({ missions }) => missions))
    if (isOfWorld(mission)) countsOf(server)[mission.id] = countOfWorld(server, mission);
});

// Progress and rewards of one player

/** Ids of what the player has claimed. */
interface Taken {
  missions: number[];
  cities: number[];
  chapters: number[];
  /** Whether the chapters are over for this player and his unclaimed rewards were sent. */
  isSettled?: boolean;
}

const claimedBy = (player: Player) =>
  player.slice<Taken>('serverMissions', () => ({ missions: [], cities: [], chapters: [] }));

function task(mId: number, count: number, totalProgress: number, isTaken: boolean): Task {
  const progress = Math.min(count, totalProgress);
  return { mId, progress, totalProgress, status: rewardStatus(isTaken, progress >= totalProgress) };
}

function missionTask({ server, player }: Context, mission: Mission): Task {
  const { id, type, each } = mission;
  const count = each ? reachedCount(player, type, 0) : countOfWorld(server, mission);
  return task(id, count, goalOf(server, mission), claimedBy(player).missions.includes(id));
}

/** Missions for clearing cities of the campaign, and missions of the chapters, by kind. */
export function serverTasks(context: Context): [kind: number, Task[]][] {
  const { player } = context;
  const clearedCities = countClearedCities(player);
  const cityTasks = [...table('CITY_REWARDS').values()].map(({ id, target: neededCities }) => {
    const isReached = clearedCities >= neededCities;
    return task(id, Number(isReached), 1, claimedBy(player).cities.includes(id));
  });
  const missionTasks = [...table('SERVER_MISSION').values()].map((mission) => missionTask(context, mission));
  return [
    [CITY_MISSION, cityTasks],
    [SERVER_MISSION, missionTasks],
  ];
}

/** States of the chapter rewards. The first one belongs to key 1. */
export const chapterStates = ({ player }: Context): number[] =>
  [...table('ServerChapter').keys()].map((id) => (claimedBy(player).chapters.includes(Number(id)) ? TAKEN : OPEN));

/** Refuses claims after the end of the chapters: unclaimed rewards are then sent by mail. */
const needUnsettled = (player: Player) => need(!claimedBy(player).isSettled, Text.IS_OVER);

/** Claims a mission for clearing cities, or a mission of a chapter that has begun. */
on('ProtoMission_MissionAcqServerMissionRewardReq', ({ type, mId }, context) => {
  const { server, player } = context;
  needUnsettled(player);
  const tasks = new Map(serverTasks(context)).get(type);
  const isClaimable = tasks?.some(({ mId: id, status }) => id === mId && status === CLAIMABLE);
  need(isClaimable, Text.NOT_OPEN);
  const isForCities = type === CITY_MISSION;
  need(isForCities || chapterOf(server, mId), Text.NOT_OPEN);
  claimedBy(player)[isForCities ? 'cities' : 'missions'].push(mId);
  give(context, row(isForCities ? 'CITY_REWARDS' : 'SERVER_MISSION', mId)!.rewards);
  return { type, mId };
});

/** Whether the goals of all missions of a chapter are reached. */
const isChapterDone = (context: Context, { missions }: Chapter): boolean =>
  missions.every((mission) => missionTask(context, mission).status !== OPEN);

on('ProtoMission_MissionAcqServerMissionChapterRewardReq', ({ chapter: chapterId }, context) => {
  needUnsettled(context.player);
  const { chapters: claimedChapters } = claimedBy(context.player);
  const chapter = begunChapters(context.server).find(({ id }) => id === chapterId);
  need(chapter && !claimedChapters.includes(chapterId), Text.NOT_OPEN);
  need(isChapterDone(context, chapter), Text.CONDITIONS_NOT_MET);
  claimedChapters.push(chapterId);
  give(context, chapter.rewards);
  return { chapter: chapterId };
});

/** Number of players who have won all stages of each of these cities. */
on('ProtoInstance_InstanceGetCrossNumReq', ({ cityIds }, { server }) => {
  const cities = [...new Set(cityIds)].filter((id) => row('CITY', id));
  return { nums: Object.fromEntries(cities.map((id) => [id, server.standings.count(CLEARED_CITIES_RANKING, id)])) };
});

const UNCLAIMED_MAIL = 1106;

/** After the last chapter, sends the player the rewards that he has not claimed by mail. Does so once. */
function endChapters(context: Context): void {
  const { server, player } = context;
  const end = lastEnd(server);
  const claimed = claimedBy(player);
  const isOver = server.now >= end;
  if (!isOver || claimed.isSettled) return;
  claimed.isSettled = true;
  const hasJoinedLater = player.record.created >= end;
  if (hasJoinedLater) return;
  const rewards = takeUnclaimed(context);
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

/** Marks all chapters and missions that the player can claim as claimed, and returns their rewards. */
function takeUnclaimed(context: Context): string[] {
  const claimed = claimedBy(context.player);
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
    ...missions.map((id) => row('SERVER_MISSION', id)!.rewards),
    ...cities.map((id) => row('CITY_REWARDS', id)!.rewards),
  ];
}

onLogin(endChapters);
renewWhenChanged('ProtoMission_MissionGetAllMissionInfoReq', ({ player }) => claimedBy(player).isSettled);

/**
 * Once a minute every online player gets the shared progress, even if he sends no request. The seconds differ between
 * players to spread the work.
 */
everySecond((server) => {
  for (const { player } of server.everyone)
    if (player && (Math.floor(server.now) + player.uid) % MINUTE === 0) changePlayer(server, player, endChapters);
});
