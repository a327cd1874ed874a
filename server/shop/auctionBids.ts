import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { restPrice } from '../../src/shop/auction/auctionRules';
import { GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, holdGold, ITEM } from '../player/rewards';
import {
  Result,
  type Listing,
  type Auction,
  houseOf,
  thingOf,
  bidsBeginAt,
  realPlayer,
  priceOf,
  listingRecord,
} from './auctionHouse';
import { closeListing } from './auctionResults';

// Bids of players and computer players for the things in an auction.

const NO_LONGER_SOLD_TEXT = 1016038;
/** After a bid the auction continues for at least this many seconds, so that other players can still bid more. */
const SECONDS_AFTER_BID = 30;

/**
 * Bids for a thing. A bid that reaches the price for buying at once buys it. Returns false if the price has changed
 * since the client showed it.
 */
export function placeBid(context: Context, uid: number, price: number): boolean {
  const { server, player } = context;
  const { auction, listing } = openListing(server, uid);
  need(listing.leader !== player.uid);
  if (price !== priceOf(listing)) return false;
  if (price >= thingOf(listing).maxprice) {
    buyOut(context, uid);
    return true;
  }
  holdGold(context, price);
  setLeader(server, auction, listing, player.uid, price);
  sendListing(server, auction, listing);
  return true;
}

/** Buys a thing at once. If the player already leads, his own bid is deducted from the price. */
export function buyOut(context: Context, uid: number): void {
  const { server, player } = context;
  const { auction, listing } = openListing(server, uid);
  const thing = thingOf(listing);
  const ownBid = listing.leader === player.uid ? listing.paid : 0;
  const amountToPay = restPrice(thing, ownBid);
  holdGold(context, amountToPay);
  setLeader(server, auction, listing, player.uid, thing.maxprice);
  closeListing(server, auction, listing, Result.BOUGHT);
  sendListing(server, auction, listing);
}

/** The listing with this uid. Refuses if players cannot bid for it now. */
function openListing(server: GameServer, uid: number): { auction: Auction; listing: Listing } {
  const { auction } = houseOf(server);
  const listing = auction?.listings.find((candidate) => candidate.uid === uid);
  need(auction && listing && server.now <= auction.end && !listing.over, NO_LONGER_SOLD_TEXT);
  need(server.now > bidsBeginAt(auction));
  return { auction, listing };
}

/** Makes a player the highest bidder. The previous one gets his gold back, even if he is offline. */
function setLeader(server: GameServer, auction: Auction, listing: Listing, uid: number, price: number): void {
  // If the leader himself buys the thing at once, his bid counts towards the price, so he does not get it back.
  const isLeaderHimself = listing.leader === uid;
  const outbid = isLeaderHimself ? null : realPlayer(server, listing.leader);
  const refund = `${ITEM}:${GOLD}:${listing.paid}`;
  listing.leader = uid;
  listing.paid = price;
  if (!listing.bidders.includes(uid)) listing.bidders.push(uid);
  if (!auction.members.includes(uid)) auction.members.push(uid);
  auction.end = Math.max(auction.end, server.now + SECONDS_AFTER_BID);
  if (outbid) changePlayer(server, outbid, (context) => give(context, refund));
}

function sendListing(server: GameServer, auction: Auction, listing: Listing): void {
  server.pushToAll('ProtoAuction_AuctionReturnAuctionItemInfoReq', {
    auctionInfo: listingRecord(listing),
    auctionStartTime: Math.floor(auction.start),
    auctionEndTime: Math.floor(auction.end),
  });
}

/** Gold that players have paid for bids that still lead. Tests need it to check that no gold is lost. */
export function heldGold(server: GameServer): number {
  const { auction } = houseOf(server);
  if (!auction || auction.settled) return 0;
  return auction.listings
    .filter(({ leader, over }) => leader && !over && !isComputerPlayer(leader))
    .reduce((sum, { paid }) => sum + paid, 0);
}

// Computer players

/** Seconds between two bids of computer players for the same thing. */
const SECONDS_BETWEEN_THEIR_BIDS = 41;

/** Lets a computer player bid, if it is time for the next bid and the thing is not too expensive for him. */
export function bidAsComputerPlayer(server: GameServer, auction: Auction, listing: Listing): void {
  const second = Math.floor(server.now);
  // Computer players bid for different things in different seconds.
  const isTimeForBid = (second + listing.uid * 13) % SECONDS_BETWEEN_THEIR_BIDS === 0 && second > bidsBeginAt(auction);
  if (listing.over || !isTimeForBid || isComputerPlayer(listing.leader)) return;

  // Computer players bid at most from 30 to 69 percent of the price for buying at once.
  const highestPercent = 30 + ((listing.uid * 7) % 40);
  const price = priceOf(listing);
  if (price > (thingOf(listing).maxprice * highestPercent) / 100) return;

  const computerPlayer = anyComputerPlayer(server, seeded(second + listing.uid));
  if (!computerPlayer || !isOpen(computerPlayer, FunctionManageIdx.AUCTION)) return;
  setLeader(server, auction, listing, computerPlayer.uid, price);
  sendListing(server, auction, listing);
}
