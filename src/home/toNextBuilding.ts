import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { BuildData } from './BuildData';
import { Obstacle } from './rules';

/** Leads to what is worth building next. Where all buildings wait for a higher level, an empty plot does not. */
export function toNextBuilding(): void {
  const all = BuildData.getAutoCreateList();
  const plot = all.find(({ land, build }) => BuildData.changeKongDiID(land) !== build);
  const next = plot && all[0].obstacle > Obstacle.RESOURCES ? plot : all[0];
  if (!next) return;
  if (next.cell.isPlot) GameEventManager.event(GameEventType.BUILD_OPEN, next.land);
  else GameEventManager.event(GameEventType.BUILD_SEE_BUILD_OPEN, [next.land, 'btn_fun2']);
}
