import { nextPrice } from '../../src/core/nextPrice';
import { payableSteps } from '../../src/core/payableSteps';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { meetsClaim, TALENT_STAR, talentSteps } from '../../src/hero/heroes/rules';
import { GOLD } from '../player/attributes';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { fatesOf, heroById, type Hero } from './heroes';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay } from '../player/rewards';
import { row, setting } from '../core/tables';
import { heroOf, sendHeroProps } from './heroUpdates';

// Requests with which a hero becomes stronger after his levels and stars: bonds with other heroes, talents, and a
// second job. `heroUnions` and `skillExchange` have further ones.

const HIGHEST_BOND = 11;
/** `mode` of a request for as many talents as the player can pay. */
const ALL_TALENTS = 1;
/** `type` of a request that ends an exchange of skills. */
export const END_EXCHANGE = 1;
export const LAST_UNION_STEP = 10;
/**
 * Lowest quality of heroes whose places for exchanged skills do not open with stars. The player buys these places once
 * for all such heroes.
 */
export const PLACES_BOUGHT_FROM = 6;
export const NOT_EXCHANGED = '0:0';

/** Raises the bond between heroes. The player must own them all, each with as many stars as the bond has levels. */
on('ProtoHero_HeroUpgradeHeroYuanLvReq', ({ heroYuanUid: bondId }, context) => {
  const bond = row('HEROYUAN', bondId);
  const levels = fatesOf(context.player);
  const level = levels[bondId] ?? 0;
  need(bond && level < HIGHEST_BOND, Text.HIGHEST_LEVEL);
  const boundHeroes = bond.heroStr.split(',').map((id) => heroById(context.player, Number(id)));
  need(boundHeroes.every((hero) => hero && hero.star >= level));
  const costsByLevel = bond.cost.split('|');
  pay(context, costsByLevel[level]);
  levels[bondId] = level + 1;
  sendHeroProps(context, boundHeroes as Hero[]);
  return {};
});

/** Activates the hero's next talent, or with `ALL_TALENTS` as many as the player can pay. */
on('ProtoHero_HeroActivateTalentReq', ({ heroUid, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.star >= TALENT_STAR, Text.CONDITIONS_NOT_MET);
  const reached = hero.talents ?? 0;
  const possible = talentSteps({ id: hero.id, level: hero.level, reached }, (talent) => row('HEROTALENTLV', talent));
  const wanted = mode === ALL_TALENTS ? possible : possible.slice(0, 1);
  const steps = payableSteps([wanted], (id) => countInBag(context.player, id));
  need(steps.length, Text.NOT_ENOUGH);
  pay(context, steps.map(({ cost }) => cost).join(','));
  hero.talents = reached + steps.length;
  sendHeroProps(context, [hero]);
  return { heroUid, talentSite: hero.talents };
});

// Second jobs

/**
 * The first choice of a job is free; each further change on a day costs more. The hero keeps the upgrade steps that he
 * has reached.
 */
on('ProtoHero_HeroSelectJobReq', ({ heroUid, jobId }, context) => {
  const hero = heroOf(context.player, heroUid);
  const job = row('HERO_TRANSFER_JOB', jobId);
  const [previousJob, step] = hero.job ?? [0, 0];
  const firstJob = Math.floor(jobId / 100);
  const suitsHero = firstJob === Number(row('HERO', hero.id)?.job);
  need(job && suitsHero && previousJob !== jobId && meetsClaim(hero, job.claim), Text.CONDITIONS_NOT_MET);
  if (previousJob) {
    const counts = dailyCountsOf(context.player, context.now);
    const changes = counts.jobChanges ?? 0;
    pay(context, `${ITEM}:${GOLD}:${nextPrice(splitList(setting(Setting.JOB_CHANGE_PRICES)), changes)}`);
    counts.jobChanges = changes + 1;
  }
  // The id of a step begins with the id of its job. The other digits are the same in all jobs.
  hero.job = [jobId, step && step + 1000 * (jobId - previousJob)];
  sendHeroProps(context, [hero]);
  return { heroUid, jobStr: hero.job.join(':') };
});

/** Buys the next upgrade step in the hero's second job. */
on('ProtoHero_HeroUpJobLvReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.job, Text.CONDITIONS_NOT_MET);
  const [job, step] = hero.job;
  const firstStep = 1000 * job + 10;
  // The ids of a job's steps are consecutive, also from one level to the next.
  const next = step ? step + 1 : firstStep;
  const cost = row('HERO_TRANSFER', next)?.cost;
  need(cost, Text.HIGHEST_LEVEL);
  pay(context, cost);
  hero.job = [job, next];
  sendHeroProps(context, [hero]);
  return { heroUid, jobStr: hero.job.join(':') };
});
