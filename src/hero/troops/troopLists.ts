import { getActivityGodRecruitArmyID, getActivityTimelimitRecruitArmyID } from '../../activity/featured';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ListingRule } from '../ListingRule';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { ArmyClassData } from './ArmyClassData';
import { heroesById } from '../heroes/ownHeroes';
import { getCamp, suits } from './ownTroops';
import { beActived, canActive } from './troopActivation';
import { sortArmy } from './troopOrder';

// Lists of troop types, as players see them. `islock` of a troop type says whether the player owns it (1), can activate
// it now (2), or cannot yet (0). Some types stay hidden until a recruitment activity offers them or the player has a
// certain hero.

type Id = number | string;

/** Values of `islock` for troop types that the player does not own. */
const NOT_OWNED = 0;
const READY = 2;
/** Setting with the VIP level from which some troop types are shown. */
const VIP_LEVEL_SETTING = 105028;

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

/**
 * Whether a recruitment activity offers a troop type now or has offered it before. Adds the type that is offered now to
 * `featured`, so that it stays visible after the activity.
 */
export function getIsShowAct(armyId: Id, mode = RecruitmentMode.LIMITED_TIME): boolean {
  addFeatured(offeredTroops(mode));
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

/** Updates `islock` of the troop types that the player does not own. */
function OwnHero(troops: readonly ArmyClassData[]): void {
  for (const troop of troops) if (!troop.uid) troop.islock = canActive(beActived(troop.armyData)) ? READY : NOT_OWNED;
}

/** Id of the troop type that a recruitment activity offers now; 0 if it is not running. */
function offeredTroops(mode: RecruitmentMode): number {
  const isLimitedTime = mode === RecruitmentMode.LIMITED_TIME;
  const panel = isLimitedTime ? PanelManageIdx.ACTIVITY_RECRUIT : PanelManageIdx.ACTIVITY_HERO_RECRUIT;
  if (!ActivityLogic.inst.getDataByPanelID(panel)) return 0;
  return isLimitedTime ? getActivityTimelimitRecruitArmyID() : getActivityGodRecruitArmyID();
}

function addFeatured(armyId: number): void {
  if (armyId && !featured.includes(armyId)) featured.push(armyId);
}
