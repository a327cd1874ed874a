import { ComPublicData } from '../../../core/ComPublicData';

/** Which hero or troop type the window opens with. The main bar's button hands over texts as well as numbers. */
export class HeroAndCampUIData extends ComPublicData {
  /** 0 heroes, 1 troop types. */
  type = 0;
  selectID: number | string = 0;
  // Selectors: the window looks for the unit itself.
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
  /** The level, star or rank to reach, for those that look for the lowest. */
  targetNum: number | string = 0;
  /** Heroes to look among; none for the team of the campaign. */
  getHeroArray: number[] = [];
  /** A skill to point at. */
  skillSID = 0;
  /** The troop type that a hero is sought for. */
  bindArmyID = 0;
  isShowBindArmyAni = false;
  isShowGuideFrame = false;
  FromMainUnder = false;
  /** The window has written its last view back. */
  back = false;
}
