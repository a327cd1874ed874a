import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { portraitOf } from '../player/frames';
import { type Hero, heroesOf, qualityOf } from '../heroes/heroes';
import type { GameServer } from '../core/GameServer';
import { leaderOf, legionOf } from '../legion/legions';
import { existingPlayer, type Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { teamOf } from '../heroes/teams';
import { heroesByPower } from '../heroes/heroPower';

/** The heroes of a team text, or the player's strongest ones if the text has none. */
export function heroesInTeam(player: Player, team: string): Hero[] {
  const heroes = heroesOf(player);
  const placed = team.split(',').flatMap((uid) => heroes[uid] ?? []);
  return placed.length
    ? placed
    : heroesByPower(player)
        .slice(0, MAX_TEAM_HEROES)
        .map(({ hero }) => hero);
}

/** The heroes of the player's saved team for a battle type. */
export const teamHeroes = (player: Player, type: number): Hero[] => heroesInTeam(player, teamOf(player, type));

/** The player's legion (0 for none), and whether he leads it. */
export function legionMark(server: GameServer, player: Player): { factionId: number; isMaster: boolean } {
  const legion = legionOf({ server, player });
  return { factionId: legion?.uid ?? 0, isMaster: !!legion && leaderOf(legion) === player.uid };
}

/** Name, portrait and legion tag of a player, as the rankings of the trials show them. */
export function nameRow(server: GameServer, uid: number) {
  const player = existingPlayer(server, uid);
  const { name, icon } = profileOf(player);
  const armyName = legionOf({ server, player })?.tag ?? '';
  return { playerUid: uid, name, icon, armyName, headFrame: portraitOf(player, server.now) };
}

export const heroInfo = (player: Player, type: number) => heroInfosOf(teamHeroes(player, type));

export const heroInfosOf = (team: readonly Hero[]): Init<Messages['ProtoCampaign.HeroInfo']>[] =>
  team.map((hero, index) => ({
    id: hero.id,
    level: hero.level,
    star: hero.star,
    soldierId: hero.troop,
    index,
    uid: hero.uid,
    heroQuality: qualityOf(hero),
  }));
