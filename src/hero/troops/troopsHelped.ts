import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { ArmyClassData } from './ArmyClassData';
import { byPower, getArmyData, getPowerFiveArmy as strongestTroops } from './ownTroops';
import { supportStar } from './troopSupport';

type Id = number | string;

const Config = GameDataConfig;
/** Items that replace the fragments of any troop type of a quality. */
const COMMON_FRAGMENTS: readonly number[] = [
  Config.ARMY_SOUL,
  Config.ARMY_USESOUL,
  Config.ARMY_LENGEDSOUL,
  Config.ARMY_GODSOUL,
];
const AWAKENING_STONES: readonly number[] = [Config.ARMY_JXSTONE, Config.ARMY_JXSTONE_PIECE];
const REFINEMENT_ITEM = Config.ARMY_XILIAN_ITEM;
const SUPPORT_ITEM = Config.ARMY_ZHUFU_ITEM;
/** Argument of `getNeedCampAry` for the troop types that can awaken. */
const ANY_QUALITY = 0;

/** What the items of a gift are for. */
enum ItemsFor {
  STARS = 5,
  AWAKENING,
  REFINEMENT,
  SUPPORT,
}
/** The function that the player must have unlocked to use the items. */
const NEEDED_FUNCTION: Record<number, FunctionManageIdx | undefined> = {
  [ItemsFor.STARS]: FunctionManageIdx.HOME_CAMP_UPSTAR,
  [ItemsFor.AWAKENING]: FunctionManageIdx.HOME_CAMP_UPSTAR,
  [ItemsFor.REFINEMENT]: FunctionManageIdx.HOME_CAMP_REFREMENT,
  [ItemsFor.SUPPORT]: FunctionManageIdx.HOME_CAMP_SUP,
};

/** Troop types of the player that can use the items of a gift. Each item has type, id and count. */
export function getArmyAry(items: readonly (readonly Id[])[], kind: ItemsFor): ArmyClassData[] {
  const neededFunction = NEEDED_FUNCTION[kind];
  if (neededFunction !== undefined && !isOpen(neededFunction)) return [];
  const ids = items.map(([, id]) => Number(id));
  // Both awakening stones help the same troop types: list these only once.
  const isStone = (id: number) => AWAKENING_STONES.includes(id);
  const firstUsefulStone = ids.findIndex((id) => isStone(id) && troopsHelpedBy(id).length > 0);
  return ids.filter((id, i) => !isStone(id) || i === firstUsefulStone).flatMap(troopsHelpedBy);
}

/** Troop types of the player that can use an item. */
function troopsHelpedBy(itemId: number): ArmyClassData[] {
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  const type = Number(item?.type);
  if (type === Config.ITEM_TYPE_ARMY_FRAGMENT) {
    const troopId = Number(item?.data);
    return getArmyData().filter((troop) => troop.id === troopId);
  }
  if (type !== Config.ITEM_TYPE_ITEM && type !== Config.ITEM_TYPE_USE) return [];
  if (COMMON_FRAGMENTS.includes(itemId)) {
    const quality = Number(item?.data);
    return getNeedCampAry(quality);
  }
  if (AWAKENING_STONES.includes(itemId)) return getNeedCampAry(ANY_QUALITY);
  if (itemId === REFINEMENT_ITEM) return strongestTroops(numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
  // The strongest troop types for which support (further upgrades) is unlocked.
  return itemId === SUPPORT_ITEM ? getFrontArmy() : [];
}

/**
 * The strongest troop types of a quality that can still gain stars. Quality 0 returns those of any quality that can
 * awaken.
 */
export function getNeedCampAry(quality: number): ArmyClassData[] {
  const { HERO_STAR: highestStar, HERO_WITHOUT_UPSKILL: firstAwakeningStar } = Config;
  const needsItem = (troop: ArmyClassData) =>
    quality === ANY_QUALITY ? troop.star >= firstAwakeningStar : troop.quality === quality;
  return getArmyData()
    .sort(byPower)
    .filter((troop) => troop.star < highestStar && needsItem(troop))
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}

/** The strongest troop types for which support is unlocked. */
export function getFrontArmy(): ArmyClassData[] {
  return getArmyData()
    .sort(byPower)
    .filter((troop) => troop.star >= supportStar())
    .slice(0, numberSetting(Setting.UNITS_SHOWN_FOR_ITEM));
}
