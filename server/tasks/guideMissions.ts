import { Text } from '../../src/core/texts';
import { citiesOf } from '../campaign/campaign';
import { attributesOf, LEVEL, PROSPERITY } from '../player/attributes';
import { countDeed, Deed, deedCountsOf } from './deeds';
import { CLAIMABLE, rewardStatus } from './rewardStatus';
import { afterEachReply, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { existingRow, row, table } from '../core/tables';

// The guide missions lead a new player through the game, chapter by chapter. He claims the reward of each mission. When
// all missions of a chapter are claimed, the next chapter begins.
//
// The id of a mission is 1000 times its chapter, plus its number in the chapter: 3002 is the second one of chapter 3.
// Number 0 is the chapter itself with its `bigAward`, and number `FINAL` the last mission.

const numberInChapter = (missionId: number) => missionId % 1000;

const FINAL = 999;

interface Progress {
  chapter: number;
  /** Ids of the claimed missions of this chapter. */
  claimed: number[];
  /** Chapters whose `bigAward` has been claimed. */
  awards?: number[];
}

export function missionProgressOf(player: Player): Progress {
  return player.slice<Progress>('guideMissions', () => ({ chapter: 1, claimed: [] }));
}

// The missions of the present chapter

interface Mission {
  defId: number;
  state: number;
  /** The player's progress. */
  reachNum: number;
}

/** Missions of the present chapter. The last one is reached when all others are claimed. */
function missionsOf(player: Player): Mission[] {
  const { chapter, claimed } = missionProgressOf(player);
  const ids = [...table('GUIDEMISSION').keys()].map(Number).filter((id) => Math.floor(id / 1000) === chapter);
  // Number 0 is no mission but the chapter's own reward.
  const ordinaryIds = ids.filter((id) => ![0, FINAL].includes(numberInChapter(id)));
  const hasClaimedOthers = ordinaryIds.every((id) => claimed.includes(id));
  return ids.map((defId) => {
    // "kind:city:goal", see `reachedCount`. The last mission has the goal 1: its progress is 0 or 1.
    const [kind, city, goal] = existingRow('GUIDEMISSION', defId).param.split(':').map(Number);
    const isLast = numberInChapter(defId) === FINAL;
    const progress = isLast ? Number(hasClaimedOthers) : Math.min(reachedCount(player, kind, city), goal);
    return { defId, state: rewardStatus(claimed.includes(defId), progress >= goal), reachNum: progress };
  });
}

/** Kinds of missions that count something other than a `Deed`. */
const LEVEL_REACHED = 1;
const STAGES_WON = 2;
const STARS_EARNED = 7;
const PROSPERITY_REACHED = 96;

/**
 * The player's progress in what missions of this `kind` count, such as his level or his stars. City 0 means all cities
 * together.
 */
export function reachedCount(player: Player, kind: number, city: number): number {
  const cities = citiesOf(player);
  // Stars of each stage that the player has won.
  const stars = city ? (cities[city]?.stars ?? []) : Object.values(cities).flatMap((state) => state.stars);
  switch (kind) {
    case LEVEL_REACHED:
      return attributesOf(player)[LEVEL];
    case STAGES_WON:
      return stars.length;
    case STARS_EARNED:
      return stars.reduce((sum, count) => sum + count, 0);
    case PROSPERITY_REACHED:
      return attributesOf(player)[PROSPERITY];
    default:
      return deedCountsOf(player)[kind] ?? 0;
  }
}

// Claiming

/** Claims the `bigAward` of a chapter, or the reward of a mission. */
on('ProtoMission_MissionGetGuideMissionRewardReq', ({ defId }, context) => {
  const { player } = context;
  const isChapter = numberInChapter(defId) === 0;
  const chapter = defId / 1000;
  need(!isChapter || waitingAwards(player).includes(chapter), Text.NOT_OPEN);
  const rewardStr = isChapter ? takeAwards(player, [chapter]) : takeMissionReward(player, defId);
  give(context, rewardStr);
  return { rewardStr };
});

/** Marks a mission as claimed and returns its reward. The last mission of a chapter begins the next chapter. */
function takeMissionReward(player: Player, defId: number): string {
  const isClaimable = missionsOf(player).some((mission) => mission.defId === defId && mission.state === CLAIMABLE);
  need(isClaimable, Text.NOT_OPEN);
  const progress = missionProgressOf(player);
  const { item: reward } = existingRow('GUIDEMISSION', defId);
  const isLast = numberInChapter(defId) === FINAL;
  if (!isLast) {
    progress.claimed.push(defId);
    return reward;
  }
  // The last mission of a chapter ends in 999, so the next id is that of the next chapter.
  const hasNextChapter = !!row('GUIDEMISSION', defId + 1);
  // After the last chapter there is no window left in which to claim its `bigAward`, so give it now.
  const rewards = hasNextChapter ? reward : mergeRewards([reward, takeAwards(player, waitingAwards(player))]);
  progress.chapter++;
  progress.claimed = [];
  return rewards;
}

/** Marks the `bigAward` of some chapters as claimed, and returns these rewards. */
function takeAwards(player: Player, chapters: number[]): string {
  const progress = missionProgressOf(player);
  progress.awards = [...(progress.awards ?? []), ...chapters];
  return mergeRewards(chapters.map((chapter) => existingRow('GUIDEMISSION', 1000 * chapter).bigAward));
}

/**
 * Chapters whose `bigAward` can be claimed. That of the present chapter can be claimed once its last mission is
 * reached.
 */
function waitingAwards(player: Player): number[] {
  const { chapter, awards: claimedAwards = [] } = missionProgressOf(player);
  const isChapterDone = missionsOf(player).some(
    ({ defId, state }) => numberInChapter(defId) === FINAL && state === CLAIMABLE,
  );
  const lastDoneChapter = isChapterDone ? chapter : chapter - 1;
  const chaptersWithAward = [...table('GUIDEMISSION').values()].filter(({ bigAward }) => bigAward).map(({ gp }) => gp);
  return chaptersWithAward.filter((id) => id <= lastDoneChapter && !claimedAwards.includes(id));
}

// Messages to the client

/** State that the client of each player received last. */
const sentStates = new WeakMap<Player, string>();

on('ProtoMission_MissionGetGuideMissionInfoReq', (_request, { player }) => missionInfo(player));

function missionInfo(player: Player) {
  const infos = missionsOf(player);
  sentStates.set(player, stateOf(player));
  const { chapter, awards = [] } = missionProgressOf(player);
  return { infos, gp: chapter, stage: awards.join(',') };
}

const stateOf = (player: Player) => JSON.stringify([missionsOf(player), missionProgressOf(player).awards]);

afterEachReply((context) => {
  const sentState = sentStates.get(context.player);
  if (sentState !== undefined && sentState !== stateOf(context.player))
    context.pushAfter('ProtoMission_MissionGetGuideMissionInfoReq', missionInfo(context.player));
});

/** Counts actions of which only the client knows. */
on('ProtoMission_MissionSetGuideMissionStateReq', ({ id }, context) => {
  need(id === Deed.FOUGHT_FAST);
  countDeed(context, id);
});
