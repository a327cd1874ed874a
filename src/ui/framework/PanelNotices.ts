import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { isAtHomeOrMap } from '../../core/mayInterrupt';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { SceneType } from '../../core/SceneType';
import { timer } from '../../engine/Timers';
import { guardPanel } from './guardPanel';
import type { PanelManage } from './PanelManage';
import type { RewardQueue } from './RewardQueue';
import { NOTICES, closesWindows, isNotice, opensAboveNotices } from './notices';

type PanelRecord = ComPublicData | null;

const Idx = PanelManageIdx;
/** Milliseconds between two checks whether the reward window has closed. */
const REWARD_CHECK_MS = 100;

/**
 * Makes panels wait for notices (`NOTICES`), which the player must read first: a new level, a new game feature, the
 * tribute of a city. The waiting panels are `heldBack`: the windows that a notice has closed, and the panels that were
 * to open while it was open.
 *
 * `PanelManage` calls `admit` when a panel is about to become visible, and `restoreHeldBack` when a notice has closed:
 * the waiting panels then open.
 *
 * The notice about a new game feature itself waits for reward windows. These do not report their end, so
 * `restoreAfterRewards` checks it repeatedly.
 */
export class PanelNotices {
  /** The records of the panels that open when no notice is left, by panel id. */
  heldBack = new Map<number, ComPublicData>();
  /**
   * Held-back panels that `admit` has stopped after their `onDisplay`. If such a panel is dropped, its `onHide` must run
   * too, because it removes listeners.
   */
  private readonly displayedWhileHeld = new Set<number>();

  constructor(
    private readonly manager: PanelManage,
    private readonly rewards: RewardQueue,
  ) {}

  // A panel is about to open

  /**
   * Called after `onDisplay` of a panel, before the panel becomes visible. If it must wait, holds it back and returns
   * false. If it is a notice itself, closes the open windows until the player has read it.
   */
  admit(id: number, record: PanelRecord): boolean {
    // Some panels, such as the tutorial's dialog, do not wait.
    if (opensAboveNotices(id, record)) return true;
    if (this.mustWait(id, record)) {
      // A notice opens the waiting panels when it closes. A reward window does not, so its end is checked repeatedly.
      if (this.rewards.isShowing) this.restoreAfterRewards();
      this.holdBack(id, record);
      this.displayedWhileHeld.add(id);
      return false;
    }
    if (closesWindows(id, record)) this.closeOpenWindows();
    return true;
  }

  /** Whether the panel must wait until a notice or a reward window is closed. */
  mustWait(id: number, record: PanelRecord): boolean {
    const { manager } = this;
    // All panels wait for the tribute of a city. The tribute itself does not wait for the other notices.
    if (manager.IsPanelShow(Idx.MAP_PEOPLERTRIBUTE)) return true;
    const isOtherNoticeOpen = manager.IsPanelShow(Idx.PLAYER_UPLEVEL) || manager.IsPanelShow(Idx.FUNCTION_OPEN);
    if (isOtherNoticeOpen && id !== Idx.MAP_PEOPLERTRIBUTE) return true;
    // The window that presents new game features closes all other panels, so it waits for the reward window.
    return id === Idx.FUNCTION_OPEN && closesWindows(id, record) && this.rewards.isShowing;
  }

  /** Closes the open windows. They open again when the player has closed the notice. */
  private closeOpenWindows(): void {
    const { manager } = this;
    for (const panel of [...manager.showPanelArr]) {
      const isWindow = manager.getPanelData(panel.panelID)?.parentID === PanelManageLayer.PANELLAYER;
      if (!isWindow || panel.ForcedState) continue;
      this.holdBack(panel.panelID, panel.panelData);
      manager.hidePanel(panel.panelID, false);
    }
  }

  /** Notes a panel that opens when no notice is left, with its record and its place in the drawing order. */
  private holdBack(id: number, record: PanelRecord): void {
    const heldRecord = record ?? this.manager.getPanelUIParam(id)!;
    this.manager.order.keep(this.manager.getPanelById(id)!, heldRecord);
    this.heldBack.set(id, heldRecord);
  }

  /** Called when the panel has become visible: no notice holds it back any more. */
  onVisible(id: number): void {
    this.displayedWhileHeld.delete(id);
  }

  /** Whether the panel is open or held back by a notice. */
  isOpenOrHeldBack(id: number): boolean {
    return this.manager.IsPanelShow(id) || this.heldBack.has(id);
  }

  // Notices have been closed

  private get isNoticeOpen(): boolean {
    return NOTICES.some((notice) => this.manager.IsPanelShow(notice));
  }

  /** Called when a notice has closed. Opens the panels that notices have held back, unless another notice is open. */
  restoreHeldBack(): void {
    if (this.isNoticeOpen) return;
    const { heldBack } = this;
    this.heldBack = new Map();
    for (const [id, record] of heldBack) {
      // The panel learns that the player returns to it.
      record.isPanelBack = true;
      this.manager.showPanel(id, record);
    }
    // Reward windows have a queue of their own.
    this.rewards.showWaiting();
  }

  /**
   * Opens the held-back panels when no reward window is left. Repeats the check, because a reward window can also
   * disappear with a scene change or a failed load.
   */
  private restoreAfterRewards(): void {
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    const hasLoggedOut = CurrSceneID === SceneType.LOGIN;
    if (hasLoggedOut) {
      for (const id of [...this.heldBack.keys()]) this.drop(id);
      return;
    }
    const mustWait = this.rewards.isShowing || IsChangeScene || !isAtHomeOrMap();
    if (mustWait) timer.once(REWARD_CHECK_MS, this, this.restoreAfterRewards);
    else this.restoreHeldBack();
  }

  /**
   * Called when all panels that `mustClose` selects have been closed together. If a notice was among them, the held-back
   * panels would open now. So drops those that `mustClose` selects too, and opens only the others.
   */
  onClosedTogether(closed: number[], mustClose: (id: number) => boolean): void {
    if (!closed.some(isNotice) || this.isNoticeOpen) return;
    for (const id of [...this.heldBack.keys()]) {
      if (!mustClose(id)) continue;
      this.drop(id);
      this.manager.getPanelById(id, false)?.closedWithAll();
    }
    this.restoreHeldBack();
  }

  /** Forgets a held-back panel, so that it does not open later. */
  drop(id: number): void {
    this.manager.order.forget(this.heldBack.get(id)!);
    this.heldBack.delete(id);
    if (this.displayedWhileHeld.delete(id))
      guardPanel(id, '隐藏UI失败', () => this.manager.getPanelById(id, false)?.onHide());
  }
}
