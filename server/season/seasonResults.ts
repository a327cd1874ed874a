import type { GameServer } from '../core/GameServer';
import type { Shared } from './seasonProgress';

// The results of past seasons.

/** Result of a past season: the place of this server, and the leader of each ranking. */
export interface SeasonResult {
  place: number;
  best: { type: number; realm: number; name: string; value: number }[];
}

/**
 * Results of past seasons by number. `shared` is the final progress of the servers, which decides whether goals that
 * were not claimed in time are still rewarded.
 */
export const seasonResults = ({ world }: GameServer) =>
  world.slice<{ all: Record<number, SeasonResult>; shared?: Record<number, Shared> }>('seasonsEnded', () => ({
    all: {},
  }));
