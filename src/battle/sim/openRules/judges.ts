import type { BattleData } from '../BattleData';
import { BattleFormula } from '../BattleFormula';
import type { BattleSkillData } from '../BattleSkillData';
import type { BattleUnitData } from '../BattleUnitData';
import type { Param, TriggerExt } from '../types';

/** Checks a condition of a skill. The optional arguments are missing when the condition filters the skill's targets. */
type SkillJudge = (
  params: readonly Param[] | undefined,
  battle: BattleData,
  unit: BattleUnitData,
  trigger?: readonly BattleUnitData[],
  target?: BattleUnitData,
  skill?: BattleSkillData,
  ext?: TriggerExt,
) => boolean;

const at = (params: readonly Param[] | undefined, place: number): number => Number(params?.[place]) || 0;

/**
 * The conditions in the skill tables, by name. Client and server must use the same version, otherwise their battle
 * results differ.
 */
export const SkillJudgeScript: ReadonlyMap<string, SkillJudge> = new Map<string, SkillJudge>(
  Object.entries({
    none: () => true,
    power: (_params, _battle, unit) => unit.mp >= unit.maxmp,
    atkDis: (_params, _battle, unit, _trigger, target) =>
      target !== undefined &&
      BattleFormula.isInAtkDis(
        BattleFormula.calcDistance(unit.x, unit.y, target.x, target.y),
        unit.atkDis,
        target.radius,
      ),
    /** True when the given number of seconds has passed since the last cast. */
    everysec: (params, _battle, _unit, _trigger, _target, skill) =>
      skill !== undefined && skill.timeCount >= 1000 * at(params, 0),
    /** True with a chance per 10000. */
    byrate: (params, battle) => BattleFormula.rateJudge(at(params, 0), battle.getRamdon()),
    /** True when the key of the buff that caused the event is among the parameters. */
    fallbuff: (params, _battle, _unit, _trigger, _target, _skill, ext) =>
      ext !== undefined && typeof ext === 'object' && 'key' in ext && (params ?? []).includes(ext.key),
  } satisfies Record<string, SkillJudge>),
);
