import type { GameServer } from './GameServer';

const MANUAL_PLANS = 'activitiesByHand';
const none = (): Record<number, number> => ({});
/** Value in `startedByHand` of a plan that a developer has ended. It does not run before he changes that. */
export const ENDED_BY_HAND = 0;
/**
 * Activity plans that developers have started or ended by command. By plan id: its start in server seconds, or
 * `ENDED_BY_HAND`.
 */
export const startedByHand = ({ world }: Pick<GameServer, 'world'>) => world.slice(MANUAL_PLANS, none);
/** The same plans as `startedByHand`, for reading only. */
export const seenByHand = ({ world }: Pick<GameServer, 'world'>) => world.look(MANUAL_PLANS, none);
