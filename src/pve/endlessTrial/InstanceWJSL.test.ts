/*
 * Checks the endless trial window headlessly: the tests feed replies to `InstanceWJSLLogic` by
 * hand or change its `m_data`, let the simulated time in `world` pass, and then read what the
 * panel shows. The setup runs once, so `m_data` and the open panel carry over from test to test.
 * The first test creates both, and the following ones depend on it, so they must run in the
 * written order.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { catchRequests } from '../../core/testing/sentRequests';
import type { World } from '../../engine/testing/headless';
import '../../hero/register';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { PlayerLogic } from '../../player/PlayerLogic';
import { decode, encode } from '../../proto/Proto';
import { opensPanel } from '../../ui/framework/panelRequests';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';
import { partOf } from '../../core/testing/partOf';

Object.assign(ManageBasis.classes, { PlayerHeadFrameLogic });

let world: World;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = partOf({ isConnected: () => true, canSend: () => true });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
});

it('opens when the data arrives, if it was requested before', () => {
  const shown = () => {
    world.advance(300);
    return ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_WJSL);
  };
  openPanel(PanelManageIdx.INSTANCE_WJSL);
  // Without `m_data`, `onDisplay` returns false, but it has left a one-time listener for
  // INSTANCE_WJSL_UPDATE that opens the panel again.
  expect(shown()).toBe(false);
  // An empty message decodes to default values, so `curPass` becomes 0. That is enough to open the
  // window, but `update` finds no current stage yet and draws nothing.
  InstanceWJSLLogic.recvGetInfo(decode('ProtoCampaign.CampaignEndlessInfoResp', new Uint8Array()));
  expect(shown()).toBe(true);
});

it('updates the number of resets when the VIP level rises', () => {
  const resets = () => {
    world.advance(100);
    return ManageBasis.PanelManage.getPanelById(PanelManageIdx.INSTANCE_WJSL)!.view.getChild('text_resetcount').text;
  };
  // Gives the window a current stage. With `curPass` and `maxPass` both 0, `update` would return
  // before drawing.
  InstanceWJSLLogic.m_data!.curPass = 1;
  GameEventManager.event(GameEventType.INSTANCE_WJSL_UPDATE);
  const before = resets();
  // No update event is fired by hand after this, so the label must follow the VIP attribute by
  // itself.
  PlayerLogic.dealSyncLocalAttr({ attrs: { [SysGameConfig.PLAYER_ATTR_VIPLV]: 9 } } as never);
  expect([before, resets()]).toEqual(['Resets left: 3', 'Resets left: 12']);
});

it('keeps the page that the player has opened until his current stage moves to another page', () => {
  const { m_data } = InstanceWJSLLogic;
  const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.INSTANCE_WJSL)!;
  const firstAfter = (curPass: number) => {
    m_data!.curPass = curPass;
    GameEventManager.event(GameEventType.INSTANCE_WJSL_UPDATE);
    return panel.view.getChild('lst_content').rowAt(0)?.name;
  };
  panel.view.getChild('btn_right').fireClick();
  // The calls run from left to right. Stage 2 is still on the first page, so the opened second
  // page stays (first row 11). Stage 21 moves the window to the third page, and stage 1 moves it
  // back to the first.
  expect([firstAfter(2), firstAfter(21), firstAfter(1)]).toEqual(['endless_11', 'endless_21', 'endless_1']);
});

it('survives a logout while the ranking is scrolling', () => {
  // Twenty rows, so that index 19 exists as a target for the scrolling below.
  const lords = Array.from({ length: 20 }, (_, i) => ({ playerUID: i + 1, name: '', maxPass: 1, strHead: '' }));
  Object.assign(InstanceWJSLLogic.m_data!, { aryRank: lords, curPass: 1 });
  GameEventManager.event(GameEventType.INSTANCE_WJSL_UPDATE);
  world.advance(100);
  const list = ManageBasis.PanelManage.getPanelById(PanelManageIdx.INSTANCE_WJSL)!.view.getChild('lst_rank');
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  list.scrollToView(19, true);
  const { m_data } = InstanceWJSLLogic;
  // `clearData` sets the same field to null at logout. The scrolling continues while there is no
  // progress to read.
  InstanceWJSLLogic.m_data = null;
  world.advance(1000);
  // The later tests open the window again, which `onDisplay` refuses without progress.
  InstanceWJSLLogic.m_data = m_data;
  expect(errors).not.toHaveBeenCalled();
});

it('reminds the player of god beasts on leaving until he ticks "Do not remind me", also if he then closes the box with the cross', () => {
  vi.spyOn(CharData, 'godBeastCanUpTimes').mockReturnValue(true);
  const { PanelManage } = ManageBasis;
  // The spy only records: `showPanel` still runs, so the message box really opens and can be
  // clicked.
  const opened = vi.spyOn(PanelManage, 'showPanel');
  const leave = () => {
    openPanel(PanelManageIdx.INSTANCE_WJSL);
    // Forgets the calls made while the window opened, so that only panels opened by leaving it are
    // counted.
    opened.mockClear();
    PanelManage.getPanelById(PanelManageIdx.INSTANCE_WJSL)!.closeInterfaceAndRestore();
    return opened.mock.calls.map(([id]) => id);
  };
  // The first round closes the box without a tick, so the second round must see the reminder
  // again. The second round ticks before using the cross, so the last `leave()` opens nothing.
  for (const ticks of [false, true]) {
    expect(leave()).toEqual([PanelManageIdx.COMMON_MESSAGEBOX]);
    const [{ com }] = PanelManage.getPanelById(PanelManageIdx.COMMON_MESSAGEBOX)!.BoxShowMap.values();
    if (ticks) com.getChild('butn_check').dispatch('click');
    com.getChild('com_window').getChild('btn_close').dispatch('click');
  }
  expect(leave()).toEqual([]);
});

it('opens the full ranking with its own reply only', () => {
  ManageBasis.LegionLogic = partOf({ formatLegionFlagName: (name: string) => name });
  const { PanelManage } = ManageBasis;
  openPanel(PanelManageIdx.INSTANCE_WJSL);
  PanelManage.getPanelById(PanelManageIdx.INSTANCE_WJSL)!.view.getChild('btn_more').fireClick();
  const name = 'ProtoCampaign.CampaignEndlessRankResp';
  const opens = (context: unknown) => {
    // Stands in for the request being answered. It must be set while `recvGetRank` runs, because
    // the update event fired there asks `mayOpenPanel`.
    Requests.answered = context;
    // One row is needed: with an empty ranking, `m_isViewMoreRank` is false even for the right
    // reply.
    InstanceWJSLLogic.recvGetRank(decode(name, encode(name, { allRank: [{ name: 'Anna' }] })));
    Requests.answered = undefined;
    world.advance(300);
    return PanelManage.IsPanelShow(PanelManageIdx.COMMON_RANKING);
  };
  // The reply without a context comes first, because a ranking window that is already open would
  // hide a wrong opening.
  expect([opens(undefined), opens(opensPanel())]).toEqual([false, true]);
});
