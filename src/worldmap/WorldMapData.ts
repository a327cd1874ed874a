import type { PointData } from 'pixi.js';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { loader } from '../engine/Loader';
import { stage } from '../engine/Stage';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { CityTributeRewardsData } from './CityTributeRewardsData';
import { cityOfStage, heroFightId, placeOfStage, rowsFrom, stageId } from './rules';
import { type CityRow, cityStages, type StageRow, WMapCityClass } from './WMapCityClass';

/** Highest grade of campaign cities. Cities above it are side cities, which open together with the city before them. */
const CAMPAIGN_GRADES = 5;
export const TILE = 512;
export const TILE_COLUMNS = 29;
const LAST_TILE_ROW = 12;
const LAST_TILE_COLUMN = 28;
/** The city that the map shows when the player has won the whole campaign. */
const CENTRE_CITY = 11;
const HERO_CITY_CLEARED_TEXT = 105544;
const BONUS_CITIES_SETTING = 802053;

const coordinates = (text: unknown): PointData => {
  const [x, y] = String(text ?? '')
    .split(',')
    .map(Number);
  return { x: x || 0, y: y || 0 };
};

/**
 * The player's progress in the campaign, and the component of the world map. A city is cleared when all its campaign
 * stages are won.
 */
export class WorldMapData {
  static readonly inst = new WorldMapData();
  static WCityDataS = new Map<number, WMapCityClass>();
  static instLoseTimes = 0;
  /** True if the player has just won a hero stage for the first time. */
  static IsWMapHeroFightingBreak = false;
  private static chain: CityRow[] | null = null;
  private static map: UiComponent | null = null;

  /** True while the player drags the map, so that a click does not choose a city. */
  MapMove = false;

  static clearData(): void {
    WorldMapData.WCityDataS.clear();
  }

  // Order of the cities in the campaign

  static get PreCityData(): readonly CityRow[] {
    if (WorldMapData.chain) return WorldMapData.chain;
    const cities = TemplateReader.getTemplateArray(TemplateReader.CITY);
    const chain: CityRow[] = [];
    for (let previous = -1; chain.length < SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;) {
      const next = cities.find((row) => row.preCity === previous);
      if (!next) break;
      chain.push(next);
      previous = next.id;
    }
    // An empty chain (order of the cities) means that the tables are not loaded yet, so it is not stored.
    if (chain.length) WorldMapData.chain = chain;
    return chain;
  }

  static getPreCityData(place: number): CityRow | undefined {
    const chain = WorldMapData.PreCityData;
    return chain[Math.min(place, chain.length - 1)];
  }

  static getCityIDToPreId(cityId: number): number {
    const chain = WorldMapData.PreCityData;
    if (chain[cityId - 1]?.id === cityId) return cityId - 1;
    if (!chain[cityId - 1]) return cityId;
    return Math.max(
      chain.findIndex((row) => row.id === cityId),
      0,
    );
  }

  static getCityFBTM(cityId: number): StageRow[] {
    return cityStages(cityId);
  }

  static getHeroStages(cityId: number): RowOf<typeof TemplateReader.FBCITYHERO>[] {
    return rowsFrom(heroFightId(cityId, 1), (id) => TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, id));
  }

  static getCityIdByInstanceID(stage: number): number {
    return cityOfStage(stage);
  }

  static getCityPos(cityId: number): PointData {
    return coordinates(WorldMapData.row(cityId)?.coordinate);
  }

  static getLegionCityPos(cityId: number): PointData {
    return coordinates(WorldMapData.row(cityId)?.legionCoor);
  }

  static getCitylvOpen(cityId: number): number {
    return WorldMapData.row(cityId)?.openlv ?? 0;
  }

  private static row(cityId: number): CityRow | undefined {
    return TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  }

  // Progress in the campaign

  static getCityIsClearance(cityId: number): boolean {
    return WorldMapData.WCityDataS.get(cityId)?.passValid ?? false;
  }

  static getIsClearanceByInstanceID(stage: number): boolean {
    const city = WorldMapData.WCityDataS.get(WorldMapData.getCityIdByInstanceID(stage));
    return (city?.commStar[placeOfStage(stage)] ?? 0) > 0;
  }

  /** Number of campaign stages that are won in the city. */
  static getCityHeroIdx(cityId: number): number {
    return WorldMapData.WCityDataS.get(cityId)?.commStar.length ?? 0;
  }

  private static allStagesWon(cityId: number): boolean {
    return WorldMapData.getCityHeroIdx(cityId) >= cityStages(cityId).length;
  }

  /** Index in `PreCityData` of the next city of the campaign; the number of cities if all are cleared. */
  static getMaxCityPid(): number {
    const chain = WorldMapData.PreCityData;
    let place = 0;
    while (place + 1 < chain.length && WorldMapData.WCityDataS.has(chain[place + 1].id)) place++;
    return chain[place] && WorldMapData.allStagesWon(chain[place].id) ? place + 1 : place;
  }

  static getMaxCityId(): number {
    return WorldMapData.getPreCityData(WorldMapData.getMaxCityPid())?.id ?? 0;
  }

  static getMaxCityClearancePid(): number {
    const place = WorldMapData.getMaxCityPid();
    const city = WorldMapData.getPreCityData(place);
    return city && WorldMapData.allStagesWon(city.id) ? place : place - 1;
  }

  static getMaxCityClearanceId(): number {
    const place = WorldMapData.getMaxCityClearancePid();
    return place < 0 ? 0 : (WorldMapData.getPreCityData(place)?.id ?? 0);
  }

  /**
   * City whose hero stages the player can sweep (repeat without a battle): the last city in which he has won one. If
   * there is none, the last cleared city or the first city.
   */
  static getCityToSweep(): number {
    const wonIn = (id: number) => WorldMapData.WCityDataS.get(id)?.ordinaryStar.some((stars) => stars > 0);
    const last = WorldMapData.PreCityData.findLast(({ id }) => wonIn(id));
    return last?.id ?? (WorldMapData.getMaxCityClearanceId() || 1);
  }

  /**
   * City with stages to fight: the next one of the campaign. If the player's level is too low for it, the last cleared
   * city with something left to win; 0 if there is none.
   */
  static getCityToFight(): number {
    const next = WorldMapData.getMaxCityId();
    const isBegun = WorldMapData.getCityHeroIdx(next) > 0 && !WorldMapData.allStagesWon(next);
    if (isBegun || WorldMapData.getIsCityClearance()) return next;
    const fightsHeroes = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    const unfinished = WorldMapData.PreCityData.findLast(({ id }) => {
      const city = WorldMapData.WCityDataS.get(id);
      return !!city?.passValid && (!city.isMaxStar() || (fightsHeroes && !city.passHeroValid));
    });
    return unfinished?.id ?? 0;
  }

  static getMAXCityHeroIdx(): number {
    return WorldMapData.getCityHeroIdx(WorldMapData.getMaxCityId());
  }

  /** Id of the campaign stage to play next, or 0. */
  static getFbId(cityId = 0): number {
    const current = WorldMapData.getMaxCityId();
    if (WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER) return 0;
    return cityId && cityId !== current ? 0 : stageId(current, WorldMapData.getMAXCityHeroIdx() + 1);
  }

  static getNextHeroId(stage: number): number {
    return TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, stage + 1) ? stage + 1 : 0;
  }

  static getCityIsOpen(cityId: number): boolean {
    const row = WorldMapData.row(cityId);
    if (!row) return false;
    if (row.cityType > CAMPAIGN_GRADES) return WorldMapData.getCityIsClearance(row.preCity);
    const before = WorldMapData.WCityDataS.get(cityId - 1);
    return before ? before.passValid : cityId <= 1 || (WorldMapData.WCityDataS.get(cityId)?.commStar[0] ?? 0) > 0;
  }

  static JudgeCityJump(cityId: number): boolean {
    const row = WorldMapData.row(cityId);
    if (!row) return false;
    if (row.cityType > CAMPAIGN_GRADES) return WorldMapData.getCityIsClearance(row.preCity);
    return row.preCity <= WorldMapData.getMaxCityPid();
  }

  static getIsCityClearance(): boolean {
    const city = WorldMapData.PreCityData[WorldMapData.getMaxCityPid()];
    return !!city && CharData.lv >= city.openlv;
  }

  static getCurrLvOpenNum(): number {
    const chain = WorldMapData.PreCityData;
    const first = WorldMapData.getMaxCityPid();
    let place = first;
    while (chain[place] && chain[place].openlv <= CharData.lv) place++;
    return place - first;
  }

  static getMaxExpItemID(): number {
    const items = SysGameConfig.LV_UP_ITEM_ID;
    const cleared = (item: number) =>
      (TemplateReader.getDropFromById(TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.drop ?? 0) ?? []).some(
        ({ dropData }) =>
          (dropData.city ?? '').split('_').some((city) => WorldMapData.getCityIsClearance(Number(city))),
      );
    return [...items].reverse().find(cleared) ?? items[0];
  }

  /** Whether a reward of the campaign can be claimed. */
  static IsRewardsRedPoint(): boolean {
    const cities = WorldMapData.WCityDataS;
    if ([...cities.values()].some((city) => city.StarIsAllRewards() >= 0)) return true;
    const rows = TemplateReader.getTemplateArray(TemplateReader.CITY);
    const cleared = WorldMapData.getMaxCityClearanceId();
    if (rows.some((row) => row.id <= cleared && row.Mutirewards && !cities.get(row.id)?.stepReward)) return true;
    return WorldMapData.isBonusWaiting();
  }

  /** Whether the player has cleared enough cities to get their bonus. */
  static isBonusReached(): boolean {
    return WorldMapData.getMaxCityClearanceId() >= numberSetting(BONUS_CITIES_SETTING);
  }

  static isBonusOpen(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.CITY_BONUS) && WorldMapData.isBonusReached();
  }

  /** Whether the bonus of a city can be collected. */
  static isBonusWaiting(): boolean {
    return (
      WorldMapData.isBonusOpen() &&
      TemplateReader.getTemplateArray(TemplateReader.CITY).some(
        (row) => row.citybonus && ManageBasis.CityData?.isReceiveReward(row.id),
      )
    );
  }

  static getCityTributeRewards(cityId: number): CityTributeRewardsData {
    const chain = WorldMapData.PreCityData;
    const tribute = (place: number) => cityStages(chain[place]?.id).at(-1)?.ext_rewards2 ?? '';
    const result = new CityTributeRewardsData();
    result.currCityPID = Math.max(
      chain.findIndex((row) => row.id === cityId),
      0,
    );
    for (let place = 0; place < result.currCityPID; place++) if (tribute(place)) result.lastRewardCityPID = place + 1;
    result.needCityPID = result.currCityPID;
    while (result.needCityPID < chain.length && !tribute(result.needCityPID)) result.needCityPID++;
    result.rewards = tribute(result.needCityPID);
    return result;
  }

  // Storing data from the server

  static initData(reply: Reply<'ProtoInstance_InstanceGetInstInfoReq'>): void {
    const cities = WorldMapData.WCityDataS;
    const infos = reply.instInfoMap;
    // Open windows hold these objects, so the objects are updated and not replaced.
    const previous = new Map(cities);
    cities.clear();
    for (const id of Object.keys(infos)
      .map(Number)
      .sort((a, b) => a - b)) {
      // The cities are cleared in order, so all cities after one that is not cleared are ignored.
      if (infos[id - 1] && !infos[id - 1].passValid) break;
      cities.set(id, (previous.get(id) ?? new WMapCityClass()).setData(infos[id]));
    }
    WorldMapData.instLoseTimes = reply.instlose;
  }

  private static cityOfStage(stage: number): WMapCityClass {
    const id = WorldMapData.getCityIdByInstanceID(stage);
    let city = WorldMapData.WCityDataS.get(id);
    if (!city) WorldMapData.WCityDataS.set(id, (city = new WMapCityClass().setId(id)));
    return city;
  }

  static setMapCityInstStar(stage: number, stars: number): void {
    if (!(stars >= 1)) return;
    const city = WorldMapData.cityOfStage(stage);
    const place = placeOfStage(stage);
    if (!(city.commStar[place] >= stars)) city.commStar[place] = stars;
    city.commStarAllUp();
    if (TemplateReader.getTemplateById(TemplateReader.FBCITY, stage + 1) || city.passValid) return;
    city.passValid = true;
    city.passtime = CharData.time;
  }

  static setMapHeroFighting(stage: number, stars: number): void {
    if (!(stars >= 1)) return;
    const city = WorldMapData.cityOfStage(stage);
    const place = placeOfStage(stage);
    WorldMapData.IsWMapHeroFightingBreak = !city.ordinaryStar[place];
    city.ordinaryStar[place] = stars;
    if (TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, stage + 1)) return;
    city.passHeroValid = true;
    openPanel(PanelManageIdx.COMMON_ACHIEVE, {
      tab: ComAchieveState.HERO_FIGHTING,
      strTitle: ComFunConfig.getLanguageById(HERO_CITY_CLEARED_TEXT, [city.Id]),
    });
  }

  // Component of the map

  /** Created at the first visit of the map, and reused at all later visits. */
  static get WMapCom(): UiComponent {
    return (WorldMapData.map ??= WorldMapData.createWMap());
  }

  static get WMapCityCom(): UiComponent {
    return WorldMapData.WMapCom.findChild('WMapCityCom' as string) as UiComponent;
  }

  static get WMapCloudCom(): UiComponent | null {
    return WorldMapData.WMapCom.findChild('com_cloud') as UiComponent | null;
  }

  static get WMapWidth(): number {
    return Number(ComFunConfig.LoadLocalUserData('WORLD_MAP_WIDTH')) || SysGameConfig.WMAP_WIDTH;
  }

  static get WMapHeight(): number {
    return Number(ComFunConfig.LoadLocalUserData('WORLD_MAP_HEIGHT')) || SysGameConfig.WMAP_HEIGHT;
  }

  private static createWMap(): UiComponent {
    const map = UiPackage.createComponent('WolrdMap/WolrdMap') ?? new UiComponent();
    map.name = 'm_WorldMap';
    const cities = new UiComponent();
    cities.name = 'WMapCityCom';
    cities.opaque = false;
    map.addChild(cities);
    const clouds = map.findChild('com_cloud');
    if (clouds) map.addChild(clouds);
    const back = map.findChild('back');
    ComFunConfig.SaveLocalUserData('WORLD_MAP_WIDTH', String(back?.width ?? SysGameConfig.WMAP_WIDTH));
    ComFunConfig.SaveLocalUserData('WORLD_MAP_HEIGHT', String(back?.height ?? SysGameConfig.WMAP_HEIGHT));
    return map;
  }

  /** Urls of the tiles around a city, to be loaded before the map is shown. */
  static getWMapBgImgArr(cityId = -1): string[] {
    const allDone = WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
    const { x, y } = WorldMapData.getCityPos(cityId > 0 ? cityId : allDone ? CENTRE_CITY : WorldMapData.getMaxCityId());
    const height = GameConfig.height;
    const width = Math.ceil(stage.width / (stage.height / height));
    const more = CharData?.lv >= 2 ? 1 : 0;
    const firstRow = Math.max(0, Math.floor((y - height / 2) / TILE) - more);
    const firstColumn = Math.max(0, Math.floor((x - width / 2) / TILE) - more);
    const rowEnd = more
      ? Math.min(LAST_TILE_ROW, firstRow + Math.ceil(height / TILE) + 2) + 1
      : Math.min(LAST_TILE_ROW, firstRow + Math.ceil(height / TILE));
    const columnEnd = Math.min(LAST_TILE_COLUMN, firstColumn + Math.ceil(width / TILE) + 2 * more);
    const tiles: string[] = [];
    for (let row = firstRow; row < rowEnd; row++) {
      for (let column = firstColumn; column < columnEnd; column++)
        tiles.push(ResConfig.getWorldMapBack(TILE_COLUMNS * row + column));
    }
    // At the edges of the map some tiles have no picture.
    return tiles.filter((url) => loader.knows(url));
  }
}
