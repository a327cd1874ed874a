import { sendGetReward } from './claims';
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import type { ActivityRow } from './activityRows';
import { drawOfferCard, type Offer } from './offerCard';
import { formerPriceOf } from './productPrices';
import type { RowState } from './rowStates';

// Missions and offers of activities that last several days

const WORTH_TEXT = 108583;
const FIRST_PURCHASE = 35;
/** Column `type` of missions that are listed below the open missions, even when their reward can be claimed. */
const LISTED_LATE = 9;
/** Messages for recharge missions by amount, used where prices are in colour gold instead of money. */
const COLOUR_GOLD_TEXTS: Record<string, TextId> = {
  6: 110075,
  30: 110076,
  68: 110077,
  98: 110078,
  128: 110079,
  328: 110080,
  648: 110081,
};

/** Position of a mission in the list by status, from top to bottom. */
const ORDER: Record<number, number> = { [CLAIMABLE]: 1, [WAITING]: 2, [CLAIMED]: 4 };
const ORDER_OF_LATE = 3;

/** Sorts missions: first those for a first purchase with the last row on top, then claimable, open and claimed ones. */
export function inMissionOrder(states: readonly RowState[]): RowState[] {
  const isForPurchase = ({ row, status }: RowState) => Number(row.missiontype) === FIRST_PURCHASE && status !== CLAIMED;
  const others = states.filter((mission) => !isForPurchase(mission)).sort((a, b) => orderOf(a) - orderOf(b));
  return [...states.filter(isForPurchase).reverse(), ...others];
}

function orderOf({ row, status }: RowState): number {
  return status === CLAIMABLE && Number(row.type) === LISTED_LATE ? ORDER_OF_LATE : ORDER[status];
}

/** Types of the missions whose progress is in seconds. Players see minutes. */
const TYPES_IN_SECONDS = [31, 32, 59, 71, 1004];

export const inMinutes = (state: RowState): RowState =>
  TYPES_IN_SECONDS.includes(Number(state.row.missiontype))
    ? { ...state, count: Math.floor(state.count / 60), goal: Math.floor(state.goal / 60) }
    : state;

/**
 * Opens the window or scene where the player can complete a mission. On servers where players pay with colour gold (a
 * resource) instead of money, missions that count payments show a message that says what to buy.
 */
export function goToMission(
  { level: unlockCondition, missiontype, target, pl_id, pl_param }: ActivityRow,
  from: ComponentBasis,
  paymentTypes: readonly number[],
): void {
  // `IsOpenEx` also shows a message if the game feature is locked.
  const isUnlocked = FunctionManage.inst.IsOpenEx(String(unlockCondition), true);
  if (!isUnlocked) return;
  // Windows that open automatically after a login must not cover the place.
  ManageBasis.PopPanelLogic.stopPopPanel();
  const countsPayments = paymentTypes.includes(Number(missiontype));
  if (CharData.isColorGoldSwitch() && countsPayments) {
    const [amount] = String(target).split(',');
    const text = COLOUR_GOLD_TEXTS[amount];
    if (text) prompt(text);
  } else ManageBasis.PanelManage.Jump(String(pl_id), String(pl_param), from);
}

/** Draws an offer of a day's shop, which costs money or an item. */
export function drawDayOffer(
  card: UiOf<'Activity/offer_card'>,
  activityId: number,
  { id, row, status }: RowState,
): void {
  const goods = String(row.item);
  const cost = String(row.cost);
  // Offers that cost an item have the product -1.
  const product = Math.max(Number(row.rechargeid), 0);
  const costsMoney = !!TemplateReader.getTemplateById(TemplateReader.RECHARGE, product);
  const offer = { id, title: String(row.desc), rewards: goods, tag: Number(row.Tagging), ...discountOf(row, product) };
  if (costsMoney) {
    const claim = () => sendGetReward(activityId, id);
    const sale = { product, ext: `${activityId}_${id}`, taken: Text.SOLD_OUT };
    drawOfferCard(card, { ...offer, status }, sale, claim);
  } else {
    const buy = () => sendGetReward(activityId, id, goods, cost);
    const sale = { cost, activityId, taken: Text.SOLD_OUT, buy };
    // The player receives the goods at once, so there is nothing to claim later.
    const statusWithoutClaim = status === WAITING ? WAITING : CLAIMED;
    drawOfferCard(card, { ...offer, status: statusWithoutClaim }, sale);
  }
}

/**
 * Former price and discount of an offer, or nothing if it has no former price. The column `discount` contains the
 * former price: an amount of money, or "type:id:count" like the column `cost`.
 */
function discountOf({ cost, discount }: ActivityRow, product: number): Pick<Offer, 'note' | 'badge'> {
  const moneyProduct = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product);
  const countIn = (itemPrice: unknown) => Number(String(itemPrice).split(':')[2]);
  const formerPrice = moneyProduct ? Number(discount) : countIn(discount);
  const isReduced = formerPrice > 0;
  if (!isReduced) return {};
  const price = moneyProduct ? moneyProduct.num : countIn(cost);
  const formerPriceText = moneyProduct ? formerPriceOf(product, formerPrice) : formerPrice;
  const percentOff = Math.round(100 - (100 * price) / formerPrice);
  return { note: TemplateReader.getLanguageById2(WORTH_TEXT, formerPriceText), badge: `-${percentOff}%` };
}
