import { Setting } from '../../src/core/settings';
import { seeded } from '../../src/core/seeded';
import { clamp } from '../../src/engine/clamp';
import { type Point, TREASURE_MAP } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { numberSetting } from '../core/tables';
import { putUpChests, treasureFrame } from './treasureChests';

// The treasure that the beast leaves on the treasure map when it is beaten. `clearTreasures` removes its chests when
// their time is over.

/** The state while there is no treasure. Clients show a treasure with `opened` but without `place` as over. */
const noBeastsTreasure = () => ({ treasure: 0, opened: 1, place: '' });
export const beastsTreasureOf = (server: GameServer) => server.world.look('beastsTreasure', noBeastsTreasure);
export const secondsOfBeastsTreasure = () =>
  numberSetting(Setting.BOSS_TREASURE_NOTICE) + numberSetting(Setting.BOSS_TREASURE_LASTS);

/**
 * Puts up the chests of the beast's treasure around the cell on which the beast was beaten, but never beyond the edge
 * of the map. Players can gather them a little later.
 */
export function leaveBeastsTreasure(server: GameServer, treasureId: number, beatenAt: Point): void {
  const [width, height] = treasureFrame();
  const x = clamp(beatenAt.x, width / 2, TREASURE_MAP.columns - width / 2);
  const y = clamp(beatenAt.y, height / 2, TREASURE_MAP.rows - height / 2);
  const treasure = Object.assign(server.world.slice('beastsTreasure', noBeastsTreasure), {
    treasure: treasureId,
    place: `${x}:${y}`,
    opened: Math.floor(server.now),
  });
  const gatheringBegins = treasure.opened + numberSetting(Setting.BOSS_TREASURE_NOTICE);
  putUpChests(server, treasure, { from: gatheringBegins, isOfBeast: true }, seeded(treasure.opened));
}
