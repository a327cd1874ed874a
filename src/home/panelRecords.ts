import { ComPublicData } from '../core/ComPublicData';
import type { BuildCell } from './city/BuildCell';

export class HomeBuildUpLevelDialogData extends ComPublicData {
  /** Id of the building to upgrade, or to build on an empty plot. */
  id = 0;
  landID = 0;
}

export class BuildCreateListWindowData extends ComPublicData {
  /** The empty plot on which the player wants to build. */
  data: BuildCell | null = null;
  /** Id of the building to highlight; 0 for none. */
  targetBuildID = 0;
}

/** The construction (`landID`) or the research (`techID`) to speed up. */
export class BuildUpLevelCDWindowData extends ComPublicData {
  landID = 0;
  techID = 0;
}

export class WarehouseData extends ComPublicData {
  resID = 0;
}

/** Id and required amount of a resource. Both fields are strings if a link has opened the panel. */
export class ResourceNeed extends ComPublicData {
  needResType: number | string = 0;
  needResValue: number | string = 0;
}

export class ResourceAutoUse extends ResourceNeed {
  /** Amount of the resource in all owned packs together. */
  maxValue = 0;
  aryItemUse: { itemID: number; itemNum: number }[] = [];
}

export class TechTreeData extends ComPublicData {
  /** Id of the tree to show. */
  techID = 0;
  /** Id of the technology to scroll to. Its tree is shown. */
  uplevelTechID = 0;
  /** Whether the panel only scrolls to the technology, without opening the window of the technology. */
  isOnlyTween = false;
}

export class TechUplevelData extends ComPublicData {
  techID = 0;
}

export class HomeBuildInfoParam extends ComPublicData {
  /** The building whose effects are shown first. */
  buildData: BuildCell | null = null;
}
