import * as ownTroops from './ownTroops';
import * as troopActivation from './troopActivation';
import * as troopDots from './troopDots';
import * as troopLists from './troopLists';
import * as troopOrder from './troopOrder';
import * as troopRecord from './troopRecord';
import * as refinementGrades from './refinementGrades';
import * as troopRefinement from './troopRefinement';
import * as troopsHelped from './troopsHelped';
import * as skillSlots from './skillSlots';
import * as troopStars from './troopStars';
import * as troopSupport from './troopSupport';
import * as troopTexts from './troopTexts';
import { ArmyClassData } from './ArmyClassData';
import { SHARE_FACTORS, aptitude, refinementPrice } from './troopRules';
import { bookExperience } from '../heroes/heroLevels';
import { canPay } from '../../core/costs';
import { getItProp } from '../heroes/attributeSums';

/**
 * The functions that read and compare troop types. They are in other files of this folder; this class collects them, so
 * that the whole game finds them at `CampData.inst`.
 */
export class CampFunctions {
  // The player's own troops
  readonly getCamp = ownTroops.getCamp;
  readonly getPropbyActive = ownTroops.getPropbyActive;
  readonly getCampByUid = ownTroops.getCampByUid;
  readonly ArmyUidToId = ownTroops.ArmyUidToId;
  readonly getArmyLv = ownTroops.getArmyLv;
  readonly getIsHadArmy = ownTroops.getIsHadArmy;
  readonly getArmyData = ownTroops.getArmyData;
  readonly getActiveArmy = ownTroops.getActiveArmy;
  readonly isOpenCamp = ownTroops.isOpenCamp;
  readonly getPowerFiveArmy = ownTroops.getPowerFiveArmy;
  /** Whether a troop type is one of the player's five strongest. */
  readonly getIsFive = ownTroops.getIsFive;
  readonly m_mapData = ownTroops.troopsById;
  readonly getArmyByUid = ownTroops.getCampByUid;
  readonly sortPower = ownTroops.byPower;
  readonly getAttribute = (troop: ArmyClassData): Record<string, number> => troop.prop;
  readonly getItProp = getItProp;

  // Records from the server
  readonly init = troopRecord.init;
  readonly setArmy = troopRecord.setArmy;
  /** The last activated step of each support. */
  readonly getTalentStar = troopRecord.getTalentStar;

  // Names and descriptions
  /** Which heroes suit a troop type, as a text. */
  readonly getNumByLgID = troopTexts.getNumByLgID;
  readonly getColorByGrade = troopTexts.getColorByGrade;
  readonly getHeroNameCom = troopTexts.getHeroNameCom;
  readonly getSkillParm = troopTexts.getSkillParm;
  readonly getactParam = troopTexts.getactParam;

  // Lists of all troop types and their order
  readonly getMData = troopLists.getMData;
  readonly getCampByType = troopLists.getCampByType;
  readonly getCampAllCanSee = troopLists.getCampAllCanSee;
  readonly getIsShowCamp = troopLists.getIsShowCamp;
  readonly getIsShowAct = troopLists.getIsShowAct;
  readonly isShow_HistoricalAct = troopLists.isShow_HistoricalAct;
  readonly sortArmy = troopOrder.sortArmy;
  readonly sortByActive = troopOrder.sortByActive;
  /** Troop types that stay visible because an activity offers or has offered them, or because they belong to a hero. */
  readonly campIDary = troopLists.featured;
  readonly sortCampNew = troopOrder.sortCampNew;

  // Activation of new troop types
  /** The ways to activate a troop type: items or a technology. */
  readonly beActived = troopActivation.beActived;
  readonly canActive = troopActivation.canActive;
  /** Whether this item is all that the player lacks to activate a troop type. */
  readonly getShopItem = troopActivation.getShopItem;
  readonly getFragmentNum = troopActivation.getFragmentNum;

  // Tabs of the troop window and red dots
  readonly btnCampLV = troopDots.btnCampLV;
  /** Whether a tab has a red dot. */
  readonly getTapbool = troopDots.getTapbool;
  readonly showRedorNot = troopDots.showRedorNot;
  readonly isUpLevel = troopDots.isUpLevel;
  readonly isPhantomRedp = troopDots.isPhantomRedp;
  readonly getAllExp = bookExperience;

  // Stars and skills
  readonly isCanUpStar = troopStars.isCanUpStar;
  readonly getRedPoiforStar = troopStars.getRedPoiforStar;
  /** Whether the player can continue the awakening of a troop type now. */
  readonly getRedJXforStar = troopStars.getRedJXforStar;
  readonly getArmySoulNum = troopStars.getArmySoulNum;
  readonly getNumByStar = troopStars.getNumByStar;
  /** The next skill that awakens, or the star at which it does. */
  readonly getNextJXSite = skillSlots.getNextJXSite;
  readonly getNextStar = skillSlots.getNextStar;
  /** The star that unlocks a skill slot. */
  readonly getTipsByIndex = skillSlots.getTipsByIndex;
  readonly getSkill = skillSlots.getSkill;
  readonly getPropByStar = troopStars.getPropByStar;
  readonly getStarIsSort = troopStars.isCanUpStar;

  // Refinement
  readonly isCanUpRfresh = troopRefinement.isCanUpRfresh;
  /** The text under which the locks of values are stored. `setlockSkill` returns that for skills. */
  readonly rememberXL = troopRefinement.rememberXL;
  readonly setlockSkill = troopRefinement.setlockSkill;
  readonly aryToBool = troopRefinement.aryToBool;
  readonly getRefreshExp = troopRefinement.getRefreshExp;
  /** The range of values that belongs to a grade. */
  readonly getRef = refinementGrades.getRef;
  readonly getQulity = refinementGrades.getQulity;
  readonly getRightPrice = refinementPrice;

  // Support: upgrades that also help the hero who leads the troops
  readonly isCanSup = troopSupport.isCanSup;
  readonly getCalculateSiteID = troopSupport.getCalculateSiteID;
  /** Number of complete rows in one support. */
  readonly getRealStar = troopSupport.getRealStar;
  /** Number of rows that are complete in all four supports. */
  readonly getCampTalentStar = troopSupport.getCampTalentStar;
  readonly getCampTalentStarSite = troopSupport.getCampTalentStarSite;
  readonly getIsSupOpen = troopSupport.getIsSupOpen;
  /** How well a hero suits a troop type, in percent. */
  readonly getPipei = troopSupport.getPipei;
  readonly getSiteID = troopSupport.getSiteID;
  readonly getSupCost = canPay;
  /** Factor for the flat values that supports add to an attribute. */
  readonly getzz = aptitude;
  readonly getAddPer = (): readonly number[] => SHARE_FACTORS;

  // Troops that a bonus helps
  readonly getArmyAry = troopsHelped.getArmyAry;
  readonly getNeedCampAry = troopsHelped.getNeedCampAry;
  readonly getFrontArmy = troopsHelped.getFrontArmy;

  /** Stars from which refinement and support are unlocked. */
  static readonly WashStar: number = troopRefinement.REFINEMENT_STAR;

  static get JCStar(): number {
    return troopSupport.supportStar();
  }

  /** All troop types. `islock` says whether they can be activated now. */
  get army(): ArmyClassData[] {
    return troopLists.getMData();
  }

  get armyActive(): Record<string, number> {
    return troopActivation.troopsByItem();
  }

  get armyRefresh() {
    return troopRefinement.refinementRows();
  }

  get Propkey(): readonly string[] {
    return troopRecord.attributeKeys.own;
  }

  get InterPropKey(): readonly string[] {
    return troopRecord.attributeKeys.inner;
  }
}
