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
import type { PanelRow } from './PanelRow';
import { PanelShowOrder } from './PanelShowOrder';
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
type Record = ComPublicData | null;
/** The arguments of `showPanel`. */
type ShowRequest = [
  pid: number,
  param: Record,
  handler: Callback | null,
  secOpenHide: boolean,
  secTransHide: boolean,
  hClose: Callback | null,
];

interface SuccessivelyShowPanelClass {
  type: SuccessivelyShowPanelType;
  prepareIdArr: number[];
  prepareIdMap: Map<number, { data: Record; handler: Callback | null }>;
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

  readonly SPECIAL_UI = new Set<number>([Idx.COMMON_PROMPT_TEXT, Idx.COMMON_NOTICE]);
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
  readonly SPECIAL_UI3 = new Set<number>([
    Idx.GUIDE_DIALOG_MASK,
    Idx.GUIDE_DIALOG_TALK,
    Idx.MAP_PEOPLERTRIBUTE,
    Idx.COMMON_ACHIEVE,
  ]);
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
  /** Reward windows that wait until the player has closed the current one: the arguments of `showPanel`. */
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
   * panel does not open. `handler` receives the panel and whether it has opened. If the panel is open already,
   * `secOpenHide` closes it, and `secTransHide` closes it and opens it again.
   */
  showPanel(
    id: number | string,
    param: Record = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): boolean {
    const pid = Number(id);
    if (this.isBlockedByPlatform(pid, param)) return this.endRequest(pid);
    const row = this.getPanelData(pid);
    if (!row) {
      report(`没有找到对应界面 PanelID输入错误:${id}`);
      return this.endRequest(pid);
    }
    if (!this.isOpenToPlayer(row)) {
      handler?.runWith(null, false);
      return false;
    }
    const request: ShowRequest = [pid, param, handler, secOpenHide, secTransHide, hClose];
    const special = this.AddPackageShowOrder.isSpecial(pid);
    if (!this.isLoaded(row)) {
      this.waitForPackages(row, special, request);
      return true;
    }
    this.retriedPanels.delete(pid);
    this.AddPackagePid.delete(pid);
    if (!special && this.waitsForOthers(request)) return true;
    if (!this.AddPackagePid.size) this.hidePanel(Idx.COMMON_ONLOADING);
    const opens = this.showLoaded(row, request);
    this.ShowAddPackageOrder();
    return opens;
  }

  /**
   * Whether the panel must wait because panels that were requested earlier are still loading. If so, queues the
   * request.
   */
  private waitsForOthers(request: ShowRequest): boolean {
    const first = this.AddPackageShowOrder.one;
    if (!first) return false;
    if (first.pid === request[0]) {
      this.AddPackageShowOrder.splice(0);
      return false;
    }
    this.AddPackageShowOrder.push(...request);
    // The first panel in the queue may be loaded by now: open it in that case.
    this.ShowAddPackageOrder();
    return true;
  }

  /** Opens a panel whose code and UI packages are loaded. Returns what `showPanel` returns. */
  private showLoaded(row: PanelRow, request: ShowRequest): boolean {
    const [pid, param, handler, secOpenHide, secTransHide, hClose] = request;
    const panel = this.getPanelById(pid);
    if (!panel) {
      handler?.runWith(null, false);
      return false;
    }
    const place = this.orderFor(param);
    if (row.showsPrizes === 'inTurn' && this.isOpenOrHeldBack(pid)) {
      this.queueReward(panel, place, request);
      return true;
    }
    if (this.IsPanelShow(pid)) {
      if (secOpenHide) {
        this.hidePanel(pid);
        return false;
      }
      if (secTransHide) this.hideBeforeReopening(panel);
    }
    if (GameConfig.isShowLog && param) this.logRecord(row, param);
    panel.hClose = hClose;
    this.openOrder.set(panel, place);
    const accepts = this.fillPanel(panel, param);
    if (accepts) {
      if (this.PreventPanelConflicts(pid, param)) this.attach(panel, row, param);
      GameEventManager.event(GameEventType.PANEL_SHOW_SUCCESS, [panel]);
    }
    handler?.runWith(panel, accepts);
    return accepts;
  }

  /** Keeps a reward until the player has closed the reward window that is open now. */
  private queueReward(panel: Panel, place: number, request: ShowRequest): void {
    const [pid, param] = request;
    // The same request can arrive again after each load: do not queue a reward that is already shown or queued.
    const knownRecords = [panel.panelData, ...this.waitingRewards.map(([, record]) => record)];
    if (knownRecords.includes(param)) return;
    this.waitingRewards.push(request);
    if (this.IsPanelShow(pid)) this.bringForward(panel, place);
  }

  private hideBeforeReopening(panel: Panel): void {
    if (this.SPECIAL_UI.has(panel.panelID) || panel.panelID === MAP_WARNING) return;
    if (panel.isFullScreen) this.hidePopups(this.popupsOver(panel));
    this.hidePanel(panel.panelID);
  }

  /** Calls the panel's `onDisplay`. Returns false if the panel refuses to open or closes itself during the call. */
  private fillPanel(panel: Panel, param: Record): boolean {
    const pid = panel.panelID;
    this.closedPanels.delete(pid);
    const { isReturn } = ComponentBasis;
    ComponentBasis.isReturn = !!param?.isBack();
    const accepts = this.guarded(pid, '显示UI失败', () => panel.onDisplay(param));
    ComponentBasis.isReturn = isReturn;
    if (accepts && !this.closedPanels.has(pid)) return true;
    // If the panel closed itself, `onDisplay` may have added listeners after that: `onHide` removes them.
    if (accepts) this.guarded(pid, '隐藏UI失败', () => panel.onHide());
    else if (!panel.parent) panel.undoDisplay();
    return false;
  }

  /**
   * Opens a panel that the player did not ask for. If the panel has to load first, or the player is neither at home nor
   * on the world map, it waits until the player is free.
   */
  showUnasked(...args: Parameters<PanelManage['showPanel']>): void {
    const row = this.getPanelData(Number(args[0]));
    const isLoaded = !row || this.isLoaded(row);
    if (isLoaded && isAtHomeOrMap()) {
      this.showInTurn(...args);
      return;
    }
    const showWhenFree = () => openWhenFree('news', () => this.showInTurn(...args));
    if (isLoaded) showWhenFree();
    else this.load(row, showWhenFree);
  }

  /**
   * Opens a panel of a chain. If the panel does not open, runs its closing callback or opens the next panel, so that
   * the chain does not stop.
   */
  private showInTurn(...args: Parameters<PanelManage['showPanel']>): void {
    const panelID = Number(args[0]);
    const closed = args[5];
    this.closedPanels.delete(panelID);
    if (this.showPanel(...args) || this.closedPanels.has(panelID)) return;
    // Runs later, because the caller may add the other panels of the chain only after this call.
    timer.callLater(this, () => (closed ? closed.run() : this.successivelyShowLogic({ panelID })));
  }

  /** Whether the app store or the publisher's platform does not allow the panel. */
  private isBlockedByPlatform(pid: number, param: Record): boolean {
    if (GameConfig.iosVerify && BLOCKED_IN_REVIEW.has(pid)) return true;
    if (SysGameConfig.NOSHOWPAYFLAG && pid === Idx.RECHARGE_DLG) return true;
    if (!ManageBasis.SdkProcess?.sdkInterceptPanel(pid, Number(param?.tab) || 0)) return false;
    if (param?.tab) ManageBasis.ActivityLogic?.openActionWnd(param.tab);
    return true;
  }

  /** Whether the player may use the panel. If not, a message or a window tells what is missing. */
  private isOpenToPlayer(row: PanelRow): boolean {
    const lacksLegion = row.isLegion && !ManageBasis.classes.LegionData.isHaveLegion();
    if (!lacksLegion && (!row.functionID || FunctionManage.inst.IsOpenAndPrompt(row.functionID))) return true;
    this.endRequest(row.name);
    if (lacksLegion) this.showPanel(Idx.LEGION_JOIN);
    return false;
  }

  private attach(panel: Panel, row: PanelRow, param: Record): void {
    ManageBasis.DataStatistics?.OpenPanel(panel.panelID, row.className);
    if (panel.IsScreenShot) this.WindowOptimization(panel);
    this.DisplayPanel(panel.panelID, isConnectionError(panel.panelID, param) ? PanelManageLayer.TOPLAYER : null);
    this.updateCovered(panel);
    if (row.showsPrizes) ignoreFirstTaps(panel);
    this.guarded(panel.panelID, '显示UI失败', () => panel.DisplaySuccess());
  }

  /**
   * Position of the panel in the drawing order: in front of all others, or its earlier position if the panel returns
   * after a notice has closed.
   */
  private orderFor(record: Record): number {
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

  private waitForPackages(row: PanelRow, special: boolean, request: ShowRequest): void {
    const [pid, , handler] = request;
    this.AddPackagePid.set(pid, true);
    if (!special) this.AddPackageShowOrder.push(...request);
    if (row.parentID === PanelManageLayer.PANELLAYER) this.showPanel(Idx.COMMON_ONLOADING);
    const { hideAllCount: generation } = this;
    this.load(row, () => {
      if (generation !== this.hideAllCount && !special) return;
      if (this.isLoaded(row) || !this.retriedPanels.has(pid)) {
        if (!this.isLoaded(row)) this.retriedPanels.add(pid);
        this.showPanel(...request);
        return;
      }
      // The second attempt has failed too: give up this panel, so that the others can open.
      this.endRequest(pid);
      if (!row._class) ResourcesManager.inst.showLoadFailure(row.className);
      handler?.runWith(null, false);
    });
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

  /** Loads the panel's class, its pages and its UI packages in parallel. */
  private load(row: PanelRow, done: () => void): void {
    let unfinishedLoads = 2;
    const end = () => {
      if (!--unfinishedLoads) done();
    };
    ResourcesManager.inst.AddPackage(row.resName, Callback.of(this, end));
    if (row._class || !row.load) end();
    else
      Promise.all([row.load(), ...PanelManage.pages.map(([host, load]) => host === row.name && load())])
        .then(
          ([loaded]) => void (row._class = loaded),
          (error) => report(`the code of ${row.className} does not load`, error),
        )
        .then(end);
  }

  /** Ends a request for a panel that does not open, so that the panels behind it no longer wait. */
  private endRequest(pid: number): false {
    this.retriedPanels.delete(pid);
    if (this.AddPackagePid.delete(pid)) {
      this.AddPackageShowOrder.remove(pid);
      if (!this.AddPackagePid.size) this.hidePanel(Idx.COMMON_ONLOADING);
      this.ShowAddPackageOrder();
    }
    return false;
  }

  ShowAddPackageOrder(): void {
    const head = this.AddPackageShowOrder.one;
    // A panel that is still loading is opened when its loading ends.
    if (!head || this.AddPackagePid.has(head.pid) || !this.isLoaded(this.getPanelData(head.pid))) return;
    this.showPanel(head.pid, head.data, head.handler, head.secOpenHide, head.secTransHide, head.hClose);
  }

  DisplayPanel(id: number, layer: PanelManageLayer | null = null): void {
    const panel = this.getPanelById(id);
    const row = this.getPanelData(id);
    if (!panel || !row) return;
    panel.visible = true;
    this.displayedWhileHeld.delete(id);
    if (!panel.parent && row.resName.length) ResourcesManager.inst.addReference(row.resName);
    const isInFront = (other: object) => this.wasOpenedBefore(panel, other);
    const place = this.getParent(layer ?? this.layerOf(panel, row));
    if (place) {
      const next = row.addChildMin ? 0 : place.children.findIndex(isInFront);
      place.addChildAt(panel, next < 0 ? place.numChildren : next);
    }
    if (this.SPECIAL_UI.has(id)) return;
    this.removeFromShown(panel);
    const next = this.showPanelArr.findIndex(isInFront);
    this.showPanelArr.splice(next < 0 ? this.showPanelArr.length : next, 0, panel);
  }

  getParent(layer: PanelManageLayer): UiComponent | null {
    const place = GameUI.inst && GameUI.layerOf(layer);
    if (!place) report(`parentID错误:${layer}`);
    return place;
  }

  // Closing panels

  hidePanel(id: number | string, restoreConflicts = true): void {
    const panel = this.showPanelArr.find((one) => one.panelID === Number(id));
    if (panel?.ForcedState) return;
    this.closedPanels.add(Number(id));
    if (!panel) return;
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHide());
    ManageBasis.DataStatistics?.ClosePanel(panel.panelID, this.getPanelData(panel.panelID)?.className ?? '');
    panel.removeFromParent();
    this.removeFromShown(panel);
    if (restoreConflicts) this.RestorePanelConflicts(panel.panelID);
    GameEventManager.event(GameEventType.PANEL_HIDE_SUCCESS, [panel]);
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHideSuccess());
    panel.visible = true;
    if (panel.isFullScreen) this.updateCovered(panel);
    ResourcesManager.inst.ClearUiRes();
    this.WindowOptimizationRevoke(panel);
    if (restoreConflicts) timer.callLater(this, this.showWaitingRewards);
  }

  /**
   * Hides the panels below the front full-screen panel, and shows those again that are no longer covered. Called after
   * `changed` was opened or closed.
   */
  private updateCovered(changed: Panel): void {
    const last = this.showPanelArr.findLastIndex(({ isFullScreen }) => isFullScreen);
    this.showPanelArr.forEach((panel, i) => {
      if (i >= last || this.staysAbove(panel.panelID)) {
        if (this.coveredPanels.delete(panel)) panel.visible = true;
      } else if (panel.visible) {
        panel.visible = false;
        this.coveredPanels.add(panel);
      }
    });
    if (changed.isFullScreen && ManageBasis.SceneManage) ManageBasis.SceneManage.visible = last < 0;
  }

  /**
   * Closes the windows and questions that were opened from this panel, because the event that the panel shows is over.
   */
  closePopupsOver(panel: Panel): void {
    const popups = this.popupsOver(panel);
    GameEventManager.event(GameEventType.PANEL_IS_OVER, [[panel.panelID, ...popups]]);
    this.hidePopups(popups);
  }

  /**
   * Ids of the windows that were opened from the panel: those in front of it. A full-screen panel, or a window in which
   * the player writes a text, was not opened from it, and neither were the windows in front of that one.
   */
  private popupsOver(panel: Panel): number[] {
    const place = this.showPanelArr.indexOf(panel);
    if (place < 0) return [];
    const above = this.showPanelArr.slice(place + 1);
    const next = above.findIndex(
      ({ isFullScreen, panelID }) => isFullScreen || this.getPanelData(panelID)?.isForWriting,
    );
    return above
      .slice(0, next < 0 ? above.length : next)
      .map(({ panelID }) => panelID)
      .filter((id) => this.isWindow(id) && !this.getPanelData(id)!.showsPrizes && !NOTICES.includes(id));
  }

  private hidePopups(popups: readonly number[]): void {
    for (const id of [...popups].reverse()) this.hidePanel(id);
  }

  hideAll(): void {
    this.hideWhere((id) => !this.SPECIAL_UI2.has(id));
    this.hideAllCount++;
    for (const id of [...this.AddPackagePid.keys()])
      if (!this.AddPackageShowOrder.isSpecial(id)) this.AddPackagePid.delete(id);
    this.AddPackageShowOrder.clean();
    this.hidePanel(Idx.COMMON_ONLOADING);
  }

  hideAllNoMainUI(): void {
    this.hideWhere(
      (id) =>
        this.getPanelData(id)?.parentID !== PanelManageLayer.MAINUI &&
        !this.SPECIAL_UI2.has(id) &&
        !this.SPECIAL_UI3.has(id),
    );
    this.AddPackageShowOrder.hideAllNoMainUI();
    this.ShowAddPackageOrder();
  }

  private hideWhere(test: (id: number) => boolean): void {
    this.waitingRewards = [];
    const closed: number[] = [];
    let notice = 0;
    for (let i = 0; i < this.showPanelArr.length;) {
      const { ForcedState, panelID } = this.showPanelArr[i];
      if (ForcedState || !test(panelID)) {
        i++;
        continue;
      }
      if (NOTICES.includes(panelID)) notice = panelID;
      this.hidePanel(panelID, false);
      this.getPanelById(panelID, false)?.closedWithAll();
      closed.push(panelID);
    }
    ManageBasis.PopPanelLogic?.closedWithAll(closed);
    if (!notice || NOTICES.some((id) => this.IsPanelShow(id))) return;
    // Drop the panels that the notice held back. If they opened here, one of them could open the next notice, and
    // closing would never end.
    for (const id of [...this.PanelConflictsArr.keys()]) {
      if (!test(id)) continue;
      this.dropHeldBack(id);
      this.getPanelById(id, false)?.closedWithAll();
    }
    this.RestorePanelConflicts(notice);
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

  IsNoMainUIShow(): boolean {
    const harmless = new Set<number>([
      Idx.SCENE_JUMP_ANIM,
      Idx.COMMON_ANNOUNCE,
      Idx.COMMON_ACHIEVE,
      Idx.GUIDE_DIALOG_MASK,
    ]);
    return this.showPanelArr.some(
      (panel) =>
        this.getPanelData(panel.panelID)?.parentID !== PanelManageLayer.MAINUI &&
        !this.SPECIAL_UI.has(panel.panelID) &&
        !harmless.has(panel.panelID),
    );
  }

  getPanelById<I extends number | string>(id: I, create?: boolean): TypesById<I>['panel'] | null;
  getPanelById(id: number | string, create = true): Panel | null {
    const pid = Number(id);
    const existing = PanelManage._PanelInst.get(pid);
    if (existing || !create) return existing ?? null;
    const row = this.getPanelData(pid);
    if (row && !this.isLoaded(row)) {
      report(`getPanelById接口 资源未加载 ${row.className}界面创建失败`);
      return null;
    }
    return (
      this.guarded(pid, '创建UI实例失败', () => {
        if (!row) throw new Error(`no panel ${id}`);
        const panel = new row._class!();
        panel.name = PanelManageIdx[row.name];
        panel.panelID = row.name;
        PanelManage._PanelInst.set(row.name, panel);
        return panel;
      }) || null
    );
  }

  getPanelData(id: number | string): PanelRow | undefined {
    return this.PanelMap.get(Number(id));
  }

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
  isHeldBack(id: number, record: Record): boolean {
    return (
      this.IsPanelShow(Idx.MAP_PEOPLERTRIBUTE) ||
      (id !== Idx.MAP_PEOPLERTRIBUTE &&
        (this.IsPanelShow(Idx.PLAYER_UPLEVEL) || this.IsPanelShow(Idx.FUNCTION_OPEN))) ||
      // The window that presents new game features closes all other panels, so it waits for the reward window.
      (id === Idx.FUNCTION_OPEN && !record?.ignoreHidePanle && this.isShowingPrizes)
    );
  }

  PreventPanelConflicts(id: number, record: Record): boolean {
    if (NEVER_HELD.has(id)) return true;
    if (SysGameConfig.GUIDE_ONGOING && (id === Idx.GUIDE_DIALOG_TALK || id === Idx.GUIDE_DIALOG_MASK)) return true;
    if (isConnectionError(id, record)) return true;
    if (this.isHeldBack(id, record)) {
      if (this.isShowingPrizes) this.restoreAfterRewards();
      this.holdBack(id, record);
      this.displayedWhileHeld.add(id);
      return false;
    }
    if (id === Idx.FUNCTION_OPEN && record?.ignoreHidePanle) return true;
    if (!NOTICES.includes(id)) return true;
    for (const panel of [...this.showPanelArr]) {
      if (this.getPanelData(panel.panelID)?.parentID !== PanelManageLayer.PANELLAYER || panel.ForcedState) continue;
      this.holdBack(panel.panelID, panel.panelData);
      this.hidePanel(panel.panelID, false);
    }
    return true;
  }

  private holdBack(id: number, record: Record): void {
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

  RestorePanelConflicts(id: number): void {
    if (NOTICES.includes(id)) this.restoreHeldBack();
  }

  /**
   * Whether a reward window is open, loading or waiting. Code that closes windows without a request of the player must
   * wait until this is false.
   */
  get isShowingPrizes(): boolean {
    const shown = this.showPanelArr.map(({ panelID }) => panelID);
    const coming = [
      ...this.AddPackagePid.keys(),
      ...this.AddPackageShowOrder.ids,
      ...this.waitingRewards.map(([id]) => id),
    ];
    return [...shown, ...coming].some((id) => this.getPanelData(id)?.showsPrizes);
  }

  /** Whether the panel is open or held back by a notice. */
  private isOpenOrHeldBack(id: number): boolean {
    return this.IsPanelShow(id) || this.PanelConflictsArr.has(id);
  }

  /**
   * Moves the reward window in front of the windows that cover it. Otherwise the player would not notice the new reward
   * that waits behind the current one.
   */
  private bringForward(rewardWindow: Panel, place: number): void {
    const above = this.showPanelArr.slice(this.showPanelArr.indexOf(rewardWindow) + 1);
    if (!above.some(({ panelID }) => this.isWindow(panelID) && !NOTICES.includes(panelID))) return;
    this.openOrder.set(rewardWindow, place);
    this.DisplayPanel(rewardWindow.panelID);
    ignoreFirstTaps(rewardWindow);
  }

  private showWaitingRewards(): void {
    // Empty the list first, because `showPanel` adds the rewards that must wait longer to the list again.
    for (const args of this.waitingRewards.splice(0)) this.showPanel(...args);
  }

  /**
   * Restores the held-back panels when no reward window is left. Repeats the check, because a reward window can also
   * disappear with a scene change or a failed load.
   */
  private restoreAfterRewards(): void {
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    if (CurrSceneID === SceneType.LOGIN) for (const id of [...this.PanelConflictsArr.keys()]) this.dropHeldBack(id);
    else if (this.isShowingPrizes || IsChangeScene || !isAtHomeOrMap())
      timer.once(REWARD_CHECK_MS, this, this.restoreAfterRewards);
    else this.restoreHeldBack();
  }

  private restoreHeldBack(): void {
    if (NOTICES.some((notice) => this.IsPanelShow(notice))) return;
    const waiting = this.PanelConflictsArr;
    this.PanelConflictsArr = new Map();
    for (const [pid, record] of waiting) {
      record.isPanelBack = true;
      this.showPanel(pid, record);
    }
    this.showWaitingRewards();
  }

  // Screenshot in place of the scene

  WindowOptimization(panel: Panel): void {
    const special = [this.SPECIAL_UI, this.SPECIAL_UI2, this.SPECIAL_UI3, this.SPECIAL_UI4].some((set) =>
      set.has(panel.panelID),
    );
    const scene = ManageBasis.SceneManage?.CurrSceneID;
    if (special || (scene !== SceneType.HOME && scene !== SceneType.WMAP)) return;
    if (
      !panel.visible ||
      !(panel instanceof QF_Window) ||
      this.IsNoMainUIShow() ||
      this.IsPanelShow(Idx.MAIN_SCREENSHOT)
    )
      return;
    this.showPanel(Idx.MAIN_SCREENSHOT);
    this.showPanel(Idx.MAIN_RESSHOW);
  }

  WindowOptimizationRevoke(panel: Panel): void {
    if (this.getPanelData(panel.panelID)?.parentID === PanelManageLayer.MAINUI) return;
    if (this.IsPanelShow(Idx.MAIN_SCREENSHOT) && !this.IsNoMainUIShow()) this.hidePanel(Idx.MAIN_SCREENSHOT);
  }

  // Chains of panels that open one after another

  successivelyShowPanel(
    type: SuccessivelyShowPanelType,
    id: number,
    data: Record = null,
    handler: Callback | null = null,
    triggers: number[] | null = null,
  ): void {
    let chain = this.SuccessivelyInfoMap.get(type);
    if (!chain)
      this.SuccessivelyInfoMap.set(
        type,
        (chain = { type, prepareIdArr: [], prepareIdMap: new Map(), triggerIdArr: [] }),
      );
    chain.prepareIdArr = [...chain.prepareIdArr.filter((one) => one !== id), id];
    chain.prepareIdMap.set(id, { data, handler });
    if (triggers) chain.triggerIdArr = triggers;
  }

  successivelyDelete(type: SuccessivelyShowPanelType): void {
    this.SuccessivelyInfoMap.delete(type);
  }

  private successivelyShowLogic({ panelID }: Pick<Panel, 'panelID'>): void {
    if (GameDataConfig.IS_RESET_SERVETMISSION) {
      for (const chain of this.SuccessivelyInfoMap.values())
        if (chain.prepareIdArr[0] === Idx.EPICTASKS_WRTINGOFF) chain.prepareIdArr.shift();
      return;
    }
    const chain = [...this.SuccessivelyInfoMap.values()].find((one) => one.triggerIdArr.includes(panelID));
    if (!chain) return;
    const endLoginPopUps = () => {
      if (chain.type === SuccessivelyShowPanelType.LOGIN_ACTIVITY) ManageBasis.PopPanelLogic.stopPopPanel();
    };
    let id = chain.prepareIdArr.shift();
    if (id === panelID) id = chain.prepareIdArr.shift();
    if (id === undefined) {
      this.SuccessivelyInfoMap.delete(chain.type);
      endLoginPopUps();
      return;
    }
    let closed: Callback | null = null;
    if (!chain.prepareIdArr.length) {
      this.SuccessivelyInfoMap.delete(chain.type);
      closed = Callback.of(this, endLoginPopUps);
    }
    const next = chain.prepareIdMap.get(id);
    this.showUnasked(id, next?.data ?? null, next?.handler ?? null, false, true, closed);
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

  /** Runs code of a panel. An error is reported and does not stop the client. */
  private guarded<T>(id: number, what: string, run: () => T): T | false {
    try {
      return run();
    } catch (error) {
      report(`${what} id:${id}`, error);
      const { message, stack } = error as Error;
      ManageBasis.SdkProcess?.alertGlobalError(message, stack ?? '', 0);
      return false;
    }
  }

  private logRecord(row: PanelRow, param: ComPublicData): void {
    if (!(param instanceof ComPublicData)) report(`${row.className}界面传参异常, 没有使用约定的ComPublicData方法`);
    try {
      const flat = Object.fromEntries(
        Object.entries(param).map(([key, value]) => [
          key,
          value instanceof Object && !Array.isArray(value) ? 'object' : value,
        ]),
      );
      console.debug(`显示${row.className}传参:${toLog(flat)}`);
    } catch {
      console.debug(`显示${row.className}`);
    }
  }
}

function isConnectionError(id: number, record: Record): boolean {
  return (
    id === Idx.COMMON_MESSAGEBOX &&
    (record as { popupID?: number } | null)?.popupID === MessageBoxID.COM_GAMESOCKET_ERROR
  );
}
