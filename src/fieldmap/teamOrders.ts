import { AutoState } from '../citywar/AutoState';
import { HeroState } from '../citywar/HeroState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import type { PlayerGroupsItemData } from '../citywar/PlayerGroupsItemData';
import { BattleType } from '../core/BattleType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import * as tutorial from './fakeExpeditions';
import { isExpeditionDue } from './tutorialDetails';
import { cellCentre, type Point } from './grid';
import { AREA, MONSTER } from './ManResClass';
import { type MarchingClass, MarchStatus } from './MarchingClass';
import { REQUEST_CODES, sendForFamily } from './requests';
import { ResouMapData } from './ResouMapData';
import { BOSS_KEY, MarchKind, OCCUPY_PLOT_ORDER } from './rules';
import { field, shownVariant, TREASURE_VARIANT } from './shownMap';
import { Family, MyFactionUid, shownFamily } from './sides';
import type { TeamMoveData } from './TeamMoveData';
import { marchOfTeam } from './travel';

// Orders to teams on the field maps: go to a cell, gather, hunt, or attack a march. On the treasure map a team is a
// troop group, and its uid is a number. In the king war a team is a march, and its uid is a text with the uids of its
// heroes.
//
// `MarchingTeamMove` receives an order and finds the team for it, or asks the player which one to send. `giveOrder`
// checks whether the order is possible and whether the team can catch its target. `sendCollectOrHunt` sends the request
// to the server.

const { API } = Proto;
/** `ResouMapLogic` imports this file, so this file cannot import the class. */
const logic = () => ManageBasis.classes.ResouMapLogic;

const DEPARTURE_SOUND = 105;
/** Number of the middle cell among the nine cells of a start area. */
const MIDDLE_CELL = 5;
const MAY_NOT_CATCH_TEXT = 1128024;

/**
 * Handles taps on the map and orders from windows. A tap on a cell only requests the details of the cell. A tap on an
 * enemy march and an order from a window send a team.
 */
export function MarchingTeamMove(move: TeamMoveData): void {
  if (!field.map) return;
  const { isPrompt: isTapOnMap, aimsHeroUidStr: targetMarch, groupUid: teamInOrder } = move;
  const isTapOnCell = isTapOnMap && !targetMarch;
  if (isTapOnCell) return logic().askCell(move.aimsX, move.aimsY);
  // The first marches of the tutorial are simulated without the server.
  if (isExpeditionDue()) {
    const [firstGroup] = PlayerGroupsData.inst.getGroupsArray();
    return tutorial.GuideFakeExpedition(move.aimsX, move.aimsY, firstGroup?.RMapHeroUIDS ?? '');
  }
  if (teamInOrder) return giveOrder(move, teamInOrder);

  // Sends the team that the player has selected earlier. If there is none or it is busy, he chooses another one.
  const { CurrTeamUid: selectedTeam } = ResouMapData;
  const isKingWar = shownVariant() > 0;
  if (!selectedTeam && isKingWar) {
    // Troop groups cannot join the king war. If his side has no start area, the player can only watch.
    const whyNot = MyFactionUid() ? Text.NO_TARGET : Text.JOIN_LEGION_FIRST;
    prompt(ResouMapData.CanStartBirthPoint() ? Text.CHOOSE_TEAM_FIRST : whyNot);
  } else if (!selectedTeam || mustAskForTeam(selectedTeam)) chooseTeam(move);
  else giveOrder(move, selectedTeam);
}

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

  const isDefeated = march.HpPer <= 0;
  const isGathering = march.status === MarchStatus.COLLECTS;
  const isMoving = march.status === MarchStatus.MOVES;
  const isGoingToElement = isMoving && !!march.aimsData.ResTM;
  if (isDefeated || march.getMarchIsAtk() || isGathering || isGoingToElement) return true;
  const wasJustTapped = team === logic().TappedTeam;
  return (isMoving || march.status === MarchStatus.AMBUSHES) && !wasJustTapped;
}

/** Lets the player choose a troop group for an order, and then continues the order. */
function chooseTeam(move: TeamMoveData): void {
  openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
    nFormationID: BattleType.COMBAT_TYPE_LS,
    nType: HeroState.RMAP,
    method: ({ nUID }: PlayerGroupsItemData) => {
      ResouMapData.CurrTeamUid = nUID;
      logic().MarchingTeamMove({ ...move, groupUid: nUID });
    },
  });
}

/** Sends a team to the target of an order, unless the order is impossible or the target may escape. */
function giveOrder(move: TeamMoveData, team: number | string): void {
  move.groupUid = team;
  if (isPrevented(move)) return;
  const isOnMap = !!marchOfTeam(team);
  const startArea = isOnMap ? null : ResouMapData.CanStartBirthPoint();
  move.areaId = startArea?.id ?? 0;
  // A tap on a team counts only for the next order.
  logic().TappedTeam = 0;

  // A moving march may escape. Only the treasure map has a request that checks this.
  const isKingWar = shownVariant() > 0;
  const target = move.aimsHeroUidStr ? ResouMapData.getMarchingDataByUid(move.aimsHeroUidStr) : null;
  const mayTargetEscape = !isKingWar && !!target?.getMarchIsOperational();
  if (target && move.isPrompt && mayTargetEscape) checkRoute(move, target);
  else logic().sendCollectOrHunt(move);
}

/** Whether an order is impossible: its team is in a city war, or the player lacks stamina. If so, notifies him. */
function isPrevented(move: TeamMoveData): boolean {
  const group = typeof move.groupUid === 'number' ? PlayerGroupsData.inst.getGroupsByUID(move.groupUid) : null;
  if (group?.nState === HeroState.CITY_WAR) {
    prompt(Text.TEAM_IN_CITY_WAR);
    return true;
  }
  const stamina = CharData.getBaseAttr(SysGameConfig.RMAP_POWER);
  const lacksStamina = costsStamina(move) && stamina < SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION;
  // In this window the player can get more stamina.
  if (lacksStamina) openPanel(PanelManageIdx.RMAP_SHOW_CHANGE);
  return lacksStamina;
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
 * Asks the server whether the team can catch its target. `recvCheckMarchRoute` continues the order in `RInfo`, so only one
 * request is allowed at a time.
 */
function checkRoute(move: TeamMoveData, target: MarchingClass): void {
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
  if (isSent) logic().RInfo = move;
}

/** Continues the order if the team can catch its target. Otherwise the player decides. */
export function recvCheckMarchRoute({
  follow: canCatch,
}: Reply<'ProtoQinHuangTreasure_TreasureCheckMarchRouteReq'>): void {
  const move = logic().RInfo;
  if (!move) return;
  logic().RInfo = null;
  // No further check or warning delays the order.
  Object.assign(move, { isPrompt: false, atkEscortProtective: false, godHeroAtk: false });
  const sendTeam = () => logic().MarchingTeamMove(move);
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
export function sendCollectOrHunt(move: TeamMoveData): void {
  if (!field.map) return;
  const { areaId: startAreaId, groupUid: team, aimsHeroUidStr: targetMarch } = move;
  const departsFromHome = startAreaId > 0;
  if (departsFromHome) QF_SoundManager.playOtherSound(DEPARTURE_SOUND);
  // An order on the map ends the group's automatic city war.
  const group = typeof team === 'number' ? PlayerGroupsData.inst.getGroupsByUID(team) : null;
  const isInAutomaticCityWar = group?.autoInfo.autoState === AutoState.CITY;
  if (isInAutomaticCityWar) ManageBasis.PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);

  const ownMarch = marchOfTeam(team);
  const element = targetMarch ? null : ResouMapData.getMapResDataToXY(move.aimsX, move.aimsY);
  const isSentHome = element?.type === AREA;
  const isAtHome = !ownMarch;
  if (isSentHome && isAtHome) return;
  if (element?.monsterHunterType && !isSentHome) {
    sendToHuntedMonster(move, element.index);
    return;
  }

  const { targetKey, cell } = targetOf(move);
  const target = targetKey ? ResouMapData.getMarchingDataByUid(targetKey) : null;
  const hasTargetDisappeared = !!targetKey && !target;
  if (hasTargetDisappeared) return;
  if (SysGameConfig.MAP_SHOW_DEBUG_INFO) {
    // Shows developers the route of the order.
    const start = startAreaId ? ResouMapData.getBirthStatus().get(startAreaId)?.pixelPoint : ownMarch?.CurrPos;
    if (start) field.map.showWay(start, cellCentre(cell.x, cell.y));
  }
  if (shownFamily() === Family.TREASURE) sendOverTreasureMap(move, target, cell);
  else sendOverKingMap(move, target, cell);
}

/**
 * Where an order sends a team: after a march (`targetKey`), or to a cell. If the boss of the treasure map is on the
 * cell, he is the target.
 */
function targetOf({ aimsX: x, aimsY: y, aimsHeroUidStr }: TeamMoveData): { targetKey: string; cell: Point } {
  if (aimsHeroUidStr) return { targetKey: aimsHeroUidStr, cell: { x, y } };
  const element = ResouMapData.getMapResDataToXY(x, y);
  const middleOfArea =
    element?.type === AREA ? ResouMapData.AreaInfo.get(shownVariant())?.get(`${element.id}${MIDDLE_CELL}`) : null;
  const cell = middleOfArea?.point ?? { x, y };
  const isTreasureMap = shownVariant() === TREASURE_VARIANT;
  const isBossThere =
    isTreasureMap && ResouMapData.getMarchingStation2(cell.x, cell.y)?.marchingType === MarchKind.BOSS;
  // An order to a march needs no cell.
  return isBossThere ? { targetKey: BOSS_KEY, cell: { x: 0, y: 0 } } : { targetKey: '', cell };
}

/**
 * Sends a team to a monster of the monster hunt. `monsterIndex`: position in the monster list of the player who has
 * found the monster.
 */
function sendToHuntedMonster(move: TeamMoveData, monsterIndex: number): void {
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
function sendOverTreasureMap(move: TeamMoveData, target: MarchingClass | null, { x, y }: Point): void {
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

/**
 * Sends a team over a map of the king war. It follows a moving march. It attacks a stationary march by going to its cell.
 */
function sendOverKingMap(move: TeamMoveData, target: MarchingClass | null, cell: Point): void {
  const isStationary = target?.status === MarchStatus.COLLECTS || target?.status === MarchStatus.STATIONED;
  const { x, y } = target ? target.aimsData.point : cell;
  const destination =
    target && !isStationary
      ? { followPlayerUid: BigInt(target.playerID), followHeroUidStr: target.heroUIdsStr }
      : { destinationCoordinateInfo: { X: x, Y: y } };
  sendForFamily(
    REQUEST_CODES.setOff,
    { ownHeroUidStr: String(move.groupUid), status: move.status, ...destination },
    { once: move.groupUid },
  );
}

/**
 * Places a new team on a cell of the king war map. `ownHeroUidStr`: key of its march. `marchRouteViewStr`: "hero,troop",
 * the figures that the march shows instead of its own; -1 for none.
 */
export function sendCreateCollectOrHunt(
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
