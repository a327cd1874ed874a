import type { Player } from './Player';

/** The saved team of each battle type: six hero uids, -1 for an empty place. */
export function teams(player: Player): Record<string, string> {
  return player.slice('teams', () => ({ 100: '-1,-1,-1,-1,-1,-1' }));
}
