import { cellCentre, cellOfKey, KING_WAR_MAP, type Point } from '../../src/fieldmap/grid';
import { roomOf, startCells } from '../../src/fieldmap/kingWar/startCells';
import { distanceBetween } from '../../src/fieldmap/marches/ways';
import type { GameServer } from '../core/GameServer';
import { legionByUid } from '../legion/legions';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { strangerUid } from '../lords/strangers';
import type { Player } from '../core/Player';
import { Contest } from '../core/warCalendar';
import { everySecond } from '../core/seconds';
import { existingRow } from '../core/tables';
import { CONQUEST, teamOf } from '../heroes/teams';
import { canStand, WAR_MAPS } from './land';
import { healthOf, isMoving, isOfComputer, type March } from './March';
import { holderOf, marchesOf, marchesOn } from './marches';
import { OWN_REALM } from './realms';
import { areEnemies } from './encounters';
import { chase } from './marchWays';
import { newMarch, USUAL_LOOK } from './marchTeams';
import { isWarOn, contestOf, phases, warOf } from './warState';
import { isWaiting } from './warMarches';
import { homeOfSide, enterWar, sendInWar } from './warEntry';
import { thingAt, warMonsterPower } from './warThings';
import { disguiseMarch } from './otherRealms';

// Computer players fight in the king war, for their legions or servers. Every second, `fillSides` adds teams to sides
// that have too few, and `setOut` sends some of the waiting teams to an enemy or to a thing that gives points.

/** Chance per second that a side gets one more team, and that a waiting team sets out. */
const CHANCE_TO_JOIN = 0.25;
const CHANCE_TO_SET_OUT = 0.05;

everySecond((server) => {
  if (!isWarOn(server)) return;
  const { fightBegins, fightEnds } = phases(warOf(server));
  const isFighting = server.now >= fightBegins && server.now < fightEnds;
  for (const map of WAR_MAPS) {
    const teams = Object.values(marchesOn(server, map));
    const computerTeams = teams.filter(({ leader }) => isOfComputer(leader));
    fillSides(server, map, computerTeams, teams.length - computerTeams.length);
    if (!isFighting) continue;
    for (const march of computerTeams) {
      const isReady = isWaiting(march) && healthOf(march) > 0;
      if (isReady && Math.random() < CHANCE_TO_SET_OUT) setOut(server, march);
    }
  }
});

/** Number of teams of computer players that each side has at least. */
const FEWEST_OF_SIDE = 6;

/**
 * Adds teams of computer players to sides of the king war that have too few. Called every second, so that the missing
 * teams arrive one after the other.
 */
function fillSides(server: GameServer, map: number, computerTeams: March[], playerTeams: number): void {
  const { sides } = warOf(server, map);
  const isWarOfServers = contestOf(server) !== Contest.LEGIONS;
  // The simulated servers together have as many teams as the players of this server, who would otherwise soon find no
  // opponents: with 30 teams of players, each of three servers has 10.
  const teamsOfOtherServer = Math.max(FEWEST_OF_SIDE, playerTeams / (sides.length - 1));
  for (const side of sides) {
    const isOtherServer = isWarOfServers && side.legion !== OWN_REALM;
    const wanted = isOtherServer ? teamsOfOtherServer : FEWEST_OF_SIDE;
    const present = computerTeams.filter(({ leader }) => leader.side === side.legion).length;
    if (present < wanted && Math.random() < CHANCE_TO_JOIN) addTeam(server, map, side);
  }
}

/** Uid of the troop group of a computer player's march. Computer players have no groups. */
const NO_GROUP = 0;

/**
 * Puts the team of a computer player into the start area of a side (a legion or a server), unless he already has a team
 * on the map.
 */
function addTeam(server: GameServer, map: number, { area, legion: side }: { area: number; legion: number }): void {
  const computerPlayer = computerPlayerFor(server, side);
  const heroes = computerPlayer ? teamOf(computerPlayer, CONQUEST) : '';
  if (!computerPlayer || !heroes) return;
  // The other servers are simulated: their players and teams are copies of those of this server, with other uids.
  const isOfOtherServer = contestOf(server) !== Contest.LEGIONS && side !== OWN_REALM;
  const uid = isOfOtherServer ? strangerUid(side, computerPlayer.uid) : computerPlayer.uid;
  const hasTeam = marchesOf(server, { uid }, map).length > 0;
  if (hasTeam) return;
  const cell = freeStartCell(server, map, area);
  if (!cell) return;
  const group = { uid: NO_GROUP, heroes, figures: USUAL_LOOK };
  const march = newMarch(computerPlayer, group, homeOfSide(area), server.now, map);
  if (isOfOtherServer) disguiseMarch(march, side);
  enterWar(server, march, { legion: side, map }, cell);
}

/** A computer player for a side: a member of the legion, or anyone in a war of servers. */
function computerPlayerFor(server: GameServer, legion: number): Player | null {
  if (contestOf(server) !== Contest.LEGIONS) return anyComputerPlayer(server, Math.random);
  const members = Object.keys(legionByUid(server, legion)?.members ?? {}).map(Number);
  return server.playerByUid(pick(members.filter(isComputerPlayer)) ?? 0);
}

/** A free cell for a new team, in the start area with this id if it has room. */
function freeStartCell(server: GameServer, map: number, area: number): Point | undefined {
  const isTaken = (x: number, y: number) =>
    !canStand({ x, y }, map) || !!holderOf(server, { x, y }, map) || !!thingAt(server, { x, y }, map);
  const land = { ...KING_WAR_MAP, isTaken };
  const room = roomOf(existingRow('HLMAPFACTIONKINGAREA', area).area, land);
  return startCells(room, land, 1)[0];
}

/** Chance that a team sets out against an enemy, instead of to a thing that gives points. */
const CHANCE_TO_ATTACK = 0.3;
/** Largest power of an enemy whom a team attacks, as a factor of its own power. */
const STRONGEST_ENEMY = 1.2;

/** Sends a waiting team to a near target: an enemy who is not much stronger, or a thing that gives points. */
function setOut(server: GameServer, march: March): void {
  const isAttack = Math.random() < CHANCE_TO_ATTACK;
  if (isAttack) {
    const enemies = Object.values(marchesOn(server, march.map)).filter(
      (other) => areEnemies(march, other) && healthOf(other) > 0 && other.power < march.power * STRONGEST_ENEMY,
    );
    const enemy = pick(nearest(march, enemies, ({ target }) => target));
    if (!enemy) return;
    if (isMoving(enemy)) chase(server, march, enemy, server.now);
    // A team that does not move stands on its target cell.
    else sendInWar(server, march, enemy.target);
    return;
  }

  const canTake = (cell: Point) => {
    const thing = thingAt(server, cell, march.map);
    if (!thing || holderOf(server, cell, march.map)) return false;
    return !thing.lv || warMonsterPower(thing.lv) < march.power;
  };
  const thingsToTake = Object.keys(warOf(server, march.map).things)
    .map((key) => cellOfKey(Number(key)))
    .filter(canTake);
  const cell = pick(nearest(march, thingsToTake, (thing) => thing));
  if (cell) sendInWar(server, march, cell);
}

/** Number of nearest targets from which a team chooses one. */
const NEAREST_TARGETS = 5;

/** The targets that are nearest to a march. */
function nearest<T>(march: March, targets: T[], cellOf: (target: T) => Point): T[] {
  const distance = (target: T) => {
    const { x, y } = cellOf(target);
    return distanceBetween(march.at, cellCentre(x, y));
  };
  return targets.sort((a, b) => distance(a) - distance(b)).slice(0, NEAREST_TARGETS);
}

const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(Math.random() * list.length)];
