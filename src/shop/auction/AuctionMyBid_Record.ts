/*
 * Lists the outcomes of earlier bids on a page, with the item, time and price of each. Opening
 * fills the list from the record that is passed in; later update events read `AuctionData`
 * instead. Both ways go through one method, whose sorted array the row renderer indexes.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { AuctionData, type AuctionRecord, newestFirst } from './AuctionData';
import type { AuctionMyBidParam } from './auctionRecords';
import { drawThing, thingOf } from './auctionRow';

/** Page of the controller "c_bz" by `auctionStatus`: 0 outbid, 1 won, 2 bought at once. */
const RESULT_PAGES = [2, 0, 1];

/** Results of the player's earlier bids. */
export class AuctionMyBid_Record extends Page<'Auction/com_jl'> {
  private records: AuctionRecord[] = [];

  constructor() {
    super('Auction/com_jl');
    this.view.getChild('list_pmjl').setRenderer(this, this.drawRecord);
  }

  override onDisplay(record: AuctionMyBidParam): boolean {
    super.onDisplay(record);
    this.showRecords(record.AuctionInfo);
    GameEventManager.on(GameEventType.AUCTION_RECORD_UPDATA, this, () =>
      this.showRecords(AuctionData.inst.playerAuctionRecording ?? []),
    );
    return true;
  }

  private showRecords(records: readonly AuctionRecord[]): void {
    // Set before `numItems`, because the renderer looks up each row by its index in this array.
    this.records = newestFirst(records);
    this.view.getChild('list_pmjl').numItems = this.records.length;
    this.view.getChild('com_none').visible = !this.records.length;
  }

  private drawRecord(index: number, item: UiOf<'Auction/com_jl.list_pmjl_item'>): void {
    const { auctionItemStr, auctionEndTime, price, auctionStatus } = this.records[index];
    // The text "1:205:3" gives the id "205" and the count 3.
    drawThing(item.getChild('com_things'), item.getChild('text_name'), ...thingOf(auctionItemStr));
    item.getChild('text_time').text = TimeUtil.getDateTimeStr(Number(auctionEndTime), TimeUtil.ymd_hm);
    item.getChild('text_jg').text = String(price);
    // Status 0 selects page 2 and status 2 selects page 1; a status without an entry falls back to
    // page 0.
    item.setPage('c_bz', RESULT_PAGES[Number(auctionStatus)] ?? 0);
  }
}
