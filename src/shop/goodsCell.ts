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
import { Availability } from './shopProgress';
import { limitOf, type Period, type Limit } from './shopRules';

export type GoodsCell = UiOf<'Shop/shop_goods'>;

const LEFT_TEXTS: Record<Period, TextId> = { ever: 108318, week: 108316, day: 108317 };
const LEFT_OF_TREASURES_TEXT = 601884;
/** Value of `discount` for a row whose price is not reduced. */
export const NO_DISCOUNT = '-1';

/** `status` of a row in the server's record. */
export const SOLD_OUT = 1;

/**
 * Pages of the controller "c_have", which shows for fragments of a troop type whether the player owns the troop type
 * and has all its stars.
 */
export enum TroopState {
  OWNED,
  NOT_OWNED,
  COMPLETE,
}

/** Reason why the player cannot buy a row. */
export interface Lock {
  page: Availability;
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

/** Shows goods in a row of any shop: their price, how many the player may still buy, or why he cannot buy them. */
export function drawGoods(
  cell: GoodsCell,
  item: ShopItemData,
  { shopType, isNeeded, lock, factor = 1, buy }: Look,
): void {
  const { temShop: row } = item;
  const limit = limitOf(row, item);
  const isSoldOut = isRowSoldOut(item, !!limit);

  ComSlot.setComSlot(cell.getChild('com_slot'), row.item, true).setOnClick(true);
  nameItem(cell.getChild('txt_name'), soldGoods(row));
  cell.setPage('c_need', isNeeded);
  const availability = isSoldOut ? Availability.SOLD_OUT : Availability.FOR_SALE;
  cell.setPage('c2', lock?.page ?? availability);
  cell.getChild('txt_limited').text = lock?.text ?? '';
  hideTroopProgress(cell);
  showPrices(cell, row, factor);
  cell.getChild('text_time').text = limit ? limitText(shopType, limit) : '';

  const button = cell.getChild('btn_OK');
  // The line above already says that nothing is left if there is a limit.
  const buttonText = isSoldOut && !limit ? Text.SOLD_OUT : Text.FOR_SALE;
  button.title = TemplateReader.getLanguageById(buttonText);
  button.enabled = !isSoldOut && !lock;
  button.offAll(cell);
  button.onClick(cell, buy);
}

/** Rows with a limit are sold out after the player's last purchase. For other rows the server says so. */
function isRowSoldOut(item: ShopItemData, hasLimit: boolean): boolean {
  return hasLimit ? !item.isBuy() : item.status === SOLD_OUT;
}

/** Cells are reused: removes what `ShopUtil.setShopItem` shows for the fragments of troop types. */
function hideTroopProgress(cell: GoodsCell): void {
  cell.getChild('bar_progress').visible = false;
  cell.setPage('c_bar', false);
  cell.setPage('c_have', TroopState.OWNED);
}

/** How many more pieces the player may buy. */
function limitText(shopType: number, { period, left }: Limit): string {
  const isForEver = shopType === GameDataConfig.SHOP_TYPE_TREASURE && period === 'ever';
  return TemplateReader.getLanguageById2(isForEver ? LEFT_OF_TREASURES_TEXT : LEFT_TEXTS[period], left);
}

/** Shows the price, in red if the player cannot pay it. If it is reduced, also shows the full price, struck through. */
function showPrices(cell: GoodsCell, row: ShopRow, factor: number): void {
  const priceLabel = cell.getChild('com_money_value');
  const currency = costItem(row);
  const price = costOf(row, 1, factor);
  const canPay = CharData.getResValue(currency) >= price;
  priceLabel.icon = ResConfig.getUItemIconUrl(currency);
  priceLabel.title = ComFunConfig.frameValue2(price);
  priceLabel.getChild('title').color = canPay ? GameDataConfig.RGB_C_WHITE : GameDataConfig.RGB_C_RED2;
  const fullPrice = fullPriceOf(row, factor);
  cell.setPage('c1', !!fullPrice);
  if (fullPrice) showPrice(cell.getChild('com_discount_value'), fullPrice);
}

/** Price before the row's own discount, or before that of discount cards; null if the price is not reduced. */
function fullPriceOf(row: ShopRow, cardFactor: number): string | null {
  if (row.discount !== NO_DISCOUNT) return row.discount;
  return cardFactor === 1 ? null : row.cost;
}
