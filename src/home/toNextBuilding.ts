import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { BuildData } from './BuildData';

/** Leads to what is worth building next. */
export function toNextBuilding(): void {
  const land = BuildData.getAutoCreateList()[0]?.cell;
  if (!land) return;
  if (land.isPlot) GameEventManager.event(GameEventType.BUILD_OPEN, land.landID);
  else GameEventManager.event(GameEventType.BUILD_SEE_BUILD_OPEN, [land.landID, 'btn_fun2']);
}
