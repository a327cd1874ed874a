import { DAY, MINUTE } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { legionBuffOf, incomeLines, OfficeAction, postsOf } from '../../src/worldmap/seatRules';
import { heroesInTeam } from '../battle/contestants';
import { portraitOf } from '../player/frames';
import { attemptsLeft, purchasesOf } from '../modes/attempts';
import { cityById, onCity } from './cities';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { legionByUid, membershipOf, onMembers } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { multiplyRewards, mergeRewards } from '../player/rewards';
import { memoize, row, type Row, setting, table } from '../core/tables';
import { translate } from '../core/translation';
import { powerOf } from '../heroes/heroPower';
import { enemyTeam } from '../battle/battleSetup';

// Posts are offices in cities. Players hold them, defend them against challengers and are paid for them.

export const LOWEST_RANK = 101;
export const SEAT_BATTLE = 210;
const GUARD_LEVELS = [20, 35, 50];
export const GUARD_NAME = translate('City Guard');
const SECONDS_REPORTS_ARE_KEPT = 30 * DAY;
const MOST_REPORTS = 20;
/** Health of a hero without wounds, in hundredths of a percent. */
export const FULL_HEALTH = 10_000;

/** A player's record as an officer. It remains when he leaves his post. */
interface Officer {
  rank: number;
  /** "city:index" of the post that the player holds; empty without a post. */
  seat: string;
  /** Pay that the player has earned and not collected yet. */
  aside: string;
  /** Ids of the heroes that have fallen in challenges. */
  fallen: number[];
  reports: string[];
  /** When the player's teams have recovered from their last challenge, in server seconds. */
  restsUntil: number;
  /** Seconds that the player has spent in former posts. */
  served: number;
  /** Number of times that the player has won each post, by post id. */
  won: Record<string, number>;
}

export const officeOf = (player: Player): Officer =>
  player.slice('officer', () => ({
    rank: LOWEST_RANK,
    seat: '',
    aside: '',
    fallen: [],
    reports: [],
    restsUntil: 0,
    served: 0,
    won: {},
  }));

/**
 * Post, rank and city that other players see beside his name; null for a player without a post who still has the lowest
 * rank.
 */
export function titleOf(player: Player): [post: number, rank: number, city: number] | null {
  const { seat: postKey, rank } = officeOf(player);
  if (!postKey && rank <= LOWEST_RANK) return null;
  return [postAt(postKey)?.id ?? 0, rank, postKey ? placeOf(postKey)[0] : 0];
}

export function nextRank(rank: number): Row<'CITYOFFICERLEVEL'> | undefined {
  return [...table('CITYOFFICERLEVEL').values()].find(({ id }) => id > rank);
}

export interface Seat {
  /** Uid of the holder; 0 if the city's guards defend the post. */
  uid: number;
  since: number;
  /** Time up to which the holder's pay has been credited, in server seconds. */
  paidFrom: number;
  /** Pay per minute. */
  pay: string;
  /** Heroes of each defending team, in the form of `Group.heroes`. */
  teams: string[];
  /** Health of wounded defenders in hundredths of a percent, by hero uid or `guardKey`. Valid until `healed`. */
  wounds: Record<string, number>;
  healed: number;
  /** End of the defence bonus that a new holder gets, in server seconds. */
  strongUntil: number;
}

const emptySeat = (): Seat => ({
  uid: 0,
  since: 0,
  paidFrom: 0,
  pay: '',
  teams: [],
  wounds: {},
  healed: 0,
  strongUntil: 0,
});

interface Seats {
  all: Record<string, Seat>;
  /** Game day for which `favours` were chosen. */
  day: number;
  /** Today's additional pay by city id: all officers of the city also receive the pay of this post. */
  favours: Record<string, number>;
  /** Whether computer players have taken their first posts in this world. */
  isSettled: boolean;
}
export const seatsOf = (server: GameServer): Seats =>
  server.world.slice('seats', () => ({ all: {}, day: 0, favours: {}, isSettled: false }));

export const keyOf = (city: number, index: number): string => `${city}:${index}`;
export const placeOf = (postKey: string): [city: number, index: number] =>
  postKey.split(':').map(Number) as [number, number];
/** The player who holds the post; null if the city's guards defend it. */
export const holderOf = (server: GameServer, { uid }: Seat): Player | null => (uid ? server.playerByUid(uid) : null);
export const seatAt = (server: GameServer, postKey: string): Seat => (seatsOf(server).all[postKey] ??= emptySeat());

export function postAt(postKey: string): Row<'CITYOFFICER'> | undefined {
  const [city, index] = placeOf(postKey);
  return row('CITYOFFICER', postsOf(row('CITY', city))[index] ?? 0);
}

/** The team of city guards that fights the challenger's team with the same number. */
export const guardTeam = (postKey: string, number: number) => {
  const { id, npc: powerByTeam } = postAt(postKey)!;
  return {
    stage: `seat${postKey}:${number}`,
    // The guards of posts 101 to 109 have the lowest level, those of posts 301 to 309 the highest.
    level: GUARD_LEVELS[Math.floor(id / 100) - 1],
    power: Number(powerByTeam.split(',')[number]),
  };
};

/** Identifies a guard by the number of his team and his position in it, since guards have no hero uid. */
export const guardKey = (team: number, place: number): number => 10 * (team + 1) + place;

// Messages that describe posts (offices in cities) and their holders to clients

const woundsOf = (seat: Seat, now: number) => (seat.healed > now ? seat.wounds : {});

/** A hero of a defending team in the form that clients read. `key`: his uid, or the `guardKey` of a guard. */
const heroText = (id: number, level: number, stars: number | undefined, key: number | string, quality = 0) =>
  `${id}_${level}_0_${stars}_${key}_${quality}`;

/** The team with this number that defends a post, as "hero|hero|…|power" (see `heroText`). */
export function teamText(server: GameServer, postKey: string, number: number): string {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (holder) return playerTeamText(holder, seat.teams[number]);
  const guards = guardTeam(postKey, number);
  const heroes = enemyTeam(guards).map(({ pos, heroInfo }) =>
    heroText(heroInfo.defId, guards.level, heroInfo.star, guardKey(number, pos)),
  );
  return [...heroes, guards.power].join('|');
}

/** A team of a player in the form of `teamText`. `team`: its heroes in the form of `Group.heroes`. */
export function playerTeamText(player: Player, team: string): string {
  const placed = heroesInTeam(player, team);
  const texts = placed.map(({ uid, id, level, star, quality }) => heroText(id, level, star, uid, quality));
  return [...texts, powerOf(player, placed)].join('|');
}

/** All teams that defend a post. There are as many as of its guards. */
const teamTexts = (server: GameServer, postKey: string) =>
  postAt(postKey)!
    .npc.split(',')
    .map((_, number) => teamText(server, postKey, number));

/** The post as clients receive it. Only a player who opens the post needs its teams (`withTeams`). */
export function seatRecord(
  server: GameServer,
  postKey: string,
  { withTeams = false } = {},
): Init<Messages['ProtoCityPos.CityPosUnit']> {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  const wounds = woundsOf(seat, server.now);
  const legion = holder ? legionByUid(server, membershipOf(holder).legion) : null;
  const legionTag = legion ? `[${legion.tag}]` : '';
  const teams = withTeams ? teamTexts(server, postKey) : [];
  return {
    playerUid: seat.uid,
    ownTime: milliseconds(seat.since),
    // Pay from this time on is not credited yet.
    changeTime: milliseconds(seat.paidFrom),
    heroHpStr: woundsText(wounds),
    initHeroStr: teams.join(','),
    name: holder ? `${legionTag}${profileOf(holder).name}` : GUARD_NAME,
    buffStr: bonusText(seat, server.now),
    iconStr: holder ? iconOfHolder(holder, server.now) : iconOfGuards(postKey),
    fake: Number(!holder),
    pl: averageLoss(teams, wounds),
    factionId: legion?.uid ?? 0,
  };
}

const milliseconds = (seconds: number) => Math.floor(seconds * 1000);

/** Health of the wounded defenders as "hero_health,…". */
const woundsText = (wounds: Seat['wounds']) =>
  Object.entries(wounds)
    .map((entry) => entry.join('_'))
    .join(',');

/** The defence bonus of a new holder as "bonus|end in milliseconds"; empty when it is over. */
const bonusText = ({ strongUntil }: Seat, now: number) =>
  strongUntil > now ? `${setting(Setting.OFFICE_BUFF)}|${milliseconds(strongUntil)}` : '';

/** "portrait:frame:0:rank". `portraitOf` returns the first two. */
const iconOfHolder = (holder: Player, now: number) => `${portraitOf(holder, now)}:0:${officeOf(holder).rank}`;
const iconOfGuards = (postKey: string) => `${guardHead(postKey)}:0:0:${LOWEST_RANK}`;

/** Health that the heroes of the defending teams have lost on average, in hundredths of a percent. */
function averageLoss(teams: string[], wounds: Seat['wounds']): number {
  // The last part of each team is its power.
  const heroCount = teams.reduce((sum, team) => sum + team.split('|').length - 1, 0);
  const lostHealth = Object.values(wounds).reduce((sum, health) => sum + FULL_HEALTH - health, 0);
  return heroCount ? Math.round(lostHealth / heroCount) : 0;
}

/** Portrait of the guards who defend a post: that of the first hero in their first team. */
const guardHead = memoize((postKey: string) => enemyTeam(guardTeam(postKey, 0))[0].heroInfo.defId);

export function cityPostsRecord(server: GameServer, city: number): Init<Messages['ProtoCityPos.CityPosInfo']> {
  return {
    cityId: city,
    grace: seatsOf(server).favours[city] ?? 0,
    units: postsOf(row('CITY', city)).map((_, index) => seatRecord(server, keyOf(city, index))),
  };
}

/** A player's record as an officer, for his own client. Deletes his old reports. */
export function officerRecord(context: Context): Init<Messages['ProtoCityPos.PlayerPosInfo']> {
  const { player, now } = context;
  const office = officeOf(player);
  // A report begins with "attacker,name,defender,name,milliseconds".
  const timeOf = (report: string) => Number(report.split(',')[4]) / 1000;
  office.reports = office.reports
    .filter((report) => timeOf(report) > now - SECONDS_REPORTS_ARE_KEPT)
    .slice(-MOST_REPORTS);
  return {
    playerUid: player.uid,
    recoverTimes: attemptsLeft(context, SEAT_BATTLE),
    ownReward: office.aside,
    deadHeros: office.fallen.join(','),
    batReports: office.reports,
    buyTimes: purchasesOf(context).bought[SEAT_BATTLE] ?? 0,
    cdEndTime: Math.floor(office.restsUntil),
  };
}

export const sendOfficer = (context: Context): void =>
  context.push('ProtoCityPos_CityPosCommonReq', { type: OfficeAction.OWN_CHANGED, playerInfo: officerRecord(context) });

// Sends the officer's record each day, since the number of revivals in it is renewed then.
renewWhenChanged((context) => {
  if (isOpen(context.player, FunctionManageIdx.MAP_OFFICER)) sendOfficer(context);
}, eachDay);

/** Sends the post to all players who may hold posts. All others request the posts as soon as they may hold one. */
function sendSeat(server: GameServer, postKey: string): void {
  const connections = [...server.everyone].filter(
    ({ player }) => player && isOpen(player, FunctionManageIdx.MAP_OFFICER),
  );
  server.pushTo(connections, 'ProtoCityPos_CityPosCommonReq', seatMessage(server, postKey));
}

// Pay for holding a post

/** The holder's pay per minute now: for the post, his rank, a favoured city, and a city of his own legion. */
function payOf(server: GameServer, postKey: string, holder: Player): string {
  const [city] = placeOf(postKey);
  const { legion } = membershipOf(holder);
  const isOwnLegionsCity = legion > 0 && cityById(server, city)?.owner === legion;
  const parts = incomeLines({
    money: postAt(postKey)?.money,
    rank: row('CITYOFFICERLEVEL', officeOf(holder).rank)?.money,
    favour: row('CITYOFFICER', seatsOf(server).favours[city] ?? 0)?.money,
    legion: isOwnLegionsCity ? setting(Setting.LEGION_PAY) : '',
  });
  return mergeRewards(parts.map(({ reward }) => reward));
}

/** Seconds in office until `now`, but no longer than the term, which may have ended while the server was stopped. */
const secondsInOffice = (server: GameServer, postKey: string, now: number): number =>
  Math.min(Math.max(0, now - seatAt(server, postKey).since), postAt(postKey)!.time);

/** Whole minutes in office for which the holder has not been paid yet. */
function unpaidMinutes(server: GameServer, postKey: string, now: number): number {
  const { since, paidFrom } = seatAt(server, postKey);
  // `now` would be wrong here, because the term may have ended earlier.
  const earnedUntil = since + secondsInOffice(server, postKey, now);
  return Math.max(0, Math.floor((earnedUntil - paidFrom) / MINUTE));
}

/**
 * Credits the pay that the holder has earned so far: he can collect it (`aside`) when he wants. From then on, the
 * current rate applies.
 */
export function settlePay(server: GameServer, postKey: string, now: number): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (!holder) return;
  const minutes = unpaidMinutes(server, postKey, now);
  const { pay: payPerMinute } = seat;
  const office = officeOf(holder);
  if (minutes) office.aside = mergeRewards([office.aside, multiplyRewards(payPerMinute, minutes)]);
  seat.paidFrom += minutes * MINUTE;
  seat.pay = payOf(server, postKey, holder);
}

/** If the holder's pay per minute has changed, credits what he has earned so far and applies the new rate. */
export function renewPay(server: GameServer, postKey: string, now = server.now): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (!holder || seat.pay === payOf(server, postKey, holder)) return;
  settlePay(server, postKey, now);
  changePlayer(server, holder, (context) => {
    context.push('ProtoCityPos_CityPosCommonReq', seatMessage(server, postKey));
    sendOfficer(context);
  });
}

// When a city changes hands, credits at once what its officers have earned under the old owner. Otherwise clients would
// show that pay as if the new owner had paid it.
onCity({
  changedHands(server, { id }) {
    postsOf(row('CITY', id)).forEach((_, index) => renewPay(server, keyOf(id, index)));
  },
});

onMembers({
  changed(server, player) {
    const { seat } = officeOf(player);
    if (seat) renewPay(server, seat);
  },
});

/** The message with which clients receive a changed post, or one that the player opens (`withTeams`). */
export function seatMessage(server: GameServer, postKey: string, { withTeams = false } = {}) {
  const [cityId, index] = placeOf(postKey);
  return { type: OfficeAction.SEAT_CHANGED, cityId, index, unit: seatRecord(server, postKey, { withTeams }) };
}

// How players take and leave posts (offices in cities)

/**
 * Gives a post to a player, who leaves his former one. `teams`: his teams that defend it, in the form of `Seat.teams`.
 */
export function takeSeat(server: GameServer, postKey: string, holder: Player, teams: string[], now: number): void {
  leaveSeat(server, holder, now);
  removeHolder(server, postKey, now);
  const bonusSeconds = row('HBUFF', setting(Setting.OFFICE_BUFF))?.time ?? 0;
  Object.assign(seatAt(server, postKey), {
    uid: holder.uid,
    since: now,
    paidFrom: now,
    teams,
    strongUntil: now + bonusSeconds,
  });
  officeOf(holder).seat = postKey;
  // Also sets the pay per minute for the new holder.
  settlePay(server, postKey, now);
  sendSeat(server, postKey);
}

/** Removes a player from his post, if he has one. */
export function leaveSeat(server: GameServer, holder: Player, now: number): void {
  const { seat: postKey } = officeOf(holder);
  if (!postKey) return;
  removeHolder(server, postKey, now);
  sendSeat(server, postKey);
}

/** Removes the holder, after crediting his pay: the city's guards defend the post again. */
function removeHolder(server: GameServer, postKey: string, now: number): void {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  if (holder) {
    settlePay(server, postKey, now);
    const office = officeOf(holder);
    office.seat = '';
    office.served += secondsInOffice(server, postKey, now);
  }
  Object.assign(seat, emptySeat());
  if (holder && !isComputerPlayer(holder.uid)) changePlayer(server, holder, sendOfficer);
}

/** Seconds that the player has spent in office, in all posts. */
export function secondsServedBy(server: GameServer, player: Player): number {
  const { seat: postKey, served: inFormerPosts } = officeOf(player);
  return inFormerPosts + (postKey ? secondsInOffice(server, postKey, server.now) : 0);
}

/** Attribute bonuses for the heroes that defend the post. */
export const defenceOf = (server: GameServer, postKey: string, now: number): string =>
  [newHolderBonus(server, postKey, now), legionBonus(server, postKey)].filter(Boolean).join(',');

/** The bonus that a player has for some time after he has taken a post. */
function newHolderBonus(server: GameServer, postKey: string, now: number): string | undefined {
  const isNewHolder = seatAt(server, postKey).strongUntil > now;
  return isNewHolder ? row('HBUFF', setting(Setting.OFFICE_BUFF))?.prop : undefined;
}

/** The bonus for officers of one legion in the same city, which depends on their number. */
function legionBonus(server: GameServer, postKey: string): string | undefined {
  const [city] = placeOf(postKey);
  const legion = legionOfHolder(server, postKey);
  const legions = postsOf(row('CITY', city)).map((_, index) => legionOfHolder(server, keyOf(city, index)));
  const officersOfLegion = legions.filter((other) => other === legion).length;
  return legion ? row('HBUFF', legionBuffOf(officersOfLegion))?.prop : undefined;
}

/** Uid of the legion to which the holder of a post belongs; 0 if he has none, or if guards defend the post. */
function legionOfHolder(server: GameServer, postKey: string): number {
  const holder = holderOf(server, seatAt(server, postKey));
  return holder ? membershipOf(holder).legion : 0;
}
