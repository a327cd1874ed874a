import { nextPrice } from '../../src/core/nextPrice';
import { payableSteps } from '../../src/core/payableSteps';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { exchangePrice, meetsClaim, TALENT_STAR, talentSteps, UNION_STAR } from '../../src/hero/heroes/rules';
import { GOLD } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { fatesOf, heroById, qualityOf, type Hero, type UnionProgress, unionRow } from './heroes';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay } from '../player/rewards';
import { signsOf } from '../player/signs';
import { row, setting } from '../core/tables';
import { byQuality, heroOf, soulCost, sendHeroProps } from './heroRequests';
import { HOUR } from '../../src/core/day';

// Requests with which a hero becomes stronger after his levels and stars: bonds, talents, union lines, a second job,
// and skills that two heroes exchange

const HIGHEST_BOND = 11;
/** `mode` of a request for as many talents as the player can pay. */
const ALL_TALENTS = 1;
/** `type` of a request that ends an exchange of skills. */
const END_EXCHANGE = 1;
const LAST_UNION_STEP = 10;
/**
 * Lowest quality of heroes whose places for exchanged skills do not open with stars. The player buys these places once
 * for all such heroes.
 */
const PLACES_BOUGHT_FROM = 6;
const NOT_EXCHANGED = '0:0';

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

// Union lines: four series of attribute bonuses for each hero, which are raised with souls

const UNION_LINES = [1, 2, 3, 4];

const nextUnionStep = ([level, step]: UnionProgress): UnionProgress =>
  step < LAST_UNION_STEP ? [level, step + 1] : [level + 1, 1];
const unionsOf = (hero: Hero): UnionProgress[] => (hero.unions ??= UNION_LINES.map((): UnionProgress => [0, 1]));

/** Raises a union line by one step. */
on('ProtoHero_UpgradeHeroAttackReq', ({ heroUid, type: line }, context) => {
  const hero = heroOf(context.player, heroUid);
  const unions = unionsOf(hero);
  need(hero.star >= UNION_STAR && unions[line - 1], Text.CONDITIONS_NOT_MET);
  const next = nextUnionStep(unions[line - 1]);
  const nextRow = unionRow(line, next);
  need(nextRow, Text.HIGHEST_LEVEL);
  pay(context, soulCost(context.player, hero.id, byQuality(nextRow.count, hero.id)));
  unions[line - 1] = next;
  sendHeroProps(context, [hero]);
  return { lv: next[0], num: next[1] };
});

/** Souls that the player has spent to raise a union line to this step. */
function soulsSpent(hero: Hero, line: number, [level, step]: UnionProgress): number {
  let souls = 0;
  for (let reached: UnionProgress = [0, 1]; reached[0] !== level || reached[1] !== step;) {
    reached = nextUnionStep(reached);
    souls += byQuality(unionRow(line, reached)?.count, hero.id);
  }
  return souls;
}

/** Resets the union line `type`, or all four lines if `type` is 0, and returns the souls. */
on('ProtoHero_HeroAttackResetReq', ({ heroUid, type }, context) => {
  const hero = heroOf(context.player, heroUid);
  const unions = unionsOf(hero);
  const lines = type ? [type] : UNION_LINES;
  need(lines.every((line) => unions[line - 1]));
  const souls = lines.reduce((sum, line) => sum + soulsSpent(hero, line, unions[line - 1]), 0);
  need(souls);
  pay(context, setting(Setting.UNION_RESET_PRICE));
  for (const line of lines) unions[line - 1] = [0, 1];
  const item = `${ITEM}:${row('HERO', hero.id)!.needSoul}:${souls}`;
  give(context, item);
  sendHeroProps(context, [hero]);
  return { lv: 0, num: 1, item };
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

// Exchanged skills

/** Entries "hero id:time" (see `Hero.exchanged`). */
const exchangesOf = (hero: Hero): string[] =>
  (hero.exchanged ??= [NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED]);
/** Name of the sign that marks a place as bought. */
const placeSign = (place: number) => `resonance3sSk${place + 1}`;

/** Whether the hero has learned the skill in this place, and it is neither exchanged nor on cooldown. */
function canExchange(hero: Hero, place: number, now: number): boolean {
  const [partner, cooldownEnd] = exchangesOf(hero)[place].split(':').map(Number);
  return hero.skills[place] > 0 && !partner && cooldownEnd <= now;
}

/** Whether the hero may exchange the skill in this place: the place was bought, or opened by his stars. */
function isPlaceOpen(context: Context, hero: Hero, place: number): boolean {
  if (Number(row('HERO', hero.id)?.potential) >= PLACES_BOUGHT_FROM) return !!signsOf(context)[placeSign(place)];
  return hero.star >= Number(setting(Setting.EXCHANGE_STARS).split(',')[place]);
}

/** Ids of the heroes who can exchange the skill in this place with a hero. The table has "id,id|id|…" by place. */
const relatedHeroes = (hero: Hero, place: number): string[] =>
  String(row('HERO', hero.id)?.relationHeros).split('|')[place]?.split(',') ?? [];

/** Two related heroes of the same quality exchange their skills in the same place. Returns the second hero. */
function beginExchange(context: Context, hero: Hero, place: number, partnerUid: bigint): Hero {
  const partner = heroOf(context.player, partnerUid);
  const isRelated = relatedHeroes(hero, place).includes(String(partner.id));
  need(isRelated && qualityOf(hero) === qualityOf(partner), Text.CONDITIONS_NOT_MET);
  const pair = [hero, partner];
  const arePossible = pair.every(
    (member) => canExchange(member, place, context.now) && isPlaceOpen(context, member, place),
  );
  need(arePossible, Text.CONDITIONS_NOT_MET);
  // The player pays for both heroes, for each by his quality.
  const prices = pair.flatMap(({ id }) =>
    exchangePrice(setting(Setting.EXCHANGE_PRICES), Number(row('HERO', id)?.potential)),
  );
  pay(context, prices.join(','));
  // "hero id:end of the cooldown". The cooldown begins only when the exchange ends.
  exchangesOf(hero)[place] = `${partner.id}:0`;
  exchangesOf(partner)[place] = `${hero.id}:0`;
  return partner;
}

/** Both heroes get their own skills back and must wait before they can exchange them again. Returns the second hero. */
function endExchange({ player, now }: Context, hero: Hero, place: number): Hero {
  const [partnerId] = exchangesOf(hero)[place].split(':');
  const partner = heroById(player, Number(partnerId));
  need(partner);
  const cooldownHours = Number.parseFloat(setting(Setting.EXCHANGE_REST));
  const cooldown = `0:${Math.floor(now + HOUR * cooldownHours)}`;
  exchangesOf(hero)[place] = exchangesOf(partner)[place] = cooldown;
  return partner;
}

/** Begins or ends the exchange of a skill between two heroes. */
on('ProtoHero_HeroResonanceReq', ({ heroUid, resonanceUid, skillIndex, type }, context) => {
  const place = skillIndex - 1;
  const hero = heroOf(context.player, heroUid);
  need(exchangesOf(hero)[place]);
  const partner =
    type === END_EXCHANGE ? endExchange(context, hero, place) : beginExchange(context, hero, place, resonanceUid);
  return { heroUid, resonanceUid: partner.uid, skillIndex, resonanceSks: exchangesOf(hero)[place] };
});

/** Buys a place for exchanged skills, for all heroes whose places do not open with stars. */
on('ProtoHero_HeroOpen3sResonanceLocationReq', ({ skillIndex }, context) => {
  const price = setting(Setting.EXCHANGE_PLACE_PRICES).split(',')[skillIndex - 1];
  const sign = placeSign(skillIndex - 1);
  const signs = signsOf(context);
  need(price && !signs[sign]);
  pay(context, price);
  signs[sign] = String(Math.floor(context.now * 1000));
  context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: 1, signMap: { [sign]: signs[sign] } });
  return { skillIndex };
});
