import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { EveDemonArmyData } from '../EveDemonArmyData';
import { EveDemonArmyLogic } from '../EveDemonArmyLogic';
import { damageProgress } from './demonRules';
import type { UiObject } from '../../engine/ui/UiObject';
import type { UiOf } from '../../engine/ui/UiComponent';

// Reward boxes of the demon army, which the player opens by his highest damage in one battle.

const BOXES = ['com_box1', 'com_box2', 'com_box3'] as const;
/** Pages of the controller "cState" for a reward box. */
enum BoxPage {
  NOT_REACHED,
  CLAIMABLE,
  TAKEN,
}

type DialogView = UiOf<'AcEvent/Dragon'>;

export function bindBoxes(view: DialogView): void {
  BOXES.forEach((name, slot) => view.getChild(name).onClick(view, () => onBox(slot, view.getChild(name))));
}

/** Shows the reward boxes for damage, along a bar that the player's highest damage fills. */
export function drawBoxes(view: DialogView): void {
  const { inst: trial } = EveDemonArmyData;
  const { currDAtkRawardTMArr: rewards, maxDamage } = trial;
  BOXES.forEach((name, slot) => {
    const reward = rewards[slot];
    const box = view.getChild(name);
    box.visible = !!reward;
    if (!reward) return;
    box.title = ComFunConfig.frameValue(reward.damage);
    const reachedPage = trial.isTaken(reward.id) ? BoxPage.TAKEN : BoxPage.CLAIMABLE;
    box.setPage('cState', maxDamage < reward.damage ? BoxPage.NOT_REACHED : reachedPage);
  });
  const progress = view.getChild('bar_rewards');
  progress.max = 100;
  progress.value = damageProgress(maxDamage, rewards);
}

/** Claims a reward box, or shows what is in it. */
function onBox(slot: number, BoxCom: UiObject): void {
  const { inst: trial } = EveDemonArmyData;
  const { id, damage, reward } = trial.currDAtkRawardTMArr[slot];
  const canClaim = trial.maxDamage >= damage && !trial.isTaken(id);
  if (canClaim) EveDemonArmyLogic.sendDemonArmyTrialReward(id);
  else openPanel(P.COMMON_BOXREVIEW, { reward, ArrowState: 2, BoxCom });
}
