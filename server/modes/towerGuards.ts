import type { NpcTeam } from '../../src/battle/rules';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { defenderOf, placesOf, resonanceOf, teamRules } from '../../src/pve/tower/towerRules';
import type { GameServer } from '../core/GameServer';
import { setting, table } from '../core/tables';
import { lowestLayer, type Place, layerRow, occupantOf } from './towerTeams';

// The guards of the eternal tower, and the bonuses that all teams of a layer get.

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
