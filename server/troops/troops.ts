import { helps } from '../../src/core/attributeScope';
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
  /** Refined attack, defence, health, hit and critical; 0 as long as nothing is refined. */
  refined: number[];
  /** What refinement has put into its skill slots. */
  skills?: number[];
  /** The last site reached on each root of support. */
  support?: Record<number, number>;
  /** The last step of awakening on this star. */
  wakeSite?: number;
}

export const TROOP_ATTRIBUTES = ['atk', 'def', 'maxhp'];
const EXPERIENCE_PER_ITEM = 10;

/** Refined values, which start at a tenth of the most that they reach. */
export function refinedValues({ id, refined }: Troop): number[] {
  return CAPS.map((cap, i) => refined[i] || Math.ceil(Number(row('ARMY', id)?.[cap]) / 10));
}

type Attributes = Readonly<Record<string, number>>;
const counted = new WeakMap<Troop, { from: string; attributes: Attributes }>();

/** `bonus` is an attribute text of what strengthens all troops of the player. The power of each lord asks for them often. */
export function troopAttributes(troop: Troop, bonus = ''): Attributes {
  const from = JSON.stringify(troop) + bonus;
  let known = counted.get(troop);
  if (known?.from !== from) counted.set(troop, (known = { from, attributes: countAttributes(troop, bonus) }));
  return known.attributes;
}

function countAttributes(troop: Troop, bonus: string): Attributes {
  const level = row('ARMYLV', troop.level);
  const added: Record<string, [share: number, flat: number]> = {};
  const template = row('ARMY', troop.id);
  for (const { key, share, flat, kind } of readProps(`${row('ARMYSTAR', troop.star)?.prop ?? ''},${bonus}`)) {
    if (!template || !helps(kind, template)) continue;
    const [shares, flats] = added[key] ?? [0, 0];
    added[key] = [shares + share, flats + flat];
  }
  const values = refinedValues(troop);
  const support = supportOfTroop(troop);
  return Object.fromEntries(
    TROOP_ATTRIBUTES.map((name, i) => {
      const own = values[i] + (level?.[name as 'atk'] ?? 0);
      const [share, flat] = added[name] ?? [0, 0];
      return [name, Math.floor((own + flat) * (1 + share / 10000)) + (support[name] ?? 0)];
    }),
  );
}

// Refinement

/** One level of refinement for all troop types. */
export function refinementOf(player: Player): { level: number; exp: number } {
  return player.slice('refinement', () => ({ level: 1, exp: 0 }));
}

/** Each item that refinement uses brings the player nearer to its next level. */
export function practise(player: Player, items: number): void {
  const own = refinementOf(player);
  own.exp += items * EXPERIENCE_PER_ITEM;
  const need = () => Number(row('ARMYREFRESH', own.level)?.exp);
  while (own.level < table('ARMYREFRESH').size && own.exp >= need()) {
    own.exp -= need();
    own.level++;
  }
}

// Support

export function canSupport({ star }: Troop): boolean {
  return star >= numberSetting(Setting.SUPPORT_STAR);
}

function sums({ id, support = {} }: Troop) {
  return supportSums(Number(row('ARMY', id)?.job), support, (site) => row('ARMY_ADDITION', site));
}

/** What its sites give the troop type itself, and the bonus for rows that all roots have finished. */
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

/** Rows that all roots have finished, and what support gives the troop type, as in the tables. */
export const supportText = (troop: Troop): [rows: number, props: string[]] => [
  Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(troop.support?.[root]))),
  Object.entries(supportOfTroop(troop)).flatMap(([name, value]) => (value ? [`${name}_0_${value}`] : [])),
];

/** Shares by which a troop type raises the attributes of the hero who leads it: the better he suits it, the more. */
export function supportOfHero(troop: Troop, heroId: number): Record<string, number> {
  const hero = row('HERO', heroId);
  const template = row('ARMY', troop.id);
  if (!hero || !template || !canSupport(troop)) return {};
  const factor = (matchOf(template.addition, hero) / 100) * SHARE_FACTORS[template.quality];
  return Object.fromEntries(Object.entries(sums(troop).hero).map(([name, share]) => [name, (factor * share) / 10000]));
}

// Skills

/** Skills that may still come into a slot: each once, and of each tier only so many. */
export function freeSkills(troopId: number, held: readonly number[]): number[] {
  const { sk1, SkNum } = row('ARMY', troopId)!;
  const most = SkNum.split('|').map(Number);
  return sk1.split('|').flatMap((tier, i) => {
    const skills = tier.split(',').map(Number);
    const free = skills.filter((skill) => !held.includes(skill));
    return skills.length - free.length < most[i] ? free : [];
  });
}

/** What stands in the slots that its stars have opened: its own skill first, then common ones. */
export function slotSkills({ id, star, skills = [] }: Troop): number[] {
  const held = [...skills];
  const open = row('ARMYSTAR', star)?.slotnum ?? 0;
  while (held.length < open) {
    const next = freeSkills(id, held).at(-1);
    if (!next) break;
    held.push(next);
  }
  return held;
}

/** Ids of its attack and of its skills, awakened as far as its stars go. */
export function troopSkills(troop: Troop): number[] {
  const awakened = Number(row('ARMYSTAR', troop.star)?.upslotnum) || 0;
  return [
    Number(row('ARMY', troop.id)?.sk),
    ...slotSkills(troop).map((skill, i) => 100 * skill + (i < awakened ? 2 : 1)),
  ];
}
