import { GameDataConfig } from '../core/GameDataConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { BuyType } from './BuyType';
import { getNeedItemID, getNeedItemValue, hasEnoughItems } from './drawCosts';
import { isShowRedDot } from './poolDots';
import type { PubTab } from './PubTab';
import { ResConfig } from '../core/ResConfig';

// Controls that the pages of all pools share: the buttons for one draw and for ten draws (random heroes or troops),
// with their prices.

export interface DrawControls {
  one: UiOf<'Pub/draw_one'>;
  ten: UiOf<'Pub/draw_ten'>;
  /** Prices of one draw and of ten. */
  costs: readonly [UiOf<'Pub/draw_cost'>, UiOf<'Pub/draw_cost'>];
}

interface DrawView {
  getChild(name: 'btn_gold_buy'): UiOf<'Pub/draw_one'>;
  getChild(name: 'btn_gold_buy_10'): UiOf<'Pub/draw_ten'>;
  getChild(name: 'com_cost_gold' | 'com_cost_gold_ten'): UiOf<'Pub/draw_cost'>;
}

/** Pages of the controller `c_ani` of both buttons. */
enum RedDot {
  NONE,
  ON_ONE_DRAW,
  ON_TEN_DRAWS,
}

/** Connects the two buttons of a page with `buy`. */
export function drawControls(view: DrawView, buy: (buyType: BuyType) => void): DrawControls {
  const one = view.getChild('btn_gold_buy');
  const ten = view.getChild('btn_gold_buy_10');
  one.onClick(null, () => buy(BuyType.ONE));
  ten.onClick(null, () => buy(BuyType.TEN));
  return { one, ten, costs: [view.getChild('com_cost_gold'), view.getChild('com_cost_gold_ten')] };
}

export function showDrawCosts({ costs }: DrawControls, tab: PubTab): void {
  for (const [buyType, label] of costs.entries()) showDrawCost(label, tab, buyType);
}

/** Shows the price of a draw. The colour changes if the player has too few items. */
export function showDrawCost(
  label: UiOf<'Pub/draw_cost'> | UiOf<'Common/ObtainItem_Dialog.com_cost'>,
  tab: PubTab,
  buyType: number,
): void {
  label.getChild('icon').url = ResConfig.getUItemIconUrl(getNeedItemID(tab, buyType));
  label.getChild('title').text = `x${getNeedItemValue(tab, buyType)}`;
  const isTooExpensive = !hasEnoughItems(tab, buyType);
  label.setPage('c_color', isTooExpensive);
}

/** Shows a red dot on each button whose draw is free or can be paid with items. */
export function showDrawDots({ one, ten }: DrawControls, tab: PubTab): void {
  one.setPage('c_ani', isShowRedDot(tab, BuyType.ONE) ? RedDot.ON_ONE_DRAW : RedDot.NONE);
  ten.setPage('c_ani', isShowRedDot(tab, BuyType.TEN) ? RedDot.ON_TEN_DRAWS : RedDot.NONE);
}

/** Plays the flash of the button for ten draws once. */
export function flashTen({ ten }: DrawControls): void {
  ten.getChild('n10').playOnce();
}

const ITEMS_FOR_ARROW = 10;

interface ArrowView {
  getChild(name: 'guide_arrow'): UiOf<'Pub/draw_arrow'>;
  findChild(name: string): UiObject | null;
}

/**
 * Shows an arrow at the child with this name if the player has at least `ITEMS_FOR_ARROW` items for draws. An empty
 * name hides the arrow.
 */
export function pointAt(view: ArrowView, child: string): void {
  const hasEnoughItems = CharData.getResValue(GameDataConfig.RESOURCE_ID_JIU_HUI_JUAN) >= ITEMS_FOR_ARROW;
  // The tutorial has an arrow of its own.
  const isArrowAllowed = hasEnoughItems && !SysGameConfig.GUIDE_ONGOING;
  const target = child && isArrowAllowed ? view.findChild(child) : null;
  const arrow = view.getChild('guide_arrow');
  arrow.visible = !!target;
  if (!target) return;
  const groupX = target.parent?.x ?? 0;
  const groupY = target.parent?.y ?? 0;
  arrow.setXY(target.x + groupX + target.width / 2, target.y + groupY);
}

export const hideArrow = (view: ArrowView): void => pointAt(view, '');

const MS_TO_COLLECT_CHANGES = 200;

/** Refreshes a page after a short delay, so that several changes cause a single refresh. */
export function refreshSoon(page: object, refresh: () => void): void {
  timer.once(MS_TO_COLLECT_CHANGES, page, refresh);
}
