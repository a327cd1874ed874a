import { HeroData } from '../../../src/hero/heroes/HeroData';
import { CharData } from '../../../src/player/CharData';
import { GodOfWarData } from '../../../src/pvp/godOfWar/GodOfWarData';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { DAY } from '../../../src/core/day';
import { LimitTimeArenaData } from '../../../src/pvp/limitArena/LimitTimeArenaData';
import { PantheonData } from '../../../src/pvp/pantheon/PantheonData';
import { PantheonLogic } from '../../../src/pvp/pantheon/PantheonLogic';
import { timer } from '../../../src/engine/Timers';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { Proto } from '../../../src/proto/Proto';
import { decode } from '../../../src/proto/codec';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const NAMES = ['Wei Lan', 'Corelneth', 'Maravar', 'Quinovia', 'Brannoc of the Hill'];
const HEROES = [1001, 1009, 1012, 1102, 1203];
const sample = <N extends Parameters<typeof decode>[0]>(name: N, fields: object) =>
  Object.assign(decode(name, new Uint8Array()), fields);

const team = HEROES.map((heroId, i) =>
  sample('ProtoTemple.TempleEmbattleHeroInfo', { heroId, heroLv: 40 - i, heroStar: 4 }),
);

function fillTemples(): void {
  const { inst } = PantheonData;
  // The pantheon is a contest for six temples. Its third temple is open.
  inst.setSeasonInfo(
    sample('ProtoTemple.TempleGetTempleSeasonInfoResp', {
      season: 4,
      templeId: 3,
      worshipTempleIdStr: '1',
      seasonOpenTime: BigInt(Math.floor(CharData.time - 2.3 * DAY) * 1000),
    }),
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
  });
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
    }),
  );
  inst.initEnemy(sample('ProtoClash.ClashMatchPlayerResp', { name: NAMES[1], score: 1240, icon: '1009:0', infos }));
}

/**
 * A contest for rings, which are places that teams conquer and hold. The player holds one ring, a team with seven
 * victories holds another, and two teams are on their way to attack.
 */
function fillRings(): void {
  heroes();
  const now = Math.max(CharData.time, 100);
  const own = Object.values(HeroData.getHero()).map(({ uid }) => uid);
  const ring = (target: string, i: number, more: object) =>
    sample('ProtoActivity.ActArenaTargetC', {
      target,
      playerUid: BigInt(i ? 1000 + i : CharData.playerUid),
      name: NAMES[i],
      heroTid: HEROES[i],
      hps: '1,7000',
      winTime: BigInt(Math.floor(now - 100) * 1000),
      gs: 480_000n,
      lv: 34,
      factionPre: i ? 'WLF' : '',
      factionName: i ? 'Wolves' : '',
      ...more,
    });
  const team = (teamId: number, times: number[]) =>
    sample('ProtoActivity.ActArenaMyGroupC', {
      teamId,
      teamstr: own.slice(5 * teamId - 5, 5 * teamId).join(),
      times: times.map((time) => BigInt(Math.floor(time * 1000))),
    });
  const walker = (i: number, target: string, from: string, left: number) =>
    sample('ProtoActivity.ActArenaAtkGroupC', {
      playerUid: BigInt(2000 + i),
      teamId: 1,
      heroTid: HEROES[i],
      infos: [target, from, String((now + left) * 1000)],
    });
  LimitTimeArenaData.inst.init(
    sample('ProtoActivity.ActArenaGetInfoResp', {
      status: 2,
      myGroupList: [team(1, [0, 0, now]), team(2, [now - 20, 0, 0]), team(3, [0, 0, 0])],
      actArenaMyC: sample('ProtoActivity.ActArenaMyC', { point: 620, selfAwards: [401, 402], rank: 3 }),
      targetList: [ring('A', 1, { winCount: 7 }), ring('B', 0, { winCount: 3 }), { ...ring('C', 2, {}), heroTid: 0 }],
      atkGroupList: [walker(3, 'A', 'D', 12), walker(4, 'C', 'E', 9)],
      rankList: NAMES.map((name, i) =>
        sample('ProtoActivity.ActArenaRankC', {
          rank: i + 1,
          name: i === 2 ? CharData.charName : name,
          point: 900 - 140 * i,
          playerUid: BigInt(i === 2 ? CharData.playerUid : 1001 + i),
        }),
      ),
    }),
  );
  LimitTimeArenaData.inst.details.set('A', {
    m_battlerReport: [
      { landId: 110297, params: `${NAMES[1]},${NAMES[3]},42000,7` },
      { landId: 110297, params: `${NAMES[1]},${NAMES[4]},36000,0` },
    ],
    m_heroInfo: HEROES.map((id) => ({ id, level: 34, star: 4, soldierId: 0, heroQuality: 0 })),
  });
}

export const panels: PanelSamples = {
  LIMIT_TIME_ARENA_MAIN: fillRings,
  LIMIT_TIME_ARENA_TEAM: fillRings,
  LIMIT_TIME_ARENA_RANK: fillRings,
  'LIMIT_TIME_ARENA_RANK.points'() {
    fillRings();
    return { tab: 1 };
  },
  LIMIT_TIME_ARENA_DETAIL() {
    fillRings();
    return { param: 'A' };
  },
  PANTHEON_MAIN: fillTemples,
  PANTHEON_INSIDE: () => {
    fillTemples();
    const winner = { playerUid: 1001n, name: NAMES[0], info: team };
    PantheonLogic.sendGetTempleEmbattleInfo = () =>
      timer.callLater(PantheonLogic, () =>
        GameEventManager.eventMsg(Proto.API.ProtoTemple_TempleGetTempleEmbattleInfoReq, winner),
      );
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
  'GODOFWAR_SETTLEMENT.office': () => ({
    type: 4,
    style: 3,
    cityTm: TemplateReader.getTemplateById(TemplateReader.CITY, 2),
    officerTm: TemplateReader.getTemplateById(TemplateReader.CITYOFFICER, 203),
  }),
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
