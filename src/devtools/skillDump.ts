import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { HeroData } from '../hero/heroes/HeroData';

const withoutColors = (text: string) => text.replace(/\[color=[^\]]*\]|\[\/color\]/g, '');

/** Prints the skill texts of each hero in one line, and then the ids of the skills with a wrong next skill. */
export function testOutPutHeroSkills(): void {
  const heroes = TemplateReader.getTemplateArray(TemplateReader.HERO);
  const lines = heroes.map(({ id: heroId, name, sk }) => {
    const skills = skillsIn(sk).filter((skill) => !isOwnNextSkill(skill));
    return `\n${name}|${skills.map(({ id }) => textsOfSkill(id, heroId)).join('|')}`;
  });
  const wrongSkills = heroes.flatMap(({ sk }) => skillsIn(sk).filter(isOwnNextSkill));
  console.log(lines.join(''));
  console.log(wrongSkills.map(({ id }) => `${id}后续技能指向自身`).join('\n'));
}

/** Reads a hero's skills from the column `sk`, which has the form "0:attack,1:skill|skill". */
function skillsIn(sk: string): RowOf<typeof TemplateReader.SKILL>[] {
  const skillIds = (splitList(sk)[1] ?? '').replace('1:', '').split('|').filter(Boolean);
  return skillIds.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.SKILL, id) ?? []);
}

/** Whether the column `nxt` (next skill) wrongly contains the skill's own id. */
const isOwnNextSkill = ({ id, nxt }: RowOf<typeof TemplateReader.SKILL>) => nxt === id;

/** Returns the texts of a hero's skill and of its awakened form, both at the highest level, joined by "|". */
function textsOfSkill(skillId: number, heroId: number): string {
  const { HERO_LV_MAX: highestLevel } = SysGameConfig;
  const textOf = (id: number) => HeroData.getSkillDesc(id, highestLevel, heroId, '', 1);
  const awakenedId = skillId + GameDataConfig.HERO_UP_SKILL;
  const atLevel = TemplateReader.getLanguageById2(Text.AT_LEVEL, highestLevel);
  return withoutColors(`${textOf(skillId)}|${atLevel}${textOf(awakenedId)}`);
}
