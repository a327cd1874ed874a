import { DAY } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { onActivityEnd } from './endings';
import { type Run, runIn, needRunning, runningOf } from './schedule';
import { onActivity } from './state';
import { sendUnclaimed } from './unclaimed';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Ranked } from '../core/Standings';
import { addHabit } from '../lords/lords';
import { payRankPrizes } from '../social/rankPrizes';
import { gameDay } from '../core/daily';
import { attributesOf, LEVEL } from '../player/attributes';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { profileOf } from '../player/profile';
import { rankBy } from '../core/Standings';
import { setting, table } from '../core/tables';

const ARROWS = 10;
const BULLSEYE = 10;
/** Milliseconds until the quickest arrow flies. */
const QUICKEST = 100;
/** The ranking of archers. */
const ARCHERS = 125;
const PLACES_SHOWN = 20;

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

const noArcher = (): Archer => ({
  start: 0,
  day: 0,
  freshTime: 0,
  score: 0,
  time: 0,
  getRwd: 0,
  conditions: conditions(),
});

const eventOf = (place: Pick<Context, 'server' | 'now'>): Run | undefined =>
  runIn(place, PanelManageIdx.ACTIVITY_ARROW);

/** The points belong to the event, the arrows to the day. */
function archer({ player, server, now }: Pick<Context, 'player' | 'server' | 'now'>): Archer {
  const own = player.slice<Archer>('archery', noArcher);
  const run = eventOf({ server, now });
  if (run && run.start !== own.start) {
    sendUnclaimed(new Context(server, player));
    Object.assign(own, { start: run.start, score: 0, time: 0, getRwd: 0, day: 0 });
  }
  const day = gameDay(now);
  if (own.day < day) Object.assign(own, { day, freshTime: ARROWS });
  return own;
}

on('ProtoActivity_ActivityGetArrowSceneReq', (_request, context) => {
  const { score, getRwd, freshTime, conditions: next } = archer(context);
  return { score, getRwd, freshTime, ...next };
});

/** Rings are believed as far as there are rings. */
on('ProtoActivity_ActivityArrowCourseReq', ({ activityId, result, useTime }, context) => {
  needRunning(context, activityId, PanelManageIdx.ACTIVITY_ARROW);
  const own = archer(context);
  need(own.freshTime > 0, Text.NO_ARROWS_LEFT);
  const ring = Math.min(Math.max(result, 0), BULLSEYE);
  own.freshTime--;
  own.score += ring;
  const time = Math.max(useTime, QUICKEST);
  own.time += time;
  own.conditions = conditions();
  return { score: own.score, useTime: time, result: ring, freshTime: own.freshTime, ...own.conditions };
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
  owed({ player }, run) {
    const own = player.look<Archer>('archery', noArcher);
    return own.start === run.start ? openBoxes(own).map(({ reward }) => reward) : [];
  },
});

/** Those of a later event stand before those of earlier ones. */
const EVENT = 10_000;
const orderOf = (start: number, score: number) => Math.floor(start) * EVENT + score;

rankBy(ARCHERS, (player) => {
  const own = player.slice<Partial<Archer>>('archery', () => ({}));
  return own.score
    ? {
        score: [orderOf(own.start!, own.score), -(own.time ?? 0)],
        shown: { name: profileOf(player).name, icon: profileOf(player).icon, lv: attributesOf(player)[LEVEL] },
      }
    : null;
});

const isOf = (start: number, score: readonly number[]) => score[0] > orderOf(start, 0);
const firstArchers = ({ standings }: GameServer, start: number) =>
  standings.top(ARCHERS, PLACES_SHOWN).filter(({ score }) => isOf(start, score));

on('ProtoActivity_ActivityGetArrowRankReq', (_request, context) => {
  const { server, player } = context;
  const { start } = archer(context);
  const recordOf = ({ uid, score, shown }: Ranked, rank: number) => {
    const { name, icon, lv } = shown as { name: string; icon: number; lv: number };
    return { rank, playerUid: uid, icon, lv, param: `${name}:${score[0] % EVENT}:${-score[1]}` };
  };
  const own = server.standings.of(ARCHERS, player.uid);
  return {
    rank: {
      type: ARCHERS,
      templateRank: firstArchers(server, start).map((one, at) => recordOf(one, at + 1)),
      own: own && isOf(start, own.score) ? recordOf(own, own.rank) : undefined,
    },
  };
});

onActivityEnd(PanelManageIdx.ACTIVITY_ARROW, (server, { start, plan }) =>
  payRankPrizes(server, {
    ranking: ARCHERS,
    awards: GameDataConfig.RANK_AWARD_TYPE_25,
    name: plan.name,
    counts: (score) => isOf(start, score),
  }),
);

/** A lord of the land hits between the third ring and the eighth. */
addHabit(DAY, (lord, { server, now, random }) => {
  if (!eventOf({ server, now })) return;
  const own = archer({ player: lord, server, now });
  if (!own.freshTime) return;
  own.score += Math.round(own.freshTime * (3 + 5 * random()));
  own.time += 100 * Math.round(own.freshTime * (10 + 20 * random()));
  own.freshTime = 0;
});
