import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { advanceAuction, auctionInfo, placeBid, bidderOf, buyOut, collect, sendWon } from './auction';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on, onLogin } from '../core/handlers';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';

const DAY_REWARD = '3:10002:20000,3:20078:2';
const WATCH = 0;

const needAuction = ({ player }: Context) => need(isOpen(player, FunctionManageIdx.AUCTION), Text.NOT_OPEN);

everySecond(advanceAuction);
onLogin(sendWon);

on('ProtoAuction_AuctionGetAuctionInfoReq', (_request, context) => auctionInfo(context));
on('ProtoAuction_AuctionEnterAuctionReq', (_request, context) => needAuction(context));
on('ProtoAuction_AuctionExistAuctionReq', () => {});

on('ProtoAuction_AuctionBiddingAuctionItemReq', ({ auctionUid, auctionPrice }, context) => {
  needAuction(context);
  return { status: placeBid(context, Number(auctionUid), auctionPrice) ? 0 : 1 };
});

on('ProtoAuction_AuctionTakeAuctionItemReq', ({ auctionUid }, context) => {
  needAuction(context);
  buyOut(context, Number(auctionUid));
});

on('ProtoAuction_AuctionFocusOnAuctionItemReq', ({ auctionUid, status }, context) => {
  const bidder = bidderOf(context.player);
  const uid = Number(auctionUid);
  const { auctionInfo: listings } = auctionInfo(context);
  need(listings.some((one) => one.auctionUid === uid));
  bidder.watched = bidder.watched.filter(
    (one) => one !== uid && listings.some((listing) => listing.auctionUid === one),
  );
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
  need(gameDay(bidder.rewardTime) < gameDay(context.now));
  bidder.rewardTime = context.now;
  give(context, DAY_REWARD);
  return { dayRewards: DAY_REWARD, dayRewardsTime: Math.floor(context.now) };
});
