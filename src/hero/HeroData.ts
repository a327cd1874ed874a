/*
 * Applies the server's messages about heroes to the records inherited from HeroStore and answers
 * questions about those records. initData fills them at login; later replies look a hero up,
 * usually by uid, change his record in place, and then raise an event or open a panel. A reply for
 * a uid without a record is skipped. Static fields hold what concerns the player as a whole, while
 * the single object behind inst holds what the open pages remember, such as the shown hero and the
 * levels before the last rise. clearData undoes all of this before another player logs in.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { BattleType } from '../core/BattleType';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hasId } from '../core/hasId';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import type { HeroDataClass } from './HeroDataClass';
import { HeroStore } from './HeroStore';
import { TRAINING_SLOTS } from './rules';
import { battleFood } from './teamRules';

export type { HeroBindInfo, HeroStatus } from './HeroStore';

type Id = number | string;
/**
 * One number for each training slot: slot n sits at position n - 1, which is how HeroOneKeyTrain
 * reads them.
 */
type Flags = readonly [number, number, number, number];
/** What the fate page shows of a fate. */
export interface FateShown {
  /**
   * Passed on to the panel only. The level that is stored comes from the count in
   * setHeroFateLvAdd, not from this field.
   */
  lv?: number;
  name?: string;
  star?: number;
  maxLv?: number;
  lastProp?: string;
  newProp?: string;
  newskillId?: number;
  lastskillId?: number;
}

const CITY_LOST = 1010;

/** The heroes of the player: filled at every login, kept up to date by what the server says. */
export class HeroData extends HeroStore {
  private static _inst: HeroData | null = null;

  /**
   * Both counts come with the login reply and return to 0 at the daily reset.
   */
  static TransferTime = 0;
  static oneKeyAdd = 0;
  /** Heroes that recruitment has featured. */
  static heroIDary: number[] = [];
  /**
   * sortHero puts this hero ahead of those marked in newActiveHeroID.
   */
  static newHeroID = 0;
  static newActiveHeroID: Record<string, boolean> = {};
  /**
   * Keys here and in HeroSkillSNew are the hero's id with the skill's id right behind it, so hero
   * 12 and skill 345 give "12345".
   */
  static HeroSkillNew: Record<string, boolean> = {};
  static HeroSkillSNew: Record<string, boolean> = {};
  /**
   * Keyed by hero id followed by slot. Holds 1 if the slot was already filled before the last
   * HeroOneKeyTrain, otherwise 0.
   */
  static IsTrain: Record<string, number> = {};
  static HeroPrePropstar: Record<string, number> = {};
  /**
   * Attributes of the shown hero as they were before the latest update; together with
   * HeroPreviewPower they are what the floating differences are measured against.
   */
  static HeroPreviewProp: Record<string, number> = {};
  static HeroPreviewPower = 0;
  /**
   * Tells setHeroArmy which hero in the reply is the one being given troops; any other hero there
   * counts as the other side.
   */
  static HeroBindUID = 0;
  static HeroBindArmyID = 0;
  static rebirthUID = 0;
  static continuousUp = 0;
  static isTraining = false;

  /**
   * Level held just before the latest HeroLvUP.
   */
  heroPreviousLv = 0;
  /** 0 while the level page raises a hero. */
  heroUpdataType = -1;
  /**
   * Level before the latest HeroSkillUP, taken from FSkLv and therefore already converted by
   * getRealSkillLv.
   */
  preSkillLv = 0;
  preSkillSLv = 0;
  /** 1 while the skill page raises several levels at once. */
  skillUpType = 0;
  /**
   * While this is 0, HeroInterSkillUp stores the level but raises no event and tells no
   * statistics.
   */
  skillSUpType = 0;
  lastSite?: number;
  upTalentHeroId = 0;
  talentUpType = 0;
  talentPageLastSilver = 0;
  talentPageLastMaterial = 0;
  /** The hero whom the hero window shows. */
  upDataHeroId = 0;
  /** Whether changes of his attributes float over the window. */
  isFloatWorld = true;
  heroUnionUid = 0;
  heroUnionType = 0;
  heroUnionStar = 0;

  /**
   * Created at first use and never replaced: clearData resets the fields of this same object, so a
   * reference kept elsewhere stays valid.
   */
  static get inst(): HeroData {
    return (HeroData._inst ??= new HeroData());
  }

  // A login and its end

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
    timer.frameOnce(1, HeroData, HeroData.loadQualityMarks);
  }

  /**
   * The stored text lists marks as id:time, so "12:1700" becomes key "12" with value 1700. Keys
   * stay strings, and a lookup with a numeric id would miss them. Clearing first keeps marks of an
   * earlier load from surviving.
   */
  private static loadQualityMarks(): void {
    const marks = GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_HERO_QUALITY_RED_DOT) ?? '';
    HeroData.m_mapQualityRedDot.clear();
    for (const mark of splitList(marks)) {
      const [id, time] = mark.split(':');
      HeroData.m_mapQualityRedDot.set(id, Number(time));
    }
  }

  /** Nothing of one player may reach the next. */
  static clearData(): void {
    // Names the same event, caller and method as the registration in receiveLogin.
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
    // Empties these maps key by key instead of replacing them, so code that holds one of them sees
    // it empty too.
    for (const map of [HeroData.getHero(), HeroData._heroFate]) for (const id of Object.keys(map)) delete map[id];
    for (const map of [HeroData.m_mapQualityRedDot, HeroData.m_mapHeroBindInfo, HeroData.m_mapArmyBindInfo])
      map.clear();
    HeroData.newActiveHeroID = {};
    HeroData.HeroSkillNew = {};
    HeroData.HeroSkillSNew = {};
    HeroData.IsTrain = {};
    HeroData.heroIDary = [];
    HeroData.HeroPrePropstar = {};
    HeroData.HeroPreviewProp = {};
    HeroData.newHeroID =
      HeroData.rebirthUID =
      HeroData.HeroBindUID =
      HeroData.HeroBindArmyID =
      HeroData.HeroPreviewPower =
        0;
    HeroData.TransferTime = HeroData.oneKeyAdd = 0;
    // Drops a showExpBook still waiting from HeroLvUP, which would otherwise fire after the player
    // has gone.
    timer.clearAll(HeroData.inst);
    // Copies the starting values of a fresh object over the old one, keeping the identity of inst.
    Object.assign(HeroData.inst, new HeroData());
  }

  static everyDayReset(): void {
    // The counts go to 0 before the event, so that listeners already read the new day's values.
    HeroData.TransferTime = HeroData.oneKeyAdd = 0;
    GameEventManager.event(GameEventType.HERO_EVERYDAY_REFRESH);
    for (const hero of Object.values(HeroData.getHero())) HeroData.refreshUnionMark(hero.uid);
  }

  static initData(reply: Reply<'ProtoHero_HeroGetHeroInfoReq'>): void {
    for (const fate of splitList(reply.heroYuanStr)) {
      // A fate arrives as id_level: "7_3" stores level 3 for fate 7.
      const [id, level] = fate.split('_');
      HeroData._heroFate[id] = Number(level);
    }
    HeroData.TransferTime = reply.changeJobTimes;
    HeroData.oneKeyAdd = reply.upRankCount;
    HeroData.takeKeys(reply.propkey, reply.propskey);
    const infos = Object.values(reply.heroInfomap);
    for (const info of infos) HeroData.setHeroProp(info, false);
    // Heroes lend each other skills, so all must be there first.
    for (const info of infos) HeroData.setHeroSk(info.defId);
    HeroData.initHeroBindInfo();
    // Copied because getIsShowAct later pushes into this list, which would otherwise change the
    // reply's own array.
    HeroData.heroIDary = [...reply.actHero];
    // Raised last, when records, skills and troop bindings are all in place for the listeners.
    GameEventManager.event(GameEventType.HERO_ACTIVE, [1]);
  }

  // Changes that the server tells

  static setHeroUpProps(reply: Reply<'ProtoHero_HeroUpdatePropReq'>): void {
    const { inst } = HeroData;
    for (const entry of reply.heroProps) {
      // An entry may name a hero who has no record yet; namedHero then turns to awaitedHero, and
      // only ids it cannot place are skipped.
      const hero = HeroData.namedHero(num(entry.heroId));
      if (!hero) continue;
      const isShown = hero.id === inst.upDataHeroId;
      // Must run before refreshProps and the new power, or there would be no old values left to
      // compare with. The attributes are copied, so that changes made to the original object don't
      // reach the saved ones.
      if (isShown) {
        HeroData.HeroPreviewPower = hero.strength;
        HeroData.HeroPreviewProp = { ...hero.attributes };
      }
      HeroData.refreshProps(reply.propkey, entry.propvalue, hero);
      hero.power = num(entry.power);
      // The troop types may still be on their way; the hero's own record knows his.
      hero.itArmy = num(entry.armyUid)
        ? ManageBasis.classes.CampData?.inst.ArmyUidToId(num(entry.armyUid)) || hero.itArmy
        : 0;
      // Needs the new power and the new troop type from the lines above. With power 5000 and
      // troops worth 1200 the strength becomes 6200.
      hero.strength = hero.power + HeroData.troopPower(hero.itArmy);
      // A quality of 0 leaves potential and skills as they are. A positive one replaces the
      // potential first, and setSkills then works on the changed hero.
      if (entry.quality > 0) {
        hero.potential = entry.quality;
        HeroData.setSkills(hero);
      }
      // Only the hero in the window gets floating differences, and only while isFloatWorld allows
      // them.
      if (isShown && inst.isFloatWorld)
        HeroData.getAttributeTips(hero.attributes, HeroData.HeroPreviewProp, hero.power, HeroData.HeroPreviewPower);
    }
    // Raised once for the whole reply, after the last entry.
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  /** The server names a hero by his template here, or by his uid. */
  private static namedHero(id: number): HeroDataClass | undefined {
    // The template id is tried first, so it wins if a number could be read both ways. A number
    // that fits no record but has a row in the hero table leads to awaitedHero; anything else
    // gives undefined.
    const known = HeroData.getHeroById(id) ?? HeroData.getHeroByUid(id);
    return known ?? (TemplateReader.getTemplateById(TemplateReader.HERO, id) ? HeroData.awaitedHero(id) : undefined);
  }

  /**
   * Recomputes the strength with a troop power supplied by the caller instead of looking it up
   * from itArmy. Returns nothing, and does nothing for a hero without a record.
   */
  getHeroStrength(heroId: Id, troopPower: number): void {
    const hero = HeroData.getHeroById(heroId);
    if (hero) hero.strength = hero.power + troopPower;
  }

  /**
   * Stores the new level and may schedule the hint about missing books. The old level is kept
   * first, because both the hint and heroPreviousLv depend on it.
   */
  static HeroLvUP(uid: Id, level: number, experience: number): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    const { inst } = HeroData;
    const before = (inst.heroPreviousLv = hero.lv);
    Object.assign(hero, { lv: level, exp: experience, costFood: HeroData.foodOfLevel(level) });
    HeroData.tellStatistics(hero, '升级');
    // A hero who has reached the player's own level gets no hint.
    if (level >= CharData.lv) return;
    // An unchanged level brings the hint whatever heroUpdataType says. After a real rise it comes
    // only if that field is not 0 and fewer than ten levels were gained: from 20 to 29 passes,
    // since 20 > 19, but from 20 to 30 does not.
    if (level === before) timer.once(400, inst, inst.showExpBook);
    else if (inst.heroUpdataType !== 0 && before > level - 10) timer.once(550, inst, inst.showExpBook);
  }

  /** The books have run out before the next level. */
  showExpBook(): void {
    // Runs after a delay, so hero, panel and level are looked up anew: by now the window may be
    // closed or show somebody else.
    const hero = HeroData.getHeroById(this.upDataHeroId);
    if (!hero || !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI) || HeroData.getIsUpLevel(hero))
      return;
    HeroData.getNeedItemFrom(GameDataConfig.LEVEL_UP_BOOK_1, 1);
  }

  /**
   * Keeps a skill level twice: FSkLv holds the converted level that the rest of this class
   * compares, OldFSkLv the number exactly as sent. Skill indexes start at 1, array positions at 0.
   */
  private static setSkillLevel(hero: HeroDataClass, index: number, sent: number): void {
    hero.FSkLv[index - 1] = HeroData.getRealSkillLv(sent);
    hero.OldFSkLv[index - 1] = sent;
  }

  static HeroSkillUP(uid: Id, index: number, sent: number): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    HeroData.inst.preSkillLv = hero.FSkLv[index - 1];
    HeroData.setSkillLevel(hero, index, sent);
    // The level is stored in any case; with type 0 the click event and the statistics are left
    // out.
    if (HeroData.inst.skillUpType === 0) return;
    GameEventManager.event(GameEventType.HERO_SKILL_CLICK, [index, hero, 0]);
    // Not told once the skill has caught up with the hero's level.
    if (hero.FSkLv[index - 1] < hero.lv) HeroData.tellStatistics(hero, '升技能');
  }

  /**
   * Takes levels keyed by skill index and sends one event for each skill that really changed, but
   * tells the statistics once for the whole batch.
   */
  static HeroAllSkillUp(uid: Id, levels: Record<string, number>): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    for (const index of TRAINING_SLOTS) {
      const sent = levels[index];
      // Compares converted levels, so a skill that is absent from the reply or already at that
      // level causes no event.
      if (sent === undefined || HeroData.getRealSkillLv(sent) === hero.FSkLv[index - 1]) continue;
      HeroData.setSkillLevel(hero, index, sent);
      GameEventManager.event(GameEventType.HERO_SKILL_CLICK, [index, hero, 0]);
    }
    HeroData.tellStatistics(hero, '升技能');
  }

  /**
   * Counterpart of HeroSkillUP for ASkLv. The level is stored as sent, without conversion, and the
   * last event parameter is 1 instead of 0.
   */
  static HeroInterSkillUp(uid: Id, index: number, level: number): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    HeroData.inst.preSkillSLv = hero.ASkLv[index - 1];
    hero.ASkLv[index - 1] = level;
    if (HeroData.inst.skillSUpType === 0) return;
    GameEventManager.event(GameEventType.HERO_SKILL_CLICK, [index, hero, 1]);
    if (level < hero.lv) HeroData.tellStatistics(hero, '升技能');
  }

  /** Stars (in some editions training ranks) open skills: gives those that are new. */
  private static openSkills(
    hero: HeroDataClass,
    opened: readonly [normal: number, stationed: number],
    before: number,
    now: number,
  ): { skillID?: number; skillSID?: number } {
    const found: { skillID?: number; skillSID?: number } = {};
    // Handles both kinds in one pass: kind 0 is FSkLv with FSkId, kind 1 is ASkLv with ASkId.
    [hero.FSkLv, hero.ASkLv].forEach((levels, kind) => {
      const index = opened[kind];
      // Index 0 means that nothing opened. A skill that already has a level keeps it; a new one
      // starts at 1.
      if (index > 0 && !levels[index - 1]) {
        levels[index - 1] = 1;
        if (kind === 0) hero.OldFSkLv[index - 1] = 1;
      }
      // The number of open skills at the new grade also points to the newest one. Going from 2 to
      // 3 reports the skill at position 2; a jump from 1 to 3 reports just that last one as well.
      // With an equal count or no skill id there is no mark and no event.
      const count = HeroData.getGradeNum(hero.id, kind, now);
      const skill = (kind === 0 ? hero.FSkId : hero.ASkId)[count - 1];
      if (count === HeroData.getGradeNum(hero.id, kind, before) || !skill) return;
      found[kind === 0 ? 'skillID' : 'skillSID'] = skill;
      (kind === 0 ? HeroData.HeroSkillNew : HeroData.HeroSkillSNew)[`${hero.id}${skill}`] = true;
      GameEventManager.event(GameEventType.HERO_RED_POINT);
    });
    return found;
  }

  /**
   * Reads the hero after his change, so callers must write the new star or rank first. The entries
   * of `more` are spread last and would replace a default of the same name.
   */
  private static showUpgrade(hero: HeroDataClass, openType: number, more: object, reason: string): void {
    const { lv, rank, star, id, name, attributes, potential } = hero;
    openPanel(PanelManageIdx.HERO_HEROTRAINING_UPDATE, {
      lv,
      rank,
      star,
      id,
      name,
      attributes,
      potential,
      openType,
      datatype: 0,
      ...more,
    });
    HeroData.tellStatistics(hero, reason);
  }

  /**
   * Up to HERO_WITHOUT_UPSKILL stars a rise may open skills through openSkills; beyond it, stars
   * awaken skills instead. The old star is saved before it is overwritten, as both ways compare
   * before and after.
   */
  static HeroStarUP(uid: Id, star: number, openedSkill: number, openedStationed: number): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    const before = hero.star;
    hero.star = star;
    let more: object = {};
    if (star > GameDataConfig.HERO_WITHOUT_UPSKILL) {
      const awakened = HeroData.getSkillNumByStar(star);
      HeroData.setSkills(hero);
      // Only a grown count yields a skill for the panel: when it goes from 1 to 2, the entry at
      // position 1 is taken.
      if (awakened > HeroData.getSkillNumByStar(before))
        more = { skillup: HeroData.getHeroAllSkill(hero.id, hero.potential, false)[1][awakened - 1] };
    } else if (!CharData.isTV()) {
      // Under isTV the star rise opens nothing here, since HeroUpRank does it there.
      more = HeroData.openSkills(hero, [openedSkill, openedStationed], before, star);
    }
    HeroData.showUpgrade(hero, 1, more, '升星');
  }

  /**
   * The reply carries no rank, so the rank is counted up here by one; handling the same reply
   * twice would raise the hero twice.
   */
  static HeroUpRank(uid: Id, openedSkill: number, openedStationed: number): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    hero.rank += 1;
    // The new rank starts with its four training slots empty.
    hero.equ1Valid = hero.equ2Valid = hero.equ3Valid = hero.equ4Valid = 0;
    const more = CharData.isTV()
      ? HeroData.openSkills(hero, [openedSkill, openedStationed], hero.rank - 1, hero.rank)
      : {};
    HeroData.showUpgrade(hero, 0, more, '进阶');
  }

  static HeroOneKeyTrain(uid: Id, flags: Flags): void {
    const hero = HeroData.getHeroByUid(uid);
    if (!hero) return;
    // This filter also does the work: it saves the old flag in IsTrain, writes the new one and
    // keeps the slots that differ. With flags 1, 1, 0, 0 and only slot 1 filled before, slot 2
    // alone remains.
    const changed = TRAINING_SLOTS.filter((slot) => {
      const before = (HeroData.IsTrain[`${hero.id}${slot}`] = hero[`equ${slot}Valid`] === 1 ? 1 : 0);
      hero[`equ${slot}Valid`] = flags[slot - 1];
      return flags[slot - 1] !== before;
    });
    // Sent after all slots are written, so a listener sees the finished state whichever slot it is
    // told about.
    for (const slot of changed) GameEventManager.event(GameEventType.HERO_TRAIN_EFFECT, [slot]);
  }

  static HeroUnionUp(uid: Id, type: number, level: number, step: number): void {
    const hero = HeroData.getHeroByUid(uid);
    const track = hero?.heroUnion.find((entry) => entry.type === type);
    if (!hero || !track) return;
    // The track is updated before refreshHeroActUnion, which is called on the same hero and should
    // find the new values.
    Object.assign(track, { lv: level, num: step });
    hero.refreshHeroActUnion();
  }

  /**
   * Raises the stored level by one and opens the panel. A fate at level 0 goes to 1 with openType
   * 0; one at level 2 goes to 3 with openType 1.
   */
  static setHeroFateLvAdd(fateId: Id, shown: FateShown = {}): void {
    const known = HeroData.getHeroFateLv(fateId);
    HeroData._heroFate[fateId] = known + 1;
    const { lv, name, star, maxLv, lastProp = '', newProp = '', newskillId, lastskillId } = shown;
    openPanel(PanelManageIdx.HERO_FATE_UPDATE, {
      id: fateId,
      lv,
      name,
      star,
      maxLv,
      lastProp,
      newProp,
      newskillId,
      lastskillId,
      openType: known ? 1 : 0,
    });
  }

  // Troops and city wars

  /** Two heroes change when one takes over the other's troops. */
  static setHeroArmy({ heroStatus }: Pick<Reply<'ProtoHero_HeroBindArmyReq'>, 'heroStatus'>): void {
    let bound = 0;
    let other = 0;
    let newTroop = 0;
    let otherTroop = 0;
    for (const [uid, text] of Object.entries(heroStatus)) {
      const hero = HeroData.getHeroByUid(uid);
      if (!hero) continue;
      // A status without armyDefId counts as troop 0 here, meaning that the hero ends up without
      // troops.
      const status = HeroData.formatHeroStatus(text, hero.id);
      const { armyDefId = 0, armyUId = 0 } = status;
      if (Number(uid) === HeroData.HeroBindUID) {
        bound = hero.id;
        newTroop = armyDefId;
      } else {
        other = hero.id;
        // The troop's uid is translated if possible; a missing CampData or a result of 0 falls
        // back to the type named in the status.
        otherTroop = HeroData.HeroBindArmyID = ManageBasis.classes.CampData?.inst.ArmyUidToId(armyUId) || armyDefId;
      }
      HeroData.takeStatus(hero, status);
      HeroData.takeTroop(hero, armyDefId);
    }
    // Waits until the loop is over, because the message needs both heroes and they may come in
    // either order.
    HeroData.setTips(bound, other, newTroop, otherTroop);
  }

  /**
   * Troop 0 stands for none. Type, strength and binding info change together here, since strength
   * includes the power of the troops.
   */
  private static takeTroop(hero: HeroDataClass, troop: number): void {
    hero.itArmy = troop;
    hero.strength = hero.power + HeroData.troopPower(troop);
    HeroData.updateHeroBindInfo(hero.id, troop);
  }

  static setTips(heroId: number, otherId: number, troop: number, otherTroopId: number): void {
    // If both sides show the same troop type, the other one is dropped from the message.
    const otherTroop = otherTroopId === troop ? 0 : otherTroopId;
    const name = (table: string, id: number) => String(TemplateReader.getTemplateById(table, id)?.name ?? '');
    const hero = name(TemplateReader.HERO, heroId);
    const other = name(TemplateReader.HERO, otherId);
    const [own, others] = [troop, otherTroop].map((id) => name(TemplateReader.ARMY, id));
    // The hero gave up his troops: this message names what he lost, and HERO_BIND_SUP is not
    // raised.
    if (!troop && otherTroop) {
      prompt(201189, others, hero);
      return;
    }
    // Four outcomes: with or without another hero, and with or without a second troop type. The
    // order of names differs between the messages and must match their texts.
    if (!otherTroop) {
      if (otherId) prompt(703006, own, other, hero);
      else prompt(703004, own, hero);
    } else if (!otherId) prompt(703005, own, others, hero);
    else prompt(703007, own, hero, others, other);
    GameEventManager.event(GameEventType.HERO_BIND_SUP, [heroId, troop]);
  }

  static upDateHeroStatus({ heroStatus }: Pick<Reply<'ProtoHero_HeroUpdateStatusReq'>, 'heroStatus'>): void {
    // A set, so that several heroes fallen in one city count once.
    const cities = new Set<number>();
    for (const [uid, text] of Object.entries(heroStatus)) {
      const hero = HeroData.getHeroByUid(uid);
      if (!hero) continue;
      const status = HeroData.formatHeroStatus(text, hero.id);
      HeroData.takeStatus(hero, status);
      // Unlike in setHeroArmy, a missing armyDefId leaves the troops alone; only an explicit 0
      // removes them.
      if (status.armyDefId !== undefined) HeroData.takeTroop(hero, status.armyDefId);
      const { nCityID, nCityState } = hero.heroStateParam;
      // heroState is tested by bits, so being in a city war can go along with other states.
      if (hero.heroState & HeroState.CITY_WAR && nCityState === HeroCityWarState.DEAD) cities.add(nCityID);
    }
    // Judged only after every status is stored; otherwise a hero who falls later in the same reply
    // would still count as fighting. One notice opens at most, for the first such city.
    const lost = [...cities].find((city) => !HeroData.CityHerosIsCombat(city));
    if (lost) {
      const name = String(TemplateReader.getTemplateById(TemplateReader.CITY, lost)?.name ?? '');
      openPanel(PanelManageIdx.COMMON_NOTICE, { noticeID: CITY_LOST, noticeParam: String(lost), aryTextParam: [name] });
    }
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FORCE_MAIN))
      ManageBasis.classes.CityWarLogic?.getPlayerDispatchGroup();
    GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
  }

  /** Whether one of the player's heroes still fights there. */
  static CityHerosIsCombat(cityId: number): boolean {
    return Object.values(HeroData.getHero()).some(
      ({ heroStateParam: { nCityID, nCityState } }) => nCityID === cityId && nCityState !== HeroCityWarState.DEAD,
    );
  }

  // Orders

  /** Those who can gain a star first, then the newest and the strongest. */
  static sortHero(this: void, a: HeroDataClass, b: HeroDataClass): number {
    const canRise = (hero: HeroDataClass) =>
      Number(hero.star < GameDataConfig.HERO_WITHOUT_UPSKILL && HeroData.getCanStarUP(hero));
    const news = (hero: HeroDataClass) =>
      hero.id === HeroData.newHeroID ? 2 : HeroData.newActiveHeroID[hero.id] ? 1 : 0;
    // A difference in canRise settles the order at once, so below it this value holds for both
    // heroes. Two who can rise are compared by power before news; two who can't, by news before
    // power. The lower id breaks the last tie.
    const rising = canRise(a);
    return (
      canRise(b) - rising ||
      (rising ? b.power - a.power : 0) ||
      news(b) - news(a) ||
      b.power - a.power ||
      b.potential - a.potential ||
      a.id - b.id
    );
  }

  /** Of heroes whom the player lacks: the most souls first. */
  static sortNotHero(
    this: void,
    a: { id: number; potential: number; hadNeedSoul?: number },
    b: { id: number; potential: number; hadNeedSoul?: number },
  ): number {
    // A missing hadNeedSoul counts as 0, so such heroes follow those with souls.
    return (b.hadNeedSoul ?? 0) - (a.hadNeedSoul ?? 0) || b.potential - a.potential || a.id - b.id;
  }

  // Questions

  /** Items that training slots still wait for. */
  static getActiveHeroNeedItem(): number[] {
    const heroes = Object.values(HeroData.getHero());
    // With setting 701048 at 0 every hero counts; otherwise the sorted list goes through getFive.
    // Object.values gave a new array, so sorting it leaves the records' own order untouched.
    const all =
      Number(TemplateReader.getGameConfig(701048)) === 0 ? heroes : HeroData.getFive(heroes.sort(HeroData.sortHero));
    const items = new Set<number>();
    for (const hero of all) {
      // At the highest rank there is no row, hence no items to wait for.
      const row = hero.rank < HeroData.getMaxRank() ? HeroData.trainingRow(hero) : undefined;
      for (const slot of TRAINING_SLOTS) {
        // The item is the second part of the cell: "1:3001:2" gives 3001. An absent cell gives
        // NaN, which the check below drops.
        const item = Number(String(row?.[`item${slot}`] ?? '').split(':')[1]);
        if (!hero[`equ${slot}Valid`] && item) items.add(item);
      }
    }
    return [...items];
  }

  static isOpenTalent(): boolean {
    return Object.values(HeroData.getHero()).some((hero) => hero.talentSite > 0);
  }

  /**
   * Asks the hero table, not the player's records: true also for heroes he doesn't own.
   */
  static isHero(id: Id): boolean {
    return !!TemplateReader.getTemplateById(TemplateReader.HERO, id);
  }

  /** Whether the running season of several servers features him. */
  static isScopeHero(heroId: Id): boolean {
    const { CrossServerLogic } = ManageBasis;
    if (!CrossServerLogic?.isCrossService()) return false;
    // A season without a row of its own falls back to the last row of the table.
    const season =
      TemplateReader.getTemplateById(TemplateReader.SCOPE, CrossServerLogic.getSeason()) ??
      TemplateReader.getTemplateArray(TemplateReader.SCOPE).at(-1);
    // Cards are separated by | and carry the hero second, so "1:205|1:310" features 205 and 310.
    return String(season?.heroid ?? '')
      .split('|')
      .some((card) => hasId(card.split(':')[1], heroId));
  }

  static isBestFive2(heroId: Id): boolean {
    return HeroData.isBestFive(heroId);
  }

  getHeroIDary(): number[] {
    return HeroData.heroIDary;
  }

  /** Whether recruitment features a hero, or has done so: `kind` 0 the recruitment of heroes, 1 that of limited time. */
  static getIsShowAct(heroId: Id, kind = 0): boolean {
    const activity = ManageBasis.ActivityLogic?.getDataByDefineType(
      kind === 0 ? ActivityDefineType.HERORECUIT : ActivityDefineType.LIMITRECUIT,
    );
    const featured = activity
      ? kind === 0
        ? ActivityLogic.getActivityGodRecruitHeroID()
        : ActivityLogic.getActivityRecruitHeroID()
      : 0;
    // Asking also remembers: a hero found here stays in the list after the activity ends. The list
    // is shared by both kinds.
    if (featured && !HeroData.heroIDary.includes(featured)) HeroData.heroIDary.push(featured);
    return HeroData.heroIDary.includes(Number(heroId));
  }

  /** Who would take troops next: the strongest idle hero without any, -1 for nobody. */
  static getHeroState(): number {
    const idle = Object.values(HeroData.getHero()).filter(
      (hero) => !hero.itArmy && hero.heroState === HeroState.NORMAL,
    );
    // Sorting works on the filtered copy. Idle means exactly NORMAL, so a hero with any other
    // state is left out even without troops.
    return idle.sort(HeroData.sortByStrength)[0]?.id ?? -1;
  }

  /** Everybody in the team of the campaign leads troops. */
  static getZXIsEmptyArmy(): boolean {
    const team = ManageBasis.classes.HeroTeamLogic?.getHeroTeam(BattleType.COMBAT_TYPE_ZX) ?? [];
    // Empty places, with ids not above 0, pass, and so does an empty or absent team. A member
    // without a record counts as lacking troops.
    return team.every((id) => !(Number(id) > 0) || (HeroData.getHeroById(id)?.itArmy ?? 0) > 0);
  }

  /** Added once to the power of a team: what the player himself is worth. */
  static getOtherPower(): number {
    return CharData.DrumPower;
  }

  /** The army food that a battle of this type costs. */
  static getCombatNeedFood(heroes: number, battleType: number, level = 0): number {
    // Level 0 or none given means the player's own level.
    return battleFood(battleType, heroes, HeroData.foodOfLevel(level || CharData.lv));
  }

  /**
   * Adds one attribute over the team. Unknown heroes and absent attributes count as 0: 100,
   * nothing and 50 make 150.
   */
  static getTeamAttr(kind: string, heroIds: readonly number[]): number {
    return heroIds.reduce((sum, id) => sum + (HeroData.getHeroById(id)?.attributes[kind] ?? 0), 0);
  }
}
