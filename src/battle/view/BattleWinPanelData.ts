/*
 * Hands the finished battle to `BattleWinPanel`, whose `onDisplay` reads `data`.
 */
import { ComPublicData } from '../../core/ComPublicData';
import type { BattleData } from '../sim/BattleData';

export class BattleWinPanelData extends ComPublicData {
  data!: BattleData;
}
