import { GameEventType } from '../../core/GameEventType';
import { VipData } from '../../shop/VipData';

/** What the council of war knows of a mode. `part` is 0 or 1 for the two halves of the endless trial, -1 for both. */
interface InteriorMode {
  /** What sells further attempts. */
  purchase?: number;
  /** Attempts that are left today; `all`: as if everything were bought that may be bought. */
  left(part: number, all: boolean): number;
  /** Whether it can be swept now. */
  canSweep(part: number): boolean;
  /** Whether the player has come far enough to sweep it at all. */
  hasProgress(part: number): boolean;
  /** The stage that is swept when the player has chosen none. */
  stage?(): number;
  /** Nobody chooses the stage: it is the one of the day. */
  isFresh?: boolean;
  /** Sweeps after so many purchases, where a purchase is not one more attempt. */
  sweeps?(stage: number, purchases: number): number;
  /** Fields behind the count. */
  more?: string;
  /** What a sweep needs besides, such as teams; nothing when they cannot be had. */
  teams?(sweeps: number): string | null;
  /** So many sweeps would bring more than can be kept. */
  overflows?(sweeps: number): boolean;
}

/** By row of the council's table. Each mode adds itself. */
export const interiorModes = new Map<number, InteriorMode>();

/** A mode whose attempts are those of a purchase. */
export const byAttempts = (
  purchase: number,
  mode: Omit<InteriorMode, 'purchase' | 'left' | 'hasProgress'> & Partial<InteriorMode>,
): InteriorMode => ({
  purchase,
  left: (_part, all) => VipData.getSurplusValue(purchase, all),
  hasProgress: mode.canSweep,
  ...mode,
});

/** What changes how often the modes can be played, and what that costs. */
export const MODE_CHANGES = [
  GameEventType.ACTIVITY_PRIVILEGE,
  GameEventType.FB_INTERIOR_UPDATE,
  GameEventType.INSTANCE_YXYZ_UPDATE,
  GameEventType.INSTANCE_WJSL_UPDATE,
  GameEventType.VIP_PURCHASE_UPDATE,
  GameEventType.INSTANCE_WJSL_ELITE_UPDATE,
  GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE,
  GameEventType.INSTANCE_XB_UPDATE,
  GameEventType.LEGION_BOSS_STATUS_UP,
];
