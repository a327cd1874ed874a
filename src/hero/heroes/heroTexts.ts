import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { jobName } from '../../core/jobs';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { getHeroById } from './ownHeroes';
import { getGradeNum, SkillKind } from './skillOpenings';

type Id = number | string;

/**
 * The fields that texts about a unit need. A hero's record, a row of the hero table and a troop type all have some of
 * them.
 */
interface Named {
  name?: string;
  potential?: Id;
  quality?: Id;
  country?: Id;
  rank?: number;
}

const COUNTRIES: Record<number, [name: TextId, logo: string]> = {
  1: [101001, 'logo_yz'],
  2: [101002, 'logo_bo'],
  3: [101003, 'logo_lm'],
};

export function getCountry(country: Id, slot = false): { text: string; icon: string; url: string } {
  const entry = COUNTRIES[Number(country)];
  const url = entry ? `ui://Head/${entry[1]}${slot ? '_slot' : ''}` : '';
  return { text: entry ? TemplateReader.getLanguageById(entry[0]) : 'erro', icon: url, url };
}

export function getJobName(job: Id): string {
  return TemplateReader.getLanguageById(jobName(job));
}

export function getTip(heroId: Id): number[] {
  return splitList(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.tipsId).map(Number);
}

/** Name (`kind` 0) or description (1) of a tag that says what a hero is good at. */
export function getTipName(tipId: Id, kind = 0): string {
  const tip = TemplateReader.getTemplateById<string>('Tips', tipId);
  return String((kind === 0 ? tip?.name : tip?.desc) ?? '');
}

/**
 * Name of a hero with his training rank, the colour of that rank, and the numbers of his unlocked skills. A hero whom
 * the player does not own has only a grey name.
 */
export function getCurrHeroGrade(
  heroId: Id,
): { Name: string; color: string; Add?: number; FSkillNum?: number; ASkillNum?: number } | null {
  const hero = getHeroById(heroId);
  if (!hero) {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    return row ? { Name: row.name, color: GameDataConfig.RGB_C_Grey } : null;
  }
  return {
    ...ComFunConfig.getHeroGrade(hero.rank),
    Name: ComFunConfig.withRank(hero.name, hero.rank),
    FSkillNum: getGradeNum(heroId, SkillKind.BATTLE),
    ASkillNum: getGradeNum(heroId, SkillKind.STATIONED),
  };
}

/** Shows name, grade and country of a unit in those children that the component has. `kind`: 0 hero, 1 troop type. */
export function getHeroNameCom(unit: Named, component: UiComponent, kind = 0): void {
  const isHero = kind === 0;
  const quality = Number((isHero ? unit.potential : unit.quality) ?? 0);
  const name = component.findChild('text_name');
  if (name) {
    name.text = isHero ? ComFunConfig.withRank(unit.name ?? '', unit.rank) : (unit.name ?? '');
    // Colours are numbered one higher than grades.
    name.color = SysGameConfig.HERO_RANK_COLOR[quality + 1];
  }
  // The icon of the grade, such as "S".
  ComFunConfig.getzZICON(component.findChild('lod_grade'), quality);
  const country = getCountry(unit.country ?? 0);
  const logo = component.findChild('lod_country');
  if (logo) logo.url = country.url;
  const text = component.findChild('text_country');
  if (text) text.text = country.text;
}
