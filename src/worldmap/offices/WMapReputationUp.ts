/*
 * Shows the old and the new officer rank side by side, with the bonuses and rewards of the new
 * one. `onDisplay` decides whether the window may appear and returns false to refuse. In a battle
 * it leaves a listener that carries both levels, and `showAfterBattle` later opens the panel
 * again, so the same checks run a second time. That listener is the only state kept between the
 * two attempts.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { rewardTarget } from '../../ui/widgets/flyRewards';
import { fillBonuses, showRank } from './officerRank';
import type { WMapReputationUpData } from './WMapReputationUpData';

const SCENES_WITHOUT_WINDOW: readonly number[] = [SceneType.BATTLE, SceneType.LOGIN, SceneType.HEGEMONY];

/** Window that announces a new officer rank. During a battle it waits for the end of the battle. */
export class WMapReputationUp extends QF_Window<'Reputation/com_reputation_layer'> {
  constructor() {
    super('Reputation/com_reputation_layer');
    // Bound once here, so that showing the window repeatedly adds no further handlers.
    this.view.getChild('btn_add').onClick(this, this.confirm);
  }

  /** Shows the old and the new rank. During a battle, the window opens after the next change of scene instead. */
  override onDisplay(record: WMapReputationUpData): boolean {
    const { oldLv, newLv } = record;
    // This test precedes the battle check, so a rank gained during the guide is dropped, not
    // postponed.
    if (!newLv || SysGameConfig.GUIDE_ONGOING) return false;
    if (WMapReputationUp.waitsForEndOfBattle(oldLv, newLv)) return false;
    const oldRank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, oldLv);
    const newRank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, newLv);
    // Both rows are needed below, so a level without a row refuses the window before anything is
    // drawn.
    if (!oldRank || !newRank) return false;
    super.onDisplay(record);
    const { view } = this;
    showRank(view.getChild('lod_reputation1'), oldRank);
    showRank(view.getChild('lod_reputation2'), newRank);
    fillBonuses(view.getChild('lst_prop'), newRank);
    fillRewards(view.getChild('lst_rewards'), newRank.firstReward);
    this.playAnimations();
    return true;
  }

  private playAnimations(): void {
    const { view } = this;
    view.getTransition('ani_upgrade').play();
    view.getChild('ani_flash').playOnce();
  }

  /** Postpones the window during a battle. Returns whether it has done so. */
  private static waitsForEndOfBattle(oldLv: number, newLv: number): boolean {
    // Two rises in one battle, 3 to 4 and then 4 to 5, leave one listener with [4, 5]. A reopened
    // window that gets here also removes its own listener.
    const { showAfterBattle } = WMapReputationUp;
    // Only the newest rank is shown after the battle.
    GameEventManager.off(GameEventType.SCENE_JUMP_ANIMATION_HIDE, WMapReputationUp, showAfterBattle);
    const isBattle = ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE;
    if (isBattle)
      GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, WMapReputationUp, showAfterBattle, [oldLv, newLv]);
    return isBattle;
  }

  private static showAfterBattle(this: void, oldLv: number, newLv: number): void {
    // The next scene may be unsuitable too, and then this call opens nothing.
    if (!SCENES_WITHOUT_WINDOW.includes(ManageBasis.SceneManage.CurrSceneID))
      openPanel(PanelManageIdx.MAP_REPUTATION_UP, { oldLv, newLv });
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('ani_upgrade').stop();
  }

  private confirm(): void {
    const target = rewardTarget();
    // Without a target on stage the flight is skipped, but the window still closes.
    if (target?.onStage) ManageBasis.TweenEffect.ListItemMoveObj(this.view.getChild('lst_rewards'), target, null, null);
    this.closeInterfaceAndRestore();
  }
}
