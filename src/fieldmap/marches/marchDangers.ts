import { CharData } from '../../player/CharData';
import { JudgePosIsArea } from '../startAreas/startAreaCells';
import { cellKey } from '../grid';
import { MarchingClass } from './MarchingClass';
import { MarchStatus } from '../rules';
import { getMarchingData, getMarchingDataByUid, getMyOwnMarchingData } from './marchIndex';
import { shownVariant } from '../shownMap';

// Finds out which marches of the player are in danger (`isBeAtk`). The list of his teams marks them.

/**
 * Sets `isBeAtk` of the player's marches that are in danger: another march follows them, or an enemy marches to the cell
 * on which they stand.
 */
export function RMapIsAtd(variant = shownVariant()): void {
  const ownMarches = getMyOwnMarchingData(variant);
  if (!ownMarches.length) return;
  for (const march of ownMarches) march.isBeAtk = false;
  for (const march of [...followedMarches(variant), ...targetedMarches(variant)]) march.isBeAtk = true;
}

/** The player's marches that are followed by another march. */
function followedMarches(variant: number): MarchingClass[] {
  return [...getMarchingData(variant).values()].flatMap((follower) => {
    const followed = follower.followHeroUidStr ? getMarchingDataByUid(follower.followHeroUidStr, variant) : null;
    return followed?.IsMy() && followed !== follower ? followed : [];
  });
}

/** The player's marches that stand on a cell to which an enemy is marching. */
function targetedMarches(variant: number): MarchingClass[] {
  /** The cell to which a march goes, or on which it stands. */
  const targetCellOf = ({ aimsData: { point } }: MarchingClass) => cellKey(point.x, point.y);
  const attackableMarches = getMyOwnMarchingData(variant).filter((march) => canBeAttacked(march, variant));
  const attackableByCell = new Map(attackableMarches.map((march) => [targetCellOf(march), march]));
  const approachingEnemies = [...getMarchingData(variant).values()].filter(
    (march) => march.status === MarchStatus.MOVES && !march.IsSameLegionOrMy(),
  );
  return approachingEnemies.flatMap((enemy) => attackableByCell.get(targetCellOf(enemy)) ?? []);
}

/** Whether a march stands on a cell where enemies may attack it. Some areas of the treasure map are peaceful. */
function canBeAttacked({ status, protectiveTime, aimsData: { point } }: MarchingClass, variant: number): boolean {
  const isStationary = status === MarchStatus.COLLECTS || status === MarchStatus.STATIONED;
  return isStationary && protectiveTime < CharData.time && JudgePosIsArea(point.x, point.y, variant)?.pvp !== 0;
}
