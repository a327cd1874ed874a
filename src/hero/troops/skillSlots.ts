import { GameDataConfig } from '../../core/GameDataConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { starRow } from './troopStars';
import { getCamp } from './ownTroops';

// Skills of troop types. Some stars open a further slot for a skill. Stars above `HERO_WITHOUT_UPSKILL` awaken the
// skills in the order of their slots: an awakened skill is stronger.

type Id = number | string;
type StarRow = RowOf<typeof TemplateReader.ARMYSTAR>;

/** What `getNextJXSite` returns about the next skill that awakens. */
enum Awakened {
  SLOT,
  STAR,
}

/** The next skill that awakens: its slot, counted from 0, or the star that awakens it; -1 if there is none. */
export function getNextJXSite(star: number, mode = Awakened.SLOT): number {
  if (star < GameDataConfig.HERO_WITHOUT_UPSKILL) return -1;
  const awakeningStar = starOfNextAwakening(star);
  if (awakeningStar === undefined) return -1;
  // Skills awaken in the order of their slots: the second skill is in slot 1.
  const slot = awakenedSkills(awakeningStar) - 1;
  return mode === Awakened.SLOT ? slot : awakeningStar;
}

/** The first star after `star` that awakens a skill. */
function starOfNextAwakening(star: number): number | undefined {
  for (let next = star + 1; next <= GameDataConfig.HERO_STAR; next++) {
    const count = awakenedSkills(next);
    if (count > 0 && count !== awakenedSkills(next - 1)) return next;
  }
  return undefined;
}

/** Number of skills that are awakened at a star. */
function awakenedSkills(star: number): number {
  return Number(starRow(star)?.upslotnum ?? 0);
}

/** The next star that unlocks a skill slot, 0 for none. */
export function getNextStar(star: number): number {
  return slotStars().find((row) => row.id > star)?.id ?? 0;
}

/** The star that unlocks a skill slot. */
export function getTipsByIndex(slot: number): number {
  return slotStars().find((row) => row.slotnum >= slot)?.id ?? 0;
}

/** Ids of the normal attack and of the skill in each slot. A troop type that the player lacks has only the attack. */
export function getSkill(armyId: Id): number[] {
  const troop = getCamp(armyId);
  if (!troop) return [];
  return troop.skills.length ? troop.skills : [Number(troop.armyData.sk)];
}

/** Table rows of the stars that unlock one more skill slot. */
function slotStars(): StarRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.ARMYSTAR).filter(
    (row, i, all) => row.slotnum > (all[i - 1]?.slotnum ?? 0),
  );
}
