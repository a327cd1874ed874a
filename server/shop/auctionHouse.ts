import { Setting } from '../../src/core/settings';
import { startPrice } from '../../src/shop/auction/auctionRules';
import { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { ITEM } from '../player/rewards';
import { existingRow, numberSetting, type Row } from '../core/tables';

// The state of the auction house: the things on sale, their bidders, and what each player has won.

export const SECONDS_BETWEEN_AUCTIONS = 1200;

/** How a player's bids for a thing have ended. */
export enum Result {
  OUTBID = 0,
  WON = 1,
  BOUGHT = 2,
}

/** A thing that is auctioned. */
export interface Listing {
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

export interface House {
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

export const houseOf = (server: GameServer) =>
  server.world.slice<House>('auction', () => ({ next: 1, auction: null, day: 0, share: 0 }));

export const bidderOf = (player: Player) =>
  player.slice<Bidder>('auction', () => ({ next: 1, watched: [], won: [], records: [], rewardTime: 0 }));

export const thingOf = ({ thing }: Listing) => existingRow('AUCTION_THINGS', thing);
export const itemText = ({ itemId, num }: Row<'AUCTION_THINGS'>) => `${ITEM}:${itemId}:${num}`;
export const bidsBeginAt = ({ start }: Auction): number => start + numberSetting(Setting.AUCTION_PREVIEW);
const BIDDING_SECONDS = 480;

/** When an auction ends that begins at `start`, if there is no bid in the last seconds. */
export const usualEnd = (start: number): number => start + numberSetting(Setting.AUCTION_PREVIEW) + BIDDING_SECONDS;
/** The player with this uid. Null for computer players, who need no gold, records or rewards. */
export const realPlayer = (server: GameServer, uid: number): Player | null =>
  isComputerPlayer(uid) ? null : server.playerByUid(uid);

/** Price of the next bid, or the final price if the thing is sold. */
export function priceOf(listing: Listing): number {
  const thing = thingOf(listing);
  if (listing.over) return listing.paid;
  return listing.leader ? listing.paid + thing.addprice : startPrice(thing);
}

/** Status of a listing in messages. */
const ON_SALE = 0;
const SOLD = 2;

export const listingRecord = (listing: Listing) => ({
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
