import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showSource } from '../../ui/widgets/costLine';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import type { ActivityRow } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import type { RowState } from '../rowStates';
import { drawTargetRow } from '../targetRow';
import { toCity } from '../toCity';

// Rows with the missions of the window `ActivityCityGlory`. A mission names its goal in the column `aim`: "2,1001"
// requires two stars for hero 1001, and for a war the column lists cities to conquer.

/** Column `tab` of a mission. */
export enum Tab {
  HEROES = 1,
  CITIES,
  WARS,
}
const PROGRESS_TEXT = 108524;
const CITY_CLOSED_TEXT = 108525;
const HELD_ALREADY_TEXT = 108528;

/** Draws the card of a mission about a hero or a city. */
export function MissionCityRenderer(
  item: UiOf<'Activity/glory_card'>,
  activityId: number,
  mission: RowState,
  panel: ActivityWindow,
): void {
  const { id, row, status, count, goal } = mission;
  // `aim` is "goal,id of the hero or city".
  const target = Number(String(row.aim).split(',')[1]);
  const isCity = Number(row.tab) === Tab.CITIES;
  item.name = `mission_${id}`;
  item.setPage('c_type', status);
  item.showRedPoint(status === CLAIMABLE);
  item.getChild('com_icon').url = isCity ? ResConfig.getCityIconByID(target) : ResConfig.getHeroHalfUrl(target);
  const template = isCity ? TemplateReader.CITY : TemplateReader.HERO;
  item.text = TemplateReader.getTemplateById(template, target)?.name ?? '';
  item.getChild('text_kill').text = isCity ? TemplateReader.getLanguageById2(PROGRESS_TEXT, count, goal) : '';

  // Missions about heroes require a number of stars.
  const stars = item.getChild('lst_star');
  stars.itemRenderer = (index: number, star: UiOf<'Activity/glory_card.lst_star_item'>) =>
    star.setPage('c_type', index < count);
  stars.numItems = isCity ? 0 : goal;

  fillPrizes(item.getChild('lst_win'), String(row.rewards), status === CLAIMED);
  item.offAll(item);
  item.onClick(item, () => {
    if (status === CLAIMABLE) sendGetReward(activityId, id);
    else if (isCity) goToCity(panel, target, row);
    else goToHero(panel, target, row);
  });
}

function goToCity(panel: ActivityWindow, city: number, { pl_id, pl_param }: ActivityRow): void {
  if (!WorldMapData.getCityIsOpen(city)) {
    prompt(CITY_CLOSED_TEXT);
    return;
  }
  ManageBasis.PanelManage.Jump(String(pl_id), String(pl_param), panel);
  if (isHeldByLegion(city)) prompt(HELD_ALREADY_TEXT);
}

function goToHero(panel: ActivityWindow, hero: number, { pl_id, pl_param }: ActivityRow): void {
  const isInHeroWindow = HeroLogic.getIsShowHero(hero);
  if (isInHeroWindow) ManageBasis.PanelManage.Jump(String(pl_id), String(pl_param), panel);
  // Show where the player gets the souls that he needs for this hero.
  else showSource(soulOf(hero), false);
}

/** Draws a mission to conquer several cities, with the names of the cities and which of them the legion holds. */
export function MissionCityWarRenderer(
  item: UiOf<'Activity/target_row'>,
  activityId: number,
  mission: RowState,
  panel: ActivityWindow,
): void {
  const isDone = mission.status !== WAITING;
  const heldCount = (city: number) => Number(isDone || isHeldByLegion(city));
  const cities = splitList(String(mission.row.aim)).map(Number);
  drawTargetRow(item, activityId, mission, String(mission.row.title), { go: () => goTo(panel, cities) });
  const unconqueredFirst = [...cities].sort((a, b) => heldCount(a) - heldCount(b) || a - b);
  const cityTexts = unconqueredFirst.map(
    (city) => `${cityName(city)} (${ComFunConfig.frameColorCurrAndNeed4(heldCount(city), 1)})`,
  );
  item.getChild('text_des').text = [mission.row.dec, ...cityTexts].filter(Boolean).join(' ');
}

/** Opens the first city that can be reached and that the legion does not hold. */
function goTo(panel: ActivityWindow, cities: readonly number[]): void {
  const cityToConquer = cities.find((city) => !isHeldByLegion(city) && WorldMapData.getCityIsOpen(city));
  if (cityToConquer) toCity(cityToConquer, panel);
  else prompt(CITY_CLOSED_TEXT);
}

/** The souls of a hero as "type:id:count". */
const soulOf = (hero: number) =>
  `${ComSlot.ITEM}:${TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul}:1`;
const isHeldByLegion = (city: number) => !!CityData.inst.m_mapCity.get(city)?.isMyLegion();
