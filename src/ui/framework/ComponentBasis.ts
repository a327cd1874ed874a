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

/** Change of a blinking component's brightness per frame. The brightness is between 0 and 100. */
const BLINK_STEP = 2;
/** Pages of `c_show` in the row of a resource. */
enum ResourceRow {
  PLAIN,
  WITH_BACKGROUND,
}
/** Pages of `selectChange` of the button that shows folded resources. */
enum FoldedResources {
  FIRST,
  ALL,
}

/** Properties that a path passed to `getCompent` may not set, because this would change the object's class. */
const FORBIDDEN_PROPERTIES = new Set(['__proto__', 'constructor', 'prototype']);

/**
 * Base class of panels and scenes, and of the pages inside panels.
 *
 * The panel manager calls `onDisplay` with the panel's record, adds the panel to the stage and calls `DisplaySuccess`.
 * The panel closes itself with `closeInterface`; `closeSuccess` makes the manager hide it, which calls `onHide`.
 */
export class ComponentBasis<out K extends ComponentName = AnyComponent> extends UiComponent {
  /** Creates the resource bars for the children "com_res_…". Set in `src/ui/widgets/register.ts`. */
  static makeResourceStrip: ((id: number, place: UiComponent, owner: UiComponent) => ResourceStrip) | null = null;

  _PanelID: number = -1;
  // The data with which the panel was opened. `any`, because each panel has its own class for these data.
  m_PanelData: any = null;
  m_comBase!: UiComponent<K>;
  /** Id of the panel from which this one was opened, if that panel must open again when this one closes. */
  hideHandlerId = 0;
  /** Server time in seconds at which the panel was last closed. */
  hideTime = 0;
  /** Whether `PANEL_HIDE_READY` has already been sent for the closing that has begun. */
  isEventHide = false;
  /** While true, the panel manager does not hide the panel. */
  ForcedState = false;
  /** Runs once when the panel closes itself. */
  hClose: Callback | null = null;
  IsScreenShot = false;
  /** Whether the panel covers everything below it. */
  readonly isFullScreen: boolean = false;

  protected m_aryResCom: ResourceStrip[] = [];
  // In the layout for small games, one button (`m_btnResList`) replaces several resource bars.
  /** Resources without their own bar. */
  protected m_aryResID: number[] = [];
  /** Resources that the button lists now: the selected one or all. */
  protected m_aryCrossServerResID: number[] = [];
  protected m_btnResList: UiButton | null = null;
  protected m_lstCrossServerRes: UiList | null = null;
  protected m_cCrossServerRes: Controller | null = null;
  protected m_nSelectCrossServerResID = 0;
  private FlickerCom: Flicker[] = [];

  /** True while the player returns to a panel. The panel then keeps its scroll positions. */
  static isReturn = false;
  /** Whether the panel was closed since its last display. The next display then scrolls back to the beginning. */
  private wasClosed = true;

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

  /** Shows the content of `record`. Subclasses return false if the panel does not open. */
  onDisplay(record?: ComPublicData | null): boolean {
    // Lists scroll to their start. A player who returns from another panel finds them where he has left them.
    const isNewVisit = this.wasClosed && !ComponentBasis.isReturn;
    if (isNewVisit && this.m_comBase) rewind(this.m_comBase);
    this.wasClosed = false;

    // Some subclasses have the method `belongingsChanged`, which redraws what depends on the player's money and items,
    // or `onNewDay`.
    if (this.belongingsChanged)
      for (const event of BELONGINGS_EVENTS) GameEventManager.on(event, this, this.drawBelongings);
    if (this.onNewDay) GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.onNewDay);

    for (const strip of this.m_aryResCom) strip.onDisplay();
    this.m_PanelData = record ?? null;
    if (record) this.highlightParts(record);
    // Inside another app, the game runs as one of its small games and has another layout.
    this.m_comBase?.setPage('c_zw', this.smallGame);
    return true;
  }

  /** Draws attention to the parts that the record names: with blinking, an animation or the tutorial's frame. */
  private highlightParts({ flash, playTra, playFrameAni }: ComPublicData): void {
    const blinking = flash ? this.m_comBase?.findChild(flash) : null;
    if (blinking) this.setComFlicker(blinking);
    if (playTra) this.m_comBase?.findTransition(playTra)?.repeat();
    const framed = playFrameAni ? this.getCompent(playFrameAni) : null;
    if (framed) ManageBasis.TweenEffect.createFrameAni(framed, this.m_comBase);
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
   * Called when the panel closes. Stops its listeners, timers and animations. Listeners that must outlive the panel
   * need another owner, such as the class.
   */
  onHide(): void {
    this.wasClosed = true;
    for (const strip of this.m_aryResCom) strip.onHide();
    const record = this.m_PanelData as ComPublicData | null;
    if (record) record.isSceneBack = false;
    if (record?.playTra) this.m_comBase?.findTransition(record.playTra)?.stop();
    this.clearFrameAni();
    // The field map reads this time, so that a tap that closes a window does not also select a cell.
    this.hideTime = ManageBasis.CharData?.time ?? 0;
    this.closeComFlicker();
    // Changes of the player's power that were not shown yet belong to this panel, so they are not shown later.
    GameEventManager.event(GameEventType.CLEAR_POWER_QUEUE);
    this.stopListening();
  }

  onHideSuccess(): void {}

  /**
   * Called when all windows are closed at once and this panel is among them, even if it was still waiting for a notice
   * to close.
   */
  closedWithAll(): void {}

  /** Called when the component is removed for ever. The panel manager only hides its panels. */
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

  /** Closes the panel, then runs the callbacks that wait for this. `PanelManage.hidePanel` does not run them. */
  closeSuccess(): void {
    const isPanel = this._PanelID && this._PanelID !== -1;
    if (!isPanel) {
      report('此面板未定义PanelID');
      return;
    }
    // A panel with a closing animation has sent this event when the animation began.
    const { isEventHide: wasEventSent } = this;
    if (!wasEventSent) GameEventManager.event(GameEventType.PANEL_HIDE_READY, [this]);
    ManageBasis.PanelManage.hidePanel(this._PanelID);
    this.isEventHide = false;

    // The code that opens a panel can pass one callback in the record, and another one to `PanelManage.showPanel`.
    const record = this.m_PanelData as ComPublicData | null;
    if (record?.cHandler) takeCallback(record, 'cHandler')?.run();
    takeCallback(this, 'hClose')?.run();
    // Next time, this panel may be opened from another one.
    this.hideHandlerId = 0;
  }

  // Blinking components

  setComFlicker(component: UiObject): void {
    const filter = new AdjustFilter();
    component.filters = [filter];
    this.FlickerCom.push({ component, filter, brightness: 100, step: -BLINK_STEP });
    timer.frameLoop(1, this, this.CpmFlickerTimeUp);
  }

  /** Called each frame: the blinking components become darker and brighter again. */
  CpmFlickerTimeUp(): void {
    for (const blinking of this.FlickerCom) {
      blinking.brightness += blinking.step;
      if (blinking.brightness <= 0) [blinking.brightness, blinking.step] = [0, BLINK_STEP];
      else if (blinking.brightness >= 100) [blinking.brightness, blinking.step] = [100, -BLINK_STEP];
      blinking.filter.adjust(blinking.brightness);
    }
  }

  closeComFlicker(): void {
    for (const { component } of this.FlickerCom) if (!component.isDisposed) component.filters = null;
    this.FlickerCom = [];
    timer.clear(this, this.CpmFlickerTimeUp);
  }

  /** Removes the frame that the tutorial shows around a child. */
  clearFrameAni(): void {
    const holder = this.m_comBase as FrameHolder | undefined;
    if (!holder?.ObjtargetCom) return;
    holder.ObjtargetCom.dispose();
    holder.ObjtargetCom = null;
  }

  // Resource bars

  /**
   * Turns the children "com_res_<id>" of a component into resource bars. In the layout for small games, the button
   * "btn_resshow" replaces the bars of the basic resources.
   */
  addResCom(component: UiComponent): void {
    const isSmallGameLayout = this.smallGame;
    component.setPage('c_zw', isSmallGameLayout);
    const foldingButton: UiButton | null = component.findChild('btn_resshow');
    this.m_btnResList = foldingButton;
    const replacesBasicBars = isSmallGameLayout && !!foldingButton;
    for (const child of [...component.children]) {
      const id = resourceOfBar(child.name);
      if (id === null) continue;
      const isReplaced = replacesBasicBars && isBasicResource(id);
      child.visible = !isReplaced;
      // The button shows the last resource first.
      if (isReplaced) this.m_aryResID.unshift(id);
      else {
        const strip = ComponentBasis.makeResourceStrip?.(id, child as UiComponent, component);
        if (strip) this.m_aryResCom.unshift(strip);
      }
    }
    if (!foldingButton) return;
    foldingButton.visible = isSmallGameLayout;
    if (isSmallGameLayout) this.initFoldedResources(foldingButton);
  }

  /** Prepares the button that shows one resource and, after a tap, all others below it. */
  private initFoldedResources(button: UiButton): void {
    this.m_nSelectCrossServerResID = this.m_aryResID[0];
    this.m_lstCrossServerRes = button.findChild('list_res');
    this.m_cCrossServerRes = button.findController('selectChange');
    this.m_lstCrossServerRes?.setRenderer(this, this.onRenderCrossServerResItem);
    this.m_lstCrossServerRes?.onRowSwitch(this, this.onClickCrossServerResItem);
    (button.findChild('btn_show') as UiButton | null)?.onClick(this, this.onClickCrossServer);
    this.showFoldedResources([this.m_nSelectCrossServerResID]);
  }

  /** Shows how much of a resource the player has, and how full his store is. */
  onRenderCrossServerResItem(index: number, item: UiComponent): void {
    const id = this.m_aryCrossServerResID[index];
    const capacity = storeSizeOf(id);
    const amount = ManageBasis.CharData.getResValue(id);
    item.setPage('c_show', ResourceRow.WITH_BACKGROUND);
    const icon = item.findChild('icon');
    if (icon) icon.icon = ResConfig.getMainInterfaceRes(id);
    const bar = item.findChild('bar_value');
    if (bar) {
      bar.max = capacity;
      bar.value = amount;
      bar.visible = true;
    }
    const text = item.findChild('text_value');
    if (text) text.text = ComFunConfig.frameValue(amount);
    const isFull = capacity > 0 && amount >= capacity;
    item.setPage('c_colour', isFull);
    // `onClickCrossServerResItem` reads this id.
    item.data = id;
  }

  /** Called when the player taps a resource: unfolds or folds the list. A single resource opens the warehouse. */
  onClickCrossServerResItem(item: UiComponent): void {
    this.m_nSelectCrossServerResID = item.data;
    if (this.m_lstCrossServerRes?.numItems === 1) {
      openPanel(PanelManageIdx.WAREHOUSE_DLG, { resID: item.data });
      return;
    }
    const pages = this.m_cCrossServerRes;
    if (pages) {
      const isFolded = pages.selectedIndex === FoldedResources.FIRST;
      pages.selectedIndex = isFolded ? FoldedResources.ALL : FoldedResources.FIRST;
    }
    // Draws the list with the tapped resource first.
    this.onClickCrossServer();
  }

  /** Lists the selected resource, and below it all others if the list is unfolded. */
  onClickCrossServer(): void {
    const selected = this.m_nSelectCrossServerResID;
    const isUnfolded = this.m_cCrossServerRes?.selectedIndex === FoldedResources.ALL;
    const others = isUnfolded ? this.m_aryResID.filter((id) => id !== selected) : [];
    this.showFoldedResources([selected, ...others]);
  }

  private showFoldedResources(ids: number[]): void {
    this.m_aryCrossServerResID = ids;
    if (this.m_lstCrossServerRes) this.m_lstCrossServerRes.numItems = ids.length;
  }

  // Finding a component for the tutorial

  /**
   * Finds the component that the tutorial highlights, by a path such as "12$list$3$btn_go|selected|1": panel 12, its
   * child `list`, the row with index 3, and in it the button `btn_go`, whose property `selected` becomes "1". If a list
   * is too short, returns the list.
   */
  getCompent(path: string): any {
    const [panelId, ...steps] = path.split('$');
    const panel = ManageBasis.PanelManage.getPanelById(Number(panelId));
    let current: UiObject | null = (panel?.m_comBase as UiObject | undefined) ?? null;
    for (let i = 0; i < steps.length && current; i++) {
      const [name, property, value] = steps[i].split('|');
      // "InstListId$<id>" is the row of a campaign stage, wherever it is in the list.
      if (current instanceof UiList && name === 'InstListId') return rowOfStage(current, Number(steps[i + 1]));
      const child: UiObject | null = partOf(current, name);
      if (!child) return current instanceof UiList ? current : null;
      current = child;
      if (property && value) setData(current, property, value);
    }
    return current;
  }

  /** Whether the client runs inside an app as one of its small games, which needs another layout. */
  protected get smallGame(): boolean {
    return ManageBasis.CharData?.isSmallGame() ?? false;
  }
}

/** The resource id in the name of a bar, "com_res_<id>". Null for children with other names. */
function resourceOfBar(name: string): number | null {
  const [com, res, id, ...more] = name.split('_');
  return com === 'com' && res === 'res' && id !== undefined && !more.length ? Number(id) : null;
}

/** How much of a resource the player's store can hold. */
function storeSizeOf(resourceId: number): number {
  const attribute = GameDataConfig.PROPENTY_S_TYPE_S + GameDataConfig.changeItemIDToObject(resourceId);
  return ManageBasis.PropertySLogic.getTotalAttr(attribute);
}

/** Removes a callback and returns it. The callback may open the panel again, with a new one. */
function takeCallback<K extends string>(owner: Record<K, Callback | null>, key: K): Callback | null {
  const callback = owner[key];
  owner[key] = null;
  return callback;
}

function isBasicResource(id: number): boolean {
  return id >= GameDataConfig.RESOURCE_ID_SILVER && id <= GameDataConfig.RESOURCE_ID_TIE;
}

/** The part `name` of a component. For a list, `name` is the index of a row. */
function partOf(parent: UiObject, name: string): UiObject | null {
  if (parent instanceof UiList) return parent.getChildAt(Number(name));
  return (parent as UiComponent).findChild?.(name) ?? null;
}

/** Finds the row of a stage (campaign battle) in the list of stages. */
function rowOfStage(list: UiList, stageId: number): UiObject {
  const stages = ManageBasis.PanelManage.getPanelById(PanelManageIdx.INSTANCE_LIST);
  return list.getChildAt(stages?.getInstIndById(stageId) ?? -1) ?? list;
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
