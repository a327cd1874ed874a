import { HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { addHabit } from '../lords/lords';
import { anyComputerPlayer } from '../lords/computerPlayers';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { CONQUEST, teamOf } from '../heroes/teams';
import { placeOfArea } from './land';
import type { March } from './March';
import { Errand, ElementType } from '../../src/fieldmap/rules';
import { marchesOf, marchesOn } from './marches';
import { homeOf, OWN_REALM } from './realms';
import { walk } from './marchWays';
import { newMarch, USUAL_LOOK } from './marchTeams';
import { landTaken } from './plots';
import { type Random, siteFor, plotFor, isPlenty } from './computerTargets';

// Teams of computer players on the treasure map: they gather, hunt and take plots, as players do. This file sends out
// those of this server, `otherRealms` those of the neighbouring servers. `computerTargets` chooses the cells to which
// they march.

/** The teams of a realm's computer players. */
export const computerTeams = (server: GameServer, realm: number): March[] =>
  Object.values(marchesOn(server)).filter(({ leader, group }) => !group && leader.server === realm);

/** Seconds between two marches of the same computer player. */
const SECONDS_BETWEEN_MARCHES = 5 * HOUR;
/** Most teams of this server's computer players on the map at once. */
const MOST_TEAMS = 90;

addHabit(SECONDS_BETWEEN_MARCHES, (computerPlayer, { server, now, random }) => {
  // After a stop of the server, computer players also act for the missed time. Marches that would have begun more than
  // an hour ago are left out, since they would be over by now.
  if (server.now - now <= HOUR && computerTeams(server, OWN_REALM).length < MOST_TEAMS)
    sendComputerPlayer(server, computerPlayer, random, now);
});

/**
 * While computer players of this server have fewer teams on the map, one more team sets out every second, so that a new
 * world is not empty.
 */
const FEWEST_TEAMS = 12;

everySecond((server) => {
  const computerPlayer =
    computerTeams(server, OWN_REALM).length < FEWEST_TEAMS && anyComputerPlayer(server, Math.random);
  if (computerPlayer) sendComputerPlayer(server, computerPlayer, Math.random, server.now);
});

/** Sends a computer player's team out, unless it is already on the map. */
function sendComputerPlayer(server: GameServer, computerPlayer: Player, random: Random, now: number): void {
  if (isOpen(computerPlayer, FunctionManageIdx.RMAP) && !marchesOf(server, computerPlayer).length)
    setOut(server, marchOfComputerPlayer(computerPlayer, now), random, now);
}

/** The team of a computer player as a march that is ready at home. */
export const marchOfComputerPlayer = (computerPlayer: Player, now: number): March =>
  newMarch(
    computerPlayer,
    { uid: 0, heroes: teamOf(computerPlayer, CONQUEST), figures: USUAL_LOOK },
    placeOfArea(homeOf(OWN_REALM)),
    now,
  );

// What a team does

/** Chances that a computer player's team hunts or takes a plot; otherwise it gathers. */
const PURPOSE_CHANCE = { hunt: 0.25, plot: 0.15 };

/** Computer players gather only this share of a load while players need the resources. */
const LOAD_IF_SCARCE = 0.05;

/** Sends a computer player's team to gather, to hunt or to take a plot. Without a target it stays at home. */
export function setOut(server: GameServer, march: March, random: Random, now: number): void {
  const realm = march.leader.server;
  const purpose = choosePurpose(server, realm, random);
  if (purpose === Purpose.GATHER && !isPlenty(server, ElementType.RESOURCE)) march.load *= LOAD_IF_SCARCE;
  const takesPlot = purpose === Purpose.TAKE_PLOT;
  const kind = purpose === Purpose.HUNT ? ElementType.MONSTER : ElementType.RESOURCE;
  const target = takesPlot ? plotFor(server, realm, random) : siteFor(server, march, kind, random);
  sendTo(server, march, target, takesPlot ? Errand.OCCUPY : Errand.GO, now);
}

enum Purpose {
  GATHER,
  HUNT,
  TAKE_PLOT,
}

/** Computer players take plots only while their realm holds less than this share of the land. */
const LARGEST_LAND_SHARE = 0.2;

/** Chooses what a computer player's team does, at random and without taking too much from players. */
function choosePurpose(server: GameServer, realm: number, random: Random): Purpose {
  const { plot, hunt } = PURPOSE_CHANCE;
  const chance = random();
  if (chance < plot && landTaken(server, [realm]) < LARGEST_LAND_SHARE) return Purpose.TAKE_PLOT;
  return chance < plot + hunt && isPlenty(server, ElementType.MONSTER) ? Purpose.HUNT : Purpose.GATHER;
}

/** Sends a march to a cell. Without a target it stays at home. */
export function sendTo(server: GameServer, march: March, target: Point | undefined, errand: Errand, now: number): void {
  if (target) walk(server, march, cellCentre(target.x, target.y), now, { target, errand });
}
