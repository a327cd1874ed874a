import { activities } from '../../../src/activity/heldActivities';
import { GameLocalStorage } from '../../../src/core/GameLocalStorage';
import { SysGameConfig } from '../../../src/core/SysGameConfig';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { HELP_SEEN } from '../../../src/events/demons/DemonArmy';
import { EveDemonArmyData } from '../../../src/events/EveDemonArmyData';
import { EscortClasee } from '../../../src/events/EscortClasee';
import { EscortData } from '../../../src/events/EscortData';
import { GodHeroLogic } from '../../../src/events/GodHeroLogic';
import { NpcCounterattackLogic } from '../../../src/events/NpcCounterattackLogic';
import { WorldBossData } from '../../../src/events/WorldBossData';
import { CityWarLogic } from '../../../src/citywar/CityWarLogic';
import { LegionData } from '../../../src/legion/LegionData';
import { CharData } from '../../../src/player/CharData';
import { CityData } from '../../../src/worldmap/CityData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';
import { territory } from './legion';
import { partOf } from '../../../src/core/testing/partOf';

const INFO = decode('ProtoEscort.EscortBaseInfo', new Uint8Array());
const LINE = decode('ProtoEscort.EscortEventLog', new Uint8Array());

/**
 * Carts with goods that players escort. The player has one cart on the road and one to unload. Two carts belong to
 * other players, and the log has entries.
 */
function escorts(): void {
  heroes();
  const data = EscortData.inst;
  const now = Math.max(CharData.time, 100);
  const baseInfo = { ...INFO, escortNum: 2, kidnapEscortNum: 1, escortQuality: 3, escortExp: 30, escortRewardStr: '5' };
  data.setEscortBaseInfo({ baseInfo });
  data.escortTime = [0, 850_000, 1_024_000, 1_706_000, 2_104_000, 2_427_000];
  const cart = (uid: number, escortQuality: number, minutes: number, more: object) =>
    new EscortClasee(
      Object.assign(decode('ProtoEscort.EscortMarchInfo', new Uint8Array()), {
        escortUid: BigInt(uid),
        escortQuality,
        rewardRate: 1.1,
        timeRewardRate: 1,
        power: 148_000n,
        estimateTime: BigInt(Math.round((now + 60 * minutes) * 1000)),
        rewardTime: BigInt(Math.round((now + 60 * minutes) * 1000)),
        ...more,
      }),
    );
  data.MyEscortRouteMap.set(1, cart(1, 5, 22, { kidnapEscortNum: 1 })).set(2, cart(2, 3, -1, {}));
  data.AllEscortRouteMap.set(3, cart(3, 4, 12, { playerName: 'Branerbert' })).set(
    4,
    cart(4, 2, 7, { playerName: 'Edador', kidnapEscortNum: 2 }),
  );
  data.AllEscortLog = [
    { ...LINE, languageId: 1128101, battleResult: 1, content: 'Edador,3:10002:1000;3:20077:2' },
    { ...LINE, languageId: 1128103, content: 'Branerbert,3:10002:3600' },
  ];
}

const onTab = (tab: number) => () => {
  escorts();
  return { tab };
};

const FIGHTERS = ['Branerbert', 'Edador', 'Aurelia', 'Tomoe', 'Brennus', 'Leofric'];

/** A boss fight: before it, in its middle, or its result. */
const boss =
  (isOver = false, isAwaited = false) =>
  () => {
    heroes();
    CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_WORLDLV] = 20;
    const now = Math.floor(Math.max(CharData.time, 100_000));
    const define = TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, WorldBossData.WMAPBoss);
    const startTime = isAwaited ? now + 258 : now - 600;
    const times = { status: isAwaited ? 0 : 1, startTime, endTime: now + 3000 };
    activities.set(1, partOf({ activityId: 1, temActivityDefine: define, ...times }));
    const who = (i: number) => ({
      playerUid: BigInt(1001 + i),
      name: FIGHTERS[i],
      headFrame: `${[1203, 1302][i % 2]}:0`,
    });
    const data = WorldBossData.inst;
    data.setWorldBossInfo({
      ...decode('ProtoWorldBoss.WorldBossInitResp', new Uint8Array()),
      sign: true,
      num: 2,
      reviveTime: BigInt(now + 12),
      worldBossInfo: { bossId: 1002, hpTotal: 9_000_000n, surplusHp: isOver ? 0n : 5_300_000n, heroId: 91002 },
      winPlayer: isOver
        ? Object.assign(decode('ProtoWorldBoss.WinPlayer', new Uint8Array()), { ...who(0), totalDamage: 1_240_000n })
        : undefined,
      randomReward: FIGHTERS.map((_, i) => ({
        ...who(i),
        icon: 0,
        factionUid: 0,
        time: BigInt(now - i),
        reward: `3:10001:${50 - i}`,
      })),
    });
    data.setRankAward({
      rankReward: [...FIGHTERS, CharData.charName].map((name, i) => ({
        playerUid: BigInt(i < FIGHTERS.length ? 1001 + i : CharData.playerUid),
        name,
        headFrame: `${[1203, 1302, 1012, 1102][i % 4]}:0`,
        icon: 0,
        factionUid: 0,
        damage: BigInt(1_240_000 - 150_000 * i),
        actRewardStr: '',
        rank: i + 1,
      })),
    });
  };

const defenders = () =>
  FIGHTERS.map((playerName, i) => ({
    ...decode('ProtoCityWar.CityWarAtkNpcInfo', new Uint8Array()),
    playerUid: BigInt(1001 + i),
    playerName,
    icon: `${[1203, 1302][i % 2]}:0`,
    killNum: 40 - 6 * i,
  }));

/** The counterattack, in which computer armies attack cities: its second round, or the days after the last round. */
export const counterattack =
  (isEnd = 0, resetTimes = 0) =>
  () => {
    territory();
    const now = Math.floor(CharData.time);
    const result = FIGHTERS.map((name, i) => ({
      playerUid: BigInt(1001 + i),
      name,
      joinRound: 2,
      totalGold: 90 - 9 * i,
    }));
    const times = { startTime: BigInt(now - 600) * 1000n, endTime: BigInt(now + 400_000) * 1000n };
    CityWarLogic.cityWarRank = { rank: defenders(), selfRank: undefined, ranking: 0 };
    NpcCounterattackLogic.recvCityWarGetActInfoResp({
      cityWarInfo: {
        isStart: 1,
        isEnd,
        ...times,
        curRound: isEnd ? 5 : 2,
        maxRound: 5,
        resetTimes,
        worldLv: 20,
        serverLv: 1,
      },
      actRet: { killNum: 214, totalGold: 1630, warAct: result },
    });
  };

/** A day on which the player has fought the demon army twice. */
function demons(): void {
  heroes();
  const now = Math.floor(CharData.time);
  const { inst } = EveDemonArmyData;
  CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_WORLDLV] = 20;
  inst.setData({
    addUpDamage: 41_300_000n,
    sumHp: 96_000_000n,
    maxDamage: 74_200n,
    receiveReward: '11',
    nextBattleTime: BigInt(now + 74) * 1000n,
  });
  inst.setRankingData({
    demonArmyRank: FIGHTERS.map((name, i) => ({
      ...decode('ProtoWorldBoss.DemonArmyRank', new Uint8Array()),
      playerUid: BigInt(1001 + i),
      name,
      damage: BigInt(412_000 - 38_000 * i),
      battleHero: '1203,1302,1109',
    })),
  });
  GameLocalStorage.setItem(HELP_SEEN, '1');
}

export const panels: PanelSamples = {
  'AC_EVENT.coffers'() {
    escorts();
    GodHeroLogic.GodBox = [3201, 3202, 3203].map((elementId, i) => ({
      ...decode('ProtoGodHero.GodHeroInfo', new Uint8Array()),
      elementId,
      godHeroName: ['Iron Coffer', 'Silver Coffer', 'Coffer of Kings'][i],
      godHeroState: 1,
      godHeroCoordinateStr: `${40 + 9 * i}_${60 + i}`,
      godHeroTime: BigInt(Math.floor(CharData.time)) * 1000n,
      receivePlayerUids: i ? [BigInt(CharData.playerUid)] : [],
    }));
    return { tab: 13 };
  },
  'AC_EVENT.hunt'() {
    escorts();
    return { tab: 11 };
  },
  'AC_EVENT.quiz'() {
    escorts();
    return { tab: 5 };
  },
  'SERVER_MISSION.cities'() {
    counterattack(1, 1)();
    const freed = { nKillPlayerUid: 1001, strKillPlayerName: 'Branerbert', strKillPlayerHeadInfo: '1203:0' };
    Object.assign(CityData.inst.getCityInfo(2)!.m_rest, freed, { nKillFactionUid: LegionData.inst.m_nID });
    Object.assign(CityData.inst.getCityInfo(4)!.m_rest, freed, { nKillFactionUid: 6 });
    return { tab: 0 };
  },
  DEMON_ARMY: demons,
  DEMON_ARMY_DESCRIPTIONWINDOW: demons,
  'AC_EVENT.demons'() {
    demons();
    return { tab: 10 };
  },
  NPC_COUNTERATTACK: counterattack(),
  'NPC_COUNTERATTACK.over': counterattack(1),
  NPCATK_RANK: counterattack(),
  WORLD_BOSS: boss(),
  'WORLD_BOSS.awaited': boss(false, true),
  'WORLD_BOSS.over': boss(true),
  WORLD_BOSS_RANK: boss(),
  'WORLD_BOSS_RANK.killer'() {
    boss(true)();
    return { tab: 2 };
  },
  'WORLD_BOSS_RANK.damage'() {
    boss()();
    return { tab: 3 };
  },
  WORLD_BOSS_BUFF: boss(),
  WORLD_BOSS_BOX_RANK: boss(true),
  WORLD_BOSS_KILLAWARD: boss(),
  AC_EVENT: escorts,
  EVENT_ESCORT: onTab(1),
  'EVENT_ESCORT.raid': onTab(2),
  'EVENT_ESCORT.log': onTab(3),
  ESCORT_CREATE_TEAM: escorts,
};
