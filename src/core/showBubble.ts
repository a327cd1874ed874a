import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { GameDataConfig } from './GameDataConfig';
import { ResConfig } from './ResConfig';

export interface BubbleOptions {
  com?: UiComponent;
  /** Side of the bubble's tip: 0 left, 1 right. */
  side?: number;
  offsex_x?: number;
  offsex_y?: number;
  isShow?: boolean;
  icon?: string;
  value?: number | string;
}

const bubbles = new WeakMap<UiComponent, UiComponent>();

/** The component's bubble, which is created if there is none. Null if its UI package is not loaded. */
function bubbleOf(component: UiComponent): UiComponent | null {
  const existing = bubbles.get(component);
  if (existing && !existing.isDisposed) return existing;
  const bubble = UiPackage.createComponent('Common/com_bubble');
  if (!bubble) return null;
  bubble.setPivot(1, 1, true);
  component.addChild(bubble);
  bubbles.set(component, bubble);
  return bubble;
}

/**
 * Shows a speech bubble with a picture (gold if there is no `icon`) and a number beside a component, or removes it if
 * `isShow` is false. A component has at most one bubble.
 */
export function showBubble(options: BubbleOptions): UiComponent | null {
  const { com, side = 1, offsex_x = 0, offsex_y = 0, isShow = true, icon, value } = options;
  if (!com) return null;
  if (!isShow) {
    bubbles.get(com)?.dispose();
    bubbles.delete(com);
    return null;
  }
  const bubble = bubbleOf(com);
  if (!bubble) return null;
  bubble.setXY(offsex_x, offsex_y);
  bubble.icon = icon || ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  const title = bubble.findChild('title');
  if (title) title.visible = Number(value) > 0;
  bubble.text = String(value ?? '');
  // Side of the bubble's tip: 0 left, 1 right.
  bubble.setPage('c1', side);
  return bubble;
}
