import { MINUTE, startOfGameDay } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { deedCountsOf } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, onLogin } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import { nextRank, officeOf, placeOf, postAt, seatsOf, holderOf } from './seats';
import { renewPay, secondsServedBy } from './seatPay';
import { signsOf } from '../player/signs';
import { row, table, numberSetting } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';
import { translate } from '../core/translation';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { OfficeAction } from '../../src/worldmap/seatRules';
import { gameDay } from '../core/daily';
import { computerPlayersReady } from '../lords/presence';
import { leaveSeat } from './seatHolders';
import { everySecond } from '../core/seconds';
import { takeFirstPosts } from './seatComputerPlayers';

// The officers in cities: how they rise to higher ranks, how their terms end, and what changes their pay from day to
// day.

// Promotion

/** Promotes the player if he fulfils the conditions of the next rank and pays for it. */
export function buyPromotion(context: Context): void {
  const { server, player } = context;
  const next = nextRank(officeOf(player).rank);
  need(next && missionProgress(server, player, next.id).every(({ isDone }) => isDone), Text.CONDITIONS_NOT_MET);
  pay(context, next.cost);
  promote(context);
}

/** Raises the player to the next rank and gives him its reward. */
export function promote(context: Context): void {
  const { server, player } = context;
  const office = officeOf(player);
  const next = nextRank(office.rank);
  need(next);
  office.rank = next.id;
  give(context, next.firstReward);
  // The rank gives attribute bonuses to all heroes, and raises the pay for a post.
  sendHeroProps(context, Object.values(heroesOf(player)));
  if (office.seat) renewPay(server, office.seat);
}

onBasicBonus((player) => row('CITYOFFICERLEVEL', officeOf(player).rank)?.prop ?? '');

/**
 * Kinds of missions for the next rank: the player's time in office, and the number of posts that he has won. For all
 * other kinds `deedCountsOf` returns the progress.
 */
const TIME_IN_OFFICE = 131;
const POSTS_WON = 136;

/** The player's progress in the missions that he must fulfil for a rank, in the order of the table. */
function missionProgress(server: GameServer, player: Player, rank: number) {
  const { missions, goals: goalsText } = row('CITYOFFICERLEVEL', rank)!;
  const goals = goalsText.split('|').map(Number);
  return missions.split('|').map((kind, i) => {
    const value = progressIn(server, player, Number(kind));
    return { value, isDone: value >= goals[i] };
  });
}

/** The player's progress in a mission for the next rank. */
function progressIn(server: GameServer, player: Player, kind: number): number {
  // In whole minutes, since every change is sent to the client.
  if (kind === TIME_IN_OFFICE) return MINUTE * Math.floor(secondsServedBy(server, player) / MINUTE);
  if (kind === POSTS_WON) return Object.values(officeOf(player).won).reduce((sum, times) => sum + times, 0);
  return deedCountsOf(player)[kind] ?? 0;
}

/** Sends the posts that a player has won, and his progress in the missions for the next rank, if they have changed. */
function sendProgress(context: Context): void {
  const { server, player } = context;
  const { rank, won: postsWon } = officeOf(player);
  if (!isOpen(player, FunctionManageIdx.MAP_OFFICER)) return;
  const next = nextRank(rank);
  const missions = next ? missionProgress(server, player, next.id) : [];
  // `s`: whether the mission is done, `p`: progress.
  const missionRecords = missions.map(({ value, isDone }) => ({ unit: { s: Number(isDone), p: value } }));
  const message = {
    scdata: { [POSTS_WON]: { scdata: { ...postsWon } } },
    funcMiss: { CityOfficerLevel: { miss: next ? { [next.id]: { proc: missionRecords } } : {} } },
  };
  const text = JSON.stringify(message);
  if (lastSentProgress.get(player) === text) return;
  lastSentProgress.set(player, text);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', message);
}

const lastSentProgress = new WeakMap<Player, string>();

onLogin((context) => {
  lastSentProgress.delete(context.player);
  sendProgress(context);
});

afterEachAnswer(sendProgress);

/**
 * Product type of the gift packs that belong to some ranks. Each pack is sold once. An order stays valid if the player
 * is promoted before he pays for it.
 */
const RANK_PACKS = 6;

onSale(RANK_PACKS, (context, product) => {
  const rank = [...table('CITYOFFICERLEVEL').values()].find(({ rechargeid }) => rechargeid === product.id);
  const signs = signsOf(context);
  const sign = `cityPos_${rank?.id}`;
  need(rank && !signs[sign], Text.BOUGHT);
  return {
    name: translate('Pack of the {s1}', rank.name),
    closed: officeOf(context.player).rank === rank.id ? undefined : Text.HAS_CHANGED,
    credit() {
      signs[sign] = String(Math.floor(context.now * 1000));
      give(context, rank.GiftRewards);
      context.push('ProtoPlayer_PlayerGetComRwdSignReq', { cover: 1, signMap: { [sign]: signs[sign] } });
    },
  };
});

// The end of terms, and favoured cities

everySecond(function* (server) {
  const now = Math.floor(server.now);
  const seats = seatsOf(server);
  if (!seats.isSettled && server.lords && computerPlayersReady(server)) yield* takeFirstPosts(server);
  if (seats.day !== gameDay(now)) {
    // After a stop of several days, the first missed day needs its favoured cities too: officers may have earned pay on
    // that day. No term lasts beyond it, so later missed days do not matter.
    if (seats.day && seats.day + 1 < gameDay(now)) drawFavours(server, seats.day + 1);
    drawFavours(server, gameDay(now));
  }
  if (now % MINUTE) return;
  for (const [key, seat] of Object.entries(seats.all)) {
    yield;
    const holder = holderOf(server, seat);
    if (!holder) continue;
    if (now >= seat.since + postAt(key)!.time) leaveSeat(server, holder, now);
    else renewPay(server, key);
  }
});

/** Begins a new day for the favoured cities, and changes the pay of their officers. */
function drawFavours(server: GameServer, day: number): void {
  const seats = seatsOf(server);
  const before = seats.favours;
  seats.day = day;
  seats.favours = favoursFor(day);
  const changedCities = new Set([...Object.keys(before), ...Object.keys(seats.favours)].map(Number));
  // The new pay applies from the start of the day, also if the server was stopped then.
  for (const postKey of Object.keys(seats.all))
    if (changedCities.has(placeOf(postKey)[0])) renewPay(server, postKey, startOfGameDay(day));
  for (const cityId of changedCities)
    server.pushToAll('ProtoCityPos_CityPosCommonReq', {
      type: OfficeAction.FAVOUR_CHANGED,
      cityId,
      grace: seats.favours[cityId] ?? 0,
    });
}

/** Posts whose pay the officers of favoured cities can receive in addition. */
const FAVOUR_POSTS = [101, 102, 103];

/** Draws the favoured cities of a day, and for each one the post whose pay its officers receive in addition. */
function favoursFor(day: number): Record<number, number> {
  const random = seeded(day);
  const cities = [...table('CITY').values()].filter((city) => city.officerid).map(({ id }) => id);
  const favours: Record<number, number> = {};
  for (let i = numberSetting(Setting.FAVOURED_CITIES); i > 0; i--) {
    const [city] = cities.splice(Math.floor(random() * cities.length), 1);
    favours[city] = FAVOUR_POSTS[Math.floor(random() * FAVOUR_POSTS.length)];
  }
  return favours;
}
