import { openPanel } from '../core/openPanel';
import { CharData } from '../player/CharData';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import { Page } from '../ui/framework/Page';

/**
 * The folding list of the building resources: silver, food, wood, stone and iron. While the list is closed, it shows
 * one of them, which the player has selected. A tap on the arrow opens the list.
 */
export class FoldingResources extends Page<'MainInterface/Com_Res'> {
  readonly m_aryDefaultCrossServerResID = [
    D.RESOURCE_ID_SILVER,
    D.RESOURCE_ID_FOOD,
    D.RESOURCE_ID_MU,
    D.RESOURCE_ID_SHI,
    D.RESOURCE_ID_TIE,
  ];
  protected readonly m_comRes = this.view.getChild('com_res');
  protected readonly foldingBox = this.m_comRes.getChild('btn_resshow');
  protected readonly foldingList = this.foldingBox.getChild('list_res');

  constructor() {
    super('MainInterface/Com_Res');
    this.m_nSelectCrossServerResID = D.RESOURCE_ID_SILVER;
    this.foldingList.setRenderer(this, this.onRenderCrossServerResItem);
    this.foldingList.onRowSwitch(this, this.onClickCrossServerResItem);
    this.foldingBox.getChild('btn_show').onSwitch(this, this.onClickShow);
  }

  /** Draws a building resource in the folding list: its amount, and how full its warehouse is. */
  override onRenderCrossServerResItem(index: number, item: UiComponent): void {
    const resource = this.m_aryCrossServerResID[index];
    // The attribute that holds the size of the warehouse for this resource.
    const capacity = ManageBasis.PropertySLogic.getTotalAttr(D.PROPENTY_S_TYPE_S + D.changeItemIDToObject(resource));
    const amount = CharData.getResValue(resource);
    item.data = resource;
    item.setPage('c_show', true);
    item.getChild('icon').icon = ResConfig.getMainInterfaceRes(resource);
    Object.assign(item.getChild('bar_value'), { max: capacity, value: amount, visible: true });
    item.getChild('text_value').text = ComFunConfig.frameValue(amount);
    const isFull = capacity > 0 && amount >= capacity;
    item.setPage('c_colour', isFull);
  }

  /** Selects the tapped building resource. In the closed list, a tap also opens the warehouse. */
  override onClickCrossServerResItem(item: UiComponent): void {
    const resource = item.data as number;
    const isClosed = this.foldingList.numItems === 1;
    if (isClosed) openPanel(PanelManageIdx.WAREHOUSE_DLG, { resID: resource });
    this.m_nSelectCrossServerResID = resource;
    this.onClickShow();
  }

  override onClickCrossServer(): void {
    this.fillFoldingList();
  }

  /** Fills the folding list: the selected building resource, and below it the others while the list is open. */
  protected fillFoldingList(): void {
    const selected = this.m_nSelectCrossServerResID;
    this.m_aryCrossServerResID = [selected];
    if (this.isUnfolded)
      this.m_aryCrossServerResID.push(...this.m_aryDefaultCrossServerResID.filter((id) => id !== selected));
    this.redrawFolding();
    GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
  }

  /**
   * Opens or closes the list of resources. While the list is open, the icons below are folded, because the list covers
   * them.
   */
  private onClickShow(): void {
    this.isUnfolded = !this.isUnfolded;
    const { MAIN_INTERFACE_CLOSE_ACTIVITY_ICON, MAIN_INTERFACE_OPEN_ACTIVITY_ICON } = GameEventType;
    GameEventManager.event(this.isUnfolded ? MAIN_INTERFACE_CLOSE_ACTIVITY_ICON : MAIN_INTERFACE_OPEN_ACTIVITY_ICON);
    this.fillFoldingList();
  }

  protected refoldLater(): void {
    timer.callLater(this, this.redrawFolding);
  }

  private redrawFolding(): void {
    this.foldingList.numItems = this.m_aryCrossServerResID.length;
  }

  /** Closes the list a moment later, because releasing the finger may also select an entry of the list. */
  protected onMouseUp(): void {
    if (this.isUnfolded) timer.callLater(this, this.fold);
  }

  private fold(): void {
    if (this.isUnfolded) this.onClickShow();
  }

  protected get isUnfolded(): boolean {
    return this.foldingBox.getController('selectChange').selectedIndex === 1;
  }

  protected set isUnfolded(value: boolean) {
    this.foldingBox.getController('selectChange').selectedIndex = value ? 1 : 0;
  }
}
