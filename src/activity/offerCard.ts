import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { UiText } from '../engine/ui/UiText';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { CLAIMABLE } from './ActivityItemInfo';
import { drawSaleButton, drawStateButton, type Sale, type WayOn } from './stateButton';

export interface Offer {
  id: number;
  title: string;
  rewards: string;
  status: number;
  /** Text under the title, such as the number left or the time left. */
  note?: string;
  /** Text on the badge, such as "50%". */
  badge?: string;
  /** State of the UI controller `c_tag`, which sets the look of the badge. */
  tag?: number;
  /** Price before the discount. */
  before?: string;
}

/** Cards for packs are higher, because they also show a picture. */
type OfferCard = UiOf<'Activity/offer_card' | 'Activity/GiftPay.lst_shop_item'>;

/** Draws one offer of a list: a pack with its price. */
export function drawOfferCard(item: OfferCard, offer: Offer, sale: Sale, claim?: () => void): void {
  item.name = `offer_${offer.id}`;
  item.getChild('title').text = offer.title;
  item.getChild('text_note').text = offer.note ?? '';
  fillRewards(item.getChild('lst_rewards'), offer.rewards);
  showIfGiven(item.getChild('com_badge'), offer.badge);
  showIfGiven(item.getChild('com_before'), offer.before);
  item.getChild('com_badge').setPage('c_tag', offer.tag ?? 0);
  drawSaleButton(item.getChild('btn_buy'), offer.status, sale, claim);
}

function showIfGiven(label: UiComponent & { getChild(name: 'title'): UiText }, text = ''): void {
  label.visible = !!text;
  label.getChild('title').text = text;
}

interface Goal {
  title: string;
  /** Text that shows the player's progress. */
  progress: string;
  rewards: string;
  status: number;
}

/** Draws one goal of a list, with its reward. */
export function drawGoalCard(card: UiOf<'Activity/goal_card'>, goal: Goal, wayOn: WayOn, claim: () => void): void {
  card.getChild('title').text = goal.title;
  card.getChild('text_pay').text = goal.progress;
  fillRewards(card.getChild('lst_rewards'), goal.rewards);
  drawStateButton(card.getChild('btn_buy'), goal.status, wayOn, claim);
}

export interface DayBox {
  title: string;
  rewards: string;
  status: number;
}

/** Draws a row of reward boxes. A tap claims a box that can be claimed, and shows the contents of any other box. */
export function drawDayBoxes(list: UiList, boxes: readonly DayBox[], claim: (index: number) => void): void {
  list.itemRenderer = (index: number, box: UiComponent) =>
    drawDayBox(box as UiOf<'Activity/day_box'>, boxes[index], () => claim(index));
  list.numItems = boxes.length;
}

/** Draws a reward box. A tap claims the box if it can be claimed, and otherwise shows its contents. */
export function drawDayBox(box: UiOf<'Activity/day_box'>, { title, rewards, status }: DayBox, claim: () => void): void {
  box.setPage('cState', status);
  box.getChild('title').text = title;
  // The red dot belongs at the corner of the visible frame, which is smaller than the box.
  box.showRedPoint(status === CLAIMABLE, 0, -14, 6);
  box.offAll(box);
  box.onClick(box, () => {
    const bubble = { reward: rewards, ArrowState: BubblePosition.HIGH_ABOVE, BoxCom: box };
    if (status === CLAIMABLE) claim();
    else if (rewards) openPanel(PanelManageIdx.COMMON_BOXREVIEW, bubble);
  });
}
