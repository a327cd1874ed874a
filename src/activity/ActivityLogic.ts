import { Requests } from '../core/Requests';
import { Proto } from '../proto/Proto';
import type { ActivityInfo } from './ActivityInfo';

export class ActivityLogic {
  private static _inst: ActivityLogic | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  PercentActDelay = false;
  /** The openings are watched for in this login. */
  ActivityOpeningTime = false;

  receiveLogin(): void {}

  clearData(): void {}

  /** Claims a row, or buys it. */
  static sendGetReward(activityId: number, awardId: number): void {
    Requests.send(Proto.API.ProtoActivity_ActivityGetActivityRewardReq, { activityId, awardId }, { once: `${activityId}:${awardId}` });
  }

  static sendGetAllActivityBaseInfo(): void {}

  openActionWnd(_tab: number): void {}

  getPopActID(): number {
    return 0;
  }

  isPopPanel(): boolean {
    return false;
  }

  getPreloadingResources(): string[] {
    return [];
  }

  ShowActivityOpeningPanel(_show = true, _force = false): boolean {
    return false;
  }

  HideAllActivityNotice(): void {}

  isPayFirst(): number {
    return 0;
  }

  /** The held activity of an activity tab or panel. */
  getDataByPanelID(_panelId: number): ActivityInfo | null {
    return null;
  }

  /** The card of the discount may be bought again before it ends. */
  getPayDiscountInfo(): boolean {
    return false;
  }

  getDataByDefineID(_defineId: number): ActivityInfo | null {
    return null;
  }

  isStart(_activityId: number, _skipGate = false): boolean {
    return false;
  }

  getPanelIDByActID(_activityId: number): number {
    return 0;
  }

  static isThreeDayTargetHaveShop(_itemId: number): boolean {
    return false;
  }

  static findRewardItem(_activityId: number, _itemId: number): boolean {
    return false;
  }

  static getActivityRecruitID(): number {
    return 0;
  }

  /** The hero or troop type that a recruitment features, 0 for none. */
  static getActivityGodRecruitHeroID(): number {
    return 0;
  }

  static getActivityGodRecruitArmyID(): number {
    return 0;
  }

  static getActivityTimelimitRecruitArmyID(): number {
    return 0;
  }

  static getActivityGodRecruitHeroIDs(): (number | string)[] {
    return [];
  }

  static getActivityGodRecruitArmyIDs(): (number | string)[] {
    return [];
  }

  static getPayFirstHeroTab(_type: number, _id: number): number {
    return -1;
  }

  /** New activities and functions that wait to be told of. */
  static aryPopPanel: number[] = [];
  /** The offer that the main interface shows for a while. */
  m_curPercentAct: ActivityInfo | null = null;

  getData(_activityId: number): ActivityInfo | null {
    return null;
  }

  getDataByPlanID(_planId: number): ActivityInfo | null {
    return null;
  }

  getDataByDefineType(_type: number): ActivityInfo | null {
    return null;
  }

  getCountByDefineType(_type: number): number {
    return 0;
  }

  /** Ids of the activities that a place lists now. */
  getActionList(_place: number): number[] {
    return [];
  }

  isNotice(_activityId: number): boolean {
    return false;
  }

  isActionBuyState(_activityId: number): boolean {
    return false;
  }

  clearActionBuyItem(): void {}

  isShowRedDot(_activityId: number): boolean {
    return false;
  }

  isShowRedDot_LimitedTimeGift(): boolean {
    return false;
  }

  isOpenLimitedTimeGift(): boolean {
    return false;
  }

  getActRedByDefineId(_type: number): boolean {
    return false;
  }

  getActAniByDefineId(_type: number): boolean {
    return false;
  }

  getLeftTimesAct(_type: number): number {
    return 0;
  }

  isAllChalengeByGodWill(_activityId: number): boolean {
    return false;
  }

  addPopActPanelFunicon(_functions: readonly object[]): void {}
}
