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

const POINTS = 10;
const REGISTER = 1;
const WHOLE_SET = 2;
const MISSION = 1;

interface Couples {
  start: number;
  /** Heroes by set. */
  registered: Record<number, number[]>;
  complete: number[];
  missions: number[];
  boxes: number[];
  score: number;
}

const none = (): Couples => ({ start: 0, registered: {}, complete: [], missions: [], boxes: [], score: 0 });

function couples(context: Context): Couples {
  const own = context.player.slice('heroCouples', none);
  const run = theRun(context);
  if (run && run.start !== own.start && context.now >= run.start) {
    sendUnclaimed(context);
    Object.assign(own, none(), { start: run.start });
  }
  return own;
}

const sets = ({ registered, complete, score }: Couples) => ({
  lol: Object.fromEntries(Object.entries(registered).map(([id, ids]) => [id, ids.join(',')])),
  score,
  extraReward: complete,
});

const theRun = (context: Context) =>
  runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_HERO_COUPLE)[0];

function progress(context: Context, { missiontype }: Row<'COUPLE_AIM'>, run: Run, deeds: Deeds): number {
  return missiontype in Deed
    ? countSince(context, run, deeds, missiontype)
    : reachedCount(context.player, missiontype, 0);
}

function progressNow(context: Context, aim: Row<'COUPLE_AIM'>): number {
  const run = theRun(context);
  return run ? progress(context, aim, run, deedsOf(context.player, run)) : 0;
}

on('ProtoActivity_ActivityGetLOLMsgReq', (_request, context) => {
  const own = couples(context);
  const mission = [...table('COUPLE_AIM').values()].map((aim) => ({
    id: aim.id,
    state: own.missions.includes(aim.id) ? 1 : 0,
    reachNum: progressNow(context, aim),
  }));
  return { ...sets(own), mission, boxid: own.boxes };
});

on('ProtoActivity_ActivityGetLOLRewardReq', ({ type, id, heroId }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const own = couples(context);
  const couple = row('COUPLE_HERO', id);
  need(couple);
  const members = splitList(couple.hero).map(Number);
  const has = (hero: number) => Object.values(heroesOf(context.player)).some(({ id: own }) => own === hero);
  let rewardStr: string;
  if (type === REGISTER) {
    const ids = own.registered[id] ?? [];
    need(members.includes(heroId) && has(heroId) && !ids.includes(heroId));
    own.registered[id] = [...ids, heroId];
    rewardStr = couple.number.split(';')[members.indexOf(heroId)] ?? '';
  } else {
    need(type === WHOLE_SET && members.every(has) && !own.complete.includes(id), Text.NOT_REACHED);
    own.complete.push(id);
    rewardStr = couple.rewards;
  }
  own.score += POINTS;
  give(context, rewardStr);
  return { rewardStr, ...sets(own) };
});

on('ProtoActivity_ActivityGetLOLMissionRewardReq', ({ type, id }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_HERO_COUPLE);
  const own = couples(context);
  const [taken, reward] =
    type === MISSION ? [own.missions, missionReward(context, id)] : [own.boxes, boxReward(own, id)];
  need(reward && !taken.includes(id), Text.NOT_REACHED);
  taken.push(id);
  if (type === MISSION) own.score += POINTS;
  give(context, reward);
  return { rewardStr: reward, id, type, score: own.score };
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
  /** Has a page of its own. Deeds count from the first day on, not from that on which somebody opens it. */
  show(context, run, deeds) {
    for (const aim of table('COUPLE_AIM').values()) progress(context, aim, run, deeds);
    return {};
  },
  owed(context, run, deeds) {
    const last = context.player.look('heroCouples', none);
    // Whoever has never opened the page has his missions still to claim.
    const own = last.start === run.start ? last : none();
    const missions = [...table('COUPLE_AIM').values()]
      .filter((aim) => !own.missions.includes(aim.id) && isReached(aim, progress(context, aim, run, deeds)))
      .map(({ rewards }) => rewards);
    const score = own.score + POINTS * missions.length;
    const boxes = [...table('COUPLE_REWARDS').values()].filter(({ id }) => !own.boxes.includes(id));
    return [...missions, ...boxes.flatMap(({ id }) => boxReward({ ...own, score }, id) || [])];
  },
});
