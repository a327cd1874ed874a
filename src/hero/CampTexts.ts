/*
 * Turns table rows into the labels, skill texts and star values that troop pages show. Skill texts
 * are built by following linked skills and filling each description with values parsed from its
 * row. It keeps no state of its own.
 */
import { chain } from '../core/chain';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { jobName } from '../core/jobs';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { ArmyClassData } from './ArmyClassData';
import { HeroData } from './HeroData';
import { readValue, type SkillValue } from './skillValues';

type Id = number | string;

const FIRST_GRADE = 106155;
const ANYBODY = 105694;

/** What the troop pages and tips say. */
export class CampTexts {
  /** Whom a troop type suits: the label of one of its conditions. */
  getNumByLgID(kind: string, value: Id): string {
    switch (kind) {
      case 'country':
        // Labels lie in sequence, so the value is added to a base id: country 3 reads label
        // 101003.
        return TemplateReader.getLanguageById(101000 + Number(value));
      case 'sex':
        return TemplateReader.getLanguageById(101014 + Number(value));
      case 'job':
        return jobName(value) ? TemplateReader.getLanguageById(jobName(value)) : '';
      case 'id':
        return String(TemplateReader.getTemplateById(TemplateReader.HERO, value)?.name ?? '');
      default:
        return TemplateReader.getLanguageById(ANYBODY);
    }
  }

  getColorByGrade(grade: number): [name: string, colour: number] | undefined {
    // Written as a negated range so that NaN is refused too. Grade 2 gives label 106157 and the
    // third quality colour constant.
    if (!(grade >= 0 && grade <= 5)) return undefined;
    return [TemplateReader.getLanguageById(FIRST_GRADE + grade), GameDataConfig.ITEM_QUALITY_1 + grade];
  }

  /** The values of a skill's effect (0) or of its condition (1). */
  getSkillParm(skillId: Id, which = 0): SkillValue[] | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skillId);
    if (!row) return undefined;
    const text = String((which === 0 ? row.actParam : row.judgeParam) ?? '');
    // An empty condition has no values, while an empty effect goes on to the split and gives a
    // single 0.
    if (which === 1 && !text) return [];
    // Empty parts become 0 to keep the later values in their places: "5,,8" has three.
    return text.split(row.action === 'changeprop' ? '_' : ',').map((part) => (part === '' ? 0 : readValue(part)));
  }

  /** The text of a skill and of those that it sets off. */
  getactParam(skillId: Id, text = '', mode = 0): string {
    const find = (id: unknown) => TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, id as Id);
    // A skill's nxt comes first; without one, a getskill action leads to the skill named in
    // actParam. Otherwise the chain ends.
    const rows = chain(find(skillId), (row) =>
      Number(row.nxt) ? find(row.nxt) : row.action === 'getskill' ? find(row.actParam) : null,
    );
    return (
      text +
      rows
        .map((row) => {
          // Effect values are filled in first, and the condition values then go into that result.
          const filled = ComFunConfig.formateSkill(String(row.desc ?? ''), this.getSkillParm(row.id) ?? [], 0, mode);
          return ComFunConfig.formateSkill2(filled, this.getSkillParm(row.id, 1) ?? []);
        })
        .join('')
    );
  }

  getHeroNameCom<K extends string>(
    troop: Pick<ArmyClassData, 'armyData' | 'quality'>,
    component: UiComponent<K>,
  ): void {
    HeroData.getHeroNameCom(
      { name: String(troop.armyData.name ?? ''), quality: troop.quality, country: Number(troop.armyData.country) },
      component,
      1,
    );
  }

  /** What a star gives: flat values under the attribute, shares of ten thousand under the attribute and "per". */
  getPropByStar(star: number): Record<string, number> | 0 {
    // Outside the range the answer is the number 0, not an empty record, so callers must test for
    // it.
    if (star < 1 || star > GameDataConfig.ARMY_STAR) return 0;
    const totals: Record<string, number> = {};
    // Zeros come first so that attributes the star does not raise still read as 0.
    for (const key of SysGameConfig.GAMWE_ATTRIBUTES_TOTAL) totals[key] = totals[`${key}per`] = 0;
    for (const [key, [share, flat]] of Object.entries(
      ComFunConfig.StringToObj(String(TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star)?.prop ?? '')),
    )) {
      // The pair holds the share before the flat value: [300, 50] for atk gives atk 50 and atkper
      // 300, which is 3%.
      totals[key] = flat;
      totals[`${key}per`] = share;
    }
    return totals;
  }
}
