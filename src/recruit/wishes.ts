import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { updateOptionalData } from './optionalHeroes';
import { openSlots, readWishes, SSS_SLOT, emptySlot, wishText } from './savedWishes';
import { POOL_KINDS, poolOfKind } from './poolRules';
import { BoxId } from './wishBoxes';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import { getWishKaku } from './wishCandidates';
import type { Draft } from './wishRules';

// The player's wishes: heroes or troop types that he prefers in a pool, one in each open slot. The slots of the senior
// pool open one after the other, each at a number of draws.

const { API } = Proto;
/** Number of wish slots in the senior pool, including those that are still closed. */
const SENIOR_SLOTS = 4;
const WISH_LEVEL = 701068;
/** Slots for wishes of grade SSS, and the box with their candidates. */
const SSS_SLOTS: Partial<Record<PubTab, { slot: number; box: number }>> = {
  [PubTab.Senior]: { slot: SSS_SLOT, box: BoxId.SENIOR_SSS },
  [PubTab.Army_Senior]: { slot: 2, box: BoxId.SENIOR_TROOPS_SSS },
};

// Open slots

/** Number of senior draws that opens a wish slot. */
export function getOpenWishPosRecruitNumber(slot: number): number {
  return Number(splitPlaces(TemplateReader.getGameConfig(Setting.WISH_TOTALS))[slot] ?? 0);
}

/** Number of senior draws left until the first wish slot opens. */
export function getOpenWishNextOpenRecruitNumber(): number {
  return Math.max(getOpenWishPosRecruitNumber(0) - PubData.current.getRecruitTotalValue(PubTab.Senior), 0);
}

/** Whether the player can make wishes. In the senior pool, he can only do so after a number of draws. */
export function isWishOpen(tab: PubTab): boolean {
  const isAlwaysOpen = tab === PubTab.God || tab >= PubTab.CROSS_SERVER;
  // `undefined` until the server has sent the number of draws.
  const seniorDraws = PubData.current.m_mapRecruitTotalValue.get(PubTab.Senior) ?? -1;
  return isAlwaysOpen || seniorDraws >= getOpenWishPosRecruitNumber(0);
}

/** Number of open slots. */
export function getOpenWishPosNumber(tab: PubTab = PubTab.Senior): number {
  const seniorDraws = PubData.current.getRecruitTotalValue(PubTab.Senior);
  return openSlots(tab, seniorDraws, TemplateReader.getGameConfig(Setting.WISH_TOTALS));
}

/** Number of wish slots that are shown. The senior pool also shows its closed slots. */
export function getWishHeroNumber(tab: PubTab): number {
  return tab === PubTab.Senior ? SENIOR_SLOTS : getOpenWishPosNumber(tab);
}

export function getWishLimitLv(): number {
  return numberSetting(WISH_LEVEL);
}

// Saved wishes

/** The hero or troop type for which the player wishes in each open slot; 0 for none. */
export function getWishHero(tab: PubTab): number[] {
  const savedWishes = PubData.current.m_mapWish.get(tab) ?? [];
  const wishes = Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => savedWishes[slot] ?? 0);

  const sssSlot = SSS_SLOTS[tab];
  const hasSssWish = !!sssSlot && wishes[sssSlot.slot] > 0;
  if (!hasSssWish) return wishes;
  // A wish of grade SSS counts only while its hero or troop type is still a candidate.
  const sssCandidates = getWishKaku(tab)?.get(sssSlot.box) ?? [];
  if (!sssCandidates.includes(wishes[sssSlot.slot])) wishes[sssSlot.slot] = 0;
  return wishes;
}

/** State of the wish in each open slot: 0 until the player has drawn the hero or troop type. */
export function getWishHeroStates(tab: PubTab): number[] {
  const states = PubData.current.m_mapWishState.get(tab) ?? [];
  return Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => states[slot] ?? 0);
}

export function getWishHeroId(tab: PubTab, slot: number): number {
  return getWishHero(tab)[slot] ?? 0;
}

export function getWishHeroState(tab: PubTab, slot: number): number {
  return getWishHeroStates(tab)[slot] ?? 0;
}

/** Saves the wishes "slot:id:state,…" of a pool. */
export function sendWishReq(tab: PubTab, wishHeroStr: string): boolean {
  const type = POOL_KINDS[tab];
  return Requests.send(API.ProtoHero_HeroSetWishReq, { type, wishHeroStr }, { once: type, context: wishHeroStr });
}

/** Receives the wishes of a pool, after the player has changed them and whenever a draw may have fulfilled one. */
export function recvWishReq(reply: Reply<'ProtoHero_HeroSetWishReq'>): void {
  const tab = poolOfKind(reply.type);
  if (tab === undefined) return;
  const wishes = readWishes(reply.wishHeroStr);
  const ids = wishes.map(({ id }) => id);
  const states = wishes.map(({ state }) => state);
  PubData.current.m_mapWish.set(tab, ids);
  PubData.current.m_mapWishState.set(tab, states);
  updateOptionalData();
  // `PubWish` is notified only of the reply to its request. The server also sends wishes without a request.
  if (Requests.answered) GameEventManager.eventMsg(API.ProtoHero_HeroSetWishReq, reply);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}

// Wishes that the player edits

/** `m_selectSSIdx` until the player has changed a wish. */
export const FIRST_SS_SLOT = 1;

/** A draft with the saved wishes. */
export const newDraft = (tab: PubTab): Draft => ({
  m_aryWishHero: getWishHero(tab),
  states: getWishHeroStates(tab),
  m_selectSSIdx: FIRST_SS_SLOT,
});

/** First open slot without a wish; -1 for none. */
export const firstEmptySlot = (tab: PubTab, { m_aryWishHero: wishes }: Draft): number =>
  emptySlot(wishes, wishes.length, tab, getWishKaku(tab));

/** Whether the wishes differ from those on the server. */
export function isChanged(tab: PubTab, { m_aryWishHero: wishes }: Draft): boolean {
  const savedWishes = getWishHero(tab);
  return wishes.some((id, slot) => id !== savedWishes[slot]);
}

export function sendWishes(tab: PubTab, { m_aryWishHero, states }: Draft): void {
  const wishes = m_aryWishHero.map((id, slot) => ({ id, state: states[slot] }));
  sendWishReq(tab, wishText(wishes));
}
