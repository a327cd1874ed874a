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
 * Conditions for a level of a building: buildings and player level first, then resources. The player's bonuses change
 * the needed amounts. `levelOf` returns the present level of another building.
 */
export function conditionsOf(landId: number, buildId: number, level: number, levelOf: LevelOf): BuildCondition[] {
  const row = TemplateReader.getBuildLevelById(buildId, level);
  if (!row) return [];
  const openingLevelOf = (functionId: number) => openingLevel(functionId, buildId, level);
  const unlocking = entries(row.unlock).flatMap((entry) => unlockCondition(entry, levelOf, openingLevelOf) ?? []);
  const neededAmount = (resource: number, usualAmount: number) => {
    const isNewBuilding = level <= 1;
    // New buildings have bonuses of their own.
    const amount = isNewBuilding ? PropertySLogic.getCreateBuildAttr(buildId, resource, usualAmount) : usualAmount;
    return PropertySLogic.getBuildAttr(landId, resource, amount);
  };
  // `cost` has the form "type:resource:amount,…".
  const resources = entries(row.cost)
    .filter(([type]) => type === D.COST_TYPE_ITEM)
    .map(([, resource, usualAmount]) => resourceCondition(resource, neededAmount(resource, usualAmount)));
  return [...unlocking, ...resources];
}

/**
 * Reads a condition from the column `unlock`: "1:building:level", "2:player level" or "3:function". A function of the
 * game opens at a player level, so the player sees a condition for his level.
 */
function unlockCondition(
  [kind, ...values]: number[],
  buildingLevelOf: LevelOf,
  openingLevelOf: (functionId: number) => number,
): BuildCondition | null {
  switch (kind) {
    case ConditionKind.BUILDING: {
      const [building, neededLevel] = values;
      return buildingCondition(building, neededLevel, buildingLevelOf(building));
    }
    case ConditionKind.PLAYER_LEVEL: {
      const [neededLevel] = values;
      return playerLevelCondition(neededLevel);
    }
    case ConditionKind.FUNCTION: {
      const [functionId] = values;
      return playerLevelCondition(openingLevelOf(functionId));
    }
    default:
      return null;
  }
}

function buildingCondition(id: number, need_value: number, value: number): BuildCondition {
  return { type: ConditionKind.BUILDING, id, need_value, value, ok: value >= need_value, buildName: buildingName(id) };
}

function playerLevelCondition(need_value: number): BuildCondition {
  const { lv: value } = CharData;
  return { type: ConditionKind.PLAYER_LEVEL, id: 0, need_value, value, ok: value >= need_value };
}

function resourceCondition(id: number, need_value: number): BuildCondition {
  const value = CharData.getResValue(id);
  return { type: ConditionKind.RESOURCE, id, need_value, value, ok: value >= need_value };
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
