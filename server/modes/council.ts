import { FBInteriorID } from '../../src/pve/council/interiorRules';
import type { Context } from '../core/Context';

interface CouncilSweep {
  /** What is sold when no attempt is left. */
  purchase?: number;
  /** Whether the next sweep lacks an attempt, where attempts are not what it takes. */
  isShort?(context: Context, choice: readonly string[]): boolean;
  /**
   * Sweeps once as the mode's own screen does, and gives what it brings; refuses when nothing can be swept. `choice` are the fields that the
   * player has set, the stage first; the endless trial has two parts.
   */
  sweep(context: Context, choice: readonly string[], part: number): string;
}

/** The modes that the council of war can sweep. Each adds itself. */
export const councilSweeps = new Map<FBInteriorID, CouncilSweep>();
