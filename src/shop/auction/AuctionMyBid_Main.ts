import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { timer } from '../../engine/Timers';
import { Page } from '../../ui/framework/Page';
import { auctionClock } from './auctionClock';
import { AuctionData } from './AuctionData';
import type { AuctionInfoClass } from './AuctionInfoClass';
import { inOrder, drawListing } from './auctionRow';

const MS_BETWEEN_UPDATES = 300;

/** Pages of the controller "c_show". */
enum Bids {
  NONE,
  LISTED,
  AUCTION_OVER,
}

/** Listings that the player has bid on or watches. */
export class AuctionMyBid_Main extends Page<'Auction/com_jp'> {
  private AuctionInfoArr: AuctionInfoClass[] = [];
  /**
   * Whether bidding was possible when the rows were last drawn; undefined after the auction. A change redraws the rows,
   * because their buttons depend on it.
   */
  private wasBidding?: boolean;
  /** Uids of the player's listings that had ended when the page was opened. They are listed last. */
  private endedListings: ReadonlySet<number> = new Set();

  constructor() {
    super('Auction/com_jp');
    this.view
      .getChild('list_things')
      .setRenderer(this, (index: number, row) => drawListing(row, this.AuctionInfoArr[index]));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.endedListings = AuctionData.inst.endedListings;
    this.update();
    GameEventManager.on(GameEventType.AUCTION_RECT_UPDATA, this, this.update);
    GameEventManager.on(GameEventType.AUCTION_MYBID_UPDATA, this, this.update);
    timer.loop(MS_BETWEEN_UPDATES, this, this.TimeUpData);
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clear(this, this.TimeUpData);
  }

  private update(): void {
    const { inst } = AuctionData;
    const ownListings = inst.listings.filter(({ auctionUid }) => inst.isFollowed(auctionUid));
    this.AuctionInfoArr = inOrder(ownListings, this.endedListings);
    this.wasBidding = auctionClock()?.isBidding;
    this.view.getChild('list_things').numItems = this.AuctionInfoArr.length;
    this.TimeUpData();
  }

  private TimeUpData(): void {
    const clock = auctionClock();
    if (clock?.isBidding !== this.wasBidding) return this.update();
    const bids = this.AuctionInfoArr.length ? Bids.LISTED : Bids.NONE;
    this.view.setPage('c_show', clock ? bids : Bids.AUCTION_OVER);
    this.view.getChild('text_djs').text = clock?.caption ?? '';
    this.view.getChild('text_time').text = clock?.left ?? '';
  }
}
