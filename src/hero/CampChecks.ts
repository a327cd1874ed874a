import { canPay } from '../core/costs';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { UiComponent } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import type { ArmyClassData, ArmyRow } from './ArmyClassData';
import { byPower, CampStore } from './CampStore';
import { bookExperience } from './heroLevels';
import { HeroData } from './HeroData';
import type { HeroDataClass } from './HeroDataClass';
import {
  aptitude,
  finishedRows,
  matchOf,
  nextSupportSite,
  refinementPrice,
  SHARE_FACTORS,
  SUPPORT_ROOTS,
  supportSite,
} from './troopRules';
import { hasFreeCard, hasFreePlace } from './wornCards';

type Id = number | string;
type StarRow = RowOf<typeof TemplateReader.ARMYSTAR>;

const LAST_SUPPORT_ROW = 4;
const GRADES = 6;
/** The most that refinement reaches, by the index of the attribute. */
const CAPS = ['patk', 'pdef', 'pmaxhp', 'phit', 'pcrit'] as const;
/** The tabs of the troop page with the functions that open them. */
const TABS: readonly [title: number, gate: FunctionManageIdx][] = [
  [105040, FunctionManageIdx.HOME_CAMP_LEVEL],
  [202002, FunctionManageIdx.HOME_CAMP_UPSTAR],
  [212218, FunctionManageIdx.HOME_CAMP_REFREMENT],
  [212219, FunctionManageIdx.HOME_CAMP_SUP],
  [212134, FunctionManageIdx.ARMY_PHANTOM],
];

/** Which steps of the troop types can be paid now, and what the troop pages count. */
export class CampChecks extends CampStore {
  /** The stars from which refinement and support open. */
  static readonly WashStar: number = 3;

  static get JCStar(): number {
    return Number(TemplateReader.getGameConfig(105036));
  }

  // Red dots

  getTapbool(tab: number, troop: ArmyClassData): boolean {
    switch (tab) {
      case 0:
        return this.isUpLevel(troop);
      case 1:
        return troop.star < GameDataConfig.HERO_WITHOUT_UPSKILL ? this.isCanUpStar(troop) : this.getStarIsSort(troop);
      case 2:
        return this.isCanUpRfresh(troop);
      case 3:
        return this.getIsFive(troop.id) && this.isCanSup(troop);
      case 4:
        return this.isPhantomRedp(troop);
      default:
        return false;
    }
  }

  showRedorNot(troop: ArmyClassData): boolean {
    return troop.uid > 0 && TABS.some((_tab, index) => this.getTapbool(index, troop));
  }

  /** The player's strongest: only they show marks for support. */
  getIsFive(armyId: Id): boolean {
    return this.getPowerFiveArmy(5).some((troop) => troop.id === Number(armyId));
  }

  getPowerFiveArmy(count: number): ArmyClassData[] {
    return this.getArmyData().sort(byPower).slice(0, count);
  }

  isUpLevel(troop: ArmyClassData): boolean {
    const next = TemplateReader.getTemplateById(TemplateReader.ARMYLV, troop.lv + 1);
    return (
      this.isOpen(FunctionManageIdx.HOME_CAMP_LEVEL) &&
      troop.uid > 0 &&
      troop.lv < CharData.lv &&
      !!next &&
      this.getAllExp() >= Number(next.exp) - troop.exp
    );
  }

  getAllExp(): number {
    return bookExperience();
  }

  isCanUpStar(troop: ArmyClassData): boolean {
    return this.isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR) && troop.uid > 0 && this.getRedPoiforStar(troop.star, troop);
  }

  getStarIsSort(troop: ArmyClassData): boolean {
    return this.isCanUpStar(troop);
  }

  /** Whether the star after this one can be bought now. */
  getRedPoiforStar(star: number, troop: ArmyClassData, mode = 0): boolean {
    if (mode !== 0 || star >= GameDataConfig.HERO_STAR || !troop.armyData.id) return false;
    const row = starRow(star + 1) as Record<string, unknown> | undefined;
    return (
      canPay(row?.[`cost${troop.quality}`], troop.star >= GameDataConfig.HERO_WITHOUT_UPSKILL ? 2 : 1) &&
      this.getNumByStar(star, troop) <= this.getFragmentNum(troop.armyData)
    );
  }

  /** The same of the next step of awakening. */
  getRedJXforStar(troop: ArmyClassData): boolean {
    const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
    if (
      troop.star >= HERO_STAR ||
      troop.star < HERO_WITHOUT_UPSKILL ||
      !this.isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR)
    )
      return false;
    if (troop.wakeSite === 100 * troop.star + 9) return this.getRedPoiforStar(troop.star, troop);
    const site = troop.wakeSite || 100 * troop.star + 1;
    const next = site % 10 === 9 ? 100 * Math.min(troop.star + 1, HERO_STAR - 1) + 1 : site + 1;
    return canPay(TemplateReader.getTemplateById(TemplateReader.ARMY_WAKE, next)?.cost, 1);
  }

  isPhantomRedp(troop: ArmyClassData): boolean {
    return (
      this.isOpen(FunctionManageIdx.ARMY_PHANTOM) &&
      hasFreePlace(troop) &&
      hasFreeCard({ id: troop.id, potential: troop.quality }, 'army')
    );
  }

  /** Whether the functions of the barracks stay open whatever the level: once a troop type has been raised. */
  isOpenCamp(): boolean {
    return this.getArmyData().some((troop) => troop.lv > 1);
  }

  // Stars

  /** Fragments for a star: 0 to reach it, 1 to activate the type, 2 that a second one gives back. */
  getArmySoulNum(troop: object, star: object | undefined, kind = 0): number {
    const quality = Number((troop as { quality?: Id }).quality ?? GameDataConfig.AANDH_DEFUALT);
    const { count, active, backNum } = (star ?? {}) as Partial<StarRow>;
    return (
      Number(String([count, active, backNum][kind] ?? '').split(',')[quality - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0
    );
  }

  getNumByStar(star: number, troop: ArmyClassData): number {
    return this.getArmySoulNum(troop, starRow(star + 1));
  }

  /** The slot whose skill awakens next (`mode` 0), or the star that does it (1); -1 for none. */
  getNextJXSite(star: number, mode = 0): number {
    if (star < GameDataConfig.HERO_WITHOUT_UPSKILL) return -1;
    for (let at = star; at <= GameDataConfig.HERO_STAR; at++) {
      const next = String(starRow(at + 1)?.upslotnum ?? '');
      if (next !== '' && next !== String(starRow(at)?.upslotnum ?? ''))
        return mode === 0 ? Number(next) - 1 : Math.min(at + 1, GameDataConfig.HERO_STAR);
    }
    return -1;
  }

  /** The next star that opens a skill, 0 for none. */
  getNextStar(star: number): number {
    return Number(slotStars().find((row) => Number(row.id) > star)?.id ?? 0);
  }

  /** The star that opens a slot. */
  getTipsByIndex(slot: number): number {
    return Number(slotStars().find((row) => Number(row.slotnum) >= slot)?.id ?? 0);
  }

  /** The attack, then the skill of each slot. */
  getSkill(armyId: Id): number[] {
    const troop = this.getCamp(armyId);
    if (!troop) return [];
    return troop.skills.length ? troop.skills : [Number(troop.armyData.sk)];
  }

  /** "title:tab" of each tab that the troop page shows. */
  btnCampLV(_troop: ArmyClassData): string[] {
    return TABS.flatMap(([title, gate], tab) => (this.isOpen(gate) ? [`${title}:${tab}`] : []));
  }

  // Refinement. What a player locks stays as it is; locks last from visit to visit.

  isCanUpRfresh(troop: ArmyClassData): boolean {
    if (!this.isOpen(FunctionManageIdx.HOME_CAMP_REFREMENT) || troop.star < CampChecks.WashStar) return false;
    if (!troop.skills) {
      report(`${troop.id} from lack data erro`);
      return false;
    }
    const { patk, pdef, pmaxhp, pcrit, phit } = troop.armyData;
    const full = [
      [troop.patk, patk],
      [troop.pdef, pdef],
      [troop.pmaxhp, pmaxhp],
      [troop.mcrit, pcrit],
      [troop.mhit, phit],
    ].every(([now, most]) => now === Number(most));
    const locks = ['army', 'armyskill']
      .flatMap((key) => (GameLocalStorage.getItem(key + troop.id) ?? '').split(','))
      .filter((lock) => Number(lock)).length;
    const held = CharData.getResValue(GameDataConfig.ARMY_XILIAN_ITEM);
    return (
      !full &&
      held > GameDataConfig.ARMY_REFRESH_RED &&
      held >= this.getRightPrice(locks) &&
      CharData.lv > GameDataConfig.ARMY_REFRESH_MIN_LEVEL &&
      troop.islock === 1
    );
  }

  getRightPrice(locks: number): number {
    return refinementPrice(locks);
  }

  rememberXL(_troop: ArmyClassData, ...locks: boolean[]): string {
    return this.setlockSkill(locks.flat());
  }

  setlockSkill(locks: readonly boolean[]): string {
    return locks.map(Number).join(',');
  }

  aryToBool(list: unknown[]): boolean[] {
    list.forEach((entry, i) => (list[i] = !!Number(entry)));
    return list as boolean[];
  }

  get armyRefresh(): readonly RowOf<typeof TemplateReader.ARMYREFRESH>[] {
    return TemplateReader.getTemplateArray(TemplateReader.ARMYREFRESH);
  }

  getRefreshExp(level: number): number {
    return Number(this.armyRefresh[level - 1]?.exp ?? 0);
  }

  /** The most of an attribute, and between which shares of it a grade lies at this level of refinement. */
  getRef(
    row: Partial<ArmyRow>,
    level: number,
    grade: number,
    attribute: number,
  ): [most: number, from: number, to: number] {
    const rows = this.armyRefresh;
    const entries = String(rows[Math.min(Math.max(level, 1), rows.length) - 1]?.value1 ?? '')
      .split(',')
      .map((entry) => entry.split(':').map(Number));
    const to = grade === GRADES - 1 ? entries[grade]?.[3] : entries[grade + 1]?.[2];
    return [Number(row[CAPS[attribute] ?? 'patk']), entries[grade]?.[2] ?? 0, to ?? 0];
  }

  getQulity(value: number, row: Partial<ArmyRow>, attribute: number, asGrade: true): number;
  getQulity(value: number, row: Partial<ArmyRow>, attribute: number, asGrade?: false): [name: string, colour: number];
  getQulity(value: number, row: Partial<ArmyRow>, attribute: number, asGrade = false): number | [string, number] {
    const share = value / (Number(row[CAPS[attribute] ?? 'patk']) || 1);
    const grade = Math.min(GRADES - 1, Math.max(0, Math.floor(share * GRADES)));
    return asGrade ? grade : this.getColorByGrade(grade)!;
  }

  // Support by the hero who leads them: rows of six sites on each of four roots

  isCanSup(troop: ArmyClassData): boolean {
    if (!this.isOpen(FunctionManageIdx.HOME_CAMP_SUP) || troop.star < CampChecks.JCStar) return false;
    return SUPPORT_ROOTS.some((root) => {
      const next = nextSupportSite(troop.job, root, troop.talentSite[root]);
      const row = TemplateReader.getTemplateById(TemplateReader.ARMY_ADDITION, next);
      return (
        !!row &&
        next !== this.getCalculateSiteID(troop, root, LAST_SUPPORT_ROW, GameDataConfig.ARMY_ADD_MAXSITE) &&
        this.getSupCost(String(row.cost))
      );
    });
  }

  getSupCost(cost: string): boolean {
    return canPay(cost);
  }

  getCalculateSiteID(troop: Pick<ArmyClassData, 'job'>, root: number, star: number, level: number): number {
    return supportSite(troop.job, root, star, level);
  }

  getSiteID(troop: Pick<ArmyClassData, 'job'>, star: number, root: number, level: number): number {
    return this.getCalculateSiteID(troop, root, star, level);
  }

  /** Finished rows of a root. */
  getRealStar(site: number | undefined, _troop?: ArmyClassData, _root?: number): number {
    return finishedRows(site);
  }

  /** The rows that all roots have finished. */
  getCampTalentStar(troop: ArmyClassData): number {
    return Math.min(...SUPPORT_ROOTS.map((root) => finishedRows(troop.talentSite[root])));
  }

  /** The root itself when none is behind it, so that its step has raised the whole; else 0. */
  getCampTalentStarSite(troop: ArmyClassData, root: number): number {
    return finishedRows(troop.talentSite[root]) === this.getCampTalentStar(troop) ? root : 0;
  }

  getIsSupOpen(): boolean {
    return this.isOpen(FunctionManageIdx.HOME_CAMP_SUP);
  }

  /** How much a hero suits a troop type, in per cent. */
  getPipei(row: Partial<ArmyRow>, hero: Pick<HeroDataClass, 'id' | 'job' | 'country'>): number {
    const sex = Number(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.sex);
    return matchOf(String(row.addition ?? ''), { ...hero, sex });
  }

  /** What a flat attribute counts for: refined ones more. */
  getzz(attribute: string, troop: ArmyClassData): number {
    return aptitude(attribute, troop);
  }

  getAddPer(): readonly number[] {
    return SHARE_FACTORS;
  }

  getAttribute(troop: ArmyClassData): Record<string, number> {
    return troop.prop;
  }

  getItProp(row: object): Record<string, number> {
    return HeroData.getItProp(row);
  }

  getRedPoint(button: UiComponent, show: boolean, x = 0, y = 0): void {
    button.showRedPoint(show, 0, x, y);
  }
}

function starRow(star: number): StarRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}

/** The stars that open a slot more than the one before. */
function slotStars(): StarRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.ARMYSTAR).filter(
    (row, i, all) => Number(row.slotnum) > Number(all[i - 1]?.slotnum ?? 0),
  );
}
