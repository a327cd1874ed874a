import { BattleConfig } from './BattleConfig';
import type { BattleUnitData } from './BattleUnitData';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

/**
 * The heroes and soldier units of one side, in the current wave of a battle.
 *
 * While a wave is placed on the field, the side counts its units: `startCounting` begins anew, then `countUnit` and
 * `initNumMapDeal` add each unit. During the fight, `BattleData.refreshAliveUnits` renews the lists of living and dead
 * units after each death.
 */
export class SideUnits {
  // Units at the beginning of the wave
  /** Number of all units, of heroes, and of soldier units. */
  num = 0;
  heroNum = 0;
  armynum1 = 0;
  atkTotal = 0;
  defTotal = 0;
  /** Number of units by type, property and value, such as "1_country_2". */
  initNumMap: Record<string, number> = {};

  // Hit points of all units now: each change of a unit is added
  hpTotal = 0;
  maxhpTotal = 0;

  // Units that are alive or dead now, see `refreshAliveUnits`
  aliveNum = 0;
  aliveHeroNum = 0;
  aliveUnits: BattleUnitData[] = [];
  aliveHeroUnits: BattleUnitData[] = [];
  deathUnits: BattleUnitData[] = [];
  /** Units that had no hit points left when their wave began. They are only kept for the result text. */
  readonly initDeathUnit: BattleUnitData[] = [];

  startCounting(): void {
    this.num = this.armynum1 = this.heroNum = this.aliveNum = 0;
    this.hpTotal = this.atkTotal = this.defTotal = this.maxhpTotal = 0;
    this.initNumMap = {};
  }

  countUnit(unit: BattleUnitData): void {
    this.hpTotal += unit.hp;
    this.maxhpTotal += unit.maxhp;
    this.atkTotal += unit.atk;
    this.defTotal += unit.def;
    this.num += 1;
    if (unit.alive) this.aliveNum += 1;
    else this.initDeathUnit.push(unit);
  }

  /** Counts a unit by its country, sex and job, for skills that depend on them. */
  initNumMapDeal(unit: BattleUnitData): void {
    for (const property of ['country', 'sex', 'job'] as const) {
      const key = `${unit.type}_${property}_${unit[property]}`;
      this.initNumMap[key] = (this.initNumMap[key] ?? 0) + 1;
    }
  }

  /** Number of heroes, soldier units ("army") or both with this value, such as "country" 2. */
  initNumMapGet(kind: 'all' | 'hero' | 'army', property: string, value: string | number): number {
    const heroes = this.initNumMap[`${UNIT_TYPE_HERO}_${property}_${value}`] ?? 0;
    const soldiers = this.initNumMap[`${UNIT_TYPE_SOLDIER}_${property}_${value}`] ?? 0;
    return kind === 'all' ? heroes + soldiers : kind === 'hero' ? heroes : soldiers;
  }
}
