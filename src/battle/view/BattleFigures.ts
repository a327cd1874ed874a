import { Tween } from '../../engine/Tween';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import type { BattleAniBase } from './BattleAniBase';
import { BattleHeroUnit } from './BattleHeroUnit';
import { BattleHpBar } from './BattleHpBar';
import { BattleNameField } from './BattleNameField';
import { BattleShadow } from './BattleShadow';
import { BattleSoldierUnit } from './BattleSoldierUnit';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleField } from './BattleField';
import { resetCamera } from './arrangeFigures';
import { timer } from '../../engine/Timers';

const { UNIT_BEHAVIOR_STAND: STAND, UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER } = BattleConfig;
/** Distance in pixels from a hero's feet within which soldiers in front of him are drawn behind him. */
const HERO_IN_FRONT = 30;
const MS_BETWEEN_SORTS = 1000;

/**
 * The figures on the battlefield, one for each hero and each soldier. `addUnit` creates them, and `initAddUnits`
 * replaces those of a beaten side by the next wave.
 *
 * Each unit has a number (`uni_c`) of its own. The soldiers of a group share one `index`, such as "12", and differ by
 * their `armyIndex`, which is 0 for the main soldier. A hero has an `index` of his own.
 */
export class BattleFigures extends BattleField {
  /** All figures on the field. */
  totalDisArr: BattleAniBase[] = [];
  /** All figures by `uni_c`. */
  totalDisMap = new Map<number, BattleAniBase>();
  /** The heroes, and the main soldier of each group, by `index`. */
  unitsObject = new Map<string, BattleAniBase>();
  /** All soldiers of each group by `index`, and in the group by `armyIndex`. */
  soldierObject = new Map<string, BattleSoldierUnit[]>();

  addUnits(units: readonly BattleUnitData[], runInSide: boolean): void {
    for (const unit of units) this.addUnit(unit, unit.isAtt === runInSide);
  }

  /** Shows a unit on the field. With `runIn`, it begins behind its place, from where `startRun` lets it run in. */
  addUnit(data: BattleUnitData, runIn: boolean): BattleAniBase {
    const ani = data.type === UNIT_TYPE_HERO ? BattleHeroUnit.create() : BattleSoldierUnit.create();
    this.register(ani, data);
    ani.baseScale = this.isLeader(data) ? BattleViewConfig.UNIT_SHOW_SCALE : BattleViewConfig.UNIT_SCALE_UNIT;
    ani.init(data);
    ani.behavior = STAND;
    const start = runIn ? startOfRun(data) : data;
    ani.pos(start.x, start.y);
    ani.shadow = BattleShadow.create(this.shadownLayer, ani);
    // In a group of soldiers, only the main one has bars and a name.
    if (data.armyMain) {
      ani.hpbar = BattleHpBar.create(this.midLayer.node, ani);
      ani.nameBar = BattleNameField.create(this.midLayer, ani);
    }
    this.unitLayer.addChild(ani);
    // Summoned units appear with an effect.
    if (data.isSummon) ani.summon();
    return ani;
  }

  /** Adds a figure to the lists of those on the field. A soldier also becomes part of his group. */
  private register(ani: BattleAniBase, { uni_c, type, index, armyIndex }: BattleUnitData): void {
    this.totalDisArr.push(ani);
    this.totalDisMap.set(uni_c, ani);
    const isMainSoldier = armyIndex === 0;
    if (type === UNIT_TYPE_HERO || isMainSoldier) this.unitsObject.set(index, ani);
    if (!(ani instanceof BattleSoldierUnit)) return;

    // The main soldier is registered first, so he is already in `unitsObject`. He also keeps the group in `groupArr`, to
    // pass buff effects and pauses on to the others.
    const mainSoldier = this.unitsObject.get(index);
    if (mainSoldier instanceof BattleSoldierUnit) mainSoldier.groupArr[armyIndex] = ani;
    const group = this.soldierObject.get(index);
    if (group) group[armyIndex] = ani;
    else this.soldierObject.set(index, [ani]);
  }

  /** Leaders are shown larger. Some enemies' leaders are those who were introduced before the battle (`cardshow`). */
  private isLeader(unit: BattleUnitData): boolean {
    const { cardshow, icon: introducedHero } = this.battleData!.defBaseNow;
    const wasIntroduced = !unit.isAtt && cardshow === 1 && introducedHero === unit.defId;
    return wasIntroduced || unit.isChief === 1;
  }

  /** Begins the next wave: replaces the figures of the defeated side, and removes summoned units. */
  initAddUnits(): void {
    const { addIsAtk: areAttackersDefeated, totalUnitsArr } = this.battleData!;
    const isOfDefeatedSide = (unit: BattleUnitData) => unit.isAtt === areAttackersDefeated;
    // The display was adapted to the places of the last armies.
    resetCamera();
    const staying: BattleAniBase[] = [];
    for (const ani of this.totalDisArr) {
      const data = ani.data!;
      if (isOfDefeatedSide(data) || data.isSummon) {
        this.removeUnit(ani, data);
        continue;
      }
      ani.beginWave();
      staying.push(ani);
    }
    this.totalDisArr = staying;
    // `totalUnitsArr` already contains the next wave.
    const nextWave = totalUnitsArr.filter(isOfDefeatedSide);
    this.addUnits(nextWave, areAttackersDefeated);
    this.refreshUintsZorders();
  }

  private removeUnit(ani: BattleAniBase, { index, uni_c }: BattleUnitData): void {
    // All soldiers of a group have the same index, but `unitsObject` only holds the main one.
    if (this.unitsObject.get(index) === ani) this.unitsObject.delete(index);
    this.soldierObject.delete(index);
    this.totalDisMap.delete(uni_c);
    this.discard(ani);
  }

  /** The hero, or the main soldier of the group. */
  getUnitByIndex(index: string): BattleAniBase | null {
    return this.unitsObject.get(index) ?? null;
  }

  getUnitByUnic(uniC: number): BattleAniBase | null {
    return this.totalDisMap.get(uniC) ?? null;
  }

  /** The figure of exactly this unit, which may also be a soldier beside the main one. */
  getUnitByData(data: BattleUnitData | null | undefined): BattleAniBase | null {
    if (!data) return null;
    if (data.type === UNIT_TYPE_SOLDIER) return this.soldierObject.get(data.index)?.[data.armyIndex] ?? null;
    return this.getUnitByIndex(data.index);
  }

  getSolidersUnitByIndex(index: string): BattleSoldierUnit[] {
    return this.soldierObject.get(index) ?? [];
  }

  /** Draws units that are lower on the screen in front of the others. Soldiers at a hero's feet do not cover him. */
  refreshUintsZorders(): void {
    const depthOf = (ani: BattleAniBase) => ani.y + (ani.data!.type === UNIT_TYPE_HERO ? HERO_IN_FRONT : 0);
    [...this.totalDisArr].sort((a, b) => depthOf(a) - depthOf(b)).forEach((ani, i) => (ani.zIndex = i));
  }

  protected keepSorted(): void {
    timer.loop(MS_BETWEEN_SORTS, this, this.refreshUintsZorders);
  }

  /** Takes a figure off the field. The caller removes it from the lists. */
  protected discard(ani: BattleAniBase): void {
    Tween.clearAll(ani);
    ani.clean();
    ani.recover();
  }
}

/** The point on the map from which a new unit runs to its place: behind its own side. */
export function startOfRun({ x, y, isAtt }: BattleUnitData): { x: number; y: number } {
  const backwards = isAtt ? -1 : 1;
  return { x: x + backwards * BattleConfig.BEGIN_RUN_IN_X, y: y + backwards * BattleConfig.BEGIN_RUN_IN_Y };
}
