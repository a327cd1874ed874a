import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../framework/QF_Window';
import type { BoxAniParam } from './BoxAniParam';
import { ObtainItemDialogData } from './ObtainItemDialogData';

/** Value of `openType` for the reward window: missions wait until the player has closed the rewards of a chest. */
const FROM_CHEST = 1;

function isBattleOrSceneChange(): boolean {
  const { PanelManage, SceneManage } = ManageBasis;
  return SceneManage.CurrSceneID === SceneType.BATTLE || PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
}

/** Shows a chest that opens, then the reward window. During a battle or a scene change, it waits for the end. */
export class ComBoxAnimation extends QF_Window<'Common/Obtain_box'> {
  /** Whether a chest waits for the end of a battle or of a scene change. */
  static WAIT_TO_SHOW = false;

  constructor() {
    super('Common/Obtain_box');
    this.setMaskClick(false);
  }

  /**
   * Plays the opening of the chest, and then shows its rewards. During a battle or a change of the scene, waits for the
   * next scene, and then shows the same record again (`isSJump`).
   */
  override onDisplay(record: BoxAniParam | null = null): boolean {
    if (!record) return false;
    const { isSJump: hasWaited } = record;
    if (!hasWaited && isBattleOrSceneChange()) {
      this.waitForSceneChange(record);
      return false;
    }
    super.onDisplay(record);
    // The record may be shown once more, for example after a notice: the chest must then wait again.
    record.isSJump = false;
    // The chest no longer waits. Windows that check this field may go on.
    ComBoxAnimation.WAIT_TO_SHOW = false;
    this.view.setPage('c_style', record.style);
    this.view.getChild('title').text = String(record.num);
    this.view.getTransition('ani_open').play(Callback.of(this, this.showRewards, [record]));
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('ani_open').stop();
  }

  /** Opens the chest when the scene change is over. `WAIT_TO_SHOW` tells other windows about it. */
  private waitForSceneChange(record: BoxAniParam): void {
    ComBoxAnimation.WAIT_TO_SHOW = true;
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.showAfterJump, [record]);
  }

  private showAfterJump(record: BoxAniParam): void {
    GameEventManager.off(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.showAfterJump);
    record.isSJump = true;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_BOXANIMATION, record);
  }

  /** Replaces the opened chest by the window with its rewards. */
  private showRewards(record: BoxAniParam): void {
    // Hidden by a notice: the window opens again after the notice, and then repeats the animation.
    const isHidden = !this.parent;
    if (isHidden) return;
    this.closeInterface();
    const rewards = new ObtainItemDialogData();
    rewards.item = splitList(record.item);
    rewards.cHandler = record.handler;
    rewards.openType = FROM_CHEST;
    ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, rewards);
  }
}
