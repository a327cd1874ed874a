import { BattleConfig } from './BattleConfig';
import { BattleLogic } from './BattleLogic';
import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { BULLET_ARRIVED, BULLET_FLYING, BULLET_WAITING, type SkillPlayData } from './SkillPlayData';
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

  /**
   * Advances the cast. Returns the hits that are due now. A hit with a projectile is due twice: when the projectile is
   * fired, and when it arrives.
   */
  frameLoop(loops: number): readonly SkillPlayData[] {
    const elapsedMs = loops * BattleConfig.BATTLE_LOOP_TIME;
    let dueHits: SkillPlayData[] | undefined;
    // Hits that still wait move to the front of the same list, which saves memory.
    const hits = this.actionArr;
    let waiting = 0;
    for (const hit of hits) {
      const isDue = countDown(hit, elapsedMs);
      if (isDue) (dueHits ??= []).push(hit);
      // A projectile that is fired now lands later.
      const stillWaits = !isDue || fireProjectile(hit);
      if (stillWaits) hits[waiting++] = hit;
    }
    hits.length = waiting;
    this.readyClean = waiting === 0;
    return dueHits ?? NO_HITS;
  }
}

/** Counts down the delay of a hit. Returns whether it has run out. A hit with a negative delay never lands. */
function countDown(hit: SkillPlayData, elapsedMs: number): boolean {
  const delayLeft = hit.delayTime - elapsedMs;
  const waits = delayLeft > 0 || hit.delayTime < 0;
  if (waits) hit.delayTime = delayLeft;
  return !waits;
}

/** Fires the projectile of a hit, if it has one. Returns false for a projectile that was fired earlier and arrives. */
function fireProjectile(hit: SkillPlayData): boolean {
  if (!hit.isbullet) return false;
  const wasFiredEarlier = hit.buttlestate !== BULLET_WAITING;
  if (wasFiredEarlier) hit.buttlestate = BULLET_ARRIVED;
  else fire(hit);
  return !wasFiredEarlier;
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
