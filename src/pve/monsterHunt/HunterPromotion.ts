import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { timer } from '../../engine/Timers';

const NO_LEVEL = -1;
/** After these events, the player may be where his promotion can be shown. */
const RETRY_EVENTS = [GameEventType.SCENE_JUMP_ANIMATION_HIDE, GameEventType.PANEL_SHOW_SUCCESS] as const;

/** Shows a new level of the hunter when the player has seen the fight that has brought it. */
export class HunterPromotion {
  /** The hunter's level before and after a promotion that has not been shown yet. */
  private static oldLv = NO_LEVEL;
  private static newLv = NO_LEVEL;

  static announce(levelBefore: number, level: number, msLeftOfFight: number): void {
    const self = HunterPromotion;
    // If an earlier promotion has not been shown yet, both are shown as one, from its old level to this new one.
    const hasUnshownPromotion = self.oldLv !== NO_LEVEL;
    if (!hasUnshownPromotion) self.oldLv = levelBefore;
    self.newLv = level;
    timer.once(msLeftOfFight, self, self.ShowUpPanel);
  }

  /**
   * Shows the promotion if the player is on the field map or in the window of the hunt. Otherwise tries again after the
   * next change of the scene, and whenever a window opens.
   */
  private static ShowUpPanel(): void {
    const self = HunterPromotion;
    const { oldLv, newLv } = self;
    for (const event of RETRY_EVENTS) GameEventManager.off(event, self, self.ShowUpPanel);
    if (newLv === NO_LEVEL) return;
    const canShow =
      ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP ||
      ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_GWLR);
    if (!canShow) {
      for (const event of RETRY_EVENTS) GameEventManager.on(event, self, self.ShowUpPanel, []);
      return;
    }
    self.oldLv = self.newLv = NO_LEVEL;
    openPanel(PanelManageIdx.INSTANCE_GWLR_UPGRADE, { oldLv, newLv });
  }

  /** Forgets a promotion that has not been shown, when the player logs out. */
  static clear(): void {
    GameEventManager.offAllCaller(HunterPromotion);
    timer.clearAll(HunterPromotion);
    HunterPromotion.oldLv = HunterPromotion.newLv = NO_LEVEL;
  }
}
