import { SkillList } from './rules';
import { GameDataConfig } from '../../core/GameDataConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import { getHeroById } from './ownHeroes';

type Id = number | string;
type HeroRow = NonNullable<ReturnType<typeof TemplateReader.getHeroTemplateById>>;

/** First digit of the ids of hero skills. */
const HERO_SKILL = 1;
/** Stars at which the battle skill in each place awakens. */
const AWAKENING_STARS_SETTING = 100154;

/**
 * The hero's skill ids, by `SkillList`. If the player owns him, they include awakened skills and, if `resonance`, those
 * that he has got from other heroes by exchange.
 */
export function getHeroAllSkill(heroId: Id, quality: Id = 0, resonance = true): number[][] {
  const template = TemplateReader.getHeroTemplateById(heroId, quality);
  const lists = skillLists(template);
  const hero = getHeroById(heroId);
  if (!hero) return lists;
  const battleSkills = lists[SkillList.BATTLE];
  awaken(battleSkills, hero.star);
  if (resonance) replaceExchanged(battleSkills, hero.resonanceSks);
  return lists;
}

/** Replaces the skills that a hero has exchanged by those of the other heroes. */
function replaceExchanged(battleSkills: number[], exchanges: readonly string[]): void {
  exchanges.forEach((exchange, place) => {
    // "other hero:end of the waiting time"
    const partner = Number(exchange.split(':')[0]);
    if (partner > 0 && place < battleSkills.length) battleSkills[place] = getSkillID(partner, place);
  });
}

/**
 * Skill ids of any hero, also of another player, by `SkillList`. `replacements` has the skills that he has got by
 * exchange, by the index of the battle skill that they replace.
 */
export function skillsOf(
  hero: { id: Id; star: number },
  quality: Id = 0,
  replacements: Record<number, Id> | readonly Id[] = {},
): number[][] | undefined {
  const template = TemplateReader.getHeroTemplateById(hero.id, quality);
  if (!template) {
    report('HeroData getheroAllSkill 输入英雄ID错误');
    return undefined;
  }
  const lists = skillLists(template);
  const battleSkills = lists[SkillList.BATTLE];
  // Replaces the skills that his stars have awakened.
  awaken(battleSkills, hero.star);
  for (const [index, skill] of Object.entries(replacements))
    if (Number(skill) > 0) battleSkills[Number(index)] = Number(skill);
  return lists;
}

/**
 * Id of the battle skill that a hero gives to the other hero in an exchange: the awakened one if he has enough stars.
 */
export function getSkillID(heroId: Id, index: number): number {
  const hero = getHeroById(heroId);
  const template = TemplateReader.getHeroTemplateById(heroId, hero?.potential ?? 0);
  const skill = skillLists(template)[SkillList.BATTLE][index] ?? 0;
  const awakenedForm = skill + GameDataConfig.HERO_UP_SKILL;
  const canAwaken = !!TemplateReader.getTemplateById(TemplateReader.SKILL, awakenedForm);
  // A hero whom the player does not own has the stars of his table row.
  const star = hero?.star ?? template?.star ?? 0;
  return canAwaken && star >= awakeningStar(index) ? awakenedForm : skill;
}

/** Star at which the battle skill in this place awakens. */
const awakeningStar = (index: number): number =>
  Number(TemplateReader.getGameConfig(AWAKENING_STARS_SETTING).split(',')[index]);

/**
 * Whether the id is that of an awakened hero skill. Ids of other skills can differ by `HERO_UP_SKILL` too, so the first
 * digit is checked.
 */
export function isJXSkill(skillId: Id): boolean {
  const base = Number(skillId) - GameDataConfig.HERO_UP_SKILL;
  return Math.floor(base / 1_000_000) === HERO_SKILL && !!TemplateReader.getTemplateById(TemplateReader.SKILL, base);
}

export function changeSkillID(skillId: Id): number {
  return Number(skillId) + (isJXSkill(skillId) ? -1 : 1) * GameDataConfig.HERO_UP_SKILL;
}

export function isHaveJXSkill(skillId: Id): boolean {
  const other = changeSkillID(skillId);
  const both = [skillId, other].every((id) => !!TemplateReader.getTemplateById(TemplateReader.SKILL, id));
  return both && (isJXSkill(skillId) || isJXSkill(other));
}

export function getSkillNumByStar(star: number): number {
  return GameDataConfig.HERO_UPSKILL_STAR.filter((needed) => star >= needed).length;
}

export function getHeroFightingSkill(heroId: Id): number[] {
  return getHeroAllSkill(heroId, getHeroById(heroId)?.potential ?? 0)[SkillList.BATTLE];
}

export function getHeroAffairsSkill(heroId: Id): { skillID: number; skillLevel: number }[] {
  const hero = getHeroById(heroId);
  return getHeroAllSkill(heroId, hero?.potential ?? 0)[SkillList.STATIONED].map((skillID, i) => ({
    skillID,
    skillLevel: hero?.ASkLv[i] ?? 0,
  }));
}

/** Skill ids by `SkillList`, read from "0:attack,1:skill|skill|…,2:skill|…". */
export function skillLists(template: HeroRow | undefined): number[][] {
  const lists: number[][] = [[], [], []];
  for (const group of splitList(template?.sk)) {
    const [kind, ids = ''] = group.split(':');
    lists[Number(kind)] = splitList(ids, '|').map(Number);
  }
  return lists;
}

/** Replaces battle skills by their awakened forms: each star above `HERO_WITHOUT_UPSKILL` awakens one more. */
function awaken(skills: number[], star: number): void {
  if (star <= GameDataConfig.HERO_WITHOUT_UPSKILL) return;
  const count = Math.min(getSkillNumByStar(star), skills.length);
  for (let i = 0; i < count; i++) skills[i] += GameDataConfig.HERO_UP_SKILL;
}
