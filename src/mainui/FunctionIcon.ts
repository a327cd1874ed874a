import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityShowType } from '../activity/ActivityShowType';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { DynastyLogic } from '../court/DynastyLogic';
import { Ease } from '../engine/Ease';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { ActivitySdkNewLogic } from '../platform/ActivitySdkNewLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { LimitTimeArenaLogic } from '../pvp/LimitTimeArenaLogic';
import { TriggerGiftLogic } from '../shop/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { type FunctionRow, functionRows } from '../core/functionTargets';
import { Page } from '../ui/framework/Page';
import { HudFolder } from './HudFolder';
import { isShowRedDot, nameOfFunction, openByName, openCustomerChat } from './hudNames';
import {
  activityEntry,
  emptyEntry,
  collectEntries,
  type Entry,
  hasDot,
  hasNewMember,
  idOf,
  compareEntries,
  isContinueFun,
  isDue,
  isFourServerWarOn,
  isMerged,
  nameOfActivity,
  secondsLeft,
} from './iconEntries';

const { API } = Proto;
const D = ActivityDefineType;
const IN_BATTLE_TEXT = 601563;
const FOLD_MS = 200;
/** Width of the player's head at the left edge, together with the arrow that folds the icons. */
const HEAD_AND_ARROW_WIDTH = 492;
const ARROW_WIDTH = 46;
/** Width of the build queue in the home city. */
const BUILDERS_WIDTH = 244;
const ICON_WIDTH = 116;
const ROW_HEIGHT = 94;
const BRELIN_ACTIVITY = 148;
const BLUE_VIP_ACTIVITY = 75;
const LIMIT_ARENA_ACTIVITY = 141;
const EVENT_TABS: Record<number, number> = { 46: 3, 67: 8, 118: 11 };

/**
 * A folder shows all icons with its `list` as a single icon. Icons with `list` 1 or 2 are in the two rows. Icons with
 * any other `list` that has no folder are not shown.
 */
const FOLDERS: { name: string; title: TextId; icon: string; list: number; sortIdx: number }[] = [
  { name: 'contests', title: 102113, icon: 'trophy', list: 104, sortIdx: 49 },
  { name: 'festivals', title: 102114, icon: 'party-popper', list: 105, sortIdx: 48 },
  { name: 'rewards', title: Text.REWARDS, icon: 'open-treasure-chest', list: 106, sortIdx: 30 },
  { name: 'offers', title: 102112, icon: 'ticket', list: 103, sortIdx: 29 },
];

type Icon = UiOf<'MainInterface/menu_icon'>;

interface Countdown {
  Gtext: UiObject;
  gpTime: UiObject;
  entry: Entry;
  time: number;
  always: boolean;
}

/** Two rows of icons in the upper right corner, for game features and activities. */
export class FunctionIcon extends Page<'MainInterface/MainInterface_MenuUp'> {
  static _inst: FunctionIcon | null = null;

  m_aryShow1: Entry[] = [];
  m_aryShow2: Entry[] = [];
  /** All icons, including those of lists that are not shown. */
  m_aryInfo: Entry[] = [];
  private m_aryPercentAct: number[] = [];
  private m_aryListItem: { icon: Icon; entry: Entry }[] = [];
  private m_aryTime: Countdown[] = [];
  private m_DynastyBtn: { icon: Icon; type: number } | null = null;
  /** Game feature or activity whose icon is flying to its place. The icon there stays hidden until it arrives. */
  private m_newFlyId = 0;
  private m_newActBtn: UiObject | null = null;
  private MAIN_UPPER_BUTTON: FunctionRow[] = [];
  private dueCount = 0;
  private readonly m_lstShow1 = this.view.getChild('lst_show1');
  private readonly m_lstShow2 = this.view.getChild('lst_show2');
  private readonly m_selectBtn = this.view.getChild('btnselect');
  private readonly folder = new HudFolder<Entry>(
    this.view.getChild('com_folder'),
    // A folder's row has the same children as an icon.
    (entry, row) => this.onRenderShowButton(entry, row as UiObject as Icon),
    (row) => this.onClickBtn(row),
  );
  private openFolder = '';

  constructor() {
    super('MainInterface/MainInterface_MenuUp');
    FunctionIcon._inst = this;
    this.m_lstShow1.setRenderer(this, (index, icon) => this.onRenderShowButton(this.m_aryShow1[index], icon as Icon));
    this.m_lstShow2.setRenderer(this, (index, icon) => this.onRenderShowButton(this.m_aryShow2[index], icon as Icon));
    for (const list of [this.m_lstShow1, this.m_lstShow2]) list.onRowSwitch(this, this.onClickBtn);
    this.m_selectBtn.onClick(this, this.onClickSelect);
  }

  // Names and states of game features, for other code

  static funIdToName(id: number): string | undefined {
    return nameOfFunction(id);
  }

  static isShowRedDot(name: string): boolean {
    return isShowRedDot(name);
  }

  static isContinueFun(id: number): boolean {
    return isContinueFun(id);
  }

  // Showing the icons

  override onDisplay(): boolean {
    super.onDisplay();
    this.MAIN_UPPER_BUTTON = functionRows().filter((row) => row.sort && row.id !== F.ACTIVITY_TPCW);
    ActivityLogic.inst.addPopActPanelFunicon(this.MAIN_UPPER_BUTTON);
    const on = (method: (...args: never[]) => void, ...types: E[]) =>
      types.forEach((type) => GameEventManager.on(type, this, method, []));
    for (const type of ['focus', 'resize']) stage.on(type, this, this.rebuild);
    on(
      this.rebuild,
      E.CUSTOMER_SERVICE_UPDATE,
      E.TRIGGER_GIFT_UPDATE,
      E.NPC_COUNTERATTACK_UPDATE,
      E.DYNASTY_LOGIC_UPDATE,
      E.TEMPLE_DUMP_ACTIVITY,
      E.INSTANCE_XB_SHOP_BUY,
      E.ACTIVITY_PRIVILEGE,
      E.ACTIVITY_INIT,
      E.SERVER_MISSION_UPDATE_CHAPTER,
      E.ACTIVITY_UPDATE_SUCCESS,
      E.ACTIVITY_UPDATE,
      E.ACTIVITY_HOLIDAY_GAME_UPDATE,
      E.PLAYER_LV_PANEL_HIDE_SUCCESS,
      E.WELLCOMMENTGIFT,
      E.KING_MISSION_UPDATE,
    );
    on(
      this.redrawDots,
      E.WORLDMAP_CITY_MAINLINE_Battle,
      E.PLAYER_LV_UPDATE,
      E.LEGION_TF_UPDATE,
      E.UPDATE_FUNICON_GATHERHEROREDP,
      E.HERO_ACTIVE,
      E.HERO_STATUS_UPDATE,
    );
    on(this.updateMerged, E.PANEL_HIDE_SUCCESS);
    on(this.onCutDown, E.EVENT_PUBLIC_TIMER_1S);
    on(this.pickPercentAct, E.EVENT_PUBLIC_TIMER_PERCENTACTUPDATE);
    on(this.onPercentBought, E.ACTIVITY_BUY_STATE_UPDATE);
    on(
      this.closeActivityIcon,
      E.MAIN_INTERFACE_CLOSE_ACTIVITY_ICON,
      E.BUILD_DELAY_OPEN_MENU,
      E.BUILD_OPEN_MENU,
      E.WORLDMAP_CITY_CLOSE_MENU,
    );
    on(this.openActivityIcon, E.MAIN_INTERFACE_OPEN_ACTIVITY_ICON, E.BUILD_CLOSE_MENU, E.WORLDMAP_CITY_OPEN_MENU);
    on(this.onSceneChanged, E.SCENE_CHANGE_COMPLETE);
    on(this.playBtnAniOver, E.SCENE_CHANGE_BEGIN, E.MAINUNDER_BUTTON_ANIMATION_PLAY_OVER);
    for (const code of [API.ProtoPlayer_PlayerActivateGiftReq, API.ProtoPlayer_PlayerKxJumpForBrelinReq])
      GameEventManager.onMsg(code, this, this.rebuild);
    for (const code of [
      API.ProtoInstance_InstanceGetStarRewardReq,
      API.ProtoInstance_InstanceGetStepRewardReq,
      API.ProtoFourWar_FourWarWgbyReq,
      API.ProtoActivity_ActivityGetLOLMsgReq,
      API.ProtoActivity_ActivityGetLOLRewardReq,
      API.ProtoActivity_ActivityGetLOLMissionRewardReq,
    ])
      GameEventManager.onMsg(code, this, this.redrawDots);
    // The activities may have arrived before this page was created: collect the icons now.
    if (!this.m_aryInfo.length) this.update();
    return true;
  }

  /** Rebuilds the icons only once a frame, even after several events. */
  private rebuild(): void {
    timer.callLater(this, this.update);
  }

  private redrawDots(): void {
    this.upDateRedPoint();
  }

  private onSceneChanged(): void {
    if (SysGameConfig.GUIDE_ONGOING) return;
    this.openActivityIcon();
    if (ManageBasis.SceneManage.PreviousSceneID === SceneType.BATTLE) this.update();
  }

  // Collecting the icons

  update(): void {
    if (!ManageBasis.GameSocket.isConnected()) return;
    TriggerGiftLogic.inst.updateList();
    TriggerShopLogic.inst.updateList();
    this.m_DynastyBtn = null;
    this.m_aryInfo = collectEntries(this.MAIN_UPPER_BUTTON, this.m_newFlyId);
    [this.m_aryShow1, this.m_aryShow2] = [1, 2].map((list) => this.m_aryInfo.filter((entry) => entry.list === list));
    this.sortIntoFolders();
    this.m_aryPercentAct = ActivityLogic.inst.getActionList(ActivityShowType.PERCENT);
    if (!ActivityLogic.inst.m_curPercentAct && !ActivityLogic.inst.PercentActDelay) this.choosePercentAct();
    this.m_selectBtn.visible = this.m_aryInfo.length > 0;
    this.onClickSelect();
  }

  private sortIntoFolders(): void {
    this.dueCount = this.m_aryInfo.filter(isDue).length;
    for (const { title, ...folder } of FOLDERS) {
      const folderEntries = this.m_aryInfo.filter(({ list }) => list === folder.list);
      const members = folderEntries.filter((entry) => !isDue(entry)).sort(compareEntries);
      this.m_aryShow1.push(...folderEntries.filter(isDue));
      if (members.length < 2) this.m_aryShow1.push(...members);
      else this.m_aryShow1.push({ ...emptyEntry(), ...folder, title: TemplateReader.getLanguageById(title), members });
    }
  }

  // Folding and arranging the icons

  get isFolded(): boolean {
    return this.m_selectBtn.selected;
  }

  onClickSelect(): void {
    this.m_aryTime = [];
    this.m_DynastyBtn = null;
    if (this.isFolded) this.fold();
    else this.unfold();
    timer.callLater(this, this.redrawDots);
  }

  private fold(): void {
    this.folder.close();
    for (const list of [this.m_lstShow1, this.m_lstShow2]) {
      animateWidth(list, 1, this.view.width - ARROW_WIDTH);
      timer.once(FOLD_MS, list, () => (list.visible = !this.isFolded));
    }
  }

  private unfold(): void {
    this.m_aryShow1.sort(compareEntries);
    const iconsPerRow = Math.floor((this.view.width - HEAD_AND_ARROW_WIDTH - BUILDERS_WIDTH) / ICON_WIDTH);
    this.m_aryShow2.push(...this.m_aryShow1.splice(iconsPerRow));
    this.m_aryShow2.sort(compareEntries);
    this.placePercentAct();
    this.m_aryListItem = [];
    const longestRow = Math.max(this.m_aryShow1.length, this.m_aryShow2.length);
    const lists: [UiList, Entry[]][] = [
      [this.m_lstShow1, this.m_aryShow1],
      [this.m_lstShow2, this.m_aryShow2],
    ];
    for (const [list, entries] of lists) {
      list.visible = true;
      list.numItems = entries.length;
    }
    const iconWidth = this.m_aryListItem[0]?.icon.width ?? 0;
    const width = longestRow ? iconWidth * longestRow + this.m_lstShow1.columnGap * (longestRow - 1) + 3 : 1;
    // If all icons fit, both lists form one row.
    const fitsInOneRow = this.m_aryShow1.length + this.m_aryShow2.length <= iconsPerRow;
    const end = this.view.width - ARROW_WIDTH;
    this.m_lstShow2.y = this.m_lstShow1.y + (fitsInOneRow ? 0 : ROW_HEIGHT);
    animateWidth(this.m_lstShow1, width, end);
    animateWidth(this.m_lstShow2, width, fitsInOneRow ? end - this.m_aryShow1.length * ICON_WIDTH : end);
    if (this.folder.isOpen) this.drawFolder();
  }

  private drawFolder(): void {
    const openIcon = this.m_aryListItem.find(({ entry }) => entry.name === this.openFolder);
    if (openIcon?.entry.members) this.folder.open(openIcon.entry.members, openIcon.icon);
    else this.folder.close();
  }

  closeActivityIcon(): void {
    this.m_selectBtn.selected = true;
    this.onClickSelect();
  }

  openActivityIcon(): void {
    if (!this.isFolded) return;
    this.m_selectBtn.selected = false;
    this.onClickSelect();
  }

  // Drawing an icon

  private onRenderShowButton(entry: Entry | undefined, icon: Icon): void {
    icon.visible = !!entry;
    if (!entry) return;
    // Folder rows are reused: remove this row's previous entry.
    this.m_aryListItem = this.m_aryListItem.filter((item) => item.icon !== icon);
    this.m_aryTime = this.m_aryTime.filter(({ gpTime }) => gpTime !== icon.getChild('gro_time'));
    this.m_aryListItem.push({ icon, entry });
    const id = idOf(entry);
    const panel = entry.define?.panelid ?? 0;
    icon.name = entry.name;
    icon.data = entry;
    icon.getChild('title').text = entry.title;
    icon.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon(
      { id: entry.row?.id ?? entry.define?.id ?? 0, icon: entry.icon },
      entry.row ? 1 : 2,
    );
    icon.alpha = 1;
    if (id === this.m_newFlyId && id && !entry.PercentAct) {
      icon.alpha = 0;
      this.m_newActBtn = icon;
    }
    const isAnimated =
      id === F.TRIGGERGIFT ||
      id === F.FOLLOW_QUILLO_GET_GIFTS ||
      id === F.CUSTOMER_SERVICE ||
      entry.PercentAct ||
      Number(entry.define?.animation) === 1 ||
      hasNewMember(entry);
    icon.setPage('c_anishow', panel && panel === PanelManageIdx.ACTIVITY_PAY_FIRST ? 2 : isAnimated ? 1 : 0);
    icon.setPage('c_lbl', entry.nTab);
    const blue = !!panel && panel === PanelManageIdx.ACTIVITY_KX_BLUEVIP;
    icon.setPage('c_type', blue);
    if (blue) icon.getChild('com_blueinfo').setPage('c_type', Number(entry.define?.id) === BLUE_VIP_ACTIVITY ? 0 : 1);
    icon.getChild('red_dot').visible = hasDot(entry);
    this.startCountdown(entry, icon);
  }

  private startCountdown(entry: Entry, icon: Icon): void {
    const type = entry.define?.type ?? 0;
    icon.getChild('gro_time').visible = false;
    if (type === D.CROSSSERVICE || type === D.DYNASTY) {
      this.m_DynastyBtn = { icon, type };
      this.upDateDynasty();
      return;
    }
    const always =
      Number(entry.define?.panelid) === PanelManageIdx.ACTIVITY_RANK ||
      type === D.ACTIVITY_TH ||
      type === D.ACTIVITY_MERGESERVER_HAPPY;
    const time = secondsLeft(entry);
    if (time <= 0) return;
    const countdown = { Gtext: icon.getChild('text_time'), gpTime: icon.getChild('gro_time'), entry, time, always };
    this.m_aryTime.push(countdown);
    showTime(countdown);
  }

  private onCutDown(): void {
    const running = [...this.m_aryTime];
    for (const countdown of running) {
      const id = idOf(countdown.entry);
      countdown.time =
        id === F.TRIGGERGIFT || id === F.INSTANCE_XB_SHOP ? secondsLeft(countdown.entry) : countdown.time - 1;
      showTime(countdown);
    }
    if (running.some(({ time }) => time <= 0) || this.m_aryInfo.filter(isDue).length !== this.dueCount) this.rebuild();
    this.upDateRedPoint();
    this.upDateDynasty();
  }

  private upDateDynasty(): void {
    if (!this.m_DynastyBtn) return;
    const { icon, type } = this.m_DynastyBtn;
    const now = TimeUtil.curStimeStamp;
    const start = DynastyLogic.inst.getStarTime();
    const activity = ActivityLogic.inst.getDataByDefineType(type);
    const running =
      !!activity &&
      ActivityLogic.inst.isStart(activity.activityId) &&
      now >= start &&
      now < DynastyLogic.inst.getEndTime();
    const soon = start > now && TimeUtil.getTimeDiffDay(start, now) === 0;
    icon.setPage('c_anishow', running);
    icon.getChild('text_time').text = running
      ? TemplateReader.getLanguageById(IN_BATTLE_TEXT)
      : soon
        ? ComFunConfig.frameTime(start - now)
        : '';
    icon.getChild('gro_time').visible = running || soon;
  }

  /** Updates all red dots, or only those with this name or of this activity page. */
  upDateRedPoint(name = '', panel = 0): void {
    for (const { icon, entry } of this.m_aryListItem) {
      if ((name && entry.name !== name) || (panel > 0 && !entry.row && Number(entry.define?.panelid) !== panel))
        continue;
      icon.getChild('red_dot').visible = hasDot(entry);
    }
    this.m_selectBtn.showRedPoint(this.isFolded && this.m_aryInfo.some(hasDot), 2, 0, 0, 'MainInterface');
  }

  private updateMerged(): void {
    for (const { icon, entry } of this.m_aryListItem) {
      if (!entry.row || !isMerged(entry.row)) continue;
      icon.setPage('c_anishow', hasNewMember(entry));
      icon.getChild('red_dot').visible = hasDot(entry);
    }
  }

  // Choosing the random offer that has an icon

  private pickPercentAct(): void {
    if (this.choosePercentAct()) this.onClickSelect();
  }

  private choosePercentAct(): boolean {
    const logic = ActivityLogic.inst;
    logic.m_curPercentAct = null;
    const offers = this.m_aryPercentAct
      .map((id) => logic.getData(id))
      .filter((one): one is ActivityInfo => !!one)
      .filter(({ activityId: id }) => (logic.isStart(id) || logic.isNotice(id)) && ActivityLogic.isActionBuyState(id));
    const weight = (one: ActivityInfo) => one.temActivityDefine.percent || 0;
    let remainingWeight = Math.random() * offers.reduce((sum, one) => sum + weight(one), 0);
    for (const offer of offers) {
      if (weight(offer) < remainingWeight) {
        remainingWeight -= weight(offer);
        continue;
      }
      logic.m_curPercentAct = offer;
      ActivityLogic.clearActionBuyItem();
      ActivityLogic.isActionBuyState(offer.activityId);
      return true;
    }
    return false;
  }

  private placePercentAct(): void {
    const current = ActivityLogic.inst.m_curPercentAct;
    this.m_aryShow2 = this.m_aryShow2.filter((entry) => !entry.PercentAct);
    if (!current || !ActivityLogic.isActionBuyState(current.activityId)) return;
    this.m_aryShow2.splice(-1, 0, { ...activityEntry(current), PercentAct: true });
  }

  /** The icon of a bought offer disappears. The next offer appears with the next regular change. */
  private onPercentBought(activityId: number): void {
    if (ActivityLogic.inst.m_curPercentAct?.activityId === activityId) this.onClickSelect();
  }

  // Flying icons

  playBtnAni(id: number): void {
    this.m_newFlyId = id;
    this.update();
  }

  playBtnAniOver(): void {
    this.m_newFlyId = 0;
    if (this.m_newActBtn) this.m_newActBtn.alpha = 1;
    this.m_newActBtn = null;
  }

  getActivityBtn(wanted: string | ActivityInfo): UiObject | null {
    if (this.isFolded) return null;
    return this.iconNamed(typeof wanted === 'string' ? wanted : nameOfActivity(wanted));
  }

  getBtn(name: string): UiObject | null {
    return this.view.findChild(name) ?? this.iconNamed(name);
  }

  /** Finds an icon by name. If the icon is in a closed folder, returns the folder's icon. */
  private iconNamed(name: string): UiObject | null {
    if (!name) return null;
    const icons = [...this.m_lstShow1.children, ...this.m_lstShow2.children];
    return (
      icons.find((icon) => icon.name === name) ??
      this.folder.findRow(name) ??
      icons.find((icon) => (icon.data as Entry | null)?.members?.some((member) => member.name === name)) ??
      null
    );
  }

  // Taps on the icons

  /** `tab`: the tab that the panel opens with, if the tutorial has set one. */
  private onClickBtn(icon: UiObject & { tab?: number }): void {
    const entry = icon.data as Entry | undefined;
    if (!entry) return;
    if (entry.members) this.toggleFolder(entry.name, icon);
    else if (entry.row) this.onClickMainButton(entry, icon.tab);
    else this.onClickActivity(entry);
  }

  private toggleFolder(name: string, icon: UiObject): void {
    const isOpen = this.folder.isOpen && this.openFolder === name;
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    if (isOpen) return;
    this.openFolder = name;
    this.folder.open((icon.data as Entry).members!, icon);
  }

  private onClickMainButton(entry: Entry, tab?: number): void {
    if (!openByName(entry.name, tab) && Number(entry.row?.id) === F.SDK_KEFU) openCustomerChat();
  }

  private onClickActivity({ activity, define }: Entry): void {
    if (!define) return;
    const id = activity?.activityId ?? 0;
    if (define.id === BRELIN_ACTIVITY) {
      ManageBasis.SdkProcess.openWeb(CharData.BrelinKXUrl);
      return;
    }
    if (define.id === LIMIT_ARENA_ACTIVITY) LimitTimeArenaLogic.sendLimitArenaInfo();
    switch (define.single as ActivityShowType) {
      case ActivityShowType.HOME:
      case ActivityShowType.OTHER:
        openPanel(define.panelid, { tab: id });
        break;
      case ActivityShowType.MENU_EVENT:
        openPanel(PanelManageIdx.AC_EVENT, { tab: EVENT_TABS[define.id] ?? 0 });
        break;
      case ActivityShowType.ACTIVITY_OPENING:
        openPanel(PanelManageIdx.ACTIVITY_OPENING, {
          ActivityNowID: 11802,
          ActivityStartTime: activity?.startTime ?? 0,
        });
        break;
      default:
        openPanel(ActivityLogic.inst.getPanelIDByActID(id), { defaultActID: id });
    }
  }
}

function showTime({ Gtext, gpTime, entry, time, always }: Countdown): void {
  const fighting = idOf(entry) === F.DYNASTY_HEGMONY2 && isFourServerWarOn();
  Gtext.text = fighting ? TemplateReader.getLanguageById(IN_BATTLE_TEXT) : ComFunConfig.frameTime(Math.max(time, 0));
  gpTime.visible = always || time < DAY;
}

function animateWidth(list: UiList, width: number, end: number): void {
  Tween.clearAll(list);
  list.x = end - list.width;
  Tween.to(list, { width, x: end - width }, FOLD_MS, Ease.quadOut);
}
