import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { RechargeLogic } from './RechargeLogic';
import { ShopLogic } from './ShopLogic';
import { TriggerGiftLogic } from './TriggerGiftLogic';
import { VipData } from './VipData';
import { VipLogic } from './VipLogic';

Object.assign(ManageBasis.classes, { ShopLogic, VipData, VipLogic });

addHandlers({
  ProtoShop_ShopGetShopInfoReq: ShopLogic.recvShopGetShopInfoResp,
  ProtoShop_ShopBuyShopItemReq: ShopLogic.recvShopBuyShopItemResp,
  ProtoShop_ShopRefreshShopReq: ShopLogic.recvShopRefreshShopResp,
  ProtoPlayer_PlayerRechargeInfoReq: RechargeLogic.recvRechargeInfo,
  ProtoPlayer_PlayerRechargeReq: RechargeLogic.recvRecharge,
  ProtoPlayer_PlayerVipGiftInfoReq: VipLogic.recvGetInfo,
  ProtoPlayer_PlayerVipFreeGiftReq: VipLogic.recvGetFreeInfo,
  ProtoPlayer_PlayerVipCheapGiftReq: VipLogic.recvGetCheapInfo,
  ProtoCampaign_CampaignGetBuyCountReq: VipLogic.recvGetBuyCount,
  ProtoCampaign_CampaignTogetherBuyPurchaseReq: VipLogic.recvCampaignTogetherBuyPurchase,
});
addHooks({ ShopLogic: () => ShopLogic.inst, RechargeLogic, VipLogic, VipData: () => VipData.inst });
rechargeOffers.set(PanelManageIdx.TRIGGER_GIFT, () => TriggerGiftLogic.inst.m_aryItem.length > 0);
