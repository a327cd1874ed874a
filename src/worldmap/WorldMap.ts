import type { PointData } from 'pixi.js';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import type { PointerInfo } from '../engine/Input';
import { slipOf } from '../engine/slipOf';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { UiComponent } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import type { Rect as Area } from '../fieldmap/grid';
import { CharData } from '../player/CharData';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import { MapDrag } from '../ui/framework/MapDrag';
import { isTruce } from './isTruce';
import { MapTiles, type Rect } from './MapTiles';
import { WMap_City } from './WMap_City';
import type { CityRow } from './WMapCityClass';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMapData } from './WorldMapData';

const SCALE_SETTING = 105029;
const RESET_MESSAGE_SETTING = 915043;
const NO_CITY_LEFT_TEXT = 501060;
/** Pixels beyond the edges of the screen in which cities and tiles are already created. */
const MARGIN = 120;
const READY_NODES = 6;
const PIXELS_PER_MS = 2.5;
const LONGEST_MOVE_MS = 700;
/** A press that moves farther than this, in pixels of the page, is a drag. */
const CLICK_TOLERANCE = 10;
const NEAR_PIXELS = 50;
const CENTRE_CITY = 11;
const SIDE_CITY_GROUPS = [1, 2];
const RESET_CITIES = [1, 2, 3, 4, 5, 9];
const MS_BETWEEN_RESETS = 900;
/** Groups of the main interface that can cover the names of cities. */
const BUTTONS = ['com_player_head', 'gro_menu_up', 'gro_menu_down'];

/** Map of cities that the player can drag. Only the tiles and cities near the screen exist. */
export class WorldMap extends ComponentBasis {
  static inst: WorldMap | null = null;
  /** Index in `WorldMapData.PreCityData` of the last city whose opening animation was shown. */
  static OpenCityIDX: number | undefined;
  /** Index in `WorldMapData.PreCityData` of the last city whose tribute (reward for clearing cities) was shown. */
  static OpenCityIDX2: number | undefined;
  static CurrSelectCityID = -1;
  static JumpToCity: number | undefined;
  static JumpToSelect = false;
  static JumpToCityAnim = true;
  static IsMoveToCity = false;
  static RecoverAniShow = false;
  static DragPos: PointData = { x: 0, y: 0 };
  static DragRegion = { x: 0, y: 0, width: 0, height: 0 };
  static readonly CityHideArr: WMap_City[] = [];
  static mMapIsMoveP: PointData = { x: 0, y: 0 };

  readonly CityShowMap = new Map<number, WMap_City>();
  /** Ids of cities that are shown even if they are off the screen or not open yet. */
  SpecialCityID = new Set<number>();
  CurrShowRect: Rect = { left: 0, top: 0, right: 0, bottom: 0 };
  /** True while an animation is running, in which the player cannot choose a city. */
  MapSpecialEffects = false;
  readonly CurrCityResrtArr = RESET_CITIES;
  CurrCityResrtNum = -1;
  SelectCityNode: WMap_City | null = null;
  readonly m_WorldDragMap = new UiComponent();
  readonly m_WorldMap = WorldMapData.WMapCom;
  private readonly tiles = new MapTiles(this.m_WorldMap);
  private m_CityOpenAin: UiMovieClip | null = null;
  private readonly dragging = new MapDrag(this.m_WorldDragMap, () => this.UpDataAllCityMove(true));
  private lastVisibleSize: { width: number; height: number } | null = null;
  /** Areas of the screen that buttons of the main interface cover. */
  private buttonAreas: Area[] = [];

  // Methods that other game features call

  static MapMoveToCity(cityId: number, select = false, animate = true, hidePanels = false): void {
    const id = cityId;
    if (hidePanels) ManageBasis.PanelManage.hideAllNoMainUI();
    const map = WorldMap.inst;
    // While an animation is running, the city is only stored. `followJump` moves the map after the animation.
    if (!map || map.MapSpecialEffects) {
      WorldMap.JumpToCity = id;
      WorldMap.JumpToSelect = select;
      WorldMap.JumpToCityAnim = animate;
    } else if (select) map.SelectCity(id, animate);
    else map.MoveToCity(id);
  }

  static unLockCity(animate = true): void {
    if (!WorldMap.inst) WorldMap.OpenCityIDX = WorldMap.OpenCityIDX2 = WorldMapData.getMaxCityPid();
    else if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAP_PEOPLERTRIBUTE)) WorldMap.inst.unLockCity(animate);
  }

  static openMaxHeroFighting(): void {
    ManageBasis.SceneManage.changeScene(
      SceneType.WMAP,
      false,
      Callback.of(null, () => {
        const cityId = WorldMapData.getMaxCityClearanceId();
        if (!cityId) {
          console.debug('no city is cleared yet');
          return;
        }
        if (!WorldMap.inst?.MapSpecialEffects) WorldMap.inst?.MoveToCity(cityId, false);
        openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId });
      }),
    );
  }

  static clearData(): void {
    WorldMap.CurrSelectCityID = -1;
    WorldMap.OpenCityIDX = undefined;
    WorldMap.OpenCityIDX2 = undefined;
    WorldMap.JumpToCity = undefined;
    WorldMap.JumpToSelect = false;
    WorldMap.JumpToCityAnim = true;
    WMap_City.Attack_City_ID.clear();
    WMap_City.Attack_City_ID2.clear();
  }

  constructor() {
    super();
    WorldMap.inst = this;
    this.name = 'WorldMap';
    this.opaque = false;
    WorldMapData.inst.MapMove = false;
    this.m_WorldDragMap.name = 'WDragMap';
    this.m_WorldDragMap.opaque = false;
    this.m_WorldMap.offAll();
    this.m_WorldDragMap.addChild(this.m_WorldMap);
    this.addChild(this.m_WorldDragMap);
    this.listenToPresses();
    stage.on('resize', this, this.resize);
    if (WorldMap.OpenCityIDX === undefined) WorldMap.OpenCityIDX = WorldMap.OpenCityIDX2 = WorldMapData.getMaxCityPid();
    WorldMap.CurrSelectCityID = this.allCleared
      ? CENTRE_CITY
      : (WorldMapData.getPreCityData(WorldMap.OpenCityIDX)?.id ?? -1);
  }

  override onDisplay(): boolean {
    this.resize();
    timer.loop(300, this, this.UpDataAllCityType);
    this.UpDataAllCityType();
    timer.frameOnce(1, this, this.UpDataAllCityMove);
    this.setCloudVisible(true);
    if (WorldMap.JumpToCity === undefined) this.MoveToCity(WorldMap.CurrSelectCityID, false, null, false);
    else this.followJump();
    this.ShowCityOpenAni();
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.waitToOpen);
    GameEventManager.on(GameEventType.CITY_LV_UPDATE, this, this.showLevelChange);
    GameEventManager.on(GameEventType.CITY_OFFICER_GRACE, this, this.UpDataAllCityGrace);
    return true;
  }

  /** Moves to the city that was requested while the map could not move. */
  private followJump(): void {
    const { JumpToCity: city, JumpToSelect: select, JumpToCityAnim: animate } = WorldMap;
    if (city === undefined) return;
    WorldMap.JumpToCity = undefined;
    WorldMap.JumpToSelect = false;
    WorldMap.JumpToCityAnim = true;
    if (select) this.SelectCity(city, animate);
    else this.MoveToCity(city, false, null, false);
  }

  private get allCleared(): boolean {
    return WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
  }

  // Position and size of the map

  private get mapScale(): number {
    return (
      Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height) * (numberSetting(SCALE_SETTING) || 1)
    );
  }

  /** Size of the visible part of the map, in its own pixels. */
  private get visibleSize(): { width: number; height: number } {
    return { width: stage.width / this.mapScale, height: stage.height / this.mapScale };
  }

  resize(): void {
    const scale = this.mapScale;
    this.setScale(scale, scale);
    const { width, height } = this.visibleSize;
    const [x = 0, y = 0, w = WorldMapData.WMapWidth, h = WorldMapData.WMapHeight] = splitList(
      WorldMapData.getPreCityData(WorldMapData.getMaxCityPid())?.postion,
    ).map(Number);
    WorldMap.DragPos = { x, y };
    WorldMap.DragRegion = this.dragging.region = {
      x: Math.min(0, width - w),
      y: Math.min(0, height - h),
      width: Math.max(0, w - width),
      height: Math.max(0, h - height),
    };
    this.m_WorldMap.findChild('back')?.setXY(-x, -y);
    WorldMapData.WMapCloudCom?.setXY(-x, -y);
    this.m_WorldMap.setSize(w, h);
    // The centre of the map stays the same when the size of the screen changes.
    const before = this.lastVisibleSize ?? { width, height };
    this.lastVisibleSize = { width, height };
    const place = this.dragging.clamp(
      this.m_WorldDragMap.x + (width - before.width) / 2,
      this.m_WorldDragMap.y + (height - before.height) / 2,
    );
    this.m_WorldDragMap.setXY(place.x, place.y);
    this.UpDataAllCityMove();
  }

  private shownRect(margin: number): Rect {
    const scale = this.mapScale;
    const { x, y } = WorldMap.DragPos;
    const left = x - this.m_WorldDragMap.x;
    const top = y - this.m_WorldDragMap.y;
    return {
      left: left - margin / scale,
      top: top - margin / scale,
      right: left + (stage.width + margin) / scale,
      bottom: top + (stage.height + margin) / scale,
    };
  }

  /** Creates nodes for the cities and tiles near the screen, and removes all other nodes. */
  UpDataAllCityMove(dragged = false): void {
    const layer = WorldMapData.WMapCityCom;
    const rect = (this.CurrShowRect = this.shownRect(MARGIN));
    while (WorldMap.CityHideArr.length + this.CityShowMap.size < READY_NODES)
      WorldMap.CityHideArr.push(this.makeNode());
    let renewed = false;
    const settle = (cityId: number, allowed: boolean): void => {
      const place = WorldMapData.getCityPos(cityId);
      const near = place.x >= rect.left && place.x <= rect.right && place.y >= rect.top && place.y <= rect.bottom;
      let node = this.CityShowMap.get(cityId);
      if (!this.SpecialCityID.has(cityId) && !(allowed && near)) {
        if (node) this.release(cityId, node);
        return;
      }
      const fresh = !node;
      if (!node) {
        node = WorldMap.CityHideArr.pop() ?? this.makeNode();
        node.visible = true;
        node.WMapSelectCityHan = (id) => {
          // The player has chosen a city himself, so the button that a link wanted to highlight is obsolete.
          WMapCitySelectData.WMapComFlash = '';
          this.SelectCity(id);
        };
        layer.addChild(node);
        node.initCity(cityId);
        this.CityShowMap.set(cityId, node);
        renewed = true;
      }
      node.setXY(place.x - WorldMap.DragPos.x, place.y - WorldMap.DragPos.y);
      if (fresh) node.onDisplay();
    };
    for (let id = 1; id <= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER; id++) {
      settle(
        id,
        !!TemplateReader.getTemplateById(TemplateReader.CITY, id) &&
          WorldMapData.getCityIDToPreId(id) <= (WorldMap.OpenCityIDX ?? 0),
      );
    }
    for (const group of SIDE_CITY_GROUPS) {
      for (
        let number = 1, row: CityRow | undefined;
        number < 100 && (row = TemplateReader.getTemplateById(TemplateReader.CITY, 1000 * group + number));
        number++
      ) {
        settle(row.id, WorldMapData.getCityIsClearance(row.preCity));
      }
    }
    if (renewed) this.UpDataAllCityType();
    else this.hideNamesBelowButtons();
    this.tiles.show(this.shownRect(0), WorldMap.DragPos);
    if (dragged && CharData) CharData.m_nWorldNoOperTime = 0;
    GameEventManager.event(GameEventType.WORLDMAP_MOVE2);
  }

  private makeNode(): WMap_City {
    const node = new WMap_City();
    WorldMapData.WMapCityCom.addChild(node);
    node.onHide();
    node.visible = false;
    return node;
  }

  private release(cityId: number, node: WMap_City): void {
    node.onHide();
    node.visible = false;
    WorldMap.CityHideArr.push(node);
    this.CityShowMap.delete(cityId);
  }

  // Redrawing the state of the cities

  UpDataAllCityType(): void {
    const gate = FunctionManage.inst;
    const state = {
      legionOpen: gate.IsOpen(FunctionManageIdx.LEGION),
      cityWarOpen: gate.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING),
      heroFightOpen: gate.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING),
      cleared: WorldMapData.getMaxCityClearancePid(),
      showing: this.MapSpecialEffects,
      selected: WorldMap.CurrSelectCityID,
      time: CharData.time,
      recovered: WorldMap.RecoverAniShow,
      truce: isTruce(),
      seasonOpen: !!ManageBasis.CrossServerLogic?.isCrossService(),
    };
    for (const node of this.CityShowMap.values()) node.UpDataCity(state);
    this.buttonAreas = this.findButtonAreas();
    this.hideNamesBelowButtons();
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.MAP_CITYOPERATIONG))
      PanelManage.getPanelById(PanelManageIdx.MAP_CITYOPERATIONG)?.UpData();
  }

  private hideNamesBelowButtons(): void {
    for (const node of this.CityShowMap.values()) node.hideNameBelow(this.buttonAreas);
  }

  private findButtonAreas(): Area[] {
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAIN_INTERFACE)) return [];
    return BUTTONS.flatMap((group) => ManageBasis.classes.MainInterface.getRect(group) ?? []);
  }

  UpDataAllCityGrace(): void {
    for (const node of this.CityShowMap.values()) node.VarietyItem();
  }

  private showLevelChange(cityId: number): void {
    const node = this.CityShowMap.get(cityId);
    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    // The last argument plays the effect even in the simple display, which skips other effects.
    if (node) playEffect(BattleConfig.EFF_CITY_SINKS, [this.m_WorldMap.node], node.x, node.y, 0, true, 0, null, false);
  }

  // Moving the map to a city

  private offsetOf(cityId: number): PointData | null {
    if (!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)) return null;
    const place = WorldMapData.getCityPos(cityId);
    const { width, height } = this.visibleSize;
    return this.dragging.clamp(width / 2 - (place.x - WorldMap.DragPos.x), height / 2 - (place.y - WorldMap.DragPos.y));
  }

  MoveToCity(cityId: number, animate = true, done: (() => void) | null = null, now = true): void {
    const to = this.offsetOf(cityId);
    if (!to) return;
    const layer = this.m_WorldDragMap;
    this.dragging.stop();
    Tween.clearAll(layer);
    WorldMap.IsMoveToCity = false;
    if (!animate) {
      layer.setXY(to.x, to.y);
      if (now) this.UpDataAllCityMove(true);
      else timer.frameOnce(1, this, this.UpDataAllCityMove, [true]);
      done?.();
      return;
    }
    WorldMap.IsMoveToCity = true;
    const duration = Math.min(Math.hypot(to.x - layer.x, to.y - layer.y) / PIXELS_PER_MS, LONGEST_MOVE_MS);
    const tween = Tween.to(
      layer,
      { x: to.x, y: to.y },
      duration,
      Ease.linear,
      Callback.of(this, () => {
        done?.();
        WorldMap.IsMoveToCity = false;
      }),
    );
    tween.onUpdate = () => this.UpDataAllCityMove(true);
  }

  UpMoveToCity(): void {
    WorldMap.MapMoveToCity(WorldMapData.getMaxCityId());
  }

  RecoverCity(): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    const city = WorldMapData.PreCityData[WorldMapData.getMaxCityPid()];
    if (!city) {
      prompt(NO_CITY_LEFT_TEXT);
      return;
    }
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
    const id = city.id;
    const tooLow = CharData.lv < city.openlv;
    const to = this.offsetOf(id);
    if (!to) return;
    if (Math.abs(to.x - this.m_WorldDragMap.x) < NEAR_PIXELS && Math.abs(to.y - this.m_WorldDragMap.y) < NEAR_PIXELS) {
      if (tooLow) {
        this.showLevelSources(city);
        return;
      }
      this.ShowCityUi(id);
    }
    this.MoveToCity(id, true, () => {
      WorldMap.CurrSelectCityID = id;
      WorldMap.RecoverAniShow = true;
      this.UpDataAllCityMove();
      if (tooLow) prompt(Text.LEVEL_UNLOCKS_CITY, city.openlv, city.name);
    });
  }

  private showLevelSources(city: CityRow): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById(Text.LEVEL_UNLOCKS, [city.openlv, city.name]),
    });
  }

  // Dragging the map

  private listenToPresses(): void {
    this.m_WorldMap.on('down', this, this.startDragging);
    stage.on('up', this, this.endDragging);
  }

  private startDragging(info: PointerInfo): void {
    if (stage.touches.length > 1) {
      // A second finger stops the drag. `start` also prevents that the end of the pinch chooses a city.
      this.dragging.start(info);
      return;
    }
    Tween.clearAll(this.m_WorldDragMap);
    WorldMap.IsMoveToCity = false;
    WorldMap.mMapIsMoveP = { x: info.stageX, y: info.stageY };
    WorldMap.RecoverAniShow = false;
    this.dragging.start(info);
    stage.on('move', this, this.noteMovement);
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
  }

  private noteMovement(info: PointerInfo): void {
    if (stage.touches.length > 1) {
      this.dragging.stop();
      return;
    }
    if (WorldMapData.inst.MapMove || slipOf(WorldMap.mMapIsMoveP, info) <= CLICK_TOLERANCE) return;
    WorldMapData.inst.MapMove = true;
    GameEventManager.event(GameEventType.WORLDMAP_MOVE);
  }

  /** Ends the drag a frame later, so that the click at its end chooses no city. */
  private endDragging(): void {
    stage.off('move', this, this.noteMovement);
    timer.frameOnce(1, this, this.endMove);
  }

  private endMove(): void {
    WorldMapData.inst.MapMove = false;
  }

  setMapEvent(enable: boolean): void {
    if (WorldMap.inst !== this) return;
    this.dragging.stop();
    this.m_WorldMap.off('down', this, this.startDragging);
    stage.off('up', this, this.endDragging);
    stage.off('move', this, this.noteMovement);
    this.touchable = enable;
    if (enable) this.listenToPresses();
  }

  // Choosing a city

  SelectCity(cityId: number, animate = true): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city) return;
    const begun = (WorldMapData.WCityDataS.get(cityId)?.commStarAll ?? 0) > 0;
    const tooLow = !begun && CharData.lv < city.openlv;
    if (tooLow) this.showLevelSources(city);
    this.MoveToCity(cityId, animate, tooLow ? null : () => this.ShowCityUi(cityId));
    WorldMap.CurrSelectCityID = cityId;
  }

  ShowCityUi(cityId: number): void {
    if (this.MapSpecialEffects) return;
    this.SelectCityNode = this.CityShowMap.get(cityId) ?? null;
    const progress = WorldMapData.WCityDataS.get(cityId);
    const buttonToHighlight = WMapCitySelectData.WMapComFlash;
    // Until all stars of the city are won, these two buttons are in the window with its campaign stages.
    const toStages = ['btn_chapter', 'btn_hero'].includes(buttonToHighlight) && !progress?.isMaxStar();
    if (!toStages && WorldMapData.getCityHeroIdx(cityId) >= WorldMapData.getCityFBTM(cityId).length) {
      openPanel(PanelManageIdx.MAP_CITYOPERATIONG, { cityID: cityId, cityObj: this.SelectCityNode });
    } else {
      // The city's hero can be fought only when all stages of the city are won, so no button blinks before.
      openPanel(PanelManageIdx.MAP_CITYHEROUI, { CityID: cityId, flash: progress?.passValid ? buttonToHighlight : '' });
      WMapCitySelectData.WMapComFlash = '';
      if (buttonToHighlight === 'btn_hero' && !progress?.passValid) prompt(Text.CLEAR_STAGE_FIRST, cityName(cityId));
    }
    guideDone();
  }

  // Animations of the map

  setCloudVisible(show: boolean): void {
    const clouds = WorldMapData.WMapCloudCom;
    if (!clouds) return;
    for (const city of WorldMapData.PreCityData) {
      const cloud = city.cloud && clouds.findChild(city.cloud);
      if (!cloud) continue;
      cloud.visible = show && WorldMapData.getCityIDToPreId(city.id) > (WorldMap.OpenCityIDX ?? 0);
      if (show) cloud.alpha = 1;
    }
  }

  private ShowCityOpenAni(): void {
    const place = WorldMapData.getMaxCityPid();
    if ((WorldMap.OpenCityIDX2 ?? 0) >= place) return;
    WorldMap.OpenCityIDX2 = place;
    const city = Number(WorldMapData.getPreCityData(place - 1)?.id);
    openPanel(PanelManageIdx.MAP_PEOPLERTRIBUTE, {
      city,
      fbid: WorldMapData.getCityFBTM(city).at(-1)?.id ?? 0,
    });
  }

  private waitToOpen(): void {
    this.openWhenFree();
    timer.loop(500, this, this.openWhenFree);
  }

  private openWhenFree(): void {
    const { PanelManage } = ManageBasis;
    if (this.MapSpecialEffects || PanelManage.IsNoMainUIShow() || PanelManage.AddPackagePid.size) return;
    const place = WorldMapData.getMaxCityPid();
    if (place < WorldMapData.PreCityData.length && (WorldMap.OpenCityIDX ?? 0) < place) this.unLockCity();
  }

  /** Opens the next city of the campaign: its clouds part. */
  unLockCity(animate = true): void {
    const place = WorldMapData.getMaxCityPid();
    const city = WorldMapData.PreCityData[place];
    if (!city) {
      console.debug('every city is open');
      return;
    }
    if ((WorldMap.OpenCityIDX ?? 0) >= place) return;
    const id = city.id;
    this.SpecialCityID = new Set([id]);
    this.UpDataAllCityMove();
    WorldMap.CurrSelectCityID = -1;
    if (!animate) {
      this.endOpening(place);
      return;
    }
    this.setMapEvent(false);
    this.MapSpecialEffects = true;
    const node = this.CityShowMap.get(id);
    if (node) {
      node.visible = false;
      node.onHide();
    }
    this.MoveToCity(id, true, () => this.partClouds(city));
  }

  private partClouds(city: CityRow): void {
    if (WorldMap.inst !== this) return;
    const clouds = WorldMapData.WMapCloudCom;
    const name = city.cloud ?? '';
    const next = Callback.of(this, this.cloudAniOk);
    const cloud = clouds && name ? clouds.findChild(name) : null;
    const parting = clouds && name.includes('city') ? clouds.findTransition(name.replace('city', 'ani')) : null;
    if (parting) parting.play(next);
    else if (cloud) {
      const { x } = cloud;
      Tween.to(
        cloud,
        { x: x - 200, alpha: 0 },
        1000,
        Ease.linear,
        Callback.of(this, () => {
          cloud.x = x;
          next.run();
        }),
      );
    } else next.run();
  }

  private cloudAniOk(): void {
    if (WorldMap.inst !== this) return;
    const place = WorldMapData.getMaxCityPid();
    const node = this.CityShowMap.get(Number(WorldMapData.getPreCityData(place)?.id));
    if (!node) {
      this.endOpening(place);
      return;
    }
    this.m_CityOpenAin ??= UiPackage.create('UIAni', 'ani_cityOpen') as UiMovieClip | null;
    const opening = this.m_CityOpenAin;
    if (opening) {
      opening.setScale(0.75, 0.75);
      opening.setXY(node.x - 482.56 * opening.scaleX, node.y - 442.68 * opening.scaleY);
      opening.visible = true;
      this.m_WorldMap.addChild(opening);
      opening.touchable = false;
      opening.setPlaySettings(
        0,
        -1,
        1,
        -1,
        Callback.of(this, () => {
          opening.visible = false;
          opening.playing = false;
          this.setMapEvent(true);
        }),
      );
    }
    timer.once(250, this, () => {
      node.visible = true;
      node.onDisplay();
      this.endOpening(place);
    });
  }

  private endOpening(place: number): void {
    WorldMap.OpenCityIDX = WorldMap.OpenCityIDX2 = place;
    this.SpecialCityID.clear();
    const wasAnimated = this.MapSpecialEffects;
    this.MapSpecialEffects = false;
    this.UpDataAllCityMove();
    if (!wasAnimated) return;
    this.setMapEvent(true);
    GameEventManager.event(GameEventType.SHOW_CITY_COMPELETED);
    this.followJump();
  }

  /** Animation of the world event, in which demons take back the first cities. */
  WMapCityReset(): void {
    this.MoveToCity(1, false);
    this.MapSpecialEffects = true;
    this.setMapEvent(false);
    this.CurrCityResrtNum = -1;
    this.resetStep();
    timer.loop(MS_BETWEEN_RESETS, this, this.resetStep);
    WMap_City.Attack_City_ID3 = new Set(RESET_CITIES);
    this.UpDataAllCityType();
  }

  private resetStep(): void {
    if (this.CurrCityResrtNum > RESET_CITIES.length) {
      timer.clear(this, this.resetStep);
      return;
    }
    const before = RESET_CITIES[this.CurrCityResrtNum++];
    if (before !== undefined && before === numberSetting(RESET_MESSAGE_SETTING)) {
      openPanel(PanelManageIdx.MAIN_INTERFACE);
      GameEventManager.event(GameEventType.WORLDMAP_CITY_RESET);
    }
    this.CityShowMap.get(RESET_CITIES[this.CurrCityResrtNum])?.ShowDevilAni();
  }

  WMapCityResetEnd(): void {
    WMap_City.Attack_City_ID3 = null;
    this.MapSpecialEffects = false;
    this.setMapEvent(true);
    for (const id of RESET_CITIES) this.CityShowMap.get(id)?.HideDevilAni();
    this.followJump();
  }

  /** Shows burning cities in the tutorial. `evenHidden` also shows cities that are still under clouds. */
  setOnFire(cities: readonly number[], evenHidden = false): void {
    const burning = evenHidden ? WMap_City.Attack_City_ID2 : WMap_City.Attack_City_ID;
    burning.clear();
    for (const id of cities) burning.add(id);
    if (evenHidden) {
      this.SpecialCityID = new Set(cities);
      this.setCloudVisible(false);
    }
    this.UpDataAllCityMove(true);
  }

  clearFire(): void {
    WMap_City.Attack_City_ID.clear();
    WMap_City.Attack_City_ID2.clear();
    this.setCloudVisible(true);
    this.SpecialCityID.clear();
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
  }

  // Removing the map

  override onDestroy(): void {
    super.onDestroy();
    this.dragging.stop();
    for (const [id, node] of this.CityShowMap) this.release(id, node);
    for (const node of WorldMap.CityHideArr) node.onDestroy();
    this.tiles.dispose();
    this.m_CityOpenAin?.dispose();
    this.m_CityOpenAin = null;
    this.m_WorldMap.offAll();
    this.m_WorldMap.removeFromParent();
    // An interrupted animation counts as shown, so it does not start again at the next visit.
    if (this.MapSpecialEffects) WorldMap.OpenCityIDX = WorldMap.OpenCityIDX2 = WorldMapData.getMaxCityPid();
    for (const target of [this, this.m_WorldMap, this.m_WorldDragMap]) {
      Tween.clearAll(target);
      timer.clearAll(target);
    }
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_CITYHEROUI);
    WorldMap.IsMoveToCity = false;
    WMap_City.Attack_City_ID3 = null;
    WorldMap.inst = null;
  }
}
