import { Text } from '../../src/core/texts';
import { attributesOf, LEVEL, PROSPERITY } from '../player/attributes';
import { countDeed, Deed, deedCountsOf } from './deeds';
import { afterEachAnswer, on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { row, table } from '../core/tables';

const FINAL = 999;
const OPEN = 0;
const CLAIMABLE = 1;
const TAKEN = 2;
/** Kinds of missions that count something other than a `Deed`. */
const LEVEL_REACHED = 1;
const STAGES_WON = 2;
const STARS_EARNED = 7;
const PROSPERITY_REACHED = 96;

interface Mission {
  defId: number;
  state: number;
  reachNum: number;
}

/** State that the client of each player received last. */
const sentStates = new WeakMap<Player, string>();

interface Progress {
  chapter: number;
  claimed: number[];
  /** Chapters whose `bigAward` has been claimed. */
  awards?: number[];
}

export function missionProgressOf(player: Player): Progress {
  return player.slice<Progress>('guideMissions', () => ({ chapter: 1, claimed: [] }));
}

/**
 * The player's progress in what missions of this `kind` count, such as his level or his stars. City 0 means all cities
 * together.
 */
export function reachedCount(player: Player, kind: number, city: number): number {
  const cities = player.slice('campaign', () => ({}) as Record<string, { stars: number[] }>);
  const stars = city ? (cities[city]?.stars ?? []) : Object.values(cities).flatMap((one) => one.stars);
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

/** Missions of the present chapter. The last one is reached when all others are claimed. */
function missionsOf(player: Player): Mission[] {
  const { chapter, claimed } = missionProgressOf(player);
  const ids = [...table('GUIDEMISSION').keys()].map(Number).filter((id) => Math.floor(id / 1000) === chapter);
  const ordinary = ids.filter((id) => id % 1000 !== 0 && id % 1000 !== FINAL);
  return ids.map((defId) => {
    const [kind, city, goal] = row('GUIDEMISSION', defId)!.param.split(':').map(Number);
    const count =
      defId % 1000 === FINAL
        ? Number(ordinary.every((id) => claimed.includes(id)))
        : Math.min(reachedCount(player, kind, city), goal);
    return { defId, state: claimed.includes(defId) ? TAKEN : count >= goal ? CLAIMABLE : OPEN, reachNum: count };
  });
}

const stateOf = (player: Player) => JSON.stringify([missionsOf(player), missionProgressOf(player).awards]);

function missionInfo(player: Player) {
  const infos = missionsOf(player);
  sentStates.set(player, stateOf(player));
  const { chapter, awards = [] } = missionProgressOf(player);
  return { infos, gp: chapter, stage: awards.join(',') };
}

/**
 * Chapters whose `bigAward` can be claimed. That of the present chapter can be claimed once its last mission is
 * reached.
 */
function waitingAwards(player: Player): number[] {
  const { chapter, awards = [] } = missionProgressOf(player);
  const isDone = missionsOf(player).some(({ defId, state }) => defId % 1000 === FINAL && state === CLAIMABLE);
  return [...table('GUIDEMISSION').values()]
    .filter(({ bigAward, gp }) => bigAward && !awards.includes(gp) && gp < chapter + Number(isDone))
    .map(({ gp }) => gp);
}

const awardOf = (chapter: number) => row('GUIDEMISSION', 1000 * chapter)!.bigAward;

function takeAwards(player: Player, chapters: number[]): string {
  const progress = missionProgressOf(player);
  progress.awards = [...(progress.awards ?? []), ...chapters];
  return mergeRewards(chapters.map(awardOf));
}

on('ProtoMission_MissionGetGuideMissionInfoReq', (_request, { player }) => missionInfo(player));

on('ProtoMission_MissionGetGuideMissionRewardReq', ({ defId }, context) => {
  const { player } = context;
  const progress = missionProgressOf(player);
  let rewardStr: string;
  if (defId % 1000 === 0) {
    need(waitingAwards(player).includes(defId / 1000), Text.NOT_OPEN);
    rewardStr = takeAwards(player, [defId / 1000]);
  } else {
    need(
      missionsOf(player).some((mission) => mission.defId === defId && mission.state === CLAIMABLE),
      Text.NOT_OPEN,
    );
    rewardStr = row('GUIDEMISSION', defId)!.item;
    // After the last chapter there is no window left in which to claim its `bigAward`, so give it now.
    if (defId % 1000 === FINAL && !row('GUIDEMISSION', defId + 1))
      rewardStr = mergeRewards([rewardStr, takeAwards(player, waitingAwards(player))]);
    if (defId % 1000 === FINAL) {
      progress.chapter++;
      progress.claimed = [];
    } else progress.claimed.push(defId);
  }
  give(context, rewardStr);
  return { rewardStr };
});

/** Counts actions of which only the client knows. */
on('ProtoMission_MissionSetGuideMissionStateReq', ({ id }, context) => {
  need(id === Deed.FOUGHT_FAST);
  countDeed(context, id);
});

afterEachAnswer((context) => {
  const sentState = sentStates.get(context.player);
  if (sentState !== undefined && sentState !== stateOf(context.player))
    context.pushAfter('ProtoMission_MissionGetGuideMissionInfoReq', missionInfo(context.player));
});
