import type { ArmyClassData } from '../ArmyClassData';
import type { HeroDataClass } from '../HeroDataClass';
import type { PageHost, UnitPage } from './shared/UnitPage';

// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type HeroPage = UnitPage<HeroDataClass, any>;
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type TroopPage = UnitPage<ArmyClassData, any>;

/** Pages of heroes by the function that opens them. */
export const heroPages = new Map<number, (host: PageHost) => HeroPage>();
/** Pages of troop types by tab: level, star, refinement, support, phantoms. */
export const troopPages = new Map<number, (host: PageHost) => TroopPage>();
