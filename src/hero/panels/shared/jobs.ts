import { TemplateReader } from '../../../core/TemplateReader';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** Steps of a level, numbered from 0 at the end of their id. */
export const LAST = 9;
const LEVEL_NAMES = 912028;

export function jobRow(job: number) {
  return TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER_JOB, job);
}

export function stepRow(site: number) {
  return TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER, site);
}

export function secondJobName(job: number): string {
  return jobRow(job)?.name ?? '';
}

export function jobLevelName(level: number): string {
  return TemplateReader.getGameConfig(LEVEL_NAMES).split(',')[level - 1] ?? '';
}

/** The last step of each level may bring a skill. */
export function skillSteps(job: number): { site: number; level: number; skill: number }[] {
  const found = [];
  for (let level = 1; ; level++) {
    const site = HeroData.getSiteID(job, level, LAST);
    const row = stepRow(site);
    if (!row) return found;
    if (row.skill) found.push({ site, level, skill: row.skill });
  }
}

/** The level whose steps are next, and whether all of them are done. */
export function jobLevel({ secondJob, jobSite }: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): {
  level: number;
  atTop: boolean;
} {
  if (!jobSite) return { level: 1, atTop: false };
  const level = Number(stepRow(jobSite)?.lv) || 1;
  if (jobSite % 10 !== LAST) return { level, atTop: false };
  const more = !!stepRow(HeroData.getSiteID(secondJob, level + 1, 1));
  return { level: more ? level + 1 : level, atTop: !more };
}

/** The steps of a second job that are left of the level whose steps are next. Each costs silver, then an item. */
export function jobSteps(hero: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): { cost: string }[] {
  const { level, atTop } = jobLevel(hero);
  if (atTop || !hero.secondJob) return [];
  const first = HeroData.getSiteID(hero.secondJob, level, 0);
  return Array.from({ length: LAST + 1 }, (_, i) => first + i)
    .filter((site) => site > hero.jobSite)
    .map((site) => ({ cost: stepRow(site)?.cost ?? '' }));
}

/** What the next step of a second job costs. */
export function nextJobCost(hero: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): string {
  return jobSteps(hero)[0]?.cost ?? '';
}
