import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { QF_Window } from '../framework/QF_Window';
import { CommonWaitParam } from './CommonWaitParam';

const MAX_WAIT_MS = 5000;

/** Blocks all input until the replies to all pending requests have arrived. */
export class CommonWait extends QF_Window<'Common/Com_FullScreenWait'> {
  private static readonly m_mapWaitType = new Map<string, number>();

  constructor() {
    super('Common/Com_FullScreenWait', { maskAlpha: 0 });
  }

  /**
   * Blocks the input until `stopWait` is called with the same `type`, once for each call. The loading sign appears only
   * after `delayShowTime` milliseconds, so that short waits do not flicker.
   */
  static starWait(type: string, delayShowTime = 800, maxShowTime = 2000): void {
    CommonWait.m_mapWaitType.set(type, (CommonWait.m_mapWaitType.get(type) ?? 0) + 1);
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_WAIT)) return;
    ManageBasis.PanelManage.showPanel(
      PanelManageIdx.COMMON_WAIT,
      Object.assign(new CommonWaitParam(), { delayShowTime, maxShowTime }),
    );
  }

  /** Ends one wait of this type. The input is free again when no wait of any type is left. */
  static stopWait(type: string): void {
    const waits = CommonWait.m_mapWaitType;
    const count = waits.get(type) ?? 0;
    if (count > 1) waits.set(type, count - 1);
    else waits.delete(type);
    if (!waits.size) CommonWait.closePanel();
  }

  /** Called when the connection is lost, because the pending replies will not come. */
  static stopAll(): void {
    if (!CommonWait.isWait()) return;
    CommonWait.clearData();
    CommonWait.closePanel();
  }

  private static closePanel(): void {
    // A notice may hold the panel back: do not let it open later.
    ManageBasis.PanelManage.dropHeldBack(PanelManageIdx.COMMON_WAIT);
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_WAIT))
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_WAIT);
  }

  static isWait(): boolean {
    return CommonWait.m_mapWaitType.size > 0;
  }

  static clearData(): void {
    CommonWait.m_mapWaitType.clear();
  }

  /** Blocks the input at once. The panel closes by itself if the replies do not arrive. */
  override onDisplay(record: CommonWaitParam | null = null): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    this.stopSign();
    if (record?.delayShowTime) timer.once(record.delayShowTime, this, this.startSign);
    timer.once(record?.maxShowTime || MAX_WAIT_MS, this, this.closeInterface);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.stopSign();
    this.setMaskClick(true);
    CommonWait.clearData();
  }

  override resize(): void {
    super.resize();
    this.view.setSize(stage.width / this.view.scaleX, stage.height / this.view.scaleX);
  }

  private startSign(): void {
    const sign = this.view.getChild('com_loading');
    sign.visible = true;
    sign.getTransition('ani').repeat();
  }

  private stopSign(): void {
    const sign = this.view.getChild('com_loading');
    sign.visible = false;
    sign.getTransition('ani').stop();
  }
}
