import { Container, Rectangle } from 'pixi.js';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { NodeInput } from '../../engine/NodeInput';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import type { Trail as MovingEffect } from '../../ui/widgets/TeamAni';
import { directionOf, Figure, sortByDepth } from './Figure';
import type { Point } from '../grid';
import { MarchingClass } from './MarchingClass';
import { MarchKind } from '../rules';
import { direction } from './ways';

// The figures of a march on a field map: its hero, the soldiers around him, their shadows, and the effects that some heroes
// have while they move. `setMarch` chooses the pictures, and `move` is called in each frame.

/** Duration of the animation in which the boss strikes back after he has lost health. */
const BOSS_STRIKE_SECONDS = 1;
/** Values of `zIndex` among the figures of a march. */
const ABOVE_FIGURES = 999;
const BEHIND_FIGURES = -999;
const ON_GROUND = -9999;
const HERO_SIZE = 1.8;
const SOLDIER_SIZE = 1.4;
/** Size of the boss in relation to a hero. */
const BOSS_SIZE = 1.8;
/** A soldier within this many pixels of his place looks in the same direction as his hero. */
const PLACE_TOLERANCE = 15;
/** Position of an effect, relative to the hero: x, y and height. */
const AT_HERO = [0, 0, 0] as const;
/** Where a march fights, relative to its hero: opponents stand at the same point of the map. */
const PLACE_OF_FIGHT: Point = { x: 0, y: 0 };
const RUN = BattleConfig.UNIT_BEHAVIOR_RUN;
const STAND = BattleConfig.UNIT_BEHAVIOR_STAND;
const FIGHT = BattleConfig.UNIT_BEHAVIOR_ATTACK;
/** Soldiers that are drawn if the march has no heroes in its record. */
const DEFAULT_TROOP = 101;

function newShadow(): UiObject {
  const shadow = UiPackage.create('Resource', 'shadow')!;
  shadow.setPivot(0.5, 0.5, true);
  shadow.node.zIndex = ON_GROUND;
  return shadow;
}

/** Hero and soldiers of a march, in `node`. */
export class TeamFigures {
  readonly node = new Container({ sortableChildren: true });
  private readonly people = new Container({ sortableChildren: true });
  private readonly HeroSpr = new Figure();
  private readonly ArmySprArr = Array.from({ length: MarchingClass.ARMY_NUM_MAX }, (_, i) => new Figure(i * 3));
  private readonly shadows = [this.HeroSpr, ...this.ArmySprArr].map((figure) => ({ figure, shadow: newShadow() }));
  /** Effects that some heroes have while they move (`tailingArr`): sparks above the hero, and a trail behind him. */
  private movingEffects: readonly number[] = [];
  private sparks: MovingEffect | null = null;
  private trail: MovingEffect | null = null;
  /** Health of the boss when his picture was last updated; null for other marches, and after he was out of view. */
  private lastBossHealth: number | null = null;
  /** Server time of the boss's last counterattack. His figure shows it for `BOSS_STRIKE_SECONDS`. */
  private bossStruckAt = 0;

  constructor() {
    this.node.visible = false;
    this.HeroSpr.scale.set(HERO_SIZE);
    for (const soldier of this.ArmySprArr) soldier.scale.set(SOLDIER_SIZE);
    this.people.addChild(this.HeroSpr, ...this.ArmySprArr);
    this.node.addChild(...this.shadows.map(({ shadow }) => shadow.node), this.people);
    // The part that the player can tap.
    NodeInput.of(this.node).area = new Rectangle(-50, -105, 100, 130);
  }

  /** Map pixels from the feet of the hero to the top of his figure. Heroes differ in height. */
  get height(): number {
    return this.HeroSpr.heightAboveFeet;
  }

  /** Sets the pictures of the hero and his soldiers. The player can choose others than those of the team. */
  setMarch(march: MarchingClass): void {
    const { viewHeroID: chosenHero, heroViewId: leadingHero, viewArmyID: chosenTroop } = march;
    const isBoss = march.marchingType === MarchKind.BOSS;
    const hero = chosenHero || leadingHero;
    const isAlly = march.IsSameLegionOrMy();
    this.HeroSpr.setUnit(String(hero), isAlly ? ResConfig.ANI_HERO : ResConfig.ANI_ENEMY);
    this.HeroSpr.scale.set(isBoss ? HERO_SIZE * BOSS_SIZE : HERO_SIZE);
    this.movingEffects = march.tailingArr;
    const [leader] = march.heroSInfo;
    const troop = String(chosenTroop || leader?.armyid || DEFAULT_TROOP);
    const pictures = isAlly ? ResConfig.ANI_ARMY : ResConfig.ANI_ENEMY;
    for (const soldier of this.ArmySprArr) soldier.setUnit(troop, pictures);

    // The boss strikes back when he has lost health while he is in view.
    const hasBossLostHealth = isBoss && this.lastBossHealth !== null && march.HpPer < this.lastBossHealth;
    if (hasBossLostHealth) this.playAtk();
    this.lastBossHealth = isBoss ? march.HpPer : null;
  }

  /** Plays the counterattack of the boss, even if the player has turned off most effects (`RMapEasyModel`). */
  private playAtk(): void {
    this.bossStruckAt = CharData.time;
    const { playEffect } = ManageBasis.classes.BattleEffectPlay;
    const parents = [this.node, this.node];
    const isRemovedAtEnd = true;
    const isSkippedInEasyMode = false;
    playEffect(BattleConfig.EFF_BOSS_STRIKES, parents, ...AT_HERO, isRemovedAtEnd, 0, null, isSkippedInEasyMode);
  }

  /**
   * Moves the hero and his soldiers. `soldiers`: positions of the soldiers in the simulation of the crowd (`Crowd`).
   * `picture`: number of the picture in their animations.
   */
  move(march: MarchingClass, now: number, soldiers: readonly { agent: Point }[], picture: number): void {
    const isFighting = march.getMarchIsAtk();
    const isMoving = march.getMarchIsOperational();
    const isBossStriking = now - this.bossStruckAt < BOSS_STRIKE_SECONDS;
    const peacefulBehavior = isMoving ? RUN : STAND;
    const behavior = isFighting || isBossStriking ? FIGHT : peacefulBehavior;
    this.HeroSpr.show(behavior, directionOf(march.CurrRotation), picture);
    const hasMovingEffects = isMoving && !CharData.RMapEasyModel;
    this.showMovingEffects(hasMovingEffects ? this.movingEffects : [], march.CurrRotation);

    this.ArmySprArr.forEach((soldier, i) => {
      const agent = soldiers[i]?.agent;
      soldier.visible = !!agent && (isMoving || isFighting);
      if (!agent || !soldier.visible) return;
      // Relative to the hero.
      const x = agent.x - march.CurrPos.x;
      const y = agent.y - march.CurrPos.y;
      soldier.position.set(x, y);
      const angle = isFighting ? direction({ x, y }, PLACE_OF_FIGHT) : marchingAngle(march, i, { x, y });
      soldier.show(behavior, directionOf(angle), picture);
    });
    sortByDepth(this.people);
    for (const { figure, shadow } of this.shadows) {
      shadow.visible = figure.visible;
      shadow.setXY(figure.x, figure.y);
      shadow.setScale(Math.abs(figure.scale.x), figure.scale.y);
    }
  }

  /** Shows the sparks and the trail of a moving hero, and ends those that are not among the effects. */
  private showMovingEffects([sparks, trail]: readonly number[], heroAngle: number): void {
    this.sparks = this.replaceEffect(this.sparks, sparks || 0);
    if (this.sparks) this.sparks.zIndex = ABOVE_FIGURES;

    this.trail = this.replaceEffect(this.trail, trail || 0);
    if (this.trail) {
      this.trail.zIndex = BEHIND_FIGURES;
      this.trail.angle = heroAngle;
    }
  }

  /** Ends the effect `previous` if it is not the effect with the id `next`, and plays that one. 0: no effect. */
  private replaceEffect(previous: MovingEffect | null, next: number): MovingEffect | null {
    const isSameEffect = Number(previous?.effid ?? 0) === next;
    if (isSameEffect) return previous;
    previous?.recover();
    if (!next) return null;
    const isRemovedAtEnd = false;
    const parents = [this.node, this.node];
    return ManageBasis.classes.BattleEffectPlay.playRmapEffect(next, parents, ...AT_HERO, isRemovedAtEnd);
  }

  /** Called when the march has left the view. */
  hide(): void {
    this.showMovingEffects([], 0);
    this.node.visible = false;
    this.lastBossHealth = null;
  }

  dispose(): void {
    this.sparks?.recover();
    this.trail?.recover();
    this.node.destroy({ children: true });
  }
}

/**
 * The angle at which soldier number `i` of a march looks while he does not fight. `position`: relative to his hero. In
 * his place he looks in the same direction as the hero. Outside, he looks at his place, because he walks there.
 */
function marchingAngle(march: MarchingClass, i: number, position: Point): number {
  const place = march.ArmyLocalPosArr[i];
  const isInPlace =
    Math.abs(place.x - position.x) < PLACE_TOLERANCE && Math.abs(place.y - position.y) < PLACE_TOLERANCE;
  return isInPlace ? march.CurrRotation : direction(position, place);
}
