import { BattleFormula } from './BattleFormula';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import { BattleUtils } from './BattleUtils';
import type { Param, SkillRow } from './types';

/** The parameters of a skill at its level, as `BattleSkillData` keeps them. */
export interface SkillParameters {
  judageArr: string[];
  judgeParamArr: Param[][];
  obJudgeArr: string[];
  obJudgeParamArr: Param[][];
  preParamArr: Param[];
  actParamArr: Param[];
  objParamArr: Param[];
  objParam2Arr: Param[];
  postParamArr: Param[];
}

/**
 * Reads the parameters of a skill from its table row, and raises them to the skill's level.
 *
 * Actions and targets have one list of parameters, such as "0,12000,300". Conditions have one list for each of them:
 * with the conditions "rate|hpless", the parameters "30|50" mean a chance of 30 and less than 50 hit points. Level
 * steps are written "place:step": "2:150" adds 150 for each level to the second parameter.
 */
export function readSkillParameters(row: SkillRow, level: number): SkillParameters {
  const isAttributeChange = row.action === BattleSkillConfig.ACTION_CHANGEPROP;
  const actParamArr = BattleUtils.paramStrToArr(row.actParam, isAttributeChange ? '_' : ',');
  BattleFormula.lvadd(actParamArr, BattleUtils.paramStrToArr(row.lvparam), level, row.id);
  return {
    judageArr: namesOf(row.judge),
    judgeParamArr: readConditions(row.judgeParam, row.judgelvparam, level, row.id),
    obJudgeArr: namesOf(row.objudge),
    obJudgeParamArr: readConditions(row.objudgeparam, row.objudgeparamlv, level, row.id),
    preParamArr: BattleUtils.paramStrToArr(row.preParam),
    actParamArr,
    objParamArr: BattleUtils.paramStrToArr(row.objParam),
    objParam2Arr: BattleUtils.paramStrToArr(row.objParam2),
    postParamArr: BattleUtils.paramStrToArr(row.postParam),
  };
}

const namesOf = (conditions: unknown): string[] =>
  BattleTemplate.isNull(conditions) ? [] : String(conditions).split('|');

/** Reads the parameter lists of all conditions, which `steps` raises by the level: "1:50|2:10". */
function readConditions(text: unknown, steps: unknown, level: number, skillId: number): Param[][] {
  const paramLists: Param[][] = BattleUtils.paramStrToArr(text as string, '|', ',', true) as string[][];
  if (steps === undefined || steps === '') return paramLists;

  for (const [i, stepsOfCondition] of String(steps).split('|').entries()) {
    const params = paramLists[i];
    if (params)
      BattleFormula.lvadd(params, BattleUtils.paramStrToArr(stepsOfCondition, ',', ':', true), level, skillId);
  }
  return paramLists;
}
