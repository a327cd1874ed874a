import { attributeHelps } from '../../src/core/attributeScope';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import {
  aptitude,
  CAPS,
  finishedRows,
  matchOf,
  SHARE_FACTORS,
  SUPPORT_ROOTS,
  supportSums,
} from '../../src/hero/troops/troopRules';
import type { Player } from '../core/Player';
import { numberSetting, row, table } from '../core/tables';

// The attributes and skills of troop types. A player has each type once, with a level and stars. He refines its values
// and skills, which changes them at random. Support steps strengthen the type itself and the hero who leads it; each
// type has four rows of them (roots).

export interface Troop {
  id: number;
  level: number;
  exp: number;
  star: number;
  /** Refined attack, defence, health, hit and critical values; 0 until a value is refined. */
  refined: number[];
  /** Skills in the slots, as changed by refinement. */
  skills?: number[];
  /** Id of the last upgrade step ("site") reached on each of the four support roots, by root. */
  support?: Record<number, number>;
  /** Last awakening step on the current star. */
  wakeSite?: number;
}

export const TROOP_ATTRIBUTES = ['atk', 'def', 'maxhp'];
const EXPERIENCE_PER_ITEM = 10;

type Attributes = Readonly<Record<string, number>>;
/** Computed attributes, with everything from which they were computed as a text. */
const attributeCache = new WeakMap<Troop, { source: string; attributes: Attributes }>();

/**
 * Attributes of a troop type. `bonus` lists the player's attribute bonuses for all troops. The result is cached,
 * because power calculations ask for it often.
 */
export function troopAttributes(troop: Troop, bonus = ''): Attributes {
  const source = JSON.stringify(troop) + bonus;
  let cached = attributeCache.get(troop);
  if (cached?.source !== source)
    attributeCache.set(troop, (cached = { source, attributes: computeAttributes(troop, bonus) }));
  return cached.attributes;
}

/**
 * Attack, defence and health of a troop type. Bonuses raise the sum of its refined value and that of its level. Then
 * the attributes of its support steps are added.
 */
function computeAttributes(troop: Troop, bonus: string): Attributes {
  const template = row('ARMY', troop.id);
  const starBonus = row('ARMYSTAR', troop.star)?.prop ?? '';
  // Some bonuses only help troop types of a certain job, country or sex.
  const props = readProps(`${starBonus},${bonus}`).filter(({ kind }) => template && attributeHelps(kind, template));
  const [atk, def, maxhp] = refinedValues(troop);
  const refined: Attributes = { atk, def, maxhp };
  const level = row('ARMYLV', troop.level) as Attributes | undefined;
  const support = supportOfTroop(troop);
  return Object.fromEntries(
    TROOP_ATTRIBUTES.map((name) => {
      const ownValue = refined[name] + (level?.[name] ?? 0);
      const bonuses = props.filter(({ key }) => key === name);
      const fixedBonus = bonuses.reduce((sum, { flat }) => sum + flat, 0);
      // In hundredths of a percent.
      const relativeBonus = bonuses.reduce((sum, { share }) => sum + share, 0);
      const raised = Math.floor((ownValue + fixedBonus) * (1 + relativeBonus / 10000));
      return [name, raised + (support[name] ?? 0)];
    }),
  );
}

/** Refined values. Without refinement a value is a tenth of its maximum. */
export function refinedValues({ id, refined }: Troop): number[] {
  return CAPS.map((cap, i) => refined[i] || Math.ceil(Number(row('ARMY', id)?.[cap]) / 10));
}

// Refinement level of a player

/** Refinement level, shared by all troop types of a player. */
export function refinementOf(player: Player): { level: number; exp: number } {
  return player.slice('refinement', () => ({ level: 1, exp: 0 }));
}

/** Adds refinement experience for the items that a refinement has used. */
export function addRefinementExperience(player: Player, items: number): void {
  const refinement = refinementOf(player);
  refinement.exp += items * EXPERIENCE_PER_ITEM;
  const neededExp = () => Number(row('ARMYREFRESH', refinement.level)?.exp);
  while (refinement.level < table('ARMYREFRESH').size && refinement.exp >= neededExp()) {
    refinement.exp -= neededExp();
    refinement.level++;
  }
}

// Support: bonuses for a troop type and for the hero who leads it

export function canSupport({ star }: Troop): boolean {
  return star >= numberSetting(Setting.SUPPORT_STAR);
}

/** Sums of the attributes that all reached support steps give the troop type itself, and the hero who leads it. */
function sumsOfSteps({ id, support = {} }: Troop) {
  return supportSums(Number(row('ARMY', id)?.job), support, (site) => row('ARMY_ADDITION', site));
}

/** Number of rows of support steps that are complete on all four roots (series of steps). */
const completeRows = ({ support }: Troop): number =>
  Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(support?.[root])));

/**
 * Attributes that support gives the troop type itself: for each upgrade step that it has reached, and for rows of steps
 * that are complete on all four roots. The better a value was refined, the more support adds to it.
 */
function supportOfTroop(troop: Troop): Record<string, number> {
  const totals = sumsOfSteps(troop).own;
  const rows = completeRows(troop);
  if (rows) {
    // The table has an entry for each number of complete rows, from 0.
    const job = row('ARMY', troop.id)?.job;
    const bonuses = [...table('ARMY_ADDITIONGM').values()].filter((bonus) => bonus.job === job);
    for (const { key, flat } of readProps(bonuses[rows]?.prop)) totals[key] = (totals[key] ?? 0) + flat;
  }
  const [patk, pdef, pmaxhp] = refinedValues(troop);
  return Object.fromEntries(
    Object.entries(totals).map(([name, value]) => [name, Math.floor(aptitude(name, { patk, pdef, pmaxhp }) * value)]),
  );
}

/**
 * What the client shows of a troop type's support: the number of rows of upgrade steps that are complete in all four
 * series (roots), and the attributes in table format.
 */
export const supportText = (troop: Troop): [rows: number, props: string[]] => [
  completeRows(troop),
  Object.entries(supportOfTroop(troop)).flatMap(([name, value]) => (value ? [`${name}_0_${value}`] : [])),
];

/**
 * Shares by which a troop type raises the attributes of the hero who leads it. A hero who suits the troop type gets
 * more.
 */
export function supportOfHero(troop: Troop, heroId: number): Record<string, number> {
  const hero = row('HERO', heroId);
  const template = row('ARMY', troop.id);
  if (!hero || !template || !canSupport(troop)) return {};
  const factor = (matchOf(template.addition, hero) / 100) * SHARE_FACTORS[template.quality];
  const shares = sumsOfSteps(troop).hero;
  return Object.fromEntries(Object.entries(shares).map(([name, share]) => [name, (factor * share) / 10000]));
}

// Skills of a troop type

/**
 * Skills that refinement may still put into a slot, if the other slots have `presentSkills`. No skill comes twice, and
 * each tier has a limit. The table separates tiers by "|": skills "id,id|id,…", limits "2|1|…".
 */
export function freeSkills(troopId: number, presentSkills: readonly number[]): number[] {
  const { sk1, SkNum } = row('ARMY', troopId)!;
  const limits = SkNum.split('|').map(Number);
  return sk1.split('|').flatMap((tier, i) => {
    const skills = tier.split(',').map(Number);
    const free = skills.filter((skill) => !presentSkills.includes(skill));
    const presentCount = skills.length - free.length;
    return presentCount < limits[i] ? free : [];
  });
}

/**
 * Skills in the slots that the troop's stars have opened. A slot that was never refined has the rarest skill that is
 * not in another slot, so the first one has the troop's own skill.
 */
export function slotSkills({ id, star, skills = [] }: Troop): number[] {
  const slots = [...skills];
  const openSlots = row('ARMYSTAR', star)?.slotnum ?? 0;
  while (slots.length < openSlots) {
    // The table lists common skills first and the troop's own one last.
    const next = freeSkills(id, slots).at(-1);
    if (!next) break;
    slots.push(next);
  }
  return slots;
}

/** Ids of the normal attack and of the skills. The number of stars decides how many skills are awakened. */
export function troopSkills(troop: Troop): number[] {
  const awakenedSlots = Number(row('ARMYSTAR', troop.star)?.upslotnum) || 0;
  const normalAttack = Number(row('ARMY', troop.id)?.sk);
  // The last digits of a skill's id are its form: 1 is the usual one, 2 the awakened one.
  const skills = slotSkills(troop).map((skill, slot) => 100 * skill + (slot < awakenedSlots ? 2 : 1));
  return [normalAttack, ...skills];
}
