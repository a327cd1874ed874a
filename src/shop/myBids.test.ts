/*
 * Checks that the list of the player's bids keeps its order while it is open, even when a lot on
 * it is sold to another player. The state goes into `AuctionData`, the sale arrives through the
 * handler of `AuctionLogic`, and the row names of the page are compared before and after.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { AuctionData } from './AuctionData';
import { AuctionLogic } from './AuctionLogic';
import { AuctionMyBid_Main } from './AuctionMyBid_Main';

const NOW = 1_700_000_000;
const OVER = 2;

beforeAll(() => {
  startPanels();
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
});

it('what somebody else buys keeps its row until the bids are opened anew', () => {
  const things = TemplateReader.getTemplateArray(TemplateReader.AUCTION_THINGS).slice(0, 3);
  const info = things.map(({ id }, i) => ({
    auctionUid: BigInt(i + 1),
    auctionId: id,
    auctionPlayerUid: 0n,
    price: 100,
    auctionStatus: 0,
  }));
  // The uids 1, 2 and 3 in the attention list are those given to `info` above. The auction runs
  // from 600 seconds before `NOW` to 600 after it.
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
  } as never);
  const page = new AuctionMyBid_Main();
  const rows = () => page.view.getChild('list_things').children.map(({ name }) => name);
  page.onDisplay();
  const before = rows();
  // Takes whichever lot the page put first, so the test does not depend on the initial order.
  const first = info.find(({ auctionUid }) => before[0] === `listing_${auctionUid}`)!;
  AuctionLogic.recvReturnAuctionItemInfo({
    auctionInfo: { ...first, auctionPlayerUid: 9n, auctionStatus: OVER },
    auctionEndTime: BigInt(NOW + 600),
  } as never);
  expect(rows()).toEqual(before);
  page.onHide();
  page.onDisplay();
  // Only hiding and showing the page sorts anew: the sold lot moves from the first place to the
  // last.
  expect(rows()).toEqual([...before.slice(1), before[0]]);
});
