/*
 * Checks how the page of bids, the prices and the purchase question react to the state of the
 * auction. The server time is fixed, `begin` installs three listings, and `change` passes an
 * update of one of them to the handler in `AuctionLogic`. The tests then look at row names, open
 * panels or computed prices. Each test calls `begin` first, because the updates refer to its
 * listings.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { AuctionData } from './AuctionData';
import { AuctionLogic } from './AuctionLogic';
import { AuctionMyBid_Main } from './AuctionMyBid_Main';
import { buyPrice } from './auctionRow';
import '../register';

const NOW = 1_700_000_000;
const OVER = 2;
const BID = 0;
const BUY = 1;

beforeAll(async () => {
  await loadPanelCode();
  startPanels();
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
});

const things = () => TemplateReader.getTemplateArray(TemplateReader.AUCTION_THINGS).slice(0, 3);

/**
 * Makes listings with the uids 1 to 3 that nobody leads. `state` is spread last, so a test can
 * override single fields, such as the end time.
 */
function begin(state: object = {}) {
  const info = things().map(({ id }, i) => ({
    auctionUid: BigInt(i + 1),
    auctionId: id,
    auctionPlayerUid: 0n,
    price: 100,
    auctionStatus: 0,
  }));
  AuctionData.inst.setState({
    auctionInfo: info,
    auctionStartTime: BigInt(NOW - 600),
    auctionEndTime: BigInt(NOW + 600),
    attentionAuctionUidStr: '1,2,3',
    bidingAuctionUidStr: '',
    joinAuctionPlayerUid: [],
    todayAuctionShare: 0,
    auctionType: 100,
    dayRewardsTime: 0n,
    ownBidCounts: 1,
    ...state,
  } as never);
  return info;
}

const change = (auctionInfo: ReturnType<typeof begin>[number]) =>
  AuctionLogic.recvReturnAuctionItemInfo({ auctionInfo, auctionEndTime: BigInt(NOW + 600) } as never);

it('a thing that another player buys keeps its row while the bids are open', () => {
  const info = begin();
  const page = new AuctionMyBid_Main();
  const rows = () => page.view.getChild('list_things').children.map(({ name }) => name);
  page.onDisplay();
  const before = rows();
  // Rows are sorted by quality, so the first one need not have uid 1; its name tells which listing
  // to change.
  const first = info.find(({ auctionUid }) => before[0] === `listing_${auctionUid}`)!;
  change({ ...first, auctionPlayerUid: 9n, auctionStatus: OVER });
  expect(rows()).toEqual(before);
  page.onHide();
  page.onDisplay();
  // Ended listings are noted when the page opens, so only reopening moves this one to the end.
  expect(rows()).toEqual([...before.slice(1), before[0]]);
});

it('a player who is outbid during the question does not pay more than the question said', () => {
  const [info] = begin();
  const [{ addprice, maxprice }] = things();
  vi.spyOn(CharData, 'isShortOfGold').mockReturnValue(false);
  vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(7);
  // `price` is the next bid, so the player's own leading bid is 100, and buying at once costs him
  // `maxprice - 100`.
  const own = { ...info, auctionPlayerUid: 7n, price: 100 + addprice };
  change(own);
  openPanel(PanelManageIdx.AUCTION_BUYTIPS, { type: BUY, auctionUid: 1, price: maxprice - 100 });
  // An update that leaves the price as it was must not close the question.
  change(own);
  expect(isShown(PanelManageIdx.AUCTION_BUYTIPS)).toBe(true);
  // Without the lead nothing is deducted, and the price rises to `maxprice`, above what the
  // question showed.
  change({ ...own, auctionPlayerUid: 9n, price: 100 + 2 * addprice });
  expect(isShown(PanelManageIdx.AUCTION_BUYTIPS)).toBe(false);
});

it.each([
  ['only the rest where his bid counts', 1, -100],
  ['the whole price where it does not', 0, 0],
])('shows the leading player %s', (_what, ownBidCounts, less) => {
  const [info] = begin({ ownBidCounts });
  const [{ addprice, maxprice }] = things();
  vi.spyOn(CharData, 'playerUid', 'get').mockReturnValue(7);
  change({ ...info, auctionPlayerUid: 7n, price: 100 + addprice });
  expect(buyPrice(AuctionData.inst.listingOf(1)!)).toBe(maxprice + less);
});

it('treats an auction as over at its end, even if the server still sends its type', () => {
  // Only the end time differs from the defaults; `auctionType` is still sent as 100.
  begin({ auctionEndTime: BigInt(NOW - 1) });
  expect(AuctionData.inst.auctionType).toBe(0);
});

it('turning off the question about bids does not turn off the question about buying', () => {
  begin();
  vi.spyOn(CharData, 'isShortOfGold').mockReturnValue(false);
  const bid = vi.spyOn(AuctionLogic, 'sendBiddingAuctionItem').mockImplementation(() => {});
  const open = (type: number, price: number) => {
    openPanel(PanelManageIdx.AUCTION_BUYTIPS, { type, auctionUid: 1, price });
    return isShown(PanelManageIdx.AUCTION_BUYTIPS);
  };
  expect(open(BID, 100)).toBe(true);
  const view = viewOf(PanelManageIdx.AUCTION_BUYTIPS);
  view.getChild('butn_check').selected = true;
  view.getChild('butn_ok_ltx').event('click');
  // The second bid goes out without a question, while buying still opens the window.
  expect([open(BID, 500), open(BUY, 400)]).toEqual([false, true]);
  expect(bid.mock.calls).toEqual([
    [1, 100],
    [1, 500],
  ]);
});
