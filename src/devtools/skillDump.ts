import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { HeroData } from '../hero/heroes/HeroData';

const withoutColors = (text: string) => text.replace(/\[color=[^\]]*\]|\[\/color\]/g, '');

/**
 * Prints the skill texts of each hero in one line. Then prints the skills whose column `nxt` (next skill) wrongly
 * contains the skill's own id.
 */
export function testOutPutHeroSkills(): void {
  const wrongSkills: string[] = [];
  const heroes = TemplateReader.getTemplateArray(TemplateReader.HERO).map(({ id: heroId, name, sk }) => {
    // Column `sk` has the form "0:attack,1:skill|skill".
    const skillIds = (splitList(sk)[1] ?? '').replace('1:', '').split('|').filter(Boolean);
    const skills = skillIds.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.SKILL, id) ?? []);
    const isWrong = ({ id, nxt }: (typeof skills)[number]) => nxt === id;
    wrongSkills.push(...skills.filter(isWrong).map(({ id }) => `${id}后续技能指向自身`));
    const texts = skills.filter((skill) => !isWrong(skill)).map(({ id }) => textsOfSkill(id, heroId));
    return `\n${name}|${texts.join('|')}`;
  });
  console.log(heroes.join(''));
  console.log(wrongSkills.join('\n'));
}

/** Returns the texts of a hero's skill and of its awakened form, both at the highest level, joined by "|". */
function textsOfSkill(skillId: number, heroId: number): string {
  const { HERO_LV_MAX: highestLevel } = SysGameConfig;
  const textOf = (id: number) => HeroData.getSkillDesc(id, highestLevel, heroId, '', 1);
  const awakenedId = skillId + GameDataConfig.HERO_UP_SKILL;
  const atLevel = TemplateReader.getLanguageById2(Text.AT_LEVEL, highestLevel);
  return withoutColors(`${textOf(skillId)}|${atLevel}${textOf(awakenedId)}`);
}
