import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';
import { MessageBoxKind } from '../core/MessageBoxKind';

// Calls for new members in the world chat.

const { API } = Proto;
const E = GameEventType;
const CALL_FOR_RECRUITS_TEXT = 601494;
const RECRUIT_SHARE_SETTING = 1127020;
const RECRUIT_DAYS = 3;

/** Sends a recruitment message to the world chat channel. */
export function sendResetRecruit(): void {
  Requests.send(API.ProtoFaction_FactionRecruitReq, null, { once: true });
}

export function recvResetRecruit({ lastRecruitTime }: Reply<'ProtoFaction_FactionRecruitReq'>): void {
  LegionData.inst.m_nRecruitNextTime = num(lastRecruitTime);
  GameEventManager.event(E.LEGION_UPDATE);
}

/**
 * In the first days of a server, asks officers of a small legion once a day whether to send a recruitment message.
 * Returns whether the question was shown.
 */
export function popRecruitTip(): boolean {
  const { inst } = LegionData;
  const now = CharData.time;
  const key = inst.m_nID + SysGameConfig.GAME_STORAGE_LEGION_POPUP_RECRUIT;
  const lastAsked = Number(GameLocalStorage.getItem(key));
  const isNewServer = TimeUtil.getTimeDiffDay(CharData.OpenSeverTimeStamp, now) < RECRUIT_DAYS;
  const wasAskedToday = lastAsked && TimeUtil.isSameDay(lastAsked, now);
  if (!isNewServer || wasAskedToday || hasEnoughMembers()) return false;
  const maySendMessages = inst.factionJudge('worldInvite');
  const mayRecruitNow = maySendMessages && now > inst.legionRecruitTime;
  if (!mayRecruitNow) return false;
  GameLocalStorage.setItem(key, Math.floor(now));

  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById(CALL_FOR_RECRUITS_TEXT),
    // The question closes if another officer sends the message first.
    about: () => LegionData.inst.legionRecruitTime,
    okHandler: Callback.of(null, sendResetRecruit),
  });
  return true;
}

function hasEnoughMembers(): boolean {
  const { m_aryMember, levelRow } = LegionData.inst;
  const enoughShare = numberSetting(RECRUIT_SHARE_SETTING) / 1000;
  return m_aryMember.length >= Math.round(enoughShare * (levelRow?.max ?? 0));
}
