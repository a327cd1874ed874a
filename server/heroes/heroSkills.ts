import { SkillList } from '../../src/hero/heroes/rules';
import { shownSkillLevel } from '../../src/hero/heroes/skillLevels';
import { skinOf, wornBy } from './phantoms';
import type { Player } from '../core/Player';
import { memoize, row } from '../core/tables';
import { splitList } from '../../src/core/splitList';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { learnsByTraining } from '../player/profile';
import { type Hero, unionRow, fatesOf, jobSteps, heroById, skillStars, valueRowOf } from './heroes';

// The skills of a hero. He has a normal attack, four fighting skills, and four stationed skills, which work outside
// battles. `Hero.skills` and `Hero.stationed` have their levels. `battleSkills` returns what he has in battle: there,
// two heroes can exchange the fighting skills in the same place.

/** Ids of the hero's skills of one kind. */
export const skillIds = (hero: Hero, kind: SkillList): number[] => skillsByKind(valueRowOf(hero)?.sk ?? '')[kind] ?? [];

/** Reads the ids of a hero's skills from "kind:id|id,…". */
const skillsByKind = memoize((cell: string) =>
  cell.split(',').map((kind) => splitList(kind.split(':')[1], '|').map(Number)),
);

/**
 * Opens the skills for which the hero has enough stars or, if the player's heroes learn by training, a sufficient rank.
 * Open skills keep their levels.
 */
export function openReachedSkills(player: Player, hero: Hero): void {
  const starsOrRank = learnsByTraining(player) ? hero.rank : hero.star;
  const open = (levels: number[], neededForSkills: number[] = []) =>
    neededForSkills.forEach((needed, skill) => {
      const isLocked = !levels[skill];
      if (isLocked && needed <= starsOrRank) levels[skill] = 1;
    });
  const [neededForFighting, neededForStationed] = skillStars(hero.id);
  open(hero.skills, neededForFighting);
  open(hero.stationed, neededForStationed);
}

// In battle

/** Kind of a phantom card's skill that works in battle. Others help outside battles. */
const BATTLE_SKILL = '1';

/**
 * Skills that the hero has in battle: his normal attack, the fighting skills that he has learned, and passive skills.
 */
export function battleSkills(player: Player, hero: Hero): { id: number; level: number }[] {
  const fighting = skillIds(hero, SkillList.BATTLE).flatMap((_ownSkill, place) => {
    const level = hero.skills[place];
    // The skill in this place may be exchanged with that of another hero.
    return level > 0 ? [{ id: skillIdAt(player, hero, place), level: shownSkillLevel(level) }] : [];
  });
  return [
    ...skillIds(hero, SkillList.ATTACK).map((id) => ({ id, level: 1 })),
    ...fighting,
    ...[...passiveSkills(player, hero)].map((id) => ({ id, level: 1 })),
  ];
}

/** Ids of the skills that the hero's unions, talents, bonds, second job and phantom cards give him in battle. */
function passiveSkills(player: Player, hero: Hero): Set<number> {
  // Only the most advanced of his union lines (series of bonuses) gives its skill.
  const unions = (hero.unions ?? []).map(([level, step], i) => ({ line: i + 1, level, step }));
  const [bestUnion] = unions.sort((a, b) => b.level - a.level || b.step - a.step);
  const unionSkill = bestUnion && unionRow(bestUnion.line, [bestUnion.level, bestUnion.step])?.skill;

  const { talentSkill = '', heroYuan = '' } = row('HERO', hero.id) ?? {};
  // "talent:0:skill,…". Only the last skill that he has reached counts.
  const talentSkills = talentSkill.split(',').map((entry) => entry.split(':').map(Number));
  const lastTalentSkill = talentSkills.filter(([talent]) => talent <= (hero.talents ?? 0)).at(-1)?.[2];

  const bondSkills = heroYuan.split(',').map((bond) => {
    const level = fatesOf(player)[bond] ?? 0;
    const skillsByLevel = (row('HEROYUAN', bond)?.sk ?? '').split(',');
    return skillsByLevel[level - 1];
  });
  const cardSkills = wornBy(player, hero.uid).map((card) => {
    const [kind, skill] = skinOf(card).skill.split(':');
    return kind === BATTLE_SKILL ? skill : 0;
  });
  const ids = [unionSkill, lastTalentSkill, ...bondSkills, ...jobSteps(hero).map((step) => step.skill), ...cardSkills];
  return new Set(ids.map(Number).filter((id) => id > 0));
}

/** Id of the skill in a place. It is the awakened form if the hero who provides it has enough stars. */
function skillIdAt(player: Player, hero: Hero, place: number): number {
  const lender = skillOwnerOf(player, hero, place);
  const id = skillIds(lender, SkillList.BATTLE)[place];
  return lender.star >= GameDataConfig.HERO_UPSKILL_STAR[place] ? id + GameDataConfig.HERO_UP_SKILL : id;
}

/** The hero whose skill is in this place: the one with whom the skill is exchanged, or the hero himself. */
function skillOwnerOf(player: Player, hero: Hero, place: number): Hero {
  return heroById(player, Number(hero.exchanged?.[place]?.split(':')[0])) ?? hero;
}

/** Ids of the skills that the hero has got by exchange, by place; 0 if he uses his own. */
export const lentSkills = (player: Player, hero: Hero): number[] =>
  skillIds(hero, SkillList.BATTLE).map((_ownSkill, place) =>
    skillOwnerOf(player, hero, place) === hero ? 0 : skillIdAt(player, hero, place),
  );
