import { FBInteriorID } from '../../src/pve/council/interiorRules';
import type { Context } from '../core/Context';

export interface CouncilSweep {
  /** Id of the purchase that the council makes when attempts run out. */
  purchase?: number;
  /**
   * Whether the player has too little for the next sweep (a victory without a battle). Only for modes whose sweeps use
   * up something other than attempts.
   */
  isShort?(context: Context, choice: readonly string[]): boolean;
  /**
   * Sweeps once by the rules of the mode's own window and returns the rewards, or refuses. `choice` holds the player's
   * settings, first the stage. `part` is 1 only for the second part of the endless trial.
   */
  sweep(context: Context, choice: readonly string[], part: number): string;
}

/** Modes that the council of war can sweep (win again without a battle). Each mode registers itself. */
export const councilSweeps = new Map<FBInteriorID, CouncilSweep>();
