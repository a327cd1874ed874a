/*
 * Runs the real page against simulated stages and replies, and reads the selected stage from the
 * drawn list. The reply is passed in by hand, which sets off the redraw that each step then
 * observes.
 */
import { expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { catchRequests } from '../../core/testing/sentRequests';
import type { UiList } from '../../engine/ui/UiList';
import { childAt, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../player/testing/player';
import '../../ui/widgets/register';
import { ActivityCultivateLogic as Roads } from '../ActivityCultivateLogic';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityParam } from '../ActivityParam';
import { runActivity } from '../testing/runActivity';
import { openTypes } from '../diligenceTracks';
import { ActivityDiligence } from './ActivityDiligence';

/** Stages with a reward to claim. */
const { red } = vi.hoisted(() => ({ red: [1] }));
// Vitest moves this call above the imports, so `red` has to come from `vi.hoisted`. The tests
// change its element in place, because the replacement reads that same array.
vi.mock('../diligenceTracks', async (load) => ({
  ...(await load<object>()),
  getTabRed: (_type: number, tab: number) => red.includes(tab),
  getMaxTab: () => 3,
}));

it('opens the stage with a reward after the first reply of the server, and does not change it later', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  Object.assign(ManageBasis, { ActivityLogic: ActivityLogic.inst });
  const roads = new ActivityDiligence();
  const [{ id: type }] = openTypes();
  const stage = () => {
    world.advance(100);
    return childAt<UiList>(roads.m_comBase, 'lst_class').selectedIndex + 1;
  };
  runActivity(16);
  roads.onDisplay(Object.assign(new ActivityParam(), { defaultActID: 16, tab: type }));
  const stages = [stage()];
  // The first reply finds stage 2 claimable and fixes the choice. At the second, stage 3 is
  // claimable instead, but the page stays on 2.
  for (const waiting of [2, 3]) {
    red[0] = waiting;
    Roads.recvCultivateGetResp({ cultivateInfos: {} });
    stages.push(stage());
  }
  expect(stages).toEqual([1, 2, 2]);
});
