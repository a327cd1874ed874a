/*
 * Turns ids, rows and hero records into the names, colours and icon addresses that pages show, and
 * opens the popup that tells where an item can be had. Texts come from the template tables; a hero
 * with a record is shown with his rank, one without it by his plain row. The methods that send the
 * player after silver, souls or stones all end in getNeedItemFrom.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { jobName } from '../core/jobs';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { HeroSkills } from './HeroSkills';

type Id = number | string;
/** A hero's record or row, or a troop type. */
interface Named {
  name?: string;
  potential?: Id;
  quality?: Id;
  country?: Id;
  rank?: number;
}

/**
 * Keyed by country number; the logo is only the middle of the icon address that getCountry builds.
 */
const COUNTRIES: Record<number, [name: number, logo: string]> = {
  1: [101001, 'logo_yz'],
  2: [101002, 'logo_bo'],
  3: [101003, 'logo_lm'],
};
const HERO_LEVEL_FIRST = 209025;

/** How heroes, their jobs and countries are shown, and where the player finds what he lacks for them. */
export class HeroLabels extends HeroSkills {
  /**
   * Starts at position 0, so job 3 is found at HERO_JOB[2].
   */
  static readonly HERO_JOB: readonly string[] = [1, 2, 3, 4, 5].map((job) => `ui://Head/job_${job}`);

  static getCountry(country: Id, slot = false): { text: string; icon: string; url: string } {
    const known = COUNTRIES[Number(country)];
    const url = known ? `ui://Head/${known[1]}${slot ? '_slot' : ''}` : '';
    return { text: known ? TemplateReader.getLanguageById(known[0]) : 'erro', icon: url, url };
  }

  static getJobName(job: Id): string {
    return TemplateReader.getLanguageById(jobName(job));
  }

  static getTip(heroId: Id): number[] {
    return splitList(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.tipsId).map(Number);
  }

  /**
   * Kind 0 reads the name, any other kind the description; an unknown tip gives an empty text.
   */
  static getTipName(tipId: Id, kind = 0): string {
    const tip = TemplateReader.getTemplateById<string>('Tips', tipId);
    return String((kind === 0 ? tip?.name : tip?.desc) ?? '');
  }

  static getNameByID(itemId: Id): string {
    return String(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.name ?? '');
  }

  /** His name with the training rank behind it. */
  static getCurrHeroGrade(
    heroId: Id,
  ): { Name: string; color: string; Add?: number; FSkillNum?: number; ASkillNum?: number } | null {
    const hero = HeroSkills.getHeroById(heroId);
    if (hero) {
      const grade = ComFunConfig.getHeroGrade(hero.rank);
      // Name comes after the spread so that the hero's own name replaces one from the grade.
      return {
        ...grade,
        Name: ComFunConfig.withRank(hero.name, hero.rank),
        FSkillNum: HeroSkills.getGradeNum(heroId, 0),
        ASkillNum: HeroSkills.getGradeNum(heroId, 1),
      };
    }
    // Without a record there is no rank: plain name, grey, and no skill counts. An id unknown to
    // the table gives null.
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    return row ? { Name: String(row.name), color: GameDataConfig.RGB_C_Grey } : null;
  }

  /** Writes name, grade and country into the parts that a component has; `kind` 1 for a troop type. */
  static getHeroNameCom<K extends string>(unit: Named, component: UiComponent<K>, kind = 0): void {
    // Heroes carry their grade in potential, troop types in quality; a missing value counts as 0.
    const quality = Number((kind === 0 ? unit.potential : unit.quality) ?? 0);
    const name = component.findChild('text_name');
    if (name) {
      name.text = kind === 0 ? ComFunConfig.withRank(unit.name ?? '', unit.rank) : (unit.name ?? '');
      // The colour table is shifted by one, so quality 3 takes entry 4.
      name.color = SysGameConfig.HERO_RANK_COLOR[quality + 1];
    }
    ComFunConfig.getzZICON(component.findChild('lod_grade'), quality);
    const country = HeroLabels.getCountry(unit.country ?? 0);
    const logo = component.findChild('lod_country');
    // Components differ in their parts, so logo and text are each filled only if present.
    if (logo) logo.url = country.url;
    const text = component.findChild('text_country');
    if (text) text.text = country.text;
  }

  /**
   * Accepts the id as text too and hands the panel a number.
   */
  static getNeedItemFrom(itemID: Id, demandNum: number): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(itemID), demandNum });
  }

  static getMoneyFrom(silver: number): void {
    HeroLabels.getNeedItemFrom(GameDataConfig.RESOURCE_ID_SILVER, silver);
  }

  /**
   * A hero's soul item is numbered by adding his id to HERO_TALENT_STONE: hero 12 has the item 12
   * above that constant.
   */
  static getSoulFrom(hero: { id: Id }, count: number): void {
    HeroLabels.getNeedItemFrom(GameDataConfig.HERO_TALENT_STONE + Number(hero.id), count);
  }

  static getSkillStoneFrome(itemId: Id, count: number): void {
    HeroLabels.getNeedItemFrom(itemId, count);
  }

  /** Every open training slot waits for a higher level of the hero. */
  static getTips(): void {
    prompt(HERO_LEVEL_FIRST);
  }
}
