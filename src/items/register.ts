import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { BagData } from './BagData';
import { BagLogic } from './BagLogic';

Object.assign(ManageBasis.classes, { BagData });

addHandlers({
  ProtoItem_ItemGetItemInfoReq: BagLogic.recvBagInfo,
  ProtoItem_ItemUpdateReq: BagLogic.recvBagItemUpdate,
  ProtoItem_ItemUseItemReq: BagLogic.recvUseItem,
  ProtoItem_ItemSellItemReq: BagLogic.recvSellItem,
  ProtoItem_ItemExchangeItemReq: BagLogic.recvExchangeItem,
});
addHooks({ BagLogic, BagData });
