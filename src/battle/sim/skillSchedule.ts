import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleSkillData } from './BattleSkillData';
import { BattleSkillConfig } from './BattleSkillConfig';
import { BattleTemplate } from './BattleTemplate';
import type { BattleUnitData } from './BattleUnitData';
import { PreActionScript } from './PreActionScript';
import { SkillPlayData } from './SkillPlayData';
import type { SkillProcData } from './SkillProcData';

// When the hits of a skill land, and how strong they are.

const { UNIT_TYPE_MOUNT, SKILL_PERCENT_D } = BattleConfig;
const When = BattleSkillConfig;

/** When `preAction` computes the multiplier of a skill's hits: the first parameter of `preParam`. */
enum MultiplierOf {
  EACH_TARGET = 1,
  THE_CAST,
}

/**
 * Schedules the hits of one skill of a cast: one for each target, with its delay and its multiplier. Their action
 * runs only when they land.
 */
export function doSkillPreEff(cast: SkillProcData, selected: BattleUnitData[], skill: BattleSkillData): void {
  const { battleData: battle, unit } = cast;
  const chargeMs = unit.type === UNIT_TYPE_MOUNT ? chargeTime(battle, unit, selected) : 0;
  const multiplierOf = multiplierKind(skill);
  const castMultiplier = multiplierOf === MultiplierOf.THE_CAST ? computeMultiplier(cast, skill) : 1;
  // The caster itself gets the marks that a skill adds: one for each selected target.
  const addsMarks = skill.action === When.ACTION_ADDMARK;
  const targets = addsMarks ? [unit] : selected;
  const hits = dependsOnOtherHits(skill) ? (cast.subActionArr ??= []) : cast.actionArr;
  for (const target of targets) {
    const hit = SkillPlayData.create(unit, target, skill);
    if (multiplierOf === MultiplierOf.EACH_TARGET) hit.skillAdd = computeMultiplier(cast, skill, target);
    else hit.skillAdd = addsMarks ? selected.length : castMultiplier;
    setDelay(hit, chargeMs);
    if (skill.addSkill) addBonus(hit, skill.addSkill);
    hits.push(hit);
  }
}

/** Whether a skill computes a multiplier for the whole cast or for each target. Most skills have none. */
function multiplierKind({ preAction, preParamArr }: BattleSkillData): MultiplierOf | undefined {
  return BattleTemplate.isNull(preAction) ? undefined : Number(preParamArr[0]);
}

/** Computes the multiplier for the hits of a skill, such as 1.25 for five living heroes. */
function computeMultiplier(
  { battleData: battle, unit }: SkillProcData,
  { preAction, preParamArr }: BattleSkillData,
  target?: BattleUnitData,
): number {
  return PreActionScript.doScript(preAction, preParamArr, battle, unit, target) ?? 1;
}

/** Whether a minor skill deals a share of the damage of the cast's other hits. Its own hits then come last. */
function dependsOnOtherHits({ main, action }: BattleSkillData): boolean {
  return !main && (action === When.ACTION_COPYDMG || action === When.ACTION_CHANGEHP_DMG);
}

/** Sets when a hit lands, or when its projectile is fired. The hits of a mount land when it has reached a target. */
function setDelay(hit: SkillPlayData, chargeMs: number): void {
  const { organizer, skill } = hit;
  const timing = skill.skActionData;
  if (organizer.type === UNIT_TYPE_MOUNT) hit.delayTime = BattleConfig.HORSE_HURT_TIME + chargeMs;
  else if (skill.hasProjectile && timing?.bulletCfgArr) {
    hit.isbullet = true;
    hit.delayTime = timing.bulletDelay;
    hit.bulletspd = timing.bulletSpeed;
  } else hit.delayTime = timing?.hitDelay ?? 0;
}

/** A bonus skill strengthens hits on targets that have a certain buff. */
function addBonus(hit: SkillPlayData, bonus: BattleSkillData): void {
  const [neededBuff] = bonus.objParamArr;
  if (!hit.target.isHadBuffByKey(String(neededBuff))) return;
  const [, addedRate] = bonus.actParamArr;
  hit.skillAdd += Number(addedRate) / SKILL_PERCENT_D;
  hit.bonus = bonus;
}

/** Time in ms until a charging mount passes its nearest target, at most a second. */
function chargeTime(battle: BattleData, mount: BattleUnitData, targets: readonly BattleUnitData[]): number {
  const { mountOffset: chargeDirection } = battle;
  const [right, down] = chargeDirection;
  // A vertical path has no slope.
  const slope = right === 0 ? undefined : down / right;
  let shortestMs = 1000;
  for (const target of targets) {
    // The mount passes a target at the point of its path that is nearest to the target.
    const [passX, passY] = BattleFormula.getCrossPoint(mount.x, mount.y, slope, target.x, target.y);
    const distance = BattleFormula.calcDistance(mount.x, mount.y, passX, passY);
    const chargeMs = Math.ceil((distance / mount.spd) * 1000);
    shortestMs = Math.min(shortestMs, chargeMs);
  }
  return shortestMs;
}
