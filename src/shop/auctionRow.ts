import { GameDataConfig } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiText } from '../engine/ui/UiText';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { ComSlot } from '../ui/widgets/ComSlot';
import { AuctionData } from './AuctionData';
import type { AuctionInfoClass } from './AuctionInfoClass';
import { AuctionLogic } from './AuctionLogic';
import { restPrice } from './auctionRules';

const BID = 0;
const BUY = 1;

/** Price for buying the item at once. If the player leads and `ownBidCounts` is set, his bid is deducted. */
export function buyPrice({ auctionTM, auctionPlayerUid, isOver, paid }: AuctionInfoClass): number {
  const leads = !isOver && auctionPlayerUid === CharData.playerUid;
  return restPrice(auctionTM, leads && AuctionData.inst.ownBidCounts ? paid : 0);
}

/** Draws a listing with its buttons to bid, to buy at once and to watch. */
export function drawListing(row: UiOf<'Auction/listing'>, listing: AuctionInfoClass): void {
  const { auctionUid, price, auctionTM } = listing;
  const { itemId, num } = auctionTM;
  const priceNow = buyPrice(listing);
  row.name = `listing_${auctionUid}`;
  row.setPage('c_zt', AuctionData.inst.stateOf(listing));
  drawThing(row.getChild('com_things'), row.getChild('text_name'), itemId, num);
  row.getChild('text_jp').text = String(price);
  row.getChild('text_buy').text = String(priceNow);
  row.getChild('btn_gz').setPage('button', AuctionData.inst.AAuctionUid.has(auctionUid));
  const act = (name: 'btn_jp' | 'btn_buy' | 'btn_gz', then: () => void) => {
    const button = row.getChild(name);
    button.offAll(row);
    button.onClick(row, then);
  };
  act('btn_jp', () => openPanel(PanelManageIdx.AUCTION_BUYTIPS, { type: BID, auctionUid, price }));
  act('btn_buy', () => openPanel(PanelManageIdx.AUCTION_BUYTIPS, { type: BUY, auctionUid, price: priceNow }));
  act('btn_gz', () => AuctionLogic.sendFocusOnAuctionItem(auctionUid));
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
