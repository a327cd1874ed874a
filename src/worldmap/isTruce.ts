import { ManageBasis } from '../core/ManageBasis';
import { Truce } from './cityRules';

/** Cities rest in the dynasty's war, while servers fight each other, and by their own hours. */
export const TRUCES: readonly ((mode?: 0 | 1 | 2) => Truce)[] = [
  (mode) => ManageBasis.classes.DynastyLogic?.getDynastyTruceState(mode) ?? Truce.FREE,
  (mode) => ManageBasis.FourServerWarLogic?.inst.getTruceState(mode) ?? Truce.FREE,
  (mode) => ManageBasis.CityData?.getTruceState(mode) ?? Truce.FREE,
];

export const isTruce = (): boolean => TRUCES.some((truce) => truce() === Truce.RESTS);
