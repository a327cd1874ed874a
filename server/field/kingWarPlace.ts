import type { Context } from '../core/Context';
import type { DeepReadonly } from '../core/Slices';
import { KING_WAR, WAR_MAPS } from './land';
import { warSideOf } from './war';
import { mapIndex, type War, warOf } from './warState';
import { membershipOf } from '../legion/legions';

// Where a player takes part in the king war: his side, its map and its state.

/** The side for which the player fights, and its map. Undefined for onlookers. */
export const ownSide = ({ server, player }: Pick<Context, 'server' | 'player'>) =>
  warSideOf(server, membershipOf(player).legion);
/** The map on which the player's side fights; for onlookers the first map. */
export const mapOf = (place: Pick<Context, 'server' | 'player'>): number => ownSide(place)?.map ?? KING_WAR;
/** The map on which the player has a score, even if he has left his legion since. */
export const scoreMap = ({ server, player }: Pick<Context, 'server' | 'player'>): number | undefined =>
  WAR_MAPS.find((map) => warOf(server, map).scores[player.uid]);
export const ownWar = (context: Context): DeepReadonly<War> => warOf(context.server, mapOf(context));
export const indexOf = (context: Context): number => mapIndex(context.server, mapOf(context));
