import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { NO_ANSWER, Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { Text } from '../core/texts';
import { openIfFree } from '../core/openWhenFree';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { sendActivetGetGiftNewInfo, sendGetInteriorHelpInfo } from './affairs';
import { sendFactionCrusadeCityGetCrusadeCityInfo } from './crusadeRequests';
import { isTFShowRedDot } from './crusades';
import { LegionBossLogic } from './LegionBossLogic';
import { LegionBossData } from './LegionBossData';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionMemberData } from './LegionMemberData';
import { reloadLegionActivities } from './legionActivities';
import { sendGetApplyList } from './joining';
import { sendDailyMission, sendGetFactionMission, sendGetPersonMissionInfo } from './legionTasks';
import { sendGetBarracksArmy } from './legionTroops';
import { AchievementOf } from '../tasks/TaskData';
import { isHarvestShowRedDot } from './levies';
import { sendGetPrestigeInfo } from './prestigeRequests';

// Requests for the player's own legion and its members. `updateLegion` receives new data of the legion, and then
// requests what these data do not contain. `clearLegion` deletes everything when the player has left the legion or was
// removed.

const { API } = Proto;
const E = GameEventType;
const DISMISS_LATER_TEXT = 601493;
const NOT_IN_CONTEST_TEXT = 601420;
const LEFT_LEGION_TEXT = 601812;

type Wire<Name extends string> = Messages[Extract<keyof Messages, `ProtoFaction.${Name}`>];

/** Owner of the event listeners. With it, the logout can remove all of them at once. */
const listener = {};

export function receiveLogin(): void {
  GameEventManager.on(E.EVERY_DAY_RESET, listener, reloadDailyData);
  GameEventManager.on(E.REQUEST_FAILED, listener, requestFailed);
  GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, listener, showNewJob);
}

/** Called when the player logs out. */
export function clearData(): void {
  GameEventManager.offAllCaller(listener);
  LegionData.AllLegionSimpleInfo = {};
  LegionData.m_nFactionLeaveNum = LegionData.HarvestTime = 0;
  LegionData.inst.shownMark = '';
}

/** Called when a new day begins: reloads the data whose daily limits begin anew. */
function reloadDailyData(): void {
  if (!LegionData.isHaveLegion()) return;
  sendUpdateInfo();
  Requests.send(API.ProtoFaction_FactionGetAllCityInfoReq);
  requestMissions();
  LegionBossLogic.sendFactionBossGetMainInfo();
}

/** Requests the missions of the legion and of the player, and the legion's prestige. */
function requestMissions(): void {
  sendGetFactionMission();
  sendGetPersonMissionInfo();
  sendGetPrestigeInfo();
}

/**
 * Restores the old flag after the server has refused the new one. After a lost connection the server sends the current
 * flag.
 */
function requestFailed(code: number, errno: number, flag: unknown): void {
  if (code !== API.ProtoFaction_FactionSetFlagReq || errno === NO_ANSWER) return;
  LegionData.inst.m_strFlagInfo = String(flag);
  GameEventManager.event(E.LEGION_INTERIOR_FLAG_UPDATE);
}

// Data of the player's own legion

export function sendUpdateInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetInfoReq, null, { once: true });
}

/** Called every second: reloads the legion when it may declare one more war, since the server does not send that. */
export function reloadDeclarations(): void {
  const { m_nDeclareWarNextTime: nextTime, m_nDeclareWarNumber: declarationsLeft, levelRow } = LegionData.inst;
  const mostDeclarations = levelRow?.declareWar ?? 0;
  const isNextDue = !!nextTime && nextTime < CharData.time;
  if (isNextDue && declarationsLeft < mostDeclarations) askWhenDue(API.ProtoFaction_FactionGetInfoReq, sendUpdateInfo);
}

export function recvGetInfo({ info, leaveNum }: Reply<'ProtoFaction_FactionGetInfoReq'>): void {
  LegionData.m_nFactionLeaveNum = leaveNum;
  if (info) updateLegion(info);
}

/** Takes over new data of the player's legion, also when he has just joined or left it. */
function updateLegion(info: Wire<'FactionInfo'>): void {
  const { inst } = LegionData;
  const previousLegion = inst.m_nID;
  const hasLeftLegion = previousLegion && !info.factionUid;
  if (hasLeftLegion) clearLegion();
  inst.init(info);
  GameEventManager.event(E.LEGION_GET_INFO);
  GameEventManager.event(E.LEGION_UPDATE);
  if (!LegionData.isHaveLegion()) return;

  // `FactionInfo` does not contain this.
  sendGetBarracksArmy();
  sendGetInteriorHelpInfo();
  sendDailyMission();
  if (inst.factionJudge('allowjoin')) sendGetApplyList();
  const hasJoinedLegion = inst.m_nID !== previousLegion;
  if (hasJoinedLegion) requestDataOfNewLegion();

  // Shows a new post of the player in the shortcuts of the main interface, and announces it.
  const hasNewPost = !!inst.m_nLegionMark;
  if (hasNewPost) GameEventManager.event(E.LEGION_JOB_MARK_CHANGE);
  showNewJob();
}

function requestDataOfNewLegion(): void {
  // At login the client sends these requests anyway.
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
  sendGetMember();
  sendActivetGetGiftNewInfo();
  sendFactionCrusadeCityGetCrusadeCityInfo();
  requestMissions();
}

/** Announces a new post once. Called every second, until the player is not disturbed by the window. */
function showNewJob(): void {
  // Both are texts that describe a change of the player's post, or empty.
  const { m_nLegionMark: lastChange, shownMark: announcedChange } = LegionData.inst;
  if (!lastChange) {
    // The same change can happen again, and is then announced again.
    LegionData.inst.shownMark = '';
    return;
  }
  if (lastChange === announcedChange) return;
  // The window opens over that of the legion, but over no other one.
  const isLegionOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LEGION_INFO_DLG);
  openIfFree(isLegionOpen ? 'urgent' : 'news', () => {
    LegionData.inst.shownMark = lastChange;
    openPanel(PanelManageIdx.LEGION_JOB_CHANGE);
  });
}

/** Founds a legion. `iconName` is its tag, `iconStr` its flag. */
export function sendCreate(name: string, iconName: string, iconStr: string): void {
  Requests.send(API.ProtoFaction_FactionCreateReq, { name, iconName, iconStr }, { once: true });
}

export function recvCreate({ info }: Reply<'ProtoFaction_FactionCreateReq'>): void {
  if (info) updateLegion(info);
  GameEventManager.event(E.LEGION_CREATE);
}

/** Requests the legion's power for the window that welcomes a new member. */
export function sendShowJoinInfo(): void {
  Requests.send(API.ProtoFaction_FactionShowJoinInfoReq, null, { once: true });
}

export function recvShowJoinInfo({ power }: Reply<'ProtoFaction_FactionShowJoinInfoReq'>): void {
  openPanel(PanelManageIdx.LEGION_JOIN_TIP, { tab: num(power) });
}

/** The player has read the welcome: the server does not ask to show it again. */
export function sendCloseJoinInfo(): void {
  Requests.send(API.ProtoFaction_FactionCloseJoinInfoReq);
}

// List of members, leaving the legion, and removing members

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
function clearLegion(): void {
  LegionData.clearData();
  LegionBossData.inst.clearData();

  // Closes the windows that only members can open.
  const { PanelManage } = ManageBasis;
  for (const panel of PanelManage.showPanelArr.filter(({ panelID }) => PanelManage.getPanelData(panelID)?.isLegion))
    if (PanelManage.IsPanelShow(panel.panelID)) panel.closeWithPopups();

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

// Red dots for the legion

/** Whether anything in the legion's window needs the player's attention. */
export function isShowRedDot(): boolean {
  return (
    LegionData.isHelpShowRedDot() ||
    LegionData.isApplyListShowRedDot() ||
    LegionBossData.IsShowRedPoint() ||
    LegionData.isSkillShowRedDot() ||
    LegionData.isTaskRaceShowRedDot() ||
    isHarvestShowRedDot() ||
    LegionData.isMemberShowRedDot() ||
    LegionData.isMissionShowRedDot() ||
    ManageBasis.TaskLogic.isShowRedDot_Achievement(AchievementOf.LEGION) ||
    isTFShowRedDot() ||
    LegionData.isLegionUpExpMullDot() !== LegionUpgrade.NOT_YET
  );
}

/** Updates the red dots of the tasks in the legion's window. */
export function updateTaskRedp(): void {
  GameEventManager.event(E.LEGION_TASK_UPDATE);
}
