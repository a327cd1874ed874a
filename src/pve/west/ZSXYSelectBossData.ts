import { ComPublicData } from '../../core/ComPublicData';

export class ZSXYSelectBossData extends ComPublicData {
  /** The stage whose bosses stand to choose. */
  tempId = 0;
}
