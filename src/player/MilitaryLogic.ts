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

// The id of a row in the table Military is 100 × rank + star.
export const rankOf = (rowId: number): number => Math.floor(rowId / 100);
export const starOf = (rowId: number): number => rowId % 100;
/** The id of a rank's first row, which has no star. This row also has the rank's skill and daily reward. */
export const firstRowOf = (rank: number): number => 100 * rank;

/** State of a rank's daily reward. */
export enum DailyPay {
  CLAIMED,
  CLAIMABLE,
}

/** What a red dot of the military rank means. */
export enum MilitaryDot {
  ANY = -1,
  /** The player can pay for more experience. */
  EXPERIENCE = 1,
  /** The player can claim a daily reward. */
  DAILY_PAY = 2,
}

/** Parts of an attribute's value. */
export enum AttributePart {
  PERCENTAGE = 1,
  FIXED = 2,
}

/**
 * The player's military rank, its stars and the daily rewards of the ranks. Rank and stars are one number, the id of a
 * row in the table Military: 202 is rank 2 (Sergeant) with two stars. The server sends them after the login, when the
 * player unlocks the ranks, and each day. Each reply sends the event `MILITARY_UPDATE` to the page `Military`.
 */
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

  /** Stores the rank. `reward` has the state of each reached rank's daily reward, beginning with rank 1. */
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

  /** Called after a payment for the military rank. A new rank has a daily reward that the player can claim at once. */
  static recvUpgradePrestige({ nowId, nowExp, crit }: Reply<'ProtoPlayer_PlayerUpgradeMilitaryReq'>): void {
    const { inst } = MilitaryLogic;
    const isNewRank = rankOf(nowId) > rankOf(inst.m_nTemID);
    if (isNewRank) inst.m_mapRewardState.set(rankOf(nowId), DailyPay.CLAIMABLE);
    const change: MilitaryChange = {
      lastTemID: inst.m_nTemID,
      lastExp: inst.m_nExp,
      curTemID: nowId,
      curExp: num(nowExp),
      // 1 if the payment has given double experience.
      crit,
    };
    inst.m_nTemID = nowId;
    inst.m_nExp = change.curExp;
    GameEventManager.event(GameEventType.MILITARY_UPDATE, change);
  }

  /** The lowest rank whose reward can be claimed, or 0. */
  get waitingRank(): number {
    for (const [rank, state] of this.m_mapRewardState) if (state === DailyPay.CLAIMABLE) return rank;
    return 0;
  }

  static sendGetReward(): void {
    const rank = MilitaryLogic.inst.waitingRank;
    if (rank) Requests.send(Proto.API.ProtoPlayer_PlayerMilitaryDayRewardReq, { id: firstRowOf(rank) }, { once: true });
  }

  /** Shows the daily reward that the player has claimed. In the tutorial, closing it leads to the next step. */
  static recvGetReward({ id }: Reply<'ProtoPlayer_PlayerMilitaryDayRewardReq'>): void {
    MilitaryLogic.inst.m_mapRewardState.set(rankOf(id), DailyPay.CLAIMED);
    GameEventManager.event(GameEventType.MILITARY_UPDATE);
    const cHandler = SysGameConfig.GUIDE_ONGOING ? Callback.of(null, () => guideDone()) : null;
    showRewards(TemplateReader.getTemplateById('Military', id)?.dailyReward ?? '', { cHandler });
  }

  isShowRedDot(tab = MilitaryDot.ANY): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.MILITARY)) return false;
    const cost = TemplateReader.getTemplateById('Military', this.m_nTemID)?.upCost;
    const showsExperience = tab !== MilitaryDot.DAILY_PAY;
    const showsDailyPay = tab !== MilitaryDot.EXPERIENCE;
    return (showsExperience && canPay(cost)) || (showsDailyPay && this.waitingRank > 0);
  }

  /** What experience within a star adds to the percentage or to the fixed value of an attribute. */
  getAddAttr(key: string, rowId: number, exp: number, part: AttributePart): number {
    const row = TemplateReader.getTemplateById('Military', rowId);
    if (!(exp > 0) || !row?.upCost) return 0;
    const perPayment = readProps(row.add_range).find((prop) => prop.key === key);
    const added = part === AttributePart.PERCENTAGE ? perPayment?.share : perPayment?.flat;
    return Math.max(added ?? 0, 0) * this.steps(row.upCost, exp);
  }

  /** The number of payments that would give this experience. `cost` is the price of a payment, "type:item:count". */
  steps(cost: unknown, exp: number): number {
    const [, item, count] = String(cost).split(':').map(Number);
    const experiencePerItem = Number(TemplateReader.getTemplateById('Item', item)?.data ?? 0);
    const experiencePerPayment = experiencePerItem * count;
    return experiencePerPayment > 0 ? exp / experiencePerPayment : 0;
  }
}
