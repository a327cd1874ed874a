import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../proto/gen/messages';
import { ArmyClassData, type ArmyRow } from './ArmyClassData';
import { HeroData } from './HeroData';
import { wornCards } from './wornCards';

type SoldierInfo = Messages['ProtoBarracks.SoldierInfo'];
type Id = number | string;

const NO_POWER = 2333;
/** What the server leaves out starts at a tenth of the most that refinement reaches. */
const FIRST_SHARE = 10;

/** The troop types of the player. */
export class CampData {
  private static _inst: CampData | null = null;

  static get inst(): CampData {
    return (CampData._inst ??= new CampData());
  }

  readonly m_mapData = new Map<number, ArmyClassData>();
  Propkey: string[] = [];
  InterPropKey: string[] = [];
  campIDary: number[] = [];
  RefreshLv = 0;
  RefreshExp = 0;
  firstRefresh = false;
  cantRfresh = false;
  newActiveArmyID: Record<string, boolean> = {};
  newArmyID = 0;

  receiveLogin(): void {}

  clearData(): void {
    this.m_mapData.clear();
    this.newActiveArmyID = {};
    this.newArmyID = 0;
    this.firstRefresh = this.cantRfresh = false;
  }

  init(infos: SoldierInfo[], keys: string[], innerKeys: string[]): void {
    this.Propkey = keys;
    this.InterPropKey = innerKeys;
    for (const info of infos) this.setArmy(info);
  }

  initRefresh(level: number, experience: number): void {
    this.RefreshLv = level;
    this.RefreshExp = experience;
  }

  /** Troop types that become the player's own are shown as new. */
  updataActive(infos: SoldierInfo[]): void {
    for (const { soldierId } of infos) {
      if (!this.firstRefresh || this.getIsHadArmy(soldierId)) continue;
      this.newActiveArmyID[soldierId] = true;
      this.newArmyID = soldierId;
    }
  }

  setArmy(info: SoldierInfo): void {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, info.soldierId);
    if (!row) return;
    const troop = this.fromRow(row);
    const first = (value: number, most: unknown) => value || Math.ceil(Number(most) / FIRST_SHARE);
    Object.assign(troop, {
      uid: num(info.soldierUid), islock: 1, lv: info.lv, star: info.star || Number(row.initStar), skills: [...info.skills], exp: info.soldierExp,
      patk: first(info.patk, row.patk), pdef: first(info.pdef, row.pdef), pmaxhp: first(info.php, row.pmaxhp),
      mcrit: first(info.pcrit, row.pcrit), mhit: first(info.phit, row.phit), power: info.power || NO_POWER, wakeSite: info.wakenId,
      ithero: HeroData.HeroUidToId(num(info.ithero)), phantomInfo: info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [],
    });
    troop.aryPhantomCards = wornCards(troop.phantomInfo);
    info.propvalue.forEach((value, i) => this.Propkey[i] && (troop.prop[this.Propkey[i]] = num(value)));
    info.propsvalue.forEach((value, i) => this.InterPropKey[i] && (troop.prop[this.InterPropKey[i]] = num(value)));
    this.m_mapData.set(troop.id, troop);
    if (troop.ithero) HeroData.inst.getHeroStrength(troop.ithero, troop.power);
  }

  private fromRow(row: ArmyRow): ArmyClassData {
    const troop = new ArmyClassData();
    return Object.assign(troop, { id: Number(row.id), lv: 1, star: Number(row.initStar), quality: Number(row.quality), job: Number(row.job), armyData: row });
  }

  /** One that the player lacks comes from the table. */
  getCamp(armyId: Id): ArmyClassData | null {
    const id = Number(armyId);
    const known = this.m_mapData.get(id);
    if (known) return known;
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    if (!row) return null;
    const troop = this.fromRow(row);
    this.m_mapData.set(id, troop);
    return troop;
  }

  getCampByUid(uid: Id): ArmyClassData | null {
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
    return this.getCamp(armyId)?.lv ?? 0;
  }

  getArmyData(): ArmyClassData[] {
    return [...this.m_mapData.values()].filter((troop) => troop.uid > 0);
  }

  getActiveArmy(job: Id = 0, country: Id = 0): ArmyClassData[] {
    return this.getArmyData().filter((troop) => (!Number(job) || troop.job === Number(job)) && (!Number(country) || Number(troop.armyData.country) === Number(country)));
  }

  getIsHadArmy(armyId: Id): boolean {
    return (this.m_mapData.get(Number(armyId))?.uid ?? 0) > 0;
  }

  /** Whether the function of the barracks counts as open whatever the level. */
  isOpenCamp(_armyId?: number): boolean {
    return false;
  }

  /** Fragments for a star: 0 to reach it, 1 to activate the type, 2 that a second one gives back. */
  getArmySoulNum(troop: object, star: object | undefined, kind = 0): number {
    const quality = Number((troop as { quality?: Id }).quality ?? 2);
    const row = star as { count?: unknown; active?: unknown; backNum?: unknown } | undefined;
    return Number(String([row?.count, row?.active, row?.backNum][kind] ?? '').split(',')[quality - 2] ?? 0) || 0;
  }

  getactParam(skillId: Id, text = '', _mode = 0): string {
    return text + String(TemplateReader.getTemplateById(TemplateReader.ARMYSKILL, skillId)?.desc ?? '');
  }
}
