/*
 * Supplies sample states for the arena windows. Most entries run fillArena, which loads one
 * opponent list and one ranking into the shared ArenaData, and then return the fields for the
 * window, if there are any. The vacant variants put empty data in the same place, and the
 * challenge report builds its records without touching ArenaData.
 */
import { BattleType } from '../../../src/core/BattleType';
import { CharData } from '../../../src/player/CharData';
import { ArenaData } from '../../../src/pvp/arena/ArenaData';
import { decode } from '../../../src/proto/codec';
import type { PanelSamples } from '../panels';

const NAMES = ['Wei Lan', 'Corelneth', 'Maravar', 'Quinovia', 'Brannoc of the Hill'];
/**
 * Levels fall with the index, from 40 for hero 1001 to 36 for hero 1203. The same array serves all
 * five opponents and both sides of the defence report, so a change to one element shows
 * everywhere.
 */
const heroInfo = [1001, 1009, 1012, 1102, 1203].map((id, index) =>
  Object.assign(decode('ProtoCampaign.HeroInfo', new Uint8Array()), { id, level: 40 - index, star: 5, index }),
);

function fillArena(): void {
  ArenaData.inst.init(
    Object.assign(decode('ProtoCampaign.CampaignArenaInfoResp', new Uint8Array()), {
      ranking: 128,
      highestHhistory: 96,
      rankChange: '-32',
      rank: 2,
      refreshUserList: NAMES.map((name, i) =>
        Object.assign(decode('ProtoCampaign.RefreshUser', new Uint8Array()), {
          name,
          playerUid: BigInt(1001 + i),
          ranking: [1, 60, 104, 118, 131][i],
          level: 38 - i,
          power: BigInt(900_000 - i * 80_000),
          first: heroInfo[i].id,
          heroInfo,
        }),
      ),
    }),
  );
  ArenaData.initRank(
    2,
    Array.from({ length: 30 }, (_, i) =>
      Object.assign(decode('ProtoCampaign.ArenaRankUser', new Uint8Array()), {
        name: NAMES[i % NAMES.length],
        playerUid: BigInt(1001 + i),
        ranking: i + 1,
        power: BigInt(990_000 - i * 9_000),
        headFrame: `${heroInfo[i % 5].id}:0`,
        level: 40,
      }),
    ),
  );
}

/**
 * CharData.time counts seconds and the result is in milliseconds: 3 hours ago is (time - 10800) *
 * 1000. It is a function so that the clock is read when a panel is built, not on import.
 */
const hoursAgo = (hours: number) => (CharData.time - hours * 3600) * 1000;

export const panels: PanelSamples = {
  ARENA_DLG: () => {
    fillArena();
    return { issend: true };
  },
  'ARENA_DLG.vacant': () => {
    ArenaData.inst.init(decode('ProtoCampaign.CampaignArenaInfoResp', new Uint8Array()));
    return { issend: true };
  },
  ARENA_RANK: fillArena,
  'ARENA_RANK.vacant'() {
    // The order matters: fillArena writes thirty ranks under key 2, and the next call replaces
    // them with none while the opponent data stays.
    fillArena();
    ArenaData.initRank(2, []);
  },
  ARENA_SHOP: () => {
    fillArena();
    return { tab: 1, param: '2' };
  },
  ARENA_LAYER: fillArena,
  ARENA_REPORT: () => ({
    m_battlerReport: NAMES.map((oppositeName, i) => ({
      oppositeName,
      reUid: 1001 + i,
      challengeValid: String(i % 2 === 0),
      winValid: String(i !== 1),
      rankChange: [12, -32, 0, 5, 140][i],
      battleTime: hoursAgo(i * 7),
      lv: 30,
      reportId: i + 1,
      battleType: BattleType.COMBAT_TYPE_JJC,
    })),
  }),
  ARENA_DF_REPORT: () => {
    fillArena();
    const report = {
      attackName: NAMES[0],
      defenseName: NAMES[4],
      result: true,
      reportId: 1,
      attackHeroInfo: heroInfo,
      defenseHeroInfo: heroInfo,
      attackPower: 980_000,
      defensePower: 1_020_000,
      battTime: hoursAgo(3),
      attackRanking: 5,
      defenseRanking: 1,
    };
    ArenaData.battleDFReport = new Map([[2, [report, { ...report, result: false, battTime: hoursAgo(30) }]]]);
  },
};
