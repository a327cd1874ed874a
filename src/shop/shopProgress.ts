import { GameDataConfig as D } from '../core/GameDataConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { Lock } from './goodsCell';
import type { ShopRow } from './ShopItemData';

/** How far the player is in the mode that a shop belongs to. Each mode adds itself. */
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

/** What the player has to reach in that mode before he may buy a row. */
export function progressLock(shopType: number, { fblv }: ShopRow): Lock | null {
  const reached = shopProgress.get(shopType);
  // Layers of the tower count down to its top.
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
