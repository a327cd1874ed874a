import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { periodAt } from './giftPeriod';

const BOUGHT = 1;

/** A pack of rewards in a `TriggerGiftItem`. */
export class TriggerGiftItemID {
  uid = 0;
  id = 0;
  /** 0: on offer; 1: bought. */
  state = 0;
  /** Rewards that the player has selected. */
  extraItem = '';
  giftPlanItemID = 0;

  get row() {
    return TemplateReader.getTemplateById(TemplateReader.PAY_GIFT, this.id)!;
  }

  get isBought(): boolean {
    return this.state === BOUGHT;
  }

  buy(extraItem: string): void {
    this.state = BOUGHT;
    this.extraItem = extraItem;
  }
}

/** A group of packs that are offered together for a limited time. */
export class TriggerGiftItem {
  id = 0;
  uid = 0;
  aryItem: TriggerGiftItemID[] = [];
  starTime = 0;
  /** Number of the offer's current period, from 1. Each period has its own countdown. */
  times = 0;
  isFirst = false;

  static of({ id, uid, infos, startTime, times, isFirst }: Messages['ProtoActivity.PayGiftGroup']): TriggerGiftItem {
    const aryItem = infos
      .filter((pack) => {
        const isKnown = !!TemplateReader.getTemplateById(TemplateReader.PAY_GIFT, pack.id);
        if (!isKnown) console.warn(`the table of gift packs lacks ${pack.id}`);
        return isKnown;
      })
      .map(({ planid, uid: pack, id: row, state, extraItem }) =>
        Object.assign(new TriggerGiftItemID(), { uid: pack, id: row, state, extraItem, giftPlanItemID: planid }),
      );
    return Object.assign(new TriggerGiftItem(), { id, uid, aryItem, starTime: startTime, times, isFirst });
  }

  get plan() {
    return TemplateReader.getTemplateById(TemplateReader.GIFT_PLAN_ITEM, this.aryItem[0].giftPlanItemID);
  }

  /** Seconds until the current period ends. */
  getRemainingTime(): number {
    const { plan, starTime, times } = this;
    if (!plan) return 0;
    const period = periodAt(
      starTime,
      times,
      plan.expireTime,
      this.aryItem[0].row.showtime,
      CharData.getCurServerTime(),
    );
    this.times = period.times;
    return period.left;
  }
}
