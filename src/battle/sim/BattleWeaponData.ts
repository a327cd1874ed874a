import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase } from './types';

/** A side's artifact. */
export class BattleWeaponData extends SpecialUnitData {
  initWeapon(battle: BattleData, info: CampaignBatBase, isAtt: boolean): void {
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_WEAPON, info, isAtt, Number(info.idStr) || 0);
  }
}
