/*
 * Drives the server mission window through its tab list and checks when the open page is left
 * alone and when it is opened anew, judged by scroll position and requests sent.
 */
import { expect, it, vi } from 'vitest';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { CrossServiceRank } from '../CrossServiceRank';
import { startPanels } from '../../ui/framework/testing/panels';
import '../register';
import '../../player/testing/player';
import { ServerMission } from './ServerMission';
import { partOf } from '../../core/testing/partOf';

it('a page opens with its lists at the top; a tap on the tab of the open page changes nothing', () => {
  startPanels();
  catchRequests();
  vi.spyOn(ActivityLogic.inst, 'getDataByDefineType').mockImplementation((type) =>
    type === ActivityDefineType.CROSSSERVICE_COMPETING ? partOf({ startTime: 0, endTime: 9e9 }) : null,
  );
  const panel = new ServerMission();
  panel.onDisplay();
  const tap = (tab: number) => {
    // `choose` reads the selected index when the event arrives, so the index has to be set first.
    panel.view.getChild('lst_tab').selectedIndex = tab;
    panel.view.getChild('lst_tab').event('clickitem');
  };
  const page = panel.m_comActivity as CrossServiceRank;
  const players = page.view.getChild('lst_rank_personal');
  page.view.getChild('lst_tab').selectedIndex = 1;
  page.view.getChild('lst_tab').event('clickitem');
  players.scrollToView(50);
  const requestsBefore = sent.length;
  const at = players.scrollPane!.posY;
  tap(0);
  // `at > 0` proves that the list had really scrolled; otherwise two equal positions of 0 would
  // also pass.
  expect([at > 0, players.scrollPane!.posY, sent.length]).toEqual([true, at, requestsBefore]);
  // Pages are kept while the mode stays the same, so `players` still belongs to the page that the
  // second tap reopens.
  tap(1);
  tap(0);
  expect(players.scrollPane!.posY).toBe(0);
});
