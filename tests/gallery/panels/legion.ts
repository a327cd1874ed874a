import { LegionHarvestData } from '../../../src/legion/LegionHarvestData';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { GameEventType } from '../../../src/core/GameEventType';
import { CityState } from '../../../src/worldmap/cityRules';
import { CrossServerLogic } from '../../../src/pvp/season/CrossServerLogic';
import { LegionBossData } from '../../../src/legion/LegionBossData';
import { LegionBossLogic } from '../../../src/legion/LegionBossLogic';
import { LegionData } from '../../../src/legion/LegionData';
import { LegionLogic } from '../../../src/legion/LegionLogic';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { TimeUtil } from '../../../src/core/TimeUtil';
import { CityData } from '../../../src/worldmap/CityData';
import { CharData } from '../../../src/player/CharData';
import type { Init } from '../../../src/proto/codec';
import { decode } from '../../../src/proto/Proto';
import type { Messages } from '../../../src/generated/proto/messages';
import { HeroData } from '../../../src/hero/heroes/HeroData';
import { TaskData } from '../../../src/tasks/TaskData';
import { TaskLogic } from '../../../src/tasks/TaskLogic';
import { TaskType } from '../../../src/tasks/TaskType';
import { BagData } from '../../../src/items/BagData';
import { campaign, heroes } from './heroes';
import type { PanelSamples } from '../panels';

const NAMES = ['Wei Lan', 'Ysolde', 'Marcus Tullius', 'Old Bran', 'Tsukiko', 'Hrodgar the Tall', 'Sif', 'Amunet'];
const UID = 5;
/** Pays for a turn of the wheel of fortune. */
const WHEEL_TICKET = 20310;
const SERVERS = { 1: '1|Riverlands|1100:1:#ffe7b0', 2: '1|Highlands|1101:3:#f1d7cf' };

const message = <K extends keyof Messages>(name: K, fields: Init<Messages[K]>): Messages[K] =>
  Object.assign(decode(name, new Uint8Array()), fields) as Messages[K];

/** Lets the game's clock begin at 10:00 on a day in 2026, for windows that show a date. */
function startClock(): void {
  CharData.loginServerTime = Date.UTC(2026, 8, 12, 10) / 1000;
  CharData.loginClickTime = TimeUtil.curTimeStamp;
}

/** The player leads a legion, and there are two other legions. */
export function legion(members = NAMES.length + 1): void {
  const now = Math.floor(CharData.time);
  LegionData.inst.init(
    message('ProtoFaction.FactionInfo', {
      factionUid: UID,
      name: 'Wolves of the North',
      lv: 3,
      exp: 4200n,
      myJobTitle: 1,
      factionIconName: 'WLV',
      iconStr: '1104:1:#ffe7b0',
      notice: 'We march at dawn. Bring bread.',
      jobGetType: 1,
      declareWarTimesLeft: 2,
      exploit: 1250,
    }),
  );
  LegionData.AllLegionSimpleInfo = {};
  LegionLogic.recvGetAllLegionInfo({
    factionSimpleInfoMap: Object.fromEntries(
      [
        [UID, 'Wolves of the North', 'WLV', '1104:1:#ffe7b0'],
        [6, 'Stormwatch', 'STM', '1102:3:#f1d7cf'],
        [7, 'Redbanner', 'RED', '1101:4:#ffe7b0'],
      ].map(([uid, factionName, factionIconName, factionFlag]) => [
        uid,
        message('ProtoFaction.FactionSimpleInfo', {
          factionName: String(factionName),
          factionIconName: String(factionIconName),
          factionFlag: String(factionFlag),
          factionTotalPower: 9_400_000n - BigInt(uid) * 100_000n,
        }),
      ]),
    ),
  });
  const others = Array.from({ length: members - 1 }, (_, i) => ({
    playerUid: BigInt(20 + i),
    playerName: NAMES[i % NAMES.length],
    power: Math.max(1000, 1_280_000 - i * 91_000),
  }));
  LegionLogic.recvGetMember({
    members: [{ playerUid: BigInt(CharData.playerUid), playerName: CharData.charName, power: 900_000 }, ...others].map(
      ({ playerUid, playerName, power }, i) =>
        message('ProtoFaction.FactionMemberMessage', {
          playerUid,
          playerName,
          titleStr: `${1001 + (i % 9)}:0`,
          playerJob: Math.min(4, 1 + Math.ceil(i / 2)),
          playerJobType: i % 2,
          playerJobSite: i < 5 ? 1 : 0,
          playerLv: Math.max(1, 60 - 4 * i),
          playerMaxPower: BigInt(power),
          playerContribution: Math.max(0, 1250 - 130 * i),
          loginStatus: Number(i < 4),
          lastOperationTime: now - 7000 * i,
          maxCityId: 16,
        }),
    ),
    myJobType: 0,
    myJobTitle: 1,
    myJobSite: 1,
  });
}

/** Some cities belong to the player's legion and some to others, and there are wars. */
export function territory(): void {
  legion();
  Object.assign(CrossServerLogic.inst, { scopeType: 0, fourwartime: 0 });
  const now = Math.floor(CharData.time);
  const cities: Record<number, number[]> = { [UID]: [1, 2, 3, 12, 13], 6: [4, 10, 11], 7: [5, 6, 8, 9] };
  const ownerOf = (id: number) => Number(Object.keys(cities).find((owner) => cities[Number(owner)].includes(id)) ?? 0);
  const states: Record<number, number> = { 4: 2, 5: 3, 8: 1, 12: 3, 14: 2 };
  CityData.inst.init({
    citys: TemplateReader.getTemplateArray(TemplateReader.CITY).map(({ id, cityLvMin, defNum }, i) =>
      message('ProtoFaction.CityInfo', {
        cityId: id,
        factionId: ownerOf(id),
        cityStatus: states[id] ?? 0,
        endTime: now + 400,
        warType: Number(states[id] > 1),
        atkName: String(UID),
        fire: Number(i === 3),
        armyNum: 4,
        cityLevel: cityLvMin + 1,
        defNum,
        itemId: [20077, 20121, 20301][i % 3],
        itemNum: 1 + (i % 4),
        itemNextDrawTime: now + 40_000,
      }),
    ),
  });
  LegionData.HarvestTime = now - 5 * 3600;
  LegionLogic.recvGetBarracksArmy({
    infos: NAMES.slice(0, 5).map((playerName, i) =>
      message('ProtoFaction.BarracksArmyInfo', {
        armyUid: i + 1,
        playerUid: BigInt(20 + i),
        playerName,
        titleStr: `${1002 + i}:0`,
        maxPower: BigInt(180_000 - 21_000 * i),
      }),
    ),
  });
}

/**
 * Three crusades (attacks of the legion, planned for a fixed hour): one can be joined, one is being fought, and one was
 * won.
 */
function crusades(): void {
  startClock();
  territory();
  const hour = 3600 * Math.floor(CharData.time / 3600);
  const crusade = (uid: number, fields: Init<Messages['ProtoFactionCrusadeCity.CrusadeCityInfo']>) =>
    message('ProtoFactionCrusadeCity.CrusadeCityInfo', {
      crusadeCityUid: BigInt(uid),
      cityId: 1001,
      slogan: 'The old harbour shall be free by nightfall!',
      responseNum: 7,
      factionJobId: 2,
      playerName: 'Wei Lan',
      ...fields,
    });
  const all = [
    crusade(1, { startTime: BigInt(hour + 2 * 3600) }),
    crusade(2, { cityId: 2001, startTime: BigInt(hour), responseStatus: 1 }),
    crusade(3, { startTime: BigInt(hour - 9 * 3600), battleEndTime: BigInt(hour - 8 * 3600), crusadeResult: 1 }),
  ];
  LegionLogic.recvFactionCrusadeCityGetCrusadeCityInfo({ crusadeCityInfos: all, firstCityIds: [] });
}

/** Three of the player's missions have not been started, one is running, and one is finished. */
function missions(): void {
  legion();
  heroes();
  const now = Math.floor(CharData.time);
  const away = Object.values(HeroData.getHero()).map(({ uid }) => String(uid));
  LegionLogic.recvGetPersonMissionInfo(
    message('ProtoFaction.FactionGetPersonMissionInfoResp', {
      prestige: 190,
      stage: '1,0,0',
      finishTimes: 1,
      refWeekDate: BigInt(now + 200_000),
      missions: [3, 6, 10, 4, 1].map((id, i) => ({
        id,
        heroStr: i < 3 ? '' : away[i],
        finishTime: i < 3 ? 0 : now + (i === 3 ? 900 : -5),
        param: '',
      })),
    }),
  );
}

/** Two bosses are beaten, and the third has lost half of his health. */
function bosses(): void {
  legion();
  LegionBossLogic.recvFactionBossGetMainInfo(
    message('ProtoFactionBoss.FactionBossGetMainInfoResp', {
      instId: 2,
      ratio: 0.56,
      reward: '0_1,2,3,4:1_1,2',
      battle: true,
      bossInstanceData: LegionBossData.inst.BossTMArr.map(({ name, heroId: leader }, instanceId) =>
        message('ProtoFactionBoss.BossInstanceData', {
          instanceId,
          name,
          leader,
          dropItem: '3:10026:10,3:10025:14',
        }),
      ),
    }),
  );
  LegionBossData.setBossRankInfo({
    infos: [6, UID, 7].map((factionUid, i) =>
      message('ProtoFactionBoss.BossRankInfo', {
        instId: i ? 2 : 3,
        factionUid,
        name: LegionData.getLegionSimpleInfo(factionUid)!.strName,
        ratio: 0.6 - i / 10,
      }),
    ),
  });
  LegionBossData.setInjuryRankInfo({
    infos: NAMES.map((playerName, i) =>
      message('ProtoFactionBoss.InjuryRankInfo', {
        photo: 1001 + i,
        playerName,
        playerUid: BigInt(20 + i),
        dayInjury: BigInt(i % 3 ? 240_000 - 21_000 * i : 0),
        weekInjury: BigInt(1_900_000 - 180_000 * i),
      }),
    ),
  });
}

/**
 * Missions of each kind are running, and others come later. The legion has the second place in the prestige ranking.
 */
function dailyMissions(): void {
  territory();
  missions();
  const now = Math.floor(CharData.time);
  const mission = (uid: number, fields: Init<Messages['ProtoFaction.MissionInfo']>) =>
    message('ProtoFaction.MissionInfo', {
      uid,
      id: uid,
      reward: '3:10002:10000,3:10026:10|3:10001:20,3:20310:1',
      refreshTime: now + 9000,
      prestige: 20,
      settlementTime: now + 9000,
      ...fields,
    });
  LegionLogic.recvGetFactionMission({
    factionMissions: [
      mission(1, { type: 1, missionName: 'March on the Market Towns', cityIds: ['3_1', '4_0'], ratio: 2 }),
      mission(2, {
        type: 1,
        missionName: 'Hold the Fords',
        cityIds: ['9_0', '11_0', '16_0'],
        reward: '3:10003:9000,3:10026:10|3:10001:35,3:20301:1',
      }),
      mission(0, { type: 1, settlementTime: 0 }),
      mission(4, { type: 2, cityIds: ['12_1'], reward: '3:10002:8000,3:20078:2' }),
    ],
    thisRoundPrestige: 40,
  });
  LegionLogic.recvGetPrestigeInfo(
    message('ProtoFaction.FactionGetPrestigeInfoResp', {
      prestige: 760,
      rank: 2,
      stage: '11',
      dayPrestige: 85,
      refreshTime: now + 200_000,
    }),
  );
  LegionLogic.recvGetPrestigeRank({
    ranks: [6, UID, 7].map((factionUid, i) =>
      message('ProtoFaction.PrestigeRank', {
        icon: LegionData.getLegionSimpleInfo(factionUid)!.strFlagInfo,
        name: LegionData.getLegionSimpleInfo(factionUid)!.strName,
        prestige: 900 - 140 * i,
        factionUid,
      }),
    ),
    myRankInfo: '2_760',
    refreshTime: now + 200_000,
    settlementTime: now + 200_000,
  });
}

function race(): void {
  legion();
  const now = Math.floor(CharData.time);
  LegionLogic.recvTaskGetRaceRank({
    info: NAMES.map((playerName, i) =>
      message('ProtoFaction.MissionRankInfo', {
        playerUid: BigInt(20 + i),
        playerName,
        factionName: i % 2 ? 'Stormwatch' : 'Redbanner',
        playerScore: 420 - 37 * i,
      }),
    ),
    rank: 4,
    score: 260,
    race: message('ProtoFaction.FactionRaceInfo', {
      missionId: 1,
      startTime: now - 90_000,
      endTime: now + 200_000,
      factionScore: 1200,
      giftState: [1, 0, 0, 0, 0, 0],
      nextMissionId: 2,
    }),
  });
}

/** An army of computer players fights at one city, and another army is on its way to a second city. */
function attacks(): void {
  startClock();
  campaign();
  dailyMissions();
  crusades();
  race();
  const now = Math.floor(CharData.time);
  for (const [cityId, atkRemain, atkNpcId, atkName, atkIcon] of [
    [3, now - 60, 2, 'The Black Company', 1109],
    [9, now + 1800, 3, 'The Grey Host', 1302],
  ] as const) {
    const { m_nLegionID: factionId, m_cityLevel: cityLevel } = CityData.inst.getCityInfo(cityId)!;
    CityData.inst.update(
      message('ProtoFaction.CityInfo', {
        cityId,
        factionId,
        cityLevel,
        warType: 2,
        cityStatus: atkRemain < now ? 3 : 0,
        atkRemain,
        atkNpcId,
        atkName,
        atkIcon,
      }),
    );
  }
  LegionLogic.recvGetCityWarZPInfo({ turntableMap: { 1: 9999, 2: 12, 3: 0, 4: 5, 5: 2 } });
}

export const panels: PanelSamples = {
  LEGION_LIST_BOSS: () => {
    bosses();
    return { isSend: false };
  },
  LEGION_LIST_BOSS_RANK: () => {
    bosses();
    return { type: 2 };
  },
  'LEGION_LIST_BOSS_RANK.players': () => {
    bosses();
    return { type: 1 };
  },
  LEGION_LIST_BOSS_RANKTIPS: () => {
    bosses();
    return { Idx: 2 };
  },
  LEGION_MISSION: dailyMissions,
  'LEGION_MISSION.personal': () => {
    dailyMissions();
    return { tab: 1 };
  },
  'LEGION_MISSION.prestige': () => {
    dailyMissions();
    return { tab: 2 };
  },
  'LEGION_MISSION.ranking': () => {
    dailyMissions();
    return { tab: 3 };
  },
  'LEGION_MISSION.members': () => {
    dailyMissions();
    return { tab: 4 };
  },
  LEGION_MISSION_SEE_REWARD: () => ({
    normalReward: '3:10002:10000,3:10026:10',
    perfectReward: '3:10001:20,3:20310:1',
    normalState: 1,
  }),
  LEGION_TASK_RACE: race,
  LEGION_CITY_WAR: attacks,
  'LEGION_CITY_WAR.new': () => {
    legion();
    CityData.inst.init({
      citys: TemplateReader.getTemplateArray(TemplateReader.CITY).map(({ id, cityLvMin }) =>
        message('ProtoFaction.CityInfo', { cityId: id, cityLevel: cityLvMin }),
      ),
    });
    for (const member of LegionData.inst.m_aryMember) member.m_nMaxCityID = 3;
  },
  'LEGION_CITY_WAR.season': () => {
    attacks();
    Object.assign(CrossServerLogic.inst, { scopeType: 1, fourwartime: 1, mapServerInfo: SERVERS });
    for (const member of LegionData.inst.m_aryMember) member.m_nMaxCityID = 24;
    for (const [legionUid, server] of [
      [UID, 1],
      [6, 1],
      [7, 2],
    ])
      LegionData.getLegionSimpleInfo(legionUid)!.serverId = server;
    for (const id of [14, 18]) CityData.inst.getCityInfo(id)!.m_nLegionID = UID;
    for (const id of [16, 17, 19, 20, 22, 23, 24]) CityData.inst.getCityInfo(id)!.m_nLegionID = 7;
  },
  'LEGION_CITY_WAR.attacks': () => {
    attacks();
    return { tab: 1 };
  },
  'LEGION_CITY_WAR.missions': () => {
    attacks();
    return { tab: 2 };
  },
  'LEGION_CITY_WAR.crusades': () => {
    attacks();
    return { tab: 3 };
  },
  'LEGION_CITY_WAR.wheel': () => {
    attacks();
    BagData.inst.updateItem(message('ProtoItem.ItemInfo', { itemId: WHEEL_TICKET, num: 14n }));
    return { tab: 4 };
  },
  'LEGION_INFO_DLG.tasks': () => {
    attacks();
    bosses();
    return { tab: 3 };
  },
  LEGION_ACHIEVEMENT: () => {
    legion();
    TaskLogic.m_mapTask[TaskType.Achievement] = [
      [9101, 5, 5],
      [9201, 3, 10],
      [9301, 4, 5],
      [9401, 0, 3],
    ].map(([mId, progress, totalProgress]) => {
      const task = new TaskData(TaskType.Achievement);
      const status = Number(progress === totalProgress);
      task.init(
        message('ProtoMission.MissionData', {
          mId,
          progress: BigInt(progress),
          totalProgress: BigInt(totalProgress),
          status,
        }),
      );
      return task;
    });
  },
  LEGION_TF: crusades,
  'LEGION_TF.results': () => {
    crusades();
    const { inst } = LegionData;
    inst.m_aryTF = inst.m_aryTF!.filter(({ battleEndTime }) => battleEndTime);
    const [crusade] = inst.m_aryTF;
    const results = ['Ysolde of the Marches', 'Wei Lan', 'Bjorn'].map((playerName, i) =>
      message('ProtoFactionCrusadeCity.CrusadeCityBattleResultInfo', {
        playerName,
        killArmyNum: 128 - 50 * i,
        reviveTimes: i,
      }),
    );
    GameEventManager.once(GameEventType.PANEL_SHOW_SUCCESS, null, () => {
      const crusadeCityInfos = message('ProtoFactionCrusadeCity.CrusadeCityInfo', {
        crusadeCityUid: BigInt(crusade.crusadeCityUid),
      });
      LegionLogic.recvFactionCrusadeCityGetResponseCrusadeDetailedInfo({
        crusadeCityInfos,
        responseCrusadeInfo: [],
        crusadeCityBattleInfo: [],
        crusadeCityBattleResultInfo: results,
      });
    });
  },
  LEGION_TF_CREATE: crusades,
  LEGION_TF_SELECT_CITY: crusades,
  LEGION_TF_SELECT_TIME: () => {
    // Crusades are possible only against cities that the player's campaign has reached.
    campaign();
    crusades();
    return { param: '1001' };
  },
  LEGION_TF_ANSWER: () => {
    crusades();
    return { TFInfo: LegionData.inst.m_aryTF![0] };
  },
  LEGION_MISSION_SEE_PERSON: () => {
    missions();
    return { param: '4' };
  },
  MAP_CITYOPERATIONG: () => {
    territory();
    return { cityID: 5, cityObj: { localToStage: () => ({ x: 667, y: 420 }) } };
  },
  MAP_CIEWCITYPOPUP: () => {
    territory();
    return { cityId: 4 };
  },
  'MAP_CIEWCITYPOPUP.crusade': () => {
    territory();
    return { cityId: 1001 };
  },
  LEGION_MAP_HARVEST: territory,
  'LEGION_MAP_HARVEST.levels': () => {
    territory();
    return { index: 1 };
  },
  LEGION_ZHENG_SHOU: () => {
    CrossServerLogic.inst.scopeType = 0;
    territory();
  },
  'LEGION_MAP_HARVEST.season': () => {
    territory();
    Object.assign(CrossServerLogic.inst, { scopeType: 1, fourwartime: 1 });
    for (const id of [1, 2, 3])
      LegionData.inst.m_mapLegionHarvest[id] = new LegionHarvestData({
        cityId: id,
        lastLevyTime: CharData.time - 3700 * (id % 3),
      });
    return { param: '1' };
  },
  LEGION_MAP_OTHER_LEGION: territory,
  'LEGION_MAP_OTHER_LEGION.season': () => {
    territory();
    Object.assign(CrossServerLogic.inst, { scopeType: 1, fourwartime: 1, mapServerInfo: SERVERS });
  },
  LEGION_GIVE_UP: territory,
  LEGION_MAP_CITY_OPERATE_WND: () => {
    territory();
    return { cityID: 5 };
  },
  'LEGION_MAP_CITY_OPERATE_WND.crusade': () => {
    territory();
    return { cityID: 1001 };
  },
  'LEGION_MAP_CITY_OPERATE_WND.war': () => {
    territory();
    CityData.inst.getCityInfo(4)!.m_nState = CityState.FOUGHT_FOR;
    const army = 'a,Ysolde,b,52000,1,5';
    const fighters = { atkGroupsInfo: [army, army, army], defGroupsInfo: [army], defNpcNum: 4, totalDefNpcNum: 6 };
    GameEventManager.once(GameEventType.PANEL_SHOW_SUCCESS, null, (panel) =>
      GameEventManager.event(GameEventType.CITY_WAR_ARMY_INFO, [
        message('ProtoCityWar.CityWarArmyListResp', fighters),
        4,
        panel,
      ]),
    );
    return { cityID: 4 };
  },
  LEGION_MAP_CITY_DISPATCH_WND: () => {
    territory();
    return { cityID: 4 };
  },
  COMMON_MINISTER_FILTER: () => {
    legion();
    return { changeJob: 2, changeUid: 21, changeJobSite: 1 };
  },
  LEGION_INFO_DLG: () => {
    territory();
    missions();
    return { tab: 1 };
  },
  LEGION_MEMBER_JOBINFO: () => {
    legion();
    return { selectJobTitle: 2, fame: 2, isChangeJob: true, selectJobSite: 2, selectJobNum: 1 };
  },
  'LEGION_MEMBER_JOBINFO.season': () => {
    Object.assign(CrossServerLogic.inst, { scopeType: 1, fourwartime: 1 });
    legion();
    return { selectJobTitle: 2, fame: 2, isChangeJob: true, selectJobSite: 2, selectJobNum: 1 };
  },
  LEGION_MEMBER_JOBUP: () => {
    legion();
    return { tab: 2 };
  },
  LEGION_INTERIOR_FLAG: legion,
  LEGION_INTERIOR_NOTICE: legion,
  LEGION_INTERIOR_RENAME: legion,
};
