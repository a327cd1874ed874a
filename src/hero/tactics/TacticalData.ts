import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import type { Messages } from '../../generated/proto/messages';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { tacticOf } from './tacticRules';
import { HEROES, type MethodRow, TROOPS, isOpen, methodRow } from './tacticRows';
import { type Unit, bonusOnSite, unitOf } from './siteUnits';

export type TacticalInfo = Messages['ProtoTactical.TacticalInfo'];

/**
 * The hero or troop type on one site (position) of a tactic, the conditions of the site that it meets, and its bonus.
 */
export class TacticalProp {
  /** Id of the site. */
  _id = 0;
  /** Uid of the hero or troop type, or 0 for an empty site. An empty site has none of the values below. */
  Uid = 0;
  data?: Unit;
  /** The row of the unit in the table of heroes or of troop types. */
  TempInfo?: object;
  /** For each condition of the site: 1 if the unit meets it, else 0. */
  aryCondition?: number[];
  /** Number of conditions that the unit meets. */
  countNum?: number;
  /** The attributes of the site are multiplied by this percentage. It rises with the unit's stars and met conditions. */
  basePercent?: number;
}

/**
 * The player's tactics: formations whose sites give attributes for the heroes or troops on them. Site 1003 is the third
 * site of the tactic 1000. A tactic is open if the player may unlock it, and unlocked after he has paid for it.
 *
 * `init` and `update` store the unlocked tactics in `MapTactical`. From these, `updateHero` finds out where each unit
 * is (`MapHero`, `MapArmy`) and what it gives there (`MapProp`).
 */
export class TacticalData {
  private static _inst: TacticalData | null = null;

  static get inst(): TacticalData {
    return (TacticalData._inst ??= new TacticalData());
  }

  /** The tactics that the player sees, also locked ones. See `initAryTactical`. */
  aryTactical: MethodRow[] = [];
  /** The unlocked tactics by id. */
  MapTactical: Record<string, TacticalInfo> = {};
  /**
   * The site of each hero (`MapHero`) and of each troop type (`MapArmy`), by uid. Only `init` removes units that have
   * left their site: the server sends all tactics again after such a change.
   */
  MapHero: Record<string, number> = {};
  MapArmy: Record<string, number> = {};
  /** Who is on each site, and the bonus there: by tactic, then by site. */
  MapProp: Record<string, Record<string, TacticalProp>> = {};
  /** The tactic as it was before its last upgrade, for the window that compares both. */
  oldTacticalData: TacticalInfo | undefined;

  /** Stores all unlocked tactics, as the server has sent them. */
  init({ infos }: { infos: readonly TacticalInfo[] }): void {
    this.clearData();
    this.initAryTactical();
    for (const info of infos) this.MapTactical[info.tid] = info;
    this.updateHero();
    this.sortTactical();
  }

  /** Stores one tactic that is new or has changed. */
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

  /** Called before an upgrade of the tactic is requested. */
  static backTacticalData(tid: number): void {
    TacticalData.inst.oldTacticalData = TacticalData.inst.MapTactical[tid];
  }

  // A higher quality or star of a unit can change its bonus on a site.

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
      const rows = TemplateReader.getTemplateByTextField(TemplateReader.METHOD, 'type', type);
      // The table also has the sites of the tactics.
      const tactics = rows.filter(({ id }) => id === tacticOf(id));
      const firstClosed = tactics.findIndex((tactic) => !isOpen(tactic));
      const areAllOpen = firstClosed < 0;
      this.aryTactical.push(...(areAllOpen ? tactics : tactics.slice(0, firstClosed + 1)));
    }
  }

  /** Sorts unlocked tactics before locked ones. */
  sortTactical(): void {
    const unlocked = this.aryTactical.filter((row) => this.getTIsAct(row.id));
    this.aryTactical = [...unlocked, ...this.aryTactical.filter((row) => !unlocked.includes(row))];
  }

  /** Whether the player has unlocked the tactic. */
  getTIsAct(tid: number): boolean {
    return !!this.MapTactical[tid];
  }

  getAryTacticalByType(type: number): MethodRow[] {
    return this.aryTactical.filter((row) => row.type === type);
  }

  // Units on the sites of tactics

  /**
   * Stores on which site of the tactics each hero and troop type is (`MapHero`, `MapArmy`), and its bonus there
   * (`MapProp`). Called when tactics, or stars and quality of units, have changed.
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
   * Stores the unit on a site in `MapProp`, with the conditions that it meets there, and its bonus. `uid` is 0 for an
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

  /** Who is on a site and which of its conditions he meets, as `updateConditon` has stored it. Null for a locked site. */
  getBanCondition(site: number): TacticalProp | null {
    return this.MapProp[tacticOf(site)]?.[site] ?? null;
  }

  /** The player's heroes or troop types that are on no site. */
  freeUnitsOf(type: number): Unit[] {
    const units: Unit[] = type === HEROES ? Object.values(HeroData.getHero()) : CampData.inst.getArmyData();
    const siteByUnit = this.siteByUnit(type);
    return units.filter((unit) => unit.uid > 0 && !(siteByUnit[unit.uid] > 0));
  }
}
