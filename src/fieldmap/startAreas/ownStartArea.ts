import type { Reply } from '../../proto/Proto';

// Which server has which start area of the treasure map. Without other imports, so that all files of the field maps can
// use it.

export type PeaceStartAreas = Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'>;

export const start = {
  /** Id of the treasure map's area from which the player's marches depart. */
  PublicAreaID: 0,
  /** Start areas of the servers, as last received. */
  StartAreaInfo: null as PeaceStartAreas | null,
};
