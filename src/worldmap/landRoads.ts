import { CityData } from './CityData';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { UiComponent } from '../engine/ui/UiComponent';
import { UiGraph } from '../engine/ui/UiGraph';
import { UiLoader } from '../engine/ui/UiLoader';

// Background of the map of cities, and the roads between them. `layGround` and `layRoads` draw both once. `showRoads` updates
// the roads when a city has another owner or becomes visible.

const PICTURE_SIZE = 1024;
const PICTURES = 6;
const COLUMNS = 3;
/** Width of the map with the sea on its right side, in pixels of the large map. */
export const GROUND_WIDTH = 4 * PICTURE_SIZE;
/** Columns and rows of the pictures that show the sea beside the land. Their numbers follow those of the land. */
const SEA_PLACES = [
  [3, 0],
  [3, 1],
  [0, 2],
  [1, 2],
  [2, 2],
  [3, 2],
];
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
  for (let i = 0; i < PICTURES; i++) addPicture(ground, i + 1, i % COLUMNS, Math.floor(i / COLUMNS));
}

/** Continues the map beyond its right and its lower edge with the sea, for screens that show more than the whole land. */
export function extendGround(ground: UiComponent): void {
  for (const [i, [column, row]] of SEA_PLACES.entries()) addPicture(ground, PICTURES + i + 1, column, row);
}

function addPicture(ground: UiComponent, number: number, column: number, row: number): void {
  const picture = ground.addChild(new UiLoader());
  picture.setSize(PICTURE_SIZE, PICTURE_SIZE);
  picture.setXY(column * PICTURE_SIZE, row * PICTURE_SIZE);
  picture.url = ResConfig.getLegionMapBg(number);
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
