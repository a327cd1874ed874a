import { CanvasSource, DOMAdapter, Graphics, type ICanvas, type PointData, Sprite, Texture } from 'pixi.js';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { GROUND_OFFSET } from '../../worldmap/landRoads';

/** Radius of the land around a city, in pixels of the large map. It ends earlier where another city is nearer. */
const RADIUS = 200;
/** Number of points on the border of a city's land. */
const POINTS = 120;
/** Width of the line around the land of an owner. */
const LINE_WIDTH = 8;
/** Widths of the strips inside the line. They lie on each other, so that the colour fades towards the middle. */
const GLOW_WIDTHS = [12, 22, 32, 42] as const;
/** The colours are soft, so a small picture of them is enough. */
const COLOURS_SCALE = 1 / 4;

/** Who holds a city. Cities with the same `id` have a common border. */
export interface LandOwner {
  id: number;
  colour: string;
  isOwn: boolean;
}

interface BorderPoint extends PointData {
  /** Id of the city whose land begins here; 0 where the land belongs to no city. */
  neighbour: number;
}

/** Colours the land around each city like the flag of its owner, and draws a border around the land of each owner. */
export class OwnedLand {
  private readonly colours: ICanvas;
  private readonly texture: Texture;
  private readonly lines = new Graphics();
  private readonly borders: ReadonlyMap<number, BorderPoint[]>;

  constructor(layer: UiComponent) {
    this.colours = DOMAdapter.get().createCanvas(layer.width * COLOURS_SCALE, layer.height * COLOURS_SCALE);
    this.texture = new Texture({ source: new CanvasSource({ resource: this.colours }) });
    const picture = new Sprite(this.texture);
    picture.scale.set(1 / COLOURS_SCALE);
    layer.node.addChild(picture, this.lines);
    const cities = TemplateReader.getTemplateArray(TemplateReader.CITY).map(({ id, legionCoor }) => {
      const [x, y] = splitList(legionCoor).map(Number);
      return { id, x, y: y - GROUND_OFFSET };
    });
    this.borders = new Map(cities.map((city) => [city.id, borderOf(city, cities)]));
  }

  /** Draws the land of all cities that have an owner. */
  show(owners: ReadonlyMap<number, LandOwner>): void {
    const { colours, lines } = this;
    const context = colours.getContext('2d')!;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, colours.width, colours.height);
    context.scale(COLOURS_SCALE, COLOURS_SCALE);
    lines.clear();

    // The line around the player's land covers those of his neighbours.
    const lands = [...new Map([...owners.values()].map((owner) => [owner.id, owner])).values()];
    lands.sort((a, b) => Number(a.isOwn) - Number(b.isOwn));
    for (const { id, colour, isOwn } of lands) {
      const outlines = this.outlinesOf(id, owners);

      context.save();
      context.beginPath();
      for (const outline of outlines) {
        context.moveTo(outline[0].x, outline[0].y);
        for (const { x, y } of outline) context.lineTo(x, y);
        context.closePath();
      }
      // Only the inner half of each strip is drawn.
      context.clip();
      context.fillStyle = context.strokeStyle = colour;
      context.lineJoin = 'round';
      context.globalAlpha = isOwn ? 0.3 : 0.2;
      context.fill();
      context.globalAlpha = 0.2;
      for (const width of GLOW_WIDTHS) {
        context.lineWidth = 2 * width;
        context.stroke();
      }
      context.restore();

      for (const outline of outlines) lines.poly(outline);
      lines.stroke({ color: isOwn ? '#fff0b8' : colour, width: LINE_WIDTH, join: 'round' });
    }
    this.texture.source.update();
  }

  /** The closed lines around the land of an owner. There is no line between two of his cities. */
  private outlinesOf(ownerId: number, owners: ReadonlyMap<number, LandOwner>): PointData[][] {
    const parts: PointData[][] = [];
    for (const [city, { id }] of owners) {
      if (id !== ownerId) continue;
      const border = this.borders.get(city)!;
      const isOuter = border.map(({ neighbour }) => owners.get(neighbour)?.id !== id);
      // Begins behind a point between two of the owner's cities, so that no part is cut in two.
      const start = isOuter.indexOf(false) + 1;
      let part: PointData[] = [];
      for (let i = 0; i < border.length; i++) {
        const index = (start + i) % border.length;
        if (isOuter[index]) part.push(border[index]);
        if (part.length && (!isOuter[index] || i === border.length - 1)) {
          parts.push(part);
          part = [];
        }
      }
    }

    // All parts run clockwise around their city: where one ends, the part of the next city begins.
    const outlines: PointData[][] = [];
    while (parts.length) {
      const outline = parts.shift()!;
      for (;;) {
        const end = outline.at(-1)!;
        const distanceTo = ([{ x, y }]: PointData[]) => Math.hypot(x - end.x, y - end.y);
        const next = parts.reduce(
          (nearest, part) => (distanceTo(part) < distanceTo(nearest) ? part : nearest),
          outline,
        );
        if (next === outline) break;
        outline.push(...parts.splice(parts.indexOf(next), 1)[0]);
      }
      outlines.push(smooth(outline));
    }
    return outlines;
  }
}

/** Rounds the corners of a closed line: each point moves to the middle of its neighbours and itself. */
function smooth(line: PointData[]): PointData[] {
  const { length } = line;
  return line.map(({ x, y }, i) => {
    const [before, after] = [line[(i + length - 1) % length], line[(i + 1) % length]];
    return { x: (before.x + 2 * x + after.x) / 4, y: (before.y + 2 * y + after.y) / 4 };
  });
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
    return { ...bent(x, y), neighbour };
  });
}

/** Moves a point a little, so that borders are no straight lines. Points at the same place stay together. */
function bent(x: number, y: number): PointData {
  return {
    x: x + 12 * Math.sin(y / 43) + 5 * Math.sin(y / 27 + x / 60),
    y: y + 12 * Math.sin(x / 41) + 5 * Math.sin(x / 29 + y / 57),
  };
}
