import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import { CharData } from '../../player/CharData';
import type { ArmyClassData, ArmyRow } from './ArmyClassData';
import { CAPS, refinementPrice } from './troopRules';
import { getColorByGrade } from './troopTexts';

const GRADES = 6;

/** Star from which refinement is unlocked. */
export const REFINEMENT_STAR = 3;

/** Whether attack, defence, health, hit and critical have reached their highest values. */
export function fullValues({ patk, pdef, pmaxhp, mhit, mcrit, armyData }: ArmyClassData): boolean[] {
  return [patk, pdef, pmaxhp, mhit, mcrit].map((value, i) => value === Number(armyData[CAPS[i]]));
}

export function isCanUpRfresh(troop: ArmyClassData): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP_REFREMENT) || troop.star < REFINEMENT_STAR) return false;
  if (!troop.skills) {
    report(`${troop.id} from lack data erro`);
    return false;
  }
  const locks = ['army', 'armyskill']
    .flatMap((key) => (GameLocalStorage.getItem(key + troop.id) ?? '').split(','))
    .filter((lock) => Number(lock)).length;
  const held = CharData.getResValue(GameDataConfig.ARMY_XILIAN_ITEM);
  return (
    fullValues(troop).includes(false) &&
    held > GameDataConfig.ARMY_REFRESH_RED &&
    held >= refinementPrice(locks) &&
    CharData.lv > GameDataConfig.ARMY_REFRESH_MIN_LEVEL &&
    troop.islock === 1
  );
}

export function rememberXL(_troop: ArmyClassData, ...locks: boolean[]): string {
  return setlockSkill(locks.flat());
}

export function setlockSkill(locks: readonly boolean[]): string {
  return locks.map(Number).join(',');
}

export function aryToBool(list: unknown[]): boolean[] {
  list.forEach((entry, i) => (list[i] = !!Number(entry)));
  return list as boolean[];
}

export function refinementRows(): readonly RowOf<typeof TemplateReader.ARMYREFRESH>[] {
  return TemplateReader.getTemplateArray(TemplateReader.ARMYREFRESH);
}

export function getRefreshExp(level: number): number {
  return refinementRows()[level - 1]?.exp ?? 0;
}

/**
 * Highest value of an attribute, and the range of a grade at this refinement level. The range is given as shares of the
 * highest value.
 */
export function getRef(
  row: Partial<ArmyRow>,
  level: number,
  grade: number,
  attribute: number,
): [most: number, from: number, to: number] {
  const rows = refinementRows();
  const entries = (rows[Math.min(Math.max(level, 1), rows.length) - 1]?.value1 ?? '')
    .split(',')
    .map((entry) => entry.split(':').map(Number));
  const to = grade === GRADES - 1 ? entries[grade]?.[3] : entries[grade + 1]?.[2];
  return [Number(row[CAPS[attribute] ?? 'patk']), entries[grade]?.[2] ?? 0, to ?? 0];
}

export function getQulity(value: number, row: Partial<ArmyRow>, attribute: number, asGrade: true): number;
export function getQulity(
  value: number,
  row: Partial<ArmyRow>,
  attribute: number,
  asGrade?: false,
): [name: string, colour: number];
export function getQulity(
  value: number,
  row: Partial<ArmyRow>,
  attribute: number,
  asGrade = false,
): number | [string, number] {
  const share = value / (Number(row[CAPS[attribute] ?? 'patk']) || 1);
  const grade = Math.min(GRADES - 1, Math.max(0, Math.floor(share * GRADES)));
  return asGrade ? grade : getColorByGrade(grade)!;
}
