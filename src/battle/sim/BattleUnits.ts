import { BattleConfig } from './BattleConfig';
import { BattleDataOne } from './BattleDataOne';
import { BattleFormula } from './BattleFormula';
import { BattleLog } from './BattleLog';
import { BattleUnitData } from './BattleUnitData';
import { createAgent } from './placement';
import { Simulator } from './rvo/Simulator';
import { ReviveState } from './states';
import { BattleRules } from './BattleRules';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;

/**
 * The units of a battle: both sides, all lists of units, the target that each unit attacks, and the simulators that
 * move the units.
 *
 * A unit is a hero or a soldier unit. Around its main soldier, a soldier unit has followers: soldiers that are only
 * shown. A follower is never hurt and hurts nobody; its `mainData` is the main soldier.
 */
export class BattleUnits extends BattleRules {
  /** Whether the server computes the battle. Then there are no followers. */
  is_server = false;
  /** Number of soldiers that are shown for each soldier unit: the main soldier and his followers. */
  soldiersPerUnit = 1;

  atkBaseNow = new BattleDataOne();
  defBaseNow = new BattleDataOne();
  /** The heroes and soldier units of each side, living or dead, without those that entered their wave dead. */
  _attArr: BattleUnitData[] = [];
  _defArr: BattleUnitData[] = [];
  /** All units on the field with their followers, in the order of their creation, and the same by number (`uni_c`). */
  totalUnitsArr: BattleUnitData[] = [];
  readonly totalUnitsMap = new Map<number, BattleUnitData>();
  /** The units that fight, which are those of `totalUnitsArr` without the followers, and the same by number. */
  mainUnits: BattleUnitData[] = [];
  readonly unitsDataObj = new Map<number, BattleUnitData>();
  /** For the number of each unit, the number of the unit that it attacks; -1 for none. */
  _atkTargetList: number[] = [];
  /** Moves the units that fight. */
  sim!: Simulator;
  /** Moves the followers. Undefined if there are none. */
  simClient: Simulator | undefined = undefined;
  /** Number (`uni_c`) of the next unit. */
  unitcount = 0;

  rvoInit(): void {
    const hasFollowers = !this.is_server && this.soldiersPerUnit > 1;
    this.sim = createSimulator();
    this.simClient = hasFollowers ? createSimulator() : undefined;
  }

  /** Adds a unit to the simulator that moves the units and keeps them from walking through each other. */
  addAgent(unit: BattleUnitData): void {
    // Followers must not push the units that fight.
    const sim = unit.armyMain ? this.sim : this.simClient!;
    unit.agent = createAgent(sim, unit, this.getAtkTarget(unit.uni_c));
  }

  /** Puts the followers back beside their main units: they did not move while the battle ran without presentation. */
  gatherFollowers(): void {
    for (const unit of this.totalUnitsArr) {
      const main = unit.armyMainData;
      if (main) unit.pos_set(main.x + unit.x_init - main.x_init, main.y + unit.y_init - main.y_init);
    }
  }

  /**
   * Lists again which units of each side are alive. Called when a wave begins and after each death. Creates new lists
   * instead of emptying the old ones, because a loop over an old list may still be running.
   */
  refreshAliveUnits(): void {
    for (const side of [this.atkBaseNow, this.defBaseNow]) {
      side.aliveUnits = [];
      side.aliveHeroUnits = [];
      side.deathUnits = [];
    }
    for (const unit of this.totalUnitsArr) {
      const side = unit.side;
      const isAliveOrReturns = unit.alive || unit.reviveState === ReviveState.WAITING;
      // A side is beaten when it has no such units any more. Summoned units and followers do not count.
      const keepsSideInBattle = isAliveOrReturns && !unit.isSummon && unit.armyMain;
      if (keepsSideInBattle) {
        side.aliveUnits.push(unit);
        if (unit.type === UNIT_TYPE_HERO) side.aliveHeroUnits.push(unit);
      }
      // Summoned units and followers are in this list even while they are alive.
      else side.deathUnits.push(unit);
    }
    for (const side of [this.atkBaseNow, this.defBaseNow]) {
      side.aliveNum = side.aliveUnits.length;
      side.aliveHeroNum = side.aliveHeroUnits.length;
    }
  }

  /** Makes these the only units of the battle, in all lists of both sides together. */
  protected replaceUnits(units: BattleUnitData[]): void {
    this.totalUnitsArr = units;
    this.mainUnits = units.filter((unit) => unit.armyMain);
    this.totalUnitsMap.clear();
    this.unitsDataObj.clear();
    for (const unit of units) this.totalUnitsMap.set(unit.uni_c, unit);
    for (const unit of this.mainUnits) this.unitsDataObj.set(unit.uni_c, unit);
  }

  // Units and their attack targets

  get attArr(): BattleUnitData[] {
    return this._attArr;
  }

  get defArr(): BattleUnitData[] {
    return this._defArr;
  }

  getBaseData(isAtt: boolean): BattleDataOne {
    return isAtt ? this.atkBaseNow : this.defBaseNow;
  }

  /** The unit or follower with this number. A missing one is logged as an error. */
  /** The unit or follower with this number. A missing one is logged as an error. */
  getUnitByUnic(uniC: number): BattleUnitData | undefined {
    const unit = this.totalUnitsMap.get(uniC);
    if (!unit) BattleLog.error('获取单元为空');
    return unit;
  }

  /** The unit with this number if it fights. With `armyIndex`, one of its soldiers: 0 is the main one. */
  getUnitData(uniC: number | string, armyIndex = -1): BattleUnitData | undefined {
    const unit = this.unitsDataObj.get(Number(uniC));
    return armyIndex === -1 ? unit : (unit?.groupArr[armyIndex] ?? unit);
  }

  getUnitByPlace(isAtt: boolean, place: number, type: number): BattleUnitData | undefined {
    return (isAtt ? this._attArr : this._defArr).find((unit) => unit.place === place && unit.type === type);
  }

  getAtkTarget(uniC: number): BattleUnitData | undefined {
    const at = uniC < 0 ? -1 : (this._atkTargetList[uniC] ?? -1);
    if (at < 0) return undefined;
    const target = this.totalUnitsMap.get(at);
    return target?.alive ? target : undefined;
  }

  /** Makes a unit attack another one: it turns to this target and begins to walk towards it. */
  setAtkTarget(uniC: number, targetUniC: number): void {
    const unit = this.totalUnitsMap.get(uniC);
    let target = this.totalUnitsMap.get(targetUniC);
    if (!unit || !target) {
      BattleLog.error('BattleData setAtkTarget null');
      return;
    }
    // Followers cannot be hurt: a unit that fights attacks the main soldier instead.
    if (unit.armyMain) target = target.mainData;
    if (this._atkTargetList[uniC] === target.uni_c) return;
    forgetObstacles(unit);
    while (this._atkTargetList.length <= uniC) this._atkTargetList.push(-1);
    this._atkTargetList[uniC] = target.uni_c;
    unit.dir = BattleFormula.calcDir(unit.x, unit.y, target.x, target.y);
    unit.inplace = false;
  }

  /** The first unit that attacks the unit `uniC`. */
  getAtker(uniC: number): BattleUnitData | undefined {
    if (uniC < 0) return undefined;
    return this.mainUnits.find((unit) => this._atkTargetList[unit.uni_c] === uniC);
  }

  // Lists without the units that a skill has summoned during the fight

  // Lists without the units that a skill has summoned during the fight

  getAtksNoSummon(): BattleUnitData[] {
    return this._attArr.filter((unit) => !unit.isSummon);
  }

  getDefsNoSummon(): BattleUnitData[] {
    return this._defArr.filter((unit) => !unit.isSummon);
  }

  /** All living or all dead units of both sides; without summoned ones if `noSummons` is 1. */
  /** All living or all dead units of both sides; without summoned ones if `noSummons` is 1. */
  getUnits(alive: boolean, noSummons: number): BattleUnitData[] {
    return this.mainUnits.filter((unit) => unit.alive === alive && (noSummons !== 1 || !unit.isSummon));
  }

  /** Units of one type on a side. Of special types, such as the mount, a side has at most one at a time. */
  getUnitsByType(isAtt: boolean, type: number, withSummons = false): BattleUnitData[] {
    if (type === UNIT_TYPE_HERO || type === UNIT_TYPE_SOLDIER) {
      return this.mainUnits.filter(
        (unit) => unit.isAtt === isAtt && unit.type === type && (withSummons || !unit.isSummon),
      );
    }
    return this.getBaseData(isAtt)
      .specialUnitDataArr.filter((unit) => unit.type === type)
      .slice(0, 1);
  }
}

function createSimulator(): Simulator {
  const timeStep = 1;
  const neighborDistance = 80;
  const maxNeighbors = 7;
  const timeHorizon = 10;
  const obstacleTimeHorizon = 10;
  const radius = 20;
  const maxSpeed = 0.5;
  const velocity: [number, number] = [0, 0];
  return new Simulator(
    timeStep,
    neighborDistance,
    maxNeighbors,
    timeHorizon,
    obstacleTimeHorizon,
    radius,
    maxSpeed,
    velocity,
  );
}

/** Forgets what a unit has done because it was stuck on its way to the previous target. */
function forgetObstacles(unit: BattleUnitData): void {
  unit.atkDis = unit.atkDisBase;
  unit.blockCheckCount = 0;
  unit.blockTime = 0;
  if (unit.blockPath.length > 0) unit.blockPath = [];
}
