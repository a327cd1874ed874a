import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { BuildData } from '../home/BuildData';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { ConditionButton as B } from './ConditionButton';
import { HudFolder } from './HudFolder';
import { Page } from '../ui/framework/Page';

import {
  canJoinCrusade,
  type Condition,
  CONDITIONS,
  isAheadOrRunning,
  isOver,
  isWorldBossOpen,
  TAP_ACTIONS,
} from './conditions';

const { API } = Proto;
/** Attributes that affect the prosperity or the next level of the territory. */
const BOOM_ATTRIBUTES = new Set<number>([
  GameDataConfig.RESOURCE_ID_MU,
  GameDataConfig.RESOURCE_ID_SHI,
  SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV,
  SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP,
  SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL,
  20155,
  20156,
]);
const MAX_SHORTCUTS = 2;
const MORE_TEXT = 102115;
const HIDING_PANELS = new Set<number>([P.MAP_CITYOPERATIONG, P.RMAP_FIELD_INFO]);

type Item = UiOf<'MainInterface/MainInterface_Condition.lst_condition_item'>;

/**
 * Shortcuts to game features that need the player's attention now, for example to ripe fields or a threatened city. The
 * file `conditions` says when each shortcut is shown, and what a tap on it does.
 *
 * `updateMidConditionlst` checks all conditions, after each event that can change one. Shortcuts belong to groups, and
 * only the most important one of a group is shown. If there are still too many, the last place opens a folder with the
 * others.
 */
export class MainUnderCondition extends Page<'MainInterface/MainInterface_Condition'> {
  private static _inst: MainUnderCondition | null = null;

  m_aryCondition: Condition[] = [];
  m_aryConditionByGroup: Condition[] = [];
  /** Shortcuts that the player has used and that are therefore hidden, as "player:button". */
  private readonly had_display = new Set<string>();
  private m_isBuildHarvest = false;
  private isBossOpen = false;
  private readonly list = this.view.getChild('lst_condition');
  /** Contains the shortcuts for which the list has no room. */
  private readonly folder = new HudFolder<Condition>(
    this.view.getChild('com_folder'),
    (entry, row) => this.draw(entry, row as UiObject as Item),
    (row) => this.onClickBtn(row),
  );

  constructor() {
    super('MainInterface/MainInterface_Condition');
    MainUnderCondition._inst = this;
    this.list.setRenderer(this, this.onRender);
    this.list.onRowSwitch(this, this.onClickBtn);
  }

  static get inst(): MainUnderCondition {
    return (MainUnderCondition._inst ??= new MainUnderCondition());
  }

  /** Shows the shortcuts and updates them after each event that can change their conditions. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.list.visible = true;
    this.updateMidConditionlst();

    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    on(
      this.rebuild,
      E.PLAYER_LV_PANEL_HIDE_SUCCESS,
      E.ACTIVITY_UPDATE,
      E.CITY_UPDATE,
      E.CITY_UPDATE_ALL,
      E.CITY_RESOURCE_UPDATE,
      E.LEGION_INTERIOR_HELP_UPDATE,
      E.LEGION_TF_UPDATE,
      E.LEGION_INTERIOR_UPDATE,
      E.LEGION_EXIT,
      E.LEGION_HARVEST_UPDATE,
      E.LEGION_INTERIOR_GIFT,
      E.LEGION_JOB_MARK_CHANGE,
      E.BAG_UPDATE,
      E.BUILD_HARVEST,
      E.GUIDE_PLAY,
      E.GUIDE_OVER,
      E.PALACE_VISIT_GT_POP,
      E.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR,
      E.SERVER_MISSION_UPDATE_CHAPTER,
      E.TAXES_UPDATE,
      E.TAXESINFO_UPDATE,
      E.PLAYERGROUPS_UPDATE,
      E.ESCORT_DOUBLE_TIME,
    );
    for (const code of [
      API.ProtoCityPos_CityPosCommonReq,
      API.ProtoGodHero_TreasureGodHeroGetIntoReq,
      API.ProtoGroups_GroupsUpdateAutoInfoReq,
      API.ProtoGroups_GroupsReceiveAutoGroupAwardReq,
      API.ProtoEscort_EscortEscortMarchSetOffReq,
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      API.ProtoEscort_EscortReceiveEscortLvAwardReq,
    ])
      GameEventManager.onMsg(code, this, this.rebuild);

    on(this.checkEachSecond, E.EVENT_PUBLIC_TIMER_1S);
    on(this.attributeChanged, E.PLAYER_ATTR_UPDATE_SPECIFY);
    GameEventManager.on(E.PANEL_SHOW_SUCCESS, this, this.onPanel, [false]);
    GameEventManager.on(E.PANEL_HIDE_SUCCESS, this, this.onPanel, [true]);
    GameEventManager.on(E.BUILD_OPEN_MENU, this, this.showList, [false]);
    GameEventManager.on(E.BUILD_CLOSE_MENU, this, this.showList, [true]);
    return true;
  }

  /** The button of a shortcut. For a shortcut in the folder: the button of the folder, which has the last place. */
  getBtnByFunid(id: B): UiObject | null {
    const index = this.m_aryConditionByGroup.findLastIndex((entry) => entry.id === id);
    return index < 0 ? null : this.list.getChildAt(Math.min(index, MAX_SHORTCUTS - 1));
  }

  /** Rebuilds the list only once a frame, even after several events. */
  private rebuild(): void {
    timer.callLater(this, this.updateMidConditionlst);
  }

  /** Checks every second the conditions that change without an event. */
  private checkEachSecond(): void {
    const canHarvest = BuildData.instance.isHarvest();
    const isBossOpen = isWorldBossOpen();
    if (canHarvest === this.m_isBuildHarvest && isBossOpen === this.isBossOpen) return;
    this.m_isBuildHarvest = canHarvest;
    this.isBossOpen = isBossOpen;
    this.rebuild();
  }

  private attributeChanged(changed?: { resID: number }): void {
    if (changed && BOOM_ATTRIBUTES.has(changed.resID)) this.rebuild();
  }

  /** Hides the shortcuts while a panel is open that needs their place. */
  private onPanel(visible: boolean, panel: ComponentBasis): void {
    if (HIDING_PANELS.has(panel.panelID)) this.showList(visible);
  }

  private showList(visible: boolean): void {
    this.folder.close();
    this.list.visible = visible;
  }

  // Selecting and drawing the shortcuts

  /** Checks all conditions and shows the shortcuts whose condition is met. */
  updateMidConditionlst(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    if (scene <= SceneType.LOGIN) return;
    this.view.setPage('c_scene', scene);
    this.m_aryCondition = [];
    for (const [id, isMet] of CONDITIONS) {
      const entry = this.getBtnInfo(id);
      if (entry) this.aryConditionAdd(entry, isMet(entry, scene as SceneType));
    }
    // The shortcuts to the attacks that the player's legion has planned.
    this.checkLegionTF();
    this.redraw();
  }

  /**
   * Adds the shortcuts to the crusades (planned attacks on cities) of the player's legion: one for each crusade that he
   * can still join, and one to all crusades while any is planned or running.
   */
  private checkLegionTF(): void {
    const crusades = LegionData.inst.m_aryTF;
    if (!crusades || SysGameConfig.GUIDE_ONGOING) return;
    for (const crusade of crusades) {
      // A new entry for each crusade.
      const answerShortcut = this.getBtnInfo(B.LegionTFAnswer);
      if (!answerShortcut) break;
      answerShortcut.TFInfo = crusade;
      this.aryConditionAdd(answerShortcut, canJoinCrusade(crusade));
    }
    const shortcutToAll = this.getBtnInfo(B.LegionTF);
    this.aryConditionAdd(shortcutToAll, crusades.some(isAheadOrRunning));
  }

  /** Reads a shortcut from the button table. The last two digits of its id are its importance, the others its group. */
  private getBtnInfo(id: B): Condition | null {
    const row = TemplateReader.getTemplateById(TemplateReader.BUTTON, id);
    if (!row) {
      report(`no button ${id}`);
      return null;
    }
    return {
      id,
      icon: row.icon,
      name: row.name,
      mul: row.mul,
      funid: row.funid,
      red: Number(row.red),
      gid: Math.floor(id / 100),
      sort: id % 100,
    };
  }

  /** Adds a shortcut to the list if its condition is met, otherwise removes it from there. */
  aryConditionAdd(entry: Condition | null, isMet: boolean, redraw = false): void {
    if (!entry) return;
    const isUsedUp = disappearsAfterUse(entry) && this.had_display.has(usedKey(entry.id));
    if (isMet && !isUsedUp) this.addToList(entry);
    else this.removeFromList(entry);
    if (redraw) this.redraw();
  }

  private addToList(entry: Condition): void {
    // `mul` is 1 for the answer to a crusade. The list has one such shortcut for each crusade.
    const canRepeat = entry.mul === 1;
    if (canRepeat || this.placeInList(entry) < 0) this.m_aryCondition.push(entry);
  }

  private removeFromList(entry: Condition): void {
    const place = this.placeInList(entry);
    if (place >= 0) this.m_aryCondition.splice(place, 1);
  }

  /** Index of the same shortcut in the list, for crusades that of the same crusade; -1 if it is not listed. */
  private placeInList({ id, TFInfo: crusade }: Condition): number {
    return this.m_aryCondition.findIndex(
      (listed) => listed.id === id && listed.TFInfo?.crusadeCityUid === crusade?.crusadeCityUid,
    );
  }

  /** Shows the most important shortcut of each group. */
  private redraw(): void {
    const bestOfGroup = new Map<number, Condition>();
    for (const entry of this.m_aryCondition)
      if (entry.sort > (bestOfGroup.get(entry.gid)?.sort ?? -1)) bestOfGroup.set(entry.gid, entry);
    this.m_aryConditionByGroup = [...bestOfGroup.values()].sort((a, b) => b.gid - a.gid);
    this.list.numItems = Math.min(this.m_aryConditionByGroup.length, MAX_SHORTCUTS);
    this.list.resizeToFit();
    if (this.folder.isOpen) this.openFolder();
  }

  /**
   * The shortcuts in the folder. If there are more than `MAX_SHORTCUTS` shortcuts, the last place of the list opens the
   * folder.
   */
  private get folderEntries(): Condition[] {
    return this.m_aryConditionByGroup.length > MAX_SHORTCUTS ? this.m_aryConditionByGroup.slice(MAX_SHORTCUTS - 1) : [];
  }

  private openFolder(): void {
    if (this.folderEntries.length) this.folder.open(this.folderEntries, this.list.getChildAt(MAX_SHORTCUTS - 1)!);
    else this.folder.close();
  }

  /** Draws a shortcut, or in the last place the folder with the shortcuts for which the list has no room. */
  private onRender(index: number, row: UiObject): void {
    const item = row as Item;
    const isFolder = this.folderEntries.length > 0 && index >= MAX_SHORTCUTS - 1;
    if (isFolder) this.drawFolder(item);
    else this.draw(this.m_aryConditionByGroup[index], item);
  }

  private drawFolder(item: Item): void {
    item.data = null;
    item.getChild('icon').url = ResConfig.getMainInterfaceRes('hourglass');
    item.getChild('title').text = TemplateReader.getLanguageById(MORE_TEXT);
    item.getChild('lbl_tips').visible = this.folderEntries.some(isMarked);
  }

  private draw(entry: Condition, item: Item): void {
    item.data = entry;
    item.getChild('icon').url = ResConfig.getMainInterfaceRes(entry.icon);
    item.getChild('title').text = entry.name;
    // The mark has another name in the rows of the folder.
    const mark = item.findChild('lbl_tips') ?? item.findChild('red_dot')!;
    mark.visible = isMarked(entry);
  }

  /** Opens what the tapped shortcut leads to. A shortcut that can be used only once disappears. */
  private onClickBtn(item: UiObject): void {
    const entry = item.data as Condition | null;
    const wasFolderOpen = this.folder.isOpen;
    // This event closes the folder and all other open menus.
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    const isFolder = !entry;
    if (isFolder) {
      if (!wasFolderOpen) this.openFolder();
      return;
    }
    TAP_ACTIONS[entry.id]?.(entry);
    if (disappearsAfterUse(entry) && !isOver(entry)) {
      this.had_display.add(usedKey(entry.id));
      this.updateMidConditionlst();
    }
  }
}

/** Whether the shortcut has a red mark. Only the shortcuts to the legendary heroes can have one. */
const isMarked = ({ id }: Condition): boolean =>
  (id === B.ServerMissionGodHero && GodHeroLogic.getSeverMissionRedPoint()) ||
  (id === B.WeekGodHero && GodHeroLogic.getWeekRedPoint());
const disappearsAfterUse = ({ red }: Condition): boolean => red === 1;
const usedKey = (id: B) => `${CharData.playerUid}:${id}`;
