import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { BuildData } from './BuildData';
import { Obstacle, RingButton } from './rules';

/**
 * Shows the building to upgrade next. If every upgrade first needs a higher level of another building or of the player,
 * shows an empty plot instead.
 */
export function toNextBuilding(): void {
  const candidates = BuildData.getAutoCreateList();
  const [best] = candidates;
  if (!best) return;
  const isEveryUpgradeBlocked = best.obstacle > Obstacle.RESOURCES;
  // `changeKongDiID` returns another id than that of the plot if something can be built on it.
  const usablePlot = candidates.find(({ land, build }) => BuildData.changeKongDiID(land) !== build);
  const next = isEveryUpgradeBlocked && usablePlot ? usablePlot : best;
  if (next.cell.isPlot) GameEventManager.event(GameEventType.BUILD_OPEN, next.land);
  else GameEventManager.event(GameEventType.BUILD_SEE_BUILD_OPEN, [next.land, RingButton.UPGRADE]);
}
