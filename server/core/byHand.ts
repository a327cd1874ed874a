import type { GameServer } from './GameServer';

const MANUAL_PLANS = 'activitiesByHand';
const none = (): Record<number, number> => ({});
/**
 * Activity plans that developers have started or ended by command. By plan id: its start in server seconds, or 0 if it
 * was ended.
 */
export const startedByHand = ({ world }: Pick<GameServer, 'world'>) => world.slice(MANUAL_PLANS, none);
/** The same plans as `startedByHand`, for reading only. */
export const seenByHand = ({ world }: Pick<GameServer, 'world'>) => world.look(MANUAL_PLANS, none);
