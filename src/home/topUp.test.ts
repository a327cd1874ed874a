/*
 * Checks which window opens when a resource is requested, depending on whether the player has
 * enough of it. Both cases ask for the same panel.
 */
import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { BagData } from '../items/BagData';
import { ShopLogic } from '../shop/ShopLogic';
import { isShown, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import { PanelManage } from '../ui/framework/PanelManage';
import '../ui/widgets/register';
import './register';

const SILVER = 10002;

beforeAll(async () => {
  await loadPanelCode();
  // The player owns 500 of each resource, so a need of 800 leaves 300 missing, while a need of 0
  // is already covered.
  startPanels({}, { getResValue: () => 500 });
  Object.assign(ManageBasis.classes, { BagData, ShopLogic });
});

it.each([
  ['shows the packs for a missing resource', 800, Idx.BUILD_RESOURCE_ADD_WND],
  ['shows the warehouse if nothing is missing', 0, Idx.WAREHOUSE_DLG],
])('%s', (_what, needResValue, panel) => {
  // Without this, a panel left open by the previous case would also pass the `isShown` filter.
  PanelManage.inst.hideAllNoMainUI();
  openPanel(Idx.BUILD_RESOURCE_ADD_WND, { needResType: SILVER, needResValue });
  expect([Idx.BUILD_RESOURCE_ADD_WND, Idx.WAREHOUSE_DLG].filter(isShown)).toEqual([panel]);
});
