import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

// Prices of products that are paid in money (rows of the table `RECHARGE`).

/** Former price or value of a product, in money or in colour gold. */
export function formerPriceOf(product: number, price: number): string {
  if (CharData.isColorGoldSwitch()) return String(CharData.getRMBExchangeColorGold(price));
  return `${TemplateReader.getTemplateById(TemplateReader.RECHARGE, product)?.symbol ?? ''}${price}`;
}

/** The price of a product in money. */
export function priceOf(product: number): string {
  const row = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product);
  return row ? `${row.symbol}${row.num}` : '0';
}
