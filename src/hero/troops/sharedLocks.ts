import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { TemplateReader } from '../../core/TemplateReader';
import { changeLocks, changesOf, locksOf, SKILL_SLOTS } from './lockRules';
import { aryToBool, setlockSkill } from './troopRefinement';
import { CAPS } from './troopRules';
import { ServerConfiguration } from '../../player/ServerConfiguration';

const keyOf = (troop: number) => `armylocks${troop}`;
/**
 * The refinement locks of a troop type as stored on this device, and as last received from the server. `lockRules`
 * explains the numbers.
 */
const deviceLocks = (troop: number) => Number(GameLocalStorage.getItem(keyOf(troop)) ?? 0);
const serverLocks = (troop: number) => ServerConfiguration.settingArray[troop] ?? 0;
/** Whether the player has changed the locks on this device, and the server has not confirmed it. */
const isUnconfirmed = (troop: number) =>
  deviceLocks(troop) !== serverLocks(troop) && changesOf(deviceLocks(troop)) >= changesOf(serverLocks(troop));
const troopTypes = () => TemplateReader.getTemplateArray(TemplateReader.ARMY).map(({ id }) => id);

/**
 * The locks that the refinement page has stored on this device: first those of the values, then those of the skills.
 */
export function readLocks(troop: number): boolean[] {
  const read = (key: string, count: number) => {
    const locks = aryToBool((GameLocalStorage.getItem(key + troop) ?? '').split(','));
    return Array.from({ length: count }, (_lock, i) => locks[i] ?? false);
  };
  return [...read('army', CAPS.length), ...read('armyskill', SKILL_SLOTS)];
}

/** Stores the locks and sends them to the server if they have changed. */
export function shareLocks(troop: number, locks: readonly boolean[]): void {
  const before = deviceLocks(troop);
  if (String(locks) === String(locksOf(before))) return;
  GameLocalStorage.setItem(keyOf(troop), changeLocks(before, locks));
  repeatLocks(troop);
}

/** Sends locks again that the server has not confirmed, because a lost connection may have lost the message. */
export function repeatLocks(troop: number): void {
  if (isUnconfirmed(troop)) ServerConfiguration.setSystemConfiguationReq(troop, deviceLocks(troop));
}

/** Takes over newer locks from the server: the player has changed them on another device. */
export function takeNewerLocks(): void {
  const changedTroops = troopTypes().filter((troop) => takeLocksOf(troop));
  if (changedTroops.length) GameEventManager.event(GameEventType.CAMP_HERO_UPDATA);
}

/**
 * Takes over the server's locks of a troop type, unless the player has set newer ones on this device. Returns whether
 * the refinement page must show other locks now.
 */
function takeLocksOf(troop: number): boolean {
  const hasNewerLocks = isUnconfirmed(troop);
  if (hasNewerLocks) return false;
  const locksBefore = readLocks(troop);
  const hasAnyLocks = !!serverLocks(troop) || locksBefore.includes(true);
  if (!hasAnyLocks) return false;
  // If this device has never sent any locks, the player may have set some here before the server stored locks: adds
  // them.
  const hasNeverSent = !deviceLocks(troop);
  const newLocks = locksOf(serverLocks(troop)).map((isLocked, i) => isLocked || (hasNeverSent && locksBefore[i]));
  // The server's locks count as confirmed.
  GameLocalStorage.setItem(keyOf(troop), serverLocks(troop));
  // The refinement page reads the locks here.
  GameLocalStorage.setItem(`army${troop}`, setlockSkill(newLocks.slice(0, CAPS.length)));
  GameLocalStorage.setItem(`armyskill${troop}`, setlockSkill(newLocks.slice(CAPS.length)));
  // Sends the locks that the server did not have.
  shareLocks(troop, newLocks);
  return String(newLocks) !== String(locksBefore);
}

/**
 * Called when the server has sent all settings: sends the locks that the server has missed, then takes over newer ones.
 */
export function compareLocks(): void {
  troopTypes().forEach(repeatLocks);
  takeNewerLocks();
}
