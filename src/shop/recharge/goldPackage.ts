import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { RechargeLogic } from './RechargeLogic';

// Draws the packages of gold and colour gold on the recharge page (`RechargeUI`).

/** A package: its table row. */
export type Offer = RowOf<typeof TemplateReader.RECHARGE> & { count?: number };

const { ColorGoldSwitchType_C2G: FOR_COLOR_GOLD } = ColorGoldSwitchType;

/** Pages of the controller "c_paywhat". */
enum Sold {
  GOLD,
  COLOUR_GOLD,
}

/** Pages of the controller "c_double": the bonus of the first purchase doubles the gold. */
enum Bonus {
  DOUBLE,
  NORMAL,
}

/** Shows how much gold a package contains, and how much the player gets in addition. */
export function showGold(item: UiOf<'Recharge/package'>, { id, money: gold, rebateGold, icon }: Offer): void {
  const goldIcon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  const isFirstPurchase = !RechargeLogic.getRechargeTimes(id);
  const bonus = isFirstPurchase ? gold : rebateGold;
  item.setPage('c_paywhat', Sold.GOLD);
  item.setPage('c_double', isFirstPurchase ? Bonus.DOUBLE : Bonus.NORMAL);
  item.getChild('lod_money').url = `ui://Recharge/${icon}`;
  Object.assign(item.getChild('com_goods'), { icon: goldIcon, title: String(gold) });
  Object.assign(item.getChild('com_goods_more'), { visible: true, icon: goldIcon, title: String(bonus) });
}

/** Shows how much colour gold a package contains. There is no bonus for colour gold. */
export function showColourGold(item: UiOf<'Recharge/package'>, { num: price, icon }: Offer): void {
  const amount = CharData.getRMBExchangeColorGold(price);
  item.setPage('c_paywhat', Sold.COLOUR_GOLD);
  item.getChild('lod_money').url = `ui://Recharge/${icon}_diamond`;
  Object.assign(item.getChild('com_goods'), {
    icon: ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD),
    title: String(amount),
  });
  item.getChild('com_goods_more').visible = false;
}

/** Shows the price in money. On servers where gold costs colour gold, shows the price of gold in colour gold. */
export function showPrice(item: UiOf<'Recharge/package'>, { id, num: price, symbol: currency }: Offer): void {
  const costsColourGold = !CharData.isRMBBuyColorGold(id) && CharData.isColorGoldSwitch(FOR_COLOR_GOLD, id);
  item.setPage('c_cost', costsColourGold);
  item.getChild('lbl_cost').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
  item.getChild('lbl_cost').title = String(price);
  item.getChild('text_price1').text = currency;
  item.getChild('text_price2').text = String(price);
}
