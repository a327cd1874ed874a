import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Proto } from '../../proto/Proto';

const { API } = Proto;
const REPLIES = [
  API.ProtoWorldBoss_WorldBossInitReq,
  API.ProtoWorldBoss_WorldBossGetRewardReq,
  API.ProtoWorldBoss_WorldBossFirstDayInfoReq,
  API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq,
] as const;

/** Calls `changed` whenever a boss fight may have begun or ended. */
export function onBossChange(caller: object, changed: () => void): void {
  for (const code of REPLIES) GameEventManager.onMsg(code, caller, changed);
  GameEventManager.on(GameEventType.ACTIVITY_RESULTINFO_UPDATE, caller, changed);
  GameEventManager.on(GameEventType.ACTIVITY_UPDATE, caller, changed);
  // Checks every second, because the boss may leave without a message from the server.
  GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, caller, changed);
}
