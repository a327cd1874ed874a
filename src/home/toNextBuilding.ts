import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { BuildData } from './BuildData';
import { type Candidate, Obstacle, RingButton } from './rules';

/**
 * Shows the building to upgrade next. If every upgrade first needs a higher level of another building or of the player,
 * shows an empty plot instead.
 */
export function toNextBuilding(): void {
  const candidates = BuildData.getAutoCreateList();
  const [best] = candidates;
  if (!best) return;
  // The list begins with the smallest obstacle. Missing resources do not count, because the player can get them.
  const isEveryUpgradeBlocked = best.obstacle > Obstacle.RESOURCES;
  const emptyPlot = isEveryUpgradeBlocked ? candidates.find(canBuildOn) : undefined;
  const { land, cell } = emptyPlot ?? best;
  if (cell.isPlot) GameEventManager.event(GameEventType.BUILD_OPEN, land);
  else GameEventManager.event(GameEventType.BUILD_SEE_BUILD_OPEN, [land, RingButton.UPGRADE]);
}

/**
 * Whether the player may build something on a plot. For other plots and buildings, `changeKongDiID` returns their id.
 */
function canBuildOn({ land, build }: Candidate): boolean {
  return BuildData.changeKongDiID(land) !== build;
}
