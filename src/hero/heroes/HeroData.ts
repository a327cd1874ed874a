import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { hasId } from '../../core/hasId';
import { ManageBasis } from '../../core/ManageBasis';
import { itemName } from '../../core/names';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { Messages } from '../../generated/proto/messages';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import * as attributeChanges from './attributeChanges';
import * as attributeNames from './attributeNames';
import * as attributeSums from './attributeSums';
import * as upgradeSums from './upgradeSums';
import type { HeroDataClass } from './HeroDataClass';
import * as heroDots from './heroDots';
import * as heroesHelped from './heroesHelped';
import * as heroFates from './heroFates';
import * as heroLevels from './heroLevels';
import * as heroRecord from './heroRecord';
import * as heroSouls from './heroSouls';
import * as heroStages from './heroStages';
import * as heroStars from './heroStars';
import * as heroStatus from './heroStatus';
import * as heroTexts from './heroTexts';
import * as heroTroops from '../troops/heroTroops';
import { setTips } from '../troops/troopMessage';
import * as heroUnions from './heroUnions';
import * as heroUpgrades from './heroUpgrades';
import * as itemSources from './itemSources';
import * as ownHeroes from './ownHeroes';
import * as rules from './rules';
import * as skillLevels from './skillLevels';
import * as secondJobs from './secondJobs';
import { getHeroData, getHeroDataByType } from './shownHero';
import * as skillCosts from './skillCosts';
import * as skillExchange from './skillExchange';
import * as skillOpenings from './skillOpenings';
import * as skillSets from './skillSets';
import * as skillTexts from './skillTexts';
import * as talents from './talents';
import * as talentSkills from './talentSkills';
import { battleFood } from '../teams/teamRules';
import * as trainingRanks from '../troops/trainingRanks';
import { hasFreeCard } from '../wornCards';
import { SkillKind } from './skillOpenings';

export type { FateShown } from './heroFates';
export type { HeroStatus } from './heroStatus';
export type { HeroBindInfo } from '../troops/heroTroops';

type Id = number | string;
/** Argument of the event `HERO_ACTIVE`. */
export enum ReceivedHeroes {
  SINGLE,
  ALL,
}

/** Kinds of recruitment activities that offer a certain hero. */
export enum HeroRecruitment {
  HERO,
  LIMITED_TIME,
}

/** 0 if the shop marks the training items of all heroes, otherwise only those of the first five of the hero list. */
const TRAINED_HEROES_SETTING = 701048;
/** Places of a hero's skills in messages. */
const SKILL_PLACES = [1, 2, 3, 4];
/** Milliseconds after a reply until a window shows where to get experience books. */
const MS_UNTIL_BOOK_HINT = 400;
const MS_UNTIL_BOOK_HINT_AFTER_LEVEL = 550;
/** Reason for which the statistics receive a hero: a raised skill. */
const SKILL_RAISED = '升技能';
/** Number of levels gained at once after which the player gets no hint about experience books. */
const MANY_LEVELS = 10;

const canGainStar = (hero: HeroDataClass) =>
  hero.star < GameDataConfig.HERO_WITHOUT_UPSKILL && heroStars.getCanStarUP(hero);

/** 2 for the last hero whom the player has won, 1 for others whom he has not looked at yet, 0 for all others. */
function newnessOf({ id }: HeroDataClass): number {
  if (id === HeroData.newHeroID) return 2;
  return HeroData.newActiveHeroID[id] ? 1 : 0;
}

/** Id of the hero whom a recruitment activity offers now; 0 if there is no such activity. */
function heroOfferedBy(kind: HeroRecruitment): number {
  const isHeroRecruitment = kind === HeroRecruitment.HERO;
  const activity = ActivityLogic.inst.getDataByDefineType(
    isHeroRecruitment ? ActivityDefineType.HERORECUIT : ActivityDefineType.LIMITRECUIT,
  );
  if (!activity) return 0;
  return isHeroRecruitment ? ActivityLogic.getActivityGodRecruitHeroID() : ActivityLogic.getActivityRecruitHeroID();
}

/**
 * The player's heroes: loaded at every login and updated by the server's messages. Queries are in files of their own;
 * the members at the end of this class only refer to them.
 */
export class HeroData {
  private static _inst: HeroData | null = null;

  /** How often the player has changed second jobs today, which raises the price of further changes. */
  static TransferTime = 0;
  /** Number of training items that the player has bought today. */
  static oneKeyAdd = 0;
  /** Ids of the heroes that recruitment activities offer now or have offered before. */
  static heroIDary: number[] = [];
  /** Id of the last hero whom the player has won; 0 after he has closed the hero window. */
  static newHeroID = 0;
  /** Ids of the heroes that are marked as new in lists. */
  static newActiveHeroID: Record<string, boolean> = {};
  /** Whether a training slot was filled (1) before the last training. The key is the hero's id followed by the slot. */
  static IsTrain: Record<string, number> = {};
  /** Attributes of a hero before he gained a star or a training rank, to compare them with the new ones. */
  static HeroPrePropstar: Record<string, number> = {};
  /** Attributes of the hero in the hero window before their last change. */
  static HeroPreviewProp: Record<string, number> = {};
  /** Power of the hero in the hero window before its last change. */
  static HeroPreviewPower = 0;
  /** Uid of the hero whose troops the player has last changed. */
  static HeroBindUID = 0;
  /** Template id of the troops that another hero got in exchange. Nothing reads it. */
  static HeroBindArmyID = 0;
  /** Uid of the unit that was last returned to level 1 (rebirth); 0 when its new power has been shown. */
  static rebirthUID = 0;
  /** Whether the last request for a level-up was for one level (0) or for as many as possible (1). */
  static continuousUp = 0;
  /** Whether a request to train a hero is unanswered. */
  static isTraining = false;

  /** Level of a hero before his last level-up. The level page animates the levels since then. */
  heroPreviousLv = 0;
  /**
   * -1 until the player has raised a hero's level on the level page, then 0. With 0, a gained level no longer calls
   * `showExpBook`.
   */
  heroUpdataType = -1;
  // Levels of a battle skill and of a stationed skill before they were last raised. Nothing reads them.
  preSkillLv = 0;
  preSkillSLv = 0;
  /** 1 if the last request of the skill page raises a skill by several levels, 0 if by one level. */
  skillUpType = 0;
  /** The same for skills that work while the hero is stationed. Always 0, because nothing sets it. */
  skillSUpType = 0;
  /** Number of talents that the hero `upTalentHeroId` had before the last activation. */
  lastSite?: number;
  /** Id of the hero whose talents the player has last activated. */
  upTalentHeroId = 0;
  /** Whether the last request was for one talent (0) or for the rest of the page (1). */
  talentUpType = 0;
  // The player's silver and talent stones before he activates talents. The animation counts down from them.
  talentPageLastSilver = 0;
  talentPageLastMaterial = 0;
  /** Template id of the hero that the hero window shows. */
  upDataHeroId = 0;
  /** Whether changes of the shown hero's attributes appear as floating text over the window. */
  isFloatWorld = true;
  // Uid of the hero, type of the union and its level when a change of a union was last requested.
  heroUnionUid = 0;
  heroUnionType = 0;
  heroUnionStar = 0;

  static get inst(): HeroData {
    return (HeroData._inst ??= new HeroData());
  }

  // Login and logout

  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
    timer.frameOnce(1, HeroData, HeroData.loadQualityMarks);
  }

  /** Loads when the quality page last showed each hero, from "hero:time,…". */
  private static loadQualityMarks(): void {
    const marks = GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_HERO_QUALITY_RED_DOT) ?? '';
    heroLevels.qualitySeen.clear();
    for (const mark of splitList(marks)) {
      const [id, time] = mark.split(':');
      heroLevels.qualitySeen.set(id, Number(time));
    }
  }

  /** Clears the data of this player, so that the next player who logs in does not see it. */
  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, HeroData, HeroData.everyDayReset);
    HeroData.emptySharedRecords();
    HeroData.newActiveHeroID = {};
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
    timer.clearAll(HeroData.inst);
    // Sets all fields of the instance back.
    Object.assign(HeroData.inst, new HeroData());
  }

  /** Other files refer to these objects, so they are emptied instead of replaced. */
  private static emptySharedRecords(): void {
    const { newSkills, newStationedSkills } = heroUpgrades;
    for (const record of [ownHeroes.heroesById, heroFates.fateLevels, newSkills, newStationedSkills])
      for (const id of Object.keys(record)) delete record[id];
    for (const map of [heroLevels.qualitySeen, heroTroops.troopOfHero, heroTroops.heroOfTroop]) map.clear();
  }

  static everyDayReset(): void {
    HeroData.TransferTime = HeroData.oneKeyAdd = 0;
    for (const hero of Object.values(ownHeroes.heroesById)) heroUnions.refreshUnionMark(hero.uid);
    GameEventManager.event(GameEventType.HERO_EVERYDAY_REFRESH);
  }

  /** Stores all heroes of the player and the bonds between them, after the login and after each reconnection. */
  static initData(reply: Reply<'ProtoHero_HeroGetHeroInfoReq'>): void {
    // "fate_level,…"
    for (const fate of splitList(reply.heroYuanStr)) {
      const [id, level] = fate.split('_');
      heroFates.fateLevels[id] = Number(level);
    }
    // How often the player has changed second jobs and bought training items today.
    HeroData.TransferTime = reply.changeJobTimes;
    HeroData.oneKeyAdd = reply.upRankCount;
    heroRecord.storeAttributeKeys(reply.propkey, reply.propskey);
    HeroData.storeHeroes(Object.values(reply.heroInfomap));
    heroTroops.initHeroBindInfo();
    // Heroes that recruitment activities have offered so far.
    HeroData.heroIDary = [...reply.actHero];
    HeroData.updateBestPower();
    GameEventManager.event(GameEventType.HERO_ACTIVE, [ReceivedHeroes.ALL]);
  }

  private static storeHeroes(infos: readonly Messages['ProtoHero.HeroInfo'][]): void {
    // After a reconnection the player may own fewer heroes than the client has stored: delete the others.
    const ownedIds = new Set(infos.map(({ defId }) => String(defId)));
    for (const id of Object.keys(ownHeroes.heroesById)) if (!ownedIds.has(id)) delete ownHeroes.heroesById[id];
    for (const info of infos) heroRecord.setHeroProp(info, false);
    // A hero may use a skill of another hero by exchange, so store the records of all heroes before setting their
    // skills.
    for (const info of infos) heroRecord.setHeroSk(info.defId);
  }

  private static updateBestPower(): void {
    const powers = Object.values(HeroData.getHero()).map(({ power }) => power);
    const best = powers.sort((a, b) => b - a).slice(0, ownHeroes.STRONGEST_HEROES);
    CharData.ToFivePower = best.reduce((sum, power) => sum + power, 0);
  }

  // Updates from the server

  static setHeroProp(...record: Parameters<typeof heroRecord.setHeroProp>): void {
    heroRecord.setHeroProp(...record);
    HeroData.updateBestPower();
  }

  /**
   * Stores new power and attributes of heroes, for example after an upgrade. If the hero window shows one of them, the
   * changes appear as floating text.
   */
  static setHeroUpProps(reply: Reply<'ProtoHero_HeroUpdatePropReq'>): void {
    const attributeKeys = reply.propkey.length ? reply.propkey : heroRecord.attributeKeys.own;
    for (const props of reply.heroProps) {
      const hero = HeroData.heroOfMessage(num(props.heroId));
      if (!hero) continue;
      const isInHeroWindow = hero.id === HeroData.inst.upDataHeroId;
      if (isInHeroWindow) {
        // The values before the change.
        HeroData.HeroPreviewPower = hero.strength;
        HeroData.HeroPreviewProp = { ...hero.attributes };
      }
      attributeSums.refreshProps(attributeKeys, props.propvalue, hero);
      HeroData.storePower(hero, props);
      if (isInHeroWindow) HeroData.showChanges(hero);
    }
    HeroData.updateBestPower();
    GameEventManager.event(GameEventType.HERO_UPDATA);
  }

  /** Shows as floating text how the attributes of the hero in the hero window have changed. */
  private static showChanges({ attributes, power }: HeroDataClass): void {
    // Pages that show the changes themselves turn the floating text off.
    const hasFloatingText = HeroData.inst.isFloatWorld;
    if (!hasFloatingText) return;
    const { HeroPreviewProp: previousAttributes, HeroPreviewPower: previousPower } = HeroData;
    attributeChanges.getAttributeTips(attributes, previousAttributes, power, previousPower);
  }

  /** The troop type that a hero leads; 0 if he leads none. He keeps the previous one until the troop types have arrived. */
  private static troopTypeOf(troopUid: number, previousType: number): number {
    if (!troopUid) return 0;
    return ManageBasis.classes.CampData.inst.ArmyUidToId(troopUid) || previousType;
  }

  /** Stores what else can change with a hero's attributes: his power, troop type and quality. */
  private static storePower(
    hero: HeroDataClass,
    { power, armyUid, quality }: Messages['ProtoHero.HeroPropInfo'],
  ): void {
    hero.power = num(power);
    hero.itArmy = HeroData.troopTypeOf(num(armyUid), hero.itArmy);
    // `strength` also counts the troops that he leads.
    hero.strength = hero.power + heroTroops.troopPower(hero.itArmy);
    if (quality > 0) {
      hero.potential = quality;
      heroRecord.setSkills(hero);
    }
  }

  /** Finds the hero of this message, which names him by template id or by uid. */
  private static heroOfMessage(id: number): HeroDataClass | undefined {
    const hero = ownHeroes.getHeroById(id) ?? ownHeroes.getHeroByUid(id);
    return (
      hero ??
      (TemplateReader.getTemplateById(TemplateReader.HERO, id) ? heroRecord.createIncompleteHero(id) : undefined)
    );
  }

  getHeroStrength(heroId: Id, troopPower: number): void {
    const hero = ownHeroes.getHeroById(heroId);
    if (hero) hero.strength = hero.power + troopPower;
  }

  /** Stores level and experience of a hero after he has used experience books. */
  static HeroLvUP(uid: Id, level: number, experience: number): void {
    const hero = ownHeroes.getHeroByUid(uid);
    if (!hero) return;
    const previousLevel = hero.lv;
    // The level page animates the levels that the hero has gained since then.
    HeroData.inst.heroPreviousLv = previousLevel;
    Object.assign(hero, { lv: level, exp: experience, costFood: heroRecord.foodOfLevel(level) });
    heroRecord.sendStatistics(hero, '升级');
    // A hero's level cannot exceed that of the player.
    const canRiseFurther = level < CharData.lv;
    // May open a window that shows where to get experience books for the next level.
    if (canRiseFurther) HeroData.checkBooksSoon(level - previousLevel);
  }

  /**
   * Soon opens a window that shows where to get experience books, if the player has too few for the next level. After a
   * gained level, this happens only to players who have not used the level page yet, and not after many levels at once.
   */
  private static checkBooksSoon(gainedLevels: number): void {
    const { inst } = HeroData;
    const hasUsedLevelPage = inst.heroUpdataType === 0;
    if (gainedLevels === 0) timer.once(MS_UNTIL_BOOK_HINT, inst, inst.showExpBook);
    else if (!hasUsedLevelPage && gainedLevels < MANY_LEVELS)
      timer.once(MS_UNTIL_BOOK_HINT_AFTER_LEVEL, inst, inst.showExpBook);
  }

  /** Shows where to get experience books when the player has too few for the next level. */
  showExpBook(): void {
    const hero = ownHeroes.getHeroById(this.upDataHeroId);
    if (!hero || !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_CAMP_UI) || heroLevels.getIsUpLevel(hero))
      return;
    itemSources.getNeedItemFrom(GameDataConfig.LEVEL_UP_BOOK_1, 1);
  }

  /**
   * Stores the level of a battle skill as the server counts it, and the lower one that the player sees. `place` is
   * counted from 1.
   */
  private static setSkillLevel(hero: HeroDataClass, place: number, serverLevel: number): void {
    hero.FSkLv[place - 1] = skillLevels.shownSkillLevel(serverLevel);
    hero.OldFSkLv[place - 1] = serverLevel;
  }

  /** Stores the new level of a battle skill, as the server counts it. `place` is counted from 1. */
  static HeroSkillUP(uid: Id, place: number, serverLevel: number): void {
    const hero = ownHeroes.getHeroByUid(uid);
    if (!hero) return;
    HeroData.inst.preSkillLv = hero.FSkLv[place - 1];
    HeroData.setSkillLevel(hero, place, serverLevel);
    const hasGainedSeveralLevels = HeroData.inst.skillUpType !== 0;
    if (hasGainedSeveralLevels) HeroData.reportSkill(hero, place, SkillKind.BATTLE, hero.FSkLv[place - 1]);
  }

  /**
   * Reports that a skill has gained several levels at once: to the skill page, which plays an effect, and to the
   * statistics, unless the skill has reached the hero's level.
   */
  private static reportSkill(hero: HeroDataClass, place: number, kind: SkillKind, level: number): void {
    GameEventManager.event(GameEventType.HERO_SKILL_CLICK, [place, hero, kind]);
    if (level < hero.lv) heroRecord.sendStatistics(hero, SKILL_RAISED);
  }

  /** Stores the battle skills that the player has raised with one tap. `serverLevels` has the new levels by place. */
  static HeroAllSkillUp(uid: Id, serverLevels: Record<string, number>): void {
    const hero = ownHeroes.getHeroByUid(uid);
    if (!hero) return;
    for (const place of SKILL_PLACES) {
      const serverLevel = serverLevels[place];
      const previousLevel = hero.FSkLv[place - 1];
      // The server divides each level that players see into five smaller ones.
      const isUnchanged = serverLevel === undefined || skillLevels.shownSkillLevel(serverLevel) === previousLevel;
      if (isUnchanged) continue;
      HeroData.setSkillLevel(hero, place, serverLevel);
      GameEventManager.event(GameEventType.HERO_SKILL_CLICK, [place, hero, SkillKind.BATTLE]);
    }
    heroRecord.sendStatistics(hero, SKILL_RAISED);
  }

  /** Stores a raised skill that works while the hero is stationed. `place` is counted from 1. */
  static HeroInterSkillUp(uid: Id, place: number, level: number): void {
    const hero = ownHeroes.getHeroByUid(uid);
    if (!hero) return;
    HeroData.inst.preSkillSLv = hero.ASkLv[place - 1];
    hero.ASkLv[place - 1] = level;
    const hasGainedSeveralLevels = HeroData.inst.skillSUpType !== 0;
    if (hasGainedSeveralLevels) HeroData.reportSkill(hero, place, SkillKind.STATIONED, level);
  }

  /** Stores which training slots of a hero are filled (1) now. The training page plays an effect at the changed ones. */
  static HeroOneKeyTrain(uid: Id, filledSlots: readonly [number, number, number, number]): void {
    const hero = ownHeroes.getHeroByUid(uid);
    if (!hero) return;
    // The training page reads from `IsTrain` which slots were empty before.
    const { IsTrain: slotsForEffect } = HeroData;
    const slotsBefore = rules.TRAINING_SLOTS.map((slot) => (hero[`equ${slot}Valid`] === 1 ? 1 : 0));
    for (const [i, slot] of rules.TRAINING_SLOTS.entries()) {
      hero[`equ${slot}Valid`] = filledSlots[i];
      slotsForEffect[`${hero.id}${slot}`] = slotsBefore[i];
    }
    const changedSlots = rules.TRAINING_SLOTS.filter((_slot, i) => filledSlots[i] !== slotsBefore[i]);
    for (const slot of changedSlots) GameEventManager.event(GameEventType.HERO_TRAIN_EFFECT, [slot]);
  }

  /**
   * Called after the player has given troops to a hero or has taken them away: stores the hero's new troops, and tells
   * the player. If another hero led these troops, the two have exchanged theirs, and the reply has both heroes.
   */
  static setHeroArmy({ heroStatus: statusTexts }: Pick<Reply<'ProtoHero_HeroBindArmyReq'>, 'heroStatus'>): void {
    let chosenHero = { id: 0, troop: 0 };
    let otherHero = { id: 0, troop: 0 };
    for (const [uid, text] of Object.entries(statusTexts)) {
      const hero = ownHeroes.getHeroByUid(uid);
      if (!hero) continue;
      const { troop, troopUid } = HeroData.storeTroopStatus(hero, text);
      const { HeroBindUID: chosenUid } = HeroData;
      if (hero.uid === chosenUid) chosenHero = { id: hero.id, troop };
      // `ArmyUidToId` returns 0 for troops that are not stored yet.
      else otherHero = { id: hero.id, troop: ManageBasis.classes.CampData.inst.ArmyUidToId(troopUid) || troop };
    }
    const haveExchangedTroops = otherHero.id > 0;
    if (haveExchangedTroops) HeroData.HeroBindArmyID = otherHero.troop;
    // Tells the player which troops the chosen hero leads now.
    setTips(chosenHero.id, otherHero.id, chosenHero.troop, otherHero.troop);
  }

  /** Stores a hero's new status and the troops that he leads now. Returns these troops. */
  private static storeTroopStatus(hero: HeroDataClass, text: string): { troop: number; troopUid: number } {
    const status = heroStatus.formatHeroStatus(text, hero.id);
    const { armyDefId: troop = 0, armyUId: troopUid = 0 } = status;
    heroStatus.storeStatus(hero, status);
    heroTroops.setTroopOfHero(hero, troop);
    return { troop, troopUid };
  }

  // Sorting and queries

  /**
   * Order of the hero list. Heroes who can gain a star now come first, sorted by power. New heroes follow, then all
   * others, also sorted by power.
   */
  static sortHero(this: void, a: HeroDataClass, b: HeroDataClass, canGain = canGainStar): number {
    const [canGainA, canGainB] = [canGain(a), canGain(b)];
    if (canGainA !== canGainB) return canGainA ? -1 : 1;
    const byPower = b.power - a.power;
    const byNewness = newnessOf(b) - newnessOf(a);
    // Power counts more than newness among heroes who can gain a star.
    const byPowerAndNewness = canGainA ? byPower || byNewness : byNewness || byPower;
    return byPowerAndNewness || b.potential - a.potential || a.id - b.id;
  }

  /** The player's own heroes in the order of `sortHero`. */
  static sortedHeroes(this: void): HeroDataClass[] {
    const heroes = Object.values(ownHeroes.heroesById);
    // Checks each hero only once, not at each comparison.
    const gaining = new Set(heroes.filter(canGainStar));
    return heroes.sort((a, b) => HeroData.sortHero(a, b, (hero) => gaining.has(hero)));
  }

  /** Sorts heroes that the player does not own: those with the most souls come first. */
  static sortNotHero(
    this: void,
    a: { id: number; potential: number; hadNeedSoul?: number },
    b: { id: number; potential: number; hadNeedSoul?: number },
  ): number {
    return (b.hadNeedSoul ?? 0) - (a.hadNeedSoul ?? 0) || b.potential - a.potential || a.id - b.id;
  }

  /** Ids of the items for the empty training slots of the player's heroes. The shop marks these items. */
  static getActiveHeroNeedItem(): number[] {
    const heroes = HeroData.sortedHeroes();
    const countsAllHeroes = numberSetting(TRAINED_HEROES_SETTING) === 0;
    // A setting decides whether all heroes count, or only the five strongest.
    const trainedHeroes = countsAllHeroes ? heroes : ownHeroes.getFive(heroes);
    const neededItems = new Set<number>();
    for (const hero of trainedHeroes) {
      const canTrain = hero.rank < trainingRanks.getMaxRank();
      const training = canTrain ? trainingRanks.trainingRow(hero) : undefined;
      for (const slot of rules.TRAINING_SLOTS) {
        // "type:id:count,…": the item, then silver.
        const [, item] = String(training?.[`item${slot}`] ?? '').split(':');
        const isEmpty = !hero[`equ${slot}Valid`];
        if (isEmpty && Number(item)) neededItems.add(Number(item));
      }
    }
    return [...neededItems];
  }

  static isHero(id: Id): boolean {
    return !!TemplateReader.getTemplateById(TemplateReader.HERO, id);
  }

  /** Whether the hero is in the hero list (`heroid`) of the current season (a contest between several servers). */
  static isScopeHero(heroId: Id): boolean {
    const { CrossServerLogic } = ManageBasis;
    if (!CrossServerLogic?.isCrossService()) return false;
    // Seasons after those of the table repeat the last one.
    const season =
      TemplateReader.getTemplateById(TemplateReader.SCOPE, CrossServerLogic.getSeason()) ??
      TemplateReader.getTemplateArray(TemplateReader.SCOPE).at(-1);
    // "card:hero,hero|…"
    return (season?.heroid ?? '').split('|').some((card) => hasId(card.split(':')[1], heroId));
  }

  getHeroIDary(): number[] {
    return HeroData.heroIDary;
  }

  /** Whether a recruitment activity offers this hero now or has offered him before. */
  static getIsShowAct(heroId: Id, kind = HeroRecruitment.HERO): boolean {
    const offeredHero = heroOfferedBy(kind);
    if (offeredHero && !HeroData.heroIDary.includes(offeredHero)) HeroData.heroIDary.push(offeredHero);
    return HeroData.heroIDary.includes(Number(heroId));
  }

  /** Power of the player's war drum, which is added once to the power of each team. */
  static getOtherPower(): number {
    return CharData.DrumPower;
  }

  /** Power of a team as windows show it: the power of its heroes plus that of the war drum. 0 for an empty team. */
  static getTeamPower(heroes: readonly ({ strength: number } | undefined)[]): number {
    const sum = heroes.reduce((power, hero) => power + (hero?.strength ?? 0), 0);
    return sum > 0 ? sum + HeroData.getOtherPower() : 0;
  }

  /** The army food that a battle of this type costs. */
  static getCombatNeedFood(heroes: number, battleType: number, level = 0): number {
    return battleFood(battleType, heroes, heroRecord.foodOfLevel(level || CharData.lv));
  }

  // References to functions in other files

  static readonly _hero = ownHeroes.heroesById;
  static readonly getHero = () => ownHeroes.heroesById;
  static readonly objectToAry = <T>(map: Record<string, T>): T[] => Object.values(map);
  static readonly isBestFive2 = ownHeroes.isBestFive;
  static readonly getHeroById = ownHeroes.getHeroById;
  static readonly getHeroAttributes = ownHeroes.getHeroAttributes;
  static readonly getHeroByUid = ownHeroes.getHeroByUid;
  static readonly HeroUidToId = ownHeroes.HeroUidToId;
  static readonly HeroIdToUId = ownHeroes.HeroIdToUId;
  static readonly getHeroNum = ownHeroes.getHeroNum;
  static readonly getHeroByJob = ownHeroes.getHeroByJob;
  static readonly getFive = ownHeroes.getFive;
  static readonly sortByStrength = ownHeroes.sortByStrength;
  static readonly getFiveID = ownHeroes.getFiveID;
  static readonly isBestFive = ownHeroes.isBestFive;

  static readonly getHeroAllSkill = skillSets.getHeroAllSkill;
  static readonly getSkillID = skillSets.getSkillID;
  static readonly isJXSkill = skillSets.isJXSkill;
  static readonly changeSkillID = skillSets.changeSkillID;
  static readonly isHaveJXSkill = skillSets.isHaveJXSkill;
  static readonly getSkillNumByStar = skillSets.getSkillNumByStar;
  static readonly getHeroFightingSkill = skillSets.getHeroFightingSkill;
  static readonly getHeroAffairsSkill = skillSets.getHeroAffairsSkill;

  static readonly getGradeNum = skillOpenings.getGradeNum;
  static readonly getLockRank = skillOpenings.getLockRank;
  static readonly getHeroSkillByStar = skillOpenings.getHeroSkillByStar;
  static readonly getSkillMask = skillOpenings.getSkillMask;
  static readonly getSkillStarTip = skillOpenings.getSkillStarTip;

  static readonly TFStar: number = rules.TALENT_STAR;
  static readonly getTalentSkill = talentSkills.getTalentSkill;
  static readonly getTalent = talentSkills.getTalent;
  static readonly getTalentSkillAry = talentSkills.getTalentSkillAry;
  static readonly getRightTalentIDX = talentSkills.getRightTalentIDX;
  static readonly isTalentActive = talentSkills.isTalentActive;

  static readonly getSkillAttributes = skillTexts.getSkillAttributes;
  static readonly getSkillSAttributes = skillTexts.getSkillSAttributes;
  static readonly getStationedSkillAttr = skillTexts.getStationedSkillAttr;
  static readonly getSkillCommonDesc = skillTexts.getSkillCommonDesc;
  static readonly getSkillDesc = skillTexts.getSkillDesc;
  static readonly getTempleDesc = skillTexts.getTempleDesc;
  static readonly getSkillSDesc = skillTexts.getSkillSDesc;
  static readonly getSkillDescs = skillTexts.getSkillDescs;

  static readonly SkillGrade: number = skillLevels.SERVER_LEVELS_PER_LEVEL;
  static readonly HeroSkillLv: number = skillLevels.SKILL_TOP;
  static readonly getMaxSkillLv = (_kind = 0): number => skillLevels.SKILL_TOP;
  static readonly getRealSkillLv = skillLevels.shownSkillLevel;
  static readonly getDataLv = skillLevels.shownSkillLevel;
  static readonly getTMLv = skillLevels.firstServerLevel;
  static readonly getCostAry = skillCosts.getCostAry;
  static readonly getItemID = skillCosts.getItemID;
  static readonly setIsCanUp = skillCosts.setIsCanUp;
  static readonly isSkillLevelUp = skillCosts.isSkillLevelUp;

  static readonly HERO_JOB: readonly string[] = [1, 2, 3, 4, 5].map((job) => `ui://Head/job_${job}`);
  static readonly getCountry = heroTexts.getCountry;
  static readonly getJobName = heroTexts.getJobName;
  static readonly getTip = heroTexts.getTip;
  static readonly getTipName = heroTexts.getTipName;
  static readonly getNameByID = itemName;
  static readonly getCurrHeroGrade = heroTexts.getCurrHeroGrade;
  static readonly getHeroNameCom = heroTexts.getHeroNameCom;

  static readonly getSkillStoneFrome = itemSources.getNeedItemFrom;
  static readonly getNeedItemFrom = itemSources.getNeedItemFrom;
  static readonly getMoneyFrom = itemSources.getMoneyFrom;
  static readonly getSoulFrom = itemSources.getSoulFrom;
  static readonly getHeroSoulFrom = itemSources.getHeroSoulFrom;
  static readonly getTips = itemSources.getTips;

  static readonly newProp = attributeNames.PROPERTIES;
  static readonly newPropByPercent = attributeNames.SHARES;
  static readonly getNewProp = () => attributeNames.PROPERTIES;
  static readonly getLgIDbyNameText = attributeNames.getLgIDbyNameText;
  static readonly parseProp = attributeNames.parseProp;

  static readonly getTempleData = attributeSums.getTempleData;
  static readonly refreshProps = attributeSums.refreshProps;
  static readonly getHeroFightingDetaAttr = upgradeSums.getHeroFightingDetaAttr;
  static readonly getHeroMaxProp = attributeSums.getHeroMaxProp;
  static readonly trianProp = attributeSums.trianProp;
  static readonly getItProp = attributeSums.getItProp;
  static readonly getSeverProps = attributeSums.getSeverProps;
  static readonly starSpecialP = attributeSums.starSpecialP;
  static readonly talentSpeciaP = attributeSums.talentSpeciaP;
  static readonly getPropObj = attributeSums.getPropObj;
  static readonly getDifAddAtrbutte = upgradeSums.getDifAddAtrbutte;
  static readonly getTeamAttr = attributeSums.getTeamAttr;

  static readonly getAttributeChange = attributeChanges.getAttributeChange;
  static readonly sortType = attributeChanges.sortType;
  static readonly getAttributeTips = attributeChanges.getAttributeTips;

  static readonly getMaxRank = trainingRanks.getMaxRank;
  static readonly getHeroTraining = trainingRanks.getHeroTraining;
  static readonly getMaxRankByLv = trainingRanks.getMaxRankByLv;
  static readonly trainUpdate = trainingRanks.trainUpdate;
  static readonly getCanUpdateHero = trainingRanks.getCanUpdateHero;

  static readonly getHeroSoulNeedNum = heroSouls.getNeedSoulNum;
  static readonly getHeroSoulNum = heroSouls.getHeroSoulNum;
  static readonly getNeedSoulNum = heroSouls.getNeedSoulNum;
  static readonly getHeroUpSoulNum = heroSouls.getHeroUpSoulNum;
  static readonly getHeroUseSoul = heroSouls.getHeroUseSoul;

  static readonly getCanStarUP = heroStars.getCanStarUP;
  static readonly isStarUp = heroStars.isStarUp;
  static readonly getCanJXUP = heroStars.getCanJXUP;
  static readonly getJXBool = heroStars.getJXBool;
  static readonly isShowJXRed = heroStars.isShowJXRed;
  static readonly getHeroLocaStates = heroStars.getHeroLocaStates;

  static readonly m_mapQualityRedDot = heroLevels.qualitySeen;
  static readonly getIsUpLevel = heroLevels.getIsUpLevel;
  static readonly isQualityLevelUp = heroLevels.isQualityLevelUp;
  static readonly isShowQualityRedDot = heroLevels.isShowQualityRedDot;

  static readonly getMaxTalentSite = talents.getMaxTalent;
  static readonly getMaxTalent = talents.getMaxTalent;
  static readonly getTalentLv = talents.getTalentLv;
  static readonly getEndPage = talents.getEndPage;
  static readonly getCountiSendUp = talents.getCountiSendUp;
  static readonly upDataNowUpSiver = talents.upDataNowUpSiver;
  static readonly getCostUpTalentResourse = talents.getCostUpTalentResourse;
  static readonly getCostSoul = talents.getCostSoul;
  static readonly isTrain = talents.isTrain;
  static readonly isOpenTalent = talents.isOpenTalent;

  static readonly isTranfer = secondJobs.isTransfer;
  static readonly getIssatisfied = secondJobs.getIssatisfied;
  static readonly getSiteID = secondJobs.getSiteID;
  static readonly GetIsCanTransfer = secondJobs.GetIsCanTransfer;
  static readonly isTransfer = secondJobs.isTransfer;

  static readonly getSkChangeCost = skillExchange.getSkChangeCost;
  static readonly getSkChangeRedp = skillExchange.getSkChangeRedp;
  static readonly getCanChanged = skillExchange.getCanChanged;

  static readonly HJStar: number = rules.UNION_STAR;
  static readonly isUnionRedP = heroUnions.isUnionRedP;
  static readonly getAllUnionCanUp = heroUnions.getAllUnionCanUp;
  static readonly HeroUnionUp = heroUnions.HeroUnionUp;

  static readonly _heroFate = heroFates.fateLevels;
  static readonly getHeroFateLv = heroFates.getHeroFateLv;
  static readonly getFateHero = heroFates.getFateHero;
  static readonly setHeroFateLvAdd = heroFates.setHeroFateLvAdd;

  static readonly getfbID = heroStages.getfbID;
  static readonly getCityID = heroStages.getCityID;

  static readonly getNeedHeroAry = heroesHelped.getNeedHeroAry;
  static readonly getSkillHero = heroesHelped.getSkillHero;
  static readonly getHeroAry = heroesHelped.getHeroAry;

  static readonly m_mapHeroBindInfo = heroTroops.troopOfHero;
  static readonly m_mapArmyBindInfo = heroTroops.heroOfTroop;
  static readonly initHeroBindInfo = heroTroops.initHeroBindInfo;
  static readonly updateHeroBindInfo = heroTroops.updateHeroBindInfo;
  static readonly HeroGetArmyNum = heroTroops.HeroGetArmyNum;
  static readonly HeroIsHaveArmy = heroTroops.HeroIsHaveArmy;
  static readonly getHeroState = heroTroops.getHeroState;
  static readonly getZXIsEmptyArmy = heroTroops.getZXIsEmptyArmy;
  static readonly setTips = setTips;

  static readonly formatHeroStatus = heroStatus.formatHeroStatus;
  static readonly upDateHeroStatus = heroStatus.upDateHeroStatus;
  static readonly CityHerosIsCombat = heroStatus.CityHerosIsCombat;

  static readonly HeroGetRed = heroDots.HeroGetRed;
  static readonly btnSelectVis = heroDots.btnSelectVis;
  static readonly islevelWuSheng = heroDots.islevelWuSheng;
  static readonly isHadVist = heroDots.isHadVist;

  static readonly setHeroSk = heroRecord.setHeroSk;

  static readonly HeroSkillNew = heroUpgrades.newSkills;
  static readonly HeroSkillSNew = heroUpgrades.newStationedSkills;
  static readonly HeroStarUP = heroUpgrades.HeroStarUP;
  static readonly HeroUpRank = heroUpgrades.HeroUpRank;
  static readonly HeroQualityUp = heroUpgrades.HeroQualityUp;

  static get talent() {
    return talents.talentRows();
  }

  static get newPropByName(): Record<string, string> {
    return attributeNames.newPropByName();
  }

  static get PropKey(): readonly string[] {
    return heroRecord.attributeKeys.own;
  }

  static get InterPropKey(): readonly string[] {
    return heroRecord.attributeKeys.inner;
  }

  readonly getHeroById = ownHeroes.getHeroById;
  readonly getHeroByUid = ownHeroes.getHeroByUid;
  readonly HeroUidToId = ownHeroes.HeroUidToId;
  readonly getHeroAllSkill = skillSets.skillsOf;
  readonly getHeroData = getHeroData;
  readonly getHeroDataByType = getHeroDataByType;
  readonly getFreePhantomCards = hasFreeCard;
  readonly getMaxQuality = (): number => GameDataConfig.HERO_QUALITY_SSS;
}
