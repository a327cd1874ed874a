import { TemplateReader } from '../../core/TemplateReader';
import { ArmyClassData, type ArmyRow } from './ArmyClassData';

type Id = number | string;

/** Before any refinement, a value is the highest refined value divided by this number. */
const INITIAL_DIVISOR = 10;

/** Troop types by id: the player's own from the server, others from the table as soon as they are needed. */
export const troopsById = new Map<number, ArmyClassData>();

/** Data of a troop type. If the player does not own the troop type, the data is made from the table. */
export function getCamp(armyId: Id): ArmyClassData | null {
  const id = Number(armyId);
  const storedTroop = troopsById.get(id);
  if (storedTroop) return storedTroop;
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
  if (!row) return null;
  const troop = fromRow(row);
  troop.prop = getPropbyActive(id);
  // Troop types without a uid do not count as the player's own.
  troopsById.set(id, troop);
  return troop;
}

/** Attributes that a troop type would have after its activation: at level 1 and before any refinement. */
export function getPropbyActive(armyId: Id): Record<string, number> {
  const row = TemplateReader.getTemplateById(TemplateReader.ARMY, armyId);
  if (!row) return {};
  const firstLevel = TemplateReader.getTemplateById(TemplateReader.ARMYLV, 1);
  const sum = (highestRefined: unknown, levelBonus: unknown) => initialValue(highestRefined) + Number(levelBonus ?? 0);
  return {
    atk: sum(row.patk, firstLevel?.atk),
    def: sum(row.pdef, firstLevel?.def),
    maxhp: sum(row.pmaxhp, firstLevel?.maxhp),
  };
}

export function getCampByUid(uid: Id): ArmyClassData | null {
  const wanted = Number(uid);
  return (wanted > 0 && getArmyData().find((troop) => troop.uid === wanted)) || null;
}

export function ArmyUidToId(uid: Id): number {
  return getCampByUid(uid)?.id ?? 0;
}

export function getArmyLv(armyId: Id): number {
  return getCamp(armyId)?.lv ?? 0;
}

export function getIsHadArmy(armyId: Id): boolean {
  return (troopsById.get(Number(armyId))?.uid ?? 0) > 0;
}

export function getArmyData(): ArmyClassData[] {
  return [...troopsById.values()].filter((troop) => troop.uid > 0);
}

/** Filters the player's troop types by job and country; 0 means any. */
export function getActiveArmy(job: Id = 0, country: Id = 0): ArmyClassData[] {
  return getArmyData().filter((troop) => suits(troop, job, country));
}

/** Whether the player has ever raised the level of troops. If so, the barracks stay unlocked at any player level. */
export function isOpenCamp(): boolean {
  return getArmyData().some((troop) => troop.lv > 1);
}

export function getPowerFiveArmy(count: number): ArmyClassData[] {
  return getArmyData().sort(byPower).slice(0, count);
}

/** Whether the troop type is one of the player's five strongest. Others have no red dot for support. */
export function getIsFive(armyId: Id): boolean {
  return getPowerFiveArmy(5).some((troop) => troop.id === Number(armyId));
}

/** Sorts the strongest troop types first. */
export function byPower(a: ArmyClassData, b: ArmyClassData): number {
  return b.power - a.power || b.quality - a.quality || a.job - b.job || a.id - b.id;
}

/** A troop type as the player gets it: at level 1, with its initial stars, and not refined. */
export function fromRow(row: ArmyRow): ArmyClassData {
  return Object.assign(new ArmyClassData(), {
    id: row.id,
    lv: 1,
    star: row.initStar,
    quality: row.quality,
    job: row.job,
    armyData: row,
    patk: initialValue(row.patk),
    pdef: initialValue(row.pdef),
    pmaxhp: initialValue(row.pmaxhp),
    // The table calls these two values `pcrit` and `phit`.
    mcrit: initialValue(row.pcrit),
    mhit: initialValue(row.phit),
  });
}

/** Whether a troop type has this job and country; 0 means any. */
export function suits(troop: ArmyClassData, job: Id, country: Id): boolean {
  return (
    (!Number(job) || troop.job === Number(job)) &&
    (!Number(country) || Number(troop.armyData.country) === Number(country))
  );
}

/** A value before any refinement. `highest` is the highest value that refinement can reach. */
function initialValue(highest: unknown): number {
  return Math.ceil(Number(highest) / INITIAL_DIVISOR);
}
