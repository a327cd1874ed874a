import { Text } from '../../src/core/texts';
import { GUARD_JOB, guardsToFront, MAX_TEAM_HEROES, TEAM_PLACES, CLOSE_FIGHTER } from '../../src/core/teamPlaces';
import { battleFood, battleTypeOf, teamSize } from '../../src/hero/teams/teamRules';
import { BattleType } from '../../src/core/BattleType';
import { attributesOf, FOOD, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { heroesOf, type Hero } from './heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, pay } from '../player/rewards';
import { row } from '../core/tables';
import { heroesByPower } from './heroPower';

// The teams that a player has saved, one for each type of battle

export const CONQUEST = BattleType.COMBAT_TYPE_ZX;

/** The saved team of each battle type: six hero uids, -1 for an empty place. */
export function teamsOf(player: Player): Record<string, string> {
  return player.slice('teams', () => ({ [CONQUEST]: strongestTeam(player) }));
}

/** Makes the strongest heroes the team for every battle type without a team of its own. */
export function setDefaultTeam(player: Player, best: ReturnType<typeof heroesByPower>): void {
  player.slice<Record<string, string>>('teams', () => ({}))[CONQUEST] = strongestTeam(player, best);
}

const isCloseFighter = ({ id }: Hero) => row('HERO', id)?.type === CLOSE_FIGHTER;
const isGuard = (hero: Hero | undefined) => row('HERO', hero?.id ?? 0)?.job === GUARD_JOB;

/** Text of a team with the player's strongest heroes. Guards and other close fighters stand in front. */
export function strongestTeam(player: Player, best = heroesByPower(player)): string {
  const strongest = best.slice(0, MAX_TEAM_HEROES).map(({ hero }) => hero);
  const frontToBack = strongest.sort((a, b) => Number(isCloseFighter(b)) - Number(isCloseFighter(a)));
  // There are more places than heroes: the last ones stay empty.
  const places = Array.from({ length: TEAM_PLACES }, (_, place) => frontToBack.at(place));
  guardsToFront(places, isGuard);
  return places.map((hero) => hero?.uid ?? -1).join(',');
}

/**
 * Checks a team of the player's heroes, given as six uids, and returns it with -1 for each empty place. Also saves it,
 * if teams of this battle type are saved.
 */
export function saveTeam(context: Context, type: number, text: string): string {
  const formation = row('FORMATION', battleTypeOf(type));
  need(formation, Text.NO_TEAM);
  const { min, max } = teamSize(formation.num);
  const places = text.split(',').map(Number);
  const members = places.filter((uid) => uid > 0);
  const heroes = heroesOf(context.player);
  need(places.length === TEAM_PLACES && members.length >= min && members.length <= max, Text.NO_TEAM);
  const isEachUsedOnce = new Set(members).size === members.length;
  need(isEachUsedOnce && members.every((uid) => heroes[uid]), Text.NO_TEAM);
  const team = places.map((uid) => (uid > 0 ? uid : -1)).join(',');
  const isSaved = formation.save === 1;
  if (isSaved) teamsOf(context.player)[type] = team;
  return team;
}

/** The player's team for a battle type. Without one he uses the team of `CONQUEST`. */
export function teamOf(player: Player, type: number): string {
  return teamsOf(player)[type] ?? teamsOf(player)[CONQUEST] ?? '';
}

/**
 * Takes the food that a battle costs. `team` is only needed if another team than the saved one fights, such as a troop
 * group.
 */
export function feedTeam(context: Context, type: number, team = teamOf(context.player, type)): void {
  const { player } = context;
  const heroCount = team.split(',').filter((uid) => Number(uid) > 0).length;
  const foodPerHero = Number(row('HEROLV', attributesOf(player)[LEVEL])?.needFood);
  const food = battleFood(type, heroCount, foodPerHero);
  if (food) pay(context, `${ITEM}:${FOOD}:${food}`);
}
