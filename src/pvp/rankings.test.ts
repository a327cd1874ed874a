import { beforeAll, expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { catchRequests } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { childAt, loadPanelCode, startPanels, viewOf } from '../ui/framework/testing/panels';
import './arenaRegister';
import './contestRegister';
import './limitArenaRegister';

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
});

it.each([
  [P.ARENA_RANK, 'lst_player'],
  [P.PANTHEON_RANK, 'lst_rank'],
  [P.LIMIT_TIME_ARENA_RANK, 'lst_usersall'],
])('ranking %i opens at the first place again', (panel, name) => {
  const open = () => {
    openPanel(panel, { tab: 1 } as never);
    world.advance(500);
    return childAt<UiList>(viewOf(panel), name).scrollPane!;
  };
  const pane = open();
  pane.posY = pane.maxY;
  ManageBasis.PanelManage.hidePanel(panel);
  world.advance(500);
  expect([pane.posY > 0, open().posY]).toEqual([true, 0]);
});
