import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import type { ActivityRow } from './activityRows';

const { API } = Proto;

/** A daily gift for players who have paid a minimum amount on that day. */
export class ActivityDailyGiftLogic {
  /** Amount that the player has paid today. */
  static payNum = 0;
  /** 1 when today's gift has been claimed. */
  static rwdState = 0;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, ActivityDailyGiftLogic, ActivityDailyGiftLogic.sendDailyGift);
  }

  static clearData(): void {
    ActivityDailyGiftLogic.payNum = 0;
    ActivityDailyGiftLogic.rwdState = 0;
    GameEventManager.offAllCaller(ActivityDailyGiftLogic);
  }

  static sendDailyGift(): void {
    Requests.send(API.ProtoActivity_ActivityDailyGiftReq);
  }

  static recvDailyGift({ payNum, rwdState }: Reply<'ProtoActivity_ActivityDailyGiftReq'>): void {
    ActivityDailyGiftLogic.payNum = num(payNum);
    ActivityDailyGiftLogic.rwdState = rwdState;
    GameEventManager.eventMsg(API.ProtoActivity_ActivityDailyGiftReq, [ActivityDailyGiftLogic.payNum]);
  }

  static sendDailyGiftReward({ id, rewards }: ActivityRow): void {
    Requests.send(API.ProtoActivity_ActivityGetGiftAwdReq, { id: Number(id) }, { once: true, context: rewards });
  }

  static recvDailyGiftReward({ rwdState }: Reply<'ProtoActivity_ActivityGetGiftAwdReq'>): void {
    ActivityDailyGiftLogic.rwdState = rwdState;
    showRewards(String(Requests.answered ?? ''));
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** Whether the player has paid enough today and can claim the gift. */
  static showRedPoint(): boolean {
    const { payNum, rwdState } = ActivityDailyGiftLogic;
    return payNum >= numberSetting(Setting.DAILY_GIFT_FROM) && rwdState === 0;
  }
}
