import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { isComputerPlayer } from '../core/uids';
import { LAST_PLACE, stageLevel, LAST_STAGE, STAGES } from '../../src/pvp/arena/arenaRules';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { countComputerPlayers, computerPlayerAt } from '../lords/computerPlayers';
import { existingPlayer, type Player } from '../core/Player';
import { runSteps, type Steps } from '../core/seconds';
import { setting } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';
import { climberOf } from './climber';

// The ladders (rankings) of the arena. It has four stages, each with its own ladder: a list of uids, the best place
// first. A player who beats one above him takes his place (`takePlace`). Computer players get their first place by
// their power.

interface Stage {
  /** Uids of the players in this stage (league) of the arena, the best place first. */
  places: number[];
}

interface Ladders {
  stages: Stage[];
  /** Number of computer players that have been placed so far. */
  lords: number;
}

const emptyLadders = (): Ladders => ({ stages: STAGES.map(() => ({ places: [] })), lords: 0 });

const changeLadders = ({ world }: GameServer): Ladders => world.slice('arena', emptyLadders);

const readLadders = ({ world }: GameServer): DeepReadonly<Ladders> => world.look('arena', emptyLadders);

/** The ladders (rankings) of all arena stages. New computer players are placed first. */
export function laddersOf(server: GameServer): DeepReadonly<Stage[]> {
  if (readLadders(server).lords < countComputerPlayers(server)) runSteps(placeComputerPlayers(server));
  return readLadders(server).stages;
}

/**
 * Empties all ladders (the rankings of the arena's stages). Computer players are placed again when a ladder is read
 * next.
 */
export function clearLadders(server: GameServer): void {
  Object.assign(changeLadders(server), emptyLadders());
}

// Places of players

/** The player's place in a stage (league), from 1 on. 0 if he has none. */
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

/** Gives the last place to a player who is not on the ladder. */
export function restoreLostPlace(server: GameServer, stage: number, uid: number): void {
  if (!placeOf(server, stage, uid)) addAtEnd(changeLadders(server).stages[stage - 1].places, uid);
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
    const hasMovedUp = (uid: number) =>
      !isComputerPlayer(uid) && climberOf(existingPlayer(server, uid)).stage !== stage;
    for (const uid of uids.filter(hasMovedUp)) leaveLadder(server, stage, uid);
  });
}

/**
 * Adds a player at the end of a ladder. If the ladder is full, a player replaces the last computer player, and a
 * computer player is not added.
 */
function addAtEnd(places: number[], uid: number): void {
  if (places.length >= LAST_PLACE && !isComputerPlayer(uid)) removeLastComputerPlayer(places);
  if (places.length < LAST_PLACE) places.push(uid);
}

/** Removes the computer player with the lowest place. */
function removeLastComputerPlayer(places: number[]): void {
  const last = places.findLastIndex(isComputerPlayer);
  if (last >= 0) places.splice(last, 1);
}

// First places of computer players

/** Places each computer player that was created since the last call. */
export function* placeComputerPlayers(server: GameServer): Steps {
  while (readLadders(server).lords < countComputerPlayers(server)) {
    const ladders = changeLadders(server);
    placeByPower(ladders.stages, computerPlayerAt(server, ladders.lords++), server);
    yield;
  }
}

/** Places a computer player by its power, in the highest stage that its level allows. */
function placeByPower(stages: Stage[], computerPlayer: Player, server: GameServer): void {
  if (!isOpen(computerPlayer, FunctionManageIdx.HOME_ARENA)) return;
  const { [LEVEL]: level, [POWER]: power } = attributesOf(computerPlayer);
  let stage: number = LAST_STAGE;
  while (stage > 1 && level < stageLevel(setting(Setting.RISE_LEVELS), stage)) stage--;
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
    const isStronger = attributesOf(existingPlayer(server, uids[middle]))[POWER] >= power;
    if (isStronger) least = middle + 1;
    else most = middle;
  }
  return least;
}
