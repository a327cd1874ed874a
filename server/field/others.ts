import { HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellCentre, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/ways';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer, addHabit } from '../lords/lords';
import { strangerUid } from '../lords/strangers';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { heroUidOf } from '../heroes/heroes';
import { CONQUEST, teamOf } from '../heroes/teams';
import { strangerBy } from '../season/serverRankings';
import { canStand, isPeaceful, placeOfArea } from './land';
import { Errand, type March, Status } from './March';
import { holderOf, marchesOf, marchesOn } from './marches';
import { isOpenToAll } from './quarries';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { hoursToRefill, SiteKind, siteKindOf, sitesOf, strengthOfSite, type Site, siteAt } from './sites';
import { walk } from './marchSteps';
import { newMarch, keyOf, placesOfHeroes, USUAL_LOOK } from './marchTeams';
import { canTake, landTaken, someCellOf } from './plots';

// Computer players send teams on the treasure map, as players do: to gather, to hunt and to take plots (`setOut`).
// Computer players of this server do so every few hours. Teams of the neighbouring servers (realms) also raid players and
// lie in ambush. The neighbouring servers are simulated: `disguiseMarch` makes a computer player of this server look
// like one of theirs.

/** Seconds between two marches of the same computer player. */
const SECONDS_BETWEEN_MARCHES = 5 * HOUR;
/** Most teams of computer players on the map at once: of this server, and of each neighbouring one. */
const MOST_TEAMS = 90;
const MOST_TEAMS_OF_OTHER_REALM = 14;
/**
 * While computer players of this server have fewer teams on the map, one more team sets out every second, so that a new
 * world is not empty.
 */
const FEWEST_TEAMS = 12;
/** Chance per second that a team of a neighbouring realm (server) sets out. */
const CHANCE_TO_SET_OUT = 0.15;
/**
 * Chances that a computer player's team hunts, takes a plot, raids or lies in ambush; otherwise it gathers. Only teams
 * of neighbouring realms raid and lie in ambush.
 */
const PURPOSE_CHANCE = { hunt: 0.25, plot: 0.15, raid: 0.04, ambush: 0.06 };
/** Number of nearest sites from which a computer player chooses one. */
const NEAREST_SITES = 60;
/** Sites that computer players leave to players, per team of a player on the map and per hour until the next refill. */
const RESERVED_SITES = { [SiteKind.RESOURCE]: 10, [SiteKind.MONSTER]: 4 };
/** Computer players take plots only while their realm holds less than this share of the land. */
const LARGEST_LAND_SHARE = 0.2;
/** Computer players gather only this share of a load while players need the resources. */
const LOAD_IF_SCARCE = 0.05;
/** Raiders do not attack marches with less than this share of their own power. */
const FAIR_SHARE = 0.8;

/** Returns a random number from 0 to below 1. */
type Random = () => number;

/** The teams of a realm's computer players. */
const computerTeams = (server: GameServer, realm: number): March[] =>
  Object.values(marchesOn(server)).filter(({ leader, group }) => !group && leader.server === realm);

function pick<T>(list: readonly T[], random: Random): T | undefined {
  return list[Math.floor(random() * list.length)];
}

/** A free site near home that the team can beat. */
function siteFor(server: GameServer, march: March, kind: SiteKind, random: Random): Point | undefined {
  const home = cellCentre(march.homeCell.x, march.homeCell.y);
  const canUse = (site: Site) =>
    siteKindOf(site) === kind &&
    isOpenToAll(march.leader.uid, site, server.now) &&
    (kind !== SiteKind.MONSTER || strengthOfSite(site) < march.power);
  const nearestSites = Object.entries(sitesOf(server))
    .filter(([, site]) => canUse(site))
    .map(([key]) => {
      const cell = cellOfKey(Number(key));
      return { cell, distance: distanceBetween(home, cellCentre(cell.x, cell.y)) };
    })
    .sort((a, b) => a.distance - b.distance)
    .slice(0, NEAREST_SITES);
  const cell = pick(nearestSites, random)?.cell;
  return cell && !holderOf(server, cell) ? cell : undefined;
}

/** A plot (a map cell that a realm can own) next to the land of a realm, which the realm can take. */
function plotFor(server: GameServer, realm: number, random: Random): Point | undefined {
  const ownCell = someCellOf(server, realm, random);
  const canBeTaken = (cell: Point) => canStand(cell) && canTake(server, realm, cell);
  return pick(neighbours(ownCell.x, ownCell.y).filter(canBeTaken), random);
}

/** Whether there are more sites of this kind than players will need until the next refill. */
function isPlenty(server: GameServer, kind: keyof typeof RESERVED_SITES): boolean {
  const teamsOfPlayers = Object.values(marchesOn(server)).filter(({ group }) => group > 0).length;
  const needed = teamsOfPlayers * RESERVED_SITES[kind] * hoursToRefill(server.now);
  return !needed || Object.values(sitesOf(server)).filter((site) => siteKindOf(site) === kind).length > needed;
}

enum Purpose {
  GATHER,
  HUNT,
  TAKE_PLOT,
}

/** Chooses what a computer player's team does, at random and without taking too much from players. */
function choosePurpose(server: GameServer, realm: number, random: Random): Purpose {
  const { plot, hunt } = PURPOSE_CHANCE;
  const chance = random();
  if (chance < plot && landTaken(server, [realm]) < LARGEST_LAND_SHARE) return Purpose.TAKE_PLOT;
  return chance < plot + hunt && isPlenty(server, SiteKind.MONSTER) ? Purpose.HUNT : Purpose.GATHER;
}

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

function sendTo(server: GameServer, march: March, target: Point | undefined, errand: Errand, now: number): void {
  if (target) walk(server, march, cellCentre(target.x, target.y), now, { target, errand });
}

addHabit(SECONDS_BETWEEN_MARCHES, (computerPlayer, { server, now, random }) => {
  // After a stop of the server, computer players also act for the missed time. Marches that would have begun more than
  // an hour ago are left out, since they would be over by now.
  if (server.now - now <= HOUR && computerTeams(server, OWN_REALM).length < MOST_TEAMS)
    sendComputerPlayer(server, computerPlayer, random, now);
});

function sendComputerPlayer(server: GameServer, computerPlayer: Player, random: Random, now: number): void {
  if (isOpen(computerPlayer, FunctionManageIdx.RMAP) && !marchesOf(server, computerPlayer).length)
    setOut(server, marchOfComputerPlayer(computerPlayer, now), random, now);
}

everySecond((server) => {
  const computerPlayer =
    computerTeams(server, OWN_REALM).length < FEWEST_TEAMS && anyComputerPlayer(server, Math.random);
  if (computerPlayer) sendComputerPlayer(server, computerPlayer, Math.random, server.now);
});

/** The team of a computer player as a march that is ready at home. */
export const marchOfComputerPlayer = (computerPlayer: Player, now: number): March =>
  newMarch(
    computerPlayer,
    { uid: 0, heroes: teamOf(computerPlayer, CONQUEST), figures: USUAL_LOOK },
    placeOfArea(homeOf(OWN_REALM)),
    now,
  );

/**
 * Makes the march of a computer player look like one of another realm (server): it gets the name, portrait and uids of
 * a computer player there.
 */
export function disguiseMarch(march: March, realm: number): March {
  const uid = strangerUid(realm, march.leader.uid);
  const { name, icon } = strangerBy(uid)!;
  const team = march.team.map((member) => ({ ...member, uid: heroUidOf(uid, member.uid) }));
  return Object.assign(march, {
    key: keyOf({ heroes: placesOfHeroes(team.map((member) => member.uid)) }),
    leader: { ...march.leader, uid, name, head: icon, server: realm },
    team,
  });
}

/** A march of a neighbouring realm, at its start area. Its team is a copy of that of `original`. */
function marchOfOtherRealm(server: GameServer, original: Player, realm: number): March {
  const march = disguiseMarch(marchOfComputerPlayer(original, server.now), realm);
  const home = placeOfArea(homeOf(realm));
  return Object.assign(march, { target: home, homeCell: home, at: cellCentre(home.x, home.y) });
}

/**
 * A march of a player that a raider may attack: it stands outside the peaceful areas, unprotected, and is not too weak.
 */
function preyOf(server: GameServer, raider: March): March | undefined {
  const prey = Object.values(marchesOn(server)).filter(({ group, status, coverUntil, target, power }) => {
    const isOfPlayer = group > 0;
    const stands = status === Status.COLLECTS || status === Status.STATIONED;
    const isProtected = coverUntil >= server.now || isPeaceful(target);
    return isOfPlayer && stands && !isProtected && power > raider.power * FAIR_SHARE;
  });
  return pick(prey, Math.random);
}

/** A free cell next to a resource, where a team can lie in ambush for players who gather. */
function ambushCellFor(server: GameServer, march: March): Point | undefined {
  const site = siteFor(server, march, SiteKind.RESOURCE, Math.random);
  if (!site) return undefined;
  const isFree = (cell: Point) => canStand(cell) && !isPeaceful(cell) && !siteAt(server, cell);
  return pick(neighbours(site.x, site.y).filter(isFree), Math.random);
}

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
