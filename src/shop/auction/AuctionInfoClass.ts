import { num } from '../../core/num';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import type { Messages } from '../../generated/proto/messages';

type ListingInfo = Messages['ProtoAuction.AuctionInfo'];
const STATUS_OVER = 2;

/** A listing: an auctioned item with its price and the player who has made the highest bid. */
export class AuctionInfoClass {
  auctionUid = 0;
  auctionId = 0;
  /** Uid of the player who has made the highest bid; 0 for none. */
  auctionPlayerUid = 0;
  /** Price of the next bid or, after the end, the price paid. */
  price = 0;
  auctionStatus = 0;

  constructor(readonly auctionTM: RowOf<typeof TemplateReader.AUCTION_THINGS>) {}

  /** Creates a listing from the server's record. Returns null if the client's tables lack the auctioned item. */
  static of(info: ListingInfo): AuctionInfoClass | null {
    const row = TemplateReader.getTemplateById(TemplateReader.AUCTION_THINGS, info.auctionId);
    if (!row || !itemRow(row.itemId)) {
      console.warn(`the tables lack the auctioned thing ${info.auctionId}`);
      return null;
    }
    const listing = new AuctionInfoClass(row);
    listing.setData(info);
    return listing;
  }

  setData({ auctionUid, auctionId, auctionPlayerUid, price, auctionStatus }: ListingInfo): void {
    this.auctionUid = num(auctionUid);
    this.auctionId = auctionId;
    this.auctionPlayerUid = num(auctionPlayerUid);
    this.price = price;
    this.auctionStatus = num(auctionStatus);
  }

  get isOver(): boolean {
    return this.auctionStatus === STATUS_OVER;
  }

  get itemTM() {
    return itemRow(this.auctionTM.itemId)!;
  }

  /** The leader's bid or, after the end, the price paid; 0 without a bid. */
  get paid(): number {
    if (!this.auctionPlayerUid) return 0;
    return this.isOver ? this.price : this.price - this.auctionTM.addprice;
  }
}
