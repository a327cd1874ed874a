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

/** Refined values. Without refinement a value is a tenth of its maximum. */
export function refinedValues({ id, refined }: Troop): number[] {
  return CAPS.map((cap, i) => refined[i] || Math.ceil(Number(row('ARMY', id)?.[cap]) / 10));
}

type Attributes = Readonly<Record<string, number>>;
const attributeCache = new WeakMap<Troop, { from: string; attributes: Attributes }>();

/**
 * Attributes of a troop type. `bonus` lists the player's attribute bonuses for all troops. The result is cached,
 * because power calculations ask for it often.
 */
export function troopAttributes(troop: Troop, bonus = ''): Attributes {
  const from = JSON.stringify(troop) + bonus;
  let cached = attributeCache.get(troop);
  if (cached?.from !== from) attributeCache.set(troop, (cached = { from, attributes: countAttributes(troop, bonus) }));
  return cached.attributes;
}

function countAttributes(troop: Troop, bonus: string): Attributes {
  const level = row('ARMYLV', troop.level);
  const added: Record<string, [share: number, flat: number]> = {};
  const template = row('ARMY', troop.id);
  for (const { key, share, flat, kind } of readProps(`${row('ARMYSTAR', troop.star)?.prop ?? ''},${bonus}`)) {
    if (!template || !attributeHelps(kind, template)) continue;
    const [shares, flats] = added[key] ?? [0, 0];
    added[key] = [shares + share, flats + flat];
  }
  const values = refinedValues(troop);
  const support = supportOfTroop(troop);
  return Object.fromEntries(
    TROOP_ATTRIBUTES.map((name, i) => {
      const base = values[i] + (level?.[name as 'atk'] ?? 0);
      const [share, flat] = added[name] ?? [0, 0];
      return [name, Math.floor((base + flat) * (1 + share / 10000)) + (support[name] ?? 0)];
    }),
  );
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
  const need = () => Number(row('ARMYREFRESH', refinement.level)?.exp);
  while (refinement.level < table('ARMYREFRESH').size && refinement.exp >= need()) {
    refinement.exp -= need();
    refinement.level++;
  }
}

// Support: bonuses for a troop type and for the hero who leads it

export function canSupport({ star }: Troop): boolean {
  return star >= numberSetting(Setting.SUPPORT_STAR);
}

function sums({ id, support = {} }: Troop) {
  return supportSums(Number(row('ARMY', id)?.job), support, (site) => row('ARMY_ADDITION', site));
}

/**
 * Attributes that support gives the troop type itself: for each upgrade step that it has reached, and for rows of steps
 * that are complete on all four roots (series of steps).
 */
function supportOfTroop(troop: Troop): Record<string, number> {
  const [patk, pdef, pmaxhp] = refinedValues(troop);
  const totals = sums(troop).own;
  const rows = Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(troop.support?.[root])));
  const bonus =
    rows && [...table('ARMY_ADDITIONGM').values()].filter(({ job }) => job === row('ARMY', troop.id)?.job)[rows];
  for (const { key, flat } of bonus ? readProps(bonus.prop) : []) totals[key] = (totals[key] ?? 0) + flat;
  return Object.fromEntries(
    Object.entries(totals).map(([name, value]) => [name, Math.floor(aptitude(name, { patk, pdef, pmaxhp }) * value)]),
  );
}

/**
 * What the client shows of a troop type's support: the number of rows of upgrade steps that are complete in all four
 * series (roots), and the attributes in table format.
 */
export const supportText = (troop: Troop): [rows: number, props: string[]] => [
  Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(troop.support?.[root]))),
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
  return Object.fromEntries(Object.entries(sums(troop).hero).map(([name, share]) => [name, (factor * share) / 10000]));
}

// Skills of a troop type

/**
 * Skills that refinement may still put into a slot. No skill comes twice, and `SkNum` limits the number of each tier.
 */
export function freeSkills(troopId: number, held: readonly number[]): number[] {
  const { sk1, SkNum } = row('ARMY', troopId)!;
  const most = SkNum.split('|').map(Number);
  return sk1.split('|').flatMap((tier, i) => {
    const skills = tier.split(',').map(Number);
    const free = skills.filter((skill) => !held.includes(skill));
    return skills.length - free.length < most[i] ? free : [];
  });
}

/**
 * Skills in the slots that the troop's stars have opened. Slots that were never refined hold the troop's own skill
 * first, then common ones.
 */
export function slotSkills({ id, star, skills = [] }: Troop): number[] {
  const filled = [...skills];
  const open = row('ARMYSTAR', star)?.slotnum ?? 0;
  while (filled.length < open) {
    const next = freeSkills(id, filled).at(-1);
    if (!next) break;
    filled.push(next);
  }
  return filled;
}

/** Ids of the normal attack and of the skills. The number of stars decides how many skills are awakened. */
export function troopSkills(troop: Troop): number[] {
  const awakened = Number(row('ARMYSTAR', troop.star)?.upslotnum) || 0;
  return [
    Number(row('ARMY', troop.id)?.sk),
    ...slotSkills(troop).map((skill, i) => 100 * skill + (i < awakened ? 2 : 1)),
  ];
}
