import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { type RechargeUIData, RechargePage } from '../recharge/RechargeUIData';
import { VipData } from './VipData';
import { LevelSide } from './VipGifts';
import { VipLogic } from './VipLogic';
import { showVipProgress } from './vipProgress';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';
import { drawCheapGift, drawFreeGift } from './vipGiftCards';

const RECHARGE_TEXT = 108129;
const GET_COLOR_GOLD_TEXT = 108548;
const FREE_GIFT_PICTURE = 'rec_card_bg2';

/**
 * Page with the privileges and gifts of one VIP level. Players who have reached the level can claim its free gift, and
 * buy another gift once. Two arrows lead to the levels below and above. When the player reaches a new level while he
 * looks at his own, the page follows him.
 */
export class Vip extends Page<'Recharge/Vip'> {
  /** VIP level whose privileges and gifts are shown. */
  private initPage = 0;
  /**
   * The player's VIP level when the page was last drawn. If the level differs now, the player has reached a new one.
   */
  private drawnOwnLevel = 0;
  /** Texts about the privileges of the shown level. */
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

  /** Shows the player's progress to his next VIP level. */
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
    drawFreeGift(info.getChild('com_free_bag'), level);
    drawCheapGift(info.getChild('com_cheap_bag'), level);
    this.addTimes = privilegesOf(level);
    info.getChild('lst_times_list').numItems = this.addTimes.length;
  }

  private setTimeList(index: number, line: UiOf<'Recharge/Vip.VipInfo.lst_times_list_item'>): void {
    const { text, isNew } = this.addTimes[index];
    line.setPage('c_new', isNew);
    line.getChild('title').text = text;
  }

  /** Claims the free gift of a level. */
  getGift(level: number): void {
    if (CharData.vipLv < level) this.getIntroduce();
    else VipLogic.sendGetFreeInfo(level);
  }

  /** Buys the other gift of a level. */
  buyGift(level: number, price: number): void {
    if (CharData.vipLv < level) this.getIntroduce();
    else if (!CharData.isShortOfGold(price)) VipLogic.sendGetCheapInfo(level);
  }

  /** Tells the player that he needs a higher VIP level, and offers to open the page that sells gold. */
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

/** Texts about the privileges of a VIP level. Those that are new at this level come first. */
function privilegesOf(level: number): { text: string; isNew: boolean }[] {
  // The first text of each list is its heading: leave it out.
  const texts = (list: string[] | null, isNew: boolean) => (list ?? []).slice(1).map((text) => ({ text, isNew }));
  return [...texts(VipData.inst.isNewTimesInfo(level), true), ...texts(VipData.inst.isTimesInfo(level), false)];
}
