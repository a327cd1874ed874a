import { FunctionManage } from '../core/FunctionManage';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { buildingName } from '../core/names';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { Obstacle, ConditionKind } from './rules';
import { BuildingId } from './BuildingId';

/** A condition for a level of a building. */
export interface BuildCondition {
  type: number;
  /** Id of the required building or resource; 0 for the player level. */
  id: number;
  need_value: number;
  value: number;
  ok: boolean;
  buildName?: string;
}

type LevelOf = (buildId: number) => number;

/**
 * Conditions for a level of a building: buildings and player level first, then resources. Amounts include the player's
 * bonuses, as on the server.
 */
export function conditionsOf(landId: number, buildId: number, level: number, levelOf: LevelOf): BuildCondition[] {
  const row = TemplateReader.getBuildLevelById(buildId, level);
  if (!row) return [];
  // `unlock` has the form "1:building:level", "2:player level" or "3:function of the game".
  const unlocking = entries(row.unlock).flatMap(([kind, what, buildingLevel]) => {
    if (kind === ConditionKind.BUILDING)
      return [condition(kind, what, buildingLevel, levelOf(what), buildingName(what))];
    if (kind === ConditionKind.PLAYER_LEVEL) return [condition(kind, 0, what, CharData.lv)];
    if (kind !== ConditionKind.FUNCTION) return [];
    // A function opens at a player level, so the player sees a condition for his level.
    return [condition(ConditionKind.PLAYER_LEVEL, 0, openingLevel(what, buildId, level), CharData.lv)];
  });
  // `cost` has the form "type:resource:amount".
  const resources = entries(row.cost)
    .filter(([type]) => type === D.COST_TYPE_ITEM)
    .map(([, resource, usualAmount]) => {
      const isNewBuilding = level <= 1;
      const amount = isNewBuilding ? PropertySLogic.getCreateBuildAttr(buildId, resource, usualAmount) : usualAmount;
      const needed = PropertySLogic.getBuildAttr(landId, resource, amount);
      return condition(ConditionKind.RESOURCE, resource, needed, CharData.getResValue(resource));
    });
  return [...unlocking, ...resources];
}

/** A condition that is met if the player has at least `need_value`. */
function condition(type: number, id: number, need_value: number, value: number, buildName?: string): BuildCondition {
  return { type, id, need_value, value, ok: value >= need_value, buildName };
}

/**
 * Player level at which a function of the game opens. Some players get a function earlier, but that does not help them
 * with the higher levels of the barracks.
 */
function openingLevel(functionId: number, buildId: number, level: number): number {
  return buildId === BuildingId.BARRACKS && level > 1
    ? FunctionManage.inst.getOpenLVByTem(functionId)
    : FunctionManage.inst.getOpenLV(functionId);
}

/** The numbers of each entry in a list such as "3:10003:200,3:10004:200". */
const entries = (text: unknown) => splitList(text).map((entry) => entry.split(':').map(Number));

const OBSTACLES: Record<number, Obstacle> = {
  [ConditionKind.RESOURCE]: Obstacle.RESOURCES,
  [ConditionKind.BUILDING]: Obstacle.BUILDING,
  [ConditionKind.PLAYER_LEVEL]: Obstacle.PLAYER_LEVEL,
};

/** The most serious obstacle among the conditions. An empty list means that the building has its top level. */
export function obstacleOf(conditions: readonly BuildCondition[]): Obstacle {
  if (!conditions.length) return Obstacle.TOP_LEVEL;
  return Math.max(...conditions.map(({ ok, type }) => (ok ? Obstacle.NONE : (OBSTACLES[type] ?? Obstacle.NONE))));
}
