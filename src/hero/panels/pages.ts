import type { ArmyClassData } from '../troops/ArmyClassData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { PageHost, UnitPage } from './shared/UnitPage';

export type HeroPage = UnitPage<HeroDataClass>;
export type TroopPage = UnitPage<ArmyClassData>;

/** Pages of heroes by the function that opens them. */
export const heroPages = new Map<number, (host: PageHost) => HeroPage>();
/** Pages of troop types by tab: level, star, refinement, support, phantoms. */
export const troopPages = new Map<number, (host: PageHost) => TroopPage>();
