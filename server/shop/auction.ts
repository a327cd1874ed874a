import { dayNumber, weekdayOf } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { closedScopes, restPrice, shareOf, startPrice } from '../../src/shop/auctionRules';
import { GOLD } from '../player/attributes';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { anyComputerPlayer } from '../lords/computerPlayers';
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

// The auction. Players and computer players bid for things, and all bidders share the gold that they bring.

const SECONDS_BETWEEN_AUCTIONS = 1200;
const BIDDING_SECONDS = 480;
/** After a bid the auction continues for at least this many seconds, so that other players can still bid more. */
const SECONDS_AFTER_BID = 30;
/** Seconds between two bids of computer players for the same thing. */
const SECONDS_BETWEEN_THEIR_BIDS = 41;
/** Number of Saturday, as `weekdayOf` returns it. Sunday is 7. */
const SATURDAY = 6;
/** Status of a listing in messages. */
const ON_SALE = 0;
const SOLD = 2;
const NO_LONGER_SOLD_TEXT = 1016038;

const MOST_RECORDS = 60;

/** How a player's bids for a thing have ended. */
enum Result {
  OUTBID = 0,
  WON = 1,
  BOUGHT = 2,
}

/** A thing that is auctioned. */
interface Listing {
  uid: number;
  /** Id of its row in `AUCTION_THINGS`. */
  thing: number;
  /**
   * `leader` is the uid of the highest bidder, and `paid` the gold that he has paid. He gets it back when another
   * player bids more.
   */
  leader: number;
  paid: number;
  /** Whether the thing is sold. */
  over: boolean;
  /** Uids of all players who have bid for it. */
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
  /** Uid of the next listing. */
  next: number;
  /** The current auction, or the last one. */
  auction: Auction | null;
  /** Day to which `share` belongs. */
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
  /** Uid of the next record. */
  next: number;
  /** Uids of the listings that the player has marked. */
  watched: number[];
  /** Things and shares that the player has won. He collects them himself. */
  won: AuctionRecord[];
  /** How his bids have ended. */
  records: AuctionRecord[];
  /** When he last claimed the daily reward. */
  rewardTime: number;
}

const houseOf = (server: GameServer) =>
  server.world.slice<House>('auction', () => ({ next: 1, auction: null, day: 0, share: 0 }));

export const bidderOf = (player: Player) =>
  player.slice<Bidder>('auction', () => ({ next: 1, watched: [], won: [], records: [], rewardTime: 0 }));

const thingOf = ({ thing }: Listing) => row('AUCTION_THINGS', thing)!;
const itemText = ({ itemId, num }: Row<'AUCTION_THINGS'>) => `${ITEM}:${itemId}:${num}`;
const bidsBeginAt = ({ start }: Auction): number => start + numberSetting(Setting.AUCTION_PREVIEW);
/** When an auction ends that begins at `start`, if there is no bid in the last seconds. */
const usualEnd = (start: number): number => start + numberSetting(Setting.AUCTION_PREVIEW) + BIDDING_SECONDS;
/** The player with this uid. Null for computer players, who need no gold, records or rewards. */
const realPlayer = (server: GameServer, uid: number): Player | null =>
  isComputerPlayer(uid) ? null : server.playerByUid(uid);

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
  auctionStatus: listing.over ? SOLD : ON_SALE,
});

/** The current auction as the player's client shows it, with the things that he watches or has bid for. */
export function auctionInfo({ server, player }: Context) {
  const { auction, share, day: dayOfShare } = houseOf(server);
  const { watched, rewardTime } = bidderOf(player);
  const listings = auction && !auction.settled ? auction.listings : [];
  const watchedNow = watched.filter((uid) => listings.some((listing) => listing.uid === uid));
  const withOwnBid = listings.filter(({ bidders }) => bidders.includes(player.uid));
  const today = gameDay(server.now);
  const hasDailyReward = gameDay(rewardTime) >= today;

  return {
    auctionInfo: listings.map(listingRecord),
    auctionStartTime: auction?.start ?? 0,
    auctionEndTime: auction?.end ?? 0,
    attentionAuctionUidStr: watchedNow.join(','),
    todayAuctionShare: dayOfShare === today ? share : 0,
    auctionType: listings.length ? auction!.type : 0,
    bidingAuctionUidStr: withOwnBid.map(({ uid }) => uid).join(','),
    joinAuctionPlayerUid: listings.length ? auction!.members : [],
    dayRewardsTime: hasDailyReward ? Math.floor(rewardTime) : 0,
    // Clients deduct the player's own leading bid from the price for buying at once, as `buyOut` does.
    ownBidCounts: 1,
  };
}

// Bids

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

// End of an auction

/** Adds an entry to a player's auction history. */
function addToHistory(server: GameServer, player: Player, values: Partial<AuctionRecord>): void {
  changePlayer(server, player, () => {
    const bidder = bidderOf(player);
    const record = newRecord(server, player, values);
    bidder.records = [...bidder.records, record].slice(-MOST_RECORDS);
  });
}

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

/** Ends the bids for a thing. The highest bidder can collect it, and all bidders find the result in their history. */
function closeListing(server: GameServer, { type }: Auction, listing: Listing, result: Result): void {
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

/** Ends an auction: gives the things to the highest bidders, and all bidders their share of the proceeds. */
function settleAuction(server: GameServer, house: House, auction: Auction): void {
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

/** The thing that was won, or gold for a share of the proceeds. */
const rewardOf = ({ auctionItemStr, price }: AuctionRecord) => auctionItemStr || `${ITEM}:${GOLD}:${price}`;

/** Gives the player something that he has won. */
export function collect(context: Context, uid: number): AuctionRecord {
  const record = bidderOf(context.player).won.find((candidate) => candidate.playerAuctionUid === uid);
  need(record && !record.receiveAuctionStatus);
  record.receiveAuctionStatus = 1;
  give(context, rewardOf(record));
  return record;
}

/** Mails uncollected rewards to players whose level is too low for the auction. Older versions let them take part. */
export function sendWon({ player }: Context): void {
  if (isOpen(player, FunctionManageIdx.AUCTION) || !player.has('auction')) return;
  const uncollected = bidderOf(player).won.filter(({ receiveAuctionStatus }) => !receiveAuctionStatus);
  for (const record of uncollected) record.receiveAuctionStatus = 1;
  addOwed({ player }, { [translate('The auction')]: uncollected.map(rewardOf) });
}

// Course of the auctions

/** Lets computer players bid while an auction runs. Afterwards settles it, and begins the next one when it is due. */
export function advanceAuction(server: GameServer): void {
  const house = houseOf(server);
  const { auction } = house;
  const isRunning = auction && server.now <= auction.end;
  if (isRunning) {
    for (const listing of auction.listings) bidAsComputerPlayer(server, auction, listing);
    return;
  }
  if (auction && !auction.settled) {
    settleAuction(server, house, auction);
    sendAuctionInfo(server);
  }

  // Begin the latest auction of the timetable, unless it was already held.
  const { now } = server;
  const latestStart = Math.floor(now / SECONDS_BETWEEN_AUCTIONS) * SECONDS_BETWEEN_AUCTIONS;
  const wasHeld = house.auction?.start === latestStart;
  // The server may have been stopped at the start. Then the auction still begins, if there is time left for bids.
  const hasTimeLeft = now < usualEnd(latestStart);
  if (wasHeld || !hasTimeLeft) return;
  house.auction = newAuction(server, house, latestStart);
  sendAuctionInfo(server);
}

/** Groups of things have the ids 100, 200 and so on. The kinds in group 100 have the ids 101, 102 and so on. */
const groupOf = (kind: number): number => Math.floor(kind / 100) * 100;

/** Creates an auction. The groups of things take turns. */
function newAuction(server: GameServer, house: House, start: number): Auction {
  // Some groups are auctioned only during a season, or only outside one.
  const closedNow = closedScopes(isSeasonOn(server));
  // The table also has a row for each kind of things within a group.
  const groups = [...table('AUCTION').values()].filter(
    ({ id, scope }) => id === groupOf(id) && !closedNow.includes(scope),
  );
  const auctionNumber = start / SECONDS_BETWEEN_AUCTIONS;
  const group = groups[auctionNumber % groups.length].id;
  const listings = [...table('AUCTION_THINGS').values()]
    .filter(({ type }) => groupOf(type) === group)
    .map(({ id }) => ({ uid: house.next++, thing: id, leader: 0, paid: 0, over: false, bidders: [] }));
  return { type: group, start, end: usualEnd(start), listings, members: [], settled: false };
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

/** Lets a computer player bid, if it is time for the next bid and the thing is not too expensive for him. */
function bidAsComputerPlayer(server: GameServer, auction: Auction, listing: Listing): void {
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

/** Gold that players have paid for bids that still lead. Tests need it to check that no gold is lost. */
export function heldGold(server: GameServer): number {
  const { auction } = houseOf(server);
  if (!auction || auction.settled) return 0;
  return auction.listings
    .filter(({ leader, over }) => leader && !over && !isComputerPlayer(leader))
    .reduce((sum, { paid }) => sum + paid, 0);
}
