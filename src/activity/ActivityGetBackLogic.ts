import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { isOpen } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { GETBACK_STATUS, type GetBackItemInfo, type Claim, rewardsOfClaim } from './missedResources';

const { API } = Proto;

/**
 * Values of `type` in a claim, for one feature or for all features. Free claims bring half of the resources, paid
 * claims bring all that are not claimed yet.
 */
enum Fetch {
  ONE_FREE = 1,
  ONE_PAID,
  ALL_FREE,
  ALL_PAID,
}

/**
 * Requests and claims the resources that the player has missed while he was away. The server sends them after each
 * login and when a new day begins. The reply to a claim contains only the new state of each feature, so
 * `rewardsOfClaim` finds out what the claim has brought.
 */
export class ActivityGetBackLogic {
  /** Bonus on claimed experience, as a fraction: 0.1 adds 10 %. */
  static rate = 0;
  /** Game features that would have produced resources while the player was away, with the state of each claim. */
  static resourcesArr: GetBackItemInfo[] = [];
  /** True until the page has opened automatically in this login. */
  static isFirstShow = true;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, ActivityGetBackLogic, ActivityGetBackLogic.sendGetBackInfo);
  }

  static clearData(): void {
    ActivityGetBackLogic.resourcesArr = [];
    ActivityGetBackLogic.isFirstShow = true;
    ActivityGetBackLogic.rate = 0;
    GameEventManager.offAllCaller(ActivityGetBackLogic);
  }

  /** Price of a paid claim for one feature: "type:id:count". */
  static get price(): string {
    return TemplateReader.getGameConfig(Setting.GET_BACK_PRICE);
  }

  /**
   * Requests the resources. While the game feature is locked, only fires the event of the reply, because the first
   * scene after a login waits for that event.
   */
  static sendGetBackInfo(): void {
    if (isOpen(FunctionManageIdx.RESOURCEGETBACK)) Requests.send(API.ProtoActivity_ActivityResourceRecoveryInfoReq);
    else timer.callLater(ActivityGetBackLogic, fireReplyEvent);
  }

  /** Receives the missed resources, with the state of each claim. */
  static recvGetBackInfo({ resourceRecovery, rate }: Reply<'ProtoActivity_ActivityResourceRecoveryInfoReq'>): void {
    ActivityGetBackLogic.resourcesArr = resourceRecovery.map(({ functionId, resources, state }) => ({
      functionId,
      resoucesArr: splitList(resources),
      status: state,
    }));
    ActivityGetBackLogic.rate = rate;
    const hasMissedNothing = !resourceRecovery.length;
    // The page need not open automatically in this login.
    if (hasMissedNothing) ActivityGetBackLogic.isFirstShow = false;
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
    GameEventManager.event(GameEventType.GETBACK_RESOURCES_UPDATE);
    // The first scene after a login waits for this event.
    fireReplyEvent();
  }

  /** `functionId` 0 claims the resources of all features. A claim that is not `free` costs `price` for each feature. */
  static sendReceiveMsg(functionId: number, free: boolean): void {
    const [freeType, paidType] = functionId ? [Fetch.ONE_FREE, Fetch.ONE_PAID] : [Fetch.ALL_FREE, Fetch.ALL_PAID];
    const type = free ? freeType : paidType;
    Requests.send(
      API.ProtoActivity_ActivityReceiveResourceInfoReq,
      { type, functionId },
      { once: `${type}:${functionId}`, context: { functionId, isFree: free } },
    );
  }

  /**
   * Stores the new states after a claim and shows the claimed resources. `states` contains the features whose state has
   * changed, by `functionId`.
   */
  static recvShowGetBackRewards({ states }: Reply<'ProtoActivity_ActivityReceiveResourceInfoReq'>): void {
    const newStatusOf = (feature: GetBackItemInfo) => states[feature.functionId] || feature.status;
    const claim = Requests.answered as Claim | undefined;
    // The old states tell which part of the resources was left.
    const rewards = claim ? rewardsOfClaim(claim, ActivityGetBackLogic.resourcesArr, newStatusOf) : [];
    for (const feature of ActivityGetBackLogic.resourcesArr) feature.status = newStatusOf(feature);
    // `isAddPer` makes the window show the bonus on experience too.
    showRewards(rewards, { isAddPer: true });
    GameEventManager.event(GameEventType.GETBACK_RESOURCES_UPDATE);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** Whether the player can claim something for free. */
  static getGetBackShowRed(): boolean {
    return ActivityGetBackLogic.resourcesArr.some(({ status }) => status === GETBACK_STATUS.NOT_GET);
  }
}

const fireReplyEvent = () => GameEventManager.eventMsg(API.ProtoActivity_ActivityResourceRecoveryInfoReq);
