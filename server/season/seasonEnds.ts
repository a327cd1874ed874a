import { OWN_REALM, REALMS } from '../field/realms';
import { Setting, type SettingId } from '../../src/core/settings';
import { CONTRIBUTION, SERVER_RANKING } from '../../src/pvp/season/seasonRules';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mailbox';
import { payRankPrize, PLACE_OF_SERVER_TEMPLATE } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { pointsOf } from './rivalry';
import { workOfServer, workOfAllServers } from './serverWork';
import { rankingOfAllServers, type Place, contributors } from './serverRankings';
import { nextSeason, type Season } from '../core/season';
import { RIVALS } from '../core/rivals';
import { numberSetting, type Row, setting, table } from '../core/tables';
import { payLegions } from '../legion/legionShares';
import { translate } from '../core/translation';
import { progress, settledAt, sharedRecords } from './seasonProgress';
import { type SeasonResult, seasonResults } from './seasonResults';

// The end of a season: the shared goals are paid on its last day, and the prizes of the rankings when it is over.

onSeasonTime('goals of a season', settledAt, paySharedGoals);

onSeasonTime(
  'season',
  ({ end }) => end,
  (server, season) => {
    const ended = seasonResults(server);
    ended.all[season.issue] = closeSeason(server, season);
    (ended.shared ??= {})[season.issue] = sharedRecords(server, season);
  },
);

/**
 * Runs `settle` once in each season, at the time that `timeIn` returns for it. If the server is stopped then, `settle`
 * runs when it starts again, and receives the server and the season as they were at that time.
 */
function onSeasonTime(
  name: string,
  timeIn: (season: Season) => number,
  settle: (server: GameServer, season: Season) => void,
) {
  const nextTime = (server: GameServer) => {
    const seasons = [server.season, nextSeason(server)];
    // Seasons with numbers below 1 would have been before the server's first one.
    const times = seasons.flatMap((season) => (season && season.issue > 0 ? timeIn(season) : []));
    return times.find((time) => server.now < time) ?? Infinity;
  };
  onPeriodEnd(name, nextTime, (serverAtThatTime) => {
    const { season } = serverAtThatTime;
    if (season) settle(serverAtThatTime, season);
  });
}

// The shared goals

/** Pays the shared goals that the four servers have reached together, to every player who has contributed to them. */
function paySharedGoals(server: GameServer, season: Season): void {
  // Each shared goal asks for certain amounts of two kinds of work.
  const workByType = progress(workOfAllServers(server, season, settledAt(season)));
  const sharedGoals = [...table('CROSSS_MISSION').values()].filter(({ missiontype }) => !missiontype);
  const reachedGoals = sharedGoals.filter((_goal, i) =>
    workForGoal(i).every(({ type, amount: neededAmount }) => (workByType[type] ?? 0) >= neededAmount),
  );

  const text = translate('The four servers have done it together. This is your share.');
  const players = contributors(server, season).filter(({ uid }) => !isComputerPlayer(uid));
  for (const { uid } of players)
    for (const { tab: title, rewards } of reachedGoals)
      sendLater(server, {
        uid,
        letter: { kind: MailKind.SYSTEM, title, sender: translate('The Chancellor'), rewards, text },
      });
}

/** The kinds and amounts of work that a shared goal asks for. `index` is its place among the shared goals, from 0. */
function workForGoal(index: number): { type: string; amount: number }[] {
  // "type,type;…": the two kinds of work for the first goal, for the second one and so on.
  const types = (setting(Setting.SEASON_GOAL_TYPES).split(';')[index] ?? '').split(',');
  // The amounts are settings with consecutive ids, two for each goal.
  const firstAmount = Setting.SEASON_GOALS + 2 * index;
  return types.map((type, i) => ({ type, amount: numberSetting((firstAmount + i) as SettingId) }));
}

// Rankings

/** Types of the additional entries for the best legion and the best player. */
const BEST_LEGION = -1;
const BEST_PLAYER = -2;

/** Pays the prizes of all rankings and that of this server, and returns the result of the season. */
function closeSeason(server: GameServer, season: Season): SeasonResult {
  const best: SeasonResult['best'] = [];
  for (const ranking of table('CROSSS_RANK').values()) {
    const { ranktype, mark: isOfLegions } = ranking;
    const places = rankingOfAllServers(server, season, ranktype);
    payRanking(server, ranking, places);
    if (!places.length) continue;
    const [{ realm, name, value }] = places;
    best.push({ type: ranktype, realm, name, value });
    // The best legion and the best player also have entries of their own.
    if (isOfLegions) best.push({ type: BEST_LEGION, realm, name, value });
    else if (ranktype === CONTRIBUTION.type) best.push({ type: BEST_PLAYER, realm, name, value });
  }

  // Every player who has earned points for this server gets the prize for its place.
  const placeOfServer = serverTotals(server, season).findIndex(({ realm }) => realm === OWN_REALM) + 1;
  const { name: serverName } = RIVALS[OWN_REALM];
  for (const { uid } of contributors(server, season))
    payRankPrize(server, uid, SERVER_RANKING.awards, serverName, placeOfServer, PLACE_OF_SERVER_TEMPLATE);
  return { place: placeOfServer, best };
}

/** Pays the prizes of a ranking of all servers to the players or legions of this one. */
function payRanking(server: GameServer, { mark: isOfLegions, rankaward, title }: Row<'CROSSS_RANK'>, places: Place[]) {
  if (isOfLegions) {
    const legionUids = places.map(({ uid }) => uid);
    payLegions(server, legionUids, rankaward, title);
    return;
  }
  places.forEach(({ uid, realm }, i) => {
    if (realm === OWN_REALM) payRankPrize(server, uid, rankaward, title, i + 1);
  });
}

export const serverTotals = (server: GameServer, season: Season, now = season.end) =>
  REALMS.map((realm) => ({ realm, value: pointsOf(workOfServer(server, season, realm, now)) })).sort(
    (a, b) => b.value - a.value,
  );
