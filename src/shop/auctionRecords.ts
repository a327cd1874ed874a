import { ComPublicData } from '../core/ComPublicData';
import type { AuctionRecord } from './AuctionData';

export class AuctionParam extends ComPublicData {
  /** True once the state of the auction has arrived. */
  IsRecv = false;

  override reset(): void {
    super.reset();
    this.IsRecv = false;
  }
}

export class AuctionBuyTipsParam extends ComPublicData {
  /** 0: a bid; 1: buying at once. */
  type = 0;
  auctionUid = 0;
  price = 0;
}

export class AuctionMyBidParam extends ComPublicData {
  AuctionInfo: AuctionRecord[] = [];
}
