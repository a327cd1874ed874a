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
