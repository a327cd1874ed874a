import { GameDataConfig } from '../core/GameDataConfig';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { HeroData } from '../hero/heroes/HeroData';
import type { HeroDataClass } from '../hero/heroes/HeroDataClass';
import { HeroLogic } from '../hero/heroes/HeroLogic';

/** Index of the interior skills, which improve the home city, in the result of `getHeroAllSkill`. */
const INTERIOR = 2;
/** Position of a skill's value. `lvparam` has the growth by position: "position:growth per level,…". */
const VALUE_POSITION = 2;
const { PROPERTY_VALUE_TYPE_PERCENTAGE: PER } = GameDataConfig;

export interface BonusHero {
  id: number;
  isOwned: boolean;
  /** In ten-thousandths. For a hero that the player does not own: what the hero would give. */
  value: number;
  /** A skill that gives the bonus. */
  skill: number;
}

/**
 * Heroes whose interior skills raise an attribute in `keys`. The player's own heroes come first, then the highest
 * bonus.
 */
export function bonusHeroes(keys: readonly string[]): BonusHero[] {
  return TemplateReader.getTemplateArray(TemplateReader.HERO)
    .filter(({ id }) => HeroLogic.getIsShowHero(id))
    .flatMap(({ id }) => bonusHero(id, keys) ?? [])
    .sort((a, b) => Number(b.isOwned) - Number(a.isOwned) || b.value - a.value);
}

/** What a hero adds to the attributes in `keys`. Null if he has no interior skill for them. */
function bonusHero(id: number, keys: readonly string[]): BonusHero | null {
  const hero = HeroData.getHeroById(id);
  const interiorSkills = HeroData.getHeroAllSkill(id, hero?.potential ?? 0)[INTERIOR];
  const skills = interiorSkills.filter((skill) => bonusOf(skill, keys));
  if (!skills.length) return null;
  return hero
    ? { id, isOwned: true, value: presentBonus(hero, keys), skill: skills[0] }
    : { id, isOwned: false, value: bonusAtLevelOne(skills, keys), skill: skills[skills.length - 1] };
}

/** Whether one of the player's heroes has learned at least one interior skill that raises an attribute in `keys`. */
export const hasLearnedBonus = (id: number, keys: readonly string[]): boolean =>
  HeroData.getHeroAffairsSkill(id).some(({ skillID, skillLevel }) => skillLevel > 0 && bonusOf(skillID, keys));

const presentBonus = ({ attributes }: HeroDataClass, keys: readonly string[]): number =>
  keys.reduce((sum, key) => sum + (attributes[key] || 0), 0);

/** What a hero would give if the player owned him and he had learned level 1 of each skill. */
const bonusAtLevelOne = (skills: readonly number[], keys: readonly string[]): number =>
  skills.reduce((sum, skill) => sum + bonusOf(skill, keys) + bonusPerLevel(skill), 0);

/** The bonus of a skill if the skill raises one of the attributes in `keys`, otherwise 0. */
function bonusOf(skill: number, keys: readonly string[]): number {
  const [kind, value] = (TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.prop ?? '').split('_');
  return keys.includes(kind + PER) ? Number(value) || 0 : 0;
}

function bonusPerLevel(skill: number): number {
  const growth = splitPlaces(TemplateReader.getTemplateById(TemplateReader.SKILLS, skill)?.lvparam);
  const entry = growth.find((text) => Number(text.split(':')[0]) === VALUE_POSITION);
  return Number(entry?.split(':')[1]) || 0;
}
