import { GameLocalStorage } from '../../../src/core/GameLocalStorage';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { DAY } from '../../../src/core/day';
import { ActivityItemInfo } from '../../../src/activity/ActivityItemInfo';
import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { DynastyLogic } from '../../../src/court/DynastyLogic';
import { ActivityCrossPreheatLogic } from '../../../src/events/ActivityCrossPreheatLogic';
import { CrossRankLogic } from '../../../src/events/CrossRankLogic';
import { CharData } from '../../../src/player/CharData';
import { CrossServerLogic } from '../../../src/pvp/season/CrossServerLogic';
import { CrossSettlementLogic } from '../../../src/pvp/season/CrossSettlementLogic';
import { FourWarWgbyLogic } from '../../../src/pvp/season/FourWarWgbyLogic';
import { CityCellData } from '../../../src/worldmap/CityCellData';
import { CityData } from '../../../src/worldmap/CityData';
import type { PanelSamples } from '../panels';
import { startActivity } from './activities';
import { legion } from './legion';

const SEASON = 81;
const NAMES = ['Wei Lan', 'Corelneth', 'Maravar', 'Quinovia', 'Brannoc of the Hill'];
const HEROES = [1009, 1012, 1102, 1203, 1001];
const SERVERS = [
  'Riverlands|1104:5:#12161d',
  'Highmoor|1102:2:#f1d7cf',
  'Saltcoast|1103:3:#f1d7cf',
  'Ashvale|1105:4:#f1d7cf',
];

/** The sixth day of the second season (a contest of four servers). */
function season(): void {
  startActivity(SEASON);
  const { inst } = CrossServerLogic;
  inst.scopeType = 1;
  inst.fourwartime = Math.max(1, CharData.time - 5 * DAY);
  inst.mapServerInfo = Object.fromEntries(SERVERS.map((server, i) => [i + 1, `2|${server}`]));
  CharData.m_nServerID = 1;
  const counts = [12, 180, 24, 9, 15, 42, 31, 4];
  const progress = (times: number) =>
    counts.map((count, i) => ({ tk: 'season', k: String(20001 + i), v: times * count }));
  const days = SERVERS.flatMap((_server, i) =>
    Object.entries({
      37: 5400 - 700 * i,
      last37: 4000 + 500 * i,
      18: 30,
      9: 800,
      8: 600,
      10: 440,
      11: 510,
      15: 260,
    }).map(([k, v]) => ({ tk: `s${i + 1}_ldrank`, k, v })),
  );
  const people = NAMES.map((name, i) => ({
    tk: 'contrirank',
    k: `${1001 + i}_${name}_${HEROES[i]}:0`,
    v: 940 - 130 * i,
  }));
  const leaders = [1, 2].map((type) => ({ tk: 'dayrank', k: `${1000 + type}_${NAMES[type]}_1012:0_${type}`, v: type }));
  FourWarWgbyLogic.wgbyResp({
    cover: true,
    dts: [
      { k: 'own', records: progress(1), history: { season: { his: { mis_5: 1 } } } },
      { k: 'server', records: progress(40), history: {} },
      { k: 'all', records: [...progress(120), ...days, ...people, ...leaders], history: {} },
    ],
  });
  const templateRank = NAMES.map((name, i) => ({
    rank: i + 1,
    playerUid: BigInt(1001 + i),
    name,
    icon: `${HEROES[i]}:0`,
    ch: 0,
    serverId: 1 + (i % 4),
    value: BigInt(940_000 - 70_000 * i),
  }));
  CrossRankLogic.rankData = { rankType: 1, rank: { templateRank, own: { ...templateRank[3], rank: 24 } } };
}

/** An evening on which the servers with the ids in `factions` fight each other. */
function war(plan: number, factions: readonly number[]): void {
  legion();
  startActivity(plan);
  ActivityLogic.inst.getDataByPlanID(plan)!.startTime = CharData.time - 0.7 * DAY;
  DynastyLogic.inst.m_actData = ActivityLogic.inst.getDataByPlanID(plan);
  const groupInfo = factions.map((factionUid, i) => ({
    factionUid,
    baseRank: i + 1,
    basePower: BigInt(9 - i),
    groupId: 1,
    stage: 2,
    score: 0,
    lastRank: 0,
    baseCity: 0,
    serverId: factionUid,
  }));
  DynastyLogic.recvGetFactionsInfoReq({ factions: { 1: { groupInfo } } });
}

/** The computer armies have taken back all cities, some of which had belonged to legions. */
function fallen(): void {
  legion();
  CharData.severLv = 30;
  for (const { id } of TemplateReader.getTemplateArray(TemplateReader.CITY)) {
    const city = new CityCellData();
    city.m_rest.nLastFactionUid = id % 3 ? 5 + (id % 3) : 0;
    CityData.inst.m_mapCity.set(id, city);
  }
}

export const panels: PanelSamples = {
  EPICTASKS_CITYSUBMERGE: fallen,
  'SERVER_MISSION.season': () => {
    season();
    const { rank } = CrossRankLogic.rankData!;
    const templateRank = rank!.templateRank.slice(0, 4).map((place, i) => ({ ...place, playerUid: BigInt(i + 1) }));
    CrossRankLogic.rankData = { rankType: CrossRankLogic.FOURCOUN_SERVERRANK, rank: { templateRank, own: undefined } };
    return { tab: 0 };
  },
  'SERVER_MISSION.duel': () => {
    season();
    startActivity(SEASON, {}, { 96: {} });
    return { tab: 1 };
  },
  'SERVER_MISSION.preview': () => {
    startActivity(93);
    const activity = ActivityLogic.inst.getDataByPlanID(93)!;
    for (const { id, limit } of TemplateReader.getTemplateArray(TemplateReader.CROSSSERVICESHOP)) {
      const leftNum = id === 2 ? 0 : limit;
      activity.mapItem.set(id, Object.assign(new ActivityItemInfo(), { leftNum, status: id === 5 ? 1 : 0 }));
    }
    const best = [1, 2, 3, 4, -1, -2].map((type) => [type, 1 + (type & 3), NAMES[type & 3], 184_000].join());
    ActivityCrossPreheatLogic.recvHistoryGetResp({ season: 2, total: 2, rank: 1, info: `2||${best.join('|')}` });
    return { tab: 0 };
  },
  'AC_EVENT.kingWar': () => {
    CrossServerLogic.inst.scopeType = 0;
    war(82, [5, 6, 7]);
    return { tab: 3 };
  },
  'AC_EVENT.court': () => {
    CrossServerLogic.inst.scopeType = 0;
    war(82, []);
    ActivityLogic.inst.m_mapAcivity.clear();
    DynastyLogic.inst.m_data.nNextStarTime = CharData.time + 0.8 * DAY;
    DynastyLogic.inst.m_data.aryLastGroup = [{ lastRank: 1, factionUid: 6 }] as never;
    return { tab: 3 };
  },
  'AC_EVENT.serverWar': () => {
    season();
    war(96, [1, 2, 3, 4]);
    season();
    startActivity(96);
    return { tab: 8 };
  },
  ACTIVITY_CROSS_SUPREMACY: season,
  COMMON_CROSS_CARTOON: () => {
    season();
    GameLocalStorage.setItem('CrossCartoon:1', '');
    return { tab: 1 };
  },
  COMMON_CROSS_REPORT: season,
  COMMON_CROSS_REPORT_POINTSDETAILS: () => {
    season();
    FourWarWgbyLogic.reOrganizeReport();
    return { tab: 0 };
  },
  COMMON_CROSS_SETTLEMENT: () => {
    season();
    const place = (i: number, value: number) => ({ rank: i + 1, ch: 0, value: BigInt(value), serverId: 0 });
    CrossSettlementLogic.recvCrossServerResult({
      issue: 2,
      fourRank: SERVERS.map((server, i) => ({
        ...place(i, 64_000 - 8000 * i),
        playerUid: BigInt(i + 1),
        name: server.split('|')[0],
        icon: server.split('|')[1],
      })),
      gloryList: NAMES.map((name, i) => ({
        ...place(i, 900 - 40 * i),
        playerUid: BigInt(1001 + i),
        name,
        icon: `${HEROES[i]}:0`,
      })),
      memorabilia: [502, 503, 504, 505, 507].map((kind, i) => ({
        ...place(i, 1200 * (i + 1)),
        playerUid: BigInt(kind),
        name: '',
        icon: '',
      })),
    });
  },
};
