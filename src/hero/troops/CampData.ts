import { canPay } from '../../core/costs';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { Messages } from '../../generated/proto/messages';
import type { ArmyClassData } from './ArmyClassData';
import { getItProp } from '../heroes/attributeSums';
import { bookExperience } from '../heroes/heroLevels';
import * as ownTroops from './ownTroops';
import * as troopActivation from './troopActivation';
import * as troopDots from './troopDots';
import * as troopLists from './troopLists';
import * as troopOrder from './troopOrder';
import * as troopRecord from './troopRecord';
import * as refinementGrades from './refinementGrades';
import * as troopRefinement from './troopRefinement';
import { aptitude, refinementPrice, SHARE_FACTORS } from './troopRules';
import * as troopsHelped from './troopsHelped';
import * as skillSlots from './skillSlots';
import * as troopStars from './troopStars';
import * as troopSupport from './troopSupport';
import * as troopTexts from './troopTexts';

/**
 * The player's troop types. The first part of this class has what changes while he plays: the refinement level, marks
 * for new troops and skills, and values from before an upgrade. All other members only refer to functions in other files
 * of this folder, so that the whole game finds them here.
 */
export class CampData {
  private static _inst: CampData | null = null;

  static get inst(): CampData {
    return (CampData._inst ??= new CampData());
  }

  /** Refinement level and experience, which all troop types share. */
  RefreshLv = 0;
  RefreshExp = 0;
  /** Whether the first list of troop types has arrived after the login. */
  firstRefresh = false;
  /** Whether a refinement request is waiting for its result. */
  cantRfresh = false;
  /** `upgradeType` of the last request for levels, see `CampLogic.sendBarracksUpgrade`. */
  continuousUp = 0;
  /** Troop types that the player has got and not looked at yet, by template id. */
  newActiveArmyID: Record<string, boolean> = {};
  /** The last one of these troop types; 0 for none. */
  newArmyID = 0;
  /** Newly unlocked skills. The key is the id of the troop type followed by that of the skill. */
  campStarSkill: Record<string, boolean> = {};
  // Values from before an upgrade. The troop pages compare them with the new ones.
  /** Attributes of the troop type before the last upgrade that the player has requested. */
  campOldProp: Record<string, number> = {};
  /** Attributes and level of the troop type before its last new level. */
  lastAttibute: Record<string, number> = {};
  heroPreviousLv = 0;
  /** Power of the hero who leads the troops, before their last support upgrade. */
  CampBindHeroPower = 0;

  receiveLogin(): void {}

  /** Forgets the player's troop types when he logs out. */
  clearData(): void {
    ownTroops.troopsById.clear();
    troopLists.featured.length = 0;
    this.firstRefresh = false;
    this.newActiveArmyID = {};
    this.newArmyID = 0;
    this.campStarSkill = {};
    this.continuousUp = 0;
    this.campOldProp = {};
    this.lastAttibute = {};
    this.heroPreviousLv = this.CampBindHeroPower = 0;
    this.initRefresh(0, 0);
    this.cantRfresh = false;
  }

  /** Stores the refinement level and its experience. */
  initRefresh(level: number, experience: number): void {
    this.RefreshLv = level;
    this.RefreshExp = experience;
  }

  /** Marks troop types that the player did not own before as new. Before the first list has arrived, none is known. */
  updataActive(infos: readonly Messages['ProtoBarracks.SoldierInfo'][]): void {
    if (!this.firstRefresh) return;
    for (const { soldierId } of infos) {
      if (ownTroops.getIsHadArmy(soldierId)) continue;
      this.newActiveArmyID[soldierId] = true;
      this.newArmyID = soldierId;
    }
  }

  getRedPoint(button: UiComponent, show: boolean, x = 0, y = 0): void {
    button.showRedPoint(show, 0, x, y);
  }

  // References to functions in other files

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
  readonly getIsFive = ownTroops.getIsFive;
  readonly m_mapData = ownTroops.troopsById;
  readonly getArmyByUid = ownTroops.getCampByUid;
  readonly sortPower = ownTroops.byPower;
  readonly getAttribute = (troop: ArmyClassData): Record<string, number> => troop.prop;
  readonly getItProp = getItProp;

  // Records from the server
  readonly init = troopRecord.init;
  readonly setArmy = troopRecord.setArmy;
  readonly getTalentStar = troopRecord.getTalentStar;

  // Names and descriptions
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
  readonly campIDary = troopLists.featured;
  readonly sortCampNew = troopOrder.sortCampNew;

  // Activation of new troop types
  readonly beActived = troopActivation.beActived;
  readonly canActive = troopActivation.canActive;
  readonly getShopItem = troopActivation.getShopItem;
  readonly getFragmentNum = troopActivation.getFragmentNum;

  // Tabs of the troop window and red dots
  readonly btnCampLV = troopDots.btnCampLV;
  readonly getTapbool = troopDots.getTapbool;
  readonly showRedorNot = troopDots.showRedorNot;
  readonly isUpLevel = troopDots.isUpLevel;
  readonly isPhantomRedp = troopDots.isPhantomRedp;
  readonly getAllExp = bookExperience;

  // Stars and skills
  readonly isCanUpStar = troopStars.isCanUpStar;
  readonly getRedPoiforStar = troopStars.getRedPoiforStar;
  readonly getRedJXforStar = troopStars.getRedJXforStar;
  readonly getArmySoulNum = troopStars.getArmySoulNum;
  readonly getNumByStar = troopStars.getNumByStar;
  readonly getNextJXSite = skillSlots.getNextJXSite;
  readonly getNextStar = skillSlots.getNextStar;
  readonly getTipsByIndex = skillSlots.getTipsByIndex;
  readonly getSkill = skillSlots.getSkill;
  readonly getPropByStar = troopStars.getPropByStar;
  readonly getStarIsSort = troopStars.isCanUpStar;

  // Refinement
  readonly isCanUpRfresh = troopRefinement.isCanUpRfresh;
  readonly rememberXL = troopRefinement.rememberXL;
  readonly setlockSkill = troopRefinement.setlockSkill;
  readonly aryToBool = troopRefinement.aryToBool;
  readonly getRefreshExp = troopRefinement.getRefreshExp;
  readonly getRef = refinementGrades.getRef;
  readonly getQulity = refinementGrades.getQulity;
  readonly getRightPrice = refinementPrice;

  // Support: upgrades that also help the hero who leads the troops
  readonly isCanSup = troopSupport.isCanSup;
  readonly getCalculateSiteID = troopSupport.getCalculateSiteID;
  readonly getRealStar = troopSupport.getRealStar;
  readonly getCampTalentStar = troopSupport.getCampTalentStar;
  readonly getCampTalentStarSite = troopSupport.getCampTalentStarSite;
  readonly getIsSupOpen = troopSupport.getIsSupOpen;
  readonly getPipei = troopSupport.getPipei;
  readonly getSiteID = troopSupport.getSiteID;
  readonly getSupCost = canPay;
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
