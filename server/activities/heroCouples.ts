import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { type Run, runningOf, runningActivities } from './schedule';
import { type Deeds, deedsOf, onActivity } from './state';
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

const POINTS_PER_CLAIM = 10;
const REGISTER = 1;
const WHOLE_SET = 2;
const MISSION = 1;

interface Couples {
  start: number;
  /** Ids of the heroes that the player has registered, by row of `COUPLE_HERO`. */
  registered: Record<number, number[]>;
  complete: number[];
  missions: number[];
  boxes: number[];
  score: number;
}

const noCouples = (): Couples => ({ start: 0, registered: {}, complete: [], missions: [], boxes: [], score: 0 });

function couplesOf(context: Context): Couples {
  const state = context.player.slice('heroCouples', noCouples);
  const run = couplesRunOf(context);
  if (run && run.start !== state.start && context.now >= run.start) {
    sendUnclaimed(context);
    Object.assign(state, noCouples(), { start: run.start });
  }
  return state;
}

const couplesRecord = ({ registered, complete, score }: Couples) => ({
  lol: Object.fromEntries(Object.entries(registered).map(([id, ids]) => [id, ids.join(',')])),
  score,
  extraReward: complete,
});

const couplesRunOf = (context: Context) =>
  runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_HERO_COUPLE)[0];

function progress(context: Context, { missiontype }: Row<'COUPLE_AIM'>, run: Run, deeds: Deeds): number {
  return missiontype in Deed
    ? countSince(context, run, deeds, missiontype)
    : reachedCount(context.player, missiontype, 0);
}

function progressNow(context: Context, aim: Row<'COUPLE_AIM'>): number {
  const run = couplesRunOf(context);
  return run ? progress(context, aim, run, deedsOf(context.player, run)) : 0;
}

on('ProtoActivity_ActivityGetLOLMsgReq', (_request, context) => {
  const couples = couplesOf(context);
  const mission = [...table('COUPLE_AIM').values()].map((aim) => ({
    id: aim.id,
    state: couples.missions.includes(aim.id) ? 1 : 0,
    reachNum: progressNow(context, aim),
  }));
  return { ...couplesRecord(couples), mission, boxid: couples.boxes };
});

on('ProtoActivity_ActivityGetLOLRewardReq', ({ type, id, heroId }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const couples = couplesOf(context);
  const couple = row('COUPLE_HERO', id);
  need(couple);
  const members = splitList(couple.hero).map(Number);
  const ownsHero = (hero: number) => Object.values(heroesOf(context.player)).some(({ id: own }) => own === hero);
  let rewardStr: string;
  if (type === REGISTER) {
    const ids = couples.registered[id] ?? [];
    need(members.includes(heroId) && ownsHero(heroId) && !ids.includes(heroId));
    couples.registered[id] = [...ids, heroId];
    rewardStr = couple.number.split(';')[members.indexOf(heroId)] ?? '';
  } else {
    need(type === WHOLE_SET && members.every(ownsHero) && !couples.complete.includes(id), Text.NOT_REACHED);
    couples.complete.push(id);
    rewardStr = couple.rewards;
  }
  couples.score += POINTS_PER_CLAIM;
  give(context, rewardStr);
  return { rewardStr, ...couplesRecord(couples) };
});

on('ProtoActivity_ActivityGetLOLMissionRewardReq', ({ type, id }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const couples = couplesOf(context);
  const [taken, reward] =
    type === MISSION ? [couples.missions, missionReward(context, id)] : [couples.boxes, boxReward(couples, id)];
  need(reward && !taken.includes(id), Text.NOT_REACHED);
  taken.push(id);
  if (type === MISSION) couples.score += POINTS_PER_CLAIM;
  give(context, reward);
  return { rewardStr: reward, id, type, score: couples.score };
});

const isReached = ({ type }: Row<'COUPLE_AIM'>, count: number) => count >= Number(type.split(',')[0]);

function missionReward(context: Context, id: number): string {
  const aim = row('COUPLE_AIM', id);
  return aim && isReached(aim, progressNow(context, aim)) ? aim.rewards : '';
}

function boxReward({ score }: Pick<Couples, 'score'>, id: number): string {
  const box = row('COUPLE_REWARDS', id);
  return box && score >= box.cost ? box.rewards : '';
}

onActivity(PanelManageIdx.ACTIVITY_HERO_COUPLE, {
  /**
   * The activity has a page of its own, so no rows are sent. This call only starts the counters: deeds must count from
   * the first day on, even if the player opens the page later.
   */
  show(context, run, deeds) {
    for (const aim of table('COUPLE_AIM').values()) progress(context, aim, run, deeds);
    return {};
  },
  owed(context, run, deeds) {
    const saved = context.player.look('heroCouples', noCouples);
    // If the player has not opened the page in this run, all his missions are unclaimed.
    const couples = saved.start === run.start ? saved : noCouples();
    const missions = [...table('COUPLE_AIM').values()]
      .filter((aim) => !couples.missions.includes(aim.id) && isReached(aim, progress(context, aim, run, deeds)))
      .map(({ rewards }) => rewards);
    const score = couples.score + POINTS_PER_CLAIM * missions.length;
    const boxes = [...table('COUPLE_REWARDS').values()].filter(({ id }) => !couples.boxes.includes(id));
    return [...missions, ...boxes.flatMap(({ id }) => boxReward({ ...couples, score }, id) || [])];
  },
});
