/*
 * Turns the stored state of the king's and the beast's treasures into one record shape for
 * clients, and pushes both records together to all players.
 */
import type { GameServer } from '../core/GameServer';
import { KINGS_TREASURE, BEASTS_TREASURE, areaOf } from './treasureChests';
import { type Treasure, treasureOf, latestOpening } from './treasure';
import { beastsTreasureOf } from './beastsTreasure';

// What clients receive about the treasures of the king and of the beast

const OWN_SERVER = 1;

/**
 * Times are scaled by 1000 and floored, so 12.3456 goes out as 12345. Without a place the area
 * stays '', and `areaOf` is not called.
 */
const treasureRecord = ({ treasure, opened, place }: Pick<Treasure, 'treasure' | 'opened' | 'place'>, limit = 0) => ({
  treasureId: treasure,
  treasureAreaPointStr: place,
  treasureAreaStr: place ? areaOf(place).join(',') : '',
  treasureOpenTime: Math.floor(opened * 1000),
  treasureLimitTime: Math.floor(limit * 1000),
});

/**
 * Only this record passes a limit; the beast's keeps the default 0.
 */
export const kingsRecord = (server: GameServer) => treasureRecord(treasureOf(server), latestOpening(server));

export const treasureInfo = (server: GameServer) => ({
  treasureInfo: [
    { treasureType: KINGS_TREASURE, serverId: OWN_SERVER, ...kingsRecord(server) },
    { treasureType: BEASTS_TREASURE, serverId: OWN_SERVER, ...treasureRecord(beastsTreasureOf(server)) },
  ],
});

/**
 * Builds the message once, so it can hold nothing specific to one player.
 */
export const sendTreasures = (server: GameServer): void =>
  server.pushToAll(
    'ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq',
    treasureInfo(server),
  );
