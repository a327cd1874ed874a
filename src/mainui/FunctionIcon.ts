import { addPopActPanelFunicon } from '../activity/announcedIcons';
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
import { LimitTimeArenaLogic } from '../pvp/limitArena/LimitTimeArenaLogic';
import { TriggerGiftLogic } from '../shop/gifts/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { type FunctionRow, functionRows } from '../core/functionTargets';
import { Page } from '../ui/framework/Page';
import { HudFolder } from './HudFolder';
import { IconList } from './IconList';
import { chooseLimitedOffer } from './limitedOffers';
import { isShowRedDot, nameOfFunction, openByName } from './hudNames';
import { openCustomerChat } from './hudOpenings';
import { collectEntries, hasNewMember, isSharedIcon } from './iconEntries';
import { isContinueFun } from './featureIcons';
import { type Entry, activityEntry, compareEntries, emptyEntry, hasDot, idOf, nameOfActivity } from './iconEntry';
import { beginsOrEndsSoon, isFourServerWarOn, secondsLeft } from './iconCountdown';
import { EventTab, OpeningNotice } from '../core/panelTabs';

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
/** Width of a row beyond that of its icons and their gaps. */
const EXTRA_ROW_WIDTH = 3;
const BRELIN_ACTIVITY = 148;
const BLUE_VIP_ACTIVITY = 75;
const LIMIT_ARENA_ACTIVITY = 141;
/** Tab of the events window that an activity opens, by the activity's id in the table `ActivityDefine`. */
const EVENT_TABS: Record<number, EventTab> = {
  46: EventTab.KING_WAR,
  67: EventTab.WAR_OF_SERVERS,
  118: EventTab.LEGENDARY_HEROES,
};
/** Icons that always have an animation. */
const ANIMATED_FUNCTIONS: number[] = [F.TRIGGERGIFT, F.FOLLOW_QUILLO_GET_GIFTS, F.CUSTOMER_SERVICE];

/** Pages of the controller `c_anishow`: how an icon attracts attention. */
enum Animation {
  NONE,
  PULSE,
  GLOW,
}

/** Kinds of icons for `getSdkIcon`. */
enum IconOf {
  FUNCTION = 1,
  ACTIVITY,
}

/**
 * A folder shows all icons with its `list` as a single icon. Icons with a `list` that is neither a row nor in a folder
 * are not shown.
 */
const FOLDERS: { name: string; title: TextId; icon: string; list: IconList; sortIdx: number }[] = [
  { name: 'contests', title: 102113, icon: 'trophy', list: IconList.CONTESTS, sortIdx: 49 },
  { name: 'festivals', title: 102114, icon: 'party-popper', list: IconList.FESTIVALS, sortIdx: 48 },
  { name: 'rewards', title: Text.REWARDS, icon: 'open-treasure-chest', list: IconList.REWARDS, sortIdx: 30 },
  { name: 'offers', title: 102112, icon: 'ticket', list: IconList.OFFERS, sortIdx: 29 },
];

type Icon = UiOf<'MainInterface/menu_icon'>;

interface Countdown {
  Gtext: UiObject;
  gpTime: UiObject;
  entry: Entry;
  /** Remaining seconds. */
  time: number;
  /** A countdown that is not always shown appears only on the last day. */
  isAlwaysShown: boolean;
}

/**
 * Two rows of icons in the upper right corner, for game features and activities. Some icons are in folders: a folder is
 * an icon that opens a list of icons. One icon is for a limited offer, which changes at regular intervals.
 *
 * `update` collects the icons with the functions of `iconEntries`, sorts them into rows and folders, and calls
 * `arrangeIcons`, which draws them, or folds them away while the arrow beside them is selected. Events that change only
 * red dots or countdowns do not collect the icons again.
 */
export class FunctionIcon extends Page<'MainInterface/MainInterface_MenuUp'> {
  static _inst: FunctionIcon | null = null;

  m_aryShow1: Entry[] = [];
  m_aryShow2: Entry[] = [];
  /** All icons, including those of lists that are not shown. */
  m_aryInfo: Entry[] = [];
  /** Ids of the limited offers. One of them at a time has an icon. */
  private m_aryPercentAct: number[] = [];
  /** The drawn icons, including those in the open folder. */
  private m_aryListItem: { icon: Icon; entry: Entry }[] = [];
  private m_aryTime: Countdown[] = [];
  /** Icon of the dynasty contest. `type`: the kind of its activity. */
  private m_DynastyBtn: { icon: Icon; type: number } | null = null;
  /** Game feature or activity whose icon is flying to its place. The icon there stays hidden until it arrives. */
  private m_newFlyId = 0;
  private m_newActBtn: UiObject | null = null;
  /** Game features that can have an icon. */
  private MAIN_UPPER_BUTTON: FunctionRow[] = [];
  /** Number of icons that are outside their folder because their event begins or ends soon. */
  private shownSoonCount = 0;
  private readonly m_lstShow1 = this.view.getChild('lst_show1');
  private readonly m_lstShow2 = this.view.getChild('lst_show2');
  private readonly m_selectBtn = this.view.getChild('btnselect');
  private readonly folder = new HudFolder<Entry>(
    this.view.getChild('com_folder'),
    // A folder's row has the same children as an icon.
    (entry, row) => this.onRenderShowButton(entry, row as UiObject as Icon),
    (row) => this.onClickBtn(row),
  );
  /** Name of the folder that was opened last. */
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
    // `collectEntries` adds `ACTIVITY_TPCW` only while several activities of this kind are running.
    this.MAIN_UPPER_BUTTON = functionRows().filter((row) => row.sort && row.id !== F.ACTIVITY_TPCW);
    addPopActPanelFunicon(this.MAIN_UPPER_BUTTON);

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
    // The icons are not updated during a battle.
    if (ManageBasis.SceneManage.PreviousSceneID === SceneType.BATTLE) this.update();
  }

  // Collecting the icons

  /** Finds out which game features and activities have an icon now, and shows their icons. */
  update(): void {
    if (!ManageBasis.GameSocket.isConnected()) return;
    // Removes offers that are over.
    TriggerGiftLogic.inst.updateList();
    TriggerShopLogic.inst.updateList();
    this.m_aryInfo = collectEntries(this.MAIN_UPPER_BUTTON, this.m_newFlyId);
    this.m_aryShow1 = this.m_aryInfo.filter(({ list }) => list === IconList.FIRST_ROW);
    this.m_aryShow2 = this.m_aryInfo.filter(({ list }) => list === IconList.SECOND_ROW);
    this.sortIntoFolders();

    // Of the limited offers, only one at a time has an icon.
    this.m_aryPercentAct = ActivityLogic.inst.getActionList(ActivityShowType.PERCENT);
    const { m_curPercentAct: currentOffer, PercentActDelay: isLoginRunning } = ActivityLogic.inst;
    if (!currentOffer && !isLoginRunning) chooseLimitedOffer(this.m_aryPercentAct);

    this.m_selectBtn.visible = this.m_aryInfo.length > 0;
    this.arrangeIcons();
  }

  /**
   * Adds a folder for each group of icons. Events that begin or end soon stay outside the folders, so that the player
   * sees them. A single icon needs no folder.
   */
  private sortIntoFolders(): void {
    this.shownSoonCount = this.m_aryInfo.filter(beginsOrEndsSoon).length;
    for (const { title, ...folder } of FOLDERS) {
      const folderEntries = this.m_aryInfo.filter(({ list }) => list === folder.list);
      const members = folderEntries.filter((entry) => !beginsOrEndsSoon(entry)).sort(compareEntries);
      this.m_aryShow1.push(...folderEntries.filter(beginsOrEndsSoon));
      const needsFolder = members.length > 1;
      if (needsFolder)
        this.m_aryShow1.push({ ...emptyEntry(), ...folder, title: TemplateReader.getLanguageById(title), members });
      else this.m_aryShow1.push(...members);
    }
  }

  /** Whether an event must leave its folder because it begins or ends soon, or must return there. */
  private get haveFoldersChanged(): boolean {
    return this.m_aryInfo.filter(beginsOrEndsSoon).length !== this.shownSoonCount;
  }

  // Folding and arranging the icons

  get isFolded(): boolean {
    return this.m_selectBtn.selected;
  }

  /** Called after a tap on the arrow that folds the icons. */
  onClickSelect(): void {
    this.arrangeIcons();
  }

  /** Draws the icons in their rows, or folds them away while the arrow is selected. */
  private arrangeIcons(): void {
    this.m_aryTime = [];
    this.m_DynastyBtn = null;
    if (this.isFolded) this.fold();
    else this.unfold();
    timer.callLater(this, this.redrawDots);
  }

  /** Moves the icons out of view to the right. */
  private fold(): void {
    this.folder.close();
    for (const list of [this.m_lstShow1, this.m_lstShow2]) {
      animateWidth(list, 1, this.view.width - ARROW_WIDTH);
      timer.once(FOLD_MS, list, () => (list.visible = !this.isFolded));
    }
  }

  /** Draws the icons in two rows, or in a single one if they fit, and moves them into view from the right. */
  private unfold(): void {
    // Icons for which the first row has no room move to the second one.
    const iconsPerRow = Math.floor((this.view.width - HEAD_AND_ARROW_WIDTH - BUILDERS_WIDTH) / ICON_WIDTH);
    this.m_aryShow1.sort(compareEntries);
    this.m_aryShow2.push(...this.m_aryShow1.splice(iconsPerRow));
    this.m_aryShow2.sort(compareEntries);
    this.insertLimitedOffer();

    // Drawing an icon adds it to `m_aryListItem`.
    this.m_aryListItem = [];
    const { m_lstShow1: first, m_lstShow2: second } = this;
    first.visible = true;
    first.numItems = this.m_aryShow1.length;
    second.visible = true;
    second.numItems = this.m_aryShow2.length;

    // In a single row, the second list stands left of the first, otherwise below it.
    const fitsInOneRow = this.m_aryShow1.length + this.m_aryShow2.length <= iconsPerRow;
    const rightEdge = this.view.width - ARROW_WIDTH;
    const widthOfFirst = this.m_aryShow1.length * ICON_WIDTH;
    second.y = fitsInOneRow ? first.y : first.y + ROW_HEIGHT;
    const width = this.widthOfLongerRow();
    animateWidth(first, width, rightEdge);
    animateWidth(second, width, fitsInOneRow ? rightEdge - widthOfFirst : rightEdge);

    // The contents of the open folder may have changed.
    if (!this.folder.isOpen) return;
    const openIcon = this.m_aryListItem.find(({ entry }) => entry.name === this.openFolder);
    if (openIcon?.entry.members) this.folder.open(openIcon.entry.members, openIcon.icon);
    else this.folder.close();
  }

  private widthOfLongerRow(): number {
    const count = Math.max(this.m_aryShow1.length, this.m_aryShow2.length);
    if (!count) return 1;
    const iconWidth = this.m_aryListItem[0]?.icon.width ?? 0;
    return iconWidth * count + this.m_lstShow1.columnGap * (count - 1) + EXTRA_ROW_WIDTH;
  }

  closeActivityIcon(): void {
    this.m_selectBtn.selected = true;
    this.arrangeIcons();
  }

  openActivityIcon(): void {
    if (!this.isFolded) return;
    this.m_selectBtn.selected = false;
    this.arrangeIcons();
  }

  // Drawing an icon

  /** Draws the icon of a game feature, an activity or a folder. */
  private onRenderShowButton(entry: Entry | undefined, icon: Icon): void {
    icon.visible = !!entry;
    if (!entry) return;
    // Icons are reused for other entries.
    this.removePreviousEntry(icon);
    this.m_aryListItem.push({ icon, entry });

    icon.name = entry.name;
    icon.data = entry;
    icon.getChild('title').text = entry.title;
    // A distribution channel can replace the picture.
    icon.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon(
      { id: entry.row?.id ?? entry.define?.id ?? 0, icon: entry.icon },
      entry.row ? IconOf.FUNCTION : IconOf.ACTIVITY,
    );

    // The icon of a new game feature or activity is flying here. Until it arrives, this one stays invisible.
    const isAwaited = this.isFlyingIcon(entry);
    icon.alpha = isAwaited ? 0 : 1;
    if (isAwaited) this.m_newActBtn = icon;
    icon.setPage('c_anishow', animationOf(entry));

    // Label such as "New" or "Sale".
    icon.setPage('c_lbl', entry.nTab);
    drawMembership(entry, icon);
    icon.getChild('red_dot').visible = hasDot(entry);
    this.startCountdown(entry, icon);
  }

  /** Whether the icon of this entry is still flying to its place. Limited offers appear without a flight. */
  private isFlyingIcon(entry: Entry): boolean {
    const id = idOf(entry);
    return !!id && id === this.m_newFlyId && !entry.PercentAct;
  }

  /** Rows of folders are reused, so an icon may have shown another entry before. */
  private removePreviousEntry(icon: Icon): void {
    this.m_aryListItem = this.m_aryListItem.filter((item) => item.icon !== icon);
    this.m_aryTime = this.m_aryTime.filter(({ gpTime }) => gpTime !== icon.getChild('gro_time'));
  }

  /** Shows on an icon how long its event still lasts or when it begins. */
  private startCountdown(entry: Entry, icon: Icon): void {
    const type = entry.define?.type ?? 0;
    icon.getChild('gro_time').visible = false;
    const isDynastyContest = type === D.CROSSSERVICE || type === D.DYNASTY;
    if (isDynastyContest) {
      // The icon of a dynasty contest also says when the battle is running.
      this.m_DynastyBtn = { icon, type };
      this.upDateDynasty();
      return;
    }
    const time = secondsLeft(entry);
    if (time <= 0) return;
    const countdown: Countdown = {
      Gtext: icon.getChild('text_time'),
      gpTime: icon.getChild('gro_time'),
      entry,
      time,
      isAlwaysShown: hasLongCountdown(entry),
    };
    this.m_aryTime.push(countdown);
    showTime(countdown);
  }

  /** Called every second: updates countdowns and red dots. Collects the icons again when an event begins or ends. */
  private onCutDown(): void {
    const running = [...this.m_aryTime];
    for (const countdown of running) {
      // With several offers, the countdown is that of the first one to end, which can change.
      countdown.time = hasSeveralOffers(countdown.entry) ? secondsLeft(countdown.entry) : countdown.time - 1;
      showTime(countdown);
    }
    const isAnyOver = running.some(({ time }) => time <= 0);
    if (isAnyOver || this.haveFoldersChanged) this.rebuild();
    this.upDateRedPoint();
    this.upDateDynasty();
  }

  /** Shows on the icon of the dynasty contest that the battle is running, or when it begins today. */
  private upDateDynasty(): void {
    if (!this.m_DynastyBtn) return;
    const { icon, type } = this.m_DynastyBtn;
    const now = TimeUtil.curStimeStamp;
    const start = DynastyLogic.inst.getStarTime();
    // The contest during which the battle takes place.
    const activity = ActivityLogic.inst.getDataByDefineType(type);
    const isContestRunning = !!activity && ActivityLogic.inst.isStart(activity.activityId);
    // The battle takes only a part of the contest's time.
    const isBattle = isContestRunning && now >= start && now < DynastyLogic.inst.getEndTime();
    const beginsToday = start > now && TimeUtil.getTimeDiffDay(start, now) === 0;
    icon.setPage('c_anishow', isBattle);
    const countdown = beginsToday ? ComFunConfig.frameTime(start - now) : '';
    icon.getChild('text_time').text = isBattle ? TemplateReader.getLanguageById(IN_BATTLE_TEXT) : countdown;
    icon.getChild('gro_time').visible = isBattle || beginsToday;
  }

  /**
   * Updates all red dots, or only those of the icon `name` or of activities with the page `panel`. While the icons are
   * folded, the arrow has a red dot if any of them has one.
   */
  upDateRedPoint(name = '', panel = 0): void {
    for (const { icon, entry } of this.m_aryListItem) {
      const hasOtherName = !!name && entry.name !== name;
      const hasOtherPanel = panel > 0 && !entry.row && Number(entry.define?.panelid) !== panel;
      if (!hasOtherName && !hasOtherPanel) icon.getChild('red_dot').visible = hasDot(entry);
    }
    this.m_selectBtn.showRedPoint(this.isFolded && this.m_aryInfo.some(hasDot), 0, 0, 0, 'MainInterface');
  }

  /** Called when a panel has closed: the player may have looked at an activity that was new to him. */
  private updateMerged(): void {
    for (const { icon, entry } of this.m_aryListItem) {
      if (!entry.row || !isSharedIcon(entry.row)) continue;
      icon.setPage('c_anishow', hasNewMember(entry));
      icon.getChild('red_dot').visible = hasDot(entry);
    }
  }

  // Choosing the random offer that has an icon

  /** Called at regular intervals: replaces the offer that has an icon. */
  private pickPercentAct(): void {
    if (chooseLimitedOffer(this.m_aryPercentAct)) this.arrangeIcons();
  }

  /** Inserts the icon of the chosen offer before the last one of the second row, unless the player has bought it. */
  private insertLimitedOffer(): void {
    const offer = ActivityLogic.inst.m_curPercentAct;
    this.m_aryShow2 = this.m_aryShow2.filter((entry) => !entry.PercentAct);
    if (!offer || !ActivityLogic.isActionBuyState(offer.activityId)) return;
    this.m_aryShow2.splice(-1, 0, { ...activityEntry(offer), PercentAct: true });
  }

  /** The icon of a bought offer disappears. The next offer appears with the next regular change. */
  private onPercentBought(activityId: number): void {
    if (ActivityLogic.inst.m_curPercentAct?.activityId === activityId) this.arrangeIcons();
  }

  // Flying icons

  /** Adds the icon of a new game feature or activity, and hides it until `FunctionOpen` has shown its flight there. */
  playBtnAni(id: number): void {
    this.m_newFlyId = id;
    this.update();
  }

  playBtnAniOver(): void {
    this.m_newFlyId = 0;
    if (this.m_newActBtn) this.m_newActBtn.alpha = 1;
    this.m_newActBtn = null;
  }

  /** The icon with this name or of this activity, for animations that lead there. Null while the icons are folded. */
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
    const wasOpen = this.folder.isOpen && this.openFolder === name;
    // This event closes the folder and all other open menus.
    GameEventManager.event(E.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP);
    if (wasOpen) return;
    this.openFolder = name;
    this.folder.open((icon.data as Entry).members!, icon);
  }

  private onClickMainButton(entry: Entry, tab?: number): void {
    if (!openByName(entry.name, tab) && Number(entry.row?.id) === F.SDK_KEFU) openCustomerChat();
  }

  /** Opens an activity's own panel, or the window in which the activity has a page. */
  private onClickActivity({ activity, define }: Entry): void {
    if (!define) return;
    const id = activity?.activityId ?? 0;
    const isOnWebPage = define.id === BRELIN_ACTIVITY;
    if (isOnWebPage) {
      ManageBasis.SdkProcess.openWeb(CharData.BrelinKXUrl);
      return;
    }
    // Loads the present state of the contest for its window.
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
        // Only the hunt for legendary heroes is shown in this way. Its icon disappears when the hunt begins.
        openPanel(PanelManageIdx.ACTIVITY_OPENING, {
          ActivityNowID: OpeningNotice.LEGENDARY_HEROES_SOON,
          ActivityStartTime: activity?.startTime ?? 0,
        });
        break;
      default:
        // The activity has a page in a window with several activities.
        openPanel(ActivityLogic.inst.getPanelIDByActID(id), { defaultActID: id });
    }
  }
}

function animationOf(entry: Entry): Animation {
  if (entry.define?.panelid === PanelManageIdx.ACTIVITY_PAY_FIRST) return Animation.GLOW;
  const isAnimated =
    ANIMATED_FUNCTIONS.includes(idOf(entry)) ||
    entry.PercentAct ||
    Number(entry.define?.animation) === 1 ||
    hasNewMember(entry);
  return isAnimated ? Animation.PULSE : Animation.NONE;
}

/** Shows the badge of the platform's paid membership on the icons of its activities. */
function drawMembership({ define }: Entry, icon: Icon): void {
  const isForMembers = define?.panelid === PanelManageIdx.ACTIVITY_KX_BLUEVIP;
  icon.setPage('c_type', isForMembers);
  if (!isForMembers) return;
  const hasLaurel = Number(define.id) !== BLUE_VIP_ACTIVITY;
  icon.getChild('com_blueinfo').setPage('c_type', hasLaurel);
}

/** Whether the icon shows the remaining time from the start. Other icons show it only on the last day. */
function hasLongCountdown({ define }: Entry): boolean {
  const isRanking = Number(define?.panelid) === PanelManageIdx.ACTIVITY_RANK;
  return isRanking || define?.type === D.ACTIVITY_TH || define?.type === D.ACTIVITY_MERGESERVER_HAPPY;
}

/** Whether the icon is for several offers. Its countdown is that of the offer that ends first. */
const hasSeveralOffers = (entry: Entry): boolean => idOf(entry) === F.TRIGGERGIFT || idOf(entry) === F.INSTANCE_XB_SHOP;

/** Writes the remaining time beside an icon. During the war of four servers, its icon says "In battle" instead. */
function showTime({ Gtext, gpTime, entry, time, isAlwaysShown }: Countdown): void {
  const isBattle = idOf(entry) === F.DYNASTY_HEGMONY2 && isFourServerWarOn();
  Gtext.text = isBattle ? TemplateReader.getLanguageById(IN_BATTLE_TEXT) : ComFunConfig.frameTime(Math.max(time, 0));
  gpTime.visible = isAlwaysShown || time < DAY;
}

/** Changes the width of a list. Its right edge moves to `end`. */
function animateWidth(list: UiList, width: number, end: number): void {
  Tween.clearAll(list);
  list.x = end - list.width;
  Tween.to(list, { width, x: end - width }, FOLD_MS, Ease.quadOut);
}
