import { canPay } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { num } from '../core/num';
import { readProps } from '../core/readProps';
import { Requests } from '../core/Requests';
import { splitPlaces } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { type AttributeChange, hasJustOpened } from './hasJustOpened';

export interface MilitaryChange {
  lastTemID: number;
  lastExp: number;
  curTemID: number;
  curExp: number;
  /** 1 if the payment has brought additional experience by luck. */
  crit: number;
}

const FIRST_ROW_ID = 101;

export const rankOf = (rowId: number): number => Math.floor(rowId / 100);

/** The player's military rank, its stars and the daily rewards of the ranks. */
export class MilitaryLogic {
  private static _inst: MilitaryLogic | null = null;

  /** Id of the table row: 100 × rank + star. */
  m_nTemID = FIRST_ROW_ID;
  m_nExp = 0;
  /** Daily rewards by rank: 1 can be claimed, 0 is claimed. */
  m_mapRewardState = new Map<number, number>();

  static get inst(): MilitaryLogic {
    return (MilitaryLogic._inst ??= new MilitaryLogic());
  }

  static receiveLogin(): void {
    const { inst } = MilitaryLogic;
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, inst, inst.eventPlayerAttrUpdate);
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, inst, MilitaryLogic.sendGetInfo);
  }

  static clearData(): void {
    const { inst } = MilitaryLogic;
    inst.m_nTemID = FIRST_ROW_ID;
    inst.m_nExp = 0;
    inst.m_mapRewardState = new Map();
    GameEventManager.offAllCaller(inst);
  }

  private eventPlayerAttrUpdate(change: AttributeChange): void {
    if (hasJustOpened(change, FunctionManageIdx.MILITARY)) MilitaryLogic.sendGetInfo();
  }

  static sendGetInfo(): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.MILITARY))
      Requests.send(Proto.API.ProtoPlayer_PlayerMilitaryInfoReq);
  }

  static recvGetInfo({ nowId, nowExp, reward }: Reply<'ProtoPlayer_PlayerMilitaryInfoReq'>): void {
    const { inst } = MilitaryLogic;
    inst.m_nTemID = nowId;
    inst.m_nExp = num(nowExp);
    inst.m_mapRewardState = new Map(splitPlaces(reward).map((state, i) => [i + 1, Number(state)]));
    GameEventManager.event(GameEventType.MILITARY_UPDATE);
  }

  static sendUpgrade(): boolean {
    return Requests.send(Proto.API.ProtoPlayer_PlayerUpgradeMilitaryReq, null, { once: true });
  }

  static recvUpgradePrestige({ nowId, nowExp, crit }: Reply<'ProtoPlayer_PlayerUpgradeMilitaryReq'>): void {
    const { inst } = MilitaryLogic;
    if (rankOf(nowId) > rankOf(inst.m_nTemID)) inst.m_mapRewardState.set(rankOf(nowId), 1);
    const change: MilitaryChange = {
      lastTemID: inst.m_nTemID,
      lastExp: inst.m_nExp,
      curTemID: nowId,
      curExp: num(nowExp),
      crit,
    };
    inst.m_nTemID = nowId;
    inst.m_nExp = change.curExp;
    GameEventManager.event(GameEventType.MILITARY_UPDATE, change);
  }

  /** The lowest rank whose reward can be claimed, or 0. */
  get waitingRank(): number {
    for (const [rank, state] of this.m_mapRewardState) if (state === 1) return rank;
    return 0;
  }

  static sendGetReward(): void {
    const rank = MilitaryLogic.inst.waitingRank;
    if (rank) Requests.send(Proto.API.ProtoPlayer_PlayerMilitaryDayRewardReq, { id: 100 * rank }, { once: true });
  }

  static recvGetReward({ id }: Reply<'ProtoPlayer_PlayerMilitaryDayRewardReq'>): void {
    MilitaryLogic.inst.m_mapRewardState.set(rankOf(id), 0);
    GameEventManager.event(GameEventType.MILITARY_UPDATE);
    const cHandler = SysGameConfig.GUIDE_ONGOING
      ? Callback.of(null, () => {
          guideDone();
        })
      : null;
    showRewards(TemplateReader.getTemplateById('Military', id)?.dailyReward ?? '', { cHandler });
  }

  /**
   * Whether there is a red dot. `tab` 1 checks whether the player can pay for more experience, 2 whether he can claim a
   * daily reward, -1 checks both.
   */
  isShowRedDot(tab = -1): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.MILITARY)) return false;
    const cost = TemplateReader.getTemplateById('Military', this.m_nTemID)?.upCost;
    return (tab !== 2 && canPay(cost)) || (tab !== 1 && this.waitingRank > 0);
  }

  /**
   * What experience within a star adds to an attribute: with `kind` 1 to its percentage, with `kind` 2 to its fixed
   * value.
   */
  getAddAttr(key: string, rowId: number, exp: number, kind: number): number {
    const row = TemplateReader.getTemplateById('Military', rowId);
    if (!(exp > 0) || !row?.upCost) return 0;
    const added = readProps(row.add_range).find((prop) => prop.key === key);
    return Math.max((kind === 1 ? added?.share : added?.flat) ?? 0, 0) * this.steps(row.upCost, exp);
  }

  /** The number of payments that would give this experience. */
  steps(cost: unknown, exp: number): number {
    const [, item, count] = String(cost).split(':').map(Number);
    const each = Number(TemplateReader.getTemplateById('Item', item)?.data ?? 0) * count;
    return each > 0 ? exp / each : 0;
  }
}
