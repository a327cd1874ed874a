import { ManageBasis } from '../core/ManageBasis';
import { Truce } from './cityRules';

/** Cities rest by their own hours, by those of the dynasty's war, and while servers fight each other. */
export const TRUCES: readonly ((mode?: 0 | 1 | 2) => Truce)[] = [
  (mode) => ManageBasis.CityData?.getTruceState(mode) ?? Truce.FREE,
  (mode) => ManageBasis.classes.DynastyLogic?.getDynastyTruceState(mode) ?? Truce.FREE,
  (mode) => ManageBasis.FourServerWarLogic?.inst.getTruceState(mode) ?? Truce.FREE,
];

export const isTruce = (): boolean => TRUCES.some((truce) => truce() === Truce.RESTS);
