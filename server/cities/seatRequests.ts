import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { OfficeAction, teamsFor } from '../../src/worldmap/seatRules';
import { useAttempts } from '../modes/attempts';
import { buyAttempts } from '../modes/attemptSales';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { keyOf, officeOf, placeOf, postAt, SEAT_BATTLE, seatAt } from './seats';
import { leaveSeat } from './seatHolders';
import { settlePay } from './seatPay';
import { cityPostsRecord, officerRecord, changedPostMessage, sendOfficer } from './seatRecords';
import { setting, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { countClearedCities } from '../campaign/campaign';
import { countChallenge } from '../tasks/challengeTasks';
import { fightForPost, isResting } from './seatBattles';
import { buyPromotion } from './promotion';
import { SEAT_CHANGED } from '../../src/proto/errorNumbers';

// The requests of players for posts (offices in cities): they look at posts, challenge the holders, collect their pay
// and resign. `seatBattles` has the fights, `promotion` the ranks, and `seatSeconds` the end of terms.

const { MAP_OFFICER } = FunctionManageIdx;

on('ProtoCityPos_CityPosCommonReq', ({ type, cityId, index, teams: text }, context) => {
  need(isOpen(context.player, MAP_OFFICER), Text.NOT_OPEN);
  const key = keyOf(cityId, index);
  switch (type) {
    case OfficeAction.ALL: {
      const campaignCities = [...table('CITY').values()].filter(({ id }) => id < 1000);
      const cityInfos = campaignCities.map(({ id }) => cityPostsRecord(context.server, id));
      return { type, cityInfos, playerInfo: officerRecord(context) };
    }
    case OfficeAction.LOOK:
      need(postAt(key));
      return { ...changedPostMessage(context.server, key, { withTeams: true }), type };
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

/**
 * Challenges the holder of a post, or its guards. `text` is "team,team,…|holder": the numbers of the saved teams, and
 * the uid of the holder that the player sees (-1 for guards).
 */
function challenge(context: Context, postKey: string, text: string): void {
  const { server, player, now } = context;
  const post = postAt(postKey);
  need(post);
  // Players clear the cities of the campaign in the order of their ids.
  const [cityId] = placeOf(postKey);
  need(cityId <= countClearedCities(player), Text.CLEAR_CITY_FIRST);
  need(!isResting(now), Text.POSTS_REST);
  // Each challenge adds seconds to the rest of the player's teams. Up to `longestRest` seconds, they can still fight.
  const [restAfterVictory, restAfterDefeat, longestRest] = setting(Setting.OFFICE_BREAKS).split(',').map(Number);
  const office = officeOf(player);
  need(office.restsUntil - now <= longestRest, Text.TEAMS_MUST_REST);
  const [teamNumbers, shownHolder] = text.split('|');
  const { uid: holder } = seatAt(server, postKey);
  need(Number(shownHolder) === (holder || -1), SEAT_CHANGED);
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

const SAVED_TEAMS = 5;

/**
 * The player's saved teams with these numbers. Refuses numbers without a team, heroes in several teams and fallen
 * heroes.
 */
function savedTeams(player: Player, numbers: number[]): string[] {
  need(
    numbers.every((number) => number >= 1 && number <= SAVED_TEAMS),
    Text.NO_TEAM,
  );
  // The key of a team is the type of battle, followed by three digits for the team's number.
  const teams = numbers.map((number) => teamsOf(player)[1000 * SEAT_BATTLE + number] || '');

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
    context.push('ProtoCityPos_CityPosCommonReq', changedPostMessage(server, office.seat));
  }
  const earned = office.aside;
  need(earned, Text.NOT_REACHED);
  office.aside = '';
  give(context, earned);
  sendOfficer(context);
  return earned;
}
