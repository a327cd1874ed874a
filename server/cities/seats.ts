import { DAY, MINUTE } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { brotherhood, incomeLines, OfficeAction, postsOf } from '../../src/worldmap/seatRules';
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
import { multiplyRewards, together } from '../player/rewards';
import { memoize, row, type Row, setting, table } from '../core/tables';
import { translate } from '../core/translation';

// Who sits in the offices of cities, and what it has brought him.

export const LOWEST_RANK = 101;
export const SEAT_BATTLE = 210;
const LEVELS = [20, 35, 50];
const GUARD = translate('City Guard');
const KEPT_FOR = 30 * DAY;
const MOST_REPORTS = 20;

/** What a lord has from his offices, held or left. */
interface Officer {
  rank: number;
  /** "city:index" of the post that he holds. */
  seat: string;
  /** Pay that waits for him beside that of the current period. */
  aside: string;
  /** Heroes who fell in challenges, by id. */
  fallen: number[];
  reports: string[];
  /** Until when his teams rest. */
  restsUntil: number;
  /** Seconds in posts that he has left. */
  served: number;
  /** How often he has won each post. */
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

/** The post, rank and city by which others know him; the lowest rank alone is nothing to speak of. */
export function titleOf(player: Player): [post: number, rank: number, city: number] | null {
  const { seat, rank } = officeOf(player);
  if (!seat && rank <= LOWEST_RANK) return null;
  return [postAt(seat)?.id ?? 0, rank, seat ? placeOf(seat)[0] : 0];
}

export function nextRank(rank: number): Row<'CITYOFFICERLEVEL'> | undefined {
  return [...table('CITYOFFICERLEVEL').values()].find(({ id }) => id > rank);
}

export interface Seat {
  /** 0: the city itself defends it. */
  uid: number;
  since: number;
  /** From when on `pay` counts, which is for a minute. */
  paidFrom: number;
  pay: string;
  teams: string[];
  /** Health of those who were hurt, per ten thousand, until they have rested. */
  wounds: Record<string, number>;
  healed: number;
  strongUntil: number;
}

const empty = (): Seat => ({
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
  /** The game day of these favours: posts by city. */
  day: number;
  favours: Record<string, number>;
  /** Lords have taken their first posts. */
  isSettled: boolean;
}
export const seatsOf = (server: GameServer): Seats =>
  server.world.slice('seats', () => ({ all: {}, day: 0, favours: {}, isSettled: false }));

export const keyOf = (city: number, index: number): string => `${city}:${index}`;
export const placeOf = (key: string): [city: number, index: number] => key.split(':').map(Number) as [number, number];
export const seatAt = (server: GameServer, key: string): Seat => (seatsOf(server).all[key] ??= empty());

export function postAt(key: string): Row<'CITYOFFICER'> | undefined {
  const [city, index] = placeOf(key);
  return row('CITYOFFICER', postsOf(row('CITY', city))[index] ?? 0);
}

/** The city's own team against one of a challenger. */
export const guards = (key: string, team: number) => ({
  stage: `seat${key}:${team}`,
  level: LEVELS[Math.floor(postAt(key)!.id / 100) - 1],
  power: Number(postAt(key)!.npc.split(',')[team]),
});

/** Those who stand in one team of a city are told apart by their places. */
export const guardKey = (team: number, place: number): number => 10 * (team + 1) + place;

// What is told of a post

const woundsOf = (seat: Seat, now: number) => (seat.healed > now ? seat.wounds : {});

/** Heroes as "id_level_0_stars_key_quality", joined by "|", and their power. */
export function teamText(server: GameServer, key: string, number: number): string {
  const seat = seatAt(server, key);
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  if (!holder) {
    const guard = guards(key, number);
    const heroes = enemyTeam(guard).map(
      ({ pos, heroInfo }) => `${heroInfo.defId}_${guard.level}_0_${heroInfo.star}_${guardKey(number, pos)}_0`,
    );
    return [...heroes, guard.power].join('|');
  }
  return lordsTeam(holder, seat.teams[number]);
}

export function lordsTeam(player: Player, team: string): string {
  const placed = heroesInTeam(player, team);
  const texts = placed.map(({ uid, id, level, star, quality = 0 }) => `${id}_${level}_0_${star}_${uid}_${quality}`);
  return [...texts, powerOf(player, placed)].join('|');
}

/** With the teams only for those who look at this post. */
export function seatRecord(
  server: GameServer,
  key: string,
  isWhole = false,
): Init<Messages['ProtoCityPos.CityPosUnit']> {
  const seat = seatAt(server, key);
  const post = postAt(key)!;
  const holder = seat.uid ? server.playerByUid(seat.uid) : null;
  const wounds = woundsOf(seat, server.now);
  const legion = holder ? legionByUid(server, membershipOf(holder).legion) : null;
  const teams = isWhole ? post.npc.split(',').map((_, i) => teamText(server, key, i)) : [];
  const people = teams.reduce((sum, team) => sum + team.split('|').length - 1, 0);
  const lost = Object.values(wounds).reduce((sum, health) => sum + 10_000 - health, 0);
  return {
    playerUid: seat.uid,
    ownTime: Math.floor(seat.since * 1000),
    changeTime: Math.floor(seat.paidFrom * 1000),
    heroHpStr: Object.entries(wounds)
      .map((entry) => entry.join('_'))
      .join(','),
    initHeroStr: teams.join(','),
    name: holder ? `${legion ? `[${legion.tag}]` : ''}${profileOf(holder).name}` : GUARD,
    buffStr:
      seat.strongUntil > server.now ? `${setting(Setting.OFFICE_BUFF)}|${Math.floor(seat.strongUntil * 1000)}` : '',
    iconStr: holder
      ? `${portraitOf(holder, server.now)}:0:${officeOf(holder).rank}`
      : `${guardHead(key)}:0:0:${LOWEST_RANK}`,
    fake: Number(!holder),
    pl: people ? Math.round(lost / people) : 0,
    factionId: legion?.uid ?? 0,
  };
}

const guardHead = memoize((key: string) => enemyTeam(guards(key, 0))[0].heroInfo.defId);

export function cityRecord(server: GameServer, city: number): Init<Messages['ProtoCityPos.CityPosInfo']> {
  return {
    cityId: city,
    grace: seatsOf(server).favours[city] ?? 0,
    units: postsOf(row('CITY', city)).map((_, index) => seatRecord(server, keyOf(city, index))),
  };
}

export function officerRecord(context: Context): Init<Messages['ProtoCityPos.PlayerPosInfo']> {
  const { player, now } = context;
  const own = officeOf(player);
  own.reports = own.reports.filter((text) => Number(text.split(',')[4]) / 1000 > now - KEPT_FOR).slice(-MOST_REPORTS);
  return {
    playerUid: player.uid,
    recoverTimes: attemptsLeft(context, SEAT_BATTLE),
    ownReward: own.aside,
    deadHeros: own.fallen.join(','),
    batReports: own.reports,
    buyTimes: purchasesOf(context).bought[SEAT_BATTLE] ?? 0,
    cdEndTime: Math.floor(own.restsUntil),
  };
}

export const tellOfficer = (context: Context): void =>
  context.push('ProtoCityPos_CityPosCommonReq', { type: OfficeAction.OWN_CHANGED, playerInfo: officerRecord(context) });

// There are new revivals each day.
renewWhenChanged((context) => {
  if (isOpen(context.player, FunctionManageIdx.MAP_OFFICER)) tellOfficer(context);
}, eachDay);

/** Whoever may not take posts yet asks for all of them once he may. */
function tellSeat(server: GameServer, key: string): void {
  const lines = [...server.everyone].filter(({ player }) => player && isOpen(player, FunctionManageIdx.MAP_OFFICER));
  server.tell(lines, 'ProtoCityPos_CityPosCommonReq', seatNews(server, key));
}

// Pay

/** What the holder gets each minute as things stand. */
function payOf(server: GameServer, key: string, holder: Player): string {
  const [city] = placeOf(key);
  const { legion } = membershipOf(holder);
  const lines = incomeLines({
    money: postAt(key)?.money,
    rank: row('CITYOFFICERLEVEL', officeOf(holder).rank)?.money,
    favour: row('CITYOFFICER', seatsOf(server).favours[city] ?? 0)?.money,
    legion: legion && cityById(server, city)?.owner === legion ? setting(Setting.LEGION_PAY) : '',
  });
  return together(lines.map(({ reward }) => reward));
}

/** How long he was in office by then: his term may have ended while the server rested. */
const inOffice = (server: GameServer, key: string, now: number): number =>
  Math.min(Math.max(0, now - seatAt(server, key).since), postAt(key)!.time);

/** Puts aside what the holder has earned so far; from now on he is paid anew. */
export function settlePay(server: GameServer, key: string, now: number): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (!holder) return;
  const until = seat.since + inOffice(server, key, now);
  const minutes = Math.max(0, Math.floor((until - seat.paidFrom) / MINUTE));
  const own = officeOf(holder);
  if (minutes) own.aside = together([own.aside, multiplyRewards(seat.pay, minutes)]);
  seat.paidFrom += minutes * MINUTE;
  seat.pay = payOf(server, key, holder);
}

/** Another pay begins whenever something has changed that it depends on. */
export function renewPay(server: GameServer, key: string, now = server.now): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (!holder || seat.pay === payOf(server, key, holder)) return;
  settlePay(server, key, now);
  changePlayer(server, holder, (context) => {
    context.push('ProtoCityPos_CityPosCommonReq', seatNews(server, key));
    tellOfficer(context);
  });
}

// What was earned under the old owner must not be shown, for up to a minute, as if it were paid by the new one.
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

export function seatNews(server: GameServer, key: string, isWhole = false) {
  const [cityId, index] = placeOf(key);
  return { type: OfficeAction.SEAT_CHANGED, cityId, index, unit: seatRecord(server, key, isWhole) };
}

// Coming and going

export function takeSeat(server: GameServer, key: string, holder: Player, teams: string[], now: number): void {
  leaveSeat(server, holder, now);
  vacate(server, key, now);
  const strong = row('HBUFF', setting(Setting.OFFICE_BUFF))?.time ?? 0;
  Object.assign(seatAt(server, key), { uid: holder.uid, since: now, paidFrom: now, teams, strongUntil: now + strong });
  officeOf(holder).seat = key;
  settlePay(server, key, now);
  tellSeat(server, key);
}

export function leaveSeat(server: GameServer, holder: Player, now: number): void {
  const { seat: key } = officeOf(holder);
  if (!key) return;
  vacate(server, key, now);
  tellSeat(server, key);
}

/** The city defends the post again. */
function vacate(server: GameServer, key: string, now: number): void {
  const seat = seatAt(server, key);
  const holder = server.playerByUid(seat.uid);
  if (holder) {
    settlePay(server, key, now);
    const own = officeOf(holder);
    own.seat = '';
    own.served += inOffice(server, key, now);
  }
  Object.assign(seat, empty());
  if (holder && !isComputerPlayer(holder.uid)) changePlayer(server, holder, tellOfficer);
}

/** Seconds that he has spent in office. */
export function servedBy(server: GameServer, player: Player): number {
  const { seat, served } = officeOf(player);
  return served + (seat ? inOffice(server, seat, server.now) : 0);
}

/** What makes the holder's heroes defend the post better. */
export function defenceOf(server: GameServer, key: string, now: number): string {
  const seat = seatAt(server, key);
  const [city] = placeOf(key);
  const legion = (uid: number) => {
    const lord = uid ? server.playerByUid(uid) : null;
    return lord ? membershipOf(lord).legion : 0;
  };
  const own = legion(seat.uid);
  const brothers = postsOf(row('CITY', city)).filter(
    (_, i) => legion(seatAt(server, keyOf(city, i)).uid) === own,
  ).length;
  return [
    seat.strongUntil > now && row('HBUFF', setting(Setting.OFFICE_BUFF))?.prop,
    own && row('HBUFF', brotherhood(brothers))?.prop,
  ]
    .filter(Boolean)
    .join(',');
}
