import type { ComPublicData } from '../../core/ComPublicData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { Callback } from '../../engine/Callback';
import type { PanelManage } from './PanelManage';

/** The arguments of a call of `PanelManage.showPanel`. */
interface WaitingPanel {
  pid: number;
  data: ComPublicData | null;
  handler: Callback | null;
  secOpenHide: boolean;
  secTransHide: boolean;
  hClose: Callback | null;
}

/** Panels that wait until they, or the panels requested before them, have loaded. In the order of the requests. */
export class PanelShowOrder {
  private waitingPanels: WaitingPanel[] = [];

  constructor(private readonly manager: PanelManage) {}

  /** Adds a panel to the end of the queue. A repeated request replaces the earlier one and keeps its place. */
  push(
    pid: number,
    data: ComPublicData | null = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): void {
    const request = { pid, data, handler, secOpenHide, secTransHide, hClose };
    // Each request for a reward window shows other rewards, so only a request with the same rewards is a repetition.
    const isRewardWindow = this.manager.getPanelData(pid)?.showsPrizes === 'inTurn';
    const repeated = this.waitingPanels.findIndex(
      (other) => other.pid === pid && (!isRewardWindow || other.data === data),
    );
    if (repeated < 0) this.waitingPanels.push(request);
    else this.waitingPanels[repeated] = request;
  }

  /**
   * Whether the panel is a message, a loading sign or part of the tutorial. Such a panel opens without waiting for
   * panels that are still loading, and other panels do not wait for it.
   */
  isSpecial(pid: number): boolean {
    const { SPECIAL_UI, SPECIAL_UI2, SPECIAL_UI3 } = this.manager;
    return (
      pid === PanelManageIdx.COMMON_ONLOADING ||
      pid === PanelManageIdx.MAIN_SCREENSHOT ||
      SPECIAL_UI.has(pid) ||
      SPECIAL_UI2.has(pid) ||
      SPECIAL_UI3.has(pid)
    );
  }

  get length(): number {
    return this.waitingPanels.length;
  }

  get ids(): number[] {
    return this.waitingPanels.map(({ pid }) => pid);
  }

  get one(): WaitingPanel | undefined {
    return this.waitingPanels[0];
  }

  /** Removes the panel at the place `index`. */
  splice(index: number): void {
    this.waitingPanels.splice(index, 1);
  }

  remove(pid: number): void {
    this.waitingPanels = this.waitingPanels.filter((entry) => entry.pid !== pid);
  }

  clean(): void {
    this.waitingPanels = [];
  }

  /** Removes all panels except the parts of the main interface. */
  hideAllNoMainUI(): void {
    this.waitingPanels = this.waitingPanels.filter(
      (entry) => this.manager.getPanelData(entry.pid)?.parentID === PanelManageLayer.MAINUI,
    );
  }
}
