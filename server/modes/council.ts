import { FBInteriorID } from '../../src/pve/council/interiorRules';
import type { Context } from '../core/Context';

interface CouncilSweep {
  /** Id of the purchase that the council makes when attempts run out. */
  purchase?: number;
  /**
   * Whether the player has too little for the next sweep (a victory without a battle). Only for modes whose sweeps use
   * up something other than attempts.
   */
  isShort?(context: Context, choice: readonly string[]): boolean;
  /**
   * Sweeps once by the rules of the mode's own window, gives the rewards and returns them. Refuses when nothing can be
   * swept. `choice` holds the player's settings for this mode, first the stage. `part` is 1 for the second part of the
   * endless trial, otherwise 0.
   */
  sweep(context: Context, choice: readonly string[], part: number): string;
}

/** Modes that the council of war can sweep (win again without a battle). Each mode registers itself. */
export const councilSweeps = new Map<FBInteriorID, CouncilSweep>();
