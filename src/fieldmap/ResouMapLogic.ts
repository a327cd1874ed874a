import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { removeUnlisted } from './elements/elements';
import * as exploration from './fog/exploration';
import * as tutorial from './marches/fakeExpeditions';
import * as tutorialDetails from './tutorialDetails';
import { cellKey, type Point, type Rect } from './grid';
import * as kingWarRequests from './kingWar/kingWarRequests';
import * as attackAlarm from './marches/attackAlarm';
import * as marchMessages from './marches/marchMessages';
import * as marchRequests from './marches/marchRequests';
import * as teamOrders from './marches/teamOrders';
import { type ElementRecord } from './elements/ManResClass';
import { REQUEST_CODES, sendForFamily, sendForMarch } from './requests';
import { ResouMapData } from './ResouMapData';
import { field, shownVariant, storeOf, TREASURE_VARIANT } from './shownMap';
import { Family, familyOf, shownFamily } from './sides';
import * as startAreaRequests from './startAreas/startAreaRequests';
import type { TeamMoveData } from './marches/TeamMoveData';
import { CellDetails } from './fieldInfo/RMapFieldInfoData';
import { AREA, MONSTER, NOTHING, RESOURCE, ResTypeJudgment } from './elements/elementTypes';
import { type BlockArea, areaOfBlock, blockOf, blocksIn, cellsOfBlock, blockAt } from './ground/blocks';

const { API } = Proto;
/** Context of a request for the elements in a block. */
interface AskedBlock {
  variant: number;
  block: string;
  area: BlockArea;
}

const ALL_PLOTS = 'type:1';
const LAST_KING_WAR_VARIANT = 4;
// Default of parameters for the kind of a map: the kind of the displayed map.
const DISPLAYED_MAP = -1;
// `status` of the push after which all plots must be requested again.
const PLOTS_RESET = 1;
const MS_UNTIL_MAP_RELOADS = 100;
// How many times a request for elements is postponed while frames are slow. Then it is sent anyway.
const MAX_FRAME_WAITS = 5;
const AMBUSH_ENDS_TEXT = 800091;

/**
 * Sends the requests of the field maps and handles replies and pushes. Here: elements, details of cells, and plots. Orders
 * to teams, marches, start areas, the king war and the search for elements have files of their own.
 */
export class ResouMapLogic {
  /** Blocks (rectangles of cells) whose elements were requested, by map variant. */
  static readonly ResouRegion = new Map<number, Set<string>>();
  static readonly OccupiedRegion = new Set<string>();
  /** Whether the next received list of plots replaces the known plots. */
  static IsClearOccupySpaceInfoMap = false;
  /** Whether all marches have been requested. Until the reply arrives, pushes about marches wait in `MRInfoArr`. */
  static IsGetAllMRInfo = false;
  static IsGetAllInfo = false;
  static MRInfoArr: marchMessages.ChangedMarches[] = [];
  /** Key of the march to follow when the list of marches arrives. A jump to another place clears it. */
  static GetAllInMRheroUids = '';
  /** The order that waits for the server's reply whether the team can catch its target. */
  static RInfo: TeamMoveData | null = null;
  /** The treasure to jump to when the list of treasures arrives, as "kind_item". */
  static SpecialResJumpID = '';
  static HisScoreMap = 0;
  static _SpaceSelectHeroUidS = '';
  /** The team whose window the player has just closed by a tap on the map. The next order is for this team. */
  static TappedTeam: number | string = 0;

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, ResouMapLogic, ResouMapLogic.stopWaitingFor);
  }

  /** Forgets all requests and orders when the player logs out. */
  static clearData(): void {
    timer.clearAll(ResouMapLogic);
    tutorial.clearExpeditions();
    ResouMapLogic.ResouRegion.clear();
    ResouMapLogic.OccupiedRegion.clear();
    ResouMapLogic.IsClearOccupySpaceInfoMap = false;
    ResouMapLogic.IsGetAllMRInfo = false;
    ResouMapLogic.IsGetAllInfo = false;
    ResouMapLogic.MRInfoArr = [];
    ResouMapLogic.GetAllInMRheroUids = '';
    ResouMapLogic.RInfo = null;
    ResouMapLogic.SpecialResJumpID = '';
    ResouMapLogic._SpaceSelectHeroUidS = '';
    ResouMapLogic.TappedTeam = 0;
  }

  /** Called when a request has failed: its reply will not come. */
  private static stopWaitingFor(code: number, _errno: number, context?: unknown): void {
    const isOneOf = (codes: readonly number[]) => codes.includes(code);
    const isListOfMarches = isOneOf(REQUEST_CODES.marches);
    const isRouteCheck = code === API.ProtoQinHuangTreasure_TreasureCheckMarchRouteReq;
    const isBlockOfElements = isOneOf(REQUEST_CODES.elements);
    if (isListOfMarches) marchMessages.handleWaitingPushes();
    // The order that has waited for the check is dropped. The player can give it again.
    if (isRouteCheck) ResouMapLogic.RInfo = null;
    if (isBlockOfElements && context) {
      const { variant, block } = context as AskedBlock;
      // Allows another request for the block.
      ResouMapLogic.ResouRegion.get(variant)?.delete(block);
    }
  }

  // Requests and replies about elements

  /**
   * Requests the elements in a rectangle of cells. They are requested by blocks (larger rectangles), each block only
   * once. While frames are slow, the request is postponed, because drawing the elements would make them slower.
   */
  static sendGetQingHuangTreasureInfo(cells: Rect, waited = 0): void {
    // How slow the last two frames were, from 0 to 2.
    const areFramesSlow = SysGameConfig.getFrameLag(2, 2) > 1;
    if (areFramesSlow && waited < MAX_FRAME_WAITS) {
      // `false`: requests for other cells continue to wait.
      const tryAgain = ResouMapLogic.sendGetQingHuangTreasureInfo;
      timer.frameOnce(2, ResouMapLogic, tryAgain, [cells, waited + 1], false);
      return;
    }
    if (!field.map) return;
    const variant = field.map.MapType;
    for (const place of blocksIn(cells)) ResouMapLogic.requestBlock(place, variant);
  }

  /** Requests the elements in a block of the displayed map, unless they were requested before. */
  private static requestBlock(place: Point, variant: number): void {
    const requestedBlocks = storeOf(ResouMapLogic.ResouRegion, variant, () => new Set<string>());
    const block = blockOf(place.x, place.y);
    const area = areaOfBlock(place);
    const isOnMap = area.XLeft < field.columns && area.YLeft < field.rows;
    if (!isOnMap || requestedBlocks.has(block)) return;
    const isKingWar = variant > 0;
    const body = { screenCoordinate: area, ...(isKingWar ? { factionKingAreaIndex: variant } : {}) };
    const context: AskedBlock = { variant, block, area };
    const isSent = sendForFamily(REQUEST_CODES.elements, body, { context });
    if (isSent) requestedBlocks.add(block);
  }

  /**
   * Whether the element and the marches on a cell have been received. If not, they may exist although the client does
   * not know them, for example after a reconnect.
   */
  static isCellLoaded(cell: Point): boolean {
    return (
      !ResouMapLogic.IsGetAllMRInfo &&
      !!ResouMapLogic.ResouRegion.get(shownVariant())?.has(blockAt(cell)) &&
      !REQUEST_CODES.elements.some((code) => Requests.isOpen(code))
    );
  }

  /**
   * Receives all elements in a requested block, or changed elements (a push). Known elements in the block that the
   * reply does not list no longer exist.
   */
  static recvGetQingHuangTreasureInfo(reply: {
    destinationInfo: readonly ElementRecord[];
    factionKingAreaIndex: number;
  }): void {
    const { destinationInfo: records, factionKingAreaIndex: variant } = reply;
    // Undefined for a push, because no request has asked for it.
    const requested = Requests.answered as AskedBlock | undefined;
    const hasRemoved = !!requested && removeUnlisted(records, variant, cellsOfBlock(requested.area, variant));
    // The server does not list the elements of the tutorial.
    if (hasRemoved) ResouMapLogic.restoreTutorialElements(variant);
    ResouMapData.setResouMapData(records, variant);
  }

  /** Adds the elements of the tutorial again. The server does not know them, so they are missing in its replies. */
  private static restoreTutorialElements(variant: number): void {
    if (!variant && SysGameConfig.GUIDE_ONGOING) ResouMapData.RMapGuideResJudgment();
  }

  /**
   * Discards the data of a map and requests the visible part again at once. Other parts follow when the view moves
   * there.
   */
  static sendRefreshAreaQinHuangTreasureMap(variant = TREASURE_VARIANT): void {
    ResouMapLogic.ResouRegion.get(variant)?.clear();
    // Only the treasure map has plots and special elements.
    if (variant === TREASURE_VARIANT) {
      ResouMapLogic.discardPlots();
      ResouMapData.SpecialMapResPos.clear();
      ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
      ResouMapLogic.sendGetTreasureOccupySpaceInfo();
    }
    ResouMapData.ResouMapClearData(variant);
    ResouMapLogic.restoreTutorialElements(variant);
    const { map: displayedMap } = field;
    if (displayedMap?.MapType !== variant) return;
    ResouMapLogic.sendGetQingHuangTreasureInfo(displayedMap.CurrScreenRect);
    displayedMap.MapResUpData();
  }

  static sendGetSpecialQinHuangTreasureInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq);
  }

  /**
   * Receives the treasures and summoned monsters of the treasure map, and moves the view to the one that the player has
   * asked for.
   */
  static recvGetSpecialQinHuangTreasureInfo(
    reply: Reply<'ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq'>,
  ): void {
    for (const { treasureType: kind, destinationInfo: records } of reply.specialQinHuangTreasureInfo) {
      const knownElements = ResouMapData.SpecialMapResPos.get(kind);
      const knownCells = new Set(knownElements?.keys());
      knownElements?.clear();
      // Known elements that the server has not sent no longer exist.
      removeUnlisted(records, TREASURE_VARIANT, (key) => knownCells.has(key));
      ResouMapData.setResouMapData(records, TREASURE_VARIANT, kind);
    }
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq, reply);
    const { SpecialResJumpID: elementToShow } = ResouMapLogic;
    if (!elementToShow) return;
    ResouMapData.JumpSpecialRes(elementToShow);
    ResouMapLogic.SpecialResJumpID = '';
  }

  // Details of a cell

  /** Requests the details of whatever is on a cell. The reply opens the window of the cell. */
  static askCell(x: number, y: number): void {
    const element = ResouMapData.getMapResDataToXY(x, y);
    if (!element || element.type === NOTHING) return ResouMapLogic.sendGetSpaceInfo({ x, y });
    const kind = ResTypeJudgment(element.type);
    switch (kind) {
      case RESOURCE:
        return ResouMapLogic.sendGetCollectResourceInfo(x, y);
      case MONSTER: {
        // A monster is not drawn while a march fights it.
        const isVisible = !element.IsAtk;
        if (isVisible) ResouMapLogic.sendGetWildMonsterInfo(x, y);
        return;
      }
      case AREA:
        ResouMapLogic.openStartArea(element.id);
    }
  }

  /** Opens the window of a start area. If a server has the area, its details are requested first. */
  private static openStartArea(areaId: number): void {
    const family = shownFamily();
    const hasServerOnTreasureMap = family === Family.TREASURE && ResouMapData.getServiceIDByAreaId(areaId) > 0;
    const hasServerInWar = family === Family.FOUR_SERVERS && ResouMapData.getBirthStatus().has(areaId);
    if (hasServerOnTreasureMap || hasServerInWar) ResouMapLogic.sendGetStartAreaDetailInfo(areaId);
    else openPanel(PanelManageIdx.RMAP_SHOW_STARTPOINT, { birthID: areaId });
  }

  /** Requests the details of a cell without an element. `heroUids`: key of a march that the player has tapped there. */
  static sendGetSpaceInfo({ x, y }: Point, heroUids = ''): void {
    ResouMapLogic._SpaceSelectHeroUidS = heroUids;
    if (!shownVariant() && ResouMapData.isOccupiedBoxByXY(x, y)) ResouMapLogic.sendGetCollectResourceInfo(x, y);
    else sendForFamily(REQUEST_CODES.space, { resourceCoordinate: { X: x, Y: y } });
  }

  static sendGetCollectResourceInfo(x: number, y: number): void {
    const detailsInTutorial = tutorialDetails.resourceDetails();
    if (detailsInTutorial) return ResouMapLogic.recvGetCollectResourceInfo(detailsInTutorial);
    const ruin = shownVariant() ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    // A ruin covers several cells, but the server knows only one of them.
    const cell = ruin?.point ?? { x, y };
    sendForFamily(REQUEST_CODES.resource, { resourceCoordinate: { X: cell.x, Y: cell.y } });
  }

  static sendGetWildMonsterInfo(x: number, y: number): void {
    const detailsInTutorial = tutorialDetails.monsterDetails();
    if (detailsInTutorial) ResouMapLogic.recvGetWildMonsterInfo(detailsInTutorial);
    else sendForFamily(REQUEST_CODES.monster, { wildMonsterCoordinate: { X: x, Y: y } });
  }

  static recvGetCollectResourceInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq'>): void {
    if (resp.resourceInfo) openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: CellDetails.RESOURCE, resp });
  }

  static recvGetWildMonsterInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq'>): void {
    if (resp.resourceInfo) openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: CellDetails.MONSTER, resp });
  }

  /**
   * The player may tap a cell before its element has been received, for example after a jump. If the element is known
   * when this reply arrives, the details of the element are requested.
   */
  static recvGetSpaceInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetSpaceInfoReq'>): void {
    if (!resp.resourceInfo) return;
    const { X = 0, Y = 0 } = resp.resourceInfo.destinationCoordinateInfo ?? {};
    const type = ResouMapData.getMapResDataToXY(X, Y)?.type;
    const hasElement = !!type && type !== AREA;
    if (hasElement) ResouMapLogic.askCell(X, Y);
    else openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: CellDetails.PLOT, resp });
  }

  // Requests and replies about start areas

  static readonly sendGetStartAreaInfo = startAreaRequests.sendGetStartAreaInfo;
  static readonly recvGetStartAreaInfo = startAreaRequests.recvGetStartAreaInfo;
  static readonly recvGetPeaceStartAreaInfo = startAreaRequests.recvGetPeaceStartAreaInfo;
  static readonly sendGetStartAreaDetailInfo = startAreaRequests.sendGetStartAreaDetailInfo;
  static readonly recvGetStartAreaDetailInfo = startAreaRequests.recvGetStartAreaDetailInfo;

  // Orders to teams

  static readonly MarchingTeamMove = teamOrders.MarchingTeamMove;
  static readonly recvCheckMarchRoute = teamOrders.recvCheckMarchRoute;
  static readonly sendCollectOrHunt = marchRequests.sendCollectOrHunt;
  static readonly sendCreateCollectOrHunt = kingWarRequests.sendCreateCollectOrHunt;

  static sendSpeedMarching(heroUids: string, shopId: number): void {
    sendForMarch(REQUEST_CODES.speedUp, heroUids, { shopId });
  }

  static sendTreasureRecallMarch(heroUids: string, family = DISPLAYED_MAP): void {
    sendForMarch(REQUEST_CODES.recall, heroUids, {}, family < 0 ? shownFamily() : family);
  }

  static recvRecallMarch(reply: unknown): void {
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureRecallMarchReq, reply);
  }

  static sendAmbush(heroUids: string): void {
    sendForMarch(REQUEST_CODES.ambush, heroUids);
  }

  static sendRemoveAmbush(heroUids: string): void {
    if (field.map) sendForMarch(REQUEST_CODES.endAmbush, heroUids);
  }

  static recvRemoveAmbush(): void {
    prompt(AMBUSH_ENDS_TEXT);
  }

  static sendRemoveProtectiveCover(heroIdsStr: string): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureRemoveProtectiveCoverReq, { heroIdsStr }, { once: heroIdsStr });
  }

  static sendUseProtectiveCoverItem(heroIdsStr: string, itemId: number): void {
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureUseProtectiveCoverReq,
      { heroIdsStr, itemId },
      { once: heroIdsStr },
    );
  }

  static sendUseGoldBuyProtectiveCover(heroIdsStr: string, shopId: number): void {
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureBuyProtectiveCoverReq,
      { heroIdsStr, shopId },
      { once: heroIdsStr },
    );
  }

  static sendUseTreasureBloodBottle(heroIdsStr: string, itemId: number): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureUseBloodBottleReq, { heroIdsStr, itemId }, { once: heroIdsStr });
  }

  // Requests, replies and pushes about marches

  static readonly sendGetAllMarchRouteInfo = marchMessages.sendGetAllMarchRouteInfo;
  static readonly recvGetAllMarchRouteInfo = marchMessages.recvGetAllMarchRouteInfo;
  static readonly sendTreasureGetPlayerMarchRouteInfo = marchMessages.sendTreasureGetPlayerMarchRouteInfo;
  static readonly recvGetPlayerMarchRouteInfo = marchMessages.recvGetPlayerMarchRouteInfo;
  static readonly recvReturnMarchRouteStatus = marchMessages.recvReturnMarchRouteStatus;
  static readonly recvKillMarchNum = marchMessages.recvKillMarchNum;
  static readonly recvReturnAlarm = attackAlarm.recvReturnAlarm;
  static readonly FactionKingReturnAlarm = attackAlarm.FactionKingReturnAlarm;

  // Requests and replies about plots

  static sendGetTreasureOccupySpaceInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq);
    ResouMapLogic.IsClearOccupySpaceInfoMap = true;
  }

  static recvGetTreasureOccupySpaceInfo(
    reply: Reply<'ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq'>,
  ): void {
    ResouMapLogic.OccupiedRegion.add(ALL_PLOTS);
    if (ResouMapLogic.IsClearOccupySpaceInfoMap) ResouMapLogic.clearPlots();
    ResouMapData.setOccupySpaceInfo(reply.treasureOccupySpaceInfo);
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetTreasureOccupySpaceInfoReq, reply);
  }

  private static clearPlots(): void {
    ResouMapLogic.IsClearOccupySpaceInfoMap = false;
    ResouMapData.OccupySpaceInfoMap.clear();
    ResouMapData.OccupyTemporarySpaceInfoMap.clear();
  }

  /**
   * Makes the client request all plots again. While a map is open, the old plots stay visible until the reply arrives.
   */
  private static discardPlots(): void {
    ResouMapLogic.OccupiedRegion.clear();
    if (field.map) return;
    ResouMapLogic.clearPlots();
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_UPDATA, [-1]);
  }

  static recvResetTreasureOccupySpaceInfo({
    status,
  }: Reply<'ProtoQinHuangTreasure_TreasureResetOccupySpaceReq'>): void {
    if (status !== PLOTS_RESET) return;
    ResouMapLogic.discardPlots();
    ResouMapLogic.sendGetTreasureOccupySpaceInfo();
  }

  static sendTreasureGetPlayerOccupySpaceInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq);
  }

  /** Receives the plots that this player has taken himself, without those of other players of his server. */
  static recvTreasureGetPlayerOccupySpaceInfo(
    reply: Reply<'ProtoQinHuangTreasure_TreasureGetPlayerOccupySpaceInfoReq'>,
  ): void {
    ResouMapData.setPlayerPlots(reply.treasureOccupySpaceInfo);
  }

  static sendGiveUpTreasureOccupySpace(cells: readonly Point[]): void {
    const coordinateInfo = cells.map(({ x, y }) => ({ X: x, Y: y }));
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureGiveUpTreasureOccupySpaceReq,
      { coordinateInfo },
      { once: cells.map(({ x, y }) => cellKey(x, y)).join(',') },
    );
  }

  static recvGiveUpTreasureOccupySpace(
    reply: Reply<'ProtoQinHuangTreasure_TreasureGiveUpTreasureOccupySpaceReq'>,
  ): void {
    ResouMapData.giveUpOccupy(reply);
    GameEventManager.event(GameEventType.RMAP_OCCUPIED_UPDATA, [reply.serverId]);
  }

  // Search for elements, bookmarks, and the event log

  static readonly sendExploreQinHuangTreasure = exploration.sendExploreQinHuangTreasure;
  static readonly recvExploreQinHuangTreasure = exploration.recvExploreQinHuangTreasure;
  static readonly sendQueryCollectionInfo = exploration.sendQueryCollectionInfo;
  static readonly sendCollection = exploration.sendCollection;
  static readonly sendDeleteCollectionInfo = exploration.sendDeleteCollectionInfo;
  static readonly recvCollection = exploration.recvCollection;
  static readonly recvDeleteCollectionInfo = exploration.recvDeleteCollectionInfo;
  static readonly recvQueryCollectionInfo = exploration.recvQueryCollectionInfo;
  static readonly sendEventLog = exploration.sendEventLog;
  static readonly recvEventLog = exploration.recvEventLog;

  static sendExitTreasure(): void {
    const variant = shownVariant();
    sendForFamily(REQUEST_CODES.leave, variant ? { factionKingAreaIndex: variant } : null);
  }

  /** Requests everything that may have changed while the connection was lost. */
  static socketReconnect(): void {
    for (let variant = TREASURE_VARIANT; variant <= LAST_KING_WAR_VARIANT; variant++)
      ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(variant);
    timer.once(MS_UNTIL_MAP_RELOADS, ResouMapLogic, ResouMapLogic.reloadMap);
  }

  /** Requests the marches and start areas of the displayed map, and in the king war its scores and clouds. */
  private static reloadMap(): void {
    if (!field.map) return;
    const isKingWar = familyOf(field.map.MapType) !== Family.TREASURE;
    if (isKingWar) ResouMapLogic.enterKingWar();
    else {
      ResouMapLogic.sendGetAllMarchRouteInfo();
      ResouMapLogic.sendGetStartAreaInfo();
    }
  }

  // Requests and replies of the king war

  /**
   * Requests all data of a king war map. `withTeams` is false after a reconnect, because the scene then requests the
   * teams.
   */
  static enterKingWar({ withTeams = false } = {}): void {
    ResouMapData.HegemonyMapClearData();
    // When the war opens, who has which start area, and then the marches, the explored cells and the points.
    ResouMapLogic.sendGetFactionKingActivityInfo();
    ResouMapLogic.sendGetStartAreaInfo();
    if (withTeams) ResouMapLogic.sendGetMarchInfo();
    ResouMapLogic.sendGetAllMarchRouteInfo();
    ResouMapLogic.sendGetFactionKingAreaFogInfo();
    ResouMapLogic.sendGetMarchDeadCoordinate();
    ResouMapLogic.sendScoreInfo();
  }

  static readonly sendGetFactionKingActivityInfo = kingWarRequests.sendGetFactionKingActivityInfo;
  static readonly recvGetFactionKingActivityInfo = kingWarRequests.recvGetFactionKingActivityInfo;
  static readonly sendGetMarchInfo = kingWarRequests.sendGetMarchInfo;
  static readonly recvGetMarchInfo = kingWarRequests.recvGetMarchInfo;
  static readonly sendScoreInfo = kingWarRequests.sendScoreInfo;
  static readonly recvScoreInfo = kingWarRequests.recvScoreInfo;

  /** Requests the points of past king wars. */
  static sendGetFactionKingHisScore(family = DISPLAYED_MAP): void {
    ResouMapLogic.HisScoreMap = family < 0 ? shownFamily() : family;
    sendForFamily(REQUEST_CODES.history, null, {}, ResouMapLogic.HisScoreMap);
  }

  static recvGetHisScoreData(reply: Reply<'ProtoFactionKing_FactionKingGetHisScoreDataReq'>): void {
    ResouMapData.setScoreHis(reply, ResouMapLogic.HisScoreMap);
  }

  static readonly sendGetMarchDeadCoordinate = kingWarRequests.sendGetMarchDeadCoordinate;
  static readonly sendGetFactionKingAreaFogInfo = kingWarRequests.sendGetFactionKingAreaFogInfo;
  static readonly sendFactionKingGetScoreAwardReq = kingWarRequests.sendFactionKingGetScoreAwardReq;
  static readonly recvGetScoreAward = kingWarRequests.recvGetScoreAward;
}
