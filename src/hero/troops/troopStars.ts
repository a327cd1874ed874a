import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { SoulsFor } from '../heroes/heroSouls';
import { LAST_AWAKENING_STEP } from '../heroes/rules';
import type { ArmyClassData } from './ArmyClassData';
import { getFragmentNum } from './troopActivation';
import { columnText } from '../../core/columnText';

// What the next star of a troop type costs. Stars above `HERO_WITHOUT_UPSKILL` awaken the skills of the troops, and need
// nine awakening steps each.

type Id = number | string;
type StarRow = RowOf<typeof TemplateReader.ARMYSTAR>;

/** Whether a troop type has a red dot because it can gain a star. */
export function isCanUpStar(troop: ArmyClassData): boolean {
  return isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR) && troop.uid > 0 && getRedPoiforStar(troop.star, troop);
}

/** Whether the player can pay for the star after `star`. */
export function getRedPoiforStar(star: number, troop: ArmyClassData, mode = 0): boolean {
  if (mode !== 0 || star >= GameDataConfig.HERO_STAR || !troop.armyData.id) return false;
  const cost = columnText(starRow(star + 1), `cost${troop.quality}`);
  // From star `HERO_WITHOUT_UPSKILL` on, the cost also contains an item.
  const costEntries = troop.star >= GameDataConfig.HERO_WITHOUT_UPSKILL ? 2 : 1;
  const hasFragments = () => getFragmentNum(troop.armyData) >= getNumByStar(star, troop);
  return canPay(cost, costEntries) && hasFragments();
}

/**
 * Whether the player can continue the awakening of a troop type now. From star `HERO_WITHOUT_UPSKILL` on, each further
 * star needs nine awakening steps first.
 */
export function getRedJXforStar(troop: ArmyClassData): boolean {
  const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
  const isAwakening = troop.star >= HERO_WITHOUT_UPSKILL && troop.star < HERO_STAR;
  if (!isAwakening || !isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR)) return false;
  // Steps have the ids 100 × star + 1 to 9.
  const hasAllSteps = troop.wakeSite === 100 * troop.star + LAST_AWAKENING_STEP;
  if (hasAllSteps) return getRedPoiforStar(troop.star, troop);
  return canPay(TemplateReader.getTemplateById(TemplateReader.ARMY_WAKE, nextAwakeningStep(troop))?.cost, 1);
}

/** Id of the next awakening step of a troop type. The steps of a star have the ids 100 × star + 1 to 9. */
function nextAwakeningStep({ star, wakeSite }: ArmyClassData): number {
  // The first step comes with the star itself.
  const reachedStep = wakeSite || 100 * star + 1;
  const isLastStep = reachedStep % 10 === LAST_AWAKENING_STEP;
  if (!isLastStep) return reachedStep + 1;
  const highestStarWithSteps = GameDataConfig.HERO_STAR - 1;
  return 100 * Math.min(star + 1, highestStarWithSteps) + 1;
}

/** Number of fragments in a star's table row. Troop types of a higher quality have other numbers. */
export function getArmySoulNum(troop: object, star: object | undefined, kind = SoulsFor.REACHING_STAR): number {
  const quality = Number((troop as { quality?: Id }).quality ?? GameDataConfig.AANDH_DEFUALT);
  const { count, active, backNum } = (star ?? {}) as Partial<StarRow>;
  // "number,number,…": the first one is for the lowest quality.
  const numbers = ([count, active, backNum][kind] ?? '').split(',');
  return Number(numbers[quality - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0;
}

/** Number of fragments that the star after `star` costs. */
export function getNumByStar(star: number, troop: ArmyClassData): number {
  return getArmySoulNum(troop, starRow(star + 1));
}

/** Attributes of a star: flat values under the attribute's key, shares in ten-thousandths under the key with "per". */
export function getPropByStar(star: number): Record<string, number> | 0 {
  if (star < 1 || star > GameDataConfig.ARMY_STAR) return 0;
  const attributes: Record<string, number> = {};
  for (const key of SysGameConfig.GAMWE_ATTRIBUTES_TOTAL) attributes[key] = attributes[`${key}per`] = 0;
  const row = TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star);
  for (const [key, [share, flat]] of Object.entries(ComFunConfig.StringToObj(row?.prop ?? ''))) {
    attributes[key] = flat;
    attributes[`${key}per`] = share;
  }
  return attributes;
}

export function starRow(star: number): StarRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}
