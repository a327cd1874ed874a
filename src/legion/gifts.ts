import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import type { SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { LegionData } from './LegionData';
import { LegionInteriorGiftData } from './LegionInteriorData';
import { rewardTexts } from './legionRecords';

// Gifts in the legion: one member brings a gift, and all others can open it.

const { API } = Proto;
const E = GameEventType;

const GIFT_BOXES_SETTING: SettingId = 601004;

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
