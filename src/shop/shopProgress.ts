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

/** Pages of the controller "c2", which shows whether the player can buy a row of a shop. */
export enum Availability {
  FOR_SALE,
  SOLD_OUT,
  LOCKED,
  /** Locked until the player reaches a chapter. */
  CHAPTER_LOCKED,
}
/** Texts that say which progress a shop demands. */
const TEXTS: Partial<Record<number, TextId>> = {
  [D.SHOP_TYPE_TOWER]: 108531,
  [D.SHOP_TYPE_ZSXY]: 108532,
  [D.SHOP_TYPE_SSMJ]: 108533,
  [D.SHOP_TYPE_FB_DW]: 108530,
  [D.SHOP_TYPE_XB]: 108534,
};

/** The reason why the player's progress in a game mode does not allow him to buy a row; null if it does. */
export function progressLock(shopType: number, { fblv: needed }: ShopRow): Lock | null {
  const progress = shopProgress.get(shopType)?.();
  if (progress === undefined || !needed) return null;
  // The highest layer of the tower has the lowest number.
  const isReached = shopType === D.SHOP_TYPE_TOWER ? progress <= needed : progress >= needed;
  if (isReached) return null;
  if (shopType === D.SHOP_TYPE_FB_YXSL) {
    const chapter = TemplateReader.getTemplateById(TemplateReader.FB_HEROCHAPTER, needed);
    return { page: Availability.CHAPTER_LOCKED, text: TemplateReader.getLanguageById2(Text.UNLOCK_FOR, chapter?.name) };
  }
  const text = TEXTS[shopType] ?? Text.UNLOCK_FOR;
  return { page: Availability.LOCKED, text: TemplateReader.getLanguageById2(text, needed) };
}
