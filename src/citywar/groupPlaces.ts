import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from '../legion/LegionData';
import { CityData, type LegionCity } from '../worldmap/CityData';
import { CitySize, CityState, NPC_LEGION, WarType } from '../worldmap/cityRules';
import { CityWarLogic } from './CityWarLogic';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

const SETTING_OUT_TEXT = 109014;
const ON_FIELD_MAP_TEXT = 109002;
const IN_BARRACKS_TEXT = 109004;
const IN_KINGS_WAR_TEXT = 109013;
const PLACE_TEXTS: Partial<Record<HeroState, TextId>> = {
  [HeroState.RMAP]: ON_FIELD_MAP_TEXT,
  [HeroState.CAMP]: IN_BARRACKS_TEXT,
  [HeroState.DYNASTY]: IN_KINGS_WAR_TEXT,
};

const inBrackets = (city: number) => {
  const name = cityName(city);
  return name ? `[${name}]` : '';
};

/** Text that tells the player where a group is. */
export function placeOf(group: PlayerGroupsItemData): string {
  if (group.nState === HeroState.CITY_WAR) return inBrackets(group.getCityID());
  if (group.nState === HeroState.CITY_AUTO) return inBrackets(group.autoInfo.autoCityInfo.curCityId);
  const isSettingOut = group.nState === HeroState.NORMAL && group.nStateSecond === HeroCityWarState.RMAP;
  return TemplateReader.getLanguageById(
    isSettingOut ? SETTING_OUT_TEXT : (PLACE_TEXTS[group.nState] ?? Text.NOBODY_YET),
  );
}

const hideTroopWindow = () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.FORCE_MAIN);

/** Opens the map on which the group marches. */
export function followMarch({ nState, RMapHeroUIDS }: PlayerGroupsItemData): void {
  hideTroopWindow();
  ManageBasis.SceneManage.changeScene(
    nState === HeroState.DYNASTY ? SceneType.HEGEMONY : SceneType.RMAP,
    false,
    Callback.of(null, () => ManageBasis.classes.TiledResouMap.MapJumpToMarching(RMapHeroUIDS)),
  );
}

/**
 * Whether the player can open the war scene of a city. A large city of his own legion has a war scene only while
 * another legion attacks the city or has declared war on it.
 */
function canEnter(city: LegionCity | null): boolean {
  if (!city) return false;
  const isOwnLargeCity = city.getCityType() === CitySize.LARGE && city.m_nLegionID > NPC_LEGION && city.isMyLegion();
  if (!isOwnLargeCity) return true;
  const isLegionWar = city.m_nState >= CityState.DECLARED && city.m_nWarType === WarType.LEGION;
  // In a war between legions, `m_strAtkName` is the uid of the attacking one.
  return isLegionWar && Number(city.m_strAtkName) !== LegionData.inst.legionID;
}

/** Opens the war in which a group fights, unless that war is over. */
export function goToWar(cityId: number): void {
  if (canEnter(CityData.inst.getCityInfo(cityId))) toWarOf(cityId);
  else prompt(Text.NO_WAR_HERE);
}

/** Moves the world map to a city and opens its war scene. */
export function toWarOf(cityId: number): void {
  hideTroopWindow();
  const reloadsMap = false;
  ManageBasis.SceneManage.changeScene(
    SceneType.WMAP,
    reloadsMap,
    Callback.of(null, () => {
      ManageBasis.WorldMap.MapMoveToCity(cityId);
      CityWarLogic.cityWarEnter(cityId);
    }),
  );
}
