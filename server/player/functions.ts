import { attributesOf, LEVEL } from './attributes';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

const ahead = new Map<number, (player: Player) => boolean>();

/** Some functions are also open to whoever has what they are about; the client knows the same rule. */
export function opensWith(functionIds: number[], has: (player: Player) => boolean): void {
  for (const id of functionIds) ahead.set(id, has);
}

/** "fun:" with a function, or "lv:" with a level; anything else is open. */
export function meetsCondition(player: Player, condition: string): boolean {
  const [kind, value] = condition.split(':');
  return kind === 'lv' ? attributesOf(player)[LEVEL] >= Number(value) : kind !== 'fun' || isOpen(player, value);
}

/** Whether the player has reached the level that opens a function of the game, or what it is about. */
export function isOpen(player: Player, functionId: number | string): boolean {
  return (
    Number(row('FUNCTION_LV', functionId)?.lv) <= attributesOf(player)[LEVEL] ||
    !!ahead.get(Number(functionId))?.(player)
  );
}
