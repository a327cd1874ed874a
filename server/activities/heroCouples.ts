import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { type Run, runningOf, runningActivities } from './schedule';
import { type RunProgress, runProgressOf, onActivity } from './state';
import { countSince } from './steps';
import { sendUnclaimed } from './unclaimed';
import type { Context } from '../core/Context';
import { Deed } from '../tasks/deeds';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { type Row, row, table } from '../core/tables';
import { reachedCount } from '../tasks/guideMissions';

// An event in which the player collects couples (sets) of heroes, such as "1003,1008". He gets a reward for each hero
// of a couple whom he owns, and another one for the whole couple. Each claimed reward brings points, also those of
// missions, and points open reward boxes.

/** What the player has claimed in the present event. */
interface Claims {
  /** Start of the run to which these claims belong, in server seconds. */
  start: number;
  /** Ids of the heroes that the player has registered, by row of `COUPLE_HERO`. */
  registered: Record<number, number[]>;
  /** Ids of the couples, missions and reward boxes that the player has claimed. */
  complete: number[];
  missions: number[];
  boxes: number[];
  score: number;
}

/**
 * What the player has claimed in the present event. The first call in a new event mails the rewards that he has not
 * claimed in the last one, and begins anew.
 */
function claimsOf(context: Context): Claims {
  const claims = context.player.slice('heroCouples', noClaims);
  const run = couplesRunOf(context);
  const hasNewEventBegun = run && run.start !== claims.start && context.now >= run.start;
  if (hasNewEventBegun) {
    // Mail the unclaimed rewards of the last event first: the old state shows which these are.
    sendUnclaimed(context);
    Object.assign(claims, noClaims(), { start: run.start });
  }
  return claims;
}

const noClaims = (): Claims => ({ start: 0, registered: {}, complete: [], missions: [], boxes: [], score: 0 });

const couplesRunOf = (context: Context) =>
  runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_HERO_COUPLE)[0];

// Couples

const POINTS_PER_CLAIM = 10;
/** `type` of a claim for one hero of a couple (a set of heroes), or for all of its heroes. */
const REGISTER = 1;
const WHOLE_SET = 2;

/** Claims the reward for a hero of a couple whom the player owns, or for owning all heroes of the couple. */
on('ProtoActivity_ActivityGetLOLRewardReq', ({ type, id, heroId }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const claims = claimsOf(context);
  const couple = row('COUPLE_HERO', id);
  need(couple);
  const members = splitList(couple.hero).map(Number);
  const ownsHero = (hero: number) =>
    Object.values(heroesOf(context.player)).some(({ id: ownHero }) => ownHero === hero);

  let rewardStr: string;
  if (type === REGISTER) {
    const registered = claims.registered[id] ?? [];
    need(members.includes(heroId) && ownsHero(heroId) && !registered.includes(heroId));
    claims.registered[id] = [...registered, heroId];
    // The column `number` has one reward for each hero.
    rewardStr = couple.number.split(';')[members.indexOf(heroId)] ?? '';
  } else {
    need(type === WHOLE_SET && members.every(ownsHero) && !claims.complete.includes(id), Text.NOT_REACHED);
    claims.complete.push(id);
    rewardStr = couple.rewards;
  }

  claims.score += POINTS_PER_CLAIM;
  give(context, rewardStr);
  return { rewardStr, ...claimsInfo(claims) };
});

/** The claims for couples, for the client. `lol` has the registered heroes, `extraReward` the complete couples. */
const claimsInfo = ({ registered, complete, score }: Claims) => ({
  lol: Object.fromEntries(Object.entries(registered).map(([id, ids]) => [id, ids.join(',')])),
  score,
  extraReward: complete,
});

// Missions and reward boxes

/** `type` of a claim for a mission. All other types claim a reward box. */
const MISSION = 1;

on('ProtoActivity_ActivityGetLOLMissionRewardReq', ({ type, id }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const claims = claimsOf(context);
  const [taken, reward] =
    type === MISSION ? [claims.missions, missionReward(context, id)] : [claims.boxes, boxReward(claims, id)];
  need(reward && !taken.includes(id), Text.NOT_REACHED);
  taken.push(id);
  if (type === MISSION) claims.score += POINTS_PER_CLAIM;
  give(context, reward);
  return { rewardStr: reward, id, type, score: claims.score };
});

/** Reward of a mission; '' if the player has not reached its goal. */
function missionReward(context: Context, id: number): string {
  const mission = row('COUPLE_AIM', id);
  return mission && isReached(mission, currentProgress(context, mission)) ? mission.rewards : '';
}

const isReached = ({ type }: Row<'COUPLE_AIM'>, progress: number) => progress >= Number(type.split(',')[0]);

/** The player's progress in a mission of the present event; 0 if there is none. */
function currentProgress(context: Context, mission: Row<'COUPLE_AIM'>): number {
  const run = couplesRunOf(context);
  return run ? progressOf(context, mission, run, runProgressOf(context.player, run)) : 0;
}

/**
 * The player's progress in a mission of this run. Deeds, such as battles, count from the start of the run: the first
 * call saves their number at that time. Everything else, such as the player's level, counts as it is.
 */
function progressOf(context: Context, { missiontype }: Row<'COUPLE_AIM'>, run: Run, progress: RunProgress): number {
  const isDeed = missiontype in Deed;
  return isDeed ? countSince(context, run, progress, missiontype) : reachedCount(context.player, missiontype, 0);
}

/** Contents of a reward box; '' if the player's score is too low. */
function boxReward({ score }: Pick<Claims, 'score'>, id: number): string {
  const box = row('COUPLE_REWARDS', id);
  return box && score >= box.cost ? box.rewards : '';
}

// The event: its page, and what all activities have

on('ProtoActivity_ActivityGetLOLMsgReq', (_request, context) => {
  const claims = claimsOf(context);
  const missions = [...table('COUPLE_AIM').values()].map((mission) => ({
    id: mission.id,
    state: claims.missions.includes(mission.id) ? 1 : 0,
    reachNum: currentProgress(context, mission),
  }));
  return { ...claimsInfo(claims), mission: missions, boxid: claims.boxes };
});

onActivity(PanelManageIdx.ACTIVITY_HERO_COUPLE, {
  /**
   * The activity has a page of its own, so no rows are sent. `progressOf` is called only to start its counters: deeds
   * must count from the first day on, even if the player opens the page later.
   */
  show(context, run, progress) {
    for (const mission of table('COUPLE_AIM').values()) progressOf(context, mission, run, progress);
    return {};
  },
  /** Rewards of the missions and boxes that the player has reached and not claimed. */
  owed(context, run, progress) {
    const saved = context.player.look('heroCouples', noClaims);
    // If the player has not opened the page in this run, he has claimed nothing.
    const claimed = saved.start === run.start ? saved : noClaims();
    const missionRewards = [...table('COUPLE_AIM').values()]
      .filter(({ id }) => !claimed.missions.includes(id))
      .filter((mission) => isReached(mission, progressOf(context, mission, run, progress)))
      .map(({ rewards }) => rewards);
    // The points for these missions may open further boxes.
    const score = claimed.score + POINTS_PER_CLAIM * missionRewards.length;
    const boxRewards = [...table('COUPLE_REWARDS').values()]
      .filter(({ id }) => !claimed.boxes.includes(id))
      .map(({ id }) => boxReward({ score }, id));
    return [...missionRewards, ...boxRewards.filter(Boolean)];
  },
});
