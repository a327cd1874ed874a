import { ComPublicData } from '../../core/ComPublicData';
import type { PanelTypes } from '../../core/features';
import { FunctionManage } from '../../core/FunctionManage';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { goesOn } from '../../core/goesOn';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { isAtHomeOrMap } from '../../core/mayInterrupt';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { SceneType } from '../../core/SceneType';
import { SuccessivelyShowPanelType } from '../../core/SuccessivelyShowPanelType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { whenFree } from '../../core/unasked';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { toLog } from '../../proto/Proto';
import { toAttackedCity, toCityAtWar, toFreeCity } from './cityJumps';
import { ComponentBasis } from './ComponentBasis';
import { GameUI } from './GameUI';
import { letSee } from './letSee';
import { followLink } from './panelJumps';
import type { PanelRow } from './PanelRow';
import { PanelShowOrder } from './PanelShowOrder';
import { QF_Window } from './QF_Window';
import { rechargeOffers } from './rechargeOffers';
import { ResourcesManager } from './ResourcesManager';

type Panel = ComponentBasis;
/** The panel's own types where its id is known. (Compared as texts, since any number would pass for an id.) */
type TypesById<I extends number | string> = `${I}` extends `${keyof PanelTypes}`
  ? PanelTypes[I & keyof PanelTypes]
  : { panel: Panel; record: ComPublicData };
type Record = ComPublicData | null;

interface SuccessivelyShowPanelClass {
  type: SuccessivelyShowPanelType;
  prepareIdArr: number[];
  prepareIdMap: Map<number, { data: Record; handler: Callback | null }>;
  /** The caller's own list: ids that he adds later count too. */
  triggerIdArr: number[];
}

const Idx = PanelManageIdx;
/** Milliseconds. */
const LOOK_FOR_PRIZES = 100;
/** Refused in builds under a store's review. */
const CLOSED_IN_REVIEW = new Set([1040, 1050, 1610, 1528, 1401, 1532]);
/** Panels that hold others back while they show. */
const NOTICES = [Idx.PLAYER_UPLEVEL, Idx.FUNCTION_OPEN, Idx.MAP_PEOPLERTRIBUTE];
/** Notices hold none of these back: a line that is down cannot wait for a tap. */
const NEVER_HELD = new Set([
  Idx.SCENE_JUMP_ANIM,
  Idx.COMMON_ITEM_VIEWINFOPOPUP,
  Idx.MAIN_INTERFACE,
  Idx.COMMON_SOCKET_RECONNECT,
]);
/** Warns of what happens on the map, and goes out of sight with it. It stays for the next warning, and shows the graver one. */
const OF_MAP = Idx.COMMON_WARNEFFECT;

/** Opens and closes every screen but the scenes. */
export class PanelManage {
  /** Rows of all features. */
  static readonly initPanelObject: PanelRow[] = [];
  /** Code of pages, by the panel that shows them. */
  static readonly pages: [host: number, load: () => Promise<unknown>][] = [];
  /** Link parameters that steer the jump itself. */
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

  /** Rises when everything is hidden: loads that end afterwards open nothing any more. */
  private generation = 0;
  /** Out of sight below one that covers the stage. Others stay unseen because they want to. */
  private readonly covered = new Set<Panel>();
  /** When panels were asked for: the later, the farther in front. Those that wait for a notice keep theirs by their records. */
  private readonly places = new WeakMap<object, number>();
  private lastPlace = 0;
  /** Held back when they had already begun to listen. */
  private readonly begun = new Set<number>();
  /** Closed since they were last asked to open. */
  private readonly closed = new Set<number>();
  /** Shows that were tried again once after a failed load. */
  private readonly retried = new Set<number>();
  /** What was won while the player still looked at something else that he has won. */
  private nextPrizes: Parameters<PanelManage['showPanel']>[] = [];

  /** Tools for developers come while the game already runs. */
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

  // Opening

  /** Whether it opens: at once, when its code has come, or in its turn. `handler` hears when that is, and whether it did. */
  showPanel(
    id: number | string,
    param: Record = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): boolean {
    const pid = Number(id);
    if (this.isClosedHere(pid, param)) return this.refuse(pid);
    const row = this.getPanelData(pid);
    if (!row) {
      report(`没有找到对应界面 PanelID输入错误:${id}`);
      return this.refuse(pid);
    }
    if (!this.isOpenToPlayer(row)) {
      handler?.runWith(null, false);
      return false;
    }
    const special = this.AddPackageShowOrder.isSpecial(pid);
    if (!this.isLoaded(row)) {
      this.waitForPackages(row, special, [pid, param, handler, secOpenHide, secTransHide, hClose]);
      return true;
    }
    this.retried.delete(pid);
    this.AddPackagePid.delete(pid);
    const head = this.AddPackageShowOrder.one;
    if (head && !special) {
      if (head.pid !== pid) {
        this.AddPackageShowOrder.push(pid, param, handler, secOpenHide, secTransHide, hClose);
        // The one before it may be ready by now.
        this.ShowAddPackageOrder();
        return true;
      }
      this.AddPackageShowOrder.splice(0);
    }
    if (!this.AddPackagePid.size) this.hidePanel(Idx.COMMON_ONLOADING);
    const panel = this.getPanelById(pid);
    if (!panel) {
      handler?.runWith(null, false);
      this.ShowAddPackageOrder();
      return false;
    }
    const place = this.placeOf(param);
    if (row.showsPrizes === 'inTurn' && this.isTaken(pid)) {
      // What has waited for its packages is asked for by each load.
      const known = [panel.panelData, ...this.nextPrizes.map(([, record]) => record)];
      if (!known.includes(param)) {
        this.nextPrizes.push([pid, param, handler, secOpenHide, secTransHide, hClose]);
        if (this.IsPanelShow(pid)) this.bringForward(panel, place);
      }
      this.ShowAddPackageOrder();
      return true;
    }
    if (this.IsPanelShow(pid)) {
      if (secOpenHide) {
        this.hidePanel(pid);
        this.ShowAddPackageOrder();
        return false;
      }
      if (secTransHide && !this.SPECIAL_UI.has(pid) && pid !== OF_MAP) {
        if (panel.isFullScreen) this.hidePopups(this.popupsOver(panel));
        this.hidePanel(pid);
      }
    }
    if (GameConfig.isShowLog && param) this.logRecord(row, param);
    panel.hClose = hClose;
    this.places.set(panel, place);
    this.closed.delete(pid);
    const { isReturn } = ComponentBasis;
    ComponentBasis.isReturn = !!param?.isBack();
    const accepts = this.guarded(pid, '显示UI失败', () => panel.onDisplay(param));
    ComponentBasis.isReturn = isReturn;
    if (!accepts || this.closed.has(pid)) {
      // It has closed itself, and what it has begun to listen to since then ends as well.
      if (accepts) this.guarded(pid, '隐藏UI失败', () => panel.onHide());
      else if (!panel.parent) panel.undoDisplay();
      handler?.runWith(panel, false);
      this.ShowAddPackageOrder();
      return false;
    }
    if (this.PreventPanelConflicts(pid, param)) this.attach(panel, row, param);
    GameEventManager.event(GameEventType.PANEL_SHOW_SUCCESS, [panel]);
    handler?.runWith(panel, true);
    this.ShowAddPackageOrder();
    return true;
  }

  /** For what comes by itself: away from home, or if it has to load first, it waits until the player is open to news. */
  showUnasked(...args: Parameters<PanelManage['showPanel']>): void {
    const row = this.getPanelData(Number(args[0]));
    const isLoaded = !row || this.isLoaded(row);
    if (isLoaded && isAtHomeOrMap()) {
      this.showInTurn(...args);
      return;
    }
    const showWhenFree = () => whenFree('news', () => this.showInTurn(...args));
    if (isLoaded) showWhenFree();
    else this.load(row, showWhenFree);
  }

  /** One of a chain that does not want to show leaves its turn to the next. */
  private showInTurn(...args: Parameters<PanelManage['showPanel']>): void {
    const panelID = Number(args[0]);
    const closed = args[5];
    this.closed.delete(panelID);
    if (this.showPanel(...args) || this.closed.has(panelID)) return;
    // The others may join the chain right after the first.
    timer.callLater(this, () => (closed ? closed.run() : this.successivelyShowLogic({ panelID })));
  }

  /** Shops and stores that publish the game decide about some panels. */
  private isClosedHere(pid: number, param: Record): boolean {
    if (GameConfig.iosVerify && CLOSED_IN_REVIEW.has(pid)) return true;
    if (SysGameConfig.NOSHOWPAYFLAG && pid === Idx.RECHARGE_DLG) return true;
    if (!ManageBasis.SdkProcess?.sdkInterceptPanel(pid, Number(param?.tab) || 0)) return false;
    if (param?.tab) ManageBasis.ActivityLogic?.openActionWnd(param.tab);
    return true;
  }

  /** Tells the player what he lacks for it. */
  private isOpenToPlayer(row: PanelRow): boolean {
    const lacksLegion = row.isLegion && !ManageBasis.classes.LegionData.isHaveLegion();
    if (!lacksLegion && (!row.functionID || FunctionManage.inst.IsOpenAndPrompt(row.functionID))) return true;
    this.refuse(row.name);
    if (lacksLegion) this.showPanel(Idx.LEGION_JOIN);
    return false;
  }

  private attach(panel: Panel, row: PanelRow, param: Record): void {
    ManageBasis.DataStatistics?.OpenPanel(panel.panelID, row.className);
    if (panel.IsScreenShot) this.WindowOptimization(panel);
    this.DisplayPanel(panel.panelID, isConnectionError(panel.panelID, param) ? PanelManageLayer.TOPLAYER : null);
    this.cover(panel);
    if (row.showsPrizes) letSee(panel);
    this.guarded(panel.panelID, '显示UI失败', () => panel.DisplaySuccess());
  }

  /** In front of all others, but for what comes back after a notice. */
  private placeOf(record: Record): number {
    const kept = record && this.places.get(record);
    if (!kept) return ++this.lastPlace;
    this.places.delete(record);
    return kept;
  }

  /** Not for what is no panel. */
  private isOlder(one: object, other: object): boolean {
    return this.places.get(one)! < this.places.get(other)!;
  }

  /** A window that leaves pop-ups in sight lies in front of those that it was opened from. */
  private layerOf(panel: Panel, { parentID }: PanelRow): PanelManageLayer {
    const isAbovePopup =
      parentID === PanelManageLayer.PANELLAYER &&
      !panel.isFullScreen &&
      GameUI.popupLayer.children.some((other) => this.isOlder(other, panel));
    return isAbovePopup ? PanelManageLayer.POPUPLAYER : parentID;
  }

  /** Banners, questions, the tutorial and news of the line: the player sees them wherever he is. */
  private staysAbove(id: number): boolean {
    return this.getPanelData(id)!.parentID >= PanelManageLayer.NOTICELAYER && id !== OF_MAP;
  }

  private isWindow(id: number): boolean {
    const { parentID } = this.getPanelData(id)!;
    return parentID === PanelManageLayer.PANELLAYER || parentID === PanelManageLayer.POPUPLAYER;
  }

  /** The window that the player looks at. */
  get frontWindow(): number | undefined {
    return this.showPanelArr.findLast(({ panelID }) => this.isWindow(panelID))?.panelID;
  }

  /** Grows with every panel that opens, and is the same for one that comes back after a notice. */
  get newest(): number {
    return this.lastPlace;
  }

  /** Whether a window has opened since, or is loading. */
  hasWindowAfter(newest: number): boolean {
    const since = this.showPanelArr.filter((panel) => this.places.get(panel)! > newest);
    return [...since.map(({ panelID }) => panelID), ...this.AddPackageShowOrder.ids].some((id) => this.isWindow(id));
  }

  private waitForPackages(row: PanelRow, special: boolean, args: Parameters<PanelManage['showPanel']>): void {
    const [, param, handler, secOpenHide, secTransHide, hClose] = args;
    const pid = row.name;
    this.AddPackagePid.set(pid, true);
    if (!special) this.AddPackageShowOrder.push(pid, param, handler, secOpenHide, secTransHide, hClose);
    if (row.parentID === PanelManageLayer.PANELLAYER) this.showPanel(Idx.COMMON_ONLOADING);
    const { generation } = this;
    this.load(row, () => {
      if (generation !== this.generation && !special) return;
      if (this.isLoaded(row) || !this.retried.has(pid)) {
        if (!this.isLoaded(row)) this.retried.add(pid);
        this.showPanel(...args);
        return;
      }
      // The second load has failed too: this show is over, the others go on.
      this.refuse(pid);
      if (!row._class) ResourcesManager.inst.tellFailure(row.className);
      handler?.runWith(null, false);
    });
  }

  /** Whether it can open at once. Else it begins to load: much may have changed when it has come. */
  isReady(id: number): boolean {
    const row = this.getPanelData(id);
    if (!row || this.isLoaded(row)) return true;
    this.load(row, () => {});
    return false;
  }

  private isLoaded(row: PanelRow | undefined): boolean {
    return !!row?._class && ResourcesManager.inst.IsAddPackage(row.resName);
  }

  /** Brings the panel's class and its packages side by side. */
  private load(row: PanelRow, done: () => void): void {
    let left = 2;
    const end = () => {
      if (!--left) done();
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

  /** A show that ends here no longer keeps the others waiting. */
  private refuse(pid: number): false {
    this.retried.delete(pid);
    if (this.AddPackagePid.delete(pid)) {
      this.AddPackageShowOrder.remove(pid);
      if (!this.AddPackagePid.size) this.hidePanel(Idx.COMMON_ONLOADING);
      this.ShowAddPackageOrder();
    }
    return false;
  }

  ShowAddPackageOrder(): void {
    const head = this.AddPackageShowOrder.one;
    // Whose load has not ended yet is shown by the end of it.
    if (!head || this.AddPackagePid.has(head.pid) || !this.isLoaded(this.getPanelData(head.pid))) return;
    this.showPanel(head.pid, head.data, head.handler, head.secOpenHide, head.secTransHide, head.hClose);
  }

  DisplayPanel(id: number, layer: PanelManageLayer | null = null): void {
    const panel = this.getPanelById(id);
    const row = this.getPanelData(id);
    if (!panel || !row) return;
    panel.visible = true;
    this.begun.delete(id);
    if (!panel.parent && row.resName.length) ResourcesManager.inst.addReference(row.resName);
    const isInFront = (other: object) => this.isOlder(panel, other);
    const place = this.getParent(layer ?? this.layerOf(panel, row));
    if (place) {
      const next = row.addChildMin ? 0 : place.children.findIndex(isInFront);
      place.addChildAt(panel, next < 0 ? place.numChildren : next);
    }
    if (this.SPECIAL_UI.has(id)) return;
    this.forget(panel);
    const next = this.showPanelArr.findIndex(isInFront);
    this.showPanelArr.splice(next < 0 ? this.showPanelArr.length : next, 0, panel);
  }

  getParent(layer: PanelManageLayer): UiComponent | null {
    const place = GameUI.inst && GameUI.layerOf(layer);
    if (!place) report(`parentID错误:${layer}`);
    return place;
  }

  // Closing

  hidePanel(id: number | string, restoreConflicts = true): void {
    const panel = this.showPanelArr.find((one) => one.panelID === Number(id));
    if (panel?.ForcedState) return;
    this.closed.add(Number(id));
    if (!panel) return;
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHide());
    ManageBasis.DataStatistics?.ClosePanel(panel.panelID, this.getPanelData(panel.panelID)?.className ?? '');
    panel.removeFromParent();
    this.forget(panel);
    if (restoreConflicts) this.RestorePanelConflicts(panel.panelID);
    GameEventManager.event(GameEventType.PANEL_HIDE_SUCCESS, [panel]);
    this.guarded(panel.panelID, '隐藏UI失败', () => panel.onHideSuccess());
    panel.visible = true;
    if (panel.isFullScreen) this.cover(panel);
    ResourcesManager.inst.ClearUiRes();
    this.WindowOptimizationRevoke(panel);
    if (restoreConflicts) timer.callLater(this, this.showNextPrizes);
  }

  /** After a panel has come or gone: what lies below the last one that covers the stage is out of sight, nothing else. */
  private cover(changed: Panel): void {
    const last = this.showPanelArr.findLastIndex(({ isFullScreen }) => isFullScreen);
    this.showPanelArr.forEach((panel, i) => {
      if (i >= last || this.staysAbove(panel.panelID)) {
        if (this.covered.delete(panel)) panel.visible = true;
      } else if (panel.visible) {
        panel.visible = false;
        this.covered.add(panel);
      }
    });
    if (changed.isFullScreen && ManageBasis.SceneManage) ManageBasis.SceneManage.visible = last < 0;
  }

  /** What it shows is over, and what was opened or asked from it would lead nowhere. */
  closePopupsOver(panel: Panel): void {
    const popups = this.popupsOver(panel);
    GameEventManager.event(GameEventType.PANEL_IS_OVER, [[panel.panelID, ...popups]]);
    this.hidePopups(popups);
  }

  /** Those that were opened from it. */
  private popupsOver(panel: Panel): number[] {
    const place = this.showPanelArr.indexOf(panel);
    if (place < 0) return [];
    const above = this.showPanelArr.slice(place + 1);
    const next = above.findIndex(
      ({ isFullScreen, panelID }) => isFullScreen || this.getPanelData(panelID)?.isWrittenIn,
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
    this.generation++;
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
    this.nextPrizes = [];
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
    // What the notice held back closes with the rest; opened first, it could bring the next notice, without end.
    for (const id of [...this.PanelConflictsArr.keys()]) {
      if (!test(id)) continue;
      this.dropHeldBack(id);
      this.getPanelById(id, false)?.closedWithAll();
    }
    this.RestorePanelConflicts(notice);
  }

  private forget(panel: Panel): void {
    this.covered.delete(panel);
    const index = this.showPanelArr.indexOf(panel);
    if (index >= 0) this.showPanelArr.splice(index, 1);
  }

  // Asking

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
    const known = PanelManage._PanelInst.get(pid);
    if (known || !create) return known ?? null;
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

  // Notices that make others wait

  /** Whether the panel waits until something else has been seen. */
  isHeldBack(id: number, record: Record): boolean {
    return (
      this.IsPanelShow(Idx.MAP_PEOPLERTRIBUTE) ||
      (id !== Idx.MAP_PEOPLERTRIBUTE &&
        (this.IsPanelShow(Idx.PLAYER_UPLEVEL) || this.IsPanelShow(Idx.FUNCTION_OPEN))) ||
      // It closes all others.
      (id === Idx.FUNCTION_OPEN && !record?.ignoreHidePanle && this.isShowingPrizes)
    );
  }

  PreventPanelConflicts(id: number, record: Record): boolean {
    if (NEVER_HELD.has(id)) return true;
    if (SysGameConfig.GUIDE_ONGOING && (id === Idx.GUIDE_DIALOG_TALK || id === Idx.GUIDE_DIALOG_MASK)) return true;
    if (isConnectionError(id, record)) return true;
    if (this.isHeldBack(id, record)) {
      if (this.isShowingPrizes) this.giveBackAfterPrizes();
      this.holdBack(id, record);
      this.begun.add(id);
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
    const kept = record ?? this.getPanelUIParam(id)!;
    this.places.set(kept, this.places.get(this.getPanelById(id)!)!);
    this.PanelConflictsArr.set(id, kept);
  }

  /** It will not be given back. */
  dropHeldBack(id: number): void {
    this.places.delete(this.PanelConflictsArr.get(id)!);
    this.PanelConflictsArr.delete(id);
    if (this.begun.delete(id)) this.guarded(id, '隐藏UI失败', () => this.getPanelById(id, false)?.onHide());
  }

  RestorePanelConflicts(id: number): void {
    if (NOTICES.includes(id)) this.giveBack();
  }

  /** The player looks at what he has won, or will in a moment: whoever closes windows unasked waits for the end of it. */
  get isShowingPrizes(): boolean {
    const shown = this.showPanelArr.map(({ panelID }) => panelID);
    const coming = [
      ...this.AddPackagePid.keys(),
      ...this.AddPackageShowOrder.ids,
      ...this.nextPrizes.map(([id]) => Number(id)),
    ];
    return [...shown, ...coming].some((id) => this.getPanelData(id)?.showsPrizes);
  }

  /** Shown, or held back by a notice. */
  private isTaken(id: number): boolean {
    return this.IsPanelShow(id) || this.PanelConflictsArr.has(id);
  }

  /** Or nothing would tell of what follows them, while a window lies over them. */
  private bringForward(prizes: Panel, place: number): void {
    const above = this.showPanelArr.slice(this.showPanelArr.indexOf(prizes) + 1);
    if (!above.some(({ panelID }) => this.isWindow(panelID) && !NOTICES.includes(panelID))) return;
    this.places.set(prizes, place);
    this.DisplayPanel(prizes.panelID);
    letSee(prizes);
  }

  private showNextPrizes(): void {
    // What is still not its turn lines up again.
    for (const args of this.nextPrizes.splice(0)) this.showPanel(...args);
  }

  /** It looks again and again, since prizes also go with a scene, or fail to load. */
  private giveBackAfterPrizes(): void {
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    if (CurrSceneID === SceneType.LOGIN) for (const id of [...this.PanelConflictsArr.keys()]) this.dropHeldBack(id);
    else if (this.isShowingPrizes || IsChangeScene || !isAtHomeOrMap())
      timer.once(LOOK_FOR_PRIZES, this, this.giveBackAfterPrizes);
    else this.giveBack();
  }

  private giveBack(): void {
    if (NOTICES.some((notice) => this.IsPanelShow(notice))) return;
    const waiting = this.PanelConflictsArr;
    this.PanelConflictsArr = new Map();
    for (const [pid, record] of waiting) {
      record.isPanelBack = true;
      this.showPanel(pid, record);
    }
    this.showNextPrizes();
  }

  // A still picture in place of the scene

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
    const over = () => {
      if (chain.type === SuccessivelyShowPanelType.LOGIN_ACTIVITY) ManageBasis.PopPanelLogic.stopPopPanel();
    };
    let id = chain.prepareIdArr.shift();
    if (id === panelID) id = chain.prepareIdArr.shift();
    if (id === undefined) {
      this.SuccessivelyInfoMap.delete(chain.type);
      over();
      return;
    }
    let closed: Callback | null = null;
    if (!chain.prepareIdArr.length) {
      this.SuccessivelyInfoMap.delete(chain.type);
      closed = Callback.of(this, over);
    }
    const next = chain.prepareIdMap.get(id);
    this.showUnasked(id, next?.data ?? null, next?.handler ?? null, false, true, closed);
  }

  // Links

  Jump(target: string, params: string, caller: Panel | null = null, extra: unknown = null): void {
    if (!goesOn()) followLink(this, target, params, caller, extra);
  }

  /** Leads to the first offer of the list that is worth showing; false without one. */
  JumpRecharge(caller: Panel | null = null, extra: unknown = null): boolean {
    const offer = TemplateReader.getTemplateArray(TemplateReader.RECHARGE_JUMP).find((row) =>
      rechargeOffers.get(row.panelid)?.(),
    );
    if (offer) this.Jump(offer.pl_id, offer.pl_param, caller, extra);
    return !!offer;
  }

  // To a city of the world map that is worth attacking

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

  // Guards

  /** A panel that fails is reported; the client goes on. */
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
