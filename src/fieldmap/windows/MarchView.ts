import { MarchKind } from '../rules';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';

/** What the window of a march shows: pages of its controller `c_Troop`. */
export enum MarchView {
  OWN,
  ENEMY,
  OWN_CART,
  FOREIGN_CART,
  /** A march that the player cannot attack, for example that of an ally. */
  PROTECTED,
  KING_WAR,
}

/** What the window shows. It depends on the owner of the march, and on whether the player can attack it. */
export function viewOfMarch(march: MarchingClass): MarchView {
  if (march.marchingType === MarchKind.ESCORT) return march.IsMy() ? MarchView.OWN_CART : MarchView.FOREIGN_CART;
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  if (isKingWar) return MarchView.KING_WAR;
  if (march.IsMy()) return MarchView.OWN;
  const isSafe =
    march.IsSameLegionOrMy() || !march.HpPer || march.IsProtectiveTime() || CrossServerLogic.inst.IsCrossTruce();
  return isSafe ? MarchView.PROTECTED : MarchView.ENEMY;
}
