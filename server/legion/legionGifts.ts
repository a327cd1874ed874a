import { DAY } from '../../src/core/day';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { type Legion, legionOf, needLegion, ofLegion } from './legions';
import { sendToLegion } from './legionMessages';
import { owedToLeavers } from './legionShares';
import { onPaid } from '../shop/payments';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, parseRewards, multiplyRewards } from '../player/rewards';
import { existingRow } from '../core/tables';
import { writeGift } from './legionJournal';
import { translate } from '../core/translation';
import { existingPlayer } from '../core/Player';

// Gifts for a legion. A member brings a gift, for example with a product that he has bought, and then each present
// member can open it within three days.

const SECONDS_OF_GIFT = 3 * DAY;
const BROUGHT_TEXT = 601942;

interface Gift {
  uid: number;
  item: number;
  count: number;
  /** Uid and name of the member who has brought the gift. */
  from: number;
  name: string;
  time: number;
  /** Members who have not opened the gift. Players who join later get none. */
  waiting: number[];
}

const giftsOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'gifts', () => ({ next: 1, all: [] as Gift[] }));

/** Gifts that the player can open. */
const unopenedGifts = ({ server, player, now }: Context, legion: Legion): Gift[] =>
  giftsOf(server, legion).all.filter(
    ({ time, waiting }) => time > now - SECONDS_OF_GIFT && waiting.includes(player.uid),
  );

const giftList = (context: Context, legion: Legion) => ({
  hasActs: unopenedGifts(context, legion).map(({ uid, item, count, from, name, time }) => ({
    uid,
    name,
    giftId: item,
    giftNum: count,
    playerUid: from,
    time,
  })),
});

on('ProtoFaction_FactionGiftNewInfoReq', (_request, context) => giftList(context, needLegion(context)));
// Sends the list again when a gift has expired.
renewWhenChanged('ProtoFaction_FactionGiftNewInfoReq', (context) => {
  const { server, now } = context;
  const legion = legionOf(context);
  return legion && giftsOf(server, legion).all.filter(({ time }) => time > now - SECONDS_OF_GIFT).length;
});

/** Adds a gift that each present member can open. `from` is the member who has brought it. */
export function bringGift(server: GameServer, legion: Legion, from: number, item: number, count = 1): void {
  const gifts = giftsOf(server, legion);
  const { name } = profileOf(existingPlayer(server, from));
  const waiting = Object.keys(legion.members).map(Number);
  const isOpenable = (gift: Gift) => gift.time > server.now - SECONDS_OF_GIFT && gift.waiting.length > 0;
  gifts.all = gifts.all.filter(isOpenable);
  gifts.all.push({ uid: gifts.next++, item, count, from, name, time: Math.floor(server.now), waiting });
  writeGift(server, legion, BROUGHT_TEXT, name, existingRow('ITEM', item).name);
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGiftNewReq', giftList(context, legion)));
}

/** Notes that a player has opened a gift, and returns what it contains. */
function takeGift(gift: Gift, player: number): string {
  gift.waiting = gift.waiting.filter((uid) => uid !== player);
  return multiplyRewards(existingRow('ITEM', gift.item).data, gift.count);
}

owedToLeavers((context, legion) => ({
  [translate('Gifts of the legion')]: unopenedGifts(context, legion).map((gift) => takeGift(gift, context.player.uid)),
}));

on('ProtoFaction_FactionGetGiftNewReq', ({ uid: giftUid }, context) => {
  const legion = needLegion(context);
  const gift = unopenedGifts(context, legion).find(({ uid }) => uid === Number(giftUid));
  need(gift);
  const rewards = takeGift(gift, context.player.uid);
  give(context, rewards);
  return { ...giftList(context, legion), rewards };
});

/** Some products contain a gift for the buyer's legion. */
onPaid((context, { factiongift }) => {
  const legion = legionOf(context);
  if (legion)
    for (const { id, count } of parseRewards(factiongift ?? ''))
      bringGift(context.server, legion, context.player.uid, id, count);
});
