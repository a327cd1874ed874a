import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import type { BuffPlayData } from './BuffPlayData';

/** States of a projectile */
export const BULLET_WAITING = 0;
export const BULLET_FLYING = 1;
export const BULLET_ARRIVED = 2;

/** One pending hit of a cast on one target. */
export class SkillPlayData {
  index: string;
  action: string;
  /** Multiplier of the hit's effect. */
  skillAdd = 1;
  /** Time in ms until the hit lands, or until its projectile is fired or arrives. */
  delayTime = 0;
  isbullet = false;
  buttlestate = BULLET_WAITING;
  /** Pixels per 100 ms. */
  bulletspd = 0;
  bulletflytime = 0;
  /**
   * Before the hit: the changes of hit points and morale that its action wants. After the hit: the changes that were
   * applied.
   */
  prop: { hp?: number; mp?: number } | undefined = undefined;
  /** The change of hit points before the target's buffs have modified it. */
  hurt1 = 0;
  /**
   * For hits that are applied after all other hits of the cast: the sum of the cast's hit point changes, and the number
   * of these late hits.
   */
  mainhurt = 0;
  hurtnum = 0;
  hitBuffPlayArr: BuffPlayData[] = [];
  delBuffPlayArr: BuffPlayData[] | undefined = undefined;
  addBuffPlayArr: BuffPlayData[] | undefined = undefined;
  summon: BattleUnitData | undefined = undefined;
  /** For the presentation: the bonus skill that strengthened this hit. */
  bonus: BattleSkillData | undefined = undefined;
  /** For the presentation: the position that a unit jumped to, or the unit that was summoned. */
  ext: { x?: number; y?: number; summonIndex?: BattleUnitData } | undefined = undefined;

  constructor(
    readonly organizer: BattleUnitData,
    readonly target: BattleUnitData,
    readonly skill: BattleSkillData,
    public dodge = false,
    public crit = false,
  ) {
    this.index = target.index;
    this.action = skill.action;
  }

  static create(
    organizer: BattleUnitData,
    target: BattleUnitData,
    skill: BattleSkillData,
    dodge = false,
    crit = false,
  ): SkillPlayData {
    return new SkillPlayData(organizer, target, skill, dodge, crit);
  }

  /** What the hit has done to buffs, in the order in which it is shown. */
  get buffChanges(): BuffPlayData[] {
    return [...(this.delBuffPlayArr ?? []), ...(this.addBuffPlayArr ?? []), ...this.hitBuffPlayArr];
  }
}
