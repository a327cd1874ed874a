/*
 * Decides whether one hero or troop type meets a single condition. Types in `OWNED` go through
 * `compare` with the hero's record from `HeroData`; the others read a template row and know only
 * "include" and "exclude". A missing record or row, or an unknown word, fails the condition.
 */
import { TemplateReader } from '../core/TemplateReader';
import { HeroData } from './HeroData';

export const KIND_HERO = 1;

const OWNED: Record<string, 'star' | 'lv' | 'rank'> = { herostar: 'star', herolv: 'lv', heroclass: 'rank' };

export function compare(value: number, limit: string, wanted: number): boolean {
  switch (limit) {
    case 'eq': return value === wanted;
    case 'lt': return value < wanted;
    case 'gt': return value > wanted;
    case 'lte': return value <= wanted;
    case 'gte': return value >= wanted;
    default: return false;
  }
}

/** One condition on a hero or a troop type: "country:include:1". */
export class BanItem {
  constructor(readonly type: string, readonly limit: string, readonly value: number) {}

  isOK(id: number, potential = 0, kind = KIND_HERO, exact = false): boolean {
    const { type, limit, value } = this;
    if (type in OWNED) {
      const hero = HeroData.getHeroById(id);
      // The limits here are those of `compare`, so "include" fails for these types, and a hero who
      // is not found fails even "lt".
      return !!hero && compare(hero[OWNED[type]], limit, value);
    }
    const row = TemplateReader.getTemplateById(kind === KIND_HERO ? TemplateReader.HERO : TemplateReader.ARMY, id) as Record<string, unknown> | undefined;
    if (!row || (limit !== 'include' && limit !== 'exclude')) return false;
    const wanted = limit === 'include';
    switch (type) {
      case 'country': case 'job': case 'sex': case 'quality':
        return (Number(row[type]) === value) === wanted;
      case 'potential': {
        const own = Number(kind === KIND_HERO ? TemplateReader.getHeroTemplateById(id, potential)?.potential : row.quality);
        // With value 3, a potential of 4 passes "include" but fails it when `exact` is set;
        // "exclude" turns away 3 alone.
        return wanted ? (exact ? own === value : own >= value) : own !== value;
      }
      case 'hero': case 'army':
        return (Number(row.id) === value) === wanted;
      default:
        return false;
    }
  }
}
