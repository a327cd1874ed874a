import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleUnitData } from './BattleUnitData';
import type { CampaignBatBase } from './types';

/** Base class of mounts, weapons, drums, equipment and kings: they belong to a side but do not stand on the field. */
export class SpecialUnitData extends BattleUnitData {
  /**
   * Fills a unit that belongs to a side without standing on the field, such as a mount. `info` is the side's entry in
   * the setup of the battle, with the unit's skills and with whole numbers such as its level.
   */
  protected initSpecial(
    battle: BattleData,
    type: number,
    info: CampaignBatBase,
    isAtt: boolean,
    defId: number,
    [x, y]: [number, number] = [0, 0],
  ): void {
    const numbers = info.intMap ?? {};
    this.initDataNew(
      {
        ...numbers,
        type,
        isAtt,
        defId,
        lv: numbers.lv ?? 0,
        skill: info.skills ?? {},
        // A side has only one special unit of each type, so the type is enough to find it.
        index: `${isAtt ? 'Atk' : 'Def'}${100 * type}`,
        place: 0,
        pos: 0,
        x,
        y,
        dir: isAtt ? BattleConfig.DIR_UP_RIGHT : BattleConfig.DIR_BOTTOM_LEFT,
      },
      battle.type,
    );
  }
}
