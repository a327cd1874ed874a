import { PlayerGroupsLogic } from '../../../src/citywar/PlayerGroupsLogic';
import { GameEventManager } from '../../../src/core/GameEventManager';
import { GameLocalStorage } from '../../../src/core/GameLocalStorage';
import { openPanel } from '../../../src/core/openPanel';
import { PanelManageIdx } from '../../../src/core/PanelManageIdx';
import { ResConfig } from '../../../src/core/ResConfig';
import { SceneType } from '../../../src/core/SceneType';
import { ManageBasis } from '../../../src/core/ManageBasis';
import { DynastyLogic } from '../../../src/court/DynastyLogic';
import { ResouMapData } from '../../../src/fieldmap/ResouMapData';
import type { TiledResInt } from '../../../src/fieldmap/shownMap';
import { timer } from '../../../src/engine/Timers';
import { decode, encode } from '../../../src/proto/codec';
import { Proto } from '../../../src/proto/Proto';
import { CharData } from '../../../src/player/CharData';
import { CrossServerLogic } from '../../../src/pvp/season/CrossServerLogic';
import type { PanelSamples } from '../panels';
import { groups } from './groups';
import { legion } from './legion';

const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
/** Key of the march of the group "Hawks". */
const TEAM = '1008,1003,1028,-1,-1,-1,0';
/** Tile number of the ground. */
const MEADOW = 1;
const CELL = { X: 30, Y: 110 };
const DROPS = '3:10002:1700,3:10003:1200,3:20077:3,3:20175:1';

/** A field map that is not drawn. It has a resource, a monster, an object of a third kind, and a team of the player. */
export function field(): void {
  groups();
  Object.defineProperty(ManageBasis.SceneManage, 'CurrSceneID', { configurable: true, get: () => SceneType.RMAP });
  ResouMapData.TiledResInt = {
    MapType: 0,
    CurrScreenRect: { x: 20, y: 90, width: 20, height: 40 },
    MarchingFollowTeam: null,
    MapResUpData: () => {},
    MapMarchingUpData: () => {},
    ShowSeleteIlluminate: () => {},
    getXYZtoImgID: () => ({ id: MEADOW, flip: 0 }),
    // The map is centred on the team of the sample.
    globalToMapLocal: (x: number, y: number) => {
      const at = ResouMapData.getMarchingDataByUid(TEAM)?.CurrPos ?? { x: 0, y: 0 };
      return { x: at.x + x - 667, y: at.y + y - 400 };
    },
  } as unknown as TiledResInt;
  ResouMapData.TextureMap.set(MEADOW, { url: ResConfig.getResouMapSpace('grass'), name: 'grass', fileName: 'grass' });
  for (const key of [ResouMapData.RMAP_ONE_RESOU, ResouMapData.RMAP_ONE_MONSTER, ResouMapData.RMAP_ONE_OPERATING])
    GameLocalStorage.setItem(key, 'OK');
  ResouMapData.EnteredTheMap = true;
  ResouMapData.inst.initArea();
  ResouMapData.setBirthArrStatus([{ areaId: 3001, factionUid: 0 }]);
  const serverId = CrossServerLogic.inst.getOwnServiceID();
  ResouMapData.setPeaceStartAreaInfo({ peaceStartInfo: [{ areaId: 3001, serverId }] });
  const X = CELL.X;
  const Y = CELL.Y;
  ResouMapData.setResouMapData([
    { destinationCoordinateInfo: CELL, resourceId: 1203, elementType: 1, remainderResource: 17600 },
    { destinationCoordinateInfo: { X: X + 2, Y }, resourceId: 2002, elementType: 2, name: 'Poachers' },
    { destinationCoordinateInfo: { X: X + 4, Y }, resourceId: 3102, elementType: 10, receivePlayerUids: [5] },
  ]);
}

/** Adds a team of the player to the map. `more` changes fields of its march. */
export function march(more: object = {}): string {
  const now = Math.max(CharData.time, 120);
  ResouMapData.setMarchingData([
    decode(
      ROUTE,
      encode(ROUTE, {
        heroUidStr: TEAM,
        playerUid: CharData.playerUid,
        playerName: CharData.charName,
        serverId: CrossServerLogic.inst.getOwnServiceID(),
        heroViewId: 1008,
        heroSimpleInfoMap: Object.fromEntries(
          [1008, 1003, 1028].map((id, place) => [place, { uid: id, id, lv: 24, star: 3, rank: 2, armyid: 101 }]),
        ),
        bloodVolumeRate: '8600',
        bloodVolumeData: '1008,10000;1003,8000;1028,7800',
        marchingStatus: 2,
        armyCombatEffectiveness: 148000,
        collectionSpeed: 20,
        collectionLoad: 9000,
        marchingSpeed: 110,
        marchingViewSpeed: 110,
        lastOperTime: Math.round((now - 120) * 1000),
        estimateTime: Math.round((now + 330) * 1000),
        destinationInfo: { destinationCoordinateInfo: CELL, resourceId: 1203, elementType: 1 },
        marchRouteCoordinateInfos: [
          { X: 6144, Y: 6144 },
          { X: 30000, Y: 7040 },
        ],
        ...more,
      }),
    ),
  ]);
  return TEAM;
}

const details = (message: string, type: number, resourceInfo: object) => ({
  type,
  resp: decode(message as typeof ROUTE, encode(message as typeof ROUTE, { resourceInfo } as object)),
});

/** Information about a cell of each kind. */
const cells = {
  resource: () =>
    details('ProtoQinHuangTreasure.TreasureGetCollectResourceInfoResp', 0, {
      destinationCoordinateInfo: CELL,
      resourceId: 1203,
      remainderResource: 17600,
      dropItem: DROPS,
    }),
  monster: () =>
    details('ProtoQinHuangTreasure.TreasureGetWildMonsterInfoResp', 1, {
      destinationCoordinateInfo: { ...CELL, X: CELL.X + 2 },
      resourceId: 2002,
      elementType: 2,
      name: 'Poachers',
      leader: 1311,
      npcLv: 2,
      power: 46400,
      wildMonsterHPRate: '7000',
      dropItem: DROPS,
    }),
  ruin: () =>
    details('ProtoQinHuangTreasure.TreasureGetCollectResourceInfoResp', 0, {
      destinationCoordinateInfo: { ...CELL, X: CELL.X + 4 },
      resourceId: 3102,
      dropItem: DROPS,
    }),
  plot: () =>
    details('ProtoQinHuangTreasure.TreasureGetSpaceInfoResp', 2, {
      destinationCoordinateInfo: { ...CELL, X: CELL.X + 5 },
    }),
};

function followed(more: object = {}): { heroUIdsStr: string } {
  field();
  return { heroUIdsStr: march(more) };
}

/** The map of the king war, with four legions and the player's score. */
function war(): void {
  field();
  legion();
  Object.assign(ResouMapData.TiledResInt!, { MapType: 1 });
  ResouMapData.HegemonyShowTime = Math.floor(CharData.time) - 600;
  const row = (factionUid: number, playerUid: number, ownScore: number) =>
    decode(
      'ProtoFactionKing.PlayerScoreInfo',
      encode('ProtoFactionKing.PlayerScoreInfo', {
        factionUid,
        playerUid: BigInt(playerUid),
        playerName: 'Leandros',
        groupId: 1,
        ownScore,
        battleScore: ownScore,
      }),
    );
  ResouMapData.setScoreInfo({
    playerScoreInfo: [row(5, CharData.playerUid, 420), row(6, 21, 380), row(1, 22, 90), row(7, 23, 40)],
  });
}

export const panels: PanelSamples = {
  RMAP_FIELD_INFO: () => {
    field();
    march();
    return cells.resource();
  },
  'RMAP_FIELD_INFO.monster': () => {
    field();
    return cells.monster();
  },
  'RMAP_FIELD_INFO.ruin': () => {
    field();
    return cells.ruin();
  },
  'RMAP_FIELD_INFO.plot': () => {
    field();
    return cells.plot();
  },
  RMAP_MATCHING_INFO: () => {
    const fields = followed({ receivedResource: '3:10002:4200,3:10003:900' });
    PlayerGroupsLogic.sendGroupsGetHeroInfo = () =>
      timer.callLater(PlayerGroupsLogic, () =>
        GameEventManager.eventMsg(Proto.API.ProtoGroups_GroupsGetHeroInfoReq, { heroInfos: [], groupPower: 148000n }),
      );
    return fields;
  },
  RMAP_MARCHING_FOLLOW_INFO: () => {
    const fields = followed({ marchingStatus: 1 });
    // The panel closes if the list of marches is missing, because another window seems to cover the map.
    openPanel(PanelManageIdx.RMAP_MARCHING_PANEL);
    return fields;
  },
  RMAP_TEAM_PROTECT: () => followed(),
  RMAP_MARCHING_ACCELERATE: () => followed({ marchingStatus: 1 }),
  RMAP_SHOW_CHANGE: () => followed(),
  RMAP_SHOW_COLLECTIONINFO: field,
  RMAP_SHOW_POSJUMP: () => {
    field();
    return { pos: { x: 30, y: 110 } };
  },
  RMAP_MEMORABILIA: field,
  RMAP_PLAY_TIPS: field,
  RMAP_CREATE_TROOP: field,
  RMAP_SHOW_EXPLORE: () => {
    field();
    return { IsSeleteMon: true, IsContinued: true };
  },
  RMAP_SHOW_STARTPOINT: () => {
    field();
    return { birthID: 3001 };
  },
  RMAP_MARCHING_PANEL: () => {
    field();
    march();
  },
  HMAP_BUFF_SHOW: field,
  HMAP_UPUI: war,
  HMAP_KINGwAR_TIME: () => {
    war();
    ResouMapData.HegemonyShowTime = Math.floor(CharData.time) - 60;
  },
  HMAP_BATTLE_MAIL: () => {
    war();
    ResouMapData.HMapBattleMail = [
      { noticeId: 4002, noticeParam: '', textParams: ['Ysolde'], noticeTime: 0n },
      { noticeId: 4003, noticeParam: '', textParams: ['Leandros', 'Ysolde'], noticeTime: 0n },
    ];
  },
  HMAP_MISSION: war,
  HMAP_MISSION_PREVIEW: war,
  HMAP_KINGWARTIP: war,
  HMAP_RESULT: war,
  HMAP_SHOW_SCOREDETAIL: war,
  DYNASTY_RANKING: () => {
    war();
    DynastyLogic.recvGetHistoryInfoReq({
      nextTime: 0n,
      groupInfo: [2, 1, 4, 3].map((factionUid, i) =>
        Object.assign(decode('ProtoFactionKing.FactionGroupInfo', new Uint8Array()), { factionUid, lastRank: i + 1 }),
      ),
    });
    return { param: 'LastRanking' };
  },
  DYNASTY_RANKING_REWARD: war,
};
