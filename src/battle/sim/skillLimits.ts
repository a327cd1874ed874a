import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import { BattleUtils } from './BattleUtils';
import type { BattleUnitData } from './BattleUnitData';
import type { SkillRow } from './types';

// Whether a type of battle allows a skill.

/** Value of the column `scene` for all battle types. */
const ALL_BATTLE_TYPES = '1';

const { FORMATION } = BattleTemplate.TABLES;

/** The part "side" in the rules of a battle type that exclude skills. */
enum LimitedSide {
  ATTACKER = '0',
  DEFENDER = '1',
  BOTH = '2',
}

/**
 * Whether a skill can be used in this type of battle. Its column `scene` names the types, or is "1" for all of them.
 */
export function isForBattleType(row: SkillRow, battleType: number): boolean {
  const scene = String(row.scene);
  return scene === ALL_BATTLE_TYPES || scene.includes(String(battleType));
}

/**
 * Whether the battle type excludes the skill. Its rules look like "side:2,action:callHero|…": a rule excludes the
 * skills for which all its parts are true, here the skills of both sides that summon units.
 */
export function isLimited(row: SkillRow, unit: BattleUnitData, battleType: number): boolean {
  const limits = BattleTemplate.getTemplateById(FORMATION, battleType)?.limitSkills;
  if (limits === undefined || limits === '') return false;
  return String(limits)
    .split('|')
    .some((rule) => {
      const parts = Object.entries(BattleUtils.paramStrToObj(rule));
      return parts.every(([key, value]) => isTrueFor(row, unit, key, value));
    });
}

/** Whether one part of a rule, such as "action:callHero", is true for a unit's skill. */
function isTrueFor(row: SkillRow, unit: BattleUnitData, key: string, value: string): boolean {
  switch (key) {
    case 'side':
      return value === LimitedSide.BOTH || value === (unit.isAtt ? LimitedSide.ATTACKER : LimitedSide.DEFENDER);
    case 'when':
      return String(row.when) === value;
    case 'judge':
      return String(row.judge) === value;
    case 'action':
      return String(row.action) === value;
    case 'buff':
      return row.action === BattleSkillConfig.ACTION_ADDBUFF && String(row.actParam).split(',')[0] === value;
    default:
      return true;
  }
}
