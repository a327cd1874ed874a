import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay, costCount } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { num } from '../../core/num';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import type { ArmyClassData } from '../troops/ArmyClassData';
import { siteBonus } from './siteBonus';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import type { HeroDataClass } from '../heroes/HeroDataClass';
import { grantFactor, nextStep, stepKey, tacticOf, siteId } from './tacticRules';

export type TacticalInfo = Messages['ProtoTactical.TacticalInfo'];
export type MethodRow = RowOf<typeof TemplateReader.METHOD>;
export type StepRow = RowOf<typeof TemplateReader.METHOD_ITEM>;
export type Unit = HeroDataClass | ArmyClassData;
/** An attribute that a tactic gives for the hero or troop type on one of its sites (positions for one unit). */
export interface TacticalGrant {
  name: string;
  Per: number;
  base: number;
  type?: string;
}

/** Types of tactics: those for heroes, and those for troops. */
export const HEROES = 1;
export const TROOPS = 2;
/** Argument `kind` of `TacticalData.isShowRedP`. */
export const ALL_TACTICS = 0;
export const ONE_TACTIC = 1;
const SITE_NUMBERS = [1, 2, 3, 4, 5];
/** Key in the local storage: locked sites whose price the player has seen. */
export const SEEN_SITES = 'TacticalRedUnlockPoint';

/**
 * The hero or troop type on one site (position) of a tactic, the conditions of the site that it meets, and its bonus.
 */
export class TacticalProp {
  _id = 0;
  Uid = 0;
  data?: Unit;
  TempInfo?: object;
  aryCondition?: number[];
  countNum?: number;
  basePercent?: number;
}

/** The player's tactics: formations whose sites give attributes for the heroes or troops on them. */
export class TacticalData {
  private static _inst: TacticalData | null = null;

  static get inst(): TacticalData {
    return (TacticalData._inst ??= new TacticalData());
  }

  aryTactical: MethodRow[] = [];
  /** The unlocked tactics by id. */
  MapTactical: Record<string, TacticalInfo> = {};
  /** The site of each hero and of each troop type, by uid. */
  MapHero: Record<string, number> = {};
  MapArmy: Record<string, number> = {};
  MapProp: Record<string, Record<string, TacticalProp>> = {};
  /** The tactic as it was before its last upgrade. */
  oldTacticalData: TacticalInfo | undefined;
  /** Conditions and bonuses of the site for which `sortHero` and `sortArmy` compare units. */
  arySortBan: string[] = [];
  arySortBanAddition: number[] = [];

  init({ infos }: { infos: readonly TacticalInfo[] }): void {
    this.clearData();
    this.initAryTactical();
    for (const info of infos) this.MapTactical[info.tid] = info;
    this.updateHero();
    this.sortTactical();
  }

  update(info: TacticalInfo): void {
    this.MapTactical[info.tid] = info;
    this.updateHero();
    this.sortTactical();
  }

  clearData(): void {
    this.MapHero = {};
    this.MapArmy = {};
    this.MapProp = {};
    this.MapTactical = {};
  }

  static backTacticalData(tid: number): void {
    TacticalData.inst.oldTacticalData = TacticalData.inst.MapTactical[tid];
  }

  static eventQualityUp(this: void): void {
    TacticalData.inst.updateHero();
  }

  static eventHeroUpStar(this: void): void {
    TacticalData.inst.updateHero();
  }

  // Lists of tactics

  /** Collects the tactics of each type: those that are open to the player, and the first one that is not open yet. */
  initAryTactical(): void {
    this.aryTactical = [];
    for (const type of [HEROES, TROOPS]) {
      const tactics = TemplateReader.getTemplateByTextField(TemplateReader.METHOD, 'type', type).filter(isTactic);
      const openCount = tactics.findIndex((tactic) => !isOpen(tactic));
      const areAllOpen = openCount < 0;
      this.aryTactical.push(...(areAllOpen ? tactics : tactics.slice(0, openCount + 1)));
    }
  }

  /** Sorts unlocked tactics before locked ones. */
  sortTactical(): void {
    const unlocked = this.aryTactical.filter((row) => this.getTIsAct(row.id));
    this.aryTactical = [...unlocked, ...this.aryTactical.filter((row) => !unlocked.includes(row))];
  }

  getTIsAct(tid: number): boolean {
    return !!this.MapTactical[tid];
  }

  getAryTacticalByType(type: number): MethodRow[] {
    return this.aryTactical.filter((row) => row.type === type);
  }

  // Units on the sites of tactics

  /**
   * Stores on which site (position) of the tactics each unit is, and its bonus there. Called when tactics, or stars and
   * quality of units, have changed.
   */
  updateHero(): void {
    for (const { tid, siteInfos } of Object.values(this.MapTactical)) {
      const type = Number(methodRow(tid)?.type);
      const siteByUid = this.siteByUnit(type);
      for (const [key, { uid }] of Object.entries(siteInfos)) {
        const site = Number(key);
        siteByUid[String(uid)] = site;
        this.updateConditon(type, site, num(uid));
      }
    }
  }

  /** The site of each hero (`HEROES`) or of each troop type (`TROOPS`), by uid. */
  siteByUnit(type: number): Record<string, number> {
    return type === HEROES ? this.MapHero : this.MapArmy;
  }

  /**
   * Stores the unit on a site (position) with the conditions that it meets there, and its bonus. `uid` is 0 for an
   * empty site.
   */
  updateConditon(type: number, site: number, uid: number): void {
    const unit = uid > 0 ? unitOf(type, uid) : undefined;
    const table = type === HEROES ? TemplateReader.HERO : TemplateReader.ARMY;
    const unitOnSite = unit && {
      data: unit,
      TempInfo: TemplateReader.getTemplateById<string>(table, unit.id),
      ...bonusOnSite(site, unit, type),
    };
    const sitesOfTactic = (this.MapProp[tacticOf(site)] ??= {});
    sitesOfTactic[site] = Object.assign(new TacticalProp(), { _id: site, Uid: uid, ...unitOnSite });
  }

  getBanCondition(site: number): TacticalProp | null {
    return this.MapProp[tacticOf(site)]?.[site] ?? null;
  }

  // Attributes that the sites of tactics give

  /**
   * Attributes that a site (position for one unit) of a tactic gives. The bonus of the unit there and the level of the
   * tactic (`record`) raise the values of the table. A preview for a unit that is not there yet has no `record`.
   */
  static getAryProp(
    attributesText: string,
    { basePercent: unitBonus = 0 }: { basePercent?: number },
    record: TacticalInfo | null = null,
    site = 0,
  ): TacticalGrant[] {
    const isSiteEmpty = !!record && !(num(record.siteInfos[site]?.uid) > 0);
    if (isSiteEmpty) return [];
    const levelBonus = record ? (findStep(stepKey(record))?.addition ?? 0) : 0;
    return raisedAttributes(attributesText, grantFactor(unitBonus, levelBonus));
  }

  /** Sums up the attributes of all sites (positions) of a tactic, also of another player. */
  static getAryPropByTactical(record: TacticalInfo | null | undefined): TacticalGrant[] {
    if (!record) return [];
    const grants = SITE_NUMBERS.flatMap((siteNumber) => grantsOfSite(record, siteId(record.tid, siteNumber)));
    return addUp(grants);
  }

  // Sorting of units for a site: free units first, then the highest bonus, then the highest quality

  static sortHero(this: void, a: HeroDataClass, b: HeroDataClass): number {
    return compare(a, b, TacticalData.inst.MapHero, HEROES, (hero) =>
      Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.potential),
    );
  }

  static sortArmy(this: void, a: ArmyClassData, b: ArmyClassData): number {
    return compare(a, b, TacticalData.inst.MapArmy, TROOPS, (troop) => troop.quality);
  }

  /** Sorts units for a site, the best first. */
  candidates(site: number, units: readonly Unit[]): Unit[] {
    const { bans, additions } = conditions(site);
    this.arySortBan = bans;
    this.arySortBanAddition = additions;
    const order = Number(methodRow(site)?.type) === HEROES ? TacticalData.sortHero : TacticalData.sortArmy;
    return [...units].sort(order as (a: Unit, b: Unit) => number);
  }

  // Red dots

  /** Whether tactics show a red dot. `kind`: 0 checks all tactics, 1 the tactic `tid`, 2 the site `site`. */
  static isShowRedP(kind: number, tid = 0, site = 0): boolean {
    const { inst } = TacticalData;
    if (kind === ALL_TACTICS) return inst.aryTactical.some((row) => inst.hasRedDot(row));
    const record = inst.MapTactical[tid];
    if (!record) return false;
    return kind === ONE_TACTIC ? inst.isHaveRedByT(record) : inst.isHaveRedByPos(site);
  }

  getRedPByType(type: number): boolean {
    return this.getAryTacticalByType(type).some((row) => this.hasRedDot(row));
  }

  private hasRedDot(row: MethodRow): boolean {
    const record = this.MapTactical[row.id];
    return isOpen(row) && (record ? this.isHaveRedByT(record) : canPay(row.cost));
  }

  /** Whether the player can improve an unlocked tactic: upgrade it, unlock a site, or put a better unit on a site. */
  isHaveRedByT(record: TacticalInfo): boolean {
    const row = methodRow(record.tid);
    if (!row || !isOpen(row)) return false;
    return (
      this.isCanUpgreate(record) ||
      this.isCanActPos(record) ||
      Object.keys(record.siteInfos).some((site) => this.isHaveRedByPos(Number(site)))
    );
  }

  isCanUpgreate(record: TacticalInfo): boolean {
    const row = methodRow(record.tid);
    const next = nextStep(record, findStep)?.row;
    return !!row && isOpen(row) && !!next && canPay(next.upCost);
  }

  /** Whether the player can unlock a further site. Sites open one after the other, with his level. */
  isCanActPos(record: TacticalInfo): boolean {
    for (const siteNumber of SITE_NUMBERS) {
      const site = siteId(record.tid, siteNumber);
      const row = methodRow(site);
      if (!row || !isOpen(row)) return false;
      if (this.isCanActPosByPos(site)) return true;
    }
    return false;
  }

  /** Whether the player can pay for a locked site whose price he has not seen yet. */
  isCanActPosByPos(site: number): boolean {
    const row = methodRow(site);
    const seenSites = GameLocalStorage.getJSON<number[]>(SEEN_SITES) ?? [];
    const isLocked = !this.MapTactical[tacticOf(site)]?.siteInfos[site];
    return !!row && isOpen(row) && isLocked && !seenSites.includes(site) && canPay(row.cost);
  }

  /**
   * Whether a site (position) of a tactic has a red dot: a hero or troop type that is on no site yet could fill it, or
   * would give a higher bonus than the one there.
   */
  isHaveRedByPos(site: number): boolean {
    const siteInfo = this.MapTactical[tacticOf(site)]?.siteInfos[site];
    if (!siteInfo) return false;
    const type = Number(methodRow(site)?.type);
    const freeUnits = this.freeUnitsOf(type);
    const uid = num(siteInfo.uid);
    if (!uid) return freeUnits.length > 0;
    const presentUnit = unitOf(type, uid);
    const presentBonus = presentUnit ? bonusOnSite(site, presentUnit, type).basePercent : 0;
    const { bans: siteConditions, additions: bonuses } = conditions(site);
    const isBetter = (unit: Unit) => this.isCanUpBasePercent(presentBonus, unit, siteConditions, bonuses, type);
    return freeUnits.some(isBetter);
  }

  /** The player's heroes or troop types that are on no site. */
  freeUnitsOf(type: number): Unit[] {
    const units: Unit[] = type === HEROES ? Object.values(HeroData.getHero()) : CampData.inst.getArmyData();
    const siteByUnit = this.siteByUnit(type);
    return units.filter((unit) => unit.uid > 0 && !(siteByUnit[unit.uid] > 0));
  }

  /** Whether a unit would give a higher bonus than `presentBonus` on a site with these conditions. */
  isCanUpBasePercent(
    presentBonus: number,
    unit: Unit,
    bans: readonly string[],
    additions: readonly number[],
    type = HEROES,
  ): boolean {
    return siteBonus(bans, additions, asUnit(unit), type).basePercent > presentBonus;
  }

  // Gifts with items for tactics

  /**
   * The first tactic that the player can upgrade, or unlock with the items of a gift: its table row, level, star and
   * highest star. The items of the gift are [type, id, count].
   */
  getItemSuggestByType(
    type: number,
    gift: readonly (readonly (number | string)[])[],
  ): [MethodRow, level: number, star: number, most?: number] | undefined {
    for (const tactic of this.getAryTacticalByType(type)) {
      const record = this.MapTactical[tactic.id];
      const upgradableStep = record && this.getUpgreateByGift(record, gift);
      if (upgradableStep) return [tactic, record.lv, record.star, upgradableStep.star_max];
      // A locked tactic has level 0 and no stars.
      if (!record && canUnlockWith(gift, tactic.cost)) return [tactic, 0, 0];
    }
    return undefined;
  }

  /** The present step of a tactic if the player can upgrade it further, whatever the gift contains. */
  getUpgreateByGift(record: TacticalInfo, _gift: readonly unknown[] = []): StepRow | undefined {
    const row = methodRow(record.tid);
    return row && isOpen(row) && nextStep(record, findStep) ? findStep(stepKey(record)) : undefined;
  }
}

export function methodRow(id: number): MethodRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.METHOD, id);
}

/** The table of tactics also has their sites. */
const isTactic = ({ id }: MethodRow): boolean => id === tacticOf(id);

/** Reads the attributes of a site, and raises their fixed amounts. Percentages stay as they are. */
function raisedAttributes(attributesText: string, factor: number): TacticalGrant[] {
  return Object.entries(ComFunConfig.StringToAttributes(attributesText)).map(([name, { Per, base, type }]) => ({
    name,
    Per,
    base: Math.floor(base * factor),
    ...(type ? { type } : {}),
  }));
}

/** Attributes that the unit on a site (position) of a tactic gives; none if the site is empty. */
function grantsOfSite(record: TacticalInfo, site: number): TacticalGrant[] {
  const row = methodRow(site);
  const unit = record.siteInfos[site];
  if (!row || !unit || !num(unit.uid)) return [];
  // `updateConditon` has stored the bonus of the player's own unit, which also considers its quality. Records of other
  // players lack the quality.
  const { inst } = TacticalData;
  const isOwnTactic = record === inst.MapTactical[record.tid];
  const stored = isOwnTactic ? inst.getBanCondition(site) : null;
  const { basePercent } = stored?.data ? stored : bonusOnSite(site, unit, row.type);
  return TacticalData.getAryProp(row.prop, { basePercent }, record, site);
}

export function isOpen(row: MethodRow): boolean {
  return FunctionManage.inst.IsOpen(row.functionid);
}

export function findStep(key: string): StepRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.METHOD_ITEM, key);
}

export function unitOf(type: number, uid: number): Unit | undefined {
  return (type === HEROES ? HeroData.getHeroByUid(uid) : CampData.inst.getCampByUid(uid)) ?? undefined;
}

/** Whether the player can unlock a tactic of this cost with his items and those of a gift, each [type, id, count]. */
function canUnlockWith(gift: readonly (readonly (number | string)[])[], cost: string): boolean {
  const unlockItem = Number(cost.split(':')[1]);
  const isForSale = unlockItem > 0;
  if (!isForSale) return false;
  const givenCount = gift
    .filter(([, item]) => Number(item) === unlockItem)
    .reduce((sum, [, , count]) => sum + Number(count), 0);
  return CharData.getResValue(unlockItem) + givenCount >= costCount(cost);
}

/** Sums up attributes of the same name and type. */
function addUp(grants: readonly TacticalGrant[]): TacticalGrant[] {
  const sums = new Map<string, TacticalGrant>();
  for (const grant of grants) {
    const key = `${grant.name}_${grant.type ?? ''}`;
    const sum = sums.get(key);
    if (sum) {
      sum.Per += grant.Per;
      sum.base += grant.base;
    } else sums.set(key, grant);
  }
  return [...sums.values()];
}

function asUnit(unit: { id: number; star: number; potential?: number; quality?: number }): {
  id: number;
  star: number;
  potential: number;
} {
  return { id: unit.id, star: unit.star, potential: unit.potential ?? unit.quality ?? 0 };
}

/** The conditions of a site with their bonuses and texts. Empty columns are left out. */
export function conditions(site: number): { bans: string[]; additions: number[]; texts: string[] } {
  const row = methodRow(site);
  const slots = row ? ([1, 2, 3] as const).filter((slot) => row[`ban${slot}`]) : [];
  return {
    bans: slots.map((slot) => row![`ban${slot}`]),
    additions: slots.map((slot) => row![`ban_addition${slot}`]),
    texts: slots.map((slot) => row![`bantext${slot}`]),
  };
}

/** Which conditions of a site a unit meets, and its bonus there in percent. */
export function bonusOnSite(site: number, unit: Parameters<typeof asUnit>[0], type: number) {
  const { bans, additions } = conditions(site);
  return siteBonus(bans, additions, asUnit(unit), type);
}

/** Bonus of a unit in percent on the site for which `candidates` sorts the units. */
function bonusOnSortedSite(unit: Unit, type: number): number {
  const { arySortBan: siteConditions, arySortBanAddition: bonuses } = TacticalData.inst;
  return siteBonus(siteConditions, bonuses, asUnit(unit), type).basePercent;
}

/**
 * Compares two heroes or troop types for a site (position) of a tactic. Units that are on no site yet come first, then
 * those with the highest bonus there, then those of the highest quality.
 */
function compare<T extends Unit>(
  a: T,
  b: T,
  siteByUnit: Record<string, number>,
  type: number,
  qualityOf: (unit: T) => number,
): number {
  const isUsed = (unit: T) => Number(siteByUnit[unit.uid] > 0);
  return (
    isUsed(a) - isUsed(b) ||
    bonusOnSortedSite(b, type) - bonusOnSortedSite(a, type) ||
    qualityOf(b) - qualityOf(a) ||
    a.id - b.id
  );
}
