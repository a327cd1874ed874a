import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { text } from '../../core/languageText';
import { cityName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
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
import {
  extendGround,
  GROUND_OFFSET,
  GROUND_WIDTH,
  layGround,
  layRoads,
  type Road,
  showRoads,
} from '../../worldmap/landRoads';
import { LandView } from '../../worldmap/LandView';
import { LegionData } from '../LegionData';
import type { LegionInfoParam } from '../LegionInfoParam';
import { LegionLogic } from '../LegionLogic';
import { castlePicture, IN_WINDOW, updateLeginFlag } from '../legionNames';
import type { CrusadeInfo } from '../crusadeRecords';
import { MapMissions } from '../missions/MapMissions';
import { enterWar } from './cityActions';
import { type LandOwner, OwnedLand } from './OwnedLand';
import { serverPowers, type ServerPower } from './serverPowers';

type CityNode = UiOf<'Map/LegionMapCity_test'>;
type CityName = UiOf<'Map/LegionMapCity_name'>;

const SMALL_SCALE_SETTING = 915071;
const DECLARATIONS_TEXT = 601268;
const DECLARATIONS_SHORT_TEXT = 601269;
const NEXT_DECLARATION_TEXT = 601937;
const CRUSADES_TEXT = 601759;
const BATTLES_TEXT = 601312;
/** Texts of the filter that highlights cities: own cities, cities with a battle, cities for crusades. */
const HIGHLIGHT_TEXTS: readonly TextId[] = [601301, 601302, 601961];
const HIGHLIGHT_BATTLES = 1;
const HIGHLIGHT_CRUSADES = 2;
/** Checkboxes for the marks that the cities can show. */
const MARK_FILTERS = {
  wars: 'com_city_state_2',
  protection: 'com_city_state_3',
  stocks: 'com_city_state_4',
  numbers: 'com_city_state_5',
} as const;
/**
 * Texts of the two map views in a season (contest between servers): cities with the flags of their legions, or with the
 * flags of their servers.
 */
const VIEW_TEXTS: readonly TextId[] = [601962, 601963];
const BY_SERVER = 1;
/** In place of a server's id, while the cities show the flags of their legions. */
const NO_SERVER = 0;
/** Colour of a city's stock, by the lowest percentage of the stock for which the colour applies. */
const STOCK_COLOURS = [
  [81, '#7fe0a0'],
  [51, '#f4f1e6'],
  [31, '#f8da48'],
  [0, '#ff8a6a'],
] as const;
/** Text for each `CrusadeStage`. */
const CRUSADE_TEXTS: readonly TextId[] = [0, 601845, 601846, 601847, 601848];
const JOINED = 1;
const WON = 1;
const REWARD_CLAIMABLE = 1;

/** The map reaches to the edges of the screen. */
const NO_CORNERS = 0;
/** Size of the information in the upper right corner of the map, with half of a city. */
const INFO = { width: 330, height: 200 };
/** Height of the buttons at the lower edge of the map, with half of a city and its name. */
const COVERED_BELOW = 140;
/** Width of half a city. */
const HALF_CITY = 70;
/** Names of the cities on the small map: their height there, and their distance from the castle on the large map. */
const NAME = { size: 20, distance: 92 };

const UPDATE_EVENTS = [
  E.CITY_SPECIALTY_UPDATE,
  E.LEGION_UPDATE,
  E.LEGION_HARVEST_UPDATE,
  E.LEGION_TF_UPDATE,
  E.LEGION_SPECIALTY_BOX_UPDATE,
  E.LEGION_MISSION_DAILY_UPDATE,
] as const;

/** Pages of the controller "c_list": the list that is open above the buttons. */
enum OpenList {
  NONE,
  MISSIONS,
  CRUSADES,
}

/** Sign that a city shows on the map, as a number for the city's UI controller "c_type". */
enum Alert {
  NONE,
  /** The legion was called to the city, war was declared on it, or it is protected. */
  MARKED,
  BATTLE = 3,
}

/** Pages of a city's controller "status_war". */
enum WarSign {
  NONE,
  BATTLE,
  /** Shows a bar for the elapsed time, as `DECLARED` does. */
  PROTECTED,
  DECLARED,
}

const WAR_SIGNS: Record<CityState, WarSign> = {
  [CityState.PEACE]: WarSign.NONE,
  [CityState.PROTECTED]: WarSign.PROTECTED,
  [CityState.DECLARED]: WarSign.DECLARED,
  [CityState.FOUGHT_FOR]: WarSign.BATTLE,
  [CityState.ENDING]: WarSign.BATTLE,
};

/** Pages of a city's controller "owner". */
enum Owner {
  OTHERS,
  OWN,
  OWN_WITH_ALERT,
}

/** Stage of a crusade in the list. Crusades with `NONE` are over and not listed. */
enum CrusadeStage {
  NONE,
  /** The player has not joined it. */
  PLANNED,
  JOINED,
  BATTLE,
  REWARD,
}

/**
 * Map of all cities with their owners, and the wars between legions. The map can be small (`initMinMap`), with a frame
 * around the part that the large one shows. `updateCity` draws the cities as the filters say, `update` what stands
 * beside the map, and `updateTime` the countdowns each second.
 */
export class LegionMap extends Page<'Legion/LegionMap'> {
  private readonly cities = new Map<number, CityNode>();
  /** Names that only the small map shows, above all castles. On the large map, each city has its name below it. */
  private readonly names = new Map<number, CityName>();
  private readonly roads: Road[];
  private readonly land = this.view.getChild('com_map').getChild('com_big');
  private readonly ownedLand = new OwnedLand(this.land.getChild('com_land'));
  private m_nShowMaxCityID = 0;
  private powers: ServerPower[] = [];
  private readonly missions = new MapMissions(this.view.getChild('com_task_info'));
  private crusades: { crusade: CrusadeInfo; stage: CrusadeStage }[] = [];
  private readonly zoom = new LandView(
    this.view.getChild('com_map'),
    this.land,
    this.view.getChild('com_see'),
    numberSetting(SMALL_SCALE_SETTING),
    NO_CORNERS,
  );

  constructor() {
    super('Legion/LegionMap');
    const { view } = this;
    layGround(this.land.getChild('com_map'));
    extendGround(this.land.getChild('com_map'));
    for (const row of TemplateReader.getTemplateArray(TemplateReader.CITY)) this.addCity(row);
    const roadLayer = this.land.getChild('com_map_road');
    this.roads = layRoads(() => roadLayer);
    view.getChild('btn_see').onSwitch(this, () => {
      if (this.zoom.isSmall) this.zoom.showLarge();
      else this.initMinMap();
    });
    view.getChild('com_map').on('up', this, this.showFrame);
    view.getChild('btn_missions').onClick(this, this.toggleList, [OpenList.MISSIONS]);
    view.getChild('btn_crusades').onClick(this, this.toggleList, [OpenList.CRUSADES]);
    view.getChild('btn_harvest').onClick(this, () => openPanel(P.LEGION_MAP_HARVEST));
    view.getChild('btn_other_legion').onClick(this, () => openPanel(P.LEGION_MAP_OTHER_LEGION));
    view.getChild('btn_giveup').onClick(this, () => openPanel(P.LEGION_GIVE_UP));
    view.getChild('btn_legionshop').onClick(this, () => openPanel(P.LEGION_BAOKU));
    view.getChild('list_crusade').setRenderer(this, this.drawCrusade);
    view.getChild('lis_power').setRenderer(this, this.drawPower);
    this.initFilters();
  }

  /** Creates the filters, which decide what the cities show. All marks are shown at first. */
  private initFilters(): void {
    for (const name of Object.values(MARK_FILTERS)) {
      const filter = this.info.getChild(name);
      filter.selected = true;
      filter.onClick(this, this.updateCity);
    }
    for (const [list, titles] of [
      [this.info.getChild('lst_info'), HIGHLIGHT_TEXTS],
      [this.view.getChild('lis_choose'), VIEW_TEXTS],
    ] as const) {
      list.itemRenderer = (index: number, item: UiButton) =>
        void (item.title = TemplateReader.getLanguageById(titles[index]));
      list.numItems = titles.length;
      list.selectedIndex = 0;
      list.on('clickitem', this, this.updateCity);
    }
  }

  /** Opens the missions or the crusades above their button, or closes them. */
  private toggleList(list: OpenList): void {
    const openList = this.view.getController('c_list').selectedIndex;
    this.view.setPage('c_list', openList === list ? OpenList.NONE : list);
  }

  /** Whether the filters allow a mark on the cities. */
  private shows(mark: keyof typeof MARK_FILTERS): boolean {
    return this.info.getChild(MARK_FILTERS[mark]).selected;
  }

  /** Shows the small map. If a link names a city, shows that city on the large map. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('lis_choose').selectedIndex = 0;
    this.followSeason();
    this.updateCity();
    this.update();
    this.initMinMap();
    const requestedCity = Number((record as Partial<LegionInfoParam> | null)?.tabParam) || 0;
    if (this.cities.has(requestedCity)) this.showCity(requestedCity);

    GameEventManager.on(E.CITY_UPDATE, this, this.onCityEvent);
    GameEventManager.on(E.LEGION_MAP_CLICK_CITY, this, this.onClickCity);
    for (const event of [E.CITY_UPDATE_ALL, E.LEGION_MEMBER, E.LEGION_MAIN_CITY_UPDATE])
      GameEventManager.on(event, this, this.updateSoon);
    for (const event of UPDATE_EVENTS) GameEventManager.on(event, this, this.update);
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

  /** Places a city on the map. `drawCity` draws its state. */
  private addCity(row: TableRows['CITY']): void {
    const city = UiPackage.createComponent('Map/LegionMapCity_test') as CityNode;
    const [x, y] = splitList(row.legionCoor).map(Number);
    city.name = `com_city${row.id}`;
    const castle = city.getChild('com_icon');
    const castleCentre = { x: city.width / 2, y: castle.y + castle.height / 2 };
    // The centre of the castle stands where the roads to this city end.
    city.setXY(x - castleCentre.x, y - GROUND_OFFSET - castleCentre.y);
    // Cities further down are drawn in front.
    city.sortingOrder = y;
    city.getChild('text_number').text = String(row.id);
    city.getChild('text_name').text = row.name;
    city.getChild('com_bg').onClick(this, this.onClickCity, [row.id]);

    const name = this.land
      .getChild('com_names')
      .addChild(UiPackage.createComponent('Map/LegionMapCity_name') as CityName);
    name.setXY(x, y - GROUND_OFFSET + NAME.distance);
    this.names.set(row.id, name);

    this.land.addChild(city);
    this.cities.set(row.id, city);
  }

  /**
   * Shows the small map, with the frame in the middle of the player's own cities. The frame stays invisible until the
   * player taps the map: before that, its lines look like a drawing error.
   */
  private initMinMap(): void {
    this.view.getChild('com_see').alpha = 0;
    this.zoom.showSmall(Math.max(this.scaleForCities(), this.view.getChild('com_map').width / GROUND_WIDTH));
    for (const name of this.names.values()) name.getChild('title').fontSize = NAME.size / this.land.scaleX;
    const ownCities = [...this.cities.keys()].filter((id) => CityData.inst.getCityInfo(id)?.isMyLegion());
    const framed = (ownCities.length ? ownCities : [this.m_nShowMaxCityID]).flatMap((id) => this.cities.get(id) ?? []);
    const middleOf = (places: number[]) => (Math.min(...places) + Math.max(...places)) / 2;
    if (framed.length)
      this.zoom.frameLand(
        middleOf(framed.map((node) => node.x + node.width / 2)),
        // The names stand below the castles.
        middleOf(framed.map((node) => node.y + node.height / 2)) + NAME.distance,
      );
  }

  /** Called when the player taps the map. `LandView` moves the frame there. */
  private showFrame(): void {
    this.view.getChild('com_see').alpha = 1;
  }

  /** The largest scale at which the information at the edges of the small map covers no visible city. */
  private scaleForCities(): number {
    const { width, height } = this.view.getChild('com_map');
    const shown = [...this.cities.values()].filter(({ visible }) => visible);
    if (!shown.length) return 0;
    const scales = shown.map((node) => {
      const [x, y] = [node.x + node.width / 2, node.y + node.height / 2];
      const scale = Math.min((width - HALF_CITY) / x, (height - COVERED_BELOW) / y);
      const isBelowInfo = y * scale > INFO.height;
      return isBelowInfo ? scale : Math.min(scale, (width - INFO.width) / x);
    });
    return Math.min(...scales);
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

  /**
   * Whether the map shows a city: all cities up to the farthest one that a member has reached, and cities for crusades
   * whose city before them is open to the player.
   */
  private isShowCity(id: number): boolean {
    const city = CityData.inst.getCityInfo(id);
    if (CityData.isNormalCity(id)) return !!city?.isMyLegion() || id <= this.m_nShowMaxCityID;
    const cityBefore = TemplateReader.getTemplateById(TemplateReader.CITY, id)?.preCity ?? 0;
    return !!ManageBasis.classes.WorldMapData.getCityIsOpen(cityBefore);
  }

  private updateCity(): void {
    this.m_nShowMaxCityID = LegionData.getShowMaxCityID();
    this.drawLand();
    for (const id of this.cities.keys()) this.drawCity(id);
  }

  /** Draws the roads between the visible cities, and the land around them in the colours of their owners. */
  private drawLand(): void {
    showRoads(this.roads, (id) => this.isShowCity(id));
    const owners = new Map<number, LandOwner>();
    for (const id of this.cities.keys()) {
      const city = CityData.inst.getCityInfo(id);
      if (!city || !this.isShowCity(id)) continue;
      const { server, isOwn } = this.holderOf(city);
      const flag = flagOf(city, server);
      if (flag)
        owners.set(id, {
          id: server || city.m_nLegionID,
          colour: LegionData.getFlagColor(flag.split(':')[0]) || '#8f8f8f',
          isOwn,
        });
    }
    this.ownedLand.show(owners);
  }

  private onCityEvent(id: number): void {
    const isAtPeace = !CityData.inst.getCityInfo(id)?.m_nState;
    // A city at peace may have a new owner, which can make other cities visible: then redraw all cities.
    if (!isAtPeace) {
      this.drawLand();
      this.drawCity(id);
    } else this.updateCity();
    this.update();
  }

  /** Draws a city as the filters say: its owner's colours and flag, its state, its stock and a highlight. */
  private drawCity(id: number): void {
    const node = this.cities.get(id);
    const city = CityData.inst.getCityInfo(id);
    if (!node || !city) return;
    node.visible = this.isShowCity(id);
    this.names.get(id)!.visible = node.visible;
    if (!node.visible) return;
    const { server, isOwn } = this.holderOf(city);
    const flag = flagOf(city, server);
    drawCastle(city, node, isOwn, flag);
    this.names.get(id)!.setPage('owner', isOwn);
    this.drawState(id, city, node);
    // A rally has its own animation.
    setPlaying(node, 'ani_choose', this.isHighlighted(id, city, isOwn) && !city.isFire());
    this.drawStock(id, city, node);
    node.getChild('com_flag').visible = !!flag;
    updateLeginFlag(node.getChild('com_flag'), flag ?? '', IN_WINDOW);
    this.drawTime(city, node);
  }

  /** Shows a city's war or protection and its number, as far as the filters allow, and the legion's rally there. */
  private drawState(id: number, city: CityCellData, node: CityNode): void {
    const { m_nState: state } = city;
    const isHidden =
      (state === CityState.DECLARED && !this.shows('wars')) ||
      (state === CityState.PROTECTED && !this.shows('protection'));
    node.setPage('status_war', isHidden ? WarSign.NONE : WAR_SIGNS[state]);
    const hasNumber = this.shows('numbers') && CityData.isNormalCity(id);
    node.setPage('c_num', hasNumber);
    // In a season there is no filter for numbers, and less room on the small map, which then shows all of the land.
    const isSeason = ManageBasis.CrossServerLogic.isCrossService();
    this.names.get(id)!.getChild('title').text = hasNumber && !isSeason ? `${id} ${cityName(id)}` : cityName(id);

    const hasRally = city.isFire();
    node.setPage('c_jihuo', hasRally);
    node.getChild('text_num').text = String(city.m_nFireArmyValue);
    setPlaying(node, 'ani_jihuo', hasRally);
  }

  /** Whether the chosen filter highlights a city: those at war, those for crusades, or the player's own ones in peace. */
  private isHighlighted(id: number, city: CityCellData, isOwn: boolean): boolean {
    const highlight = this.info.getChild('lst_info').selectedIndex;
    if (highlight === HIGHLIGHT_BATTLES) return city.m_nState >= CityState.FOUGHT_FOR;
    if (highlight === HIGHLIGHT_CRUSADES) return !CityData.isNormalCity(id);
    return isOwn && alertOf(city) === Alert.NONE;
  }

  /** In a season, shows how much of the city's stock is left. */
  private drawStock(id: number, city: CityCellData, node: CityNode): void {
    const hasStock = ManageBasis.CrossServerLogic.isCrossService() && CityData.isNormalCity(id);
    node.getChild('com_num').visible = hasStock && this.shows('stocks');
    const percentLeft = city.resourcePercentageValue();
    const [, colour] = STOCK_COLOURS.find(([lowestPercent]) => percentLeft >= lowestPercent)!;
    node.getChild('text_surplus').text = city.resourcePercentage();
    node.getChild('text_surplus').color = colour;
  }

  /** Updates the bar for the elapsed part of the protection, or of the time between declaration and battle. */
  private drawTime(city: CityCellData, node: CityNode): void {
    const { m_nState, m_nStateParam: endTime, m_temCity } = city;
    const isProtected = m_nState === CityState.PROTECTED;
    const isWarDeclared = m_nState === CityState.DECLARED;
    if (!isProtected && !isWarDeclared) return;
    const totalSeconds = isProtected ? protectionSeconds(m_temCity?.cityType) : numberSetting(Setting.WAR_NOTICE);
    const secondsLeft = endTime - CharData.time;
    const bar = node.getChild(isProtected ? 'bar_state1' : 'bar_state2');
    bar.max = totalSeconds;
    bar.value = totalSeconds - secondsLeft;
  }

  // Information and buttons beside the map

  /** Updates everything that stands beside the map. */
  update(): void {
    const { view } = this;
    view.setPage('c_giveup', CityData.getLegionCityNum() > 0);
    const mayGiveUpCities = LegionData.inst.factionJudge('drop');
    view.getChild('btn_giveup').enabled = mayGiveUpCities;
    view.getChild('btn_harvest').showRedPoint(LegionLogic.isHarvestShowRedDot());
    this.missions.update();
    this.powers = serverPowers();
    view.getChild('lis_power').numItems = this.powers.length;
    this.updateTime();
  }

  /** In a season, shows how many cities a server holds, compared with the strongest server. */
  private drawPower(index: number, item: UiOf<'Legion/LegionMap.lis_power_item'>): void {
    const { serviceID, cityValue } = this.powers[index];
    const seasons = ManageBasis.CrossServerLogic;
    item.getChild('text_name').text = seasons.getServiceName(serviceID);
    item.getChild('text_cities').text = String(cityValue);
    const bar = item.getChild('n5');
    bar.max = Math.max(1, ...this.powers.map((power) => power.cityValue));
    bar.value = cityValue;
    // "background:sign:colour"; the bar gets the colour of the background.
    const [flagBackground] = seasons.getServiceFlatInfo(serviceID).split(':');
    bar.getChild('bar').color = LegionData.getFlagColor(flagBackground) || '#e0b455';
  }

  /** Shows how many wars and crusades the legion can still begin, and how many battles there are on the map. */
  private updateInfo(): void {
    const mostDeclarations = LegionData.inst.levelRow?.declareWar;
    if (mostDeclarations === undefined) return;
    const { info } = this;

    // How many wars the legion can still declare, and when it gets the next declaration.
    const { m_nDeclareWarNumber: declarationsLeft, m_nDeclareWarNextTime: nextTime } = LegionData.inst;
    const getsMoreLater = declarationsLeft < mostDeclarations;
    const dominionLeft = CityData.getMaxDominateNum() - CityData.getDominateNum();
    info.setPage('c_time', getsMoreLater);
    // The time until the next declaration takes the place of the dominion.
    info.getChild('text_xuanzhan').text = getsMoreLater
      ? text(DECLARATIONS_SHORT_TEXT, declarationsLeft, mostDeclarations)
      : text(DECLARATIONS_TEXT, declarationsLeft, mostDeclarations, dominionLeft);
    const secondsToWait = Math.max(0, nextTime - CharData.time);
    info.getChild('text_limited').text = text(NEXT_DECLARATION_TEXT, ComFunConfig.frameTime(secondsToWait));

    const crusadesLeft = LegionData.getTFSurplusCreateValue();
    info.getChild('text_cave').text = text(CRUSADES_TEXT, crusadesLeft, LegionData.getTFMaxCreateValue());
    const battles = [...CityData.inst.getAllCity().values()].filter(({ m_nState }) => m_nState >= CityState.FOUGHT_FOR);
    info.getChild('text_fight').text = text(BATTLES_TEXT, battles.length);
    const timeToNewGoods = CityData.untilNewSpecialties();
    info.getChild('text_techan').text = timeToNewGoods;
    info.setPage('c_goods', !!timeToNewGoods);
  }

  /** Called every second: updates all countdowns, and the crusades, whose stage depends on the time. */
  private updateTime(): void {
    this.followSeason();
    if (!LegionData.isHaveLegion()) return;
    LegionLogic.reloadDeclarations();

    for (const [id, node] of this.cities) {
      const city = CityData.inst.getCityInfo(id);
      if (city && node.visible) this.drawTime(city, node);
    }
    this.updateInfo();
    this.missions.updateTime();
    this.updateCrusades();
  }

  /** Lists the legion's crusades (attacks at an agreed hour) that the player can join or claim a reward for. */
  private updateCrusades(): void {
    this.crusades = (LegionData.inst.m_aryTF ?? [])
      .map((crusade) => ({ crusade, stage: stageOf(crusade) }))
      .filter(({ stage }) => stage !== CrusadeStage.NONE)
      .sort((a, b) => a.crusade.startTime - b.crusade.startTime || a.crusade.cityId - b.crusade.cityId);
    this.view.getChild('list_crusade').numItems = this.crusades.length;
    const button = this.view.getChild('btn_crusades');
    button.visible = this.crusades.length > 0;
    button.showRedPoint(this.crusades.some(({ stage }) => stage !== CrusadeStage.JOINED));
    const isOpen = this.view.getController('c_list').selectedIndex === OpenList.CRUSADES;
    if (isOpen && !this.crusades.length) this.view.setPage('c_list', OpenList.NONE);
  }

  /** Shows a crusade, for example "Rome in 00:10:00, joined", with a button that leads to it. */
  private drawCrusade(index: number, item: UiOf<'Legion/LegionMap.list_crusade_item'>): void {
    const { crusade, stage } = this.crusades[index];
    const name = cityName(crusade.cityId);
    const timeToStart = ComFunConfig.frameTime(Math.max(0, crusade.startTime - CharData.time));
    // The text of a planned crusade begins with the time, all others with the name.
    const values = stage === CrusadeStage.PLANNED ? [timeToStart, name] : [name, timeToStart];
    item.setPage('c_state', stage);
    item.getChild('text_infor1').text = text(CRUSADE_TEXTS[stage], ...values);
    const button = item.getChild('btn_go1');
    button.offAll(this);
    button.onClick(this, this.pressCrusade, [crusade.cityId, stage]);
  }

  /** Opens the call to a planned crusade, the reward of a won one, or the city on the map. */
  private pressCrusade(city: number, stage: CrusadeStage): void {
    if (stage === CrusadeStage.PLANNED) openPanel(P.LEGION_TF, { tab: city });
    else if (stage === CrusadeStage.REWARD) enterWar(city);
    else if (this.isShowCity(city)) this.showCity(city);
    else {
      const cityBefore = TemplateReader.getTemplateById(TemplateReader.CITY, city)?.preCity;
      prompt(Text.CLEAR_NAMED_CITY_FIRST, TemplateReader.getTemplateById(TemplateReader.CITY, cityBefore)?.name);
    }
  }

  private get info(): UiOf<'Legion/LegionMap.com_city'> {
    return this.view.getChild('com_city');
  }

  /**
   * Whether a city belongs to the player's side. `server` is the server that holds it, or `NO_SERVER` while the cities
   * show the flags of their legions.
   */
  private holderOf(city: CityCellData): { server: number; isOwn: boolean } {
    const isByServer = this.view.getChild('lis_choose').selectedIndex === BY_SERVER;
    return isByServer ? serverOf(city) : { server: NO_SERVER, isOwn: city.isMyLegion() };
  }
}

/** How long a city of this grade is protected after a war. */
function protectionSeconds(grade = 1): number {
  // "seconds:seconds…" for the grades 1, 2 and so on.
  const secondsByGrade = splitPlaces(TemplateReader.getGameConfig(Setting.PROTECTION_BY_GRADE), ':');
  return Number(secondsByGrade[grade - 1]);
}

function alertOf(city: CityCellData): Alert {
  if (city.m_nState >= CityState.FOUGHT_FOR) return Alert.BATTLE;
  return city.isFire() || city.m_nState !== CityState.PEACE ? Alert.MARKED : Alert.NONE;
}

/** The server that holds a city. All cities of the player's own server count as his own. */
function serverOf(city: CityCellData): { server: number; isOwn: boolean } {
  const seasons = ManageBasis.CrossServerLogic;
  const server = seasons.getServiceIDByLegionID(city.m_nLegionID);
  return { server, isOwn: server > 0 && server === seasons.getOwnServiceID() };
}

/** Draws the castle of a city in the colour of its owner's flag, with a glow around cities at war. */
function drawCastle(city: CityCellData, node: CityNode, isOwn: boolean, flag: string | undefined): void {
  const alert = alertOf(city);
  node.getChild('com_bg').setPage('c_type', alert);
  node.getChild('com_icon').setPage('c_type', alert);
  node.getChild('com_icon').getChild('lod_icon').url = castlePicture(city, flag);
  const ownPage = alert === Alert.NONE ? Owner.OWN : Owner.OWN_WITH_ALERT;
  node.setPage('owner', isOwn ? ownPage : Owner.OTHERS);
}

/** The flag ("background:sign:colour") of a server, or with `NO_SERVER` that of the city's legion. */
function flagOf(city: CityCellData, server: number): string | undefined {
  return server
    ? ManageBasis.CrossServerLogic.getServiceFlatInfo(server)
    : LegionData.getLegionSimpleInfo(city.m_nLegionID)?.strFlagInfo;
}

/** What the list of crusades shows about a crusade. */
function stageOf(crusade: CrusadeInfo): CrusadeStage {
  const { startTime, battleEndTime, responseStatus } = crusade;
  const isOver = !!battleEndTime;
  if (isOver) return hasReward(crusade) ? CrusadeStage.REWARD : CrusadeStage.NONE;
  const hasBegun = CharData.time >= startTime;
  if (hasBegun) return CrusadeStage.BATTLE;
  return responseStatus === JOINED ? CrusadeStage.JOINED : CrusadeStage.PLANNED;
}

/** Whether the player can claim the reward of a crusade. He can do so only while his legion holds the city. */
function hasReward({ startTime, crusadeResult, cityId }: CrusadeInfo): boolean {
  // After a victory, a legion holds the city for a fixed time.
  const isCityHeld = crusadeResult === WON && CharData.time < LegionData.getTFMaxEndTime(startTime);
  return isCityHeld && LegionData.getTfAwardState(CityData.inst.getCityInfo(cityId)) === REWARD_CLAIMABLE;
}

/** Starts one of a city's endless animations, or stops it. Does not restart a running one. */
function setPlaying(node: CityNode, name: 'ani_jihuo' | 'ani_choose', on: boolean): void {
  const animation = node.getTransition(name);
  if (on && !animation.playing) animation.repeat();
  else if (!on) animation.stop(true);
}
