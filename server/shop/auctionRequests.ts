/*
 * Connects the auction to the server: loading this module registers the work of each second, the
 * step at login and the handlers for the clients' requests. The handlers convert uids to numbers,
 * check what the player may do and leave bids and collecting to the other auction modules. Watched
 * things and the daily reward are handled here, in the player's own auction state.
 */
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { advanceAuction } from './auction';
import { placeBid, buyOut } from './auctionBids';
import { collect, sendWon } from './auctionResults';
import { auctionInfo, bidderOf } from './auctionHouse';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on, onLogin } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';

const DAY_REWARD = '3:10002:20000,3:20078:2';
/** `status` of a request to watch a thing. Any other value ends that. */
const WATCH = 0;

/**
 * Needed for entering, bidding, buying and the daily reward. Reading the history and collecting do
 * not ask for it, so they do not depend on the player's level.
 */
const needAuction = ({ player }: Context) => need(isOpen(player, FunctionManageIdx.AUCTION), Text.NOT_OPEN);

everySecond(advanceAuction);
onLogin(sendWon);

on('ProtoAuction_AuctionGetAuctionInfoReq', (_request, context) => auctionInfo(context));
on('ProtoAuction_AuctionEnterAuctionReq', (_request, context) => needAuction(context));
on('ProtoAuction_AuctionExistAuctionReq', () => {});

on('ProtoAuction_AuctionBiddingAuctionItemReq', ({ auctionUid, auctionPrice }, context) => {
  needAuction(context);
  // Status 1 only means that the price has changed, so the client can show the new one. Other
  // obstacles refuse the request inside `placeBid`.
  return { status: placeBid(context, Number(auctionUid), auctionPrice) ? 0 : 1 };
});

on('ProtoAuction_AuctionTakeAuctionItemReq', ({ auctionUid }, context) => {
  needAuction(context);
  buyOut(context, Number(auctionUid));
});

/** Marks a thing of the auction that the player wants to watch, or removes the mark. */
on('ProtoAuction_AuctionFocusOnAuctionItemReq', ({ auctionUid, status }, context) => {
  const bidder = bidderOf(context.player);
  const uid = Number(auctionUid);
  const { auctionInfo: listings } = auctionInfo(context);
  const isListed = (watched: number) => listings.some((listing) => listing.auctionUid === watched);
  // Between auctions nothing is listed, so even removing a mark is refused then.
  need(isListed(uid));
  // Things of earlier auctions are removed too.
  bidder.watched = bidder.watched.filter((watched) => watched !== uid && isListed(watched));
  // The filter has already dropped this uid, so marking a thing twice leaves a single entry.
  if (status === WATCH) bidder.watched.push(uid);
});

on('ProtoAuction_AuctionGetAuctionRecordReq', (_request, { player }) => ({
  playerAuctionInfo: bidderOf(player).records,
}));
on('ProtoAuction_AuctionPlayerBidingSuccessAuctionItemReq', (_request, { player }) => ({
  playerAuctionInfo: bidderOf(player).won,
}));
on('ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq', ({ playerAuctionUid }, context) => ({
  playerAuctionInfo: collect(context, Number(playerAuctionUid)),
}));

on('ProtoAuction_AuctionReceiveAuctionDayRewardReq', (_request, context) => {
  needAuction(context);
  const bidder = bidderOf(context.player);
  // Compares game days, not hours: a claim just before a new game day allows the next one right
  // after it begins.
  const wasClaimed = gameDay(bidder.rewardTime) >= gameDay(context.now);
  need(!wasClaimed);
  bidder.rewardTime = context.now;
  give(context, DAY_REWARD);
  return { dayRewards: DAY_REWARD, dayRewardsTime: Math.floor(context.now) };
});
