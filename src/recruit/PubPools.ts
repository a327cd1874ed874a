/*
 * Works out which heroes and troops the draw pools can yield, keeps the player's wishes for them
 * and tells whether a choice is still missing. The rules come from `poolRules`, which is called
 * with the tables and a new snapshot from `player()`. The static and the instance methods share
 * one static `PubData`. The send methods only ask the server; the matching `recv` methods write
 * the reply into that record and then raise the events, so listeners find the new values.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CampData } from '../hero/CampData';
import { HeroData } from '../hero/HeroData';
import { Proto, type Reply } from '../proto/Proto';
import { WorldMapData } from '../worldmap/WorldMapData';
import {
  Choice,
  chosenFor,
  emptySlot,
  isHeroInPool,
  isTroopInPool,
  isTroopPool,
  openChoices,
  openSlots,
  POOL_KINDS,
  poolEntries,
  poolOfKind,
  type PoolPlayer,
  readWishes,
  type ShownRow,
  wishBoxes,
} from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;
const MAKE_WISHES = 702245;
const MAKE_TROOP_WISHES = 713061;
/**
 * Number of places reported for the senior pool even while fewer of them are open, see
 * `getWishHeroNumber`.
 */
const SLOTS_OF_SENIOR = 4;
/** The last place of the senior pool: whoever is chosen for it may wait. */
const LAST_SLOT = 3;
/**
 * Maps the quality of a troop to the box of wishes it belongs in: a troop of quality 5 goes into
 * box 8. Other qualities have no box.
 */
const FEATURED_BOXES: Record<number, number> = { 4: 7, 5: 8, 6: 9 };

let citiesOfHeroes: { rows: readonly ShownRow[]; cities: Map<number, number>; byHero: Map<number, ShownRow[]> } | null =
  null;

/** The senior pool by hero, as long as its table stays the same: lists ask for every hero. */
function seniorRows() {
  // The cache is compared by the identity of the array, so it is rebuilt only when the reader
  // hands out another array, not when a row is changed in place.
  const rows = TemplateReader.getTemplateArray(TemplateReader.RateShow);
  if (citiesOfHeroes?.rows === rows) return citiesOfHeroes;
  const cities = new Map<number, number>();
  const byHero = new Map<number, ShownRow[]>();
  for (const row of rows) {
    // An item reads "type:id:count"; the count is not needed here.
    const [type, id] = String(row.item).split(':').map(Number);
    if (Number(row.type) !== POOL_KINDS[PubTab.Senior] || type !== GameDataConfig.COST_TYPE_HERO) continue;
    // A hero can have several rows with different conditions, so all are kept in table order; one
    // fulfilled row is enough for `isShowHeroByRateShow`.
    byHero.set(id, [...(byHero.get(id) ?? []), row]);
    // If several rows of a hero name a city, the last one wins. Heroes without a city stay out of
    // the map, and `getHeroCityID` gives 0 for them.
    if (Number(row.cityId) > 0) cities.set(id, Number(row.cityId));
  }
  return (citiesOfHeroes = { rows, cities, byHero });
}

/** Who can be drawn, and whom the player wishes for. */
export class PubPools {
  protected static data = new PubData();

  get m_data(): PubData {
    return PubPools.data;
  }

  /**
   * Built anew for each question, so that the level and the cleared cities are current. `optional`
   * is the record's own array, not a copy: the rules must not change it.
   */
  static player(): PoolPlayer {
    const { recuitLv, m_aryOptionalHero } = PubPools.data;
    return {
      recruitLevel: recuitLv,
      clearedCities: WorldMapData.getMaxCityPid(),
      optional: m_aryOptionalHero,
      hasHero: (id) => !!HeroData.getHeroById(id),
      hasTroop: (id) => CampData.inst.getIsHadArmy(id),
    };
  }

  // Pools

  /** What a pool may yield, as reward entries. The hero of the running event joins his pool. */
  static getKuaku(kind = -1, season = -1): string[] {
    // -1 is the default for both the kind and the season, and for the kind it stands for all
    // pools, as the test of `joins` below shows.
    const list = poolEntries(poolTables(), PubPools.player(), kind, season).map(({ item }) => item);
    const featured = ActivityLogic.getActivityGodRecruitHeroID();
    const inSenior = [PlatformType.Tavo_Android_New, PlatformType.Tavo_Ios].includes(
      ManageBasis.SdkProcess?.platform as PlatformType,
    );
    // On the two platforms above the event's hero belongs to the senior pool, elsewhere to the
    // pool of the limited hero. A query for all pools includes him either way.
    const joins = kind === -1 || kind === POOL_KINDS[inSenior ? PubTab.Senior : PubTab.HERORECUIT];
    const entry = `${GameDataConfig.COST_TYPE_HERO}:${featured}:1`;
    // The comparison takes the whole text, count included. With hero 12 featured, an entry ending
    // in ":12:1" is added unless the same text is already listed; an id of 0 adds nothing.
    return joins && featured > 0 && !list.includes(entry) ? [...list, entry] : list;
  }

  /** The city that brings a hero into the senior pool. */
  static getHeroCityID(heroId: number): number {
    return seniorRows().cities.get(Number(heroId)) ?? 0;
  }

  static isArmyAddKaku(armyunlock: unknown, troop: number): boolean {
    return isTroopInPool(armyunlock, troop, poolTables(), PubPools.player());
  }

  static isHeroAddKaku(unlock: unknown, hero: number, cityId: unknown, lv: unknown): boolean {
    return isHeroInPool({ unlock, cityId, lv }, hero, PubPools.player());
  }

  /**
   * A hero whom the player has already chosen counts at once. Otherwise one of his senior rows
   * must hold for the player, and rows with `unlock` 4 are left out of that test.
   */
  static isShowHeroByRateShow(heroId: number): boolean {
    const player = PubPools.player();
    return (
      player.optional.includes(Number(heroId)) ||
      (seniorRows().byHero.get(Number(heroId)) ?? []).some(
        (row) => Number(row.unlock) !== 4 && isHeroInPool(row, heroId, player),
      )
    );
  }

  /**
   * Compares the grade with `potential`, while troops are compared by `quality`. An id without a
   * template gives NaN, which equals no grade, so it drops out.
   */
  static getHeroFromKaku(kind: number, grade: number, season = -1): number[] {
    return PubPools.unitsFrom(kind, season, GameDataConfig.COST_TYPE_HERO).filter(
      (id) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) === grade,
    );
  }

  static getArmyFromKaku(kind: number, grade: number): number[] {
    return PubPools.unitsFrom(kind, -1, GameDataConfig.COST_TYPE_ARMY).filter(
      (id) => Number(TemplateReader.getTemplateById(TemplateReader.ARMY, id)?.quality) === grade,
    );
  }

  /**
   * Splits each entry into numbers and keeps the ids of the wanted type, since heroes, troops and
   * items are mixed in one list and their ids mean something only together with the type.
   */
  private static unitsFrom(kind: number, season: number, wanted: number): number[] {
    return PubPools.getKuaku(kind, season)
      .map((item) => item.split(':').map(Number))
      .filter(([type]) => type === wanted)
      .map(([, id]) => id);
  }

  /** Heroes whom the player owns or holds souls of, the best first. */
  static getInnHero(): number[] {
    const rows = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
      (row) => HeroData.getHeroById(row.id) || ManageBasis.CharData.getResValue(row.needSoul) > 0,
    );
    // Sorting works in place, but `filter` has already made a new array, so the shared table keeps
    // its order.
    return rows.sort((a, b) => Number(b.potential) - Number(a.potential)).map(({ id }) => Number(id));
  }

  // Wishes

  static getWishKaku(tab: PubTab, choice: Choice = Choice.Chosen): Map<number, number[]> | null {
    // Null means that there are no boxes for this tab, and it is passed on to the caller. Only the
    // boxes of the senior troop pool are extended below.
    const boxes = wishBoxes(poolTables(), PubPools.player(), tab, choice);
    if (tab !== PubTab.Army_Senior || !boxes) return boxes;
    for (const troop of [
      ActivityLogic.getActivityGodRecruitArmyID(),
      ActivityLogic.getActivityTimelimitRecruitArmyID(),
    ]) {
      const box = FEATURED_BOXES[Number(TemplateReader.getTemplateById(TemplateReader.ARMY, troop)?.quality)];
      // The troops of both events join the box of their quality, unless they are in it. A new list
      // is set instead of pushing, so the list that came from the rules is not altered.
      if (box && !boxes.get(box)?.includes(troop)) boxes.set(box, [...(boxes.get(box) ?? []), troop]);
    }
    return boxes;
  }

  /**
   * The number of open places is measured by the total of the senior pool, whichever tab is asked
   * for.
   */
  static getOpenWishPosNumber(tab: PubTab = PubTab.Senior): number {
    return openSlots(
      tab,
      PubPools.data.getRecruitTotalValue(PubTab.Senior),
      String(TemplateReader.getGameConfig(Setting.WISH_TOTALS)),
    );
  }

  /**
   * The total at which this slot opens, read from the setting by position. A slot beyond the end
   * of the list gives 0.
   */
  static getOpenWishPosRecruitNumber(slot: number): number {
    return Number(splitList(TemplateReader.getGameConfig(Setting.WISH_TOTALS))[slot] ?? 0);
  }

  static getOpenWishNextOpenRecruitNumber(): number {
    // Looks at the first slot only: if it needs 30 and the total is 12, the result is 18. Once the
    // total is reached, it stays 0.
    return Math.max(PubPools.getOpenWishPosRecruitNumber(0) - PubPools.data.getRecruitTotalValue(PubTab.Senior), 0);
  }

  /** One place for each open slot; a wish that its boxes do not offer any more counts as none. The record itself stays as the server told it. */
  private static fittedWishes(tab: PubTab): number[] {
    const boxes = PubPools.getWishKaku(tab);
    const wishes = PubPools.data.m_mapWish.get(tab) ?? [];
    // A pair of slot and box: only this slot is checked against its box, the other wishes pass as
    // they are. Pools without a pair are not checked.
    const last = tab === PubTab.Senior ? [LAST_SLOT, 3] : tab === PubTab.Army_Senior ? [2, 9] : null;
    return Array.from({ length: PubPools.getOpenWishPosNumber(tab) }, (_, slot) => {
      const id = wishes[slot] ?? 0;
      // With four open places, wishes 11, 12, 13, 14 and a box 3 without 14, the senior pool gives
      // 11, 12, 13, 0. If there are no boxes at all, the checked slot also becomes 0.
      return id && slot === last?.[0] && !boxes?.get(last[1])?.includes(id) ? 0 : id;
    });
  }

  getWishHero(tab: PubTab): number[] {
    return PubPools.fittedWishes(tab);
  }

  getWishHeroStates(tab: PubTab): number[] {
    const states = this.m_data.m_mapWishState.get(tab) ?? [];
    // Cut and filled to the same length as the wishes, so that an index means the same slot in
    // both lists.
    return Array.from({ length: PubPools.getOpenWishPosNumber(tab) }, (_, slot) => states[slot] ?? 0);
  }

  getWishHeroNumber(tab: PubTab): number {
    return tab === PubTab.Senior ? SLOTS_OF_SENIOR : PubPools.getOpenWishPosNumber(tab);
  }

  getWishHeroId(tab: PubTab, slot: number): number {
    return this.getWishHero(tab)[slot] ?? 0;
  }

  getWishHeroState(tab: PubTab, slot: number): number {
    return this.getWishHeroStates(tab)[slot] ?? 0;
  }

  /** Whether the player has to choose before he can draw; then the window to do so opens. */
  static isOpenPubWish(tab: PubTab = PubTab.Senior, prompts = false): boolean {
    if (tab === PubTab.CROSS_SERVER || tab === PubTab.HERORECUIT) return false;
    const { data } = PubPools;
    // Open choices of a hero come before the wishes. With several candidates left the player must
    // pick one, so the wishes are not looked at yet.
    if (tab === PubTab.Senior && data.m_aryOptionalHero.length < PubPools.getOptionalValue()) {
      const left = poolTables().candidates.filter((id) => !data.m_aryOptionalHero.includes(id));
      if (left.length > 1) {
        openPanel(PanelManageIdx.PUB_WISH, { tab, strBoxType: 'sss' });
        return true;
      }
      // A single remaining candidate leaves nothing to decide, so he is requested without a
      // window. The check goes on at once, without waiting for the reply.
      if (left.length) PubPools.sendOptionalHero(left[0]);
    }
    if (!data.isWishOpen(tab)) return false;
    const wishes = PubPools.fittedWishes(tab);
    // Uses the fitted wishes instead of the record, so a wish that was dropped arrives here as 0.
    // A negative result means that no place needs a choice.
    const empty = emptySlot(wishes, wishes.length, tab, PubPools.getWishKaku(tab));
    if (empty < 0) return false;
    if (prompts) prompt(isTroopPool(tab) ? MAKE_TROOP_WISHES : MAKE_WISHES);
    if (empty < LAST_SLOT) openPanel(PanelManageIdx.PUB_WISH, { tab, isShowLineup: tab === PubTab.Senior });
    return true;
  }

  /**
   * Changes nothing locally: the new wishes appear when `recvWishReq` stores the reply.
   */
  static sendWishReq(tab: PubTab, wishHeroStr: string): boolean {
    return Requests.send(
      API.ProtoHero_HeroSetWishReq,
      { type: POOL_KINDS[tab], wishHeroStr },
      { once: POOL_KINDS[tab] },
    );
  }

  static recvWishReq({ type, wishHeroStr }: Reply<'ProtoHero_HeroSetWishReq'>): void {
    const tab = poolOfKind(type);
    // A kind that belongs to no tab is ignored, before anything is stored.
    if (tab === undefined) return;
    const wishes = readWishes(wishHeroStr);
    PubPools.data.m_mapWish.set(
      tab,
      wishes.map(({ id }) => id),
    );
    PubPools.data.m_mapWishState.set(
      tab,
      wishes.map(({ state }) => state),
    );
    // Must follow the storing of the wishes, because it reads the last senior wish from the
    // record.
    PubPools.updateOptionalData();
    GameEventManager.event(GameEventType.PUB_UPDATE);
  }

  // Heroes whom the player chooses for the senior pool, one at some recruit levels

  static getOptionalValue(): number {
    return openChoices(poolTables(), PubPools.player());
  }

  static changeOptionalHero(lv: number): number {
    return chosenFor(poolTables(), PubPools.player(), lv);
  }

  static isOptionalHero(heroId: number): boolean {
    return poolTables().candidates.includes(heroId);
  }

  /**
   * True for a candidate whom the player has not chosen yet; heroes who are no candidates are
   * never locked.
   */
  static isOptionalLock(heroId: number): boolean {
    return PubPools.isOptionalHero(heroId) && !PubPools.data.m_aryOptionalHero.includes(heroId);
  }

  static sendOptionalHero(heroDefId: number): boolean {
    return Requests.send(API.ProtoHero_HeroOptionalHeroReq, { heroDefId }, { once: true });
  }

  static recvOptionalHero({ heroDefId }: Reply<'ProtoHero_HeroOptionalHeroReq'>): void {
    const { m_aryOptionalHero: chosen } = PubPools.data;
    // A repeated reply must not add the hero twice, because `isOpenPubWish` compares the length of
    // this list with the number of open choices.
    if (!chosen.includes(heroDefId)) chosen.push(heroDefId);
    GameEventManager.event(GameEventType.PUB_OPTIONAL_HERO_UPDATE);
    GameEventManager.event(GameEventType.PUB_UPDATE);
  }

  /** Who wished for a candidate before there was a choice has made it. */
  static updateOptionalData(): void {
    const { m_aryOptionalHero: chosen, m_mapWish } = PubPools.data;
    const wished = m_mapWish.get(PubTab.Senior)?.[LAST_SLOT] ?? 0;
    // Acts only while nothing is chosen and a choice is open. If the last senior wish is a
    // candidate, he is requested as that choice; once the list has a hero, later wishes no longer
    // trigger this.
    if (!chosen.length && PubPools.getOptionalValue() > 0 && PubPools.isOptionalHero(wished))
      PubPools.sendOptionalHero(wished);
  }
}
