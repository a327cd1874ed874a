import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { QF_Window } from '../framework/QF_Window';
import type { ComAchieveParam } from './ComAchieveParam';

/** Milliseconds between two attempts to show a waiting banner. */
const RETRY_MS = 100;

/** Whether the screen shows something that a banner would disturb. */
const isBusy = () => {
  const { PanelManage, SceneManage } = ManageBasis;
  return (
    SceneManage.CurrSceneID === SceneType.BATTLE ||
    PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM) ||
    PanelManage.isShowingPrizes ||
    ManageBasis.classes.WorldMap?.isOpeningCity ||
    // The banner waits for notices about a new level or game feature, because they use the same place on the screen.
    PanelManage.mustWait(PanelManageIdx.COMMON_ACHIEVE, null)
  );
};

/**
 * A short banner for an achievement. The banner appears only when no battle, reward window or other notice is shown.
 */
export class ComAchieve extends QF_Window<'Common/com_achieve'> {
  constructor() {
    super('Common/com_achieve');
    this.view.getChild('lod_achieve').url = ResConfig.getImg('bg_achieve');
    this.view.getChild('lod_bg').url = ResConfig.getImg('bg_achieve1');
    this.view.touchable = false;
  }

  /** Plays the banner once. While the game is busy, the banner does not open and tries again a moment later. */
  override onDisplay(achievement: ComAchieveParam | null = null): boolean {
    if (!achievement) return false;
    this.m_PanelData = achievement;
    // Also wait while a request is unanswered: its reply may bring rewards, which are shown before the banner.
    if (isBusy() || Requests.isWaiting) {
      timer.once(RETRY_MS, this, this.showAgain);
      return false;
    }
    timer.clear(this, this.showAgain);
    super.onDisplay(achievement);
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.giveWay);
    this.currRemoveMask();
    this.view.setPage('c_state', achievement.tab);
    this.view.getChild('text_detail').text = achievement.strTitle;
    this.view.getTransition('show').play(Callback.of(this, this.closeInterface));
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('show').stop();
  }

  private showAgain(): void {
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN)
      ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_ACHIEVE, this.m_PanelData);
  }

  /**
   * Called when another panel has opened. If that panel may not be disturbed, `onDisplay` refuses the banner, which
   * hides it until the panel is closed.
   */
  private giveWay(): void {
    if (isBusy()) this.showAgain();
  }
}
