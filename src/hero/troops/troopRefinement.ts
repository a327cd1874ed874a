import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { report } from '../../engine/report';
import { CharData } from '../../player/CharData';
import type { ArmyClassData } from './ArmyClassData';
import { CAPS, refinementPrice } from './troopRules';

// Refinement gives a troop type new random values and skills, for items. The player can lock values and skills that
// must not change: each lock raises the price.

/** Value of `ArmyClassData.islock`. */
const OWNED = 1;

/** Star from which refinement is unlocked. */
export const REFINEMENT_STAR = 3;

/** Whether attack, defence, health, hit and critical have reached their highest values. */
export function fullValues({ patk, pdef, pmaxhp, mhit, mcrit, armyData }: ArmyClassData): boolean[] {
  return [patk, pdef, pmaxhp, mhit, mcrit].map((value, i) => value === Number(armyData[CAPS[i]]));
}

/** Whether the refinement tab has a red dot: the player has plenty of items, and a value can still rise. */
export function isCanUpRfresh(troop: ArmyClassData): boolean {
  if (!isOpen(FunctionManageIdx.HOME_CAMP_REFREMENT) || troop.star < REFINEMENT_STAR) return false;
  if (!troop.skills) {
    report(`${troop.id} from lack data erro`);
    return false;
  }
  const isOwned = troop.islock === OWNED;
  const canValueRise = fullValues(troop).includes(false);
  const isLevelReached = CharData.lv > GameDataConfig.ARMY_REFRESH_MIN_LEVEL;
  const isWorthRefining = isOwned && canValueRise && isLevelReached;
  if (!isWorthRefining) return false;
  const items = CharData.getResValue(GameDataConfig.ARMY_XILIAN_ITEM);
  const hasPlenty = items > GameDataConfig.ARMY_REFRESH_RED;
  const canPay = items >= refinementPrice(lockCountOf(troop));
  return hasPlenty && canPay;
}

/** Number of values and skills that the player has locked, so that a refinement does not change them. */
function lockCountOf(troop: ArmyClassData): number {
  // "1,0,…" with 1 for a locked entry.
  const locksOf = (key: string) => (GameLocalStorage.getItem(key + troop.id) ?? '').split(',');
  return [...locksOf('army'), ...locksOf('armyskill')].filter((lock) => Number(lock)).length;
}

export function rememberXL(_troop: ArmyClassData, ...locks: boolean[]): string {
  return setlockSkill(locks.flat());
}

/** Text under which locks are stored on the device: "1,0,…" with 1 for a locked entry. */
export function setlockSkill(locks: readonly boolean[]): string {
  return locks.map(Number).join(',');
}

/** Reads locks from a stored text that was split at ",". Also changes `list`. */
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
