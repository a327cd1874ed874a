/*
 * Keeps one map of hero records by template id and answers lookups by id, uid, job and strength
 * from it. The methods name HeroRecords itself, so subclasses share this same map. A record may
 * sit here before its uid is known, so being in the map does not yet mean being owned.
 */
import type { HeroDataClass } from './HeroDataClass';

type Id = number | string;

/** The heroes that the player owns, and how to find them. */
export class HeroRecords {
  /** By template id. */
  static _hero: Record<string, HeroDataClass> = {};

  /** Level of each bond between heroes. */
  static readonly _heroFate: Record<string, number> = {};

  static getHeroFateLv(fateId: Id): number {
    return HeroRecords._heroFate[fateId] ?? 0;
  }

  static getHero(): Record<string, HeroDataClass> {
    return HeroRecords._hero;
  }

  static getHeroById(heroId: Id): HeroDataClass | undefined {
    return HeroRecords._hero[heroId];
  }

  /** Nothing for a hero of whom only his attributes have come so far. */
  static getHeroAttributes(heroId: Id): HeroDataClass | null {
    const hero = HeroRecords._hero[heroId];
    return hero?.uid ? hero : null;
  }

  static getHeroByUid(uid: Id): HeroDataClass | undefined {
    const wanted = Number(uid);
    // Refuses 0 and text that is no number, so that a record still without a uid cannot be matched
    // by uid 0.
    return wanted > 0 ? Object.values(HeroRecords._hero).find((hero) => hero.uid === wanted) : undefined;
  }

  static HeroUidToId(uid: Id): number {
    return HeroRecords.getHeroByUid(uid)?.id ?? 0;
  }

  static HeroIdToUId(heroId: Id): number {
    return HeroRecords._hero[heroId]?.uid ?? 0;
  }

  static getHeroNum(): number {
    // Counts records with a uid; the size of the map would include heroes not yet owned.
    return Object.values(HeroRecords._hero).filter((hero) => hero.uid).length;
  }

  static objectToAry<T>(map: Record<string, T>): T[] {
    return Object.values(map);
  }

  /** A job or country of 0 is any. */
  static getHeroByJob(job: Id, heroes: HeroDataClass[], country: Id): HeroDataClass[] {
    return heroes.filter(
      (hero) => (!Number(job) || hero.job === Number(job)) && (!Number(country) || hero.country === Number(country)),
    );
  }

  static getFive(heroes: HeroDataClass[]): HeroDataClass[] {
    return heroes.slice(0, 5);
  }

  static sortByStrength(a: HeroDataClass, b: HeroDataClass): number {
    // A difference of 0 passes on to the next key: at equal strength, potential 4 comes before 3,
    // and at equal potential the lower id comes first.
    return b.strength - a.strength || b.potential - a.potential || a.id - b.id;
  }

  static getFiveID(): number[] {
    // Object.values makes a new array, so sorting in place leaves the map alone.
    return HeroRecords.getFive(Object.values(HeroRecords._hero).sort(HeroRecords.sortByStrength)).map(
      (hero) => hero.id,
    );
  }

  static isBestFive(heroId: Id): boolean {
    // The ids in the list are numbers and includes compares strictly, so a text id must be
    // converted first.
    return HeroRecords.getFiveID().includes(Number(heroId));
  }

  getHeroById(heroId: Id): HeroDataClass | undefined {
    return HeroRecords.getHeroById(heroId);
  }

  getHeroByUid(uid: Id): HeroDataClass | undefined {
    return HeroRecords.getHeroByUid(uid);
  }

  HeroUidToId(uid: Id): number {
    return HeroRecords.HeroUidToId(uid);
  }
}
