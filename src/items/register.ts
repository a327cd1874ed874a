import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { BagData } from './BagData';
import { BagLogic } from './BagLogic';
import { EquipData } from './EquipData';

Object.assign(ManageBasis.classes, { BagData, EquipData });

addHandlers({
  ProtoSmithy_SmithyGetQuickSaveEquipReq: (reply) => EquipData.inst.init(reply),
  ProtoItem_ItemGetItemInfoReq: BagLogic.recvBagInfo,
  ProtoItem_ItemUpdateReq: BagLogic.recvBagItemUpdate,
  ProtoItem_ItemUseItemReq: BagLogic.recvUseItem,
  ProtoItem_ItemSellItemReq: BagLogic.recvSellItem,
  ProtoItem_ItemExchangeItemReq: BagLogic.recvExchangeItem,
});
addHooks({ BagLogic, BagData, EquipData: () => EquipData.inst });
