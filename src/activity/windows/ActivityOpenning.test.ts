/*
 * Checks that an open notice closes by itself once its event ends. Each case brings one function
 * that sets up the running event and one that ends it.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { HOUR } from '../../core/day';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { AuctionData } from '../../shop/auction/AuctionData';
import { isShown, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import { CityData } from '../../worldmap/CityData';
import '../../ui/widgets/register';
import '../../worldmap/register';
import '../register';

/**
 * Without its last two digits, 10001 gives 100, the `auctionType` set below.
 */
const AUCTION = 10001;
const SIEGE = 4201;
const NOON = TimeUtil.getMidNightTime(1_700_000_000) + 12 * HOUR;

beforeAll(loadPanelCode);

it.each<[string, number, () => void, () => void]>([
  [
    'an auction',
    AUCTION,
    () => Object.assign(AuctionData.inst, { auctionType: 100, AuctionEstimatedTime: NOON }),
    () => (AuctionData.inst.auctionType = 0),
  ],
  [
    'a siege',
    SIEGE,
    () => vi.spyOn(CityData.inst, 'getEliteSiege').mockReturnValue(true),
    () => vi.spyOn(CityData.inst, 'getEliteSiege').mockReturnValue(false),
  ],
])('shows the notice of %s until the event is over', (_, ActivityNowID, begin, end) => {
  const world = startPanels();
  // The mocked time stays one minute before noon, so the auction's estimated time is never reached
  // and only `end` changes the outcome.
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(NOON - 60);
  begin();
  openPanel(P.ACTIVITY_OPENING, { ActivityNowID });
  // Gives `UpData`, which repeats every 400 ms, time to run.
  world.advance(1000);
  expect(isShown(P.ACTIVITY_OPENING)).toBe(true);
  end();
  world.advance(1000);
  expect(isShown(P.ACTIVITY_OPENING)).toBe(false);
});
