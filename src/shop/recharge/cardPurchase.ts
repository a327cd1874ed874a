import { GameDataConfig } from '../../core/GameDataConfig';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { BagData } from '../../items/BagData';
import { itemRow } from '../../items/itemRow';
import { buyGoods, type Sale } from '../buying';
import { offeredFactor, useCards, usesCards } from './cardOffer';
import { costItem, costOf } from '../ShopItemData';
import { ShopLogic } from '../ShopLogic';

const USE_A_CARD_TEXT = 601323;

/**
 * Buys goods. In shops that accept discount cards, the player can switch on their use: if he then has no card, shows
 * where to get one. A player who has cards but does not use them is reminded once before he pays the full price.
 * `onSwitch` is called if he then switches them on.
 */
export function buyWithOffer(sale: Sale, onSwitch: () => void): void {
  const factor = offeredFactor(sale.shopType);
  const acceptsCards = factor !== 1;
  if (!acceptsCards) {
    buyGoods(sale);
    return;
  }
  const ownedCards = BagData.inst.getItemNum(GameDataConfig.RESOURCE_ID_PAY_CARD);
  const hasCard = ownedCards > 0;
  const wantsToUseCard = usesCards();
  const isReminderDue = ShopLogic.inst.PayCardTips;
  if (wantsToUseCard && !hasCard)
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_PAY_CARD, demandNum: 1 });
  else if (wantsToUseCard) buyGoods({ ...sale, cards: { factor, held: ownedCards } });
  else if (hasCard && isReminderDue) suggestCard(sale, factor, onSwitch);
  else buyGoods(sale);
}

/** Asks the player whether to pay with a discount card, then buys the goods if he agrees. */
function suggestCard(sale: Sale, factor: number, onSwitch: () => void): void {
  const { temShop: row } = sale.item;
  const currency = itemRow(costItem(row))?.name;
  const reducedPrice = costOf(row, 1, factor);
  const tenthsOfPrice = Math.round(10 * factor);
  const stopReminding = () => (ShopLogic.inst.PayCardTips = false);
  const buyWithCard = () => {
    stopReminding();
    useCards(true);
    onSwitch();
    buyWithOffer(sale, onSwitch);
  };
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(USE_A_CARD_TEXT, tenthsOfPrice, reducedPrice, currency),
    okHandler: Callback.of(null, buyWithCard),
    cancelHandler: Callback.of(null, stopReminding),
  });
}
