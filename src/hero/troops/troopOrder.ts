import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { ArmyClassData } from './ArmyClassData';
import { byPower } from './ownTroops';
import { type ActivationCost, beActived, getFragmentNum } from './troopActivation';
import { getRedPoiforStar } from './troopStars';

// Sorts troop types for lists. `sortArmy` begins with those that are the easiest to activate, `sortCampNew` with those that
// can gain a star.

/** Ways to activate a troop type: `ActivationCost.itemType`. */
const ITEM = 3;
const TECHNOLOGY = 6;
/** Value of `funid` of the fragments that decide the place of a troop type with several ways to activate it. */
const SPECIAL_FRAGMENT = 2;

/** Order of troop types in lists, by how the player can activate them. */
enum ActivationRank {
  ITEM = 1,
  TECHNOLOGY = 3,
  /** The player has too few fragments, or there is no known way. */
  OTHER = 4,
}

/** Troop types that are the easiest to activate come first, then those with the most fragments, then the strongest. */
export function sortArmy(a: ArmyClassData, b: ArmyClassData): number {
  return (
    sortByActive(beActived(a.armyData)) - sortByActive(beActived(b.armyData)) ||
    getFragmentNum(b.armyData) - getFragmentNum(a.armyData) ||
    byPower(a, b)
  );
}

/** Troop types that can gain a star come first, then those ready to be activated, then those with a hero. */
export function sortCampNew(a: ArmyClassData, b: ArmyClassData): number {
  const canGainStar = (troop: ArmyClassData) =>
    Number(troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL && getRedPoiforStar(troop.star, troop));
  const hasHero = (troop: ArmyClassData) => Number(troop.ithero > 0);
  const [isGainingA, isGainingB] = [canGainStar(a), canGainStar(b)];
  if (isGainingA !== isGainingB) return isGainingB - isGainingA;
  const strongestFirst = isGainingA ? b.power - a.power : 0;
  return strongestFirst || b.islock - a.islock || hasHero(b) - hasHero(a) || byPower(a, b);
}

/** Rank of a troop type in lists, by how the player can activate it: with items, with a technology, or otherwise. */
export function sortByActive(costs: readonly ActivationCost[]): number {
  const isItemOnlyWay = costs.length === 1 && costs[0].itemType === ITEM;
  if (isItemOnlyWay) return ActivationRank.ITEM;
  const decisiveCost = costs.find((cost) => cost.itemType === TECHNOLOGY || isSpecialFragment(cost));
  if (!decisiveCost) return ActivationRank.OTHER;
  const { itemType, itemId, itemNum: neededCount } = decisiveCost;
  if (itemType === TECHNOLOGY) return rankOfTechnology(itemId);
  const hasEnoughFragments = CharData.getResValue(itemId) >= neededCount;
  return hasEnoughFragments ? ActivationRank.ITEM : ActivationRank.OTHER;
}

function rankOfTechnology(stepId: number): ActivationRank {
  const exists = !!TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, stepId);
  return exists ? ActivationRank.TECHNOLOGY : ActivationRank.OTHER;
}

/** Whether a troop type needs fragments of the kind `SPECIAL_FRAGMENT`. */
function isSpecialFragment({ itemType, itemId }: ActivationCost): boolean {
  if (itemType !== ITEM) return false;
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  return Number(item?.type) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && Number(item?.funid) === SPECIAL_FRAGMENT;
}
