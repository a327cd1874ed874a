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
import { fillBonuses, showRank } from './rankParts';
import type { WMapReputationUpData } from './WMapReputationUpData';

const SCENES_WITHOUT: readonly number[] = [SceneType.BATTLE, SceneType.LOGIN, SceneType.HEGEMONY];

/** Window that announces a new officer rank. During a battle it waits for the end of the battle. */
export class WMapReputationUp extends QF_Window<'Reputation/com_reputation_layer'> {
  constructor() {
    super('Reputation/com_reputation_layer');
    this.view.getChild('btn_add').onClick(this, this.confirm);
  }

  override onDisplay(record: WMapReputationUpData): boolean {
    const { oldLv, newLv } = record;
    if (!newLv || SysGameConfig.GUIDE_ONGOING) return false;
    GameEventManager.off(GameEventType.SCENE_JUMP_ANIMATION_HIDE, WMapReputationUp, WMapReputationUp.showLater);
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE) {
      const method = WMapReputationUp.showLater;
      GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, WMapReputationUp, method, [oldLv, newLv]);
      return false;
    }
    const [before, now] = [oldLv, newLv].map((rank) =>
      TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, rank),
    );
    if (!before || !now) return false;
    super.onDisplay(record);
    const { view } = this;
    showRank(view.getChild('lod_reputation1'), before);
    showRank(view.getChild('lod_reputation2'), now);
    fillBonuses(view.getChild('lst_prop'), now);
    fillRewards(view.getChild('lst_rewards'), now.firstReward);
    view.getTransition('ani_upgrade').play();
    view.getChild('ani_flash').setPlaySettings(0, -1, 1);
    view.getChild('ani_flash').playing = true;
    return true;
  }

  private static showLater(this: void, oldLv: number, newLv: number): void {
    if (!SCENES_WITHOUT.includes(ManageBasis.SceneManage.CurrSceneID))
      openPanel(PanelManageIdx.MAP_REPUTATION_UP, { oldLv, newLv });
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('ani_upgrade').stop();
  }

  private confirm(): void {
    const target = rewardTarget();
    if (target?.onStage) ManageBasis.TweenEffect.ListItemMoveObj(this.view.getChild('lst_rewards'), target, null, null);
    this.closeInterfaceAndRestore();
  }
}
