/*
 * Sets up a side's equipment as a special unit through the shared `initSpecial`.
 */
import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase } from './types';

/** Holds the skills of a side's equipment. */
export class BattleEquipData extends SpecialUnitData {
  initEquip(battle: BattleData, info: CampaignBatBase, isAtt: boolean): void {
    // An `idStr` that is not numeric gives 0 instead of NaN.
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_EQUIP, info, isAtt, Number(info.idStr) || 0);
  }
}
