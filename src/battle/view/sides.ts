import { CharData } from '../../player/CharData';
import type { BattleData } from '../sim/BattleData';
import { BattleViewConfig } from './BattleViewConfig';

/** Computer players have the id "0", as a client without a login does: it defends in no battle. */
export function isPlayerDefender({ defBaseNow: defender }: BattleData): boolean {
  const player = String(CharData.playerUid);
  const isLoggedIn = player !== '0';
  return isLoggedIn && defender.playerUid === player;
}

/**
 * Whether a side of the current battle is shown on the left and in blue. This is the player's side. In battles between
 * others it is that of the attackers.
 */
export const isOnLeft = (isAtt: boolean | undefined): boolean => !!isAtt !== BattleViewConfig.REVERSE;

/** Colours for white pictures. In all battles, blue is the player's side. */
export const SIDE_COLORS = { blue: '#4a9bff', red: '#ff4a36' } as const;

export const sideColor = (isAtt: boolean | undefined): string => SIDE_COLORS[isOnLeft(isAtt) ? 'blue' : 'red'];
