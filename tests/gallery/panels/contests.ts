import { CharData } from '../../../src/player/CharData';
import { GodOfWarData } from '../../../src/pvp/GodOfWarData';
import { PantheonData } from '../../../src/pvp/PantheonData';
import { decode } from '../../../src/proto/codec';
import type { PanelSamples } from '../panels';

const DAY = 86_400;
const NAMES = ['Wei Lan', 'Corelneth', 'Maravar', 'Quinovia', 'Brannoc of the Hill'];
const HEROES = [1001, 1009, 1012, 1102, 1203];
const sample = <N extends Parameters<typeof decode>[0]>(name: N, fields: object) =>
  Object.assign(decode(name, new Uint8Array()), fields);

const team = HEROES.map((heroId, i) =>
  sample('ProtoTemple.TempleEmbattleHeroInfo', { heroId, heroLv: 40 - i, heroStar: 4 }),
);

function fillTemples(): void {
  const { inst } = PantheonData;
  // The third of six temples is open.
  inst.setSeasonInfo(
    sample('ProtoTemple.TempleGetTempleSeasonInfoResp', {
      season: 4,
      templeId: 3,
      worshipTempleIdStr: '1',
      seasonOpenTime: BigInt(Math.floor(CharData.time - 2.3 * DAY) * 1000),
    }) as never,
  );
  inst.setRankInfo({
    infos: NAMES.map((name, i) => ({
      name,
      playerUid: BigInt(1001 + i),
      playerLv: 40,
      icon: `${HEROES[i]}:0`,
      factionUid: 0,
      infos: [1, 2, 3].map((templeId) => ({ templeId, score: 900 - 40 * i, rank: i + 1 })),
    })),
  } as never);
}

function fillContest(): void {
  const infos = [320_000, 290_000, 240_000].map((power) => ({
    power: BigInt(power),
    info: HEROES.map((heroId, i) => ({ heroId, lv: 40 - i, star: 5, heroQuality: 0 })),
  }));
  const { inst } = GodOfWarData;
  inst.init(
    sample('ProtoClash.ClashGetBaseInfoResp', {
      season: 12,
      score: 1182,
      rank: 2,
      ratio: 0.62,
      challengeTimes: 3,
      winTimes: 2,
      highScore: 1190,
      integralChange: 1182,
      nextRefreshTime: CharData.time + 3 * DAY,
      infos: NAMES.map((name, i) => ({
        name,
        brief: 'WLF',
        score: 1300 - 60 * i,
        playerUid: BigInt(1001 + i),
        icon: `${HEROES[i]}:0`,
      })),
    }) as never,
  );
  inst.initEnemy(
    sample('ProtoClash.ClashMatchPlayerResp', { name: NAMES[1], score: 1240, icon: '1009:0', infos }) as never,
  );
}

export const panels: PanelSamples = {
  PANTHEON_MAIN: fillTemples,
  PANTHEON_INSIDE: () => {
    fillTemples();
    return { tab: 3 };
  },
  PANTHEON_RANK: () => {
    fillTemples();
    return { tab: 1 };
  },
  PANTHEON_TIPS: fillTemples,
  PANTHEON_ARRANGMENT: () => {
    fillTemples();
    return {
      resp: sample('ProtoTemple.TempleMatchBattleTeamResp', {
        name: NAMES[2],
        score: 820,
        icon: '1012:0',
        power: 1_240_000n,
        info: team,
      }),
    };
  },
  GODOFWAR: fillContest,
  GODOFWAR_MATCHING: fillContest,
  GODOFWAR_MATCHEND: fillContest,
  GODOFWAR_REWARDS: fillContest,
  GODOFWAR_SETTLEMENT: () => {
    fillContest();
    return { changeValue: 24 };
  },
  GODOFWAR_REPORT: () => ({
    param: 'godofwar',
    ext: NAMES.map((name, i) => ({
      name,
      battleTime: BigInt(Math.floor(CharData.time - i * 9000) * 1000),
      integral: i % 2 ? -14 : 18,
      isAtk: 1,
      uid: 1001 + i,
      reports: [],
    })),
  }),
};
