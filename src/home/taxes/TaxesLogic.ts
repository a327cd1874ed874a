import { askWhenDue } from '../../core/askWhenDue';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { Requests } from '../../core/Requests';
import type { TextId } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { PropertySLogic } from '../../player/PropertySLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { type Levy, levyYield, TAXES_MAX_POINT } from './levyRules';
import { TaxesData } from './TaxesData';

const { API } = Proto;
/**
 * Ids of the texts that describe the chance of a critical levy (a collection that yields a multiple of the normal
 * amount), with the points from which each text applies. More points mean a higher chance.
 */
const CHANCES: [from: number, text: TextId][] = [
  [300, 702042],
  [150, 702043],
  [100, 702044],
  [50, 702045],
];

/** Sends the requests of the tax office, which levies food and silver, and handles the replies. */
export class TaxesLogic {
  static readonly TAXES_MAX_POINT = TAXES_MAX_POINT;
  static data = new TaxesData();

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, TaxesLogic, TaxesLogic.updateTime);
    timer.once(DELAY_SEND_MSG.Taxes, TaxesLogic, TaxesLogic.sendGetInfo);
  }

  static clearData(): void {
    TaxesLogic.data = new TaxesData();
    timer.clearAll(TaxesLogic);
    GameEventManager.offAllCaller(TaxesLogic);
  }

  /** Loads the new free levies as soon as their time has come. */
  private static updateTime(): void {
    const { nestResetTime } = TaxesLogic.data;
    if (nestResetTime && CharData.getCurServerTime() >= nestResetTime)
      askWhenDue(API.ProtoPlayer_PlayerLevyInfoReq, TaxesLogic.sendGetInfo);
  }

  /** Requests the free levies and the prices of the others. */
  static sendGetInfo(): void {
    if (!ManageBasis.GameSocket.canSend()) return;
    // After a login this request is only scheduled. Sent earlier, it is not needed a second time.
    timer.clear(TaxesLogic, TaxesLogic.sendGetInfo);
    Requests.send(API.ProtoPlayer_PlayerLevyInfoReq);
  }

  /** Stores the levies after the login, after each levy, and when a new day brings free ones. */
  static recvGetInfo(reply: Reply<'ProtoPlayer_PlayerLevyInfoReq'>): void {
    const { data } = TaxesLogic;
    data.nCurPoint = reply.critPoint;
    // The more points the player has, the more likely is a critical levy, which yields a multiple of the normal amount.
    // The dialog describes this chance by a text.
    const percentOfAllPoints = reply.freePointCrit;
    data.nInitPoint = percentOfAllPoints;
    const textForChance = TaxesLogic.selectlanguage(percentOfAllPoints);
    data.nLanguageID = textForChance;
    data.nestResetTime = num(reply.resetResourcesFreeTime) / 1000;
    data.mapInfo = {};
    TaxesLogic.storeLevies(reply.LevyResourcesInfo);
    GameEventManager.event(GameEventType.TAXESINFO_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  private static storeLevies(levies: Reply<'ProtoPlayer_PlayerLevyInfoReq'>['LevyResourcesInfo']): void {
    for (const { type, resourcesLevyTimes, resourcesCost, resourcesFreeTimes } of levies)
      TaxesLogic.data.mapInfo[type] = {
        value: resourcesLevyTimes,
        cost: resourcesCost,
        freeCount: resourcesFreeTimes,
      };
  }

  static sendLevySilver(type: Levy): void {
    Requests.send(API.ProtoPlayer_PlayerLevySilverFoodReq, { type }, { once: type, freeAtFirst: true });
  }

  /** Called after a levy. `TAXES_UPDATE` shows its yield in the dialog. */
  static recvLevySilver(reply: Reply<'ProtoPlayer_PlayerLevySilverFoodReq'>): void {
    TaxesLogic.data.nCurPoint = reply.critPoint;
    TaxesLogic.storeLevies(reply.LevyResourcesInfo);
    GameEventManager.event(GameEventType.TAXES_UPDATE, {
      crit: reply.critRate,
      type: reply.type,
      value: reply.award,
    });
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** What one levy of a resource yields, without a multiple. */
  static getTaxesValue(item: number): number {
    const producedPerSecond = PropertySLogic.inst.getTotalAttr(D.PROPENTY_S_TYPE_M + D.changeItemIDToObject(item));
    return levyYield(producedPerSecond, numberSetting);
  }

  /** Whether a free levy is left. Without `kind`, checks all kinds of levies. */
  static isShowRedDot(kind?: string): boolean {
    const { data } = TaxesLogic;
    const kinds = kind ? [kind] : Object.keys(data.mapInfo);
    return kinds.some((levy) => data.getFreeValue(levy) > 0);
  }

  /** Whether the tax office is open and has a free levy. */
  static hasFreeLevy(): boolean {
    return (
      isOpen(FunctionManageIdx.HOME_TAXES) && ['lfood', 'lmoney'].some((kind) => TaxesLogic.data.getFreeValue(kind) > 0)
    );
  }

  /** Text for the chance of a critical levy. `percentage`: the player's points in percent of `TAXES_MAX_POINT`. */
  static selectlanguage(percentage: number): TextId {
    const points = Math.floor((percentage * TAXES_MAX_POINT) / 100);
    return points > TAXES_MAX_POINT ? 0 : (CHANCES.find(([from]) => points >= from)?.[1] ?? 0);
  }
}
