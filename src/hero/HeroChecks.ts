/*
 * Decides whether a hero can take his next step on a track, by setting template prices and
 * conditions against what the player holds right now. HeroGetRed is the entry for the tabs: it
 * applies the common gates, then hands over to the method of the track. Star and training steps
 * share canStarUp and training, while isFree, placeOpen, related and nextUnion hold the rules of
 * exchanges and unions. The marks that quiet a dot after a visit are read here but not set here.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { canPay, costCount } from '../core/costs';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import { baseQuality, bookExperience, HeroCosts, ownSouls, starRow, type AnyHero, type StarRow } from './HeroCosts';
import type { HeroDataClass } from './HeroDataClass';
import { TRAINING_SLOTS } from './rules';
import { hasFreePlace } from './wornCards';

type Id = number | string;

const FATES = 3;
/** Up to this level of the player the mark of a star also counts the souls that serve every hero. */
const NEWCOMER = 60;
/**
 * Key in the local user data of the time at which the exchange was last seen; exchangeDue stays
 * quiet for the rest of that day.
 */
export const EXCHANGE_SEEN = 'HERO_SK_CHANGE_REDP';
/**
 * These three are compared with the number before the first colon of a skin's mod.
 */
const HERO_SKIN = 4;
const ARMY_SKIN = 13;
const ANY_HERO_SKIN = 1;

const isOpen = (id: number) => FunctionManage.inst.IsOpen(id);
/**
 * An exact amount is enough.
 */
const silverFor = (cost: unknown) => costCount(cost) <= CharData.silver;

/** Whether the next step of each track can be paid now, and the red dots that follow from it. */
export class HeroChecks extends HeroCosts {
  /** When the quality page last showed each hero. */
  static readonly m_mapQualityRedDot = new Map<string, number>();

  /** The red dot of a tab of the hero window. Most count only for the best five. */
  static HeroGetRed(tab: number, hero: HeroDataClass): boolean {
    const Idx = FunctionManageIdx;
    if (!hero.uid) return false;
    // Stands before the test for an open tab because getCanStarUP makes that test itself, on both
    // of its paths.
    if (tab === Idx.HERO_ASCEND_STAR) return HeroChecks.getCanStarUP(hero);
    if (!isOpen(tab)) return false;
    const best = HeroChecks.isBestFive(hero.id);
    // A hero who is placed in a group counts here too, even outside the best five, so this must
    // come before the general test for them.
    if (tab === Idx.HERO_PHANTOM) {
      return (
        hasFreePlace(hero) &&
        (best || !!ManageBasis.PlayerGroupsData?.getGroups(hero.id)) &&
        HeroChecks.hasFreeCard(hero, 'hero')
      );
    }
    // Fates count for every hero with a uid; the exchange part limits itself to the best five
    // through exchangeDue.
    if (tab === Idx.HERO_ENTANGLEMENT) return HeroChecks.getFateHero(hero) || HeroChecks.getSkChangeRedp(hero);
    if (!best) return false;
    // From here on the tab is open and the hero is one of the best five, so the cases don't ask
    // again.
    switch (tab) {
      case Idx.HERO_LV:
        return HeroChecks.getIsUpLevel(hero);
      case Idx.HERO_SKILL:
        return HeroChecks.isSkillLevelUp(hero);
      case Idx.HERO_QUALITYID:
        return HeroChecks.isShowQualityRedDot(hero);
      case Idx.HERO_TRAINGING:
        return training(hero, 'some');
      case Idx.HERO_TALENT:
        return hero.star >= HeroChecks.TFStar && HeroChecks.isTrain(hero);
      case Idx.HERO_TRANSFER:
        return HeroChecks.isTransfer(hero);
      case Idx.HERO_UNION: {
        const seen = ComFunConfig.LoadLocalUserData(`local${hero.uid}`);
        // Below HERO_STAR a stored value other than 0 silences the dot; from that star on it stays
        // for as long as the step can be paid.
        const unseen = hero.star >= GameDataConfig.HERO_STAR || !seen || String(seen) === '0';
        return hero.star >= HeroChecks.HJStar && unseen && HeroChecks.isUnionRedP(hero);
      }
      default:
        return false;
    }
  }

  /** The tabs that the hero window shows for a hero, in order. */
  static btnSelectVis(_hero: AnyHero): number[] {
    // The order comes from HERO_FUNCTION_LEVEL; the hero himself has no influence on the result.
    return GameDataConfig.HERO_FUNCTION_LEVEL.filter(isOpen);
  }

  // Level, skills, quality, training

  static getIsUpLevel(hero: HeroDataClass): boolean {
    // A hero can't rise above the level of the player.
    if (hero.lv >= CharData.lv) return false;
    const next = TemplateReader.getTemplateById(
      TemplateReader.HEROLV,
      Math.min(hero.lv + 1, SysGameConfig.HERO_LV_MAX),
    );
    // Experience already gained is taken off the price: with 500 asked and 120 gained, books worth
    // 380 are enough.
    return !!next && bookExperience() >= Number(next.exp) - hero.exp;
  }

  static isSkillLevelUp(hero: HeroDataClass): boolean {
    // The cap is the lower of what the hero's level admits and the general maximum. Level 0 marks
    // a skill not yet learned, which can't be raised here.
    const top = Math.min(HeroChecks.getDataLv(hero.lv), HeroChecks.HeroSkillLv);
    return hero.FSkLv.some(
      (level, i) =>
        level > 0 && level < top && canPay(HeroChecks.getCostAry(level + 1, 0, hero.potential, hero.OldFSkLv[i])),
    );
  }

  static isQualityLevelUp(hero: HeroDataClass): boolean {
    if (!hero.uid || !isOpen(FunctionManageIdx.HERO_QUALITYID) || hero.potential >= GameDataConfig.HERO_QUALITY_SSS)
      return false;
    // The two lists start at different places: the stars at quality 3, the costs at the quality
    // the hero was born with. At potential 5 and base quality 4 this reads the third star and the
    // second cost.
    const star = Number(TemplateReader.getGameConfig(930028).split(',')[hero.potential - 3]);
    const costs = String(TemplateReader.getTemplateById(TemplateReader.HERO, hero.id)?.qualityupcost ?? '').split('|');
    return hero.star >= star && canPay(costs[hero.potential - baseQuality(hero.id)]);
  }

  /** Until the page was opened on this game day. */
  static isShowQualityRedDot(hero: HeroDataClass): boolean {
    return (
      HeroChecks.isQualityLevelUp(hero) && CharData.isDayReset(HeroChecks.m_mapQualityRedDot.get(String(hero.id)) ?? 0)
    );
  }

  /**
   * Adds the test for the open function to getCanUpdateHero. Both ask for every unfilled slot,
   * whereas the red dot is content with one.
   */
  static trainUpdate(hero: HeroDataClass): boolean {
    return isOpen(FunctionManageIdx.HERO_TRAINGING) && HeroChecks.getCanUpdateHero(hero);
  }

  static getCanUpdateHero(hero: HeroDataClass): boolean {
    return training(hero, 'every');
  }

  // Stars and awakening

  static getCanStarUP(hero: HeroDataClass): boolean {
    // Both paths differ in the souls they count: 20 of his own and 10 general ones meet a need of
    // 30 in isStarUp, but not in the stricter test below.
    if (CharData.lv <= NEWCOMER && HeroChecks.isBestFive(hero.id)) return HeroChecks.isStarUp(hero);
    return isOpen(FunctionManageIdx.HERO_ASCEND_STAR) && canStarUp(hero, baseQuality(hero.id), ownSouls(hero.id));
  }

  /** With the souls that serve every hero of his quality. */
  static isStarUp(hero: HeroDataClass): boolean {
    const quality = baseQuality(hero.id);
    // The general soul is chosen by base quality, not by the quality the hero has been raised to.
    const souls = ownSouls(hero.id) + CharData.getResValue(HeroChecks.getHeroUseSoul(quality));
    return isOpen(FunctionManageIdx.HERO_ASCEND_STAR) && canStarUp(hero, quality, souls);
  }

  static getCanJXUP(hero: HeroDataClass): boolean {
    const { HERO_WITHOUT_UPSKILL, HERO_STAR } = GameDataConfig;
    if (
      hero.star < HERO_WITHOUT_UPSKILL ||
      hero.star >= SysGameConfig.HERO_MAX_STAR ||
      !isOpen(FunctionManageIdx.HERO_ASCEND_STAR)
    )
      return false;
    // A wakeSite is 100 times the star plus a position from 1 to 9. At star 5, site 509 completes
    // the star, so the next step is the star itself, with its souls and cost.
    if (hero.wakeSite === 100 * hero.star + 9) return canStarUp(hero, hero.potential, ownSouls(hero.id));
    const site = hero.wakeSite || 100 * hero.star + 1;
    // After a position 9 the count goes on at the first site of the present star: 409 at star 5
    // leads to 501, while 504 simply leads to 505.
    const next = site % 10 === 9 ? 100 * Math.min(hero.star, HERO_STAR - 1) + 1 : site + 1;
    return canPay(TemplateReader.getTemplateById(TemplateReader.HERO_WAKE, next)?.cost, 1);
  }

  static getJXBool(hero: HeroDataClass): boolean {
    return hero.star < GameDataConfig.HERO_STAR && HeroChecks.isShowJXRed(hero) && HeroChecks.getCanJXUP(hero);
  }

  static isShowJXRed(hero: HeroDataClass): boolean {
    return HeroChecks.isBestFive(hero.id);
  }

  // Fates and exchanged skills

  static getFateHero(hero: HeroDataClass): boolean {
    const fates = splitList(hero.heroYuan).slice(0, FATES);
    return fates.some((fate) => {
      const row = TemplateReader.getTemplateById(TemplateReader.HEROYUAN, fate);
      // A fate without a row is reported and passed over, so the remaining fates are still tested.
      if (!row) {
        report(`getFateHero heroyuan 空${fate}`);
        return false;
      }
      const level = HeroChecks.getHeroFateLv(fate);
      // Costs are listed by the level already reached: level 0 reads the first entry. Past the
      // last entry there is no price, and the fate doesn't count.
      const price = String(row.cost).split('|')[level];
      // All heroes of the fate need at least as many stars as its present level. One whom the
      // player lacks counts as -1 and fails even at level 0, where an owned hero with no stars
      // passes.
      return (
        level < GameDataConfig.HERO_MAX_FATE_LENGTH &&
        !!price &&
        silverFor(price) &&
        String(row.heroStr)
          .split(',')
          .every((id) => (HeroChecks.getHeroById(id)?.star ?? -1) > level - 1)
      );
    });
  }

  private static exchangeDue(heroId: Id): boolean {
    // A missing or unreadable time becomes 0 and counts as not seen.
    const seen = Number(ComFunConfig.LoadLocalUserData(EXCHANGE_SEEN)) || 0;
    return (
      HeroChecks.isBestFive(heroId) && isOpen(FunctionManageIdx.HERO_CHANGE_SK) && !(seen > 0 && TimeUtil.isToday(seen))
    );
  }

  static getSkChangeRedp(hero: HeroDataClass): boolean {
    if (!hero.uid || !HeroChecks.exchangeDue(hero.id)) return false;
    const quality = baseQuality(hero.id);
    return hero.FSkLv.some((level, i) => {
      if (level <= 0 || !isFree(hero, i)) return false;
      // An open place needs a partner who can lend right now. A closed one is marked just for
      // heroes of the highest base quality, whose places are bought, and only if the skill has
      // related heroes at all.
      return placeOpen(hero, quality, i)
        ? HeroChecks.getCanChanged(hero.id, i, hero.potential)
        : quality >= GameDataConfig.HERO_QUALITY_SSS && related(hero.id, i).length > 0;
    });
  }

  /** Whether a related hero of that quality can lend his skill. */
  static getCanChanged(heroId: Id, index: number, quality: number): boolean {
    // Repeated here because this method can also be called without getSkChangeRedp.
    if (!HeroChecks.exchangeDue(heroId)) return false;
    const asked = baseQuality(heroId);
    return related(heroId, index).some((id) => {
      const partner = HeroChecks.getHeroById(id);
      // The partner must have the same present quality, know the skill at that index and be free
      // there. His place is tested with the base quality of the hero who asks, so that hero
      // decides whether stars or a purchase open it.
      return (
        !!partner &&
        partner.potential === quality &&
        partner.FSkLv[index] > 0 &&
        isFree(partner, index) &&
        placeOpen(partner, asked, index)
      );
    });
  }

  // Talents, unions, second jobs, phantom cards

  static isTrain(hero: HeroDataClass): boolean {
    // talentSite is the last position reached; having no row after it means that the track is
    // finished.
    const row = TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, hero.talentSite + 1);
    // Stones are kept per hero, under an id made of HERO_TALENT_STONE and his own id.
    return (
      !!row &&
      silverFor(row.cost) &&
      Number(row.num) <= CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + hero.id) &&
      hero.lv >= Number(row.lvlimit)
    );
  }

  static isUnionRedP(hero: HeroDataClass): boolean {
    const next = hero.star >= HeroChecks.HJStar && nextUnion(hero, hero.heroActUnion);
    if (!next) return false;
    const need = unionSouls(next, hero.id);
    // A need of 0 means that no price was found for his quality, and mustn't pass as a free step.
    return need > 0 && ownSouls(hero.id) >= need;
  }

  /** Every line has reached its top. */
  static getAllUnionCanUp(hero: HeroDataClass): boolean {
    // A hero without any line also counts as finished, as every holds for an empty list.
    return hero.heroUnion.every(({ type }) => !nextUnion(hero, type));
  }

  static GetIsCanTransfer(hero: HeroDataClass): boolean {
    return (
      !hero.secondJob &&
      [1, 2].some((job) => {
        // Two second jobs are possible for each job: job 3 reads rows 301 and 302. Meeting the
        // claim of either one is enough.
        const row = TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER_JOB, 100 * hero.job + job);
        return !!row && HeroChecks.getIssatisfied(hero, row.claim);
      })
    );
  }

  static isTransfer(hero: HeroDataClass): boolean {
    // Before the choice of a second job only the claims matter; the limit to the best five applies
    // to the steps after it.
    if (!hero.secondJob) return HeroChecks.GetIsCanTransfer(hero);
    if (!HeroChecks.isBestFive(hero.id)) return false;
    const find = (site: number) => TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER, site);
    // Sites are built from job, level and step. Job 21 begins at 21011; from 21019 the row 21020
    // tells the next level, and if that is 2 the step goes to 21021.
    let next = hero.jobSite + 1;
    if (!hero.jobSite) next = HeroChecks.getSiteID(hero.secondJob, 1, 1);
    else if (hero.jobSite % 10 === 9) next = HeroChecks.getSiteID(hero.secondJob, Number(find(next)?.lv ?? 0), 1);
    return canPay(find(next)?.cost, 2);
  }

  static isTranfer(hero: HeroDataClass): boolean {
    return HeroChecks.isTransfer(hero);
  }

  /** A phantom card that nobody wears and that suits the hero or the troop type. */
  getFreePhantomCards(unit: { id: number; potential: number }, kind: 'hero' | 'army'): boolean {
    return HeroChecks.hasFreeCard(unit, kind);
  }

  static hasFreeCard(unit: { id: number; potential: number }, kind: 'hero' | 'army'): boolean {
    const wanted = kind === 'hero' ? [HERO_SKIN, ANY_HERO_SKIN] : [ARMY_SKIN];
    const { BanLogic } = ManageBasis.classes;
    return CharData.m_phantomCards.some((card) => {
      // A worn card yields no skin and drops out at the next test.
      const skin =
        num(card.bindUid) === 0
          ? TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, num(card.heroSkinId))
          : undefined;
      // The kind is the part before the colon: a mod of "13:7" suits troops and never a hero.
      if (!skin || !wanted.includes(Number(String(skin.mod).split(':')[0]))) return false;
      // A skin without a limit suits everyone of its kind; the same holds while no BanLogic class
      // is registered.
      return !skin.limited || !BanLogic || new BanLogic(String(skin.limited)).banIsOk(unit, kind === 'hero' ? 1 : 2);
    });
  }

  // Troops

  /** Whether a hero without troops could take some. `found` learns where to look: 1 close combat, 2 the others. */
  static HeroGetArmyNum(found?: { Job?: number }): boolean {
    if (!isOpen(FunctionManageIdx.HOME_CAMP)) return false;
    const heroes = Object.values(HeroChecks.getHero());
    const led = heroes.filter((hero) => hero.itArmy > 0).length;
    const troops = ManageBasis.classes.CampData?.inst.getActiveArmy() ?? [];
    if (found) {
      // The hint goes by the strongest troop without a hero. It is filled in even when the answer
      // is false, and left as it was when no such troop exists.
      const best = troops.filter((troop) => !troop.ithero).sort((a, b) => b.power - a.power)[0];
      if (best) found.Job = best.job <= GameDataConfig.CLOSE_HERO_MAX ? 1 : 2;
    }
    // With 5 heroes, 3 of them leading, a fourth troop makes this true; with 3 troops none is left
    // to give.
    return led < heroes.length && troops.length > led;
  }

  /**
   * True when the hero leads no troops and some could be had, so the answer speaks of a chance and
   * not of a possession.
   */
  static HeroIsHaveArmy(heroId: Id): boolean {
    return !HeroChecks.getHeroById(heroId)?.itArmy && HeroChecks.HeroGetArmyNum();
  }

  // The war god, and visits on the world map

  static islevelWuSheng(): boolean {
    // Need, starting power, an ignored part and the highest level, split by colons. Without the
    // info the need is 0 and the result false.
    const [need, start, , most] = String(CharData.m_wushengInfo ?? '')
      .split(':')
      .map(Number);
    // Power counts from the starting value: need 500 and start 1200 are met at a total of 1700.
    return CharData.isTV() && need > 0 && CharData.wushengLv < most && CharData.totalwushengPower - start >= need;
  }

  static isHadVist(): boolean {
    if (!isOpen(FunctionManageIdx.HERO_FRANGMENT)) return false;
    const tokens = CharData.getResValue(GameDataConfig.RESOURCE_ID_VISIT);
    const cities = [...(ManageBasis.classes.WorldMapData?.WCityDataS.values() ?? [])];
    // A free visit needs no token; a paid one needs both a visit left in that city and a token.
    return cities.some(
      (city) => city.passHeroValid && (city.baifangFreeTimes > 0 || (city.baifangTimes > 0 && tokens > 0)),
    );
  }

  /** What the visit panel offers: 1 activate, 2 star up, 3 nothing, 4 union. */
  static getHeroLocaStates(heroId: Id): 1 | 2 | 3 | 4 {
    const hero = HeroChecks.getHeroById(heroId);
    if (!hero) {
      // Activation asks for a row in the templates as well, so an unknown id gives 3 and not 1.
      return TemplateReader.getTemplateById(TemplateReader.HERO, heroId) &&
        ownSouls(heroId) >= HeroChecks.getNeedSoulNum(heroId)
        ? 1
        : 3;
    }
    // From this star on the panel no longer offers a star, even if one could be paid; what remains
    // is a union step.
    if (hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL) {
      return !HeroChecks.getAllUnionCanUp(hero) && isOpen(FunctionManageIdx.HERO_UNION) && HeroChecks.isUnionRedP(hero)
        ? 4
        : 3;
    }
    const row = starRow(hero.star + 1);
    const cost = starCost(row, hero.potential);
    // An empty cost means that no price exists for this quality, so it must not count as payable.
    return cost && ownSouls(heroId) >= HeroChecks.getHeroSoulNum(hero, row) && silverFor(cost) ? 2 : 3;
  }

  /** Whom the things of a gift help: 0 and 1 stars, 2 talents, 3 training, 4 skills. */
  static getHeroAry(items: readonly (readonly Id[])[], kind: number): HeroDataClass[] {
    const Idx = FunctionManageIdx;
    // The position in this list is the kind, so a new kind needs its entry at the matching place.
    const gate = [Idx.HERO_ASCEND_STAR, Idx.HERO_ASCEND_STAR, Idx.HERO_TALENT, Idx.HERO_TRAINGING, Idx.HERO_SKILL][
      kind
    ];
    if (!isOpen(gate)) return [];
    const Config = GameDataConfig;
    // Each group pairs a soul with its selection box; either one leads to the quality stored with
    // the soul.
    const souls: readonly (readonly number[])[] = [
      [Config.HERO_SOUL, Config.HERO_SELECT_BOX],
      [Config.HERO_USESOUL, Config.HERO_USESELECT_BOX],
      [Config.HERO_LEGENGDSOUL, Config.HERO_LEGENGDSELECT_BOX],
      [Config.HERO_GODSOUL, Config.HERO_GODSSELECT_BOX],
    ];
    const found: HeroDataClass[] = [];
    // Keeps a soul and its box in one gift from adding the same heroes twice. Heroes found by
    // other ways may still occur more than once.
    const qualities = new Set<number>();
    // Heroes whom the player lacks are left out silently.
    const addOwned = (id: Id) => found.push(...[HeroChecks.getHeroById(id)].filter((hero) => !!hero));
    // The id is the second element of an entry. An awakening stone ends the search at once, so
    // whatever follows it in the gift is not looked at.
    for (const [, id] of items) {
      const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
      if (!item) continue;
      const itemId = Number(id);
      const type = Number(item.type);
      if (type === Config.HERO_TALENT_STO) addOwned(String(item.data));
      else if (type !== Config.ITEM_TYPE_ITEM && type !== Config.ITEM_TYPE_USE)
        addOwned(String(item.data).split(':')[0]);
      else if (itemId === Config.HERO_JX_STONE || itemId === Config.HERO_JX_STONEPIECE)
        return [...found, ...HeroChecks.getNeedHeroAry(0)];
      else if (itemId === Config.HERO_SKILL_ID) found.push(...HeroChecks.getSkillHero());
      else {
        const soul = souls.find((group) => group.includes(itemId))?.[0];
        const quality = soul ? Number(TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data) : 0;
        // Quality 0 must stop here: getNeedHeroAry would take it as the request for awakening
        // heroes.
        if (!quality || qualities.has(quality)) continue;
        qualities.add(quality);
        found.push(...HeroChecks.getNeedHeroAry(quality));
      }
    }
    return found;
  }
}

/**
 * Each quality has its own column, such as cost4 for quality 4; a missing row or column gives an
 * empty text.
 */
function starCost(row: StarRow | undefined, quality: number): string {
  return String((row as Record<string, unknown> | undefined)?.[`cost${quality}`] ?? '');
}

/** From the awakening stars on a star also costs an item. */
function canStarUp(hero: HeroDataClass, quality: number, souls: number): boolean {
  // starRow stops at HERO_STAR, so a hero at the top still gets a row; the comparison of stars
  // below is what ends the track.
  const row = starRow(hero.star + 1);
  return (
    hero.star < GameDataConfig.HERO_STAR &&
    !!row &&
    souls >= HeroChecks.getHeroSoulNum(hero, row) &&
    canPay(starCost(row, quality), hero.star >= GameDataConfig.HERO_WITHOUT_UPSKILL ? 2 : 1)
  );
}

/** The advance when all slots are filled, else `some` or `every` slot that is not. */
function training(hero: HeroDataClass, which: 'some' | 'every'): boolean {
  const most = HeroChecks.getMaxRank();
  // At the top rank nothing is left to fill or to advance to.
  if (hero.rank >= most) return false;
  const open = TRAINING_SLOTS.filter((slot) => hero[`equ${slot}Valid`] !== 1);
  if (!open.length) {
    const next = TemplateReader.getTemplateById(TemplateReader.HEROUPGRADE, Math.min(hero.rank + 1, most));
    return !!next && costCount(next.cost) < CharData.silver;
  }
  const row = HeroChecks.trainingRow(hero);
  // With open slots that ask for levels 10 and 20, a hero of level 15 can pass with "some" but not
  // with "every". Slots already filled have no say.
  return !!row && open[which]((slot) => hero.lv >= Number(row[`lv${slot}`]) && canPay(row[`item${slot}`], 2));
}

/** The skill is neither exchanged nor resting from an exchange. */
export function isFree(hero: HeroDataClass, index: number): boolean {
  // An entry reads "partner:until". A missing one leaves until undefined, and the negated
  // comparisons below count that as free, which a plain <= would not.
  const [partner, until] = (hero.resonanceSks[index] ?? '').split(':').map(Number);
  return !(partner > 0) && !(until > TimeUtil.curStimeStamp);
}

/** Stars open the places of common heroes; those of the highest are bought once for all. */
export function placeOpen(hero: HeroDataClass, quality: number, index: number): boolean {
  // These signs belong to the player, not to a hero, and count from 1: index 0 asks for
  // resonance3sSk1.
  if (quality >= GameDataConfig.HERO_QUALITY_SSS) return CharData.checkComRwdSign(`resonance3sSk${index + 1}`, 0);
  return hero.star >= Number(TemplateReader.getGameConfig(930034).split(',')[index]);
}

/**
 * Groups follow the index of the skill: "12,15|0|20" gives 12 and 15 at index 0 and nothing at
 * index 1, because 0 stands for no hero.
 */
export function related(heroId: Id, index: number): string[] {
  const group =
    String(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.relationHeros ?? '').split('|')[index] ?? '';
  return group.split(',').filter((id) => Number(id) > 0);
}

/** What the next step of a union line costs this hero. */
export function unionSouls({ count }: { count: unknown }, heroId: Id): number {
  const counts = String(count).split(',');
  // The list is aligned at its end, where the highest quality stands: of "10,20,30" a hero one
  // quality lower pays 20. A quality before the start of the list gives 0.
  return Number(counts[counts.length - 1 - (GameDataConfig.HERO_QUALITY_SSS - baseQuality(heroId))]) || 0;
}

/** The row of the next step; none at the end of the line. */
export function nextUnion(hero: HeroDataClass, type: number) {
  const find = (id: number) => TemplateReader.getTemplateById(TemplateReader.HERO_UNION, id);
  const track = hero.heroUnion.find((entry) => entry.type === type);
  // Type, level and number form the id: type 2, level 3, number 5 is 20305. Next comes 20306 or,
  // where the level ends, 20401; if neither exists the line is complete. A type that the hero has
  // no entry for gives nothing as well.
  const current = track && find(10000 * type + 100 * track.lv + track.num);
  return current && (find(Number(current.id) + 1) ?? find(10000 * type + 100 * (track.lv + 1) + 1));
}
