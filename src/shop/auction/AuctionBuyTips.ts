import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { AuctionData } from './AuctionData';
import { AuctionLogic } from './AuctionLogic';
import { type AuctionBuyTipsParam, Offer } from './auctionRecords';
import { buyPrice } from './auctionRow';

const BID_QUESTION_TEXT = 1016032;
const BUY_QUESTION_TEXT = 1016013;

/** Window that asks the player to confirm a bid or a purchase in the auction, until he turns the question off. */
export class AuctionBuyTips extends QF_Window<'Auction/AuctionBuyTips'> {
  private TipsData!: AuctionBuyTipsParam;

  constructor() {
    super('Auction/AuctionBuyTips');
    this.view.getChild('butn_ok_ltx').onClick(this, this.BuyItem);
    this.view.getChild('butn_cancel_ltx').onClick(this, this.closeInterfaceAndRestore);
  }

  /** Shows the item and the price. If the player has turned off the question, sends his bid or purchase at once. */
  override onDisplay(record: AuctionBuyTipsParam): boolean {
    this.TipsData = record;
    const listing = AuctionData.inst.listingOf(record.auctionUid);
    if (!listing || CharData.isShortOfGold(record.price)) return false;
    const isQuestionOff = MessageBox.IsPopupHide(this.question, record.price);
    if (isQuestionOff) {
      this.sendOffer();
      return false;
    }

    super.onDisplay(record);
    const { view } = this;
    const { itemId, num } = listing.auctionTM;
    ComSlot.setComSlot(view.getChild('com_things'), `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${num}`);
    view.setPage('Show', record.type);
    const questionId = record.type === Offer.BID ? BID_QUESTION_TEXT : BUY_QUESTION_TEXT;
    view.getChild('text_cost').text = TemplateReader.getLanguageById2(
      questionId,
      ComFunConfig.frameValue(record.price),
    );
    view.getChild('butn_check').selected = false;

    GameEventManager.on(GameEventType.AUCTION_RECT_UPDATA, this, this.closeOutdated);
    GameEventManager.onMsg(Proto.API.ProtoAuction_AuctionGetAuctionInfoReq, this, this.closeOutdated);
    return true;
  }

  /**
   * Closes the question if the listing is over, or if its price for buying at once has changed. That price rises when
   * the player is outbid, because his own bid is then no longer deducted.
   */
  private closeOutdated(): void {
    const { type, auctionUid, price } = this.TipsData;
    const listing = AuctionData.inst.listingOf(auctionUid);
    const isOver = !listing || listing.isOver;
    if (isOver || (type === Offer.BUY && price !== buyPrice(listing))) this.closeInterface();
  }

  private get question(): MessageBoxID {
    return this.TipsData.type === Offer.BID ? MessageBoxID.AUCTION_BID : MessageBoxID.AUCTION_BUY;
  }

  private BuyItem(): void {
    const { type, price } = this.TipsData;
    const turnsQuestionOff = this.view.getChild('butn_check').selected;
    // Each bid is higher than the last one, so `Infinity` turns off the question for bids of any price.
    if (turnsQuestionOff) MessageBox.hidePopup(this.question, type === Offer.BID ? Infinity : price);
    this.sendOffer();
    this.closeInterfaceAndRestore();
  }

  private sendOffer(): void {
    const { type, auctionUid, price } = this.TipsData;
    if (type === Offer.BID) AuctionLogic.sendBiddingAuctionItem(auctionUid, price);
    else AuctionLogic.sendTakeAuctionItem(auctionUid);
  }
}
