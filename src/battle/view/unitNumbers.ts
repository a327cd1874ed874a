import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BuffPlayData } from '../sim/BuffPlayData';
import type { SkillPlayData } from '../sim/SkillPlayData';
import { type BattleAniBase } from './BattleAniBase';
import type { BattleStage } from './BattleStage';
import { BattleText } from './BattleText';
import { BattleTextPlay } from './BattleTextPlay';
import { isOnLeft } from './sides';
import { BattleConfig } from '../sim/BattleConfig';

// The numbers over units when a hit or a buff changes their hit points.

/** Kind of the number over a unit whose hit points a hit has changed by `change`. */
export function numberKindOf({ dodge, crit }: SkillPlayData, change: number, unit: BattleUnitData): number {
  if (dodge) return BattleText.TEXT_NUM_DODGE;
  if (crit) return isOnLeft(unit.isAtt) ? BattleText.TEXT_NUM_CRIT : BattleText.TEXT_NUM_CRIT_ENEMY;
  return change > 0 ? BattleText.TEXT_NUM_RECOVER : damageKindOf(unit);
}

/** Losses of the player's side are red, those of the enemy white. */
const damageKindOf = ({ isAtt }: BattleUnitData): number =>
  isOnLeft(isAtt) ? BattleText.TEXT_NUM_DAMAGE_ME : BattleText.TEXT_NUM_DAMAGE;

/** Shows the hit points that a buff costs or gives, the damage that a shield has absorbed, and prevented damage. */
export function playBuffNumbers(
  stage: BattleStage,
  ani: BattleAniBase,
  key: string,
  prop: NonNullable<BuffPlayData['prop']>,
): void {
  const scale = textScale(ani.data!);
  const show = (kind: number, record: Record<string, number | undefined>) =>
    BattleTextPlay.play(stage, stage.effLayer, ani, BattleTextPlay.getBuffText(kind, record, null, scale));
  if (prop.hp) {
    // Damage by these buffs has its own colour.
    const ownKinds: Record<string, number> = {
      [BattleBuffConfig.BUFF_BLOOD]: BattleText.TEXT_NUM_BLOOD,
      [BattleBuffConfig.BUFF_FIRE]: BattleText.TEXT_NUM_FIRE,
      [BattleBuffConfig.BUFF_POISON]: BattleText.TEXT_NUM_POISON,
    };
    const usualKind = prop.hp > 0 ? BattleText.TEXT_NUM_RECOVER : damageKindOf(ani.data!);
    show(ownKinds[key] ?? usualKind, { hp: prop.hp });
  }
  if (prop.protect) show(BattleText.TEXT_NUM_PROTET, { protect: prop.protect });
  if (prop.nodmg) show(BattleText.TEXT_NUM_NODMG, { nodmg: prop.nodmg });
}

/** Numbers over soldiers are smaller than those over heroes. */
export const textScale = (unit: BattleUnitData): number => (unit.type === BattleConfig.UNIT_TYPE_HERO ? 1 : 0.8);
