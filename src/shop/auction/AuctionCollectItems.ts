/*
 * Draws one row for each record in `AuctionData.playerAuctionInfo`, which is read again at every
 * redraw. A tap on a row's button sends a claim through `AuctionLogic`. The reply marks the record
 * as claimed and fires `AUCTION_SUCCESS_AUCTION`, so `update` redraws the list with that button
 * disabled. Added or replaced records arrive by the same event.
 */
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { AuctionData, isClaimed } from './AuctionData';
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
    const rewards = AuctionData.inst.playerAuctionInfo;
    const firstToClaim = rewards.findIndex((reward) => !isClaimed(reward));
    // Relies on the row count that `update` has just set. If only the first two of three records
    // are claimed, this scrolls to index 2. If all are claimed, `findIndex` gives -1, which
    // becomes 0.
    if (rewards.length) this.view.getChild('list_lq').scrollToView(Math.max(0, firstToClaim));
    GameEventManager.on(GameEventType.AUCTION_SUCCESS_AUCTION, this, this.update);
    return true;
  }

  private update(): void {
    const { length } = AuctionData.inst.playerAuctionInfo;
    this.view.getChild('list_lq').numItems = length;
    this.view.getChild('com_none').visible = !length;
  }

  /** Draws a won item, or the gold that the player gets as his share of an auction's proceeds. */
  private drawRecord(index: number, row: UiOf<'Auction/Auctionlqwp.list_lq_item'>): void {
    const reward = AuctionData.inst.playerAuctionInfo[index];
    const { auctionId, auctionItemStr, auctionType, price, playerAuctionUid } = reward;
    const slot = row.getChild('com_things');
    const name = row.getChild('text_name');
    // A share of the proceeds has no `auctionId`.
    const isWonItem = !!auctionId;
    if (isWonItem) {
      drawThing(slot, name, ...thingOf(auctionItemStr));
    } else {
      drawThing(slot, name, GameDataConfig.RESOURCE_ID_GOLD, price);
      const auctionedGroup = TemplateReader.getTemplateById(TemplateReader.AUCTION, auctionType)?.title ?? '';
      name.text = auctionedGroup + TemplateReader.getLanguageById(PAYOUT_TEXT);
    }
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(Number(reward.auctionEndTime), TimeUtil.ymd_hm);
    const button = row.getChild('btn_lq');
    const canClaim = !isClaimed(reward);
    button.enabled = canClaim;
    button.title = TemplateReader.getLanguageById(canClaim ? Text.CLAIM : Text.CLAIMED);
    // Rows are drawn again at each update, so the handler of an earlier drawing must go first; it
    // would still claim the record shown then. A claimed row is left without a handler.
    button.offAll(this);
    if (canClaim) button.onClick(this, () => AuctionLogic.sendReceiveAuctionItem(playerAuctionUid, slot));
  }
}
