import { attributes, LEVEL } from './attributes';
import type { Player } from '../core/Player';
import { row } from '../core/tables';

/** Whether the player has reached the level that opens a function of the game. */
export function isOpen(player: Player, functionId: number | string): boolean {
  return Number(row('FUNCTION_LV', functionId)?.lv) <= attributes(player)[LEVEL];
}
