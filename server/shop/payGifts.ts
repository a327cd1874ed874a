import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { periodAt } from '../../src/shop/giftPeriod';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { afterEachAnswer, on } from '../core/handlers';
import { onSale } from './payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { type Row, row, table } from '../core/tables';

const PACK_PRODUCTS = 3;
const BOUGHT = 1;
/** Id of the offer whose window clients open even if it has only one pack. */
const FIRST_PLAN = 1;

interface Pack {
  uid: number;
  id: number;
  state: number;
  extraItem: string;
}

interface Group {
  uid: number;
  plan: number;
  startTime: number;
  packs: Pack[];
}

interface Gifts {
  next: number;
  groups: Group[];
  /** Ids of the offers that the player has got for reaching a level. Each comes only once. */
  reached: number[];
}

const giftsOf = (player: Player) => player.slice<Gifts>('payGifts', () => ({ next: 1, groups: [], reached: [] }));

function timeLeft({ plan, startTime, packs }: Group, now: number): number {
  const length = row('GIFT_PLAN_ITEM', plan)?.expireTime ?? 0;
  return periodAt(startTime, 1, length, row('PAY_GIFT', packs[0].id)?.showtime ?? 0, now).left;
}

/** Removes offers that have expired or are sold out, and returns the others. */
function liveGroups({ player, now }: Context): Group[] {
  const state = giftsOf(player);
  return (state.groups = state.groups.filter(
    (group) => group.packs.some(({ state }) => state !== BOUGHT) && timeLeft(group, now) > 0,
  ));
}

const groupRecord = ({ uid, plan, startTime, packs }: Group) => ({
  id: plan,
  uid,
  startTime,
  times: 1,
  isFirst: plan === FIRST_PLAN,
  infos: packs.map((pack) => ({ ...pack, planid: plan })),
});

function addOffer(context: Context, plan: Row<'GIFT_PLAN_ITEM'>): void {
  const state = giftsOf(context.player);
  const packs = splitList(plan.packs).map((id) => ({ uid: state.next++, id: Number(id), state: 0, extraItem: '' }));
  const group = { uid: state.next++, plan: plan.id, startTime: Math.floor(context.now), packs };
  state.groups.push(group);
  context.pushAfter('ProtoActivity_ActivityAddPayGiftReq', { info: groupRecord(group) });
}

const hasOffers = (player: Player) => isOpen(player, FunctionManageIdx.TRIGGERGIFT);

on('ProtoActivity_ActivityGetAllPayGiftReq', (_request, context) => ({ infos: liveGroups(context).map(groupRecord) }));

/** When a player lacks a resource for the first time in a day, he is offered a pack with it. */
on('ProtoActivity_ActivityLackOfResourceReq', ({ itemId }, context) => {
  const plan = [...table('GIFT_PLAN_ITEM').values()].find(({ trigger }) =>
    splitList(trigger).includes(`lack:${itemId}`),
  );
  if (!plan || !hasOffers(context.player)) return;
  const today = dailyCountsOf(context.player, context.now);
  if (today[`offer_${plan.id}`] || liveGroups(context).some((group) => group.plan === plan.id)) return;
  today[`offer_${plan.id}`] = 1;
  addOffer(context, plan);
});

afterEachAnswer((context) => {
  if (!hasOffers(context.player)) return;
  const { reached } = giftsOf(context.player);
  for (const plan of table('GIFT_PLAN_ITEM').values()) {
    const [kind, level] = plan.trigger.split(':');
    if (kind !== 'level' || attributesOf(context.player)[LEVEL] < Number(level) || reached.includes(plan.id)) continue;
    reached.push(plan.id);
    addOffer(context, plan);
  }
});

/** `ext` contains the uid of the pack and the choices from its boxes: "12_3:501:1,3:502:2". */
onSale(PACK_PRODUCTS, (context, product, ext) => {
  const [uid, chosen = ''] = ext.split('_');
  const packs = liveGroups(context).flatMap((group) => group.packs);
  const pack = packs.find((one) => one.uid === Number(uid) && one.state !== BOUGHT);
  const gift = pack && row('PAY_GIFT', pack.id);
  need(gift && gift.rechargeid === product.id, Text.NOT_OPEN);
  const [fixed, boxes] = gift.rewards.split('|');
  const choices = splitList(chosen);
  const contents = splitList(boxes).map((box) => splitList(row('CHOOSE_BOX', box)?.item));
  need(
    choices.length === contents.length && contents.every((box, i) => box.includes(choices[i])),
    Text.CHOOSE_FROM_BOXES,
  );
  return {
    name: gift.type1,
    credit() {
      pack.state = BOUGHT;
      pack.extraItem = chosen;
      give(context, [fixed, ...choices].join(','));
      context.push('ProtoActivity_ActivityDeletePayGiftReq', { id: pack.uid, param: chosen });
    },
  };
});
