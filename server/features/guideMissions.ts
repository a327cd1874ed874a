/*
 * Leads a player through chapters of missions: works out how far each one is, hands out the
 * rewards and pushes the list again when something in it has changed. Progress is calculated anew
 * from level and campaign stars; only the chapter and the claimed missions are stored. What was
 * last told is held in memory, for afterEach to compare with.
 */
import { attributes, LEVEL } from '../attributes';
import { afterEach, on } from '../handlers';
import type { Player } from '../Player';
import { need, NOT_OPEN } from '../Refusal';
import { give } from '../rewards';
import { row, table } from '../tables';

const FINAL = 999;
/** What a mission counts. */
const LEVEL_REACHED = 1;
const STAGES_WON = 2;
const STARS_EARNED = 7;

interface Mission {
  defId: number;
  state: number;
  reachNum: number;
}

/** What each player was told last. */
const told = new WeakMap<Player, string>();

function progress(player: Player): { chapter: number; claimed: number[] } {
  return player.slice('guideMissions', () => ({ chapter: 1, claimed: [] }));
}

/**
 * The city matters only for stages and stars; one without a campaign entry counts 0. Stars of 3, 2
 * and 3 make three stages won and eight stars earned.
 */
export function reached(player: Player, kind: number, city: number): number {
  const stars = player.slice('campaign', () => ({}) as Record<string, { stars: number[] }>)[city]?.stars ?? [];
  switch (kind) {
    case LEVEL_REACHED: return attributes(player)[LEVEL];
    case STAGES_WON: return stars.length;
    case STARS_EARNED: return stars.reduce((sum, count) => sum + count, 0);
    default: return 0;
  }
}

/** The last mission of a chapter is reached when all others are claimed. */
function missions(player: Player): Mission[] {
  const { chapter, claimed } = progress(player);
  // The thousands of an id are its chapter: 2005 belongs to chapter 2, and 2999 is the last
  // mission there.
  const ids = [...table('GUIDEMISSION').keys()].map(Number).filter((id) => Math.floor(id / 1000) === chapter);
  const ordinary = ids.filter((id) => id % 1000 !== 0 && id % 1000 !== FINAL);
  return ids.map((defId) => {
    const [kind, city, goal] = String(row('GUIDEMISSION', defId)!.param).split(':').map(Number);
    // Progress stops at the goal, so 14 stages of 10 show as 10. The last mission counts 1 or 0.
    const count = defId % 1000 === FINAL ? Number(ordinary.every((id) => claimed.includes(id))) : Math.min(reached(player, kind, city), goal);
    return { defId, state: claimed.includes(defId) ? 2 : count >= goal ? 1 : 0, reachNum: count };
  });
}

function news(player: Player) {
  const infos = missions(player);
  told.set(player, JSON.stringify(infos));
  return { infos, gp: progress(player).chapter, stage: '' };
}

on('ProtoMission_MissionGetGuideMissionInfoReq', (_request, { player }) => news(player));

on('ProtoMission_MissionGetGuideMissionRewardReq', ({ defId }, context) => {
  const { player } = context;
  // State 1 means reached but not claimed, so a second request for the same reward is refused.
  need(missions(player).some((mission) => mission.defId === defId && mission.state === 1), NOT_OPEN);
  const rewardStr = String(row('GUIDEMISSION', defId)!.item);
  const mine = progress(player);
  // The claimed list covers one chapter only and starts empty with the next.
  if (defId % 1000 === FINAL) Object.assign(mine, { chapter: mine.chapter + 1, claimed: [] });
  else mine.claimed.push(defId);
  give(context, rewardStr);
  return { rewardStr };
});

afterEach((context) => {
  const before = told.get(context.player);
  // A player who has not yet asked for the list is told nothing. Calling news also stores the new
  // text, so the same change is not pushed twice.
  if (before !== undefined && before !== JSON.stringify(missions(context.player))) context.pushAfter('ProtoMission_MissionGetGuideMissionInfoReq', news(context.player));
});
