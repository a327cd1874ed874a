import { placesOf, RESERVE, defenderOf, resonanceOf, teamRules } from '../../src/pve/tower/towerRules';
import type { Report } from '../contests/climber';
import type { GameServer } from '../core/GameServer';
import { existingPlayer, type Player } from '../core/Player';
import { row, table, setting } from '../core/tables';
import type { NpcTeam } from '../../src/battle/rules';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';

// The places of the eternal tower and the teams that hold them. Layer 1 is the top. A player has several teams
// (`eternalTowerOf`), each of which knows its place. The tower lists the team that holds each place (`towerOf`):
// "3_2": { uid: 12, index: 1 } means that the first team of player 12 is in layer 3, position 2.
//
// `towerMoves` changes both records when a team has won a place.

export interface Team {
  heroes: string;
  layer: number;
  position: number;
  /** Layer from which this team was first driven out since its owner last left the tower, 0 for none. */
  before: number;
}

interface TowerReport extends Report {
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
export const keyOf = ({ layer, position }: Place) => `${layer}_${position}`;
export const layerRow = (layer: number) => row('TOWER_FOREVER', layer);
export const lowestLayer = () => table('TOWER_FOREVER').size;
export const placesOfTower = (): Place[] =>
  [...table('TOWER_FOREVER').values()].flatMap((template) =>
    Array.from({ length: placesOf(template) }, (_, i) => ({ layer: template.id, position: i + 1 })),
  );

/** Where teams are that hold no place of the tower. */
export const OUTSIDE: Place = { layer: RESERVE, position: 0 };
export const isOutside = ({ layer }: Place): boolean => layer === RESERVE;

/** A team that has no place in the tower yet. */
export const newTeam = (heroes: string): Team => ({ heroes, ...OUTSIDE, before: 0 });

export const occupantOf = (server: GameServer, place: Place): Occupant | undefined =>
  towerOf(server).places[keyOf(place)];
export const teamOfOccupant = (server: GameServer, { uid, index }: Occupant): Team =>
  eternalTowerOf(existingPlayer(server, uid)).teams[index];

// Guards, who defend places without a team, and the bonuses that all teams of a layer get

/** The tower's own guards: power and level in the lowest layer, and the power added in each layer above. */
const GUARDS = { power: 210_000, perLayer: 34_000, level: 20 };

/** The tower's guards at a place that no player holds. They are stronger in higher layers. */
export function guardTeam(place: Place): NpcTeam {
  const height = heightOf(place.layer);
  return {
    stage: `tower${place.layer}-${place.position}`,
    level: GUARDS.level + height,
    power: GUARDS.power + GUARDS.perLayer * height,
    chief: guardOf(place).icon,
  };
}

export const guardOf = ({ layer, position }: Place) => defenderOf(layerRow(layer), position)!;

/** Number of layers below this one. */
export const heightOf = (layer: number) => lowestLayer() - layer;

/**
 * Attribute bonuses for all teams in a layer. The more of its teams have the same condition for their heroes, such as a
 * hero class, the higher the bonus for it.
 */
export function layerBonuses(server: GameServer, layer: number) {
  const conditions = Array.from({ length: placesOf(layerRow(layer)) }, (_, i) => {
    const place = { layer, position: i + 1 };
    const occupant = occupantOf(server, place);
    // The heroes of a player's team must meet the condition of the team's number.
    return occupant ? rules()[occupant.index - 1].condition : guardOf(place).condition;
  });
  const bonusRows = [...table('TOWER_FOREVER_BUFF').values()];
  return resonanceOf(conditions).flatMap(({ type: condition, num: teams }) =>
    readProps(bonusRows.find(({ type }) => type === condition)?.[`buff${teams as 1}`]),
  );
}

/** The player level that unlocks each team, and the condition that its heroes must meet, by team number. */
export const rules = () => teamRules(setting(Setting.TOWER_TEAMS));
