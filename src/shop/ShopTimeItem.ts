import { DAY } from '../core/day';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

/** A shop that is open to this player for a limited time. */
export class ShopTimeItem {
  sid = 0;
  group = 0;
  starTime = 0;
  /** Number of purchases, by row id. */
  shopData = new Map<number, number>();

  get goods() {
    return TemplateReader.getTemplateArray(TemplateReader.SHOP_EX).filter(({ group }) => group === this.group);
  }

  isBought(id: number | string): boolean {
    return (this.shopData.get(Number(id)) ?? 0) > 0;
  }

  /** Whole seconds until the shop closes. */
  getRemainingTime(): number {
    const duration = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE_EX, this.group)?.time || DAY;
    return Math.max(0, Math.ceil(this.starTime + duration - CharData.getCurServerTime()));
  }
}
