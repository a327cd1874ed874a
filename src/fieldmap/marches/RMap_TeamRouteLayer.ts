import { Container } from 'pixi.js';
import { SysGameConfig } from '../../core/SysGameConfig';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { type Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { Look, RouteArrowLayer } from './RouteArrowLayer';
import { distanceBetween } from './ways';
import { OrderPreview } from '../taps/OrderPreview';
import { drawnRouteOf, getMarchingType } from './drawnRoutes';

// Draws the routes of all moving marches as lines of arrows, and the route of an order that the player is choosing
// (`OrderPreview`). The colour of a route tells whose march it is, and whether it threatens the player. `ArrowUpData` lays
// the arrows out several times a second.

/** Arrows are laid out again after this many frames, or when the view leaves the area filled with arrows. */
const FRAMES_PER_LAYOUT = 12;
/** Map pixels around the view that are filled with arrows. */
const ARROW_MARGIN = 320;
/** Layer with the routes of marches, and the preview of an order. */
export class RMap_TeamRouteLayer extends ComponentBasis {
  static inst: RMap_TeamRouteLayer | null = null;

  /** The route of an order that the player is choosing. */
  readonly order = new OrderPreview(() => this.MapMarchingUpData());
  private readonly arrows = new RouteArrowLayer(this.node as Container);
  /** Frames since the last layout of the arrows. */
  private frames = 0;
  /** The part of the map that is filled with arrows. */
  private RectPixel: Rect = { x: 0, y: 0, width: 0, height: 0 };

  constructor() {
    super();
    RMap_TeamRouteLayer.inst = this;
    this.touchable = false;
    this.node.enableRenderGroup();
  }

  /** Lays out the arrows again in the next frame. */
  MapMarchingUpData(): void {
    this.frames = FRAMES_PER_LAYOUT;
  }

  /**
   * Called in each frame. Lays out the arrows when the view shows a new area, and from time to time because the marches
   * have moved on.
   */
  MapTimeUpLoop(now: number, view: Rect): void {
    this.frames++;
    const isLayoutDue = this.frames >= FRAMES_PER_LAYOUT;
    const showsNewArea = !isWithin(view, this.RectPixel);
    if (!isLayoutDue && !showsNewArea) return;
    this.frames = 0;
    // Arrows around the view too, so that small moves of the view need no new layout.
    this.RectPixel = {
      x: view.x - ARROW_MARGIN,
      y: view.y - ARROW_MARGIN,
      width: view.width + 2 * ARROW_MARGIN,
      height: view.height + 2 * ARROW_MARGIN,
    };
    this.ArrowUpData(now);
  }

  /** Draws arrows along the routes of all moving marches and along the preview. */
  private ArrowUpData(now: number): void {
    this.arrows.begin(this.RectPixel);
    for (const march of ResouMapData.getMarchingMoveData()) {
      const isHiddenByTutorial = SysGameConfig.GUIDE_ONGOING && !march.IsMy();
      const isBeatenInKingWar = !!march.MapType && !march.HpPer;
      if (isHiddenByTutorial || isBeatenInKingWar) continue;
      const { way, lengths, passedDistance } = drawnRouteOf(march, now);
      if (way.length > 1) this.arrows.add(way, lengths, passedDistance, getMarchingType(march));
    }
    const { SimulaTionRoute: preview } = this.order;
    if (preview) this.arrows.add(preview, [distanceBetween(...preview)], 0, Look.PREVIEW);
    this.arrows.end();
  }

  override onDestroy(): void {
    super.onDestroy();
    this.order.dispose();
    RMap_TeamRouteLayer.inst = null;
  }
}

const isWithin = (inner: Rect, outer: Rect): boolean =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;
