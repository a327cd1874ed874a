import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { openIfFree } from '../core/openWhenFree';
import type { Reply } from '../proto/Proto';
import { GloryState } from './privilegeRules';

/**
 * The privilege card (bought by the player, with a daily reward) and the glory privilege. Times are in server seconds.
 */
export class ActivityPrivilegeData {
  /** 1 while the privilege card, which the player has bought, is valid. */
  open = 0;
  /** 1 when today's reward has been claimed; the next one can be claimed at `nextTime`. */
  whether = 0;
  nextTime = 0;
  stateRYTX = GloryState.NONE;
  invalidTimeRYTX = 0;
  /** 1 if the player's first glory privilege was a gift, and the time at which that gift ends. */
  isGetPrerogative = 0;
  isGetPrerogativeTime = 0;
  /** Whether the player has yet to be informed that the trial has begun or ended. */
  isShowBubble = false;

  /** Stores the state of the privilege card and of the glory privilege. */
  update(info: Reply<'ProtoActivity_ActivityPrivilegeInfoReq'>): void {
    // The privilege card: whether it is valid, whether today's reward is claimed, and when the next one follows.
    this.open = info.open;
    this.whether = info.whether;
    this.nextTime = num(info.nextTime);

    // The glory privilege (`RYTX`): its state and end, and whether the first one was a gift, with the end of that gift.
    const gloryBefore = this.stateRYTX;
    this.stateRYTX = info.freeState;
    this.invalidTimeRYTX = num(info.invalidTime);
    this.isGetPrerogative = info.firstPrerogative;
    this.isGetPrerogativeTime = num(info.firstPrerogativeTime);
    this.informOfTrial(gloryBefore, this.stateRYTX);
  }

  /** Informs the player when his trial of the glory privilege has begun or ended. */
  private informOfTrial(gloryBefore: GloryState, glory: GloryState): void {
    const hasTrialBegun = gloryBefore === GloryState.NONE && glory === GloryState.TRIAL;
    // The first state after each login also looks like the beginning of the trial. So the browser remembers the news.
    const wasInformed = !!GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_RYTX_MB);
    if (hasTrialBegun && !wasInformed) this.showNewsLater();
    const hasTrialEnded = gloryBefore === GloryState.TRIAL && glory === GloryState.TRIAL_OVER;
    if (hasTrialEnded) this.announceTrialEnd();
  }

  /** Opens the window that says that the trial is over. In a battle or a game, a bubble informs the player later. */
  private announceTrialEnd(): void {
    const isInCoinRain = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP);
    const isWindowOpen = !isInCoinRain && openIfFree('urgent', () => openPanel(PanelManageIdx.ACTIVITY_PRIVILEGE_MB));
    if (!isWindowOpen) this.showNewsLater();
  }

  /** Called when the player has read that the trial has begun or ended. */
  markNewsRead(): void {
    if (this.stateRYTX === GloryState.TRIAL) GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_RYTX_MB, '1');
    this.isShowBubble = false;
    GameEventManager.event(GameEventType.ACTIVITY_PRIVILEGE_UPDATE);
  }

  /** Shows a bubble in the main interface. A tap on the bubble opens the window with the news. */
  private showNewsLater(): void {
    this.isShowBubble = true;
    GameEventManager.event(GameEventType.ACTIVITY_PRIVILEGE_UPDATE);
  }
}
