import { HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { addHabit } from '../lords/lords';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { strangerUid } from '../lords/strangers';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { heroUidOf } from '../heroes/heroes';
import { CONQUEST, teamOf } from '../heroes/teams';
import { strangerBy } from '../season/serverRankings';
import { placeOfArea } from './land';
import { Errand, type March } from './March';
import { marchesOf, marchesOn } from './marches';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { SiteKind } from './sites';
import { walk } from './marchWays';
import { newMarch, keyOf, placesOfHeroes, USUAL_LOOK } from './marchTeams';
import { landTaken } from './plots';
import { type Random, pick, siteFor, plotFor, isPlenty, preyOf, ambushCellFor } from './computerTargets';

// Teams of computer players on the treasure map. Those of this server gather, hunt and take plots, as players do. Teams
// of the neighbouring servers (realms) also raid players and lie in ambush. The neighbouring servers are simulated:
// `disguiseMarch` makes the march of a computer player of this server look like one of theirs.
//
// `computerTargets` chooses the cells to which the teams march.

/** The teams of a realm's computer players. */
const computerTeams = (server: GameServer, realm: number): March[] =>
  Object.values(marchesOn(server)).filter(({ leader, group }) => !group && leader.server === realm);

// Computer players of this server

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

/**
 * Chances that a computer player's team hunts, takes a plot, raids or lies in ambush; otherwise it gathers. Only teams
 * of neighbouring realms raid and lie in ambush.
 */
const PURPOSE_CHANCE = { hunt: 0.25, plot: 0.15, raid: 0.04, ambush: 0.06 };

/** Computer players gather only this share of a load while players need the resources. */
const LOAD_IF_SCARCE = 0.05;

/** Sends a computer player's team to gather, to hunt or to take a plot. Without a target it stays at home. */
function setOut(server: GameServer, march: March, random: Random, now: number): void {
  const realm = march.leader.server;
  const purpose = choosePurpose(server, realm, random);
  if (purpose === Purpose.GATHER && !isPlenty(server, SiteKind.RESOURCE)) march.load *= LOAD_IF_SCARCE;
  const takesPlot = purpose === Purpose.TAKE_PLOT;
  const kind = purpose === Purpose.HUNT ? SiteKind.MONSTER : SiteKind.RESOURCE;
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
  return chance < plot + hunt && isPlenty(server, SiteKind.MONSTER) ? Purpose.HUNT : Purpose.GATHER;
}

/** Sends a march to a cell. Without a target it stays at home. */
function sendTo(server: GameServer, march: March, target: Point | undefined, errand: Errand, now: number): void {
  if (target) walk(server, march, cellCentre(target.x, target.y), now, { target, errand });
}

// Teams of neighbouring realms

/** Most teams of each neighbouring realm on the map at once. */
const MOST_TEAMS_OF_OTHER_REALM = 14;
/** Chance per second that one more of their teams sets out. */
const CHANCE_TO_SET_OUT = 0.15;

/**
 * From time to time a team of a neighbouring realm sets out: to raid a player, into an ambush, or as other teams do.
 */
everySecond((server) => {
  const original = Math.random() < CHANCE_TO_SET_OUT && anyComputerPlayer(server, Math.random);
  if (!original) return;
  const realm = pick(REALMS.slice(1), Math.random)!;
  if (computerTeams(server, realm).length >= MOST_TEAMS_OF_OTHER_REALM) return;
  const march = marchOfOtherRealm(server, original, realm);
  if (!march.team.length || marchesOn(server)[march.key]) return;
  const chance = Math.random();
  const prey = chance < PURPOSE_CHANCE.raid ? preyOf(server, march) : undefined;
  const isAmbush = chance > 1 - PURPOSE_CHANCE.ambush;
  if (prey) sendTo(server, march, prey.target, Errand.GO, server.now);
  else if (isAmbush) sendTo(server, march, ambushCellFor(server, march), Errand.AMBUSH, server.now);
  else setOut(server, march, Math.random, server.now);
});

/** A march of a neighbouring realm, at its start area. Its team is a copy of that of `original`. */
function marchOfOtherRealm(server: GameServer, original: Player, realm: number): March {
  const march = disguiseMarch(marchOfComputerPlayer(original, server.now), realm);
  const home = placeOfArea(homeOf(realm));
  return Object.assign(march, { target: home, homeCell: home, at: cellCentre(home.x, home.y) });
}

/**
 * Makes the march of a computer player look like one of another realm (server): it gets the name, portrait and uids of
 * a computer player there.
 */
export function disguiseMarch(march: March, realm: number): March {
  const uid = strangerUid(realm, march.leader.uid);
  const { name, icon } = strangerBy(uid)!;
  const team = march.team.map((member) => ({ ...member, uid: heroUidOf(uid, member.uid) }));
  return Object.assign(march, {
    // The key of a march lists the uids of its heroes, which are new.
    key: keyOf({ heroes: placesOfHeroes(team.map((member) => member.uid)) }),
    leader: { ...march.leader, uid, name, head: icon, server: realm },
    team,
  });
}
