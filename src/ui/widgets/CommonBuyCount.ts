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
import { LackingAttempt } from '../../core/LackingAttempt';
import { columnText } from '../../core/columnText';

const TEN = 10;
const ENERGY_FOR_GOLD_TEXT = 105703;
const ATTEMPTS_FOR_GOLD_TEXT = 105696;

/**
 * Buys several additional attempts at once, for example for a trial. The server allows a number of purchases per day,
 * which depends on the VIP level, and each can cost more than the one before.
 *
 * A player who was invited to a team but has no attempt left also gets this window. If he buys one here
 * (`keepInvitation`), he joins the team. If he cannot (`dropInvitation`) or closes the window (`remindInvited`), he
 * does not.
 */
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

  /** Price in gold for `count` further purchases today. Each purchase of a day can cost more than the one before. */
  static getBuyCost(purchaseID: number, count: number): number {
    return TemplateReader.getPurchaseCost(purchaseID, boughtToday(purchaseID), count);
  }

  /** Starts with one attempt. If the player may buy no more today, a message says so instead. */
  override onDisplay(record: CommonBuyCountParam): boolean {
    this.purchaseID = record.nPurchaseID;
    if (this.isLimitReached) {
      this.showLimitMessage();
      dropInvitation();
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

  /** How often the player may buy per day. Depends on his VIP level. */
  private get allowance(): number {
    return allowanceOf(TemplateReader.getTemplateById(TemplateReader.VIP, ManageBasis.CharData.vipLv), this.purchaseID);
  }

  private get isLimitReached(): boolean {
    return boughtToday(this.purchaseID) >= this.allowance;
  }

  /** Shows the chosen number and its price. */
  private refresh(): void {
    const { view, buyCount, purchaseID } = this;
    view.getChild('btn_input').title = String(buyCount);
    const cost = view.getChild('com_cost');
    cost.getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    const price = CommonBuyCount.getBuyCost(purchaseID, buyCount);
    // The treasure hunt sells energy, several points at once.
    const isEnergy = purchaseID === GameDataConfig.PURCHASE_ID_XB;
    const energyPerPurchase = TemplateReader.getTemplateById(TemplateReader.PURCHASE, purchaseID)?.time ?? 1;
    cost.getChild('text_times').text = isEnergy
      ? TemplateReader.getLanguageById(ENERGY_FOR_GOLD_TEXT, [price, buyCount * energyPerPurchase])
      : TemplateReader.getLanguageById(ATTEMPTS_FOR_GOLD_TEXT, [price, buyCount]);
  }

  /**
   * Raises the number, at most to what the player may still buy today. A further tap at this limit shows a message
   * about the VIP level.
   */
  private increaseCount(step: number): void {
    const stillAllowed = Math.max(this.allowance - boughtToday(this.purchaseID), 1);
    const wasAtLimit = this.buyCount >= stillAllowed;
    this.buyCount = Math.min(this.buyCount + step, stillAllowed);
    if (wasAtLimit) this.showLimitMessage();
    this.refresh();
  }

  private decreaseCount(step: number): void {
    this.buyCount = Math.max(this.buyCount - step, 1);
    this.refresh();
  }

  /** Buys the chosen number of attempts. If the player lacks the gold, he is offered to buy some. */
  private buy(): void {
    // Another purchase may have reached the limit while the window was open.
    if (this.isLimitReached) {
      prompt(Text.LIMIT_OF_TODAY);
      return;
    }
    const price = CommonBuyCount.getBuyCost(this.purchaseID, this.buyCount);
    if (ManageBasis.CharData.isShortOfGold(price)) return;
    keepInvitation();
    ManageBasis.classes.VipLogic.sendCampaignTogetherBuyPurchase(this.purchaseID, null, this.buyCount);
    this.closeInterface();
  }

  /** Tells the player that the limit is reached. If a higher VIP level allows more, he can open the VIP window. */
  private showLimitMessage(): void {
    // The client must not mention payments, such as those for VIP levels.
    if (SysGameConfig.NOSHOWPAYFLAG) return;
    const { allowance } = this;
    const isMoreAllowed = TemplateReader.getTemplateArray(TemplateReader.VIP).some(
      (vipLevel) => allowanceOf(vipLevel, this.purchaseID) > allowance,
    );
    if (!isMoreAllowed) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.NOTICE,
        content: TemplateReader.getLanguageById(Text.LIMIT_OF_TODAY),
      });
      return;
    }
    const vip = TemplateReader.getLanguageById(Text.VIP);
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      title: vip,
      content: TemplateReader.getLanguageById(Text.MORE_WITH_VIP),
      rightBtn: vip,
      okHandler: Callback.of(this, this.openVip),
    });
  }

  private openVip(): void {
    openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP });
    if (this.parent) this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    remindInvited();
  }
}

function boughtToday(purchaseID: number): number {
  return ManageBasis.classes.VipData.getBuyCount(purchaseID);
}

/** How often a VIP level allows a purchase per day. The column of the VIP table is named in the purchase's row. */
function allowanceOf(vipLevel: object | undefined, purchaseID: number): number {
  const column = TemplateReader.getTemplateById(TemplateReader.PURCHASE, purchaseID)?.vip_item ?? '';
  return Number(columnText(vipLevel, column));
}

// A player who was invited to a team for a joint assault, but has no attempt left, gets the window to buy attempts.
// `InstanceDWLogic.isLackTime` notes this, so that he joins the team after the purchase.

const NOTHING_BOUGHT_TEXT = 905006;

/** The player buys an attempt, so he can join the team that has invited him. */
function keepInvitation(): void {
  const { InstanceDWLogic } = ManageBasis.classes;
  if (InstanceDWLogic.isLackTime) InstanceDWLogic.isLackTime = LackingAttempt.BOUGHT;
}

/** The player has bought no attempt, so he does not join the team that has invited him. */
function dropInvitation(): void {
  ManageBasis.classes.InstanceDWLogic.isLackTime = LackingAttempt.NONE;
}

/** Called when the window closes. If the player was invited but has bought nothing, a message says so. */
function remindInvited(): void {
  const lacksAttempt = ManageBasis.classes.InstanceDWLogic.isLackTime === LackingAttempt.LACKING;
  if (!lacksAttempt) return;
  dropInvitation();
  prompt(NOTHING_BOUGHT_TEXT);
}
