import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { isRepeatedTap } from '../../core/isRepeatedTap';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests, Wait } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { flyRewards } from '../../ui/widgets/flyRewards';
import { showRewards } from '../../ui/widgets/showRewards';
import { AuctionData } from './AuctionData';

const { API } = Proto;
/** Redraws the listings (auctioned items) in all open windows. */
const LISTINGS_CHANGED = GameEventType.AUCTION_MYBID_UPDATA;
/** Updates all red dots of the auction: in its windows and on its shortcut in the main interface. */
const RED_DOTS_CHANGED = GameEventType.AUCTION_MYBID_UPDATA_REDPOINT;
/** Updates only the red dot of the shortcut. */
const SHORTCUT_DOT_CHANGED = GameEventType.AUCTION_MYBID_HIDE_REDPOINT;

const YOU_WERE_OUTBID_TEXT = 1016033;
const YOU_ARE_WATCHING_TEXT = 1016036;
/** `status` in the reply to a bid that came too late: another player has already bid this price. */
const WAS_OUTBID = 1;
/** `status` of a request to watch a listing. */
const WATCH = 0;
const STOP_WATCHING = 1;

/**
 * Requests and replies of the auction house. `AuctionData` keeps what arrives.
 *
 * Despite their names, `sendRemoveAmbush` requests the whole state of the auction, and `recvRemoveAmbush` receives it,
 * also when an auction begins or ends. In between, `recvReturnAuctionItemInfo` receives each listing (auctioned item)
 * that has changed, also by the player's own bid.
 */
export class AuctionLogic {
  /** Uid of the listing that the player has last started or stopped watching. */
  private static lastWatched = 0;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, AuctionLogic, AuctionLogic.everyDayReset);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, AuctionLogic, AuctionLogic.everyDayReset);
    AuctionData.inst.clearData();
  }

  private static everyDayReset(): void {
    AuctionLogic.sendRemoveAmbush();
  }

  // State of the auction

  /** Requests the state of the auction. With `opensWindow`, the auction house opens after the reply. */
  static sendRemoveAmbush({ opensWindow = false } = {}): void {
    const context = opensWindow ? { sceneToOpenIn: ManageBasis.SceneManage.CurrSceneID } : undefined;
    Requests.send(API.ProtoAuction_AuctionGetAuctionInfoReq, null, { context, wait: opensWindow ? 1 : 0 });
  }

  /**
   * Receives the state of the auction: when an auction begins or ends, and when the player opens the auction house. The
   * window then opens, unless he has left the scene meanwhile.
   */
  static recvRemoveAmbush(reply: Reply<'ProtoAuction_AuctionGetAuctionInfoReq'>): void {
    AuctionData.inst.setState(reply);
    // Undefined unless the player has asked for the window.
    const requestToOpen = Requests.answered as { sceneToOpenIn: number } | undefined;
    const opensWindow = requestToOpen?.sceneToOpenIn === ManageBasis.SceneManage.CurrSceneID;
    // `IsRecv` opens the window. Otherwise it would request the state of the auction again.
    if (opensWindow && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.AUCTION))
      openPanel(PanelManageIdx.AUCTION, { IsRecv: true });
    // Redraws the open windows of the auction, and the red dots.
    GameEventManager.eventMsg(API.ProtoAuction_AuctionGetAuctionInfoReq, reply);
    GameEventManager.event(LISTINGS_CHANGED);
    GameEventManager.event(SHORTCUT_DOT_CHANGED);
    AuctionLogic.reloadRecords();
  }

  /** Tells the server that the player has opened the auction house. */
  static sendEnterAuction(): void {
    Requests.send(API.ProtoAuction_AuctionEnterAuctionReq);
  }

  /** Tells the server that the player has left the auction house. */
  static sendExistAuction(): void {
    Requests.send(API.ProtoAuction_AuctionExistAuctionReq);
  }

  /** Updates a listing. The server pushes this message when a listing has changed, for example by a bid. */
  static recvReturnAuctionItemInfo(push: Reply<'ProtoAuction_AuctionReturnAuctionItemInfoReq'>): void {
    const { auctionInfo: listing, auctionEndTime } = push;
    if (!listing) return;
    const { inst } = AuctionData;
    const { BAuctionUid: listingsWithOwnBid } = inst;
    const uid = num(listing.auctionUid);
    const isPlayerLeading = num(listing.auctionPlayerUid) === CharData.playerUid;
    if (isPlayerLeading) listingsWithOwnBid.add(uid);
    // A late bid extends the auction.
    if (auctionEndTime) inst.AuctionEndTime = num(auctionEndTime);
    inst.setAuctionInfo(listing);
    const hasOwnBid = listingsWithOwnBid.has(uid);
    const isWatched = inst.AAuctionUid.has(uid);
    if (!hasOwnBid && !isWatched) return;
    const isBidDecided = hasOwnBid && inst.listingOf(uid)?.isOver;
    if (isBidDecided) AuctionLogic.reloadRecords();
    GameEventManager.event(LISTINGS_CHANGED);
    // The red dot reports what other players have done.
    if (!isPlayerLeading) AuctionLogic.markOwnBids();
  }

  /** Shows a red dot on the button to the player's bids. */
  private static markOwnBids(): void {
    AuctionData.inst.MyBidRedPoint = true;
    GameEventManager.event(RED_DOTS_CHANGED);
  }

  // Bidding, buying at once and watching

  static sendBiddingAuctionItem(uid: number, auctionPrice: number): void {
    const body = { auctionUid: BigInt(uid), auctionPrice };
    Requests.send(API.ProtoAuction_AuctionBiddingAuctionItemReq, body, { once: uid, wait: Wait.BLOCKED_INPUT });
  }

  static recvBiddingAuctionItem({ status }: Reply<'ProtoAuction_AuctionBiddingAuctionItemReq'>): void {
    if (status === WAS_OUTBID) prompt(YOU_WERE_OUTBID_TEXT);
  }

  /** Buys a listing at once, without waiting for the end of the bidding. The sold listing then arrives as a change. */
  static sendTakeAuctionItem(uid: number): void {
    Requests.send(
      API.ProtoAuction_AuctionTakeAuctionItemReq,
      { auctionUid: BigInt(uid) },
      { once: uid, wait: Wait.BLOCKED_INPUT },
    );
  }

  /** Starts or stops watching a listing. The second tap of a double tap is ignored. */
  static sendFocusOnAuctionItem(uid: number): void {
    if (isRepeatedTap() && uid === AuctionLogic.lastWatched) return;
    AuctionLogic.lastWatched = uid;
    const status = AuctionData.inst.AAuctionUid.has(uid) ? STOP_WATCHING : WATCH;
    const body = { auctionUid: BigInt(uid), status };
    Requests.send(API.ProtoAuction_AuctionFocusOnAuctionItemReq, body, { once: uid, context: { uid, status } });
  }

  /** The player now watches a listing, or no longer watches it. */
  static recvFocusOnAuctionItem(): void {
    const request = Requests.answered as { uid: number; status: number } | undefined;
    if (request) AuctionData.inst.setFocusOnAuction(request.uid, request.status);
    if (request?.status === WATCH) {
      prompt(YOU_ARE_WATCHING_TEXT);
      // Leads the player to his bids, where the listing appears now.
      AuctionLogic.markOwnBids();
    }
    GameEventManager.event(LISTINGS_CHANGED);
  }

  // Results of the player's earlier bids. They are requested when a window needs them, and again when they are outdated.

  /** Opens the window with the player's bids. If the results of his earlier bids are missing, requests them first. */
  static showRecords(): void {
    const { playerAuctionRecording: results } = AuctionData.inst;
    if (results) openPanel(PanelManageIdx.AUCTION_MYBID, { AuctionInfo: results });
    else AuctionLogic.sendGetAuctionRecord();
  }

  /** Discards the outdated results of the player's bids. If their window is open, requests them again at once. */
  private static reloadRecords(): void {
    AuctionData.inst.playerAuctionRecording = null;
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.AUCTION_MYBID)) AuctionLogic.sendGetAuctionRecord();
  }

  static sendGetAuctionRecord(): void {
    Requests.send(API.ProtoAuction_AuctionGetAuctionRecordReq, null, { once: true });
  }

  static recvGetAuctionRecord({ playerAuctionInfo: results }: Reply<'ProtoAuction_AuctionGetAuctionRecordReq'>): void {
    AuctionData.inst.playerAuctionRecording = results;
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.AUCTION_MYBID))
      GameEventManager.event(GameEventType.AUCTION_RECORD_UPDATA);
    else openPanel(PanelManageIdx.AUCTION_MYBID, { AuctionInfo: results });
  }

  // What the player can claim: the items that he has won, his shares of the proceeds (both are called
  // `SuccessAuctionItem`), and the daily gift

  /** Requests all won items and shares. */
  static sendSuccessAuctionItem(): void {
    Requests.send(API.ProtoAuction_AuctionPlayerBidingSuccessAuctionItemReq);
  }

  static recvSuccessAuctionItem(reply: Reply<'ProtoAuction_AuctionPlayerBidingSuccessAuctionItemReq'>): void {
    AuctionData.inst.setAllSuccessAuctionItem(reply);
  }

  /** The player has just won an item, or gets a share of the proceeds. */
  static recvUpdateSuccessAuctionItem(
    push: Reply<'ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq'>,
  ): void {
    AuctionData.inst.setUpdateSuccessAuctionItem(push);
    GameEventManager.eventMsg(API.ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq, push);
  }

  /** Claims a won item or a share of the proceeds. The animation to the bag starts at `slot`. */
  static sendReceiveAuctionItem(playerAuctionUid: bigint, slot: UiObject): void {
    Requests.send(
      API.ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq,
      { playerAuctionUid },
      { once: String(playerAuctionUid), context: slot },
    );
  }

  /** The player has claimed a won item, or gold as his share of the proceeds: shows how it flies to the bag. */
  static recvReceiveAuctionItem(reply: Reply<'ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq'>): void {
    const claimed = reply.playerAuctionInfo;
    // The slot that the player has tapped, which `sendReceiveAuctionItem` has stored with the request.
    const slot = Requests.answered as UiObject | undefined;
    if (!claimed) return;
    const wonItem = TemplateReader.getTemplateById(TemplateReader.AUCTION_THINGS, claimed.auctionId);
    // A share of the proceeds has no row in this table, because it is gold.
    const { itemId, num: count } = wonItem ?? { itemId: GameDataConfig.RESOURCE_ID_GOLD, num: claimed.price };
    if (slot) flyRewards([`${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${count}`], () => slot);
    AuctionData.inst.setSuccessAuctionItem(claimed);
    GameEventManager.eventMsg(API.ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq, reply);
  }

  /** Claims the daily gift of the auction house. */
  static sendGeteveryDayRewarad(): void {
    Requests.send(API.ProtoAuction_AuctionReceiveAuctionDayRewardReq, null, { once: true });
  }

  static recvGeteveryDayRewarad(reply: Reply<'ProtoAuction_AuctionReceiveAuctionDayRewardReq'>): void {
    if (reply.dayRewards) {
      showRewards(reply.dayRewards);
      AuctionData.inst.DayRewardTime = num(reply.dayRewardsTime);
    }
    GameEventManager.event(RED_DOTS_CHANGED);
  }

  // Replies without content

  static recvEnterAuction(): void {}
  static recvExistAuction(): void {}
  static recvTakeAuctionItem(): void {}
}
