/*
 * Hands the statistics window its battle, which must be set before `onDisplay` runs.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { BattleData } from '../sim/BattleData';

export class BattleDataStatsPanelData extends ComPublicData {
  data!: BattleData;
}
