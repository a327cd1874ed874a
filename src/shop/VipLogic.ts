/*
 * Static methods that return at once without any effect, so a passed `_handler` is never called.
 */
import type { Callback } from '../engine/Callback';

export class VipLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetInfo(): void {}

  static sendGetBuyCount(): void {}

  static sendCampaignTogetherBuyPurchase(_purchaseId: number, _handler: Callback | null = null, _count = 1): void {}
}
