import { BattleBuffLogic } from './BattleBuffLogic';
import { BattleConfig } from './BattleConfig';
import type { BattleProcessControler } from './BattleProcessControler';
import { BattleSkillConfig } from './BattleSkillConfig';
import { SkillActionScript } from './SkillActionScript';
import type { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

// The hits of a skill, when they land.

const When = BattleSkillConfig;
/** Actions that revive a dead target or summon a unit at its place. */
const ACTIONS_ON_DEAD_UNITS: readonly string[] = [When.ACTION_REBIRTH, When.ACTION_CALLTEAMDEAD, When.ACTION_CALLHERO];

/**
 * Applies one hit. The skill's action computes the damage or the heal (`hit.prop`), the buffs of both units change
 * it, and then the target's hit points and morale change.
 */
export function doSkillEff(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): void {
  const isOnlyShown = !cast.unit.armyMain;
  const target = hit.target.mainData;
  if (isOnlyShown || (!target.alive && !ACTIONS_ON_DEAD_UNITS.includes(hit.action))) return;
  SkillActionScript.doScript(hit.action, controller, cast, hit);
  const moraleChange = moraleChangeOf(hit);
  const hpChange = hpChangeAfterBuffs(controller, cast, hit);
  changeHitPoints(controller, cast, hit, hpChange);
  changeMorale(controller, hit, moraleChange);
  addToSums(cast, hit, hpChange);
}

/** The change of morale that a hit causes: what its action wants, and some for damage by a main skill. */
function moraleChangeOf({ prop, skill }: SkillPlayData): number {
  const isDamage = (prop?.hp ?? 0) < 0;
  const moraleForDamage = isDamage && skill.main ? BattleConfig.MoralePerHit : 0;
  return (prop?.mp ?? 0) + moraleForDamage;
}

/** The change of hit points that a hit causes: what its action wants, after the effects of both units' buffs. */
function hpChangeAfterBuffs(controller: BattleProcessControler, cast: SkillProcData, hit: SkillPlayData): number {
  const { battleData: battle, fallbuffeof: connectSkillFactor } = cast;
  const attacker = hit.organizer.mainData;
  const target = hit.target.mainData;
  let change = hit.prop?.hp ?? 0;
  if (change < 0) change = BattleBuffLogic.buffDealWhenAtk(controller, battle, cast, hit, change);
  change = BattleBuffLogic.buffDealWhenHpChange(controller, battle, attacker, target, hit.hitBuffPlayArr, hit, change);
  return change * connectSkillFactor;
}

/** Changes the target's hit points. The hit keeps the change that was applied, which is shown later. */
function changeHitPoints(
  controller: BattleProcessControler,
  { battleData: battle, skill }: SkillProcData,
  { prop: shownChanges, organizer: attacker, target, action }: SkillPlayData,
  change: number,
): void {
  if (change === 0) {
    const isUsedUpByBuffs = !!shownChanges?.hp;
    if (isUsedUpByBuffs) shownChanges.hp = 0;
    return;
  }
  const applied = controller.hpchange(battle, target.mainData, attacker.mainData, skill, change, action);
  if (shownChanges) shownChanges.hp = applied;
}

/** Changes the target's morale. The hit keeps the change that was applied. */
function changeMorale(controller: BattleProcessControler, { prop, target }: SkillPlayData, change: number): void {
  if (change === 0) return;
  const applied = controller.mpchange(change, target.mainData);
  if (prop) prop.mp = applied;
}

/** Adds a hit to the sums of its cast. The last hits of a cast deal a share of them, and connect skills show them. */
function addToSums(cast: SkillProcData, { skill, hurt1: changeBeforeBuffs }: SkillPlayData, hpChange: number): void {
  if (skill.main) skill.mainhurt += hpChange;
  cast.hpchange += hpChange;
  cast.hpchange_before_hitbuff += changeBeforeBuffs;
}
