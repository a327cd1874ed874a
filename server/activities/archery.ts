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
import { type Ranked, rankBy } from '../core/Standings';
import { addHabit } from '../lords/lords';
import { payRankPrizes } from '../social/rankPrizes';
import { gameDay } from '../core/daily';
import { attributesOf, LEVEL } from '../player/attributes';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { profileOf } from '../player/profile';
import { setting, table } from '../core/tables';

// Archery, an event: each day the player has some arrows, which he shoots one by one. Wind, distance and movement of
// the target change with each shot. The client shows the shot and reports which ring was hit. The score brings reward
// boxes and a place in the ranking.

interface Archer {
  /** Start of the event to which the score belongs, in server seconds. */
  start: number;
  /** Game day to which `freshTime`, the number of arrows left, belongs. */
  day: number;
  freshTime: number;
  score: number;
  /** Total time for aiming in milliseconds. Of two players with the same score the faster one leads. */
  time: number;
  /** Claimed reward boxes: a number whose first digit from the right is 1 if box 1 has been claimed, and so on. */
  getRwd: number;
  /** Wind, distance and movement of the target for the next shot: indexes in the lists of the settings. */
  conditions: { windType: number; disType: number; moveType: number };
}

/** The player's score, arrows and reward boxes. A new event resets all of them, a new day only his arrows. */
function archerOf({ player, server, now }: Pick<Context, 'player' | 'server' | 'now'>): Archer {
  const archer = player.slice<Archer>('archery', noArcher);
  const run = archeryRunOf({ server, now });
  const isNewEvent = !!run && run.start !== archer.start;
  if (isNewEvent) {
    // Boxes that the player has not claimed depend on his old score: mail them first.
    sendUnclaimed(new Context(server, player));
    Object.assign(archer, noArcher(), { start: run.start });
  }
  const today = gameDay(now);
  const isNewDay = archer.day < today;
  if (isNewEvent || isNewDay) Object.assign(archer, { day: today, freshTime: ARROWS_A_DAY });
  return archer;
}

const noArcher = (): Archer => ({
  start: 0,
  day: 0,
  freshTime: 0,
  score: 0,
  time: 0,
  getRwd: 0,
  conditions: randomConditions(),
});

const archeryRunOf = (place: Pick<Context, 'server' | 'now'>): Run | undefined =>
  runIn(place, PanelManageIdx.ACTIVITY_ARROW);

// Shooting

on('ProtoActivity_ActivityGetArrowSceneReq', (_request, context) => {
  const { score, getRwd, freshTime, conditions: next } = archerOf(context);
  return { score, getRwd, freshTime, ...next };
});

const ARROWS_A_DAY = 10;
const BULLSEYE = 10;
/** Shortest time in milliseconds in which a player can aim and shoot an arrow. */
const SHORTEST_AIM_MS = 100;

/** Clients report which ring was hit. Rings that don't exist are replaced by the nearest one. */
on('ProtoActivity_ActivityArrowCourseReq', ({ activityId, result, useTime }, context) => {
  needRunning(context, activityId, PanelManageIdx.ACTIVITY_ARROW);
  const archer = archerOf(context);
  need(archer.freshTime > 0, Text.NO_ARROWS_LEFT);
  const ring = Math.min(Math.max(result, 0), BULLSEYE);
  archer.freshTime--;
  archer.score += ring;
  const time = Math.max(useTime, SHORTEST_AIM_MS);
  archer.time += time;
  archer.conditions = randomConditions();
  return { score: archer.score, useTime: time, result: ring, freshTime: archer.freshTime, ...archer.conditions };
});

const randomConditions = () => ({
  windType: randomIndex(setting(Setting.WINDS)),
  disType: randomIndex(setting(Setting.ARCHERY_DISTANCES)),
  moveType: randomIndex(setting(Setting.ARCHERY_MOVEMENTS)),
});

const randomIndex = (list: string) => Math.floor(Math.random() * list.split('|').length);

// Reward boxes

on('ProtoActivity_ActivityGetArrowAwdReq', ({ awardId }, context) => {
  runningOf(context, PanelManageIdx.ACTIVITY_ARROW);
  const archer = archerOf(context);
  const box = openBoxes(archer).find(({ id }) => id === awardId);
  need(box, Text.NOT_REACHED);
  archer.getRwd += digitOf(awardId);
  give(context, box.reward);
  return { getRwd: archer.getRwd, rewardStr: box.reward };
});

/** Reward boxes that the player can claim. */
const openBoxes = ({ score, getRwd }: Archer) =>
  [...table('ARROWAWARD').values()].filter(
    ({ id, target }) => score >= target && !(Math.floor(getRwd / digitOf(id)) % 10),
  );

/** What a claimed box adds to `getRwd`. */
const digitOf = (box: number) => 10 ** (box - 1);

onActivity(PanelManageIdx.ACTIVITY_ARROW, {
  show: () => ({}),
  owed({ player }, run) {
    const archer = player.look<Archer>('archery', noArcher);
    return archer.start === run.start ? openBoxes(archer).map(({ reward }) => reward) : [];
  },
});

// Ranking

const ARCHERY_RANKING = 125;

rankBy(ARCHERY_RANKING, (player) => {
  const archer = player.look<Archer>('archery', noArcher);
  return archer.score
    ? {
        score: [orderOf(archer.start, archer.score), -archer.time],
        shown: { name: profileOf(player).name, icon: profileOf(player).icon, lv: attributesOf(player)[LEVEL] },
      }
    : null;
});

/**
 * Factor for the event's start time in the ranking's score: every score of a later event ranks above those of earlier
 * events.
 */
const EVENT_FACTOR = 10_000;

const orderOf = (start: number, score: number) => Math.floor(start) * EVENT_FACTOR + score;

const isOfEvent = (start: number, score: readonly number[]) => score[0] > orderOf(start, 0);

const PLACES_SHOWN = 20;

on('ProtoActivity_ActivityGetArrowRankReq', (_request, context) => {
  const { server, player } = context;
  const { start } = archerOf(context);
  const placeOf = ({ uid, score, shown }: Ranked, rank: number) => {
    const { name, icon, lv } = shown as { name: string; icon: number; lv: number };
    return { rank, playerUid: uid, icon, lv, param: `${name}:${score[0] % EVENT_FACTOR}:${-score[1]}` };
  };
  const ownEntry = server.standings.of(ARCHERY_RANKING, player.uid);
  return {
    rank: {
      type: ARCHERY_RANKING,
      templateRank: server.standings
        .top(ARCHERY_RANKING, PLACES_SHOWN)
        .filter(({ score }) => isOfEvent(start, score))
        .map((archer, i) => placeOf(archer, i + 1)),
      own: ownEntry && isOfEvent(start, ownEntry.score) ? placeOf(ownEntry, ownEntry.rank) : undefined,
    },
  };
});

onActivityEnd(PanelManageIdx.ACTIVITY_ARROW, (server, { start, plan }) =>
  payRankPrizes(server, {
    ranking: ARCHERY_RANKING,
    awards: GameDataConfig.RANK_AWARD_TYPE_25,
    name: plan.name,
    counts: (score) => isOfEvent(start, score),
  }),
);

// Computer players

/** Computer players shoot all their arrows at once. On average, each hits a ring between the third and the eighth. */
addHabit(DAY, (computerPlayer, { server, now, random }) => {
  if (!archeryRunOf({ server, now })) return;
  const archer = archerOf({ player: computerPlayer, server, now });
  if (!archer.freshTime) return;
  archer.score += Math.round(archer.freshTime * (3 + 5 * random()));
  archer.time += 100 * Math.round(archer.freshTime * (10 + 20 * random()));
  archer.freshTime = 0;
});
