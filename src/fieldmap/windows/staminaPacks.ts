import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { nextPrice } from '../../core/nextPrice';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { RechargeTab } from '../../core/RechargeTab';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { BagData } from '../../items/BagData';
import { BagLogic } from '../../items/BagLogic';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { VipLogic } from '../../shop/vip/VipLogic';

// Hunting on the treasure map costs stamina. A stamina pack gives the player new stamina. He can buy only some packs a
// day, and more of them with a higher VIP level. After a purchase (`Buy`), the server's reply calls
// `TogetherBuyPurchase`, which offers to use the pack at once.

const { RESOU_MAP_STAMINA_ID: STAMINA_PACK, RMAP_POWER } = SysGameConfig;
/** Column of the VIP table with the most purchases of stamina packs in a day. */
const STAMINA_PURCHASES = 'buyPt';
const MORE_BY_VIP_TEXT = 105699;
const USE_NOW_TEXT = 800280;

/** Stamina packs that the player has bought today, how many he may buy, and their prices in gold. */
export const purchasesToday = (): { done: number; most: number; prices: string[] } => ({
  done: VipData.getBuyCount(RMAP_POWER),
  most: VipData.getVipAnyTimes(STAMINA_PURCHASES),
  prices: SysGameConfig.RESOU_MAP_PHYSICALSTRENGTHBUYGOLDCON,
});

/** Buys a stamina pack, or tells the player why he cannot. */
export function Buy(): void {
  const { done: boughtPacks, most: dailyLimit, prices } = purchasesToday();
  if (boughtPacks < dailyLimit) {
    const price = Number(nextPrice(prices, boughtPacks));
    if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(RMAP_POWER);
    return;
  }
  const limitAtTopVip = VipData.getVipAnyTimes(STAMINA_PURCHASES, true);
  if (dailyLimit >= limitAtTopVip) {
    prompt(Text.NO_PURCHASE_LEFT);
    return;
  }
  // A higher VIP level may raise the limit.
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById(MORE_BY_VIP_TEXT),
    okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
  });
}

/** After the player has bought a stamina pack, asks whether to use it now. */
export function TogetherBuyPurchase({
  type,
  boo1: isBought,
}: Reply<'ProtoCampaign_CampaignTogetherBuyPurchaseReq'>): void {
  if (type !== RMAP_POWER || !isBought) return;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    content: TemplateReader.getLanguageById(USE_NOW_TEXT),
    popupID: MessageBoxID.RMAP_POWER_BUY,
    okHandler: Callback.of(null, Use),
  });
}

/** Uses a stamina pack if the player has one. */
export function Use(): void {
  if (BagData.inst.getItemNum(STAMINA_PACK)) BagLogic.sendUseItem({ itemID: STAMINA_PACK, itemNum: 1 });
}
