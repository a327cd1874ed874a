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
import { Choice, emptySlot, isTroopPool, openSlots, POOL_KINDS, poolOfKind, readWishes, wishBoxes } from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;
const MAKE_WISHES_TEXT = 702245;
const MAKE_TROOP_WISHES_TEXT = 713061;
const SLOTS_OF_SENIOR = 4;
const FEATURED_BOXES: Record<number, number> = { 4: 7, 5: 8, 6: 9 };

/** Index of the senior pool's wish slot for an SSS hero. */
const LAST_SLOT = 3;

export function getWishKaku(tab: PubTab, choice: Choice = Choice.Chosen): Map<number, number[]> | null {
  const boxes = wishBoxes(poolTables(), poolPlayer(), tab, choice);
  if (tab !== PubTab.Army_Senior || !boxes) return boxes;
  for (const troop of [
    ActivityLogic.getActivityGodRecruitArmyID(),
    ActivityLogic.getActivityTimelimitRecruitArmyID(),
  ]) {
    const box = FEATURED_BOXES[Number(TemplateReader.getTemplateById(TemplateReader.ARMY, troop)?.quality)];
    if (box && !boxes.get(box)?.includes(troop)) boxes.set(box, [...(boxes.get(box) ?? []), troop]);
  }
  return boxes;
}

export function getOpenWishPosNumber(tab: PubTab = PubTab.Senior): number {
  return openSlots(
    tab,
    PubData.current.getRecruitTotalValue(PubTab.Senior),
    TemplateReader.getGameConfig(Setting.WISH_TOTALS),
  );
}

export function getOpenWishPosRecruitNumber(slot: number): number {
  return Number(splitPlaces(TemplateReader.getGameConfig(Setting.WISH_TOTALS))[slot] ?? 0);
}

export function getOpenWishNextOpenRecruitNumber(): number {
  return Math.max(getOpenWishPosRecruitNumber(0) - PubData.current.getRecruitTotalValue(PubTab.Senior), 0);
}

/** Wish in each open slot; 0 for none. An SSS wish that is no longer among the candidates also counts as 0. */
export function getWishHero(tab: PubTab): number[] {
  const boxes = getWishKaku(tab);
  const wishes = PubData.current.m_mapWish.get(tab) ?? [];
  const last = tab === PubTab.Senior ? [LAST_SLOT, 3] : tab === PubTab.Army_Senior ? [2, 9] : null;
  return Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => {
    const id = wishes[slot] ?? 0;
    return id && slot === last?.[0] && !boxes?.get(last[1])?.includes(id) ? 0 : id;
  });
}

export function getWishHeroStates(tab: PubTab): number[] {
  const states = PubData.current.m_mapWishState.get(tab) ?? [];
  return Array.from({ length: getOpenWishPosNumber(tab) }, (_, slot) => states[slot] ?? 0);
}

export function getWishHeroNumber(tab: PubTab): number {
  return tab === PubTab.Senior ? SLOTS_OF_SENIOR : getOpenWishPosNumber(tab);
}

export function getWishHeroId(tab: PubTab, slot: number): number {
  return getWishHero(tab)[slot] ?? 0;
}

export function getWishHeroState(tab: PubTab, slot: number): number {
  return getWishHeroStates(tab)[slot] ?? 0;
}

/**
 * Whether the player must choose a hero or select wishes before he can draw. If so, opens the window for it, unless
 * only the SSS slot of the senior pool is empty.
 */
export function isOpenPubWish(tab: PubTab = PubTab.Senior, prompts = false): boolean {
  if (tab === PubTab.CROSS_SERVER || tab === PubTab.HERORECUIT) return false;
  const data = PubData.current;
  if (tab === PubTab.Senior && data.m_aryOptionalHero.length < getOptionalValue()) {
    const left = poolTables().candidates.filter((id) => !data.m_aryOptionalHero.includes(id));
    if (left.length > 1) {
      openPanel(PanelManageIdx.PUB_WISH, { tab, strBoxType: 'sss' });
      return true;
    }
    if (left.length) sendOptionalHero(left[0]);
  }
  if (!data.isWishOpen(tab)) return false;
  const wishes = getWishHero(tab);
  const empty = emptySlot(wishes, wishes.length, tab, getWishKaku(tab));
  if (empty < 0) return false;
  if (prompts) prompt(isTroopPool(tab) ? MAKE_TROOP_WISHES_TEXT : MAKE_WISHES_TEXT);
  if (empty < LAST_SLOT) openPanel(PanelManageIdx.PUB_WISH, { tab, isShowLineup: tab === PubTab.Senior });
  return true;
}

export function sendWishReq(tab: PubTab, wishHeroStr: string): boolean {
  const type = POOL_KINDS[tab];
  return Requests.send(API.ProtoHero_HeroSetWishReq, { type, wishHeroStr }, { once: type, context: wishHeroStr });
}

export function recvWishReq(reply: Reply<'ProtoHero_HeroSetWishReq'>): void {
  const { type, wishHeroStr } = reply;
  const tab = poolOfKind(type);
  if (tab === undefined) return;
  const wishes = readWishes(wishHeroStr);
  PubData.current.m_mapWish.set(
    tab,
    wishes.map(({ id }) => id),
  );
  PubData.current.m_mapWishState.set(
    tab,
    wishes.map(({ state }) => state),
  );
  updateOptionalData();
  // `PubWish` is notified only of the answer to its request. The server also sends wishes without a request.
  if (Requests.answered) GameEventManager.eventMsg(API.ProtoHero_HeroSetWishReq, reply);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}
