import { TemplateReader } from '../../core/TemplateReader';
import { type Condition, meets } from './banRules';
import { HeroData } from '../heroes/HeroData';

export const KIND_HERO = 1;

/** A condition for a hero or a troop type, such as "country:include:1". */
export class BanItem implements Condition {
  readonly type: string;
  readonly limit: string;
  readonly value: number;

  constructor({ type, limit, value }: Condition) {
    this.type = type;
    this.limit = limit;
    this.value = value;
  }

  isOK(id: number, potential = 0, kind = KIND_HERO, exact = false): boolean {
    const isHero = kind === KIND_HERO;
    const row = TemplateReader.getTemplateById<string>(isHero ? TemplateReader.HERO : TemplateReader.ARMY, id);
    // `getHeroTemplateById` copies a whole table row, which is slow: call it only for conditions on the quality.
    const grade =
      this.type !== 'potential'
        ? 0
        : Number(isHero ? TemplateReader.getHeroTemplateById(id, potential)?.potential : row?.quality);
    return meets({ row, grade, own: HeroData.getHeroById(id) }, this, exact);
  }
}
