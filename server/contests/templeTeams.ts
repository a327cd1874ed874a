import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { admits } from '../../src/hero/teams/banRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { heroesInTeam } from '../battle/contestants';
import { judgeHero, judgeTeam } from '../battle/bans';
import { type Hero, qualityOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { row } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { powerOf, heroesByPower } from '../heroes/heroPower';
import { BATTLE } from './temples';

// Teams for a temple. Each temple has a rule that decides which heroes it admits.

const AGAINST_RULES_TEXT = 700;

/** The rule that decides which heroes may fight in a temple. */
export const ruleOf = (temple: number) => row('PANTHEON', temple)?.limite ?? '';

/** Refuses a team with heroes that the temple does not admit. */
export const needAdmitted = (player: Player, team: string, temple: number): void =>
  need(admits(ruleOf(temple), judgeTeam(player, team)), AGAINST_RULES_TEXT);

/** The player's saved team if the temple admits it, otherwise his strongest heroes that are admitted. */
export function teamFor(player: Player, temple: number, saved = teamsOf(player)[BATTLE]): string {
  if (saved && admits(ruleOf(temple), judgeTeam(player, saved))) return saved;
  return strongestAdmitted(player, temple)
    .map(({ uid }) => uid)
    .join();
}

const strongestAdmitted = (player: Player, temple: number): Hero[] =>
  heroesByPower(player)
    .map(({ hero }) => hero)
    .filter((hero) => admits(ruleOf(temple), [judgeHero(hero)]))
    .slice(0, MAX_TEAM_HEROES);

/**
 * Power of the strongest team that the player can send. The saved team does not count, because he can still change it
 * before the battle.
 */
export const strongestPower = (player: Player, temple: number): number =>
  powerOf(player, strongestAdmitted(player, temple));

export const heroesFor = (player: Player, temple: number) => heroesInTeam(player, teamFor(player, temple));

export const teamInfo = (team: Hero[]): Init<Messages['ProtoTemple.TempleEmbattleHeroInfo']>[] =>
  team.map((hero) => ({
    heroId: hero.id,
    heroLv: hero.level,
    heroStar: hero.star,
    armyId: hero.troop,
    heroQuality: qualityOf(hero),
  }));
