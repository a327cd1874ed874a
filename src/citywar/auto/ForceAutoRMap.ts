import { explain } from '../../core/explain';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Setting } from '../../core/settings';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { ResouMapData } from '../../fieldmap/ResouMapData';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { AutoState } from '../AutoState';
import { HeroState } from '../HeroState';
import { PlayerGroupsAutoInfo } from '../PlayerGroupsAutoInfo';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { PlayerGroupsLogic } from '../PlayerGroupsLogic';
import type { ForceAutoCityWarData } from './autoRecords';
import { monsterLevel, orderedLevel, resourceLevel } from './fieldLevels';
import { endOrders, fieldTeams } from './Force_AutoRMap';
import { keepSlots } from './keepSlots';
import { asSlot, drawChosen, drawEmpty, drawFieldGroup, hasCard, type NarrowSlot, SlotState } from './slots';

const CHOOSE_WORK_TEXT = 109054;
const NOTHING_TO_DO_TEXT = 110253;
const ALL_FULL_TEXT = 109056;
const FOOD_FULL_TEXT = 110252;
const STORE_OF_TEXT = 110251;
const UP_TO_TEXT = 109093;
const ATTACKS_LEFT_TEXT = 109045;
const CALLED_BACK_TEXT = 109090;
const FOOD_HELP_TEXT = 9900189;
const SLIDER_LEVELS_SETTING = 1007010;
/** Value of a slider for level 1. */
const LOWEST_LEVEL = 0;
/** Value of an order that the player has not given. */
const NO_ORDER = '-1';
/** Number of kinds of resources that groups can gather, outside and during a season (a contest of four servers). */
const RESOURCES_USUALLY = 5;
const RESOURCES_IN_SEASON = 7;
/** Numbers in the names of the buttons `com_resource1` to `com_resource7`. */
const BUTTONS = [1, 2, 3, 4, 5, 6, 7] as const;
/** Whether groups can gather a resource. The values are pages of the controller `c_full` in its button. */
enum Gathering {
  POSSIBLE,
  STORE_FULL,
  /** The player's level allows no more food from the field map. */
  NO_MORE_FOOD,
}

/** Resources that groups can gather, in the order of the buttons. */
export const CollectIdArr = [
  D.RESOURCE_ID_FOOD,
  D.RESOURCE_ID_MU,
  D.RESOURCE_ID_SHI,
  D.RESOURCE_ID_TIE,
  D.RESOURCE_ID_SILVER,
  D.RESOURCE_ID_MI_YIN,
  D.RESOURCE_ID_SI_JIN,
] as const;

/** Order for a single level, in the form "lowest:highest". */
const levelRange = (level: number) => `${level}:${level}`;

/**
 * A troop group in a slot of the window. `dele`: the player no longer wants the group, so the new orders will recall
 * it.
 */
interface GroupInfoClass {
  groupInfo: PlayerGroupsItemData;
  dele: boolean;
}

/**
 * Window that sets up the automatic dispatch to the field map: troop groups march there again and again, without the
 * player. He chooses the groups, their work (hunting monsters, gathering resources or both), the levels of monsters and
 * resources, and the number of marches. `startAuto` checks the choice, and `sendOrders` sends it.
 *
 * The window also opens for groups that are already in the dispatch (`PresetAtuoCityGroups`). The new orders then
 * replace theirs, and recall those that the player no longer wants.
 */
export class ForceAutoRMap extends QF_Window<'Force/AutoBattleMap'> {
  /** Groups already in the dispatch whose orders are being changed. */
  private PresetAtuoCityGroups: PlayerGroupsItemData[] = [];
  /** Groups that the window shows: those to be recalled (`dele`), and then those that get the new orders. */
  private CurrShowGroupsArr: GroupInfoClass[] = [];
  /** Troop group that each slot of the window shows; null for an empty slot. */
  private slotGroups: (PlayerGroupsItemData | null)[] = [];
  /** All groups on the field map. */
  private AutoRmapFroupArr: PlayerGroupsItemData[] = [];
  /** Number of resource buttons that the window shows. */
  private BtnCollectNum: number = RESOURCES_USUALLY;
  /** Number of marches. */
  private AutoNum = 1;
  /** Highest levels that the player can choose, as slider values: level 1 is 0. */
  private ResouCollectionLVMax = 0;
  private FightCreepsLVMax = 0;

  constructor() {
    super('Force/AutoBattleMap');
    const { view } = this;
    view.getChild('btn_kill').onClick(this, this.DispatchableClick);
    view.getChild('btn_collect').onClick(this, this.toggleGathering);

    CollectIdArr.forEach((resource, i) => {
      this.button(i).icon = ResConfig.getUItemIconUrl(resource);
      this.button(i).onClick(this, this.ResClick, [i]);
    });
    for (const name of ['bar_monster', 'bar_resource'] as const) {
      view.getChild(name).on('change', this, this.ResouStateChanged);
      view.getChild(name).on('release', this, this.ResouMouseUp);
    }
    for (const [name, step] of [
      ['btn_reduce_ten', -10],
      ['btn_reduce', -1],
      ['btn_add', 1],
      ['btn_add_ten', 10],
    ] as const)
      view.getChild(name).onClick(this, this.AutoNumVariety, [step]);

    view.getChild('btn_start').onClick(this, this.startAuto);
    view.getChild('btn_tips').onClick(this, this.ShowTipe);
    view.getChild('lst_force').setRenderer(this, this.drawSlot);
  }

  /**
   * Opens the window for groups that are already in the automatic dispatch, whose orders the player can change, or
   * without groups and with the default orders.
   */
  override onDisplay(record: ForceAutoCityWarData | null): boolean {
    const refusal = refusalText();
    if (refusal) {
      prompt(refusal);
      return false;
    }
    super.onDisplay(record);
    this.showResourceButtons();

    const groups = record?.groupsArr ?? [];
    // The groups stay preset even if the player removes them, because they must then be recalled.
    this.PresetAtuoCityGroups = [...groups];
    this.CurrShowGroupsArr = groups.map((groupInfo) => ({ groupInfo, dele: false }));
    // `ListNumUpData` assigns the groups to slots.
    this.slotGroups = [];

    // The sliders need their limits before the orders set their values.
    this.CalculateUpperLimit();
    this.eventUpdateRes();
    const [first] = groups;
    const hasOrders = first?.autoInfo.autoState === AutoState.RMAP;
    if (hasOrders) this.showOrdersOf(first);
    else this.showDefaultOrders();
    this.showMarchCount();
    this.UpData();
    this.ListNumUpData();

    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, this.ListNumUpData);
    GameEventManager.on(GameEventType.RMAP_MARCHING_UPDATA, this, this.marchesChanged);
    GameEventManager.on(GameEventType.FORCE_AUTO_FAILURE, this, this.UpData);
    return true;
  }

  protected override belongingsChanged(): void {
    this.eventUpdateRes();
  }

  /** Button of the resource `CollectIdArr[index]`. */
  private button(index: number) {
    return this.view.getChild(`com_resource${BUTTONS[index]}`);
  }

  private showResourceButtons(): void {
    const inSeason = ManageBasis.CrossServerLogic.isCrossService();
    this.BtnCollectNum = inSeason ? RESOURCES_IN_SEASON : RESOURCES_USUALLY;
    this.view.setPage('c_scope', inSeason);
    BUTTONS.forEach((_, i) => (this.button(i).visible = i < this.BtnCollectNum));
  }

  /** Buttons of the resources that groups can gather now. */
  private get buttons() {
    return BUTTONS.slice(0, this.BtnCollectNum).map((_, i) => this.button(i));
  }

  private get longestRun(): number {
    return (
      numberSetting(Setting.LONGEST_AUTO_MARCH) + (hasCard() ? numberSetting(Setting.LONGER_AUTO_MARCH_WITH_CARD) : 0)
    );
  }

  /** Whether the player has enough stamina to attack a monster. */
  private get hasStamina(): boolean {
    return CharData.QHPhysicalStrength >= SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION;
  }

  /** Shows the orders of a group that is already in the automatic dispatch. */
  private showOrdersOf({ autoInfo }: PlayerGroupsItemData): void {
    const { view } = this;
    const { monsterLvStr, resourceLvStr, resourceStr, failContinue } = autoInfo.autoQHInfo;
    const hunts = monsterLvStr !== NO_ORDER;
    const gathers = resourceLvStr !== NO_ORDER;
    view.getChild('btn_kill').selected = hunts;
    view.getChild('btn_fail').selected = failContinue === 1;
    view.getChild('btn_collect').selected = gathers;
    // Sliders begin with 0 for level 1.
    view.getChild('bar_monster').value = orderedLevel(monsterLvStr) - 1;
    view.getChild('bar_resource').value = orderedLevel(resourceLvStr) - 1;
    const resources = resourceStr.split(',').map(Number);
    this.buttons.forEach((button, i) => (button.selected = gathers && resources.includes(CollectIdArr[i])));
    this.AutoNum = autoInfo.autoMaxNum;
  }

  /**
   * Shows the default orders: hunt monsters of the lowest level, continue after a defeat, gather all resources that
   * still fit into the stores, and march as often as possible.
   */
  private showDefaultOrders(): void {
    const { view } = this;
    const continuesAfterDefeat = view.getChild('btn_fail');
    continuesAfterDefeat.selected = true;
    view.getChild('btn_kill').selected = this.hasStamina;
    view.getChild('bar_monster').value = LOWEST_LEVEL;
    view.getChild('bar_resource').value = this.ResouCollectionLVMax;
    this.buttons.forEach((button, i) => (button.selected = this.canGather(i)));
    view.getChild('btn_collect').selected = this.buttons.some(({ selected }) => selected);
    this.AutoNum = this.longestRun;
  }

  private marchesChanged(): void {
    this.ListNumUpData();
    this.CalculateUpperLimit();
  }

  // Levels of resources and monsters

  /**
   * Finds the highest levels of resources and monsters that the player can choose. The sliders always have a certain
   * length, so they may show higher levels too. `ResouMouseUp` moves them back from there.
   */
  CalculateUpperLimit(): void {
    // The player's research limits both levels. He must also defeat the levels of monsters one after the other.
    const { IsTechUnlocked } = ResouMapData;
    const elements = TemplateReader.getTemplateArray(TemplateReader.HLMAPELEMENT);
    const elementOf = (id: number) => TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, id);
    const highestResource = resourceLevel(elements, IsTechUnlocked);
    const highestMonster = monsterLevel(CharData.huntWildLv, elementOf, IsTechUnlocked);
    // Sliders begin with 0 for level 1.
    const sliderValue = (level: number) => Math.max(0, level - 1);
    this.ResouCollectionLVMax = sliderValue(highestResource);
    this.FightCreepsLVMax = sliderValue(highestMonster);
    const leastMaximum = sliderValue(numberSetting(SLIDER_LEVELS_SETTING));
    this.view.getChild('bar_resource').max = Math.max(this.ResouCollectionLVMax, leastMaximum);
    this.view.getChild('bar_monster').max = Math.max(this.FightCreepsLVMax, leastMaximum);
  }

  /** Level that a slider shows. */
  private levelOn(slider: 'bar_monster' | 'bar_resource'): number {
    return Math.round(this.view.getChild(slider).value) + 1;
  }

  /** Writes the chosen levels beside the sliders. */
  ResouStateChanged(): void {
    const { view } = this;
    const levelText = (level: number) => TemplateReader.getLanguageById2(Text.LEVEL_SHORT, level);
    view.getChild('text_monster').text = levelText(this.levelOn('bar_monster'));
    view.getChild('text_resource').text = levelText(this.levelOn('bar_resource'));
  }

  /** Called when the player releases a slider. Moves it back if he cannot choose that level yet. */
  private ResouMouseUp(): void {
    const { view } = this;
    const sliders = [
      { slider: view.getChild('bar_monster'), highestValue: this.FightCreepsLVMax },
      { slider: view.getChild('bar_resource'), highestValue: this.ResouCollectionLVMax },
    ];
    const tooHigh = sliders.filter(({ slider, highestValue }) => slider.value > highestValue);
    for (const { slider, highestValue } of tooHigh) slider.value = highestValue;
    const moved = tooHigh.at(-1);
    if (!moved) return;
    // Sliders begin with 0 for level 1.
    const highestLevel = moved.highestValue + 1;
    prompt(UP_TO_TEXT, highestLevel);
    this.ResouStateChanged();
  }

  // Choosing resources

  getCollectTypeById(id: number): Gathering {
    if (id === D.RESOURCE_ID_FOOD && ResouMapData.IsFoodMax()) return Gathering.NO_MORE_FOOD;
    const capacity = ManageBasis.PropertySLogic.getTotalAttr(`${D.PROPENTY_S_TYPE_S}${D.changeItemIDToObject(id)}`);
    return CharData.getBaseAttr(id) >= capacity ? Gathering.STORE_FULL : Gathering.POSSIBLE;
  }

  /** Whether groups can gather the resource `CollectIdArr[index]`. */
  private canGather(index: number): boolean {
    return this.getCollectTypeById(CollectIdArr[index]) === Gathering.POSSIBLE;
  }

  /** Shows for how many attacks the player's stamina lasts, and which resources he cannot gather. */
  eventUpdateRes(): void {
    const { view } = this;
    const attacks = Math.floor(CharData.QHPhysicalStrength / SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION);
    const color = attacks > 0 ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor;
    view.getChild('lbl_time').getChild('title').text = TemplateReader.getLanguageById2(
      ATTACKS_LEFT_TEXT,
      `[color=${color}]${attacks}[/color]`,
    );
    const states = this.buttons.map((button, i) => {
      const state = this.getCollectTypeById(CollectIdArr[i]);
      button.setPage('c_full', state);
      return state;
    });
    // This button explains why no more food can be gathered.
    view.getChild('btn_tips').visible = states.includes(Gathering.NO_MORE_FOOD);
    view.getChild('text_full').visible = !states.includes(Gathering.POSSIBLE);
  }

  /** Called when the player switches gathering on or off, which selects all possible resources or none. */
  private toggleGathering(): void {
    const gathering = this.view.getChild('btn_collect');
    this.buttons.forEach((button, i) => (button.selected = gathering.selected && this.canGather(i)));
    if (gathering.selected && !this.buttons.some(({ selected }) => selected)) {
      gathering.selected = false;
      prompt(ALL_FULL_TEXT);
    }
    this.ShowStartAutoAni();
  }

  /**
   * Called when the player selects or deselects the resource `CollectIdArr[index]`. If no more of it fits into its
   * store, it is deselected again. Gathering is switched on while any resource is selected.
   */
  private ResClick(index: number): void {
    const button = this.button(index);
    const isImpossible = button.selected && !this.canGather(index);
    if (isImpossible) {
      button.selected = false;
      const resource = CollectIdArr[index];
      if (this.getCollectTypeById(resource) === Gathering.NO_MORE_FOOD) prompt(FOOD_FULL_TEXT);
      else prompt(STORE_OF_TEXT, itemRow(resource)?.name);
    } else this.view.getChild('btn_collect').selected = this.buttons.some(({ selected }) => selected);
    this.ShowStartAutoAni();
  }

  /** Called when the player switches hunting on or off. */
  private DispatchableClick(): void {
    const hunt = this.view.getChild('btn_kill');
    if (hunt.selected && !this.hasStamina) {
      hunt.selected = false;
      prompt(Text.NO_STAMINA);
    }
    this.UpData();
  }

  /** Shows what the player has chosen, after each change of the work. */
  UpData(): void {
    this.eventUpdateRes();
    this.ShowStartAutoAni();
    this.ResouStateChanged();
  }

  // Choosing groups

  /** Updates the slots after groups have changed, and drops groups that have left the field map. */
  ListNumUpData(): void {
    this.AutoRmapFroupArr = PlayerGroupsData.inst.getRMapGroupsArray();
    this.dropReturnedGroups();
    const shownGroups = this.CurrShowGroupsArr.map(({ groupInfo }) => groupInfo);
    const slotCount = this.usableSlots(shownGroups);
    // Each group stays in its slot, so that the player does not tap the wrong one.
    this.slotGroups = keepSlots(this.slotGroups, shownGroups, slotCount);
    this.view.getChild('lst_force').numItems = slotCount;
    this.view.getChild('text_chooseNum').text = TemplateReader.getLanguageById2(
      Text.TEAMS_OF,
      shownGroups.length,
      slotCount,
    );
    this.ShowStartAutoAni();
  }

  /**
   * Number of groups that the player can choose here. Groups on the field map whose orders this window does not change
   * keep their slots.
   */
  private usableSlots(shownGroups: readonly PlayerGroupsItemData[]): number {
    const changedUids = [...this.PresetAtuoCityGroups, ...shownGroups].map(({ nUID }) => nUID);
    const otherGroups = this.AutoRmapFroupArr.filter(({ nUID }) => !changedUids.includes(nUID));
    return Math.max(0, fieldTeams() - otherGroups.length);
  }

  /** Drops groups that have returned from the field map while the player was changing their orders. */
  private dropReturnedGroups(): void {
    const isOnMap = ({ nUID }: PlayerGroupsItemData) => this.AutoRmapFroupArr.some((group) => group.nUID === nUID);
    const returnedUids = this.PresetAtuoCityGroups.filter((group) => !isOnMap(group)).map(({ nUID }) => nUID);
    this.PresetAtuoCityGroups = this.PresetAtuoCityGroups.filter(isOnMap);
    this.CurrShowGroupsArr = this.CurrShowGroupsArr.filter(({ groupInfo }) => !returnedUids.includes(groupInfo.nUID));
  }

  /**
   * Draws a slot: empty, or with a group and what it does. A tap opens the window in which the player chooses the
   * groups.
   */
  private drawSlot(index: number, narrowSlot: NarrowSlot): void {
    const slot = asSlot(narrowSlot);
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup);
    const entry = this.CurrShowGroupsArr.find(({ groupInfo }) => groupInfo === this.slotGroups[index]);
    if (!entry) {
      drawEmpty(slot);
      return;
    }

    const { groupInfo: group, dele: willBeRecalled } = entry;
    const isOnMap = this.AutoRmapFroupArr.some(({ nUID }) => nUID === group.nUID);
    if (willBeRecalled)
      drawChosen(slot, group, TemplateReader.getLanguageById(CALLED_BACK_TEXT), SlotState.WITHOUT_WORK);
    else if (isOnMap) drawFieldGroup(slot, group);
    else drawChosen(slot, group);
    slot.getChild('btn_delete').offAll(this).onSwitch(this, this.deleteTeam, [group.nUID]);
  }

  /** Opens the window in which the player chooses the groups. */
  private onClickGroup(): void {
    const chosenEntries = this.CurrShowGroupsArr.filter(({ dele: willBeRecalled }) => !willBeRecalled);
    // The player changes the orders of these groups, so he can give their slots to other groups.
    const uidsWithFreeSlot = this.PresetAtuoCityGroups.map(({ nUID }) => nUID);
    openPanel(
      PanelManageIdx.FORCE_AUTO_SEND,
      {
        groupsArr: chosenEntries.map(({ groupInfo }) => groupInfo),
        autoType: AutoState.RMAP,
        delGroupUids: uidsWithFreeSlot,
        determineHandler: Callback.of(this, this.setGroups),
      },
      thenGuideDone(),
    );
  }

  /**
   * Shows the chosen groups. Marching groups that are no longer chosen are shown too, because they will be recalled
   * (`dele`).
   */
  private setGroups(chosen: Map<number, PlayerGroupsItemData>): void {
    const recalled = this.PresetAtuoCityGroups.filter(
      ({ nUID, nState }) => nState === HeroState.RMAP && !chosen.has(nUID),
    );
    // `ListNumUpData` assigns the groups to the slots anew.
    this.slotGroups = [];
    this.CurrShowGroupsArr = [
      ...recalled.map((groupInfo) => ({ groupInfo, dele: true })),
      ...[...chosen.values()].map((groupInfo) => ({ groupInfo, dele: false })),
    ];
    this.ListNumUpData();
  }

  /** Called when the player removes a group from its slot. */
  private deleteTeam(uid: number): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (!group) return;
    const { PresetAtuoCityGroups: dispatchedGroups, AutoRmapFroupArr: groupsOnMap } = this;
    const wasDispatched = dispatchedGroups.some(({ nUID }) => nUID === uid);
    if (wasDispatched) {
      // The group keeps its slot until it has returned. Then `ListNumUpData` removes it.
      endOrders(group);
      return;
    }
    // The player may also have chosen a group that he has sent to the map himself.
    const isOnMap = groupsOnMap.some(({ nUID }) => nUID === uid);
    if (isOnMap) endOrders(group);
    this.CurrShowGroupsArr = this.CurrShowGroupsArr.filter(({ groupInfo }) => groupInfo.nUID !== uid);
    this.ListNumUpData();
  }

  // Length and start of the dispatch

  /** Changes the number of marches by `delta`. */
  private AutoNumVariety(delta: number): void {
    this.AutoNum += delta;
    this.showMarchCount();
  }

  /** Shows the number of marches, and reduces it if so many are not possible. */
  private showMarchCount(): void {
    this.AutoNum = clamp(this.AutoNum, 1, this.longestRun);
    this.view.getChild('btn_input').title = String(this.AutoNum);
  }

  private get hunts(): boolean {
    return this.view.getChild('btn_kill').selected;
  }

  private get gathers(): boolean {
    return this.view.getChild('btn_collect').selected;
  }

  /** Lets the start button shine if the player has chosen work and groups. */
  private ShowStartAutoAni(): void {
    const isReady = (this.hunts || this.gathers) && this.CurrShowGroupsArr.length > 0;
    this.view.getChild('btn_start').setPage('c_ani', isReady);
  }

  private ShowTipe(): void {
    explain(FOOD_HELP_TEXT, this.view.getChild('btn_tips'));
  }

  /** Resources that the player has selected. */
  private get selectedResources(): number[] {
    return CollectIdArr.filter((_, i) => i < this.BtnCollectNum && this.button(i).selected);
  }

  /** Called by the start button. Tells the player what is still missing, or starts the dispatch. */
  private startAuto(): void {
    const canHunt = this.hunts && this.hasStamina;
    const isPossible = (resource: number) => this.getCollectTypeById(resource) === Gathering.POSSIBLE;
    const canGather = this.gathers && this.selectedResources.some(isPossible);
    if (!this.hunts && !this.gathers) prompt(CHOOSE_WORK_TEXT);
    else if (!this.CurrShowGroupsArr.length) {
      prompt(Text.CHOOSE_TEAM);
      this.onClickGroup();
    } else if (!canHunt && !canGather) prompt(NOTHING_TO_DO_TEXT);
    else {
      guideDone();
      this.sendOrders();
    }
  }

  /** Sends the orders for the chosen groups, and recalls those that the player no longer wants. */
  private sendOrders(): void {
    const uidsOf = (entries: GroupInfoClass[]) => entries.map(({ groupInfo }) => groupInfo.nUID);
    const settings = PlayerGroupsAutoInfo.create();
    // `dele` marks the groups that the player no longer wants.
    Object.assign(settings, {
      autoNum: this.AutoNum,
      autoState: AutoState.RMAP,
      delGroupUids: uidsOf(this.CurrShowGroupsArr.filter(({ dele }) => dele)),
    });
    Object.assign(settings.autoQHInfo, {
      monsterLvStr: this.hunts ? levelRange(this.levelOn('bar_monster')) : NO_ORDER,
      resourceLvStr: this.gathers ? levelRange(this.levelOn('bar_resource')) : NO_ORDER,
      resourceStr: this.selectedResources.join(',') || NO_ORDER,
      failContinue: Number(this.view.getChild('btn_fail').selected),
    });
    PlayerGroupsLogic.sendAutoCitySetReq(uidsOf(this.CurrShowGroupsArr.filter(({ dele }) => !dele)), settings);
  }
}

/** Id of the text that says why the player cannot set up a dispatch now; 0 if he can. */
function refusalText(): TextId {
  const { inst, AutoQHRewardMax, AutoQHRewardArr } = PlayerGroupsData;
  if (!PlayerGroupsData.isAutoQHOpen()) return Text.STILL_CLOSED;
  if (AutoQHRewardMax) return Text.CLAIM_AUTOMATIC_FIRST;
  const isRunning = inst.getAutoGroupsArr(AutoState.RMAP).length > 0;
  return AutoQHRewardArr.length && !isRunning ? Text.CLAIM_WAITING_FIRST : 0;
}
