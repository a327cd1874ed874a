import { DAY } from '../../src/core/day';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { type Legion, legionOf, needLegion, ofLegion, sendToLegion } from './legions';
import { owedToLeavers } from './legionShares';
import { onPaid } from '../shop/payments';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, parseRewards, multiplyRewards } from '../player/rewards';
import { row } from '../core/tables';
import { writeGift } from './legionLevel';
import { translate } from '../core/translation';

const KEPT = 3 * DAY;
const BROUGHT = 601942;

interface Gift {
  uid: number;
  item: number;
  count: number;
  from: number;
  name: string;
  time: number;
  /** Who was a member then, and has not opened it yet. */
  waiting: number[];
}

const giftsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'gifts', () => ({ next: 1, all: [] as Gift[] }));

const waitingFor = ({ server, player, now }: Context, legion: Legion): Gift[] =>
  giftsOf(server, legion).all.filter(({ time, waiting }) => time > now - KEPT && waiting.includes(player.uid));

const shown = (context: Context, legion: Legion) => ({
  hasActs: waitingFor(context, legion).map(({ uid, item, count, from, name, time }) => ({
    uid,
    name,
    giftId: item,
    giftNum: count,
    playerUid: from,
    time,
  })),
});

on('ProtoFaction_FactionGiftNewInfoReq', (_request, context) => shown(context, needLegion(context)));
// They lapse.
renewWhenChanged('ProtoFaction_FactionGiftNewInfoReq', (context) => {
  const { server, now } = context;
  const legion = legionOf(context);
  return legion && giftsOf(server, legion).all.filter(({ time }) => time > now - KEPT).length;
});

/** Every member may open it. */
export function bringGift(server: GameServer, legion: Legion, from: number, item: number, count = 1): void {
  const own = giftsOf(server, legion);
  const { name } = profileOf(server.playerByUid(from)!);
  const waiting = Object.keys(legion.members).map(Number);
  own.all = own.all.filter((one) => one.time > server.now - KEPT && one.waiting.length);
  own.all.push({ uid: own.next++, item, count, from, name, time: Math.floor(server.now), waiting });
  writeGift(server, legion, BROUGHT, name, row('ITEM', item)!.name);
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGiftNewReq', shown(context, legion)));
}

function take(gift: Gift, player: number): string {
  gift.waiting = gift.waiting.filter((one) => one !== player);
  return multiplyRewards(row('ITEM', gift.item)!.data, gift.count);
}

owedToLeavers((context, legion) => ({
  [translate('Gifts of the legion')]: waitingFor(context, legion).map((gift) => take(gift, context.player.uid)),
}));

on('ProtoFaction_FactionGetGiftNewReq', ({ uid }, context) => {
  const legion = needLegion(context);
  const gift = waitingFor(context, legion).find((one) => one.uid === Number(uid));
  need(gift);
  const rewards = take(gift, context.player.uid);
  give(context, rewards);
  return { ...shown(context, legion), rewards };
});

/** Whoever buys something brings his legion a gift with it. */
onPaid((context, { factiongift }) => {
  const legion = legionOf(context);
  if (legion)
    for (const { id, count } of parseRewards(factiongift ?? ''))
      bringGift(context.server, legion, context.player.uid, id, count);
});
