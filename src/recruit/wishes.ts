import { ActivityLogic } from '../activity/ActivityLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { getOptionalValue, sendOptionalHero, updateOptionalData } from './optionalHeroes';
import { poolPlayer } from './poolContents';
import {
  Choice,
  emptySlot,
  isTroopPool,
  openSlots,
  POOL_KINDS,
  poolOfKind,
  readWishes,
  wishBoxes,
  UnitGrade,
  BoxId,
  SSS_SLOT,
} from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

// The player's wishes: heroes or troop types that he prefers in a pool, one in each open slot. Draws are possible only
// when all wishes are made, so `isOpenPubWish` is called before each draw.

const { API } = Proto;
const MAKE_WISHES_TEXT = 702245;
const MAKE_TROOP_WISHES_TEXT = 713061;
/** Number of wish slots in the senior pool, including those that are still closed. */
const SENIOR_SLOTS = 4;
/** Boxes of the senior troop pool, by the `quality` of the troop types. */
const SENIOR_TROOP_BOXES: Record<number, number> = {
  [UnitGrade.S]: BoxId.SENIOR_TROOPS_S,
  [UnitGrade.SS]: BoxId.SENIOR_TROOPS_SS,
  [UnitGrade.SSS]: BoxId.SENIOR_TROOPS_SSS,
};

/** Slots for wishes of grade SSS, and the box with their candidates. */
const SSS_SLOTS: Partial<Record<PubTab, { slot: number; box: number }>> = {
  [PubTab.Senior]: { slot: SSS_SLOT, box: BoxId.SENIOR_SSS },
  [PubTab.Army_Senior]: { slot: 2, box: BoxId.SENIOR_TROOPS_SSS },
};

/**
 * Heroes or troop types that the player can wish for, by the id of their box (a box has those of one grade); null for a
 * pool without wishes. `choice` says what a box has in place of a hero whom the player chooses permanently.
 */
export function getWishKaku(tab: PubTab, choice: Choice = Choice.CHOSEN): Map<number, number[]> | null {
  const candidates = wishBoxes(poolTables(), poolPlayer(), tab, choice);
  if (tab === PubTab.Army_Senior && candidates) addFeaturedTroops(candidates);
  return candidates;
}

/** Adds the troop types that running events feature to their boxes in the senior troop pool. */
function addFeaturedTroops(candidates: Map<number, number[]>): void {
  const featuredTroops = [
    ActivityLogic.getActivityGodRecruitArmyID(),
    ActivityLogic.getActivityTimelimitRecruitArmyID(),
  ];
  for (const troop of featuredTroops) {
    const quality = Number(TemplateReader.getTemplateById(TemplateReader.ARMY, troop)?.quality);
    const box = SENIOR_TROOP_BOXES[quality];
    // The event does not run, or features no troop type that has a box.
    if (!box) continue;
    const troopsInBox = candidates.get(box) ?? [];
    if (!troopsInBox.includes(troop)) candidates.set(box, [...troopsInBox, troop]);
  }
}

export function getOpenWishPosNumber(tab: PubTab = PubTab.Senior): number {
  return openSlots(
    tab,
    PubData.current.getRecruitTotalValue(PubTab.Senior),
    TemplateReader.getGameConfig(Setting.WISH_TOTALS),
  );
}

/** Number of senior draws that opens a wish slot. */
export function getOpenWishPosRecruitNumber(slot: number): number {
  return Number(splitPlaces(TemplateReader.getGameConfig(Setting.WISH_TOTALS))[slot] ?? 0);
}

/** Number of senior draws left until the first wish slot opens. */
export function getOpenWishNextOpenRecruitNumber(): number {
  return Math.max(getOpenWishPosRecruitNumber(0) - PubData.current.getRecruitTotalValue(PubTab.Senior), 0);
}

/** The hero or troop type for which the player wishes in each open slot; 0 for none. */
export function getWishHero(tab: PubTab): number[] {
  const savedWishes = PubData.current.m_mapWish.get(tab) ?? [];
  const wishes = Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => savedWishes[slot] ?? 0);

  // An SSS wish that the player can no longer make does not count.
  const { slot: sssSlot = -1, box: sssBox = 0 } = SSS_SLOTS[tab] ?? {};
  const sssWish = wishes[sssSlot] ?? 0;
  if (sssWish > 0 && !getWishKaku(tab)?.get(sssBox)?.includes(sssWish)) wishes[sssSlot] = 0;
  return wishes;
}

export function getWishHeroStates(tab: PubTab): number[] {
  const states = PubData.current.m_mapWishState.get(tab) ?? [];
  return Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => states[slot] ?? 0);
}

/** Number of wish slots that are shown. The senior pool also shows its closed slots. */
export function getWishHeroNumber(tab: PubTab): number {
  return tab === PubTab.Senior ? SENIOR_SLOTS : getOpenWishPosNumber(tab);
}

export function getWishHeroId(tab: PubTab, slot: number): number {
  return getWishHero(tab)[slot] ?? 0;
}

export function getWishHeroState(tab: PubTab, slot: number): number {
  return getWishHeroStates(tab)[slot] ?? 0;
}

/**
 * Whether the player must choose a hero or make wishes before he can draw. If so, opens the window for it, unless only
 * the wish for an SSS hero is missing. With `prompts`, a message also asks for wishes.
 */
export function isOpenPubWish(tab: PubTab = PubTab.Senior, prompts = false): boolean {
  if (tab === PubTab.Senior && mustChooseHero()) {
    openPanel(PanelManageIdx.PUB_WISH, { tab, strBoxType: 'sss' });
    return true;
  }
  if (!PubData.current.isWishOpen(tab)) return false;

  const wishes = getWishHero(tab);
  // The first open slot in which the player can and must make a wish.
  const slotWithoutWish = emptySlot(wishes, wishes.length, tab, getWishKaku(tab));
  const areAllMade = slotWithoutWish < 0;
  if (areAllMade) return false;
  if (prompts) prompt(isTroopPool(tab) ? MAKE_TROOP_WISHES_TEXT : MAKE_WISHES_TEXT);
  // The SSS slot is the last one, so the player has made all other wishes.
  const isOnlySssMissing = slotWithoutWish === SSS_SLOT;
  if (!isOnlySssMissing) openPanel(PanelManageIdx.PUB_WISH, { tab, isShowLineup: tab === PubTab.Senior });
  return true;
}

/**
 * Whether the player must choose a hero permanently for the senior pool, because his recruit level allows another
 * choice. If only one candidate is left, chooses him without asking.
 */
function mustChooseHero(): boolean {
  const { m_aryOptionalHero: chosenHeroes } = PubData.current;
  const hasChoice = chosenHeroes.length < getOptionalValue();
  if (!hasChoice) return false;
  const candidates = poolTables().candidates.filter((id) => !chosenHeroes.includes(id));
  if (candidates.length === 1) sendOptionalHero(candidates[0]);
  return candidates.length > 1;
}

/** Asks the player to make wishes if he must do so before he can draw. Returns whether wishes are missing. */
export const askForMissingWishes = (tab: PubTab): boolean => isOpenPubWish(tab, true);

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
  // `PubWish` is notified only of the answer to its request. The server also sends wishes without a request.
  if (Requests.answered) GameEventManager.eventMsg(API.ProtoHero_HeroSetWishReq, reply);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}
