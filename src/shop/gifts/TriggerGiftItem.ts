import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { periodAt } from './giftPeriod';

type PackInfo = Messages['ProtoActivity.PayGiftGroup']['infos'][number];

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

  static of({ uid, id, state, extraItem, planid }: PackInfo): TriggerGiftItemID {
    return Object.assign(new TriggerGiftItemID(), { uid, id, state, extraItem, giftPlanItemID: planid });
  }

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

  /** Creates a group from the server's record, without packs that are missing in the client's table. */
  static of({ id, uid, infos, startTime, times, isFirst }: Messages['ProtoActivity.PayGiftGroup']): TriggerGiftItem {
    const isKnown = (pack: { id: number }) => {
      const row = TemplateReader.getTemplateById(TemplateReader.PAY_GIFT, pack.id);
      if (!row) console.warn(`the table of gift packs lacks ${pack.id}`);
      return !!row;
    };
    const aryItem = infos.filter(isKnown).map((pack) => TriggerGiftItemID.of(pack));
    return Object.assign(new TriggerGiftItem(), { id, uid, aryItem, starTime: startTime, times, isFirst });
  }

  get plan() {
    return TemplateReader.getTemplateById(TemplateReader.GIFT_PLAN_ITEM, this.aryItem[0].giftPlanItemID);
  }

  /** Seconds until the current period ends. Also updates `times`, the number of the period. */
  getRemainingTime(): number {
    const { plan, starTime, times } = this;
    if (!plan) return 0;
    const { expireTime: periodLength } = plan;
    const { showtime: periodCount } = this.aryItem[0].row;
    const period = periodAt(starTime, times, periodLength, periodCount, CharData.getCurServerTime());
    this.times = period.times;
    return period.left;
  }
}
