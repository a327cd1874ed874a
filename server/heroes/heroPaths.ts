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
import { fatesOf, heroById, qualityOf, type Hero } from './heroes';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay } from '../player/rewards';
import { signsOf } from '../player/signs';
import { row, setting } from '../core/tables';
import { byQuality, heroOf, soulCost, sendHeroProps } from './heroRequests';

const HIGHEST_FATE = 11;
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

on('ProtoHero_HeroUpgradeHeroYuanLvReq', ({ heroYuanUid }, context) => {
  const fate = row('HEROYUAN', heroYuanUid);
  const fates = fatesOf(context.player);
  const level = fates[heroYuanUid] ?? 0;
  need(fate && level < HIGHEST_FATE, Text.HIGHEST_LEVEL);
  const boundHeroes = fate.heroStr.split(',').map((id) => heroById(context.player, Number(id)));
  need(boundHeroes.every((hero) => hero && hero.star > level - 1));
  pay(context, fate.cost.split('|')[level]);
  fates[heroYuanUid] = level + 1;
  sendHeroProps(context, boundHeroes as Hero[]);
  return {};
});

on('ProtoHero_HeroActivateTalentReq', ({ heroUid, mode }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.star >= TALENT_STAR, Text.CONDITIONS_NOT_MET);
  const reached = hero.talents ?? 0;
  const possible = talentSteps({ id: hero.id, level: hero.level, reached }, (site) => row('HEROTALENTLV', site));
  const steps = payableSteps([mode === ALL_TALENTS ? possible : possible.slice(0, 1)], (id) =>
    countInBag(context.player, id),
  );
  need(steps.length, Text.NOT_ENOUGH);
  pay(context, steps.map(({ cost }) => cost).join(','));
  hero.talents = reached + steps.length;
  sendHeroProps(context, [hero]);
  return { heroUid, talentSite: hero.talents ?? 0 };
});

// Union lines: four series of attribute bonuses for each hero, which are raised with souls

type Line = [level: number, step: number];

const unionRow = (type: number, [level, step]: Line) => row('HERO_UNION', 10000 * type + 100 * level + step);
const nextUnionStep = ([level, step]: Line): Line => (step < LAST_UNION_STEP ? [level, step + 1] : [level + 1, 1]);
const linesOf = (hero: Hero): Line[] => (hero.unions ??= [1, 2, 3, 4].map((): Line => [0, 1]));

on('ProtoHero_UpgradeHeroAttackReq', ({ heroUid, type }, context) => {
  const hero = heroOf(context.player, heroUid);
  const lines = linesOf(hero);
  need(hero.star >= UNION_STAR && lines[type - 1], Text.CONDITIONS_NOT_MET);
  const next = nextUnionStep(lines[type - 1]);
  const step = unionRow(type, next);
  need(step, Text.HIGHEST_LEVEL);
  pay(context, soulCost(context.player, hero.id, byQuality(step.count, hero.id)));
  lines[type - 1] = next;
  sendHeroProps(context, [hero]);
  return { lv: next[0], num: next[1] };
});

/** Resets the union line `type`, or all four lines if `type` is 0, and returns the souls. */
on('ProtoHero_HeroAttackResetReq', ({ heroUid, type }, context) => {
  const hero = heroOf(context.player, heroUid);
  const lines = linesOf(hero);
  let souls = 0;
  for (const line of type ? [type] : [1, 2, 3, 4]) {
    need(lines[line - 1]);
    const [level, step] = lines[line - 1];
    for (let reached: Line = [0, 1]; reached[0] !== level || reached[1] !== step;) {
      reached = nextUnionStep(reached);
      souls += byQuality(unionRow(line, reached)?.count, hero.id);
    }
  }
  need(souls);
  pay(context, setting(Setting.UNION_RESET_PRICE));
  for (const line of type ? [type] : [1, 2, 3, 4]) lines[line - 1] = [0, 1];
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
  need(
    job &&
      Math.floor(jobId / 100) === Number(row('HERO', hero.id)?.job) &&
      hero.job?.[0] !== jobId &&
      meetsClaim(hero, job.claim),
    Text.CONDITIONS_NOT_MET,
  );
  const [before, step] = hero.job ?? [0, 0];
  if (before) {
    const counts = dailyCountsOf(context.player, context.now);
    const changes = counts.jobChanges ?? 0;
    pay(context, `${ITEM}:${GOLD}:${nextPrice(splitList(setting(Setting.JOB_CHANGE_PRICES)), changes)}`);
    counts.jobChanges = changes + 1;
  }
  hero.job = [jobId, step && step + 1000 * (jobId - before)];
  sendHeroProps(context, [hero]);
  return { heroUid, jobStr: hero.job.join(':') };
});

/** The ids of steps are consecutive, also from one level to the next. So the next step is always `step + 1`. */
on('ProtoHero_HeroUpJobLvReq', ({ heroUid }, context) => {
  const hero = heroOf(context.player, heroUid);
  need(hero.job, Text.CONDITIONS_NOT_MET);
  const [job, step] = hero.job;
  const next = step ? step + 1 : 1000 * job + 10;
  const cost = row('HERO_TRANSFER', next)?.cost;
  need(cost, Text.HIGHEST_LEVEL);
  pay(context, cost);
  hero.job = [job, next];
  sendHeroProps(context, [hero]);
  return { heroUid, jobStr: hero.job.join(':') };
});

// Exchanged skills

const entriesOf = (hero: Hero): string[] =>
  (hero.exchanged ??= [NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED, NOT_EXCHANGED]);
const placeSign = (place: number) => `resonance3sSk${place + 1}`;

/** Whether the hero has learned the skill in this place, and it is neither exchanged nor on cooldown. */
function canExchange(hero: Hero, place: number, now: number): boolean {
  const [partner, until] = entriesOf(hero)[place].split(':').map(Number);
  return hero.skills[place] > 0 && !partner && until <= now;
}

function isPlaceOpen(context: Context, hero: Hero, place: number): boolean {
  if (Number(row('HERO', hero.id)?.potential) >= PLACES_BOUGHT_FROM) return !!signsOf(context)[placeSign(place)];
  return hero.star >= Number(setting(Setting.EXCHANGE_STARS).split(',')[place]);
}

/**
 * Two related heroes of the same quality exchange the skills in a place, or end their exchange. Then a cooldown begins.
 */
on('ProtoHero_HeroResonanceReq', ({ heroUid, resonanceUid, skillIndex, type }, context) => {
  const { player, now } = context;
  const place = skillIndex - 1;
  const hero = heroOf(player, heroUid);
  need(entriesOf(hero)[place]);
  let partner: Hero | undefined;
  if (type === END_EXCHANGE) {
    partner = heroById(player, Number(entriesOf(hero)[place].split(':')[0]));
    need(partner);
    const cooldown = `0:${Math.floor(now + 3600 * Number.parseFloat(setting(Setting.EXCHANGE_REST)))}`;
    entriesOf(hero)[place] = entriesOf(partner)[place] = cooldown;
  } else {
    partner = heroOf(player, resonanceUid);
    const related = String(row('HERO', hero.id)?.relationHeros).split('|')[place]?.split(',') ?? [];
    need(related.includes(String(partner.id)) && qualityOf(hero) === qualityOf(partner), Text.CONDITIONS_NOT_MET);
    need(
      [hero, partner].every((one) => canExchange(one, place, now) && isPlaceOpen(context, one, place)),
      Text.CONDITIONS_NOT_MET,
    );
    pay(
      context,
      [hero, partner]
        .flatMap((one) => exchangePrice(setting(Setting.EXCHANGE_PRICES), Number(row('HERO', one.id)?.potential)))
        .join(','),
    );
    entriesOf(hero)[place] = `${partner.id}:0`;
    entriesOf(partner)[place] = `${hero.id}:0`;
  }
  return { heroUid, resonanceUid: partner.uid, skillIndex, resonanceSks: entriesOf(hero)[place] };
});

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
