import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { invitePlayers } from '../social/chat';
import type { GameServer } from '../core/GameServer';
import { on, onLogin } from '../core/handlers';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { setting } from '../core/tables';

// Computer players offer an exchange of items in the chat. The first player who accepts gets the items.

const OFFER_CHAT_LINK = 96;
const SECONDS_BETWEEN_OFFERS = 2 * HOUR;
const OFFER_SECONDS = HOUR;

/** The present offer: the player pays `asked` and gets `offered`. `next` is the time of the next offer. */
const offerOf = (server: GameServer) =>
  server.world.slice('exchange', () => ({ uid: 0, offered: '', asked: '', end: 0, next: server.now, taken: false }));

/** From time to time a computer player makes a new offer, which replaces the previous one. */
everySecond((server) => {
  const offer = offerOf(server);
  const isTime = offer.next <= server.now;
  const player = isTime ? anyComputerPlayer(server, Math.random) : null;
  if (!player) return;
  offer.next = server.now + SECONDS_BETWEEN_OFFERS;
  // "offered=asked,…"
  const possibleOffers = splitList(setting(Setting.EXCHANGES));
  const [offered, asked] = possibleOffers[Math.floor(Math.random() * possibleOffers.length)].split('=');
  offer.uid++;
  offer.offered = offered;
  offer.asked = asked;
  offer.end = Math.floor(server.now + OFFER_SECONDS);
  offer.taken = false;
  const linkValue = [offer.uid, offered, asked, offer.end].join();
  invitePlayers({ server, player, now: server.now }, OFFER_CHAT_LINK, linkValue, [profileOf(player).name]);
});

/** Accepts the offer. Chats of all players then show that it is taken. */
on('ProtoItem_ItemExchangeItemReq', ({ exchangeItemUid }, context) => {
  const { server, now } = context;
  const offer = offerOf(server);
  need(Number(exchangeItemUid) === offer.uid && offer.end > now && !offer.taken, Text.SOLD_OUT);
  pay(context, offer.asked);
  offer.taken = true;
  give(context, offer.offered);
  server.pushToAll('ProtoChat_ChatItemExchangeItemUidsReq', { uids: String(offer.uid) });
  return {};
});

onLogin((context) => {
  const { uid, taken } = offerOf(context.server);
  if (taken) context.push('ProtoChat_ChatItemExchangeItemUidsReq', { uids: String(uid) });
});
