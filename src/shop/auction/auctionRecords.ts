import { ComPublicData } from '../../core/ComPublicData';
import type { AuctionRecord } from './AuctionData';

export class AuctionParam extends ComPublicData {
  /** True once the state of the auction has arrived. */
  IsRecv = false;

  override reset(): void {
    super.reset();
    this.IsRecv = false;
  }
}

/** What the player offers for a listing. Also the pages of the controller "Show". */
export enum Offer {
  /** The next bid. */
  BID,
  /** The price for buying the item at once. */
  BUY,
}

export class AuctionBuyTipsParam extends ComPublicData {
  type = Offer.BID;
  auctionUid = 0;
  price = 0;
}

export class AuctionMyBidParam extends ComPublicData {
  AuctionInfo: AuctionRecord[] = [];
}
