import { BattleConfig } from './BattleConfig';
import { BattleLogic } from './BattleLogic';
import type { BattleData } from './BattleData';
import type { BattleSkillData } from './BattleSkillData';
import type { BattleUnitData } from './BattleUnitData';
import { BULLET_ARRIVED, BULLET_FLYING, BULLET_WAITING } from './SkillPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { TriggerExt } from './types';

const NOTHING_LANDS: readonly SkillPlayData[] = [];

/** One use of a skill in progress. */
export class SkillProcData {
  /** The units that caused the cast; shared with every other cast of the same event, and shortened in place by their selections. */
  trigger: BattleUnitData[] | undefined = undefined;
  ext: TriggerExt = undefined;
  /** What buffs add to this skill's damage. */
  buffAddRate = 0;
  buffAddValue = 0;
  actionArr: SkillPlayData[] = [];
  /** Hits that wait until all others have landed. */
  subActionArr: SkillPlayData[] | undefined = undefined;
  readyClean = false;
  hpchange = 0;
  hpchange_before_hitbuff = 0;
  /** Factor on every hp change of a connect skill. */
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

  /** Lets time pass; gives the hits that land now and the projectiles that leave now. */
  frameLoop(loops: number): readonly SkillPlayData[] {
    let released: SkillPlayData[] | undefined;
    const waiting = this.actionArr;
    let kept = 0;
    for (const hit of waiting) {
      const left = hit.delayTime - loops * BattleConfig.BATTLE_LOOP_TIME;
      if (left > 0 || hit.delayTime < 0) {
        hit.delayTime = left;
        waiting[kept++] = hit;
        continue;
      }
      (released ??= []).push(hit);
      if (!hit.isbullet) continue;
      if (hit.buttlestate === BULLET_WAITING) {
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
        waiting[kept++] = hit;
      } else hit.buttlestate = BULLET_ARRIVED;
    }
    waiting.length = kept;
    this.readyClean = kept === 0;
    return released ?? NOTHING_LANDS;
  }
}
