import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { MarchKind, MarchStatus } from '../rules';

// Which buttons the window `RMapMarchingFollowInfo` shows for a march. Each page of its controller `c_Show` has other
// buttons.

/** Pages of the controller `c_Show` on the treasure map: the buttons for a march. */
export enum ButtonPage {
  NONE = -1,
  MOVING = 0,
  RETURNING = 1,
  DEFEATED = 2,
  STANDING = 3,
  ENEMY = 7,
  ALLY = 8,
  FOREIGN_CART = 9,
  OWN_CART = 10,
  BOSS = 11,
}

/** Pages of `c_Show` in the king war, by the page for the treasure map. The king war has no carts and no boss. */
const KING_WAR_PAGES: Partial<Record<ButtonPage, number>> = {
  [ButtonPage.MOVING]: 4,
  [ButtonPage.RETURNING]: 5,
  [ButtonPage.DEFEATED]: 6,
  [ButtonPage.STANDING]: 6,
  [ButtonPage.ENEMY]: 7,
  [ButtonPage.ALLY]: 8,
};

/** The buttons for a march. They depend on its owner and on what it is doing. */
export function pageOfMarch(march: MarchingClass): ButtonPage {
  if (march.marchingType === MarchKind.BOSS) return ButtonPage.BOSS;
  if (march.marchingType === MarchKind.ESCORT) return march.IsMy() ? ButtonPage.OWN_CART : ButtonPage.FOREIGN_CART;
  const isMoving = march.getMarchIsOperational();
  const isStanding = march.status === MarchStatus.STATIONED || march.status === MarchStatus.AMBUSHES;
  // Marches that fight or gather have no buttons.
  if (!isMoving && !isStanding) return ButtonPage.NONE;
  if (!march.IsMy()) return march.IsSameLegion() ? ButtonPage.ALLY : ButtonPage.ENEMY;
  if (isStanding) return ButtonPage.STANDING;
  const isDefeated = march.HpPer <= 0;
  if (isDefeated) return ButtonPage.DEFEATED;
  return march.status === MarchStatus.MOVES ? ButtonPage.MOVING : ButtonPage.RETURNING;
}

/** The page of `c_Show` on the present map. The king war has its own pages, with other buttons. */
export function pageOnMap(page: ButtonPage): number {
  const isKingWar = !!ResouMapData.TiledResInt?.MapType;
  return isKingWar ? (KING_WAR_PAGES[page] ?? 0) : page;
}

/** Pages of the controller `status_protect`: what protects the march. */
export enum Protection {
  NONE,
  BANNER,
  TARGET,
}

/** A march is protected by some targets for as long as it is there, or by a banner for a limited time. */
export function protectionOf(march: MarchingClass): Protection {
  const isByTarget = march.aimsData.ResTM?.protect === 1;
  if (isByTarget) return Protection.TARGET;
  return march.IsProtectiveTime() ? Protection.BANNER : Protection.NONE;
}
