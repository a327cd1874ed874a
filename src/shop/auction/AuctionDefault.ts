/*
 * Fills the page from two sources: table rows give the items and the usual range of shares, and
 * `AuctionData` gives today's share and what is still to be claimed. `AuctionTm` must be set
 * before `onDisplay`, which reads it at once. Items and shares are written only there, while
 * `showClaims` also runs on two events. Taps go through `AuctionLogic`, whose replies change
 * `AuctionData` and fire those events.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { qualityOf } from '../../items/itemRow';
import { Page } from '../../ui/framework/Page';
import { AuctionData } from './AuctionData';
import { type AuctionRow, groupOf } from './auctionGroups';
import { AuctionLogic } from './AuctionLogic';
import { drawThing } from './auctionRow';

const POSSIBLE_TEXT = 1016014;

/** Pages of the controller "cState", which shows whether today's gift is claimed. */
enum DailyGift {
  CLAIMABLE = 1,
  CLAIMED,
}

/**
 * Overview of an auction group: the items that can be auctioned, each participant's share of today's proceeds, and the
 * daily gift.
 */
export class AuctionDefault extends Page<'Auction/AuctionDefault'> {
  AuctionTm!: AuctionRow;
  /**
   * Rows in display order; `drawItem` looks them up by list index.
   */
  private ItemInfo: RowOf<typeof TemplateReader.AUCTION_THINGS>[] = [];

  constructor() {
    super('Auction/AuctionDefault');
    const { view } = this;
    view.getChild('list_show').setRenderer(this, this.drawItem);
    // Opens the window at once if the results are stored, otherwise after the server's reply.
    view.getChild('btn_wdjp').onClick(this, () => AuctionLogic.showRecords());
    view.getChild('btn_lqwp').onClick(this, () => openPanel(PanelManageIdx.AUCTION_COLLECTITEMS));
    view.getChild('com_box').onClick(this, () => {
      // The time stays 0 until the gift is claimed, so later taps send nothing.
      if (!AuctionData.inst.DayRewardTime) AuctionLogic.sendGeteveryDayRewarad();
    });
  }

  /** Shows the items of the group `AuctionTm`, and how much its participants usually get and have got today. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view, AuctionTm: groupRow } = this;
    const { title, fhmin: lowestShare, fhmax: highestShare } = groupRow;
    // The row's id and each item's `type` both go through `groupOf`, so the list spans all kinds
    // of the group.
    const shownGroup = groupOf(groupRow.id);
    // `filter` returns a new array, so sorting it by descending quality leaves the table's own
    // order alone.
    this.ItemInfo = TemplateReader.getTemplateArray(TemplateReader.AUCTION_THINGS)
      .filter(({ type: kind }) => groupOf(kind) === shownGroup)
      .sort((a, b) => qualityOf(b.itemId) - qualityOf(a.itemId));
    view.getChild('list_show').numItems = this.ItemInfo.length;
    view.getChild('test_minfh').text = lowestShare;
    view.getChild('test_maxfh').text = highestShare;
    view.getChild('test_fh').text = ComFunConfig.frameValue(AuctionData.inst.TodayShare);
    view.getChild('text_n1').text = TemplateReader.getLanguageById2(POSSIBLE_TEXT, title);
    this.showClaims();
    GameEventManager.on(GameEventType.AUCTION_SUCCESS_AUCTION, this, this.showClaims);
    // The reply to the gift request fires this event, which switches the box to its claimed page.
    // A newly won item fires both events; the second call just sets the same state again.
    GameEventManager.on(GameEventType.AUCTION_MYBID_UPDATA_REDPOINT, this, this.showClaims);
    return true;
  }

  private showClaims(): void {
    this.view.getChild('btn_lqwp').showRedPoint(AuctionData.inst.IsSuccessAuctionItem());
    const hasClaimedGift = AuctionData.inst.DayRewardTime > 0;
    this.view.getChild('com_box').setPage('cState', hasClaimedGift ? DailyGift.CLAIMED : DailyGift.CLAIMABLE);
  }

  private drawItem(index: number, item: UiOf<'Auction/AuctionDefault.list_show_item'>): void {
    const { itemId, num } = this.ItemInfo[index];
    drawThing(item.getChild('btn_things'), item.getChild('text_name'), itemId, num);
  }
}
