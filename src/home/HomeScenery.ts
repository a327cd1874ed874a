import { BattleConfig } from '../battle/sim/BattleConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { ResConfig } from '../core/ResConfig';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { Transition } from '../engine/ui/Transition';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { BuildData } from './BuildData';
import { CityWalkers, PATH_SPEED } from './CityWalkers';

const GUIDE_HERO = '1018';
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
  /** While the hero of the tutorial runs through the city, the soldiers are hidden. */
  private m_isGuideSoliderAni = false;
  /** Trail of shadows behind the hero of the tutorial, until he has arrived. */
  private m_guideEffect: { recover(): void; destroy(): void } | null = null;

  constructor(private readonly map: CityMap) {
    map.buildings.node.enableRenderGroup();
    this.walkers = new CityWalkers(map.buildings);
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
    const layer = this.make(Layer.SOLDIERS, 'com_show_ui', 'name_show_ui_layer');
    this.map.m_homeMap.addChildAt(layer, ABOVE_GROUND);
    this.moveGrovesToBuildings(layer);
    // Only the path objects are left in the layer. They move, but must stay invisible.
    layer.node.renderable = false;
    this.updateShowUI();
    this.walkers.createSoliderAni(layer);
    this.updateGuideSoliderAni();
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
    this.updateGuideSoliderAni();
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

  // Tutorial: a hero runs through the city

  /**
   * Lets the hero run, and moves the view to where he will arrive. Without the path, the tutorial continues at once.
   */
  createGuideSoliderAni(): void {
    const layer = this.layers[Layer.SOLDIERS];
    const guide = layer?.findChild('lod_guide_solider1') as UiObject | null;
    const path = layer?.findTransition('t_guide');
    if (!guide || !path) {
      GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
      return;
    }
    path.timeScale = numberSetting(PATH_SPEED);
    const hero = this.walkers.add(guide, GUIDE_HERO, ResConfig.ANI_HERO, { runs: true });
    path.play(Callback.of(this, this.onEndGuideSoliderAni));
    const { x, y } = endOfPath(guide, path);
    this.map.lookAtPoint(x, y);
    this.m_guideEffect = this.playShadow(hero);
    this.m_isGuideSoliderAni = true;
    this.updateGuideSoliderAni();
  }

  private updateGuideSoliderAni(): void {
    this.walkers.showSoldiers(!this.m_isGuideSoliderAni);
  }

  /** Adds a trail of shadows to the hero, until it is removed. */
  private playShadow({ node }: UiObject) {
    const [x, y, height] = [0, 0, 0];
    const removesItself = false;
    const { BattleEffectPlay } = ManageBasis.classes;
    return BattleEffectPlay.playHomeEffect(BattleConfig.EFF_RUSH_SHADOW, [node, node], x, y, height, removesItself);
  }

  /** Called when the hero has arrived. He stays there until the tutorial removes him. */
  private onEndGuideSoliderAni(): void {
    const { heroPlace } = this.walkers;
    if (heroPlace) this.map.lookAtPoint(heroPlace.x, heroPlace.y);
    this.m_guideEffect?.recover();
    this.m_guideEffect = null;
    GameEventManager.event(E.HOME_MAP_PLAY_GUIDE_ANI_END);
  }

  /** Removes the hero of the tutorial and shows the soldiers again. */
  destroyGuideSoliderAni(): void {
    this.m_isGuideSoliderAni = false;
    this.dropGuideEffect();
    this.walkers.removeHero();
    this.updateGuideSoliderAni();
  }

  private dropGuideEffect(): void {
    this.m_guideEffect?.destroy();
    this.m_guideEffect = null;
  }
}

/** The place to which the transition `path` moves `guide`. Its first movement contains the distance from the start. */
function endOfPath(guide: UiObject, path: Transition): { x: number; y: number } {
  const [movement] = path.keyData;
  const [distanceX, distanceY] = (movement?.end as number[] | undefined) ?? [0, 0];
  return { x: guide.x + distanceX, y: guide.y + distanceY };
}
