/*
 * Plays a whole coin game through the real window on a simulated clock, reading the seconds left
 * from the view and the final request from the caught ones.
 */
import { expect, it } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TimeUtil } from '../../core/TimeUtil';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { stage } from '../../engine/Stage';
import { loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { runActivity } from '../testing/runActivity';

const COINS = 34;
const PANEL = PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP;

it('pauses the game while the browser page is hidden, and continues it after the device has slept', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  runActivity(COINS);
  const began = TimeUtil.curStimeStamp;
  openPanel(PANEL, { tab: COINS });
  const left = () => Number(/\d+/.exec(viewOf(PANEL).getChild('text_time').text));
  world.advance(15_000);
  // About 48: three of the 15 seconds went to the countdown.
  const before = left();
  stage.setShown(false);
  for (let minute = 0; minute < 3; minute++) world.frame(60_000);
  stage.setShown(true);
  // `play` counts at most 500 ms per frame, so this hour costs no more than one displayed second.
  world.frame(3_600_000);
  expect([before > 40 && before < 60, left() >= before - 1]).toEqual([true, true]);
  world.advance(58_000);
  expect([left(), sent.length]).toEqual([0, 1]);
  // The request carries the time of opening, although the clock has moved on by over an hour.
  expect([sent[0][1].game, TimeUtil.curStimeStamp > began + 60]).toEqual([began, true]);
});
