import type { Player } from '../core/Player';
import { row } from '../core/tables';

// The war drum of a player and its scores: pieces of music whose voices he unlocks for attribute bonuses. `warDrum` and
// `warDrumScores` have the requests.

interface Drum {
  level: number;
  scores: Score[];
  resets: { at: number; count: number };
}

export interface Score {
  open: boolean;
  /** Number of completed steps. Ten steps make a star. */
  step: number;
  /** 1 for each voice of the current step that is unlocked, else 0. */
  voices: number[];
}

const SCORES = 6;
const VOICES = 6;
export const noVoices = (): number[] => Array.from({ length: VOICES }, () => 0);

export const drumOf = (player: Player): Drum =>
  player.slice('drum', () => ({
    level: 0,
    scores: Array.from({ length: SCORES }, (_, i) => ({ open: i === 0, step: 0, voices: noVoices() })),
    resets: { at: 0, count: 0 },
  }));

export const scoreRow = (score: number, step: number) => row('MUSICSCORE', 1000 * (score + 1) + step);
