import { GUARD_NAME, teamTexts } from './seatReports';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { OfficeAction, postsOf, LOWEST_RANK } from '../../src/worldmap/seatRules';
import { portraitOf } from '../player/frames';
import { attemptsLeft, purchasesOf } from '../modes/attempts';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { legionByUid, membershipOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { memoize, row, setting } from '../core/tables';
import { enemyTeam } from '../battle/battleSetup';
import { SEAT_BATTLE, officeOf, type Seat, seatsOf, keyOf, placeOf, holderOf, seatAt, guardTeam } from './seats';

// Messages that describe posts (offices in cities) and their holders. `seatReports` has the teams that defend them.
//
// `Seat` is the saved state of a post, with its holder. What a player has as an officer, such as his pay, is in
// `officeOf(player)`.

/** Health of a hero without wounds, in hundredths of a percent. */
export const FULL_HEALTH = 10_000;

// Posts

/** Sends the post to all players who may hold posts. All others request the posts as soon as they may hold one. */
export function sendPost(server: GameServer, postKey: string): void {
  const connections = [...server.everyone].filter(
    ({ player }) => player && isOpen(player, FunctionManageIdx.MAP_OFFICER),
  );
  server.pushTo(connections, 'ProtoCityPos_CityPosCommonReq', changedPostMessage(server, postKey));
}

/** The message with which clients receive a changed post, or one that the player opens (`withTeams`). */
export function changedPostMessage(server: GameServer, postKey: string, { withTeams = false } = {}) {
  const [cityId, index] = placeOf(postKey);
  return { type: OfficeAction.SEAT_CHANGED, cityId, index, unit: postRecord(server, postKey, { withTeams }) };
}

export function cityPostsRecord(server: GameServer, city: number): Init<Messages['ProtoCityPos.CityPosInfo']> {
  return {
    cityId: city,
    // The post whose pay all officers of a favoured city also receive today; 0 for other cities.
    grace: seatsOf(server).favours[city] ?? 0,
    units: postsOf(row('CITY', city)).map((_, index) => postRecord(server, keyOf(city, index))),
  };
}

/** The post as clients receive it. Only a player who opens the post needs its teams (`withTeams`). */
function postRecord(
  server: GameServer,
  postKey: string,
  { withTeams = false } = {},
): Init<Messages['ProtoCityPos.CityPosUnit']> {
  const seat = seatAt(server, postKey);
  // Without a holder, the city's guards defend the post.
  const holder = holderOf(server, seat);
  const areWoundsHealed = seat.healed <= server.now;
  const wounds = areWoundsHealed ? {} : seat.wounds;
  const legion = holder ? legionByUid(server, membershipOf(holder).legion) : null;
  const legionTag = legion ? `[${legion.tag}]` : '';
  const teams = withTeams ? teamTexts(server, postKey) : [];
  return {
    playerUid: seat.uid,
    ownTime: milliseconds(seat.since),
    // Pay from this time on is not credited yet.
    changeTime: milliseconds(seat.paidFrom),
    // Health of the wounded defenders as "hero_health,…".
    heroHpStr: Object.entries(wounds)
      .map((entry) => entry.join('_'))
      .join(','),
    initHeroStr: teams.join(','),
    name: holder ? `${legionTag}${profileOf(holder).name}` : GUARD_NAME,
    // The defence bonus of a new holder as "bonus|end in milliseconds"; empty when it is over.
    buffStr: seat.strongUntil > server.now ? `${setting(Setting.OFFICE_BUFF)}|${milliseconds(seat.strongUntil)}` : '',
    // "portrait:frame:0:rank". `portraitOf` returns the first two.
    iconStr: holder
      ? `${portraitOf(holder, server.now)}:0:${officeOf(holder).rank}`
      : `${guardHead(postKey)}:0:0:${LOWEST_RANK}`,
    fake: Number(!holder),
    pl: averageLoss(teams, wounds),
    factionId: legion?.uid ?? 0,
  };
}

const milliseconds = (seconds: number) => Math.floor(seconds * 1000);

/** Portrait of the guards who defend a post: that of the first hero in their first team. */
const guardHead = memoize((postKey: string) => enemyTeam(guardTeam(postKey, 0))[0].heroInfo.defId);

/** Health that the heroes of the defending teams have lost on average, in hundredths of a percent. */
function averageLoss(teams: string[], wounds: Seat['wounds']): number {
  // The last part of each team is its power.
  const heroCount = teams.reduce((sum, team) => sum + team.split('|').length - 1, 0);
  const lostHealth = Object.values(wounds).reduce((sum, health) => sum + FULL_HEALTH - health, 0);
  return heroCount ? Math.round(lostHealth / heroCount) : 0;
}

// Officers

export const sendOfficer = (context: Context): void =>
  context.push('ProtoCityPos_CityPosCommonReq', { type: OfficeAction.OWN_CHANGED, playerInfo: officerRecord(context) });

const SECONDS_REPORTS_ARE_KEPT = 30 * DAY;
const MOST_REPORTS = 20;

/** A player's record as an officer, for his own client. */
export function officerRecord(context: Context): Init<Messages['ProtoCityPos.PlayerPosInfo']> {
  const { player, now } = context;
  const office = officeOf(player);
  // A report begins with "attacker,name,defender,name,milliseconds".
  const timeOf = (report: string) => Number(report.split(',')[4]) / 1000;
  // Deletes old reports.
  office.reports = office.reports
    .filter((report) => timeOf(report) > now - SECONDS_REPORTS_ARE_KEPT)
    .slice(-MOST_REPORTS);
  return {
    playerUid: player.uid,
    recoverTimes: attemptsLeft(context, SEAT_BATTLE),
    // Pay that he has not collected yet.
    ownReward: office.aside,
    deadHeros: office.fallen.join(','),
    batReports: office.reports,
    buyTimes: purchasesOf(context).bought[SEAT_BATTLE] ?? 0,
    // When his teams may fight for a post again.
    cdEndTime: Math.floor(office.restsUntil),
  };
}

// Sends the officer's record each day, since the number of revivals in it is renewed then.
renewWhenChanged((context) => {
  if (isOpen(context.player, FunctionManageIdx.MAP_OFFICER)) sendOfficer(context);
}, eachDay);
