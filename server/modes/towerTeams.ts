import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { placesOf, RESERVE } from '../../src/pve/tower/towerRules';
import { heroesInTeam, heroInfosOf } from '../battle/contestants';
import { portraitOf } from '../player/frames';
import type { Report } from '../contests/climber';
import { weekStart } from '../core/weekly';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { row, table } from '../core/tables';
import { powerOf } from '../heroes/heroPower';

// The places of the eternal tower and the teams that hold them. Layer 1 is the top. A player has several teams
// (`eternalTowerOf`), each of which knows its place. The tower lists the team that holds each place (`towerOf`):
// "3_2": { uid: 12, index: 1 } means that the first team of player 12 is in layer 3, position 2.
//
// `conquerPlace` is called when a team has won a place, and `placeTeam` changes both records.

export interface Team {
  heroes: string;
  layer: number;
  position: number;
  /** Layer from which this team was first driven out since its owner last left the tower, 0 for none. */
  before: number;
}

export interface TowerReport extends Report {
  icon: number;
  layer: number;
  index: number;
  brief: string;
}

export interface TowerState {
  /** The player's teams by their number, from 1 to `TEAMS`. */
  teams: Record<string, Team>;
  /** First morning of the season to which `best` belongs. */
  season: number;
  /** Highest layer that a team has reached in the season, 0 for none. Layer 1 is the top of the tower. */
  best: number;
  reports: TowerReport[];
}

export const eternalTowerOf = (player: Player): TowerState =>
  player.slice('tower', () => ({ teams: {}, season: 0, best: 0, reports: [] }));

/** Names a team in the tower: the uid of its owner, and its number among his teams. */
export interface Occupant {
  uid: number;
  index: number;
}

/** A position in a layer of the tower. Only one team can hold it. */
export interface Place {
  layer: number;
  position: number;
}

export const SLICE = 'tower';
export const emptyTower = () => ({ season: 0, places: {} as Record<string, Occupant> });
export const towerOf = (server: GameServer) => server.world.slice(SLICE, emptyTower);
const keyOf = ({ layer, position }: Place) => `${layer}_${position}`;
export const layerRow = (layer: number) => row('TOWER_FOREVER', layer);
export const lowestLayer = () => table('TOWER_FOREVER').size;
export const placesOfTower = (): Place[] =>
  [...table('TOWER_FOREVER').values()].flatMap((template) =>
    Array.from({ length: placesOf(template) }, (_, i) => ({ layer: template.id, position: i + 1 })),
  );

/** Where teams are that hold no place of the tower. */
export const OUTSIDE: Place = { layer: RESERVE, position: 0 };
const isOutside = ({ layer }: Place): boolean => layer === RESERVE;

/** A team that has no place in the tower yet. */
export const newTeam = (heroes: string): Team => ({ heroes, ...OUTSIDE, before: 0 });

export const occupantOf = (server: GameServer, place: Place): Occupant | undefined =>
  towerOf(server).places[keyOf(place)];
export const teamOfOccupant = (server: GameServer, { uid, index }: Occupant): Team =>
  eternalTowerOf(server.playerByUid(uid)!).teams[index];

/** A team of the tower with its owner and its place, for the client. */
export function teamRecord(
  server: GameServer,
  { uid, index }: Occupant,
): Init<Messages['ProtoCampaign.TowerForeverObj']> {
  const owner = server.playerByUid(uid)!;
  return owner.read(() => {
    const { heroes, layer, position } = eternalTowerOf(owner).teams[index];
    const team = heroesInTeam(owner, heroes);
    return {
      playerUid: uid,
      name: profileOf(owner).name,
      // The team of a computer player is his strongest one, whose power is saved.
      power: isComputerPlayer(uid) ? attributesOf(owner)[POWER] : powerOf(owner, team),
      level: attributesOf(owner)[LEVEL],
      headFrame: portraitOf(owner, server.now),
      heroInfo: heroInfosOf(team),
      first: team[0]?.id ?? 0,
      layer,
      position,
      index,
      heroStr: heroes,
      brief: legionOf({ server, player: owner })?.tag ?? '',
    };
  });
}

/** Uids of the players who have the tower open, by world. */
const watchers = new WeakMap<GameServer, Set<number>>();

export function watchersOf(server: GameServer): Set<number> {
  let uids = watchers.get(server);
  if (!uids) watchers.set(server, (uids = new Set()));
  return uids;
}

/** Sends changed teams to all players who have the tower open. */
export function sendTeams(server: GameServer, changed: readonly Occupant[]): void {
  const uids = watchersOf(server);
  const connections = [...server.everyone].filter(({ player }) => player && uids.has(player.uid));
  if (connections.length)
    server.pushTo(connections, 'ProtoCampaign_CampaignBattleTowerForeverReq', {
      towerForeverObj: changed.map((team) => teamRecord(server, team)),
    });
}

/** Moves a team to a place of the tower, or out of the tower to `OUTSIDE`. */
export function placeTeam(server: GameServer, occupant: Occupant, place: Place): void {
  const { uid, index } = occupant;
  const { places } = towerOf(server);
  const team = teamOfOccupant(server, occupant);
  // A team outside the tower is not listed.
  const holder = occupantOf(server, team);
  const isListed = holder?.uid === uid && holder.index === index;
  if (isListed) delete places[keyOf(team)];
  if (!isOutside(place)) places[keyOf(place)] = { uid, index };
  team.layer = place.layer;
  team.position = place.position;

  // The highest layer that the player has reached this season. Layer 1 is the top of the tower.
  const tower = eternalTowerOf(server.playerByUid(uid)!);
  const season = weekStart(server.now);
  if (tower.season !== season) {
    tower.season = season;
    tower.best = 0;
  }
  const isRecord = !tower.best || place.layer < tower.best;
  if (!isOutside(place) && isRecord) tower.best = place.layer;
}

/**
 * A team takes the place that it has won. The team that held it gets the winner's old place, or leaves the tower if the
 * winner came from outside.
 */
export function conquerPlace(server: GameServer, winner: Occupant, place: Place): void {
  const { layer, position } = teamOfOccupant(server, winner);
  const oldPlace: Place = { layer, position };
  const loser = occupantOf(server, place);
  if (loser) {
    // The player's next visit to the tower shows him from which layer his team was first driven out.
    if (!isComputerPlayer(loser.uid)) teamOfOccupant(server, loser).before ||= place.layer;
    // The loser leaves the tower until the winner has moved: only one team can hold a place.
    placeTeam(server, loser, OUTSIDE);
  }
  placeTeam(server, winner, place);
  if (loser && !isOutside(oldPlace)) placeTeam(server, loser, oldPlace);
  sendTeams(server, loser ? [loser, winner] : [winner]);
}
