import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { type AttributeChange, hasJustOpened } from './hasJustOpened';
import { reputationStage } from './rules';

export interface ReputationChange {
  lastLV: number;
  lastExp: number;
  curLV: number;
  curExp: number;
}

/** The player's reputation. Each level has one or more stages, which he reaches by experience. */
export class ReputationLogic {
  private static _inst: ReputationLogic | null = null;

  /** The level, or 0 until the server has sent it. */
  m_nLv = 0;
  /** Experience within the level. */
  m_nExp = 0;

  static get inst(): ReputationLogic {
    return (ReputationLogic._inst ??= new ReputationLogic());
  }

  receiveLogin(): void {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.eventPlayerAttrUpdate);
  }

  static clearData(): void {
    const { inst } = ReputationLogic;
    inst.m_nLv = inst.m_nExp = 0;
    GameEventManager.offAllCaller(inst);
  }

  private eventPlayerAttrUpdate(change: AttributeChange): void {
    if (hasJustOpened(change, FunctionManageIdx.REPUTATION)) ReputationLogic.sendGetInfo();
  }

  static sendGetInfo(): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.REPUTATION))
      Requests.send(Proto.API.ProtoPlayer_PlayerPrestigeInfoReq);
  }

  static recvGetInfo({ nowLv, nowExp }: Reply<'ProtoPlayer_PlayerPrestigeInfoReq'>): void {
    const { inst } = ReputationLogic;
    inst.m_nLv = nowLv;
    inst.m_nExp = nowExp;
    GameEventManager.event(GameEventType.REPUTATION_UPDATE);
  }

  static sendUpgradePrestige(): boolean {
    return Requests.send(Proto.API.ProtoPlayer_PlayerUpgradePrestigeReq, null, { once: true });
  }

  /** Called after a payment for the reputation. By chance, the payment may have brought no experience. */
  static recvUpgradePrestige({ nowLv, nowExp }: Reply<'ProtoPlayer_PlayerUpgradePrestigeReq'>): void {
    const { inst } = ReputationLogic;
    const change: ReputationChange = { lastLV: inst.m_nLv, lastExp: inst.m_nExp, curLV: nowLv, curExp: nowExp };
    inst.m_nLv = nowLv;
    inst.m_nExp = nowExp;
    GameEventManager.event(GameEventType.REPUTATION_UPDATE, change);
    guideDone();
  }

  /** The id of the reputation stage (part of a level) that `exp` reaches within a level, or 0. */
  static getTemplateID(level: number, exp: number): number {
    return reputationStage(TemplateReader.getTemplateArray('Reputation'), level, exp);
  }

  static getMaxTemplateID(): number {
    return TemplateReader.getTemplateArray('Reputation').at(-1)?.id ?? 0;
  }

  /** Whether the player can pay for the next reputation stage. */
  static isShowRedDot(): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.REPUTATION)) return false;
    const { m_nLv, m_nExp } = ReputationLogic.inst;
    const stageId = ReputationLogic.getTemplateID(m_nLv, m_nExp);
    const nextStage = stageId ? TemplateReader.getTemplateById('Reputation', stageId + 1) : undefined;
    return !!nextStage && canPay(nextStage.cost);
  }
}
