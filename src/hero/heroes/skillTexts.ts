import { followChain } from '../../core/followChain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { getHeroById } from './ownHeroes';
import { getHeroAllSkill } from './skillSets';
import { SkillList } from './rules';
import { readValue, type SkillRow, type SkillValue, skillValues, Source } from './skillValues';

type Id = number | string;

/** What `getSkillAttributes` returns: whole values, or one of the two parts of those that grow with the level. */
enum Part {
  VALUES,
  GROWTHS,
  FIRST_LEVEL_VALUES,
}

/**
 * Values of a skill's effect or condition at a level. `part` can also ask for their growth since level 1, or for the
 * level 1 values of those that grow. Both have 0 for a value that does not grow.
 */
export function getSkillAttributes(
  skillId: Id,
  level: number,
  _kind = 0,
  source = Source.EFFECT,
  part = Part.VALUES,
): SkillValue[] {
  const row = skillRow(skillId);
  if (!row) return [];
  const { values, growths, firstLevelValues } = skillValues(row, level, source);
  if (part === Part.VALUES) return values;
  return part === Part.GROWTHS ? growths : firstLevelValues;
}

const skillRow = (id: unknown): SkillRow | undefined => TemplateReader.getTemplateById(TemplateReader.SKILL, id as Id);

/** The attribute that a skill of a stationed hero raises, and the amount. */
export function getSkillSAttributes(skillId: Id, _level: Id = 1, _heroId: Id = 0): SkillValue[] {
  const prop = TemplateReader.getTemplateById(TemplateReader.SKILLS, skillId)?.prop ?? '';
  return prop ? prop.split('_').map(readValue) : [];
}

/**
 * What a hero improves in a building when he is stationed there: name of the attribute and amount. Null if none of his
 * learned skills helps this building.
 */
export function getStationedSkillAttr(heroId: Id, buildingId: Id): SkillValue[] | null {
  const attributesOfBuilding = splitList(TemplateReader.getTemplateById(TemplateReader.BUILD, buildingId)?.propertyS);
  const hero = getHeroById(heroId);
  const skills = hero?.ASkId ?? getHeroAllSkill(heroId)[SkillList.STATIONED];
  for (const [place, skill] of skills.entries()) {
    // A hero whom the player does not own is shown with learned skills.
    const level = hero ? hero.ASkLv[place] : numberSetting(Setting.SUPPOSED_LEVEL);
    const isLearned = level >= 1;
    if (!isLearned) continue;
    const improvement = getSkillSAttributes(skill, level, heroId);
    const [attribute] = improvement;
    if (attributesOfBuilding.includes(String(attribute))) return improvement;
  }
  return null;
}

export function getSkillCommonDesc(skillId: Id, level = 1, _kind = 0, text = '', flag = 0): string {
  return text + describe(skillId, level, flag, true);
}

export function getSkillDesc(skillId: Id, level: Id = 1, _heroId: Id = 0, text = '', flag = 0): string {
  return getSkillCommonDesc(skillId, Number(level), 0, text, flag);
}

/**
 * Whether a skill becomes stronger with its level. This can be true although the description is the same at each level.
 */
export function growsWithLevel(skillId: Id): boolean {
  const row = TemplateReader.getTemplateById(TemplateReader.SKILL, skillId);
  return !!row && (!!(row.lvparam || row.judgelvparam || row.objudgeparamlv) || growsWithLevel(row.nxt));
}

export function getTempleDesc(skillId: Id, level: Id = 1, text = '', _flag = 0): string {
  return text + describe(skillId, Number(level), 0, false);
}

export function getSkillSDesc(skillId: Id, level: Id = 1, heroId: Id = 0, flag = 0): string {
  const values = getSkillSAttributes(skillId, level, heroId).slice(1);
  return ComFunConfig.formateSkill(
    TemplateReader.getTemplateById(TemplateReader.SKILLS, skillId)?.desc ?? '',
    values,
    0,
    flag,
  );
}

export function getSkillDescs(skillIds: readonly Id[], heroId: Id): string {
  return skillIds.map((id) => getSkillDesc(id, 1, heroId)).join('\n');
}

/**
 * Description of a skill and of those that follow from it: the next skill of its chain (`nxt`), or a skill that it
 * gives to fighters. If `withGiven` is false, the text does not describe what the first skill gives. `flag` 1 leaves
 * out values of 0.
 */
function describe(skillId: Id, level: number, flag: number, withGiven: boolean): string {
  const firstSkill = skillRow(skillId);
  const skills = followChain(firstSkill, (skill) => {
    if (skill.nxt) return skillRow(skill.nxt);
    const isGivenSkillHidden = skill === firstSkill && !withGiven;
    return isGivenSkillHidden ? null : skillGivenBy(skill);
  });
  return skills.map((skill) => textOf(skill, level, flag)).join('');
}

/** The skill that a skill gives to fighters, if any. */
const skillGivenBy = ({ action, actParam }: SkillRow) => (action === 'getskill' ? skillRow(actParam) : null);

/** Text of a single skill, with the values of its effect and of its condition at this level. */
function textOf(skill: SkillRow, level: number, flag: number): string {
  const { values: effect } = skillValues(skill, level, Source.EFFECT);
  const { values: condition } = skillValues(skill, level, Source.CONDITION);
  const textWithEffect = ComFunConfig.formateSkill(skill.desc ?? '', effect, 0, flag);
  return ComFunConfig.formateSkill2(textWithEffect, condition, flag);
}
