import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { Callback } from '../../engine/Callback';
import { AdjustFilter } from '../../engine/Filters';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { Controller } from '../../engine/ui/Controller';
import type { UiButton } from '../../engine/ui/UiButton';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

/** A resource bar inside a panel. The panel shows and hides its resource bars together with itself. */
export interface ResourceStrip extends UiObject {
  onDisplay(): void;
  onHide(): void;
  onDestroy(): void;
}

/** A component around whose children the tutorial can show a frame. `ObjtargetCom` is the frame that is shown now. */
export interface FrameHolder {
  ObjtargetCom?: (UiObject & { TweenCompleted?: boolean }) | null;
}

interface Flicker {
  component: UiObject;
  filter: AdjustFilter;
  brightness: number;
  step: number;
}

/** Events after which money, items, heroes, troops or stamina may have changed. */
const BELONGINGS_EVENTS = [
  GameEventType.PLAYER_ATTR_UPDATE,
  GameEventType.PLAYER_QHTL_UPDATE,
  GameEventType.BAG_UPDATE,
  GameEventType.HERO_ACTIVE,
  GameEventType.HERO_UPDATA,
  GameEventType.CAMP_UPDATA,
] as const;

/** Properties that a path passed to `getCompent` may not set, because this would change the object's class. */
const FORBIDDEN_PROPERTIES = new Set(['__proto__', 'constructor', 'prototype']);

/** Base class of panels and scenes, and of the pages inside panels. */
export class ComponentBasis<out K extends ComponentName = AnyComponent> extends UiComponent {
  /** Creates the resource bars for the children "com_res_…". Set in `src/ui/widgets/register.ts`. */
  static makeResourceStrip: ((id: number, place: UiComponent, owner: UiComponent) => ResourceStrip) | null = null;

  _PanelID: number = -1;
  // The data with which the panel was opened. `any`, because each panel has its own class for these data.
  m_PanelData: any = null;
  m_comBase!: UiComponent<K>;
  hideHandlerId = 0;
  hideTime = 0;
  isEventHide = false;
  /** While true, the panel manager does not hide the panel. */
  ForcedState = false;
  hClose: Callback | null = null;
  IsScreenShot = false;
  /** Whether the panel covers everything below it. */
  readonly isFullScreen: boolean = false;

  protected m_aryResCom: ResourceStrip[] = [];
  protected m_aryResID: number[] = [];
  protected m_aryCrossServerResID: number[] = [];
  protected m_btnResList: UiButton | null = null;
  protected m_lstCrossServerRes: UiList | null = null;
  protected m_cCrossServerRes: Controller | null = null;
  protected m_nSelectCrossServerResID = 0;
  private FlickerCom: Flicker[] = [];

  /** True while the player returns to a panel. The panel then keeps its scroll positions. */
  static isReturn = false;
  /** True before the first display and after each hiding. */
  private isFirstDisplay = true;

  /**
   * Redraws what depends on money, items, heroes or troops. Called at the end of each frame in which they have changed
   * while the panel is open. Must keep what the player has typed, chosen or ticked.
   */
  protected belongingsChanged?(): void;

  /**
   * Called when a new day begins while the panel is open. Repeats the requests to the server that were sent on opening,
   * and redraws what the new day has changed.
   */
  protected onNewDay?(): void;

  /** The component from the UI package, with its children, controllers and transitions by name. */
  get view(): UiComponent<K> {
    return this.m_comBase;
  }

  get panelID(): number {
    return this._PanelID;
  }

  set panelID(value: number) {
    this._PanelID = value;
  }

  get panelData(): any {
    return this.m_PanelData;
  }

  get PanelData(): any {
    return this.m_PanelData;
  }

  override dispose(): void {
    if (this.isDisposed) return;
    this.onDestroy();
    super.dispose();
  }

  /** Shows the content of `record`. Returns false if the panel does not open. */
  onDisplay(record?: ComPublicData | null): boolean {
    if (this.isFirstDisplay && !ComponentBasis.isReturn && this.m_comBase) rewind(this.m_comBase);
    this.isFirstDisplay = false;
    if (this.belongingsChanged)
      for (const event of BELONGINGS_EVENTS) GameEventManager.on(event, this, this.drawBelongings);
    if (this.onNewDay) GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.onNewDay);
    for (const strip of this.m_aryResCom) strip.onDisplay();
    const flash = record?.flash ? this.m_comBase?.findChild(record.flash) : null;
    if (flash) this.setComFlicker(flash);
    this.m_PanelData = record ?? null;
    if (record?.playTra) this.m_comBase?.findTransition(record.playTra)?.play(undefined, -1);
    if (record?.playFrameAni) {
      const target = this.getCompent(record.playFrameAni);
      if (target) ManageBasis.TweenEffect?.createFrameAni(target, this.m_comBase, 500);
    }
    this.m_comBase?.setPage('c_zw', this.smallGame);
    return true;
  }

  private drawBelongings(): void {
    timer.callLater(this, this.belongingsChanged!);
  }

  /**
   * Called after `onDisplay` returned false. Stops redrawing. Other listeners stay, because the panel may wait for an
   * event to open later.
   */
  undoDisplay(): void {
    for (const event of BELONGINGS_EVENTS) GameEventManager.off(event, this, this.drawBelongings);
    if (this.onNewDay) GameEventManager.off(GameEventType.EVERY_DAY_RESET, this, this.onNewDay);
    for (const strip of this.m_aryResCom) strip.onHide();
    stage.offAllCaller(this);
  }

  /** Called after the panel was added to the stage. */
  DisplaySuccess(): void {}

  /**
   * Stops all listeners and timers of the panel. Listeners that must outlive the panel need another owner, such as the
   * class.
   */
  onHide(): void {
    this.isFirstDisplay = true;
    for (const strip of this.m_aryResCom) strip.onHide();
    const record = this.m_PanelData as ComPublicData | null;
    if (record) record.isSceneBack = false;
    if (record?.playTra) this.m_comBase?.findTransition(record.playTra)?.stop(true, false);
    this.clearFrameAni();
    this.hideTime = ManageBasis.CharData?.time ?? 0;
    this.closeComFlicker();
    GameEventManager.event(GameEventType.CLEAR_POWER_QUEUE);
    this.stopListening();
  }

  onHideSuccess(): void {}

  /**
   * Called when all windows are closed at once and this panel is among them, even if it was still waiting for a notice
   * to close.
   */
  closedWithAll(): void {}

  onDestroy(): void {
    for (const strip of this.m_aryResCom) strip.onDestroy();
    this.m_aryResCom = [];
    this.closeComFlicker();
    this.stopListening();
  }

  protected stopListening(): void {
    GameEventManager.offAllCaller(this);
    stage.offAllCaller(this);
    timer.clearAll(this);
  }

  /** Called after a lost connection has been restored. */
  socketReconnect(): void {}

  // Closing the panel

  /** Reopens the panel from which this one was opened, then closes this one. */
  closeInterfaceAndRestore(): void {
    const openerId = this.hideHandlerId;
    if (openerId > 0) {
      this.hideHandlerId = 0;
      const { PanelManage } = ManageBasis;
      const record = PanelManage.getPanelById(openerId)?.panelData ?? PanelManage.getPanelUIParam(openerId);
      if (record) record.isPanelBack = true;
      PanelManage.showPanel(openerId, record);
    }
    this.closeInterface();
  }

  closeInterface(): void {
    this.closeSuccess();
  }

  /** Closes the panel and the windows that were opened from it, because the event that it shows is over. */
  closeWithPopups(): void {
    ManageBasis.PanelManage.closePopupsOver(this);
    this.closeInterface();
  }

  closeSuccess(): void {
    if (!this._PanelID || this._PanelID === -1) {
      report('此面板未定义PanelID');
      return;
    }
    if (!this.isEventHide) GameEventManager.event(GameEventType.PANEL_HIDE_READY, [this]);
    ManageBasis.PanelManage.hidePanel(this._PanelID);
    this.isEventHide = false;
    const record = this.m_PanelData as ComPublicData | null;
    const handler = record?.cHandler;
    if (record && handler) {
      record.cHandler = null;
      handler.run();
    }
    const closed = this.hClose;
    this.hClose = null;
    closed?.run();
    this.hideHandlerId = 0;
  }

  // Blinking components

  setComFlicker(component: UiObject): void {
    const filter = new AdjustFilter();
    component.filters = [filter];
    this.FlickerCom.push({ component, filter, brightness: 100, step: -2 });
    timer.frameLoop(1, this, this.CpmFlickerTimeUp);
  }

  CpmFlickerTimeUp(): void {
    for (const one of this.FlickerCom) {
      one.brightness += one.step;
      if (one.brightness <= 0) [one.brightness, one.step] = [0, 2];
      else if (one.brightness >= 100) [one.brightness, one.step] = [100, -2];
      one.filter.adjust(one.brightness);
    }
  }

  closeComFlicker(): void {
    for (const { component } of this.FlickerCom) if (!component.isDisposed) component.filters = null;
    this.FlickerCom = [];
    timer.clear(this, this.CpmFlickerTimeUp);
  }

  clearFrameAni(): void {
    const holder = this.m_comBase as FrameHolder | undefined;
    if (!holder?.ObjtargetCom) return;
    holder.ObjtargetCom.dispose();
    holder.ObjtargetCom = null;
  }

  // Resource bars

  /** Turns the children "com_res_<id>" of a component into resource bars. */
  addResCom(component: UiComponent): void {
    const folded = this.smallGame;
    component.setPage('c_zw', folded);
    this.m_btnResList = component.findChild('btn_resshow');
    for (const child of [...component.children]) {
      const parts = child.name.split('_');
      if (parts.length !== 3 || parts[0] !== 'com' || parts[1] !== 'res') continue;
      const id = Number(parts[2]);
      const hidden =
        folded &&
        !!this.m_btnResList &&
        id >= GameDataConfig.RESOURCE_ID_SILVER &&
        id <= GameDataConfig.RESOURCE_ID_TIE;
      child.visible = !hidden;
      if (hidden) {
        this.m_aryResID.unshift(id);
      } else {
        const strip = ComponentBasis.makeResourceStrip?.(id, child as UiComponent, component);
        if (strip) this.m_aryResCom.unshift(strip);
      }
    }
    const button = this.m_btnResList;
    if (!button) return;
    button.visible = folded;
    if (!folded) return;
    this.m_nSelectCrossServerResID = this.m_aryResID[0];
    this.m_lstCrossServerRes = button.findChild('list_res');
    this.m_cCrossServerRes = button.findController('selectChange');
    this.m_lstCrossServerRes?.setRenderer(this, this.onRenderCrossServerResItem);
    this.m_lstCrossServerRes?.onRowSwitch(this, this.onClickCrossServerResItem);
    (button.findChild('btn_show') as UiButton | null)?.onClick(this, this.onClickCrossServer);
    this.showFoldedResources([this.m_nSelectCrossServerResID]);
  }

  onRenderCrossServerResItem(index: number, item: UiComponent): void {
    const id = this.m_aryCrossServerResID[index];
    const max = ManageBasis.PropertySLogic.getTotalAttr(
      GameDataConfig.PROPENTY_S_TYPE_S + GameDataConfig.changeItemIDToObject(id),
    );
    const value = ManageBasis.CharData.getResValue(id);
    item.setPage('c_show', 1);
    const icon = item.findChild('icon');
    if (icon) icon.icon = ResConfig.getMainInterfaceRes(id);
    const bar = item.findChild('bar_value');
    if (bar) {
      bar.max = max;
      bar.value = value;
      bar.visible = true;
    }
    const text = item.findChild('text_value');
    if (text) text.text = ComFunConfig.frameValue(value);
    item.setPage('c_colour', max > 0 && value >= max);
    item.data = id;
  }

  onClickCrossServerResItem(item: UiComponent): void {
    this.m_nSelectCrossServerResID = item.data;
    if (this.m_lstCrossServerRes?.numItems === 1) {
      openPanel(PanelManageIdx.WAREHOUSE_DLG, { resID: item.data });
      return;
    }
    if (this.m_cCrossServerRes) this.m_cCrossServerRes.selectedIndex = this.m_cCrossServerRes.selectedIndex ? 0 : 1;
    this.onClickCrossServer();
  }

  onClickCrossServer(): void {
    const first = this.m_nSelectCrossServerResID;
    const others = this.m_cCrossServerRes?.selectedIndex === 1 ? this.m_aryResID.filter((id) => id !== first) : [];
    this.showFoldedResources([first, ...others]);
  }

  /**
   * Finds a component by a path such as "panel id$child$child|property|value". The optional last part sets a property
   * of the child.
   */
  getCompent(path: string): any {
    const [panelId, ...steps] = path.split('$');
    const panel = ManageBasis.PanelManage.getPanelById(Number(panelId));
    let current: UiObject | null = (panel?.m_comBase as UiObject | undefined) ?? null;
    for (let i = 0; i < steps.length && current; i++) {
      const [name, property, value] = steps[i].split('|');
      if (current instanceof UiList) {
        if (name === 'InstListId') {
          const list = ManageBasis.PanelManage.getPanelById(PanelManageIdx.INSTANCE_LIST);
          return current.getChildAt(list?.getInstIndById(Number(steps[i + 1])) ?? -1) ?? current;
        }
        const child: UiObject | null = current.getChildAt(Number(name));
        if (!child) return current;
        current = child;
        if (property && value) setData(current, property, value);
      } else {
        current = (current as UiComponent).findChild?.(name) ?? null;
        if (current && property && value) setData(current, property, value);
      }
    }
    return current;
  }

  protected get smallGame(): boolean {
    return ManageBasis.CharData?.isSmallGame() ?? false;
  }

  private showFoldedResources(ids: number[]): void {
    this.m_aryCrossServerResID = ids;
    if (this.m_lstCrossServerRes) this.m_lstCrossServerRes.numItems = ids.length;
  }
}

/** Scrolls the component and everything in it back to the beginning. */
function rewind(component: UiComponent): void {
  component.scrollPane?.rewind();
  for (const child of component.children) if (child instanceof UiComponent) rewind(child);
}

/**
 * Sets a property for `getCompent`. Only data fields, never methods, because another player's link can contain the
 * path.
 */
function setData(target: UiObject, property: string, value: string): void {
  const record = target as unknown as Record<string, unknown>;
  if (FORBIDDEN_PROPERTIES.has(property) || !(property in record) || typeof record[property] === 'function') return;
  record[property] = value;
}
