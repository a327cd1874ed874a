import { ElementType, HUNTED_TYPES } from '../rules';

// Types of the elements on the field maps. The server sends one of many (`ElementType`), some of which are monsters and
// resources with a special role. `typeWithoutRole` returns the type that such an element would have without its role.
//
// `ResTypeJudgment` sorts all types into groups. The elements of a group are drawn and requested in the same way.

/** Groups of element types. The ordinary type of each group has the same number. */
export const NOTHING = 0;
export const RESOURCE = 1;
export const MONSTER = 2;
export const AREA = 3;

const RESOURCES: readonly number[] = [
  ElementType.RESOURCE,
  ElementType.WAR_CHEST,
  ElementType.WAR_GRAIL,
  ElementType.WAR_BEACON,
  ElementType.RUIN,
  ElementType.KINGS_TREASURE,
];
const MONSTERS: readonly number[] = [ElementType.MONSTER, ...HUNTED_TYPES, ElementType.LEGENDARY_HERO];

/**
 * Role of an element in the monster hunt (a game mode in which players track down monsters): no target, a monster, or
 * the boss.
 */
export enum HunterTarget {
  NONE,
  MONSTER,
  BOSS,
}

/** The role of an `ElementType` in the monster hunt. */
export function hunterTargetOf(type: number): HunterTarget {
  if (type === ElementType.HUNTED_MONSTER) return HunterTarget.MONSTER;
  return type === ElementType.HUNTED_BOSS ? HunterTarget.BOSS : HunterTarget.NONE;
}

/** The ordinary type of an element that has a special role. */
export function typeWithoutRole(type: number): number {
  if (HUNTED_TYPES.includes(type) || type === ElementType.LEGENDARY_HERO) return MONSTER;
  return type === ElementType.RUIN ? RESOURCE : type;
}

/** The group of an `ElementType`. */
export function ResTypeJudgment(type: number): number {
  if (RESOURCES.includes(type)) return RESOURCE;
  if (MONSTERS.includes(type)) return MONSTER;
  return type === AREA ? AREA : NOTHING;
}
