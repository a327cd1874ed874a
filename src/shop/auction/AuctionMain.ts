import { askWhenDue } from '../../core/askWhenDue';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Setting } from '../../core/settings';
import { timer } from '../../engine/Timers';
import { itemRow } from '../../items/itemRow';
import { nameItem } from '../../items/names';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { drawPrize } from '../../ui/widgets/drawPrize';
import { auctionClock } from './auctionClock';
import { AuctionData } from './AuctionData';
import type { AuctionRow } from './auctionGroups';
import type { AuctionInfoClass } from './AuctionInfoClass';
import { AuctionLogic } from './AuctionLogic';
import { inOrder, buyPrice, drawListing } from './auctionRow';

const MS_BETWEEN_UPDATES = 300;
const WITH_BONUS_TEXT = 1016019;
const TAKE_PART_TEXT = 1016037;

/** Pages of the controller "c_join". */
enum Participation {
  SHARE,
  NOT_TAKING_PART,
}

/**
 * Page with the listings (auctioned items) of one kind in the running auction. `RecvUpData` redraws the page after each
 * change, and `TimeUpData` only the countdown.
 */
export class AuctionMain extends Page<'Auction/Auctionmain'> {
  /** Table row of the kind. The window sets it before each `onDisplay`. */
  AuctionTm!: AuctionRow;
  /** Uids of the player's listings that had ended when this kind was selected. They are listed last. */
  endedListings: ReadonlySet<number> = new Set();
  private AuctionInfoArr: AuctionInfoClass[] = [];
  /** Whether players could already bid at the last call of `TimeUpData`. */
  private wasBidding = false;

  constructor() {
    super('Auction/Auctionmain');
    const { view } = this;
    view.getChild('list_pm').setRenderer(this, (index: number, row) => drawListing(row, this.AuctionInfoArr[index]));
    view.getChild('btn_wdjp').onClick(this, this.openBids);
    view.getChild('btn_lqwp').onClick(this, () => openPanel(PanelManageIdx.AUCTION_COLLECTITEMS));
  }

  /** Shows the listings of the selected kind, `AuctionTm`. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = AuctionData;
    // Listings that had ended before the page was opened come last.
    this.AuctionInfoArr = inOrder(inst.AllAuctionInfo.get(this.AuctionTm.id) ?? [], this.endedListings);
    this.RecvUpData();
    const { AUCTION_RECT_UPDATA, AUCTION_MYBID_UPDATA, AUCTION_SUCCESS_AUCTION } = GameEventType;
    for (const type of [AUCTION_RECT_UPDATA, AUCTION_MYBID_UPDATA, AUCTION_SUCCESS_AUCTION])
      GameEventManager.on(type, this, this.RecvUpData);
    GameEventManager.on(GameEventType.AUCTION_MYBID_UPDATA_REDPOINT, this, this.ShowMyBidResP);
    this.TimeUpData();
    timer.loop(MS_BETWEEN_UPDATES, this, this.TimeUpData);
    return true;
  }

  override onHide(): void {
    super.onHide();
    timer.clear(this, this.TimeUpData);
  }

  /** Draws the page, except for the countdown. */
  private RecvUpData(): void {
    this.view.getChild('list_pm').numItems = this.AuctionInfoArr.length;
    this.showFinestPiece();
    this.showBidsDot();
    this.view.getChild('btn_lqwp').showRedPoint(AuctionData.inst.IsSuccessAuctionItem());
    this.ParticipantsUpData();
  }

  /** Shows the listing with the highest price as a large picture. */
  private showFinestPiece(): void {
    const [finest] = [...this.AuctionInfoArr].sort((a, b) => buyPrice(b) - buyPrice(a));
    const place = this.view.getChild('com_finest');
    place.visible = !!finest;
    if (!finest) return;
    const { itemId, num: count } = finest.auctionTM;
    drawPrize(place.getChild('com_prize'), `${GameDataConfig.COST_TYPE_ITEM}:${itemId}:${count}`);
    nameItem(place.getChild('text_name'), itemRow(itemId));
    place.getChild('text_price').text = String(buyPrice(finest));
  }

  /** Updates the red dot on the button for the player's bids, unless the window with his bids is open. */
  private ShowMyBidResP(): void {
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.AUCTION_MYBID)) this.showBidsDot();
  }

  private showBidsDot(): void {
    this.view.getChild('btn_wdjp').showRedPoint(AuctionData.inst.MyBidRedPoint);
  }

  /** Shows the player's share of the proceeds. A player who has not bid gets none, so he is invited to bid. */
  private ParticipantsUpData(): void {
    const { participantsMap, CurrTodayShare, IsAddition: isWeekend } = AuctionData.inst;
    const takesPart = participantsMap.has(CharData.playerUid);
    const share = takesPart ? CurrTodayShare : 0;
    const weekendBonus = `${numberSetting(Setting.AUCTION_WEEKEND_BONUS) / 100}%`;
    this.view.setPage('c_join', takesPart ? Participation.SHARE : Participation.NOT_TAKING_PART);
    this.view.getChild('txt_nojoin').text = TemplateReader.getLanguageById(TAKE_PART_TEXT);
    this.view.getChild('txt_participantsNum').text = isWeekend
      ? TemplateReader.getLanguageById2(WITH_BONUS_TEXT, share, weekendBonus)
      : String(share);
  }

  /** Shows how much time is left until the bidding begins or ends. */
  private TimeUpData(): void {
    const clock = auctionClock();
    if (!clock) {
      // The end time has passed, but a late bid may have extended the auction.
      const requestAuctionState = () => AuctionLogic.sendRemoveAmbush();
      askWhenDue(Proto.API.ProtoAuction_AuctionGetAuctionInfoReq, requestAuctionState);
      return;
    }
    this.view.getChild('text_djs').text = clock.caption;
    this.view.getChild('text_time').text = clock.left;
    const hasBiddingBegun = clock.isBidding && !this.wasBidding;
    this.wasBidding = clock.isBidding;
    if (!hasBiddingBegun) return;
    // Updates red dots, and redraws the listings, which now have their buttons to bid and to buy.
    GameEventManager.event(GameEventType.AUCTION_MYBID_HIDE_REDPOINT);
    GameEventManager.event(GameEventType.AUCTION_MYBID_UPDATA);
  }

  private openBids(): void {
    AuctionData.inst.MyBidRedPoint = false;
    this.showBidsDot();
    GameEventManager.event(GameEventType.AUCTION_MYBID_HIDE_REDPOINT);
    AuctionLogic.showRecords();
  }
}
