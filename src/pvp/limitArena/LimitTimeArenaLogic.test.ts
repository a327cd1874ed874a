/*
 * Replies are handed straight to the receivers of `LimitTimeArenaLogic` or to
 * `LimitTimeArenaData`, without a server, and the tests then check stored values or the event that
 * was raised. All tests work on the same `LimitTimeArenaData.inst`, so values stay from one test
 * to the next, and each test first sets the ones it checks.
 */
import { expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import '../../player/testing/player';
import { decode } from '../../proto/Proto';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { ArenaStatus } from './limitArenaRules';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';
import { partOf } from '../../core/testing/partOf';

it('a push of the leaders does not change the points that rewards depend on', () => {
  // `recvRank` asks whether the ranking window is open before it stores the list. With `false`, a
  // push of the leaders does not request the whole ranking.
  ManageBasis.PanelManage = partOf({ IsPanelShow: () => false });
  LimitTimeArenaLogic.recvGetMyPointUp({ point: 500 });
  // Type 2 is not the whole ranking, so this counts as the leaders. Its `point` of 0 goes to
  // `m_rankPower`, and `m_point` must stay at 500.
  LimitTimeArenaLogic.recvRank({ rankList: [], myRank: 4, point: 0, type: 2 });
  expect(LimitTimeArenaData.inst.m_point).toBe(500);
});

it('the player keeps his place during a contest and loses it before the next one', () => {
  ManageBasis.PanelManage = partOf({ IsPanelShow: () => false });
  const info = decode('ProtoActivity.ActArenaGetInfoResp', new Uint8Array());
  const actArenaMyC = decode('ProtoActivity.ActArenaMyC', new Uint8Array());
  LimitTimeArenaLogic.recvRank({ rankList: [], myRank: 5, point: 0, type: 1 });
  // The order matters: the place 5 has to survive `RUNNING` before `PREPARING` sets it to 0.
  const places = [ArenaStatus.RUNNING, ArenaStatus.PREPARING].map((status) => {
    LimitTimeArenaData.inst.init({ ...info, status, actArenaMyC });
    return LimitTimeArenaData.inst.m_rank;
  });
  expect(places).toEqual([5, 0]);
});

it('the event for gained points contains the number of victories', () => {
  const hear = vi.fn();
  GameEventManager.on(GameEventType.ACT_LIMIT_ARENA_TARGE_POINTUP, hear, hear);
  // `updateBerth` announces points only if a side has both a player and points above 0. It adds
  // `wins` from `winCount`, not from the `info` text.
  const berth = { target: 'A', playerUid: 7n, heroTid: 1001, winCount: 3, info: 'A,8,10,7,10' };
  LimitTimeArenaLogic.recvGetTargetOrGroupUp(partOf({ atkGroupList: [], actArenaTargetC: berth }));
  expect(hear).toHaveBeenCalledWith(expect.objectContaining({ fPlayerId: 7, wins: 3 }));
});

it('easy victories do not add to the fatigue of a holder', () => {
  const { inst } = LimitTimeArenaData;
  vi.spyOn(TemplateReader, 'getGameConfig').mockImplementation((id) => (id === Setting.FATIGUE_SPANS ? '60,1' : '5'));
  const berth = { target: 'A', playerUid: 7n, heroTid: 1001, winTime: 0n, winCount: 3 };
  // Of 3 victories, 3 - 0 = 3 count in the first case and 3 - 2 = 1 in the second. At 5 for each,
  // that gives 15 and 5.
  const tired = [0, 2].map((easyWins) => {
    inst.initTargetInfo(partOf({ ...berth, easyWins }));
    return inst.getPLZByData(inst.m_targetList.get('A')!);
  });
  expect(tired).toEqual([15, 5]);
});
