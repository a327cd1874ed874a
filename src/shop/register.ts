/*
 * Connects the shop, recharge, VIP, gift and auction code to the game's shared registries. All of
 * it runs as a side effect of importing the module, which exports nothing, so a plain import is
 * enough, as the shop tests do. Server replies reach the logic classes through the handler table,
 * and panels are described here while their code stays behind a dynamic import. The type
 * declarations at the end are derived from the registered values, which keeps the type checker in
 * step with the runtime tables.
 */
import { recvShopBuyShopItemResp } from './recharge/purchases';
import type { Reply } from '../proto/Proto';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { AuctionData } from './auction/AuctionData';
import { AuctionLogic } from './auction/AuctionLogic';
import { AuctionBuyTipsParam, AuctionMyBidParam, AuctionParam } from './auction/auctionRecords';
import { CommonGiftDetailData } from './gifts/CommonGiftDetailData';
import { RechargeLogic } from './recharge/RechargeLogic';
import { RechargeUIData } from './recharge/RechargeUIData';
import { ShopBuyWndData } from './ShopBuyWndData';
import { ShopLogic } from './ShopLogic';
import { TriggerGiftLogic } from './gifts/TriggerGiftLogic';
import { TriggerShopLogic } from './TriggerShopLogic';
import { VipData } from './vip/VipData';
import { VipLogic } from './vip/VipLogic';

/**
 * The result is kept for its type: `FeatureClasses` below is derived from it, so a class added to
 * this call needs no second declaration.
 */
const classes = provide({ ShopLogic, TriggerGiftLogic, VipData, VipLogic });

// Keys carry the name of the request, but the functions receive the reply to it. Methods are
// handed over detached from their class, so an ordinary static method used here must not rely on
// `this` being that class.
addHandlers({
  ProtoShop_ShopGetShopInfoReq: ShopLogic.recvShopGetShopInfoResp,
  ProtoShop_ShopBuyShopItemReq: recvShopBuyShopItemResp,
  ProtoShop_ShopRefreshShopReq: ShopLogic.recvShopRefreshShopResp,
  ProtoPlayer_PlayerRechargeInfoReq: RechargeLogic.recvRechargeInfo,
  ProtoPlayer_PlayerRechargeReq: RechargeLogic.recvRecharge,
  // Nothing to do: the reply `ProtoPlayer_PlayerRechargeReq` already contains the order.
  ProtoPlayer_PlayerRechargeNewOrderReq: () => {},
  ProtoPlayer_PlayerVipGiftInfoReq: VipLogic.recvGetInfo,
  ProtoPlayer_PlayerVipFreeGiftReq: VipLogic.recvGetFreeInfo,
  ProtoPlayer_PlayerVipCheapGiftReq: VipLogic.recvGetCheapInfo,
  ProtoActivity_ActivityGetAllPayGiftReq: TriggerGiftLogic.recvGetInfo,
  ProtoActivity_ActivityAddPayGiftReq: TriggerGiftLogic.recvAddInfo,
  ProtoActivity_ActivityDeletePayGiftReq: TriggerGiftLogic.recvDeleteInfo,
  ProtoActivity_ActivityLackOfResourceReq: TriggerGiftLogic.recvLackRes,
  ProtoShop_TimeShopGetReq: TriggerShopLogic.recvGetShopInfo,
  ProtoShop_TimeShopBuyReq: TriggerShopLogic.recvTimeShopBuy,
  ProtoShop_TimeShopTimeOutReq: TriggerShopLogic.recvDeleteShopInfo,
  ProtoAuction_AuctionGetAuctionInfoReq: AuctionLogic.recvRemoveAmbush,
  ProtoAuction_AuctionEnterAuctionReq: AuctionLogic.recvEnterAuction,
  ProtoAuction_AuctionExistAuctionReq: AuctionLogic.recvExistAuction,
  ProtoAuction_AuctionReturnAuctionItemInfoReq: AuctionLogic.recvReturnAuctionItemInfo,
  ProtoAuction_AuctionBiddingAuctionItemReq: AuctionLogic.recvBiddingAuctionItem,
  ProtoAuction_AuctionTakeAuctionItemReq: AuctionLogic.recvTakeAuctionItem,
  ProtoAuction_AuctionFocusOnAuctionItemReq: AuctionLogic.recvFocusOnAuctionItem,
  ProtoAuction_AuctionGetAuctionRecordReq: AuctionLogic.recvGetAuctionRecord,
  ProtoAuction_AuctionPlayerBidingSuccessAuctionItemReq: AuctionLogic.recvSuccessAuctionItem,
  ProtoAuction_AuctionUpdatePlayerBidingSuccessAuctionItemReq: AuctionLogic.recvUpdateSuccessAuctionItem,
  ProtoAuction_AuctionReceivePlayerBidingSuccessAuctionItemReq: AuctionLogic.recvReceiveAuctionItem,
  ProtoAuction_AuctionReceiveAuctionDayRewardReq: AuctionLogic.recvGeteveryDayRewarad,
  ProtoCampaign_CampaignGetBuyCountReq: VipLogic.recvGetBuyCount,
  ProtoCampaign_CampaignTogetherBuyPurchaseReq: VipLogic.recvCampaignTogetherBuyPurchase,
});
// An entry is either the class itself or a function that returns its instance. The form must fit
// where the methods live: `clearData`, for example, is called on `RechargeLogic` itself but on
// `ShopLogic.inst`.
addHooks({
  // The arrow function puts off reading `inst` until the hook is used; a direct reference would
  // read it during import.
  AuctionData: () => AuctionData.inst,
  AuctionLogic,
  ShopLogic: () => ShopLogic.inst,
  RechargeLogic,
  TriggerGiftLogic: () => TriggerGiftLogic.inst,
  TriggerShopLogic: () => TriggerShopLogic.inst,
  VipLogic,
  VipData: () => VipData.inst,
});
// The condition is a function because the gift list changes during play. An empty list gives
// false, one gift gives true; a plain value would keep the state at import.
rechargeOffers.set(PanelManageIdx.TRIGGER_GIFT, () => TriggerGiftLogic.inst.m_aryItem.length > 0);

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * `./panels` is imported inside a function, so registering the panels does not load their code. A
 * static import of it here would.
 */
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.SHOP_DLG, _class: 'Shop', resName: ['Shop', 'Common', 'MainInterface'], parentID: PANELLAYER },
  {
    name: PanelManageIdx.SHOP_BUY_WND,
    _class: 'ShopBuyWnd',
    resName: ['Shop', 'Common'],
    parentID: POPUPLAYER,
    // A factory instead of a shared object: every call builds a new record, so fields set for one
    // opening cannot show up in the next.
    record: () => new ShopBuyWndData(),
  },
  { name: PanelManageIdx.ARMY_SHOP, _class: 'ArmyShop', resName: ['Pub', 'Shop', 'Common'], parentID: PANELLAYER },
  {
    name: PanelManageIdx.RECHARGE_DLG,
    _class: 'Recharge',
    resName: ['Recharge', 'Common', 'MainInterface'],
    parentID: PANELLAYER,
    record: () => new RechargeUIData(),
  },
  {
    name: PanelManageIdx.AUCTION,
    _class: 'Auction',
    resName: ['Auction', 'Common', 'MainInterface'],
    parentID: PANELLAYER,
    record: () => new AuctionParam(),
  },
  {
    name: PanelManageIdx.AUCTION_BUYTIPS,
    _class: 'AuctionBuyTips',
    resName: ['Auction', 'Common'],
    parentID: POPUPLAYER,
    record: () => new AuctionBuyTipsParam(),
  },
  {
    name: PanelManageIdx.AUCTION_MYBID,
    _class: 'AuctionMyBid',
    resName: ['Auction', 'Common'],
    parentID: POPUPLAYER,
    record: () => new AuctionMyBidParam(),
  },
  {
    name: PanelManageIdx.AUCTION_COLLECTITEMS,
    _class: 'AuctionCollectItems',
    resName: ['Auction', 'Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.TRIGGER_GIFT,
    _class: 'TriggerGift',
    resName: ['PayGift', 'Common', 'UIAni'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.COMMON_GIFT_DETAIL,
    _class: 'CommonGiftDetail',
    resName: ['PayGift', 'Common', 'UIAni'],
    parentID: POPUPLAYER,
    record: () => new CommonGiftDetailData(),
  },
);

/**
 * Merges into the interfaces of the features module and exists only for the type checker, which is
 * why `GameEventType` can be a type-only import.
 */
declare module '../core/features' {
  interface EventData {
    /**
     * Each tuple lists the arguments of an event. The reply is optional here, so listeners must
     * cope with undefined.
     */
    [GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE]: [bought?: Reply<'ProtoCampaign_CampaignTogetherBuyPurchaseReq'>];
    /**
     * Pages count from zero, unlike the `tab` with which the recharge panel is opened: tab 3 shows
     * page 2, while this event with 0 shows page 0.
     */
    [GameEventType.RECHARGE_VIP]: [page: number];
    [GameEventType.RED_DOT_UPDATE]: [bought?: Reply<'ProtoCampaign_CampaignTogetherBuyPurchaseReq'>];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
  // Follows the `addPanels` call, so a panel added there is typed here without further edits.
  interface PanelTypes extends TypesOf<typeof panels> {}
}
