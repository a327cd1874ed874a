import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { QF_Window } from '../framework/QF_Window';
import type { CommonBuyCountParam } from './CommonBuyCountParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const TEN = 10;
/**
 * Values of `InstanceDWLogic.isLackTime`: whether the game mode "joint assault" waits until the player has bought
 * attempts.
 */
const NOT_WAITING = 0;
const LACKING = 1;
const BOUGHT = 2;

/** Buys several additional attempts at once. */
export class CommonBuyCount extends QF_Window<'Common/Win2_BuyTimes'> {
  private purchaseID = 0;
  private buyCount = 1;

  constructor() {
    super('Common/Win2_BuyTimes');
    const { view } = this;
    view.getChild('btn_add').onClick(this, () => this.increaseCount(1));
    view.getChild('btn_add_ten').onClick(this, () => this.increaseCount(TEN));
    view.getChild('btn_reduce').onClick(this, () => this.decreaseCount(1));
    view.getChild('btn_reduce_ten').onClick(this, () => this.decreaseCount(TEN));
    view.getChild('btn_combine').onClick(this, this.buy);
  }

  static getBuyCost(purchaseID: number, count: number): number {
    return TemplateReader.getPurchaseCost(purchaseID, boughtToday(purchaseID), count);
  }

  override onDisplay(record: CommonBuyCountParam): boolean {
    this.purchaseID = record.nPurchaseID;
    if (boughtToday(this.purchaseID) >= this.allowance) {
      this.showLimitMessage();
      ManageBasis.classes.InstanceDWLogic.isLackTime = NOT_WAITING;
      return false;
    }
    super.onDisplay(record);
    this.buyCount = 1;
    this.refresh();
    // Update the price: it depends on the number of bought attempts, which changes right after a login and when a new
    // day begins.
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.refresh);
    return true;
  }

  override onHide(): void {
    super.onHide();
    const { InstanceDWLogic } = ManageBasis.classes;
    if (InstanceDWLogic.isLackTime !== LACKING) return;
    InstanceDWLogic.isLackTime = NOT_WAITING;
    prompt(905006);
  }

  private get allowance(): number {
    return allowanceOf(TemplateReader.getTemplateById(TemplateReader.VIP, ManageBasis.CharData.vipLv), this.purchaseID);
  }

  private refresh(): void {
    const { view, buyCount, purchaseID } = this;
    view.getChild('btn_input').title = String(buyCount);
    const cost = view.getChild('com_cost');
    cost.getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    const price = CommonBuyCount.getBuyCost(purchaseID, buyCount);
    const each = TemplateReader.getTemplateById(TemplateReader.PURCHASE, purchaseID)?.time ?? 1;
    cost.getChild('text_times').text =
      purchaseID === GameDataConfig.PURCHASE_ID_XB
        ? TemplateReader.getLanguageById(105703, [price, buyCount * each])
        : TemplateReader.getLanguageById(105696, [price, buyCount]);
  }

  private increaseCount(step: number): void {
    const max = Math.max(this.allowance - boughtToday(this.purchaseID), 1);
    const wanted = this.buyCount + step;
    // The button for ten more stops at the limit. Only a further tap at the limit shows the message about the VIP
    // level.
    this.buyCount = step === TEN && this.buyCount < max ? Math.min(wanted, max) : wanted;
    if (this.buyCount > max) {
      this.buyCount = max;
      this.showLimitMessage();
    }
    this.refresh();
  }

  private decreaseCount(step: number): void {
    this.buyCount = Math.max(this.buyCount - step, 1);
    this.refresh();
  }

  private buy(): void {
    if (boughtToday(this.purchaseID) >= this.allowance) {
      prompt(Text.LIMIT_OF_TODAY);
      return;
    }
    const price = CommonBuyCount.getBuyCost(this.purchaseID, this.buyCount);
    if (ManageBasis.CharData.isShortOfGold(price)) return;
    const { InstanceDWLogic, VipLogic } = ManageBasis.classes;
    if (InstanceDWLogic.isLackTime) InstanceDWLogic.isLackTime = BOUGHT;
    VipLogic.sendCampaignTogetherBuyPurchase(this.purchaseID, null, this.buyCount);
    this.closeInterface();
  }

  /** Tells the player that the limit is reached, and whether a higher VIP level allows more. */
  private showLimitMessage(): void {
    if (SysGameConfig.NOSHOWPAYFLAG) return;
    const { allowance } = this;
    const isMoreAllowed = TemplateReader.getTemplateArray(TemplateReader.VIP).some(
      (row) => allowanceOf(row, this.purchaseID) > allowance,
    );
    const raise = TemplateReader.getLanguageById(Text.VIP);
    openPanel(
      PanelManageIdx.COMMON_MESSAGEBOX,
      isMoreAllowed
        ? {
            title: raise,
            content: TemplateReader.getLanguageById(Text.MORE_WITH_VIP),
            rightBtn: raise,
            okHandler: Callback.of(this, this.openVip),
          }
        : { state: MessageBoxKind.NOTICE, content: TemplateReader.getLanguageById(Text.LIMIT_OF_TODAY) },
    );
  }

  private openVip(): void {
    openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP });
    if (this.parent) this.closeInterface();
  }
}

function boughtToday(purchaseID: number): number {
  return ManageBasis.classes.VipData.getBuyCount(purchaseID);
}

function allowanceOf(vip: object | undefined, purchaseID: number): number {
  const column = TemplateReader.getTemplateById(TemplateReader.PURCHASE, purchaseID)?.vip_item ?? '';
  return (vip as Record<string, number> | undefined)?.[column] ?? 0;
}
