import { existingRow, row } from '../core/tables';
import { type Troop } from './troops';

// The skills of troop types. The stars of a type open slots for skills, and later awaken the skills in them. Refinement
// puts other skills into the slots.

/**
 * Skills that refinement may still put into a slot, if the other slots have `presentSkills`. No skill comes twice, and
 * the slots can have only a few skills of each tier. The table separates tiers by "|": skills "id,id|id,…", limits
 * "2|1|…".
 */
export function freeSkills(troopId: number, presentSkills: readonly number[]): number[] {
  const { sk1, SkNum } = existingRow('ARMY', troopId);
  const limits = SkNum.split('|').map(Number);
  return sk1.split('|').flatMap((tier, i) => {
    const skills = tier.split(',').map(Number);
    const free = skills.filter((skill) => !presentSkills.includes(skill));
    const presentCount = skills.length - free.length;
    const isMoreAllowed = presentCount < limits[i];
    return isMoreAllowed ? free : [];
  });
}

/**
 * Skills in the slots that the troop's stars have opened. Slots that were never refined have the rarest skills that are
 * in no other slot, beginning with the troop's own skill.
 */
export function slotSkills({ id, star, skills = [] }: Troop): number[] {
  const slots = [...skills];
  const openSlots = row('ARMYSTAR', star)?.slotnum ?? 0;
  while (slots.length < openSlots) {
    // The table begins with the most common skills and ends with the rarest one, the troop's own.
    const next = freeSkills(id, slots).at(-1);
    if (!next) break;
    slots.push(next);
  }
  return slots;
}

/** Ids of the normal attack and of the skills. The number of stars decides how many skills are awakened. */
export function troopSkills(troop: Troop): number[] {
  const awakenedSlots = Number(row('ARMYSTAR', troop.star)?.upslotnum) || 0;
  const normalAttack = Number(row('ARMY', troop.id)?.sk);
  // The last digits of a skill's id are its form: 1 is the usual one, 2 the awakened one.
  const skills = slotSkills(troop).map((skill, slot) => 100 * skill + (slot < awakenedSlots ? 2 : 1));
  return [normalAttack, ...skills];
}
