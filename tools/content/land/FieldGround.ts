import { type Canvas, createCanvas, ImageData, type SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../../../src/core/seeded';
import { paintGround } from './ground';
import { nearest, type Spot } from './lines';
import { clouds, makeNoise, type Noise, smooth } from './noise';
import type { Terrain } from './terrain';
import { Grid } from './Grid';
import { SEASONS, type Season } from './palettes';

/** Ground that feet and wheels have worn, in units of the battlefield: where the armies fight, and the ways to it. */
export interface TroddenGround {
  middle?: { at: Spot; halfWidth: number; halfHeight: number };
  ways: { line: Spot[]; width: number }[];
}

interface FieldLook {
  /** Red, green and blue of the trodden earth. */
  earth: number[];
  /** How strongly shade darkens red, green and blue. With a small value, the shade takes this colour. */
  shadeStrength: number[];
  prints: string;
  grass: string[];
  flowers: string[];
}

const LOOKS: Record<Season, FieldLook> = {
  summer: {
    earth: [226, 205, 152],
    shadeStrength: [2, 1, 1.7],
    prints: 'rgba(150, 112, 62, .2)',
    grass: ['rgba(92, 110, 50, .62)', 'rgba(122, 132, 62, .6)'],
    flowers: ['#f4ecd2', '#e9c65a', '#cf7358', '#b9a3c9'],
  },
  autumn: {
    earth: [230, 200, 146],
    shadeStrength: [1, 1.35, 1.9],
    prints: 'rgba(140, 92, 46, .2)',
    grass: ['rgba(140, 92, 38, .6)', 'rgba(166, 112, 46, .6)'],
    flowers: ['#f0d9a0', '#cf7b3a', '#b5502e'],
  },
  winter: {
    earth: [222, 214, 205],
    shadeStrength: [1.35, 1, 0.65],
    prints: 'rgba(120, 116, 130, .2)',
    grass: ['rgba(126, 132, 128, .5)', 'rgba(150, 146, 130, .5)'],
    flowers: [],
  },
  desert: {
    earth: [246, 226, 176],
    shadeStrength: [0.8, 1.2, 1.8],
    prints: 'rgba(178, 128, 70, .2)',
    grass: ['rgba(150, 138, 70, .55)', 'rgba(170, 140, 78, .55)'],
    flowers: [],
  },
};

/**
 * The colour of the ground changes by `share` between two depths in the trodden ground (`treadDepthAt`). Depths outside
 * are negative. The change begins at `from`, so with a larger `from` it grows outwards.
 */
interface Step {
  from: number;
  to: number;
  share: number;
}
/** The earth becomes paler towards the middle: in two steps with a visible edge, and then slowly. */
const EARTH_STEPS: Step[] = [
  { from: 0, to: 0.02, share: 0.5 },
  { from: 0.16, to: 0.18, share: 0.22 },
  { from: 0.2, to: 0.7, share: 0.14 },
];
/** The grass becomes darker with the distance from the trodden ground. */
const SHADE_STEPS: Step[] = [
  { from: 0.01, to: -0.01, share: 0.07 },
  { from: -0.24, to: -0.26, share: 0.07 },
  { from: -0.5, to: -0.52, share: 0.06 },
];
/** Shade of the narrow line where the grass ends. */
const EDGE_SHADE = 0.1;

/** The sum of all changes that have happened at a depth. */
const sumOf = (steps: Step[], depth: number): number =>
  steps.reduce((sum, { from, to, share }) => sum + share * smooth(from, to, depth), 0);

/** Ways are as pale as the outer part of the trodden ground. */
const DEEPEST_WAY = 0.2;
/** Land below this height is too near to the water for grass and flowers. */
const LOWEST_DRY_LAND = 0.03;

const FULL_TURN = 2 * Math.PI;

/** Each blade of a tuft of grass: how far it leans to the right, and its height. */
const BLADES = [
  [-5, 6],
  [-1.5, 10],
  [2, 9],
  [5.5, 5],
];

function drawTuft(context: SKRSContext2D, x: number, y: number, size: number, color: string): void {
  context.strokeStyle = color;
  context.lineWidth = 1.7 * size;
  context.lineCap = 'round';
  context.beginPath();
  for (const [lean, height] of BLADES) {
    context.moveTo(x + lean * 0.4 * size, y);
    context.quadraticCurveTo(x + lean * 0.5 * size, y - height * 0.6 * size, x + lean * size, y - height * size);
  }
  context.stroke();
}

function drawPebble(context: SKRSContext2D, x: number, y: number, size: number): void {
  context.fillStyle = '#b3a78a';
  context.strokeStyle = 'rgba(60, 50, 40, .6)';
  context.lineWidth = 1.2;
  context.beginPath();
  context.ellipse(x, y, 5 * size, 3.2 * size, 0, 0, FULL_TURN);
  context.fill();
  context.stroke();
}

/** Draws five flowers of the same colour around x, y. */
function drawFlowers(context: SKRSContext2D, x: number, y: number, size: number, random: () => number): void {
  for (let flower = 0; flower < 5; flower++) {
    const [u, v] = [x + (random() - 0.5) * 34 * size, y + (random() - 0.5) * 18 * size];
    context.beginPath();
    context.ellipse(u, v, 2.2 * size, 1.7 * size, 0, 0, FULL_TURN);
    context.fill();
  }
}

/** The ground of a battlefield: a part of the world map with trodden earth, and with things too small for the map. */
export class FieldGround {
  private readonly season: Season;
  private readonly look: FieldLook;
  private readonly noise: Noise;
  private readonly heights: Grid;

  constructor(
    /** Width and height in units of the battlefield. */
    private readonly size: Spot,
    private readonly terrain: Terrain,
    private readonly trodden: TroddenGround,
    private readonly seed: number,
  ) {
    const [width, height] = size;
    // Units of the battlefield per unit of the world map.
    const enlargement = width / terrain.width;
    this.season = terrain.plan.season ?? 'summer';
    this.look = LOOKS[this.season];
    this.noise = makeNoise(seed);
    this.heights = new Grid(
      0,
      0,
      width,
      height,
      8,
      () => (x, y) => terrain.at(terrain.left + x / enlargement, terrain.top + y / enlargement).height,
    );
  }

  /** How far a point is inside the trodden ground: negative outside, 0 at its uneven edge, about 1 in its middle. */
  private treadDepthAt(x: number, y: number): number {
    const { middle, ways } = this.trodden;
    let depth = -1;
    if (middle) {
      const { at, halfWidth, halfHeight } = middle;
      depth = 1 - Math.hypot((x - at[0]) / halfWidth, (y - at[1]) / halfHeight);
    }
    for (const { line, width } of ways) {
      const depthInWay = 1 - nearest(line, x, y).distance / (width / 2);
      depth = Math.max(depth, Math.min(DEEPEST_WAY, 0.6 * depthInWay));
    }
    return depth + 0.55 * clouds(this.noise, x / 190, y / 95, 4);
  }

  /** Paints the ground with one pixel for each `step` units of the battlefield. */
  paint(step: number): Canvas {
    const { terrain, season, look, size } = this;
    const { width, height, data } = paintGround(terrain, SEASONS[season], (step * terrain.width) / size[0]);
    for (let row = 0, p = 0; row < height; row++) {
      for (let column = 0; column < width; column++, p += 4) {
        const [x, y] = [column * step, row * step];
        const landHeight = this.heights.at(x, y);
        // Water and mountains keep their colours.
        const landShare = smooth(0.01, 0.035, landHeight) * smooth(0.36, 0.24, landHeight);
        if (!landShare) continue;
        const depth = this.treadDepthAt(x, y);
        const earthShare = landShare * sumOf(EARTH_STEPS, depth);
        const edge = smooth(-0.05, 0, depth) * smooth(0.012, 0, depth);
        // 1 without shade, less in the shade. The exponent darkens each channel by its own strength.
        const light = 1 - sumOf(SHADE_STEPS, depth) - EDGE_SHADE * edge;
        for (let channel = 0; channel < 3; channel++) {
          const color = data[p + channel];
          const withEarth = color + (look.earth[channel] - color) * earthShare;
          data[p + channel] = withEarth * light ** (look.shadeStrength[channel] * landShare);
        }
      }
    }
    const canvas = createCanvas(width, height);
    canvas.getContext('2d').putImageData(new ImageData(data, width, height), 0, 0);
    return canvas;
  }

  /** Draws the prints of feet, each row of them in another direction. */
  drawPrints(context: SKRSContext2D): void {
    const [width, height] = this.size;
    const random = seeded(this.seed + 1);
    context.fillStyle = this.look.prints;
    for (let i = 0; i < 46; i++) {
      const [x, y, angle, count] = [random() * width, random() * height, (random() - 0.5) * 0.9, 4 + random() * 4];
      if (this.treadDepthAt(x, y) < 0.05) continue;
      for (let print = 0; print < count; print++) {
        const isLeftFoot = print % 2 === 0;
        const [u, v] = [x + print * 15 * Math.cos(angle), y + print * 15 * Math.sin(angle) + (isLeftFoot ? -5 : 5)];
        context.beginPath();
        context.ellipse(u, v, 4.6, 2.3, angle, 0, FULL_TURN);
        context.fill();
      }
    }
  }

  /**
   * Draws groups of tufts, flowers and pebbles around the trodden ground. Things near the lower edge are larger, as
   * they are nearer to the viewer.
   */
  drawGrowth(context: SKRSContext2D): void {
    const [width, height] = this.size;
    const { grass, flowers } = this.look;
    const random = seeded(this.seed);
    for (let i = 0; i < 700; i++) {
      const [x, y, kindChance, chance] = [random() * width, random() * height, random(), random()];
      const isInGroup = this.noise(x / 130, y / 90) > 0.12;
      const hasRoom = this.heights.at(x, y) > LOWEST_DRY_LAND && this.treadDepthAt(x, y) < 0;
      if (!isInGroup || !hasRoom) continue;
      const size = (0.6 + (0.5 * y) / height) * (0.8 + chance * 0.6);
      if (kindChance < 0.86) drawTuft(context, x, y, size, grass[Math.floor(chance * grass.length)]);
      else if (kindChance < 0.94 && flowers.length) {
        context.fillStyle = flowers[Math.floor(chance * flowers.length)];
        drawFlowers(context, x, y, size, random);
      } else drawPebble(context, x, y, size);
    }
  }
}
