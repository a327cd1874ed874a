import { DAY, midnight } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { nextFounders } from '../lords/founders';
import { isComputerPlayer } from '../core/uids';
import { payRankPrize } from '../social/rankPrizes';
import { changePlayer } from '../core/reach';
import { Contest, contestAt, FINAL_STAGE, WAR_MAPS_OPEN_AT, throneWar, warAt } from '../core/season';
import { addOwed } from '../core/records';
import { table } from '../core/tables';
import { WAR_MAPS } from './land';
import { isMoving } from './March';
import { OWN_REALM, REALMS } from './realms';
import { marchesOn, removeMarch } from './marches';
import { endEvening, groupLegions, throneOf } from './throne';
import {
  changeWar,
  contestOf,
  newWar,
  phases,
  type Round,
  type Score,
  type War,
  warOf,
  decidedThrone,
} from './warState';
import { translate } from '../core/translation';
import { uncoverStartAreas, liftFog } from './warFog';
import { countSecond } from './warMarches';
import { totalOf, awardsFor } from './warScores';
import { thingsAtStart, putUpNextChest } from './warThings';

// The king war: legions, or in a season servers, fight for points on maps of their own.
//
// The course of a war: `runWar` opens the maps in the evening, counts the points of each second, and ranks the sides
// when the fighting is over. Players can look at the maps a little longer; then they are closed. A war for the throne
// has two evenings: `chooseLegions` forms its groups a day before, and the prizes are paid after the second evening.
//
// `warMarches` says what marches do on the maps, `warThings` what they find there, `warScores` what they earn.

const KEPT_ROUNDS = 10;
/** Rank prizes and the name of the war in their mails, by contest and group. */
const PRIZES = {
  [Contest.LEGIONS]: [
    { awards: 23, name: translate('King War') },
    { awards: 26, name: translate('King War of the Second Group') },
  ],
  [Contest.SERVERS]: [{ awards: 116, name: translate('War of Servers') }],
  [Contest.FOUR_SERVERS]: [{ awards: 49, name: translate('War of Four Servers') }],
};

// When the next wars begin, and who takes part

/** Whether the war maps are open. */
export const isWarOn = (server: GameServer): boolean => {
  const war = warOf(server);
  return war.start > 0 && server.now >= war.start && server.now < phases(war).mapCloses;
};

const openingTime = (now: number): number => midnight(now) + WAR_MAPS_OPEN_AT;

/** When the next war opens its maps. */
export function nextStart(server: GameServer): number {
  let start = openingTime(server.now);
  while (start <= server.now || !warAt(server, start)) start += DAY;
  return start;
}

/** When the next war for the throne begins, with its first evening. */
export function nextThroneWar(server: GameServer): number {
  const start = throneWar(server) + WAR_MAPS_OPEN_AT;
  return start > server.now ? start : throneWar(server, start + FINAL_STAGE * DAY) + WAR_MAPS_OPEN_AT;
}

/**
 * The current king war, or else the next one: its kind of contest, and the sides of its first map. `sides` is empty for
 * a coming war of legions.
 */
export function contestants(server: GameServer): { contest: Contest; sides: War['sides'] } {
  const war = warOf(server);
  if (isWarOn(server)) return { contest: contestOf(server), sides: war.sides };
  const contest = warAt(server, nextStart(server))!.contest;
  return { contest, sides: contest === Contest.LEGIONS ? [] : sidesOf(server, contest)[0] };
}

/** The legions or servers that fight on each map, with their start areas. */
function sidesOf(server: GameServer, contest: Contest): War['sides'][] {
  const areas = [...table('HLMAPFACTIONKINGAREA').values()].filter(({ type }) => type === contest);
  const groups =
    contest === Contest.LEGIONS ? throneOf(server).groups.map((group) => group.map(({ uid }) => uid)) : [REALMS];
  return groups.map((group) => group.slice(0, areas.length).map((legion, i) => ({ area: areas[i].id, legion })));
}

/**
 * The side and map of a player's legion, in a season those of his server. Undefined for onlookers, who see the first
 * map.
 */
export function warSideOf(server: GameServer, legion: number) {
  const ownUid = contestOf(server) === Contest.LEGIONS ? legion : OWN_REALM;
  for (const map of WAR_MAPS) {
    const side = warOf(server, map).sides.find((one) => one.legion === ownUid);
    if (side) return { ...side, map };
  }
  return undefined;
}

// The course of a war

/** Runs the king war, every second: opens and closes its maps, counts points and decides who has won. */
export function runWar(server: GameServer): void {
  chooseLegions(server);
  const { now } = server;
  const war = warOf(server);
  const { fightBegins, fightEnds, mapCloses } = phases(war);
  // `closeWar` removes the sides.
  const isInProgress = () => war.sides.length > 0;
  const isDecided = war.rounds.at(-1)?.start === war.start;
  if (isInProgress() && now >= fightEnds && !isDecided) decideWar(server);

  const areMapsOpen = war.start > 0 && now < mapCloses;
  if (areMapsOpen) {
    const hasFightBegun = now >= fightBegins;
    for (const map of WAR_MAPS) runMap(server, map, hasFightBegun);
    return;
  }
  if (isInProgress()) closeWar(server);

  // Opens the war of this evening, also late if the server was stopped at its beginning.
  const openingToday = openingTime(now);
  const lastOpening = now < openingToday ? openingToday - DAY : openingToday;
  const isNew = lastOpening > warOf(server).start;
  if (isNew && now < phases({ start: lastOpening }).fightEnds) openWar(server, lastOpening);
}

/**
 * Chooses the legions a day before the war for the throne. If the server was stopped during one of its evenings, that
 * evening is decided now.
 */
function chooseLegions(server: GameServer): void {
  const throne = throneOf(server);
  const start = isThroneUndecided(server) ? throne.start : throneWar(server);
  // In a new world the strongest legions are known only after the computer players have founded their legions.
  if (server.now < start - DAY || nextFounders(server).length) return;
  if (throne.start !== start || !throne.groups.length) groupLegions(server);
  decideMissedEvening(server, start);
}

/** Whether the last war for the throne is over but has no result, because the server was stopped meanwhile. */
function isThroneUndecided(server: GameServer): boolean {
  const { start, groups, ranks } = throneOf(server);
  const hasNoResult = groups.length > 0 && !ranks.length;
  const evenings = FINAL_STAGE;
  const isOver = server.now >= start + evenings * DAY;
  if (!hasNoResult || !isOver) return false;
  // In a season, servers fought on those evenings instead of legions: there is nothing to decide.
  return contestAt(server.season, start + WAR_MAPS_OPEN_AT) === Contest.LEGIONS;
}

/**
 * An evening that passed while the server was stopped is won by the strongest legions, which are first in their groups.
 */
function decideMissedEvening(server: GameServer, start: number): void {
  const { stage, groups, ranks } = throneOf(server);
  const opened = start + (stage - 1) * DAY + WAR_MAPS_OPEN_AT;
  const isFought = warOf(server).start === opened;
  const isOver = server.now >= phases({ start: opened }).fightEnds;
  if (isFought || !isOver || !groups.length || ranks.length) return;
  const places = groups.map((group) => group.map(({ uid }) => uid));
  saveRound(server, { contest: Contest.LEGIONS, stage, start: opened, scores: [] }, places);
}

/** Opens the maps for the war that begins at `start`. Without a war or without fighters they stay closed. */
export function openWar(server: GameServer, start: number): void {
  const plan = warAt(server, start);
  const sidesOfMaps = plan ? sidesOf(server, plan.contest) : [];
  if (!sidesOfMaps.length) return;
  WAR_MAPS.forEach((map, i) => {
    const war = changeWar(server, map);
    const { rounds: resultsOfEarlierWars } = war;
    const sides = sidesOfMaps[i] ?? [];
    const isMapUsed = sides.length > 0;
    const things = isMapUsed ? thingsAtStart(start, map) : {};
    Object.assign(war, { ...newWar(), ...plan, rounds: resultsOfEarlierWars, start, sides, things });
    uncoverStartAreas(war);
  });
}

/** Runs an open map of the king war for a second: its chests, its fog and the points of its teams. */
function runMap(server: GameServer, map: number, hasFightBegun: boolean): void {
  const isUsed = warOf(server, map).sides.length > 0;
  if (isUsed) putUpNextChest(server, map);
  for (const march of Object.values(marchesOn(server, map))) {
    if (isMoving(march)) liftFog(server, march);
    if (hasFightBegun) countSecond(server, march);
  }
}

/** The fighting is over: ranks the sides of each map by the points of their players. */
function decideWar(server: GameServer): void {
  const { contest = Contest.LEGIONS, stage, start } = warOf(server);
  const wars = WAR_MAPS.map((map) => warOf(server, map)).filter(({ sides }) => sides.length);
  // Copies the scores for the result of the war: the current scores still change when players claim rewards.
  const scores: Score[] = JSON.parse(JSON.stringify(wars.flatMap((war) => Object.values(war.scores))));
  const pointsOf = (sideId: number) =>
    scores.filter(({ legion }) => legion === sideId).reduce((sum, score) => sum + totalOf(score), 0);
  const rankedSideIds = wars.map(({ sides }) => {
    const sideIds = sides.map(({ legion }) => legion);
    return sideIds.sort((a, b) => pointsOf(b) - pointsOf(a));
  });
  saveRound(server, { contest, stage, start, scores }, rankedSideIds);
}

/**
 * Saves the result of an evening of the king war, and pays the prizes after the last evening. `places` holds the sides
 * on each map, the best first.
 */
function saveRound(server: GameServer, evening: Omit<Round, 'ranks'>, places: number[][]): void {
  const { contest = Contest.LEGIONS, stage: eveningNumber, start = 0, scores } = evening;
  const war = changeWar(server);
  const previousRound = war.rounds.at(-1);
  war.rounds = addRound(war.rounds, { ...evening, ranks: places.flat(), groups: places });

  // Wars that began in an older version had only this evening, without a number.
  const isOldWar = !eveningNumber;
  if (contest === Contest.LEGIONS && !isOldWar) endEvening(server, places);
  const isLastEvening = isOldWar || eveningNumber === FINAL_STAGE;
  if (!isLastEvening) return;

  // The scores of the first evening of the same war for the throne count for the prizes, too.
  const hasFirstEvening =
    contest === Contest.LEGIONS && previousRound?.stage === 1 && start - (previousRound.start ?? 0) === DAY;
  payPrizes(server, contest, hasFirstEvening ? [...previousRound.scores, ...scores] : scores, places);
}

/**
 * Adds the result of a war to the list of those that players can read. Wars that decide the throne have a limit of
 * their own. Otherwise the many wars between servers in a season would push them out of the list.
 */
function addRound(rounds: readonly Round[], round: Round): Round[] {
  const alike = rounds.filter((other) => decidedThrone(other) === decidedThrone(round));
  const forgotten = alike.length < KEPT_ROUNDS ? null : alike[0];
  return [...rounds.filter((other) => other !== forgotten), round];
}

/**
 * Mails all players who have scored the prize for the place of their side. `places` holds the sides on each map, the
 * best first. Each map has prizes of its own.
 */
function payPrizes(server: GameServer, contest: Contest, scores: Score[], places: number[][]): void {
  const scoresWithPoints = scores.filter((score) => totalOf(score) > 0);
  // If a player has fought on two evenings, his side of the second one counts: the later entry replaces the earlier
  // one.
  const sideOfPlayers = new Map(scoresWithPoints.map(({ uid, legion: side }) => [uid, side]));
  for (const [uid, side] of sideOfPlayers)
    places.forEach((rankedSides, map) => {
      const { awards, name } = PRIZES[contest][map];
      const place = rankedSides.indexOf(side) + 1;
      if (place) payRankPrize(server, uid, awards, name, place);
    });
}

/** Closes the maps of the king war. Players receive unclaimed rewards by mail. */
function closeWar(server: GameServer): void {
  for (const map of WAR_MAPS) {
    for (const playerScore of Object.values(warOf(server, map).scores)) {
      const player = isComputerPlayer(playerScore.uid) ? null : server.playerByUid(playerScore.uid);
      const unclaimed = awardsFor(server, playerScore).map(({ rewards }) => rewards);
      if (player)
        changePlayer(server, player, (context) =>
          addOwed(context, { [translate('Points of the King War')]: unclaimed }),
        );
    }
    for (const march of Object.values(marchesOn(server, map))) removeMarch(server, march);
    Object.assign(changeWar(server, map), { sides: [], scores: {}, victories: {}, teams: {}, things: {}, fog: {} });
  }
}
