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
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Setting } from '../../core/settings';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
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
import { affordableMinutes, minutesAfterStep, ROUNDING_ERROR } from './runLength';
import { asSlot, drawCityGroup, drawEmpty, hasCard, type NarrowSlot } from './slots';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { AutoWarMap } from './AutoWarMap';

const CHOOSE_CITY_TEXT = 109075;
const LEAVE_OTHERS_TEXT = 109076;
const OWN_CITY_NEEDED_TEXT = 503146;
const CITIES_TEXT = 109061;
const SMALL_STEP_SETTING = 1007017;
const LARGE_STEP_SETTING = 1007018;
const MOST_GRADES = 4;
/** Sets of cities. `FREE`: no player's legion holds them. */
enum CitySet {
  ALL,
  OWN,
  FREE,
}
/** Buttons that select all cities of a set, by `CitySet`. */
const SET_BUTTONS = ['btn_all', 'btn_lv1', 'btn_lv2'] as const;
/** Pages of the controller `c_textColor` in these buttons. */
const NORMAL_COLOR = 0;
const DISABLED_COLOR = 2;
/** Pages of the controller `c_tequan`. */
enum Privilege {
  BOUGHT,
  NOT_BOUGHT,
}
const CITY_COUNT = SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER;
/** Argument of `UpDateMapRoad` that does not redraw the choice of cities. */
const ONLY_MAP = false;
/** Argument of `ListNumUpData`: the dispatch keeps the duration that the player has chosen. */
const KEEPS_DURATION = false;

const infoOf = (id: number) => CityData.inst.getCityInfo(id);
const isCleared = (id: number) => !!WorldMapData.getCityIsClearance(id);

/**
 * Window that sets up the automatic city war, in which troop groups go from one war to the next without the player. He
 * chooses the groups, the cities to which they may go, and how long this lasts; each minute costs army food. The window opens
 * for all cities, or for a single one (`singleCityId`). `startAuto` checks the choice, and `startAuto2` sends the orders.
 */
export class ForceAutoCityWar extends QF_Window<'Force/AutoCityWar'> {
  /** Parameters with which the window opens after the player has claimed his rewards. */
  private static postponed: ForceAutoCityWarData | null = null;

  private currShowGroupsArr: PlayerGroupsItemData[] = [];
  /** Troop group that each slot of the window shows; null for an empty slot. */
  private slotGroups: (PlayerGroupsItemData | null)[] = [];
  /**
   * Groups already in the automatic city war whose orders are being changed. The start button ends the orders of those
   * that the player has removed.
   */
  private presetAtuoCityGroups: PlayerGroupsItemData[] = [];
  private readonly optionalCityeMap = new Map<number, CityRow>();
  private optionalCityeArr: number[] = [];
  private readonly showCityTmAMap = new Map<number, CityRow[]>();
  private readonly cityLvInfoMap = new Map<number, CityRow[]>();
  private autoNum = 1;
  /**
   * Whether the player has chosen how long the automatic city war runs. Until then it runs as long as his army food
   * lasts.
   */
  private isDurationChosen = false;
  private readonly autoMinutesEvery = turnMinutes(numberSetting);
  private singleCityId = 0;
  private readonly chooser: ForceAutoOptionalCity;
  private readonly map = new AutoWarMap(this.view);

  constructor() {
    super('Force/AutoCityWar');
    const { view } = this;
    this.chooser = new ForceAutoOptionalCity(view.getChild('com_selectCity'), () => this.UpData());
    this.chooser.optionalCityeMap = this.optionalCityeMap;
    this.chooser.showCityTmAMap = this.showCityTmAMap;

    // Groups that go only to own cities always prefer those with the fewest groups.
    const onlyOwnCities = view.getChild('btn_playerDefence');
    const fewestGroups = view.getChild('btn_lessAtk');
    onlyOwnCities.onClick(this, () => (fewestGroups.selected ||= onlyOwnCities.selected));
    fewestGroups.onClick(this, () => (onlyOwnCities.selected &&= fewestGroups.selected));
    for (const [set, name] of SET_BUTTONS.entries()) view.getChild(name).onClick(this, this.setCityType, [set]);
    view.getChild('btn_selectCity').onClick(this, this.ShowSelectCity);
    this.labelStepButtons();
    view.getChild('btn_start').onClick(this, this.startAuto);
    view.getChild('lst_city').setRenderer(this, this.drawChosenCity);
    view.getChild('lst_force').setRenderer(this, this.drawSlot);
  }

  /** Sets up the buttons that make the automatic city war longer or shorter. */
  private labelStepButtons(): void {
    for (const [name, sign, minutes] of [
      ['btn_reduceMin', '−', -numberSetting(LARGE_STEP_SETTING)],
      ['btn_reduce', '−', -numberSetting(SMALL_STEP_SETTING)],
      ['btn_add', '+', numberSetting(SMALL_STEP_SETTING)],
      ['btn_addMax', '+', numberSetting(LARGE_STEP_SETTING)],
    ] as const) {
      const button = this.view.getChild(name);
      button.title = sign + Math.abs(minutes);
      button.onClick(this, () => this.AutoNumVariety(minutes));
    }
  }

  private get isOneCity(): boolean {
    return this.singleCityId > 0;
  }

  // Opening the window

  /** Opens the window for one city or for all cities. Not shown if the player has no free slot for a group. */
  override onDisplay(record: ForceAutoCityWarData | null): boolean {
    // If the player first had to claim his rewards, the window now opens for the city that he had chosen before.
    const postponed = record?.isBack() ? ForceAutoCityWar.postponed : null;
    ForceAutoCityWar.postponed = null;
    const parameters = postponed ?? record ?? new ForceAutoCityWarData();
    if (!this.mayOpen(parameters)) return false;
    super.onDisplay(record);
    this.initUI();

    this.singleCityId = parameters.optionalCityId;
    const { isOneCity } = this;
    this.view.setPage('c_against', isOneCity);
    this.UpDateMapRoad(ONLY_MAP);
    if (isOneCity) this.openForCity(parameters);
    else this.openForAll(parameters);
    // Groups that are already in the automatic city war keep its duration.
    const resetsDuration = !this.isDurationChosen;
    this.ListNumUpData(resetsDuration);
    const hasSlots = this.view.getChild('lst_force').numItems > 0;
    if (!hasSlots) {
      prompt(Text.NO_FREE_SLOT);
      return false;
    }
    this.map.lookAt(this.singleCityId || (this.optionalCityeArr[0] ?? 1));

    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, () => this.ListNumUpData(KEEPS_DURATION));
    const { CITY_UPDATE, CITY_UPDATE_ALL, FORCE_AUTO_FAILURE, LEGION_UPDATE } = GameEventType;
    for (const type of [CITY_UPDATE, CITY_UPDATE_ALL, FORCE_AUTO_FAILURE, LEGION_UPDATE])
      GameEventManager.on(type, this, this.updateSoon);
    GameEventManager.on(GameEventType.CITY_WAR_GET_MIN_NUM, this, this.JumpCityWar);
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
    if (this.isDurationChosen) this.updateDuration();
    else this.AutoNumInitUp();
  }

  /**
   * Whether the player can set up an automatic city war now. Before he starts a new one, he must claim the rewards of
   * the last one. While one is running, he must claim its rewards only if their store is full.
   */
  private mayOpen(record: ForceAutoCityWarData): boolean {
    const { inst, AutoCWRewardArr: rewards, AutoCWRewardMax: isStoreFull } = PlayerGroupsData;
    if (!PlayerGroupsData.isAutoCWOpen()) {
      prompt(Text.STILL_CLOSED);
      return false;
    }
    const isRunning = inst.getAutoGroupsArr(AutoState.CITY).length > 0;
    if (!isRunning && rewards.length) {
      this.claimFirst(record);
      return false;
    }
    if (isStoreFull) {
      prompt(Text.CLAIM_AUTOMATIC_FIRST);
      return false;
    }
    return true;
  }

  /**
   * If the player wants to send groups to a single city, claims his rewards for him and then opens this window again.
   * Otherwise asks him to claim them.
   */
  private claimFirst(record: ForceAutoCityWarData): void {
    const isForOneCity = !!record.optionalCityId;
    if (!isForOneCity) {
      prompt(Text.CLAIM_WAITING_FIRST);
      return;
    }
    ForceAutoCityWar.postponed = record;
    const reopensWindow = true;
    PlayerGroupsLogic.sendReceiveAutoGroupAwardReq(AutoState.CITY, reopensWindow);
  }

  /** Resets the window to its default options, without groups and cities. */
  private initUI(): void {
    const { view } = this;
    // Groups go to cities of all owners by default, and prefer those to which the legion has called its members ("btn_aim").
    for (const name of [...SET_BUTTONS, 'btn_aim'] as const) view.getChild(name).selected = true;
    for (const name of ['btn_playerDefence', 'btn_lessAtk', 'btn_selectCity'] as const)
      view.getChild(name).selected = false;
    view.setPage('c_expand', false);
    const hasGloryPrivilege = ActivityPrivilegeLogic.isRYTX();
    view.setPage('c_tequan', hasGloryPrivilege ? Privilege.BOUGHT : Privilege.NOT_BOUGHT);
    this.isDurationChosen = false;
    this.currShowGroupsArr = [];
    this.slotGroups = [];
    this.presetAtuoCityGroups = [];
    this.optionalCityeMap.clear();
    this.map.open();
  }

  private showOptionsOf({ autoInfo }: PlayerGroupsItemData): void {
    const { fireSet, havePlayerSet, playerMinSet } = autoInfo.autoCityInfo;
    this.view.getChild('btn_aim').selected = fireSet === 1;
    this.view.getChild('btn_playerDefence').selected = havePlayerSet === 1;
    this.view.getChild('btn_lessAtk').selected = playerMinSet === 1;
  }

  /**
   * Selects only the city for which the window was opened. Shows the group that the player has chosen for it, or the
   * groups that already have orders for it.
   */
  private openForCity({ groupsArr2: givenGroups }: ForceAutoCityWarData): void {
    const cityRow = TemplateReader.getTemplateById(TemplateReader.CITY, this.singleCityId);
    if (cityRow) this.optionalCityeMap.set(this.singleCityId, cityRow);
    const groupsWithOrders = PlayerGroupsData.inst.cityWarGroups;
    const groupsOfCity = groupsWithOrders.filter((group) => this.mayHaveOrdersForCity(group));
    const shownGroups = givenGroups.length ? [...givenGroups] : groupsOfCity;
    this.currShowGroupsArr = shownGroups;
    // If the player removes one of these groups from the window, its orders end.
    this.presetAtuoCityGroups = shownGroups.filter((group) => groupsWithOrders.includes(group));
    const [first] = shownGroups;
    const hasOrders = first?.autoInfo.autoState === AutoState.CITY;
    if (hasOrders) this.showOptionsOf(first);
    this.UpData();
  }

  /** Whether a group of the automatic city war can have orders for the city of this window. */
  private mayHaveOrdersForCity({ autoInfo }: PlayerGroupsItemData): boolean {
    const { cityIds } = autoInfo.autoCityInfo;
    // The client does not know the orders of a group that has no city at the moment.
    const areOrdersUnknown = !cityIds.length;
    return areOrdersUnknown || cityIds.includes(this.singleCityId);
  }

  /**
   * Shows the given groups with the orders of the first one. The orders that the player gives here replace those of all
   * groups. If the first one has no orders yet, all cities are selected.
   */
  private openForAll({ groupsArr: groups }: ForceAutoCityWarData): void {
    this.currShowGroupsArr = [...groups];
    // Compared when the dispatch starts: groups that the player has removed since then lose their orders.
    this.presetAtuoCityGroups = [...groups];
    const [first] = groups;
    const hasOrders = first?.autoInfo.autoState === AutoState.CITY;
    if (hasOrders) {
      this.showOrdersOf(first);
    } else {
      const isSelected = true;
      this.SelectCityUpData(CitySet.ALL, isSelected);
    }
    this.UpData();
  }

  /** Shows the cities, the options and the duration in the orders of a group. */
  private showOrdersOf(group: PlayerGroupsItemData): void {
    for (const id of group.autoInfo.autoCityInfo.cityIds) {
      const city = infoOf(id);
      // Another legion may have taken the city since the orders were given.
      const isPossible = !!city && isCleared(id) && (city.isMyLegion() || !city.isPlayerCity());
      if (isPossible) this.optionalCityeMap.set(id, city.m_temCity!);
    }
    this.showOptionsOf(group);
    this.autoNum = group.autoInfo.autoMaxNum;
    this.isDurationChosen = true;
  }

  /** Several cities often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.UpDateMapRoad);
  }

  // Cities on the map

  /** Redraws the map after cities have changed. With `refresh`, also the cities that the player has chosen. */
  UpDateMapRoad(refresh = true): void {
    this.map.update();
    this.listPossibleCities();
    this.chooser.UpData();
    if (refresh) this.UpData();
  }

  /** Lists the cities to which groups can go, by grade (`showCityTmAMap`) and by owner (`cityLvInfoMap`). */
  private listPossibleCities(): void {
    // The player must have won all campaign battles of a city before he can choose it.
    for (const id of this.optionalCityeMap.keys()) if (!isCleared(id)) this.optionalCityeMap.delete(id);

    const { showCityTmAMap: citiesByGrade, cityLvInfoMap: citiesByOwner } = this;
    for (let grade = 1; grade <= MOST_GRADES; grade++) citiesByGrade.set(grade, []);
    for (const owner of [CitySet.OWN, CitySet.FREE]) citiesByOwner.set(owner, []);
    for (let id = 1; id <= CITY_COUNT; id++) {
      const city = infoOf(id);
      if (!city?.m_temCity || !takesAutoGroups(id)) continue;
      const { m_temCity: row } = city;
      citiesByGrade.get(row.cityType)?.push(row);
      citiesByOwner.get(city.isMyLegion() ? CitySet.OWN : CitySet.FREE)!.push(row);
    }
  }

  // Selecting cities

  /** Shows the chosen cities in the list, in the buttons for whole sets, and on the map. */
  UpData(): void {
    const { view } = this;
    this.optionalCityeArr = [...this.optionalCityeMap.keys()].sort((a, b) => a - b);
    view.getChild('lst_city').numItems = this.optionalCityeArr.length;
    view.setPage('c_city', this.optionalCityeArr.length > 0);
    view.getChild('btn_selectCity').enabled = !this.isOneCity;
    view.getChild('title_selectCity').text = TemplateReader.getLanguageById2(CITIES_TEXT, this.optionalCityeArr.length);
    const chosen = this.optionalCityeArr.map((id) => infoOf(id));
    this.drawSetButton(CitySet.ALL, chosen.length);
    this.drawSetButton(CitySet.OWN, chosen.filter((city) => city?.isMyLegion()).length);
    this.drawSetButton(CitySet.FREE, chosen.filter((city) => !city?.isPlayerCity()).length);
    // The start button shines when the dispatch can begin.
    this.ShowStartAutoAni();
    this.map.CityShowUpData(this.optionalCityeMap);
  }

  private citiesOf(set: CitySet): CityRow[] {
    return set === CitySet.ALL ? [...this.showCityTmAMap.values()].flat() : (this.cityLvInfoMap.get(set) ?? []);
  }

  /** Draws the button that selects all cities of a set. It is ticked if all of them are chosen. */
  private drawSetButton(set: CitySet, chosenCount: number): void {
    const button = this.view.getChild(SET_BUTTONS[set]);
    const cityCount = this.citiesOf(set).length;
    const isUsable = !this.isOneCity && cityCount > 0;
    button.touchable = isUsable;
    // `selected` changes `c_textColor` too, so the page for disabled buttons is set after it.
    button.setPage('c_textColor', NORMAL_COLOR);
    button.selected = isUsable && chosenCount >= cityCount;
    if (!isUsable) button.setPage('c_textColor', DISABLED_COLOR);
  }

  private drawChosenCity(index: number, row: UiButton<'Force/city_pick'>): void {
    const city = this.optionalCityeMap.get(this.optionalCityeArr[index])!;
    drawCity(row, city);
    row.selected = true;
    row.touchable = !this.isOneCity;
    row.offAll(this).onClick(this, this.onClickOptionalCity, [city.id]);
  }

  /** Called when the player taps a chosen city in the list, which removes it. */
  private onClickOptionalCity(id: number): void {
    this.optionalCityeMap.delete(id);
    this.ShowSelectCity();
    this.UpData();
  }

  /** Called when the player taps the button of a set. */
  private setCityType(set: CitySet): void {
    const isTicked = this.view.getChild(SET_BUTTONS[set]).selected;
    this.SelectCityUpData(set, isTicked);
    this.UpData();
  }

  /** Selects or deselects all cities of a set. */
  private SelectCityUpData(set: CitySet, isSelected: boolean): void {
    for (const city of this.citiesOf(set))
      if (isSelected) this.optionalCityeMap.set(city.id, city);
      else this.optionalCityeMap.delete(city.id);
    this.chooser.UpData();
  }

  /** Shows either the list of all cities by grade, in which the player chooses, or only the chosen cities. */
  private ShowSelectCity(): void {
    const isOpen = this.view.getChild('btn_selectCity').selected;
    this.view.setPage('c_expand', isOpen);
    if (isOpen) this.chooser.onDisplay();
    else this.chooser.onHide();
  }

  // Choosing groups

  /**
   * Redraws the slots after the player's groups or his choice have changed. With `resetsDuration`, the dispatch again
   * runs as long as his army food lasts. Otherwise it keeps the duration that the player has chosen.
   */
  private ListNumUpData(resetsDuration = true): void {
    const groupsOnDuty = PlayerGroupsData.inst.cityWarGroups;
    this.dropEndedGroups(groupsOnDuty);
    const { currShowGroupsArr: chosenGroups, view } = this;
    const slotCount = this.usableSlots(groupsOnDuty);
    this.slotGroups = keepSlots(this.slotGroups, chosenGroups, slotCount);
    view.getChild('lst_force').numItems = slotCount;
    view.getChild('text_chooseNum').text = TemplateReader.getLanguageById2(
      Text.TEAMS_OF,
      chosenGroups.length,
      slotCount,
    );
    // The start button shines when the dispatch can begin.
    this.ShowStartAutoAni();
    if (resetsDuration) this.AutoNumInitUp();
    else this.updateDuration();
  }

  /**
   * Number of groups that the player can choose here. Groups in the automatic city war whose orders this window does not
   * change keep their slots. `running`: all groups in the automatic city war.
   */
  private usableSlots(running: readonly PlayerGroupsItemData[]): number {
    const changedUids = [...this.presetAtuoCityGroups, ...this.currShowGroupsArr].map(({ nUID }) => nUID);
    const otherGroups = running.filter(({ nUID }) => !changedUids.includes(nUID));
    return Math.max(0, PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY) - otherGroups.length);
  }

  /**
   * Drops groups whose dispatch has ended while the player was changing their orders. `running`: all groups in the
   * automatic city war.
   */
  private dropEndedGroups(running: readonly PlayerGroupsItemData[]): void {
    const isRunning = (group: PlayerGroupsItemData) => running.some(({ nUID }) => nUID === group.nUID);
    const endedUids = this.presetAtuoCityGroups.filter((group) => !isRunning(group)).map(({ nUID }) => nUID);
    this.presetAtuoCityGroups = this.presetAtuoCityGroups.filter(isRunning);
    this.currShowGroupsArr = this.currShowGroupsArr.filter(({ nUID }) => !endedUids.includes(nUID));
  }

  /** Draws a slot with its group. A tap opens the window in which the player chooses the groups. */
  private drawSlot(index: number, narrowSlot: NarrowSlot): void {
    const slot = asSlot(narrowSlot);
    const group = this.slotGroups[index];
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup);
    if (!group) {
      drawEmpty(slot);
      return;
    }
    drawCityGroup(slot, group);
    slot.getChild('btn_delete').offAll(this).onSwitch(this, this.deleteTeam, [group.nUID]);
  }

  /** Opens the window in which the player chooses the groups. */
  private onClickGroup(): void {
    openPanel(
      PanelManageIdx.FORCE_AUTO_SEND,
      {
        groupsArr: this.currShowGroupsArr,
        autoType: AutoState.CITY,
        // The slots of these groups count as free, because the player changes the groups' orders.
        delGroupUids: this.presetAtuoCityGroups.map(({ nUID }) => nUID),
        determineHandler: Callback.of(this, this.setGroups),
      },
      thenGuideDone(),
    );
  }

  /** Called when the player has chosen the groups. */
  private setGroups(chosen: Map<number, PlayerGroupsItemData>): void {
    this.currShowGroupsArr = [...chosen.values()];
    this.slotGroups = [];
    this.ListNumUpData();
  }

  /** Called when the player removes a group from its slot. */
  private deleteTeam(uid: number): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    const isPreset = this.presetAtuoCityGroups.some(({ nUID }) => nUID === uid);
    // In the window for all cities, a running group stays in its slot until the server has ended its dispatch.
    if (!isPreset || this.isOneCity) this.currShowGroupsArr = this.currShowGroupsArr.filter(({ nUID }) => nUID !== uid);
    if (group && isPreset) this.removeFromOrders(group);
    this.ListNumUpData(KEEPS_DURATION);
    this.UpData();
  }

  /**
   * Called when the player removes a group that is in the automatic city war. In the window for a single city, the group
   * keeps its orders for other cities. Without such orders, or in the window for all cities, its whole dispatch ends.
   */
  private removeFromOrders(group: PlayerGroupsItemData): void {
    const { cityIds } = group.autoInfo.autoCityInfo;
    const otherCities = cityIds.filter((id) => id !== this.singleCityId);
    const hasOrdersForCity = otherCities.length < cityIds.length;
    const keepsOtherOrders = this.isOneCity && hasOrdersForCity && otherCities.length > 0;
    if (keepsOtherOrders) this.limitOrders(group, otherCities);
    else PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
  }

  /** Limits a group's orders to the given cities. Its options and its remaining time stay the same. */
  private limitOrders({ nUID, autoInfo }: PlayerGroupsItemData, cityIds: number[]): void {
    const settings = PlayerGroupsAutoInfo.create();
    const { fireSet, havePlayerSet, playerMinSet } = autoInfo.autoCityInfo;
    settings.autoNum = autoInfo.autoNum;
    settings.autoState = autoInfo.autoState;
    Object.assign(settings.autoCityInfo, { fireSet, havePlayerSet, playerMinSet, cityIds });
    const closesWindow = false;
    PlayerGroupsLogic.sendAutoCitySetReq([nUID], settings, closesWindow);
    // The start button must not end the orders that the group keeps.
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

  /** Lets the dispatch run as long as the army food lasts. */
  private AutoNumInitUp(): void {
    this.isDurationChosen = false;
    const longestAffordable = affordableMinutes(CharData.armyFood, this.foodPerMinute, this.autoMinutesEvery);
    this.autoNum = Math.min(this.longestRun, longestAffordable);
    this.updateDuration();
  }

  /** Shows the duration with its cost, and shortens it if it is no longer possible. */
  private updateDuration(): void {
    this.AutoNumVariety(0);
  }

  /**
   * Changes the duration of the dispatch by `delta` minutes, within the possible limits, and shows it with its cost.
   */
  AutoNumVariety(delta: number): void {
    const isChangedByPlayer = delta !== 0;
    this.isDurationChosen ||= isChangedByPlayer;
    this.autoNum = minutesAfterStep(this.autoNum, delta, {
      large: numberSetting(LARGE_STEP_SETTING),
      minutesPerTurn: this.autoMinutesEvery,
      longest: this.longestRun,
      food: CharData.armyFood,
      foodPerMinute: this.foodPerMinute,
    });

    const { armyFood } = CharData;
    this.view.getChild('btn_input').title = String(this.autoNum);
    // `foodPerMinute` is a fraction: without the tolerance, the product could be rounded up to the next number.
    const cost = Math.ceil(this.autoNum * this.foodPerMinute - ROUNDING_ERROR);
    const label = this.view.getChild('lbl_cost').getChild('title');
    label.text = ComFunConfig.frameAbridgeColorCurrAndNeed(armyFood, cost);
    label.color = armyFood < cost ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
  }

  // Starting the dispatch

  /** Lets the start button shine if the player has chosen groups and cities. */
  private ShowStartAutoAni(): void {
    const isReady = this.optionalCityeMap.size > 0 && this.currShowGroupsArr.length > 0;
    this.view.getChild('btn_start').setPage('c_ani', isReady);
  }

  /** Called by the start button. Tells the player what is still missing, or starts the dispatch. */
  private startAuto(): void {
    if (!this.currShowGroupsArr.length) {
      prompt(Text.CHOOSE_TEAM);
      this.onClickGroup();
      return;
    }
    if (!this.optionalCityeArr.length) {
      prompt(CHOOSE_CITY_TEXT);
      return;
    }
    const foodCost = this.foodPerGroup * this.currShowGroupsArr.length;
    if (CharData.armyFood < foodCost) {
      const missing = { itemID: SysGameConfig.PLAYER_ATTR_FOOD, demandNum: foodCost };
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, missing);
      return;
    }
    const onlyOwnCities = this.view.getChild('btn_playerDefence').selected;
    const hasOwnCity = this.optionalCityeArr.some((id) => infoOf(id)?.isMyLegion());
    const hasNoPossibleCity = onlyOwnCities && !hasOwnCity;
    // The tutorial continues in any case.
    if (hasNoPossibleCity && !SysGameConfig.GUIDE_ONGOING) prompt(OWN_CITY_NEEDED_TEXT);
    else this.askForOtherCities();
  }

  /** Starts the dispatch. If groups would lose their orders for other cities, asks the player first. */
  private askForOtherCities(): void {
    // The window for one city hides the groups' orders for other cities, which the new orders would replace.
    const losing = this.isOneCity ? this.groupsWithOtherOrders() : [];
    if (!losing.length) {
      this.startAuto2();
      return;
    }
    const names = losing.map(({ strName }) => strName).join(', ');
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(LEAVE_OTHERS_TEXT, names),
      okHandler: Callback.of(this, this.startAuto2),
    });
  }

  /** Groups that get new orders from this window, and that now have orders for cities other than `singleCityId`. */
  private groupsWithOtherOrders(): PlayerGroupsItemData[] {
    const changedUids = new Set([...this.presetAtuoCityGroups, ...this.currShowGroupsArr].map(({ nUID }) => nUID));
    const hasOtherOrders = ({ autoInfo }: PlayerGroupsItemData) =>
      autoInfo.autoCityInfo.cityIds.some((id) => id !== this.singleCityId);
    return PlayerGroupsData.inst.cityWarGroups.filter((group) => changedUids.has(group.nUID) && hasOtherOrders(group));
  }

  /** Sends the orders. The dispatch of running groups that the player has removed in this window ends. */
  private startAuto2(): void {
    guideDone();
    const { view } = this;
    const chosenUids = this.currShowGroupsArr.map(({ nUID }) => nUID);
    const presetUids = this.presetAtuoCityGroups.map(({ nUID }) => nUID);
    const settings = PlayerGroupsAutoInfo.create();
    Object.assign(settings, {
      autoNum: this.autoNum,
      autoState: AutoState.CITY,
      delGroupUids: presetUids.filter((uid) => !chosenUids.includes(uid)),
    });
    // `fireSet`: the groups prefer cities to which the legion has called its members. `havePlayerSet`: they go only to
    // cities of their legion. `playerMinSet`: they prefer the city with the fewest waiting groups.
    Object.assign(settings.autoCityInfo, {
      fireSet: Number(view.getChild('btn_aim').selected),
      havePlayerSet: Number(view.getChild('btn_playerDefence').selected),
      playerMinSet: Number(view.getChild('btn_lessAtk').selected),
      cityIds: [...this.optionalCityeArr],
    });
    PlayerGroupsLogic.sendAutoCitySetReq(chosenUids, settings);
  }

  /** Enters the war of the city under NPC attack that has the fewest defenders. */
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
    this.map.stop();
    this.chooser.onHide();
  }
}
