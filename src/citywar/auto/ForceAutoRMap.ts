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
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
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
import { fieldTeams } from './Force_AutoRMap';
import { keepSlots } from './keepSlots';
import { drawChosen, drawEmpty, drawFieldGroup, hasCard, type Slot, SlotState } from './slots';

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
const SINGLE_GROUPS = 1;
const NONE = '-1';
/** Number of kinds of resources that groups can gather, outside and during a season (a contest of four servers). */
const RESOURCES_USUALLY = 5;
const RESOURCES_IN_SEASON = 7;
const BUTTONS = [1, 2, 3, 4, 5, 6, 7] as const;
/** Pages of the controller `c_full` in the button of a resource. */
const CAN_GATHER = 0;
const STORE_FULL = 1;
const NO_MORE_FOOD = 2;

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

const levelRange = (level: number) => `${level}:${level}`;

/**
 * A troop group in a slot of the window. `dele`: the player no longer wants the group, so the new orders will recall
 * it.
 */
interface GroupInfoClass {
  groupInfo: PlayerGroupsItemData;
  dele: boolean;
}

/** Window that sets up the automatic dispatch to the field map. */
export class ForceAutoRMap extends QF_Window<'Force/AutoBattleMap'> {
  private CurrShowGroupsArr: GroupInfoClass[] = [];
  /** Groups already in the automatic dispatch whose orders are being changed. */
  private PresetAtuoCityGroups: PlayerGroupsItemData[] = [];
  /** All groups on the field map. */
  private AutoRmapFroupArr: PlayerGroupsItemData[] = [];
  /** Troop group that each slot of the window shows; null for an empty slot. */
  private slotGroups: (PlayerGroupsItemData | null)[] = [];
  private BtnCollectNum: number = RESOURCES_USUALLY;
  private AutoNum = 1;
  /** Highest levels that the player can choose, as slider values: level 1 is 0. */
  private ResouCollectionLVMax = 0;
  private FightCreepsLVMax = 0;

  constructor() {
    super('Force/AutoBattleMap');
    const { view } = this;
    view.getChild('btn_kill').onClick(this, this.DispatchableClick);
    view.getChild('btn_collect').onClick(this, this.ResClick, [0]);
    BUTTONS.forEach((number, i) => {
      const button = view.getChild(`com_resource${number}`);
      button.icon = ResConfig.getUItemIconUrl(CollectIdArr[i]);
      button.onClick(this, this.ResClick, [number]);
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

  override onDisplay(record: ForceAutoCityWarData | null): boolean {
    if (!this.mayOpen()) return false;
    super.onDisplay(record);
    const inSeason = ManageBasis.CrossServerLogic.isCrossService();
    this.BtnCollectNum = inSeason ? RESOURCES_IN_SEASON : RESOURCES_USUALLY;
    this.view.setPage('c_scope', inSeason);
    for (const [i, number] of BUTTONS.entries())
      this.view.getChild(`com_resource${number}`).visible = i < this.BtnCollectNum;
    const groups = record?.groupsArr ?? [];
    this.slotGroups = [];
    this.CurrShowGroupsArr = groups.map((groupInfo) => ({ groupInfo, dele: false }));
    this.PresetAtuoCityGroups = [...groups];
    this.CalculateUpperLimit();
    this.eventUpdateRes();
    if (groups[0]?.autoInfo.autoState === AutoState.RMAP) this.showOrdersOf(groups[0]);
    else this.showDefaultOrders();
    this.AutoNumVariety(0);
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

  private mayOpen(): boolean {
    const { inst, AutoQHRewardMax, AutoQHRewardArr } = PlayerGroupsData;
    const hasRewards = AutoQHRewardArr.length > 0 && !inst.getAutoGroupsArr(AutoState.RMAP).length;
    const why = !PlayerGroupsData.isAutoQHOpen()
      ? Text.STILL_CLOSED
      : AutoQHRewardMax
        ? Text.CLAIM_AUTOMATIC_FIRST
        : hasRewards
          ? Text.CLAIM_WAITING_FIRST
          : 0;
    if (why) prompt(why);
    return !why;
  }

  private button(index: number) {
    return this.view.getChild(`com_resource${BUTTONS[index]}`);
  }

  private get buttons() {
    return BUTTONS.slice(0, this.BtnCollectNum).map((_, i) => this.button(i));
  }

  private get longestRun(): number {
    return (
      numberSetting(Setting.LONGEST_AUTO_MARCH) + (hasCard() ? numberSetting(Setting.LONGER_AUTO_MARCH_WITH_CARD) : 0)
    );
  }

  private get hasStamina(): boolean {
    return CharData.QHPhysicalStrength >= SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION;
  }

  private showOrdersOf({ autoInfo }: PlayerGroupsItemData): void {
    const { view } = this;
    const { monsterLvStr, resourceLvStr, resourceStr, failContinue } = autoInfo.autoQHInfo;
    view.getChild('btn_kill').selected = monsterLvStr !== NONE;
    view.getChild('bar_monster').value = orderedLevel(monsterLvStr) - 1;
    view.getChild('btn_fail').selected = failContinue === 1;
    const gathers = resourceLvStr !== NONE;
    view.getChild('btn_collect').selected = gathers;
    view.getChild('bar_resource').value = orderedLevel(resourceLvStr) - 1;
    this.buttons.forEach((button, i) => (button.selected = gathers && resourceStr.includes(String(CollectIdArr[i]))));
    this.AutoNum = autoInfo.autoMaxNum;
  }

  private showDefaultOrders(): void {
    const { view } = this;
    view.getChild('btn_kill').selected = this.hasStamina;
    view.getChild('btn_fail').selected = true;
    view.getChild('bar_monster').value = 0;
    view.getChild('bar_resource').value = this.ResouCollectionLVMax;
    this.buttons.forEach((button, i) => (button.selected = this.getCollectTypeById(CollectIdArr[i]) === CAN_GATHER));
    view.getChild('btn_collect').selected = this.buttons.some(({ selected }) => selected);
    this.AutoNum = this.longestRun;
  }

  private marchesChanged(): void {
    this.ListNumUpData();
    this.CalculateUpperLimit();
  }

  // Levels of resources and monsters

  CalculateUpperLimit(): void {
    const { IsTechUnlocked } = ResouMapData;
    const elements = TemplateReader.getTemplateArray(TemplateReader.HLMAPELEMENT);
    const monster = (id: number) => TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, id);
    this.ResouCollectionLVMax = Math.max(0, resourceLevel(elements, IsTechUnlocked) - 1);
    this.FightCreepsLVMax = Math.max(0, monsterLevel(CharData.huntWildLv, monster, IsTechUnlocked) - 1);
    const reach = numberSetting(SLIDER_LEVELS_SETTING) - 1;
    this.view.getChild('bar_resource').max = Math.max(this.ResouCollectionLVMax, reach);
    this.view.getChild('bar_monster').max = Math.max(this.FightCreepsLVMax, reach);
  }

  ResouStateChanged(): void {
    const { view } = this;
    for (const [name, level] of [
      ['bar_monster', 'text_monster'],
      ['bar_resource', 'text_resource'],
    ] as const)
      view.getChild(level).text = TemplateReader.getLanguageById2(
        Text.LEVEL_SHORT,
        Math.round(view.getChild(name).value) + 1,
      );
  }

  private ResouMouseUp(): void {
    const { view } = this;
    let most = -1;
    for (const [name, highest] of [
      ['bar_monster', this.FightCreepsLVMax],
      ['bar_resource', this.ResouCollectionLVMax],
    ] as const) {
      const bar = view.getChild(name);
      if (bar.value <= highest) continue;
      bar.value = highest;
      most = highest;
    }
    if (most < 0) return;
    prompt(UP_TO_TEXT, most + 1);
    this.ResouStateChanged();
  }

  // Choosing resources

  getCollectTypeById(id: number): number {
    if (id === D.RESOURCE_ID_FOOD && ResouMapData.IsFoodMax()) return NO_MORE_FOOD;
    const room = ManageBasis.PropertySLogic.getTotalAttr(`${D.PROPENTY_S_TYPE_S}${D.changeItemIDToObject(id)}`);
    return CharData.getBaseAttr(id) >= room ? STORE_FULL : CAN_GATHER;
  }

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
    view.getChild('btn_tips').visible = states.includes(NO_MORE_FOOD);
    view.getChild('text_full').visible = !states.includes(CAN_GATHER);
  }

  private ResClick(index: number): void {
    const gatherAll = this.view.getChild('btn_collect');
    const state = (i: number) => this.getCollectTypeById(CollectIdArr[i]);
    if (!index) {
      this.buttons.forEach((button, i) => (button.selected = gatherAll.selected && state(i) === CAN_GATHER));
      if (gatherAll.selected && !this.buttons.some(({ selected }) => selected)) {
        gatherAll.selected = false;
        prompt(ALL_FULL_TEXT);
      }
    } else {
      const button = this.button(index - 1);
      if (button.selected && state(index - 1) !== CAN_GATHER) {
        button.selected = false;
        if (state(index - 1) === NO_MORE_FOOD) prompt(FOOD_FULL_TEXT);
        else prompt(STORE_OF_TEXT, itemRow(CollectIdArr[index - 1])?.name);
      } else gatherAll.selected = this.buttons.some(({ selected }) => selected);
    }
    this.ShowStartAutoAni();
  }

  private DispatchableClick(): void {
    const hunt = this.view.getChild('btn_kill');
    if (hunt.selected && !this.hasStamina) {
      hunt.selected = false;
      prompt(Text.NO_STAMINA);
    }
    this.UpData();
  }

  UpData(): void {
    this.eventUpdateRes();
    this.ShowStartAutoAni();
    this.ResouStateChanged();
  }

  // Choosing groups

  /** Updates the slots, and drops groups that have left the field map. */
  ListNumUpData(): void {
    const out = (this.AutoRmapFroupArr = PlayerGroupsData.inst.getRMapGroupsArray());
    const isOut = ({ nUID }: PlayerGroupsItemData) => out.some((group) => group.nUID === nUID);
    const gone = new Set(this.PresetAtuoCityGroups.filter((group) => !isOut(group)).map(({ nUID }) => nUID));
    this.PresetAtuoCityGroups = this.PresetAtuoCityGroups.filter(({ nUID }) => !gone.has(nUID));
    this.CurrShowGroupsArr = this.CurrShowGroupsArr.filter(({ groupInfo }) => !gone.has(groupInfo.nUID));
    const isChosen = ({ nUID }: PlayerGroupsItemData) =>
      this.CurrShowGroupsArr.some(({ groupInfo }) => groupInfo.nUID === nUID);
    const moved = this.CurrShowGroupsArr.filter(({ groupInfo }) => isOut(groupInfo)).length;
    const freed = this.PresetAtuoCityGroups.filter((group) => !isChosen(group)).length;
    const slots = Math.max(0, fieldTeams() - out.length + moved + freed);
    const groups = this.CurrShowGroupsArr.map(({ groupInfo }) => groupInfo);
    this.slotGroups = keepSlots(this.slotGroups, groups, slots);
    this.view.getChild('lst_force').numItems = slots;
    this.view.getChild('text_chooseNum').text = TemplateReader.getLanguageById2(
      Text.TEAMS_OF,
      this.CurrShowGroupsArr.length,
      slots,
    );
    this.ShowStartAutoAni();
  }

  private drawSlot(index: number, slot: Slot): void {
    const entry = this.CurrShowGroupsArr.find(({ groupInfo }) => groupInfo === this.slotGroups[index]);
    slot.getChild('btn_click').offAll(this).onClick(this, this.onClickGroup);
    if (!entry) {
      drawEmpty(slot);
      return;
    }
    const { groupInfo: group, dele } = entry;
    if (dele) drawChosen(slot, group, TemplateReader.getLanguageById(CALLED_BACK_TEXT), SlotState.MAY_GO);
    else if (this.AutoRmapFroupArr.some(({ nUID }) => nUID === group.nUID)) drawFieldGroup(slot, group);
    else drawChosen(slot, group);
    slot.getChild('btn_delete').offAll(this).onSwitch(this, this.deleteTeam, [group.nUID]);
  }

  private onClickGroup(): void {
    openPanel(
      PanelManageIdx.FORCE_AUTO_SEND,
      {
        groupsArr: this.CurrShowGroupsArr.filter(({ dele }) => !dele).map(({ groupInfo }) => groupInfo),
        autoType: AutoState.RMAP,
        delGroupUids: this.PresetAtuoCityGroups.map(({ nUID }) => nUID),
        determineHandler: Callback.of(this, this.setGroups),
      },
      thenGuideDone(),
    );
  }

  /**
   * Shows the chosen groups. Marching groups that are no longer chosen are shown too, because they will be recalled.
   */
  private setGroups(chosen: Map<number, PlayerGroupsItemData>): void {
    const calledBack = this.PresetAtuoCityGroups.filter(
      ({ nUID, nState }) => nState === HeroState.RMAP && !chosen.has(nUID),
    );
    this.slotGroups = [];
    this.CurrShowGroupsArr = [
      ...calledBack.map((groupInfo) => ({ groupInfo, dele: true })),
      ...[...chosen.values()].map((groupInfo) => ({ groupInfo, dele: false })),
    ];
    this.ListNumUpData();
  }

  private deleteTeam(uid: number): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (!group) return;
    const isIn = (groups: readonly PlayerGroupsItemData[]) => groups.some(({ nUID }) => nUID === uid);
    const isPreset = isIn(this.PresetAtuoCityGroups);
    // A group that the player has sent to the field map without an automatic dispatch is recalled too.
    if (isPreset || isIn(this.AutoRmapFroupArr)) {
      if (group.nState === HeroState.CITY_WAR) PlayerGroupsLogic.sendCancelAutoGroupsReq([uid]);
      else PlayerGroupsLogic.sendRecallQHMarch([uid], SINGLE_GROUPS);
    }
    if (isPreset) return;
    this.CurrShowGroupsArr = this.CurrShowGroupsArr.filter(({ groupInfo }) => groupInfo.nUID !== uid);
    this.ListNumUpData();
  }

  // Length and start of the dispatch

  private AutoNumVariety(delta: number): void {
    this.AutoNum = Math.max(1, Math.min(this.AutoNum + delta, this.longestRun));
    this.view.getChild('btn_input').title = String(this.AutoNum);
  }

  private get hunts(): boolean {
    return this.view.getChild('btn_kill').selected;
  }

  private get gathers(): boolean {
    return this.view.getChild('btn_collect').selected;
  }

  private ShowStartAutoAni(): void {
    const isReady = (this.hunts || this.gathers) && this.CurrShowGroupsArr.length > 0;
    this.view.getChild('btn_start').setPage('c_ani', isReady);
  }

  private ShowTipe(): void {
    explain(FOOD_HELP_TEXT, this.view.getChild('btn_tips'));
  }

  private startAuto(): void {
    const { view } = this;
    const kinds = CollectIdArr.filter((_, i) => i < this.BtnCollectNum && this.button(i).selected);
    const canGather = this.gathers && kinds.some((id) => this.getCollectTypeById(id) === CAN_GATHER);
    if (!this.hunts && !this.gathers) prompt(CHOOSE_WORK_TEXT);
    else if (!this.CurrShowGroupsArr.length) {
      prompt(Text.CHOOSE_TEAM);
      this.onClickGroup();
    } else if (!(this.hunts && this.hasStamina) && !canGather) prompt(NOTHING_TO_DO_TEXT);
    else {
      guideDone();
      const uids = (dele: boolean) =>
        this.CurrShowGroupsArr.filter((entry) => entry.dele === dele).map(({ groupInfo }) => groupInfo.nUID);
      const settings = PlayerGroupsAutoInfo.create();
      Object.assign(settings, { autoNum: this.AutoNum, autoState: AutoState.RMAP, delGroupUids: uids(true) });
      const level = (name: 'bar_monster' | 'bar_resource') => levelRange(Math.round(view.getChild(name).value) + 1);
      Object.assign(settings.autoQHInfo, {
        monsterLvStr: this.hunts ? level('bar_monster') : NONE,
        resourceLvStr: this.gathers ? level('bar_resource') : NONE,
        resourceStr: kinds.join(',') || NONE,
        failContinue: Number(view.getChild('btn_fail').selected),
      });
      PlayerGroupsLogic.sendAutoCitySetReq(uids(false), settings);
    }
  }
}
