import { canPay } from '../../core/costs';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { isBestFive } from './ownHeroes';
import { meetsClaim } from './rules';

type Id = number | string;

const LAST_STEP_OF_LEVEL = 9;

export function getSiteID(job: Id, level: number, step: number): number {
  return 1000 * Number(job) + 10 * level + step;
}

/** Whether a hero meets the requirement of a second job, written as "star,rank". */
export function getIssatisfied(hero: HeroDataClass, claim: string | readonly Id[]): boolean {
  return meetsClaim(hero, String(claim));
}

export function GetIsCanTransfer(hero: HeroDataClass): boolean {
  return (
    !hero.secondJob &&
    [1, 2].some((job) => {
      const row = TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER_JOB, 100 * hero.job + job);
      return !!row && getIssatisfied(hero, row.claim);
    })
  );
}

export function isTransfer(hero: HeroDataClass): boolean {
  if (!hero.secondJob) return GetIsCanTransfer(hero);
  if (!isBestFive(hero.id)) return false;
  const find = (site: number) => TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER, site);
  let next = hero.jobSite + 1;
  if (!hero.jobSite) next = getSiteID(hero.secondJob, 1, 1);
  else if (hero.jobSite % 10 === LAST_STEP_OF_LEVEL) next = getSiteID(hero.secondJob, find(next)?.lv ?? 0, 1);
  return canPay(find(next)?.cost, 2);
}
