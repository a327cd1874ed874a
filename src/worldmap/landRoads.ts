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

/**
 * Continues the land beyond its right and its lower edge, for screens that show more than the whole map. The pictures at
 * the edges are mirrored there, so that no seam is visible.
 */
export function extendGround(ground: UiComponent): void {
  const rows = PICTURES / COLUMNS;
  const addMirrored = (column: number, row: number, sides: { right?: boolean; below?: boolean }) => {
    const picture = ground.addChild(new UiLoader());
    picture.setSize(PICTURE_SIZE, PICTURE_SIZE);
    picture.setScale(sides.right ? -1 : 1, sides.below ? -1 : 1);
    picture.setXY((column + (sides.right ? 2 : 0)) * PICTURE_SIZE, (row + (sides.below ? 2 : 0)) * PICTURE_SIZE);
    picture.url = ResConfig.getLegionMapBg(row * COLUMNS + column + 1);
  };
  for (let row = 0; row < rows; row++) addMirrored(COLUMNS - 1, row, { right: true });
  for (let column = 0; column < COLUMNS; column++) addMirrored(column, rows - 1, { below: true });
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
