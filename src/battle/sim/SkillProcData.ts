import { BattleConfig } from './BattleConfig';
import { BattleLogic } from './BattleLogic';
import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { BULLET_ARRIVED, BULLET_FLYING, BULLET_WAITING } from './SkillPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { TriggerExt } from './types';

const NO_HITS: readonly SkillPlayData[] = [];

/** A cast of a skill that is in progress. */
export class SkillProcData {
  /**
   * The units that triggered the cast. All casts of the same event share this list, and each target selection may
   * shorten it.
   */
  trigger: BattleUnitData[] | undefined = undefined;
  ext: TriggerExt = undefined;
  /** Bonuses from buffs to this skill's damage. */
  buffAddRate = 0;
  buffAddValue = 0;
  actionArr: SkillPlayData[] = [];
  /** Hits that depend on the damage of the cast's other hits, so they are applied last. */
  subActionArr: SkillPlayData[] | undefined = undefined;
  readyClean = false;
  hpchange = 0;
  hpchange_before_hitbuff = 0;
  /** Factor for all hit point changes of a connect skill (a reaction to a buff on an enemy). */
  fallbuffeof = 1;
  targetList: BattleUnitData[] | undefined = undefined;

  constructor(
    readonly battleData: BattleData,
    readonly unit: BattleUnitData,
    readonly skill: BattleSkillData,
  ) {}

  static create(battleData: BattleData, unit: BattleUnitData, skill: BattleSkillData): SkillProcData {
    return new SkillProcData(battleData, unit, skill);
  }

  /** Advances the cast. Returns the hits that land now and the projectiles that are fired now. */
  frameLoop(loops: number): readonly SkillPlayData[] {
    let released: SkillPlayData[] | undefined;
    const waiting = this.actionArr;
    let kept = 0;
    for (const hit of waiting) {
      const delayLeft = hit.delayTime - loops * BattleConfig.BATTLE_LOOP_TIME;
      const neverLands = hit.delayTime < 0;
      if (delayLeft > 0 || neverLands) {
        hit.delayTime = delayLeft;
        // Hits that still wait move to the front of the same list, which saves memory.
        waiting[kept++] = hit;
        continue;
      }
      (released ??= []).push(hit);
      const isFiredNow = hit.isbullet && hit.buttlestate === BULLET_WAITING;
      if (isFiredNow) {
        // The hit waits once more, until its projectile arrives.
        fire(hit);
        waiting[kept++] = hit;
      } else if (hit.isbullet) hit.buttlestate = BULLET_ARRIVED;
    }
    waiting.length = kept;
    this.readyClean = kept === 0;
    return released ?? NO_HITS;
  }
}

/** Fires the projectile of a hit, which lands when the projectile has reached the target. */
function fire(hit: SkillPlayData): void {
  const { organizer, target } = hit;
  hit.bulletflytime = BattleLogic.getBullteFlyParams(
    organizer.x,
    organizer.y,
    target.x,
    target.y,
    organizer.dir,
    organizer.width_half,
    organizer.height,
    target.height,
    hit.bulletspd,
  );
  hit.delayTime = hit.bulletflytime;
  hit.buttlestate = BULLET_FLYING;
}
