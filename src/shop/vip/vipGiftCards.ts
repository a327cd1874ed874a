import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { VipData } from './VipData';
import { GiftKind } from './VipGifts';

// The two gifts of a VIP level on the page `Vip`.

/** Pages of the controller "c_lable" of the purchase button. */
enum GiftButton {
  CLAIMED,
  PRICE,
}

/** Shows the free gift of the level: its value in gold, its items, and the button to claim it. */
export function drawFreeGift(gift: UiOf<'Recharge/Vip.VipInfo.com_free_bag'>, level: number): void {
  const isClaimed = !!VipData.inst.getVip(level).vipFreeGift;
  gift.getChild('text_num').text = String(level);
  const value = gift.getChild('com_cost');
  value.visible = !isClaimed;
  showGold(value, VipData.inst.getVipInfo(level)?.freeBagCost);
  showGiftItems(gift.getChild('lst_item_list'), VipData.inst.getGiftShow(level, GiftKind.FREE));
  const button = gift.getChild('btn_free');
  button.title = TemplateReader.getLanguageById(isClaimed ? Text.CLAIMED : Text.FREE);
  button.enabled = !isClaimed;
  button.showRedPoint(!isClaimed && CharData.vipLv >= level);
}

/** Shows the gift that players of the level can buy once: its full and reduced price, and its items. */
export function drawCheapGift(gift: UiOf<'Recharge/Vip.VipInfo.com_cheap_bag'>, level: number): void {
  const row = VipData.inst.getVipInfo(level);
  const isBought = !!VipData.inst.getVip(level).vipBuyGift;
  gift.getChild('lod_bg').url = row?.cheapBagpic ? ResConfig.getActivityOpenBg(row.cheapBagpic) : '';
  gift.getChild('text_num').text = String(level);
  const fullPrice = gift.getChild('com_cost');
  fullPrice.visible = !isBought;
  showGold(fullPrice, row?.cheapBagCost1);
  showGiftItems(gift.getChild('lst_item_list'), VipData.inst.getGiftShow(level, GiftKind.CHEAP));
  const button = gift.getChild('btn_cheap');
  // On the page `PRICE`, the button shows `costLabel` instead of its title.
  button.title = TemplateReader.getLanguageById(Text.CLAIMED);
  button.setPage('c_lable', isBought ? GiftButton.CLAIMED : GiftButton.PRICE);
  button.enabled = !isBought;
  showGold(button.getChild('costLabel'), row?.cheapBagCost2);
}

function showGold(label: { icon: string; title: string }, amount: unknown): void {
  label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  label.title = String(amount ?? 0);
}

function showGiftItems(list: { itemRenderer: unknown; numItems: number }, entries: string[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) =>
    ComSlot.setComSlot(slot, entries[index], true).setOnClick(true);
  list.numItems = entries.length;
}
