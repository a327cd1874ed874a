/*
 * Keeps one record per troop type in a map by id. Server answers go through init, which stores the
 * property names and then builds a record from the table row with the server's values on top.
 * Types the player lacks are added from the table when first asked for, so a uid above 0, not
 * presence in the map, marks ownership. The lists, visibility tests and sort orders read these
 * records, and the state of types not owned is worked out again from the player's resources before
 * it is used for showing.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { TechLogic } from '../home/TechLogic';
import { CharData } from '../player/CharData';
import type { Messages } from '../proto/gen/messages';
import { ArmyClassData, type ArmyRow } from './ArmyClassData';
import { CampTexts } from './CampTexts';
import { HeroData } from './HeroData';
import { wornCards } from './wornCards';

type SoldierInfo = Messages['ProtoBarracks.SoldierInfo'];
type Id = number | string;

/** One way to activate a troop type: an item, or a level of a technology. */
export interface ActivationCost {
  itemType: number;
  itemId: number;
  itemNum: number;
}

/**
 * Stands in as the power of an owned type when the server sends none or 0.
 */
const NO_POWER = 2333;
/** Refined values start at a tenth of the most that refinement reaches. */
const FIRST_SHARE = 10;
const ITEM = 3;
const TECHNOLOGY = 6;
const OWNED = 1;
const READY = 2;

/** The troop types: the player's own from the server, the others from the table. */
export class CampStore extends CampTexts {
  readonly m_mapData = new Map<number, ArmyClassData>();
  army: ArmyClassData[] = [];
  Propkey: readonly string[] = [];
  InterPropKey: readonly string[] = [];
  /** Those that activities show. */
  campIDary: number[] = [];
  /** The troop type that an item activates. */
  armyActive: Record<string, number> | null = null;

  // Records

  init(infos: readonly SoldierInfo[], keys: readonly string[], innerKeys: readonly string[]): void {
    // Values are matched to these names by position. An answer without names keeps the earlier
    // lists, so later updates can still be read.
    if (keys.length) this.Propkey = keys;
    if (innerKeys.length) this.InterPropKey = innerKeys;
    for (const info of infos) this.setArmy(info);
  }

  /**
   * Builds a new record and replaces the one in the map; a reference taken earlier keeps the old
   * values.
   */
  setArmy(info: SoldierInfo): void {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, info.soldierId);
    if (!row) {
      report(`the server names an unknown troop type ${info.soldierId}`);
      return;
    }
    const troop = fromRow(row);
    // With || a 0 from the server counts as not sent, so star and the refined values fall back to
    // what the table row gives.
    Object.assign(troop, {
      uid: num(info.soldierUid),
      islock: OWNED,
      lv: info.lv,
      star: info.star || Number(row.initStar),
      skills: [...info.skills],
      exp: info.soldierExp,
      patk: info.patk || troop.patk,
      pdef: info.pdef || troop.pdef,
      pmaxhp: info.php || troop.pmaxhp,
      mcrit: info.pcrit || troop.mcrit,
      mhit: info.phit || troop.mhit,
      power: info.power || NO_POWER,
      wakeSite: info.wakenId,
      ithero: HeroData.HeroUidToId(num(info.ithero)),
      phantomInfo: info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [],
    });
    troop.aryPhantomCards = wornCards(troop.phantomInfo);
    // The value at index i belongs to the name at index i. Values without a name are dropped, so
    // init has to store the names first.
    info.propvalue.forEach((value, i) => this.Propkey[i] && (troop.prop[this.Propkey[i]] = num(value)));
    info.propsvalue.forEach((value, i) => this.InterPropKey[i] && (troop.prop[this.InterPropKey[i]] = num(value)));
    troop.talentSite = this.getTalentStar(info.armyStunt);
    this.m_mapData.set(troop.id, troop);
    if (troop.ithero) HeroData.inst.getHeroStrength(troop.ithero, troop.power);
  }

  /** The site reached on each root of support, by the root's number. */
  getTalentStar(sites: readonly { type: number; site: number }[]): number[] {
    // The array can have holes: with only type 3 at site 12, index 3 holds 12 and indexes 0 to 2
    // read as undefined. A repeated type keeps its last site.
    const reached: number[] = [];
    for (const { type, site } of sites) reached[type] = site;
    return reached;
  }

  /** One that the player lacks comes from the table. */
  getCamp(armyId: Id): ArmyClassData | null {
    // The new record goes into the map, so later calls return the same object until setArmy
    // replaces it. Null means that the table has no such type.
    const id = Number(armyId);
    const known = this.m_mapData.get(id);
    if (known) return known;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    if (!row) return null;
    const troop = fromRow(row);
    troop.prop = this.getPropbyActive(id);
    this.m_mapData.set(id, troop);
    return troop;
  }

  /** What a type that the player lacks would bring. */
  getPropbyActive(armyId: Id): Record<string, number> {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, armyId);
    const level = TemplateReader.getTemplateById(TemplateReader.ARMYLV, 1);
    // Starting share plus the value of level 1: 95 in the row and 20 for the level give 10 + 20 =
    // 30. A missing level row adds 0.
    const value = (own: unknown, base: unknown) => first(own) + Number(base ?? 0);
    return row
      ? { atk: value(row.patk, level?.atk), def: value(row.pdef, level?.def), maxhp: value(row.pmaxhp, level?.maxhp) }
      : {};
  }

  getCampByUid(uid: Id): ArmyClassData | null {
    // A uid of 0, or one that is not a number, gives null without a search.
    const wanted = Number(uid);
    return (wanted > 0 && this.getArmyData().find((troop) => troop.uid === wanted)) || null;
  }

  getArmyByUid(uid: Id): ArmyClassData | null {
    return this.getCampByUid(uid);
  }

  ArmyUidToId(uid: Id): number {
    return this.getCampByUid(uid)?.id ?? 0;
  }

  getArmyLv(armyId: Id): number {
    // A type not owned answers 1, the level fromRow sets; 0 means the table does not know it.
    return this.getCamp(armyId)?.lv ?? 0;
  }

  getIsHadArmy(armyId: Id): boolean {
    // Reads the map directly, so asking does not create a record as getCamp would.
    return (this.m_mapData.get(Number(armyId))?.uid ?? 0) > 0;
  }

  // Lists

  getArmyData(): ArmyClassData[] {
    // The spread and filter make a new array, so callers may sort it in place without touching the
    // map.
    return [...this.m_mapData.values()].filter((troop) => troop.uid > 0);
  }

  /** A job or country of 0 is any. */
  getActiveArmy(job: Id = 0, country: Id = 0): ArmyClassData[] {
    return this.getArmyData().filter((troop) => suits(troop, job, country));
  }

  /** Every troop type of the table, with whether it can be activated now. */
  getMData(): ArmyClassData[] {
    // The empty array makes flatMap leave out a type without a record. The list has to be filled
    // before OwnHero, which walks it.
    this.army = TemplateReader.getTemplateArray(TemplateReader.ARMY).flatMap((row) => this.getCamp(row.id) ?? []);
    this.OwnHero();
    return this.army;
  }

  private OwnHero(): void {
    // Owned types keep their state. The rest are tested again on each call, since resources and
    // technologies change in between.
    for (const troop of this.army)
      if (!troop.uid) troop.islock = this.canActive(this.beActived(troop.armyData)) ? READY : 0;
  }

  /** By state: 0 not owned, 1 owned, 2 ready to be activated. */
  getCampByType(job: Id, state: number, country: Id = 0): ArmyClassData[] {
    // getMData refreshes the states first, so the filter by state sees current ones. Sorting the
    // filtered copy leaves army in table order.
    return this.getMData()
      .filter((troop) => troop.islock === state && suits(troop, job, country) && this.isVisible(troop))
      .sort((a, b) => this.sortArmy(a, b));
  }

  getCampAllCanSee(): ArmyClassData[] {
    return this.getMData().filter((troop) => this.isVisible(troop));
  }

  // Whom the player sees

  private isVisible(troop: ArmyClassData): boolean {
    // Owned or ready types are shown whatever the table says; isShow decides for the others.
    if (troop.islock) return true;
    switch (Number(troop.armyData.isShow)) {
      case 1:
        return true;
      case 2:
        return CharData.vipLv >= Number(TemplateReader.getGameConfig(105028));
      case 3:
        // The checks also add to campIDary, and a later one runs only if those before it said no.
        return this.getIsShowAct(troop.id) || this.getIsShowAct(troop.id, 1) || this.isShow_HistoricalAct(troop.id);
      default:
        return false;
    }
  }

  getIsShowCamp(armyId: Id): boolean {
    const troop = this.getCamp(armyId);
    if (!troop) return false;
    // Refreshes this one type, without going through the whole table as getMData does.
    if (!troop.uid) troop.islock = this.canActive(this.beActived(troop.armyData)) ? READY : 0;
    return this.isVisible(troop);
  }

  /** Whether recruitment features a type, or has done so: `mode` 0 that of limited time, 1 that of heroes. */
  getIsShowAct(armyId: Id, mode = 0): boolean {
    const activity = ManageBasis.ActivityLogic?.getDataByPanelID(
      mode === 0 ? PanelManageIdx.ACTIVITY_RECRUIT : PanelManageIdx.ACTIVITY_HERO_RECRUIT,
    );
    // A featured type is remembered in campIDary and stays visible after its activity ends. Both
    // modes share that list, so the mode picks which activity is consulted, not which ids count.
    if (activity)
      this.show(
        mode === 0 ? ActivityLogic.getActivityTimelimitRecruitArmyID() : ActivityLogic.getActivityGodRecruitArmyID(),
      );
    return this.campIDary.includes(Number(armyId));
  }

  /** Heroes bring the troops that once followed them. */
  isShow_HistoricalAct(armyId: Id): boolean {
    for (const id of Object.keys(HeroData.getHero()))
      this.show(Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.army2));
    return this.campIDary.includes(Number(armyId));
  }

  private show(armyId: number): void {
    // Skips 0 and NaN, which is what a hero without army2 yields, and keeps ids from repeating.
    if (armyId && !this.campIDary.includes(armyId)) this.campIDary.push(armyId);
  }

  // Activation

  beActived(row: { active?: unknown }): ActivationCost[] {
    return splitList(row.active).map((entry) => {
      // "3:501:20" becomes type 3, item 501, count 20.
      const [itemType, itemId, itemNum] = entry.split(':').map(Number);
      return { itemType, itemId, itemNum };
    });
  }

  /**
   * The costs are alternatives: the first one met is enough, and an empty list gives false. A
   * technology without a row ends the search with false.
   */
  canActive(costs: readonly ActivationCost[]): boolean {
    for (const { itemType, itemId, itemNum } of costs) {
      if (itemType === ITEM && CharData.getResValue(itemId) >= itemNum) return true;
      if (itemType !== TECHNOLOGY) continue;
      const level = TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, itemId);
      if (!level) return false;
      if (TechLogic.data.getTechLevel(Number(level.parent)) >= itemNum) return true;
    }
    return false;
  }

  /** Whether an item is the one thing that an activation still lacks. */
  getShopItem(itemId: Id): boolean {
    // Built once and kept until clearData empties it. If several types need the same item, the
    // last in the table wins.
    this.armyActive ??= Object.fromEntries(
      TemplateReader.getTemplateArray(TemplateReader.ARMY).flatMap((row) => {
        return this.beActived(row)
          .filter((cost) => cost.itemType === ITEM)
          .map((cost) => [cost.itemId, Number(row.id)]);
      }),
    );
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, this.armyActive[itemId]);
    const costs = row ? this.beActived(row) : [];
    // With costs of 20 of item 501 and 5 of item 502, holding 12 and 5 gives true for 501 and
    // false for 502. A type with a single cost gives false.
    const wanted = costs.find((cost) => cost.itemId === Number(itemId));
    const other = costs.find((cost) => cost !== wanted);
    return (
      !!wanted &&
      !!other &&
      CharData.getResValue(wanted.itemId) < wanted.itemNum &&
      CharData.getResValue(other.itemId) >= other.itemNum
    );
  }

  getFragmentNum(row: { needSoul?: Id }): number {
    return CharData.getResValue(row.needSoul ?? 0);
  }

  // Orders

  sortArmy(a: ArmyClassData, b: ArmyClassData): number {
    // Lower rank first, then more fragments held, then byPower; each key counts only when those
    // before it tie.
    return (
      this.sortByActive(this.beActived(a.armyData)) - this.sortByActive(this.beActived(b.armyData)) ||
      this.getFragmentNum(b.armyData) - this.getFragmentNum(a.armyData) ||
      byPower(a, b)
    );
  }

  /** Items come before technologies. */
  sortByActive(costs: readonly ActivationCost[]): number {
    // The first cost that settles the rank wins. A lone item ranks 1; among several, a fragment
    // with funid 2 ranks 1 if enough are held, else 4. Other items are passed over, so one
    // followed by a known technology ranks 3.
    for (const { itemType, itemId, itemNum } of costs) {
      if (itemType === TECHNOLOGY) return TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, itemId) ? 3 : 4;
      if (itemType !== ITEM) continue;
      if (costs.length === 1) return 1;
      const item = TemplateReader.getTemplateById(TemplateReader.ITEM, itemId);
      if (Number(item?.type) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && Number(item?.funid) === 2)
        return CharData.getResValue(itemId) >= itemNum ? 1 : 4;
    }
    return 4;
  }

  /**
   * Needs no this, so it can be handed to sort as it stands.
   */
  sortPower(this: void, a: ArmyClassData, b: ArmyClassData): number {
    return byPower(a, b);
  }

  protected isOpen(id: FunctionManageIdx): boolean {
    return FunctionManage.inst.IsOpen(id);
  }
}

/**
 * Power and quality fall, job and id rise. The id settles the last ties, so the order does not
 * depend on the input's.
 */
export function byPower(a: ArmyClassData, b: ArmyClassData): number {
  return b.power - a.power || b.quality - a.quality || a.job - b.job || a.id - b.id;
}

function suits(troop: ArmyClassData, job: Id, country: Id): boolean {
  return (
    (!Number(job) || troop.job === Number(job)) &&
    (!Number(country) || Number(troop.armyData.country) === Number(country))
  );
}

function first(most: unknown): number {
  // Rounds up, so a small positive value never starts at 0: 3 gives 1.
  return Math.ceil(Number(most) / FIRST_SHARE);
}

function fromRow(row: ArmyRow): ArmyClassData {
  // armyData is the row itself, not a copy, so writing to it would change the table. The row's
  // pcrit and phit become mcrit and mhit here.
  return Object.assign(new ArmyClassData(), {
    id: Number(row.id),
    lv: 1,
    star: Number(row.initStar),
    quality: Number(row.quality),
    job: Number(row.job),
    armyData: row,
    patk: first(row.patk),
    pdef: first(row.pdef),
    pmaxhp: first(row.pmaxhp),
    mcrit: first(row.pcrit),
    mhit: first(row.phit),
  });
}
