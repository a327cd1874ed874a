import { GameLocalStorage } from '../../core/GameLocalStorage';
import { TemplateReader } from '../../core/TemplateReader';
import { PlayerHeadLogic } from '../../player/PlayerHeadLogic';
import { setlockSkill } from './troopRefinement';

const VALUES = 5;
const LOCKS = 9;
/**
 * Each device keeps the locks of a troop type, and the server one number for all of them: a bit for each lock, and above these how often
 * they have changed. So the greater number is the newer one.
 */
const CHANGE = 2 ** LOCKS;

const keyOf = (troop: number) => `armylocks${troop}`;
const known = (troop: number) => Number(GameLocalStorage.getItem(keyOf(troop)) ?? 0);

/** Tells the server of locks that have changed here. */
export function shareLocks(troop: number, locks: readonly boolean[]): void {
  const before = known(troop);
  const bits = locks.reduce((sum, lock, i) => sum + (lock ? 2 ** i : 0), 0);
  if (bits === before % CHANGE) return;
  const now = before - (before % CHANGE) + CHANGE + bits;
  GameLocalStorage.setItem(keyOf(troop), now);
  PlayerHeadLogic.setSystemConfiguationReq(troop, now);
}

/** The server has told what it keeps: newer locks come from another device, older ones have missed a change while the line was cut. */
export function compareLocks(): void {
  for (const { id } of TemplateReader.getTemplateArray(TemplateReader.ARMY)) {
    const here = known(id);
    const there = PlayerHeadLogic.settingArray[id] ?? 0;
    if (here > there) PlayerHeadLogic.setSystemConfiguationReq(id, here);
    if (here >= there) continue;
    const locks = Array.from({ length: LOCKS }, (_lock, i) => Math.floor(there / 2 ** i) % 2 === 1);
    GameLocalStorage.setItem(`army${id}`, setlockSkill(locks.slice(0, VALUES)));
    GameLocalStorage.setItem(`armyskill${id}`, setlockSkill(locks.slice(VALUES)));
    GameLocalStorage.setItem(keyOf(id), there);
  }
}
