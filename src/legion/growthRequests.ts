import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';
import { LegionSkillData } from './LegionSkillData';

// Requests that raise the legion: donations to its skills, the lock of a skill, and the next level with its missions.

const { API } = Proto;
const E = GameEventType;
const SKILL_LOCKED_TEXT = 601080;
const SKILL_UNLOCKED_TEXT = 601081;

/** Takes over the new state of some skills. */
function recvSkills({ infos }: Reply<'ProtoFaction_FactionSetSkillStateReq'>): void {
  const { inst } = LegionData;
  for (const info of infos) {
    const existing = inst.getSkillData(info.skillId);
    if (existing) existing.update(info);
    else inst.m_aryLegionSkill.push(new LegionSkillData(info));
  }
  GameEventManager.event(E.LEGION_SKILL_UPDATE);
}

/** Locks a skill against donations (`state` 0) or unlocks it (1). */
export function sendSetSkillState({ id, state }: { id: number; state: 0 | 1 }): void {
  Requests.send(
    API.ProtoFaction_FactionSetSkillStateReq,
    { skillId: id, skillState: state },
    { once: id, context: state ? SKILL_UNLOCKED_TEXT : SKILL_LOCKED_TEXT },
  );
}

/** The server also sends this reply when another member has locked or unlocked a skill. Then no message is shown. */
export function recvSetSkillState(reply: Reply<'ProtoFaction_FactionSetSkillStateReq'>): void {
  const doneText = Requests.answered as typeof SKILL_LOCKED_TEXT | typeof SKILL_UNLOCKED_TEXT | undefined;
  recvSkills(reply);
  const skill = LegionData.inst.getSkillData(reply.infos[0]?.skillId);
  if (doneText) prompt(doneText, skill?.m_temSkill?.name);
}

/** `type`: which of the three donations in `LegionSkillLevelup` is made, 1 to 3. */
export function sendSetSkillDonate({ id, type }: { id: number; type: number }, done: Callback | null = null): void {
  Requests.send(API.ProtoFaction_FactionDonateSkillReq, { skillId: id, type }, { once: true, context: done });
}

export function recvSkillDonate({ infos, exploit }: Reply<'ProtoFaction_FactionDonateSkillReq'>): void {
  LegionData.inst.m_nOwnGongXun = exploit;
  const done = Requests.answered as Callback | null | undefined;
  done?.run();
  recvSkills({ infos });
}

export function sendGetSkillLog(skillId: number): void {
  Requests.send(API.ProtoFaction_FactionGetSkillLogReq, { skillId });
}

/** Replaces the log of one skill. */
export function recvGetSkillLog({ info }: Reply<'ProtoFaction_FactionGetSkillLogReq'>): void {
  const skill = info && LegionData.inst.getSkillData(info.skillId);
  if (skill) {
    skill.m_aryLog = [];
    skill.update(info);
  }
  GameEventManager.event(E.LEGION_SKILL_LOG_UPDATE);
}

/** Raises the legion's level. */
export function sendFactionUpLv(): void {
  Requests.send(API.ProtoFaction_FactionManualUpgradeReq, null, { once: true });
}

export function recvFactionUpLv(reply: Reply<'ProtoFaction_FactionManualUpgradeReq'>): void {
  GameEventManager.eventMsg(API.ProtoFaction_FactionManualUpgradeReq, reply);
  GameEventManager.event(E.LEGION_LVUP_UPDATE);
  openPanel(PanelManageIdx.LEGION_UP_LEVEL_INFO);
}

export function sendGetFactionLvMission(): void {
  Requests.send(API.ProtoFaction_FactionGetLvMissionReq);
}

/** Takes over the missions for the next legion level. */
export function recvGetFactionLvMission(reply: Reply<'ProtoFaction_FactionGetLvMissionReq'>): void {
  LegionData.inst.m_aryLegionMissionGetLv = reply.missions.map(({ id, reachNum, state }) => ({
    id,
    reachNum: num(reachNum),
    state,
  }));
  GameEventManager.eventMsg(API.ProtoFaction_FactionGetLvMissionReq, reply);
}
