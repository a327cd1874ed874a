import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { splitList } from '../../core/splitList';
import { TimeUtil } from '../../core/TimeUtil';
import { Setting } from '../../core/settings';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import type { Reply } from '../../proto/Proto';
import { auctionGroups, type AuctionRow } from './auctionGroups';
import { AuctionInfoClass } from './AuctionInfoClass';
import { shareOf } from './auctionRules';

export type AuctionRecord = Messages['ProtoAuction.PlayerAuctionInfo'];

const SUNDAY = 0;
const SATURDAY = 6;

/**
 * State of the running auction, and the player's part in it. `AuctionLogic` receives the messages and stores them with
 * the functions `set…`.
 *
 * An auctioned item is called a listing and has a uid. Players first see the listings, and some minutes later they can
 * bid. Each player who has bid receives a share of the proceeds. Each auction sells the items of one group, which has
 * several kinds of items.
 */
export class AuctionData {
  private static _inst: AuctionData | null = null;

  static get inst(): AuctionData {
    return (AuctionData._inst ??= new AuctionData());
  }

  /** Table rows of the auction groups, each with the rows of its kinds. */
  TreeNode = new Map<AuctionRow, AuctionRow[]>();

  // The running auction

  /** Id of the group (not of a kind) that is auctioned now; 0 for none. */
  auctionType = 0;
  /** Server time from which players see the listings. */
  AuctionStartTime = 0;
  /** Server time at which the bidding begins. Nothing about it is estimated. */
  AuctionEstimatedTime = 0;
  /** Server time at which the bidding ends. A late bid moves it. */
  AuctionEndTime = 0;
  /** Listings by the id of their kind. */
  AllAuctionInfo = new Map<number, AuctionInfoClass[]>();
  /** Uids of the players who have bid. */
  participantsMap = new Set<number>();
  /**
   * Gold that each of them would get as a share of the proceeds if this auction ended now. `TodayShare` is what they got
   * from today's earlier auctions.
   */
  CurrTodayShare = 0;
  /** Whether the shares are higher because the auction takes place at a weekend. */
  IsAddition = false;
  /** Whether the player's own leading bid is deducted from the price for buying at once. */
  deductsOwnBid = false;

  // The player's bids, and what he can claim

  /** Uids of the listings that the player watches ("attention"). */
  AAuctionUid = new Set<number>();
  /** Uids of the listings that the player has bid on ("bid"). */
  BAuctionUid = new Set<number>();
  /** Whether a listing that the player watches or has bid on has changed since he last looked at his bids. */
  MyBidRedPoint = false;
  /** How the player's earlier bids have ended, to read. Null if the results must be requested. */
  playerAuctionRecording: AuctionRecord[] | null = null;
  /** What the player has got from auctions, to claim: won items and shares of the proceeds. Includes claimed ones. */
  playerAuctionInfo: AuctionRecord[] = [];
  /** Gold that each bidder has received as a share of the proceeds from today's earlier auctions. */
  TodayShare = 0;
  /** Time at which the player has claimed today's gift; 0 if he has not. */
  DayRewardTime = 0;

  receiveLogin(): void {
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.AuctionInfoUpData);
  }

  clearData(): void {
    GameEventManager.off(GameEventType.LOGIN_REGISTER_SUCCESS, this, this.AuctionInfoUpData);
    Object.assign(this, new AuctionData());
  }

  /** Reads the groups and their kinds from the tables. */
  AuctionInfoUpData(): void {
    this.TreeNode = auctionGroups();
  }

  /** Replaces everything that is known about the auction by a reply of the server. */
  setState(reply: Reply<'ProtoAuction_AuctionGetAuctionInfoReq'>): void {
    const start = num(reply.auctionStartTime);
    const end = num(reply.auctionEndTime);
    const isOver = end < CharData.time;
    const biddingStart = start + numberSetting(Setting.AUCTION_PREVIEW);
    const watchedListings = splitList(reply.attentionAuctionUidStr).map(Number);
    const listingsWithOwnBid = splitList(reply.bidingAuctionUidStr).map(Number);
    const startDate = new Date();
    TimeUtil.setTime(startDate, start * 1000);

    this.MyBidRedPoint = false;
    this.AuctionStartTime = start;
    this.AuctionEstimatedTime = biddingStart;
    this.AuctionEndTime = end;
    this.TodayShare = reply.todayAuctionShare;
    // Some servers send the type of the last auction even after its end: use 0 (no auction) then.
    this.auctionType = isOver ? 0 : reply.auctionType;
    this.deductsOwnBid = reply.ownBidCounts === 1;
    this.DayRewardTime = num(reply.dayRewardsTime);
    this.AAuctionUid = new Set(watchedListings);
    this.BAuctionUid = new Set(listingsWithOwnBid);
    this.participantsMap = new Set(reply.joinAuctionPlayerUid.map((uid) => num(uid)));
    // At weekends, participants get a larger share of the proceeds.
    this.IsAddition = [SATURDAY, SUNDAY].includes(TimeUtil.getDay(startDate));

    this.playerAuctionRecording = null;
    this.setAllAuctionInfo(reply.auctionInfo);
  }

  // Listings of the running auction

  /** Replaces the listings, grouped by their kind. Leaves out items that are missing in the client's tables. */
  setAllAuctionInfo(listings: readonly Messages['ProtoAuction.AuctionInfo'][]): void {
    this.AllAuctionInfo = new Map();
    for (const info of listings) {
      const listing = AuctionInfoClass.of(info);
      if (!listing) continue;
      const kind = listing.auctionTM.type;
      this.AllAuctionInfo.set(kind, [...(this.AllAuctionInfo.get(kind) ?? []), listing]);
    }
    this.CalculationCurrTodayShare();
  }

  get listings(): AuctionInfoClass[] {
    return [...this.AllAuctionInfo.values()].flat();
  }

  listingOf(uid: number): AuctionInfoClass | undefined {
    return this.listings.find(({ auctionUid }) => auctionUid === uid);
  }

  /** Stores a listing that has changed. */
  setAuctionInfo(info: Messages['ProtoAuction.AuctionInfo']): void {
    this.listingOf(num(info.auctionUid))?.setData(info);
    if (info.auctionPlayerUid) this.participantsMap.add(num(info.auctionPlayerUid));
    this.CalculationCurrTodayShare();
    GameEventManager.event(GameEventType.AUCTION_RECT_UPDATA);
  }

  private CalculationCurrTodayShare(): void {
    const proceeds = this.listings.reduce((sum, { paid }) => sum + paid, 0);
    this.CurrTodayShare = shareOf(proceeds, this.participantsMap.size, {
      part: numberSetting(Setting.AUCTION_SHARE),
      more: numberSetting(Setting.AUCTION_SHARE_HEADS),
      base: numberSetting(Setting.AUCTION_SHARE_BASE),
    });
  }

  /** Whether the player watches a listing or has bid on it. */
  isFollowed(uid: number): boolean {
    return this.BAuctionUid.has(uid) || this.AAuctionUid.has(uid);
  }

  /** Uids of ended listings that the player watched or had bid on. */
  get endedListings(): Set<number> {
    const ended = this.listings.filter(({ isOver, auctionUid }) => isOver && this.isFollowed(auctionUid));
    return new Set(ended.map(({ auctionUid }) => auctionUid));
  }

  /** Stores that the player watches a listing (`status` 0), or no longer watches it (1). */
  setFocusOnAuction(uid: number, status: number): void {
    if (!uid) return;
    if (status) this.AAuctionUid.delete(uid);
    else this.AAuctionUid.add(uid);
    GameEventManager.event(GameEventType.AUCTION_RECT_UPDATA);
  }

  // Won items and shares of the proceeds (`playerAuctionInfo`)

  /** Replaces all of them. */
  setAllSuccessAuctionItem({ playerAuctionInfo }: { playerAuctionInfo: AuctionRecord[] }): void {
    this.playerAuctionInfo = newestFirst(playerAuctionInfo);
    GameEventManager.event(GameEventType.AUCTION_SUCCESS_AUCTION);
  }

  /** Adds a new one, or replaces it if it is known already. */
  setUpdateSuccessAuctionItem(push: Reply<'ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq'>): void {
    const record = push.playerAuctionInfo;
    if (!record) return;
    const others = this.playerAuctionInfo.filter(
      ({ playerAuctionUid }) => playerAuctionUid !== record.playerAuctionUid,
    );
    this.setAllSuccessAuctionItem({ playerAuctionInfo: [...others, record] });
    GameEventManager.event(GameEventType.AUCTION_MYBID_UPDATA_REDPOINT);
  }

  /** Marks one of them as claimed. */
  setSuccessAuctionItem({ playerAuctionUid, receiveAuctionStatus }: AuctionRecord): void {
    const reward = this.playerAuctionInfo.find((other) => other.playerAuctionUid === playerAuctionUid);
    if (reward) reward.receiveAuctionStatus = receiveAuctionStatus;
    GameEventManager.event(GameEventType.AUCTION_SUCCESS_AUCTION);
  }

  /** Whether one of them is still to be claimed. */
  IsSuccessAuctionItem(): boolean {
    return this.playerAuctionInfo.some((reward) => !isClaimed(reward));
  }

  // State of the auction's shortcut on the main interface

  IsAuctionOpen(): boolean {
    const { time } = CharData;
    return this.auctionType !== 0 && this.AuctionStartTime <= time && time <= this.AuctionEndTime;
  }

  /** Whether the shortcut has a red dot. */
  AuctionRedShow(): boolean {
    return !this.DayRewardTime || this.IsSuccessAuctionItem() || (this.IsAuctionOpen() && this.MyBidRedPoint);
  }
}

export const isClaimed = ({ receiveAuctionStatus }: AuctionRecord): boolean => !!Number(receiveAuctionStatus);

export const newestFirst = (records: readonly AuctionRecord[]): AuctionRecord[] =>
  [...records].sort((a, b) => Number(b.auctionEndTime - a.auctionEndTime));
