import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import { Proto, type Reply } from '../proto/Proto';
import { LegionData } from './LegionData';

// Requests that change the legion's notice, its flag and its name.

const { API } = Proto;
const E = GameEventType;
/** A notice written by the player, together with the notice that he had read before. */
export interface WrittenNotice {
  notice: string;
  read: string;
}

/** Sends a new notice. `place` is the key under which it is kept until the server has confirmed it. */
export function sendInteriorNotice(written: WrittenNotice, place: string): void {
  SentTexts.send(API.ProtoFaction_FactionSetNoticeReq, { notice: written.notice }, { place, text: written });
}

export function recvInteriorNotice({ notice }: Reply<'ProtoFaction_FactionSetNoticeReq'>): void {
  LegionData.inst.m_strNotice = notice;
  GameEventManager.event(E.LEGION_INTERIOR_NOTICE_UPDATE);
  SentTexts.confirmSent();
}

/** `before` is the old flag, which is restored if the server refuses. */
export function sendInteriorFlag(iconStr: string, before = LegionData.inst.m_strFlagInfo): void {
  Requests.send(API.ProtoFaction_FactionSetFlagReq, { iconStr }, { once: true, context: before });
}

export function sendInteriorRename(name: string, iconName: string): void {
  Requests.send(API.ProtoFaction_FactionRenameReq, { name, iconName }, { once: true });
}

export function recvInteriorRename({ name, iconName }: Reply<'ProtoFaction_FactionRenameReq'>): void {
  Object.assign(LegionData.inst, { m_strName: name, m_strFlagName: iconName });
  GameEventManager.event(E.LEGION_INTERIOR_RENAME_UPDATE);
}
