import { Container, Sprite, Texture } from 'pixi.js';
import { type Point, type Rect } from '../grid';
import { ARROW_WIDTH } from './MarchingClass';
import { packagePicture } from '../pictures';
import { arrowsInView } from './routeArrows';

// A route on a field map is drawn as a line of arrows. Their colour tells whose march it is (`Look`). Where routes
// overlap, only the most important one has an arrow.
//
// The arrows are laid out again from time to time: `begin`, then `add` for each route, then `end`.

/** Arrows of different routes within this many map pixels overlap: only one of them is drawn. */
const SAME_PLACE = 24;
/** Upper limit for the rows in `placeKey`: the height of a map in units of `SAME_PLACE`. */
const MAX_ROWS = 4096;

/**
 * Colours of route arrows. Where routes overlap, only the colour with the lowest value is drawn. A preview covers all
 * other routes.
 */
export enum Look {
  HOSTILE,
  OWN,
  ALLIED,
  OTHER,
  PREVIEW,
}
const PICTURES = ['line_red', 'line_yellow', 'line_blue', 'line_white', 'line_side1'];

/** The arrows of all routes on a field map. */
export class RouteArrowLayer {
  private readonly textures: Texture[] = PICTURES.map(() => Texture.EMPTY);
  /** All arrows that exist. The first `used` of them are in use. */
  private readonly arrows: Sprite[] = [];
  private used = 0;
  /** The arrows that are drawn, by `placeKey`. */
  private readonly ShowRouteMap1 = new Map<number, { look: Look; arrow: Sprite }>();
  /** The part of the map that is filled with arrows. */
  private area: Rect = { x: 0, y: 0, width: 0, height: 0 };

  constructor(private readonly node: Container) {
    PICTURES.forEach((name, i) => packagePicture(name, (texture) => (this.textures[i] = texture)));
  }

  /** Begins a new layout in a part of the map. */
  begin(area: Rect): void {
    this.area = area;
    this.used = 0;
    this.ShowRouteMap1.clear();
  }

  /** Draws the arrows of a route, except where a more important route already has an arrow. */
  add(way: readonly Point[], lengths: readonly number[], passedDistance: number, look: Look): void {
    arrowsInView(way, lengths, passedDistance, this.area, ARROW_WIDTH, (x, y, angle) => {
      const key = placeKey(x, y);
      const existing = this.ShowRouteMap1.get(key);
      if (existing && !replaces(look, existing.look)) return;
      const arrow = existing?.arrow ?? this.nextArrow();
      arrow.texture = this.textures[look];
      arrow.position.set(x, y);
      arrow.rotation = angle;
      this.ShowRouteMap1.set(key, { look, arrow });
    });
  }

  /** The next arrow of the previous layout, or a new one when all of them are in use. */
  private nextArrow(): Sprite {
    let arrow = this.arrows[this.used];
    if (!arrow) {
      arrow = new Sprite({ anchor: 0.5 });
      this.arrows.push(arrow);
      this.node.addChild(arrow);
    }
    arrow.visible = true;
    this.used++;
    return arrow;
  }

  /** Ends the layout: hides the arrows that no route needs. */
  end(): void {
    for (const unusedArrow of this.arrows.slice(this.used)) unusedArrow.visible = false;
  }
}

/** The preview replaces all other arrows. Among these, looks with lower values are more important. */
const replaces = (look: Look, existing: Look): boolean => look === Look.PREVIEW || look < existing;

/** The same key for all points within `SAME_PLACE` map pixels. */
const placeKey = (x: number, y: number): number => Math.round(x / SAME_PLACE) * MAX_ROWS + Math.round(y / SAME_PLACE);
