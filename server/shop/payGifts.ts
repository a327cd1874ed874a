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

const PACKS = 3;
const BOUGHT = 1;
/** The first offer opens its window even with a single pack. */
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
  /** Plans that were offered at a level; they come only once. */
  reached: number[];
}

const gifts = (player: Player) => player.slice<Gifts>('payGifts', () => ({ next: 1, groups: [], reached: [] }));

function timeLeft({ plan, startTime, packs }: Group, now: number): number {
  const length = row('GIFT_PLAN_ITEM', plan)?.expireTime ?? 0;
  return periodAt(startTime, 1, length, row('PAY_GIFT', packs[0].id)?.showtime ?? 0, now).left;
}

/** What can still be bought; the rest is forgotten. */
function liveGroups({ player, now }: Context): Group[] {
  const own = gifts(player);
  return (own.groups = own.groups.filter(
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

function offer(context: Context, plan: Row<'GIFT_PLAN_ITEM'>): void {
  const own = gifts(context.player);
  const packs = splitList(plan.packs).map((id) => ({ uid: own.next++, id: Number(id), state: 0, extraItem: '' }));
  const group = { uid: own.next++, plan: plan.id, startTime: Math.floor(context.now), packs };
  own.groups.push(group);
  context.pushAfter('ProtoActivity_ActivityAddPayGiftReq', { info: groupRecord(group) });
}

const hasOffers = (player: Player) => isOpen(player, FunctionManageIdx.TRIGGERGIFT);

on('ProtoActivity_ActivityGetAllPayGiftReq', (_request, context) => ({ infos: liveGroups(context).map(groupRecord) }));

/** The first shortage of the day brings help that can be bought. */
on('ProtoActivity_ActivityLackOfResourceReq', ({ itemId }, context) => {
  const plan = [...table('GIFT_PLAN_ITEM').values()].find(({ trigger }) =>
    splitList(trigger).includes(`lack:${itemId}`),
  );
  if (!plan || !hasOffers(context.player)) return;
  const today = dailyCountsOf(context.player, context.now);
  if (today[`offer_${plan.id}`] || liveGroups(context).some((group) => group.plan === plan.id)) return;
  today[`offer_${plan.id}`] = 1;
  offer(context, plan);
});

afterEachAnswer((context) => {
  if (!hasOffers(context.player)) return;
  const { reached } = gifts(context.player);
  for (const plan of table('GIFT_PLAN_ITEM').values()) {
    const [kind, level] = plan.trigger.split(':');
    if (kind !== 'level' || attributesOf(context.player)[LEVEL] < Number(level) || reached.includes(plan.id)) continue;
    reached.push(plan.id);
    offer(context, plan);
  }
});

/** `ext` names the pack, then what was chosen from its boxes: "12_3:501:1,3:502:2". */
onSale(PACKS, (context, product, ext) => {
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
