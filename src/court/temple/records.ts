import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf } from '../../core/TemplateReader';
import type { Artifact } from '../ownArtifacts';

/** Pages of the artifact window, `TempleArtifactDetail`. */
export enum ArtifactTab {
  STORY,
  STONES,
  MELT,
  REFINE,
}

export class TempleArtifactDetailData extends ComPublicData {
  id = 100;
  idx = 1;
}

export class TempleArtifactStoneInfoData extends ComPublicData {
  /** Uid of a loose stone. */
  bagStoneUID = 0;
  /** Uid of the stone that is set into the artifact's site (a place for a stone). */
  inlayStoneUID = 0;
  site = 0;
  /** Uid of the stone whose next level is shown. */
  nextStoneUID = 0;

  override reset(): void {
    super.reset();
    this.bagStoneUID = this.inlayStoneUID = this.site = this.nextStoneUID = 0;
  }
}

export class TempleRefreshPropData extends ComPublicData {
  templeData!: RowOf<'TempleWeapon'>;
  templePowerData: Artifact | undefined;
}

export class GodBeastSkillData extends ComPublicData {
  site = 0;
  skillId = 0;
}

export class GodBeastSkillsData extends ComPublicData {
  arySkill: string[] = [];
  horseTemp: RowOf<'Horse'> | null = null;
  /** Tier of the beasts' common evolution that unlocks each skill. The tier of the first skill is at index 1. */
  actLv: number[] = [];
  maxLv = 0;
}

export class GodBeastExSkillData extends ComPublicData {
  horseId = 0;
  star = 0;
}

export class HorseStarUpgradeData extends ComPublicData {
  star = 0;
  horseid = 0;
}
