import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { BuildData } from './BuildData';
import { Obstacle } from './rules';

/**
 * Shows the building to upgrade next. If every upgrade first needs a higher level of another building or of the player,
 * shows an empty plot instead.
 */
export function toNextBuilding(): void {
  const candidates = BuildData.getAutoCreateList();
  const plot = candidates.find(({ land, build }) => BuildData.changeKongDiID(land) !== build);
  const next = plot && candidates[0].obstacle > Obstacle.RESOURCES ? plot : candidates[0];
  if (!next) return;
  if (next.cell.isPlot) GameEventManager.event(GameEventType.BUILD_OPEN, next.land);
  else GameEventManager.event(GameEventType.BUILD_SEE_BUILD_OPEN, [next.land, 'btn_fun2']);
}
