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
import { type BlockArea, cellsOfBlock, removeUnlisted } from './elements';
import * as exploration from './exploration';
import * as tutorial from './fakeExpeditions';
import { cellCentre, cellKey, type Point, type Rect } from './grid';
import * as kingWarRequests from './kingWarRequests';
import { AREA, type ElementRecord, MONSTER, RESOURCE, ResTypeJudgment } from './ManResClass';
import { type MarchingClass, type MarchRecord, MarchStatus } from './MarchingClass';
import { REQUEST_CODES, sendForFamily, sendForMarch } from './requests';
import { ResouMapData } from './ResouMapData';
import { field, shownVariant, storeOf } from './shownMap';
import { BOSS_KEY, FightKind, MarchKind, OCCUPY_PLOT_ORDER } from './rules';
import { Family, familyOf, MyFactionUid, shownFamily } from './sides';
import * as startAreaRequests from './startAreaRequests';
import type { TeamMoveData } from './TeamMoveData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const { API } = Proto;
const { RESOU_MAP_AREA_SIZE_X: BLOCK_X, RESOU_MAP_AREA_SIZE_Y: BLOCK_Y } = SysGameConfig;

type StatusNews = Pick<
  Reply<'ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq'>,
  'marchRouteInfos' | 'factionKingAreaIndex'
>;

interface AskedBlock {
  variant: number;
  block: string;
  area: BlockArea;
}

const ALL_PLOTS = 'type:1';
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
const isBossOnMap = (): boolean => !!ResouMapData.getMarchingDataByUid(BOSS_KEY, 0);

/**
 * Whether a team on the treasure map is busy or defeated. If so, an order on the map does not redirect this team: the
 * player is asked which team to send.
 */
function isTeamBusy(team: number | string): boolean {
  if (shownVariant()) return false;
  const group = PlayerGroupsData.inst.getGroupsByUID(team);
  if (group?.autoInfo.autoState === AutoState.RMAP) return true;
  const march =
    typeof team === 'number' ? ResouMapData.getMarchingDataByGroupUid(team) : ResouMapData.getMarchingDataByUid(team);
  if (!march) return false;
  if (march.HpPer <= 0 || march.getMarchIsAtk() || march.status === MarchStatus.COLLECTS) return true;
  const isOnItsWay = march.status === MarchStatus.MOVES;
  if (isOnItsWay && march.aimsData.ResTM) return true;
  // `TappedTeam` is not busy: the player has just tapped this team, so he must not be asked which team to send.
  return (isOnItsWay || march.status === MarchStatus.AMBUSHES) && team !== ResouMapLogic.TappedTeam;
}

/**
 * Whether an order costs stamina. Only attacks on ordinary monsters of the treasure map do. Taking the plot below a
 * monster costs none.
 */
function costsStamina(move: TeamMoveData): boolean {
  if (shownVariant() || move.aimsHeroUidStr || move.collectOrHuntType === OCCUPY_PLOT_ORDER) return false;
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
  static MRInfoArr: StatusNews[] = [];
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
    GameEventManager.on(GameEventType.REQUEST_FAILED, ResouMapLogic, ResouMapLogic.refused);
  }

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

  private static refused(code: number, _errno: number, context?: unknown): void {
    if ((REQUEST_CODES.marches as readonly number[]).includes(code)) ResouMapLogic.handleWaitingPushes();
    if (code === API.ProtoQinHuangTreasure_TreasureCheckMarchRouteReq) ResouMapLogic.RInfo = null;
    // The block was not received: allow the next request for it.
    if ((REQUEST_CODES.elements as readonly number[]).includes(code) && context) {
      const { variant, block } = context as AskedBlock;
      ResouMapLogic.ResouRegion.get(variant)?.delete(block);
    }
  }

  // Requests and replies about elements

  /**
   * Requests the elements in a rectangle of cells. They are requested by blocks (larger rectangles), each block only
   * once.
   */
  static sendGetQingHuangTreasureInfo(cells: Rect, waited = 0): void {
    if (SysGameConfig.getFrameLag(2, 2) > 1 && waited < MAX_FRAME_WAITS) {
      const again = ResouMapLogic.sendGetQingHuangTreasureInfo;
      timer.frameOnce(2, ResouMapLogic, again, [cells, waited + 1], false);
      return;
    }
    if (!field.map) return;
    const variant = field.map.MapType;
    const requestedBlocks = storeOf(ResouMapLogic.ResouRegion, variant, () => new Set<string>());
    const left = Math.floor(cells.x / BLOCK_X);
    const top = Math.floor(cells.y / BLOCK_Y);
    const columns = Math.floor((cells.x + cells.width) / BLOCK_X) - left;
    const rows = Math.floor((cells.y + cells.height) / BLOCK_Y) - top;
    const firstColumn = Math.max(left, 0);
    const firstRow = Math.max(top, 0);
    for (let x = firstColumn; x <= firstColumn + columns; x++) {
      for (let y = firstRow; y <= firstRow + rows; y++) {
        const block = blockOf(x, y);
        const screenCoordinate = {
          XLeft: x * BLOCK_X,
          YLeft: y * BLOCK_Y,
          XRight: Math.min((x + 1) * BLOCK_X - 1, field.columns),
          YRight: Math.min((y + 1) * BLOCK_Y - 1, field.rows),
        };
        const isOnMap = screenCoordinate.XLeft < field.columns && screenCoordinate.YLeft < field.rows;
        if (!isOnMap || requestedBlocks.has(block)) continue;
        const body = { screenCoordinate, ...(variant ? { factionKingAreaIndex: variant } : {}) };
        const context: AskedBlock = { variant, block, area: screenCoordinate };
        if (sendForFamily(REQUEST_CODES.elements, body, { context })) requestedBlocks.add(block);
      }
    }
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

  static recvGetQingHuangTreasureInfo(reply: {
    destinationInfo: readonly ElementRecord[];
    factionKingAreaIndex: number;
  }): void {
    const { destinationInfo: records, factionKingAreaIndex: variant } = reply;
    const asked = Requests.answered as AskedBlock | undefined;
    if (asked && removeUnlisted(records, variant, cellsOfBlock(asked.area, variant)))
      ResouMapLogic.addTutorialElements(variant);
    ResouMapData.setResouMapData(records, variant);
  }

  /** Adds the elements of the tutorial again. The server does not know them, so they are missing in its replies. */
  private static addTutorialElements(variant: number): void {
    if (!variant && SysGameConfig.GUIDE_ONGOING) ResouMapData.RMapGuideResJudgment();
  }

  /**
   * Discards the data of a map and requests the visible part again at once. Other parts follow when the view moves
   * there.
   */
  static sendRefreshAreaQinHuangTreasureMap(variant = 0): void {
    ResouMapLogic.ResouRegion.get(variant)?.clear();
    if (!variant) {
      ResouMapLogic.discardPlots();
      ResouMapData.SpecialMapResPos.clear();
      ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
      ResouMapLogic.sendGetTreasureOccupySpaceInfo();
    }
    ResouMapData.ResouMapClearData(variant);
    ResouMapLogic.addTutorialElements(variant);
    if (field.map?.MapType !== variant) return;
    ResouMapLogic.sendGetQingHuangTreasureInfo(field.map.CurrScreenRect);
    field.map.MapResUpData();
  }

  static sendGetSpecialQinHuangTreasureInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq);
  }

  static recvGetSpecialQinHuangTreasureInfo(
    reply: Reply<'ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq'>,
  ): void {
    for (const { treasureType, destinationInfo } of reply.specialQinHuangTreasureInfo) {
      const before = new Set(ResouMapData.SpecialMapResPos.get(treasureType)?.keys());
      ResouMapData.SpecialMapResPos.get(treasureType)?.clear();
      removeUnlisted(destinationInfo, 0, (key) => before.has(key));
      ResouMapData.setResouMapData(destinationInfo, 0, treasureType);
    }
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetSpecialQinHuangTreasureInfoReq, reply);
    if (!ResouMapLogic.SpecialResJumpID) return;
    ResouMapData.JumpSpecialRes(ResouMapLogic.SpecialResJumpID);
    ResouMapLogic.SpecialResJumpID = '';
  }

  // Details of a cell

  /** Requests the details of whatever is on a cell. The reply opens the window of the cell. */
  static askCell(x: number, y: number): void {
    const element = ResouMapData.getMapResDataToXY(x, y);
    switch (element ? ResTypeJudgment(element.type) : 0) {
      case RESOURCE:
        return ResouMapLogic.sendGetCollectResourceInfo(x, y);
      case MONSTER:
        if (!element!.IsAtk) ResouMapLogic.sendGetWildMonsterInfo(x, y);
        return;
      case AREA:
        return ResouMapLogic.openStartArea(element!.id);
      default:
        if (!element || !element.type) ResouMapLogic.sendGetSpaceInfo({ x, y });
    }
  }

  private static openStartArea(areaId: number): void {
    const family = shownFamily();
    const hasOwner =
      family === Family.TREASURE
        ? ResouMapData.getServiceIDByAreaId(areaId) > 0
        : family === Family.FOUR_SERVERS && ResouMapData.getBirthStatus().has(areaId);
    if (hasOwner) ResouMapLogic.sendGetStartAreaDetailInfo(areaId);
    else openPanel(PanelManageIdx.RMAP_SHOW_STARTPOINT, { birthID: areaId });
  }

  static sendGetSpaceInfo({ x, y }: Point, heroUids = ''): void {
    ResouMapLogic._SpaceSelectHeroUidS = heroUids;
    if (!shownVariant() && ResouMapData.isOccupiedBoxByXY(x, y)) ResouMapLogic.sendGetCollectResourceInfo(x, y);
    else sendForFamily(REQUEST_CODES.space, { resourceCoordinate: { X: x, Y: y } });
  }

  static sendGetCollectResourceInfo(x: number, y: number): void {
    const local = tutorial.resourceDetails();
    if (local) return ResouMapLogic.recvGetCollectResourceInfo(local);
    const box = shownVariant() ? null : ResouMapData.isOccupiedBoxByXY(x, y);
    const cell = box?.point ?? { x, y };
    sendForFamily(REQUEST_CODES.resource, { resourceCoordinate: { X: cell.x, Y: cell.y } });
  }

  static sendGetWildMonsterInfo(x: number, y: number): void {
    const local = tutorial.monsterDetails();
    if (local) ResouMapLogic.recvGetWildMonsterInfo(local);
    else sendForFamily(REQUEST_CODES.monster, { wildMonsterCoordinate: { X: x, Y: y } });
  }

  static recvGetCollectResourceInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq'>): void {
    if (resp.resourceInfo) openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: 0, resp });
  }

  static recvGetWildMonsterInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq'>): void {
    if (resp.resourceInfo) openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: 1, resp });
  }

  /**
   * The player may tap a cell before its element has been received, for example after a jump. If the element is known
   * when this reply arrives, the details of the element are requested.
   */
  static recvGetSpaceInfo(resp: Reply<'ProtoQinHuangTreasure_TreasureGetSpaceInfoReq'>): void {
    if (!resp.resourceInfo) return;
    const { X = 0, Y = 0 } = resp.resourceInfo.destinationCoordinateInfo ?? {};
    const type = ResouMapData.getMapResDataToXY(X, Y)?.type;
    if (type && type !== AREA) ResouMapLogic.askCell(X, Y);
    else openPanel(PanelManageIdx.RMAP_FIELD_INFO, { type: 2, resp });
  }

  // Requests and replies about start areas

  static readonly sendGetStartAreaInfo = startAreaRequests.sendGetStartAreaInfo;
  static readonly recvGetStartAreaInfo = startAreaRequests.recvGetStartAreaInfo;
  static readonly recvGetPeaceStartAreaInfo = startAreaRequests.recvGetPeaceStartAreaInfo;
  static readonly sendGetStartAreaDetailInfo = startAreaRequests.sendGetStartAreaDetailInfo;
  static readonly recvGetStartAreaDetailInfo = startAreaRequests.recvGetStartAreaDetailInfo;

  // Orders to teams

  /**
   * Handles taps on cells and orders to teams. A tap on a cell only requests the details of the cell; an order sends a
   * team.
   */
  static MarchingTeamMove(move: TeamMoveData): void {
    if (!field.map) return;
    if (move.isPrompt && !move.aimsHeroUidStr) return ResouMapLogic.askCell(move.aimsX, move.aimsY);
    if (tutorial.isExpeditionDue()) {
      const [first] = PlayerGroupsData.inst.getGroupsArray();
      return tutorial.GuideFakeExpedition(move.aimsX, move.aimsY, first?.RMapHeroUIDS ?? '');
    }
    const team = move.groupUid || ResouMapData.CurrTeamUid;
    // The player cannot choose a troop group here, because troop groups cannot join the king war.
    if (!team && shownVariant()) return prompt(noTeamText());
    if (!team || (!move.groupUid && isTeamBusy(team))) return ResouMapLogic.chooseTeam(move);
    move.groupUid = team;
    const group = typeof team === 'number' ? PlayerGroupsData.inst.getGroupsByUID(team) : null;
    if (group?.nState === HeroState.CITY_WAR) return prompt(IN_CITY_WAR_TEXT);
    if (
      costsStamina(move) &&
      CharData.getBaseAttr(SysGameConfig.RMAP_POWER) < SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION
    ) {
      openPanel(PanelManageIdx.RMAP_SHOW_CHANGE);
      return;
    }
    const march =
      typeof team === 'number' ? ResouMapData.getMarchingDataByGroupUid(team) : ResouMapData.getMarchingDataByUid(team);
    move.areaId = march ? 0 : (ResouMapData.CanStartBirthPoint()?.id ?? 0);
    ResouMapLogic.TappedTeam = 0;
    const target = move.aimsHeroUidStr ? ResouMapData.getMarchingDataByUid(move.aimsHeroUidStr) : null;
    if (move.isPrompt && !shownVariant() && target?.getMarchIsOperational()) ResouMapLogic.checkRoute(move);
    else ResouMapLogic.sendCollectOrHunt(move);
  }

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

  static recvCheckMarchRoute({ follow }: Reply<'ProtoQinHuangTreasure_TreasureCheckMarchRouteReq'>): void {
    const move = ResouMapLogic.RInfo;
    if (!move) return;
    ResouMapLogic.RInfo = null;
    move.isPrompt = false;
    move.atkEscortProtective = false;
    move.godHeroAtk = false;
    if (follow) ResouMapLogic.MarchingTeamMove(move);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        content: TemplateReader.getLanguageById(MAY_NOT_CATCH_TEXT),
        popupID: MessageBoxID.RMAP_ESCOER_MOVE_ATK,
        okHandler: Callback.of(null, () => ResouMapLogic.MarchingTeamMove(move)),
      });
  }

  static sendCollectOrHunt(move: TeamMoveData): void {
    if (!field.map) return;
    const { areaId: startAreaId, groupUid } = move;
    if (startAreaId) QF_SoundManager.playOtherSound(DEPARTURE_SOUND);
    const group = typeof groupUid === 'number' ? PlayerGroupsData.inst.getGroupsByUID(groupUid) : null;
    if (group?.autoInfo.autoState === AutoState.CITY)
      ManageBasis.PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
    const march =
      ResouMapData.getMarchingDataByGroupUid(groupUid) ?? ResouMapData.getMarchingDataByUid(String(groupUid));
    let { aimsX: x, aimsY: y, aimsHeroUidStr: targetKey } = move;
    if (!targetKey) {
      const element = ResouMapData.getMapResDataToXY(x, y);
      if (element?.type === AREA) {
        if (!march) return;
        const middle = ResouMapData.AreaInfo.get(shownVariant())?.get(`${element.id}${MIDDLE_CELL}`);
        if (middle) ({ x, y } = middle.point);
      } else if (element?.monsterHunterType) {
        return ResouMapLogic.sendToHuntedMonster(move, element.index);
      }
      if (!shownVariant() && ResouMapData.getMarchingStation2(x, y)?.marchingType === MarchKind.BOSS) {
        targetKey = BOSS_KEY;
        [x, y] = [0, 0];
      }
    }
    const target = targetKey ? ResouMapData.getMarchingDataByUid(targetKey) : null;
    if (targetKey && !target) return;
    if (SysGameConfig.MAP_SHOW_DEBUG_INFO) {
      const start = startAreaId ? ResouMapData.getBirthStatus().get(startAreaId)?.pixelPoint : march?.CurrPos;
      if (start) field.map.showWay(start, cellCentre(x, y));
    }
    if (shownFamily() === Family.TREASURE) ResouMapLogic.sendOverTreasureMap(move, target, { x, y });
    else ResouMapLogic.sendOverKingMap(move, target, { x, y });
  }

  /** Sends a team to a monster of the monster hunt. Such monsters have their own request. */
  private static sendToHuntedMonster(move: TeamMoveData, index: number): void {
    Requests.send(
      API.ProtoQinHuangTreasure_TreasureHuntMonsterReq,
      {
        startAreaId: move.areaId,
        index,
        destinationCoordinateInfo: { X: move.aimsX, Y: move.aimsY },
        status: move.status,
        groupUid: Number(move.groupUid),
        collectOrHuntType: move.collectOrHuntType,
      },
      { once: move.groupUid },
    );
  }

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

  /** A moving target is followed. A stationary target is attacked by marching to its cell. */
  private static sendOverKingMap(move: TeamMoveData, target: MarchingClass | null, point: Point): void {
    const isFollowed = target && target.status !== MarchStatus.COLLECTS && target.status !== MarchStatus.STATIONED;
    const cell = target && !isFollowed ? target.aimsData.point : point;
    sendForFamily(
      REQUEST_CODES.setOff,
      {
        ownHeroUidStr: String(move.groupUid),
        status: move.status,
        ...(isFollowed
          ? { followPlayerUid: BigInt(target.playerID), followHeroUidStr: target.heroUIdsStr }
          : { destinationCoordinateInfo: { X: cell.x, Y: cell.y } }),
      },
      { once: move.groupUid },
    );
  }

  /** Places a new team on the map of the king war. */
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

  static sendTreasureRecallMarch(heroUids: string, family = -1): void {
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

  static sendGetAllMarchRouteInfo(): void {
    const variant = shownVariant();
    const family = shownFamily();
    const factionKingAreaIndex = family === Family.FOUR_SERVERS ? variant : 1;
    ResouMapLogic.IsGetAllMRInfo = ResouMapLogic.IsGetAllInfo = sendForFamily(
      REQUEST_CODES.marches,
      family === Family.TREASURE ? null : { factionKingAreaIndex },
      { context: { variant } },
    );
  }

  static recvGetAllMarchRouteInfo(reply: { marchRouteInfos: readonly MarchRecord[] }): void {
    const variant = (Requests.answered as { variant: number } | undefined)?.variant ?? shownVariant();
    for (const area of ['MyLegionTeamAmbushArea', 'MyTeamAmbushArea', 'MyLegionAmbushArea', 'MyAmbushArea'] as const)
      ResouMapData[area].clear();
    ResouMapData.setMarchingData(reply.marchRouteInfos, variant, !ResouMapData.IsCreateMatchingLoop, true);
    GameEventManager.event(GameEventType.RMAP_AMBUSHAREA_UPDATA);
    field.map?.createMatching();
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq, reply);
    ResouMapLogic.handleWaitingPushes();
    if (ResouMapLogic.GetAllInMRheroUids) field.map?.MapMarchingJump(ResouMapLogic.GetAllInMRheroUids);
  }

  /**
   * Handles the pushes that arrived between the request for all marches and its reply, in the order of their arrival.
   */
  private static handleWaitingPushes(): void {
    ResouMapLogic.IsGetAllMRInfo = ResouMapLogic.IsGetAllInfo = false;
    const waiting = ResouMapLogic.MRInfoArr;
    ResouMapLogic.MRInfoArr = [];
    for (const news of waiting) ResouMapLogic.recvReturnMarchRouteStatus(news);
  }

  static sendTreasureGetPlayerMarchRouteInfo(): void {
    Requests.send(API.ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq);
  }

  static recvGetPlayerMarchRouteInfo({
    marchRouteInfos,
  }: Reply<'ProtoQinHuangTreasure_TreasureGetPlayerMarchRouteInfoReq'>): void {
    ResouMapData.setMarchingData(marchRouteInfos);
  }

  static recvReturnMarchRouteStatus(news: StatusNews): void {
    if (ResouMapLogic.IsGetAllMRInfo) {
      ResouMapLogic.MRInfoArr.push(news);
      return;
    }
    const { marchRouteInfos: records, factionKingAreaIndex: variant } = news;
    const wasBossOnMap = isBossOnMap();
    ResouMapData.setMarchingData(records, variant);
    if (!wasBossOnMap && isBossOnMap()) GameEventManager.event(GameEventType.RMAP_BOSS_APPEARS_ANI);
    if (records.length === 1) ResouMapLogic.resumeAfterBattle(records[0], variant);
    if (variant === shownVariant()) ResouMapLogic.showNotices(records);
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq, news);
  }

  // Records with which marches continue after a battle, by key of the march. Only escorts (carts with goods) and
  // marches that carry the grail of the king war continue.
  private static readonly lastBattles = new Map<string, MarchRecord>();

  /**
   * Lets escorts (carts with goods) and marches that carry the grail continue after a battle. The server sends no
   * message for that.
   */
  private static resumeAfterBattle(record: MarchRecord, variant: number): void {
    const march = ResouMapData.getMarchingDataByUid(record.heroUidStr, variant);
    if (record.marchingStatus !== MarchStatus.FIGHTS || !march) return;
    const resumes = variant ? record.holyGrailId > 0 || march.holyGrailId > 0 : march.marchingType === MarchKind.ESCORT;
    const { heroUidStr: key } = record;
    // The march may have lost its goods in this battle, so it must not resume from the record of an earlier battle.
    ResouMapLogic.lastBattles.delete(key);
    if (!resumes) return;
    ResouMapLogic.lastBattles.set(key, record);
    const resumeMarch = () => {
      if (ResouMapLogic.lastBattles.get(key) !== record) return;
      ResouMapLogic.lastBattles.delete(key);
      if (ResouMapData.getMarchingDataByUid(key, variant)?.status !== MarchStatus.FIGHTS) return;
      const moving = { ...copyOf(record), marchingStatus: MarchStatus.MOVES, factionKingAchieveItemStr: '' };
      ResouMapData.setMarchingData([moving], variant);
      GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq);
    };
    timer.once(MS_UNTIL_MARCH_RESUMES, ResouMapLogic, resumeMarch, [], false);
  }

  /** Shows texts above the marches: the items that they have won, and the results of their battles. */
  private static showNotices(records: readonly MarchRecord[]): void {
    for (const record of records) {
      const { heroUidStr, factionKingAchieveItemStr: items, battleType: kinds, battleResoult: results } = record;
      if (items) GameEventManager.event(GameEventType.RMAP_SHOW_ITEM, [heroUidStr]);
      if (record.marchingStatus !== MarchStatus.FIGHTS || !results.length) continue;
      GameEventManager.event(GameEventType.RMAP_SHOW_FLOATING_TEXT, [heroUidStr, 0]);
      const cell = record.destinationInfo?.destinationCoordinateInfo;
      if (cell && kinds[0] === FightKind.PLOT && results[0] === 1)
        GameEventManager.event(GameEventType.RMAP_OCCUPIED_BOX_SHOW_ANI, [cell.X, cell.Y]);
    }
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
    if (status !== 1) return;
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
    for (let variant = 0; variant <= 4; variant++) ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(variant);
    timer.once(100, ResouMapLogic, ResouMapLogic.reloadMap);
  }

  private static reloadMap(): void {
    if (!field.map) return;
    if (familyOf(field.map.MapType) !== Family.TREASURE) ResouMapLogic.enterKingWar();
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
  static enterKingWar(withTeams = false): void {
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

  static sendGetFactionKingHisScore(family = -1): void {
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
