/*
 * Feeds replies straight into `InstanceDWLogic.recvGetInfo` and checks which windows are shown and
 * which requests go out. The bare import of `./register` matters, since it registers the panels
 * that the tests open.
 */
import { expect, it } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import '../../player/testing/player';
import { decode, Proto } from '../../proto/Proto';
import { isShown, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { InstanceDWLogic } from './InstanceDWLogic';
import './register';

it('a message tells the player that he was removed from a team, but not when the team has won', async () => {
  await loadPanelCode();
  const world = startPanels();
  // With `uid` 0 the spread adds nothing, so the reply keeps its default values and stands for
  // having no team.
  const receiveTeam = (uid: number, hasWon = 0) => {
    const info = { uid, instId: 1, password: '', otherInfos: [`${CharData.playerUid},1001,Bert,100,${hasWon},60,0`] };
    InstanceDWLogic.recvGetInfo({
      ...decode('ProtoOrganize.OrganizeGetMainInfoResp', new Uint8Array()),
      ...(uid && { uid, info }),
    });
    world.advance(100);
  };
  // The won case comes first because both rounds share one world: a prompt left from the other
  // case could spoil the check that none is shown.
  for (const hasWon of [1, 0]) {
    receiveTeam(5, hasWon);
    openPanel(P.INSTANCE_DW_TEAM);
    world.advance(500);
    expect(isShown(P.INSTANCE_DW_TEAM)).toBe(true);
    receiveTeam(0);
    expect([isShown(P.INSTANCE_DW_TEAM), isShown(P.COMMON_PROMPT_TEXT)]).toEqual([false, !hasWon]);
  }
});

it('the list of teams is requested again after it was cleared', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  openPanel(P.INSTANCE_DW_TEAM_LIST, { passID: 1 });
  // Drops whatever opening the window has sent, so that only requests caused by the reply below
  // are compared.
  sent.length = 0;
  InstanceDWLogic.recvGetInfo(decode('ProtoOrganize.OrganizeGetMainInfoResp', new Uint8Array()));
  expect([isShown(P.INSTANCE_DW_TEAM_LIST), sent.map(([code]) => code)]).toEqual([
    true,
    [Proto.API.ProtoOrganize_OrganizeGetTabulationInfoReq],
  ]);
});
