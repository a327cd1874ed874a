import { TemplateReader } from '../../../core/TemplateReader';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';

/** Last digit of the id of the final step in each level of a second job. */
export const LAST_STEP_DIGIT = 9;
const LEVEL_NAMES_SETTING = 912028;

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
  return TemplateReader.getGameConfig(LEVEL_NAMES_SETTING).split(',')[level - 1] ?? '';
}

/** The steps of a second job that teach a skill. Only the last step of a level can do so. */
export function skillSteps(job: number): { site: number; level: number; skill: number }[] {
  const found = [];
  for (let level = 1; ; level++) {
    const site = HeroData.getSiteID(job, level, LAST_STEP_DIGIT);
    const row = stepRow(site);
    if (!row) return found;
    if (row.skill) found.push({ site, level, skill: row.skill });
  }
}

/**
 * Level of the second job to which the hero's next step belongs. `jobSite` is the id of his last step; 0 before the
 * first one. `atTop` is true when no step is left.
 */
export function jobLevel({ secondJob, jobSite }: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): {
  level: number;
  atTop: boolean;
} {
  if (!jobSite) return { level: 1, atTop: false };
  const level = Number(stepRow(jobSite)?.lv) || 1;
  // The last digit of a step's id is its place in the level.
  const isLevelComplete = jobSite % 10 === LAST_STEP_DIGIT;
  if (!isLevelComplete) return { level, atTop: false };
  const hasNextLevel = !!stepRow(HeroData.getSiteID(secondJob, level + 1, 1));
  return { level: hasNextLevel ? level + 1 : level, atTop: !hasNextLevel };
}

/** The remaining steps of the current level of a second job. `cost` names silver first, then an item. */
export function jobSteps(hero: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): { cost: string }[] {
  const { level, atTop } = jobLevel(hero);
  if (atTop || !hero.secondJob) return [];
  const firstStep = HeroData.getSiteID(hero.secondJob, level, 0);
  return Array.from({ length: LAST_STEP_DIGIT + 1 }, (_, i) => firstStep + i)
    .filter((site) => site > hero.jobSite)
    .map((site) => ({ cost: stepRow(site)?.cost ?? '' }));
}

/** Cost of the next step of a second job; empty if no step is left. */
export function nextJobCost(hero: Pick<HeroDataClass, 'secondJob' | 'jobSite'>): string {
  return jobSteps(hero)[0]?.cost ?? '';
}
