import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleUnitData } from './BattleUnitData';
import type { CampaignBatBase } from './types';

/** Base class of mounts, weapons, drums, equipment and kings: they belong to a side but do not stand on the field. */
export class SpecialUnitData extends BattleUnitData {
  /** Fills the unit from the side's entry in the setup: its skills, and whole numbers such as its level. */
  protected initSpecial(
    battle: BattleData,
    type: number,
    info: CampaignBatBase,
    isAtt: boolean,
    defId: number,
    [x, y]: [number, number] = [0, 0],
  ): void {
    const ints = info.intMap ?? {};
    this.initDataNew(
      {
        ...ints,
        type,
        isAtt,
        defId,
        lv: ints.lv ?? 0,
        skill: info.skills ?? {},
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
