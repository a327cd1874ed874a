import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { hasId } from '../../core/hasId';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';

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
