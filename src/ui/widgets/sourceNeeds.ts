import { GameDataConfig as Data } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as Panel } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { isCleared, type Source } from './sourcePlaces';
import { BattleType } from '../../core/BattleType';
import { hasId } from '../../core/hasId';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';

// Some sources of items are only of use in certain cases. These functions check whether the player can use them now.

// Souls: items that activate and improve a certain hero or troop type. Whether the player can win them depends on this
// hero or troop type.

/** Whether the hero to whom the soul item belongs lives in a city in which the player has won all stages. */
export function isHeroReachable(itemId: number): boolean {
  const soulRow = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
  const hero = Number(soulRow?.data.split(':')[0]);
  return TemplateReader.getTemplateArray(TemplateReader.CITY).some(
    ({ id, heroId }) => heroId === hero && isCleared(id),
  );
}

/** Whether the recruitment event of this panel offers the hero or troop type to which the soul item belongs. */
export function isOfferedByRecruitment(panel: number, itemId: number): boolean {
  const { ActivityLogic } = ManageBasis.classes;
  if (panel === Panel.ACTIVITY_HERO_RECRUIT) {
    const heroes = ActivityLogic?.getActivityGodRecruitHeroIDs() ?? [];
    const troops = ActivityLogic?.getActivityGodRecruitArmyIDs() ?? [];
    return belongsToAny(itemId, heroes, troops);
  }
  // This event offers only one, either a hero or a troop type.
  const offered = [ActivityLogic?.getActivityRecruitID() ?? 0];
  return belongsToAny(itemId, offered, offered);
}

/** Whether the soul item belongs to one of these heroes or troop types. */
function belongsToAny(
  itemId: number,
  heroIds: readonly (number | string)[],
  armyIds: readonly (number | string)[],
): boolean {
  const type = Number(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.type);
  const needsThisSoul = (table: typeof TemplateReader.HERO | typeof TemplateReader.ARMY, id: number | string) =>
    Number(TemplateReader.getTemplateById(table, id)?.needSoul) === itemId;
  if (type === Data.ITEM_TYPE_HERO_FRAGMENT) return heroIds.some((id) => needsThisSoul(TemplateReader.HERO, id));
  return type === Data.ITEM_TYPE_ARMY_FRAGMENT && armyIds.some((id) => needsThisSoul(TemplateReader.ARMY, id));
}

// Buildings of the player's city.

/** `isBd`: whether the source names a building. `isOpen`: whether the player has it; true if none is named. */
export function isBdOpen(source: Source): { isBd: boolean; isOpen: boolean } {
  const key = Object.keys(source.dropData).find((name) => name.includes('bd_'));
  return key ? { isBd: true, isOpen: !!buildingOf(key, source.dropData[key]) } : { isBd: false, isOpen: true };
}

/**
 * Finds the building that a link names. For example, "bd_viewbytype:1001_harvest" is a building of type 1001 that can
 * be harvested.
 */
export function buildingOf(key: string, text: string) {
  const [wanted, state] = text.split('_');
  const homes = ManageBasis.classes.BuildData.instance;
  const value = Number(wanted);
  if (key === 'bd_viewbytype') return homes.getBuildByBuildType(value, state);
  if (key === 'bd_viewbyotype') return homes.getBuildByBuildKey('otype', value, state);
  return homes.getBuildByBuildID(value, state);
}

// City wars.

/** State of groups that join city wars automatically. */
const IN_CITY_WARS = 1;
/** Number of city wars for which the player's food must last. */
const FOOD_RESERVE = 10;

/** Whether the player can still earn a reward in the city wars. Despite its name, true if he can. */
export function CityWarIsCant(): boolean {
  const claimedRewards = ManageBasis.TaskLogic.m_cityWarorBattleTask?.citywarIndex ?? '';
  const level = ManageBasis.CharData.lv;
  return TemplateReader.getTemplateArray(TemplateReader.FACTION_KILL_REWARD).some(
    (row) => row.lv <= level && !hasId(claimedRewards, row.id),
  );
}

/** Whether the player can send a group to the automatic city wars now and has food for the next ones. */
export function canJoinCityWar(): boolean {
  const foodPerWar = ManageBasis.classes.HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ);
  const isFightingAlready = ManageBasis.PlayerGroupsData.getAutoGroupsArr(IN_CITY_WARS).length > 0;
  return !isFightingAlready && CityWarIsCant() && ManageBasis.CharData.armyFood >= FOOD_RESERVE * foodPerWar;
}
