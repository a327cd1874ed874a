import { type Candidate, compareCandidates, MOST_AUTOMATIC, Obstacle } from '../../src/home/rules';
import { buildingLevel, idleQueue, landsOf } from './city';
import { onBuilt, settleHome } from './settleHome';
import type { Context } from '../core/Context';
import { on, onRequest } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { numberSetting, row } from '../core/tables';
import { obstacleOf, timeToBuild } from './buildingConditions';

// Automatic building, for which the player uses items. While he is online, his client chooses the next building. While
// he is offline, the server does so: each time that a building is completed, `onBuilt` begins the next one. The log
// shows what was begun, and what prevented it.

/** Seconds after which the server chooses the next building. Until then an online player's client does it. */
const SECONDS_FOR_CLIENT = 10;
const LONGEST_LOG = 30;
/** Value of `subfun` for buildings whose level cannot rise, such as the tavern. */
const WITHOUT_LEVELS = '0';

interface Automatic {
  /** Server time until which automatic building works. */
  end: number;
  /** Entries "land:building:obstacle:level before:level after", the oldest first. */
  log: string[];
  /** Whether the client must still be informed that automatic building has ended. */
  news: boolean;
}

const automaticOf = (player: Player): Automatic =>
  player.slice('automaticBuilding', () => ({ end: 0, log: [] as string[], news: false }));

const isAutomatic = ({ player, now }: Context): boolean => automaticOf(player).end > now;

/** State of automatic building for the client. The news that it has ended is sent only once. */
export function automaticState({ player, now }: Context) {
  const automatic = automaticOf(player);
  const isRunning = automatic.end > now;
  const state = {
    automaticBuildTime: isRunning ? automatic.end : 0,
    buildLogStr: automatic.log.join(','),
    buildLogUpdateTime: automatic.news ? automatic.end : 0,
  };
  // The client now knows that automatic building has ended.
  if (!isRunning) automatic.news = false;
  return state;
}

function sendAutomaticState(context: Context): void {
  const { automaticBuildTime, buildLogStr } = automaticState(context);
  context.push('ProtoManor_ManorAutoMaticSucceedReq', { automaticBuildTime, buildLogStr });
}

/** Starts automatic building for a number of seconds, or extends it. Only a new start clears the log. */
export function startAutomaticBuilding(context: Context, seconds: number): void {
  // Complete earlier work first, so that it is not counted as automatic building.
  settleHome(context);
  const automatic = automaticOf(context.player);
  const hasEnded = automatic.end <= context.now;
  if (hasEnded) automatic.log = [];
  automatic.end = Math.floor(Math.max(automatic.end, context.now) + seconds);
  // Informs the client of the result when the time is over.
  automatic.news = true;
  sendAutomaticState(context);
}

/** Refuses items for automatic building if they last longer than allowed, or if too much time is left already. */
export function needAutomaticTime({ player, now }: Context, seconds: number): void {
  const most = numberSetting(MOST_AUTOMATIC);
  need(seconds <= most && automaticOf(player).end - now <= most);
}

/** Adds to the log what automatic building has begun, or what prevents it. `Automatic.log` has the format. */
export function logAutomatic(context: Context, land: number | string, obstacle = Obstacle.NONE): void {
  const { log } = automaticOf(context.player);
  const { build, level } = landsOf(context.player)[land];
  const entry = [land, build, obstacle, level, level + 1].join(':');
  // The same obstacle can be found several times before the player removes it.
  if (log.at(-1) === entry) return;
  log.push(entry);
  const surplus = log.length - LONGEST_LOG;
  log.splice(0, surplus);
  sendAutomaticState(context);
}

/**
 * The buildings on which no work is going on, in the order in which automatic building raises them. `obstacle` is what
 * prevents the next level, such as missing resources.
 */
function candidates(player: Player): Candidate[] {
  const hasLevels = (build: number) => String(row('BUILD', build)?.subfun) !== WITHOUT_LEVELS;
  return Object.entries(landsOf(player))
    .filter(([, { end, build }]) => !end && hasLevels(build))
    .map(([land, { build, level }]) => ({
      obstacle: obstacleOf(player, build, level + 1),
      level,
      build,
      land: Number(land),
    }))
    .sort(compareCandidates);
}

/** Whether automatic building would choose this land next. Any other choice is the player's own. */
export const isAutomaticChoice = (context: Context, land: number): boolean =>
  isAutomatic(context) && candidates(context.player)[0]?.land === land;

/**
 * Notes in the log what prevents a building that the client begins automatically. `manor` then refuses the request, but
 * what is written before a request is kept.
 */
onRequest('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', (context, { manorId, buildId, buildLv }) => {
  settleHome(context);
  const obstacle = isAutomaticChoice(context, manorId) ? obstacleOf(context.player, buildId, buildLv) : Obstacle.NONE;
  if (obstacle) logAutomatic(context, manorId, obstacle);
});

on('ProtoManor_ManorAutoMaticSucceedReq', (_request, context) => {
  settleHome(context);
  return automaticState(context);
});

/** Continues automatic building while the player is offline: begins the next buildings when another was completed. */
onBuilt((context, at) => {
  const { player, now } = context;
  if (at >= automaticOf(player).end || now - at < SECONDS_FOR_CLIENT) return;
  const lands = landsOf(player);
  const then = { player, now: at };
  for (let queue = idleQueue(then, lands); queue; queue = idleQueue(then, lands)) {
    const [best] = candidates(player);
    if (!best || best.obstacle === Obstacle.TOP_LEVEL) return;
    logAutomatic(context, best.land, best.obstacle);
    if (best.obstacle) return;
    const step = buildingLevel(best.build, best.level + 1)!;
    const end = Math.floor(at + timeToBuild(then, best.build, best.level + 1));
    pay(context, step.cost);
    Object.assign(lands[best.land], { end, queue });
  }
});
