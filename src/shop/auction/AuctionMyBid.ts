import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { AuctionData } from './AuctionData';
import { AuctionMyBid_Main } from './AuctionMyBid_Main';
import { AuctionMyBid_Record } from './AuctionMyBid_Record';
import type { AuctionMyBidParam } from './auctionRecords';

const BIDS = 0;
const RECORD = 1;

/** Window with two pages: the player's current bids, and the results of his earlier bids. */
export class AuctionMyBid extends QF_Window<'Auction/Auctionwdjp'> {
  private readonly pages = [new AuctionMyBid_Main(), new AuctionMyBid_Record()] as const;
  private record!: AuctionMyBidParam;

  constructor() {
    super('Auction/Auctionwdjp');
    const { view } = this;
    const place = view.getChild('load_pagination');
    for (const page of this.pages) {
      view.addChild(page);
      page.setXY(place.x, place.y);
      page.view.setSize(place.width, place.height);
    }
    const tabs = view.getChild('list_jp');
    tabs.on('clickitem', this, () => this.showPage(tabs.selectedIndex));
  }

  /** Shows the current bids while an auction takes place, otherwise the results. */
  override onDisplay(record: AuctionMyBidParam): boolean {
    super.onDisplay(record);
    this.record = record;
    const isAuctionOver = AuctionData.inst.AuctionEndTime <= CharData.time;
    this.showPage(isAuctionOver ? RECORD : BIDS);
    GameEventManager.on(GameEventType.AUCTION_RECORD_UPDATA, this, this.keepResults);
    return true;
  }

  /** Keeps new results for the next time when the player selects their page. An open page updates itself. */
  private keepResults(): void {
    this.record.AuctionInfo = AuctionData.inst.playerAuctionRecording ?? [];
  }

  override onHide(): void {
    super.onHide();
    for (const page of this.pages) page.onHide();
  }

  private showPage(index: number): void {
    this.view.getChild('list_jp').selectedIndex = index;
    this.pages.forEach((page, i) => {
      page.onHide();
      page.visible = i === index;
    });
    if (index === BIDS) this.pages[BIDS].onDisplay();
    else this.pages[RECORD].onDisplay(this.record);
  }
}
