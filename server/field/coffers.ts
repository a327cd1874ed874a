import { midnight } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import { Legends } from '../../src/events/godHeroRules';
import { cellKey, cellOfKey } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { existingRow, table } from '../core/tables';
import { FULL_HEALTH } from './March';
import { randomCell, TREASURE } from './land';
import { holderOf } from './marches';
import { sendSite } from './marchUpdates';
import { sendToWatchers } from './fieldWatchers';
import { addSite, removeSite, type Site, siteAt, sitesOf } from './sites';
import { siteRecord } from './siteRecords';

// Coffers are treasure boxes that stand on the treasure map from a fixed hour until midnight. A limited number of
// players can open each coffer, every player only once.

/** `came`: when the coffers appeared, in server seconds; 0 while there are none. `keys`: their cells. */
const stateOf = (server: GameServer) => server.world.slice('coffers', () => ({ came: 0, keys: [] as number[] }));

/**
 * Removes the coffers of the last day after midnight, and puts up new ones at their hour. Called every few seconds.
 */
export function updateCoffers(server: GameServer): void {
  const { now } = server;
  const today = midnight(now);
  const state = stateOf(server);
  const haveComeToday = state.came >= today;
  if (haveComeToday) return;

  const hasOldOnes = state.came > 0;
  if (hasOldOnes) {
    for (const key of state.keys) {
      removeSite(server, key);
      sendSite(server, key);
    }
    Object.assign(state, { came: 0, keys: [] });
  }

  const cofferRow = [...table('GODHERO').values()].find(({ type }) => type === Legends.BOXES);
  const isTimeForNewOnes = !!cofferRow && now - today >= cofferRow.time;
  if (isTimeForNewOnes) {
    const keys = splitList(cofferRow.instanceids).map((id) => {
      const { x, y } = randomCell((cell) => !siteAt(server, cell) && !holderOf(server, cell));
      const key = cellKey(x, y);
      addSite(server, key, { id: Number(id), left: 0, health: FULL_HEALTH, opened: [], isCoffer: true });
      sendSite(server, key);
      return key;
    });
    // Rounded down, so that the time is never in the future: clients show only coffers that have already appeared.
    Object.assign(state, { came: Math.floor(now), keys });
  }
  if (hasOldOnes || isTimeForNewOnes) sendCoffers(server);
}

/** Sends all players the list of the coffers, and the coffers themselves to those who have the map open. */
export function sendCoffers(server: GameServer): void {
  server.pushToAll('ProtoGodHero_TreasureGodHeroGetIntoReq', listOfCoffers(server));
  const destinationInfo = coffersOn(server).map(([key, site]) => siteRecord(key, site));
  sendToWatchers(server, [TREASURE], 'ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq', {
    specialQinHuangTreasureInfo: [{ treasureType: COFFERS_TYPE, destinationInfo }],
  });
}

/** Value of `treasureType` in messages that contain coffers. */
export const COFFERS_TYPE = 4;

export const coffersOn = (server: GameServer): [number, Site][] =>
  stateOf(server).keys.map((key) => [key, sitesOf(server)[key]]);

/** The coffers, with the players who have opened them, for the client's list of events on the map. */
export const listOfCoffers = (server: GameServer) => {
  const { came, keys } = stateOf(server);
  return {
    godHeroType: Legends.BOXES,
    godHeroInfo: keys.map((key) => {
      const { id, opened } = sitesOf(server)[key];
      const { x, y } = cellOfKey(key);
      return {
        elementId: id,
        godHeroName: existingRow('HLMAPELEMENT', id).name,
        godHeroCoordinateStr: `${x}_${y}`,
        godHeroTime: came * 1000,
        godHeroState: 1,
        receivePlayerUids: opened,
      };
    }),
  };
};
