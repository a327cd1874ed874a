/*
 * Plugs the field maps into the shared tables of the program: interface groups, classes, scenes,
 * message handlers, hooks and panels. The work is done by top-level statements, so it happens
 * once, when the module is first imported, and what needs these entries has to run after that
 * import. From then on control comes in through the tables: a scene entry leads to its class and
 * its files, a message name to a function that receives the reply, a panel entry to a class that
 * is loaded later. The type declarations at the end take the results of `provide` and `addPanels`
 * and add their types to the core module, so the tables and the types cannot drift apart.
 */
import { addHandlers, addHooks, provide } from '../core/features';
import type { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import type { LoadItem } from '../engine/Loader';
import { addPanels } from '../ui/framework/addPanels';
import { beastPictures } from './elements/beastPictures';
import { RMapFieldInfoData } from './fieldInfo/RMapFieldInfoData';
import { hudGroups } from '../ui/framework/hudGroups';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { SceneType } from '../core/SceneType';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import type { Point } from './grid';
import { HegemonyScene } from './kingWar/HegemonyScene';
import { HMapBuffShowData } from './hud/HMapBuffShowData';
import { RMap_LeftUI } from './hud/RMap_LeftUI';
import { RMap_UpRightUI } from './hud/RMap_UpRightUI';
import { RMap_UpUI } from './hud/RMap_UpUI';
import type { MarchRecord } from './marches/MarchingClass';
import { RMapScene } from './RMapScene';
import { ResouMapData } from './ResouMapData';
import { ResouMapLogic } from './ResouMapLogic';
import { TiledResouMap } from './ground/TiledResouMap';
import { MarchPanelData, RMapMarchingChangeData } from './windows/marchPanel';
import { HMapkingwartipData } from './kingWar/HMapkingwartipData';
import { RMapScoreDetailData } from './kingWar/RMapScoreDetailData';
import { RMapExploreParam } from './windows/RMapExploreParam';
import { RMapStartPointData } from './windows/RMapStartPointData';
import { RMapPosJumpData } from './windows/RMapPosJumpData';
import { ComPublicData } from '../core/ComPublicData';
import { FloatingText } from './FloatingText';
import { pictureOfLine } from './ground/GroundLines';

// The keys are the names by which the interface framework looks up a group, so they have to stay
// as they are even if a class is renamed. Assigning a key a second time would replace the class
// set here.
hudGroups.gro_rmap_left = RMap_LeftUI;
hudGroups.gro_rmap_up = RMap_UpUI;
hudGroups.gro_rmap_right_up = RMap_UpRightUI;

/**
 * The shorthand makes each class name the key under which the class is provided, so renaming a
 * class here also changes its key. The constant itself is needed just for its type, from which
 * `FeatureClasses` is derived below.
 */
const classes = provide({ HegemonyScene, ResouMapData, ResouMapLogic, TiledResouMap });

/**
 * Both scene entries refer to this one array, so a change made to it in place would show in both
 * scenes. The panels do not use it: each lists its own packages.
 */
const PACKAGES = ['Common', 'MainInterface', 'Resource'];
/** Files of both field maps: the ground, the places on the map (`map`) and the ways between them (`ways`). */
const mapFiles = (map: string, ways: string): LoadItem[] => [
  { url: 'res/bg/resouMap/ground_back.jpg', type: 'image' },
  ...['road', 'bank', 'brook', 'footpath', 'smallBridge'].map((name): LoadItem => ({
    url: pictureOfLine(name),
    type: 'image',
  })),
  { url: `res/resouMap/${map}.json` },
  { url: `res/resouMap/${ways}.json` },
  { url: 'res/resouMap/Hall.json' },
];
// `files` is a function in both entries, so the list is put together when somebody asks for it and
// not while this module loads. The entry of the treasure map also names a `functionID`; the one of
// the king war has none, so nothing in its entry ties it to a game function.
QF_SceneManage.initSceneObject.push(
  {
    ID: SceneType.RMAP,
    _class: RMapScene,
    name: 'RMapScene',
    resName: PACKAGES,
    // `mapFiles` gives nine items here: the ground, five line pictures, `TiledMapData.json`,
    // `NavMeshData.json` and `Hall.json`. The pictures of the beasts follow them. `beastPictures`
    // is called anew for each request of the list, so it can answer according to the state at that
    // moment.
    files: () => [...mapFiles('TiledMapData', 'NavMeshData'), ...beastPictures()],
    functionID: FunctionManageIdx.RMAP,
  },
  {
    ID: SceneType.HEGEMONY,
    _class: HegemonyScene,
    name: 'HegemonyScene',
    resName: PACKAGES,
    // The same nine items as for the treasure map, except that the places come from
    // `KingWarMap.json` and the ways from `KNavMeshData.json`. The two names belong together,
    // because the ways connect the places of that map. Pictures of beasts are not in this list.
    files: () => mapFiles('KingWarMap', 'KNavMeshData'),
  },
);

// Keys are names of message codes, the same names that `REQUEST_CODES` uses for sending. The
// prefix tells the kind of map: `ProtoQinHuangTreasure` is the treasure map, `ProtoFactionKing`
// the king war, `ProtoCrossFactionKing` the war of four servers. Where the kinds share a function,
// it is not told by its own name which kind answered. Start areas and alarms differ: the treasure
// map has its own function, and the two wars share another. The functions are read from the
// classes now, so replacing a static method later would not change the handler.
addHandlers({
  ProtoQinHuangTreasure_TreasureGetQinHuangTreasureInfoReq: ResouMapLogic.recvGetQingHuangTreasureInfo,
  ProtoFactionKing_FactionKingGetAreaQinHuangTreasureInfoReq: ResouMapLogic.recvGetQingHuangTreasureInfo,
  ProtoCrossFactionKing_CrossFactionKingGetAreaQinHuangTreasureInfoReq: ResouMapLogic.recvGetQingHuangTreasureInfo,
  ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq: ResouMapLogic.recvGetSpecialQinHuangTreasureInfo,
  ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq: ResouMapLogic.recvGetCollectResourceInfo,
  ProtoFactionKing_FactionKingGetCollectResourceInfoReq: ResouMapLogic.recvGetCollectResourceInfo,
  ProtoCrossFactionKing_CrossFactionKingGetCollectResourceInfoReq: ResouMapLogic.recvGetCollectResourceInfo,
  ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq: ResouMapLogic.recvGetWildMonsterInfo,
  ProtoFactionKing_FactionKingGetWildMonsterInfoReq: ResouMapLogic.recvGetWildMonsterInfo,
  ProtoCrossFactionKing_CrossFactionKingGetWildMonsterInfoReq: ResouMapLogic.recvGetWildMonsterInfo,
  ProtoQinHuangTreasure_TreasureGetSpaceInfoReq: ResouMapLogic.recvGetSpaceInfo,
  ProtoFactionKing_FactionKingGetSpaceInfoReq: ResouMapLogic.recvGetSpaceInfo,
  ProtoCrossFactionKing_CrossFactionKingGetSpaceInfoReq: ResouMapLogic.recvGetSpaceInfo,
  ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq: ResouMapLogic.recvGetPeaceStartAreaInfo,
  ProtoFactionKing_FactionKingGetStartAreaInfoReq: ResouMapLogic.recvGetStartAreaInfo,
  ProtoCrossFactionKing_CrossFactionKingGetStartAreaInfoReq: ResouMapLogic.recvGetStartAreaInfo,
  ProtoQinHuangTreasure_TreasureGetStartAreaDetailInfoReq: ResouMapLogic.recvGetStartAreaDetailInfo,
  ProtoCrossFactionKing_CrossFactionKingGetStartAreaDetailInfoReq: ResouMapLogic.recvGetStartAreaDetailInfo,
  ProtoQinHuangTreasure_TreasureCheckMarchRouteReq: ResouMapLogic.recvCheckMarchRoute,
  ProtoQinHuangTreasure_TreasureRecallMarchReq: ResouMapLogic.recvRecallMarch,
  ProtoFactionKing_FactionKingRecallMarchReq: ResouMapLogic.recvRecallMarch,
  ProtoCrossFactionKing_CrossFactionKingRecallMarchReq: ResouMapLogic.recvRecallMarch,
  ProtoQinHuangTreasure_TreasureRemoveAmbushReq: ResouMapLogic.recvRemoveAmbush,
  ProtoFactionKing_FactionKingRemoveAmbushReq: ResouMapLogic.recvRemoveAmbush,
  ProtoCrossFactionKing_CrossFactionKingRemoveAmbushReq: ResouMapLogic.recvRemoveAmbush,
  ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq: ResouMapLogic.recvGetAllMarchRouteInfo,
  ProtoFactionKing_FactionKingGetAllMarchRouteInfoReq: ResouMapLogic.recvGetAllMarchRouteInfo,
  ProtoCrossFactionKing_CrossFactionKingGetAllMarchRouteInfoReq: ResouMapLogic.recvGetAllMarchRouteInfo,
  ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq: ResouMapLogic.recvGetPlayerMarchRouteInfo,
  ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq: ResouMapLogic.recvReturnMarchRouteStatus,
  ProtoFactionKing_FactionKingReturnMarchRouteStatusReq: ResouMapLogic.recvReturnMarchRouteStatus,
  ProtoCrossFactionKing_CrossFactionKingReturnMarchRouteStatusReq: ResouMapLogic.recvReturnMarchRouteStatus,
  ProtoQinHuangTreasure_TreasureKillMarchNumReq: ResouMapLogic.recvKillMarchNum,
  ProtoFactionKing_FactionKingKillMarchNumReq: ResouMapLogic.recvKillMarchNum,
  ProtoCrossFactionKing_CrossFactionKingKillMarchNumReq: ResouMapLogic.recvKillMarchNum,
  ProtoQinHuangTreasure_TreasureReturnAlarmReq: ResouMapLogic.recvReturnAlarm,
  ProtoFactionKing_FactionKingReturnAlarmReq: ResouMapLogic.FactionKingReturnAlarm,
  ProtoCrossFactionKing_CrossFactionKingReturnAlarmReq: ResouMapLogic.FactionKingReturnAlarm,
  ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq: ResouMapLogic.recvGetTreasureOccupySpaceInfo,
  ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq: ResouMapLogic.recvTreasureGetPlayerOccupySpaceInfo,
  ProtoQinHuangTreasure_TreasureResetOccupySpaceReq: ResouMapLogic.recvResetTreasureOccupySpaceInfo,
  ProtoQinHuangTreasure_TreasureUpdateOccupySpaceReq: ResouMapData.UpDateOccupySpaceInfo,
  ProtoQinHuangTreasure_TreasureGiveUpTreasureOccupySpaceReq: ResouMapLogic.recvGiveUpTreasureOccupySpace,
  ProtoQinHuangTreasure_TreasureExploreQinHuangTreasureReq: ResouMapLogic.recvExploreQinHuangTreasure,
  ProtoQinHuangTreasure_TreasureCollectionReq: ResouMapLogic.recvCollection,
  ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq: ResouMapLogic.recvDeleteCollectionInfo,
  ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq: ResouMapLogic.recvQueryCollectionInfo,
  ProtoQinHuangTreasure_TreasureGetEventLogReq: ResouMapLogic.recvEventLog,
  ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq: ResouMapLogic.recvGetFactionKingActivityInfo,
  ProtoCrossFactionKing_CrossFactionKingGetFactionKingActivityInfoReq: ResouMapLogic.recvGetFactionKingActivityInfo,
  ProtoFactionKing_FactionKingGetMarchInfoReq: ResouMapLogic.recvGetMarchInfo,
  ProtoCrossFactionKing_CrossFactionKingGetMarchInfoReq: ResouMapLogic.recvGetMarchInfo,
  ProtoFactionKing_FactionKingScoreInfoReq: ResouMapLogic.recvScoreInfo,
  ProtoCrossFactionKing_CrossFactionKingScoreInfoReq: ResouMapLogic.recvScoreInfo,
  ProtoFactionKing_FactionKingGetHisScoreDataReq: ResouMapLogic.recvGetHisScoreData,
  ProtoCrossFactionKing_CrossFactionKingGetHisScoreDataReq: ResouMapLogic.recvGetHisScoreData,
  ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq: ResouMapData.setDeadCoordinate,
  ProtoCrossFactionKing_CrossFactionKingGetMarchDeadCoordinateReq: ResouMapData.setDeadCoordinate,
  ProtoFactionKing_FactionKingGetFactionKingAreaFogInfoReq: ResouMapData.CloudDispelUpData,
  ProtoCrossFactionKing_CrossFactionKingGetFactionKingAreaFogInfoReq: ResouMapData.CloudDispelUpData,
  ProtoFactionKing_FactionKingGetScoreAwardReq: ResouMapLogic.recvGetScoreAward,
});
// These two classes are also among the provided ones, but being provided does not make a class a
// source of hooks: it has to be passed here as well. The two scene and ground classes are not.
addHooks({ ResouMapLogic, ResouMapData });

/**
 * Every `parentID` below is one of these three layers, so this choice decides with which other
 * panels a panel shares its layer.
 */
const { MAINUI, PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * The panel classes are given by name, because their module is imported only when the arrow
 * function is called. A static import of a panel class in this file would load its code together
 * with this module and defeat that. `_class` therefore has to match the class name exactly. The
 * result is kept for its type, which `PanelTypes` uses.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.RMAP_FIELD_INFO,
    _class: 'RMapFieldInfo',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
    // `record` is a factory, so each call gives a new object and no values are left over from an
    // earlier one. The data classes are imported statically, unlike the panels, so a record can be
    // created and filled before the panel's code has arrived.
    record: () => new RMapFieldInfoData(),
  },
  {
    name: PanelManageIdx.RMAP_MATCHING_INFO,
    _class: 'RMapMyMarchingInfo',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
    // Four panels use `MarchPanelData`: this one, the one that follows a march, the protection and
    // the acceleration. Each has its own factory, so they share the shape of the data but not an
    // object. A field added for one of them appears in the records of all four.
    record: () => new MarchPanelData(),
  },
  {
    name: PanelManageIdx.RMAP_MARCHING_FOLLOW_INFO,
    _class: 'RMapMarchingFollowInfo',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
    record: () => new MarchPanelData(),
  },
  {
    name: PanelManageIdx.RMAP_TEAM_PROTECT,
    _class: 'RMapMarchingProtect',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    record: () => new MarchPanelData(),
  },
  {
    name: PanelManageIdx.RMAP_MARCHING_ACCELERATE,
    _class: 'RMapMarchingAccelerate',
    resName: ['Resource', 'Common', 'Head'],
    parentID: PANELLAYER,
    record: () => new MarchPanelData(),
  },
  {
    name: PanelManageIdx.RMAP_SHOW_CHANGE,
    _class: 'RMapMarchingChange',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    // This panel has a data class of its own, though it comes from the same module as
    // `MarchPanelData`.
    record: () => new RMapMarchingChangeData(),
  },
  {
    name: PanelManageIdx.RMAP_SHOW_COLLECTIONINFO,
    _class: 'RMapCollection',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.RMAP_SHOW_POSJUMP,
    _class: 'RMapPosJump',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
    record: () => new RMapPosJumpData(),
  },
  {
    name: PanelManageIdx.RMAP_MEMORABILIA,
    _class: 'RMapMemorabilia',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.RMAP_DRAG_HINT,
    _class: 'RMapDragHint',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.RMAP_PLAY_TIPS,
    _class: 'RMapOpen',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    // A general class from the core, not one of the field maps. `HMAP_RESULT` uses it too, so a
    // change to it for one of these panels also reaches the other, and panels elsewhere in the
    // program.
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.RMAP_PLAY_TIPS2,
    _class: 'RMapPlotsHelp',
    resName: ['Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.RMAP_MARCHING_PANEL,
    _class: 'RMap_MarchingPanel',
    resName: ['Resource', 'Common'],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.HMAP_BUFF_SHOW,
    _class: 'HMapBuffShow',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    record: () => new HMapBuffShowData(),
  },
  {
    name: PanelManageIdx.RMAP_SHOW_STARTPOINT,
    _class: 'RMapStartPoint',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
    record: () => new RMapStartPointData(),
  },
  {
    name: PanelManageIdx.RMAP_SHOW_EXPLORE,
    _class: 'RMapExplore',
    resName: ['Resource', 'Common', 'UIAni'],
    parentID: PANELLAYER,
    record: () => new RMapExploreParam(),
  },
  {
    name: PanelManageIdx.RMAP_SHOW_SMALLMAP,
    _class: 'RMapSmallMap',
    resName: ['Resource', 'Common'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.HMAP_UPUI,
    _class: 'HMapUpUI',
    resName: ['Resource', 'Common'],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.HMAP_KINGwAR_TIME,
    _class: 'HMapkingwartime',
    resName: ['Resource', 'Common'],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.HMAP_MISSION,
    _class: 'HMapMission',
    resName: ['MainInterface', 'Common'],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.HMAP_BATTLE_MAIL,
    _class: 'HMapBattleMail',
    resName: ['Resource', 'Common'],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.HMAP_MISSION_PREVIEW,
    _class: 'HMapMissionPreview',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.HMAP_KINGWARTIP,
    _class: 'HMapkingwartip',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    record: () => new HMapkingwartipData(),
  },
  {
    name: PanelManageIdx.HMAP_RESULT,
    _class: 'HMapResult',
    resName: ['AcEvent', 'Common'],
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.HMAP_SHOW_SCOREDETAIL,
    _class: 'RMapScoreDetail',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    record: () => new RMapScoreDetailData(),
  },
  {
    name: PanelManageIdx.RMAP_CREATE_TROOP,
    _class: 'RMapCreateTroop',
    resName: ['Common'],
    parentID: POPUPLAYER,
  },
);

/**
 * Merges with the interfaces of the core module and exists for the compiler alone; nothing of it
 * remains at run time. That is why a type import of `GameEventType` is enough, although its
 * members serve as keys. Each event maps to a labelled tuple, which is the list of its arguments
 * in order: changing a tuple changes what senders must pass and what listeners receive.
 */
declare module '../core/features' {
  interface EventData {
    [GameEventType.RMAP_COLL_MARCHING_UPDATE]: [x: number, y: number];
    /**
     * The event carries the whole record, so a listener does not have to look the boss up by its
     * key.
     */
    [GameEventType.RMAP_BOSS_DEAD_OR_DISAPPER]: [boss: MarchRecord];
    /** The server whose plots have changed; -1 when all plots were removed. */
    [GameEventType.RMAP_OCCUPIED_UPDATA]: [server: number];
    [GameEventType.RMAP_OCCUPIED_ADANDON_UPDATA]: [kept: number];
    /** The cell of a plot that was just taken. */
    [GameEventType.RMAP_OCCUPIED_BOX_SHOW_ANI]: [x: number, y: number];
    /**
     * `heroUids` is one string that identifies a march, as in `sendForMarch`, and not a list of
     * ids.
     */
    [GameEventType.RMAP_SHOW_ITEM]: [heroUids: string];
    /** Shows a text above a fighting march. */
    [GameEventType.RMAP_SHOW_FLOATING_TEXT]: [heroUids: string, kind: FloatingText];
    /** Preview of the route that a team would take to a cell or a march. */
    [GameEventType.RMAP_SIMULATION_ROUTE_UPDATA]: [show: boolean];
    /**
     * No value is optional, so a sender that hides the preview with `show` false still has to pass
     * a target and `drag`.
     */
    [GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2]: [show: boolean, target: Point, drag: boolean];
    /**
     * Differs from the event above in naming the team by `heroUids` and in saying nothing about
     * dragging. The order differs as well: here the target comes last.
     */
    [GameEventType.RMAP_SIMULATION_ROUTE_UPDATA3]: [show: boolean, heroUids: string, target: Point];
    /**
     * Parts of the interface have moved: the arrow to the start area measures the free room again. With `now`, it does
     * so at once instead of in the next frame.
     */
    [GameEventType.RMAP_CHANGE_UI]: [now?: boolean];
    /** Slides the interface off the screen, or back (`show`). The animation starts at `offset` seconds. */
    [GameEventType.MAP_HIDE_ANI_CHANGE]: [variant: number, show: boolean, offset: number];
    [GameEventType.PALACE_TREASURE_DELETE]: [kind: number];
  }
  // The body is empty because all members come from the panel table: a new entry there is known to
  // the compiler without a second list. This works only while `addPanels` keeps the literal names
  // in its result type, since an interface can extend only a type whose members are known
  // statically.
  interface PanelTypes extends TypesOf<typeof panels> {}
  // Takes its members from the object passed to `provide`, so adding a class there is enough to
  // make its type known here.
  interface FeatureClasses extends Provided<typeof classes> {}
}
