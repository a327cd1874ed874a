import { attributesOf, LEVEL } from './attributes';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

const openedEarly = new Map<number, (player: Player) => boolean>();

/**
 * Opens functions early for players for whom `has` returns true, such as players whose heroes already have talents. The
 * client has the same rule.
 */
export function opensWith(functionIds: number[], has: (player: Player) => boolean): void {
  for (const id of functionIds) openedEarly.set(id, has);
}

/**
 * Whether the player meets a condition: "fun:" with the id of a function, or "lv:" with a level. Any other text is met.
 */
export function meetsCondition(player: Player, condition: string): boolean {
  const [kind, value] = condition.split(':');
  return kind === 'lv' ? attributesOf(player)[LEVEL] >= Number(value) : kind !== 'fun' || isOpen(player, value);
}

/** Whether a function is open: by the player's level, or early by `opensWith`. */
export function isOpen(player: Player, functionId: number | string): boolean {
  return (
    Number(row('FUNCTION_LV', functionId)?.lv) <= attributesOf(player)[LEVEL] ||
    !!openedEarly.get(Number(functionId))?.(player)
  );
}
