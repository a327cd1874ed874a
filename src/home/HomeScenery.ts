import { BattleConfig } from '../battle/sim/BattleConfig';
import { BattleFormula } from '../battle/sim/BattleFormula';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { Transition } from '../engine/ui/Transition';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { BuildData } from './BuildData';

const PATH_SPEED = 701020;
const WALKERS = 701021;
const GUIDE_HERO = '1018';
/**
 * Soldiers walk through the streets in groups. Group 3 follows the transition "t3", which moves the objects
 * "lod_solider31" to "lod_solider40".
 */
const LAST_GROUP = 10;
const MOST_IN_GROUP = 10;
/** Highest number of plots on which a grove can stand. */
const GROVES = 50;
/** Place of a layer among the children of the map: only the pictures of the ground are below it. */
const ABOVE_GROUND = 1;

enum Layer {
  /** Groves, and the paths of the soldiers. */
  SOLDIERS,
  GROUND,
  SKY,
}

/** Scale of the walking figures relative to the figures on a battlefield. */
const SIZE = 0.6;
/** Scale of the shadow below a walking figure. The picture is made for heroes on horses. */
const SHADOW_SIZE = 0.5;
const CLOUD_SPEED = 0.05;
/** Milliseconds until each layer of the scenery is created when the city map is new. The buildings must load first. */
const FIRST_DELAYS = [3000, 4000, 5000];
const LATER_DELAYS = [6000, 8000, 10000];

/** Panels that cover the city. While one is open, the animations of the city are hidden. */
const COVERING = new Set<number>([
  P.PLAYER_HEAD,
  P.ACTIVITY_ONLINE_REWARD,
  P.ACTIVITY_THREE_DAY_TARGET,
  P.ACTIVITY_LIMITED_TIME_SIGN,
  P.ACTIVITY_LIMITED_TIME_SIGN_TIP,
  P.ACTIVITY_PAY_FIRST,
  P.ACTIVITY_RANK,
  P.ACTIVITY_RECRUIT,
  P.ACTIVITY_RECRUIT_RECORD,
  P.ACTIVITY_LEGION_RANK,
  P.ACTIVITY_MAGIC_ARMY_ATTACK_CITY,
  P.ACTIVITY_GOD_WILL_CHALLENGE,
  P.ACTIVITY_TIMELIMIT_ACT,
  P.COMMON_PLAYER_INFORMATION,
  P.GUIDE_MISSION_DETAIL,
  P.SERVER_MISSION,
  P.ACTIVITY_RECRUIT_GIFT,
  P.LEGION_BAOKU,
  P.ACTIVITY_HERO_RECRUIT,
]);

interface Walker {
  /** Invisible object that a transition of the layer moves along a path. `body` follows this object. */
  guide: UiObject;
  body: UiObject;
  ani: GameAniBase;
  x: number;
  y: number;
  /** Only the hero of the tutorial runs. All others walk. */
  runs: boolean;
}

function behaviorOf({ runs }: Walker, isMoving: boolean): number {
  if (!isMoving) return BattleConfig.UNIT_BEHAVIOR_STAND;
  return runs ? BattleConfig.UNIT_BEHAVIOR_RUN : BattleConfig.UNIT_BEHAVIOR_WALK;
}

/** Members of `HomeMap` that the scenery uses. */
interface CityMap {
  readonly m_homeMap: UiComponent;
  /** Layer of buildings, groves and figures. Objects further down the map cover those behind them. */
  readonly buildings: UiComponent;
  lookAtPoint(x: number, y: number): void;
}

/** Scenery of the city: groves on closed plots, soldiers in the streets, grazing sheep, clouds and birds. */
export class HomeScenery {
  private readonly layers: (UiComponent | null)[] = [null, null, null];
  /** The groves by the number of the plot on which they stand. */
  private readonly m_mapShowUI = new Map<number, UiObject>();
  private walkers: Walker[] = [];
  private m_isGuideSoliderAni = false;
  private m_guideEffect: { recover(): void; destroy(): void } | null = null;

  constructor(private readonly map: CityMap) {
    map.buildings.node.enableRenderGroup();
  }

  /** Schedules the creation of the scenery's layers that do not exist yet. */
  scheduleLayers(isNewMap: boolean): void {
    const functions = [this.createEffectUI1, this.createEffectUI2, this.createEffectUI3];
    const delays = isNewMap ? FIRST_DELAYS : LATER_DELAYS;
    functions.forEach((create, index) => this.layers[index] || timer.once(delays[index], this, create));
    this.m_isGuideSoliderAni = false;
  }

  stop(): void {
    timer.clearAll(this);
  }

  /** Removes all layers, and the groves and figures among the buildings. */
  clear(): void {
    this.stop();
    this.dropGuideEffect();
    for (const { body } of this.walkers) body.dispose();
    for (const grove of this.m_mapShowUI.values()) grove.dispose();
    for (const layer of this.layers) layer?.dispose();
    this.layers.fill(null);
    this.walkers = [];
    this.m_mapShowUI.clear();
  }

  /** Creates a layer of the scenery. A city skin without this component gets an empty layer. */
  private make(index: number, component: string, name: string): UiComponent {
    const skinPackage = `BuildSkin${BuildData.instance.m_nSkinID}`;
    const layer = (UiPackage.create(skinPackage, component) as UiComponent | null) ?? new UiComponent();
    layer.name = name;
    layer.touchable = false;
    // Each layer has a separate render group, so that its animations do not make the renderer rebuild the rest of the
    // scene.
    layer.node.enableRenderGroup();
    this.layers[index] = layer;
    return layer;
  }

  /** Adds the groves, and the soldiers in the streets. One layer contains the groves and the paths of the soldiers. */
  private createEffectUI1(): void {
    const layer = this.make(Layer.SOLDIERS, 'com_show_ui', 'name_show_ui_layer');
    this.map.m_homeMap.addChildAt(layer, ABOVE_GROUND);
    this.moveGrovesToBuildings(layer);
    // Only the path objects are left in the layer. They move, but must stay invisible.
    layer.node.renderable = false;
    this.updateShowUI();
    this.createSoliderAni(layer);
  }

  /** Moves the groves into the layer of the buildings, where each covers what is behind it. */
  private moveGrovesToBuildings(layer: UiComponent): void {
    for (let land = 0; land < GROVES; land++) {
      const grove = layer.findChild(`com_tree_${land}`) as UiObject | null;
      if (!grove) continue;
      this.m_mapShowUI.set(land, grove);
      grove.sortingOrder = Math.round(grove.y);
      // The picture of the grove overlaps the plots behind it. A tap there must reach these plots.
      grove.touchable = false;
      this.map.buildings.addChild(grove);
    }
  }

  /** Adds what moves on the ground, such as grazing sheep. */
  private createEffectUI2(): void {
    const layer = this.make(Layer.GROUND, 'com_show_tx', 'name_tx_layer');
    this.map.m_homeMap.addChildAt(layer, ABOVE_GROUND);
  }

  /** Adds what moves above the buildings, such as clouds and birds. The scenery is complete then. */
  private createEffectUI3(): void {
    const layer = this.make(Layer.SKY, 'com_show_tx2', 'name_tx2_layer');
    const { m_homeMap, buildings } = this.map;
    m_homeMap.addChildAt(layer, m_homeMap.children.indexOf(buildings) + 1);
    this.createSoliderAni(layer);
    const clouds = layer.findTransition('t_yun');
    if (clouds) clouds.timeScale = CLOUD_SPEED;
    GameEventManager.event(E.HOME_MAP_DISPLAY_SUCCESS);
  }

  /** Shows a grove on each place that has no plot yet. */
  updateShowUI(): void {
    for (const [land, grove] of this.m_mapShowUI) grove.visible = !BuildData.instance.m_aryLandData[land];
  }

  grove(land: number): UiObject | undefined {
    return this.m_mapShowUI.get(land);
  }

  /** Layers with animations, which are hidden while a panel covers the city. */
  get moving(): (UiComponent | null)[] {
    return [this.layers[Layer.GROUND], this.layers[Layer.SKY]];
  }

  // Walking figures

  /** Adds the groups of soldiers whose paths are in a layer. */
  private createSoliderAni(layer: UiComponent): void {
    const models = TemplateReader.getGameConfig(WALKERS).split(',');
    for (let group = 0; group <= LAST_GROUP; group++) {
      const path = layer.findTransition(`t${group}`);
      if (path) path.timeScale = numberSetting(PATH_SPEED);
      for (const guide of guidesOf(layer, group))
        this.addWalker(guide, models[group], ResConfig.ANI_ARMY, { runs: false });
    }
    this.updateGuideSoliderAni();
  }

  /** Adds a figure that follows `guide` through the streets. `kind`: whether `model` is a soldier or a hero. */
  private addWalker(guide: UiObject, model: string, kind: string, { runs }: { runs: boolean }): void {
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
    this.map.buildings.addChild(body);
    this.walkers.push({ guide, body, ani, x: guide.x, y: guide.y, runs });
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
    this.sortWalkers();
  }

  /**
   * Updates the drawing order of the figures. Each swap makes the renderer rebuild the city, so figures at the same
   * height keep their order, and the two loops avoid temporary swaps.
   */
  private sortWalkers(): void {
    const bodies = this.walkers.map(({ body }) => body);
    // The hundredths keep the order of figures at the same height.
    const orders = bodies.map(({ y }, index) => Math.floor(y) + index / 100);
    // First lowers orders from the first figure on, then raises the others from the last one on.
    for (let i = 0; i < bodies.length; i++) if (orders[i] < bodies[i].sortingOrder) bodies[i].sortingOrder = orders[i];
    for (let i = bodies.length - 1; i >= 0; i--) bodies[i].sortingOrder = orders[i];
  }

  /** Hides the soldiers while the hero of the tutorial runs through the city. */
  private updateGuideSoliderAni(): void {
    for (const { body, runs: isHero } of this.walkers) if (!isHero) body.visible = !this.m_isGuideSoliderAni;
  }

  // Tutorial: a hero runs through the city

  /** Lets the hero run, and moves the view to where he will arrive. Without the path, the tutorial continues at once. */
  createGuideSoliderAni(): void {
    const layer = this.layers[Layer.SOLDIERS];
    const guide = layer?.findChild('lod_guide_solider1') as UiObject | null;
    const path = layer?.findTransition('t_guide');
    if (!guide || !path) {
      GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
      return;
    }
    path.timeScale = numberSetting(PATH_SPEED);
    this.addWalker(guide, GUIDE_HERO, ResConfig.ANI_HERO, { runs: true });
    path.play(Callback.of(this, this.onEndGuideSoliderAni));
    const { x, y } = endOfPath(guide, path);
    this.map.lookAtPoint(x, y);
    this.m_guideEffect = this.playShadow();
    // Hides the soldiers.
    this.m_isGuideSoliderAni = true;
    this.updateGuideSoliderAni();
  }

  /** Adds a trail of shadows to the newest figure, until it is removed. */
  private playShadow() {
    const { node } = this.walkers.at(-1)!.body;
    const [x, y, height] = [0, 0, 0];
    const removesItself = false;
    const { BattleEffectPlay } = ManageBasis.classes;
    return BattleEffectPlay.playHomeEffect(BattleConfig.EFF_RUSH_SHADOW, [node, node], x, y, height, removesItself);
  }

  /** Called when the hero has arrived. He stays there until the tutorial removes him. */
  private onEndGuideSoliderAni(): void {
    const hero = this.walkers.find(({ runs }) => runs);
    if (hero) this.map.lookAtPoint(hero.guide.x, hero.guide.y);
    this.m_guideEffect?.recover();
    this.m_guideEffect = null;
    GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
  }

  /** Removes the hero of the tutorial and shows the soldiers again. */
  destroyGuideSoliderAni(): void {
    this.m_isGuideSoliderAni = false;
    this.dropGuideEffect();
    for (const { body, runs: isHero } of this.walkers) if (isHero) body.dispose();
    this.walkers = this.walkers.filter(({ runs: isHero }) => !isHero);
    this.updateGuideSoliderAni();
  }

  private dropGuideEffect(): void {
    this.m_guideEffect?.destroy();
    this.m_guideEffect = null;
  }

  /** Whether an open panel covers the city, so that its animations can be hidden. */
  static isCovered(): boolean {
    return ManageBasis.PanelManage.getShowPanelArr().some(({ panelID }) => COVERING.has(panelID));
  }
}

/** The place to which the transition `path` moves `guide`. Its first movement contains the distance from the start. */
function endOfPath(guide: UiObject, path: Transition): { x: number; y: number } {
  const [movement] = path.keyData;
  const [distanceX, distanceY] = (movement?.end as number[] | undefined) ?? [0, 0];
  return { x: guide.x + distanceX, y: guide.y + distanceY };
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
