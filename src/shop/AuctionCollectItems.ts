/*
 * Lists the records in `playerAuctionInfo` with what they bring, their end time and a claim
 * button. `onDisplay` draws the list, scrolls to the first unclaimed record and then lets
 * `AUCTION_SUCCESS_AUCTION` run `update` again. The window keeps no copy of the records: `update`
 * sets the row count and `drawRecord` looks the record up by index, so both depend on the same
 * array in `AuctionData`.
 */
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { AuctionData } from './AuctionData';
import { AuctionLogic } from './AuctionLogic';
import { drawThing, thingOf } from './auctionRow';

const PAYOUT_TEXT = 108294;

/** Window in which the player claims the items that he won in auctions, and his shares of the auctions' proceeds. */
export class AuctionCollectItems extends QF_Window<'Auction/Auctionlqwp'> {
  constructor() {
    super('Auction/Auctionlqwp');
    this.view.getChild('list_lq').setRenderer(this, this.drawRecord);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    const records = AuctionData.inst.playerAuctionInfo;
    // `Number` makes the text "0" count as unclaimed, just like the number 0 or a missing status.
    const open = records.findIndex(({ receiveAuctionStatus }) => !Number(receiveAuctionStatus));
    // If all records are claimed, `findIndex` gives -1 and the list scrolls to row 0. An empty
    // list has no row to scroll to.
    if (records.length) this.view.getChild('list_lq').scrollToView(Math.max(0, open));
    GameEventManager.on(GameEventType.AUCTION_SUCCESS_AUCTION, this, this.update);
    return true;
  }

  private update(): void {
    const { length } = AuctionData.inst.playerAuctionInfo;
    this.view.getChild('list_lq').numItems = length;
    this.view.getChild('com_none').visible = !length;
  }

  private drawRecord(index: number, item: UiOf<'Auction/Auctionlqwp.list_lq_item'>): void {
    const record = AuctionData.inst.playerAuctionInfo[index];
    const { auctionId, auctionItemStr, auctionType, price, playerAuctionUid } = record;
    const slot = item.getChild('com_things');
    const name = item.getChild('text_name');
    if (auctionId) {
      drawThing(slot, name, ...thingOf(auctionItemStr));
    } else {
      // A record without an `auctionId` is a share of proceeds: `price` is the amount of gold. The
      // name is set after `drawThing`, so that the group's title and the payout text are what
      // stays.
      drawThing(slot, name, GameDataConfig.RESOURCE_ID_GOLD, price);
      const group = TemplateReader.getTemplateById(TemplateReader.AUCTION, auctionType)?.title ?? '';
      name.text = group + TemplateReader.getLanguageById(PAYOUT_TEXT);
    }
    item.getChild('text_time').text = TimeUtil.getDateTimeStr(Number(record.auctionEndTime), TimeUtil.ymd_hm);
    const button = item.getChild('btn_lq');
    const isOpen = !Number(record.receiveAuctionStatus);
    button.enabled = isOpen;
    button.title = TemplateReader.getLanguageById(isOpen ? Text.CLAIM : Text.CLAIMED);
    // `update` draws the same rows again, so the handler for the earlier record must go first.
    // Otherwise a tap could also claim that one.
    button.offAll(this);
    if (isOpen) button.onClick(this, () => AuctionLogic.sendReceiveAuctionItem(playerAuctionUid, slot));
  }
}
