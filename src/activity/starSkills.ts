import { GameDataConfig } from '../core/GameDataConfig';
import { skillName } from '../core/names';
import { TemplateReader } from '../core/TemplateReader';
import { skillLists } from '../hero/heroes/skillSets';
import { ComSlot } from '../ui/widgets/ComSlot';
import { featuredTarget, type StarCard } from './starCards';

// The skill that the featured hero or troop type gets with each star. The star cards show it beside their rewards.

/** Kinds of skills that a star brings: values of the column `chero` for heroes, and of `carmy` for troop types. */
enum SkillKind {
  NEW_BATTLE_SKILL = 1,
  TROOP = 2,
  AWAKENED = 3,
  NEW_AFFAIR_SKILL = 4,
}
/** The skill that each star brings: number of the list in `skillLists`, and index in that list. */
const UNLOCKED_SKILLS = [[1, 0], [1, 1], [2, 1], [1, 2], [1, 3], [1, 3]] as const; // prettier-ignore
// Lists in `skillLists`
const BATTLE_SKILLS = 1;
const AFFAIR_SKILLS = 2;
/** The star that awakens the hero's first skill. Each further star awakens the next one. */
const FIRST_AWAKENING = 7;
/** The id of a troop skill is 100 times the skill's number, plus its form: 1 basic, 2 improved. */
const IMPROVED_FORM = 2;

export interface StarSkill {
  /** The skill as text for an item icon, "type:id:count". */
  entry: string;
  name: string;
  isTroops: boolean;
  /** Text like `entry`, for the hero skill that an awakened skill improves. */
  former?: string;
}

/** The skill that a star brings to the featured hero or troop type, or null if the star brings none. */
export function skillOf({ paid, star }: StarCard): StarSkill | null {
  const { id, isHero } = featuredTarget();
  const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
  // A star can bring different kinds of skills to heroes (`chero`) and to troop types (`carmy`).
  const kind: SkillKind = isHero ? paid.chero : paid.carmy;
  switch (kind) {
    case SkillKind.NEW_BATTLE_SKILL:
    case SkillKind.NEW_AFFAIR_SKILL:
      return unlockedSkill(skillLists(hero), star);
    case SkillKind.AWAKENED:
      return awakenedSkill(skillLists(hero), star);
    case SkillKind.TROOP: {
      // A hero brings the skill of the troop type that belongs to him.
      const troopType = hero?.army2 ?? id;
      return troopSkill(troopType);
    }
    default:
      return null;
  }
}

/** A skill that the hero does not have before he reaches the star. */
function unlockedSkill(lists: readonly number[][], star: number): StarSkill | null {
  const [list, index] = UNLOCKED_SKILLS[star] ?? UNLOCKED_SKILLS[0];
  const skill = lists[list][index];
  const [table, slotType] =
    list === AFFAIR_SKILLS ? [TemplateReader.SKILLS, ComSlot.SKILLS] : [TemplateReader.SKILL, ComSlot.SKILL];
  const name = TemplateReader.getTemplateById(table, skill)?.name;
  return name ? { entry: `${slotType}:${skill}:1`, name, isTroops: false } : null;
}

/** The awakened form of a skill that the hero already has. */
function awakenedSkill(lists: readonly number[][], star: number): StarSkill | null {
  const formerSkill = lists[BATTLE_SKILLS][star - FIRST_AWAKENING];
  const skill = formerSkill + GameDataConfig.HERO_UP_SKILL;
  const name = skillName(skill);
  const entryOf = (id: number) => `${ComSlot.SKILL}:${id}:1`;
  return name ? { entry: entryOf(skill), name, isTroops: false, former: entryOf(formerSkill) } : null;
}

/** The improved form of the troop type's last skill. */
function troopSkill(troopType: number): StarSkill | null {
  const skills = TemplateReader.getTemplateById(TemplateReader.ARMY, troopType)?.sk1 ?? '';
  const lastSkill = Number(skills.split('|').at(-1));
  const skill = 100 * lastSkill + IMPROVED_FORM;
  const name = TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skill)?.name;
  return name ? { entry: `${ComSlot.A_SKILLS}:${skill}:1`, name, isTroops: true } : null;
}
