import { MINUTE, startOfGameDay } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { OfficeAction, teamsFor } from '../../src/worldmap/seatRules';
import { useAttempts } from '../modes/attempts';
import { buyAttempts } from '../modes/attemptSales';
import { onBasicBonus } from '../player/bonuses';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { deedCountsOf } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { afterEachAnswer, on, onLogin } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { computerPlayersReady } from '../lords/presence';
import { onSale } from '../shop/payments';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, pay } from '../player/rewards';
import {
  cityPostsRecord,
  keyOf,
  leaveSeat,
  nextRank,
  officeOf,
  officerRecord,
  placeOf,
  postAt,
  renewPay,
  SEAT_BATTLE,
  seatAt,
  seatMessage,
  seatsOf,
  secondsServedBy,
  settlePay,
  sendOfficer,
  holderOf,
} from './seats';
import { everySecond } from '../core/seconds';
import { signsOf } from '../player/signs';
import { numberSetting, row, setting, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { countClearedCities } from '../campaign/campaign';
import { countChallenge } from '../tasks/challengeTasks';
import { sendHeroProps } from '../heroes/heroRequests';
import { translate } from '../core/translation';
import { fightForPost, isResting } from './seatBattles';
import { takeFirstPosts } from './seatComputerPlayers';

// Posts (offices in cities): the requests of players, their ranks as officers, and the end of terms. `seatBattles.ts`
// lets players fight for posts, and `seatComputerPlayers.ts` lets computer players hold them.

const { MAP_OFFICER } = FunctionManageIdx;
const NEW_HOLDER_TEXT = 3112;
const SAVED_TEAMS = 5;

on('ProtoCityPos_CityPosCommonReq', ({ type, cityId, index, teams: text }, context) => {
  need(isOpen(context.player, MAP_OFFICER), Text.NOT_OPEN);
  const key = keyOf(cityId, index);
  switch (type) {
    case OfficeAction.ALL:
      return { type, cityInfos: everyCityPostsRecord(context.server), playerInfo: officerRecord(context) };
    case OfficeAction.LOOK:
      need(postAt(key));
      return { ...seatMessage(context.server, key, { withTeams: true }), type };
    case OfficeAction.CHALLENGE:
      challenge(context, key, text);
      return { type, cityId, index };
    case OfficeAction.REVIVE:
      reviveHeroes(context, text.split(',').map(Number));
      return { type, playerInfo: officerRecord(context) };
    case OfficeAction.BUY_REVIVALS:
      buyAttempts(context, SEAT_BATTLE, 1);
      sendOfficer(context);
      return { type };
    case OfficeAction.LEAVE: {
      const [city, seat] = resign(context);
      return { type, cityId: city, index: seat };
    }
    case OfficeAction.RISE:
      buyPromotion(context);
      return { type, index: officeOf(context.player).rank };
    case OfficeAction.COLLECT:
      return { type, batResult: collectPay(context) };
    default:
      need(false);
  }
});

function everyCityPostsRecord(server: GameServer) {
  const campaignCities = [...table('CITY').values()].filter(({ id }) => id < 1000);
  return campaignCities.map(({ id }) => cityPostsRecord(server, id));
}

/**
 * Challenges the holder of a post, or its guards. `text` is "team,team,…|holder": the numbers of the saved teams, and
 * the uid of the holder that the player sees (-1 for guards).
 */
function challenge(context: Context, postKey: string, text: string): void {
  const { server, player, now } = context;
  const post = postAt(postKey);
  need(post);
  need(placeOf(postKey)[0] <= countClearedCities(player), Text.CLEAR_CITY_FIRST);
  need(!isResting(now), Text.POSTS_REST);
  // Each challenge prolongs the rest of the player's teams. `longestRest`: the longest rest with which they can fight.
  const [restAfterVictory, restAfterDefeat, longestRest] = setting(Setting.OFFICE_BREAKS).split(',').map(Number);
  const office = officeOf(player);
  need(office.restsUntil - now <= longestRest, Text.TEAMS_MUST_REST);
  const [teamNumbers, shownHolder] = text.split('|');
  const { uid: holder } = seatAt(server, postKey);
  need(Number(shownHolder) === (holder || -1), NEW_HOLDER_TEXT);
  need(holder !== player.uid);
  const teams = savedTeams(player, teamNumbers.split(',').map(Number));
  need(teams.length === teamsFor(post), Text.NO_TEAM);

  const { isWon, outcome } = fightForPost({ server, attacker: player, postKey, now }, teams);
  context.pushAfter('ProtoCityPos_CityPosCommonReq', outcome);
  office.restsUntil = Math.max(now, office.restsUntil) + (isWon ? restAfterVictory : restAfterDefeat);
  // Some of the player's tasks are for challenges, others for victories.
  countChallenge(context, MAP_OFFICER, 1, 'fight');
  if (isWon) countChallenge(context, MAP_OFFICER, 1, 'win');
  sendOfficer(context);
}

/** Key in `teamsOf` of a team for these battles: the type of battle, followed by three digits for the team's number. */
const savedTeamKey = (number: number) => 1000 * SEAT_BATTLE + number;

/**
 * The player's saved teams with these numbers. Refuses numbers without a team, heroes in several teams and fallen
 * heroes.
 */
function savedTeams(player: Player, numbers: number[]): string[] {
  need(
    numbers.every((number) => number >= 1 && number <= SAVED_TEAMS),
    Text.NO_TEAM,
  );
  const teams = numbers.map((number) => teamsOf(player)[savedTeamKey(number)] || '');

  const uidsByTeam = teams.map((team) => team.split(',').filter((uid) => Number(uid) > 0));
  const uids = uidsByTeam.flat();
  const heroes = heroesOf(player);
  const hasEmptyTeam = uidsByTeam.some((team) => !team.length);
  const hasRepeatedHero = new Set(uids).size < uids.length;
  need(!hasEmptyTeam && !hasRepeatedHero && uids.every((uid) => heroes[uid]), Text.NO_TEAM);
  need(!uids.some((uid) => officeOf(player).fallen.includes(heroes[uid].id)), Text.TOO_MANY_FALLEN);
  return teams;
}

/** Revives heroes that have fallen in challenges for posts. Each of them uses one of the day's revivals. */
function reviveHeroes(context: Context, heroes: number[]): void {
  const office = officeOf(context.player);
  const ids = [...new Set(heroes)];
  need(ids.length && ids.every((id) => office.fallen.includes(id)));
  useAttempts(context, SEAT_BATTLE, ids.length);
  office.fallen = office.fallen.filter((id) => !ids.includes(id));
}

/** Removes the player from his post. Returns the city and the index of that post. */
function resign({ server, player, now }: Context): ReturnType<typeof placeOf> {
  const { seat } = officeOf(player);
  need(seat, Text.HAS_CHANGED);
  need(!isResting(now), Text.POSTS_REST);
  leaveSeat(server, player, now);
  return placeOf(seat);
}

/** Gives the player all pay that he has earned, and returns it. */
function collectPay(context: Context): string {
  const { server, player, now } = context;
  const office = officeOf(player);
  if (office.seat) {
    // Adds what the player has earned in his present post to `aside`.
    settlePay(server, office.seat, now);
    context.push('ProtoCityPos_CityPosCommonReq', seatMessage(server, office.seat));
  }
  const earned = office.aside;
  need(earned, Text.NOT_REACHED);
  office.aside = '';
  give(context, earned);
  sendOfficer(context);
  return earned;
}

// Promotion of officers to higher ranks

/** Promotes the player if he fulfils the conditions of the next rank and pays for it. */
function buyPromotion(context: Context): void {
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

const lastSentProgress = new WeakMap<Player, string>();

/** Sends the posts that a player has won, and his progress in the missions for the next rank, if they have changed. */
function sendProgress(context: Context): void {
  const { server, player } = context;
  const { rank, won: postsWon } = officeOf(player);
  if (!isOpen(player, MAP_OFFICER)) return;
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

// End of terms, pay of officers, and favoured cities

/** Posts whose pay the officers of favoured cities can receive in addition. */
const FAVOUR_POSTS = [101, 102, 103];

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
