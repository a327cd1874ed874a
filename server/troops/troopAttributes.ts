import { attributeHelps } from '../../src/core/attributeScope';
import { readProps } from '../../src/core/readProps';
import { row } from '../core/tables';
import { type Troop, troopUid } from './troops';
import { supportOfTroop } from './troopSupport';
import { refinedValues } from './refinement';
import type { Player } from '../core/Player';
import { bonusesOf } from '../player/bonuses';
import { skinOf, wornBy } from '../heroes/phantoms';

// The attributes of troop types. The player refines a type's values, which changes them at random (`refinement`).
// Support steps strengthen the type itself and the hero who leads it (`troopSupport`).

export const TROOP_ATTRIBUTES = ['atk', 'def', 'maxhp'];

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

/** Attributes of a troop type with its phantom cards and the bonuses of all troops. */
export function troopValues(
  player: Player,
  troop: Troop,
  bonus = bonusesOf(player, 'troops'),
): Readonly<Record<string, number>> {
  const phantoms = wornBy(player, troopUid(player, troop.id)).map((card) => skinOf(card).prop);
  return troopAttributes(troop, [bonus, ...phantoms].filter(Boolean).join(','));
}
