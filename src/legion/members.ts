import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { LegionBossData } from './LegionBossData';
import { LegionData } from './LegionData';
import { LegionMemberData } from './LegionMemberData';
import { reloadLegionActivities } from './legionActivities';

// Requests for the members of the player's legion: their list, and how a member leaves or is removed.

const { API } = Proto;
const E = GameEventType;

const DISMISS_LATER_TEXT = 601493;
const NOT_IN_CONTEST_TEXT = 601420;
const LEFT_LEGION_TEXT = 601812;

export function sendGetMember(): void {
  Requests.send(API.ProtoFaction_FactionGetMemberReq);
}

/** Takes over the list of members. If the player is not among them, he has been removed from the legion. */
export function recvGetMember({ members }: Reply<'ProtoFaction_FactionGetMemberReq'>): void {
  const { inst } = LegionData;
  inst.m_aryMember = members.map((info) => new LegionMemberData(info));
  const ownMember = inst.m_aryMember.find(({ m_nUID }) => m_nUID === CharData.playerUid);
  if (ownMember) inst.ownJob = ownMember.m_nJob;
  const hasWonPost = inst.m_nLegionMyMarkFlag;
  // The window with the members then shows the benefits of the new post.
  if (hasWonPost) GameEventManager.event(E.LEGION_MY_JOB_MARK_CHANGE);
  GameEventManager.event(E.LEGION_MEMBER);
  const wasRemoved = !ownMember;
  if (wasRemoved) clearLegion();
  // Updates the warning of attacks, which concerns only cities of the player's legion.
  ManageBasis.CityData.CityIsAtt();
}

/** Deletes the data of the legion after the player has left it, and closes the windows of its members. */
export function clearLegion(): void {
  LegionData.clearData();
  LegionBossData.inst.clearData();

  // Closes the windows that only members can open.
  const { PanelManage } = ManageBasis;
  for (const panel of PanelManage.showPanelArr.filter(({ panelID }) => PanelManage.getPanelData(panelID)?.isLegion))
    if (PanelManage.IsPanelShow(panel.panelID)) panel.closeWithPopups();

  // Removes the legion's rallies and the warnings of attacks from the cities.
  ManageBasis.CityData.ExitLegionCityUp();
  GameEventManager.event(E.LEGION_EXIT);
  prompt(LEFT_LEGION_TEXT);
}

export function sendExit(): void {
  Requests.send(API.ProtoFaction_FactionExitReq, null, { once: true });
}

/** Called after the player has left his legion, or if he must stay until `time`. */
export function recvExit({ time }: Reply<'ProtoFaction_FactionExitReq'>): void {
  const secondsLeft = num(time) - CharData.time;
  if (secondsLeft > 0) {
    prompt(Text.LEAVE_LATER, ComFunConfig.frameTime(secondsLeft));
    return;
  }
  clearLegion();
  reloadLegionActivities();
}

/** Removes a member from the legion. This is impossible while the legion takes part in a throne war. */
export function sendKickOut({ uid }: { uid: number }): void {
  const isInThroneWar = !!ManageBasis.classes.DynastyLogic.inst.getOwnData();
  if (isInThroneWar) prompt(NOT_IN_CONTEST_TEXT);
  else Requests.send(API.ProtoFaction_FactionKickFactionMemberReq, { playerUid: uid }, { once: uid });
}

/** Called after a member has been removed, or if he cannot be removed before `time`. */
export function recvKickOut({ time, playerUid }: Reply<'ProtoFaction_FactionKickFactionMemberReq'>): void {
  const secondsLeft = num(time) - CharData.time;
  if (secondsLeft > 0) {
    prompt(DISMISS_LATER_TEXT, ComFunConfig.frameTime(secondsLeft));
    return;
  }
  const { inst } = LegionData;
  const index = inst.m_aryMember.findIndex(({ m_nUID }) => m_nUID === num(playerUid));
  if (index < 0) return;
  inst.m_aryMember.splice(index, 1);
  GameEventManager.event(E.LEGION_MEMBER);
}
