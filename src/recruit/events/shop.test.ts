/*
 * Opens the exchange shop with a given amount of gold, clicks the buy button of its first row and
 * compares the requests sent with the window shown. Gold for one exchange sends the request at
 * once, while gold for two opens a window first and sends nothing yet.
 */
import { expect, it } from 'vitest';
import { runActivity } from '../../activity/testing/runActivity';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import '../../player/testing/player';
import { childAt, isShown, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../../activity/register';
import '../register';

const CALL_OF_HEROES = 33;
const PRICE = 30;

it.each([
  [PRICE, [1001], false],
  [2 * PRICE, [], true],
])('with %i gold, an exchange that the server marks as claimable still costs its price', async (gold, sends, asks) => {
  await loadPanelCode();
  const world = startPanels({}, { getResValue: () => gold });
  catchRequests();
  // Both cases share this list, so requests left from the case before would be counted too.
  sent.length = 0;
  runActivity(CALL_OF_HEROES, { mapItem: new Map([[1, { id: 1, status: 1, leftNum: 10 }]]) });
  openPanel(P.ACTIVITY_HERO_RECRUIT_SHOP, { activityId: CALL_OF_HEROES, type: 1 });
  world.advance(300);
  childAt(rowOf(viewOf(P.ACTIVITY_HERO_RECRUIT_SHOP), 'lst_shop', 0), 'btn_buy').dispatch('click');
  world.advance(300);
  // Requests without an `awardId` drop out here.
  expect(sent.flatMap(([, { awardId }]) => awardId ?? [])).toEqual(sends);
  expect(isShown(P.HOLIDAY_CHANGE_WND)).toBe(asks);
  ManageBasis.PanelManage.hidePanel(P.HOLIDAY_CHANGE_WND);
});
