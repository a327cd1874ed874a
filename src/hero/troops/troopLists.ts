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

type Id = number | string;

const ITEM = 3;
const TECHNOLOGY = 6;
const READY = 2;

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

/**
 * Whether a recruitment activity offers a troop type now or has offered it before. `mode`: 0 limited-time recruitment,
 * 1 hero recruitment.
 */
export function getIsShowAct(armyId: Id, mode = 0): boolean {
  const activity = ActivityLogic.inst.getDataByPanelID(
    mode === 0 ? PanelManageIdx.ACTIVITY_RECRUIT : PanelManageIdx.ACTIVITY_HERO_RECRUIT,
  );
  if (activity)
    addFeatured(
      mode === 0 ? ActivityLogic.getActivityTimelimitRecruitArmyID() : ActivityLogic.getActivityGodRecruitArmyID(),
    );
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

export function sortArmy(a: ArmyClassData, b: ArmyClassData): number {
  return (
    sortByActive(beActived(a.armyData)) - sortByActive(beActived(b.armyData)) ||
    getFragmentNum(b.armyData) - getFragmentNum(a.armyData) ||
    byPower(a, b)
  );
}

/** Troop types that can gain a star come first, then those ready to be activated, then those with a hero. */
export function sortCampNew(a: ArmyClassData, b: ArmyClassData): number {
  const canRise = (troop: ArmyClassData) =>
    Number(troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL && getRedPoiforStar(troop.star, troop));
  const led = (troop: ArmyClassData) => Number(troop.ithero > 0);
  const rising = canRise(a);
  return (
    canRise(b) - rising || (rising ? b.power - a.power : 0) || b.islock - a.islock || led(b) - led(a) || byPower(a, b)
  );
}

/** Rank of a troop type by its activation: items come before technologies. */
export function sortByActive(costs: readonly ActivationCost[]): number {
  for (const { itemType, itemId, itemNum } of costs) {
    if (itemType === TECHNOLOGY) return TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, itemId) ? 3 : 4;
    if (itemType !== ITEM) continue;
    if (costs.length === 1) return 1;
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
    if (Number(item?.type) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && Number(item?.funid) === 2)
      return CharData.getResValue(itemId) >= itemNum ? 1 : 4;
  }
  return 4;
}

/** Updates `islock` of the troop types that the player does not own. */
function OwnHero(troops: readonly ArmyClassData[]): void {
  for (const troop of troops) if (!troop.uid) troop.islock = canActive(beActived(troop.armyData)) ? READY : 0;
}

function isVisible(troop: ArmyClassData): boolean {
  if (troop.islock) return true;
  switch (Number(troop.armyData.isShow)) {
    case ListingRule.ALWAYS:
      return true;
    case ListingRule.VIP:
      return CharData.vipLv >= numberSetting(105028);
    case ListingRule.FEATURED:
      return getIsShowAct(troop.id) || getIsShowAct(troop.id, 1) || isShow_HistoricalAct(troop.id);
    default:
      return false;
  }
}

function addFeatured(armyId: number): void {
  if (armyId && !featured.includes(armyId)) featured.push(armyId);
}
