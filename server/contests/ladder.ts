import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { isComputerPlayer } from '../core/uids';
import { LAST_PLACE, stageLevel } from '../../src/pvp/arenaRules';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { countComputerPlayers, computerPlayerAt } from '../lords/lords';
import type { Player } from '../core/Player';
import { runSteps, type Steps } from '../core/seconds';
import { setting } from '../core/tables';
import { climberOf } from './climber';

// The ladders (rankings) of the arena, one for each stage. Computer players get their places by their power.

export const STAGES = 4;
export const OPPONENTS_OFFERED = 5;

interface Stage {
  /** Uids of the players in this stage (league) of the arena, the best place first. */
  places: number[];
}

interface Ladders {
  stages: Stage[];
  /** Number of computer players that have been placed so far. */
  lords: number;
}

const emptyLadders = (): Ladders => ({ stages: Array.from({ length: STAGES }, () => ({ places: [] })), lords: 0 });
const changeLadders = ({ world }: GameServer): Ladders => world.slice('arena', emptyLadders);

const readLadders = ({ world }: GameServer): Readonly<Ladders> => world.look('arena', emptyLadders) as Ladders;

/** Places each computer player that was created since the last call. */
export function* placeComputerPlayers(server: GameServer): Steps {
  while (readLadders(server).lords < countComputerPlayers(server)) {
    const ladders = changeLadders(server);
    placeByPower(ladders.stages, computerPlayerAt(server, ladders.lords++), server);
    yield;
  }
}

/** The ladders (rankings) of all arena stages. New computer players are placed first. */
export function laddersOf(server: GameServer): readonly Stage[] {
  if (readLadders(server).lords < countComputerPlayers(server)) runSteps(placeComputerPlayers(server));
  return readLadders(server).stages;
}

const levels = () => setting(Setting.RISE_LEVELS);
const powerOf = (server: GameServer, uid: number) => attributesOf(server.playerByUid(uid)!)[POWER];

/**
 * Empties all ladders (the rankings of the arena's stages). Computer players are placed again when a ladder is read
 * next.
 */
export function clearLadders(server: GameServer): void {
  Object.assign(changeLadders(server), emptyLadders());
}

/** Places a computer player by its power, in the highest stage that its level allows. */
function placeByPower(stages: Stage[], computerPlayer: Player, server: GameServer): void {
  if (!isOpen(computerPlayer, FunctionManageIdx.HOME_ARENA)) return;
  const { [LEVEL]: level, [POWER]: power } = attributesOf(computerPlayer);
  let stage = STAGES;
  while (stage > 1 && level < stageLevel(levels(), stage)) stage--;
  climberOf(computerPlayer).stage = stage;
  const { places: uidsByPlace } = stages[stage - 1];
  const playersAbove = countStronger(server, uidsByPlace, power);
  uidsByPlace.splice(playersAbove, 0, computerPlayer.uid);
  if (uidsByPlace.length > LAST_PLACE) removeLastComputerPlayer(uidsByPlace);
}

/**
 * Number of players with at least this power in a list that begins with the strongest one. Found by bisection, because
 * each new computer player is placed in this way.
 */
function countStronger(server: GameServer, uids: readonly number[], power: number): number {
  // The number is at least `least` and at most `most`.
  let least = 0;
  let most = uids.length;
  while (least < most) {
    const middle = (least + most) >> 1;
    const isStronger = powerOf(server, uids[middle]) >= power;
    if (isStronger) least = middle + 1;
    else most = middle;
  }
  return least;
}

/** Removes the computer player with the lowest place. */
function removeLastComputerPlayer(places: number[]): void {
  const last = places.findLastIndex(isComputerPlayer);
  if (last >= 0) places.splice(last, 1);
}

/**
 * Adds a player at the end of a ladder. If the ladder is full, a player replaces the last computer player, and a
 * computer player is not added.
 */
function addAtEnd(places: number[], uid: number): void {
  if (places.length >= LAST_PLACE && !isComputerPlayer(uid)) removeLastComputerPlayer(places);
  if (places.length < LAST_PLACE) places.push(uid);
}

/** Gives the last place to a player who is not on the ladder. */
export function restoreLostPlace(server: GameServer, stage: number, uid: number): void {
  if (!placeOf(server, stage, uid)) addAtEnd(changeLadders(server).stages[stage - 1].places, uid);
}

/** The player's place in a stage, from 1 on. 0 if he has none. */
export const placeOf = (server: GameServer, stage: number, uid: number): number =>
  laddersOf(server)[stage - 1].places.indexOf(uid) + 1;

/** Whether the winner of a battle gets the loser's place. A winner without a place always gets one. */
export const improvesPlace = (winnerPlace: number, loserPlace: number): boolean =>
  !winnerPlace || (loserPlace > 0 && loserPlace < winnerPlace);

/**
 * Gives the winner the loser's place if it is better than his own, and the loser the winner's old place. If the winner
 * had no place, the loser moves to the end of the ladder.
 */
export function takePlace(server: GameServer, stage: number, winner: number, loser: number): void {
  const [winnerPlace, loserPlace] = [winner, loser].map((uid) => placeOf(server, stage, uid));
  if (!improvesPlace(winnerPlace, loserPlace)) return;
  const { places } = changeLadders(server).stages[stage - 1];
  if (loserPlace) places[loserPlace - 1] = winner;
  if (winnerPlace) places[winnerPlace - 1] = loser;
  else addAtEnd(places, loserPlace ? loser : winner);
}

/** Removes a player from the ladder of a stage. He begins the next stage without a place. */
export function leaveLadder(server: GameServer, stage: number, uid: number): void {
  const place = placeOf(server, stage, uid);
  if (place) changeLadders(server).stages[stage - 1].places.splice(place - 1, 1);
}

/** Removes players who have moved up from the ladders of their earlier stages. Older versions left them there. */
export function clearOldPlaces(server: GameServer): void {
  laddersOf(server).forEach(({ places: uids }, i) => {
    const stage = i + 1;
    const hasMovedUp = (uid: number) => !isComputerPlayer(uid) && climberOf(server.playerByUid(uid)!).stage !== stage;
    for (const uid of uids.filter(hasMovedUp)) leaveLadder(server, stage, uid);
  });
}

/** Number of offered opponents whose place is better than the player's. */
const BETTER_OPPONENTS = 4;
/** Size of the range of places from which each opponent is chosen. */
const stepFor = (place: number) => Math.max(1, Math.ceil(place * 0.04));

/** The best place that is offered to a player on `place` (0 for none). */
export function bestOfferedPlace(place: number, length: number): number {
  const ownPlace = place || length + 1;
  return Math.max(1, ownPlace - BETTER_OPPONENTS * stepFor(ownPlace));
}

/**
 * Chooses the places of the opponents for a player on `place` (0 for none): four better ones and a worse one. The worse
 * his place, the further apart they are.
 */
export function chooseOpponentPlaces(place: number, length: number, random: () => number): number[] {
  const ownPlace = place || length + 1;
  // Each opponent is chosen from a range of `step` places: four ranges above the player's place, and one below it.
  const step = stepFor(ownPlace);
  const bestPlace = ownPlace - BETTER_OPPONENTS * step;
  const betterRanges = Array.from({ length: BETTER_OPPONENTS }, (_, i) => bestPlace + i * step);
  const worseRange = ownPlace + 1;
  const chosen = [...betterRanges, worseRange].map((firstPlace) => firstPlace + Math.floor(random() * step));
  const isOpponentPlace = (candidate: number) => candidate > 0 && candidate <= length && candidate !== ownPlace;
  const offered = chosen.filter(isOpponentPlace);
  // Near the first and the last place some of the chosen places don't exist. Take the nearest others instead.
  for (let distance = 1; distance <= length && offered.length < OPPONENTS_OFFERED; distance++)
    for (const near of [ownPlace - distance, ownPlace + distance])
      if (offered.length < OPPONENTS_OFFERED && isOpponentPlace(near) && !offered.includes(near)) offered.push(near);
  return offered.sort((a, b) => a - b);
}
