/*
 * Connects the item, equipment and smithy classes to the rest of the game when the module is
 * imported. Replies reach the static handlers by the name of their request, other features reach
 * the data classes through `provide` and the hooks, and the declarations at the end add the
 * matching types.
 */
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { BagData } from './BagData';
import { BagLogic } from './BagLogic';
import { EquipData } from './EquipData';
import { SmithyData } from './SmithyData';
import { SmithyLogic } from './SmithyLogic';

const classes = provide({ BagData, EquipData });

// The methods are passed without their class, so they must not count on `this` being `BagLogic` or
// `SmithyLogic`.
addHandlers({
  ProtoSmithy_SmithyGetQuickSaveEquipReq: BagLogic.recvEquipmentInfo,
  ProtoSmithy_SmithyQuickSaveEquipReq: BagLogic.recvEquipUpdate,
  ProtoSmithy_UninstallEquipmentReq: BagLogic.recvUninstallEquipment,
  ProtoSmithy_DecomposeEquipmentReq: BagLogic.recvDecomposeEquipmentResp,
  ProtoSmithy_SmithySetStoneReq: BagLogic.recvSmithySetStone,
  ProtoSmithy_SmithyTakeStoneReq: BagLogic.recvSmithyTakeStone,
  ProtoSmithy_SmithyStoneEquipReq: BagLogic.recvSmithyStoneEquipResp,
  ProtoSmithy_IntensifyOnePartReq: BagLogic.recvIntensifyOnePartResp,
  ProtoSmithy_IntensifyAllPartReq: BagLogic.recvIntensifyAllPartResp,
  ProtoSmithy_SmithySynthesisReq: SmithyLogic.recvSmithySynthesisResp,
  ProtoSmithy_SmithyForgingEquipReq: SmithyLogic.recvSmithyForgingEquip,
  ProtoSmithy_SmithyStoneCombineReq: SmithyLogic.recvSmithyStoneCombine,
  ProtoSmithy_SmithyShopBuyEquipReq: SmithyLogic.recvSmithyShopBuyEquipReq,
  ProtoItem_ItemBuffNoticeReq: BagLogic.recvItemBuffNoticeResp,
  ProtoItem_ItemGetItemInfoReq: BagLogic.recvBagInfo,
  ProtoItem_ItemUpdateReq: BagLogic.recvBagItemUpdate,
  ProtoItem_ItemUseItemReq: BagLogic.recvUseItem,
  ProtoItem_ItemSellItemReq: BagLogic.recvSellItem,
  ProtoItem_ItemExchangeItemReq: BagLogic.recvExchangeItem,
});
// The functions delay reading `inst` until the hooks need the object, instead of reading it during
// import.
addHooks({ BagLogic, BagData, EquipData: () => EquipData.inst, SmithyData: () => SmithyData.inst });

declare module '../core/features' {
  interface EventData {
    [GameEventType.INTENSIFY_UPVALUE]: [gains: { PosId: number; Value: number }[]];
    [GameEventType.SMITHY_STONECOMBINE_SUCCESS]: [reward?: string];
  }
  // Merges the types of the provided classes into the shared interface, so a class added to
  // `provide` needs no entry here.
  interface FeatureClasses extends Provided<typeof classes> {}
}
