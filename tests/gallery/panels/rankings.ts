import { DAY } from '../../../src/core/day';
import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { GameEventType } from '../../../src/core/GameEventType';
import { Requests } from '../../../src/core/Requests';
import { timer } from '../../../src/engine/Timers';
import { KingMissionLogic } from '../../../src/events/KingMissionLogic';
import { ServerMissionLogic } from '../../../src/events/ServerMissionLogic';
import { CharData } from '../../../src/player/CharData';
import { FuncMiss } from '../../../src/player/FuncMissProc';
import { PlayerLogic } from '../../../src/player/PlayerLogic';
import { decode } from '../../../src/proto/codec';
import { Proto } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { legionRank, startActivity } from './activities';
import { legion } from './legion';
import { GodHeroRankings, type GodHeroScore } from '../../../src/events/GodHeroRankings';

const NAMES = [
  ...['Aurelia', 'Branerbert', 'Tomoe', 'Edador', 'Leofric', 'Wei Lan'],
  ...['Corelneth', 'Ysolde', 'Hrodgar', 'Amunet', 'Old Bran', 'Sif'],
];
/** Index of the player in `NAMES`, whose name replaces the one there. */
const OWN_PLACE = 4;

const scores = (): GodHeroScore[] =>
  NAMES.map((name, i) => ({
    name: i === OWN_PLACE ? CharData.charName : name,
    godHeroId: 1,
    playerUid: i === OWN_PLACE ? CharData.playerUid : 2001 + i,
    factionId: 0,
    serverId: 1,
    ts: i,
    score: 48_000 - 5300 * i,
  }));

/**
 * Missions that the king gives to all players. The first plan of missions began one and a half days ago, and some of
 * its missions are finished.
 */
function kingMissions(): void {
  CharData.m_startOpenTimeStamp = CharData.time - 1.5 * DAY;
  const { m_data } = KingMissionLogic.inst;
  Object.assign(m_data, { planID: 1, serverProgress: 71_000, ownRank: 12, ownRankVal: 84 });
  m_data.mapServerProgressReceived = { 101: '3:10001:40' };
  m_data.aryRankData = NAMES.map((name, i) => ({ name, val: 190 - 13 * i }));
  const missions = new FuncMiss();
  const unit = (p: number, t: number) => ({
    proc: [{ unit: { s: BigInt(p >= t ? 1 : 0), p: BigInt(p), t: BigInt(t) } }],
  });
  missions.update({ miss: { 1101: unit(10, 10), 1102: unit(40, 40), 1103: unit(84, 100), 1104: unit(84, 200) } });
  PlayerLogic.funcMissDt.KingMission = missions;
}

const sendRequest = Requests.send.bind(Requests) as typeof Requests.send;

const OWN_LEGION = 5;
const LEGIONS = [
  { uid: 6, name: 'Stormwatch' },
  { uid: OWN_LEGION, name: 'Wolves of the North' },
  { uid: 7, name: 'Redbanner' },
];

/**
 * Answers requests for rankings of lords or legions with the first `places` places. `best` is the value of the first
 * one.
 */
function rankLords(
  places: number,
  best = 1_402_000,
  entries = NAMES.map((name, i) =>
    i === OWN_PLACE ? { uid: CharData.playerUid, name: CharData.charName } : { uid: 2001 + i, name },
  ),
): void {
  const entry = (i: number) =>
    Object.assign(decode('ProtoActivity.TemplateRank', new Uint8Array()), {
      rank: i + 1,
      playerUid: BigInt(entries[i % entries.length].uid),
      param: `${entries[i % entries.length].name}:${Math.round(best * (1 - 0.0435 * i))}`,
      icon: [1017, 1009, 1012, 1102, CharData.getHeadId, 1203, 1005][i % 7],
    });
  const templateRank = Array.from({ length: places }, (_, i) => entry(i));
  const ownIds = [BigInt(CharData.playerUid), BigInt(OWN_LEGION)];
  const own = templateRank.find(({ playerUid }) => ownIds.includes(playerUid));
  Requests.send = (code, body, options) => {
    if (code !== Proto.API.ProtoActivity_ActivityGetRankReq) return sendRequest(code, body, options);
    const { rankType } = body as { rankType: number };
    timer.callLater(ActivityLogic, () =>
      GameEventManager.event(GameEventType.ACTIVITY_RANK, [{ rankType, rank: { templateRank, own, type: 0 } }]),
    );
    return true;
  };
}

export const panels: PanelSamples = {
  TOTAL_RANK: () => rankLords(12),
  'TOTAL_RANK.new': () => rankLords(1),
  ACTIVITY_RANK: () => {
    rankLords(5, 60);
    return { tab: startActivity(47).defaultActID };
  },
  ACTIVITY_LEGION_RANK: () => {
    rankLords(3, 860, LEGIONS);
    legion();
    return legionRank();
  },
  ACTIVITY_CITY_WAR_RANK: () => {
    rankLords(12, 860);
    return { tab: startActivity(53).defaultActID };
  },
  'ACTIVITY_CITY_WAR_RANK.new': () => {
    rankLords(0);
    return { tab: startActivity(53).defaultActID };
  },
  GOD_HERO_RANK: () => {
    GodHeroRankings.GodHeroRankType = 1;
    GodHeroRankings.GodHeroRank = scores();
  },
  'GOD_HERO_RANK.weekly': () => {
    GodHeroRankings.GodHeroRankType = 2;
    GodHeroRankings.GodHeroRank = scores();
  },
  RMAP_RANKING: () => {
    startActivity(95);
    ServerMissionLogic.inst.m_mapChapterTime.set(104, { start: CharData.time - DAY, end: CharData.time + DAY });
    GodHeroRankings.RMapGodRankArr = scores();
  },
  EVENT_KING_MISSION_RANK: kingMissions,
  'AC_EVENT.kingMissions': () => {
    ActivityLogic.inst.m_mapAcivity.clear();
    kingMissions();
    return { tab: 12 };
  },
};
