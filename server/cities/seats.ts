import { DAY, MINUTE } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { legionBuffOf, incomeLines, OfficeAction, postsOf } from '../../src/worldmap/seatRules';
import { heroesInTeam } from '../battle/contestants';
import { portraitOf } from '../player/frames';
import { powerOf } from '../heroes/heroes';
import { attemptsLeft, purchasesOf } from '../modes/attempts';
import { enemyTeam } from '../battle/battles';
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

// Posts are offices in cities. Players hold them, defend them against challengers and are paid for them.

export const LOWEST_RANK = 101;
export const SEAT_BATTLE = 210;
const GUARD_LEVELS = [20, 35, 50];
const GUARD_NAME = translate('City Guard');
const SECONDS_REPORTS_ARE_KEPT = 30 * DAY;
const MOST_REPORTS = 20;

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
  const { seat, rank } = officeOf(player);
  if (!seat && rank <= LOWEST_RANK) return null;
  return [postAt(seat)?.id ?? 0, rank, seat ? placeOf(seat)[0] : 0];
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
export const placeOf = (key: string): [city: number, index: number] => key.split(':').map(Number) as [number, number];
export const seatAt = (server: GameServer, key: string): Seat => (seatsOf(server).all[key] ??= emptySeat());

export function postAt(key: string): Row<'CITYOFFICER'> | undefined {
  const [city, index] = placeOf(key);
  return row('CITYOFFICER', postsOf(row('CITY', city))[index] ?? 0);
}

/** The team of city guards that fights the challenger's team with the same number. */
export const guardTeam = (key: string, team: number) => ({
  stage: `seat${key}:${team}`,
  level: GUARD_LEVELS[Math.floor(postAt(key)!.id / 100) - 1],
  power: Number(postAt(key)!.npc.split(',')[team]),
});

/** Identifies a guard by the number of his team and his position in it, since guards have no hero uid. */
export const guardKey = (team: number, place: number): number => 10 * (team + 1) + place;

// Messages that describe posts (offices in cities) and their holders to clients

const woundsOf = (seat: Seat, now: number) => (seat.healed > now ? seat.wounds : {});

/** A defending team: its heroes as "id_level_0_stars_key_quality", and its power, joined by "|". */
export function teamText(server: GameServer, key: string, number: number): string {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  if (!holder) {
    const guard = guardTeam(key, number);
    const heroes = enemyTeam(guard).map(
      ({ pos, heroInfo }) => `${heroInfo.defId}_${guard.level}_0_${heroInfo.star}_${guardKey(number, pos)}_0`,
    );
    return [...heroes, guard.power].join('|');
  }
  return playerTeamText(holder, seat.teams[number]);
}

export function playerTeamText(player: Player, team: string): string {
  const placed = heroesInTeam(player, team);
  const texts = placed.map(({ uid, id, level, star, quality = 0 }) => `${id}_${level}_0_${star}_${uid}_${quality}`);
  return [...texts, powerOf(player, placed)].join('|');
}

/** The post as clients receive it. Only a player who opens the post needs its teams (`withTeams`). */
export function seatRecord(
  server: GameServer,
  key: string,
  withTeams = false,
): Init<Messages['ProtoCityPos.CityPosUnit']> {
  const seat = seatAt(server, key);
  const post = postAt(key)!;
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const wounds = woundsOf(seat, server.now);
  const legion = holder ? legionByUid(server, membershipOf(holder).legion) : null;
  const teams = withTeams ? post.npc.split(',').map((_, i) => teamText(server, key, i)) : [];
  const heroCount = teams.reduce((sum, team) => sum + team.split('|').length - 1, 0);
  const lostHealth = Object.values(wounds).reduce((sum, health) => sum + 10_000 - health, 0);
  return {
    playerUid: seat.uid,
    ownTime: Math.floor(seat.since * 1000),
    changeTime: Math.floor(seat.paidFrom * 1000),
    heroHpStr: Object.entries(wounds)
      .map((entry) => entry.join('_'))
      .join(','),
    initHeroStr: teams.join(','),
    name: holder ? `${legion ? `[${legion.tag}]` : ''}${profileOf(holder).name}` : GUARD_NAME,
    buffStr:
      seat.strongUntil > server.now ? `${setting(Setting.OFFICE_BUFF)}|${Math.floor(seat.strongUntil * 1000)}` : '',
    iconStr: holder
      ? `${portraitOf(holder, server.now)}:0:${officeOf(holder).rank}`
      : `${guardHead(key)}:0:0:${LOWEST_RANK}`,
    fake: Number(!holder),
    pl: heroCount ? Math.round(lostHealth / heroCount) : 0,
    factionId: legion?.uid ?? 0,
  };
}

const guardHead = memoize((key: string) => enemyTeam(guardTeam(key, 0))[0].heroInfo.defId);

export function cityPostsRecord(server: GameServer, city: number): Init<Messages['ProtoCityPos.CityPosInfo']> {
  return {
    cityId: city,
    grace: seatsOf(server).favours[city] ?? 0,
    units: postsOf(row('CITY', city)).map((_, index) => seatRecord(server, keyOf(city, index))),
  };
}

export function officerRecord(context: Context): Init<Messages['ProtoCityPos.PlayerPosInfo']> {
  const { player, now } = context;
  const office = officeOf(player);
  office.reports = office.reports
    .filter((text) => Number(text.split(',')[4]) / 1000 > now - SECONDS_REPORTS_ARE_KEPT)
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
function sendSeat(server: GameServer, key: string): void {
  const lines = [...server.everyone].filter(({ player }) => player && isOpen(player, FunctionManageIdx.MAP_OFFICER));
  server.pushTo(lines, 'ProtoCityPos_CityPosCommonReq', seatMessage(server, key));
}

// Pay for holding a post

/** The holder's pay per minute under the current conditions. */
function payOf(server: GameServer, key: string, holder: Player): string {
  const [city] = placeOf(key);
  const { legion } = membershipOf(holder);
  const lines = incomeLines({
    money: postAt(key)?.money,
    rank: row('CITYOFFICERLEVEL', officeOf(holder).rank)?.money,
    favour: row('CITYOFFICER', seatsOf(server).favours[city] ?? 0)?.money,
    legion: legion && cityById(server, city)?.owner === legion ? setting(Setting.LEGION_PAY) : '',
  });
  return mergeRewards(lines.map(({ reward }) => reward));
}

/** Seconds in office until `now`, but no longer than the term, which may have ended while the server was stopped. */
const secondsInOffice = (server: GameServer, key: string, now: number): number =>
  Math.min(Math.max(0, now - seatAt(server, key).since), postAt(key)!.time);

/** Credits the pay that the holder has earned so far. From then on, the current rate applies. */
export function settlePay(server: GameServer, key: string, now: number): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (!holder) return;
  const until = seat.since + secondsInOffice(server, key, now);
  const minutes = Math.max(0, Math.floor((until - seat.paidFrom) / MINUTE));
  const office = officeOf(holder);
  if (minutes) office.aside = mergeRewards([office.aside, multiplyRewards(seat.pay, minutes)]);
  seat.paidFrom += minutes * MINUTE;
  seat.pay = payOf(server, key, holder);
}

/** If the holder's pay per minute has changed, credits what he has earned so far and applies the new rate. */
export function renewPay(server: GameServer, key: string, now = server.now): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (!holder || seat.pay === payOf(server, key, holder)) return;
  settlePay(server, key, now);
  changePlayer(server, holder, (context) => {
    context.push('ProtoCityPos_CityPosCommonReq', seatMessage(server, key));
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

export function seatMessage(server: GameServer, key: string, withTeams = false) {
  const [cityId, index] = placeOf(key);
  return { type: OfficeAction.SEAT_CHANGED, cityId, index, unit: seatRecord(server, key, withTeams) };
}

// How players take and leave posts (offices in cities)

export function takeSeat(server: GameServer, key: string, holder: Player, teams: string[], now: number): void {
  leaveSeat(server, holder, now);
  removeHolder(server, key, now);
  const bonusSeconds = row('HBUFF', setting(Setting.OFFICE_BUFF))?.time ?? 0;
  Object.assign(seatAt(server, key), {
    uid: holder.uid,
    since: now,
    paidFrom: now,
    teams,
    strongUntil: now + bonusSeconds,
  });
  officeOf(holder).seat = key;
  settlePay(server, key, now);
  sendSeat(server, key);
}

export function leaveSeat(server: GameServer, holder: Player, now: number): void {
  const { seat: key } = officeOf(holder);
  if (!key) return;
  removeHolder(server, key, now);
  sendSeat(server, key);
}

/** Removes the holder: the city's guards defend the post again. */
function removeHolder(server: GameServer, key: string, now: number): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (holder) {
    settlePay(server, key, now);
    const office = officeOf(holder);
    office.seat = '';
    office.served += secondsInOffice(server, key, now);
  }
  Object.assign(seat, emptySeat());
  if (holder && !isComputerPlayer(holder.uid)) changePlayer(server, holder, sendOfficer);
}

/** Seconds that the player has spent in office, in all posts. */
export function secondsServedBy(server: GameServer, player: Player): number {
  const { seat, served } = officeOf(player);
  return served + (seat ? secondsInOffice(server, seat, server.now) : 0);
}

/** Attribute bonuses for the heroes that defend the post. */
export function defenceOf(server: GameServer, key: string, now: number): string {
  const seat = seatAt(server, key);
  const [city] = placeOf(key);
  const legionOfPlayer = (uid: number) => {
    const officer = uid ? server.playerByUid(uid) : null;
    return officer ? membershipOf(officer).legion : 0;
  };
  const holderLegion = legionOfPlayer(seat.uid);
  const colleagues = postsOf(row('CITY', city)).filter(
    (_, i) => legionOfPlayer(seatAt(server, keyOf(city, i)).uid) === holderLegion,
  ).length;
  return [
    seat.strongUntil > now && row('HBUFF', setting(Setting.OFFICE_BUFF))?.prop,
    holderLegion && row('HBUFF', legionBuffOf(colleagues))?.prop,
  ]
    .filter(Boolean)
    .join(',');
}
