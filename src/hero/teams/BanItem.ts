import { TemplateReader } from '../../core/TemplateReader';
import { meets } from './banRules';
import type { Condition } from './readRules';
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

  /**
   * Whether a hero or troop type meets the condition. `potential` is the hero's present grade; 0 means his grade in the
   * table. `exact` requires exactly the grade of the condition, not at least this grade.
   */
  isOK(id: number, potential = 0, kind = KIND_HERO, exact = false): boolean {
    const isHero = kind === KIND_HERO;
    const row = TemplateReader.getTemplateById<string>(isHero ? TemplateReader.HERO : TemplateReader.ARMY, id);
    const findGrade = () =>
      Number(isHero ? TemplateReader.getHeroTemplateById(id, potential)?.potential : row?.quality);
    // `getHeroTemplateById` copies a whole table row, which is slow. Only conditions on the grade need it.
    const needsGrade = this.type === 'potential';
    return meets({ row, grade: needsGrade ? findGrade() : 0, own: HeroData.getHeroById(id) }, this, exact);
  }
}

/** Present grades of heroes by their ids. Heroes can be raised above their grade in the table. */
export type Potentials = ReadonlyMap<number, number> | null;

/** Present grade of a hero; 0 stands for his grade in the table. `owned`: see `checkTeam`. */
export function potentialOf(id: number, potentials: Potentials, owned: boolean): number {
  const ownGrade = () => HeroData.getHeroById(id)?.potential ?? 0;
  return potentials?.get(id) || (owned ? ownGrade() : 0);
}
