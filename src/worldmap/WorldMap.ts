import { BattleConfig } from '../battle/sim/BattleConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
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
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import { isTruce } from './isTruce';
import { partClouds } from './partClouds';
import { CityMap } from './CityMap';
import { WMap_City } from './WMap_City';
import type { CityRow } from './WMapCityClass';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMapData, CENTRE_CITY, FIRST_CITY } from './WorldMapData';
import { rowsFrom } from './rules';

const RESET_MESSAGE_SETTING = 915043;
const NO_CITY_LEFT_TEXT = 501060;
/** Side cities have the ids 1001, 1002, … and 2001, 2002, …. */
const SIDE_CITY_GROUPS = [1000, 2000];
const MOST_CITIES_IN_GROUP = 99;
const NO_CITY = -1;
/** Cities that demons take back in a world event, in this order. */
const RESET_CITIES = [1, 2, 3, 4, 5, 9];
const MS_BETWEEN_RESETS = 900;
const MS_BETWEEN_CITY_UPDATES = 300;
const MS_BETWEEN_OPENING_CHECKS = 500;
/** Animation in which a new city appears. */
const OPENING = { scale: 0.75, centre: { x: 482.56, y: 442.68 }, msUntilCityAppears: 250 };

/** Cities beside the campaign. Each opens when the player has cleared the city before it. */
function sideCities(): CityRow[] {
  return SIDE_CITY_GROUPS.flatMap((group) =>
    rowsFrom(group + 1, (id) => TemplateReader.getTemplateById(TemplateReader.CITY, id)).slice(0, MOST_CITIES_IN_GROUP),
  );
}

/**
 * Map of the campaign and of the legions' cities. `CityMap` moves it and places its cities.
 *
 * When the player taps a city, `SelectCity` moves the map there, and `ShowCityUi` opens the menu or the stages of the
 * city.
 *
 * When he has cleared a city, the next one opens as soon as no window covers the map (`openNextCityWhenFree`):
 * `unLockCity` moves the map there and parts the clouds, `cloudAniOk` shows the city, and `endOpening` lets the player
 * use the map again.
 */
export class WorldMap extends CityMap {
  static inst: WorldMap | null = null;
  /** Index in `WorldMapData.PreCityData` of the last city whose opening animation was shown. */
  static OpenCityIDX: number | undefined;
  /** Index in `WorldMapData.PreCityData` of the last city whose tribute (reward for clearing cities) was shown. */
  static OpenCityIDX2: number | undefined;
  /** Id of the city that the player has chosen, or `NO_CITY`. */
  static CurrSelectCityID = NO_CITY;
  /** City to which the map moves as soon as it can. */
  static JumpToCity: number | undefined;
  /** Whether the menu of `JumpToCity` opens. */
  static JumpToSelect = false;
  static JumpToCityAnim = true;
  /** True from the end of `RecoverCity` to the next press on the map. */
  static RecoverAniShow = false;

  /** True while an animation is running, in which the player cannot choose a city. */
  MapSpecialEffects = false;
  readonly CurrCityResrtArr = RESET_CITIES;
  /** Index in `RESET_CITIES` of the city over which flames were shown last; -1 before the first. */
  CurrCityResrtNum = -1;
  SelectCityNode: WMap_City | null = null;
  private m_CityOpenAin: UiMovieClip | null = null;

  // Methods that other game features call

  /**
   * Moves the map to a city, and with `select` also opens its menu or its stages. If the map is not visible yet, this
   * happens when the player enters it.
   */
  static MapMoveToCity(cityId: number, select = false, animate = true, hidePanels = false): void {
    if (hidePanels) ManageBasis.PanelManage.hideAllNoMainUI();
    const map = WorldMap.inst;
    // While an animation is running, the city is only stored. `followJump` moves the map after the animation.
    if (!map || map.MapSpecialEffects) {
      WorldMap.JumpToCity = cityId;
      WorldMap.JumpToSelect = select;
      WorldMap.JumpToCityAnim = animate;
    } else if (select) map.SelectCity(cityId, animate);
    else map.MoveToCity(cityId);
  }

  /** Opens the next city of the campaign. If the map is not visible, its opening animation is skipped for good. */
  static unLockCity(animate = true): void {
    if (!WorldMap.inst) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    else if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.MAP_PEOPLERTRIBUTE)) WorldMap.inst.unLockCity(animate);
  }

  /** Whether the player has reached a new city of the campaign that the map has not opened yet. */
  static get hasCityToOpen(): boolean {
    return (WorldMap.OpenCityIDX ?? 0) < WorldMapData.getMaxCityPid();
  }

  /** Whether the map is opening the next city, or will open it as soon as no window covers the map. */
  static get isOpeningCity(): boolean {
    const hasNextCity = WorldMapData.getMaxCityPid() < WorldMapData.PreCityData.length;
    return !!WorldMap.inst && hasNextCity && WorldMap.hasCityToOpen;
  }

  /** Notes that the opening and the tribute of each city up to this index of `PreCityData` were shown. */
  private static markAsShown(place: number): void {
    WorldMap.OpenCityIDX = place;
    WorldMap.OpenCityIDX2 = place;
  }

  /** Enters the world map, and opens the hero stages of the last cleared city. */
  static openMaxHeroFighting(): void {
    const reloadsMap = false;
    ManageBasis.SceneManage.changeScene(
      SceneType.WMAP,
      reloadsMap,
      Callback.of(null, () => {
        const cityId = WorldMapData.getMaxCityClearanceId();
        if (!cityId) {
          console.debug('no city is cleared yet');
          return;
        }
        const map = WorldMap.inst;
        // The animation of a new city moves the map itself.
        const isAnimated = map?.MapSpecialEffects;
        if (!isAnimated) map?.MoveToCity(cityId, false);
        openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId });
      }),
    );
  }

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    WorldMap.CurrSelectCityID = NO_CITY;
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
    if (WorldMap.OpenCityIDX === undefined) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    WorldMap.CurrSelectCityID = this.allCleared
      ? CENTRE_CITY
      : (WorldMapData.getPreCityData(WorldMap.OpenCityIDX!)?.id ?? NO_CITY);
  }

  /** Shows the map when the player enters it: at the city that was requested before, or else at the current one. */
  override onDisplay(): boolean {
    this.resize();
    timer.loop(MS_BETWEEN_CITY_UPDATES, this, this.UpDataAllCityType);
    this.UpDataAllCityType();
    timer.frameOnce(1, this, this.UpDataAllCityMove);
    this.setCloudVisible(true);
    if (WorldMap.JumpToCity === undefined) this.centreCity(WorldMap.CurrSelectCityID);
    else this.followJump();
    // Shows the gifts of a city that the player has cleared since his last visit.
    this.ShowCityOpenAni();
    // Opens the next city of the campaign when no window covers the map.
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
    else this.centreCity(city);
  }

  /** Shows a city without an animation. Its surroundings appear a frame later, when the map is on the stage. */
  private centreCity(cityId: number): void {
    const isAnimated = false;
    const updatesNow = false;
    this.MoveToCity(cityId, isAnimated, null, updatesNow);
  }

  /** Whether the player has left the map, in an animation that has not ended yet. */
  private get hasLeftMap(): boolean {
    return WorldMap.inst !== this;
  }

  private get allCleared(): boolean {
    return WorldMapData.getMaxCityClearancePid() >= SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
  }

  // Drawing the cities

  protected override cities(): { id: number; isOpen: boolean }[] {
    const campaignIds = Array.from({ length: SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER }, (_, i) => i + 1);
    return [
      ...campaignIds.map((id) => ({ id, isOpen: hasOpened(id) })),
      ...sideCities().map(({ id, preCity: cityBefore }) => ({
        id,
        isOpen: WorldMapData.getCityIsClearance(cityBefore),
      })),
    ];
  }

  /** Updates owner, warnings and rewards of the visible cities, several times a second. */
  override UpDataAllCityType(): void {
    const gate = FunctionManage.inst;
    const state = {
      legionOpen: gate.IsOpen(FunctionManageIdx.LEGION),
      cityWarOpen: gate.IsOpen(FunctionManageIdx.MAP_CITY_FIGHTING),
      heroFightOpen: gate.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING),
      cleared: WorldMapData.getMaxCityClearancePid(),
      isAnimated: this.MapSpecialEffects,
      selected: WorldMap.CurrSelectCityID,
      time: CharData.time,
      recovered: WorldMap.RecoverAniShow,
      truce: isTruce(),
      seasonOpen: !!ManageBasis.CrossServerLogic?.isCrossService(),
    };
    for (const node of this.CityShowMap.values()) node.UpDataCity(state);

    // Names of cities do not show through the buttons of the interface.
    this.updateButtonAreas();
    // The open menu of a city shows its state too.
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.MAP_CITYOPERATIONG))
      PanelManage.getPanelById(PanelManageIdx.MAP_CITYOPERATIONG)?.UpData();
  }

  /** Called when other cities pay their officers more. */
  UpDataAllCityGrace(): void {
    for (const node of this.CityShowMap.values()) node.VarietyItem();
  }

  /** Plays an effect over a city that has lost levels. */
  private showLevelChange(cityId: number): void {
    const node = this.CityShowMap.get(cityId);
    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    // The last argument plays the effect even in the simple display, which skips other effects.
    if (node) playEffect(BattleConfig.EFF_CITY_SINKS, [this.m_WorldMap.node], node.x, node.y, 0, true, 0, null, false);
  }

  // Choosing a city

  protected override mapPressed(): void {
    // The player may now leave the city to which `RecoverCity` has moved the map.
    WorldMap.RecoverAniShow = false;
    // Closes the open menus of the main interface.
    GameEventManager.event(GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
  }

  protected override cityTapped(cityId: number): void {
    // The player has chosen a city himself, so the button that a link wanted to highlight is obsolete.
    WMapCitySelectData.WMapComFlash = '';
    this.SelectCity(cityId);
  }

  /** Moves the map to the last city of the campaign that is open. */
  UpMoveToCity(): void {
    WorldMap.MapMoveToCity(WorldMapData.getMaxCityId());
  }

  /**
   * Called for a tap on the button to the next city of the campaign: moves the map there. If the map is already there,
   * the city's stages open, or a window with ways to reach the level that the city needs.
   */
  RecoverCity(): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    const nextCity = WorldMapData.PreCityData[WorldMapData.getMaxCityPid()];
    if (!nextCity) {
      prompt(NO_CITY_LEFT_TEXT);
      return;
    }
    closeTutorialMask();
    const { id, openlv: neededLevel } = nextCity;
    const isLevelTooLow = CharData.lv < neededLevel;
    const target = this.mapPositionFor(id);
    if (!target) return;
    const isThere = this.isNear(target);
    if (isThere && isLevelTooLow) {
      this.showLevelSources(nextCity);
      return;
    }
    if (isThere) this.ShowCityUi(id);
    // The city is chosen on arrival. Even a map that is nearly there may have a few pixels to go.
    const isAnimated = true;
    this.MoveToCity(id, isAnimated, () => {
      WorldMap.CurrSelectCityID = id;
      WorldMap.RecoverAniShow = true;
      this.UpDataAllCityMove();
      if (isLevelTooLow) prompt(Text.LEVEL_UNLOCKS_CITY, neededLevel, nextCity.name);
    });
  }

  /** Opens a window with ways to gain experience, because the player's level is too low for a city. */
  private showLevelSources(city: CityRow): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById(Text.LEVEL_UNLOCKS, [city.openlv, city.name]),
    });
  }

  /** Moves the map to a city that the player has chosen, and then opens its menu or its stages. */
  SelectCity(cityId: number, animate = true): void {
    if (WorldMapData.inst.MapMove || this.MapSpecialEffects) return;
    closeTutorialMask();
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city) return;
    // The player may always return to a city in which he has won a stage.
    const hasWonStage = (WorldMapData.WCityDataS.get(cityId)?.commStarAll ?? 0) > 0;
    const isLevelTooLow = !hasWonStage && CharData.lv < city.openlv;
    if (isLevelTooLow) this.showLevelSources(city);
    this.MoveToCity(cityId, animate, isLevelTooLow ? null : () => this.ShowCityUi(cityId));
    WorldMap.CurrSelectCityID = cityId;
  }

  /** Opens the menu of a city whose campaign stages are all won, or else the window with these stages. */
  ShowCityUi(cityId: number): void {
    if (this.MapSpecialEffects) return;
    this.SelectCityNode = this.CityShowMap.get(cityId) ?? null;
    // Button to which a link leads the player. If this button is in the window with the stages, he needs no menu.
    const linkedButton = WMapCitySelectData.WMapComFlash;
    const hasMenu = WorldMapData.allStagesWon(cityId) && !leadsToStages(linkedButton, cityId);
    if (hasMenu) openPanel(PanelManageIdx.MAP_CITYOPERATIONG, { cityID: cityId, cityObj: this.SelectCityNode });
    else this.showStages(cityId, linkedButton);
    guideDone();
  }

  /** Opens the window with the campaign stages of a city, where a button may blink. */
  private showStages(cityId: number, buttonToHighlight: string): void {
    // The city's hero can be fought only when all stages of the city are won, so no button blinks before.
    const isCleared = WorldMapData.getCityIsClearance(cityId);
    openPanel(PanelManageIdx.MAP_CITYHEROUI, { CityID: cityId, flash: isCleared ? buttonToHighlight : '' });
    WMapCitySelectData.WMapComFlash = '';
    if (buttonToHighlight === 'btn_hero' && !isCleared) prompt(Text.CLEAR_STAGE_FIRST, cityName(cityId));
  }

  // Animations of the map

  /** Covers the cities that are not open yet with clouds. With `show` false, hides all clouds. */
  setCloudVisible(show: boolean): void {
    const clouds = WorldMapData.WMapCloudCom;
    if (!clouds) return;
    for (const city of WorldMapData.PreCityData) {
      const cloud = city.cloud && clouds.findChild(city.cloud);
      if (!cloud) continue;
      cloud.visible = show && !hasOpened(city.id);
      if (show) cloud.alpha = 1;
    }
  }

  /** Shows the gifts of the last cleared city, if the player has cleared it since his last visit of the map. */
  private ShowCityOpenAni(): void {
    const clearedCities = WorldMapData.getMaxCityPid();
    const citiesWithShownGifts = WorldMap.OpenCityIDX2 ?? 0;
    if (clearedCities <= citiesWithShownGifts) return;
    WorldMap.OpenCityIDX2 = clearedCities;
    const lastCity = Number(WorldMapData.getPreCityData(clearedCities - 1)?.id);
    const lastStage = WorldMapData.getCityFBTM(lastCity).at(-1);
    openPanel(PanelManageIdx.MAP_PEOPLERTRIBUTE, { city: lastCity, fbid: lastStage?.id ?? 0 });
  }

  /** Called when the player has entered the map. */
  private waitToOpen(): void {
    this.openNextCityWhenFree();
    timer.loop(MS_BETWEEN_OPENING_CHECKS, this, this.openNextCityWhenFree);
  }

  /** Opens the next city as soon as no window covers the map. */
  private openNextCityWhenFree(): void {
    const { PanelManage } = ManageBasis;
    const isWindowLoading = PanelManage.AddPackagePid.size > 0;
    if (this.MapSpecialEffects || PanelManage.IsNoMainUIShow() || isWindowLoading) return;
    if (WorldMap.isOpeningCity) this.unLockCity();
  }

  /** Opens the next city of the campaign: the map moves there, its clouds part, and the city appears. */
  unLockCity(animate = true): void {
    const nextPlace = WorldMapData.getMaxCityPid();
    const city = WorldMapData.PreCityData[nextPlace];
    if (!city) {
      console.debug('every city is open');
      return;
    }
    const isAlreadyOpen = !WorldMap.hasCityToOpen;
    if (isAlreadyOpen) return;

    // Creates the node of the city, which is still under clouds.
    this.SpecialCityID = new Set([city.id]);
    this.UpDataAllCityMove();
    WorldMap.CurrSelectCityID = NO_CITY;
    if (!animate) {
      this.endOpening(nextPlace);
      return;
    }

    this.lockForAnimation();
    // Hides the city until its clouds have parted.
    const node = this.CityShowMap.get(city.id);
    if (node) {
      node.visible = false;
      node.onHide();
    }
    const isAnimated = true;
    this.MoveToCity(city.id, isAnimated, () => {
      if (!this.hasLeftMap) partClouds(city, Callback.of(this, this.cloudAniOk));
    });
  }

  /** Keeps the player from using the map until an animation has ended. */
  private lockForAnimation(): void {
    this.MapSpecialEffects = true;
    this.setMapEvent(false);
  }

  /** Shows a new city when its clouds have parted. */
  private cloudAniOk(): void {
    if (this.hasLeftMap) return;
    const placeOfNewCity = WorldMapData.getMaxCityPid();
    const newCity = WorldMapData.getPreCityData(placeOfNewCity);
    const node = this.CityShowMap.get(Number(newCity?.id));
    if (!node) {
      this.endOpening(placeOfNewCity);
      return;
    }
    this.playOpening(node);
    timer.once(OPENING.msUntilCityAppears, this, () => {
      node.visible = true;
      node.onDisplay();
      this.endOpening(placeOfNewCity);
    });
  }

  /** Plays the animation in which a new city appears. */
  private playOpening({ x, y }: WMap_City): void {
    this.m_CityOpenAin ??= UiPackage.create('UIAni', 'ani_cityOpen') as UiMovieClip | null;
    const opening = this.m_CityOpenAin;
    if (!opening) return;
    const { scale, centre } = OPENING;
    opening.setScale(scale, scale);
    opening.setXY(x - centre.x * opening.scaleX, y - centre.y * opening.scaleY);
    opening.touchable = false;
    this.m_WorldMap.addChild(opening);
    opening.playOnce(
      Callback.of(this, () => {
        if (!this.hasLeftMap) this.setMapEvent(true);
      }),
    );
  }

  /** Marks a new city as open; `place` is its index in `WorldMapData.PreCityData`. */
  private endOpening(place: number): void {
    WorldMap.markAsShown(place);
    this.SpecialCityID.clear();
    const wasAnimated = this.MapSpecialEffects;
    this.MapSpecialEffects = false;
    this.UpDataAllCityMove();
    if (!wasAnimated) return;

    // Lets the player use the map again.
    this.setMapEvent(true);
    GameEventManager.event(GameEventType.SHOW_CITY_COMPELETED);
    // During the animation, a link may have asked for another city.
    this.followJump();
  }

  /** Animation of the world event in which demons take back the first cities: one city after the other burns. */
  WMapCityReset(): void {
    this.MoveToCity(FIRST_CITY, false);
    this.lockForAnimation();
    // Flames appear over one city after the other. `burnNextCity` ends this timer after the last city.
    this.CurrCityResrtNum = -1;
    this.burnNextCity();
    timer.loop(MS_BETWEEN_RESETS, this, this.burnNextCity);
    // The pictures of all these cities show at once that they burn.
    WMap_City.Attack_City_ID3 = new Set(RESET_CITIES);
    this.UpDataAllCityType();
  }

  /** Shows flames over the next city of `RESET_CITIES`. */
  private burnNextCity(): void {
    const previousCity = RESET_CITIES[this.CurrCityResrtNum];
    this.CurrCityResrtNum++;
    // The talk of the world event begins one step after the flames over this city.
    if (previousCity === numberSetting(RESET_MESSAGE_SETTING)) {
      openPanel(PanelManageIdx.MAIN_INTERFACE);
      GameEventManager.event(GameEventType.WORLDMAP_CITY_RESET);
    }
    const nextCity = RESET_CITIES[this.CurrCityResrtNum];
    if (nextCity) this.CityShowMap.get(nextCity)?.ShowDevilAni();
    else timer.clear(this, this.burnNextCity);
  }

  /** Ends the animation of the world event, and makes the map usable again. */
  WMapCityResetEnd(): void {
    WMap_City.Attack_City_ID3 = null;
    this.MapSpecialEffects = false;
    this.setMapEvent(true);
    for (const id of RESET_CITIES) this.CityShowMap.get(id)?.HideDevilAni();
    this.followJump();
  }

  /** Shows burning cities in the tutorial. */
  setOnFire(cities: readonly number[]): void {
    this.burn(cities, WMap_City.Attack_City_ID);
  }

  /** Shows burning cities in the tutorial, even those that are not open yet, and hides all clouds. */
  setOnFireWithoutClouds(cities: readonly number[]): void {
    this.SpecialCityID = new Set(cities);
    this.setCloudVisible(false);
    this.burn(cities, WMap_City.Attack_City_ID2);
  }

  private burn(cities: readonly number[], burningCities: Set<number>): void {
    burningCities.clear();
    for (const id of cities) burningCities.add(id);
    const restartsIdleTime = true;
    this.UpDataAllCityMove(restartsIdleTime);
  }

  /** Ends what `setOnFire` and `setOnFireWithoutClouds` have shown. */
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
    this.m_CityOpenAin?.dispose();
    this.m_CityOpenAin = null;
    // An interrupted animation of a new city does not start again at the next visit.
    const { MapSpecialEffects: isOpeningCity } = this;
    if (isOpeningCity) WorldMap.markAsShown(WorldMapData.getMaxCityPid());
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_CITYHEROUI);
    WMap_City.Attack_City_ID3 = null;
    WorldMap.inst = null;
  }
}

/** During the tutorial, closes the mask that has asked the player to use the map. */
function closeTutorialMask(): void {
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
}

/** Whether a city of the campaign exists and its clouds have parted. */
function hasOpened(cityId: number): boolean {
  const exists = !!TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  return exists && WorldMapData.getCityIDToPreId(cityId) <= (WorldMap.OpenCityIDX ?? 0);
}

/**
 * Whether a link that names this button skips the menu of the city and opens its campaign stages. While the player can
 * still win stars there, the button to the city's hero is in that window and not in the menu.
 */
function leadsToStages(button: string, cityId: number): boolean {
  const hasStarsLeft = !WorldMapData.WCityDataS.get(cityId)?.isMaxStar();
  return hasStarsLeft && (button === 'btn_chapter' || button === 'btn_hero');
}
