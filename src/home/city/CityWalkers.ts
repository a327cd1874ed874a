import { BattleConfig } from '../../battle/sim/BattleConfig';
import { BattleFormula } from '../../battle/sim/BattleFormula';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameAniBase } from '../../ui/framework/GameAniBase';

/** Ids of settings: speed of the figures on their paths, and the model of each group of soldiers. */
export const PATH_SPEED = 701020;
const WALKERS = 701021;

/**
 * Soldiers walk through the streets in groups. Group 3 follows the transition "t3", which moves the objects
 * "lod_solider31" to "lod_solider40".
 */
const LAST_GROUP = 10;
const MOST_IN_GROUP = 10;
/** Scale of the walking figures relative to the figures on a battlefield. */
const SIZE = 0.6;
/** Scale of the shadow below a walking figure. The picture is made for heroes on horses. */
const SHADOW_SIZE = 0.5;

interface Walker {
  /** Invisible object that a transition of the scenery moves along a path. `body` follows this object. */
  guide: UiObject;
  body: UiObject;
  ani: GameAniBase;
  x: number;
  y: number;
  /** Only the hero of the tutorial runs. All others walk. */
  runs: boolean;
}

/**
 * Figures in the streets of the city: groups of soldiers, and in the tutorial a running hero. Each follows an invisible
 * object that moves along a path. `place` is the layer of the buildings, where figures further down the map cover what
 * is behind them.
 */
export class CityWalkers {
  private walkers: Walker[] = [];

  constructor(private readonly place: UiComponent) {}

  /** Adds the groups of soldiers whose paths are in a layer of the scenery. */
  createSoliderAni(layer: UiComponent): void {
    const models = TemplateReader.getGameConfig(WALKERS).split(',');
    for (let group = 0; group <= LAST_GROUP; group++) {
      const path = layer.findTransition(`t${group}`);
      if (path) path.timeScale = numberSetting(PATH_SPEED);
      for (const guide of guidesOf(layer, group)) this.add(guide, models[group], ResConfig.ANI_ARMY, { runs: false });
    }
  }

  /** Adds a figure that follows `guide`. `kind`: whether `model` is a soldier or a hero. */
  add(guide: UiObject, model: string, kind: string, { runs }: { runs: boolean }): UiObject {
    const ani = new GameAniBase();
    ani.setData(
      model,
      BattleConfig.DIR_BOTTOM,
      runs ? BattleConfig.UNIT_BEHAVIOR_RUN : BattleConfig.UNIT_BEHAVIOR_WALK,
      BattleConfig.UINIT_PIVOTX,
      BattleConfig.UINIT_PIVOTY,
      BattleConfig.UNIT_PLAY_FRAME_TIME,
      kind,
    );
    const shadow = UiPackage.create('Common', 'shadow')!;
    shadow.setPivot(0.5, 0.5, true);
    shadow.setScale(SHADOW_SIZE, SHADOW_SIZE);
    ani.addChildAt(shadow.node, 0);
    const body = new UiObject(ani);
    body.touchable = false;
    body.setScale(SIZE, SIZE);
    this.place.addChild(body);
    this.walkers.push({ guide, body, ani, x: guide.x, y: guide.y, runs });
    return body;
  }

  /**
   * Moves each figure to its path object and turns the figure in the direction of the movement. Figures that do not
   * move are drawn standing.
   */
  frameUpdate(): void {
    for (const walker of this.walkers) {
      const { guide, body, ani } = walker;
      const { x, y } = guide;
      const isMoving = x !== walker.x || y !== walker.y;
      if (isMoving) ani.dir = BattleFormula.calcDir(walker.x, walker.y, x, y);
      const behavior = behaviorOf(walker, isMoving);
      // Setting it again would restart the animation.
      if (ani.behavior !== behavior) ani.behavior = behavior;
      walker.x = x;
      walker.y = y;
      body.setXY(x, y);
    }
    this.sort();
  }

  /**
   * Updates the drawing order of the figures. Each swap makes the renderer rebuild the city, so figures at the same
   * height keep their order, and the two loops avoid temporary swaps.
   */
  private sort(): void {
    const bodies = this.walkers.map(({ body }) => body);
    // The hundredths keep the order of figures at the same height.
    const orders = bodies.map(({ y }, index) => Math.floor(y) + index / 100);
    // First lowers orders from the first figure on, then raises the others from the last one on.
    for (let i = 0; i < bodies.length; i++) if (orders[i] < bodies[i].sortingOrder) bodies[i].sortingOrder = orders[i];
    for (let i = bodies.length - 1; i >= 0; i--) bodies[i].sortingOrder = orders[i];
  }

  showSoldiers(isShown: boolean): void {
    for (const { body, runs: isHero } of this.walkers) if (!isHero) body.visible = isShown;
  }

  /** Where the hero of the tutorial is; undefined without him. */
  get heroPlace(): { x: number; y: number } | undefined {
    return this.walkers.find(({ runs }) => runs)?.guide;
  }

  removeHero(): void {
    for (const { body, runs: isHero } of this.walkers) if (isHero) body.dispose();
    this.walkers = this.walkers.filter(({ runs: isHero }) => !isHero);
  }

  clear(): void {
    for (const { body } of this.walkers) body.dispose();
    this.walkers = [];
  }
}

function behaviorOf({ runs }: Walker, isMoving: boolean): number {
  if (!isMoving) return BattleConfig.UNIT_BEHAVIOR_STAND;
  return runs ? BattleConfig.UNIT_BEHAVIOR_RUN : BattleConfig.UNIT_BEHAVIOR_WALK;
}

/** The objects that the soldiers of a group follow: "lod_solider31" to "lod_solider40" for group 3. */
function guidesOf(layer: UiComponent, group: number): UiObject[] {
  const guides: UiObject[] = [];
  for (let member = 1; member <= MOST_IN_GROUP; member++) {
    const guide = layer.findChild(`lod_solider${group * MOST_IN_GROUP + member}`) as UiObject | null;
    if (!guide) break;
    guides.push(guide);
  }
  return guides;
}
