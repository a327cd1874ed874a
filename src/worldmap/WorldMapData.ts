import type { PointData } from 'pixi.js';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { ComAchieveState } from '../ui/widgets/ComAchieveState';
import { CityTributeRewardsData } from './CityTributeRewardsData';
import { picturesAround } from './mapBackground';
import { cityOfStage, heroFightId, placeOfStage, rowsFrom, stageId } from './rules';
import { type CityRow, cityStages, type StageRow, WMapCityClass } from './WMapCityClass';
import { HIGHEST_GRADE } from './cityRules';

/** The city that the map shows when the player has won the whole campaign. */
export const CENTRE_CITY = 11;
export const FIRST_CITY = 1;
const HERO_CITY_CLEARED_TEXT = 105544;
const BONUS_CITIES_SETTING = 802053;

/** Reads a point from "x,y". */
const readPoint = (text: unknown): PointData => {
  const [x, y] = String(text ?? '')
    .split(',')
    .map(Number);
  return { x: x || 0, y: y || 0 };
};

/** Whether a city is not part of the campaign. Side cities open when the player has cleared the city `preCity`. */
const isBesideCampaign = ({ cityType }: CityRow): boolean => cityType > HIGHEST_GRADE;

/**
 * The player's progress in the campaign, and the component of the world map. A city is cleared when all its campaign
 * stages are won.
 */
export class WorldMapData {
  static readonly inst = new WorldMapData();
  static WCityDataS = new Map<number, WMapCityClass>();
  /** Number of campaign battles that the player has lost. */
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

  /** The cities of the campaign in their order. Each city names the one before it; the first city has `preCity` -1. */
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

  /** City at an index of `PreCityData`. Indexes after the end give the last city. */
  static getPreCityData(place: number): CityRow | undefined {
    const chain = WorldMapData.PreCityData;
    return chain[Math.min(place, chain.length - 1)];
  }

  /** Index of a city in `PreCityData`. For a side city, its id: such a city comes after the whole campaign. */
  static getCityIDToPreId(cityId: number): number {
    const chain = WorldMapData.PreCityData;
    // The campaign has about 25 cities with the ids from 1 on. The ids of side cities begin at 1001.
    const isSideCity = !chain[cityId - 1];
    if (isSideCity) return cityId;
    const place = chain.findIndex((row) => row.id === cityId);
    // A city that is missing in the order counts as the first one.
    return Math.max(place, 0);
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
    return readPoint(WorldMapData.row(cityId)?.coordinate);
  }

  static getLegionCityPos(cityId: number): PointData {
    return readPoint(WorldMapData.row(cityId)?.legionCoor);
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

  static allStagesWon(cityId: number): boolean {
    return WorldMapData.getCityHeroIdx(cityId) >= cityStages(cityId).length;
  }

  /** Index in `PreCityData` of the next city of the campaign; the number of cities if all are cleared. */
  static getMaxCityPid(): number {
    const chain = WorldMapData.PreCityData;
    let place = 0;
    while (place + 1 < chain.length && WorldMapData.WCityDataS.has(chain[place + 1].id)) place++;
    return chain[place] && WorldMapData.allStagesWon(chain[place].id) ? place + 1 : place;
  }

  /** Id of the next city of the campaign; that of the last city if all are cleared. */
  static getMaxCityId(): number {
    return WorldMapData.getPreCityData(WorldMapData.getMaxCityPid())?.id ?? 0;
  }

  /** Index in `PreCityData` of the last cleared city: -1 if there is none, the number of cities if all are cleared. */
  static getMaxCityClearancePid(): number {
    const place = WorldMapData.getMaxCityPid();
    const city = WorldMapData.getPreCityData(place);
    return city && WorldMapData.allStagesWon(city.id) ? place : place - 1;
  }

  /** Id of the last cleared city; 0 for none. */
  static getMaxCityClearanceId(): number {
    const place = WorldMapData.getMaxCityClearancePid();
    return place < 0 ? 0 : (WorldMapData.getPreCityData(place)?.id ?? 0);
  }

  /**
   * City whose hero stages the player can sweep (repeat without a battle): the last city in which he has won one. If
   * there is none, the last cleared city or the first city.
   */
  static getCityToSweep(): number {
    const hasWonIn = (id: number) => WorldMapData.WCityDataS.get(id)?.ordinaryStar.some((stars) => stars > 0);
    const lastCity = WorldMapData.PreCityData.findLast(({ id }) => hasWonIn(id));
    return lastCity?.id ?? (WorldMapData.getMaxCityClearanceId() || FIRST_CITY);
  }

  /**
   * City with stages to fight: the next one of the campaign. If the player's level is too low for it, the last cleared
   * city with something left to win; 0 if there is none.
   */
  static getCityToFight(): number {
    const nextCity = WorldMapData.getMaxCityId();
    // The level counts only for the first stage of a city.
    const isInProgress = WorldMapData.getCityHeroIdx(nextCity) > 0 && !WorldMapData.allStagesWon(nextCity);
    const isLevelReached = WorldMapData.getIsCityClearance();
    if (isInProgress || isLevelReached) return nextCity;
    return WorldMapData.PreCityData.findLast(({ id }) => WorldMapData.isClearedButUnfinished(id))?.id ?? 0;
  }

  /** Whether the player has cleared the city, but can still win stars there or fight its hero. */
  private static isClearedButUnfinished(cityId: number): boolean {
    const city = WorldMapData.WCityDataS.get(cityId);
    if (!city?.passValid) return false;
    const canFightHeroes = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    return !city.isMaxStar() || (canFightHeroes && !city.passHeroValid);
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

  /** Id of the stage against the city's hero that follows `stage`; 0 if that was the last one. */
  static getNextHeroId(stage: number): number {
    return TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, stage + 1) ? stage + 1 : 0;
  }

  /** Whether the player has come to this city in the campaign, so that it is no longer under clouds. */
  static getCityIsOpen(cityId: number): boolean {
    const row = WorldMapData.row(cityId);
    if (!row) return false;
    if (isBesideCampaign(row)) return WorldMapData.getCityIsClearance(row.preCity);
    const cityBefore = WorldMapData.WCityDataS.get(cityId - 1);
    if (cityBefore) return cityBefore.passValid;
    const isFirstCity = cityId <= FIRST_CITY;
    // A victory in this city shows that the player has come here if data about the city before is missing.
    const starsOfFirstStage = WorldMapData.WCityDataS.get(cityId)?.commStar[0] ?? 0;
    const hasWonHere = starsOfFirstStage > 0;
    return isFirstCity || hasWonHere;
  }

  /** Whether a link can take the player to this city: a cleared one, the next one, or a side city after a cleared one. */
  static JudgeCityJump(cityId: number): boolean {
    const row = WorldMapData.row(cityId);
    if (!row) return false;
    if (isBesideCampaign(row)) return WorldMapData.getCityIsClearance(row.preCity);
    return row.preCity <= WorldMapData.getMaxCityPid();
  }

  /** Whether the player's level is high enough for the next city of the campaign. False if all cities are cleared. */
  static getIsCityClearance(): boolean {
    const nextCity = WorldMapData.PreCityData[WorldMapData.getMaxCityPid()];
    return !!nextCity && CharData.lv >= nextCity.openlv;
  }

  /** Number of cities, from the next one of the campaign on, for which the player's level is high enough. */
  static getCurrLvOpenNum(): number {
    const chain = WorldMapData.PreCityData;
    const nextPlace = WorldMapData.getMaxCityPid();
    let place = nextPlace;
    while (chain[place] && chain[place].openlv <= CharData.lv) place++;
    return place - nextPlace;
  }

  /** Best item with experience for heroes that a cleared city can drop, or else the weakest such item. */
  static getMaxExpItemID(): number {
    const itemsFromWeakest = SysGameConfig.LV_UP_ITEM_ID;
    const isDropped = (item: number) => {
      const sources = TemplateReader.getDropFromById(
        TemplateReader.getTemplateById(TemplateReader.ITEM, item)?.drop ?? 0,
      );
      // `city` lists cities: "1_2_3".
      return (sources ?? []).some(({ dropData }) =>
        (dropData.city ?? '').split('_').some((city) => WorldMapData.getCityIsClearance(Number(city))),
      );
    };
    return [...itemsFromWeakest].reverse().find(isDropped) ?? itemsFromWeakest[0];
  }

  /** Whether the player can claim a reward of the campaign: for stars, for clearing a city, or a city's bonus. */
  static IsRewardsRedPoint(): boolean {
    const canClaimStarBox = (city: WMapCityClass) => city.StarIsAllRewards() >= 0;
    return (
      [...WorldMapData.WCityDataS.values()].some(canClaimStarBox) ||
      WorldMapData.canClaimForClearing() ||
      WorldMapData.isBonusWaiting()
    );
  }

  /** Whether the player has not claimed the reward for a city that he has cleared. Only some cities have one. */
  private static canClaimForClearing(): boolean {
    const lastCleared = WorldMapData.getMaxCityClearanceId();
    const hasClaimed = (cityId: number) => WorldMapData.WCityDataS.get(cityId)?.stepReward;
    return TemplateReader.getTemplateArray(TemplateReader.CITY).some(
      ({ id, Mutirewards: reward }) => id <= lastCleared && reward && !hasClaimed(id),
    );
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

  /**
   * Only some cities of the campaign pay a tribute, when the player has won their last stage. Returns the next tribute
   * from `cityId` on, and the section of the campaign that leads to it. Its cities are given by their places, from 0.
   */
  static getCityTributeRewards(cityId: number): CityTributeRewardsData {
    const campaign = WorldMapData.PreCityData;
    const tributes = campaign.map(({ id }) => cityStages(id).at(-1)?.ext_rewards2 ?? '');
    const indexOfCity = campaign.findIndex(({ id }) => id === cityId);
    // An unknown city counts as the first one.
    const place = Math.max(0, indexOfCity);
    const previousTribute = tributes.findLastIndex((tribute, i) => tribute && i < place);
    const nextTribute = tributes.findIndex((tribute, i) => tribute && i >= place);
    const hasNextTribute = nextTribute >= 0;
    const sectionStart = previousTribute + 1;
    const sectionEnd = hasNextTribute ? nextTribute : campaign.length;
    return Object.assign(new CityTributeRewardsData(), {
      currCityPID: place,
      lastRewardCityPID: sectionStart,
      needCityPID: sectionEnd,
      rewards: hasNextTribute ? tributes[nextTribute] : '',
    });
  }

  // Storing data from the server

  /** Stores the player's progress in all cities. */
  static initData(reply: Reply<'ProtoInstance_InstanceGetInstInfoReq'>): void {
    const progressByCity = WorldMapData.WCityDataS;
    const received = reply.instInfoMap;
    // Open windows hold these objects, so the objects are updated and not replaced.
    const previous = new Map(progressByCity);
    progressByCity.clear();
    const ids = Object.keys(received)
      .map(Number)
      .sort((a, b) => a - b);
    for (const id of ids) {
      // The cities are cleared in order, so all cities after one that is not cleared are ignored.
      const cityBefore = received[id - 1];
      if (cityBefore && !cityBefore.passValid) break;
      progressByCity.set(id, (previous.get(id) ?? new WMapCityClass()).setData(received[id]));
    }
    WorldMapData.instLoseTimes = reply.instlose;
  }

  private static progressInCityOf(stage: number): WMapCityClass {
    const id = WorldMapData.getCityIdByInstanceID(stage);
    let city = WorldMapData.WCityDataS.get(id);
    if (!city) WorldMapData.WCityDataS.set(id, (city = new WMapCityClass().setId(id)));
    return city;
  }

  /** Stores the stars that the player has won in a campaign stage. The last stage of a city clears the city. */
  static setMapCityInstStar(stage: number, stars: number): void {
    const isWon = stars >= 1;
    if (!isWon) return;
    const city = WorldMapData.progressInCityOf(stage);
    const place = placeOfStage(stage);
    const hadAsMany = city.commStar[place] >= stars;
    if (!hadAsMany) city.commStar[place] = stars;
    // Counts all stars of the city again.
    city.commStarAllUp();
    // The stages of a city have consecutive ids.
    const isLastOfCity = !TemplateReader.getTemplateById(TemplateReader.FBCITY, stage + 1);
    if (!isLastOfCity || city.passValid) return;
    city.passValid = true;
    city.passtime = CharData.time;
  }

  /** Stores a victory in a stage against a city's hero. After the last stage of a city, a banner congratulates. */
  static setMapHeroFighting(stage: number, stars: number): void {
    const isWon = stars >= 1;
    if (!isWon) return;
    const city = WorldMapData.progressInCityOf(stage);
    const place = placeOfStage(stage);
    // After the first victory in a stage, the open window scrolls to the next one.
    WorldMapData.IsWMapHeroFightingBreak = !city.ordinaryStar[place];
    city.ordinaryStar[place] = stars;
    const hasNextStage = TemplateReader.getTemplateById(TemplateReader.FBCITYHERO, stage + 1);
    if (hasNextStage) return;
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

  /** Creates the map with an empty layer for the cities. Stores its size for `WMapWidth` and `WMapHeight`. */
  private static createWMap(): UiComponent {
    const map = UiPackage.createComponent('WolrdMap/WolrdMap') ?? new UiComponent();
    map.name = 'm_WorldMap';
    const cityLayer = new UiComponent();
    cityLayer.name = 'WMapCityCom';
    cityLayer.opaque = false;
    map.addChild(cityLayer);
    const clouds = map.findChild('com_cloud');
    // Moves the clouds above the cities.
    if (clouds) map.addChild(clouds);
    const picture = map.findChild('back');
    ComFunConfig.SaveLocalUserData('WORLD_MAP_WIDTH', String(picture?.width ?? SysGameConfig.WMAP_WIDTH));
    ComFunConfig.SaveLocalUserData('WORLD_MAP_HEIGHT', String(picture?.height ?? SysGameConfig.WMAP_HEIGHT));
    return map;
  }

  /** City in the middle of the map when it opens. */
  private static cityToCentre(): number {
    const isAllCleared = WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
    return isAllCleared ? CENTRE_CITY : WorldMapData.getMaxCityId();
  }

  /**
   * Urls of the pictures to be loaded before the map is shown with this city in the middle. Without `cityId`, with the
   * city that is there when the map opens.
   */
  static getWMapBgImgArr(cityId = -1): string[] {
    return picturesAround(WorldMapData.getCityPos(cityId > 0 ? cityId : WorldMapData.cityToCentre()));
  }
}
