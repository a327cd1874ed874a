import { HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { cellCentre, cellKey, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/ways';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer, addHabit } from '../lords/lords';
import { strangerUid } from '../lords/strangers';
import type { Player } from '../core/Player';
import { everySecond } from '../core/seconds';
import { heroUidOf } from '../heroes/heroes';
import { CONQUEST, teamOf } from '../heroes/teams';
import { strangerBy } from '../season/rivalry';
import { canStand, isPeaceful, placeOfArea } from './land';
import { Errand, type March, Status } from './March';
import { holderOf, marchesOf, marchesOn } from './marches';
import { isOpenToAll } from './quarries';
import { homeOf, OWN_REALM, REALMS } from './realms';
import { hoursToRefill, Kind, siteKindOf, sitesOf, strengthOfSite } from './sites';
import { walk } from './marchSteps';
import { newMarch } from './marchTeams';
import { canTake, landTaken, someCellOf } from './plots';

// Computer players of this server and of the neighbouring ones send teams on the treasure map, as players do.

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
const RESERVED_SITES = { [Kind.RESOURCE]: 10, [Kind.MONSTER]: 4 };
/** Computer players take plots only while their realm holds less than this share of the land. */
const LARGEST_LAND_SHARE = 0.2;
/** Computer players gather only this share of a load while players need the resources. */
const LOAD_IF_SCARCE = 0.05;

type Random = () => number;

const marchesWithoutGroup = (server: GameServer, realm: number): March[] =>
  Object.values(marchesOn(server)).filter(({ leader, group }) => !group && leader.server === realm);

function pick<T>(list: readonly T[], random: Random): T | undefined {
  return list[Math.floor(random() * list.length)];
}

/** A free site near home that the team can beat. */
function siteFor(server: GameServer, march: March, kind: Kind, random: Random): Point | undefined {
  const { now } = server;
  const home = cellCentre(march.homeCell.x, march.homeCell.y);
  const near = Object.entries(sitesOf(server))
    .filter(
      ([, site]) =>
        siteKindOf(site) === kind &&
        isOpenToAll(march.leader.uid, site, now) &&
        (kind !== Kind.MONSTER || strengthOfSite(site) < march.power),
    )
    .map(([key]) => {
      const cell = cellOfKey(Number(key));
      return { cell, far: distanceBetween(home, cellCentre(cell.x, cell.y)) };
    })
    .sort((a, b) => a.far - b.far)
    .slice(0, NEAREST_SITES);
  const cell = pick(near, random)?.cell;
  return cell && !holderOf(server, cell) ? cell : undefined;
}

function plotFor(server: GameServer, realm: number, random: Random): Point | undefined {
  const cell = someCellOf(server, realm, random);
  return pick(
    neighbours(cell.x, cell.y).filter((next) => canStand(next) && canTake(server, realm, next)),
    random,
  );
}

/** Whether there are more sites of this kind than players will need until the next refill. */
function isPlenty(server: GameServer, kind: keyof typeof RESERVED_SITES): boolean {
  const teams = Object.values(marchesOn(server)).filter(({ group }) => group > 0).length;
  const wanted = teams * RESERVED_SITES[kind] * hoursToRefill(server.now);
  return !wanted || Object.values(sitesOf(server)).filter((site) => siteKindOf(site) === kind).length > wanted;
}

function setOut(server: GameServer, march: March, random: Random, now: number): void {
  const chance = random();
  const takesPlot = chance < PURPOSE_CHANCE.plot && landTaken(server, [march.leader.server]) < LARGEST_LAND_SHARE;
  const hunts = !takesPlot && chance < PURPOSE_CHANCE.plot + PURPOSE_CHANCE.hunt && isPlenty(server, Kind.MONSTER);
  if (!takesPlot && !hunts && !isPlenty(server, Kind.RESOURCE)) march.load *= LOAD_IF_SCARCE;
  const [errand, target] = takesPlot
    ? ([Errand.OCCUPY, plotFor(server, march.leader.server, random)] as const)
    : ([Errand.GO, siteFor(server, march, hunts ? Kind.MONSTER : Kind.RESOURCE, random)] as const);
  if (target) walk(server, march, cellCentre(target.x, target.y), now, { target, errand });
}

addHabit(SECONDS_BETWEEN_MARCHES, (computerPlayer, { server, now, random }) => {
  // After a stop of the server, computer players also act for the missed time. Marches that would have begun more than
  // an hour ago are left out, since they would be over by now.
  if (server.now - now <= HOUR && marchesWithoutGroup(server, OWN_REALM).length < MOST_TEAMS)
    sendComputerPlayer(server, computerPlayer, random, now);
});

function sendComputerPlayer(server: GameServer, computerPlayer: Player, random: Random, now: number): void {
  if (isOpen(computerPlayer, FunctionManageIdx.RMAP) && !marchesOf(server, computerPlayer).length)
    setOut(server, marchOfComputerPlayer(computerPlayer, now), random, now);
}

everySecond((server) => {
  const computerPlayer =
    marchesWithoutGroup(server, OWN_REALM).length < FEWEST_TEAMS && anyComputerPlayer(server, Math.random);
  if (computerPlayer) sendComputerPlayer(server, computerPlayer, Math.random, server.now);
});

export const marchOfComputerPlayer = (computerPlayer: Player, now: number): March =>
  newMarch(
    computerPlayer,
    { uid: 0, heroes: teamOf(computerPlayer, CONQUEST), figures: [0, 0] },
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
    key: `${Array.from({ length: 6 }, (_, place) => team[place]?.uid ?? -1).join(',')},0`,
    leader: { ...march.leader, uid, name, head: icon, server: realm },
    team,
  });
}

function marchOfOtherRealm(server: GameServer, like: Player, realm: number): March {
  const march = disguiseMarch(marchOfComputerPlayer(like, server.now), realm);
  const home = placeOfArea(homeOf(realm));
  return Object.assign(march, { target: home, homeCell: home, at: cellCentre(home.x, home.y) });
}

/**
 * A march of a player that a raider may attack: it stands outside the peaceful areas, unprotected, and is not too weak.
 */
function preyOf(server: GameServer, raider: March, random: Random): March | undefined {
  const exposed = Object.values(marchesOn(server)).filter(
    ({ group, status, coverUntil, target, power }) =>
      group > 0 &&
      (status === Status.COLLECTS || status === Status.STATIONED) &&
      coverUntil < server.now &&
      power > raider.power * 0.8 &&
      !isPeaceful(target),
  );
  return pick(exposed, random);
}

everySecond((server) => {
  const like = Math.random() < CHANCE_TO_SET_OUT && anyComputerPlayer(server, Math.random);
  if (!like) return;
  const realm = pick(REALMS.slice(1), Math.random)!;
  if (marchesWithoutGroup(server, realm).length >= MOST_TEAMS_OF_OTHER_REALM) return;
  const march = marchOfOtherRealm(server, like, realm);
  if (!march.team.length || marchesOn(server)[march.key]) return;
  const chance = Math.random();
  const prey = chance < PURPOSE_CHANCE.raid ? preyOf(server, march, Math.random) : undefined;
  if (prey) {
    walk(server, march, cellCentre(prey.target.x, prey.target.y), server.now, { target: prey.target });
  } else if (chance > 1 - PURPOSE_CHANCE.ambush) {
    const site = siteFor(server, march, Kind.RESOURCE, Math.random);
    const hide =
      site &&
      pick(
        neighbours(site.x, site.y).filter(
          (cell) => canStand(cell) && !isPeaceful(cell) && !sitesOf(server)[cellKey(cell.x, cell.y)],
        ),
        Math.random,
      );
    if (hide) walk(server, march, cellCentre(hide.x, hide.y), server.now, { target: hide, errand: Errand.AMBUSH });
  } else {
    setOut(server, march, Math.random, server.now);
  }
});
