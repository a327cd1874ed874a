import { Callback } from '../../engine/Callback';
import type { CommonLabelControllerParam } from './CommonLabelControllerParam';
import type { LabelPart } from './labelParts';
import { ManageBasis } from '../../core/ManageBasis';
import { Pool } from '../../engine/Pool';
import { Tween } from '../../engine/Tween';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { stage } from '../../engine/Stage';

// The counter that shows how the player's power changes.

const POWER_POOL = 'PoolPower';
/** Opening transition of the counter for which it has another look. */
const SECOND_LOOK = 'ani_style2';

/**
 * The power counter is at the marker of the frontmost panel that has one. Without a marker, the counter is at a third
 * of the screen.
 */
export function positionOfPower(): { x: number; y: number } {
  const marker = ManageBasis.PanelManage.getShowPanelArr()
    .map((panel) => panel.m_comBase?.findChild('point_power_onlymark' as string))
    .findLast(Boolean);
  return marker?.localToStage(0, 0) ?? { x: stage.width / 3, y: stage.height / 3 };
}

/** Creates a counter that rolls from the player's previous power to the new one. */
export function powerCounter(param: CommonLabelControllerParam, label: UiComponent): LabelPart {
  const { mapParam, strConTxName: openingTransition } = param;
  const { currentNumber = 0, targetNumber = 0 } = mapParam;
  const part = Pool.take(POWER_POOL, () => UiPackage.createComponent('Common/Com_power')!);
  part.name = 'name_power';
  part.getChild('text_addpower').text = '';
  part.getChild('text_power').text = String(currentNumber);
  const hasSecondLook = openingTransition === SECOND_LOOK;
  part.setPage('c_style', hasSecondLook);
  const tweens: object[] = [];
  const roll = () => {
    if (label.isDisposed) return;
    const [hidingDifference, ...rollingNumber] = ManageBasis.TweenEffect.playNum(currentNumber, targetNumber, part);
    // The difference, such as "+25", stays until the whole label disappears.
    Tween.clearAll(hidingDifference);
    tweens.push(...rollingNumber);
  };
  part.playTransition(openingTransition, Callback.of(null, roll));
  return { part, pool: POWER_POOL, tweens };
}
