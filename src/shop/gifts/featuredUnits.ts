import {
  getActivityGodRecruitArmyID,
  getActivityGodRecruitHeroID,
  getActivityTimelimitRecruitArmyID,
} from '../../activity/featured';
import { getArmyFromKaku } from '../../recruit/poolContents';
import { isLimitedHeroInSenior } from '../../recruit/limitedHero';
import { POOL_KINDS, UnitGrade } from '../../recruit/poolRules';
import { PubLogic } from '../../recruit/PubLogic';
import { PubTab } from '../../recruit/PubTab';

// Gifts can advertise the hero and the troop type that the tavern (where heroes are recruited) shows at present.

/** Placeholder in the gifts' table for the hero or troop type of the tavern. */
const FEATURED = 'pub';
const DEFAULT_HERO = 1023;
const DEFAULT_TROOP = 109;

/** Hero of a recruitment event, otherwise the one that the tavern shows. */
export function heroOfTavern(): number {
  const eventHero = isLimitedHeroInSenior() ? getActivityGodRecruitHeroID() : 0;
  return eventHero || PubLogic.inst.m_randomHero || DEFAULT_HERO;
}

/** Troop type of a recruitment event, otherwise the one that the tavern shows. If there is none yet, chooses it now. */
export function troopOfTavern(): number {
  const eventTroop = getActivityTimelimitRecruitArmyID() || getActivityGodRecruitArmyID();
  if (eventTroop) return eventTroop;
  const tavern = PubLogic.inst;
  if (!tavern.m_randomArmy) {
    const bestTroops = getArmyFromKaku(POOL_KINDS[PubTab.Army_Senior], UnitGrade.SSS);
    tavern.m_randomArmy = bestTroops[Math.floor(Math.random() * bestTroops.length)] ?? 0;
  }
  return tavern.m_randomArmy || DEFAULT_TROOP;
}

/** Id that an argument in the gifts' table means: a hero or troop type by its id, or by the placeholder. */
export const unitIdOf = (argument: string, featured: number): number =>
  argument === FEATURED ? featured : Number(argument);
