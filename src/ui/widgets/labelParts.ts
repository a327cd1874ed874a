import { ComFunConfig } from '../../core/ComFunConfig';
import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { FloatLine, LabelContent, CommonLabelControllerParam } from './CommonLabelControllerParam';
import { Callback } from '../../engine/Callback';
import { ManageBasis } from '../../core/ManageBasis';
import { Tween } from '../../engine/Tween';
import { stage } from '../../engine/Stage';

// Creates the components inside of floating labels: icons with amounts, lines of text, and the counter of the player's
// power.

const LINE_POOL = 'PoolFloatItem';

const RATE_COLORS: Record<number, string> = { 2: '#80e5eb', 3: '#c4b7ff', 4: '#ffa946' };
/** Page of the controller "status" by `moveType`: 0 a gain, 1 a loss, 2 an ordinary text, 3 a special text. */
const LINE_PAGES = [1, 2, 0, 3];

const LINE_GAP = 10;
const LINE_X = 50;

export interface LabelPart {
  part: UiComponent;
  /** Name of the pool to which the part returns at the end. Without a pool, the part is disposed. */
  pool?: string;
  /** Tweens that must stop when the label disappears. */
  tweens?: object[];
}

export function iconWithText({ itemURL, itemValue }: LabelContent): UiComponent {
  const part = UiPackage.createComponent('Common/com_iconlabel')!;
  part.getChild('icon').url = itemURL ?? '';
  part.getChild('label').text = itemValue ?? '';
  return part;
}

/** Creates the picture and amount of a gain. "x2" and higher multipliers have a color of their own. */
export function iconWithRate(
  { rate = 1, itemURL = '', itemValue = '' }: LabelContent,
  isCentred: boolean,
): UiComponent {
  const part = UiPackage.createComponent('Common/com_iconratelabel')!;
  part.getChild('lod_icon').url = itemURL;
  const amount = part.getChild('text_num');
  amount.text = itemValue;
  if (isCentred) {
    part.width = amount.x + amount.width;
    part.setPivot(0.5, 0.5, true);
  }
  const multiplier = part.getChild('text_rate');
  multiplier.text = rate > 1 ? `x${rate}` : '';
  if (RATE_COLORS[rate]) multiplier.color = RATE_COLORS[rate];
  return part;
}

/** Creates the picture and amount of a reward ("kind:id:count") from the field map. */
export function resourceGain(reward: string): UiComponent | null {
  const part = UiPackage.create('Resource', 'Com_getshow') as UiComponent | null;
  if (!part) return null;
  const [, id, count] = reward.split(':');
  part.setPivot(0.5, 0.5, true);
  part.getChild('icon').icon = ComFunConfig.getIconUrl(id);
  part.getChild('title').text = count ?? '';
  return part;
}

/** Creates lines of text above each other, for example for attributes that have changed. The last one is lowest. */
export function lines(entries: FloatLine[], scale: number): LabelPart[] {
  // Lines about attributes always have the same order. Other lines stay where the caller has put them.
  const sorted = entries.slice().sort((a, b) => (a.propertyID && b.propertyID ? a.propertyID - b.propertyID : 0));
  return sorted.map((entry, index) => {
    const part = Pool.take(LINE_POOL, () => UiPackage.createComponent('Common/float_item')!);
    part.setPivot(0.5, 0.5, true);
    part.setPage('status', LINE_PAGES[entry.moveType] ?? 0);
    const title = part.getChild('title');
    title.text = entry.des;
    if (entry.fontSize) title.fontSize = entry.fontSize;
    const linesBelow = sorted.length - 1 - index;
    part.setXY(LINE_X, -linesBelow * (part.height * scale + LINE_GAP));
    return { part, pool: LINE_POOL };
  });
}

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
