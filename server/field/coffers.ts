import { midnight } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import { Legends } from '../../src/events/godHeroRules';
import { cellKey, cellOfKey } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { row, table } from '../core/tables';
import { randomCell, TREASURE } from './land';
import { holderOf, sendSite, sendToWatchers } from './marches';
import { addSite, removeSite, type Site, siteAt, siteRecord, sitesOf } from './sites';

// Coffers are treasure boxes that stand on the treasure map from a fixed hour until midnight. A limited number of
// players can open each coffer, every player only once.

const stateOf = (server: GameServer) => server.world.slice('coffers', () => ({ came: 0, keys: [] as number[] }));

/** Puts up the coffers of the day and removes those of the day before. */
export function updateCoffers(server: GameServer): void {
  const { now } = server;
  const state = stateOf(server);
  const rows = [...table('GODHERO').values()].filter(({ type }) => type === Legends.BOXES);
  const isOver = state.came > 0 && state.came < midnight(now);
  const isDue = (isOver || !state.came) && rows.length > 0 && now - midnight(now) >= rows[0].time;
  if (!isOver && !isDue) return;
  for (const key of state.keys) {
    removeSite(server, key);
    sendSite(server, key);
  }
  // `came` is rounded down, so that it is never in the future: clients show only coffers that have already appeared.
  Object.assign(state, {
    came: isDue ? Math.floor(now) : 0,
    keys: isDue ? splitList(rows[0].instanceids).map(put) : [],
  });
  sendCoffers(server);

  function put(id: string): number {
    const { x, y } = randomCell((place) => !siteAt(server, place) && !holderOf(server, place));
    const key = cellKey(x, y);
    addSite(server, key, { id: Number(id), left: 0, health: 10_000, opened: [], isCoffer: true });
    sendSite(server, key);
    return key;
  }
}

export function sendCoffers(server: GameServer): void {
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOfCoffers(server));
  sendToWatchers(server, [TREASURE], 'ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq', {
    specialQinHuangTreasureInfo: [
      {
        treasureType: COFFERS_TYPE,
        destinationInfo: coffersOn(server).map(([key, site]) => siteRecord(key, site)),
      },
    ],
  });
}

/** Value of `treasureType` in messages that contain coffers. */
export const COFFERS_TYPE = 4;

export const coffersOn = (server: GameServer): [number, Site][] =>
  stateOf(server).keys.map((key) => [key, sitesOf(server)[key]]);

export const listOfCoffers = (server: GameServer) => {
  const { came, keys } = stateOf(server);
  return {
    godHeroType: Legends.BOXES,
    godHeroInfo: keys.map((key) => {
      const { id, opened } = sitesOf(server)[key];
      const { x, y } = cellOfKey(key);
      return {
        elementId: id,
        godHeroName: row('HLMAPELEMENT', id)!.name,
        godHeroCoordinateStr: `${x}_${y}`,
        godHeroTime: came * 1000,
        godHeroState: 1,
        receivePlayerUids: opened,
      };
    }),
  };
};
