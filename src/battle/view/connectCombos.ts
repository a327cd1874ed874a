import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';

// Connect combos of a team: with one skill, a hero gives an enemy a buff, and the connect skill of a hero reacts to it.

type SkillRow = RowOf<typeof TemplateReader.SKILL>;

interface SkilledHero {
  FSkId: ArrayLike<number | string>;
  FSkLv: ArrayLike<number | string>;
}

/** A skill that gives enemies a buff, and the connect skill of another hero that reacts to it. */
export interface ConnectCombo<Hero = SkilledHero> {
  heroA: Hero;
  heroB: Hero;
  skA: SkillRow;
  skB: SkillRow;
  slvA: number;
  slvB: number;
}

const MAX_CHAIN_LENGTH = 10;
/** Buffs to which connect skills can react. */
const BUFFS_WITH_REACTION = [
  BattleBuffConfig.BUFF_YUN,
  BattleBuffConfig.BUFF_ICE,
  BattleBuffConfig.BUFF_FIRE,
  BattleBuffConfig.BUFF_PREICE,
];

/**
 * Finds all connect combos ("fall buff" in names) of a team: with one skill, a hero gives an enemy a buff (freezes him,
 * for example), and the connect skill of a hero reacts to this buff.
 */
export function getFallBuffList<Hero extends SkilledHero>(
  slots: ({ heroData?: Hero | null } | null)[],
): ConnectCombo<Hero>[] {
  const heroes = slots.flatMap((slot) => slot?.heroData ?? []);
  const combos: ConnectCombo<Hero>[] = [];
  for (const hero of heroes) {
    for (const { id, level } of skillsOf(hero)) {
      const buffSkill = judgeIsFallBuffSkill(id);
      if (!buffSkill) continue;
      const { temp: skill, buff } = buffSkill;
      // Adds the reactions of all heroes to `combos`.
      genFallBuffArr(hero, skill, level, heroes, buff, combos);
    }
  }
  return combos;
}

/** Returns the skill's row and the buff that it gives to an enemy, if connect skills can react to this buff. */
export function judgeIsFallBuffSkill(skillId: number | string): { temp: SkillRow; buff: string } | null {
  const firstRow = TemplateReader.getTemplateById(TemplateReader.SKILL, skillId);
  if (!firstRow) return null;
  // A skill can consist of several rows, each of which names the next one (`nxt`).
  let row: SkillRow | undefined = firstRow;
  for (let i = 0; row && i < MAX_CHAIN_LENGTH; i++) {
    // For skills that add a buff, `actParam` begins with the name of the buff.
    const [buff] = row.actParam.split(',');
    const addsBuff = row.action === BattleSkillConfig.ACTION_ADDBUFF;
    if (addsBuff && BUFFS_WITH_REACTION.includes(buff)) return { temp: firstRow, buff };
    row = row.nxt ? TemplateReader.getTemplateById(TemplateReader.SKILL, row.nxt) : undefined;
  }
  return null;
}

/**
 * A combo consists of two skills: with `skill`, `hero` gives an enemy a buff, and with a connect skill, a hero of the
 * team reacts to it. Adds all combos that begin with `skill` to `combos`.
 */
export function genFallBuffArr<Hero extends SkilledHero>(
  hero: Hero,
  skill: SkillRow,
  level: number,
  team: Hero[],
  buff: string,
  combos: ConnectCombo<Hero>[],
): void {
  for (const reaction of reactionsTo(buff, team)) combos.push({ heroA: hero, skA: skill, slvA: level, ...reaction });
}

/** `FSkId` and `FSkLv` hold the ids and the levels of a hero's skills. */
const skillsOf = ({ FSkId: ids, FSkLv: levels }: SkilledHero): { id: number | string; level: number }[] =>
  Array.from(ids, (id, i) => ({ id, level: Number(levels[i]) }));

/** The connect skills with which the heroes of a team react to a buff on an enemy. */
function reactionsTo<Hero extends SkilledHero>(buff: string, team: Hero[]) {
  return team.flatMap((hero) =>
    skillsOf(hero).flatMap(({ id, level }) => {
      const skill = TemplateReader.getTemplateById(TemplateReader.SKILL, id);
      return skill && reactsTo(skill, buff) ? [{ heroB: hero, skB: skill, slvB: level }] : [];
    }),
  );
}

/**
 * Whether a skill is a connect skill that reacts to a buff. Those that react to ice react to both kinds of freezing.
 */
function reactsTo({ when, judgeParam: buffsToReactTo }: SkillRow, buff: string): boolean {
  if (when !== BattleSkillConfig.WHEN_FALLBUFF) return false;
  const isFreezing = buff === BattleBuffConfig.BUFF_ICE || buff === BattleBuffConfig.BUFF_PREICE;
  return buffsToReactTo.includes(buff) || (isFreezing && buffsToReactTo.includes('ice'));
}
