import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { TriggerGiftLogic } from './TriggerGiftLogic';
import { VipData } from './VipData';
import { VipLogic } from './VipLogic';

Object.assign(ManageBasis.classes, { VipData, VipLogic });

addHandlers({
  ProtoPlayer_PlayerVipGiftInfoReq: VipLogic.recvGetInfo,
  ProtoPlayer_PlayerVipFreeGiftReq: VipLogic.recvGetFreeInfo,
  ProtoPlayer_PlayerVipCheapGiftReq: VipLogic.recvGetCheapInfo,
  ProtoCampaign_CampaignGetBuyCountReq: VipLogic.recvGetBuyCount,
  ProtoCampaign_CampaignTogetherBuyPurchaseReq: VipLogic.recvCampaignTogetherBuyPurchase,
});
addHooks({ VipLogic, VipData: () => VipData.inst });
rechargeOffers.set(PanelManageIdx.TRIGGER_GIFT, () => TriggerGiftLogic.inst.m_aryItem.length > 0);
