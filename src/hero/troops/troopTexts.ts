import { followChain } from '../../core/followChain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { countryName } from '../../core/countries';
import { GameDataConfig } from '../../core/GameDataConfig';
import { jobName } from '../../core/jobs';
import { heroName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { ArmyClassData } from './ArmyClassData';
import { HeroData } from '../heroes/HeroData';
import { readValue, type SkillValue } from '../heroes/skillValues';

type Id = number | string;

const FIRST_GRADE_TEXT = 106155;
const ANYBODY_TEXT = 105694;

/** Label of a condition that says which heroes suit a troop type. */
export function getNumByLgID(kind: string, value: Id): string {
  switch (kind) {
    case 'country':
      return TemplateReader.getLanguageById(countryName(value));
    case 'sex':
      return TemplateReader.getLanguageById((101014 + Number(value)) as TextId);
    case 'job':
      return jobName(value) ? TemplateReader.getLanguageById(jobName(value)) : '';
    case 'id':
      return heroName(value);
    default:
      return TemplateReader.getLanguageById(ANYBODY_TEXT);
  }
}

export function getColorByGrade(grade: number): [name: string, colour: number] | undefined {
  if (!(grade >= 0 && grade <= 5)) return undefined;
  return [TemplateReader.getLanguageById((FIRST_GRADE_TEXT + grade) as TextId), GameDataConfig.ITEM_QUALITY_1 + grade];
}

export function getHeroNameCom(troop: Pick<ArmyClassData, 'armyData' | 'quality'>, component: UiComponent): void {
  HeroData.getHeroNameCom(
    { name: troop.armyData.name ?? '', quality: troop.quality, country: Number(troop.armyData.country) },
    component,
    1,
  );
}

/** Values of a skill: `which` 0 returns those of its effect, 1 those of its condition. */
export function getSkillParm(skillId: Id, which = 0): SkillValue[] | undefined {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skillId);
  if (!row) return undefined;
  const text = (which === 0 ? row.actParam : row.judgeParam) ?? '';
  if (which === 1 && !text) return [];
  return text.split(row.action === 'changeprop' ? '_' : ',').map((part) => (part === '' ? 0 : readValue(part)));
}

/** Description of a skill and of the skills that it triggers. */
export function getactParam(skillId: Id, text = '', mode = 0): string {
  const find = (id: unknown) => TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, id as Id);
  const rows = followChain(find(skillId), (row) =>
    row.nxt ? find(row.nxt) : row.action === 'getskill' ? find(row.actParam) : null,
  );
  return (
    text +
    rows
      .map((row) => {
        const filled = ComFunConfig.formateSkill(row.desc ?? '', getSkillParm(row.id) ?? [], 0, mode);
        return ComFunConfig.formateSkill2(filled, getSkillParm(row.id, 1) ?? []);
      })
      .join('')
  );
}
