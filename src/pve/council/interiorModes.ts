import { GameEventType } from '../../core/GameEventType';
import { VipData } from '../../shop/vip/VipData';
import { countFields } from './interiorRules';

/** Parts of a game mode that are swept separately. Only the endless trial has normal and elite stages. */
export enum ModePart {
  ALL = -1,
  NORMAL_STAGES,
  ELITE_STAGES,
}

/** Functions that the war council calls to sweep a game mode (rewards without a battle). `part` is a `ModePart`. */
interface InteriorMode {
  /** Type of the purchase that adds attempts. */
  purchase?: number;
  /** Remaining attempts today; with `withPurchases` also those that can still be bought. */
  attemptsLeft(part: number, withPurchases: boolean): number;
  /** Whether the mode can be swept now (gives rewards without a battle). */
  canSweep(part: number): boolean;
  /** Whether the player has made enough progress to sweep this mode. */
  hasProgress(part: number): boolean;
  /** Id of the battle that is swept if the player has not chosen one. */
  stage?(): number;
  /** The player cannot choose which battle is swept: `stage` is always used. */
  isStageFixed?: boolean;
  /**
   * Number of sweeps that are possible after `purchases` purchases. Missing if each purchase adds exactly one sweep.
   */
  sweeps?(stage: number, purchases: number): number;
  /** Default values of the settings that follow the number of attempts to buy, separated by "_". */
  furtherSettings?: string;
  /** Returns the teams for the sweeps, as a text for the request; null if no team can fight. */
  teams?(sweeps: number): string | null;
  /** Whether some rewards of the sweeps would be lost, because the player cannot store more. */
  overflows?(sweeps: number): boolean;
}

/** Modes by their id in the table `FB_INTERIOR`. Each mode adds itself in its `register.ts`. */
export const interiorModes = new Map<number, InteriorMode>();

/** Creates the entry of a mode whose remaining attempts are stored in `VipData` under the type `purchase`. */
export const byAttempts = (
  purchase: number,
  mode: Omit<InteriorMode, 'purchase' | 'attemptsLeft' | 'hasProgress'> & Partial<InteriorMode>,
): InteriorMode => ({
  purchase,
  attemptsLeft: (_part, withPurchases) => VipData.getSurplusValue(purchase, withPurchases),
  hasProgress: mode.canSweep,
  ...mode,
});

/**
 * The settings of a mode until the player changes them: the last stage that can be swept (if the mode has stages), no
 * attempts to buy, and further settings of the hero trials. Their text is "101_0_0_0", for most other modes "0".
 */
export function defaultSettings(id: number): string {
  const { stage: lastStage, furtherSettings } = interiorModes.get(id) ?? {};
  const settings: (number | string)[] = countFields(id).map(() => 0);
  if (lastStage) settings.unshift(lastStage());
  if (furtherSettings) settings.push(furtherSettings);
  return settings.join('_');
}

/** Events that may change the remaining attempts or their price. */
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
