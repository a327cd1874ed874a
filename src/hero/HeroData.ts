import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { Messages } from '../proto/gen/messages';
import type { Reply } from '../proto/Proto';
import { CharData } from '../player/CharData';
import { openPanel } from '../ui/widgets/openPanel';
import { HeroDataClass } from './HeroDataClass';
import { HeroAttributes } from './HeroAttributes';
import { wornCards } from './wornCards';

type HeroInfo = Messages['ProtoHero.HeroInfo'];
type Id = number | string;

/** Who fights with whom: the partner now, and the one before. */
export interface HeroBindInfo {
  id: number;
  oldID: number;
}

export interface HeroStatus {
  heroState: number;
  cityId: number;
  cityStatus: number;
  armyDefId: number;
  armyUId: number;
}

const DAY = 86400;
const NO_POWER = 2333;
const NO_RESONANCE = '0:0';
const COUNTRIES: Record<number, [name: number, logo: string]> = { 1: [101001, 'logo_yz'], 2: [101002, 'logo_bo'], 3: [101003, 'logo_lm'] };
const UNION_SEEN = 'local';
const FIRST_JOB_NAME = 101005;

/** The heroes of the player: filled at every login, kept up to date by what the server says. */
export class HeroData extends HeroAttributes {
  private static _inst: HeroData | null = null;

  static PropKey: string[] = [];
  static InterPropKey: string[] = [];
  static TransferTime = 0;
  static oneKeyAdd = 0;
  /** Heroes that recruitment has featured. */
  static heroIDary: number[] = [];
  static newHeroID = 0;
  static newActiveHeroID: Record<string, boolean> = {};
  static HeroSkillNew: Record<string, boolean> = {};
  static HeroSkillSNew: Record<string, boolean> = {};
  static IsTrain: Record<string, number> = {};
  static HeroPrePropstar: Record<string, number> = {};
  static HeroPreviewProp: Record<string, number> = {};
  static HeroPreviewPower = 0;
  static m_mapHeroBindInfo = new Map<number, HeroBindInfo>();
  static m_mapArmyBindInfo = new Map<number, HeroBindInfo>();
  static m_mapQualityRedDot = new Map<string, number>();
  static HeroBindUID = 0;
  static HeroBindArmyID = 0;
  static rebirthUID = 0;
  static continuousUp = false;
  static isTraining = false;
  static readonly HERO_JOB: readonly string[] = [1, 2, 3, 4, 5].map((job) => `ui://Head/job_${job}`);

  heroPreviousLv = 0;
  heroUpdataType = -1;
  preSkillLv = 0;
  preSkillSLv = 0;
  skillUpType = 0;
  skillSUpType = 0;
  lastSite = 0;
  upTalentHeroId = 0;
  upDataHeroId = 0;
  isFloatWorld = true;
  heroUnionUid = 0;
  heroUnionType = 0;
  heroUnionStar = 0;

  static get inst(): HeroData {
    return (HeroData._inst ??= new HeroData());
  }

  // A login and its end

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
    timer.frameOnce(1, HeroData, HeroData.loadQualityMarks);
  }

  private static loadQualityMarks(): void {
    const marks = GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_HERO_QUALITY_RED_DOT) ?? '';
    HeroData.m_mapQualityRedDot = new Map(marks.split(',').filter(Boolean).map((mark) => [mark.split(':')[0], Number(mark.split(':')[1])]));
  }

  static clearData(): void {
    for (const id of Object.keys(HeroData.getHero())) delete HeroData.getHero()[id];
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
  }

  static everyDayReset(): void {
    HeroData.TransferTime = HeroData.oneKeyAdd = 0;
    GameEventManager.event(GameEventType.HERO_EVERYDAY_REFRESH);
    for (const hero of Object.values(HeroData.getHero())) HeroData.refreshUnionMark(hero.uid);
  }

  /** Whether the union page was opened today; "0" until it is. */
  private static refreshUnionMark(uid: number): void {
    const seen = ComFunConfig.LoadLocalUserData(UNION_SEEN + uid);
    if (!seen || Number(seen) < CharData.getDayResetTime() - DAY) ComFunConfig.SaveLocalUserData(UNION_SEEN + uid, '0');
  }

  // Filling

  static initData(reply: Reply<'ProtoHero_HeroGetHeroInfoReq'>): void {
    for (const fate of reply.heroYuanStr.split(',').filter(Boolean)) {
      const [id, level] = fate.split('_');
      HeroData._heroFate[id] = Number(level);
    }
    HeroData.TransferTime = reply.changeJobTimes;
    HeroData.oneKeyAdd = reply.upRankCount;
    if (!HeroData.PropKey.length) HeroData.PropKey = reply.propkey;
    if (!HeroData.InterPropKey.length) HeroData.InterPropKey = reply.propskey;
    const infos = Object.values(reply.heroInfomap);
    for (const info of infos) HeroData.setHeroProp(info, false);
    // Heroes lend each other skills, so all must be there first.
    for (const info of infos) HeroData.setHeroSk(info.defId);
    HeroData.initHeroBindInfo();
    HeroData.heroIDary = [...reply.actHero];
    GameEventManager.event(GameEventType.HERO_ACTIVE, [1]);
  }

  static setHeroProp(info: HeroInfo, withSkills = true, rebirth = false): void {
    const hero = HeroData.getHeroById(info.defId) ?? new HeroDataClass();
    const { lv, rank, star, exp, equ1Valid, equ2Valid, equ3Valid, equ4Valid, talentSite } = info;
    Object.assign(hero, { uid: num(info.heroUid), id: info.defId, lv, rank, star, exp, equ1Valid, equ2Valid, equ3Valid, equ4Valid, talentSite, wakeSite: info.wakenId });
    hero.OldFSkLv = [info.sk1Lv, info.sk2Lv, info.sk3Lv, info.sk4Lv];
    hero.FSkLv = hero.OldFSkLv.map(HeroData.getRealSkillLv);
    hero.ASkLv = [info.inSk1Lv, info.inSk2Lv, info.inSk3Lv, info.inSk4Lv];
    [hero.secondJob, hero.jobSite] = info.jobStr ? info.jobStr.split(':').map(Number) : [0, 0];
    hero.phantomInfo = info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [];
    hero.aryPhantomCards = wornCards(hero.phantomInfo);
    hero.resonanceSks = info.resonanceSks ? info.resonanceSks.split(',') : [NO_RESONANCE, NO_RESONANCE, NO_RESONANCE, NO_RESONANCE];
    hero.attributes = {};
    HeroData.refreshProps(HeroData.PropKey, info.propvalue, hero);
    HeroData.refreshProps(HeroData.InterPropKey, info.propsvalue, hero);
    hero.power = num(info.power) || NO_POWER;
    hero.itArmy = info.armyDefId;
    hero.strength = num(info.power) + (info.armyDefId ? HeroData.troopPower(info.armyDefId) : 0);
    HeroData.getHero()[info.defId] = hero;
    if (info.heroAttack.length) {
      hero.heroUnion = info.heroAttack.map(({ type, lv: level, num: step }) => ({ type, lv: level, num: step }));
      hero.refreshHeroActUnion();
    }
    const status = HeroData.formatHeroStatus(info.heroStatus, info.defId);
    Object.assign(hero.heroStateParam, { nCityID: status.cityId, nCityState: status.cityStatus });
    hero.costFood = Number(TemplateReader.getTemplateById(TemplateReader.HEROLV, lv)?.needFood ?? 0);
    const template = TemplateReader.getTemplateById(TemplateReader.HERO, info.defId) as Record<string, unknown> | undefined;
    if (template) for (const key of SysGameConfig.HERO_TEMPLATE_KEY) (hero as unknown as Record<string, unknown>)[key] = template[key];
    if (info.quality > 0) hero.potential = info.quality;
    HeroData.refreshUnionMark(hero.uid);
    if (withSkills) HeroData.setSkills(hero, true);
    if (rebirth) ManageBasis.DataStatistics.HeroUpload({ ...hero, skillLv: hero.FSkLv }, '重生');
  }

  private static troopPower(troop: number): number {
    return Number(ManageBasis.classes.CampData?.inst.getCamp(troop)?.power ?? 0);
  }

  private static setSkills(hero: HeroDataClass, resonance: boolean): void {
    const [attack, fighting, stationed] = HeroData.getHeroAllSkill(hero.id, hero.potential, resonance);
    hero.attackId = attack[0] ?? 0;
    hero.FSkId = fighting;
    hero.ASkId = stationed;
  }

  static setHeroSk(heroId: Id, skillIndex = 0, resonance = ''): void {
    const hero = HeroData.getHeroById(heroId);
    if (!hero) return;
    if (skillIndex && resonance) hero.resonanceSks[skillIndex - 1] = resonance;
    HeroData.setSkills(hero, true);
  }

  /** "state,city,cityState,troop,troopUid" */
  static formatHeroStatus(text: string, _heroId: Id = 0): HeroStatus {
    const [heroState = 0, cityId = 0, cityStatus = 0, armyDefId = 0, armyUId = 0] = text.split(',').map((part) => Number(part) || 0);
    return { heroState, cityId, cityStatus, armyDefId, armyUId };
  }

  // Changes that the server tells

  static setHeroUpProps(reply: Reply<'ProtoHero_HeroUpdatePropReq'>): void {
    const { inst } = HeroData;
    for (const entry of reply.heroProps) {
      const id = num(entry.heroId);
      const hero = (HeroData.getHero()[id] ??= Object.assign(new HeroDataClass(), { id }));
      if (id === inst.upDataHeroId) {
        HeroData.HeroPreviewPower = hero.strength;
        HeroData.HeroPreviewProp = { ...hero.attributes };
      }
      HeroData.refreshProps(reply.propkey, entry.propvalue, hero);
      hero.power = num(entry.power);
      hero.strength = hero.power + (hero.itArmy ? HeroData.troopPower(hero.itArmy) : 0);
      hero.itArmy = ManageBasis.classes.CampData?.inst.ArmyUidToId(num(entry.armyUid)) ?? 0;
      if (entry.quality > 0) {
        hero.potential = entry.quality;
        HeroData.setSkills(hero, true);
      }
    }
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  getHeroStrength(heroId: Id, troopPower: number): void {
    const hero = HeroData.getHeroById(heroId);
    if (hero) hero.strength = hero.power + troopPower;
  }

  static initHeroBindInfo(): void {
    HeroData.m_mapHeroBindInfo.clear();
    HeroData.m_mapArmyBindInfo.clear();
    for (const hero of Object.values(HeroData.getHero())) {
      if (!(hero.itArmy > 0)) continue;
      HeroData.m_mapHeroBindInfo.set(hero.id, { id: hero.itArmy, oldID: 0 });
      HeroData.m_mapArmyBindInfo.set(hero.itArmy, { id: hero.id, oldID: 0 });
    }
  }

  // Questions

  static isOpenTalent(): boolean {
    return false;
  }

  /** Newest and strongest first. */
  static sortHero(a: HeroDataClass, b: HeroDataClass): number {
    const rank = (hero: HeroDataClass) => (hero.id === HeroData.newHeroID ? 2 : HeroData.newActiveHeroID[hero.id] ? 1 : 0);
    return rank(b) - rank(a) || b.power - a.power || b.potential - a.potential || a.id - b.id;
  }

  /** Added once to the power of a team: what the player himself is worth. */
  static getOtherPower(): number {
    return 0;
  }

  /** The army food that a battle of this type costs. */
  static getCombatNeedFood(_heroes: number, _battleType: number, _level = 0): number {
    return 0;
  }

  static getTeamAttr(kind: string, heroIds: readonly number[]): number {
    return heroIds.reduce((sum, id) => sum + (HeroData.getHeroById(id)?.attributes[kind] ?? 0), 0);
  }

  static getCountry(country: Id, slot = false): { text: string; icon: string; url: string } {
    const known = COUNTRIES[Number(country)];
    const url = known ? `ui://Head/${known[1]}${slot ? '_slot' : ''}` : '';
    return { text: known ? TemplateReader.getLanguageById(known[0]) : 'erro', icon: url, url };
  }

  static getJobName(job: Id): string {
    return TemplateReader.getLanguageById(FIRST_JOB_NAME + Number(job) - 1);
  }

  static getTipName(tipId: Id, _kind = 0): string {
    return TemplateReader.getLanguageById(tipId);
  }

  static getNameByID(itemId: Id): string {
    return String(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.name ?? '');
  }

  /** Souls for a star: 0 to reach it, 1 to recruit the hero, 2 that a second one gives back. */
  static getHeroSoulNum(hero: { potential?: Id }, star: object | undefined, kind = 0): number {
    const row = star as { count?: unknown; active?: unknown; backNum?: unknown } | undefined;
    const list = String([row?.count, row?.active, row?.backNum][kind] ?? '').split(',');
    return Number(list[Number(hero.potential ?? 2) - 2] ?? 0) || 0;
  }

  /** Writes name, grade and country into the parts that a component has. */
  static getHeroNameCom(hero: { name: string; potential: number; country: number }, component: UiComponent, _kind = 0): void {
    const name = component.findChild('text_name');
    if (name) {
      name.text = hero.name;
      name.color = SysGameConfig.HERO_RANK_COLOR[hero.potential + 1];
    }
    const country = HeroData.getCountry(hero.country);
    ComFunConfig.getzZICON(component.findChild('lod_grade'), hero.potential);
    const logo = component.findChild('lod_country');
    if (logo) logo.url = country.url;
    const text = component.findChild('text_country');
    if (text) text.text = country.text;
  }

  static getNeedItemFrom(itemID: Id, demandNum: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
  }

  static getMoneyFrom(silver: number): void {
    HeroData.getNeedItemFrom(10002, silver);
  }
}
