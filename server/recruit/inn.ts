import { ArrayUtil } from '../../src/core/ArrayUtil';
import { DAY } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import {
  FEAST_PRICE,
  INN_EVENT,
  INN_LEVEL,
  MOST_LOCKS,
  offerText,
  type Offer,
  refreshPrice,
} from '../../src/recruit/innRules';
import { isRunning, runningActivities } from '../activities/schedule';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { on } from '../core/handlers';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { heroById } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { recruitLevel } from './recruits';
import { bagOf, give, ITEM, countInBag, pay } from '../player/rewards';
import { numberSetting, row, setting, table } from '../core/tables';

const VOUCHER_ITEM = 20164;
const FREE_REFRESHES = 3;
const FREE_FEAST_EVERY = DAY;
const GUESTS = 3;
const STRONG_POTENTIAL = 5;
const FEAST_SILVER = `${ITEM}:10002:2000`;

interface Inn {
  offers: Offer[];
  freeAt: number;
}

const potentialOf = (hero: number) => Number(row('HERO', hero)?.potential);

/** Heroes whom the player owns or has souls of. If these are too few, other heroes fill the places in the inn. */
function possibleGuests(player: Player): number[] {
  const heroes = [...table('HERO').values()].filter(({ needSoul }) => needSoul);
  const knownHeroes = heroes.filter(({ id, needSoul }) => heroById(player, id) || (bagOf(player)[needSoul] ?? 0) > 0);
  const strangers = heroes.filter((hero) => !knownHeroes.includes(hero) && hero.potential < STRONG_POTENTIAL);
  return [...knownHeroes, ...strangers.slice(0, Math.max(GUESTS + 1 - knownHeroes.length, 0))].map(({ id }) => id);
}

/**
 * New heroes for all places in the inn that are not locked. Previous heroes return only if there are too few others.
 */
function drawOffers(player: Player, before: readonly Offer[]): Offer[] {
  const locked = before.filter(([, state]) => state).map(([hero]) => hero);
  const previousHeroes = before.map(([hero]) => hero);
  const free = ArrayUtil.shuffle(possibleGuests(player).filter((hero) => !locked.includes(hero)));
  const newHeroes = [
    ...free.filter((hero) => !previousHeroes.includes(hero)),
    ...free.filter((hero) => previousHeroes.includes(hero)),
  ];
  return Array.from({ length: GUESTS }, (_, i) => {
    if (before[i]?.[1]) return before[i];
    const other = newHeroes.findIndex((hero) => hero !== previousHeroes[i]);
    return [newHeroes.splice(Math.max(other, 0), 1)[0], 0] as const;
  });
}

function innOf(player: Player): Inn {
  const inn = player.slice<Inn>('inn', () => ({ offers: [], freeAt: 0 }));
  if (!inn.offers.length) inn.offers = drawOffers(player, []);
  return inn;
}

function needInn(context: Context): Inn {
  const { player, now } = context;
  need(recruitLevel(player) >= numberSetting(INN_LEVEL), Text.NOT_OPEN);
  need(
    runningActivities(context).some((run) => run.define.id === INN_EVENT && isRunning(run, now)),
    Text.NOT_OPEN,
  );
  return innOf(player);
}

function refreshInfo({ player, now }: Context) {
  const today = dailyCountsOf(player, now);
  return { leftRefreshTimes: FREE_REFRESHES - (today.freeInnRefreshes ?? 0), refreshTimes: today.innRefreshes ?? 0 };
}

const feastInfo = ({ player, now }: Context, inn: Inn) => ({
  innFeteTimes: dailyCountsOf(player, now).innFeasts ?? 0,
  freeTimes: now >= inn.freeAt ? 1 : 0,
});

// Clients send this request without an action of the player, even before he may enter the inn. So never refuse it.
renewWhenChanged('ProtoHero_HeroGetInnInfoReq', eachDay);
on('ProtoHero_HeroGetInnInfoReq', (_request, context) => {
  const inn = innOf(context.player);
  return {
    innHeroStr: offerText(inn.offers),
    ...feastInfo(context, inn),
    nextFreeTime: inn.freeAt,
    ...refreshInfo(context),
  };
});

on('ProtoHero_HeroRefreshInnHeroReq', (_request, context) => {
  const { player, now } = context;
  const inn = needInn(context);
  const today = dailyCountsOf(player, now);
  const { leftRefreshTimes, refreshTimes } = refreshInfo(context);
  if (leftRefreshTimes > 0) today.freeInnRefreshes = (today.freeInnRefreshes ?? 0) + 1;
  else {
    const most = numberSetting(Setting.MOST_REFRESHES);
    need(most < 0 || refreshTimes < most);
    pay(context, `${ITEM}:${GOLD}:${refreshPrice(refreshTimes, inn.offers.filter(([, state]) => state).length)}`);
    today.innRefreshes = refreshTimes + 1;
  }
  inn.offers = drawOffers(player, inn.offers);
  return { innHeroStr: offerText(inn.offers), ...refreshInfo(context) };
});

on('ProtoHero_HeroSetInnHeroStatusReq', ({ lockHeroIndex, lockStatus }, context) => {
  const inn = needInn(context);
  const locks = inn.offers.filter(([, state], i) => state && i !== lockHeroIndex).length;
  need(inn.offers[lockHeroIndex] && (lockStatus === 0 || (lockStatus === 1 && locks < MOST_LOCKS)));
  inn.offers = inn.offers.map((offer, i) => (i === lockHeroIndex ? [offer[0], lockStatus] : offer));
  return { innHeroStr: offerText(inn.offers) };
});

/**
 * A feast gives souls of the heroes in the inn. It is free once a day, then costs a voucher, and then gold, as often as
 * the VIP level allows.
 */
on('ProtoHero_HeroFeteInnReq', (_request, context) => {
  const { player, now } = context;
  const inn = needInn(context);
  if (now >= inn.freeAt) inn.freeAt = Math.ceil(now) + FREE_FEAST_EVERY;
  else if (countInBag(player, VOUCHER_ITEM)) pay(context, `${ITEM}:${VOUCHER_ITEM}:1`);
  else {
    need(
      countUpTo(
        dailyCountsOf(player, now),
        'innFeasts',
        row('VIP', attributesOf(player)[VIP_LEVEL])?.feteInnTimes ?? 0,
      ),
    );
    pay(context, `${ITEM}:${GOLD}:${setting(FEAST_PRICE)}`);
  }
  const souls = inn.offers.map(([hero]) => ({
    type: ITEM,
    id: row('HERO', hero)!.needSoul,
    num: potentialOf(hero) < STRONG_POTENTIAL ? 2 : 1,
  }));
  const [type, id, num] = FEAST_SILVER.split(':').map(Number);
  const Item = [...souls, { type, id, num }];
  for (const piece of Item) give(context, `${piece.type}:${piece.id}:${piece.num}`);
  return { ...feastInfo(context, inn), nextFreeTime: BigInt(inn.freeAt), Item };
});
