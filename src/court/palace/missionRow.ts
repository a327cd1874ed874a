import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { isKing } from '../kingsLegion';

export type Mission = LegionData['publicMissions'][number];

/** What a mission shows about a city. The UI controller "c_finish" shows the layout with this number. */
enum CityPage {
  NOT_TAKEN,
  TAKEN,
  /** Players without a legion see which legion owns the city, or that no legion does. */
  OWNER,
  NO_OWNER,
}

/** Shows a mission with the cities that a legion must take for it, and its rewards. */
export function drawMission(mission: Mission, item: UiOf<'Palace/Privilege.list_task_item'>): void {
  const { missionName, cityIds, prestige } = mission;
  const rewardFactor = rewardFactorOf(mission);
  item.name = `mission_${mission.id}`;
  const canOnlyWatch = !isKing();
  item.setPage('c_player', canOnlyWatch);
  item.setPage('c_lv', rewardFactor > 1);
  item.getChild('text_name').text = missionName;
  item.getChild('text_double').text = TemplateReader.getLanguageById2(Text.TIMES_SO_MANY, rewardFactor);
  item.getChild('text_prestige').text = TemplateReader.getLanguageById2(Text.PRESTIGE_GAINED, prestige);
  const cities = item.getChild('list_task');
  cities.itemRenderer = (position: number, row: UiOf<'Palace/mission_city'>) => drawCity(cityIds[position], row);
  cities.numItems = cityIds.length;
  drawRewards(mission, item);
}

/** Lists what players get if their legion takes all cities of a mission. */
function drawRewards({ reward }: Mission, item: UiOf<'Palace/Privilege.list_task_item'>): void {
  // `reward` is "rewards for one city|rewards for all cities".
  const [, rewardsForAllCities] = reward.split('|');
  const rewards = splitList(rewardsForAllCities);
  const list = item.getChild('list_reward');
  list.itemRenderer = (at: number, slot: UiComponent) => {
    const isGold = Number(rewards[at].split(':')[1]) === GameDataConfig.RESOURCE_ID_GOLD;
    ComSlot.setComSlot(slot, rewards[at]).showPerfect(isGold).setOnClickWithRow();
  };
  list.numItems = rewards.length;
}

/**
 * Shows a city that legions must take for a mission. `entry` is "id_taken"; `taken` is 1 if the player's legion has
 * taken the city, else 0.
 */
function drawCity(entry: string, row: UiOf<'Palace/mission_city'>): void {
  const [id, taken] = entry.split('_').map(Number);
  const owner = CityData.inst.getCityInfo(id)?.m_nLegionID ?? 0;
  row.getChild('text_num').text = String(id);
  const name = cityName(id);
  row.getChild('text_task').text = TemplateReader.getLanguageById2(Text.TAKE_CITY, name);
  const tag = LegionData.getLegionSimpleInfo(owner)?.strIconName;
  row.getChild('text_legionname').text = tag ? `[${tag}]` : '';
  row.setPage('c_finish', cityPageOf(taken, owner));
  const button = row.getChild('btn_go');
  button.offAll(button);
  button.onClick(button, () => goTo(id));
}

/**
 * Shows a city on the world map. If the player has not come so far in the campaign, shows the next city that he must
 * win, or where he gains experience if his level is too low for that city.
 */
function goTo(cityId: number): void {
  const isWonInCampaign = WorldMapData.getCityIsClearance(cityId);
  if (isWonInCampaign) {
    showOnWorldMap(cityId);
    return;
  }
  const nextCity = WorldMapData.getMaxCityId();
  const hasLevelForNextCity = WorldMapData.getIsCityClearance();
  if (hasLevelForNextCity) {
    showOnWorldMap(nextCity);
    return;
  }
  const memo = TemplateReader.getLanguageById(Text.GAIN_EXPERIENCE);
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_EXP, memo });
}

function cityPageOf(taken: CityPage.TAKEN | CityPage.NOT_TAKEN, owner: number): CityPage {
  const hasLegion = !!LegionData.inst.legionID;
  if (hasLegion) return taken;
  const isOwnedByPlayers = owner > SysGameConfig.NPC_LEGION_UID;
  return isOwnedByPlayers ? CityPage.OWNER : CityPage.NO_OWNER;
}

/** By how much the king has multiplied the rewards of a mission; 1 if he has not. */
export const rewardFactorOf = ({ ratio }: Mission) => ratio || 1;

/** Opens the world map at a city, with the city's menu. */
function showOnWorldMap(cityId: number): void {
  const opensMenu = true;
  const isAnimated = false;
  const closesWindows = true;
  const reloadsMap = false;
  ManageBasis.SceneManage.changeScene(
    SceneType.WMAP,
    reloadsMap,
    Callback.of(null, () => ManageBasis.WorldMap.MapMoveToCity(cityId, opensMenu, isAnimated, closesWindows)),
  );
}
