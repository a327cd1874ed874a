import { ComPublicData } from '../core/ComPublicData';
import type { BuildCell } from './BuildCell';

export class HomeBuildUpLevelDialogData extends ComPublicData {
  /** The building to raise, or to put on an empty plot. */
  id = 0;
  landID = 0;
}

export class BuildCreateListWindowData extends ComPublicData {
  /** The empty plot. */
  data: BuildCell | null = null;
  /** The building to point out; 0 for none. */
  targetBuildID = 0;
}

/** Either a building or a technology. */
export class BuildUpLevelCDWindowData extends ComPublicData {
  landID = 0;
  techID = 0;
}

export class WarehouseData extends ComPublicData {
  resID = 0;
}

/** Links give both as texts. */
export class ResourceNeed extends ComPublicData {
  needResType: number | string = 0;
  needResValue: number | string = 0;
}

export class ResourceAutoUse extends ResourceNeed {
  /** What all owned packs together would give. */
  maxValue = 0;
  aryItemUse: { itemID: number; itemNum: number }[] = [];
}

export class TechTreeData extends ComPublicData {
  /** The tree to show. */
  techID = 0;
  /** The technology to lead to; its tree is shown. */
  uplevelTechID = 0;
  /** Leads there without opening it. */
  isOnlyTween = false;
}

export class TechUplevelData extends ComPublicData {
  techID = 0;
}

export class HomeBuildInfoParam extends ComPublicData {
  /** The building to show first. */
  buildData: BuildCell | null = null;
}
