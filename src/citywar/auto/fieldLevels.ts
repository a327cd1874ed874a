import type { TableRows } from '../../core/TableRows';
import { MONSTER_ID_BASE } from '../../fieldmap/rules';

type Element = Pick<TableRows['HLMAPELEMENT'], 'type' | 'lv' | 'tid'>;

const RESOURCE = 1;

/** Lowest level in an order "lowest:highest"; 1 for "-1", which means no order. */
export const orderedLevel = (levels: string): number => Math.max(1, Number(levels.split(':')[0]));

/** Highest resource level that the player's research has opened; 0 for none. */
export const resourceLevel = (elements: Iterable<Element>, isOpen: (tech: number) => boolean): number =>
  [...elements].reduce(
    (highest, { type, lv, tid }) => (type === RESOURCE && lv > highest && isOpen(tid) ? lv : highest),
    0,
  );

/**
 * Highest monster level that the player can attack: at most one above the highest level that he has beaten. Levels that
 * do not exist or that his research has not opened are skipped.
 */
export function monsterLevel(
  highestBeaten: number,
  rowOf: (id: number) => Element | undefined,
  isOpen: (tech: number) => boolean,
): number {
  for (let level = highestBeaten + 1; level > 0; level--) {
    const row = rowOf(MONSTER_ID_BASE + level);
    if (row && isOpen(row.tid)) return level;
  }
  return 0;
}
