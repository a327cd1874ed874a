import { askWhenDue } from '../core/askWhenDue';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { NO_ANSWER, Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { sendFactionCrusadeCityGetCrusadeCityInfo } from './crusadeRequests';
import { LegionBossLogic } from './LegionBossLogic';
import { LegionData } from './LegionData';
import { sendGetApplyList } from './joining';
import { sendDailyMission, sendGetFactionMission } from './legionTasks';
import { sendGetBarracksArmy } from './legionTroops';
import { sendGetPrestigeInfo } from './prestigeRequests';
import { clearLegion, sendGetMember } from './members';
import { showNewJob } from './newPost';
import { sendActivetGetGiftNewInfo } from './gifts';
import { sendGetInteriorHelpInfo } from './help';
import { sendGetPersonMissionInfo } from './personMissionRequests';

// Requests for the player's own legion. `updateLegion` receives new data of the legion, and then requests what these data do
// not contain.

const { API } = Proto;
const E = GameEventType;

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
  // Before `init`, which stores the new legion.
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
  const mayAdmitMembers = inst.factionJudge('allowjoin');
  if (mayAdmitMembers) sendGetApplyList();
  const hasJoinedLegion = inst.m_nID !== previousLegion;
  // At login the client sends these requests anyway.
  const isLoggingIn = ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN;
  if (hasJoinedLegion && !isLoggingIn) {
    sendGetMember();
    sendActivetGetGiftNewInfo();
    sendFactionCrusadeCityGetCrusadeCityInfo();
    requestMissions();
  }

  // Shows a new post of the player in the shortcuts of the main interface, and announces it.
  const hasNewPost = !!inst.m_nLegionMark;
  if (hasNewPost) GameEventManager.event(E.LEGION_JOB_MARK_CHANGE);
  showNewJob();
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
