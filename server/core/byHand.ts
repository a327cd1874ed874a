import type { GameServer } from './GameServer';

const BY_HAND = 'activitiesByHand';
const none = (): Record<number, number> => ({});
/** Plans that developers have started, with the time; 0 for those they have ended. */
export const startedByHand = ({ world }: Pick<GameServer, 'world'>) => world.slice(BY_HAND, none);
/** To look at them only. */
export const seenByHand = ({ world }: Pick<GameServer, 'world'>) => world.look(BY_HAND, none);
