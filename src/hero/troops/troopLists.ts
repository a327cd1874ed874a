import { ActivityLogic } from '../../activity/ActivityLogic';
import { ListingRule } from '../ListingRule';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { ArmyClassData } from './ArmyClassData';
import { heroesById } from '../heroes/ownHeroes';
import { byPower, getCamp, suits } from './ownTroops';
import { type ActivationCost, beActived, canActive, getFragmentNum } from './troopActivation';
import { getRedPoiforStar } from './troopStars';

// Lists of troop types, as players see them. `islock` of a troop type says whether the player owns it (1), can activate
// it now (2), or cannot yet (0). Some types stay hidden until a recruitment activity offers them or the player has a
// certain hero.

type Id = number | string;

/** Ways to activate a troop type: `ActivationCost.itemType`. */
const ITEM = 3;
const TECHNOLOGY = 6;
/** Value of `funid` of the fragments that decide the place of a troop type with several ways to activate it. */
const SPECIAL_FRAGMENT = 2;
/** Values of `islock` for troop types that the player does not own. */
const NOT_OWNED = 0;
const READY = 2;
/** Setting with the VIP level from which some troop types are shown. */
const VIP_LEVEL_SETTING = 105028;

/** Order of troop types in lists, by how the player can activate them. */
enum ActivationRank {
  ITEM = 1,
  TECHNOLOGY = 3,
  /** The player has too few fragments, or there is no known way. */
  OTHER = 4,
}

/** Recruitment activities that offer troop types. */
enum RecruitmentMode {
  LIMITED_TIME,
  HERO,
}

/**
 * Ids of the troop types that recruitment activities offer now or have offered before, and of the historical troops
 * (column `army2`) of the player's heroes.
 */
export const featured: number[] = [];

/** All troop types. `islock` says whether they can be activated now. */
export function getMData(): ArmyClassData[] {
  const troops = TemplateReader.getTemplateArray(TemplateReader.ARMY).flatMap((row) => getCamp(row.id) ?? []);
  OwnHero(troops);
  return troops;
}

/** Visible troop types with this `islock`: 0 not owned, 1 owned, 2 ready to be activated. */
export function getCampByType(job: Id, state: number, country: Id = 0): ArmyClassData[] {
  return getMData()
    .filter((troop) => troop.islock === state && suits(troop, job, country) && isVisible(troop))
    .sort(sortArmy);
}

export function getCampAllCanSee(): ArmyClassData[] {
  return getMData().filter((troop) => isVisible(troop));
}

export function getIsShowCamp(armyId: Id): boolean {
  const troop = getCamp(armyId);
  if (!troop) return false;
  OwnHero([troop]);
  return isVisible(troop);
}

/** Whether a recruitment activity offers a troop type now or has offered it before. */
export function getIsShowAct(armyId: Id, mode = RecruitmentMode.LIMITED_TIME): boolean {
  const isLimitedTime = mode === RecruitmentMode.LIMITED_TIME;
  const panel = isLimitedTime ? PanelManageIdx.ACTIVITY_RECRUIT : PanelManageIdx.ACTIVITY_HERO_RECRUIT;
  const isRunning = !!ActivityLogic.inst.getDataByPanelID(panel);
  if (isRunning && isLimitedTime) addFeatured(ActivityLogic.getActivityTimelimitRecruitArmyID());
  else if (isRunning) addFeatured(ActivityLogic.getActivityGodRecruitArmyID());
  return featured.includes(Number(armyId));
}

/**
 * Adds the historical troops (`army2`) of the player's heroes to `featured`. Returns whether `featured` contains the
 * troop type.
 */
export function isShow_HistoricalAct(armyId: Id): boolean {
  for (const id of Object.keys(heroesById))
    addFeatured(Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.army2));
  return featured.includes(Number(armyId));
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

/** Updates `islock` of the troop types that the player does not own. */
function OwnHero(troops: readonly ArmyClassData[]): void {
  for (const troop of troops) if (!troop.uid) troop.islock = canActive(beActived(troop.armyData)) ? READY : NOT_OWNED;
}

/** Whether lists show a troop type. Those that the player owns or can activate are always shown. */
function isVisible(troop: ArmyClassData): boolean {
  const isOwnedOrReady = troop.islock > 0;
  if (isOwnedOrReady) return true;
  switch (Number(troop.armyData.isShow)) {
    case ListingRule.ALWAYS:
      return true;
    case ListingRule.VIP:
      return CharData.vipLv >= numberSetting(VIP_LEVEL_SETTING);
    case ListingRule.FEATURED:
      // A recruitment activity offers the troops now or has offered them before, or one of the player's heroes has them
      // as his historical troops.
      return getIsShowAct(troop.id) || getIsShowAct(troop.id, RecruitmentMode.HERO) || isShow_HistoricalAct(troop.id);
    default:
      return false;
  }
}

function addFeatured(armyId: number): void {
  if (armyId && !featured.includes(armyId)) featured.push(armyId);
}
