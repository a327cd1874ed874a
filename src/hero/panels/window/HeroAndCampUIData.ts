import { ComPublicData } from '../../../core/ComPublicData';

/** Range at which a hero should fight if the player looks for a hero for certain troops. */
export enum HeroRange {
  ANY,
  CLOSE,
  FAR,
}

/** Names the hero or troop type that the window opens with. Values are texts if the main bar opens the window. */
export class HeroAndCampUIData extends ComPublicData {
  /** 0 for heroes, 1 for troop types. */
  type = 0;
  selectID: number | string = 0;
  // If one of the following fields `select…` is 1, `firstUnit` chooses the hero or troop type by the criterion in the
  // field's name.
  selectFa: number | string = 0;
  selectRedP: number | string = 0;
  selectSingle: number | string = 0;
  selectLowlevel: number | string = 0;
  selectLowstar: number | string = 0;
  selectLowupgrade: number | string = 0;
  selectLowSkLevel: number | string = 0;
  selectTopPt: number | string = 0;
  selectTopJobPt: number | string = 0;
  selectTopBackPt: number | string = 0;
  selectTalent: number | string = 0;
  selectCampSup: number | string = 0;
  /** Level, star or rank that the chosen hero or troop type should reach. Used with the fields `selectLow…`. */
  targetNum: number | string = 0;
  /** Ids of the heroes to choose from. If empty, the campaign team is used. */
  getHeroArray: number[] = [];
  /**
   * Id of the skill of a stationed hero for which `PropertySInfo` has opened this window. This window does not use it.
   */
  skillSID = 0;
  /** Id of the troop type that needs a hero. */
  bindArmyID = 0;
  isShowBindArmyAni = false;
  isShowGuideFrame = false;
  FromMainUnder = false;
  /** Whether the window has stored its last unit and page in this record, to show them again. */
  back = false;
}
