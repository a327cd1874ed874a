import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Marked } from '../core/Marked';
import { Proto, type Reply } from '../proto/Proto';
import { ActivityRecruitData } from './ActivityRecruitData';

const { API } = Proto;
/** Mark that the server stores when the player has claimed the reward box for owners of both passes. */
export const BOTH_PASSES = 'recruitSpe_com';

/** Two passes that the player can buy to receive recruits every day, and a reward box for owners of both passes. */
export class ActivityRecruitSubLogic {
  /** Number of passes. */
  static readonly tiplength = 2;
  /** Passes by type: 1 is the small pass, 2 the great one. */
  static m_data: Record<number, ActivityRecruitData> = {};

  static receiveLogin(): void {
    ActivityRecruitSubLogic.m_data = {};
    GameEventManager.on(
      GameEventType.EVERY_DAY_RESET,
      ActivityRecruitSubLogic,
      ActivityRecruitSubLogic.sendRecruitSubInfo,
    );
  }

  static clearData(): void {
    ActivityRecruitSubLogic.m_data = {};
    GameEventManager.offAllCaller(ActivityRecruitSubLogic);
  }

  static sendRecruitSubInfo(): void {
    Requests.send(API.ProtoActivity_ActivityRecruitSubscribeInfoReq);
  }

  static recvRecruitSubInfo(reply: Reply<'ProtoActivity_ActivityRecruitSubscribeInfoReq'>): void {
    ActivityRecruitSubLogic.intRecruitSubInfo(reply.recruitSubscribe);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityRecruitSubscribeInfoReq, reply);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** Replaces the player's passes. A pass that is missing in `passes` has expired. */
  static intRecruitSubInfo(passes: readonly Messages['ProtoActivity.RecruitSubscribe'][]): void {
    const previousPasses = ActivityRecruitSubLogic.m_data;
    const newPasses: Record<number, ActivityRecruitData> = {};
    ActivityRecruitSubLogic.m_data = newPasses;
    for (const pass of passes) newPasses[pass.type] = storedPass(pass, previousPasses[pass.type]);
    // Passes that the player does not have get an empty entry.
    for (let type = 1; type <= ActivityRecruitSubLogic.tiplength; type++) newPasses[type] ??= new ActivityRecruitData();
  }

  static sendGetRewardRecruitSub(type: number): void {
    Requests.send(API.ProtoActivity_ActivityRecruitSubscribeRewardReq, { type }, { once: type });
  }

  /** Whether today's reward of a pass, or the reward box for both passes, can be claimed. */
  static getRedPoint(): boolean {
    const hasReward = Object.values(ActivityRecruitSubLogic.m_data).some((pass) => pass.isOpen && !pass.isGetRewrad);
    return hasReward || ActivityRecruitSubLogic.getSpeRedPoint();
  }

  /** Whether the reward box for owners of both passes can be claimed. */
  static getSpeRedPoint(): boolean {
    const nowInMs = CharData.time * 1000;
    const hasBothPasses = [1, 2].every((type) => (ActivityRecruitSubLogic.m_data[type]?.invalidTime ?? 0) > nowInMs);
    return hasBothPasses && !CharData.checkComRwdSign(BOTH_PASSES, Marked.THIS_GAME_DAY);
  }
}

/** A pass as the server has sent it. `previous` says which rewards the page has already shown for this pass. */
function storedPass(
  { open: isOpen, receive: isClaimedToday, surplusDay, invalidTime }: Messages['ProtoActivity.RecruitSubscribe'],
  previous: ActivityRecruitData = new ActivityRecruitData(),
): ActivityRecruitData {
  const { oldOpen: hasShownPurchase, oldGetReward: hasShownClaim } = previous;
  return Object.assign(new ActivityRecruitData(), {
    isOpen,
    isGetRewrad: isClaimedToday,
    leftDay: surplusDay,
    invalidTime: num(invalidTime),
    // After the end of the pass, the next purchase will be shown again.
    oldOpen: isOpen ? hasShownPurchase : 0,
    // On a new day, the next claim will be shown again.
    oldGetReward: isClaimedToday ? hasShownClaim : 0,
  });
}
