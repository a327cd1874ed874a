import { expect, it } from 'vitest';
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
import { ActivityDiligence } from './ActivityDiligence';

it('opens the stage with a reward after the first reply of the server, and does not change it later', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  Object.assign(ManageBasis, { ActivityLogic: ActivityLogic.inst });
  const roads = new ActivityDiligence();
  const [{ id: type }] = Roads.openTypes();
  const red: number[] = [1];
  Roads.getTabRed = (_type, tab) => red.includes(tab);
  Roads.getMaxTab = () => 3;
  const stage = () => {
    world.advance(100);
    return childAt<UiList>(roads.m_comBase, 'lst_class').selectedIndex + 1;
  };
  runActivity(16);
  roads.onDisplay(Object.assign(new ActivityParam(), { defaultActID: 16, tab: type }));
  const told = [stage()];
  for (const waiting of [2, 3]) {
    red[0] = waiting;
    Roads.recvCultivateGetResp({ cultivateInfos: {} });
    told.push(stage());
  }
  expect(told).toEqual([1, 2, 2]);
});
