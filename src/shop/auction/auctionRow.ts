import { CharData } from '../../player/CharData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiText } from '../../engine/ui/UiText';
import { itemRow } from '../../items/itemRow';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { AuctionData } from './AuctionData';
import type { AuctionInfoClass } from './AuctionInfoClass';
import { AuctionLogic } from './AuctionLogic';
import { Offer } from './auctionRecords';
import { restPrice } from './auctionRules';

/** Pages of the controller "c_zt", which shows the state of a listing for this player. */
enum ListingState {
  WITHOUT_BIDS,
  PLAYER_LEADS,
  PLAYER_WAS_OUTBID,
  PLAYER_HAS_WON,
  PLAYER_HAS_LOST,
  /** Has ended without a bid of the player. */
  OVER,
  BEFORE_BIDDING,
  /** Another player leads, and the player has not bid. */
  OTHER_LEADS,
}

/** Price for buying the item at once. If the player leads and `deductsOwnBid` is set, his bid is deducted. */
export function buyPrice({ auctionTM, auctionPlayerUid, isOver, paid }: AuctionInfoClass): number {
  const leads = !isOver && auctionPlayerUid === CharData.playerUid;
  const paidBefore = leads && AuctionData.inst.deductsOwnBid ? paid : 0;
  return restPrice(auctionTM, paidBefore);
}

/** Draws a listing with its buttons to bid, to buy at once and to watch. */
export function drawListing(row: UiOf<'Auction/listing'>, listing: AuctionInfoClass): void {
  const { auctionUid, price: nextBid, auctionTM } = listing;
  const { itemId, num: count } = auctionTM;
  const priceAtOnce = buyPrice(listing);
  const isWatched = AuctionData.inst.AAuctionUid.has(auctionUid);
  row.name = `listing_${auctionUid}`;
  row.setPage('c_zt', stateOf(listing));
  drawThing(row.getChild('com_things'), row.getChild('text_name'), itemId, count);
  row.getChild('text_jp').text = String(nextBid);
  row.getChild('text_buy').text = String(priceAtOnce);
  row.getChild('btn_gz').setPage('button', isWatched);
  const onTap = (name: 'btn_jp' | 'btn_buy' | 'btn_gz', action: () => void) => {
    const button = row.getChild(name);
    // Rows are reused: remove the action for the previous listing.
    button.offAll(row);
    button.onClick(row, action);
  };
  const ask = (type: Offer, price: number) => openPanel(PanelManageIdx.AUCTION_BUYTIPS, { type, auctionUid, price });
  onTap('btn_jp', () => ask(Offer.BID, nextBid));
  onTap('btn_buy', () => ask(Offer.BUY, priceAtOnce));
  onTap('btn_gz', () => AuctionLogic.sendFocusOnAuctionItem(auctionUid));
}

/** State of a listing for the player: whether he can bid, leads, was outbid, has won or has lost. */
function stateOf(listing: AuctionInfoClass): ListingState {
  const hasBiddingBegun = CharData.time > AuctionData.inst.AuctionEstimatedTime;
  if (!hasBiddingBegun) return ListingState.BEFORE_BIDDING;
  const hasPlayerBid = AuctionData.inst.BAuctionUid.has(listing.auctionUid);
  if (!hasPlayerBid) {
    if (listing.isOver) return ListingState.OVER;
    return listing.auctionPlayerUid ? ListingState.OTHER_LEADS : ListingState.WITHOUT_BIDS;
  }
  const isPlayerFirst = listing.auctionPlayerUid === CharData.playerUid;
  if (listing.isOver) return isPlayerFirst ? ListingState.PLAYER_HAS_WON : ListingState.PLAYER_HAS_LOST;
  return isPlayerFirst ? ListingState.PLAYER_LEADS : ListingState.PLAYER_WAS_OUTBID;
}

/**
 * Sorts by quality, best first. Listings in `lastOnes` come last. Listings that end while the page is open keep their
 * place, so that taps hit the right row.
 */
export function inOrder(listings: readonly AuctionInfoClass[], lastOnes: ReadonlySet<number>): AuctionInfoClass[] {
  const isLast = ({ auctionUid }: AuctionInfoClass) => Number(lastOnes.has(auctionUid));
  return [...listings].sort((a, b) => isLast(a) - isLast(b) || b.itemTM.quality - a.itemTM.quality);
}

/** Draws an item in its slot, and its name in the colour of its quality. */
export function drawThing(
  slot: UiOf<'Common/Com_Slot_Default'>,
  name: UiText,
  id: number | string,
  count: number,
): void {
  const item = itemRow(id);
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_ITEM}:${id}:${count}`);
  name.text = item?.name ?? '';
  name.color = ResConfig.getTxtQulityColor(item?.quality ?? 1);
}

/** Item id and count from "type:id:count". Some servers separate the parts by commas. */
export function thingOf(text: string): [id: string, count: number] {
  const [, id = '0', count = '1'] = text.split(/[:,]/);
  return [id, Number(count)];
}
