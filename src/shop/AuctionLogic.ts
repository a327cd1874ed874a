/**
 * Offers static auction calls whose empty bodies change and send nothing.
 */
export class AuctionLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendRemoveAmbush(): void {}
}
