import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import type { UiObject } from '../engine/ui/UiObject';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';

/** Where rewards are kept: the lord on the main interface, whom the field map does not show. */
export function rewardTarget(): UiObject | null {
  const host = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false) as unknown as { getBtn(name: string, group: string): UiObject | null } | null;
  const inField = ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  return host?.getBtn(inField ? 'btn_play' : 'Lord', inField ? 'MainInterface' : 'gro_menu_down') ?? null;
}

/** Lets each reward fly from its slot, or all from one place. */
export function flyRewards(rewards: readonly string[], from: (index: number) => UiObject): void {
  const targetCom = rewardTarget();
  rewards.forEach((data, i) => ManageBasis.TweenEffect?.createGetItemEffect(Object.assign(new ItemEffectTweenData(), { data, dropCom: from(i), targetCom })));
}
