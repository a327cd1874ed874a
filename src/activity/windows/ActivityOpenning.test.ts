import { expect, it } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { AuctionData } from '../../shop/AuctionData';
import { isShown, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';

const AUCTION = 10001;

it('tells of an auction until that is over', async () => {
  await loadPanelCode();
  const world = startPanels();
  Object.assign(AuctionData.inst, { auctionType: 100, AuctionEstimatedTime: 1_700_000_000 });
  openPanel(P.ACTIVITY_OPENING, { ActivityNowID: AUCTION });
  world.advance(1000);
  expect(isShown(P.ACTIVITY_OPENING)).toBe(true);
  AuctionData.inst.auctionType = 0;
  world.advance(1000);
  expect(isShown(P.ACTIVITY_OPENING)).toBe(false);
});
