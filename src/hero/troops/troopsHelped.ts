import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { ArmyClassData } from './ArmyClassData';
import { byPower, getArmyData, getPowerFiveArmy } from './ownTroops';
import { supportStar } from './troopSupport';

type Id = number | string;

/**
 * Troop types that can use the items of a gift. `kind` says what the items are for: 5 stars, 6 awakening, 7 refinement,
 * 8 support. Each item has type, id and count.
 */
export function getArmyAry(items: readonly (readonly Id[])[], kind: number): ArmyClassData[] {
  const { HOME_CAMP_UPSTAR, HOME_CAMP_REFREMENT, HOME_CAMP_SUP } = FunctionManageIdx;
  const gate = { 5: HOME_CAMP_UPSTAR, 6: HOME_CAMP_UPSTAR, 7: HOME_CAMP_REFREMENT, 8: HOME_CAMP_SUP }[kind];
  if (gate !== undefined && !isOpen(gate)) return [];
  const Config = GameDataConfig;
  const souls: readonly number[] = [Config.ARMY_SOUL, Config.ARMY_USESOUL, Config.ARMY_LENGEDSOUL, Config.ARMY_GODSOUL];
  const maxShown = numberSetting(Setting.UNITS_SHOWN_FOR_ITEM);
  let awakening = false;
  return items.flatMap(([, item]) => {
    const id = Number(item);
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    const type = Number(row?.type);
    if (type === Config.ITEM_TYPE_ARMY_FRAGMENT) return getArmyData().filter((troop) => troop.id === Number(row?.data));
    if (type !== Config.ITEM_TYPE_ITEM && type !== Config.ITEM_TYPE_USE) return [];
    if (souls.includes(id)) return getNeedCampAry(Number(row?.data));
    if (id === Config.ARMY_XILIAN_ITEM) return getPowerFiveArmy(maxShown);
    if (id === Config.ARMY_ZHUFU_ITEM) return getFrontArmy();
    if ((id !== Config.ARMY_JXSTONE && id !== Config.ARMY_JXSTONE_PIECE) || awakening) return [];
    awakening = true;
    return getNeedCampAry(0);
  });
}

/**
 * The strongest troop types of a quality that can still gain stars. Quality 0 returns those of any quality that can
 * awaken.
 */
export function getNeedCampAry(quality: number): ArmyClassData[] {
  const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
  return getArmyData()
    .sort(byPower)
    .filter(
      (troop) =>
        troop.star < HERO_STAR && (quality === 0 ? troop.star >= HERO_WITHOUT_UPSKILL : troop.quality === quality),
    )
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/** The strongest troop types for which support is unlocked. */
export function getFrontArmy(): ArmyClassData[] {
  return getArmyData()
    .sort(byPower)
    .filter((troop) => troop.star >= supportStar())
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}
