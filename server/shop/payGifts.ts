import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { periodAt } from '../../src/shop/gifts/giftPeriod';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { afterEachReply, on } from '../core/handlers';
import { onSale } from './payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { type Row, row, table } from '../core/tables';

// Packs that are offered to a player when he needs them: when he lacks a resource, or has reached a certain level. An
// offer is a row of `GIFT_PLAN_ITEM` and has one or several packs, which he can buy for a limited time (a group).
// `addOffer` begins it, and `currentGroups` removes it when its time is over or all packs are sold.

/** A pack that is offered to the player. */
interface Pack {
  uid: number;
  /** Id of its row in `PAY_GIFT`. */
  id: number;
  /** `BOUGHT`, or 0 until then. */
  state: number;
  /** The rewards that the player has chosen from its boxes. */
  extraItem: string;
}

/** Packs that are offered together, for a limited time. */
interface Group {
  uid: number;
  /** Id of the offer in `GIFT_PLAN_ITEM`. */
  plan: number;
  startTime: number;
  packs: Pack[];
}

interface Gifts {
  /** Uid of the next pack or group. */
  next: number;
  groups: Group[];
  /** Ids of the offers that the player has got for reaching a level. Each comes only once. */
  reached: number[];
}

const giftsOf = (player: Player) => player.slice<Gifts>('payGifts', () => ({ next: 1, groups: [], reached: [] }));

// Offering packs

/** When a player lacks a resource for the first time in a day, he is offered a pack with it. */
on('ProtoActivity_ActivityLackOfResourceReq', ({ itemId }, context) => {
  // `trigger` is "lack:item,lack:item…" or "level:number".
  const trigger = `lack:${itemId}`;
  const plan = [...table('GIFT_PLAN_ITEM').values()].find((row) => splitList(row.trigger).includes(trigger));
  if (!plan || !hasOffers(context.player)) return;
  const today = dailyCountsOf(context.player, context.now);
  const offeredKey = `offer_${plan.id}`;
  const isStillOffered = () => currentGroups(context).some((group) => group.plan === plan.id);
  if (today[offeredKey] || isStillOffered()) return;
  today[offeredKey] = 1;
  addOffer(context, plan);
});

/** Offers packs to players who have reached a certain level. */
afterEachReply((context) => {
  if (!hasOffers(context.player)) return;
  const { reached: offeredPlans } = giftsOf(context.player);
  const level = attributesOf(context.player)[LEVEL];
  for (const plan of table('GIFT_PLAN_ITEM').values()) {
    const [kind, neededLevel] = plan.trigger.split(':');
    const isReached = kind === 'level' && level >= Number(neededLevel);
    if (!isReached || offeredPlans.includes(plan.id)) continue;
    offeredPlans.push(plan.id);
    addOffer(context, plan);
  }
});

const hasOffers = (player: Player) => isOpen(player, FunctionManageIdx.TRIGGERGIFT);

/** Offers some packs to the player. */
function addOffer(context: Context, plan: Row<'GIFT_PLAN_ITEM'>): void {
  const gifts = giftsOf(context.player);
  const packs = splitList(plan.packs).map((id) => ({ uid: gifts.next++, id: Number(id), state: 0, extraItem: '' }));
  const group = { uid: gifts.next++, plan: plan.id, startTime: Math.floor(context.now), packs };
  gifts.groups.push(group);
  context.pushAfter('ProtoActivity_ActivityAddPayGiftReq', { info: groupRecord(group) });
}

// Current offers

/** Removes offers that have expired or are sold out, and returns the others. */
function currentGroups({ player, now }: Context): Group[] {
  const gifts = giftsOf(player);
  const isSoldOut = ({ packs }: Group) => packs.every(({ state }) => state === BOUGHT);
  gifts.groups = gifts.groups.filter((group) => !isSoldOut(group) && !isExpired(group, now));
  return gifts.groups;
}

/** Whether the time of an offer is over. An offer lasts for several periods, and each shows its own countdown. */
function isExpired({ plan, startTime, packs }: Group, now: number): boolean {
  const secondsPerPeriod = row('GIFT_PLAN_ITEM', plan)?.expireTime ?? 0;
  const periods = row('PAY_GIFT', packs[0].id)?.showtime ?? 0;
  return periodAt(startTime, 1, secondsPerPeriod, periods, now).left <= 0;
}

on('ProtoActivity_ActivityGetAllPayGiftReq', (_request, context) => ({
  infos: currentGroups(context).map(groupRecord),
}));

/** Id of the offer whose window clients open even if it has only one pack. */
const FIRST_PLAN = 1;

const groupRecord = ({ uid, plan, startTime, packs }: Group) => ({
  id: plan,
  uid,
  startTime,
  times: 1,
  isFirst: plan === FIRST_PLAN,
  infos: packs.map((pack) => ({ ...pack, planid: plan })),
});

// Selling packs

const PACK_PRODUCTS = 3;
const BOUGHT = 1;

/**
 * Sells an offered pack. `ext` contains the uid of the pack and the choices from its boxes: "12_3:501:1,3:502:2".
 * `rewards` of the pack is "rewards|box,box".
 */
onSale(PACK_PRODUCTS, (context, product, ext) => {
  const [uid, choiceText = ''] = ext.split('_');
  const packs = currentGroups(context).flatMap((group) => group.packs);
  const pack = packs.find((candidate) => candidate.uid === Number(uid) && candidate.state !== BOUGHT);
  const gift = pack && row('PAY_GIFT', pack.id);
  need(gift && gift.rechargeid === product.id, Text.NOT_OPEN);
  const [fixedRewards, boxIds] = gift.rewards.split('|');
  const choices = splitList(choiceText);
  const boxes = splitList(boxIds).map((id) => splitList(row('CHOOSE_BOX', id)?.item));
  const hasChosenFromEach = choices.length === boxes.length && boxes.every((box, i) => box.includes(choices[i]));
  need(hasChosenFromEach, Text.CHOOSE_FROM_BOXES);
  return {
    name: gift.type1,
    // Runs when the player has paid.
    credit() {
      pack.state = BOUGHT;
      pack.extraItem = choiceText;
      give(context, [fixedRewards, ...choices].join(','));
      context.push('ProtoActivity_ActivityDeletePayGiftReq', { id: pack.uid, param: choiceText });
    },
  };
});
