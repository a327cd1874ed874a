const COLOURED_RANKS = 3;

/** Page of the controller that colours the first three rows of a ranking: 1 to 3 for these ranks, 0 for all others. */
export const topRankPage = (rank: number): number => (rank <= COLOURED_RANKS ? rank : 0);
