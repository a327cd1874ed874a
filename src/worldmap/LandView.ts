import { CityData } from './CityData';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { clamp } from '../engine/clamp';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiGraph } from '../engine/ui/UiGraph';
import { UiLoader } from '../engine/ui/UiLoader';
import type { UiObject } from '../engine/ui/UiObject';

const PICTURE_SIZE = 1024;
const PICTURES = 6;
const COLUMNS = 3;
/** Size of the dashes that mark a road, in pixels of the large map. */
const DASH = { length: 24, gap: 14, width: 12, outline: 2 };
/** Pixels by which a city's ground and the roads lie above the city's coordinates. */
export const GROUND_OFFSET = 20;

/**
 * Colours of roads: `own` between two cities of the player's legion, `open` from one of its cities to a city of another
 * owner, `other` for all other roads.
 */
const ROAD_COLORS = { own: '#50ffb3', open: '#b1ff5e', other: '#fff3cf' };
const DASH_OUTLINE = '#343434';

export interface Road {
  ends: [number, number];
  line: UiGraph;
}

/** Fills the map with its background, which consists of several pictures. */
export function layGround(ground: UiComponent): void {
  for (let i = 0; i < PICTURES; i++) {
    const picture = ground.addChild(new UiLoader());
    picture.setSize(PICTURE_SIZE, PICTURE_SIZE);
    picture.setXY((i % COLUMNS) * PICTURE_SIZE, Math.floor(i / COLUMNS) * PICTURE_SIZE);
    picture.url = ResConfig.getLegionMapBg(i + 1);
  }
}

/** Draws dashes on every road between two cities. `layerOf` returns the component for a road that begins at `x`. */
export function layRoads(layerOf: (x: number) => UiComponent): Road[] {
  const roads: Road[] = [];
  for (const { id, route, legionCoor } of TemplateReader.getTemplateArray(TemplateReader.CITY))
    for (const neighbour of splitList(route).map(Number)) {
      const neighbourCity = TemplateReader.getTemplateById(TemplateReader.CITY, neighbour);
      // Both cities name the road, but it is drawn only once.
      const isDrawnAlready = neighbour < id;
      if (!neighbourCity || isDrawnAlready) continue;
      const [x, y] = splitList(legionCoor).map(Number);
      const [toX, toY] = splitList(neighbourCity.legionCoor).map(Number);
      const line = layerOf(x).addChild(new UiGraph());
      line.name = `${id}-${neighbour}`;
      // A horizontal line from the first city, turned towards the second one.
      line.setPivot(0, 0.5, true);
      line.setSize(Math.hypot(toX - x, toY - y), DASH.width);
      line.setXY(x, y - GROUND_OFFSET);
      line.rotation = (Math.atan2(toY - y, toX - x) * 180) / Math.PI;
      line.drawShape({
        shape: 'dashes',
        dash: [DASH.length, DASH.gap],
        corner: DASH.width / 2,
        fill: ROAD_COLORS.other,
        line: DASH.outline,
        lineColor: DASH_OUTLINE,
      });
      roads.push({ ends: [id, neighbour], line });
    }
  return roads;
}

/** Shows the roads between visible cities. The colour depends on who holds their ends. */
export function showRoads(roads: readonly Road[], isShown: (id: number) => boolean): void {
  for (const { ends, line } of roads) {
    line.visible = ends.every(isShown);
    line.color = colorOf(ends);
  }
}

function colorOf(ends: Road['ends']): string {
  const ownEnds = ends.filter((id) => CityData.inst.getCityInfo(id)?.isMyLegion()).length;
  if (ownEnds === 2) return ROAD_COLORS.own;
  const isOpen = ownEnds === 1 && CityData.inst.isCityConnect(...ends);
  return isOpen ? ROAD_COLORS.open : ROAD_COLORS.other;
}

/** Radius of the map's corners in pixels. The frames around the map have the same radius. */
const CORNER_RADIUS = 8;

/** Map of the cities: either small with a viewfinder, or large and draggable. */
export class LandView {
  isSmall = true;
  private smallScale: number;

  /** The small map is scaled to fit into its view, but never below `leastScale`. */
  constructor(
    private readonly map: UiComponent,
    private readonly land: UiComponent,
    private readonly finder: UiObject,
    private readonly leastScale: number,
  ) {
    this.smallScale = leastScale;
    map.makeScroll({ direction: 'both', clip: true });
    map.on('up', this, this.moveFinder);
  }

  private setScale(scale: number): void {
    this.land.setScale(scale, scale);
    this.map.scrollPane?.setContentSize(this.land.width * scale, this.land.height * scale);
    this.map.clipCorner = CORNER_RADIUS;
    this.showDetails(this.land);
  }

  /**
   * Texts beside the cities would be unreadable on the small map. State 1 of the UI controller `c_far` hides them and
   * enlarges the city.
   */
  private showDetails(layer: UiComponent): void {
    for (const child of layer.children)
      if (child instanceof UiComponent && !child.setPage('c_far', this.isSmall)) this.showDetails(child);
  }

  /** Switches to the small map, and shows the viewfinder in the size of what the large map would show. */
  showSmall(): void {
    const { map, land, finder, leastScale } = this;
    const scaleToFit = Math.min(map.width / land.width, map.height / land.height);
    const smallScale = Math.max(leastScale, scaleToFit);
    this.smallScale = smallScale;
    this.isSmall = true;
    this.setScale(smallScale);
    map.scrollPane!.touchEffect = false;
    map.scrollPane!.scrollTo(0, 0);
    // The large map has scale 1.
    finder.setSize(map.width * smallScale, map.height * smallScale);
    finder.visible = true;
  }

  /** Switches to the large map, and scrolls to the part in the viewfinder. */
  showLarge(): void {
    const { map, finder, smallScale } = this;
    const x = (finder.x - map.x) / smallScale;
    const y = (finder.y - map.y) / smallScale;
    this.isSmall = false;
    this.setScale(1);
    map.scrollPane!.touchEffect = true;
    map.scrollPane!.scrollTo(x, y);
    finder.visible = false;
  }

  toggle(): void {
    if (this.isSmall) this.showLarge();
    else this.showSmall();
  }

  /** Centres the viewfinder on a point of the small map. */
  frame(x: number, y: number): void {
    const { map, finder } = this;
    // The viewfinder stays inside the map.
    const left = clamp(x - finder.width / 2, 0, map.width - finder.width);
    const top = clamp(y - finder.height / 2, 0, map.height - finder.height);
    finder.setXY(map.x + left, map.y + top);
  }

  /** Centres the viewfinder on a point given in pixels of the large map. */
  frameLand(x: number, y: number): void {
    this.frame(x * this.smallScale, y * this.smallScale);
  }

  /** Called when the player taps the map. */
  private moveFinder(info: { stageX: number; stageY: number }): void {
    if (!this.isSmall) return;
    const { x, y } = this.map.stageToLocal(info.stageX, info.stageY);
    this.frame(x, y);
  }
}
