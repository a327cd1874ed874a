import type { PointData } from 'pixi.js';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import type { UiObject } from '../../engine/ui/UiObject';
import { ItemEffectTweenData } from '../framework/ItemEffectTweenData';

/**
 * The control to which rewards fly: the "Lord" button of the main interface, or "btn_play" on the field map, where that
 * button is hidden.
 */
export function rewardTarget(): UiObject | null {
  const mainInterface = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false);
  const isFieldMap = ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP;
  return (
    mainInterface?.getBtn(isFieldMap ? 'btn_play' : 'Lord', isFieldMap ? 'MainInterface' : 'gro_menu_down') ?? null
  );
}

/** Whether the rewards fly to the main interface. New heroes and troop types are presented in a window instead. */
export function canFly(rewards: readonly string[]): boolean {
  const kind = Number(rewards[0]?.split(':')[0]);
  return rewards.length > 0 && kind !== GameDataConfig.COST_TYPE_HERO && kind !== GameDataConfig.COST_TYPE_ARMY;
}

const MS_BETWEEN_REWARDS = 300;

/**
 * Lets each reward fly from the component that `from` returns for its index. Rewards from the same component fly one
 * after the other, because they would hide each other.
 */
export function flyRewards(rewards: readonly string[], from: (index: number) => UiObject): void {
  const targetCom = rewardTarget();
  const startedFrom = new Map<UiObject, number>();
  rewards.forEach((data, i) => {
    const dropCom = from(i);
    const earlierFlights = startedFrom.get(dropCom) ?? 0;
    startedFrom.set(dropCom, earlierFlights + 1);
    const delay = earlierFlights * MS_BETWEEN_REWARDS;
    const flight = Object.assign(new ItemEffectTweenData(), { data, dropCom, targetCom, delay });
    ManageBasis.TweenEffect?.createGetItemEffect(flight);
  });
}

/** Lets rewards fly one after the other from a point on the stage, whose control may be gone by then. */
export function flyRewardsFrom(
  { x: dropComX, y: dropComY }: PointData,
  rewards: readonly string[],
  msBetween: number,
): void {
  const targetCom = rewardTarget();
  rewards.forEach((data, i) =>
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), {
        data,
        dropComX,
        dropComY,
        targetCom,
        delay: msBetween * i,
        isForceShowTargetCom: true,
      }),
    ),
  );
}
