import { FunctionManage } from '../core/FunctionManage';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { buildingName } from '../core/names';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { PropertySLogic } from '../player/PropertySLogic';
import { Obstacle } from './rules';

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

const {
  BUILD_UPLEVEL_NEED_JIAN_ZHU: BUILDING,
  BUILD_UPLEVEL_NEED_PLAYER_LEVEL: PLAYER,
  BUILD_UPLEVEL_NEED_FUN_ID: FUNCTION,
  BUILD_UPLEVEL_NEED_ITEM: ITEM,
} = D;

/**
 * Conditions for a level of a building: buildings and player level first, then resources. Amounts include the player's
 * bonuses, as on the server.
 */
export function conditionsOf(landId: number, buildId: number, level: number, levelOf: LevelOf): BuildCondition[] {
  const row = TemplateReader.getBuildLevelById(buildId, level);
  if (!row) return [];
  const result: BuildCondition[] = [];
  const add = (type: number, id: number, need_value: number, value: number, buildName?: string) =>
    result.push({ type, id, need_value, value, ok: value >= need_value, buildName });
  for (const [kind, what, wanted] of entries(row.unlock)) {
    if (kind === BUILDING) add(BUILDING, what, wanted, levelOf(what), buildingName(what));
    else if (kind === PLAYER) add(PLAYER, 0, what, CharData.lv);
    else if (kind === FUNCTION) add(PLAYER, 0, openingLevel(what, buildId, level), CharData.lv);
  }
  for (const [type, item, amount] of entries(row.cost)) {
    if (type !== D.COST_TYPE_ITEM) continue;
    const usual = level > 1 ? amount : PropertySLogic.getCreateBuildAttr(buildId, item, amount);
    add(ITEM, item, PropertySLogic.getBuildAttr(landId, item, usual), CharData.getResValue(item));
  }
  return result;
}

function openingLevel(functionId: number, buildId: number, level: number): number {
  return buildId === D.BUILD_ID_BARRACK && level > 1
    ? FunctionManage.inst.getOpenLVByTem(functionId)
    : FunctionManage.inst.getOpenLV(functionId);
}

const entries = (text: unknown) => splitList(text).map((entry) => entry.split(':').map(Number));

const OBSTACLES: Record<number, Obstacle> = {
  [ITEM]: Obstacle.RESOURCES,
  [BUILDING]: Obstacle.BUILDING,
  [PLAYER]: Obstacle.PLAYER_LEVEL,
};

/** The most serious obstacle among the conditions. An empty list means that the building has its top level. */
export function obstacleOf(conditions: readonly BuildCondition[]): Obstacle {
  if (!conditions.length) return Obstacle.TOP_LEVEL;
  return Math.max(...conditions.map(({ ok, type }) => (ok ? Obstacle.NONE : (OBSTACLES[type] ?? Obstacle.NONE))));
}
