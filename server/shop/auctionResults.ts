import { dayNumber, weekdayOf } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { shareOf } from '../../src/shop/auction/auctionRules';
import { GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import { give, ITEM } from '../player/rewards';
import { numberSetting } from '../core/tables';
import { translate } from '../core/translation';
import { countDeed, Deed } from '../tasks/deeds';
import {
  Result,
  type Listing,
  type Auction,
  type House,
  type AuctionRecord,
  bidderOf,
  thingOf,
  itemText,
  realPlayer,
} from './auctionHouse';

// The results of an auction: winners collect what they have won, and all bidders get a share of the proceeds.

/** Ends an auction: gives the things to the highest bidders, and all bidders their share of the proceeds. */
export function settleAuction(server: GameServer, house: House, auction: Auction): void {
  auction.settled = true;
  for (const listing of auction.listings)
    if (!listing.over && listing.leader) closeListing(server, auction, listing, Result.WON);
  const share = bidderShare(auction);
  for (const uid of auction.members) {
    const player = realPlayer(server, uid);
    if (player) addReward(server, player, { price: share, auctionType: auction.type });
  }
  if (!auction.members.length) return;
  // Clients show how much gold all shares of today have brought together.
  const today = gameDay(server.now);
  const earlierShares = house.day === today ? house.share : 0;
  Object.assign(house, { day: today, share: earlierShares + share });
}

/** Ends the bids for a thing. The highest bidder can collect it, and all bidders find the result in their history. */
export function closeListing(server: GameServer, { type }: Auction, listing: Listing, result: Result): void {
  listing.over = true;
  const record = {
    auctionId: listing.thing,
    price: listing.paid,
    auctionType: type,
    auctionItemStr: itemText(thingOf(listing)),
  };
  for (const uid of listing.bidders) {
    const player = realPlayer(server, uid);
    if (!player) continue;
    const isWinner = uid === listing.leader;
    addToHistory(server, player, { ...record, auctionStatus: isWinner ? result : Result.OUTBID });
    if (!isWinner) continue;
    addReward(server, player, { ...record, auctionStatus: result });
    // Gold for a bid counts as spent only now, since it could still have been returned.
    changePlayer(server, player, (context) => countDeed(context, Deed.SPENT, listing.paid));
  }
}

/** Number of Saturday, as `weekdayOf` returns it. Sunday is 7. */
const SATURDAY = 6;

/**
 * Gold that each bidder gets from an auction: a fixed amount, and an equal share of a part of the proceeds. On weekends
 * there is a bonus.
 */
function bidderShare({ listings, members, start }: Auction): number {
  const proceeds = listings.reduce((sum, { paid }) => sum + paid, 0);
  const sharedPer10000 = numberSetting(Setting.AUCTION_SHARE);
  const headsAdded = numberSetting(Setting.AUCTION_SHARE_HEADS);
  const fixedGold = numberSetting(Setting.AUCTION_SHARE_BASE);
  const share = shareOf(proceeds, members.length, { part: sharedPer10000, more: headsAdded, base: fixedGold });
  const isWeekend = weekdayOf(dayNumber(start)) >= SATURDAY;
  const bonusPer10000 = isWeekend ? numberSetting(Setting.AUCTION_WEEKEND_BONUS) : 0;
  return Math.floor(share * (1 + bonusPer10000 / 10_000));
}

// Rewards and history of a player

const MOST_RECORDS = 60;

/** Adds something to the rewards that a player can collect. */
function addReward(server: GameServer, player: Player, values: Partial<AuctionRecord>): void {
  changePlayer(server, player, (context) => {
    const bidder = bidderOf(player);
    const record = newRecord(server, player, values);
    // Keeps the newest rewards up to the limit, and all older ones that the player has not collected.
    const rewards = [...bidder.won, record];
    const firstOfNewest = rewards.length - MOST_RECORDS;
    bidder.won = rewards.filter(({ receiveAuctionStatus: isCollected }, i) => i >= firstOfNewest || !isCollected);
    context.push('ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq', { playerAuctionInfo: record });
  });
}

/** Adds an entry to a player's auction history. */
function addToHistory(server: GameServer, player: Player, values: Partial<AuctionRecord>): void {
  changePlayer(server, player, () => {
    const bidder = bidderOf(player);
    const record = newRecord(server, player, values);
    bidder.records = [...bidder.records, record].slice(-MOST_RECORDS);
  });
}

const newRecord = (server: GameServer, player: Player, values: Partial<AuctionRecord>): AuctionRecord => ({
  playerAuctionUid: bidderOf(player).next++,
  auctionId: 0,
  price: 0,
  auctionStatus: Result.WON,
  auctionEndTime: Math.floor(server.now),
  receiveAuctionStatus: 0,
  auctionType: 0,
  auctionItemStr: '',
  ...values,
});

/** Gives the player something that he has won. */
export function collect(context: Context, uid: number): AuctionRecord {
  const record = bidderOf(context.player).won.find((candidate) => candidate.playerAuctionUid === uid);
  need(record && !record.receiveAuctionStatus);
  record.receiveAuctionStatus = 1;
  give(context, rewardOf(record));
  return record;
}

/** The thing that was won, or gold for a share of the proceeds. */
const rewardOf = ({ auctionItemStr, price }: AuctionRecord) => auctionItemStr || `${ITEM}:${GOLD}:${price}`;

/** Mails uncollected rewards to players whose level is too low for the auction. Older versions let them take part. */
export function sendWon({ player }: Context): void {
  if (isOpen(player, FunctionManageIdx.AUCTION) || !player.has('auction')) return;
  const uncollected = bidderOf(player).won.filter(({ receiveAuctionStatus }) => !receiveAuctionStatus);
  for (const record of uncollected) record.receiveAuctionStatus = 1;
  addOwed({ player }, { [translate('The auction')]: uncollected.map(rewardOf) });
}
