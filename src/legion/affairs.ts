import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { buildingName } from '../core/names';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SentTexts } from '../core/SentTexts';
import type { SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';
import { LegionInteriorGiftData, LegionInteriorHelpData } from './LegionInteriorData';
import { rewardTexts } from './legionRecords';

// Requests of the legion's overview: its journal, notice, flag and name, and two ways in which members help each other.
// A gift is brought by one member, and all others can open it. A request for help is a building or research project of
// a member, which others speed up; this earns them merit. `send…` sends a request. `recv…` stores the reply in
// `LegionData` and fires the event that redraws the windows.

const { API } = Proto;
const E = GameEventType;
const GIFT_BOXES_SETTING: SettingId = 601004;
const HELPED_TEXTS = { build: 601103, upgrade: 601104, research: 601105 } as const;

/** Gift boxes of the legion with their states, which the server sends in the order of the boxes. */
function giftStates(states: readonly number[]) {
  const boxes = splitList(TemplateReader.getGameConfig(GIFT_BOXES_SETTING)).map(Number);
  return states.map((itemValue, i) => ({ itemID: boxes[i] ?? 0, itemValue }));
}

/** Takes over the legion's journal, its gifts and its rank. */
export function recvInteriorInfo({ logs, states, giftLogs, rank }: Reply<'ProtoFaction_FactionInteriorInfoReq'>): void {
  const { inst } = LegionData;
  Object.assign(inst.m_sLegionInteriorData, {
    m_aryLog: logs,
    m_aryGiftState: giftStates(states),
    m_aryGiftLog: giftLogs,
  });
  inst.m_nLegionRank = rank;
  GameEventManager.event(E.LEGION_INTERIOR_UPDATE);
}

export function recvInteriorGift({ state, infos, logs }: Reply<'ProtoFaction_FactionInteriorGiftReq'>): void {
  showRewards(rewardTexts(infos));
  LegionData.inst.m_sLegionInteriorData.m_aryGiftLog = logs;
  recvInteriorGiftUpdate({ state });
}

export function recvInteriorGiftUpdate({ state }: Reply<'ProtoFaction_FactionInteriorGiftUpdateReq'>): void {
  LegionData.inst.m_sLegionInteriorData.m_aryGiftState = giftStates(state);
  GameEventManager.event(E.LEGION_INTERIOR_UPDATE);
}

export function sendActivetGetGiftNewInfo(): void {
  if (LegionData.isHaveLegion()) Requests.send(API.ProtoFaction_FactionGiftNewInfoReq);
}

/** Takes over the gifts that the player can open. Also called when a member has brought another one. */
export function recvActivetGetGiftNewInfo({ hasActs }: Reply<'ProtoFaction_FactionGiftNewInfoReq'>): void {
  LegionData.inst.m_sLegionHasActGift = hasActs.map((info) => new LegionInteriorGiftData(info));
  GameEventManager.event(E.LEGION_INTERIOR_GIFT);
}

export function sendActivetGetGiftNew(giftId: number, uid: number): void {
  Requests.send(API.ProtoFaction_FactionGetGiftNewReq, { giftId, uid }, { once: uid });
}

/** Shows what the player has found in a gift. */
export function recvActivetGetGiftNew({ hasActs, rewards }: Reply<'ProtoFaction_FactionGetGiftNewReq'>): void {
  LegionData.inst.m_sLegionNoActGift = [];
  showRewards(rewards);
  recvActivetGetGiftNewInfo({ hasActs, notActs: [] });
}

export function sendGetInteriorHelpInfo(): void {
  Requests.send(API.ProtoFaction_FactionGetHelpInfoReq);
}

/** Takes over the requests for help, and the merit that the player has earned by helping today. */
export function recvGetInteriorHelpInfo({ exploit, infos }: Reply<'ProtoFaction_FactionGetHelpInfoReq'>): void {
  Object.assign(LegionData.inst.m_sLegionInteriorData, {
    m_nHelpGongxun: exploit,
    m_aryHelp: infos.map((info) => new LegionInteriorHelpData(info)),
  });
  GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
}

/** Speeds up projects of other members. `done` is called when the server has confirmed it. */
export function sendInteriorHelp(helpId: number[], done: Callback | null = null): void {
  Requests.send(API.ProtoFaction_FactionHelpReq, { helpId }, { once: helpId.join(), context: done });
}

/** Removes the requests with which the player has helped. */
export function recvInteriorHelp({ exploit, helpId: helpedIds }: Reply<'ProtoFaction_FactionHelpReq'>): void {
  const { m_sLegionInteriorData: affairs } = LegionData.inst;
  const done = Requests.answered as Callback | null | undefined;
  done?.run();
  affairs.m_nHelpGongxun = exploit;
  affairs.m_aryHelp = affairs.m_aryHelp.filter(({ m_nHelpID }) => !helpedIds.includes(m_nHelpID));
  GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
}

/** Shows that other members have sped up a building or research project of the player. */
export function recvLegionHelpTip(tip: Reply<'ProtoFaction_FactionHelpTipReq'>): void {
  const { buildId, techId, buildLv, time: savedSeconds } = tip;
  if (buildId) {
    const isNewBuilding = !buildLv;
    prompt(isNewBuilding ? HELPED_TEXTS.build : HELPED_TEXTS.upgrade, savedSeconds, buildingName(buildId));
  } else if (techId) {
    const technology = TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techId);
    prompt(HELPED_TEXTS.research, savedSeconds, technology?.name);
  }
}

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
