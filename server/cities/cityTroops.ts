import { HeroCityWarState } from '../../src/citywar/HeroCityWarState';
import { Party } from '../../src/citywar/war/lineRules';
import { Side } from '../../src/worldmap/cityRules';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { row } from '../core/tables';
import { powerOf, heroesByPower } from '../heroes/heroPower';
import { heroesOf, qualityOf } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { attributesOf, LEVEL } from '../player/attributes';
import { framesOf } from '../player/frames';
import { profileOf } from '../player/profile';
import { type Group, groupsOf, membersOf } from '../troops/groups';
import { type City, cityRow, type CityTroop } from './cities';
import type { Recruit } from './Fighter';
import { titleOf } from './seats';

// The troops in a city and its guards: whom they belong to, and what they are on the battlefield.

/**
 * The troop types of the city guards, and the hero who leads each of them. After the last one, the types are repeated.
 * The hero of the city leads its first guard.
 */
const GUARDS = [
  { troop: 101, captain: 1202 },
  { troop: 103, captain: 1210 },
  { troop: 102, captain: 1207 },
  { troop: 105, captain: 1204 },
];
const GUARDS_LEADER = 1007;
/** Number of the first guard on a battlefield. Numbers of other troops never get so high. */
export const FIRST_GUARD = 1_000_000_000;

/** The player and the group that a troop in a city belongs to. Only players' troops have a group. */
export const ownerOf = (server: GameServer, troop: CityTroop) => {
  const player = server.playerByUid(troop.player);
  return { player, group: player && groupsOf(player).all[troop.group] };
};

/** Whether the troop is a player's group that was defeated. Such a group stays in the city until it is revived. */
export const isDefeated = (server: GameServer, troop: CityTroop): boolean =>
  ownerOf(server, troop).group?.second === HeroCityWarState.DEAD;

/** Strength of the group's heroes as they are now, without wounds. */
export const groupPower = (player: Player, { heroes: team }: Group) =>
  powerOf(
    player,
    membersOf(team).flatMap((uid) => heroesOf(player)[uid] ?? []),
  );

/** How a group looks, for clients: "portrait:figure:troop type". Portrait and figure are those of its leader. */
const lookOf = (heroId: number, troopType: number) => `${heroId}:${heroId}:${troopType}`;

/** A troop of a player or of an NPC army, in the form in which it joins the city's battlefield. */
export function recruitOf(server: GameServer, troop: CityTroop): Recruit {
  const { player, group } = ownerOf(server, troop);
  const ownerRecord = player
    ? {
        name: profileOf(player).name,
        legion: membershipOf(player).legion,
        frame: framesOf(player, server.now).worn,
        title: titleOf(player),
        level: attributesOf(player)[LEVEL],
      }
    : { name: troop.name ?? '', legion: 0, frame: 0 };

  const groupHeroes = group ? membersOf(group.heroes).flatMap((uid) => heroesOf(player!)[uid] ?? []) : [];
  // Computer players and reserves have no group: the player's strongest hero leads them.
  const strongest = player ? heroesByPower(player).slice(0, 1) : [];
  const heroes = groupHeroes.length ? groupHeroes : strongest.map(({ hero }) => hero);
  const [leader] = heroes;
  // A group of an NPC army only names its hero.
  const leaderId = leader?.id ?? troop.hero ?? GUARDS_LEADER;

  return {
    uid: troop.uid!,
    player: troop.player,
    ...ownerRecord,
    look: lookOf(leaderId, leader?.troop || GUARDS[0].troop),
    team: heroes.map((hero) => [hero.id, hero.level, 0, hero.star, qualityOf(hero)].join('_')).join('|'),
    // `power` is null in some worlds of older servers.
    power: troop.power || (group ? groupPower(player!, group) : 0),
    worn: troop.worn,
    party: troop.side === Side.ATTACK ? Party.ATTACK : Party.DEFENCE,
    // Groups with automatic orders bring their fatigue from other cities.
    tired: group?.auto?.cities?.tired,
  };
}

/** A guard of the city, whose strength grows with the city's level. `number` counts the guards from 0. */
export function guardOf(city: City, number: number): Recruit {
  const { heroId, power_show: powerAtLowestLevel, cityLvMin: lowestLevel } = cityRow(city.id);
  const { troop, captain } = GUARDS[number % GUARDS.length];
  // The city's own hero, if it has one, leads the first guard.
  const leader = number === 0 && heroId ? heroId : captain;
  return {
    uid: FIRST_GUARD + number,
    name: row('ARMY', troop)?.name ?? '',
    look: lookOf(leader, troop),
    legion: 0,
    player: 0,
    frame: 0,
    power: (powerAtLowestLevel * city.level) / lowestLevel,
    party: Party.DEFENCE,
  };
}
