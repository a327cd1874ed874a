import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { openWhenFree } from '../../core/openWhenFree';
import { Proto, type Reply } from '../../proto/Proto';

const { API } = Proto;
type Result = Reply<'ProtoCrossRank_CrossServerResultReq'>;

/** Receives the result of a season (contest of four servers) and shows it once. */
export class CrossSettlementLogic {
  private static _inst: CrossSettlementLogic | null = null;

  static get inst(): CrossSettlementLogic {
    return (CrossSettlementLogic._inst ??= new CrossSettlementLogic());
  }

  /** The player has not seen the result yet. */
  crossShowState = false;
  Data: Result | null = null;

  receiveLogin(): void {}

  clearData(): void {
    this.crossShowState = false;
    this.Data = null;
  }

  /** Whether the result waits for the player. He sees it after the tutorial, when he has unlocked it. */
  isShowSettlement(): boolean {
    const waits = this.crossShowState && !SysGameConfig.GUIDE_ONGOING;
    return waits && FunctionManage.inst.IsOpen(FunctionManageIdx.SEASON_RESULT);
  }

  static sendCrossServerResult(): void {
    Requests.send(API.ProtoCrossRank_CrossServerResultReq);
  }

  /** Stores the result of a season. The client requests it after the login, if the player has not seen it yet. */
  static recvCrossServerResult(reply: Result): void {
    const { inst } = CrossSettlementLogic;
    inst.Data = reply;
    reply.fourRank.sort(CrossSettlementLogic.CrossInfoSort);
    reply.gloryList.sort(CrossSettlementLogic.CrossInfoSort);
    const mustBeShown = !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_CROSS_SETTLEMENT);
    inst.crossShowState = mustBeShown;
    GameEventManager.eventMsg(API.ProtoCrossRank_CrossServerResultReq, reply);
    // Opens the result after a reconnection. After the first login `PopPanelLogic` opens it, in turn with other news.
    if (mustBeShown && ManageBasis.classes.LoginLogic.IsReconnect) openWhenFree('result', CrossSettlementLogic.show);
  }

  private static show(): void {
    if (CrossSettlementLogic.inst.crossShowState) openPanel(PanelManageIdx.COMMON_CROSS_SETTLEMENT);
  }

  /** Notifies the server that the player has seen the result. */
  static sendUpdateResultState(): void {
    Requests.send(API.ProtoCrossRank_UpdateResultStateReq);
  }

  /** Sorts the entries of a ranking by their places. */
  static CrossInfoSort(a: { rank: number }, b: { rank: number }): number {
    return a.rank - b.rank;
  }
}
