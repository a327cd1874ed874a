import { AutoState } from '../citywar/AutoState';
import { HeroState } from '../citywar/HeroState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import type { PlayerGroupsItemData } from '../citywar/PlayerGroupsItemData';
import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { Text, type TextId } from '../core/texts';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { clearAmbushAreas } from './ambushAreas';
import { type BlockArea, cellsOfBlock, removeUnlisted } from './elements';
import * as exploration from './exploration';
import * as tutorial from './fakeExpeditions';
import { cellCentre, cellKey, type Point, type Rect } from './grid';
import * as kingWarRequests from './kingWarRequests';
import { AREA, type ElementRecord, MONSTER, RESOURCE, ResTypeJudgment, NOTHING } from './ManResClass';
import { type MarchingClass, type MarchRecord, MarchStatus } from './MarchingClass';
import { REQUEST_CODES, sendForFamily, sendForMarch } from './requests';
import { ResouMapData } from './ResouMapData';
import { field, shownVariant, storeOf, TREASURE_VARIANT } from './shownMap';
import { BOSS_KEY, FightKind, MarchKind, OCCUPY_PLOT_ORDER, FIGHT_WON } from './rules';
import { Family, familyOf, MyFactionUid, shownFamily } from './sides';
import * as startAreaRequests from './startAreaRequests';
import type { TeamMoveData } from './TeamMoveData';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { FloatingText } from './FloatingText';
import { CellDetails } from './fieldInfo/RMapFieldInfoData';
import { marchOfTeam } from './travel';

const { API } = Proto;
const { RESOU_MAP_AREA_SIZE_X: BLOCK_X, RESOU_MAP_AREA_SIZE_Y: BLOCK_Y } = SysGameConfig;

type ChangedMarches = Pick<
  Reply<'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq'>,
  'marchRouteInfos' | 'factionKingAreaIndex'
>;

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
const DEPARTURE_SOUND = 105;
// Number of the middle cell among the nine cells of a start area.
const MIDDLE_CELL = 5;
const AMBUSH_ENDS_TEXT = 800091;
const IN_CITY_WAR_TEXT = Text.TEAM_IN_CITY_WAR;
const MAY_NOT_CATCH_TEXT = 1128024;
const MS_UNTIL_MARCH_RESUMES = 3000;
const FIELD_ALARM = 0;
const KING_WAR_ALARM = 2;

const blockOf = (x: number, y: number): string => `x:${x} y:${y}`;

/**
 * Column and row of each block that a rectangle of cells touches. If the rectangle begins above or to the left of the
 * map, it is moved to the edge.
 */
function blocksIn({ x, y, width, height }: Rect): Point[] {
  const columns = blockNumbers(x, x + width, BLOCK_X);
  const rows = blockNumbers(y, y + height, BLOCK_Y);
  return columns.flatMap((column) => rows.map((row) => ({ x: column, y: row })));
}

/** Numbers of the blocks from cell `start` to cell `end`, in one direction. `size`: cells of a block in this direction. */
function blockNumbers(start: number, end: number, size: number): number[] {
  const first = Math.floor(start / size);
  const last = Math.floor(end / size);
  return Array.from({ length: last - first + 1 }, (_, i) => Math.max(first, 0) + i);
}

/** The cells in a block. At the right and lower edges of the map, blocks are smaller. */
const areaOfBlock = ({ x, y }: Point): BlockArea => ({
  XLeft: x * BLOCK_X,
  YLeft: y * BLOCK_Y,
  XRight: Math.min((x + 1) * BLOCK_X - 1, field.columns),
  YRight: Math.min((y + 1) * BLOCK_Y - 1, field.rows),
});

/** Whether a march has won the fight for a plot. Each index of `battleType` and `battleResoult` is one fight. */
const hasTakenPlot = ({ battleType: kinds, battleResoult: results }: MarchRecord): boolean =>
  kinds[0] === FightKind.PLOT && results[0] === FIGHT_WON;

/** Escorts (carts with goods) and, in the king war, the march with the grail do not stay where they have fought. */
function continuesAfterBattle(march: MarchingClass, record: MarchRecord, variant: number): boolean {
  const isKingWar = variant > 0;
  const carriesGrail = record.holyGrailId > 0 || march.holyGrailId > 0;
  return isKingWar ? carriesGrail : march.marchingType === MarchKind.ESCORT;
}

const isBossOnMap = (): boolean => !!ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);

/**
 * Whether the player is asked which team to send, because the selected one is busy. A team in ambush or on its way to an
 * empty cell is only sent without a question if the player has just tapped it.
 */
function mustAskForTeam(team: number | string): boolean {
  const isKingWar = shownVariant() > 0;
  // In the king war, no other team can be chosen.
  if (isKingWar) return false;
  const group = PlayerGroupsData.inst.getGroupsByUID(team);
  const isDispatchedAutomatically = group?.autoInfo.autoState === AutoState.RMAP;
  if (isDispatchedAutomatically) return true;
  const march = marchOfTeam(team);
  if (!march) return false;
  if (isDefeatedOrAtWork(march)) return true;
  const wasJustTapped = team === ResouMapLogic.TappedTeam;
  const isMovingOrInAmbush = march.status === MarchStatus.MOVES || march.status === MarchStatus.AMBUSHES;
  return isMovingOrInAmbush && !wasJustTapped;
}

/** Whether a march is defeated, fights, gathers, or marches to an element. */
function isDefeatedOrAtWork(march: MarchingClass): boolean {
  const isDefeated = march.HpPer <= 0;
  const isGathering = march.status === MarchStatus.COLLECTS;
  const isGoingToElement = march.status === MarchStatus.MOVES && !!march.aimsData.ResTM;
  return isDefeated || march.getMarchIsAtk() || isGathering || isGoingToElement;
}

/**
 * Whether an order costs stamina. Only attacks on ordinary monsters of the treasure map do. Taking the plot below a
 * monster costs none.
 */
function costsStamina(move: TeamMoveData): boolean {
  const isKingWar = shownVariant() > 0;
  const isAttackOnMarch = !!move.aimsHeroUidStr;
  const takesPlot = move.collectOrHuntType === OCCUPY_PLOT_ORDER;
  if (isKingWar || isAttackOnMarch || takesPlot) return false;
  const element = ResouMapData.getMapResDataToXY(move.aimsX, move.aimsY);
  return element?.type === MONSTER && !element.monsterHunterType && !element.isLimitedHero;
}

/**
 * Text for a player who gives an order in the king war without a team. If his side has no start area, he can only
 * watch.
 */
function noTeamText(): TextId {
  if (ResouMapData.CanStartBirthPoint()) return Text.CHOOSE_TEAM_FIRST;
  return MyFactionUid() ? Text.NO_TARGET : Text.JOIN_LEGION_FIRST;
}

/** The cell to which a team marches when the player taps a cell: for a start area, its middle cell. */
function destinationFor(x: number, y: number): Point {
  const element = ResouMapData.getMapResDataToXY(x, y);
  if (element?.type !== AREA) return { x, y };
  const middleOfArea = ResouMapData.AreaInfo.get(shownVariant())?.get(`${element.id}${MIDDLE_CELL}`);
  return middleOfArea?.point ?? { x, y };
}

/**
 * Where an order sends a team: after a march (`targetKey`), or to a cell. If the boss of the treasure map is on the
 * cell, he is the target.
 */
function targetOf({ aimsX: x, aimsY: y, aimsHeroUidStr }: TeamMoveData): { targetKey: string; cell: Point } {
  if (aimsHeroUidStr) return { targetKey: aimsHeroUidStr, cell: { x, y } };
  const cell = destinationFor(x, y);
  const isTreasureMap = shownVariant() === TREASURE_VARIANT;
  const isBossThere =
    isTreasureMap && ResouMapData.getMarchingStation2(cell.x, cell.y)?.marchingType === MarchKind.BOSS;
  // An order to a march needs no cell.
  return isBossThere ? { targetKey: BOSS_KEY, cell: { x: 0, y: 0 } } : { targetKey: '', cell };
}

/**
 * Whether the target of an order is a moving march, which may escape. Only the treasure map has a request that checks
 * this.
 */
function mayTargetEscape({ aimsHeroUidStr: targetKey }: TeamMoveData): boolean {
  const isKingWar = shownVariant() > 0;
  const target = targetKey ? ResouMapData.getMarchingDataByUid(targetKey) : null;
  return !isKingWar && !!target?.getMarchIsOperational();
}

/** Called for an order that was checked: no further check or warning delays it. */
function skipFurtherChecks(move: TeamMoveData): void {
  Object.assign(move, { isPrompt: false, atkEscortProtective: false, godHeroAtk: false });
}

/** Called when a troop group gets an order on the map: ends its automatic city war. */
function endAutomaticCityWar(groupUid: number | string): void {
  const group = typeof groupUid === 'number' ? PlayerGroupsData.inst.getGroupsByUID(groupUid) : null;
  const isInAutomaticCityWar = group?.autoInfo.autoState === AutoState.CITY;
  if (isInAutomaticCityWar) ManageBasis.PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
}

/**
 * The fields of a request that say where a team of the king war goes. It follows a moving march. It attacks a stationary
 * march by going to its cell.
 */
function kingWarDestination(target: MarchingClass | null, cell: Point) {
  const isStationary = target?.status === MarchStatus.COLLECTS || target?.status === MarchStatus.STATIONED;
  if (target && !isStationary)
    return { followPlayerUid: BigInt(target.playerID), followHeroUidStr: target.heroUIdsStr };
  const { x, y } = target ? target.aimsData.point : cell;
  return { destinationCoordinateInfo: { X: x, Y: y } };
}

/** The field of a request for all marches that names the displayed map. */
function mapInRequest(): { factionKingAreaIndex: number } | null {
  const family = shownFamily();
  if (family === Family.TREASURE) return null;
  // Only the war of four servers needs the number of the map. In the king war, the server knows on which map the player's
  // side fights.
  return { factionKingAreaIndex: family === Family.FOUR_SERVERS ? shownVariant() : 1 };
}

/**
 * Draws the route of an order from a start area, or from the current position of the march. Only developers use this.
 */
function showRoute(startAreaId: number, march: MarchingClass | null, cell: Point): void {
  const start = startAreaId ? ResouMapData.getBirthStatus().get(startAreaId)?.pixelPoint : march?.CurrPos;
  if (start) field.map?.showWay(start, cellCentre(cell.x, cell.y));
}

/** Sends the requests of the field maps and handles replies and pushes. */
export class ResouMapLogic {
  /** Blocks (rectangles of cells) whose elements were requested, by map variant. */
  static readonly ResouRegion = new Map<number, Set<string>>();
  static readonly OccupiedRegion = new Set<string>();
  /** Whether the next received list of plots replaces the known plots. */
  static IsClearOccupySpaceInfoMap = false;
  /** Whether all marches have been requested. Until the reply arrives, pushes about marches wait in `MRInfoArr`. */
  static IsGetAllMRInfo = false;
  static IsGetAllInfo = false;
  static MRInfoArr: ChangedMarches[] = [];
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
    if (isListOfMarches) ResouMapLogic.handleWaitingPushes();
    // The order that has waited for the check is dropped. The player can give it again.
    if (isRouteCheck) ResouMapLogic.RInfo = null;
    if (isBlockOfElements && context) ResouMapLogic.allowBlockAgain(context as AskedBlock);
  }

  /** Each block is requested only once, unless its request has failed. */
  private static allowBlockAgain({ variant, block }: AskedBlock): void {
    ResouMapLogic.ResouRegion.get(variant)?.delete(block);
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
  static isCellLoaded({ x, y }: Point): boolean {
    const block = blockOf(Math.floor(x / BLOCK_X), Math.floor(y / BLOCK_Y));
    return (
      !ResouMapLogic.IsGetAllMRInfo &&
      !!ResouMapLogic.ResouRegion.get(shownVariant())?.has(block) &&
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
    for (const { treasureType, destinationInfo } of reply.specialQinHuangTreasureInfo)
      ResouMapLogic.replaceSpecialElements(treasureType, destinationInfo);
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq, reply);
    const { SpecialResJumpID: elementToShow } = ResouMapLogic;
    if (!elementToShow) return;
    ResouMapData.JumpSpecialRes(elementToShow);
    ResouMapLogic.SpecialResJumpID = '';
  }

  /** Stores all treasures or summoned monsters of a kind. Known ones that the server has not sent no longer exist. */
  private static replaceSpecialElements(kind: number, records: readonly ElementRecord[]): void {
    const knownElements = ResouMapData.SpecialMapResPos.get(kind);
    const knownCells = new Set(knownElements?.keys());
    knownElements?.clear();
    removeUnlisted(records, TREASURE_VARIANT, (key) => knownCells.has(key));
    ResouMapData.setResouMapData(records, TREASURE_VARIANT, kind);
  }

  // Details of a cell

  /** Requests the details of whatever is on a cell. The reply opens the window of the cell. */
  static askCell(x: number, y: number): void {
    const element = ResouMapData.getMapResDataToXY(x, y);
    if (!element || element.type === NOTHING) return ResouMapLogic.sendGetSpaceInfo({ x, y });
    switch (ResTypeJudgment(element.type)) {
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
    const detailsInTutorial = tutorial.resourceDetails();
    if (detailsInTutorial) return ResouMapLogic.recvGetCollectResourceInfo(detailsInTutorial);
    const ruin = shownVariant() ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    // A ruin covers several cells, but the server knows only one of them.
    const cell = ruin?.point ?? { x, y };
    sendForFamily(REQUEST_CODES.resource, { resourceCoordinate: { X: cell.x, Y: cell.y } });
  }

  static sendGetWildMonsterInfo(x: number, y: number): void {
    const detailsInTutorial = tutorial.monsterDetails();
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

  /**
   * Handles taps on the map and orders from windows. A tap on a cell only requests the details of the cell. A tap on an
   * enemy march and an order from a window send a team.
   */
  static MarchingTeamMove(move: TeamMoveData): void {
    if (!field.map) return;
    const { isPrompt: isTapOnMap, aimsHeroUidStr: targetMarch } = move;
    const isTapOnCell = isTapOnMap && !targetMarch;
    if (isTapOnCell) return ResouMapLogic.askCell(move.aimsX, move.aimsY);
    // The first marches of the tutorial are simulated without the server.
    if (tutorial.isExpeditionDue()) {
      const [firstGroup] = PlayerGroupsData.inst.getGroupsArray();
      return tutorial.GuideFakeExpedition(move.aimsX, move.aimsY, firstGroup?.RMapHeroUIDS ?? '');
    }
    const { groupUid: teamInOrder } = move;
    if (teamInOrder) ResouMapLogic.giveOrder(move, teamInOrder);
    else ResouMapLogic.giveOrderToSelected(move);
  }

  /** Sends the team that the player has selected earlier. If there is none or it is busy, he chooses another one. */
  private static giveOrderToSelected(move: TeamMoveData): void {
    const { CurrTeamUid: selectedTeam } = ResouMapData;
    const isKingWar = shownVariant() > 0;
    // Troop groups cannot join the king war, so the player cannot choose one.
    if (!selectedTeam && isKingWar) prompt(noTeamText());
    else if (!selectedTeam || mustAskForTeam(selectedTeam)) ResouMapLogic.chooseTeam(move);
    else ResouMapLogic.giveOrder(move, selectedTeam);
  }

  /** Sends a team to the target of an order, unless the order is impossible or the target may escape. */
  private static giveOrder(move: TeamMoveData, team: number | string): void {
    move.groupUid = team;
    if (ResouMapLogic.isPrevented(move)) return;
    const isOnMap = !!marchOfTeam(team);
    const startArea = isOnMap ? null : ResouMapData.CanStartBirthPoint();
    move.areaId = startArea?.id ?? 0;
    // A tap on a team counts only for the next order.
    ResouMapLogic.TappedTeam = 0;
    const mustCheckRoute = move.isPrompt && mayTargetEscape(move);
    if (mustCheckRoute) ResouMapLogic.checkRoute(move);
    else ResouMapLogic.sendCollectOrHunt(move);
  }

  /** Whether an order is impossible: its team is in a city war, or the player lacks stamina. If so, notifies him. */
  private static isPrevented(move: TeamMoveData): boolean {
    const group = typeof move.groupUid === 'number' ? PlayerGroupsData.inst.getGroupsByUID(move.groupUid) : null;
    if (group?.nState === HeroState.CITY_WAR) {
      prompt(IN_CITY_WAR_TEXT);
      return true;
    }
    const stamina = CharData.getBaseAttr(SysGameConfig.RMAP_POWER);
    const lacksStamina = costsStamina(move) && stamina < SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION;
    // In this window the player can get more stamina.
    if (lacksStamina) openPanel(PanelManageIdx.RMAP_SHOW_CHANGE);
    return lacksStamina;
  }

  /** Lets the player choose a troop group for an order, and then continues the order. */
  private static chooseTeam(move: TeamMoveData): void {
    openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
      nFormationID: BattleType.COMBAT_TYPE_LS,
      nType: HeroState.RMAP,
      method: ({ nUID }: PlayerGroupsItemData) => {
        ResouMapData.CurrTeamUid = nUID;
        ResouMapLogic.MarchingTeamMove({ ...move, groupUid: nUID });
      },
    });
  }

  /**
   * Asks the server whether the team can catch its target. The reply continues the order in `RInfo`, so only one
   * request is allowed at a time.
   */
  private static checkRoute(move: TeamMoveData): void {
    const target = ResouMapData.getMarchingDataByUid(move.aimsHeroUidStr)!;
    const isSent = Requests.send(
      API.ProtoQinHuangTreasure_TreasureCheckMarchRouteReq,
      {
        startAreaId: move.areaId,
        groupUid: Number(move.groupUid),
        otherPlayerUid: BigInt(target.playerID),
        otherHeroUidStr: move.aimsHeroUidStr,
      },
      { once: true },
    );
    if (isSent) ResouMapLogic.RInfo = move;
  }

  /** Continues the order if the team can catch its target. Otherwise the player decides. */
  static recvCheckMarchRoute({ follow: canCatch }: Reply<'ProtoQinHuangTreasure_TreasureCheckMarchRouteReq'>): void {
    const move = ResouMapLogic.RInfo;
    if (!move) return;
    ResouMapLogic.RInfo = null;
    skipFurtherChecks(move);
    const sendTeam = () => ResouMapLogic.MarchingTeamMove(move);
    if (canCatch) {
      sendTeam();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById(MAY_NOT_CATCH_TEXT),
      popupID: MessageBoxID.RMAP_ESCOER_MOVE_ATK,
      okHandler: Callback.of(null, sendTeam),
    });
  }

  /** Sends the team of an order to its target: another march, a start area, a hunted monster, or any other cell. */
  static sendCollectOrHunt(move: TeamMoveData): void {
    if (!field.map) return;
    const { areaId: startAreaId, groupUid: team, aimsHeroUidStr: targetMarch } = move;
    const departsFromHome = startAreaId > 0;
    if (departsFromHome) QF_SoundManager.playOtherSound(DEPARTURE_SOUND);
    endAutomaticCityWar(team);
    const ownMarch = marchOfTeam(team);
    const element = targetMarch ? null : ResouMapData.getMapResDataToXY(move.aimsX, move.aimsY);
    const isSentHome = element?.type === AREA;
    const isAtHome = !ownMarch;
    if (isSentHome && isAtHome) return;
    if (element?.monsterHunterType && !isSentHome) ResouMapLogic.sendToHuntedMonster(move, element.index);
    else ResouMapLogic.sendToMarchOrCell(move, ownMarch);
  }

  /** Sends a team to the target of an order that is not a monster of the monster hunt. `march`: that of the team. */
  private static sendToMarchOrCell(move: TeamMoveData, march: MarchingClass | null): void {
    const { targetKey, cell } = targetOf(move);
    const target = targetKey ? ResouMapData.getMarchingDataByUid(targetKey) : null;
    const hasTargetDisappeared = !!targetKey && !target;
    if (hasTargetDisappeared) return;
    if (SysGameConfig.MAP_SHOW_DEBUG_INFO) showRoute(move.areaId, march, cell);
    if (shownFamily() === Family.TREASURE) ResouMapLogic.sendOverTreasureMap(move, target, cell);
    else ResouMapLogic.sendOverKingMap(move, target, cell);
  }

  /**
   * Sends a team to a monster of the monster hunt. `monsterIndex`: position in the monster list of the player who has
   * found the monster.
   */
  private static sendToHuntedMonster(move: TeamMoveData, monsterIndex: number): void {
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureHuntMonsterReq,
      {
        startAreaId: move.areaId,
        index: monsterIndex,
        destinationCoordinateInfo: { X: move.aimsX, Y: move.aimsY },
        status: move.status,
        groupUid: Number(move.groupUid),
        collectOrHuntType: move.collectOrHuntType,
      },
      { once: move.groupUid },
    );
  }

  /** Sends a team over the treasure map: after the march `target`, or to a cell. */
  private static sendOverTreasureMap(move: TeamMoveData, target: MarchingClass | null, { x, y }: Point): void {
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureCollectOrHuntReq,
      {
        startAreaId: move.areaId,
        groupUid: Number(move.groupUid),
        status: move.status,
        collectOrHuntType: move.collectOrHuntType,
        seen: move.seen,
        destinationCoordinateInfo: target ? {} : { X: x, Y: y },
        ...(target && { otherPlayerUid: BigInt(target.playerID), otherHeroIdsStr: target.heroUIdsStr }),
      },
      { once: move.groupUid },
    );
  }

  /** Sends a team over a map of the king war: to the march `target`, or to a cell. */
  private static sendOverKingMap(move: TeamMoveData, target: MarchingClass | null, cell: Point): void {
    sendForFamily(
      REQUEST_CODES.setOff,
      { ownHeroUidStr: String(move.groupUid), status: move.status, ...kingWarDestination(target, cell) },
      { once: move.groupUid },
    );
  }

  /**
   * Places a new team on a cell of the king war map. `ownHeroUidStr`: key of its march. `marchRouteViewStr`: "hero,troop",
   * the figures that the march shows instead of its own; -1 for none.
   */
  static sendCreateCollectOrHunt(
    marchName: string,
    ownHeroUidStr: string,
    marchRouteViewStr: string,
    x = 0,
    y = 0,
  ): void {
    const destinationCoordinateInfo = { X: x, Y: y };
    sendForFamily(
      REQUEST_CODES.setOff,
      { destinationCoordinateInfo, ownHeroUidStr, marchName, marchRouteViewStr },
      { once: ownHeroUidStr },
    );
  }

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

  /** Requests all marches on the displayed map. */
  static sendGetAllMarchRouteInfo(): void {
    const isSent = sendForFamily(REQUEST_CODES.marches, mapInRequest(), { context: { variant: shownVariant() } });
    // Until the reply arrives, changes of marches must wait.
    ResouMapLogic.IsGetAllMRInfo = ResouMapLogic.IsGetAllInfo = isSent;
  }

  /** Replaces all known marches of a map, and follows the march that the player has asked for meanwhile. */
  static recvGetAllMarchRouteInfo(reply: { marchRouteInfos: readonly MarchRecord[] }): void {
    ResouMapLogic.replaceMarches(reply.marchRouteInfos);
    field.map?.createMatching();
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq, reply);
    // `handleWaitingPushes` also ends the waiting for this list. While the client waits, `MapMarchingJump` below would
    // only store its march.
    ResouMapLogic.handleWaitingPushes();
    const { GetAllInMRheroUids: marchToFollow } = ResouMapLogic;
    if (marchToFollow) field.map?.MapMarchingJump(marchToFollow);
  }

  /** The map for which the answered request was sent. The player may have left this map since. */
  private static get requestedVariant(): number {
    const request = Requests.answered as { variant: number } | undefined;
    return request?.variant ?? shownVariant();
  }

  /** Replaces the known marches of the map for which the list was requested. */
  private static replaceMarches(records: readonly MarchRecord[]): void {
    // `setMarchingData` adds the areas of all ambushes again.
    clearAmbushAreas();
    // While the map is still creating the figures of the marches, it does not draw them again.
    const mustDraw = !ResouMapData.IsCreateMatchingLoop;
    const areAllMarches = true;
    ResouMapData.setMarchingData(records, ResouMapLogic.requestedVariant, mustDraw, areAllMarches);
    GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);
  }

  /**
   * Handles the pushes that arrived between the request for all marches and its reply, in the order of their arrival.
   */
  private static handleWaitingPushes(): void {
    ResouMapLogic.IsGetAllMRInfo = ResouMapLogic.IsGetAllInfo = false;
    const waitingPushes = ResouMapLogic.MRInfoArr;
    ResouMapLogic.MRInfoArr = [];
    for (const push of waitingPushes) ResouMapLogic.recvReturnMarchRouteStatus(push);
  }

  static sendTreasureGetPlayerMarchRouteInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq);
  }

  static recvGetPlayerMarchRouteInfo({
    marchRouteInfos,
  }: Reply<'ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq'>): void {
    ResouMapData.setMarchingData(marchRouteInfos);
  }

  /** Receives marches that have changed: they have departed, reached a target, fought or ended. */
  static recvReturnMarchRouteStatus(push: ChangedMarches): void {
    // The list of all marches would overwrite these changes, so they are handled after it.
    const isListOnItsWay = ResouMapLogic.IsGetAllMRInfo;
    if (isListOnItsWay) {
      ResouMapLogic.MRInfoArr.push(push);
      return;
    }
    const { marchRouteInfos: records, factionKingAreaIndex: variant } = push;
    ResouMapLogic.storeChanges(records, variant);
    // The server sends the fights after which marches continue in separate messages.
    if (records.length === 1) ResouMapLogic.resumeAfterBattle(records[0], variant);
    if (variant === shownVariant()) ResouMapLogic.showNotices(records);
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq, push);
  }

  /** Stores changed marches. If the boss is a new one among them, the map shows how he appears. */
  private static storeChanges(records: readonly MarchRecord[], variant: number): void {
    const wasBossOnMap = isBossOnMap();
    ResouMapData.setMarchingData(records, variant);
    if (!wasBossOnMap && isBossOnMap()) GameEventManager.event(GameEventType.RMAP_BOSS_APPEARS_ANI);
  }

  /** Record of the latest battle after which a march continues, by key of the march. */
  private static readonly lastBattles = new Map<string, MarchRecord>();

  /**
   * Called for each record of a single march. If it begins a battle of an escort (a cart with goods) or of the march that
   * carries the grail, the march continues some seconds later. The server sends no message for that.
   */
  private static resumeAfterBattle(record: MarchRecord, variant: number): void {
    const { heroUidStr: key, marchingStatus } = record;
    const march = ResouMapData.getMarchingDataByUid(key, variant);
    if (marchingStatus !== MarchStatus.FIGHTS || !march) return;
    if (!continuesAfterBattle(march, record, variant)) {
      // If the march has just lost the grail, it must not continue after an earlier battle either.
      ResouMapLogic.lastBattles.delete(key);
      return;
    }
    // `resumeMarch` does nothing if another battle has been stored meanwhile.
    ResouMapLogic.lastBattles.set(key, record);
    const resume = () => ResouMapLogic.resumeMarch(record, variant);
    timer.once(MS_UNTIL_MARCH_RESUMES, ResouMapLogic, resume, [], false);
  }

  /**
   * Called some seconds after the beginning of a battle, because the server sends no message for its end. Lets the march
   * in `record` move again, unless it has fought again or ended meanwhile.
   */
  private static resumeMarch(record: MarchRecord, variant: number): void {
    const { heroUidStr: key } = record;
    // `resumeAfterBattle` replaces or deletes this record when the march fights again.
    const isLastBattle = ResouMapLogic.lastBattles.get(key) === record;
    if (!isLastBattle) return;
    ResouMapLogic.lastBattles.delete(key);
    const isStillFighting = ResouMapData.getMarchingDataByUid(key, variant)?.status === MarchStatus.FIGHTS;
    if (!isStillFighting) return;
    // The won items are left out, because they were already shown during the fight.
    const moving = { ...copyOf(record), marchingStatus: MarchStatus.MOVES, factionKingAchieveItemStr: '' };
    ResouMapData.setMarchingData([moving], variant);
    // The same event as after a message of the server.
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq);
  }

  /** Shows above the marches what they have won and the results of their battles, and marks the plots that they have taken. */
  private static showNotices(records: readonly MarchRecord[]): void {
    for (const record of records) {
      const { heroUidStr, factionKingAchieveItemStr: wonItems } = record;
      if (wonItems) GameEventManager.event(GameEventType.RMAP_SHOW_ITEM, [heroUidStr]);
      const hasFought = record.marchingStatus === MarchStatus.FIGHTS && record.battleResoult.length > 0;
      if (!hasFought) continue;
      GameEventManager.event(GameEventType.RMAP_SHOW_FLOATING_TEXT, [heroUidStr, FloatingText.RESULT]);
      if (hasTakenPlot(record)) ResouMapLogic.markTakenPlot(record);
    }
  }

  private static markTakenPlot({ destinationInfo }: MarchRecord): void {
    const cell = destinationInfo?.destinationCoordinateInfo;
    if (cell) GameEventManager.event(GameEventType.RMAP_OCCUPIED_BOX_SHOW_ANI, [cell.X, cell.Y]);
  }

  static recvKillMarchNum(reply: Messages['ProtoQinHuangTreasure.TreasureKillMarchNumResp']): void {
    ResouMapData.setMarchingKillNum(reply);
  }

  static recvReturnAlarm({ alarmStatus }: { alarmStatus: boolean }): void {
    showAlarm(alarmStatus, FIELD_ALARM);
  }

  static FactionKingReturnAlarm({ alarmStatus }: { alarmStatus: boolean }): void {
    showAlarm(alarmStatus, KING_WAR_ALARM);
  }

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

/**
 * Shows or hides the coloured frame around the screen that warns of an attack. Cities, the treasure map and the king
 * war share this frame, so the end of an alarm hides it only if it shows an alarm of the same kind.
 */
function showAlarm(isOn: boolean, kind: number): void {
  const { PanelManage } = ManageBasis;
  if (isOn) {
    openPanel(PanelManageIdx.COMMON_WARNEFFECT, { static: kind });
    return;
  }
  const light = PanelManage.getPanelById(PanelManageIdx.COMMON_WARNEFFECT);
  if (light?.CurrStatic === kind) PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
}
