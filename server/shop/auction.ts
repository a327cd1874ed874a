import { dayNumber, weekdayOf } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { restPrice, shareOf, startPrice } from '../../src/shop/auctionRules';
import { GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { addOwed } from '../core/records';
import { need } from '../core/Refusal';
import { give, holdGold, ITEM } from '../player/rewards';
import { isSeasonOn } from '../core/season';
import { numberSetting, type Row, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { countDeed, Deed } from '../tasks/deeds';

const SECONDS_BETWEEN_AUCTIONS = 1200;
const BIDDING_SECONDS = 480;
/** After a bid the auction continues for at least this many seconds, so that other players can still bid more. */
const SECONDS_AFTER_BID = 30;
const SOLD = 2;
const NO_LONGER_SOLD_TEXT = 1016038;

const MOST_RECORDS = 60;

enum Result {
  OUTBID = 0,
  WON = 1,
  BOUGHT = 2,
}

interface Listing {
  uid: number;
  thing: number;
  /**
   * `leader` is the uid of the highest bidder, and `paid` the gold that he has paid. He gets it back when another
   * player bids more.
   */
  leader: number;
  paid: number;
  over: boolean;
  bidders: number[];
}

export interface Auction {
  type: number;
  start: number;
  end: number;
  listings: Listing[];
  /** Uids of all players who have bid in this auction. They share the gold that it earns. */
  members: number[];
  settled: boolean;
}

interface House {
  next: number;
  auction: Auction | null;
  day: number;
  /** Gold that each bidder has received today as his share of the proceeds. */
  share: number;
}

/** An entry in a player's auction history: a thing that he won, bought or lost, or his share of the proceeds. */
export interface AuctionRecord {
  playerAuctionUid: number;
  auctionId: number;
  price: number;
  auctionStatus: number;
  auctionEndTime: number;
  receiveAuctionStatus: number;
  auctionType: number;
  auctionItemStr: string;
}

interface Bidder {
  next: number;
  watched: number[];
  /** Things and shares that the player has won. He collects them himself. */
  won: AuctionRecord[];
  records: AuctionRecord[];
  rewardTime: number;
}

const houseOf = (server: GameServer) =>
  server.world.slice<House>('auction', () => ({ next: 1, auction: null, day: 0, share: 0 }));

export const bidderOf = (player: Player) =>
  player.slice<Bidder>('auction', () => ({ next: 1, watched: [], won: [], records: [], rewardTime: 0 }));

const thingOf = ({ thing }: Listing) => row('AUCTION_THINGS', thing)!;
const itemText = ({ itemId, num }: Row<'AUCTION_THINGS'>) => `${ITEM}:${itemId}:${num}`;

/** Price of the next bid, or the final price if the thing is sold. */
function priceOf(listing: Listing): number {
  const thing = thingOf(listing);
  if (listing.over) return listing.paid;
  return listing.leader ? listing.paid + thing.addprice : startPrice(thing);
}

const listingRecord = (listing: Listing) => ({
  auctionUid: listing.uid,
  auctionId: listing.thing,
  auctionPlayerUid: listing.leader,
  price: priceOf(listing),
  auctionStatus: listing.over ? SOLD : 0,
});

export function auctionInfo({ server, player }: Context) {
  const { auction, share, day } = houseOf(server);
  const { watched, rewardTime } = bidderOf(player);
  const listings = auction && !auction.settled ? auction.listings : [];
  return {
    auctionInfo: listings.map(listingRecord),
    auctionStartTime: auction?.start ?? 0,
    auctionEndTime: auction?.end ?? 0,
    attentionAuctionUidStr: watched.filter((uid) => listings.some((one) => one.uid === uid)).join(','),
    todayAuctionShare: day === gameDay(server.now) ? share : 0,
    auctionType: listings.length ? auction!.type : 0,
    bidingAuctionUidStr: listings
      .filter(({ bidders }) => bidders.includes(player.uid))
      .map(({ uid }) => uid)
      .join(','),
    joinAuctionPlayerUid: listings.length ? auction!.members : [],
    dayRewardsTime: gameDay(rewardTime) >= gameDay(server.now) ? Math.floor(rewardTime) : 0,
    ownBidCounts: 1,
  };
}

// Bids

function openListing(server: GameServer, uid: number): { auction: Auction; listing: Listing } {
  const { auction } = houseOf(server);
  const listing = auction?.listings.find((one) => one.uid === uid);
  need(auction && listing && server.now <= auction.end && !listing.over, NO_LONGER_SOLD_TEXT);
  need(server.now > auction.start + numberSetting(Setting.AUCTION_PREVIEW));
  return { auction, listing };
}

/** Makes a player the highest bidder. The previous one gets his gold back, even if he is offline. */
function setLeader(server: GameServer, auction: Auction, listing: Listing, uid: number, price: number): void {
  const previous =
    isComputerPlayer(listing.leader) || listing.leader === uid ? null : server.playerByUid(listing.leader);
  const refund = `${ITEM}:${GOLD}:${listing.paid}`;
  listing.leader = uid;
  listing.paid = price;
  if (!listing.bidders.includes(uid)) listing.bidders.push(uid);
  if (!auction.members.includes(uid)) auction.members.push(uid);
  auction.end = Math.max(auction.end, server.now + SECONDS_AFTER_BID);
  if (previous) changePlayer(server, previous, (context) => give(context, refund));
}

function sendListing(server: GameServer, auction: Auction, listing: Listing): void {
  server.pushToAll('ProtoAuction_AuctionReturnAuctionItemInfoReq', {
    auctionInfo: listingRecord(listing),
    auctionStartTime: Math.floor(auction.start),
    auctionEndTime: Math.floor(auction.end),
  });
}

/** Returns false if the price has changed since the client showed it. */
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

export function buyOut(context: Context, uid: number): void {
  const { server, player } = context;
  const { auction, listing } = openListing(server, uid);
  const thing = thingOf(listing);
  holdGold(context, restPrice(thing, listing.leader === player.uid ? listing.paid : 0));
  setLeader(server, auction, listing, player.uid, thing.maxprice);
  closeListing(server, auction, listing, Result.BOUGHT);
  sendListing(server, auction, listing);
}

// End of an auction

function addRecord(server: GameServer, player: Player, list: 'won' | 'records', record: Partial<AuctionRecord>): void {
  changePlayer(server, player, (context) => {
    const bidder = bidderOf(player);
    const full = {
      playerAuctionUid: bidder.next++,
      auctionId: 0,
      price: 0,
      auctionStatus: Result.WON,
      auctionEndTime: Math.floor(server.now),
      receiveAuctionStatus: 0,
      auctionType: 0,
      auctionItemStr: '',
      ...record,
    };
    // Keep the newest entries, and all rewards that have not been collected.
    bidder[list] = [...bidder[list], full].filter(
      (one, i, all) => i >= all.length - MOST_RECORDS || (list === 'won' && !one.receiveAuctionStatus),
    );
    if (list === 'won')
      context.push('ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq', { playerAuctionInfo: full });
  });
}

function closeListing(server: GameServer, { type }: Auction, listing: Listing, result: Result): void {
  listing.over = true;
  const record = {
    auctionId: listing.thing,
    price: listing.paid,
    auctionType: type,
    auctionItemStr: itemText(thingOf(listing)),
  };
  for (const uid of listing.bidders) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (!player) continue;
    const isWinner = uid === listing.leader;
    addRecord(server, player, 'records', { ...record, auctionStatus: isWinner ? result : Result.OUTBID });
    if (!isWinner) continue;
    addRecord(server, player, 'won', { ...record, auctionStatus: result });
    changePlayer(server, player, (context) => countDeed(context, Deed.SPENT, listing.paid));
  }
}

function settleAuction(server: GameServer, house: House, auction: Auction): void {
  auction.settled = true;
  for (const listing of auction.listings)
    if (!listing.over && listing.leader) closeListing(server, auction, listing, Result.WON);
  const proceeds = auction.listings.reduce((sum, { paid }) => sum + paid, 0);
  const share = shareOf(proceeds, auction.members.length, {
    part: numberSetting(Setting.AUCTION_SHARE),
    more: numberSetting(Setting.AUCTION_SHARE_HEADS),
    base: numberSetting(Setting.AUCTION_SHARE_BASE),
  });
  const isWeekend = weekdayOf(dayNumber(auction.start)) > 5;
  const price = Math.floor(share * (isWeekend ? 1 + numberSetting(Setting.AUCTION_WEEKEND_BONUS) / 10_000 : 1));
  for (const uid of auction.members) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player) addRecord(server, player, 'won', { price, auctionType: auction.type });
  }
  const today = gameDay(server.now);
  if (auction.members.length)
    Object.assign(house, { day: today, share: (house.day === today ? house.share : 0) + price });
}

/** The thing that was won, or gold for a share of the proceeds. */
const rewardOf = ({ auctionItemStr, price }: AuctionRecord) => auctionItemStr || `${ITEM}:${GOLD}:${price}`;

export function collect(context: Context, uid: number): AuctionRecord {
  const record = bidderOf(context.player).won.find((one) => one.playerAuctionUid === uid);
  need(record && !record.receiveAuctionStatus);
  record.receiveAuctionStatus = 1;
  give(context, rewardOf(record));
  return record;
}

/** Mails uncollected rewards to players whose level is too low for the auction. Older versions let them take part. */
export function sendWon({ player }: Context): void {
  if (isOpen(player, FunctionManageIdx.AUCTION) || !player.has('auction')) return;
  const waiting = bidderOf(player).won.filter(({ receiveAuctionStatus }) => !receiveAuctionStatus);
  for (const record of waiting) record.receiveAuctionStatus = 1;
  addOwed({ player }, { [translate('The auction')]: waiting.map(rewardOf) });
}

// Course of the auctions

/** Settles an auction that has ended, begins the next one when it is due, and lets computer players bid. */
export function advanceAuction(server: GameServer): void {
  const house = houseOf(server);
  const { now } = server;
  const { auction } = house;
  const start = Math.floor(now / SECONDS_BETWEEN_AUCTIONS) * SECONDS_BETWEEN_AUCTIONS;
  const isOver = !auction || now > auction.end;
  if (auction && !auction.settled && isOver) {
    settleAuction(server, house, auction);
    sendAuctionInfo(server);
  }
  if (isOver && auction?.start !== start && now < start + numberSetting(Setting.AUCTION_PREVIEW) + BIDDING_SECONDS) {
    house.auction = newAuction(server, house, start);
    sendAuctionInfo(server);
  } else if (auction && !isOver) {
    for (const listing of auction.listings) bidAsComputerPlayer(server, auction, listing);
  }
}

function newAuction(server: GameServer, house: House, start: number): Auction {
  const otherScopes = isSeasonOn(server) ? [2, 3] : [1, 3];
  const groups = [...table('AUCTION').values()].filter(
    ({ id, scope }) => id % 100 === 0 && !otherScopes.includes(scope),
  );
  const type = groups[(start / SECONDS_BETWEEN_AUCTIONS) % groups.length].id;
  const listings = [...table('AUCTION_THINGS').values()]
    .filter((thing) => Math.floor(thing.type / 100) * 100 === type)
    .map(({ id }) => ({ uid: house.next++, thing: id, leader: 0, paid: 0, over: false, bidders: [] }));
  return {
    type,
    start,
    end: start + numberSetting(Setting.AUCTION_PREVIEW) + BIDDING_SECONDS,
    listings,
    members: [],
    settled: false,
  };
}

/**
 * Sends the state to all online players. `changePlayer` would be too slow: it checks for every player what else has to
 * be sent.
 */
function sendAuctionInfo(server: GameServer): void {
  for (const connection of server.everyone) {
    const { player } = connection;
    if (!player) continue;
    const state = server.world.read(() => player.read(() => auctionInfo(new Context(server, player))));
    connection.push('ProtoAuction_AuctionGetAuctionInfoReq', state);
  }
}

/**
 * Lets a computer player bid. Each thing has its own highest price for them, and there is some time between their bids.
 */
function bidAsComputerPlayer(server: GameServer, auction: Auction, listing: Listing): void {
  const second = Math.floor(server.now);
  const thing = thingOf(listing);
  const highestBid = (thing.maxprice * (30 + ((listing.uid * 7) % 40))) / 100;
  const isTheirTurn =
    (second + listing.uid * 13) % 41 === 0 && second > auction.start + numberSetting(Setting.AUCTION_PREVIEW);
  const price = priceOf(listing);
  if (listing.over || !isTheirTurn || isComputerPlayer(listing.leader) || price > highestBid) return;
  const computerPlayer = anyComputerPlayer(server, seeded(second + listing.uid));
  if (!computerPlayer || !isOpen(computerPlayer, FunctionManageIdx.AUCTION)) return;
  setLeader(server, auction, listing, computerPlayer.uid, price);
  sendListing(server, auction, listing);
}

/** Gold that players have paid for bids that still lead. Tests need it to check that no gold is lost. */
export function heldGold(server: GameServer): number {
  const { auction } = houseOf(server);
  if (!auction || auction.settled) return 0;
  return auction.listings
    .filter(({ leader, over }) => leader && !over && !isComputerPlayer(leader))
    .reduce((sum, { paid }) => sum + paid, 0);
}
