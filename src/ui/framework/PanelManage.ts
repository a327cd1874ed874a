import { ComPublicData } from '../../core/ComPublicData';
import type { PanelTypes } from '../../core/features';
import { FunctionManage } from '../../core/FunctionManage';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { isRepeatedTap } from '../../core/isRepeatedTap';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { isAtHomeOrMap } from '../../core/mayInterrupt';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { openWhenFree } from '../../core/openWhenFree';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { toLog } from '../../proto/Proto';
import { toAttackedCity, toCityAtWar, toFreeCity } from './cityJumps';
import { ComponentBasis } from './ComponentBasis';
import { GameUI } from './GameUI';
import { ignoreFirstTaps } from './ignoreFirstTaps';
import { followLink } from './panelJumps';
import type { PanelClass, PanelRow } from './PanelRow';
import { PanelShowOrder, type ShowRequest } from './PanelShowOrder';
import { QF_Window } from './QF_Window';
import { rechargeOffers } from './rechargeOffers';
import { ResourcesManager } from './ResourcesManager';

type Panel = ComponentBasis;
/**
 * Types of the panel and of its record, by the panel's id. Ids are compared as texts, because TypeScript accepts any
 * number as an enum member.
 */
type TypesById<I extends number | string> = `${I}` extends `${keyof PanelTypes}`
  ? PanelTypes[I & keyof PanelTypes]
  : { panel: Panel; record: ComPublicData };
type PanelRecord = ComPublicData | null;

/** A chain of panels that open one after another. */
interface SuccessivelyShowPanelClass {
  type: SuccessivelyShowPanelType;
  /** Ids of the panels that have not opened yet, in their order. */
  prepareIdArr: number[];
  prepareIdMap: Map<number, { data: PanelRecord; handler: Callback | null }>;
  /**
   * When one of these panels closes, the next panel of the chain opens. This is the caller's own array and not a copy,
   * so that ids which the caller adds later count too.
   */
  triggerIdArr: number[];
}

const Idx = PanelManageIdx;
/** Milliseconds between two checks whether the reward window has closed. */
const REWARD_CHECK_MS = 100;
/** Panels that builds for an app store's review never open. */
const BLOCKED_IN_REVIEW = new Set([1040, 1050, 1610, 1528, 1401, 1532]);
/** Notices: while one of them is open, other panels have to wait. */
const NOTICES = [Idx.PLAYER_UPLEVEL, Idx.FUNCTION_OPEN, Idx.MAP_PEOPLERTRIBUTE];
/**
 * Panels that open at once, even while a notice is open. The player must see immediately that the connection is lost.
 */
const NEVER_HELD = new Set([
  Idx.SCENE_JUMP_ANIM,
  Idx.COMMON_ITEM_VIEWINFOPOPUP,
  Idx.MAIN_INTERFACE,
  Idx.COMMON_SOCKET_RECONNECT,
]);
/**
 * The pulsing warning frame. A full-screen panel hides it together with the map. When a further warning comes, the
 * frame stays open and shows the more serious one.
 */
const MAP_WARNING = Idx.COMMON_WARNEFFECT;
/** Panels above the scene that do not count as open windows. */
const NO_WINDOWS = new Set([Idx.SCENE_JUMP_ANIM, Idx.COMMON_ANNOUNCE, Idx.COMMON_ACHIEVE, Idx.GUIDE_DIALOG_MASK]);

/**
 * Opens and closes all panels: windows, pop-ups, notices and the main interface. `QF_SceneManage` handles the scenes.
 */
export class PanelManage {
  /** The registered panels of all features. */
  static readonly initPanelObject: PanelRow[] = [];
  /** Functions that load the code of pages, each with the id of the panel that shows the page. */
  static readonly pages: [host: number, load: () => Promise<unknown>][] = [];
  /**
   * Link parameters that decide which panels the link closes or reopens. All other parameters are fields of the opened
   * panel's record.
   */
  static readonly PanelSpecialKey = new Set(['closeOthers', 'close', 'reopen']);
  static readonly _PanelInst = new Map<number, Panel>();
  private static _inst: PanelManage | null = null;

  readonly PanelMap = new Map<number, PanelRow>();
  readonly showPanelArr: Panel[] = [];
  PanelConflictsArr = new Map<number, ComPublicData>();
  readonly AddPackagePid = new Map<number, boolean>();
  readonly AddPackageShowOrder = new PanelShowOrder(this);
  readonly SuccessivelyInfoMap = new Map<SuccessivelyShowPanelType, SuccessivelyShowPanelClass>();

  // Panels with special rules. Panels of the first three sets open without waiting for panels that are still loading.

  /**
   * Short messages above all panels. They hide themselves: `hidePanel` does not find them, because they are not in
   * `showPanelArr`.
   */
  readonly SPECIAL_UI = new Set<number>([Idx.COMMON_PROMPT_TEXT, Idx.COMMON_NOTICE]);
  /** Loading signs, warnings and connection messages. They stay open when all panels are closed for a scene change. */
  readonly SPECIAL_UI2 = new Set<number>([
    Idx.COMMON_ANNOUNCE,
    Idx.DEBUG_DEBUG_MSG,
    Idx.COMMON_WARNEFFECT,
    Idx.COMMON_LABEL_CONTROLLER,
    Idx.SCENE_JUMP_ANIM,
    Idx.COMMON_ONLOADING,
    Idx.COMMON_SOCKET_RECONNECT,
    Idx.GAME_RES_LOADING,
  ]);
  /**
   * The tutorial's dialog and notices. They stay open when `hideAllNoMainUI` closes the windows, but a scene change
   * closes them.
   */
  readonly SPECIAL_UI3 = new Set<number>([
    Idx.GUIDE_DIALOG_MASK,
    Idx.GUIDE_DIALOG_TALK,
    Idx.MAP_PEOPLERTRIBUTE,
    Idx.COMMON_ACHIEVE,
  ]);
  /** Windows behind which the map stays live, like behind the panels above: no screenshot replaces the map. */
  readonly SPECIAL_UI4 = new Set<number>([Idx.CHAT_WND, Idx.MAP_CITYOPERATIONG, Idx.EPICTASKS_CITYSUBMERGE]);

  /** Increased when all panels are hidden. A panel whose loading began before that does not open any more. */
  private hideAllCount = 0;
  /**
   * Panels that are invisible only because a full-screen panel covers them. Panels that hide themselves are not in this
   * set, so uncovering does not show them.
   */
  private readonly coveredPanels = new Set<Panel>();
  /**
   * Drawing order of the panels: a panel that was opened later has a higher number and is drawn in front. While a
   * notice holds a panel back, the number is kept under the panel's record.
   */
  private readonly openOrder = new WeakMap<object, number>();
  private lastOrder = 0;
  /**
   * Panels that wait for a notice to close although their `onDisplay` has already run. If such a panel is dropped,
   * `onHide` must remove its listeners.
   */
  private readonly displayedWhileHeld = new Set<number>();
  /** Panels closed since the last request to open them. Shows whether a panel closed itself while it was opening. */
  private readonly closedPanels = new Set<number>();
  /** Panels whose loading failed once and is being repeated. */
  private readonly retriedPanels = new Set<number>();
  /** Reward windows that wait until the player has closed the current one. */
  private waitingRewards: ShowRequest[] = [];

  /** Registers panels. Developer tools do so while the game is running, so an existing instance gets the rows too. */
  static addRows(rows: readonly PanelRow[]): void {
    PanelManage.initPanelObject.push(...rows);
    for (const row of rows) PanelManage._inst?.PanelMap.set(row.name, { ...row });
  }

  private constructor() {
    for (const row of PanelManage.initPanelObject) this.PanelMap.set(row.name, { ...row });
    GameEventManager.on(GameEventType.PANEL_HIDE_READY, this, this.successivelyShowLogic);
    ResourcesManager.packagesInUse = () => [
      ...[...this.AddPackagePid.keys()].flatMap((id) => this.getPanelData(id)?.resName ?? []),
      ...this.showPanelArr.flatMap((panel) => this.getPanelData(panel.panelID)?.resName ?? []),
    ];
  }

  static get inst(): PanelManage {
    return (PanelManage._inst ??= new PanelManage());
  }

  // Opening panels

  /**
   * Opens a panel: at once, after its code and UI packages have loaded, or when it is its turn. Returns false if the
   * panel does not open. `handler` receives the panel and whether it has opened, `hClose` runs when the panel closes
   * itself.
   *
   * If the panel is open already, the call usually closes it and opens it again. With `secOpenHide`, the call only closes
   * the panel. With `secTransHide` false, the panel stays open and shows the new record.
   */
  showPanel(
    id: number | string,
    param: PanelRecord = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): boolean {
    const pid = Number(id);
    const row = this.allowedPanel(id, param, handler);
    if (!row) return false;
    const request = { pid, data: param, handler, secOpenHide, secTransHide, hClose };
    // Messages, loading signs and the tutorial do not wait for other panels.
    const opensOutOfTurn = this.AddPackageShowOrder.isSpecial(pid);
    if (this.isLoaded(row)) return this.showInOrder(row, request, opensOutOfTurn);
    this.loadThenShow(row, request, opensOutOfTurn);
    return true;
  }

  /**
   * Opens a loaded panel, or queues the request if panels that were requested earlier are still loading. Returns false
   * if the panel does not open.
   */
  private showInOrder(row: PanelRow, request: ShowRequest, opensOutOfTurn: boolean): boolean {
    const { AddPackagePid: loadingPanels, AddPackageShowOrder: queue } = this;
    this.retriedPanels.delete(request.pid);
    loadingPanels.delete(request.pid);
    const { one: firstInQueue } = queue;
    const isItsTurn = opensOutOfTurn || !firstInQueue || firstInQueue.pid === request.pid;
    if (!isItsTurn) {
      this.waitForTurn(request);
      return true;
    }
    if (!opensOutOfTurn) queue.removeFirst();
    if (!loadingPanels.size) this.hidePanel(Idx.COMMON_ONLOADING);
    const opens = this.showLoaded(row, request);
    // The next panel in the queue may have waited only for this one.
    this.ShowAddPackageOrder();
    return opens;
  }

  /** Opens the requested panel, or loads it first. Called for requests that have waited or failed. */
  private showOrLoad({ pid, data, handler, secOpenHide, secTransHide, hClose }: ShowRequest): void {
    this.showPanel(pid, data, handler, secOpenHide, secTransHide, hClose);
  }

  private addToQueue({ pid, data, handler, secOpenHide, secTransHide, hClose }: ShowRequest): void {
    this.AddPackageShowOrder.push(pid, data, handler, secOpenHide, secTransHide, hClose);
  }

  /** Queues a request. The first panel in the queue may be loaded by now, and then opens. */
  private waitForTurn(request: ShowRequest): void {
    this.addToQueue(request);
    this.ShowAddPackageOrder();
  }

  /** The registration of a panel that may open now. Otherwise ends the request and returns null. */
  private allowedPanel(id: number | string, param: PanelRecord, opened: Callback | null): PanelRow | null {
    const pid = Number(id);
    if (this.isBlockedByPlatform(pid, param)) {
      this.endRequest(pid);
      return null;
    }
    const row = this.getPanelData(pid);
    if (!row) {
      report(`没有找到对应界面 PanelID输入错误:${id}`);
      this.endRequest(pid);
      return null;
    }
    // If the player may not use the panel, `isOpenToPlayer` ends the request and tells him why.
    if (this.isOpenToPlayer(row)) return row;
    opened?.runWith(null, false);
    return null;
  }

  /** Opens a panel whose code and UI packages are loaded. Returns false if the panel does not open. */
  private showLoaded(row: PanelRow, request: ShowRequest): boolean {
    const { pid, data, secOpenHide: closesIfOpen, secTransHide: reopensIfOpen } = request;
    const panel = this.getPanelById(pid);
    if (!panel) {
      request.handler?.runWith(null, false);
      return false;
    }
    const drawingOrder = this.orderFor(data);
    const mustShowOtherRewardFirst = row.showsPrizes === 'inTurn' && this.isOpenOrHeldBack(pid);
    if (mustShowOtherRewardFirst) {
      this.queueReward(panel, drawingOrder, request);
      // The reward counts as shown, because the player will see it later.
      return true;
    }
    if (this.IsPanelShow(pid)) {
      if (closesIfOpen) {
        this.hidePanel(pid);
        return false;
      }
      if (reopensIfOpen) this.hideBeforeReopening(panel);
    }
    return this.showNow(panel, row, request, drawingOrder);
  }

  private showNow(panel: Panel, row: PanelRow, request: ShowRequest, drawingOrder: number): boolean {
    const { data, handler: opened, hClose } = request;
    panel.hClose = hClose;
    this.openOrder.set(panel, drawingOrder);
    const accepts = this.fillAndAttach(panel, row, data);
    opened?.runWith(panel, accepts);
    return accepts;
  }

  /**
   * Fills the panel and makes it visible, unless a notice holds it back. Returns false if the panel refuses to open.
   */
  private fillAndAttach(panel: Panel, row: PanelRow, param: PanelRecord): boolean {
    if (GameConfig.isShowLog && param) this.logRecord(row, param);
    const accepts = this.fillPanel(panel, param);
    if (!accepts) return false;
    const mustWaitForNotice = !this.PreventPanelConflicts(panel.panelID, param);
    if (!mustWaitForNotice) this.attach(panel, row, param);
    GameEventManager.event(GameEventType.PANEL_SHOW_SUCCESS, [panel]);
    return true;
  }

  /** Keeps a reward until the player has closed the reward window that is open now. */
  private queueReward(panel: Panel, order: number, request: ShowRequest): void {
    // The same request can arrive again after each load: do not queue a reward that is already shown or queued.
    const knownRecords = [panel.panelData, ...this.waitingRewards.map(({ data }) => data)];
    if (knownRecords.includes(request.data)) return;
    this.waitingRewards.push(request);
    if (this.IsPanelShow(request.pid)) this.bringForward(panel, order);
  }

  /**
   * Closes an open panel that is about to show something else, together with the windows that were opened from it.
   * Short messages and the warning frame stay and only change their content.
   */
  private hideBeforeReopening(panel: Panel): void {
    if (this.SPECIAL_UI.has(panel.panelID) || panel.panelID === MAP_WARNING) return;
    if (panel.isFullScreen) this.hidePopups(this.popupsOver(panel));
    this.hidePanel(panel.panelID);
  }

  /** Calls the panel's `onDisplay`. Returns false if the panel refuses to open or closes itself during the call. */
  private fillPanel(panel: Panel, param: PanelRecord): boolean {
    const pid = panel.panelID;
    // `hidePanel` adds the panel again if `onDisplay` closes it.
    this.closedPanels.delete(pid);
    const accepts = this.callOnDisplay(panel, param);
    if (!accepts) {
      const isAlreadyOpen = !!panel.parent;
      if (!isAlreadyOpen) panel.undoDisplay();
      return false;
    }
    const hasClosedItself = this.closedPanels.has(pid);
    // `onDisplay` may have added listeners after closing the panel: `onHide` removes them.
    if (hasClosedItself) this.guarded(pid, '隐藏UI失败', () => panel.onHide());
    return !hasClosedItself;
  }

  /** During the call, `ComponentBasis.isReturn` says whether the player returns to the panel from another one. */
  private callOnDisplay(panel: Panel, param: PanelRecord): boolean {
    // This call may come from the `onDisplay` of another panel, which needs its own value again afterwards.
    const { isReturn: isOuterReturn } = ComponentBasis;
    ComponentBasis.isReturn = !!param?.isBack();
    const accepts = this.guarded(panel.panelID, '显示UI失败', () => panel.onDisplay(param));
    ComponentBasis.isReturn = isOuterReturn;
    return accepts;
  }

  /**
   * Opens a panel that the player did not ask for. If the panel has to load first, or the player is neither at home nor
   * on the world map, it waits until the player is free.
   */
  showUnasked(
    id: number,
    param: PanelRecord = null,
    opened: Callback | null = null,
    closed: Callback | null = null,
  ): void {
    const show = () => this.showInTurn(id, param, opened, closed);
    const row = this.getPanelData(id);
    const isLoaded = !row || this.isLoaded(row);
    if (isLoaded && isAtHomeOrMap()) {
      show();
      return;
    }
    const showWhenFree = () => openWhenFree('news', show);
    if (isLoaded) showWhenFree();
    else this.load(row, showWhenFree);
  }

  /**
   * Opens a panel of a chain. If the panel does not open, runs its closing callback or opens the next panel, so that
   * the chain does not stop.
   */
  private showInTurn(id: number, param: PanelRecord, opened: Callback | null, closed: Callback | null): void {
    this.closedPanels.delete(id);
    const opens = this.showPanel(id, param, opened, false, true, closed);
    // A panel that closed itself at once has already continued the chain.
    if (opens || this.closedPanels.has(id)) return;
    // Runs later, because the caller may add the other panels of the chain only after this call.
    timer.callLater(this, () => (closed ? closed.run() : this.successivelyShowLogic({ panelID: id })));
  }

  /** Whether the app store or the publisher's platform does not allow the panel, or shows a web page in its place. */
  private isBlockedByPlatform(pid: number, param: PanelRecord): boolean {
    if (GameConfig.iosVerify && BLOCKED_IN_REVIEW.has(pid)) return true;
    if (SysGameConfig.NOSHOWPAYFLAG && pid === Idx.RECHARGE_DLG) return true;
    // Panels of activities have the id of the activity in `tab`.
    return this.openWebPageInstead(pid, param?.tab);
  }

  /** Lets the platform open a web page in place of the panel. Returns false if the platform has none for it. */
  private openWebPageInstead(pid: number, activityId?: number): boolean {
    const isReplaced = !!ManageBasis.SdkProcess?.sdkInterceptPanel(pid, Number(activityId) || 0);
    // The player sees the activity on the web page, so its red dot goes out.
    if (isReplaced && activityId) ManageBasis.ActivityLogic?.openActionWnd(activityId);
    return isReplaced;
  }

  /** Whether the player may use the panel. If not, a message or a window tells what is missing. */
  private isOpenToPlayer(row: PanelRow): boolean {
    const lacksLegion = row.isLegion && !ManageBasis.classes.LegionData.isHaveLegion();
    if (lacksLegion) {
      this.endRequest(row.name);
      this.showPanel(Idx.LEGION_JOIN);
      return false;
    }
    const isUnlocked = !row.functionID || FunctionManage.inst.IsOpenAndPrompt(row.functionID);
    if (!isUnlocked) this.endRequest(row.name);
    return isUnlocked;
  }

  /** Makes a filled panel visible. */
  private attach(panel: Panel, row: PanelRow, param: PanelRecord): void {
    ManageBasis.DataStatistics?.OpenPanel(panel.panelID, row.className);
    if (panel.IsScreenShot) this.WindowOptimization(panel);
    const layer = isConnectionError(panel.panelID, param) ? PanelManageLayer.TOPLAYER : null;
    this.DisplayPanel(panel.panelID, layer);
    this.updateCovered(panel);
    if (row.showsPrizes) ignoreFirstTaps(panel);
    this.guarded(panel.panelID, '显示UI失败', () => panel.DisplaySuccess());
  }

  /**
   * Position of the panel in the drawing order: in front of all others, or its earlier position if the panel returns
   * after a notice has closed.
   */
  private orderFor(record: PanelRecord): number {
    const previousOrder = record && this.openOrder.get(record);
    if (!previousOrder) return ++this.lastOrder;
    this.openOrder.delete(record);
    return previousOrder;
  }

  /** Whether panel `one` was opened before panel `other`. Always false for objects that are not panels. */
  private wasOpenedBefore(one: object, other: object): boolean {
    return this.openOrder.get(one)! < this.openOrder.get(other)!;
  }

  /**
   * Layer for the panel. A window that was opened from a pop-up moves up to the pop-ups' layer; otherwise the pop-up
   * would cover the window. Full-screen panels stay in their layer.
   */
  private layerOf(panel: Panel, { parentID }: PanelRow): PanelManageLayer {
    const isAbovePopup =
      parentID === PanelManageLayer.PANELLAYER &&
      !panel.isFullScreen &&
      GameUI.popupLayer.children.some((other) => this.wasOpenedBefore(other, panel));
    return isAbovePopup ? PanelManageLayer.POPUPLAYER : parentID;
  }

  /**
   * Whether the panel stays visible above full-screen panels: banners, questions, the tutorial and connection messages.
   */
  private staysAbove(id: number): boolean {
    return this.getPanelData(id)!.parentID >= PanelManageLayer.NOTICELAYER && id !== MAP_WARNING;
  }

  private isWindow(id: number): boolean {
    const { parentID } = this.getPanelData(id)!;
    return parentID === PanelManageLayer.PANELLAYER || parentID === PanelManageLayer.POPUPLAYER;
  }

  /** Id of the front window, if a window is open. */
  get frontWindow(): number | undefined {
    return this.showPanelArr.findLast(({ panelID }) => this.isWindow(panelID))?.panelID;
  }

  /** Number of the last opened panel in the drawing order. Callers keep the number and pass it to `hasWindowSince`. */
  get lastOpened(): number {
    return this.lastOrder;
  }

  /** Whether a window has been opened since `lastOpened` had this value, or is loading. */
  hasWindowSince(lastOpened: number): boolean {
    const openedPanels = this.showPanelArr.filter((panel) => this.openOrder.get(panel)! > lastOpened);
    return [...openedPanels.map(({ panelID }) => panelID), ...this.AddPackageShowOrder.ids].some((id) =>
      this.isWindow(id),
    );
  }

  /** Loads the panel's code and UI packages, then opens the panel when it is its turn. */
  private loadThenShow(row: PanelRow, request: ShowRequest, opensOutOfTurn: boolean): void {
    const { hideAllCount: countBefore } = this;
    this.AddPackagePid.set(request.pid, true);
    if (!opensOutOfTurn) this.addToQueue(request);
    const showsLoadingSign = row.parentID === PanelManageLayer.PANELLAYER;
    if (showsLoadingSign) this.showPanel(Idx.COMMON_ONLOADING);
    this.load(row, () => {
      // A scene change closes all panels and clears the queue. Messages and loading signs open nevertheless.
      const hasSceneChanged = this.hideAllCount !== countBefore;
      const isOutdated = hasSceneChanged && !opensOutOfTurn;
      if (!isOutdated) this.showOrRetry(row, request);
    });
  }

  /** Called when the loading of a panel has ended. Repeats a failed load once. */
  private showOrRetry(row: PanelRow, request: ShowRequest): void {
    const { pid, handler: opened } = request;
    if (this.isLoaded(row)) {
      this.showOrLoad(request);
      return;
    }
    const isFirstFailure = !this.retriedPanels.has(pid);
    if (isFirstFailure) {
      this.retriedPanels.add(pid);
      this.showOrLoad(request);
      return;
    }
    // Gives up this panel, so that the others can open.
    this.endRequest(pid);
    if (!row._class) ResourcesManager.inst.showLoadFailure(row.className);
    opened?.runWith(null, false);
  }

  /**
   * Whether the panel can open at once. If not, starts loading its code and UI packages, but does not open the panel
   * after that, because the player may be doing something else by then.
   */
  isReady(id: number): boolean {
    const row = this.getPanelData(id);
    if (!row || this.isLoaded(row)) return true;
    this.load(row, () => {});
    return false;
  }

  private isLoaded(row: PanelRow | undefined): boolean {
    return !!row?._class && ResourcesManager.inst.IsAddPackage(row.resName);
  }

  /** Loads the panel's code and its UI packages in parallel. `done` also runs if something cannot be loaded. */
  private load(row: PanelRow, done: () => void): void {
    let unfinishedLoads = 2;
    const end = () => {
      if (!--unfinishedLoads) done();
    };
    ResourcesManager.inst.AddPackage(row.resName, Callback.of(this, end));
    if (row._class || !row.load) end();
    else this.loadCode(row, row.load).then(end);
  }

  /** Loads the panel's class and the pages that other features add to the panel. */
  private loadCode(row: PanelRow, loadClass: () => Promise<PanelClass>): Promise<void> {
    const loadPages = () => PanelManage.pages.map(([host, load]) => host === row.name && load());
    return Promise.all([loadClass(), ...loadPages()]).then(
      ([panelClass]) => void (row._class = panelClass),
      (error) => report(`the code of ${row.className} does not load`, error),
    );
  }

  /** Ends a request for a panel that does not open, so that the panels behind it no longer wait. */
  private endRequest(pid: number): void {
    this.retriedPanels.delete(pid);
    const wasLoading = this.AddPackagePid.delete(pid);
    if (!wasLoading) return;
    this.AddPackageShowOrder.remove(pid);
    if (!this.AddPackagePid.size) this.hidePanel(Idx.COMMON_ONLOADING);
    this.ShowAddPackageOrder();
  }

  /** Opens the first panel of the queue, if it has loaded. */
  ShowAddPackageOrder(): void {
    const first = this.AddPackageShowOrder.one;
    if (!first) return;
    // A panel that is still loading is opened when its loading ends.
    const isLoading = this.AddPackagePid.has(first.pid) || !this.isLoaded(this.getPanelData(first.pid));
    if (!isLoading) this.showOrLoad(first);
  }

  /**
   * Makes a panel visible: adds it to its layer and to `showPanelArr`. A panel that is visible already can move to another
   * place there.
   */
  DisplayPanel(id: number, layer: PanelManageLayer | null = null): void {
    const panel = this.getPanelById(id);
    const row = this.getPanelData(id);
    if (!panel || !row) return;
    panel.visible = true;
    // No notice holds the panel back any more.
    this.displayedWhileHeld.delete(id);
    const isNewlyOpened = !panel.parent;
    if (isNewlyOpened) ResourcesManager.inst.addReference(row.resName);
    this.addToLayer(panel, row, layer ?? this.layerOf(panel, row));
    // Short messages hide themselves. All other panels are listed, so that `hidePanel` finds them.
    const isShortMessage = this.SPECIAL_UI.has(id);
    if (!isShortMessage) this.listAsShown(panel);
  }

  private listAsShown(panel: Panel): void {
    this.removeFromShown(panel);
    this.showPanelArr.splice(this.placeAmong(this.showPanelArr, panel), 0, panel);
  }

  /** Index at which the panel belongs in a list: behind the panels that were opened after it. */
  private placeAmong(others: readonly object[], panel: Panel): number {
    return indexOfFirst(others, (other) => this.wasOpenedBefore(panel, other));
  }

  getParent(layer: PanelManageLayer): UiComponent | null {
    const parent = GameUI.inst && GameUI.layerOf(layer);
    if (!parent) report(`parentID错误:${layer}`);
    return parent;
  }

  private addToLayer(panel: Panel, { addChildMin: isBehindAll }: PanelRow, layer: PanelManageLayer): void {
    const parent = this.getParent(layer);
    parent?.addChildAt(panel, isBehindAll ? 0 : this.placeAmong(parent.children, panel));
  }

  // Closing panels

  /**
   * Closes a panel, unless its `ForcedState` keeps it open. Then opens the panels and rewards that have waited for this,
   * except with `restoreConflicts` false, which is used when many panels are closed at once.
   */
  hidePanel(id: number | string, restoreConflicts = true): void {
    const panel = this.showPanelArr.find(({ panelID }) => panelID === Number(id));
    if (panel?.ForcedState) return;
    // `fillPanel` learns from this set that a panel has closed itself while opening. Such a panel is not shown yet.
    this.closedPanels.add(Number(id));
    if (!panel) return;
    this.takeFromScreen(panel);
    if (restoreConflicts) this.RestorePanelConflicts(panel.panelID);
    GameEventManager.event(GameEventType.PANEL_HIDE_SUCCESS, [panel]);
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHideSuccess());
    this.showWhatWasBehind(panel);
    if (restoreConflicts) timer.callLater(this, this.showWaitingRewards);
  }

  private takeFromScreen(panel: Panel): void {
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHide());
    ManageBasis.DataStatistics?.ClosePanel(panel.panelID, this.getPanelData(panel.panelID)?.className ?? '');
    panel.removeFromParent();
    this.removeFromShown(panel);
  }

  /** Shows the panels that the closed panel has covered, and the live scene if it was the last window. */
  private showWhatWasBehind(closedPanel: Panel): void {
    // A full-screen panel may have covered and hidden the closed one: it must be visible when it opens again.
    closedPanel.visible = true;
    if (closedPanel.isFullScreen) this.updateCovered(closedPanel);
    ResourcesManager.inst.ClearUiRes();
    this.WindowOptimizationRevoke(closedPanel);
  }

  /**
   * Hides the panels below the front full-screen panel, and shows those again that are no longer covered. Called after
   * `changed` was opened or closed.
   */
  private updateCovered(changed: Panel): void {
    const frontFullScreen = this.showPanelArr.findLastIndex(({ isFullScreen }) => isFullScreen);
    this.showPanelArr.forEach((panel, i) => {
      const isCovered = i < frontFullScreen && !this.staysAbove(panel.panelID);
      if (isCovered) this.cover(panel);
      else this.uncover(panel);
    });
    const isSceneVisible = frontFullScreen < 0;
    if (changed.isFullScreen && ManageBasis.SceneManage) ManageBasis.SceneManage.visible = isSceneVisible;
  }

  private cover(panel: Panel): void {
    if (!panel.visible) return;
    panel.visible = false;
    this.coveredPanels.add(panel);
  }

  /** Shows a covered panel again. A panel that is hidden for another reason stays hidden. */
  private uncover(panel: Panel): void {
    const wasCovered = this.coveredPanels.delete(panel);
    if (wasCovered) panel.visible = true;
  }

  /**
   * Closes the windows and questions that were opened from this panel, because the event that the panel shows is over.
   */
  closePopupsOver(panel: Panel): void {
    const popups = this.popupsOver(panel);
    GameEventManager.event(GameEventType.PANEL_IS_OVER, [[panel.panelID, ...popups]]);
    this.hidePopups(popups);
  }

  /** Ids of the windows that were opened from the panel, and close with it. */
  private popupsOver(panel: Panel): number[] {
    // Rewards and notices open by themselves.
    const opensByItself = (id: number) => this.getPanelData(id)!.showsPrizes || NOTICES.includes(id);
    return this.panelsOpenedFrom(panel).filter((id) => this.isWindow(id) && !opensByItself(id));
  }

  /** Ids of the panels in front of this one, up to the first panel that must stay open. */
  private panelsOpenedFrom(panel: Panel): number[] {
    const index = this.showPanelArr.indexOf(panel);
    if (index < 0) return [];
    const panelsInFront = this.showPanelArr.slice(index + 1);
    // A full-screen panel was not opened from this one. A window in which the player writes would lose his text.
    const staysOpen = ({ isFullScreen, panelID }: Panel) => isFullScreen || !!this.getPanelData(panelID)?.isForWriting;
    return panelsInFront.slice(0, indexOfFirst(panelsInFront, staysOpen)).map(({ panelID }) => panelID);
  }

  private hidePopups(popups: readonly number[]): void {
    for (const id of [...popups].reverse()) this.hidePanel(id);
  }

  /** Closes all panels before a scene change, and cancels those that are still loading. */
  hideAll(): void {
    this.closeWhere((id) => !this.SPECIAL_UI2.has(id));
    this.hideAllCount++;
    for (const id of [...this.AddPackagePid.keys()])
      if (!this.AddPackageShowOrder.isSpecial(id)) this.AddPackagePid.delete(id);
    this.AddPackageShowOrder.clean();
    this.hidePanel(Idx.COMMON_ONLOADING);
  }

  /** Closes all windows, so that the player sees the map and the main interface. */
  hideAllNoMainUI(): void {
    const isMainUI = (id: number) => this.getPanelData(id)?.parentID === PanelManageLayer.MAINUI;
    this.closeWhere((id) => !isMainUI(id) && !this.SPECIAL_UI2.has(id) && !this.SPECIAL_UI3.has(id));
    this.AddPackageShowOrder.hideAllNoMainUI();
    this.ShowAddPackageOrder();
  }

  /** Closes the open panels that `mustClose` selects by their ids, also those that wait for a notice to close. */
  private closeWhere(mustClose: (id: number) => boolean): void {
    // Rewards that have waited for their turn are not shown any more.
    this.waitingRewards = [];
    const closed = this.hideWhere(mustClose);
    ManageBasis.PopPanelLogic?.closedWithAll(closed);
    const hasClosedNotice = closed.some((id) => NOTICES.includes(id));
    if (hasClosedNotice && !this.isNoticeOpen) this.closeHeldBackWhere(mustClose);
  }

  /** Closes those of the open panels that `mustClose` selects, and returns their ids. */
  private hideWhere(mustClose: (id: number) => boolean): number[] {
    const closed: number[] = [];
    // Closing a panel removes it from the list, so `i` moves on only past panels that stay open.
    for (let i = 0; i < this.showPanelArr.length;) {
      const { ForcedState: cannotClose, panelID } = this.showPanelArr[i];
      if (cannotClose || !mustClose(panelID)) {
        i++;
        continue;
      }
      this.hidePanel(panelID, false);
      this.getPanelById(panelID, false)?.closedWithAll();
      closed.push(panelID);
    }
    return closed;
  }

  /**
   * Drops the selected panels that a closed notice held back, and opens the others. If the selected panels opened here,
   * one of them could open the next notice, and closing would never end.
   */
  private closeHeldBackWhere(mustClose: (id: number) => boolean): void {
    for (const id of [...this.PanelConflictsArr.keys()]) {
      if (!mustClose(id)) continue;
      this.dropHeldBack(id);
      this.getPanelById(id, false)?.closedWithAll();
    }
    this.restoreHeldBack();
  }

  private removeFromShown(panel: Panel): void {
    this.coveredPanels.delete(panel);
    const index = this.showPanelArr.indexOf(panel);
    if (index >= 0) this.showPanelArr.splice(index, 1);
  }

  // Finding panels, their registrations (`PanelRow`) and their records

  IsPanelShow(id: number | string, countLoading = false): boolean {
    return !!PanelManage._PanelInst.get(Number(id))?.parent || (countLoading && this.AddPackagePid.has(Number(id)));
  }

  /** Whether anything is open above the scene and the main interface, apart from banners and short messages. */
  IsNoMainUIShow(): boolean {
    return this.showPanelArr.some(
      ({ panelID }) =>
        this.getPanelData(panelID)?.parentID !== PanelManageLayer.MAINUI &&
        !this.SPECIAL_UI.has(panelID) &&
        !NO_WINDOWS.has(panelID),
    );
  }

  getPanelById<I extends number | string>(id: I, create?: boolean): TypesById<I>['panel'] | null;
  /**
   * The only instance of a panel. The first call creates it, unless `create` is false. Returns null if there is no
   * instance or the panel is not loaded.
   */
  getPanelById(id: number | string, create = true): Panel | null {
    const pid = Number(id);
    const existing = PanelManage._PanelInst.get(pid);
    if (existing || !create) return existing ?? null;
    const row = this.getPanelData(pid);
    if (row && !this.isLoaded(row)) {
      report(`getPanelById接口 资源未加载 ${row.className}界面创建失败`);
      return null;
    }
    const newPanel = this.guarded(pid, '创建UI实例失败', () => {
      if (!row) throw new Error(`no panel ${id}`);
      return this.createPanel(row);
    });
    return newPanel || null;
  }

  private createPanel(row: PanelRow): Panel {
    const panel = new row._class!();
    panel.name = PanelManageIdx[row.name];
    panel.panelID = row.name;
    PanelManage._PanelInst.set(row.name, panel);
    return panel;
  }

  getPanelData(id: number | string): PanelRow | undefined {
    return this.PanelMap.get(Number(id));
  }

  /** Creates a record, the data with which the panel is opened. The caller fills in its fields. */
  getPanelUIParam<I extends number | string>(id: I): TypesById<I>['record'] | null;
  getPanelUIParam(id: number | string): ComPublicData | null {
    const row = this.getPanelData(id);
    if (!row) {
      report(`getPanelUIData失败 面板ID错误:${id}`);
      return null;
    }
    return row.record?.() ?? new ComPublicData();
  }

  getShowPanelArr(): Panel[] {
    return this.showPanelArr;
  }

  DetermineIsSpecialUI(id: number): boolean {
    return this.SPECIAL_UI.has(id);
  }

  /** Moves an open panel to the front of another layer. `ReductionUILevel` moves it back. */
  AdjustmentUILevel(id: number, layer: PanelManageLayer): void {
    const panel = this.getPanelById(id, false);
    if (panel?.parent) this.getParent(layer)?.addChild(panel);
  }

  ReductionUILevel(id: number): void {
    const row = this.getPanelData(id);
    if (row) this.AdjustmentUILevel(id, row.parentID);
  }

  // Panels held back by notices

  /** Whether the panel must wait until a notice or a reward window is closed. */
  isHeldBack(id: number, record: PanelRecord): boolean {
    if (this.IsPanelShow(Idx.MAP_PEOPLERTRIBUTE)) return true;
    const isOtherNoticeOpen = this.IsPanelShow(Idx.PLAYER_UPLEVEL) || this.IsPanelShow(Idx.FUNCTION_OPEN);
    if (isOtherNoticeOpen && id !== Idx.MAP_PEOPLERTRIBUTE) return true;
    // The window that presents new game features closes all other panels, so it waits for the reward window.
    return id === Idx.FUNCTION_OPEN && closesWindows(id, record) && this.isShowingPrizes;
  }

  /**
   * Called before a panel becomes visible. Returns false if the panel must wait until a notice is closed. A panel that is
   * a notice itself closes the open windows until the player has read it.
   */
  PreventPanelConflicts(id: number, record: PanelRecord): boolean {
    if (opensAboveNotices(id, record)) return true;
    if (this.isHeldBack(id, record)) {
      this.makeWait(id, record);
      return false;
    }
    if (closesWindows(id, record)) this.closeWindowsForNotice();
    return true;
  }

  /** Holds back a panel whose `onDisplay` has already run. */
  private makeWait(id: number, record: PanelRecord): void {
    // A notice opens the waiting panels when it closes. A reward window does not, so its end is checked repeatedly.
    if (this.isShowingPrizes) this.restoreAfterRewards();
    this.holdBack(id, record);
    this.displayedWhileHeld.add(id);
  }

  /** Closes the open windows. They open again when the notice is closed. */
  private closeWindowsForNotice(): void {
    for (const panel of [...this.showPanelArr]) {
      const isWindow = this.getPanelData(panel.panelID)?.parentID === PanelManageLayer.PANELLAYER;
      if (!isWindow || panel.ForcedState) continue;
      this.holdBack(panel.panelID, panel.panelData);
      this.hidePanel(panel.panelID, false);
    }
  }

  /** Notes a panel that opens when no notice is left, with its record and its place in the drawing order. */
  private holdBack(id: number, record: PanelRecord): void {
    const heldRecord = record ?? this.getPanelUIParam(id)!;
    this.openOrder.set(heldRecord, this.openOrder.get(this.getPanelById(id)!)!);
    this.PanelConflictsArr.set(id, heldRecord);
  }

  /** Forgets a held-back panel, so that it does not open later. */
  dropHeldBack(id: number): void {
    this.openOrder.delete(this.PanelConflictsArr.get(id)!);
    this.PanelConflictsArr.delete(id);
    if (this.displayedWhileHeld.delete(id))
      this.guarded(id, '隐藏UI失败', () => this.getPanelById(id, false)?.onHide());
  }

  /** Called when a panel has closed. If the panel was a notice, the panels that waited for it open. */
  RestorePanelConflicts(id: number): void {
    if (NOTICES.includes(id)) this.restoreHeldBack();
  }

  private get isNoticeOpen(): boolean {
    return NOTICES.some((notice) => this.IsPanelShow(notice));
  }

  /**
   * Whether a reward window is open, loading or waiting. Code that closes windows without a request of the player must
   * wait until this is false.
   */
  get isShowingPrizes(): boolean {
    const openPanels = this.showPanelArr.map(({ panelID }) => panelID);
    const loadingPanels = [...this.AddPackagePid.keys(), ...this.AddPackageShowOrder.ids];
    const waitingPanels = this.waitingRewards.map(({ pid }) => pid);
    return [...openPanels, ...loadingPanels, ...waitingPanels].some((id) => this.getPanelData(id)?.showsPrizes);
  }

  /** Whether the panel is open or held back by a notice. */
  private isOpenOrHeldBack(id: number): boolean {
    return this.IsPanelShow(id) || this.PanelConflictsArr.has(id);
  }

  /**
   * Moves the reward window in front of the windows that cover it. Otherwise the player would not notice the new reward
   * that waits behind the current one.
   */
  private bringForward(rewardWindow: Panel, order: number): void {
    const panelsInFront = this.showPanelArr.slice(this.showPanelArr.indexOf(rewardWindow) + 1);
    const isCovered = panelsInFront.some(({ panelID }) => this.isWindow(panelID) && !NOTICES.includes(panelID));
    if (!isCovered) return;
    this.openOrder.set(rewardWindow, order);
    this.DisplayPanel(rewardWindow.panelID);
    ignoreFirstTaps(rewardWindow);
  }

  private showWaitingRewards(): void {
    // Empty the list first, because `showPanel` adds the rewards that must wait longer to the list again.
    for (const request of this.waitingRewards.splice(0)) this.showOrLoad(request);
  }

  /**
   * Opens the held-back panels when no reward window is left. Repeats the check, because a reward window can also
   * disappear with a scene change or a failed load.
   */
  private restoreAfterRewards(): void {
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    const hasLoggedOut = CurrSceneID === SceneType.LOGIN;
    if (hasLoggedOut) {
      const heldBackPanels = [...this.PanelConflictsArr.keys()];
      for (const id of heldBackPanels) this.dropHeldBack(id);
      return;
    }
    const { isShowingPrizes: isRewardOpen } = this;
    const mustWait = isRewardOpen || IsChangeScene || !isAtHomeOrMap();
    if (mustWait) timer.once(REWARD_CHECK_MS, this, this.restoreAfterRewards);
    else this.restoreHeldBack();
  }

  /** Opens the panels that notices have held back, unless another notice is open. */
  private restoreHeldBack(): void {
    if (this.isNoticeOpen) return;
    const heldBack = this.PanelConflictsArr;
    this.PanelConflictsArr = new Map();
    for (const [pid, record] of heldBack) {
      record.isPanelBack = true;
      this.showPanel(pid, record);
    }
    this.showWaitingRewards();
  }

  // Screenshot in place of the scene

  /**
   * Saves drawing time while a window is open: a screenshot replaces the home city or the world map behind the first
   * window.
   */
  WindowOptimization(panel: Panel): void {
    const scene = ManageBasis.SceneManage?.CurrSceneID;
    const isHomeOrMap = scene === SceneType.HOME || scene === SceneType.WMAP;
    const isVisibleWindow = panel.visible && panel instanceof QF_Window;
    if (!isHomeOrMap || !isVisibleWindow || this.keepsSceneLive(panel.panelID)) return;
    const isFirstWindow = !this.IsNoMainUIShow() && !this.IsPanelShow(Idx.MAIN_SCREENSHOT);
    if (!isFirstWindow) return;
    this.showPanel(Idx.MAIN_SCREENSHOT);
    // The bar with the player's resources lies above the screenshot.
    this.showPanel(Idx.MAIN_RESSHOW);
  }

  /** Whether the player still watches the scene behind the panel, such as a message or the chat. */
  private keepsSceneLive(id: number): boolean {
    const panelsOverLiveScene = [this.SPECIAL_UI, this.SPECIAL_UI2, this.SPECIAL_UI3, this.SPECIAL_UI4];
    return panelsOverLiveScene.some((panels) => panels.has(id));
  }

  /** Called when a panel has closed. Shows the live scene again if no window is left. */
  WindowOptimizationRevoke(panel: Panel): void {
    if (this.getPanelData(panel.panelID)?.parentID === PanelManageLayer.MAINUI) return;
    if (this.IsPanelShow(Idx.MAIN_SCREENSHOT) && !this.IsNoMainUIShow()) this.hidePanel(Idx.MAIN_SCREENSHOT);
  }

  // Chains of panels that open one after another

  /**
   * Adds a panel to the end of a chain, for example of the pop-ups after a login. The caller opens the first panel
   * himself. Each other one opens when the player closes any panel of the list `triggers`. A new list replaces the one
   * that the chain has.
   */
  successivelyShowPanel(
    type: SuccessivelyShowPanelType,
    id: number,
    data: PanelRecord = null,
    handler: Callback | null = null,
    triggers: number[] | null = null,
  ): void {
    const chain = this.chainOf(type);
    // A panel opens only once, even if it is added again.
    const otherPanels = chain.prepareIdArr.filter((other) => other !== id);
    chain.prepareIdArr = [...otherPanels, id];
    chain.prepareIdMap.set(id, { data, handler });
    if (triggers) chain.triggerIdArr = triggers;
  }

  /** The chain of this type. The first call creates it. */
  private chainOf(type: SuccessivelyShowPanelType): SuccessivelyShowPanelClass {
    const newChain = { type, prepareIdArr: [], prepareIdMap: new Map(), triggerIdArr: [] };
    const chain = this.SuccessivelyInfoMap.get(type) ?? newChain;
    this.SuccessivelyInfoMap.set(type, chain);
    return chain;
  }

  successivelyDelete(type: SuccessivelyShowPanelType): void {
    this.SuccessivelyInfoMap.delete(type);
  }

  /** Called when a panel begins to close. Opens the next panel of the chain to which the closing panel belongs. */
  private successivelyShowLogic({ panelID: closingId }: Pick<Panel, 'panelID'>): void {
    // The next panel must not cover the animation of a city reset.
    if (GameDataConfig.IS_RESET_SERVETMISSION) {
      this.waitForCityReset();
      return;
    }
    const chain = [...this.SuccessivelyInfoMap.values()].find(({ triggerIdArr }) => triggerIdArr.includes(closingId));
    if (chain) this.openNextOf(chain, closingId);
  }

  /** Opens the next panel of a chain after the panel `closingId`. */
  private openNextOf(chain: SuccessivelyShowPanelClass, closingId: number): void {
    const nextId = takeNextPanel(chain, closingId);
    const isLastPanel = !chain.prepareIdArr.length;
    if (isLastPanel) this.SuccessivelyInfoMap.delete(chain.type);
    if (nextId === undefined) {
      endChain(chain);
      return;
    }
    const endWhenClosed = isLastPanel ? Callback.of(null, () => endChain(chain)) : null;
    const { data = null, handler = null } = chain.prepareIdMap.get(nextId) ?? {};
    this.showUnasked(nextId, data, handler, endWhenClosed);
  }

  /**
   * Opens nothing during the animation of a city reset, which other panels must not cover. Its first panel has opened,
   * so this panel leaves its chain.
   */
  private waitForCityReset(): void {
    for (const { prepareIdArr } of this.SuccessivelyInfoMap.values())
      if (prepareIdArr[0] === Idx.EPICTASKS_WRTINGOFF) prepareIdArr.shift();
  }

  // Following links

  Jump(target: string, params: string, caller: Panel | null = null, extra: unknown = null): void {
    if (!isRepeatedTap()) followLink(this, target, params, caller, extra);
  }

  /** Opens the first purchase offer of the table that is worth showing. Returns false if there is none. */
  JumpRecharge(caller: Panel | null = null, extra: unknown = null): boolean {
    const offer = TemplateReader.getTemplateArray(TemplateReader.RECHARGE_JUMP).find((row) =>
      rechargeOffers.get(row.panelid)?.(),
    );
    if (offer) this.Jump(offer.pl_id, offer.pl_param, caller, extra);
    return !!offer;
  }

  // Jumps to a city of the world map that the player can attack or help to defend

  WMapJumpType2(fallbackToCity2 = true): void {
    toFreeCity(fallbackToCity2);
  }

  WMapJumpType3(): void {
    toAttackedCity(() => this.WMapJumpType2(false));
  }

  WMapJumpType4(): void {
    toAttackedCity(() => this.WMapJumpType4_2());
  }

  WMapJumpType4_2(): void {
    toCityAtWar();
  }

  // Reporting errors of panels, and logging

  /** Runs code of a panel. An error is reported and does not stop the client. Returns false after an error. */
  private guarded<T>(id: number, failure: string, run: () => T): T | false {
    try {
      return run();
    } catch (error) {
      report(`${failure} id:${id}`, error);
      const { message, stack } = error as Error;
      ManageBasis.SdkProcess?.alertGlobalError(message, stack ?? '', 0);
      return false;
    }
  }

  /** Writes the data with which a panel opens to the developer's console. Nested objects are too long for it. */
  private logRecord(row: PanelRow, param: ComPublicData): void {
    if (!(param instanceof ComPublicData)) report(`${row.className}界面传参异常, 没有使用约定的ComPublicData方法`);
    const shorten = (value: unknown) => (value instanceof Object && !Array.isArray(value) ? 'object' : value);
    try {
      const fields = Object.entries(param).map(([key, value]) => [key, shorten(value)]);
      console.debug(`显示${row.className}传参:${toLog(Object.fromEntries(fields))}`);
    } catch {
      console.debug(`显示${row.className}`);
    }
  }
}

/** Called when the last panel of a chain has closed. */
function endChain({ type }: SuccessivelyShowPanelClass): void {
  const isAfterLogin = type === SuccessivelyShowPanelType.LOGIN_ACTIVITY;
  if (isAfterLogin) ManageBasis.PopPanelLogic.stopPopPanel();
}

/** Removes the panel that opens next from its chain, and returns its id. */
function takeNextPanel({ prepareIdArr }: SuccessivelyShowPanelClass, closingId: number): number | undefined {
  const nextId = prepareIdArr.shift();
  // The caller has opened the first panel of the chain himself, but this panel is also in the list.
  return nextId === closingId ? prepareIdArr.shift() : nextId;
}

/** Whether the panel opens at once, even while a notice is open. */
function opensAboveNotices(id: number, record: PanelRecord): boolean {
  const isTutorialDialog = id === Idx.GUIDE_DIALOG_TALK || id === Idx.GUIDE_DIALOG_MASK;
  return NEVER_HELD.has(id) || (isTutorialDialog && SysGameConfig.GUIDE_ONGOING) || isConnectionError(id, record);
}

/** Whether the panel is a notice for which the open windows close. */
function closesWindows(id: number, record: PanelRecord): boolean {
  return NOTICES.includes(id) && !(id === Idx.FUNCTION_OPEN && record?.ignoreHidePanle);
}

/** Index of the first element for which `test` is true. If there is none, the index after the last element. */
function indexOfFirst<T>(elements: readonly T[], test: (element: T) => boolean): number {
  const index = elements.findIndex(test);
  return index < 0 ? elements.length : index;
}

/** Whether the panel is the message box that reports a lost connection. */
function isConnectionError(id: number, record: PanelRecord): boolean {
  return (
    id === Idx.COMMON_MESSAGEBOX &&
    (record as { popupID?: number } | null)?.popupID === MessageBoxID.COM_GAMESOCKET_ERROR
  );
}
