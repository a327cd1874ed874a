import { TemplateReader } from '../core/TemplateReader';
import { HeroRecords } from './HeroRecords';

type Id = number | string;

/** Skills of heroes: which they have, how strong those are, and the texts that describe them. */
export class HeroSkills extends HeroRecords {
  static readonly HeroSkillLv: number = 100;

  /** Per kind: the plain attack, the fighting skills, those of a stationed hero. */
  static getHeroAllSkill(heroId: Id, quality: Id = 0, _resonance = true): number[][] {
    const template = TemplateReader.getHeroTemplateById(heroId, quality);
    const lists: number[][] = [[], [], []];
    for (const group of String(template?.sk ?? '').split(',').filter(Boolean)) {
      const [kind, ids = ''] = group.split(':');
      lists[Number(kind)] = ids.split('|').filter(Boolean).map(Number);
    }
    return lists;
  }

  static getRealSkillLv(sent: number): number {
    return sent;
  }

  static getHeroFightingSkill(heroId: Id): number[] {
    return HeroSkills.getHeroAllSkill(heroId)[1];
  }

  static getSkillCommonDesc(skillId: Id, _level = 1, _kind = 0, text = '', _flag = 0): string {
    return text + String(TemplateReader.getTemplateById(TemplateReader.SKILL, skillId)?.desc ?? '');
  }

  static getSkillDesc(skillId: Id, level: Id = 1, _heroId: Id = 0, text = '', flag = 0): string {
    return HeroSkills.getSkillCommonDesc(skillId, Number(level), 0, text, flag);
  }

  static getTempleDesc(skillId: Id, level: Id = 1, text = '', _flag = 0): string {
    return HeroSkills.getSkillCommonDesc(skillId, Number(level), 0, text);
  }

  static getSkillSDesc(skillId: Id, _level: Id = 1, _heroId: Id = 0, _flag = 0): string {
    return String(TemplateReader.getTemplateById(TemplateReader.SKILLS, skillId)?.desc ?? '');
  }

  static getSkillStarTip(_skillIndex: number, _heroId: Id, _kind: number): string {
    return '';
  }
}
