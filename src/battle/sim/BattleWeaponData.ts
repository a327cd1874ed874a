import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { SpecialUnitData } from './SpecialUnitData';
import type { CampaignBatBase } from './types';

/** A side's artifact (weapon from the temple). Its skills are cast in the battle, but it has no place on the field. */
export class BattleWeaponData extends SpecialUnitData {
  initWeapon(battle: BattleData, info: CampaignBatBase, isAtt: boolean): void {
    this.initSpecial(battle, BattleConfig.UNIT_TYPE_WEAPON, info, isAtt, Number(info.idStr) || 0);
  }
}
