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

export const STAGES = 4;
export const OFFERED = 5;

interface Stage {
  /** Uids, the first place first. */
  places: number[];
}

interface Ladders {
  stages: Stage[];
  /** How many of the world's lords have been seated. */
  lords: number;
}

const empty = (): Ladders => ({ stages: Array.from({ length: STAGES }, () => ({ places: [] })), lords: 0 });
const change = ({ world }: GameServer): Ladders => world.slice('arena', empty);

const known = ({ world }: GameServer): Readonly<Ladders> => world.look('arena', empty) as Ladders;

/** Gives those of the world's lords a place who have come lately. */
export function* seatLords(server: GameServer): Steps {
  while (known(server).lords < countComputerPlayers(server)) {
    const own = change(server);
    seat(own.stages, computerPlayerAt(server, own.lords++), server);
    yield;
  }
}

/** The ladders of all stages, with every lord of the world who is strong enough. */
export function laddersOf(server: GameServer): readonly Stage[] {
  if (known(server).lords < countComputerPlayers(server)) runSteps(seatLords(server));
  return known(server).stages;
}

const levels = () => setting(Setting.RISE_LEVELS);
const powerOf = (server: GameServer, uid: number) => attributesOf(server.playerByUid(uid)!)[POWER];

/** Everybody begins anew, in the order in which he is looked for. */
export function clearLadders(server: GameServer): void {
  Object.assign(change(server), empty());
}

/** A lord begins in the highest stage that his level opens, among those who are as strong as he is. */
function seat(stages: Stage[], lord: Player, server: GameServer): void {
  if (!isOpen(lord, FunctionManageIdx.HOME_ARENA)) return;
  const level = attributesOf(lord)[LEVEL];
  let stage = STAGES;
  while (stage > 1 && level < stageLevel(levels(), stage)) stage--;
  climberOf(lord).stage = stage;
  const { places } = stages[stage - 1];
  const power = attributesOf(lord)[POWER];
  let from = 0;
  let to = places.length;
  while (from < to) {
    const middle = (from + to) >> 1;
    if (powerOf(server, places[middle]) >= power) from = middle + 1;
    else to = middle;
  }
  places.splice(from, 0, lord.uid);
  if (places.length > LAST_PLACE) makeRoom(places);
}

/** The last of the world's lords leaves the ladder. */
function makeRoom(places: number[]): void {
  const last = places.findLastIndex(isComputerPlayer);
  if (last >= 0) places.splice(last, 1);
}

/** To the end of a ladder; on a full one lords make room for players. */
function append(places: number[], uid: number): void {
  if (places.length >= LAST_PLACE && !isComputerPlayer(uid)) makeRoom(places);
  if (places.length < LAST_PLACE) places.push(uid);
}

/** Gives a player who once had a place and has none the last one. */
export function takeBack(server: GameServer, stage: number, uid: number): void {
  if (!placeOf(server, stage, uid)) append(change(server).stages[stage - 1].places, uid);
}

/** From 1 on, 0 for none. */
export const placeOf = (server: GameServer, stage: number, uid: number): number =>
  laddersOf(server)[stage - 1].places.indexOf(uid) + 1;

/** Whether a victory brings a place: any to whoever has none, else only a better one. */
export const bringsPlace = (own: number, other: number): boolean => !own || (other > 0 && other < own);

/** The winner takes the place of whom he has beaten, if it is better than his own; who had none leaves the other the end of the ladder. */
export function takePlace(server: GameServer, stage: number, winner: number, loser: number): void {
  const [own, other] = [winner, loser].map((uid) => placeOf(server, stage, uid));
  if (!bringsPlace(own, other)) return;
  const { places } = change(server).stages[stage - 1];
  if (other) places[other - 1] = winner;
  if (own) places[own - 1] = loser;
  else append(places, other ? loser : winner);
}

/** Leaves the stage for the next one, where he begins without a place. */
export function rise(server: GameServer, stage: number, uid: number): void {
  const own = placeOf(server, stage, uid);
  if (own) change(server).stages[stage - 1].places.splice(own - 1, 1);
}

/** Old worlds may still hold places that players have left for the next stage. */
export function clearOldPlaces(server: GameServer): void {
  laddersOf(server).forEach(({ places }, i) => {
    const left = places.filter((uid) => !isComputerPlayer(uid) && climberOf(server.playerByUid(uid)!).stage !== i + 1);
    for (const uid of left) rise(server, i + 1, uid);
  });
}

/** Places above the own one come from so many steps. */
const STEPS_UP = 4;
const stepFrom = (own: number) => Math.max(1, Math.ceil(own * 0.04));

/** The highest place that somebody is offered who stands on `place`, 0 for none. */
export function highestFrom(place: number, length: number): number {
  const own = place || length + 1;
  return Math.max(1, own - STEPS_UP * stepFrom(own));
}

/** Four places above the own one, the further apart the longer the way up is, and one below. */
export function placesAround(place: number, length: number, random: () => number): number[] {
  const own = place || length + 1;
  const step = stepFrom(own);
  const chosen = new Set<number>();
  for (let i = STEPS_UP; i > 0; i--) chosen.add(own - i * step + Math.floor(random() * step));
  chosen.add(own + 1 + Math.floor(random() * step));
  const wanted = Math.min(OFFERED, length - Number(place > 0));
  const isFree = (at: number) => at > 0 && at <= length && at !== own;
  const offered = [...chosen].filter(isFree);
  for (let distance = 1; offered.length < wanted; distance++)
    for (const near of [own - distance, own + distance])
      if (offered.length < wanted && isFree(near) && !offered.includes(near)) offered.push(near);
  return offered.sort((a, b) => a - b);
}
