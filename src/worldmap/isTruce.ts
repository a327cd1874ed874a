import { ManageBasis } from '../core/ManageBasis';
import { Truce, type TruceMessages } from './cityRules';

/** Causes of a truce between legions: the dynasty war, the war between servers, and the daily hours without war. */
export const TRUCES: readonly ((mode?: TruceMessages) => Truce)[] = [
  (mode) => ManageBasis.classes.DynastyLogic?.getDynastyTruceState(mode) ?? Truce.NONE,
  (mode) => ManageBasis.FourServerWarLogic?.inst.getTruceState(mode) ?? Truce.NONE,
  (mode) => ManageBasis.CityData?.getTruceState(mode) ?? Truce.NONE,
];

export const isTruce = (): boolean => TRUCES.some((truce) => truce() === Truce.ACTIVE);
