import { canPay } from '../../core/costs';
import { TemplateReader } from '../../core/TemplateReader';
import type { HeroDataClass } from './HeroDataClass';
import { isBestFive } from './ownHeroes';
import { meetsClaim } from './rules';

type Id = number | string;

const LAST_STEP_OF_LEVEL = 9;

/** Id of a step in a second job. Each level of the job has the steps 0 to 9. */
export function getSiteID(job: Id, level: number, step: number): number {
  return 1000 * Number(job) + 10 * level + step;
}

/** Whether a hero meets the requirement of a second job, written as "star,rank". */
export function getIssatisfied(hero: HeroDataClass, claim: string | readonly Id[]): boolean {
  return meetsClaim(hero, String(claim));
}

/** Whether a hero without a second job can choose one of the two that his first job allows. */
export function GetIsCanTransfer(hero: HeroDataClass): boolean {
  if (hero.secondJob) return false;
  const choices = [1, 2].map((choice) => 100 * hero.job + choice);
  return choices.some((id) => {
    const job = TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER_JOB, id);
    return !!job && getIssatisfied(hero, job.claim);
  });
}

/** Whether the hero can choose a second job, or the player can pay for the next step in it. */
export function isTransfer(hero: HeroDataClass): boolean {
  if (!hero.secondJob) return GetIsCanTransfer(hero);
  if (!isBestFive(hero.id)) return false;
  return canPay(findStep(nextStepOf(hero))?.cost, 2);
}

/** Id of the next step in the hero's second job. The ids are those of `getSiteID`. */
function nextStepOf({ secondJob, jobSite: lastStep }: HeroDataClass): number {
  if (!lastStep) return getSiteID(secondJob, 1, 1);
  const isLevelComplete = lastStep % 10 === LAST_STEP_OF_LEVEL;
  if (!isLevelComplete) return lastStep + 1;
  // The next level begins with step 0, which costs the same as step 1.
  const nextLevel = findStep(lastStep + 1)?.lv ?? 0;
  return getSiteID(secondJob, nextLevel, 1);
}

function findStep(id: number) {
  return TemplateReader.getTemplateById(TemplateReader.HERO_TRANSFER, id);
}
