import type { ComPublicData } from '../../core/ComPublicData';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import type { Callback } from '../../engine/Callback';
import type { PanelManage } from './PanelManage';

/** The arguments of a call of `PanelManage.showPanel`, for a panel that opens later. */
export interface ShowRequest {
  pid: number;
  data: ComPublicData | null;
  /** Receives the panel and whether it has opened. */
  handler: Callback | null;
  /** Whether a panel that is open already is closed. */
  secOpenHide: boolean;
  /** Whether a panel that is open already is closed and opened again. */
  secTransHide: boolean;
  /** Runs when the panel closes itself. */
  hClose: Callback | null;
}

/** Panels that wait until they, or the panels requested before them, have loaded. In the order of the requests. */
export class PanelShowOrder {
  private waitingPanels: ShowRequest[] = [];

  constructor(private readonly manager: PanelManage) {}

  /**
   * Adds a call of `PanelManage.showPanel`, with all its arguments, to the end of the queue. If the queue has a call
   * that shows the same, the new one takes its place.
   */
  push(
    pid: number,
    data: ComPublicData | null = null,
    handler: Callback | null = null,
    secOpenHide = false,
    secTransHide = true,
    hClose: Callback | null = null,
  ): void {
    const request = { pid, data, handler, secOpenHide, secTransHide, hClose };
    const earlierPlace = this.waitingPanels.findIndex((other) => this.isRepeated(request, other));
    if (earlierPlace < 0) this.waitingPanels.push(request);
    else this.waitingPanels[earlierPlace] = request;
  }

  /** Whether both requests show the same. Requests for a reward window differ if their rewards differ. */
  private isRepeated(request: ShowRequest, earlier: ShowRequest): boolean {
    if (earlier.pid !== request.pid) return false;
    const isRewardWindow = this.manager.getPanelData(request.pid)?.showsPrizes === 'inTurn';
    return !isRewardWindow || earlier.data === request.data;
  }

  /**
   * Whether the panel opens without waiting for panels that are still loading: messages, loading signs, the tutorial,
   * and the picture of the map behind the windows. Other panels do not wait for it either.
   */
  isSpecial(pid: number): boolean {
    const { SPECIAL_UI: messages, SPECIAL_UI2: signsAndWarnings, SPECIAL_UI3: tutorialPanels } = this.manager;
    const isMapPicture = pid === PanelManageIdx.MAIN_SCREENSHOT;
    return isMapPicture || messages.has(pid) || signsAndWarnings.has(pid) || tutorialPanels.has(pid);
  }

  get length(): number {
    return this.waitingPanels.length;
  }

  get ids(): number[] {
    return this.waitingPanels.map(({ pid }) => pid);
  }

  get one(): ShowRequest | undefined {
    return this.waitingPanels[0];
  }

  /** Removes the panel at the place `index`. */
  splice(index: number): void {
    this.waitingPanels.splice(index, 1);
  }

  removeFirst(): void {
    this.splice(0);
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
