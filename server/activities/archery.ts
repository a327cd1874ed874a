import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { runningOf, running, runs } from './schedule';
import { onActivity } from './state';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { attributes, LEVEL } from '../player/attributes';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { profile } from '../player/profile';
import { rankBy } from '../core/Standings';
import { setting, table } from '../core/tables';

const ARROWS = 10;
const BULLSEYE = 10;
/** The ranking of archers. */
const ARCHERS = 125;
const PLACES = 20;

interface Archer {
  start: number;
  day: number;
  freshTime: number;
  score: number;
  /** Milliseconds that he aimed in all; of equals the faster stands first. */
  time: number;
  getRwd: number;
  conditions: { windType: number; disType: number; moveType: number };
}

const one = (list: string) => Math.floor(Math.random() * list.split('|').length);
const conditions = () => ({
  windType: one(setting(Setting.WINDS)),
  disType: one(setting(Setting.ARCHERY_DISTANCES)),
  moveType: one(setting(Setting.ARCHERY_MOVEMENTS)),
});

/** The points belong to the event, the arrows to the day. */
function archer(context: Context): Archer {
  const own = context.player.slice<Archer>('archery', () => ({
    start: 0,
    day: 0,
    freshTime: 0,
    score: 0,
    time: 0,
    getRwd: 0,
    conditions: conditions(),
  }));
  const run = runs(context).find(({ define }) => define.panelid === PanelManageIdx.ACTIVITY_ARROW);
  if (run && run.start !== own.start && context.now >= run.start) {
    own.start = run.start;
    own.score = 0;
    own.time = 0;
    own.getRwd = 0;
    own.day = 0;
  }
  const day = gameDay(context.now);
  if (own.day !== day) {
    own.day = day;
    own.freshTime = ARROWS;
  }
  return own;
}

on('ProtoActivity_ActivityGetArrowSceneReq', (_request, context) => {
  const { score, getRwd, freshTime, conditions: next } = archer(context);
  return { score, getRwd, freshTime, ...next };
});

/** Rings are believed as far as there are rings. */
on('ProtoActivity_ActivityArrowCourseReq', ({ activityId, result, useTime }, context) => {
  running(context, activityId, PanelManageIdx.ACTIVITY_ARROW);
  const own = archer(context);
  need(own.freshTime > 0, Text.NO_ARROWS_LEFT);
  const ring = Math.min(Math.max(result, 0), BULLSEYE);
  own.freshTime--;
  own.score += ring;
  own.time += Math.max(useTime, 0);
  own.conditions = conditions();
  return { score: own.score, useTime, result: ring, freshTime: own.freshTime, ...own.conditions };
});

const digitOf = (box: number) => 10 ** (box - 1);
const openBoxes = ({ score, getRwd }: Archer) =>
  [...table('ARROWAWARD').values()].filter(
    ({ id, target }) => score >= target && !(Math.floor(getRwd / digitOf(id)) % 10),
  );

on('ProtoActivity_ActivityGetArrowAwdReq', ({ awardId }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_ARROW);
  const own = archer(context);
  const box = openBoxes(own).find(({ id }) => id === awardId);
  need(box, Text.NOT_REACHED);
  own.getRwd += digitOf(awardId);
  give(context, box.reward);
  return { getRwd: own.getRwd, rewardStr: box.reward };
});

onActivity(PanelManageIdx.ACTIVITY_ARROW, {
  show: () => ({}),
  owed(context, run) {
    const own = archer(context);
    return own.start === run.start ? openBoxes(own).map(({ reward }) => reward) : [];
  },
});

rankBy(ARCHERS, (player) => {
  const own = player.slice<Partial<Archer>>('archery', () => ({}));
  return own.score
    ? {
        score: [own.score, -(own.time ?? 0)],
        shown: { name: profile(player).name, icon: profile(player).icon, lv: attributes(player)[LEVEL] },
      }
    : null;
});

on('ProtoActivity_ActivityGetArrowRankReq', (_request, { server, player }) => {
  const { standings } = server;
  const recordOf = ({ uid, score, shown }: ReturnType<typeof standings.top>[0], rank: number) => {
    const { name, icon, lv } = shown as { name: string; icon: number; lv: number };
    return { rank, playerUid: uid, icon, lv, param: `${name}:${score[0]}:${-score[1]}` };
  };
  const own = standings.of(ARCHERS, player.uid);
  return {
    rank: {
      type: ARCHERS,
      templateRank: standings.top(ARCHERS, PLACES).map((archer, at) => recordOf(archer, at + 1)),
      own: own ? recordOf(own, own.rank) : undefined,
    },
  };
});
