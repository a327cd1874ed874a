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
  // Finding a troop type. Its "uid" is the id that the server gave to a troop type of the player.
  /** Works also for troop types that the player does not have: these have no uid. */
  readonly getCamp = ownTroops.getCamp;
  readonly getCampByUid = ownTroops.getCampByUid;
  /** An old second name of `getCampByUid`. */
  readonly getArmyByUid = ownTroops.getCampByUid;
  readonly ArmyUidToId = ownTroops.ArmyUidToId;
  readonly getArmyLv = ownTroops.getArmyLv;
  readonly getIsHadArmy = ownTroops.getIsHadArmy;
  readonly getAttribute = (troop: ArmyClassData): Record<string, number> => troop.prop;
  /** The attributes that a troop type would have after its activation. */
  readonly getPropbyActive = ownTroops.getPropbyActive;
  /** The attributes in a row of a table. */
  readonly getItProp = getItProp;

  // The player's troop types
  readonly getArmyData = ownTroops.getArmyData;
  /** The player's troop types of a job and a country. */
  readonly getActiveArmy = ownTroops.getActiveArmy;
  /** The player's strongest troop types. */
  readonly getPowerFiveArmy = ownTroops.getPowerFiveArmy;
  /** Whether a troop type is one of the player's five strongest. */
  readonly getIsFive = ownTroops.getIsFive;
  readonly sortPower = ownTroops.byPower;
  /** Whether the player has ever raised the level of troops. */
  readonly isOpenCamp = ownTroops.isOpenCamp;
  /** The records of all troop types that were needed so far, by id. */
  readonly m_mapData = ownTroops.troopsById;

  // Records from the server
  readonly init = troopRecord.init;
  readonly setArmy = troopRecord.setArmy;
  /** The last activated step of each support. */
  readonly getTalentStar = troopRecord.getTalentStar;

  // Names and descriptions
  /** Which heroes suit a troop type, as a text. */
  readonly getNumByLgID = troopTexts.getNumByLgID;
  readonly getColorByGrade = troopTexts.getColorByGrade;
  /** Shows the name of a troop type in a component. */
  readonly getHeroNameCom = troopTexts.getHeroNameCom;
  /** The values in the description of a skill. */
  readonly getSkillParm = troopTexts.getSkillParm;
  /** The description of a skill. */
  readonly getactParam = troopTexts.getactParam;

  // All troop types. Some are hidden until an activity offers them or the player has a certain hero.
  /** All of them, with the hidden ones. */
  readonly getMData = troopLists.getMData;
  /** All troop types that are not hidden. */
  readonly getCampAllCanSee = troopLists.getCampAllCanSee;
  /** The troop types of a job that the player has, can activate, or cannot activate yet. */
  readonly getCampByType = troopLists.getCampByType;
  /** Whether a troop type is not hidden. */
  readonly getIsShowCamp = troopLists.getIsShowCamp;
  /** Whether an activity offers a troop type now or has offered it. */
  readonly getIsShowAct = troopLists.getIsShowAct;
  /** Whether a troop type belongs to one of the player's heroes. */
  readonly isShow_HistoricalAct = troopLists.isShow_HistoricalAct;
  /** Troop types that stay visible because an activity offers or has offered them, or because they belong to a hero. */
  readonly campIDary = troopLists.featured;
  /** Sorts by how easily the player can activate them. */
  readonly sortArmy = troopOrder.sortArmy;
  readonly sortByActive = troopOrder.sortByActive;
  /** Sorts those first that can gain a star. */
  readonly sortCampNew = troopOrder.sortCampNew;

  // Activation of new troop types
  /** The ways to activate a troop type: items or a technology. */
  readonly beActived = troopActivation.beActived;
  readonly canActive = troopActivation.canActive;
  /** Whether this item is all that the player lacks to activate a troop type. */
  readonly getShopItem = troopActivation.getShopItem;
  readonly getFragmentNum = troopActivation.getFragmentNum;

  // Tabs of the troop window and red dots
  /** The tabs, as "title:tab". */
  readonly btnCampLV = troopDots.btnCampLV;
  /** Whether a tab has a red dot. */
  readonly getTapbool = troopDots.getTapbool;
  /** Whether any tab has a red dot. */
  readonly showRedorNot = troopDots.showRedorNot;
  readonly isUpLevel = troopDots.isUpLevel;
  readonly isPhantomRedp = troopDots.isPhantomRedp;
  /** Experience in all books that the player has. */
  readonly getAllExp = bookExperience;

  // Stars and skills
  readonly isCanUpStar = troopStars.isCanUpStar;
  /** An old second name of `isCanUpStar`. */
  readonly getStarIsSort = troopStars.isCanUpStar;
  /** Whether the player can pay for the next star. */
  readonly getRedPoiforStar = troopStars.getRedPoiforStar;
  /** Whether the player can continue the awakening of a troop type now. */
  readonly getRedJXforStar = troopStars.getRedJXforStar;
  /** The number of fragments in a row of the table of stars. */
  readonly getArmySoulNum = troopStars.getArmySoulNum;
  /** The number of fragments that the next star costs. */
  readonly getNumByStar = troopStars.getNumByStar;
  readonly getPropByStar = troopStars.getPropByStar;
  /** The next skill that awakens, or the star at which it does. */
  readonly getNextJXSite = skillSlots.getNextJXSite;
  /** The next star that unlocks a skill slot. */
  readonly getNextStar = skillSlots.getNextStar;
  /** The star that unlocks a skill slot. */
  readonly getTipsByIndex = skillSlots.getTipsByIndex;
  /** The skills in all slots. */
  readonly getSkill = skillSlots.getSkill;

  // Refinement
  /** Whether the refinement tab has a red dot. */
  readonly isCanUpRfresh = troopRefinement.isCanUpRfresh;
  /** The text under which the locks of values are stored. `setlockSkill` returns that for skills. */
  readonly rememberXL = troopRefinement.rememberXL;
  readonly setlockSkill = troopRefinement.setlockSkill;
  /** Reads such a text. */
  readonly aryToBool = troopRefinement.aryToBool;
  /** The experience that a refinement level needs. */
  readonly getRefreshExp = troopRefinement.getRefreshExp;
  /** The range of values that belongs to a grade. */
  readonly getRef = refinementGrades.getRef;
  /** The grade of a refined value. */
  readonly getQulity = refinementGrades.getQulity;
  readonly getRightPrice = refinementPrice;

  // Supports: four upgrades of a troop type that also help the hero who leads it. Each has rows of steps.
  readonly getIsSupOpen = troopSupport.getIsSupOpen;
  /** Whether the player can pay for the next step of any support. */
  readonly isCanSup = troopSupport.isCanSup;
  readonly getSupCost = canPay;
  /** The id of a step. `getCalculateSiteID` returns the same, but takes its arguments in another order. */
  readonly getSiteID = troopSupport.getSiteID;
  readonly getCalculateSiteID = troopSupport.getCalculateSiteID;
  /** Number of complete rows in one support. */
  readonly getRealStar = troopSupport.getRealStar;
  /** Number of rows that are complete in all four supports. */
  readonly getCampTalentStar = troopSupport.getCampTalentStar;
  /** The given support if no other one has fewer complete rows, else 0. */
  readonly getCampTalentStarSite = troopSupport.getCampTalentStarSite;
  /** How well a hero suits a troop type, in percent. */
  readonly getPipei = troopSupport.getPipei;
  /** Factor for the flat values that supports add to an attribute. `getAddPer` has those for shares. */
  readonly getzz = aptitude;
  readonly getAddPer = (): readonly number[] => SHARE_FACTORS;

  // Troop types of the player for which certain items are useful
  readonly getArmyAry = troopsHelped.getArmyAry;
  /** The strongest troop types of a quality that can still gain stars. */
  readonly getNeedCampAry = troopsHelped.getNeedCampAry;
  /** The strongest troop types for which support is unlocked. */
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
