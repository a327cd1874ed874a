/*
 * Checks how the contest windows react to server replies. Replies go straight into the receivers
 * of `GodOfWarLogic`, which store them in `GodOfWarData` and raise the events that the open
 * windows listen to. `GodOfWarData` is shared state, so the order of the replies within a test
 * matters.
 */
import { expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import '../../player/testing/player';
import { decode, encode, Proto } from '../../proto/Proto';
import { isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../contestRegister';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';

const INFO = 'ProtoClash.ClashGetBaseInfoResp';
const inSeason = (season: number) =>
  GodOfWarLogic.recvGetGodOfWarInfo(
    decode(INFO, encode(INFO, { season, nextRefreshTime: Math.floor(CharData.time) + 1000 })),
  );

/**
 * The season and the opponent must be set before the panel opens, because `onDisplay` returns
 * false without them.
 */
async function meetOpponent() {
  await loadPanelCode();
  startPanels();
  catchRequests();
  inSeason(5);
  GodOfWarData.inst.initEnemy(decode('ProtoClash.ClashMatchPlayerResp', new Uint8Array()));
  openPanel(P.GODOFWAR_MATCHEND);
}

it('the team button is enabled once the server has sent the teams', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  openPanel(P.GODOFWAR);
  const setUp = viewOf(P.GODOFWAR).getChild('btn_arrangment');
  expect(setUp.touchable).toBe(false);
  inSeason(5);
  expect(setUp.touchable).toBe(true);
});

it('a new season closes the window of an opponent from the last one', async () => {
  await meetOpponent();
  inSeason(5);
  expect(isShown(P.GODOFWAR_MATCHEND)).toBe(true);
  // Season 6 replaces 5, which drops the opponent, and no fight is being shown, so
  // `closeAfterSeason` closes the window.
  inSeason(6);
  expect(isShown(P.GODOFWAR_MATCHEND)).toBe(false);
});

it('a match reply that arrives after a reconnection is shown, and the match cannot be sent again', async () => {
  await meetOpponent();
  // The failure clears `IS_PLAY_BATTLE_ANI`; the late reply makes `playFights` set it again.
  GameEventManager.event(GameEventType.REQUEST_FAILED, [Proto.API.ProtoClash_ClashBattleReq, -1]);
  GodOfWarLogic.recvClashBattleResp({ winValid: [1, 2, 1], addScore: 5 });
  // Without an opponent, only that flag keeps `closeAfterSeason` from closing the window.
  GodOfWarData.inst.enemyInfo = null;
  inSeason(5);
  expect([isShown(P.GODOFWAR_MATCHEND), viewOf(P.GODOFWAR_MATCHEND).getChild('btn_complete').enabled]).toEqual([
    true,
    false,
  ]);
});
