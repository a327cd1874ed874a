import type { ArmyClassData } from '../troops/ArmyClassData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import type { PageHost, UnitPage } from './shared/UnitPage';

export type HeroPage = UnitPage<HeroDataClass>;
export type TroopPage = UnitPage<ArmyClassData>;

/** Functions that create the pages of heroes, by the `FunctionManageIdx` of the game feature that unlocks the page. */
export const heroPages = new Map<number, (host: PageHost) => HeroPage>();
/**
 * Functions that create the pages of troop types, by tab number: 0 level, 1 star, 2 refinement, 3 support, 4 phantom
 * cards.
 */
export const troopPages = new Map<number, (host: PageHost) => TroopPage>();
