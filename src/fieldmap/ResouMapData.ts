import { Setting } from '../core/settings';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { TechLogic } from '../home/tech/TechLogic';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import * as ambushes from './ambushAreas';
import type { CollectionClass } from './elements/CollectionClass';
import * as elements from './elements/elements';
import * as fog from './fog/fog';
import * as grid from './grid';
import { ARROW_WIDTH, MarchingClass } from './marches/MarchingClass';
import * as marchIndex from './marches/marchIndex';
import * as marchStatus from './marches/marchStatus';
import * as marchStore from './marches/marchStore';
import * as measures from './measures';
import * as connectedPlots from './plots/connectedPlots';
import * as plots from './plots/plots';
import * as plotStore from './plots/plotStore';
import type { ScoreInfo } from './ScoreInfo';
import * as scores from './scores';
import * as scoreRankings from './scoreRankings';
import * as shown from './shownMap';
import { field } from './shownMap';
import * as sides from './sides';
import * as special from './elements/specialElements';
import { start } from './startAreas/ownStartArea';
import * as startAreaCells from './startAreas/startAreaCells';
import * as startAreas from './startAreas/startAreas';
import * as tutorialTargets from './tutorialTargets';
import * as marchDangers from './marches/marchDangers';
import * as tilePictures from './ground/tilePictures';
import * as pursuit from './marches/pursuit';
import * as travel from './marches/travel';
import { direction, pointTowards } from './marches/ways';
import { FOG_CELL_SIZE, exploredBits, lastFogCell } from './fog/fogCells';
import { fogCorners } from './fog/fogCorners';
import { ResTypeJudgment } from './elements/elementTypes';
import {
  AreaInfo,
  MapResPos,
  SpecialMapResPos,
  getMapResData,
  getMapResDataToXY,
  isOccupiedBoxByXY,
} from './elements/elementStore';
import { RMAP_ONE_OPERATING } from './marches/marchingHelp';
import { OccupiedNumMap } from './plots/plotRows';

// Access to all data of the field maps, for the windows and for other parts of the game. Most members here only refer
// to functions of other files, each about one subject: `elements.ts` (what is on the cells), `plots.ts` (cells that a
// server holds), `marchStore.ts` (teams on their way), `startAreas.ts`, `fog.ts`, `scores.ts` and others.

type Notice = Messages['ProtoChat.ChatPushNotice'];
type EventLog = Messages['ProtoQinHuangTreasure.EventLog'];

const HUNT_PROTECTION_SETTING = Setting.HUNT_RESERVED;
const ZOOM_SETTINGS = { most: 801023, least: 801024, first: 801025 } as const;
const MAX_TEAMS_SETTING = 801035;
/** Groups of the main interface that `ShowMainUI` shows or hides. */
const MAIN_GROUPS = [
  'gro_rmap_left',
  'gro_chat',
  'gro_mission',
  'com_zcBoss',
  'lst_mission',
  'lst_Condition',
  'list_express',
  'lst_missionAni',
  'gro_rmap_right_up',
];

export class ResouMapData {
  private static _inst: ResouMapData | null = null;

  static get inst(): ResouMapData {
    return (ResouMapData._inst ??= new ResouMapData());
  }

  // The displayed map

  static get TiledResInt(): shown.TiledResInt | null {
    return field.map;
  }

  static set TiledResInt(map: shown.TiledResInt | null) {
    field.map = map;
  }

  static get EnteredTheMap(): boolean {
    return field.isEntered;
  }

  static set EnteredTheMap(value: boolean) {
    field.isEntered = value;
  }

  static get GuideIdx(): number {
    return field.guide;
  }

  static set GuideIdx(value: number) {
    field.guide = value;
  }

  /** Uid of the selected troop group, or key of the selected march; 0 for none. */
  static CurrTeamUid: number | string = 0;
  /** Whether a team was just tapped. The same tap must not count for the cell below the team. */
  static JustSelectedTeam = false;
  /** Whether the map is still creating the figures of the marches. */
  static IsCreateMatchingLoop = false;
  /** Whether the tips for beginners may still be shown. They appear at most once per login. */
  static IsShowPlayInfo = true;
  static CurrTeamShowRect: grid.Rect | null = null;
  static ScalingRatioWidth = 0;
  static ScalingRatioHeight = 0;
  static MaxLegionPlayerUid = 0;

  static get currMouseStatic(): 0 | 1 {
    return stage.touches.length ? 1 : 0;
  }

  static get ArmyAimsPosArr(): grid.Point[] {
    return MarchingClass.ArmyAimsPosArr;
  }

  static set ArmyAimsPosArr(places: grid.Point[]) {
    MarchingClass.ArmyAimsPosArr = places;
  }

  static get ScaleMax(): number {
    return numberSetting(ZOOM_SETTINGS.most);
  }

  static get ScaleMin(): number {
    return numberSetting(ZOOM_SETTINGS.least);
  }

  static get ScaleDef(): number {
    return numberSetting(ZOOM_SETTINGS.first);
  }

  static readonly NavMesh = shown.NavMesh;
  static readonly NoMoveNode = shown.NoMoveNode;
  static readonly TextureMap = tilePictures.TextureMap;
  static readonly setTextureMap = tilePictures.setTextureMap;
  static readonly TextureMapDispose = () => tilePictures.TextureMap.clear();

  getMapType = sides.shownFamily;

  static ShowMainUI(show: boolean): void {
    for (const group of MAIN_GROUPS) GameEventManager.event(GameEventType.MAIN_INTERFACE_GROUP_VISIBLE, [group, show]);
  }

  // Size of the map and its cells

  static get Tilewidth(): number {
    return grid.TILE_WIDTH;
  }

  static get Tileheight(): number {
    return grid.TILE_HEIGHT;
  }

  static get MapSizewidth(): number {
    return field.columns;
  }

  static get MapSizeheight(): number {
    return field.rows;
  }

  /**
   * Sets the size of the displayed map in cells, and the size of a cell in pixels. The defaults are those of the
   * treasure map.
   */
  static setMapSize({ columns, rows } = grid.TREASURE_MAP, tileWidth?: number, tileHeight?: number): void {
    field.columns = columns;
    field.rows = rows;
    grid.setTileSize(tileWidth, tileHeight);
  }

  static readonly RMapPointToPixel = grid.cellCentre;
  static readonly RMapPointToPixel2 = grid.cellCentre;
  static readonly RMapPixelToPoint2 = grid.cellAt;
  static readonly RMapIsPixelToPoint = grid.isOnCell;
  static readonly MatchingDistanceToCurrPos = pointTowards;
  static readonly MatchingDistanceToCurrPos2 = measures.MatchingDistanceToCurrPos2;
  static readonly getMatchingCurrPos = measures.getMatchingCurrPos;
  static readonly getDistanceAndTimeAndRotation = measures.getDistanceAndTimeAndRotation;
  static readonly getRotation = direction;
  static readonly getCityAndDistance = measures.getCityAndDistance;

  static getNoMoveNodeByXY(x: number, y: number, variant = shown.shownVariant()): boolean {
    return shown.NoMoveNode.get(variant)?.has(grid.cellKey(x, y)) ?? false;
  }

  // Elements on the cells of the map

  static readonly MapResPos = MapResPos;
  static readonly SpecialMapResPos = SpecialMapResPos;
  static readonly AreaInfo = AreaInfo;
  static readonly getMapResData = getMapResData;
  static readonly getMapResDataToXY = getMapResDataToXY;
  static readonly setResouMapData = elements.setResouMapData;
  static readonly ResouMapClearData = elements.ResouMapClearData;
  static readonly JudgePosIsArea = startAreaCells.JudgePosIsArea;
  static readonly JumpSpecialRes = special.JumpSpecialRes;
  static readonly isGodHeroOpen = special.isGodHeroOpen;
  ResTypeJudgment = ResTypeJudgment;
  initArea = startAreaCells.initArea;
  addArea = startAreaCells.addArea;

  // Start areas and the tutorial

  static readonly BirthStatus = startAreas.BirthStatus;
  static readonly getBirthStatus = startAreas.getBirthStatus;
  static readonly setBirthArrStatus = startAreas.setBirthArrStatus;
  static readonly setPeaceStartAreaInfo = startAreas.setPeaceStartAreaInfo;
  static readonly CanStartBirthPoint = startAreas.CanStartBirthPoint;
  static readonly RMapGuideResJudgment = tutorialTargets.RMapGuideResJudgment;
  static readonly getRmapGuideResObj = tutorialTargets.getRmapGuideResObj;
  static readonly lessonOf = tutorialTargets.tutorialTarget;
  static readonly getServiceIDByAreaId = startAreas.getServiceIDByAreaId;

  static get PublicAreaID(): number {
    return start.PublicAreaID;
  }

  static get StartAreaInfo(): Reply<'ProtoQinHuangTreasure_TreasureGetPeaceStartAreaInfoReq'> | null {
    return start.StartAreaInfo;
  }

  // Marches and the arrows of their routes

  static readonly ARROW_WIDTH = ARROW_WIDTH;
  static readonly ARROW_START_X = 0;
  static readonly RMAP_ONE_OPERATING = RMAP_ONE_OPERATING;
  static readonly RMAP_ONE_AMBUSH = 'RMAP_ONE_AMBUSH';
  static readonly RMAP_ONE_MONSTER = 'RMAP_ONE_MONSTER';
  static readonly RMAP_ONE_RESOU = 'RMAP_ONE_RESOU';
  static readonly MarchingData = marchIndex.MarchingData;
  static readonly getMarchingData = marchIndex.getMarchingData;
  static readonly getMarchingStationedData = marchIndex.getMarchingStationedData;
  static readonly getMyOwnMarchingData = marchIndex.getMyOwnMarchingData;
  static readonly getMarchingMoveData = marchIndex.getMarchingMoveData;
  static readonly getMarchingDataByUid = marchIndex.getMarchingDataByUid;
  static readonly getMarchingDataByGroupUid = marchIndex.getMarchingDataByGroupUid;
  static readonly getMarchingStation = marchIndex.getMarchingStation;
  static readonly getMarchingStation2 = marchIndex.getMarchingStation2;
  static readonly getMarchingArrByFactionId = marchIndex.getMarchingArrByFactionId;
  static readonly MyOwnMarchingDataSort = marchIndex.MyOwnMarchingDataSort;
  static readonly getItemArrWeight = marchIndex.getItemArrWeight;
  static readonly RMapIdleMarching = marchIndex.RMapIdleMarching;
  static readonly setMarchingData = marchStore.setMarchingData;
  static readonly setMarchingKillNum = marchStore.setMarchingKillNum;
  static readonly RMapIsAtd = marchDangers.RMapIsAtd;
  static readonly getMarchingStatusText = marchStatus.getMarchingStatusText;
  static readonly getRMapMarchingURL = marchStatus.getRMapMarchingURL;
  static readonly MyTeamAmbushArea = ambushes.MyTeamAmbushArea;
  static readonly MyLegionTeamAmbushArea = ambushes.MyLegionTeamAmbushArea;
  static readonly MyAmbushArea = ambushes.MyAmbushArea;
  static readonly MyLegionAmbushArea = ambushes.MyLegionAmbushArea;
  static readonly AddAmbushAreaInfo = ambushes.AddAmbushAreaInfo;
  static readonly DeleteAmbushAreaInfo = ambushes.DeleteAmbushAreaInfo;
  static readonly LeginChangeCalculationAmbushArea = ambushes.LeginChangeCalculationAmbushArea;

  static get killMarchStandard(): number {
    return numberSetting(Setting.KILLS_MARKED);
  }

  // Speeds of teams and lengths of routes

  static readonly getTeamSpeed = travel.getTeamSpeed;
  static readonly RMapGetMarchRoute = travel.RMapGetMarchRoute;
  static readonly RMapGetMarchRoute2 = travel.RMapGetMarchRoute2;
  static readonly RMapStartAreaMarchRoute = travel.RMapStartAreaMarchRoute;
  static readonly AtkEscortFollow = pursuit.AtkEscortFollow;
  static readonly getEscortTimingPixel = pursuit.getEscortTimingPixel;

  get RMAP_MOVE_DENOMINATOR(): number {
    return travel.speedFactor();
  }

  get HMAP_MOVE_DENOMINATOR(): number {
    return travel.kingWarFactor();
  }

  static get MAX_TEAM_NUM(): number {
    return numberSetting(MAX_TEAMS_SETTING);
  }

  static get Protection_Time(): number {
    return numberSetting(HUNT_PROTECTION_SETTING);
  }

  // Plots that servers hold

  static readonly OccupySpaceInfoMap = plotStore.OccupySpaceInfoMap;
  static readonly OccupyTemporarySpaceInfoMap = plotStore.OccupyTemporarySpaceInfoMap;
  static readonly OccupySpaceTimeMap = plotStore.OccupySpaceTimeMap;
  static readonly OccupiedNumMap = OccupiedNumMap;
  static readonly setOccupySpaceInfo = plotStore.setOccupySpaceInfo;
  static readonly UpDateOccupySpaceInfo = plotStore.UpDateOccupySpaceInfo;
  static readonly getServiceOccupiedNum = plots.getServiceOccupiedNum;
  static readonly getServiceOccupiedForceValue = plots.getServiceOccupiedForceValue;
  static readonly getResAreaCodeByXY = plots.getResAreaCodeByXY;
  static readonly IsCanOccupiedByXY = plots.IsCanOccupiedByXY;
  static readonly giveUpOccupy = connectedPlots.giveUpOccupy;
  static readonly isShowOccupy = plots.isShowOccupy;
  static readonly isShowOccupyTemporary = plots.isShowOccupyTemporary;
  static readonly getOccupiedServiceIDByXY = plots.getOccupiedServiceIDByXY;
  static readonly getAreaByServiceID = startAreas.getAreaByServiceID;
  static readonly getAreaIdByServiceID = startAreas.getAreaIdByServiceID;
  static readonly isOccupiedBoxByXY = isOccupiedBoxByXY;
  static readonly isPermissionAbandonOccupy = plots.isPermissionAbandonOccupy;
  static readonly setPlayerPlots = plotStore.setPlayerPlots;
  static readonly mayGiveUp = plots.mayGiveUp;
  setCurrOccupiedMap = connectedPlots.setCurrOccupiedMap;
  setOccupiedMapInfo = connectedPlots.setOccupiedMapInfo;
  isCurrOccupied = connectedPlots.isCurrOccupied;

  // Data of the king war

  static readonly HMapMarchInfo = travel.HMapMarchInfo;
  /** When the king war opens, in server seconds. */
  static HegemonyShowTime = 0;
  static HegemonyStage = 0;
  /**
   * Cells where marches were defeated, for each map variant: row by column. Of each column, only the latest cell is
   * kept.
   */
  static readonly DeadCoordinateMap = new Map<number, Map<number, number>>();
  static readonly MyFactionUid = sides.MyFactionUid;
  static readonly IsSameLegion = sides.IsSameLegion;
  static readonly MapCloudSize = FOG_CELL_SIZE;
  static readonly CloudDispelUpData = fog.receiveExploredCells;
  static readonly MarchingCloudDispelUpData = fog.exploreAroundMarches;
  static readonly addCloudDispel = fog.showExplored;
  static readonly getCloudDispelByPosXY = fog.isInFog;
  static readonly SmallMapDispelUpData = fog.showExploredRange;
  static readonly clearFog = fog.clearFog;
  static readonly ScoreInfoMap = scores.ScoreInfoMap;
  static readonly FactionScoreInfoMap = scores.FactionScoreInfoMap;
  static readonly ScoreHisArr = scores.ScoreHisArr;
  static readonly FactionScoreHisArr = scores.FactionScoreHisArr;
  static readonly setScoreInfo = scores.setScoreInfo;
  static readonly setScoreHis = scores.setScoreHis;
  static readonly getFactionScoreInfoArr = scoreRankings.getFactionScoreInfoArr;
  static readonly getScoreInfoArr = scoreRankings.getScoreInfoArr;

  static get CloudMaxSize(): { x: number; y: number } {
    return lastFogCell();
  }

  static get CloudDispelData(): number[][] {
    return exploredBits;
  }

  static get CloudDispelArray(): number[][][] | null {
    return fogCorners();
  }

  static get ownScore(): ScoreInfo | null {
    return scores.playerScore.score;
  }

  /**
   * Receives the cells of the king war where marches were defeated. While a battle is still being shown, its result
   * must stay hidden.
   */
  static setDeadCoordinate({
    battleTime: battleEnd,
    marchDeadCoordinates: cells,
  }: Reply<'ProtoFactionKing_FactionKingGetMarchDeadCoordinateReq'>): void {
    const msUntilBattleEnds = num(battleEnd) - CharData.time * 1000;
    if (msUntilBattleEnds > 0) timer.once(msUntilBattleEnds, ResouMapData, ResouMapData.storeDeadCells, [cells], false);
    else ResouMapData.storeDeadCells(cells);
  }

  /** Stores cells where marches were defeated: the latest one of each column. */
  private static storeDeadCells(cells: readonly { X: number; Y: number }[]): void {
    if (!field.map) return;
    const rowsByColumn = shown.storeOf(ResouMapData.DeadCoordinateMap, field.map.MapType, () => new Map());
    for (const { X: column, Y: row } of cells) rowsByColumn.set(column, row);
    GameEventManager.event(GameEventType.RMAP_CLOUD_DISPEL_UPDATA);
  }

  /** Battle notices that the ticker of the king war shows. */
  static HMapBattleMail: Notice[] = [];

  static saveBattleMail({ notices }: { notices: readonly Notice[] }): void {
    ResouMapData.HMapBattleMail = [...notices];
  }

  static addNewBattleMail(notice: Notice): void {
    ResouMapData.HMapBattleMail.push(notice);
  }

  // Bookmarks and the event log

  static CollectionData: CollectionClass[] = [];
  static EventLog: EventLog[] = [];

  static getIsCollection({ x, y }: grid.Point): boolean {
    return ResouMapData.CollectionData.some(({ point }) => point.x === x && point.y === y);
  }

  // What the player's research and level allow on the map

  /** Whether the player has researched a level of a technology. An element without a `tech` needs none. */
  static IsTechUnlocked(tech: number | string): boolean {
    const neededLevel = Number(tech) && TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, tech);
    return !neededLevel || TechLogic.data.getTechLevel(neededLevel.parent) >= neededLevel.lv;
  }

  /** Opens the window in which the player can research a technology. */
  static JumpTechUnlocked(tech: number | string): void {
    const level = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, tech);
    if (level) openPanel(PanelManageIdx.TECH_UPLEVEL_WND, { techID: level.parent });
  }

  /** Whether the player's level allows no more food to be gathered. */
  static IsFoodMax(): boolean {
    return ResouMapData.foodLeft() <= 0;
  }

  /** Amount of food that the player may still gather. */
  static foodLeft(): number {
    const maxFood = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.foodMax ?? 0;
    return Math.max(0, maxFood - CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_RMAPCOLLECTARMYFOODNUM));
  }

  static RMapHuntable(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_MONSTER);
  }

  /** Bonuses of the player's marches; null, because there are no such bonuses yet. */
  static getBuffInfo(): Record<string, number> | null {
    return null;
  }

  // Login and logout

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.PALACE_TREASURE_DELETE, ResouMapData, ResouMapData.DeleteSpecialRes);
  }

  /** Deletes the data of the king war, before it is requested for another war or after a reconnect. */
  static HegemonyMapClearData(): void {
    const isKingWar = (variant: number) => variant !== shown.TREASURE_VARIANT;
    for (const variant of [...marchIndex.MarchingData.keys()].filter(isKingWar)) marchStore.clearMarches(variant);
    fog.clearFog();
    scores.clearScores();
    ResouMapData.DeadCoordinateMap.clear();
  }

  /** Forgets all data of the field maps when the player logs out. */
  static clearData(): void {
    timer.clearAll(ResouMapData);
    GameEventManager.offAllCaller(ResouMapData);
    ResouMapData.HegemonyMapClearData();
    marchStore.clearMarches(shown.TREASURE_VARIANT);
    ambushes.clearAmbushAreas();
    elements.clearElements();
    startAreas.clearStartAreas();
    // The tutorial's resource and monster are no longer updated.
    GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, tutorialTargets.RMapGuideResJudgment);
    plotStore.clearPlots();
    travel.HMapMarchInfo.length = 0;
    field.isEntered = false;
    field.guide = shown.Lesson.NONE;
    ResouMapData.CollectionData = [];
    ResouMapData.EventLog = [];
    ResouMapData.HMapBattleMail = [];
    ResouMapData.CurrTeamUid = 0;
    ResouMapData.IsShowPlayInfo = true;
    ResouMapData.MaxLegionPlayerUid = 0;
    ResouMapData.HegemonyShowTime = 0;
    ResouMapData.HegemonyStage = 0;
  }

  /**
   * Removes the treasures of a kind. When none is left, the cells are requested again, because other elements may be
   * there now.
   */
  static DeleteSpecialRes(kind: number): void {
    const isNoneLeft = special.DeleteSpecialRes(kind);
    if (isNoneLeft) ManageBasis.ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(shown.TREASURE_VARIANT);
  }
}
