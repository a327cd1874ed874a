/**
 * Keeps one shared instance, made when `inst` is first read, which reports the auction as closed
 * with nothing to show.
 */
export class AuctionData {
  private static _inst: AuctionData | null = null;

  static get inst(): AuctionData {
    return (AuctionData._inst ??= new AuctionData());
  }

  auctionType = 0;
  AuctionEstimatedTime = 0;

  receiveLogin(): void {}

  clearData(): void {}

  IsAuctionOpen(): boolean {
    return false;
  }

  AuctionRedShow(): boolean {
    return false;
  }
}
