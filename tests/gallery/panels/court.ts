import { CharData } from '../../../src/player/CharData';
import { MinisterLogic } from '../../../src/court/MinisterLogic';
import { LegionData } from '../../../src/legion/LegionData';
import type { Init } from '../../../src/proto/codec';
import type { Messages } from '../../../src/generated/proto/messages';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { legion } from './legion';
import {
  recvGetFactionKingTreasureInfo,
  recveGetFactionKingTreasureEventLog,
} from '../../../src/court/treasureRequests';

const message = <K extends keyof Messages>(name: K, fields: Init<Messages[K]>): Messages[K] =>
  Object.assign(decode(name, new Uint8Array()), fields) as Messages[K];

/** The player is king and has already searched for treasure twice. */
function treasure(opened = 0): void {
  legion();
  Object.assign(LegionData.AllLegionSimpleInfo[5], {
    isKing: true,
    leaderUid: CharData.playerUid,
    leaderName: CharData.charName,
  });
  MinisterLogic.inst.isKing = () => true;
  recvGetFactionKingTreasureInfo(
    message('ProtoFactionKingTreasure.FactionKingTreasureGetFactionKingTreasureInfoResp', {
      season: 4,
      treasureId: 103,
      refreshTreasureNum: 2,
      refreshTreasureAreaNum: 0,
      treasureAreaPointStr: '84:190',
      treasureAreaStr: '74,94,170,210',
      treasureOpenTime: BigInt(Math.floor(opened) * 1000),
      treasureLimitTime: BigInt(Math.floor(CharData.time + 200_000) * 1000),
    }),
  );
}

function log(): void {
  const now = BigInt(Math.floor(CharData.time * 1000));
  recveGetFactionKingTreasureEventLog(
    message('ProtoFactionKingTreasure.FactionKingTreasureGetFactionKingTreasureEventLogResp', {
      treasureSeasonEventLog: [
        { kingPlayerName: 'Wei Lan', season: 2, treasureId: 0, treasureOpenTime: 0n, treasureEventLog: [] },
        {
          kingPlayerName: 'Ysolde',
          season: 3,
          treasureId: 104,
          treasureOpenTime: now,
          treasureEventLog: ['Old Bran', 'Tsukiko'].map((name) => ({
            languageId: 802086,
            content: `${name},3:10001:100`,
            createTime: now,
          })),
        },
      ],
    }),
  );
}

function privilege(): void {
  treasure();
  const mission = (id: number, missionName: string, ratio: number) =>
    message('ProtoFaction.MissionInfo', {
      id,
      missionName,
      ratio,
      type: 1,
      cityIds: ['3_0', '7_1'],
      reward: '3:10002:9000|3:10001:20,3:20310:1',
      prestige: 20,
      settlementTime: Math.floor(CharData.time) + 30_000,
      refreshTime: Math.floor(CharData.time) + 30_000,
    });
  LegionData.inst.publicMissions = [mission(1, 'March on the Market Towns', 1), mission(2, "The King's Peace", 2)];
}

export const panels: PanelSamples = {
  PALACE_PRIVILEGE: () => (privilege(), { isResp: true }),
  PALACE_TREASURE: () => (treasure(), { isResp: true }),
  'ACTIVITY_OPENING.treasure': () => {
    treasure(CharData.time + 1);
    return { ActivityNowID: 606011, ActivityStartTime: CharData.time + 1 };
  },
  PALACE_TREASURE_SMALLMAP: () => ({ AllArea: '44:190,84:190,44:380,84:380,64:285', CurrArea: '84:190' }),
  PALACE_TREASURE_TIPE: () => ({ areaName: 'Eastwatch', elementId: 5104 }),
  PALACE_KING_LOG: () => ({ isResp: true }),
  PALACE_TREASURE_LOG: () => (log(), { isResp: true }),
};
