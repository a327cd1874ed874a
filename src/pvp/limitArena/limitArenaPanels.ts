export { LimitTimeArenaDetail } from './LimitTimeArenaDetail';
export { LimitTimeArenaMain } from './LimitTimeArenaMain';
export { LimitTimeArenaRank } from './LimitTimeArenaRank';
export { LimitTimeArenaTeam } from './LimitTimeArenaTeam';
