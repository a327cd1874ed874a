import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { showCity } from '../../worldmap/goToCity';
import { WMapCitySelectData } from '../../worldmap/WMapCitySelectData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { castlePicture } from '../legionNames';

// A row in the list of the cities that NPC armies (computer enemies) attack.

const ARRIVES_IN_TEXT = 501040;
const ARRIVED_TEXT = 501041;
const TO_CLEAR_TEXT = 501089;

/** Level from which players no longer get hints for beginners. */
const HINTS_BELOW_LEVEL = 31;
const FIRST_ARMY = 1;
/** Page of a city's controller "cState". This list only shows cities that are attacked. */
const ATTACKED_PAGE = 1;

export type CityRow = UiOf<'Legion/Com_NpcAtkList.list_item'>;

/** Shows a city with the army that attacks it and the reward for beating that army. */
export function ItemRenderer(city: CityCellData, item: CityRow): void {
  const { m_nCityID: id, m_temCity: row, m_nAtkRemain: arrival, m_strAtkName, m_nAtkIcon } = city;
  const secondsToArrival = arrival - CharData.time;
  item.name = `city_${id}`;
  item.setPage('cState', ATTACKED_PAGE);

  fillRewards(item.getChild('list_rewards'), rewardFor(city));
  item.getChild('text_cityname').text = row?.name ?? '';
  item.getChild('lod_city').url = ResConfig.getHeroHalfUrl(m_nAtkIcon);
  item.getChild('lod_castle').url = castlePicture(city);
  item.getChild('text_name').text = m_strAtkName;
  item.getChild('text_atkinfo').text =
    secondsToArrival <= 0
      ? TemplateReader.getLanguageById2(ARRIVED_TEXT, row?.name, id)
      : TemplateReader.getLanguageById2(ARRIVES_IN_TEXT, TimeUtil.numberToTime(secondsToArrival), row?.name, id);

  // A city that the player has cleared in the campaign has a button that leads there. Another one has a button to the
  // campaign, and shows how many cities he must still clear. The ids of the campaign's cities are their numbers in
  // it.
  const previousNumber = row?.preCity ?? 0;
  const clearedCities = WorldMapData.getMaxCityPid();
  const citiesToClear = previousNumber + 1 - clearedCities;
  const isOutOfReach = citiesToClear > 0;
  item.setPage('cState1', WorldMapData.getCityIsClearance(id));
  item.getChild('text_ing').visible = isOutOfReach;
  item.getChild('text_ing').text = TemplateReader.getLanguageById2(TO_CLEAR_TEXT, citiesToClear);
  // A frame points beginners to the button.
  item.getChild('ani_select').visible = !isOutOfReach && CharData.lv < HINTS_BELOW_LEVEL;

  const cityButton = item.getChild('btn_forward');
  const campaignButton = item.getChild('btn_goto');
  for (const button of [cityButton, campaignButton]) button.offAll(item);
  cityButton.onClick(item, () => toCity(id));
  campaignButton.onClick(item, toCampaign);
}

/** Shows an attacked city on the world map, where its button for the war is pointed out. */
function toCity(id: number): void {
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
  if ((row?.preCity ?? 0) > WorldMapData.getMaxCityClearancePid()) {
    prompt(Text.CLEAR_STAGE_FIRST, row?.name);
    return;
  }
  WMapCitySelectData.WMapComFlash = 'btn_war';
  showCity(id);
}

/** Shows the next city of the campaign. If the player's level is too low for it, shows where to get experience. */
function toCampaign(): void {
  const canPlayNextCity = WorldMapData.getIsCityClearance();
  if (canPlayNextCity) {
    showCity(WorldMapData.getMaxCityId());
    return;
  }
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, {
    itemID: GameDataConfig.RESOURCE_ID_EXP,
    memo: TemplateReader.getLanguageById(Text.GAIN_EXPERIENCE),
  });
}

/** Reward "type:id:count" for beating the army that attacks a city. */
function rewardFor({ m_nAtkNpcId }: CityCellData): string {
  const army =
    TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, m_nAtkNpcId) ??
    TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, FIRST_ARMY);
  if (!army) return '';
  const [type, id, count] = army.reward.split(':');
  return `${type}:${id}:${Number(count) * army.num}`;
}
