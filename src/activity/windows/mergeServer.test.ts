/*
 * Runs the window `ActivityCsPayOneDay` opens with `PANEL` against a mocked server clock and a
 * mocked pending-request flag. The test first reads the list of targets, then steps second by
 * second past the end of the activity to see when the window closes.
 */
import { expect, it, vi } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { catchRequests } from '../../core/testing/sentRequests';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import { childAt, isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../player/testing/player';
import '../../ui/widgets/register';
import '../register';
import type { ActivityPage } from '../ActivityPage';
import { runActivity } from '../testing/runActivity';

const PANEL = PanelManageIdx.ACTIVITY_CS_PAY_ONE_DAY;
const THANKS = 87;

it('shows the first targets until the server sends some, and closes after the end once no claim is pending', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  const now = vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(1000);
  runActivity(THANKS, { startTime: 500, endTime: 1100 });
  openPanel(PANEL, { tab: THANKS });
  // The window adds its page to the view each time it is displayed, so the page is the last child.
  const page = viewOf(PANEL).children.at(-1) as ActivityPage;
  expect(childAt<UiList>(page.m_comBase, 'lst_item').numItems).toBe(3);
  // Fires the one-second timer by hand, then lets 1000 ms pass so that a closing window is gone
  // before the result is read.
  const second = () => {
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    world.advance(1000);
    return isShown(PANEL);
  };
  expect(second()).toBe(true);
  // The clock now equals `endTime`, so the activity is over and only the pending request keeps the
  // window open.
  now.mockReturnValue(1100);
  const isWaiting = vi.spyOn(Requests, 'isWaiting', 'get').mockReturnValue(true);
  expect(second()).toBe(true);
  isWaiting.mockReturnValue(false);
  expect(second()).toBe(false);
});
