import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { POWER_RANKING } from '../core/Standings';
import { type Season, goalsOf, elapsedShare } from './missionSeasons';

// What the players have contributed to the present plan of the king's missions, and their ranking. Computer players do
// not really take part: their results grow while the plan is running.

export const PLACES_SHOWN = 50;
/** Result of all computer players together at the end of a plan, as a share of the plan's highest goal. */
const COMPUTER_PLAYERS_SHARE = 1.1;
/** Result of the least active computer player in the ranking, as a share of the most active one's. */
const LEAST_ACTIVE_SHARE = 0.3;

interface Contributions {
  /** Start of the plan that all players were last notified of. */
  start: number;
  /** What each player has contributed, and when he last did so, by player uid. */
  points: Record<string, { value: number; time: number }>;
}

const noContributions = (): Contributions => ({ start: 0, points: {} });
/** What players have contributed to the present season, read-only. `changeContributions` returns it for changes. */
export const contributionsOf = ({ world }: GameServer) => world.look('kingMissions', noContributions);
export const changeContributions = ({ world }: GameServer) => world.slice('kingMissions', noContributions);

/** Progress of all players together towards the shared goals. Computer players contribute to it. */
export function progressOfAll(server: GameServer, season: Season): number {
  const highest = Math.max(0, ...goalsOf(season).map(({ mparam }) => mparam));
  const byComputerPlayers = server.computerPlayers
    ? COMPUTER_PLAYERS_SHARE * highest * elapsedShare(season, server.now)
    : 0;
  return Math.floor(
    Object.values(contributionsOf(server).points).reduce((sum, { value }) => sum + value, byComputerPlayers),
  );
}

/** Final progress of all players together in past seasons, by the start of the season. */
export const finalProgressOfSeasons = ({ world }: GameServer) =>
  world.slice('kingMissionsClosed', () => ({}) as Record<number, { plan: number; phase: number; progress: number }>);

interface Place {
  uid: number;
  value: number;
  time: number;
}

/**
 * Results of the strongest computer players, who do not really do the missions. Their results grow while the plan is
 * running. Each has his own share of the best result, which looks random but stays the same during the plan.
 */
function resultsOfComputerPlayers(server: GameServer, season: Season): Place[] {
  const bestResult = season.plan.pace * elapsedShare(season, server.now);
  return server.standings
    .top(POWER_RANKING, PLACES_SHOWN)
    .filter(({ uid }) => isComputerPlayer(uid))
    .map(({ uid }, i) => {
      const fixedRandom = ((uid * 37 + season.plan.id * 11) % 101) / 100;
      const activity = LEAST_ACTIVE_SHARE + (1 - LEAST_ACTIVE_SHARE) * fixedRandom;
      // `time` decides between equal results: the stronger computer player is ahead.
      return { uid, value: Math.floor(bestResult * activity), time: i };
    });
}

/** The ranking of a plan, best result first. If two results are equal, the earlier one is ahead. */
export function ranking(server: GameServer, season: Season): Place[] {
  const computerPlayers = resultsOfComputerPlayers(server, season);
  const players = Object.entries(contributionsOf(server).points).map(([uid, points]) => ({
    uid: Number(uid),
    ...points,
  }));
  return [...players, ...computerPlayers]
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value || a.time - b.time);
}
