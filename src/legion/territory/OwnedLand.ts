import { Graphics, type PointData } from 'pixi.js';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { GROUND_OFFSET } from '../../worldmap/landRoads';

/** Radius of the land around a city, in pixels of the large map. It ends earlier where another city is nearer. */
const RADIUS = 200;
/** Number of points on the border of a city's land. */
const POINTS = 120;
/** Widths of the line around the land of an owner, and of the paler band inside it. */
const LINE_WIDTH = 8;
const BAND_WIDTH = 34;

/** Who holds a city. Cities with the same `id` have a common border. */
export interface LandOwner {
  id: number;
  colour: string;
  isOwn: boolean;
}

interface BorderPoint extends PointData {
  /** Id of the city whose land begins here; 0 where the land belongs to no city. */
  neighbour: number;
  /** Direction to the city, with length 1. */
  inwards: PointData;
}

/** Colours the land around each city like the flag of its owner, and draws a border around the land of each owner. */
export class OwnedLand {
  private readonly drawing = new Graphics();
  private readonly borders: ReadonlyMap<number, BorderPoint[]>;

  constructor(layer: UiComponent) {
    layer.node.addChild(this.drawing);
    const cities = TemplateReader.getTemplateArray(TemplateReader.CITY).map(({ id, legionCoor }) => {
      const [x, y] = splitList(legionCoor).map(Number);
      return { id, x, y: y - GROUND_OFFSET };
    });
    this.borders = new Map(cities.map((city) => [city.id, borderOf(city, cities)]));
  }

  /** Draws the land of all cities that have an owner. */
  show(owners: ReadonlyMap<number, LandOwner>): void {
    const { drawing } = this;
    drawing.clear();
    // The line around the player's land covers those of his neighbours.
    const ownLast = [...owners].sort(([, a], [, b]) => Number(a.isOwn) - Number(b.isOwn));
    for (const [city, { id, colour, isOwn }] of ownLast) {
      const border = this.borders.get(city)!;
      drawing.poly(border).fill({ color: colour, alpha: isOwn ? 0.3 : 0.2 });

      // There is no line between two cities of the same owner.
      const isOuter = border.map(({ neighbour }) => owners.get(neighbour)?.id !== id);
      const traceOuter = (inset: number) => {
        for (let i = 0; i <= border.length; i++) {
          const { x, y, inwards } = border[i % border.length];
          const continuesLine = i > 0 && isOuter[i - 1];
          drawing[continuesLine ? 'lineTo' : 'moveTo'](x + inset * inwards.x, y + inset * inwards.y);
        }
      };
      traceOuter(BAND_WIDTH / 2);
      drawing.stroke({ color: colour, width: BAND_WIDTH, alpha: 0.5, join: 'round' });
      traceOuter(0);
      drawing.stroke({ color: isOwn ? '#fff0b8' : colour, width: LINE_WIDTH, cap: 'round', join: 'round' });
    }
  }
}

/** The border of the land that is nearer to this city than to any other one. */
function borderOf(city: PointData & { id: number }, cities: readonly (PointData & { id: number })[]): BorderPoint[] {
  return Array.from({ length: POINTS }, (_, i) => {
    const angle = (2 * Math.PI * i) / POINTS;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    let distance = RADIUS;
    let neighbour = 0;
    for (const other of cities) {
      const [dx, dy] = [other.x - city.x, other.y - city.y];
      const towardsOther = dx * cos + dy * sin;
      if (towardsOther <= 0) continue;
      // Here both cities are equally far away.
      const middle = (dx * dx + dy * dy) / (2 * towardsOther);
      if (middle < distance) [distance, neighbour] = [middle, other.id];
    }
    const [x, y] = [city.x + distance * cos, city.y + distance * sin];
    return { ...bent(x, y), neighbour, inwards: { x: -cos, y: -sin } };
  });
}

/** Moves a point a little, so that borders are no straight lines. Points at the same place stay together. */
function bent(x: number, y: number): PointData {
  return {
    x: x + 12 * Math.sin(y / 31) + 7 * Math.sin(y / 13 + x / 40),
    y: y + 12 * Math.sin(x / 29) + 7 * Math.sin(x / 15 + y / 37),
  };
}
