import { cellCentre, cellOfKey, KING_WAR_MAP } from '../../src/fieldmap/grid';
import { roomOf, startCells } from '../../src/fieldmap/kingWar/startCells';
import { monsterPower } from '../../src/fieldmap/rules';
import { distanceBetween } from '../../src/fieldmap/ways';
import type { GameServer } from '../core/GameServer';
import { legionByUid } from '../legion/legions';
import { anyComputerPlayer } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { originOf } from '../lords/strangers';
import type { Player } from '../core/Player';
import { Contest } from '../core/season';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { CONQUEST, teamOf } from '../heroes/teams';
import { canStand, WAR_MAPS } from './land';
import { healthOf, isMoving, type March, Status } from './March';
import { holderOf, marchesOf, marchesOn } from './marches';
import { disguiseMarch } from './others';
import { OWN_REALM } from './realms';
import { areEnemies, chase } from './marchSteps';
import { newMarch } from './marchTeams';
import { enterWar, homeOfSide, isWarOn, sendInWar, thingAt } from './war';
import { contestOf, phases, warOf } from './warState';

// Computer players fight in the king war, for their legions or servers.

/** Number of teams of computer players that each side has at least. */
const FEWEST_OF_SIDE = 6;
/** Chance per second that a side gets one more team, and that a waiting team sets out. */
const CHANCE_TO_JOIN = 0.25;
const CHANCE_TO_SET_OUT = 0.05;
/** Chance that a team sets out against an enemy, instead of to a thing that gives points. */
const CHANCE_TO_ATTACK = 0.3;
/** Number of nearest targets from which a team chooses one. */
const NEAREST_TARGETS = 5;

const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(Math.random() * list.length)];

const isComputerTeam = (uid: number): boolean => isComputerPlayer(uid) || !!originOf(uid);

/** A computer player for a side: a member of the legion, or anyone in a war of servers. */
function computerPlayerFor(server: GameServer, legion: number): Player | null {
  if (contestOf(server) !== Contest.LEGIONS) return anyComputerPlayer(server, Math.random);
  const members = Object.keys(legionByUid(server, legion)?.members ?? {}).map(Number);
  return server.playerByUid(pick(members.filter(isComputerPlayer)) ?? 0);
}

function addTeam(server: GameServer, map: number, { area, legion }: { area: number; legion: number }): void {
  const computerPlayer = computerPlayerFor(server, legion);
  const team = computerPlayer ? teamOf(computerPlayer, CONQUEST) : '';
  if (!computerPlayer || !team) return;
  const isTaken = (x: number, y: number) =>
    !canStand({ x, y }, map) || !!holderOf(server, { x, y }, map) || !!thingAt(server, { x, y }, map);
  const land = { ...KING_WAR_MAP, isTaken };
  const [cell] = startCells(roomOf(row('HLMAPFACTIONKINGAREA', area)!.area, land), land, 1);
  if (!cell) return;
  const march = newMarch(computerPlayer, { uid: 0, heroes: team, figures: [0, 0] }, homeOfSide(area), server.now, map);
  if (contestOf(server) !== Contest.LEGIONS && legion !== OWN_REALM) disguiseMarch(march, legion);
  if (!marchesOf(server, march.leader, map).length) enterWar(server, march, { legion, map }, cell);
}

/** Sends a team to a near thing that gives points, or against an enemy who is not much stronger. */
function setOut(server: GameServer, march: March): void {
  const distance = (cell: { x: number; y: number }) => distanceBetween(march.at, cellCentre(cell.x, cell.y));
  if (Math.random() < CHANCE_TO_ATTACK) {
    const prey = Object.values(marchesOn(server, march.map)).filter(
      (other) => areEnemies(march, other) && healthOf(other) > 0 && other.power < march.power * 1.2,
    );
    const other = pick(prey.sort((a, b) => distance(a.target) - distance(b.target)).slice(0, NEAREST_TARGETS));
    if (other && isMoving(other)) chase(server, march, other, server.now);
    else if (other) sendInWar(server, march, other.target);
    return;
  }
  const prizes = Object.keys(warOf(server, march.map).things)
    .map((key) => cellOfKey(Number(key)))
    .filter((cell) => {
      const thing = thingAt(server, cell, march.map);
      return thing && !holderOf(server, cell, march.map) && (!thing.lv || monsterPower(5 * thing.lv) < march.power);
    });
  const cell = pick(prizes.sort((a, b) => distance(a) - distance(b)).slice(0, NEAREST_TARGETS));
  if (cell) sendInWar(server, march, cell);
}

everySecond((server) => {
  if (!isWarOn(server)) return;
  const [fight, closing] = phases(warOf(server));
  for (const map of WAR_MAPS) {
    const all = Object.values(marchesOn(server, map));
    const warriors = all.filter(({ leader }) => isComputerTeam(leader.uid));
    const { sides } = warOf(server, map);
    // In a season, the computer players of all other servers together have as many teams as the players. Otherwise
    // players would soon find no opponents.
    const isSeason = contestOf(server) !== Contest.LEGIONS;
    const ofOthers = isSeason ? (all.length - warriors.length) / (sides.length - 1) : 0;
    for (const side of sides) {
      const wanted = side.legion === OWN_REALM ? FEWEST_OF_SIDE : Math.max(FEWEST_OF_SIDE, ofOthers);
      if (
        warriors.filter(({ leader }) => leader.side === side.legion).length < wanted &&
        Math.random() < CHANCE_TO_JOIN
      )
        addTeam(server, map, side);
    }
    if (server.now < fight || server.now >= closing) continue;
    for (const march of warriors) {
      const stands = march.status === Status.STATIONED && !march.until && !march.grail && healthOf(march) > 0;
      if (stands && Math.random() < CHANCE_TO_SET_OUT) setOut(server, march);
    }
  }
});
