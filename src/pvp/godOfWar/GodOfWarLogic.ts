import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests, Wait } from '../../core/Requests';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import { Proto, type Reply } from '../../proto/Proto';
import { mayOpenPanel, opensPanel } from '../../ui/framework/panelRequests';
import { GodOfWarData } from './GodOfWarData';

const { API } = Proto;

/** Requests of the God of War contest and their replies. */
export class GodOfWarLogic {
  /** Called after a login. Requests the contest's data a little later, because other features send requests now. */
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, GodOfWarLogic, GodOfWarLogic.eventPlayerAttrUpdate);
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, GodOfWarLogic, GodOfWarLogic.sendGetGodOfWarInfo);
    GameEventManager.on(GameEventType.REQUEST_FAILED, GodOfWarLogic, GodOfWarLogic.requestFailed);
    timer.once(DELAY_SEND_MSG.JJc, GodOfWarLogic, GodOfWarLogic.sendGetGodOfWarInfo);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(GodOfWarLogic);
    timer.clearAll(GodOfWarLogic);
    GodOfWarData.inst.clearData();
  }

  /** Requests the data for the contest as soon as the player reaches the level that unlocks it. */
  private static eventPlayerAttrUpdate(change: { resID: number; lastValue: number; value: number }): void {
    const unlockLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.HOME_GODOFWAR);
    const isLevel = change.resID === SysGameConfig.PLAYER_ATTR_LV;
    if (isLevel && change.lastValue < unlockLevel && unlockLevel <= change.value) GodOfWarLogic.sendGetGodOfWarInfo();
  }

  /** If the server refuses a match, there are no fights to wait for. */
  private static requestFailed(code: number): void {
    if (code === API.ProtoClash_ClashBattleReq) GodOfWarData.IS_PLAY_BATTLE_ANI = false;
  }

  /** Requests the player's results, teams and missions, and the ranking, if he has unlocked the contest. */
  static sendGetGodOfWarInfo(this: void): void {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_GODOFWAR) || !ManageBasis.GameSocket.canSend()) return;
    // The delayed request after the login is no longer needed.
    timer.clear(GodOfWarLogic, GodOfWarLogic.sendGetGodOfWarInfo);
    Requests.send(API.ProtoClash_ClashGetBaseInfoReq, { login: GodOfWarData.IS_LOGIN_REQ });
    GodOfWarData.IS_LOGIN_REQ = 0;
  }

  static recvGetGodOfWarInfo(reply: Reply<'ProtoClash_ClashGetBaseInfoReq'>): void {
    GodOfWarData.inst.init(reply);
    GameEventManager.eventMsg(API.ProtoClash_ClashGetBaseInfoReq);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendClashGetClashReportInfoReq(): void {
    Requests.send(API.ProtoClash_ClashGetClashReportInfoReq, {}, { context: opensPanel() });
  }

  static recvClashGetClashReportInfoResp({ reportList }: Reply<'ProtoClash_ClashGetClashReportInfoReq'>): void {
    if (mayOpenPanel()) openPanel(PanelManageIdx.GODOFWAR_REPORT, { param: 'godofwar', ext: reportList });
  }

  /** Saves the player's three teams. */
  static sendClashEmbattleReq(heroStr: string): void {
    Requests.send(API.ProtoClash_ClashEmbattleReq, { heroStr }, { once: true, context: heroStr });
  }

  /** The server has saved the teams. Its reply is empty, so they are taken from the context of the request. */
  static recvClashEmbattleResp(): void {
    const { inst } = GodOfWarData;
    inst.strHeroTeam = String(Requests.answered ?? inst.strHeroTeam);
    inst.updateTeamHero();
  }

  /** Asks the server for an opponent. */
  static sendClashMatchPlayerReq(): void {
    Requests.send(API.ProtoClash_ClashMatchPlayerReq, {}, { once: true, wait: Wait.BLOCKED_INPUT });
  }

  static recvClashMatchPlayerResp(reply: Reply<'ProtoClash_ClashMatchPlayerReq'>): void {
    GodOfWarData.inst.initEnemy(reply);
    GameEventManager.eventMsg(API.ProtoClash_ClashMatchPlayerReq);
  }

  /** Fights the match against the opponent who was found. Returns whether the request was sent. */
  static sendClashBattleReq(heroStr: string): boolean {
    GodOfWarData.IS_PLAY_BATTLE_ANI = Requests.send(API.ProtoClash_ClashBattleReq, { heroStr }, { once: true });
    return GodOfWarData.IS_PLAY_BATTLE_ANI;
  }

  static recvClashBattleResp(reply: Reply<'ProtoClash_ClashBattleReq'>): void {
    GameEventManager.eventMsg(API.ProtoClash_ClashBattleReq, reply);
  }

  static sendGetRewards(id: number): void {
    Requests.send(API.ProtoClash_ClashGetRewardReq, { id }, { once: id });
  }

  /** Shows the claimed reward of a mission. `map` holds the ids of all claimed missions. */
  static recvGetRewards({ rewardStr, map }: Reply<'ProtoClash_ClashGetRewardReq'>): void {
    const rewards = splitList(rewardStr);
    if (rewards.length) openPanel(PanelManageIdx.COMMON_OBTAIN_DIALOG, { item: rewards });
    GodOfWarData.inst.updateRewards(map);
    GameEventManager.eventMsg(API.ProtoClash_ClashGetRewardReq);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Reports that the player has seen his present score. At his next visit he is shown how it has changed since. */
  static sendClashLeaveInterfaceReq(): void {
    Requests.send(API.ProtoClash_ClashLeaveInterfaceReq);
  }
}
