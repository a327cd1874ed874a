/*
 * Displays the page with a frozen clock and checks that the card's text follows from `buyTime`,
 * whatever the status of the packs.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { DAY } from '../../core/day';
import { CharData } from '../../player/CharData';
import { startPanels, table } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityParam } from '../ActivityParam';
import { ActivityPayDiscount } from './ActivityPayDiscount';
import { runActivity } from '../testing/runActivity';

const PLAN = 65;
const NOW = 1_700_000_000;

beforeAll(() => {
  startPanels({ Language: table('id name', [108302, 'Offer'], [108304, '{s1}/{s2}']) });
  // Fixes the time, so that `buyTime` can be given as an offset from it.
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(NOW);
});

// Part days count as whole: 3.5 becomes 4 of 7, and 13.5 becomes 14, which needs two cards of 7.
// An expired card shows the offer.
it.each([
  ['no card', -DAY, WAITING, 'Offer'],
  ['a card with packs to claim', 3.5 * DAY, CLAIMABLE, '4/7'],
  ['a card whose packs of the day are taken', 3.5 * DAY, CLAIMED, '4/7'],
  ['two cards', 13.5 * DAY, CLAIMED, '14/14'],
])('shows the days left for %s', (_name, left, status, text) => {
  runActivity(PLAN, {
    mapItem: new Map([1, 2, 3, 4].map((id) => [id, { status }])),
    mapOtherInfo: { buyTime: NOW + left },
  });
  const page = new ActivityPayDiscount();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: PLAN }));
  expect(page.view.getChild('com_card').getChild('text_tip').text).toBe(text);
});
