import { FunctionManage, isOpen } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { showRewards } from '../ui/widgets/showRewards';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { getDataByDefineID } from './heldActivities';
import { isStart } from './runningActivities';
import { ShootData } from './ShootData';

const { API } = Proto;
type Box = RowOf<typeof TemplateReader.ARROWAWARD>;
type Conditions = 'activityId' | 'windType' | 'disType' | 'moveType' | 'result' | 'useTime';
/** Milliseconds between the reply to a shot and its result window: the arrow must be seen to hit first. */
const MS_UNTIL_RESULT = 500;
const BOXES = 4;

/**
 * Archery event: the player has a few arrows each day, and the points of his shots open reward boxes.
 *
 * `shootData` contains his points, the arrows that are left (`freshTime`), and the conditions of the next shot, such as
 * the wind. Its field `getRwd` has a digit for each box: 101 means that the boxes 1 and 3 are claimed.
 *
 * `sendGetArrowScene` requests these data. The window reports each shot by `sendActivityArrowCourseReq`. The reply
 * contains the new points and the conditions of the next shot, and a moment later `showEndDialog` opens the result.
 */
export class ActivityArrowLogic {
  static readonly ARROW_ID = 127;
  /** True from drawing the bow until the result of the shot is shown. */
  static isPlaying = false;
  /** The ranking of the event. `ownInfo` is the player's own entry. */
  static rankDataArr: Messages['ProtoActivity.TemplateRank'][] = [];
  static ownInfo: Messages['ProtoActivity.TemplateRank'] | undefined;
  private static _shootData: ShootData | null = null;

  static get shootData(): ShootData {
    return (ActivityArrowLogic._shootData ??= new ShootData());
  }

  static get rewards(): readonly Box[] {
    return TemplateReader.getTemplateArray(TemplateReader.ARROWAWARD);
  }

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, ActivityArrowLogic, ActivityArrowLogic.sendGetArrowScene);
    GameEventManager.on(
      GameEventType.PLAYER_ATTR_UPDATE_SPECIFY,
      ActivityArrowLogic,
      ActivityArrowLogic.eventPlayerAttrUpdate,
    );
  }

  static clearData(): void {
    ActivityArrowLogic._shootData = null;
    ActivityArrowLogic.isPlaying = false;
    ActivityArrowLogic.rankDataArr = [];
    ActivityArrowLogic.ownInfo = undefined;
    GameEventManager.offAllCaller(ActivityArrowLogic);
    timer.clearAll(ActivityArrowLogic);
  }

  /** Requests the state of the event when the player reaches the level that unlocks it. */
  static eventPlayerAttrUpdate({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    const unlockLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.ARROW);
    const isUnlockedNow = lastValue < unlockLevel && unlockLevel <= value;
    if (resID === SysGameConfig.PLAYER_ATTR_LV && isUnlockedNow) ActivityArrowLogic.sendGetArrowScene();
  }

  static sendGetArrowScene(): void {
    if (isOpen(FunctionManageIdx.ARROW)) Requests.send(API.ProtoActivity_ActivityGetArrowSceneReq);
  }

  static recvGetArrowScene(reply: Reply<'ProtoActivity_ActivityGetArrowSceneReq'>): void {
    Object.assign(ActivityArrowLogic.shootData, copyOf(reply));
    notifyChange();
  }

  /** Reports a shot: its conditions, the ring that was hit, and how long the bow was held. */
  static sendActivityArrowCourseReq(shot: Pick<ShootData, Conditions>): void {
    const { activityId, windType, disType, moveType, result, useTime } = shot;
    Requests.send(
      API.ProtoActivity_ActivityArrowCourseReq,
      { activityId, windType, disType, moveType, result, useTime },
      { once: true },
    );
  }

  /** Stores the new score and the conditions of the next shot. */
  static recvActivityArrowCourse(reply: Reply<'ProtoActivity_ActivityArrowCourseReq'>): void {
    Object.assign(ActivityArrowLogic.shootData, copyOf(reply));
    timer.once(MS_UNTIL_RESULT, ActivityArrowLogic, ActivityArrowLogic.showEndDialog);
  }

  /** Shows the result of a shot, unless the player has left the archery range. */
  static showEndDialog(): void {
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.ACTIVITY_ARROW)) openPanel(PanelManageIdx.ARROW_RESULT);
    notifyChange();
  }

  static sengGetAwardById(awardId: number): void {
    const { activityId } = ActivityArrowLogic.shootData;
    Requests.send(API.ProtoActivity_ActivityGetArrowAwdReq, { activityId, awardId }, { once: awardId });
  }

  static recvGetAward({ getRwd, rewardStr }: Reply<'ProtoActivity_ActivityGetArrowAwdReq'>): void {
    ActivityArrowLogic.shootData.getRwd = getRwd;
    showRewards(rewardStr);
    notifyChange();
  }

  static sendActivityGetArrowRank(): void {
    if (isOpen(FunctionManageIdx.ARROW)) Requests.send(API.ProtoActivity_ActivityGetArrowRankReq);
  }

  static recvActivityGetArrowRank({ rank }: Reply<'ProtoActivity_ActivityGetArrowRankReq'>): void {
    ActivityArrowLogic.rankDataArr = rank?.templateRank ?? [];
    ActivityArrowLogic.ownInfo = rank?.own;
    GameEventManager.event(GameEventType.ARROW_RANK);
  }

  /** State of a reward box: 0 not reached, 1 can be claimed, 2 claimed. */
  static getAwardStateByData(box: Pick<Box, 'id' | 'target'> | undefined): number {
    const { score, getRwd } = ActivityArrowLogic.shootData;
    if (!box || score < box.target) return WAITING;
    const digitOfBox = Math.floor(getRwd / 10 ** (box.id - 1)) % 10;
    return digitOfBox > 0 ? CLAIMED : CLAIMABLE;
  }

  /** Whether the player can claim a reward box. */
  static shootCanGetAward(): boolean {
    return ActivityArrowLogic.rewards
      .slice(0, BOXES)
      .some((box) => ActivityArrowLogic.getAwardStateByData(box) === CLAIMABLE);
  }

  /** Whether the player has arrows left or can claim a reward box. */
  static isShowRedDot(): boolean {
    const activity = getDataByDefineID(ActivityArrowLogic.ARROW_ID);
    if (!activity || !isOpen(FunctionManageIdx.ARROW) || !isStart(activity.activityId)) return false;
    const { freshTime: arrowsLeft } = ActivityArrowLogic.shootData;
    return arrowsLeft > 0 || ActivityArrowLogic.shootCanGetAward();
  }
}

/**
 * `CITY_UPDATE_ALL` makes the main interface update its red dots. The red dot of the events button depends on the
 * archery event.
 */
function notifyChange(): void {
  GameEventManager.event(GameEventType.ARROW_UPDATE);
  GameEventManager.event(GameEventType.CITY_UPDATE_ALL);
}
