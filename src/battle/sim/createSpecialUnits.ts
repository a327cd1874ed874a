import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import type { BattleDataOne } from './BattleDataOne';
import { BattleEquipData } from './BattleEquipData';
import { BattleKingData } from './BattleKingData';
import { BattleMountData } from './BattleMountData';
import type { BattleUnitData } from './BattleUnitData';
import { BattleWeaponData } from './BattleWeaponData';
import { BattleZhanguData } from './BattleZhanguData';
import type { CampaignBatBase } from './types';

const { UNIT_TYPE_MOUNT, UNIT_TYPE_WEAPON, UNIT_TYPE_ZHANGU, UNIT_TYPE_EQUIP, UNIT_TYPE_KING } = BattleConfig;

/**
 * Creates the special units of a side's wave: mount, weapon, war drum, equipment and king. `records` has their records
 * by unit type. `mountPoint` is the position of the mount.
 */
export function createSpecialUnits(
  side: BattleDataOne,
  battle: BattleData,
  records: Record<string, CampaignBatBase>,
  isAtt: boolean,
  mountPoint: [number, number],
): void {
  const add = <T extends BattleUnitData>(unit: T, init: (unit: T) => void): T => {
    // The unit's skills need its side.
    unit.side = side;
    init(unit);
    side.specialUnitDataArr.push(unit);
    return unit;
  };
  const {
    [UNIT_TYPE_MOUNT]: mount,
    [UNIT_TYPE_WEAPON]: weapon,
    [UNIT_TYPE_ZHANGU]: drum,
    [UNIT_TYPE_EQUIP]: equipment,
    [UNIT_TYPE_KING]: king,
  } = records;
  if (mount) side.mount = add(new BattleMountData(), (unit) => unit.initMount(battle, mount, isAtt, mountPoint));
  if (weapon) side.weapon = add(new BattleWeaponData(), (unit) => unit.initWeapon(battle, weapon, isAtt));
  if (drum) side.zhangu = add(new BattleZhanguData(), (unit) => unit.initZhangu(battle, drum, isAtt));
  if (equipment) side.equip = add(new BattleEquipData(), (unit) => unit.initEquip(battle, equipment, isAtt));
  if (king) add(new BattleKingData(), (unit) => unit.initEquip(battle, king, isAtt));
}
