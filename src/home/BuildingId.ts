import { GameDataConfig as D } from '../core/GameDataConfig';

/** Ids of the buildings in the player's city. A plot without a building also has an id of this list. */
export const BuildingId = {
  GREAT_HALL: D.BUILD_ID_DA_DIAN,
  ACADEMY: D.BUILD_ID_XUE_YUAN,
  BARRACKS: D.BUILD_ID_BARRACK,
  TAX_OFFICE: D.BUILD_ID_TAX,
  TEMPLE: D.BUILD_ID_TEMPLE,
  ARENA: D.BUILD_ID_YANWU,
  TAVERN: D.BUILD_ID_PUB,
  SMITHY: D.BUILD_ID_CRAFTSMEN_SHOP,
  MARKET: D.BUILD_ID_MARKET_SHOP,
  LEGION_HALL: D.BUILD_ID_LEGION,
  FESTIVAL_GROUND: D.BUILD_ID_ACTIVITY,
  WAREHOUSE: D.BUILD_ID_RES_WAREHOUSE,
  WAR_CAMP: D.BUILD_ID_BATTLE,
  FARM: D.BUILD_ID_NONG_TIAN,
  HOUSES: D.BUILD_ID_MIN_HU,
  LUMBER_CAMP: D.BUILD_ID_FA_MU_CHANG,
  QUARRY: D.BUILD_ID_CAI_SHI_CHANG,
  IRON_MINE: D.BUILD_ID_TIE_KUANG_CHANG,
  /** A plot on which the player can build. */
  FREE_PLOT: D.BUILD_ID_KONG_DI,
  /** A plot that the next levels of the great hall will open. */
  CLOSED_PLOT: D.BUILD_ID_NEXT_KONG_DI,
  SILVER_WORKS: D.BUILD_ID_MI_YIN,
  GOLD_WORKS: D.BUILD_ID_SI_JIN,
} as const;
