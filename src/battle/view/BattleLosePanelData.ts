/*
 * Hands the lost battle to `BattleLosePanel`, which needs `data` set before `onDisplay`.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { BattleData } from '../sim/BattleData';

export class BattleLosePanelData extends ComPublicData {
  data!: BattleData;
}
