import type { ComponentBasis } from './ComponentBasis';
import { ignoreFirstTaps } from './ignoreFirstTaps';
import type { PanelManage } from './PanelManage';
import type { ShowRequest } from './PanelShowOrder';
import { isNotice } from './notices';

/**
 * Shows rewards one after the other. While a reward window is open, further rewards wait here (`add`). When the player
 * closes the window, `showWaiting` opens it again with the next reward.
 */
export class RewardQueue {
  private waiting: ShowRequest[] = [];

  constructor(private readonly manager: PanelManage) {}

  /**
   * Whether a reward window is open, loading or waiting. Code that closes windows without a request of the player must
   * wait until this is false.
   */
  get isShowing(): boolean {
    const { showPanelArr, AddPackagePid, AddPackageShowOrder } = this.manager;
    const openPanels = showPanelArr.map(({ panelID }) => panelID);
    const loadingPanels = [...AddPackagePid.keys(), ...AddPackageShowOrder.ids];
    const waitingPanels = this.waiting.map(({ pid }) => pid);
    return [...openPanels, ...loadingPanels, ...waitingPanels].some((id) => this.manager.getPanelData(id)?.showsPrizes);
  }

  /**
   * Keeps a reward until the player has closed the reward window. `position` is the place of the new reward in the
   * drawing order.
   */
  add(rewardWindow: ComponentBasis, position: number, request: ShowRequest): void {
    const { manager } = this;
    // The same request can arrive again after each load: do not queue a reward that is already shown or queued.
    const knownRecords = [rewardWindow.panelData, ...this.waiting.map(({ data }) => data)];
    if (knownRecords.includes(request.data)) return;
    this.waiting.push(request);
    if (!manager.IsPanelShow(request.pid)) return;

    // Behind other windows, the player would not notice that a new reward waits.
    const panelsInFront = manager.showPanelArr.slice(manager.showPanelArr.indexOf(rewardWindow) + 1);
    const isCovered = panelsInFront.some(({ panelID }) => manager.isWindow(panelID) && !isNotice(panelID));
    if (!isCovered) return;
    manager.order.set(rewardWindow, position);
    manager.DisplayPanel(rewardWindow.panelID);
    ignoreFirstTaps(rewardWindow);
  }

  showWaiting(): void {
    // Empty the list first, because `showPanel` adds the rewards that must wait longer to the list again.
    for (const request of this.waiting.splice(0)) this.manager.showOrLoad(request);
  }

  dropWaiting(): void {
    this.waiting = [];
  }
}
