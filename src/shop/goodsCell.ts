import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { nameItem } from '../items/names';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import { costItem, costOf, type ShopItemData, type ShopRow, soldGoods } from './ShopItemData';
import { limitOf, type Period } from './shopRules';

export type GoodsCell = UiOf<'Shop/shop_goods'>;

const LEFT: Record<Period, TextId> = { ever: 108318, week: 108316, day: 108317 };
const LEFT_OF_TREASURES_TEXT = 601884;
const NO_DISCOUNT = '-1';

/** Pages of the controller "c2", which shows whether the player can buy the row. */
const FOR_SALE = 0;
const GONE = 1;

/** Reason why the player cannot buy a row: page of "c2" and text. */
export interface Lock {
  page: number;
  text: string;
}

interface Look {
  shopType: number;
  isNeeded: boolean;
  lock: Lock | null;
  /** Price factor of discount cards. */
  factor?: number;
  buy(): void;
}

/** Shows goods with their price and purchase limit in a row of any shop. */
export function drawGoods(
  cell: GoodsCell,
  item: ShopItemData,
  { shopType, isNeeded, lock, factor = 1, buy }: Look,
): void {
  const { temShop: row } = item;
  const limit = limitOf(row, item);
  const isForSale = limit ? item.isBuy() : item.status !== 1;
  ComSlot.setComSlot(cell.getChild('com_slot'), row.item, true).setOnClick(true);
  nameItem(cell.getChild('txt_name'), soldGoods(row));
  cell.setPage('c_need', isNeeded);
  cell.setPage('c2', lock?.page ?? (isForSale ? FOR_SALE : GONE));
  cell.getChild('txt_limited').text = lock?.text ?? '';
  cell.getChild('bar_progress').visible = false;
  cell.setPage('c_bar', 0);
  cell.setPage('c_have', 0);

  const button = cell.getChild('btn_OK');
  button.title = TemplateReader.getLanguageById(limit || isForSale ? Text.FOR_SALE : Text.SOLD_OUT);
  button.enabled = isForSale && !lock;
  button.offAll(cell);
  button.onClick(cell, buy);

  showPrices(cell, row, factor);
  const left = cell.getChild('text_time');
  const isTreasure = shopType === GameDataConfig.SHOP_TYPE_TREASURE && limit?.period === 'ever';
  left.text = limit
    ? TemplateReader.getLanguageById2(isTreasure ? LEFT_OF_TREASURES_TEXT : LEFT[limit.period], limit.left)
    : '';
}

function showPrices(cell: GoodsCell, row: ShopRow, factor: number): void {
  const label = cell.getChild('com_money_value');
  const id = costItem(row);
  const price = costOf(row, 1, factor);
  label.icon = ResConfig.getUItemIconUrl(id);
  label.title = ComFunConfig.frameValue2(price);
  label.getChild('title').color =
    CharData.getResValue(id) >= price ? GameDataConfig.RGB_C_WHITE : GameDataConfig.RGB_C_RED2;
  const before = row.discount !== NO_DISCOUNT ? row.discount : factor !== 1 ? row.cost : null;
  cell.setPage('c1', before ? 1 : 0);
  if (before) showPrice(cell.getChild('com_discount_value'), before);
}
