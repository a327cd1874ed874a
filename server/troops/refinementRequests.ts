import { Text } from '../../src/core/texts';
import { clamp } from '../../src/engine/clamp';
import { locksOf } from '../../src/hero/troops/lockRules';
import { CAPS, refinementPrice } from '../../src/hero/troops/troopRules';
import { on } from '../core/handlers';
import { type Troop } from './troops';
import { need } from '../core/Refusal';
import { preferencesOf } from '../player/preferences';
import { ITEM, pay } from '../player/rewards';
import { existingRow } from '../core/tables';
import { freeSkills, slotSkills } from './troopSkills';
import { addRefinementExperience, refinedValues, refinementOf } from './refinement';
import { troopOf, sendTroops } from './troopRequests';

// Players refine troop types with whetstones: the values and skills that they have not locked change at random.

const REFINING_STAR = 3;

const WHETSTONE = 20621;

/**
 * Refines a troop type: changes the values in `unlocks`, and replaces the skills in all slots except those in
 * `skillIndex`, which are locked. Each locked value or skill makes the refinement dearer.
 */
on('ProtoBarracks_BarracksRefinementSoldierReq', ({ soldierId, unlocks, skillIndex }, context) => {
  const { player } = context;
  const troop = troopOf(context, soldierId);
  const skills = slotSkills(troop);
  const values = new Set(unlocks);
  const lockedSlots = new Set(skillIndex);
  const openSlots = [...skills.keys()].filter((slot) => !lockedSlots.has(slot + 1));
  need(troop.star >= REFINING_STAR && [...values].every((i) => CAPS[i]) && (values.size || openSlots.length));
  // The player may have set other locks on another device. They are listed for the values first, then for the slots.
  const savedLocks = locksOf(preferencesOf(player)[soldierId] ?? 0);
  const ignoresLock = [...values, ...openSlots.map((slot) => CAPS.length + slot)].some((i) => savedLocks[i]);
  need(!ignoresLock, Text.OTHER_LOCKS);
  const price = refinementPrice(CAPS.length - values.size + lockedSlots.size);
  pay(context, `${ITEM}:${WHETSTONE}:${price}`);
  refineValues(troop, values, refinementOf(player).level);
  replaceSkills(troop, skills, openSlots);
  addRefinementExperience(player, price);
  sendTroops(context, troop);
});

/**
 * Changes values of a troop type (by their indexes in `CAPS`) at random: mostly up, but sometimes a little down. A
 * higher refinement level of the player makes larger steps possible.
 */
function refineValues(troop: Troop, indexes: Iterable<number>, refinementLevel: number): void {
  // Parts of the highest possible value: at level 0, a value changes by -2 to +4 percent of it.
  const largestDecrease = 0.02;
  const range = 0.06 + 0.02 * refinementLevel;
  const current = refinedValues(troop);
  for (const i of indexes) {
    const highest = existingRow('ARMY', troop.id)[CAPS[i]];
    const lowest = Math.ceil(highest / 10);
    const change = Math.round((Math.random() * range - largestDecrease) * highest);
    troop.refined[i] = clamp(current[i] + change, lowest, highest);
  }
}

/** Puts new random skills into some slots of a troop type. `skills` are the present skills of all slots. */
function replaceSkills(troop: Troop, skills: number[], slots: readonly number[]): void {
  // Empty the slots first: a replaced skill may come back, also in another slot.
  for (const slot of slots) skills[slot] = 0;
  for (const slot of slots) {
    const possible = freeSkills(troop.id, skills);
    skills[slot] = possible[Math.floor(Math.random() * possible.length)];
  }
  troop.skills = skills;
}
