import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { HeroData } from '../hero/heroes/HeroData';

const plain = (text: string) => text.replace(/\[color=[^\]]*\]|\[\/color\]/g, '');

/**
 * Prints the skill texts of each hero in one line. Then prints the skills whose column `nxt` (next skill) wrongly
 * contains the skill's own id.
 */
export function testOutPutHeroSkills(): void {
  const { HERO_LV_MAX: top } = SysGameConfig;
  const circles: string[] = [];
  const heroes = TemplateReader.getTemplateArray(TemplateReader.HERO).map(({ id: hero, name, sk }) => {
    const ids = (splitList(sk)[1] ?? '').replace('1:', '').split('|').filter(Boolean);
    const known = ids.flatMap((id) => TemplateReader.getTemplateById(TemplateReader.SKILL, id) ?? []);
    circles.push(...known.filter(({ id, nxt }) => nxt === id).map(({ id }) => `${id}后续技能指向自身`));
    const texts = known
      .filter(({ id, nxt }) => nxt !== id)
      .map(({ id }) => {
        const upgraded = id + GameDataConfig.HERO_UP_SKILL;
        const later = `${TemplateReader.getLanguageById2(Text.AT_LEVEL, top)}${HeroData.getSkillDesc(upgraded, top, hero, '', 1)}`;
        return plain(`${HeroData.getSkillDesc(id, top, hero, '', 1)}|${later}`);
      });
    return `\n${name}|${texts.join('|')}`;
  });
  console.log(heroes.join(''));
  console.log(circles.join('\n'));
}
