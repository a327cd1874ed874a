/*
 * Opens ranking windows and other contest windows in a simulated world and checks what they show
 * and which requests they send. The imports without names run the registrations that the windows
 * need. All tests share one world, the data singletons and the list `sent`, so a test that changes
 * shared state can affect those after it.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { FunctionManage } from '../core/FunctionManage';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import type { UiList } from '../engine/ui/UiList';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { childAt, isShown, loadPanelCode, startPanels, viewOf } from '../ui/framework/testing/panels';
import { ArenaData } from './arena/ArenaData';
import { CrossSettlementLogic } from './season/CrossSettlementLogic';
import { LimitTimeArenaLogic } from './limitArena/LimitTimeArenaLogic';
import './arena/arenaRegister';
import './contestRegister';
import './limitArena/limitArenaRegister';
import { PantheonData } from './pantheon/PantheonData';
import { partOf } from '../core/testing/partOf';
import './register';

const { API } = Proto;
Object.assign(ManageBasis.classes, { PlayerHeadFrameLogic });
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
])('ranking %i opens scrolled to the first place', (panel, name) => {
  const open = () => {
    openPanel(panel, { tab: 1 });
    world.advance(500);
    return childAt<UiList>(viewOf(panel), name).scrollPane!;
  };
  const pane = open();
  // Scrolls to the end, so that a position kept from the first opening would show in the second.
  pane.posY = pane.maxY;
  ManageBasis.PanelManage.hidePanel(panel);
  world.advance(500);
  // `pane.posY` is read before `open()` runs again. It must be above 0, otherwise the list was too
  // short to scroll and the 0 after it would prove nothing.
  expect([pane.posY > 0, open().posY]).toEqual([true, 0]);
});

it('players without a rank are not in the ranking of a temple', () => {
  const told = (playerUid: bigint, rank: number) => ({ playerUid, infos: [{ templeId: 1, score: rank, rank }] });
  // Player 7 has rank 0 and is left out. The second message adds player 8 behind player 9 instead
  // of replacing the first.
  PantheonData.inst.setRankInfo(partOf({ infos: [told(7n, 0), told(9n, 1)] }));
  PantheonData.inst.setRankInfo(partOf({ infos: [told(8n, 2)] }));
  expect(PantheonData.inst.ranking(1).map(({ playerUid }) => playerUid)).toEqual([9, 8]);
});

it("temples before the one named by the server are closed, whatever the client's calendar says", () => {
  // The start lies far in the future, so only `templeId` 3 can tell that temple 2 is over.
  PantheonData.inst.setSeasonInfo(partOf({ templeId: 3, seasonOpenTime: 9n ** 15n }));
  expect(PantheonData.inst.getPantheonEnd(2)).toBe(true);
});

it('the open ranking of the berth contest requests all places when the leaders change', () => {
  openPanel(P.LIMIT_TIME_ARENA_RANK);
  world.advance(500);
  // Drops the requests that opening the window has sent. The imported list must be emptied in
  // place, as an import cannot be assigned.
  sent.length = 0;
  const leaders = { rankList: [], myRank: 0, point: 0, type: 2 };
  LimitTimeArenaLogic.recvRank(leaders);
  // Some servers send only the leaders even as a reply: another request would lead to an endless loop.
  Requests.answered = false;
  LimitTimeArenaLogic.recvRank(leaders);
  Requests.answered = undefined;
  expect(sent).toEqual([[API.ProtoActivity_ActArenaGetRankReq, {}]]);
});

it("the reports of the best players open at the first unseen stage, otherwise at the player's own", () => {
  const fought = (battTime: number) => [{ battTime, attackHeroInfo: [], defenseHeroInfo: [] }] as never;
  const open = () => {
    openPanel(P.ARENA_DF_REPORT);
    world.advance(500);
    const page = viewOf(P.ARENA_DF_REPORT).getController('c_grade').selectedIndex;
    ManageBasis.PanelManage.hidePanel(P.ARENA_DF_REPORT);
    world.advance(500);
    return page;
  };
  // Only stage 3 has a report, which is page 2 counted from 0. The first opening makes it seen, so
  // the second falls back to the player's own stage.
  ArenaData.battleDFReport = new Map([[3, fought(5)]]);
  expect([open(), open()]).toEqual([2, ArenaData.stage - 1]);
  ArenaData.inst.clearData();
});

it('the season result opens after a notice that had held it back', () => {
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  CrossSettlementLogic.inst.crossShowState = true;
  const { PanelManage } = ManageBasis;
  // Pretends that the level-up window, and no other, is on the screen while the result tries to
  // open.
  const openNotice = vi.spyOn(PanelManage, 'IsPanelShow').mockImplementation((id) => id === P.PLAYER_UPLEVEL);
  openPanel(P.COMMON_CROSS_SETTLEMENT);
  // The notice is gone from here on, but the result stays hidden until `RestorePanelConflicts`
  // runs.
  openNotice.mockRestore();
  expect(isShown(P.COMMON_CROSS_SETTLEMENT)).toBe(false);
  PanelManage.RestorePanelConflicts(P.FUNCTION_OPEN);
  expect(isShown(P.COMMON_CROSS_SETTLEMENT)).toBe(true);
});
