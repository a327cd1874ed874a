import { MAX_TEAM_HEROES, TEAM_PLACES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { readTeams, TEAMS } from '../../src/pvp/godOfWar/godOfWarRules';
import { heroesInTeam } from '../battle/contestants';
import type { GameServer } from '../core/GameServer';
import { heroesOf, qualityOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { heroesByPower } from '../heroes/heroPower';
import { fighterOf } from './godOfWarFighters';

// The three teams with which a player fights in this contest.

export const teamsOf = (player: Player, server: GameServer): string[] | null => {
  const saved = readTeams(fighterOf(player, server).teams);
  // Older versions saved some teams with more places than there are: ignore these.
  const teams = saved.length && saved.every(fitsPlaces) ? saved : strongestTeams(player);
  return teams && teams.map((team) => team.join());
};

/** Distributes the strongest heroes evenly over three teams. Returns null if the player has too few heroes. */
function strongestTeams(player: Player): number[][] | null {
  const heroCount = TEAMS * MAX_TEAM_HEROES;
  const best = heroesByPower(player).slice(0, heroCount);
  if (best.length < heroCount) return null;
  return Array.from({ length: TEAMS }, (_, team) =>
    best.filter((_hero, i) => i % TEAMS === team).map(({ hero }) => hero.uid),
  );
}

/** Reads the three teams of a request. Refuses them unless each has five heroes and no hero is in two teams. */
export function needTeams(player: Player, text: string): string[] {
  const teams = readTeams(text);
  const heroesByTeam = teams.map((team) => team.filter((uid) => uid > 0));
  const isFull = (team: number[], i: number) => fitsPlaces(team) && heroesByTeam[i].length === MAX_TEAM_HEROES;
  need(teams.length === TEAMS && teams.every(isFull), Text.NO_TEAM);
  const heroUids = heroesByTeam.flat();
  const hasNoHeroTwice = new Set(heroUids).size === heroUids.length;
  need(hasNoHeroTwice && heroUids.every((uid) => heroesOf(player)[uid]), Text.NO_TEAM);
  return teams.map((team) => team.join());
}

const fitsPlaces = (team: number[]): boolean => team.length <= TEAM_PLACES;

export const teamInfo = (player: Player, team: string) =>
  heroesInTeam(player, team).map((hero) => ({
    heroId: hero.id,
    lv: hero.level,
    star: hero.star,
    heroQuality: qualityOf(hero),
  }));
