import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Setting } from '../../core/settings';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { LandView, layGround, layRoads, showRoads } from '../../worldmap/LandView';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { AutoState } from '../AutoState';
import { CityWarLogic } from '../CityWarLogic';
import { PlayerGroupsAutoInfo } from '../PlayerGroupsAutoInfo';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { PlayerGroupsLogic } from '../PlayerGroupsLogic';
import { turnMinutes } from '../rules';
import { ForceAutoCityWarData } from './autoRecords';
import { drawCity, takesAutoGroups } from './cityRows';
import { type CityRow, ForceAutoOptionalCity } from './ForceAutoOptionalCity';
import { keepSlots } from './keepSlots';
import { affordable, stepped } from './runLength';
import { drawCityGroup, drawEmpty, hasCard, type Slot } from './slots';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CHOOSE_CITY_TEXT = 109075;
const LEAVE_OTHERS_TEXT = 109076;
const OWN_CITY_NEEDED_TEXT = 503146;
const CITIES_TEXT = 109061;
const SMALL_STEP_SETTING = 1007017;
const LARGE_STEP_SETTING = 1007018;
const SMALL_SCALE_SETTING = 1007015;
const PIECES = [0, 1, 2, 3] as const;
/** Scale of the cities on the small map. Without it they would be too small. */
const CITY_SCALE = 1.6;
const MAP_CENTER_X = 1536;
const MOST_GRADES = 4;
/** Sets of cities. For each set, the window has a button that selects all its cities. */
const ALL_CITIES = 0;
const OWN_CITIES = 1;
const FREE_CITIES = 2;
/** Pages of the controller `c_textColor` in the buttons that select a set of cities. */
const NORMAL_COLOR = 0;
const DISABLED_COLOR = 2;
const CITY_COUNT = SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;

const infoOf = (id: number) => CityData.inst.getCityInfo(id);
const isCleared = (id: number) => !!WorldMapData.getCityIsClearance(id);

/** Window that sets up the automatic city war: its groups, its cities and its length. */
export class ForceAutoCityWar extends QF_Window<'Force/AutoCityWar'> {
  /** Parameters with which the window opens after the player has claimed his rewards. */
  private static postponed: ForceAutoCityWarData | null = null;

  private currShowGroupsArr: PlayerGroupsItemData[] = [];
  /** Troop group that each slot of the window shows; null for an empty slot. */
  private slotGroups: (PlayerGroupsItemData | null)[] = [];
  /** Groups already in the automatic city war whose orders are being changed. */
  private presetAtuoCityGroups: PlayerGroupsItemData[] = [];
  private readonly optionalCityeMap = new Map<number, CityRow>();
  private optionalCityeArr: number[] = [];
  private readonly showCityTmAMap = new Map<number, CityRow[]>();
  private readonly cityLvInfoMap = new Map<number, CityRow[]>();
  private readonly cityComMap = new Map<number, UiComponent[]>();
  private readonly cityRoadMap;
  private autoNum = 1;
  /**
   * Whether the player has chosen how long the automatic city war runs. Until then it runs as long as his army food
   * lasts.
   */
  private isLengthChosen = false;
  private readonly autoMinutesEvery = turnMinutes(numberSetting);
  private city = 0;
  private readonly chooser: ForceAutoOptionalCity;
  private readonly mapView: LandView;

  constructor() {
    super('Force/AutoCityWar');
    const { view } = this;
    const map = view.getChild('com_map');
    const big = map.getChild('map_test_big');
    layGround(big.getChild('lod_map'));
    this.cityRoadMap = layRoads((x) => big.getChild(x < MAP_CENTER_X ? 'com_map_road_new_l' : 'com_map_road_new_r'));
    this.mapView = new LandView(map, big, view.getChild('com_see'), numberSetting(SMALL_SCALE_SETTING));
    this.placeCities();
    this.chooser = new ForceAutoOptionalCity(view.getChild('com_selectCity'), () => this.UpData());
    this.chooser.optionalCityeMap = this.optionalCityeMap;
    this.chooser.showCityTmAMap = this.showCityTmAMap;

    const defended = view.getChild('btn_playerDefence');
    const fewest = view.getChild('btn_lessAtk');
    defended.onClick(this, () => (fewest.selected ||= defended.selected));
    fewest.onClick(this, () => (defended.selected &&= fewest.selected));
    for (const [kind, name] of (['btn_all', 'btn_lv1', 'btn_lv2'] as const).entries())
      view.getChild(name).onClick(this, this.setCityType, [kind]);
    view.getChild('btn_selectCity').onClick(this, this.ShowSelectCity);
    view.getChild('btn_see').onSwitch(this, () => this.mapView.toggle());
    for (const [name, sign, step] of [
      ['btn_reduceMin', '−', -numberSetting(LARGE_STEP_SETTING)],
      ['btn_reduce', '−', -numberSetting(SMALL_STEP_SETTING)],
      ['btn_add', '+', numberSetting(SMALL_STEP_SETTING)],
      ['btn_addMax', '+', numberSetting(LARGE_STEP_SETTING)],
    ] as const) {
      const button = view.getChild(name);
      button.title = sign + Math.abs(step);
      button.onClick(this, () => this.AutoNumVariety(step));
    }
    view.getChild('btn_start').onClick(this, this.startAuto);
    view.getChild('lst_city').setRenderer(this, this.drawChosenCity);
    view.getChild('lst_force').setRenderer(this, this.drawSlot);
  }

  private placeCities(): void {
    const big = this.view.getChild('com_map').getChild('map_test_big');
    for (let id = 1; id <= CITY_COUNT; id++) {
      const { x, y } = WorldMapData.getLegionCityPos(id);
      const grade = TemplateReader.getTemplateById(TemplateReader.CITY, id)?.cityType ?? 1;
      const pieces = PIECES.map((k) => {
        const piece = UiPackage.createComponent(`Force/com_mapCity-0${k}`)!;
        piece.setScale(CITY_SCALE, CITY_SCALE);
        piece.setXY(x, y);
        piece.setPage('c_city', grade);
        return big.getChild(`parent${k}`).addChild(piece);
      });
      this.cityComMap.set(id, pieces);
    }
  }

  private get isOneCity(): boolean {
    return this.city > 0;
  }

  // Opening the window

  override onDisplay(record: ForceAutoCityWarData | null): boolean {
    const parameters = (record?.isBack() && ForceAutoCityWar.postponed) || record || new ForceAutoCityWarData();
    ForceAutoCityWar.postponed = null;
    if (!this.mayOpen(parameters)) return false;
    super.onDisplay(record);
    this.initUI();
    this.city = parameters.optionalCityId;
    this.view.setPage('c_against', this.isOneCity);
    this.UpDateMapRoad(false);
    const edits = this.isOneCity ? this.openForCity(parameters) : this.openForAll(parameters);
    this.ListNumUpData(!edits);
    if (!this.view.getChild('lst_force').numItems) {
      prompt(Text.NO_FREE_SLOT);
      return false;
    }
    const first = this.city || (this.optionalCityeArr[0] ?? 1);
    const { x, y } = WorldMapData.getLegionCityPos(first);
    this.mapView.frameLand(x, y);
    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, () => this.ListNumUpData(false));
    const { CITY_UPDATE, CITY_UPDATE_ALL, FORCE_AUTO_FAILURE, LEGION_UPDATE } = GameEventType;
    for (const type of [CITY_UPDATE, CITY_UPDATE_ALL, FORCE_AUTO_FAILURE, LEGION_UPDATE])
      GameEventManager.on(type, this, this.updateSoon);
    GameEventManager.on(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.JumpCityWar);
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
    if (this.isLengthChosen) this.AutoNumVariety(0);
    else this.AutoNumInitUp();
  }

  private mayOpen(record: ForceAutoCityWarData): boolean {
    const { inst, AutoCWRewardArr, AutoCWRewardMax } = PlayerGroupsData;
    if (!PlayerGroupsData.isAutoCWOpen()) {
      prompt(Text.STILL_CLOSED);
      return false;
    }
    if (!inst.getAutoGroupsArr(AutoState.CITY).length && AutoCWRewardArr.length) {
      if (record.optionalCityId) {
        ForceAutoCityWar.postponed = record;
        PlayerGroupsLogic.sendReceiveAutoGroupAwardReq(AutoState.CITY, true);
      } else prompt(Text.CLAIM_WAITING_FIRST);
      return false;
    }
    if (AutoCWRewardMax) prompt(Text.CLAIM_AUTOMATIC_FIRST);
    return !AutoCWRewardMax;
  }

  private initUI(): void {
    const { view } = this;
    for (const name of ['btn_all', 'btn_lv1', 'btn_lv2', 'btn_aim'] as const) view.getChild(name).selected = true;
    for (const name of ['btn_playerDefence', 'btn_lessAtk', 'btn_selectCity'] as const)
      view.getChild(name).selected = false;
    view.setPage('c_expand', 0);
    view.setPage('c_tequan', ActivityPrivilegeLogic.isRYTX() ? 0 : 1);
    this.currShowGroupsArr = [];
    this.slotGroups = [];
    this.presetAtuoCityGroups = [];
    this.optionalCityeMap.clear();
    this.mapView.showSmall();
  }

  private showOptionsOf({ autoInfo }: PlayerGroupsItemData): void {
    const { fireSet, havePlayerSet, playerMinSet } = autoInfo.autoCityInfo;
    this.view.getChild('btn_aim').selected = fireSet === 1;
    this.view.getChild('btn_playerDefence').selected = havePlayerSet === 1;
    this.view.getChild('btn_lessAtk').selected = playerMinSet === 1;
  }

  /** Selects only the city for which the window was opened. Returns false, so that the duration is calculated again. */
  private openForCity({ groupsArr2 }: ForceAutoCityWarData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, this.city);
    if (row) this.optionalCityeMap.set(this.city, row);
    const running = PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY, true);
    const isHere = ({ autoInfo: { autoCityInfo } }: PlayerGroupsItemData) =>
      !autoCityInfo.cityIds.length || autoCityInfo.cityIds.includes(this.city);
    this.currShowGroupsArr = groupsArr2.length ? [...groupsArr2] : running.filter(isHere);
    this.presetAtuoCityGroups = this.currShowGroupsArr.filter((group) => running.includes(group));
    const [first] = this.currShowGroupsArr;
    if (first?.autoInfo.autoState === AutoState.CITY) this.showOptionsOf(first);
    this.UpData();
    return false;
  }

  /**
   * Selects the cities from the orders of the given groups or, without such orders, all cities. Returns whether the
   * player edits a running dispatch, whose duration is kept.
   */
  private openForAll({ groupsArr }: ForceAutoCityWarData): boolean {
    this.currShowGroupsArr = [...groupsArr];
    this.presetAtuoCityGroups = [...groupsArr];
    const [first] = groupsArr;
    const edits = first?.autoInfo.autoState === AutoState.CITY;
    if (edits) {
      for (const id of first.autoInfo.autoCityInfo.cityIds) {
        const city = infoOf(id);
        const isPossible = !!city && isCleared(id) && (city.isMyLegion() || !city.isPlayerCity());
        if (isPossible) this.optionalCityeMap.set(id, city.m_temCity!);
      }
      this.showOptionsOf(first);
      this.autoNum = first.autoInfo.autoMaxNum;
      this.isLengthChosen = true;
    } else this.SelectCityUpData(ALL_CITIES, true);
    this.UpData();
    return edits;
  }

  /** Several cities often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.UpDateMapRoad);
  }

  // Cities on the map

  UpDateMapRoad(refresh = true): void {
    for (const [id, pieces] of this.cityComMap)
      for (const piece of pieces) {
        piece.visible = isCleared(id);
        piece.setPage('c_owner', infoOf(id)?.isMyLegion() ? 1 : 0);
      }
    for (const kind of [OWN_CITIES, FREE_CITIES]) this.cityLvInfoMap.set(kind, []);
    for (let grade = 1; grade <= MOST_GRADES; grade++) this.showCityTmAMap.set(grade, []);
    for (let id = 1; id <= CITY_COUNT; id++) {
      const city = infoOf(id);
      if (!isCleared(id)) this.optionalCityeMap.delete(id);
      else if (city?.m_temCity && takesAutoGroups(id)) {
        this.showCityTmAMap.get(city.m_temCity.cityType)?.push(city.m_temCity);
        this.cityLvInfoMap.get(city.isMyLegion() ? OWN_CITIES : FREE_CITIES)!.push(city.m_temCity);
      }
    }
    showRoads(this.cityRoadMap, isCleared);
    this.UpDataDemonArmy();
    this.chooser.UpData();
    if (refresh) this.UpData();
  }

  UpDataDemonArmy(): void {
    for (let id = 1; id <= CITY_COUNT && isCleared(id); id++) {
      const city = infoOf(id);
      const pieces = this.cityComMap.get(id)!;
      for (const piece of pieces) piece.setPage('c_mjgc', city?.isDemonArmy(CharData.time, true) ? 1 : 0);
      const icon = (pieces[2] as UiOf<'Force/com_mapCity-02'>).getChild('lod_icon');
      icon.url = ResConfig.getCityIconByID(id, city?.isMyLegion() ? 'own' : city?.isPlayerCity() ? 'enemy' : 'neutral');
    }
  }

  private CityShowUpData(): void {
    for (const [id, pieces] of this.cityComMap) {
      const movement = (pieces[3] as UiOf<'Force/com_mapCity-03'>).getTransition('ani_choose');
      const isChosen = this.optionalCityeMap.has(id) && isCleared(id);
      if (!isChosen) movement.stop(true);
      else if (!movement.playing) movement.play(undefined, -1);
    }
  }

  // Selecting cities

  UpData(): void {
    const { view } = this;
    this.optionalCityeArr = [...this.optionalCityeMap.keys()].sort((a, b) => a - b);
    view.getChild('lst_city').numItems = this.optionalCityeArr.length;
    view.setPage('c_city', this.optionalCityeArr.length ? 1 : 0);
    view.getChild('btn_selectCity').enabled = !this.isOneCity;
    view.getChild('title_selectCity').text = TemplateReader.getLanguageById2(CITIES_TEXT, this.optionalCityeArr.length);
    const chosen = this.optionalCityeArr.map((id) => infoOf(id));
    const cityCount = [...this.showCityTmAMap.values()].flat().length;
    this.showKind('btn_all', chosen.length, cityCount);
    const ownCount = chosen.filter((city) => city?.isMyLegion()).length;
    this.showKind('btn_lv1', ownCount, this.cityLvInfoMap.get(OWN_CITIES)?.length ?? 0);
    const freeCount = chosen.filter((city) => !city?.isPlayerCity()).length;
    this.showKind('btn_lv2', freeCount, this.cityLvInfoMap.get(FREE_CITIES)?.length ?? 0);
    this.ShowStartAutoAni();
    this.CityShowUpData();
  }

  private showKind(name: 'btn_all' | 'btn_lv1' | 'btn_lv2', chosen: number, count: number): void {
    const button = this.view.getChild(name);
    const isUsable = !this.isOneCity && count > 0;
    button.touchable = isUsable;
    // `selected` changes `c_textColor` too, so the page for disabled buttons is set after it.
    button.setPage('c_textColor', NORMAL_COLOR);
    button.selected = isUsable && chosen >= count;
    if (!isUsable) button.setPage('c_textColor', DISABLED_COLOR);
  }

  private drawChosenCity(index: number, row: UiButton<'Force/city_pick'>): void {
    const city = this.optionalCityeMap.get(this.optionalCityeArr[index])!;
    drawCity(row, city);
    row.selected = true;
    row.touchable = !this.isOneCity;
    row.offAll(this).onClick(this, this.onClickOptionalCity, [city.id]);
  }

  private onClickOptionalCity(id: number): void {
    this.optionalCityeMap.delete(id);
    this.ShowSelectCity();
    this.UpData();
  }

  private setCityType(kind: number): void {
    const { view } = this;
    const isOn = view.getChild((['btn_all', 'btn_lv1', 'btn_lv2'] as const)[kind]).selected;
    this.SelectCityUpData(kind, isOn);
    this.UpData();
  }

  /** Selects or deselects all cities of a set, for example `ALL_CITIES`. */
  private SelectCityUpData(kind: number, on: boolean): void {
    const cities =
      kind === ALL_CITIES ? [...this.showCityTmAMap.values()].flat() : (this.cityLvInfoMap.get(kind) ?? []);
    for (const city of cities)
      if (on) this.optionalCityeMap.set(city.id, city);
      else this.optionalCityeMap.delete(city.id);
    this.chooser.UpData();
  }

  private ShowSelectCity(): void {
    const isOpen = this.view.getChild('btn_selectCity').selected;
    this.view.setPage('c_expand', isOpen);
    if (isOpen) this.chooser.onDisplay();
    else this.chooser.onHide();
  }

  // Choosing groups

  private ListNumUpData(resetLength = true): void {
    const running = PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY, true);
    const hasLeft = (group: PlayerGroupsItemData) => !running.some(({ nUID }) => nUID === group.nUID);
    const gone = new Set(this.presetAtuoCityGroups.filter(hasLeft).map(({ nUID }) => nUID));
    this.presetAtuoCityGroups = this.presetAtuoCityGroups.filter(({ nUID }) => !gone.has(nUID));
    this.currShowGroupsArr = this.currShowGroupsArr.filter(({ nUID }) => !gone.has(nUID));
    const isPreset = (group: PlayerGroupsItemData) => this.presetAtuoCityGroups.some(({ nUID }) => nUID === group.nUID);
    const moved = this.currShowGroupsArr.filter((group) => !isPreset(group) && !hasLeft(group)).length;
    const most = PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY);
    const slots = Math.max(0, most - running.length + this.presetAtuoCityGroups.length + moved);
    this.slotGroups = keepSlots(this.slotGroups, this.currShowGroupsArr, slots);
    this.view.getChild('lst_force').numItems = slots;
    this.view.getChild('text_chooseNum').text = TemplateReader.getLanguageById2(
      Text.TEAMS_OF,
      this.currShowGroupsArr.length,
      slots,
    );
    this.ShowStartAutoAni();
    if (resetLength) this.AutoNumInitUp();
    else this.AutoNumVariety(0);
  }

  private drawSlot(index: number, slot: Slot): void {
    const group = this.slotGroups[index];
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup);
    if (!group) {
      drawEmpty(slot);
      return;
    }
    drawCityGroup(slot, group);
    slot.getChild('btn_delete').offAll(this).onSwitch(this, this.deleteTeam, [group.nUID]);
  }

  private onClickGroup(): void {
    openPanel(
      PanelManageIdx.FORCE_AUTO_SEND,
      {
        groupsArr: this.currShowGroupsArr,
        autoType: AutoState.CITY,
        delGroupUids: this.presetAtuoCityGroups.map(({ nUID }) => nUID),
        determineHandler: Callback.of(this, this.setGroups),
      },
      thenGuideDone(),
    );
  }

  private setGroups(chosen: Map<number, PlayerGroupsItemData>): void {
    this.currShowGroupsArr = [...chosen.values()];
    this.slotGroups = [];
    this.ListNumUpData();
  }

  private deleteTeam(uid: number): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    const isNew = !this.presetAtuoCityGroups.some(({ nUID }) => nUID === uid);
    if (isNew || this.isOneCity) this.currShowGroupsArr = this.currShowGroupsArr.filter(({ nUID }) => nUID !== uid);
    if (group && !isNew) this.removeFromOrders(group);
    this.ListNumUpData(false);
    this.UpData();
  }

  /**
   * Removes the city of this window from the group's orders. If the group has no orders for other cities, or in the
   * window for all cities, its whole dispatch ends.
   */
  private removeFromOrders({ nUID, autoInfo }: PlayerGroupsItemData): void {
    const others = autoInfo.autoCityInfo.cityIds.filter((id) => id !== this.city);
    if (!this.isOneCity || !others.length || others.length === autoInfo.autoCityInfo.cityIds.length) {
      PlayerGroupsLogic.sendCancelAutoGroupsReq([nUID]);
      return;
    }
    const settings = PlayerGroupsAutoInfo.create();
    const { fireSet, havePlayerSet, playerMinSet } = autoInfo.autoCityInfo;
    settings.autoNum = autoInfo.autoNum;
    settings.autoState = autoInfo.autoState;
    Object.assign(settings.autoCityInfo, { fireSet, havePlayerSet, playerMinSet, cityIds: others });
    PlayerGroupsLogic.sendAutoCitySetReq([nUID], settings, false);
    // This group still has orders for other cities, so the start of other groups must not cancel its dispatch.
    this.presetAtuoCityGroups = this.presetAtuoCityGroups.filter((group) => group.nUID !== nUID);
  }

  // Duration of the automatic city war

  private get foodPerGroup(): number {
    return HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ);
  }

  private get foodPerMinute(): number {
    return (Math.max(1, this.currShowGroupsArr.length) * this.foodPerGroup) / this.autoMinutesEvery;
  }

  private get longestRun(): number {
    return numberSetting(Setting.LONGEST_AUTO_WAR) + (hasCard() ? numberSetting(Setting.LONGER_AUTO_WAR_WITH_CARD) : 0);
  }

  private AutoNumInitUp(): void {
    this.isLengthChosen = false;
    this.autoNum = Math.min(this.longestRun, affordable(CharData.armyFood, this.foodPerMinute, this.autoMinutesEvery));
    this.AutoNumVariety(0);
  }

  AutoNumVariety(delta: number): void {
    const { armyFood } = CharData;
    this.isLengthChosen ||= delta !== 0;
    this.autoNum = stepped(this.autoNum, delta, {
      large: numberSetting(LARGE_STEP_SETTING),
      turn: this.autoMinutesEvery,
      longest: this.longestRun,
      food: armyFood,
      aMinute: this.foodPerMinute,
    });
    this.view.getChild('btn_input').title = String(this.autoNum);
    const cost = Math.ceil(this.autoNum * this.foodPerMinute - 1e-6);
    const label = this.view.getChild('lbl_cost').getChild('title');
    label.text = ComFunConfig.frameAbridgeColorCurrAndNeed(armyFood, cost);
    label.color = armyFood < cost ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
  }

  // Starting the dispatch

  private ShowStartAutoAni(): void {
    const isReady = this.optionalCityeMap.size > 0 && this.currShowGroupsArr.length > 0;
    this.view.getChild('btn_start').setPage('c_ani', isReady);
  }

  private startAuto(): void {
    const demandNum = this.foodPerGroup * this.currShowGroupsArr.length;
    const holdsOne = this.optionalCityeArr.some((id) => infoOf(id)?.isMyLegion());
    if (!this.currShowGroupsArr.length) {
      prompt(Text.CHOOSE_TEAM);
      this.onClickGroup();
    } else if (!this.optionalCityeArr.length) prompt(CHOOSE_CITY_TEXT);
    else if (CharData.armyFood < demandNum)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: SysGameConfig.PLAYER_ATTR_FOOD, demandNum });
    else if (!holdsOne && !SysGameConfig.GUIDE_ONGOING && this.view.getChild('btn_playerDefence').selected)
      prompt(OWN_CITY_NEEDED_TEXT);
    else this.askForOtherCities();
  }

  /**
   * In the window for a single city, a start replaces the groups' orders for other cities. If there are such orders,
   * asks the player first.
   */
  private askForOtherCities(): void {
    // Uids of the groups whose orders will be replaced, including groups that the player has just added.
    const concerned = new Set([...this.presetAtuoCityGroups, ...this.currShowGroupsArr].map(({ nUID }) => nUID));
    const hasOthers = ({ nUID, autoInfo }: PlayerGroupsItemData) =>
      concerned.has(nUID) && autoInfo.autoCityInfo.cityIds.some((id) => id !== this.city);
    const leaving = this.isOneCity
      ? PlayerGroupsData.inst.getAutoGroupsArr(AutoState.CITY, true).filter(hasOthers)
      : [];
    if (!leaving.length) return this.startAuto2();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(LEAVE_OTHERS_TEXT, leaving.map(({ strName }) => strName).join(', ')),
      okHandler: Callback.of(this, this.startAuto2),
    });
  }

  private startAuto2(): void {
    guideDone();
    const { view } = this;
    const chosen = this.currShowGroupsArr.map(({ nUID }) => nUID);
    const isOn = (name: 'btn_aim' | 'btn_playerDefence' | 'btn_lessAtk') => Number(view.getChild(name).selected);
    const settings = PlayerGroupsAutoInfo.create();
    Object.assign(settings, {
      autoNum: this.autoNum,
      autoState: AutoState.CITY,
      delGroupUids: this.presetAtuoCityGroups.map(({ nUID }) => nUID).filter((uid) => !chosen.includes(uid)),
    });
    Object.assign(settings.autoCityInfo, {
      fireSet: isOn('btn_aim'),
      havePlayerSet: isOn('btn_playerDefence'),
      playerMinSet: isOn('btn_lessAtk'),
      cityIds: [...this.optionalCityeArr],
    });
    PlayerGroupsLogic.sendAutoCitySetReq(chosen, settings);
  }

  private JumpCityWar(cityId: number): void {
    if (cityId <= 0) return;
    this.closeInterface();
    ManageBasis.SceneManage.changeScene(
      SceneType.WMAP,
      false,
      Callback.of(null, () => CityWarLogic.cityWarEnter(cityId)),
    );
  }

  override onHide(): void {
    super.onHide();
    for (const pieces of this.cityComMap.values())
      (pieces[3] as UiOf<'Force/com_mapCity-03'>).getTransition('ani_choose').stop(true);
    this.chooser.onHide();
  }
}
