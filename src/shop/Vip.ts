import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { ComSlot } from '../ui/widgets/ComSlot';
import { Page } from '../ui/framework/Page';
import { type RechargeUIData, RechargePage } from './RechargeUIData';
import { VipData } from './VipData';
import { GiftKind, LevelSide } from './VipGifts';
import { VipLogic } from './VipLogic';
import { showVipProgress } from './vipProgress';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { clamp } from '../engine/clamp';

const RECHARGE_TEXT = 108129;
const GET_COLOR_GOLD_TEXT = 108548;
const FREE_GIFT_PICTURE = 'rec_card_bg2';
/** Pages of the controller "c_lable" of the purchase button. */
enum GiftButton {
  CLAIMED,
  PRICE,
}

/**
 * Page with the privileges and gifts of one VIP level. Each level has a free gift and one that can be bought once, for players
 * who have reached it. Two arrows lead to the levels below and above. When the player reaches a new level while he looks at his
 * own, the page follows him.
 */
export class Vip extends Page<'Recharge/Vip'> {
  /** VIP level whose privileges and gifts are shown. */
  private initPage = 0;
  /**
   * The player's VIP level when the page was last drawn. If the level differs now, the player has reached a new one.
   */
  private drawnOwnLevel = 0;
  private addTimes: { text: string; isNew: boolean }[] = [];

  constructor() {
    super('Recharge/Vip');
    const { view } = this;
    view.getChild('btn_font_btn').onClick(this, this.frontPage);
    view.getChild('btn_next_btn').onClick(this, this.nextPage);
    view.getChild('vip_charge_title').getChild('btn_charge').onClick(this, this.gotoRecharge);
    const info = view.getChild('VipInfo');
    info.getChild('lst_times_list').setRenderer(this, this.setTimeList);
    info.getChild('com_free_bag').getChild('lod_bg').url = ResConfig.getActivityOpenBg(FREE_GIFT_PICTURE);
    info
      .getChild('com_free_bag')
      .getChild('btn_free')
      .onClick(this, () => this.getGift(this.initPage));
    info
      .getChild('com_cheap_bag')
      .getChild('btn_cheap')
      .onClick(this, () => this.buyGift(this.initPage, Number(VipData.inst.getVipInfo(this.initPage)?.cheapBagCost2)));
  }

  /** Shows the VIP level `record.lv`, otherwise the player's own. */
  override onDisplay(record: RechargeUIData | null = null): boolean {
    super.onDisplay(record);
    VipLogic.sendGetInfo();
    // `belongingsChanged` compares this with the new level.
    this.drawnOwnLevel = CharData.vipLv;
    this.initPage = Math.min(record?.lv || this.drawnOwnLevel, VipData.getVipMaxLv());
    const chargeText = CharData.isColorGoldSwitch() ? GET_COLOR_GOLD_TEXT : RECHARGE_TEXT;
    const chargeButton = this.view.getChild('vip_charge_title').getChild('btn_charge');
    chargeButton.title = TemplateReader.getLanguageById(chargeText);
    this.onRenderVipItemItem();
    this.update();
    GameEventManager.on(GameEventType.VIP_GET_BAG, this, this.onRenderVipItemItem);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerVipGiftInfoReq, this, this.onRenderVipItemItem);
    return true;
  }

  protected override belongingsChanged(): void {
    const { drawnOwnLevel: previousLevel } = this;
    this.drawnOwnLevel = CharData.vipLv;
    this.update();
    const hasNewLevel = previousLevel !== this.drawnOwnLevel;
    const wasAtOwnLevel = this.initPage === previousLevel;
    if (hasNewLevel && wasAtOwnLevel) this.showLevel(this.drawnOwnLevel);
    else this.onRenderVipItemItem();
  }

  update(): void {
    showVipProgress(this.view.getChild('vip_charge_title'));
  }

  frontPage(): void {
    this.showLevel(this.initPage - 1);
  }

  nextPage(): void {
    this.showLevel(this.initPage + 1);
  }

  private showLevel(level: number): void {
    this.initPage = clamp(level, 0, VipData.getVipMaxLv());
    this.onRenderVipItemItem();
    this.view.getChild('VipInfo').getChild('lst_times_list').scrollToView(0);
  }

  /** Shows the privileges and gifts of the VIP level `initPage`, and the buttons to the levels before and after it. */
  private onRenderVipItemItem(): void {
    const { view, initPage: level } = this;
    const previous = view.getChild('btn_font_btn');
    const next = view.getChild('btn_next_btn');
    previous.visible = level > 0;
    next.visible = level < VipData.getVipMaxLv();
    previous.showRedPoint(VipData.inst.getVipRedPoint(level, LevelSide.BELOW));
    next.showRedPoint(VipData.inst.getVipRedPoint(level, LevelSide.ABOVE));
    const info = view.getChild('VipInfo');
    info.getChild('text_vip').text = TemplateReader.getLanguageById2(Text.VIP_LEVEL, level);
    this.drawFreeGift(info.getChild('com_free_bag'));
    this.drawCheapGift(info.getChild('com_cheap_bag'));
    this.addTimes = privilegesOf(level);
    info.getChild('lst_times_list').numItems = this.addTimes.length;
  }

  /** Shows the free gift of the level: its value in gold, its items, and the button to claim it. */
  private drawFreeGift(gift: UiOf<'Recharge/Vip.VipInfo.com_free_bag'>): void {
    const { initPage: level } = this;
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
  private drawCheapGift(gift: UiOf<'Recharge/Vip.VipInfo.com_cheap_bag'>): void {
    const { initPage: level } = this;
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

  private setTimeList(index: number, line: UiOf<'Recharge/Vip.VipInfo.lst_times_list_item'>): void {
    const { text, isNew } = this.addTimes[index];
    line.setPage('c_new', isNew);
    line.getChild('title').text = text;
  }

  getGift(level: number): void {
    if (CharData.vipLv < level) this.getIntroduce();
    else VipLogic.sendGetFreeInfo(level);
  }

  buyGift(level: number, price: number): void {
    if (CharData.vipLv < level) this.getIntroduce();
    else if (!CharData.isShortOfGold(price)) VipLogic.sendGetCheapInfo(level);
  }

  private getIntroduce(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(Text.SEE_VIP),
      okHandler: Callback.of(this, this.gotoRecharge),
    });
  }

  private gotoRecharge(): void {
    GameEventManager.event(GameEventType.RECHARGE_VIP, RechargePage.GOLD);
  }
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

/** Texts about the privileges of a VIP level. Those that are new at this level come first. */
function privilegesOf(level: number): { text: string; isNew: boolean }[] {
  // The first text of each list is its heading: leave it out.
  const texts = (list: string[] | null, isNew: boolean) => (list ?? []).slice(1).map((text) => ({ text, isNew }));
  return [...texts(VipData.inst.isNewTimesInfo(level), true), ...texts(VipData.inst.isTimesInfo(level), false)];
}
