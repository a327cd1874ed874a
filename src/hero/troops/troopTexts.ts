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
const HIGHEST_GRADE = 5;
/** The texts for both sexes follow this one. */
const SEX_TEXTS = 101014;
const ANYBODY_TEXT = 105694;

/** Which heroes suit a troop type, as a text: the name of a country, sex, job or hero, or "anybody". */
export function getNumByLgID(kind: string, value: Id): string {
  switch (kind) {
    case 'country':
      return TemplateReader.getLanguageById(countryName(value));
    case 'sex':
      return TemplateReader.getLanguageById((SEX_TEXTS + Number(value)) as TextId);
    case 'job':
      return jobName(value) ? TemplateReader.getLanguageById(jobName(value)) : '';
    case 'id':
      return heroName(value);
    default:
      return TemplateReader.getLanguageById(ANYBODY_TEXT);
  }
}

/** Name and colour of a grade from 0 (D) to 5 (SS). */
export function getColorByGrade(grade: number): [name: string, colour: number] | undefined {
  const isGrade = grade >= 0 && grade <= HIGHEST_GRADE;
  if (!isGrade) return undefined;
  return [TemplateReader.getLanguageById((FIRST_GRADE_TEXT + grade) as TextId), GameDataConfig.ITEM_QUALITY_1 + grade];
}

export function getHeroNameCom(troop: Pick<ArmyClassData, 'armyData' | 'quality'>, component: UiComponent): void {
  HeroData.getHeroNameCom(
    { name: troop.armyData.name ?? '', quality: troop.quality, country: Number(troop.armyData.country) },
    component,
    1,
  );
}

/** Which values of a skill `getSkillParm` returns. */
enum ValuesOf {
  EFFECT,
  CONDITION,
}

/** The values that fill the description of a skill. */
export function getSkillParm(skillId: Id, which = ValuesOf.EFFECT): SkillValue[] | undefined {
  const skill = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skillId);
  if (!skill) return undefined;
  const text = (which === ValuesOf.EFFECT ? skill.actParam : skill.judgeParam) ?? '';
  if (which === ValuesOf.CONDITION && !text) return [];
  const separator = skill.action === 'changeprop' ? '_' : ',';
  return text.split(separator).map((value) => (value === '' ? 0 : readValue(value)));
}

/** Adds the description of a skill, and of the skills that it triggers, to `text`. `_mode` has no effect. */
export function getactParam(skillId: Id, text = '', _mode = 0): string {
  const descriptions = withTriggeredSkills(skillId).map(({ id, desc }) => {
    const effectValues = getSkillParm(id) ?? [];
    const conditionValues = getSkillParm(id, ValuesOf.CONDITION) ?? [];
    // The values of the effect replace {p1}, {p2} …, those of the condition {d1}, {d2} …
    return ComFunConfig.formateSkill2(ComFunConfig.formateSkill(desc ?? '', effectValues), conditionValues);
  });
  return text + descriptions.join('');
}

/** A skill, the skill that it triggers, the skill that this one triggers, and so on. */
function withTriggeredSkills(skillId: Id) {
  const findSkill = (id: unknown) => TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, id as Id);
  return followChain(findSkill(skillId), ({ nxt: nextSkill, action, actParam }) => {
    if (nextSkill) return findSkill(nextSkill);
    // The action "getskill" has a skill as its value.
    return action === 'getskill' ? findSkill(actParam) : null;
  });
}
