/*
 * Simulates two logins in one session and checks that each adds exactly one request for the arena
 * data.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { catchRequests, connection, sent } from '../../core/testing/sentRequests';
import { startHeadless } from '../../engine/testing/headless';
import { Proto } from '../../proto/Proto';
import { ArenaLogic } from './ArenaLogic';

afterEach(() => ArenaLogic.clearData());

it('requests the arena data after each login, also after a reconnection', () => {
  const world = startHeadless();
  catchRequests();
  Object.assign(ManageBasis, { GameSocket: connection });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // Called once, before the first login event; both rounds of the loop depend on this single call.
  ArenaLogic.receiveLogin();
  for (const logins of [1, 2]) {
    GameEventManager.event(GameEventType.LOGIN_REGISTER_SUCCESS);
    world.frame(DELAY_SEND_MSG.JJc + 1);
    world.frame(1);
    // The list of sent requests grows across the rounds: one code after the first login, two after
    // the second. A missing or doubled request fails here.
    expect(sent.map(([code]) => code)).toEqual(Array(logins).fill(Proto.API.ProtoCampaign_CampaignArenaInfoReq));
  }
});
