/*
 * Copies server messages about heroes into the shared records, completes them from the template
 * tables and keeps two mirrored maps of who leads which troops. The attribute names must be taken
 * by takeKeys before messages are stored, because values arrive as bare lists. For display,
 * getHeroData builds a separate object by similar steps and leaves the records untouched, so it
 * also works for heroes the player does not own.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import type { Messages } from '../proto/gen/messages';
import { HeroChecks } from './HeroChecks';
import { HeroDataClass } from './HeroDataClass';
import { wornCards } from './wornCards';

type HeroInfo = Messages['ProtoHero.HeroInfo'];
type Id = number | string;

/** Who fights with whom: the partner now, and the one before. */
export interface HeroBindInfo {
  id: number;
  oldID: number;
}

/** What a status text says; it may end early. */
export type HeroStatus = Partial<Record<'heroState' | 'cityId' | 'cityStatus' | 'armyDefId' | 'armyUId', number>>;

const NO_POWER = 2333;
const NO_POWER_SHOWN = 2222;
const NO_RESONANCE = '0:0';
const NO_CARDS = '1,true,0,0;2,false,0,0;3,false,0,0;4,false,0,0';
const UNION_SEEN = 'local';

/** Turns what the server says of a hero into his record. */
export class HeroStore extends HeroChecks {
  /** The attributes that the records' lists of values belong to. */
  static PropKey: readonly string[] = [];
  static InterPropKey: readonly string[] = [];
  static readonly m_mapHeroBindInfo = new Map<number, HeroBindInfo>();
  static readonly m_mapArmyBindInfo = new Map<number, HeroBindInfo>();

  /** A server of another version may order its lists in another way. */
  static takeKeys(propkey: readonly string[], propskey: readonly string[] = []): void {
    // An empty list leaves the names already in use.
    if (propkey.length) HeroStore.PropKey = propkey;
    if (propskey.length) HeroStore.InterPropKey = propskey;
  }

  static setHeroProp(info: HeroInfo, withSkills = true, rebirth = false): void {
    const template = TemplateReader.getTemplateById(TemplateReader.HERO, info.defId);
    if (!template) {
      report(`the server names an unknown hero ${info.defId}`);
      return;
    }
    // An existing record is filled again rather than replaced, so whoever holds it sees the new
    // values, and a hero so far known by attributes alone becomes an owned one.
    const hero = HeroStore.getHeroById(info.defId) ?? new HeroDataClass();
    const { lv, rank, star, exp, equ1Valid, equ2Valid, equ3Valid, equ4Valid, talentSite } = info;
    Object.assign(hero, {
      uid: num(info.heroUid),
      id: info.defId,
      lv,
      rank,
      star,
      exp,
      equ1Valid,
      equ2Valid,
      equ3Valid,
      equ4Valid,
      talentSite,
      wakeSite: info.wakenId,
    });
    hero.OldFSkLv = [info.sk1Lv, info.sk2Lv, info.sk3Lv, info.sk4Lv];
    // The levels as sent stay in OldFSkLv; this list holds them converted for display.
    hero.FSkLv = hero.OldFSkLv.map(HeroStore.getRealSkillLv);
    hero.ASkLv = [info.inSk1Lv, info.inSk2Lv, info.inSk3Lv, info.inSk4Lv];
    [hero.secondJob, hero.jobSite] = jobOf(info.jobStr);
    hero.phantomInfo = info.phantomBodyInfo ? info.phantomBodyInfo.split(';') : [];
    hero.aryPhantomCards = wornCards(hero.phantomInfo);
    // Four empty entries let setHeroSk write to a single position later, and "0:0" is skipped when
    // skills are worked out.
    hero.resonanceSks = info.resonanceSks
      ? info.resonanceSks.split(',')
      : [NO_RESONANCE, NO_RESONANCE, NO_RESONANCE, NO_RESONANCE];
    // Starts empty so that an attribute missing from this message does not linger from the last.
    hero.attributes = {};
    HeroStore.refreshProps(HeroStore.PropKey, info.propvalue, hero);
    HeroStore.refreshProps(HeroStore.InterPropKey, info.propsvalue, hero);
    hero.power = num(info.power) || NO_POWER;
    hero.itArmy = info.armyDefId;
    hero.strength = num(info.power) + HeroStore.troopPower(info.armyDefId);
    // Must come before setSkills, which finds the hero through this map.
    HeroStore.getHero()[info.defId] = hero;
    // An empty list keeps the union data from before.
    if (info.heroAttack.length) {
      hero.heroUnion = info.heroAttack.map(({ type, lv: level, num: step }) => ({ type, lv: level, num: step }));
      hero.refreshHeroActUnion();
    }
    HeroStore.takeStatus(hero, HeroStore.formatHeroStatus(info.heroStatus, info.defId));
    hero.costFood = HeroStore.foodOfLevel(lv);
    Object.assign(hero, fieldsOf(template));
    // The quality sent overrides the one just copied from the template, so it has to follow that
    // copy and precede setSkills, which picks the template by potential.
    if (info.quality > 0) hero.potential = info.quality;
    HeroStore.refreshUnionMark(hero.uid);
    if (withSkills) HeroStore.setSkills(hero);
    if (rebirth) HeroStore.tellStatistics(hero, '重生');
  }

  /** A hero of whom so far only the attributes are known; he counts as owned when his uid comes. */
  protected static awaitedHero(id: number): HeroDataClass {
    const hero = new HeroDataClass();
    Object.assign(hero, { id }, fieldsOf(TemplateReader.getTemplateById(TemplateReader.HERO, id)));
    // Stored without a uid, so getHeroNum and getHeroAttributes pass him over until setHeroProp
    // fills this same object.
    return (HeroStore.getHero()[id] = hero);
  }

  static setHeroSk(heroId: Id, skillIndex = 0, resonance = ''): void {
    const hero = HeroStore.getHeroById(heroId);
    if (!hero) return;
    // Positions count from 1 here: skillIndex 2 writes entry 1. With 0 or an empty resonance the
    // skills are just worked out again.
    if (skillIndex && resonance) hero.resonanceSks[skillIndex - 1] = resonance;
    HeroStore.setSkills(hero);
  }

  protected static setSkills(hero: HeroDataClass): void {
    const [attack, fighting, stationed] = HeroStore.getHeroAllSkill(hero.id, hero.potential);
    hero.attackId = attack[0] ?? 0;
    hero.FSkId = fighting;
    hero.ASkId = stationed;
  }

  protected static troopPower(troop: number): number {
    // Counts as 0 without troops, and also when the camp class or the camp is not there.
    return troop ? Number(ManageBasis.classes.CampData?.inst.getCamp(troop)?.power ?? 0) : 0;
  }

  protected static foodOfLevel(level: number): number {
    return Number(TemplateReader.getTemplateById(TemplateReader.HEROLV, level)?.needFood ?? 0);
  }

  protected static tellStatistics(hero: HeroDataClass, reason: string): void {
    ManageBasis.DataStatistics?.HeroUpload({ ...hero, skillLv: hero.FSkLv }, reason);
  }

  /** Whether the union page was opened on this game day; "0" until it is. */
  protected static refreshUnionMark(uid: number): void {
    const seen = ComFunConfig.LoadLocalUserData(UNION_SEEN + uid);
    // A mark older than one day before the coming reset belongs to an earlier game day and is set
    // back; a later one is left alone.
    if (!seen || Number(seen) < CharData.getDayResetTime() - DAY) ComFunConfig.SaveLocalUserData(UNION_SEEN + uid, '0');
  }

  /** "state,city,cityState,troop,troopUid" */
  static formatHeroStatus(text: string, _heroId: Id = 0): HeroStatus {
    // Empty text gives no parts at all instead of a single 0, so takeStatus keeps the known city.
    // "3,12,1" yields state 3, city 12 and city state 1, with the troop fields undefined.
    const [heroState, cityId, cityStatus, armyDefId, armyUId] = (text ? text.split(',') : []).map(
      (part) => Number(part) || 0,
    );
    return { heroState, cityId, cityStatus, armyDefId, armyUId };
  }

  protected static takeStatus({ heroStateParam }: HeroDataClass, { cityId, cityStatus }: HeroStatus): void {
    // Only a missing value keeps the old one; a 0 that was sent does overwrite it.
    heroStateParam.nCityID = cityId ?? heroStateParam.nCityID;
    heroStateParam.nCityState = cityStatus ?? heroStateParam.nCityState;
  }

  // Who leads which troops

  static initHeroBindInfo(): void {
    // Builds both maps anew from the records, which also forgets earlier partners: each oldID
    // starts at 0 again.
    HeroStore.m_mapHeroBindInfo.clear();
    HeroStore.m_mapArmyBindInfo.clear();
    for (const hero of Object.values(HeroStore.getHero())) {
      if (!(hero.itArmy > 0)) continue;
      HeroStore.m_mapHeroBindInfo.set(hero.id, { id: hero.itArmy, oldID: 0 });
      HeroStore.m_mapArmyBindInfo.set(hero.itArmy, { id: hero.id, oldID: 0 });
    }
  }

  /** Whether anything is new. */
  static updateHeroBindInfo(heroId: number, troop: number): boolean {
    const bind = (map: Map<number, HeroBindInfo>, key: number, id: number): 'new' | 'changed' | 'same' => {
      const known = map.get(key);
      if (known?.id === id) return 'same';
      map.set(key, { id, oldID: known?.id ?? 0 });
      return known ? 'changed' : 'new';
    };
    // Bound on its own line because the `||` below would skip this step whenever the troop side is
    // new. If hero 5 goes from troop 11 to 12, his entry becomes id 12 with oldID 11.
    const hero = bind(HeroStore.m_mapHeroBindInfo, heroId, troop) !== 'same';
    // Troop 0 means none and gets no entry. On the troop side only a first entry counts as news; a
    // change of leader there does not by itself.
    return (troop > 0 && bind(HeroStore.m_mapArmyBindInfo, troop, heroId) === 'new') || hero;
  }

  // Heroes who need not be the player's

  /** What the detail and share panels show of a hero, with `isMax` at the end of every track. */
  getHeroData(
    source: Partial<HeroInfo> & { id?: Id; shareType?: unknown; skChange?: Record<number, Id> },
    isMax = false,
    propKeys: readonly string[] | null = null,
    innerKeys: readonly string[] | null = null,
  ) {
    const id = Number(source.defId || source.id || 0);
    const template = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    // Shared heroes get attributes from the template; others get them from the lists sent, and
    // only if the matching names are passed in.
    const shown = { attributes: source.shareType && template ? HeroStore.getTempleData(template) : {} };
    if (!source.shareType) {
      if (propKeys) HeroStore.refreshProps(propKeys, source.propvalue ?? [], shown);
      if (innerKeys) HeroStore.refreshProps(innerKeys, source.propsvalue ?? [], shown);
    }
    const [secondJob, jobSite] = jobOf(source.jobStr ?? '');
    const skill = (level: number | undefined) => HeroStore.getRealSkillLv(level ?? 0);
    const hero = {
      uid: num(source.heroUid),
      id,
      lv: source.lv || 0,
      rank: source.rank ?? 1,
      star: source.star ?? 0,
      attributes: shown.attributes,
      FSkLv0: skill(source.sk1Lv),
      FSkLv1: skill(source.sk2Lv),
      FSkLv2: skill(source.sk3Lv),
      FSkLv3: skill(source.sk4Lv),
      ASkLv0: source.inSk1Lv || 0,
      ASkLv1: source.inSk2Lv || 0,
      ASkLv2: source.inSk3Lv || 0,
      ASkLv3: source.inSk4Lv || 0,
      strength: num(source.power) || NO_POWER_SHOWN,
      talentSite: source.talentSite || 0,
      secondJob,
      jobSite,
      phantomInfo: (source.phantomBodyInfo || NO_CARDS).split(';'),
      aryPhantomCards: [] as object[],
      attackId: 0,
      FSkId: [] as number[],
      ASkId: [] as number[],
      ...fieldsOf(template),
    };
    // Overrides what was read from the source, and comes before the skills are worked out so that
    // they awaken by the highest star.
    if (isMax) {
      const top = HeroStore.HeroSkillLv;
      Object.assign(hero, {
        lv: SysGameConfig.PLAYER_MAX_LV,
        star: SysGameConfig.HERO_MAX_STAR,
        rank: HeroStore.getMaxRank(),
        FSkLv0: top,
        FSkLv1: top,
        FSkLv2: top,
        FSkLv3: top,
        talentSite: HeroStore.getMaxTalentSite(),
        attributes: HeroStore.getHeroMaxProp(id),
        secondJob: 0,
        jobSite: 0,
      });
    }
    // As in setHeroProp, the quality sent replaces that of the template before the skills are
    // chosen by it.
    if (source.quality) hero.potential = source.quality;
    hero.aryPhantomCards = wornCards(hero.phantomInfo);
    const lists = this.getHeroAllSkill(hero, hero.potential, source.skChange);
    // For an unknown hero there are no lists, and the empty defaults above stay. An empty attack
    // list gives attackId 0.
    if (lists) [[hero.attackId = 0], hero.FSkId, hero.ASkId] = lists;
    return hero;
  }

  getHeroDataByType(
    shareType: unknown,
    isMax: boolean,
    heroId: Id,
    heroData: Partial<HeroInfo> | null,
    propKeys: readonly string[] | null,
    innerKeys: readonly string[] | null,
  ): ReturnType<HeroStore['getHeroData']> {
    return this.getHeroData(
      heroData ?? { ...TemplateReader.getTemplateById(TemplateReader.HERO, heroId), id: heroId, shareType },
      isMax,
      propKeys,
      innerKeys,
    );
  }
}

/** The fields of his row that a record carries. */
function fieldsOf(
  row: object | undefined,
): Pick<HeroDataClass, 'name' | 'potential' | 'job' | 'country' | 'needSoul' | 'heroYuan' | 'talentSkill'> {
  const columns = (row ?? {}) as Record<string, unknown>;
  // A missing row still yields each key, with the value undefined, so assigning the result clears
  // those fields instead of keeping old ones.
  return Object.fromEntries(SysGameConfig.HERO_TEMPLATE_KEY.map((key) => [key, columns[key]])) as ReturnType<
    typeof fieldsOf
  >;
}

/** "job:step" */
function jobOf(text: string): [job: number, step: number] {
  // "3:2" gives job 3 and step 2, "3" gives step 0, and empty text gives 0 for both.
  const [job = 0, step = 0] = text ? text.split(':').map(Number) : [];
  return [job, step];
}
