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
import { existingRow, numberSetting, row, setting, table } from '../core/tables';

// The inn, an event: each player meets a few heroes there. A feast gives souls of them, and a refresh brings other
// heroes.

interface Inn {
  /** The heroes in the inn, by place. */
  offers: Offer[];
  /** When a feast is free again, in server seconds. */
  freeAt: number;
}

function innOf(player: Player): Inn {
  const inn = player.slice<Inn>('inn', () => ({ offers: [], freeAt: 0 }));
  if (!inn.offers.length) inn.offers = drawOffers(player, []);
  return inn;
}

/** Returns the player's inn. Refuses if its event is not running or his recruit level is too low. */
function needInn(context: Context): Inn {
  const { player, now } = context;
  need(recruitLevel(player) >= numberSetting(INN_LEVEL), Text.NOT_OPEN);
  const isEventRunning = runningActivities(context).some((run) => run.define.id === INN_EVENT && isRunning(run, now));
  need(isEventRunning, Text.NOT_OPEN);
  return innOf(player);
}

// The heroes in the inn

/** Number of heroes in the inn. */
const GUESTS = 3;
const STRONG_POTENTIAL = 5;
/** Second value of an offer whose hero is not locked. */
const NOT_LOCKED = 0;

/**
 * Refreshes the heroes in the inn. Locked heroes stay. All other places get heroes who were not in the inn before. If
 * these are too few, previous ones stay, in another place if possible.
 */
function drawOffers(player: Player, offersBefore: readonly Offer[]): Offer[] {
  const heroesBefore = offersBefore.map(([hero]) => hero);
  const lockedHeroes = offersBefore.filter(([, isLocked]) => isLocked).map(([hero]) => hero);
  const candidates = ArrayUtil.shuffle(possibleGuests(player).filter((hero) => !lockedHeroes.includes(hero)));
  const wasHere = (hero: number) => heroesBefore.includes(hero);
  const queue = [...candidates.filter((hero) => !wasHere(hero)), ...candidates.filter(wasHere)];
  return Array.from({ length: GUESTS }, (_, place) => {
    const isLocked = !!offersBefore[place]?.[1];
    if (isLocked) return offersBefore[place];
    const hero = queue.find((guest) => guest !== heroesBefore[place]) ?? queue[0];
    queue.splice(queue.indexOf(hero), 1);
    return [hero, NOT_LOCKED] as const;
  });
}

/** Heroes whom the player owns or has souls of. If these are too few, other heroes fill the places in the inn. */
function possibleGuests(player: Player): number[] {
  const heroes = [...table('HERO').values()].filter(({ needSoul }) => needSoul);
  const knownHeroes = heroes.filter(({ id, needSoul }) => heroById(player, id) || (bagOf(player)[needSoul] ?? 0) > 0);
  const strangers = heroes.filter((hero) => !knownHeroes.includes(hero) && hero.potential < STRONG_POTENTIAL);
  // The list has one hero more than the inn has places, so that a refresh always brings another hero.
  const neededStrangers = Math.max(GUESTS + 1 - knownHeroes.length, 0);
  return [...knownHeroes, ...strangers.slice(0, neededStrangers)].map(({ id }) => id);
}

/** Locks a hero, so that he stays when the player refreshes the inn, or unlocks him. */
on('ProtoHero_HeroSetInnHeroStatusReq', ({ lockHeroIndex, lockStatus }, context) => {
  const inn = needInn(context);
  const otherLocks = inn.offers.filter(([, isLocked], i) => isLocked && i !== lockHeroIndex).length;
  const isAllowed = lockStatus === 0 || (lockStatus === 1 && otherLocks < MOST_LOCKS);
  need(inn.offers[lockHeroIndex] && isAllowed);
  inn.offers = inn.offers.map((offer, i) => (i === lockHeroIndex ? [offer[0], lockStatus] : offer));
  return { innHeroStr: offerText(inn.offers) };
});

// Refreshing them

/** Brings new heroes to the inn. Some refreshes are free each day, all others cost gold. */
on('ProtoHero_HeroRefreshInnHeroReq', (_request, context) => {
  const { player, now } = context;
  const inn = needInn(context);
  const today = dailyCountsOf(player, now);
  const { leftRefreshTimes: freeRefreshes, refreshTimes: paidRefreshes } = refreshInfo(context);
  if (freeRefreshes > 0) today.freeInnRefreshes = (today.freeInnRefreshes ?? 0) + 1;
  else {
    const mostRefreshes = numberSetting(Setting.MOST_REFRESHES);
    const isUnlimited = mostRefreshes < 0;
    need(isUnlimited || paidRefreshes < mostRefreshes);
    const lockedHeroes = inn.offers.filter(([, isLocked]) => isLocked).length;
    pay(context, `${ITEM}:${GOLD}:${refreshPrice(paidRefreshes, lockedHeroes)}`);
    today.innRefreshes = paidRefreshes + 1;
  }
  inn.offers = drawOffers(player, inn.offers);
  return { innHeroStr: offerText(inn.offers), ...refreshInfo(context) };
});

const FREE_REFRESHES = 3;

function refreshInfo({ player, now }: Context) {
  const today = dailyCountsOf(player, now);
  return { leftRefreshTimes: FREE_REFRESHES - (today.freeInnRefreshes ?? 0), refreshTimes: today.innRefreshes ?? 0 };
}

// Feasts

const VOUCHER_ITEM = 20164;
const FREE_FEAST_EVERY = DAY;
const FEAST_SILVER = `${ITEM}:10002:2000`;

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
    const mostFeasts = row('VIP', attributesOf(player)[VIP_LEVEL])?.feteInnTimes ?? 0;
    // Counts this feast, or refuses it above the day's limit.
    need(countUpTo(dailyCountsOf(player, now), 'innFeasts', mostFeasts));
    pay(context, `${ITEM}:${GOLD}:${setting(FEAST_PRICE)}`);
  }
  const souls = inn.offers.map(([hero]) => ({
    type: ITEM,
    id: existingRow('HERO', hero).needSoul,
    num: Number(row('HERO', hero)?.potential) < STRONG_POTENTIAL ? 2 : 1,
  }));
  const [type, id, num] = FEAST_SILVER.split(':').map(Number);
  const Item = [...souls, { type, id, num }];
  for (const piece of Item) give(context, `${piece.type}:${piece.id}:${piece.num}`);
  return { ...feastInfo(context, inn), nextFreeTime: BigInt(inn.freeAt), Item };
});

const feastInfo = ({ player, now }: Context, inn: Inn) => ({
  innFeteTimes: dailyCountsOf(player, now).innFeasts ?? 0,
  freeTimes: now >= inn.freeAt ? 1 : 0,
});

// The inn for clients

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
