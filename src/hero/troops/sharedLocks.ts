import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { TemplateReader } from '../../core/TemplateReader';
import { PlayerHeadLogic } from '../../player/PlayerHeadLogic';
import { changeLocks, changesOf, locksOf, SKILL_SLOTS } from './lockRules';
import { aryToBool, setlockSkill } from './troopRefinement';
import { CAPS } from './troopRules';

const keyOf = (troop: number) => `armylocks${troop}`;
/** What this device knows, and what the server has told last. */
const known = (troop: number) => Number(GameLocalStorage.getItem(keyOf(troop)) ?? 0);
const told = (troop: number) => PlayerHeadLogic.settingArray[troop] ?? 0;
const isUnconfirmed = (troop: number) =>
  known(troop) !== told(troop) && changesOf(known(troop)) >= changesOf(told(troop));
const troopTypes = () => TemplateReader.getTemplateArray(TemplateReader.ARMY).map(({ id }) => id);

/** The locks that this device keeps: first those of the values, then those of the skills. */
export function readLocks(troop: number): boolean[] {
  const read = (key: string, count: number) => {
    const locks = aryToBool((GameLocalStorage.getItem(key + troop) ?? '').split(','));
    return Array.from({ length: count }, (_lock, i) => locks[i] ?? false);
  };
  return [...read('army', CAPS.length), ...read('armyskill', SKILL_SLOTS)];
}

/** Tells the server of locks that have changed here. */
export function shareLocks(troop: number, locks: readonly boolean[]): void {
  const before = known(troop);
  if (String(locks) === String(locksOf(before))) return;
  GameLocalStorage.setItem(keyOf(troop), changeLocks(before, locks));
  repeatLocks(troop);
}

/** What the server has not confirmed may be lost with the line. */
export function repeatLocks(troop: number): void {
  if (isUnconfirmed(troop)) PlayerHeadLogic.setSystemConfiguationReq(troop, known(troop));
}

/** The server has told what it keeps: newer locks come from another device. */
export function takeNewerLocks(): void {
  let isNew = false;
  for (const troop of troopTypes()) {
    const own = readLocks(troop);
    const newest = told(troop);
    if (isUnconfirmed(troop) || (!newest && !own.includes(true))) continue;
    // Those of a device that has never told any are from before the server kept them.
    const isFirst = !known(troop);
    const locks = locksOf(newest).map((lock, i) => lock || (isFirst && own[i]));
    GameLocalStorage.setItem(keyOf(troop), newest);
    GameLocalStorage.setItem(`army${troop}`, setlockSkill(locks.slice(0, CAPS.length)));
    GameLocalStorage.setItem(`armyskill${troop}`, setlockSkill(locks.slice(CAPS.length)));
    shareLocks(troop, locks);
    isNew ||= String(locks) !== String(own);
  }
  if (isNew) GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
}

/** The server has told all that it keeps: what it has missed goes first. */
export function compareLocks(): void {
  troopTypes().forEach(repeatLocks);
  takeNewerLocks();
}
