import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { ComPublicData } from '../../core/ComPublicData';
import type { PanelTypes } from '../../core/features';
import { FunctionManage } from '../../core/FunctionManage';
import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { isRepeatedTap } from '../../core/isRepeatedTap';
import { ManageBasis } from '../../core/ManageBasis';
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
import { PanelLoader } from './PanelLoader';
import { PanelChains } from './PanelChains';
import { CoveredPanels, PanelOrder } from './PanelOrder';
import { guardPanel } from './guardPanel';
import { PanelNotices } from './PanelNotices';
import type { PanelRow } from './PanelRow';
import { PanelShowOrder, type ShowRequest } from './PanelShowOrder';
import { QF_Window } from './QF_Window';
import { rechargeOffers } from './rechargeOffers';
import { ResourcesManager } from './ResourcesManager';
import { RewardQueue } from './RewardQueue';
import { isConnectionError, isNotice } from './notices';

type Panel = ComponentBasis;
/**
 * Types of the panel and of its record, by the panel's id. Ids are compared as texts, because TypeScript accepts any
 * number as an enum member.
 */
type TypesById<I extends number | string> = `${I}` extends `${keyof PanelTypes}`
  ? PanelTypes[I & keyof PanelTypes]
  : { panel: Panel; record: ComPublicData };
type PanelRecord = ComPublicData | null;

const Idx = PanelManageIdx;
/** Panels that builds for an app store's review never open. No panel of this client has the id 1040, 1050 or 1610. */
const BLOCKED_IN_REVIEW = new Set<number>([
  1040,
  1050,
  1610,
  ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT,
  ACTIVITY_TAB.ACTIVITY_PRIVILEGE,
  ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE,
]);
/** The pulsing warning frame. When a further warning comes, the frame stays open and shows the more serious one. */
const MAP_WARNING = Idx.COMMON_WARNEFFECT;
/** Panels above the scene that do not count as open windows. */
const NO_WINDOWS = new Set([Idx.SCENE_JUMP_ANIM, Idx.COMMON_ANNOUNCE, Idx.COMMON_ACHIEVE, Idx.GUIDE_DIALOG_MASK]);

/**
 * Opens and closes all panels: windows, pop-ups, notices and the main interface. `QF_SceneManage` handles the scenes.
 *
 * `showPanel` loads what a panel needs (`loadThenShow`), lets panels that were requested earlier open first, fills the
 * panel (`fillPanel`) and makes it visible (`attach`). A notice can hold the panel back before it becomes visible
 * (`PanelNotices`). `hidePanel` closes a panel and shows what was behind it.
 */
export class PanelManage {
  /** The registered panels of all features. */
  static readonly initPanelObject: PanelRow[] = [];
  static readonly pages = PanelLoader.pages;
  /**
   * Link parameters that decide which panels the link closes or reopens. All other parameters are fields of the opened
   * panel's record.
   */
  static readonly PanelSpecialKey = new Set(['closeOthers', 'close', 'reopen']);
  static readonly _PanelInst = new Map<number, Panel>();
  private static _inst: PanelManage | null = null;

  readonly PanelMap = new Map<number, PanelRow>();
  readonly showPanelArr: Panel[] = [];
  readonly AddPackagePid = new Map<number, boolean>();
  readonly AddPackageShowOrder = new PanelShowOrder(this);
  readonly order = new PanelOrder();
  private readonly loader = new PanelLoader();
  private readonly rewards = new RewardQueue(this);
  private readonly notices = new PanelNotices(this, this.rewards);
  private readonly chains = new PanelChains(this);
  private readonly covered = new CoveredPanels(this);
  readonly SuccessivelyInfoMap = this.chains.byType;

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
  /** Panels closed since the last request to open them. Shows whether a panel closed itself while it was opening. */
  private readonly closedPanels = new Set<number>();
  /** Panels whose loading failed once and is being repeated. */
  private readonly retriedPanels = new Set<number>();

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
   * If the panel is open already, the call usually closes it and opens it again. With `secOpenHide`, the call only
   * closes the panel. With `secTransHide` false, the panel stays open and shows the new record.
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
    const { AddPackagePid: loadingPanels, AddPackageShowOrder: queue } = this;
    // Messages, loading signs and the tutorial do not wait for other panels.
    const opensOutOfTurn = queue.isSpecial(pid);
    if (!this.loader.isLoaded(row)) {
      // Calls `showPanel` again when the panel is loaded.
      this.loadThenShow(row, request, opensOutOfTurn);
      return true;
    }

    this.retriedPanels.delete(pid);
    loadingPanels.delete(pid);
    const isItsTurn = opensOutOfTurn || !queue.one || queue.one.pid === pid;
    if (!isItsTurn) {
      this.addToQueue(request);
      // The first panel in the queue may be loaded by now.
      this.ShowAddPackageOrder();
      return true;
    }
    if (!opensOutOfTurn) queue.removeFirst();
    if (!loadingPanels.size) this.hidePanel(Idx.COMMON_ONLOADING);
    const opens = this.showLoaded(row, request);
    // The next panel in the queue may have waited only for this one.
    this.ShowAddPackageOrder();
    return opens;
  }

  /**
   * The registration of a panel that may open now. Otherwise ends the request and returns null. A message or a window
   * tells the player what is missing.
   */
  private allowedPanel(id: number | string, param: PanelRecord, opened: Callback | null): PanelRow | null {
    const pid = Number(id);
    const isForbidden =
      (GameConfig.iosVerify && BLOCKED_IN_REVIEW.has(pid)) || (SysGameConfig.NOSHOWPAYFLAG && pid === Idx.RECHARGE_DLG);
    // Panels of activities have the id of the activity in `tab`.
    if (isForbidden || opensWebPageInstead(pid, param?.tab)) {
      this.endRequest(pid);
      return null;
    }
    const row = this.getPanelData(pid);
    if (!row) {
      report(`没有找到对应界面 PanelID输入错误:${id}`);
      this.endRequest(pid);
      return null;
    }

    const lacksLegion = row.isLegion && !ManageBasis.classes.LegionData.isHaveLegion();
    const isUnlocked = () => !row.functionID || FunctionManage.inst.IsOpenAndPrompt(row.functionID);
    if (!lacksLegion && isUnlocked()) return row;
    this.endRequest(pid);
    if (lacksLegion) this.showPanel(Idx.LEGION_JOIN);
    opened?.runWith(null, false);
    return null;
  }

  /** Opens a panel whose code and UI packages are loaded. Returns false if the panel does not open. */
  private showLoaded(row: PanelRow, request: ShowRequest): boolean {
    const { pid, data, handler: opened, hClose, secOpenHide: closesIfOpen, secTransHide: reopensIfOpen } = request;
    const panel = this.getPanelById(pid);
    if (!panel) {
      opened?.runWith(null, false);
      return false;
    }
    // In front of all others, or where the panel was before a notice closed it.
    const position = this.order.positionFor(data);
    const mustShowOtherRewardFirst = row.showsPrizes === 'inTurn' && this.notices.isOpenOrHeldBack(pid);
    if (mustShowOtherRewardFirst) {
      this.rewards.add(panel, position, request);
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

    panel.hClose = hClose;
    this.order.set(panel, position);
    if (GameConfig.isShowLog && data) logRecord(row, data);
    // The panel itself decides in `onDisplay` whether it opens.
    const accepts = this.fillPanel(panel, data);
    if (accepts) {
      // Most panels stay invisible until the player has closed an open notice.
      const isHeldBack = !this.PreventPanelConflicts(pid, data);
      if (!isHeldBack) this.attach(panel, row, data);
      GameEventManager.event(GameEventType.PANEL_SHOW_SUCCESS, [panel]);
    }
    opened?.runWith(panel, accepts);
    return accepts;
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

    // `ComponentBasis.isReturn` tells `onDisplay` whether the player returns to the panel from another one. This call
    // may come from the `onDisplay` of another panel, which needs its own value again afterwards.
    const { isReturn: isOuterReturn } = ComponentBasis;
    ComponentBasis.isReturn = !!param?.isBack();
    const accepts = guardPanel(pid, '显示UI失败', () => panel.onDisplay(param));
    ComponentBasis.isReturn = isOuterReturn;

    if (!accepts) {
      const isAlreadyOpen = !!panel.parent;
      if (!isAlreadyOpen) panel.undoDisplay();
      return false;
    }
    const hasClosedItself = this.closedPanels.has(pid);
    // `onDisplay` may have added listeners after closing the panel: `onHide` removes them.
    if (hasClosedItself) guardPanel(pid, '隐藏UI失败', () => panel.onHide());
    return !hasClosedItself;
  }

  /** Makes a filled panel visible. */
  private attach(panel: Panel, row: PanelRow, param: PanelRecord): void {
    ManageBasis.DataStatistics?.OpenPanel(panel.panelID, row.className);
    if (panel.IsScreenShot) this.WindowOptimization(panel);
    const layer = isConnectionError(panel.panelID, param) ? PanelManageLayer.TOPLAYER : null;
    this.DisplayPanel(panel.panelID, layer);
    this.covered.update(panel);
    if (row.showsPrizes) ignoreFirstTaps(panel);
    guardPanel(panel.panelID, '显示UI失败', () => panel.DisplaySuccess());
  }

  /**
   * Adds a panel to its layer and to `showPanelArr`. A panel that is visible already can move to another place there.
   */
  DisplayPanel(id: number, layer: PanelManageLayer | null = null): void {
    const panel = this.getPanelById(id);
    const row = this.getPanelData(id);
    if (!panel || !row) return;
    panel.visible = true;
    this.notices.onVisible(id);
    const isNewlyOpened = !panel.parent;
    if (isNewlyOpened) ResourcesManager.inst.addReference(row.resName);

    const parent = this.getParent(layer ?? this.layerOf(panel, row));
    const isBehindAll = row.addChildMin;
    parent?.addChildAt(panel, isBehindAll ? 0 : this.order.placeAmong(parent.children, panel));

    // Short messages hide themselves. All other panels are listed, so that `hidePanel` finds them.
    const isShortMessage = this.SPECIAL_UI.has(id);
    if (isShortMessage) return;
    this.removeFromShown(panel);
    this.showPanelArr.splice(this.order.placeAmong(this.showPanelArr, panel), 0, panel);
  }

  /**
   * Layer for the panel. A window that was opened from a pop-up moves up to the pop-ups' layer; otherwise the pop-up
   * would cover the window. Full-screen panels stay in their layer.
   */
  private layerOf(panel: Panel, { parentID }: PanelRow): PanelManageLayer {
    const isAbovePopup =
      parentID === PanelManageLayer.PANELLAYER &&
      !panel.isFullScreen &&
      GameUI.popupLayer.children.some((other) => this.order.isBefore(other, panel));
    return isAbovePopup ? PanelManageLayer.POPUPLAYER : parentID;
  }

  getParent(layer: PanelManageLayer): UiComponent | null {
    const parent = GameUI.inst && GameUI.layerOf(layer);
    if (!parent) report(`parentID错误:${layer}`);
    return parent;
  }

  /**
   * Opens a panel that the player did not ask for. If the panel has to load first, or the player is neither at home nor
   * on the world map, it waits until the player is free. If the panel does not open, runs its closing callback or opens
   * the next panel of its chain, so that the chain does not stop.
   */
  showUnasked(
    id: number,
    param: PanelRecord = null,
    opened: Callback | null = null,
    closed: Callback | null = null,
  ): void {
    const show = () => {
      this.closedPanels.delete(id);
      const opens = this.showPanel(id, param, opened, false, true, closed);
      // A panel that closed itself at once has already continued the chain.
      if (opens || this.closedPanels.has(id)) return;
      // Runs later, because the caller may add the other panels of the chain only after this call.
      timer.callLater(this, () => (closed ? closed.run() : this.successivelyShowLogic({ panelID: id })));
    };
    const row = this.getPanelData(id);
    const isLoaded = !row || this.loader.isLoaded(row);
    if (isLoaded && isAtHomeOrMap()) {
      show();
      return;
    }
    const showWhenFree = () => openWhenFree('news', show);
    if (isLoaded) showWhenFree();
    else this.loader.load(row, showWhenFree);
  }

  // Loading panels. Panels that were requested while others load wait in the queue `AddPackageShowOrder`.

  /** Loads the panel's code and UI packages, then opens the panel when it is its turn. Repeats a failed load once. */
  private loadThenShow(row: PanelRow, request: ShowRequest, opensOutOfTurn: boolean): void {
    // Each scene change increases `hideAllCount`.
    const { hideAllCount: countBefore } = this;
    const { pid, handler: opened } = request;
    this.AddPackagePid.set(pid, true);
    if (!opensOutOfTurn) this.addToQueue(request);
    const showsLoadingSign = row.parentID === PanelManageLayer.PANELLAYER;
    if (showsLoadingSign) this.showPanel(Idx.COMMON_ONLOADING);

    this.loader.load(row, () => {
      // A scene change closes all panels and clears the queue. Messages and loading signs open nevertheless.
      const hasSceneChanged = this.hideAllCount !== countBefore;
      if (hasSceneChanged && !opensOutOfTurn) return;

      const hasFailed = !this.loader.isLoaded(row);
      const hasFailedAgain = hasFailed && this.retriedPanels.has(pid);
      if (!hasFailedAgain) {
        if (hasFailed) this.retriedPanels.add(pid);
        this.showOrLoad(request);
        return;
      }
      // Gives up this panel, so that the others can open.
      this.endRequest(pid);
      if (!row._class) ResourcesManager.inst.showLoadFailure(row.className);
      opened?.runWith(null, false);
    });
  }

  private addToQueue({ pid, data, handler, secOpenHide, secTransHide, hClose }: ShowRequest): void {
    this.AddPackageShowOrder.push(pid, data, handler, secOpenHide, secTransHide, hClose);
  }

  /** Opens the requested panel, or loads it first. Called for requests that have waited or failed. */
  showOrLoad({ pid, data, handler, secOpenHide, secTransHide, hClose }: ShowRequest): void {
    this.showPanel(pid, data, handler, secOpenHide, secTransHide, hClose);
  }

  /** Opens the first panel of the queue, if it has loaded. */
  ShowAddPackageOrder(): void {
    const first = this.AddPackageShowOrder.one;
    if (!first) return;
    // A panel that is still loading is opened when its loading ends.
    const isLoading = this.AddPackagePid.has(first.pid) || !this.loader.isLoaded(this.getPanelData(first.pid));
    if (!isLoading) this.showOrLoad(first);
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

  /**
   * Whether the panel can open at once. If not, starts loading its code and UI packages, but does not open the panel
   * after that, because the player may be doing something else by then.
   */
  isReady(id: number): boolean {
    const row = this.getPanelData(id);
    if (!row || this.loader.isLoaded(row)) return true;
    this.loader.load(row, () => {});
    return false;
  }

  // Closing panels

  /**
   * Closes a panel, unless its `ForcedState` keeps it open. Then opens the panels and rewards that have waited for
   * this, except with `restoreConflicts` false, which is used when many panels are closed at once.
   */
  hidePanel(id: number | string, restoreConflicts = true): void {
    const panel = this.showPanelArr.find(({ panelID }) => panelID === Number(id));
    if (panel?.ForcedState) return;
    // `fillPanel` learns from this set that a panel has closed itself while opening. Such a panel is not shown yet.
    this.closedPanels.add(Number(id));
    if (!panel) return;

    guardPanel(panel.panelID, '隐藏UI失败', () => panel.onHide());
    ManageBasis.DataStatistics?.ClosePanel(panel.panelID, this.getPanelData(panel.panelID)?.className ?? '');
    panel.removeFromParent();
    this.removeFromShown(panel);
    if (restoreConflicts) this.RestorePanelConflicts(panel.panelID);
    GameEventManager.event(GameEventType.PANEL_HIDE_SUCCESS, [panel]);
    guardPanel(panel.panelID, '隐藏UI失败', () => panel.onHideSuccess());

    // A full-screen panel may have covered and hidden the closed one: it must be visible when it opens again.
    panel.visible = true;
    if (panel.isFullScreen) this.covered.update(panel);
    ResourcesManager.inst.ClearUiRes();
    this.WindowOptimizationRevoke(panel);
    if (restoreConflicts) timer.callLater(this.rewards, this.rewards.showWaiting);
  }

  private removeFromShown(panel: Panel): void {
    this.covered.forget(panel);
    const index = this.showPanelArr.indexOf(panel);
    if (index >= 0) this.showPanelArr.splice(index, 1);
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
   * Ids of the windows that were opened from the panel, and close with it: those in front of it, up to the first panel
   * that must stay open.
   */
  private popupsOver(panel: Panel): number[] {
    const index = this.showPanelArr.indexOf(panel);
    if (index < 0) return [];
    const panelsInFront = this.showPanelArr.slice(index + 1);
    // A full-screen panel was not opened from this one. A window in which the player writes would lose his text. So
    // both stay open, with all that is in front of them.
    const firstThatStays = panelsInFront.findIndex(
      ({ isFullScreen, panelID }) => isFullScreen || !!this.getPanelData(panelID)?.isForWriting,
    );
    const openedFromPanel = firstThatStays < 0 ? panelsInFront : panelsInFront.slice(0, firstThatStays);
    // Windows with rewards, and notices, have not been opened from the panel either.
    const opensByItself = (id: number) => this.getPanelData(id)!.showsPrizes || isNotice(id);
    return openedFromPanel.map(({ panelID }) => panelID).filter((id) => this.isWindow(id) && !opensByItself(id));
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
    this.rewards.dropWaiting();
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
    ManageBasis.PopPanelLogic?.closedWithAll(closed);
    this.notices.onClosedTogether(closed, mustClose);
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

  isWindow(id: number): boolean {
    const { parentID } = this.getPanelData(id)!;
    return parentID === PanelManageLayer.PANELLAYER || parentID === PanelManageLayer.POPUPLAYER;
  }

  /** Id of the front window, if a window is open. */
  get frontWindow(): number | undefined {
    return this.showPanelArr.findLast(({ panelID }) => this.isWindow(panelID))?.panelID;
  }

  /** Number of the last opened panel in the drawing order. Callers keep the number and pass it to `hasWindowSince`. */
  get lastOpened(): number {
    return this.order.last;
  }

  /** Whether a window has been opened since `lastOpened` had this value, or is loading. */
  hasWindowSince(lastOpened: number): boolean {
    const openedPanels = this.showPanelArr.filter((panel) => this.order.isOpenedSince(panel, lastOpened));
    return [...openedPanels.map(({ panelID }) => panelID), ...this.AddPackageShowOrder.ids].some((id) =>
      this.isWindow(id),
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
    if (row && !this.loader.isLoaded(row)) {
      report(`getPanelById接口 资源未加载 ${row.className}界面创建失败`);
      return null;
    }
    const newPanel = guardPanel(pid, '创建UI实例失败', () => {
      if (!row) throw new Error(`no panel ${id}`);
      const panel = new row._class!();
      panel.name = PanelManageIdx[row.name];
      panel.panelID = row.name;
      PanelManage._PanelInst.set(row.name, panel);
      return panel;
    });
    return newPanel || null;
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

  // Panels that wait until the player has read a notice or taken a reward (`PanelNotices`)

  /** The records of the panels that open when no notice is left, by panel id. */
  get PanelConflictsArr(): Map<number, ComPublicData> {
    return this.notices.heldBack;
  }

  mustWait(id: number, record: PanelRecord): boolean {
    return this.notices.mustWait(id, record);
  }

  PreventPanelConflicts(id: number, record: PanelRecord): boolean {
    return this.notices.admit(id, record);
  }

  /** Called when a panel has closed. If the panel was a notice, the panels that waited for it open. */
  RestorePanelConflicts(id: number): void {
    if (isNotice(id)) this.notices.restoreHeldBack();
  }

  /** Forgets a held-back panel, so that it does not open later. */
  dropHeldBack(id: number): void {
    this.notices.drop(id);
  }

  get isShowingPrizes(): boolean {
    return this.rewards.isShowing;
  }

  // Screenshot in place of the scene

  /**
   * Saves drawing time while a window is open: a screenshot replaces the home city or the world map behind the first
   * window.
   */
  WindowOptimization(panel: Panel): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    const isHomeOrMap = scene === SceneType.HOME || scene === SceneType.WMAP;
    const isVisibleWindow = panel.visible && panel instanceof QF_Window;
    // The player still watches the scene behind short messages, loading signs, the tutorial and the chat.
    const panelsOverLiveScene = [this.SPECIAL_UI, this.SPECIAL_UI2, this.SPECIAL_UI3, this.SPECIAL_UI4];
    const keepsSceneLive = panelsOverLiveScene.some((panels) => panels.has(panel.panelID));
    if (!isHomeOrMap || !isVisibleWindow || keepsSceneLive) return;
    // `IsNoMainUIShow`: whether a panel is open that does not belong to the main interface.
    const isOtherWindowOpen = this.IsNoMainUIShow() || this.IsPanelShow(Idx.MAIN_SCREENSHOT);
    if (isOtherWindowOpen) return;
    this.showPanel(Idx.MAIN_SCREENSHOT);
    // The bar with the player's resources lies above the screenshot.
    this.showPanel(Idx.MAIN_RESSHOW);
  }

  /** Called when a panel has closed. Shows the live scene again if no window is left. */
  WindowOptimizationRevoke(panel: Panel): void {
    if (this.getPanelData(panel.panelID)?.parentID === PanelManageLayer.MAINUI) return;
    if (this.IsPanelShow(Idx.MAIN_SCREENSHOT) && !this.IsNoMainUIShow()) this.hidePanel(Idx.MAIN_SCREENSHOT);
  }

  // Chains of panels that open one after another (`PanelChains`)

  /**
   * Adds a panel to the end of a chain. The caller opens the first panel himself. Each other one opens when the player
   * closes any panel of the list `triggers`.
   */
  successivelyShowPanel(
    type: SuccessivelyShowPanelType,
    id: number,
    data: PanelRecord = null,
    handler: Callback | null = null,
    triggers: number[] | null = null,
  ): void {
    this.chains.add(type, id, data, handler, triggers);
  }

  successivelyDelete(type: SuccessivelyShowPanelType): void {
    this.SuccessivelyInfoMap.delete(type);
  }

  /** Called when a panel begins to close. */
  private successivelyShowLogic({ panelID }: Pick<Panel, 'panelID'>): void {
    this.chains.openNextAfter(panelID);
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
}

/** Lets the platform open a web page in place of the panel. Returns false if the platform has none for it. */
function opensWebPageInstead(pid: number, activityId?: number): boolean {
  const isReplaced = !!ManageBasis.SdkProcess?.sdkInterceptPanel(pid, Number(activityId) || 0);
  // The player sees the activity on the web page, so its red dot goes out.
  if (isReplaced && activityId) ManageBasis.ActivityLogic?.openActionWnd(activityId);
  return isReplaced;
}

/** Writes the data with which a panel opens to the developer's console. Nested objects are too long for it. */
function logRecord(row: PanelRow, param: ComPublicData): void {
  if (!(param instanceof ComPublicData)) report(`${row.className}界面传参异常, 没有使用约定的ComPublicData方法`);
  const shorten = (value: unknown) => (value instanceof Object && !Array.isArray(value) ? 'object' : value);
  try {
    const fields = Object.entries(param).map(([key, value]) => [key, shorten(value)]);
    console.debug(`显示${row.className}传参:${toLog(Object.fromEntries(fields))}`);
  } catch {
    console.debug(`显示${row.className}`);
  }
}
