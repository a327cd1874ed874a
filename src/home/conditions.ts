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
  const conditions: BuildCondition[] = [];
  const add = (type: number, id: number, need_value: number, value: number, buildName?: string) =>
    conditions.push({ type, id, need_value, value, ok: value >= need_value, buildName });
  // `unlock` has the form "1:building:level", "2:player level" or "3:function of the game".
  for (const [kind, what, buildingLevel] of entries(row.unlock)) {
    if (kind === ConditionKind.BUILDING) add(kind, what, buildingLevel, levelOf(what), buildingName(what));
    else if (kind === ConditionKind.PLAYER_LEVEL) add(kind, 0, what, CharData.lv);
    // A function opens at a player level, so the player sees a condition for his level.
    else if (kind === ConditionKind.FUNCTION)
      add(ConditionKind.PLAYER_LEVEL, 0, openingLevel(what, buildId, level), CharData.lv);
  }
  for (const [type, item, amount] of entries(row.cost)) {
    if (type !== D.COST_TYPE_ITEM) continue;
    const isNewBuilding = level <= 1;
    const usual = isNewBuilding ? PropertySLogic.getCreateBuildAttr(buildId, item, amount) : amount;
    const needed = PropertySLogic.getBuildAttr(landId, item, usual);
    add(ConditionKind.RESOURCE, item, needed, CharData.getResValue(item));
  }
  return conditions;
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
