import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { cityOfStage, placeOfStage } from '../worldmap/rules';
import { HeroAttributes } from './HeroAttributes';
import type { HeroDataClass } from './HeroDataClass';
import { exchangePrice, meetsClaim, UNION_STAR } from './rules';

type Id = number | string;
type Row = Record<string, unknown>;
export type StarRow = RowOf<typeof TemplateReader.HEROSTAR>;
/** A record or the row of a hero whom the player lacks. */
export type AnyHero = { id: Id };

const ALL_TALENTS = 105319;
const LEVEL_TOO_LOW = 105317;
const NO_FURTHER_TALENT = 204016;

/** Experience in the books that the player holds; heroes and troops read the same ones. */
export function bookExperience(): number {
  return SysGameConfig.LV_UP_ITEM_ID.reduce(
    (sum, book) =>
      sum + CharData.getResValue(book) * Number(TemplateReader.getTemplateById(TemplateReader.ITEM, book)?.data ?? 0),
    0,
  );
}

export function starRow(star: number): StarRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.HEROSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}

export function baseQuality(heroId: Id): number {
  return Number(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.potential ?? 0);
}

export function ownSouls(heroId: Id): number {
  return CharData.getResValue(Number(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.needSoul ?? 0));
}

/** What the tracks of a hero cost, and where they end. */
export class HeroCosts extends HeroAttributes {
  /** The star from which unions open. */
  static readonly HJStar: number = UNION_STAR;

  static get talent(): readonly RowOf<typeof TemplateReader.HEROTALENTLV>[] {
    return TemplateReader.getTemplateArray(TemplateReader.HEROTALENTLV);
  }

  getMaxQuality(): number {
    return GameDataConfig.HERO_QUALITY_SSS;
  }

  // Souls

  /** Souls by a star's row: 0 to reach it, 1 to recruit the hero, 2 that a second one gives back. */
  static getHeroSoulNum(hero: object, row: object | undefined, kind = 0): number {
    const { count, active, backNum } = (row ?? {}) as Partial<StarRow>;
    const list = String([count, active, backNum][kind] ?? '').split(',');
    return Number(list[baseQuality((hero as AnyHero).id) - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0;
  }

  private static activationSouls(heroId: Id): number {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    return row ? HeroCosts.getHeroSoulNum(row, starRow(Number(row.star)), 1) : 0;
  }

  static getNeedSoulNum(heroId: Id): number {
    const hero = HeroCosts.getHeroById(heroId);
    if (!hero) return HeroCosts.activationSouls(heroId);
    return hero.star >= GameDataConfig.HERO_STAR ? 0 : HeroCosts.getHeroSoulNum(hero, starRow(hero.star + 1));
  }

  static getHeroSoulFrom(hero: { id: Id; needSoul: Id }): void {
    HeroCosts.getNeedItemFrom(hero.needSoul, HeroCosts.getNeedSoulNum(hero.id));
  }

  static getHeroSoulNeedNum(heroId: Id): number {
    return HeroCosts.getNeedSoulNum(heroId);
  }

  static getHeroUpSoulNum(heroId: Id, owned: boolean): number {
    const hero = HeroCosts.getHeroById(heroId);
    return owned && hero
      ? HeroCosts.getHeroSoulNum(hero, TemplateReader.getTemplateById(TemplateReader.HEROSTAR, hero.star + 1))
      : HeroCosts.activationSouls(heroId);
  }

  /** The soul that serves every hero of a quality. */
  static getHeroUseSoul(quality: Id): number {
    const { HERO_GODSOUL, HERO_LEGENGDSOUL, HERO_USESOUL, HERO_SOUL } = GameDataConfig;
    return (
      [HERO_GODSOUL, HERO_LEGENGDSOUL, HERO_USESOUL].find(
        (soul) => Number(TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data) === Number(quality),
      ) ?? HERO_SOUL
    );
  }

  // Training

  static getHeroTraining(
    heroId: Id,
  ): { rank: number; equ1: number; equ2: number; equ3: number; equ4: number } | undefined {
    const hero = HeroCosts.getHeroById(heroId);
    return (
      hero && {
        rank: hero.rank,
        equ1: hero.equ1Valid,
        equ2: hero.equ2Valid,
        equ3: hero.equ3Valid,
        equ4: hero.equ4Valid,
      }
    );
  }

  static trainingRow(hero: HeroDataClass): Row | undefined {
    return TemplateReader.getTemplateById(
      TemplateReader.HEROTRAIN,
      1000 * hero.job + Math.min(hero.rank, HeroCosts.getMaxRank() - 1),
    ) as Row | undefined;
  }

  /** The highest rank whose earlier slots all admit the hero's level. */
  static getMaxRankByLv(hero: HeroDataClass): number {
    let rank = 1;
    for (const most = HeroCosts.getMaxRank(); rank < most; rank++) {
      const row = TemplateReader.getTemplateById(TemplateReader.HEROTRAIN, 1000 * hero.job + rank);
      if (!row || [row.lv1, row.lv2, row.lv3, row.lv4].some((level) => Number(level) > hero.lv)) break;
    }
    return rank;
  }

  // Talents

  static getMaxTalent(): number {
    return HeroCosts.talent.length;
  }

  static getMaxTalentSite(): number {
    return HeroCosts.talent.length;
  }

  /** What the step from this position needs. */
  static getTalentLv(position: number): RowOf<typeof TemplateReader.HEROTALENTLV> | undefined {
    return HeroCosts.talent[Math.min(position, HeroCosts.getMaxTalent() - 1)];
  }

  /** The last position of the page that holds the next one. */
  static getEndPage(position: number): number {
    const { talent } = HeroCosts;
    for (let site = position; site + 1 < talent.length; site++)
      if (talent[site].page !== talent[site + 1].page) return site + 1;
    return talent.length;
  }

  static getCountiSendUp(position: number, heroId: Id): void {
    const { lastSite, talentUpType } = ManageBasis.HeroData;
    if (position === HeroCosts.getEndPage(lastSite ?? 0)) return;
    if (position >= HeroCosts.getMaxTalent()) prompt(ALL_TALENTS);
    else if (
      talentUpType !== 0 &&
      (HeroCosts.getHeroById(heroId)?.lv ?? 0) < Number(HeroCosts.getTalentLv(position)?.lvlimit)
    )
      prompt(LEVEL_TOO_LOW);
  }

  static upDataNowUpSiver(hero: HeroDataClass): void {
    ManageBasis.HeroData.talentPageLastSilver = CharData.silver;
    ManageBasis.HeroData.talentPageLastMaterial = CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + hero.id);
  }

  /** During a series: what is left of silver (0) or stones (1) against the need of the step that comes after `steps` more. */
  static getCostUpTalentResourse(position: number, steps: number, which: number): string {
    const { talentPageLastSilver, talentPageLastMaterial } = ManageBasis.HeroData;
    let paid = 0;
    let need = 0;
    for (let step = 0; step <= steps; step++) {
      if (position + step > HeroCosts.getMaxTalent()) {
        prompt(NO_FURTHER_TALENT);
        break;
      }
      paid += need;
      const row = HeroCosts.talent[position + step - 1];
      need = which === 0 ? costCount(row?.cost) : Number(row?.num ?? 0);
    }
    return ComFunConfig.frameAbridgeColorCurrAndNeed(
      (which === 0 ? talentPageLastSilver : talentPageLastMaterial) - paid,
      need,
    );
  }

  /** Stones that a series to the end of the page uses. */
  static getCostSoul(hero: HeroDataClass): number {
    return HeroCosts.talent
      .slice(hero.talentSite, HeroCosts.getEndPage(hero.talentSite))
      .reduce((sum, row) => sum + Number(row.num), 0);
  }

  // Second jobs and exchanged skills

  static getSiteID(job: Id, level: number, step: number): number {
    return 1000 * Number(job) + 10 * level + step;
  }

  /** `claim` is "star,rank". */
  static getIssatisfied(hero: HeroDataClass, claim: string | readonly Id[]): boolean {
    return meetsClaim(hero, String(claim));
  }

  /** One entry when both qualities cost the same item. */
  static getSkChangeCost(qualityA: number, qualityB: number): string[] {
    const costs = [qualityA, qualityB].flatMap((quality) =>
      exchangePrice(TemplateReader.getGameConfig(930036), quality),
    );
    return ComFunConfig.combineAry(costs);
  }

  // Whom an item helps

  /** The strongest who still need souls; quality 0 stands for those who awaken. */
  static getNeedHeroAry(quality: number): HeroDataClass[] {
    const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
    return Object.values(HeroCosts.getHero())
      .sort(HeroCosts.sortByStrength)
      .filter(
        (hero) =>
          hero.star < HERO_STAR && (quality === 0 ? hero.star >= HERO_WITHOUT_UPSKILL : hero.potential === quality),
      )
      .slice(0, Number(TemplateReader.getGameConfig(105031)));
  }

  /** The strongest with a skill below what their level allows. */
  static getSkillHero(): HeroDataClass[] {
    return Object.values(HeroCosts.getHero())
      .sort(HeroCosts.sortByStrength)
      .filter((hero) =>
        hero.FSkLv.some((level) => level > 0 && level < Math.min(HeroCosts.HeroSkillLv, HeroCosts.getDataLv(hero.lv))),
      )
      .slice(0, Number(TemplateReader.getGameConfig(105031)));
  }

  /** Hero stages that drop an item, with their place on the map. */
  static getfbID(itemId: Id): Row[] {
    return TemplateReader.getTemplateArray(TemplateReader.FBCITYHERO).flatMap((row) => {
      const hits = ComFunConfig.StringToArray3(String(row.rewards_show1 ?? '')).filter(
        ([, id]) => Number(id) === Number(itemId),
      );
      return hits.map(() => stagePlace(row));
    });
  }

  /** A digit of a stage's place: three of the city, two of its number there. */
  static getCityID(stageId: Id, digit: number): number {
    return Number(String(stageId).slice(-5)[digit] ?? 0);
  }
}

function stagePlace(row: Row): Row {
  const cityID = cityOfStage(Number(row.id));
  const place = placeOfStage(Number(row.id));
  const map = ManageBasis.classes.WorldMapData;
  const stars = map?.WCityDataS.get(cityID)?.ordinaryStar as readonly number[] | undefined;
  return {
    ...row,
    cityID,
    instanceID: place + 1,
    isLock: map?.getCityIsClearance(cityID) ? 0 : 1,
    star: stars?.[place] ?? null,
  };
}
