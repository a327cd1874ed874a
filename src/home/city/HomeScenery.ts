import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { timer } from '../../engine/Timers';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BuildData } from '../BuildData';
import { CityWalkers } from './CityWalkers';
import { TutorialHero } from './TutorialHero';

/** Highest number of plots on which a grove can stand. */
const GROVES = 50;
/** Place of a layer among the children of the map: only the pictures of the ground are below it. */
const ABOVE_GROUND = 1;

/** The layers of the scenery. The groves and figures that they contain are moved among the buildings. */
enum Layer {
  /** Groves on closed plots, and the paths of soldiers in the streets. */
  STREETS,
  /** Animations on the ground, such as grazing sheep. */
  GROUND,
  /** Animations above the buildings, such as clouds and birds, and further paths of soldiers. */
  SKY,
}

const CLOUD_SPEED = 0.05;
/** Milliseconds until each layer of the scenery is created when the city map is new. The buildings must load first. */
const FIRST_DELAYS = [3000, 4000, 5000];
const LATER_DELAYS = [6000, 8000, 10000];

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
  private readonly walkers: CityWalkers;
  private readonly tutorialHero: TutorialHero;

  constructor(private readonly map: CityMap) {
    map.buildings.node.enableRenderGroup();
    this.walkers = new CityWalkers(map.buildings);
    this.tutorialHero = new TutorialHero(this.walkers, (x, y) => map.lookAtPoint(x, y));
  }

  /** Schedules the creation of the scenery's layers that do not exist yet. */
  scheduleLayers(isNewMap: boolean): void {
    const functions = [this.createEffectUI1, this.createEffectUI2, this.createEffectUI3];
    const delays = isNewMap ? FIRST_DELAYS : LATER_DELAYS;
    functions.forEach((create, index) => this.layers[index] || timer.once(delays[index], this, create));
    this.tutorialHero.reset();
  }

  stop(): void {
    timer.clearAll(this);
  }

  /** Removes all layers, and the groves and figures among the buildings. */
  clear(): void {
    this.stop();
    this.tutorialHero.dropTrail();
    this.walkers.clear();
    for (const grove of this.m_mapShowUI.values()) grove.dispose();
    for (const layer of this.layers) layer?.dispose();
    this.layers.fill(null);
    this.m_mapShowUI.clear();
  }

  frameUpdate(): void {
    this.walkers.frameUpdate();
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
    const layer = this.make(Layer.STREETS, 'com_show_ui', 'name_show_ui_layer');
    this.map.m_homeMap.addChildAt(layer, ABOVE_GROUND);
    this.moveGrovesToBuildings(layer);
    // Only the path objects are left in the layer. They move, but must stay invisible.
    layer.node.renderable = false;
    this.updateShowUI();
    this.walkers.createSoliderAni(layer);
    this.tutorialHero.updateGuideSoliderAni();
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
    this.walkers.createSoliderAni(layer);
    this.tutorialHero.updateGuideSoliderAni();
    const clouds = layer.findTransition('t_yun');
    if (clouds) clouds.timeScale = CLOUD_SPEED;
    GameEventManager.event(E.HOME_MAP_DISPLAY_SUCCESS);
  }

  /** Shows a grove on each place that has no plot yet. */
  updateShowUI(): void {
    for (const [land, grove] of this.m_mapShowUI) grove.visible = !BuildData.instance.m_aryLandData[land];
  }

  /** Lets the hero of the tutorial run through the city. */
  createGuideSoliderAni(): void {
    this.tutorialHero.createGuideSoliderAni(this.layers[Layer.STREETS]);
  }

  destroyGuideSoliderAni(): void {
    this.tutorialHero.destroyGuideSoliderAni();
  }

  grove(land: number): UiObject | undefined {
    return this.m_mapShowUI.get(land);
  }

  /** Layers with animations, which are hidden while a panel covers the city. */
  get moving(): (UiComponent | null)[] {
    return [this.layers[Layer.GROUND], this.layers[Layer.SKY]];
  }
}
