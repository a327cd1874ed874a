import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { ActivityLogic } from './ActivityLogic';
import type { ActivityRow } from './activityRows';
import { drawOfferCard } from './offerCard';
import { formerPriceOf } from './stateButton';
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

/** Sorts missions: first those for a first purchase, then claimable, open and claimed ones. */
export function inMissionOrder(states: readonly RowState[]): RowState[] {
  const isFirst = ({ row, status }: RowState) => Number(row.missiontype) === FIRST_PURCHASE && status !== CLAIMED;
  const rank = ({ row, status }: RowState) =>
    status === CLAIMABLE && Number(row.type) === LISTED_LATE ? 2.5 : [2, 1, 3][status];
  const first = states.filter(isFirst).reverse();
  return [...first, ...states.filter((one) => !isFirst(one)).sort((a, b) => rank(a) - rank(b))];
}

/** Types of the missions whose progress is in seconds. Players see minutes. */
const TYPES_IN_SECONDS = [31, 32, 59, 71, 1004];

export const inMinutes = (state: RowState): RowState =>
  TYPES_IN_SECONDS.includes(Number(state.row.missiontype))
    ? { ...state, count: Math.floor(state.count / 60), goal: Math.floor(state.goal / 60) }
    : state;

/**
 * Opens the window or scene where the player can complete a mission. `purchases`: types of the missions that count
 * payments.
 */
export function goToMission(
  { level, missiontype, target, pl_id, pl_param }: ActivityRow,
  from: ComponentBasis,
  purchases: readonly number[],
): void {
  if (!FunctionManage.inst.IsOpenEx(String(level), true)) return;
  ManageBasis.PopPanelLogic?.stopPopPanel();
  if (CharData.isColorGoldSwitch() && purchases.includes(Number(missiontype))) {
    const text = COLOUR_GOLD_TEXTS[String(target).split(',')[0]];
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
  const before = String(row.discount);
  const product = Math.max(Number(row.rechargeid), 0);
  const sold = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product);
  const [price, worth] = sold ? [sold.num, Number(before)] : [cost, before].map((text) => Number(text.split(':')[2]));
  drawOfferCard(
    card,
    {
      id,
      title: String(row.desc),
      rewards: goods,
      tag: Number(row.Tagging),
      status: sold || status === WAITING ? status : CLAIMED,
      // An offer without a former price gets no discount badge.
      ...(worth > 0 && {
        note: TemplateReader.getLanguageById2(WORTH_TEXT, sold ? formerPriceOf(product, worth) : worth),
        badge: `-${Math.round(100 - (100 * price) / worth)}%`,
      }),
    },
    sold
      ? { product, ext: `${activityId}_${id}`, taken: Text.SOLD_OUT }
      : {
          cost,
          activityId,
          taken: Text.SOLD_OUT,
          buy: () => ActivityLogic.sendGetReward(activityId, id, goods, cost, 1),
        },
    () => ActivityLogic.sendGetReward(activityId, id),
  );
}
