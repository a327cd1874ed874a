import { AutoState } from '../../citywar/AutoState';
import { HeroState } from '../../citywar/HeroState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import type { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import * as tutorial from './fakeExpeditions';
import { isExpeditionDue } from '../tutorialDetails';
import type { MarchingClass } from './MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { OCCUPY_PLOT_ORDER, MarchStatus } from '../rules';
import { field, shownVariant } from '../shownMap';
import { MyFactionUid } from '../sides';
import type { TeamMoveData } from './TeamMoveData';
import { marchOfTeam } from './travel';
import { MONSTER } from '../elements/elementTypes';

// Orders to teams on the field maps: go to a cell, gather, hunt, or attack a march. On the treasure map a team is a
// troop group, and its uid is a number. In the king war a team is a march, and its uid is a text with the uids of its
// heroes.
//
// 1. `MarchingTeamMove` receives an order and finds the team for it. If the player must choose the team, his choice calls
//    `MarchingTeamMove` again, with the team in `groupUid`.
// 2. `giveOrder` checks whether the team can go. If the target is a moving march, `checkRoute` asks the server whether the
//    team can catch it. The reply (`recvCheckMarchRoute`) calls `MarchingTeamMove` again, now without this check.
// 3. `sendCollectOrHunt` sends the team.

const { API } = Proto;
/** `ResouMapLogic` imports this file, so this file cannot import the class. */
const logic = () => ManageBasis.classes.ResouMapLogic;
const MAY_NOT_CATCH_TEXT = 1128024;

/**
 * Handles taps on the map and orders from windows. A tap on a cell only requests the details of the cell. A tap on an
 * enemy march and an order from a window send a team.
 */
export function MarchingTeamMove(order: TeamMoveData): void {
  if (!field.map) return;
  const { isPrompt: isTapOnMap, aimsHeroUidStr: targetMarch, groupUid: teamInOrder } = order;
  const isTapOnCell = isTapOnMap && !targetMarch;
  if (isTapOnCell) return logic().askCell(order.aimsX, order.aimsY);
  // The first marches of the tutorial are simulated without the server.
  if (isExpeditionDue()) {
    const [firstGroup] = PlayerGroupsData.inst.getGroupsArray();
    return tutorial.GuideFakeExpedition(order.aimsX, order.aimsY, firstGroup?.RMapHeroUIDS ?? '');
  }
  if (teamInOrder) return giveOrder(order, teamInOrder);

  // Sends the team that the player has selected earlier. If there is none or it is busy, he chooses another one.
  const { CurrTeamUid: selectedTeam } = ResouMapData;
  const isKingWar = shownVariant() > 0;
  if (!selectedTeam && isKingWar) {
    // Troop groups cannot join the king war. If his side has no start area, the player can only watch.
    const whyNot = MyFactionUid() ? Text.NO_TARGET : Text.JOIN_LEGION_FIRST;
    prompt(ResouMapData.CanStartBirthPoint() ? Text.CHOOSE_TEAM_FIRST : whyNot);
    return;
  }
  // In the king war, no other team can be chosen.
  const canSendSelected = selectedTeam && (isKingWar || !isBusy(selectedTeam));
  if (canSendSelected) giveOrder(order, selectedTeam);
  else chooseTeam(order);
}

/** Whether a troop group already has something to do, so that the player is asked whether to send another one. */
function isBusy(team: number | string): boolean {
  const group = PlayerGroupsData.inst.getGroupsByUID(team);
  const isDispatchedAutomatically = group?.autoInfo.autoState === AutoState.RMAP;
  if (isDispatchedAutomatically) return true;
  const march = marchOfTeam(team);
  if (!march) return false;
  const isBeaten = march.HpPer <= 0;
  if (isBeaten || march.getMarchIsAtk()) return true;

  // The player has tapped this team on the map just now, to give it an order.
  const wasJustTapped = team === logic().TappedTeam;
  switch (march.status) {
    case MarchStatus.COLLECTS:
      return true;
    case MarchStatus.MOVES: {
      const isGoingToElement = !!march.aimsData.ResTM;
      return isGoingToElement || !wasJustTapped;
    }
    case MarchStatus.AMBUSHES:
      return !wasJustTapped;
    default:
      return false;
  }
}

/** Lets the player choose a troop group for an order, and then continues the order. */
function chooseTeam(order: TeamMoveData): void {
  openPanel(PanelManageIdx.COMMON_GROUP_DISPATCH, {
    nFormationID: BattleType.COMBAT_TYPE_LS,
    nType: HeroState.RMAP,
    method: ({ nUID }: PlayerGroupsItemData) => {
      ResouMapData.CurrTeamUid = nUID;
      logic().MarchingTeamMove({ ...order, groupUid: nUID });
    },
  });
}

/** Sends a team to the target of an order, unless the order is impossible or the target may escape. */
function giveOrder(order: TeamMoveData, team: number | string): void {
  // If the order is continued later, it must not look for a team again.
  order.groupUid = team;
  if (isInCityWar(team)) {
    prompt(Text.TEAM_IN_CITY_WAR);
    return;
  }
  const stamina = CharData.getBaseAttr(SysGameConfig.RMAP_POWER);
  if (costsStamina(order) && stamina < SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION) {
    // In this window the player can get more stamina.
    openPanel(PanelManageIdx.RMAP_SHOW_CHANGE);
    return;
  }

  // A team that is not on the map yet departs from a start area.
  const isOnMap = !!marchOfTeam(team);
  order.areaId = isOnMap ? 0 : (ResouMapData.CanStartBirthPoint()?.id ?? 0);
  // A tap on a team counts only for the next order.
  logic().TappedTeam = 0;

  // A moving march may escape. Only the treasure map has a request that checks this, and only an order by a tap on the map
  // waits for the reply.
  const { isPrompt: isTapOnMap, aimsHeroUidStr: targetMarch } = order;
  const isKingWar = shownVariant() > 0;
  const target = targetMarch ? ResouMapData.getMarchingDataByUid(targetMarch) : null;
  const mayEscape = !isKingWar && !!target?.getMarchIsOperational();
  if (target && isTapOnMap && mayEscape) checkRoute(order, target);
  else logic().sendCollectOrHunt(order);
}

/** Whether a team is a troop group that takes part in a city war. */
const isInCityWar = (team: number | string): boolean =>
  typeof team === 'number' && PlayerGroupsData.inst.getGroupsByUID(team)?.nState === HeroState.CITY_WAR;

/**
 * Whether an order costs stamina. Only attacks on ordinary monsters of the treasure map do. Taking the plot below a
 * monster costs none.
 */
function costsStamina(order: TeamMoveData): boolean {
  const isKingWar = shownVariant() > 0;
  const isAttackOnMarch = !!order.aimsHeroUidStr;
  const takesPlot = order.collectOrHuntType === OCCUPY_PLOT_ORDER;
  if (isKingWar || isAttackOnMarch || takesPlot) return false;
  const element = ResouMapData.getMapResDataToXY(order.aimsX, order.aimsY);
  return element?.type === MONSTER && !element.monsterHunterType && !element.isLimitedHero;
}

/**
 * Asks the server whether the team can catch its target. `recvCheckMarchRoute` continues the order in `RInfo`, so only one
 * request is allowed at a time.
 */
function checkRoute(order: TeamMoveData, target: MarchingClass): void {
  const isSent = Requests.send(
    API.ProtoQinHuangTreasure_TreasureCheckMarchRouteReq,
    {
      startAreaId: order.areaId,
      groupUid: Number(order.groupUid),
      otherPlayerUid: BigInt(target.playerID),
      otherHeroUidStr: order.aimsHeroUidStr,
    },
    { once: true },
  );
  if (isSent) logic().RInfo = order;
}

/** Continues the order if the team can catch its target. Otherwise the player decides. */
export function recvCheckMarchRoute({
  follow: canCatch,
}: Reply<'ProtoQinHuangTreasure_TreasureCheckMarchRouteReq'>): void {
  const order = logic().RInfo;
  if (!order) return;
  logic().RInfo = null;
  // Nothing else delays the order: it no longer counts as a tap on the map.
  Object.assign(order, { isPrompt: false, atkEscortProtective: false, godHeroAtk: false });
  const sendTeam = () => logic().MarchingTeamMove(order);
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
