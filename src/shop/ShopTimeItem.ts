import { DAY } from '../core/day';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';

/** A shop that is open to this player for a while. */
export class ShopTimeItem {
  sid = 0;
  group = 0;
  starTime = 0;
  /** How often each of its goods was bought. */
  shopData = new Map<number, number>();

  get goods() {
    return TemplateReader.getTemplateArray(TemplateReader.SHOP_EX).filter(({ group }) => group === this.group);
  }

  isBought(id: number | string): boolean {
    return (this.shopData.get(Number(id)) ?? 0) > 0;
  }

  /** Whole seconds until it closes. */
  getRemainingTime(): number {
    const lasts = TemplateReader.getTemplateById(TemplateReader.SHOP_TYPE_EX, this.group)?.time || DAY;
    return Math.max(0, Math.ceil(this.starTime + lasts - CharData.getCurServerTime()));
  }
}
