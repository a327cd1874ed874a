import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase } from './types';

/**
 * The king that stands behind a side. The battle pauses while his skills are shown, as it does for connect skills
 * (reactions to a buff on an enemy).
 */
export class BattleKingData extends SpecialUnitData {
  initEquip(battle: BattleData, info: CampaignBatBase, isAtt: boolean): void {
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_KING, info, isAtt, Number(info.idStr) || 0);
  }
}
