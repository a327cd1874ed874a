import { ComFunConfig } from '../../core/ComFunConfig';
import { canPay } from '../../core/costs';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { LAST_AWAKENING_STEP } from '../heroes/rules';
import type { ArmyClassData } from './ArmyClassData';
import { getCamp } from './ownTroops';
import { getFragmentNum } from './troopActivation';

type Id = number | string;
type StarRow = RowOf<typeof TemplateReader.ARMYSTAR>;

export function isCanUpStar(troop: ArmyClassData): boolean {
  return isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR) && troop.uid > 0 && getRedPoiforStar(troop.star, troop);
}

/** Whether the player can pay for the star after `star`. */
export function getRedPoiforStar(star: number, troop: ArmyClassData, mode = 0): boolean {
  if (mode !== 0 || star >= GameDataConfig.HERO_STAR || !troop.armyData.id) return false;
  const row = starRow(star + 1) as Record<string, unknown> | undefined;
  return (
    canPay(row?.[`cost${troop.quality}`], troop.star >= GameDataConfig.HERO_WITHOUT_UPSKILL ? 2 : 1) &&
    getNumByStar(star, troop) <= getFragmentNum(troop.armyData)
  );
}

/** Whether the player can pay for the next step of awakening. */
export function getRedJXforStar(troop: ArmyClassData): boolean {
  const { HERO_STAR, HERO_WITHOUT_UPSKILL } = GameDataConfig;
  if (troop.star >= HERO_STAR || troop.star < HERO_WITHOUT_UPSKILL || !isOpen(FunctionManageIdx.HOME_CAMP_UPSTAR))
    return false;
  if (troop.wakeSite === 100 * troop.star + LAST_AWAKENING_STEP) return getRedPoiforStar(troop.star, troop);
  const site = troop.wakeSite || 100 * troop.star + 1;
  const next = site % 10 === LAST_AWAKENING_STEP ? 100 * Math.min(troop.star + 1, HERO_STAR - 1) + 1 : site + 1;
  return canPay(TemplateReader.getTemplateById(TemplateReader.ARMY_WAKE, next)?.cost, 1);
}

/**
 * Number of fragments in a star's table row. `kind`: 0 to reach the star, 1 to activate the troop type, 2 returned for
 * a duplicate.
 */
export function getArmySoulNum(troop: object, star: object | undefined, kind = 0): number {
  const quality = Number((troop as { quality?: Id }).quality ?? GameDataConfig.AANDH_DEFUALT);
  const { count, active, backNum } = (star ?? {}) as Partial<StarRow>;
  return Number(([count, active, backNum][kind] ?? '').split(',')[quality - GameDataConfig.AANDH_DEFUALT] ?? 0) || 0;
}

export function getNumByStar(star: number, troop: ArmyClassData): number {
  return getArmySoulNum(troop, starRow(star + 1));
}

/** The next skill that awakens: its slot (`mode` 0) or the star that awakens it (`mode` 1); -1 for none. */
export function getNextJXSite(star: number, mode = 0): number {
  if (star < GameDataConfig.HERO_WITHOUT_UPSKILL) return -1;
  const slotOf = (at: number) => Number(starRow(at)?.upslotnum ?? 0);
  for (let at = star; at <= GameDataConfig.HERO_STAR; at++) {
    const next = slotOf(at + 1);
    if (next && next !== slotOf(at)) return mode === 0 ? next - 1 : Math.min(at + 1, GameDataConfig.HERO_STAR);
  }
  return -1;
}

/** The next star that unlocks a skill slot, 0 for none. */
export function getNextStar(star: number): number {
  return slotStars().find((row) => row.id > star)?.id ?? 0;
}

/** The star that unlocks a skill slot. */
export function getTipsByIndex(slot: number): number {
  return slotStars().find((row) => row.slotnum >= slot)?.id ?? 0;
}

/** Ids of the normal attack and of the skill in each slot. */
export function getSkill(armyId: Id): number[] {
  const troop = getCamp(armyId);
  if (!troop) return [];
  return troop.skills.length ? troop.skills : [Number(troop.armyData.sk)];
}

/** Attributes of a star: flat values under the attribute's key, shares in ten-thousandths under the key with "per". */
export function getPropByStar(star: number): Record<string, number> | 0 {
  if (star < 1 || star > GameDataConfig.ARMY_STAR) return 0;
  const totals: Record<string, number> = {};
  for (const key of SysGameConfig.GAMWE_ATTRIBUTES_TOTAL) totals[key] = totals[`${key}per`] = 0;
  for (const [key, [share, flat]] of Object.entries(
    ComFunConfig.StringToObj(TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star)?.prop ?? ''),
  )) {
    totals[key] = flat;
    totals[`${key}per`] = share;
  }
  return totals;
}

function starRow(star: number): StarRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, Math.min(star, GameDataConfig.HERO_STAR));
}

/** Table rows of the stars that unlock one more skill slot. */
function slotStars(): StarRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.ARMYSTAR).filter(
    (row, i, all) => row.slotnum > (all[i - 1]?.slotnum ?? 0),
  );
}
