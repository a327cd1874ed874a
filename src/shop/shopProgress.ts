import { GameDataConfig as D } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { Lock } from './goodsCell';
import type { ShopRow } from './ShopItemData';

/**
 * Functions that return the player's progress in the game mode to which a shop belongs, by shop type. Each game mode
 * registers its function here.
 */
export const shopProgress = new Map<number, () => number>();

const BY_PROGRESS = 2;
const BY_CHAPTER = 3;
const CHAPTER = Text.UNLOCK_FOR;
const TEXTS: Partial<Record<number, TextId>> = {
  [D.SHOP_TYPE_TOWER]: 108531,
  [D.SHOP_TYPE_ZSXY]: 108532,
  [D.SHOP_TYPE_SSMJ]: 108533,
  [D.SHOP_TYPE_FB_DW]: 108530,
  [D.SHOP_TYPE_XB]: 108534,
};

/** The reason why the player's progress in a game mode does not allow him to buy a row; null if it does. */
export function progressLock(shopType: number, { fblv }: ShopRow): Lock | null {
  const reached = shopProgress.get(shopType);
  // The highest layer of the tower has the lowest number.
  const isReached = reached && (shopType === D.SHOP_TYPE_TOWER ? reached() <= fblv : reached() >= fblv);
  if (!reached || !fblv || isReached) return null;
  if (shopType === D.SHOP_TYPE_FB_YXSL) {
    return {
      page: BY_CHAPTER,
      text: TemplateReader.getLanguageById2(
        CHAPTER,
        TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, fblv)?.name,
      ),
    };
  }
  return { page: BY_PROGRESS, text: TemplateReader.getLanguageById2(TEXTS[shopType] ?? CHAPTER, fblv) };
}
