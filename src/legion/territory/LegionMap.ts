import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList, splitPlaces } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState } from '../../worldmap/cityRules';
import { GROUND_OFFSET, LandView, layGround, layRoads, type Road, showRoads } from '../../worldmap/LandView';
import { LegionData } from '../LegionData';
import type { LegionInfoParam } from '../LegionInfoParam';
import { LegionLogic } from '../LegionLogic';
import type { CrusadeInfo } from '../legionRecords';
import { MapMissions } from '../missions/MapMissions';
import { enterWar } from './cityActions';
import { serverPowers, type ServerPower } from './serverPowers';

type CityNode = UiOf<'Map/LegionMapCity_test'>;

const SMALL_SCALE_SETTING = 915071;
const DECLARATIONS_TEXT = 601268;
const DECLARATIONS_SHORT_TEXT = 601269;
const NEXT_DECLARATION_TEXT = 601937;
const CRUSADES_TEXT = 601759;
const BATTLES_TEXT = 601312;
/** Texts of the filter that highlights cities: own cities, cities with a battle, cities for crusades. */
const HIGHLIGHT_TEXTS: readonly TextId[] = [601301, 601302, 601961];
const BATTLES_ONLY = 1;
const CRUSADES_ONLY = 2;
/**
 * Texts of the two map views in a season (contest between servers): cities with the flags of their legions, or with the
 * flags of their servers.
 */
const VIEW_TEXTS: readonly TextId[] = [601962, 601963];
const BY_SERVER = 1;
const STOCK_COLOURS = [
  [81, '#7fe0a0'],
  [51, '#f4f1e6'],
  [31, '#f8da48'],
  [0, '#ff8a6a'],
] as const;
const CRUSADE_TEXTS: readonly TextId[] = [0, 601845, 601846, 601847, 601848];

/** Sign that a city shows on the map, as a number for the city's UI controller "c_type". */
enum Alert {
  NONE,
  /** The legion was called to the city, war was declared on it, or it is protected. */
  MARKED,
  BATTLE = 3,
}

/** By `CityState`: the number with which a city's UI controller "status_war" shows that state. */
const STATE_PAGES = [0, 2, 3, 1, 1];

enum CrusadeRow {
  NONE,
  PLANNED,
  JOINED,
  BATTLE,
  REWARD,
}

/** Map of all cities with their owners, and the wars between legions. */
export class LegionMap extends Page<'Legion/LegionMap'> {
  private readonly cities = new Map<number, CityNode>();
  private readonly roads: Road[];
  private readonly land = this.view.getChild('com_map').getChild('com_big');
  private m_nShowMaxCityID = 0;
  private powers: ServerPower[] = [];
  private readonly missions = new MapMissions(this.view.getChild('com_task_info'));
  private crusades: { crusade: CrusadeInfo; state: CrusadeRow }[] = [];
  private readonly zoom = new LandView(
    this.view.getChild('com_map'),
    this.land,
    this.view.getChild('com_see'),
    numberSetting(SMALL_SCALE_SETTING),
  );

  constructor() {
    super('Legion/LegionMap');
    const { view } = this;
    layGround(this.land.getChild('com_map'));
    for (const row of TemplateReader.getTemplateArray(TemplateReader.CITY)) this.addCity(row);
    const roadLayer = this.land.getChild('com_map_road');
    this.roads = layRoads(() => roadLayer);
    view.getChild('btn_see').onSwitch(this, () => {
      if (this.zoom.isSmall) this.zoom.showLarge();
      else this.initMinMap();
    });
    view.getChild('btn_harvest').onClick(this, () => openPanel(P.LEGION_MAP_HARVEST));
    view.getChild('btn_other_legion').onClick(this, () => openPanel(P.LEGION_MAP_OTHER_LEGION));
    view.getChild('btn_giveup').onClick(this, () => openPanel(P.LEGION_GIVE_UP));
    view.getChild('btn_legionshop').onClick(this, () => openPanel(P.LEGION_BAOKU));
    for (const name of ['com_city_state_2', 'com_city_state_3', 'com_city_state_4', 'com_city_state_5'] as const) {
      const filter = view.getChild('com_city').getChild(name);
      filter.selected = true;
      filter.onClick(this, this.updateCity);
    }
    view.getChild('list_crusade').setRenderer(this, this.drawCrusade);
    view.getChild('lis_power').setRenderer(this, this.drawPower);
    for (const [list, titles] of [
      [this.info.getChild('lst_info'), HIGHLIGHT_TEXTS],
      [view.getChild('lis_choose'), VIEW_TEXTS],
    ] as const) {
      list.itemRenderer = (index: number, item: UiButton) =>
        void (item.title = TemplateReader.getLanguageById(titles[index]));
      list.numItems = titles.length;
      list.selectedIndex = 0;
      list.on('clickitem', this, this.updateCity);
    }
  }

  private get info(): UiOf<'Legion/LegionMap.com_city'> {
    return this.view.getChild('com_city');
  }

  private get isByServer(): boolean {
    return this.view.getChild('lis_choose').selectedIndex === BY_SERVER;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('lis_choose').selectedIndex = 0;
    this.followSeason();
    this.updateCity();
    this.update();
    this.initMinMap();
    const city = Number((record as Partial<LegionInfoParam> | null)?.tabParam) || 0;
    if (this.cities.has(city)) this.showCity(city);
    GameEventManager.on(E.CITY_UPDATE, this, this.onCityEvent);
    GameEventManager.on(E.LEGION_MAP_CLICK_CITY, this, this.onClickCity);
    for (const event of [E.CITY_UPDATE_ALL, E.LEGION_MEMBER, E.LEGION_MAIN_CITY_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    for (const event of [E.CITY_SPECIALTY_UPDATE, E.LEGION_UPDATE, E.LEGION_HARVEST_UPDATE, E.LEGION_TF_UPDATE])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.LEGION_SPECIALTY_BOX_UPDATE, this, this.update);
    GameEventManager.on(E.LEGION_MISSION_DAILY_UPDATE, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  /** Shows the season's controls while a season is in progress. A season may begin or end while the map is open. */
  private followSeason(): void {
    const scope = ManageBasis.CrossServerLogic.isCrossService() ? 1 : 0;
    if (this.view.getController('scope').selectedIndex === scope) return;
    this.view.setPage('scope', scope);
    this.info.setPage('scope', scope);
    this.view.getChild('lis_choose').selectedIndex = 0;
    this.updateCity();
  }

  private updateSoon(): void {
    timer.callLater(this, this.updateAll);
  }

  private updateAll(): void {
    this.update();
    this.updateCity();
  }

  // Placing the cities on the map, and scrolling to them

  private addCity(row: TableRows['CITY']): void {
    const node = UiPackage.createComponent('Map/LegionMapCity_test') as CityNode;
    const [x, y] = splitList(row.legionCoor).map(Number);
    node.name = `com_city${row.id}`;
    const castle = node.getChild('com_icon');
    node.setXY(x - node.width / 2, y - GROUND_OFFSET - castle.y - castle.height / 2);
    // Cities further down are drawn in front.
    node.sortingOrder = y;
    node.getChild('text_number').text = String(row.id);
    node.getChild('text_name').text = row.name;
    node.getChild('com_bg').onClick(this, this.onClickCity, [row.id]);
    this.land.addChild(node);
    this.cities.set(row.id, node);
  }

  /** Shows the small map, with the frame around the player's own cities. */
  private initMinMap(): void {
    this.zoom.showSmall();
    const ownCity = [...this.cities.keys()].find((id) => CityData.inst.getCityInfo(id)?.isMyLegion());
    const node = this.cities.get(ownCity ?? this.m_nShowMaxCityID);
    if (node) this.zoom.frameLand(node.x + node.width / 2, node.y + node.height / 2);
  }

  /** Scrolls the large map to a city and opens its window. */
  private showCity(id: number): void {
    const node = this.cities.get(id);
    if (!node) return;
    const map = this.view.getChild('com_map');
    this.zoom.showLarge();
    map.scrollPane!.scrollTo(node.x + node.width / 2 - map.width / 2, node.y + node.height / 2 - map.height / 2);
    timer.callLater(this, this.onClickCity, [id]);
  }

  private onClickCity(cityID: number): void {
    if (this.zoom.isSmall || !this.isShowCity(cityID)) return;
    openPanel(P.LEGION_MAP_CITY_OPERATE_WND, { cityID, comCity: this.cities.get(cityID) });
  }

  // Drawing the cities with their roads and states

  private isShowCity(id: number): boolean {
    const city = CityData.inst.getCityInfo(id);
    if (CityData.isNormalCity(id)) return !!city?.isMyLegion() || id <= this.m_nShowMaxCityID;
    const before = TemplateReader.getTemplateById(TemplateReader.CITY, id)?.preCity ?? 0;
    return !!ManageBasis.classes.WorldMapData.getCityIsOpen(before);
  }

  private updateCity(): void {
    this.m_nShowMaxCityID = LegionData.getShowMaxCityID();
    this.drawRoads();
    for (const id of this.cities.keys()) this.drawCity(id);
  }

  private drawRoads(): void {
    showRoads(this.roads, (id) => this.isShowCity(id));
  }

  private onCityEvent(id: number): void {
    // A city at peace (state 0) may have a new owner, which can make other cities visible: then redraw all cities.
    if (CityData.inst.getCityInfo(id)?.m_nState) {
      this.drawRoads();
      this.drawCity(id);
    } else this.updateCity();
    this.update();
  }

  private drawCity(id: number): void {
    const node = this.cities.get(id);
    const city = CityData.inst.getCityInfo(id);
    if (!node || !city) return;
    node.visible = this.isShowCity(id);
    if (!node.visible) return;
    const seasons = ManageBasis.CrossServerLogic;
    const server = this.isByServer ? seasons.getServiceIDByLegionID(city.m_nLegionID) : 0;
    const isOwn = this.isByServer ? server > 0 && server === seasons.getOwnServiceID() : city.isMyLegion();
    drawCastle(id, city, node, isOwn);
    this.drawState(id, city, node);
    setPlaying(node, 'ani_choose', this.isHighlighted(id, city, isOwn) && !city.isFire());
    this.drawStock(id, city, node);
    drawFlag(city, node, server);
    this.drawTime(city, node);
  }

  /** Shows wars, protection, and calls of the legion to a city, as far as the filters allow. */
  private drawState(id: number, city: CityCellData, node: CityNode): void {
    const { m_nState: state } = city;
    const isShown =
      (state !== CityState.DECLARED || this.info.getChild('com_city_state_2').selected) &&
      (state !== CityState.PROTECTED || this.info.getChild('com_city_state_3').selected);
    node.setPage('status_war', isShown ? STATE_PAGES[state] : 0);
    node.setPage('c_num', this.info.getChild('com_city_state_5').selected && CityData.isNormalCity(id));
    node.setPage('c_jihuo', city.isFire());
    node.getChild('text_num').text = String(city.m_nFireArmyValue);
    setPlaying(node, 'ani_jihuo', city.isFire());
  }

  private isHighlighted(id: number, city: CityCellData, isOwn: boolean): boolean {
    const highlight = this.info.getChild('lst_info').selectedIndex;
    if (highlight === BATTLES_ONLY) return city.m_nState >= CityState.FOUGHT_FOR;
    if (highlight === CRUSADES_ONLY) return !CityData.isNormalCity(id);
    return isOwn && alertOf(city) === Alert.NONE;
  }

  /** In a season, shows how much of the city's stock is left. */
  private drawStock(id: number, city: CityCellData, node: CityNode): void {
    node.getChild('com_num').visible =
      ManageBasis.CrossServerLogic.isCrossService() &&
      CityData.isNormalCity(id) &&
      this.info.getChild('com_city_state_4').selected;
    const share = city.resourcePercentageValue();
    node.getChild('text_surplus').text = city.resourcePercentage();
    node.getChild('text_surplus').color = STOCK_COLOURS.find(([least]) => share >= least)![1];
  }

  /** Updates the bar for the elapsed part of the protection, or of the time between declaration and battle. */
  private drawTime(city: CityCellData, node: CityNode): void {
    const { m_nState, m_nStateParam, m_temCity } = city;
    const isProtected = m_nState === CityState.PROTECTED;
    if (!isProtected && m_nState !== CityState.DECLARED) return;
    const totalSeconds = isProtected
      ? Number(
          splitPlaces(TemplateReader.getGameConfig(Setting.PROTECTION_BY_GRADE), ':')[(m_temCity?.cityType ?? 1) - 1],
        )
      : numberSetting(Setting.WAR_NOTICE);
    const bar = node.getChild(isProtected ? 'bar_state1' : 'bar_state2');
    bar.max = totalSeconds;
    bar.value = totalSeconds - (m_nStateParam - CharData.time);
  }

  // Information and buttons beside the map

  update(): void {
    const { view } = this;
    view.setPage('c_giveup', CityData.getLegionCityNum() ? 1 : 0);
    view.getChild('btn_giveup').enabled = LegionData.inst.factionJudge('drop');
    view.getChild('btn_harvest').showRedPoint(LegionLogic.isHarvestShowRedDot());
    this.missions.update();
    this.powers = serverPowers();
    view.getChild('lis_power').numItems = this.powers.length;
    this.updateTime();
  }

  private drawPower(index: number, item: UiOf<'Legion/LegionMap.lis_power_item'>): void {
    const { serviceID, cityValue } = this.powers[index];
    const seasons = ManageBasis.CrossServerLogic;
    item.getChild('text_name').text = seasons.getServiceName(serviceID);
    const bar = item.getChild('n5');
    bar.max = Math.max(1, ...this.powers.map((power) => power.cityValue));
    bar.value = cityValue;
    const [flag] = seasons.getServiceFlatInfo(serviceID).split(':');
    bar.getChild('bar').color = LegionData.getFlagColor(flag) || '#e0b455';
  }

  private updateInfo(): void {
    const { inst } = LegionData;
    const mostDeclarations = inst.levelRow?.declareWar;
    if (mostDeclarations === undefined) return;
    const info = this.view.getChild('com_city');
    const declarationsLeft = inst.m_nDeclareWarNumber;
    const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);
    info.setPage('c_time', declarationsLeft >= mostDeclarations ? 0 : 1);
    info.getChild('text_xuanzhan').text =
      declarationsLeft >= mostDeclarations
        ? text(
            DECLARATIONS_TEXT,
            declarationsLeft,
            mostDeclarations,
            CityData.getMaxDominateNum() - CityData.getDominateNum(),
          )
        : text(DECLARATIONS_SHORT_TEXT, declarationsLeft, mostDeclarations);
    const secondsToWait = Math.max(0, inst.m_nDeclareWarNextTime - CharData.time);
    info.getChild('text_limited').text = text(NEXT_DECLARATION_TEXT, ComFunConfig.frameTime(secondsToWait));
    info.getChild('text_cave').text = text(
      CRUSADES_TEXT,
      LegionData.getTFSurplusCreateValue(),
      LegionData.getTFMaxCreateValue(),
    );
    const battles = [...CityData.inst.getAllCity().values()].filter(({ m_nState }) => m_nState >= CityState.FOUGHT_FOR);
    info.getChild('text_fight').text = text(BATTLES_TEXT, battles.length);
    info.getChild('text_techan').text = CityData.untilNewSpecialties();
  }

  private updateTime(): void {
    this.followSeason();
    if (!LegionData.isHaveLegion()) return;
    const { inst } = LegionData;
    LegionLogic.reloadDeclarations();
    for (const [id, node] of this.cities) {
      const city = CityData.inst.getCityInfo(id);
      if (city && node.visible) this.drawTime(city, node);
    }
    this.updateInfo();
    this.missions.updateTime();
    this.crusades = (inst.m_aryTF ?? [])
      .map((crusade) => ({ crusade, state: rowOf(crusade) }))
      .filter(({ state }) => state !== CrusadeRow.NONE)
      .sort((a, b) => a.crusade.startTime - b.crusade.startTime || a.crusade.cityId - b.crusade.cityId);
    this.view.getChild('list_crusade').numItems = this.crusades.length;
    this.view.getChild('text_nocrusade').visible = !this.crusades.length;
  }

  private drawCrusade(index: number, item: UiOf<'Legion/LegionMap.list_crusade_item'>): void {
    const { crusade, state } = this.crusades[index];
    const name = cityName(crusade.cityId);
    const timeToStart = ComFunConfig.frameTime(Math.max(0, crusade.startTime - CharData.time));
    const values =
      state === CrusadeRow.PLANNED ? [timeToStart, name] : state === CrusadeRow.JOINED ? [name, timeToStart] : [name];
    item.setPage('c_state', state);
    item.getChild('text_infor1').text = TemplateReader.getLanguageById2(CRUSADE_TEXTS[state], ...values);
    const button = item.getChild('btn_go1');
    button.offAll(this);
    button.onClick(this, this.pressCrusade, [crusade.cityId, state]);
  }

  private pressCrusade(city: number, state: CrusadeRow): void {
    if (state === CrusadeRow.PLANNED) openPanel(P.LEGION_TF, { tab: city });
    else if (state === CrusadeRow.REWARD) enterWar(city);
    else if (this.isShowCity(city)) this.showCity(city);
    else
      prompt(
        Text.CLEAR_NAMED_CITY_FIRST,
        TemplateReader.getTemplateById(
          TemplateReader.CITY,
          TemplateReader.getTemplateById(TemplateReader.CITY, city)?.preCity,
        )?.name,
      );
  }
}

function alertOf(city: CityCellData): Alert {
  if (city.m_nState >= CityState.FOUGHT_FOR) return Alert.BATTLE;
  return city.isFire() || city.m_nState !== CityState.PEACE ? Alert.MARKED : Alert.NONE;
}

function drawCastle(id: number, city: CityCellData, node: CityNode, isOwn: boolean): void {
  const alert = alertOf(city);
  node.getChild('com_bg').setPage('c_type', alert);
  node.getChild('com_icon').setPage('c_type', alert);
  const owner = isOwn ? 'own' : city.isPlayerCity() ? 'enemy' : 'neutral';
  node.getChild('com_icon').getChild('lod_icon').url = ResConfig.getCityIconByID(id, owner);
  node.setPage('owner', isOwn ? (alert ? 2 : 1) : 0);
}

/** Shows the flag of a server, or with `server` 0 that of the city's legion. */
function drawFlag(city: CityCellData, node: CityNode, server: number): void {
  const flags = server
    ? ManageBasis.CrossServerLogic.getServiceFlatInfo(server)
    : LegionData.getLegionSimpleInfo(city.m_nLegionID)?.strFlagInfo;
  const flag = flags?.split(':')[0];
  node.getChild('lod_flag').url = flag ? ResConfig.getLegionFlag(flag) : '';
}

function rowOf(crusade: CrusadeInfo): CrusadeRow {
  const now = CharData.time;
  const { startTime, battleEndTime, responseStatus, crusadeResult, cityId } = crusade;
  if (!battleEndTime) {
    if (now >= startTime) return CrusadeRow.BATTLE;
    return responseStatus === 1 ? CrusadeRow.JOINED : CrusadeRow.PLANNED;
  }
  const isHeld = now < LegionData.getTFMaxEndTime(startTime) && crusadeResult === 1;
  return isHeld && LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === 1
    ? CrusadeRow.REWARD
    : CrusadeRow.NONE;
}

function setPlaying(node: CityNode, name: 'ani_jihuo' | 'ani_choose', on: boolean): void {
  const movement = node.getTransition(name);
  if (on && !movement.playing) movement.play(undefined, -1);
  else if (!on) movement.stop(true);
}
