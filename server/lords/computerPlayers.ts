import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { FIRST_COMPUTER_PLAYER } from '../core/uids';
import { attributesOf, POWER } from '../player/attributes';
import { simulationOf } from './presence';

// Finds computer players: all, a random one, or a random one that fits. They are numbered from 0 in the order in which
// they were created.

/** The number of computer players that exist so far. */
export const countComputerPlayers = (server: GameServer): number => simulationOf(server).count;

export const computerPlayerAt = (server: GameServer, index: number): Player =>
  existingPlayer(server, FIRST_COMPUTER_PLAYER + index);
/** All computer players that exist so far. A new world needs some seconds to create them. */
export function computerPlayersOf(server: GameServer): Player[] {
  return Array.from({ length: countComputerPlayers(server) }, (_, i) => computerPlayerAt(server, i));
}

/** A random computer player, or null if the world has none. */
export function anyComputerPlayer(server: GameServer, random: () => number): Player | null {
  const count = countComputerPlayers(server);
  return count ? computerPlayerAt(server, Math.floor(random() * count)) : null;
}

const MAX_TRIES = 50;

/** A random computer player for whom `fits` returns true. Null if the world has none, or after `MAX_TRIES` misses. */
export function findComputerPlayer(
  server: GameServer,
  random: () => number,
  fits: (computerPlayer: Player) => boolean,
): Player | null {
  for (let i = 0; i < MAX_TRIES; i++) {
    const computerPlayer = anyComputerPlayer(server, random);
    if (!computerPlayer || fits(computerPlayer)) return computerPlayer;
  }
  return null;
}

/**
 * Number of computer players from which the average power is computed. Their power differs by a large factor, so the
 * average of a smaller sample would often be wrong by a fifth.
 */
const SAMPLE_SIZE = 300;
/** The average power of computer players for whom `fits` returns true; 0 if the world has none. */
export function meanPower(
  server: GameServer,
  random: () => number,
  fits: (computerPlayer: Player) => boolean = () => true,
): number {
  const sample = Array.from({ length: SAMPLE_SIZE }, () => findComputerPlayer(server, random, fits));
  const powers = sample.flatMap((computerPlayer) => (computerPlayer ? attributesOf(computerPlayer)[POWER] : []));
  return powers.length ? powers.reduce((sum, power) => sum + power, 0) / powers.length : 0;
}
