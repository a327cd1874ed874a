import { cellCentre, cellOfKey, neighbours, type Point } from '../../src/fieldmap/grid';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import type { GameServer } from '../core/GameServer';
import { canStand, isPeaceful } from './land';
import type { March } from './March';
import { MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { holderOf, marchesOn } from './marches';
import { isOpenToAll } from './quarries';
import { type SiteKind, siteKindOf, sitesOf, strengthOfSite, type Site, siteAt } from './sites';
import { hoursToRefill } from './siteRefills';
import { canTake, someCellOf } from './plots';

// Where teams of computer players go on the treasure map: to a site or plot near their home, or, if they come from a
// neighbouring realm (server), also to a player's team or into an ambush. They leave enough sites to players.

/** Number of nearest sites from which a computer player chooses one. */
const NEAREST_SITES = 60;

/** Sites that computer players leave to players, per team of a player on the map and per hour until the next refill. */
const RESERVED_SITES = { [ElementType.RESOURCE]: 10, [ElementType.MONSTER]: 4 };

/** Raiders do not attack marches with less than this share of their own power. */
const FAIR_SHARE = 0.8;

/** Returns a random number from 0 to below 1. */
export type Random = () => number;

export function pick<T>(list: readonly T[], random: Random): T | undefined {
  return list[Math.floor(random() * list.length)];
}

/** A free site near home that the team can beat. */
export function siteFor(server: GameServer, march: March, kind: SiteKind, random: Random): Point | undefined {
  const home = cellCentre(march.homeCell.x, march.homeCell.y);
  const canUse = (site: Site) =>
    siteKindOf(site) === kind &&
    isOpenToAll(march.leader.uid, site, server.now) &&
    (kind !== ElementType.MONSTER || strengthOfSite(site) < march.power);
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
export function plotFor(server: GameServer, realm: number, random: Random): Point | undefined {
  const ownCell = someCellOf(server, realm, random);
  const canBeTaken = (cell: Point) => canStand(cell) && canTake(server, realm, cell);
  return pick(neighbours(ownCell.x, ownCell.y).filter(canBeTaken), random);
}

/** Whether there are more sites of this kind than players will need until the next refill. */
export function isPlenty(server: GameServer, kind: keyof typeof RESERVED_SITES): boolean {
  const teamsOfPlayers = Object.values(marchesOn(server)).filter(({ group }) => group > 0).length;
  const needed = teamsOfPlayers * RESERVED_SITES[kind] * hoursToRefill(server.now);
  return !needed || Object.values(sitesOf(server)).filter((site) => siteKindOf(site) === kind).length > needed;
}

/**
 * A march of a player that a raider may attack: it stands outside the peaceful areas, unprotected, and is not too weak.
 */
export function preyOf(server: GameServer, raider: March): March | undefined {
  const prey = Object.values(marchesOn(server)).filter(({ group, status, coverUntil, target, power }) => {
    const isOfPlayer = group > 0;
    const stands = status === MarchStatus.COLLECTS || status === MarchStatus.STATIONED;
    const isProtected = coverUntil >= server.now || isPeaceful(target);
    return isOfPlayer && stands && !isProtected && power > raider.power * FAIR_SHARE;
  });
  return pick(prey, Math.random);
}

/** A free cell next to a resource, where a team can lie in ambush for players who gather. */
export function ambushCellFor(server: GameServer, march: March): Point | undefined {
  const site = siteFor(server, march, ElementType.RESOURCE, Math.random);
  if (!site) return undefined;
  const isFree = (cell: Point) => canStand(cell) && !isPeaceful(cell) && !siteAt(server, cell);
  return pick(neighbours(site.x, site.y).filter(isFree), Math.random);
}
