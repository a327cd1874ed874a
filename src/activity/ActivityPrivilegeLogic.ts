import { askWhenDue } from '../core/askWhenDue';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityPrivilegeData } from './ActivityPrivilegeData';
import { Shortened, shortenedTime, GloryState } from './privilegeRules';

const { API } = Proto;
/** Values of `kind` in `isShowRedDot`. */
const DAILY_REWARD = 1;
const EVERYTHING = -1;

/**
 * Two privileges that the player can buy. The privilege card brings a daily reward. The glory privilege shortens
 * building and research; names with `RYTX` belong to it. The tutorial gives the player a free trial of the glory
 * privilege.
 *
 * `m_data` contains the state of both. The client requests it when the player has unlocked the privileges, and when the
 * glory privilege is over.
 */
export class ActivityPrivilegeLogic {
  private static _inst: ActivityPrivilegeLogic | null = null;

  m_data = new ActivityPrivilegeData();

  static get inst(): ActivityPrivilegeLogic {
    if (!ActivityPrivilegeLogic._inst) {
      ActivityPrivilegeLogic._inst = new ActivityPrivilegeLogic();
      GameEventManager.on(
        GameEventType.PLAYER_ATTR_UPDATE_SPECIFY,
        ActivityPrivilegeLogic,
        ActivityPrivilegeLogic.eventPlayerAttrUpdate,
      );
    }
    return ActivityPrivilegeLogic._inst;
  }

  receiveLogin(): void {
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, ActivityPrivilegeLogic.updateRYTXState);
  }

  clearData(): void {
    this.m_data = new ActivityPrivilegeData();
    GameEventManager.off(GameEventType.EVENT_PUBLIC_TIMER_1S, this, ActivityPrivilegeLogic.updateRYTXState);
  }

  // Requests and replies

  static sendGetInfo(): void {
    Requests.send(API.ProtoActivity_ActivityPrivilegeInfoReq);
  }

  static recvGetInfo(reply: Reply<'ProtoActivity_ActivityPrivilegeInfoReq'>): void {
    ActivityPrivilegeLogic.inst.m_data.update(reply);
    GameEventManager.event(GameEventType.ACTIVITY_PRIVILEGE);
  }

  static sendGetReward(type: number): void {
    Requests.send(API.ProtoActivity_ActivityPrivilegeReceiveReq, { type }, { once: type });
  }

  static recvGetReward({ reward }: Reply<'ProtoActivity_ActivityPrivilegeReceiveReq'>): void {
    showRewards(reward);
    GameEventManager.event(GameEventType.ACTIVITY_PRIVILEGE);
  }

  static sendFreeGloryPrivilege(): void {
    Requests.send(API.ProtoActivity_ActivityFreeGloryPrivilegeReq, {}, { once: true });
  }

  /** The tutorial has given the player a trial, and now demonstrates that all reward cards are free with it. */
  static recvFreeGloryPrivilege(): void {
    openPanel(PanelManageIdx.TURNOVER, { freeGloryPrivilege: true });
  }

  /** Requests the privilege data when the player reaches the level that unlocks the privilege. */
  static eventPlayerAttrUpdate({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    if (resID !== SysGameConfig.PLAYER_ATTR_LV) return;
    const unlockLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.PRIVILEGE);
    if (lastValue < unlockLevel && value >= unlockLevel) ActivityPrivilegeLogic.sendGetInfo();
  }

  /** Called every second. Requests the new state when the glory privilege is over. */
  static updateRYTXState(): void {
    const { invalidTimeRYTX } = ActivityPrivilegeLogic.inst.m_data;
    if (invalidTimeRYTX > 0 && invalidTimeRYTX < CharData.time)
      askWhenDue(API.ProtoActivity_ActivityPrivilegeInfoReq, ActivityPrivilegeLogic.sendGetInfo);
  }

  // State and effects of the privileges

  /** Whether the daily reward of the privilege card can be claimed. */
  static isShowRedDot(kind = EVERYTHING): boolean {
    if (kind !== EVERYTHING && kind !== DAILY_REWARD) return false;
    const { open, whether, nextTime } = ActivityPrivilegeLogic.inst.m_data;
    return open === 1 && (whether === 0 || CharData.time >= nextTime);
  }

  /** Whether the player has the glory privilege now. */
  static isRYTX(): boolean {
    const { stateRYTX } = ActivityPrivilegeLogic.inst.m_data;
    return stateRYTX === GloryState.TRIAL || stateRYTX === GloryState.RUNNING;
  }

  /** Time for a building with the glory privilege. */
  static getBuildRYTXLevelupTime(seconds: number): number {
    return shortenedTime(seconds, TemplateReader.getGameConfig(Setting.TIME_CUTS), Shortened.BUILDING);
  }

  /** Time for research with the glory privilege. */
  static getTechRYTXLevelupTime(seconds: number): number {
    return shortenedTime(seconds, TemplateReader.getGameConfig(Setting.TIME_CUTS), Shortened.RESEARCH);
  }
}
