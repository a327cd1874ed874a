import { BattleType } from '../../core/BattleType';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { VipLogic } from '../../shop/vip/VipLogic';

const { COMBAT_TYPE_GODOFWAR: BATTLE_TYPE } = BattleType;
const BUY_QUESTION_TEXT = 1106015;
const NONE_LEFT_TEXT = 1106016;
/** Column of the VIP table with the most purchases of matches in a day. */
const ATTEMPT_PURCHASES = 'buyGod';

/**
 * Offers further matches for gold. If the player has bought all of today, tells whether a higher VIP level allows more.
 */
export function buyMatches(): void {
  const bought = VipData.getBuyCount(BATTLE_TYPE);
  const mostPurchases = VipData.getVipAnyTimes(ATTEMPT_PURCHASES);
  if (bought < mostPurchases) offerMatches(bought, mostPurchases - bought);
  else if (VipData.getNextVipLv(ATTEMPT_PURCHASES, mostPurchases) >= 0)
    askPlayer(TemplateReader.getLanguageById(Text.MORE_WITH_HIGHER_VIP), () => openPanel(P.RECHARGE_DLG));
  else askPlayer(TemplateReader.getLanguageById(NONE_LEFT_TEXT), null);
}

/** Asks the player whether he buys matches for gold, and tells how often he can still do so today. */
function offerMatches(bought: number, purchasesLeft: number): void {
  const price = TemplateReader.getPurchaseCost(BATTLE_TYPE, bought);
  const gained = TemplateReader.getTemplateById(TemplateReader.PURCHASE, BATTLE_TYPE)?.time ?? 1;
  askPlayer(TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, gained, purchasesLeft), () => {
    if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(BATTLE_TYPE);
  });
}

/** Opens a message box about the purchase of matches. It closes when a purchase changes the price. */
function askPlayer(content: string, onConfirmed: (() => void) | null): void {
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    title: TemplateReader.getLanguageById(Text.NOTICE),
    about: () => VipData.getBuyCount(BATTLE_TYPE),
    content,
    okHandler: onConfirmed && Callback.of(null, onConfirmed),
  });
}
