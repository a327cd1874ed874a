/*
 * Shows the player's own listings together with the caption and time left of the auction clock.
 * `update` filters and orders the listings, while `TimeUpData` runs on a timer and refreshes only
 * the texts and the page of `c_show`. The two call each other: the timer goes back to `update`
 * when the bidding state has changed, and `update` ends with `TimeUpData`.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { timer } from '../engine/Timers';
import { Page } from '../ui/framework/Page';
import { auctionClock } from './auctionClock';
import { AuctionData } from './AuctionData';
import type { AuctionInfoClass } from './AuctionInfoClass';
import { drawListing } from './auctionRow';

const TICK = 300;
const NOTHING = 0;
const LISTED = 1;
const OVER = 2;

/** Listings that the player has bid on or watches. */
export class AuctionMyBid_Main extends Page<'Auction/com_jp'> {
  private AuctionInfoArr: AuctionInfoClass[] = [];
  /**
   * Whether bidding was possible when the rows were last drawn; undefined after the auction. A change redraws the rows,
   * because their buttons depend on it.
   */
  private wasBidding?: boolean;
  private done: ReadonlySet<number> = new Set();

  constructor() {
    super('Auction/com_jp');
    this.view
      .getChild('list_things')
      .setRenderer(this, (index: number, row) => drawListing(row, this.AuctionInfoArr[index]));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    // Read before `update`, which passes it to `inOrder`. Later updates use this same set and do
    // not read `done` from `AuctionData` again.
    this.done = AuctionData.inst.done;
    this.update();
    GameEventManager.on(GameEventType.AUCTION_RECT_UPDATA, this, this.update);
    GameEventManager.on(GameEventType.AUCTION_MYBID_UPDATA, this, this.update);
    timer.loop(TICK, this, this.TimeUpData);
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clear(this, this.TimeUpData);
  }

  private update(): void {
    const { inst } = AuctionData;
    this.AuctionInfoArr = inst.inOrder(
      inst.listings.filter(({ auctionUid }) => inst.isMine(auctionUid)),
      this.done,
    );
    // Must be set before `TimeUpData` is called below. With an old value there, the two methods
    // would call each other without end.
    this.wasBidding = auctionClock()?.isBidding;
    this.view.getChild('list_things').numItems = this.AuctionInfoArr.length;
    this.TimeUpData();
  }

  private TimeUpData(): void {
    const clock = auctionClock();
    // When the auction ends, `isBidding` goes from true or false to undefined. That differs from
    // `wasBidding`, so the rows are redrawn once, and the nested call then shows `OVER`.
    if (clock?.isBidding !== this.wasBidding) return this.update();
    // A missing clock wins over the number of rows, so `OVER` is shown even if listings remain.
    this.view.setPage('c_show', !clock ? OVER : this.AuctionInfoArr.length ? LISTED : NOTHING);
    this.view.getChild('text_djs').text = clock?.caption ?? '';
    this.view.getChild('text_time').text = clock?.left ?? '';
  }
}
