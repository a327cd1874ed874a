import { GameEventManager } from '../../../src/core/GameEventManager';
import { SceneType } from '../../../src/core/SceneType';
import { timer } from '../../../src/engine/Timers';
import { MapBasis } from '../../../src/fieldmap/MapBasis';
import { ResouMapData } from '../../../src/fieldmap/ResouMapData';
import { enter, pass, wait } from './scenes';

export const open = (): Promise<void> => enter(SceneType.RMAP);

export const counts = (): { known: number; shown: number } => ({
  known: ResouMapData.getMarchingData().size,
  shown: MapBasis.inst!.MarchLayer.MarchingTeamArr.size,
});

/** Waits until the client knows this number of marches and shows those in view. */
export async function waitForMarches(marches: number): Promise<void> {
  while (counts().known < marches) await wait(50);
  await pass(4000);
}

/** Moves the map to and fro for `ms` milliseconds. */
export async function pan(ms: number): Promise<void> {
  let frame = 0;
  const move = () => MapBasis.inst!.MapMove(frame++ % 600 < 300 ? 24 : -24, frame % 1200 < 600 ? 12 : -12);
  timer.frameLoop(1, GameEventManager, move);
  await wait(ms);
  timer.clear(GameEventManager, move);
}
