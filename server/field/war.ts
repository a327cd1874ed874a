import { DAY } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { changePlayer } from '../core/reach';
import { Contest, WAR_MAPS_OPEN_AT, warAt } from '../core/warCalendar';
import { addOwed } from '../core/records';
import { WAR_MAPS } from './land';
import { isMoving } from './March';
import { marchesOn } from './marches';
import { removeMarch } from './marchUpdates';
import { OWN_REALM } from './realms';
import { dueThroneWar, groupLegions, throneOf } from './throne';
import { changeWar, contestOf, newWar, phases, type Score, warOf } from './warState';
import { translate } from '../core/translation';
import { uncoverStartAreas, liftFog } from './warFog';
import { countSecond } from './warMarches';
import { saveRound } from './warResults';
import { totalOf, awardsFor } from './warScores';
import { openingTime, sidesOf } from './warSchedule';
import { thingsAtStart, putUpNextChest } from './warThings';

// The king war: on some evenings, sides fight for points on maps that are open only for the war. A side is a legion or,
// in a season, a server; its field `legion` has the id of either.
//
// The course of an evening: `openWar` opens the maps at 20:00. When the fighting begins, `countSecond` gives the teams
// points each second. When it ends, `decideWar` ranks the sides of each map. Players can look at the maps a little
// longer, until `closeWar` clears them.
//
// A war for the throne has two evenings. A day before the first one, the strongest legions are divided into two groups.
// Each group fights on its own map.
//
// `warSchedule` says when wars begin and who fights, `warMarches` what teams do on the maps, `warThings` what they find
// there, `warScores` what they earn, and `warResults` keeps the results and pays the prizes.

/**
 * Runs the king war, every second. The last war is decided and closed before a new one opens: after a stop of the
 * server both can be due at once, and `openWar` replaces the points, for which `closeWar` still mails rewards.
 */
export function runWar(server: GameServer): void {
  const { now } = server;
  prepareThroneWar(server);

  // The wars on all maps have the same times, so that of the first map is enough here.
  const war = warOf(server);
  const { fightBegins, fightEnds, mapCloses } = phases(war);
  // `closeWar` removes the sides.
  const isInProgress = war.sides.length > 0;
  const lastResult = war.rounds.at(-1);
  const isDecided = lastResult?.start === war.start;
  if (isInProgress && now >= fightEnds && !isDecided) decideWar(server);

  const areMapsOpen = war.start > 0 && now < mapCloses;
  if (areMapsOpen) {
    const hasFightBegun = now >= fightBegins;
    for (const map of WAR_MAPS) runMap(server, map, hasFightBegun);
    return;
  }
  if (isInProgress) closeWar(server);

  // Opens the war of this evening, also late if the server was stopped at its beginning.
  const openingToday = openingTime(now);
  const lastOpening = now < openingToday ? openingToday - DAY : openingToday;
  const isNew = lastOpening > war.start;
  if (isNew && now < phases({ start: lastOpening }).fightEnds) openWar(server, lastOpening);
}

/**
 * Forms the groups of legions a day before a war for the throne, and decides an evening of it on which the server was
 * stopped.
 */
function prepareThroneWar(server: GameServer): void {
  const firstMidnight = dueThroneWar(server);
  if (firstMidnight === undefined) return;
  const { start, groups } = throneOf(server);
  const hasGroups = start === firstMidnight && groups.length > 0;
  if (!hasGroups) groupLegions(server);
  decideMissedEvening(server, firstMidnight);
}

/**
 * Decides the evening of a war for the throne that passed while the server was stopped: the strongest legions win,
 * which are first in their groups. `firstMidnight` is the midnight before the first evening.
 */
function decideMissedEvening(server: GameServer, firstMidnight: number): void {
  // `stage` is the next evening to be fought, 1 or 2. There are `ranks` once the last one is decided.
  const { stage, groups, ranks } = throneOf(server);
  const opening = firstMidnight + (stage - 1) * DAY + WAR_MAPS_OPEN_AT;
  const wasOpened = warOf(server).start === opening;
  const isOver = server.now >= phases({ start: opening }).fightEnds;
  if (wasOpened || !isOver || !groups.length || ranks.length) return;
  const places = groups.map((group) => group.map(({ uid }) => uid));
  saveRound(server, { contest: Contest.LEGIONS, stage, start: opening, scores: [] }, places);
}

/** Opens the maps for the war that begins at `start`. Without a war or without fighters they stay closed. */
function openWar(server: GameServer, start: number): void {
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
