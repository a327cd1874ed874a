/*
 * Draws the background of a battlefield as SVG and stores it as square JPEG tiles. The field's id
 * picks one of the colour sets and also seeds the number generator, so the same id and size give
 * the same SVG text again. `buildField` has the whole picture rasterized once, then cuts it up row
 * by row. All shapes share one stream of numbers, so adding, removing or reordering a draw changes
 * what is drawn after it.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { rasterize } from '../atlas';
import { writeWhole } from '../files';

/** Battlefields are cut into squares of this size. */
const TILE = 512;
/**
 * Output pixels per unit of the drawing. A tile of 512 units becomes 768 pixels wide; `TILE *
 * SCALE` should stay a whole number, as it is a canvas size.
 */
const SCALE = 1.5;

interface Ground {
  sky: [string, string];
  /**
   * The nearer ridge first, then the farther one, which is painted before it.
   */
  hills: [string, string];
  /**
   * Gradient stops at `i / 2`, so exactly three colours fill the range 0, 0.5 and 1.
   */
  ground: [string, string, string];
  patches: [string, string];
  /** Small things that stand about. */
  things: (x: number, y: number, size: number) => string;
}

/**
 * The origin is at the foot, so `x` and `y` name the place on the ground and scaling grows the
 * tree upwards.
 */
const tree = (color: string) => (x: number, y: number, s: number) =>
  `<g transform="translate(${x} ${y}) scale(${s})"><rect x="-2" y="-8" width="4" height="10" fill="#3a2c1a"/><path d="M0 -46 L14 -8 H-14Z" fill="${color}"/><path d="M0 -46 L14 -8 H0Z" fill="#000" opacity=".15"/></g>`;
const rock = (color: string) => (x: number, y: number, s: number) =>
  `<g transform="translate(${x} ${y}) scale(${s})"><path d="M-16 0 L-10 -14 L2 -19 L14 -9 L18 0Z" fill="${color}"/><path d="M2 -19 L14 -9 L18 0 L4 0Z" fill="#000" opacity=".18"/></g>`;

const GROUNDS: Ground[] = [
  { sky: ['#10151c', '#27433a'], hills: ['#3c5d45', '#2f4c3a'], ground: ['#a5935f', '#8d763f', '#6d5229'], patches: ['#7a6334', '#bfa76c'], things: tree('#34523c') },
  { sky: ['#131722', '#4a3a36'], hills: ['#7a5a3c', '#5f4630'], ground: ['#c2a268', '#a88450', '#80603a'], patches: ['#8e6d40', '#dcc08a'], things: rock('#7d6547') },
  { sky: ['#0f1620', '#2c4156'], hills: ['#54718a', '#415a72'], ground: ['#9fae9a', '#7d8f78', '#5c6b58'], patches: ['#667762', '#c4cfc0'], things: tree('#3d5a52') },
];

function random(seed: number): () => number {
  let state = seed;
  return () => {
    // `Math.imul` gives a signed result; `>>> 0` brings the state to 0 to 4294967295, so the
    // quotient is at least 0 and below 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 4294967296;
  };
}

function drawField(id: number, width: number, height: number): string {
  const ground = GROUNDS[id % GROUNDS.length];
  const chance = random(id * 7919 + 13);
  const horizon = height * 0.19;
  const hill = (base: number, wave: number, color: string) => {
    const points = Array.from({ length: 9 }, (_, i) => [(i * width) / 8, base - chance() * wave]);
    // `slice(1)` shifts the index, so `points[i]` is the point before `[x, y]`. Each curve ends at
    // `x`, at the mean height of both points.
    const path = points.slice(1).map(([x, y], i) => `Q${points[i][0] + width / 16} ${points[i][1]} ${(points[i][0] + x) / 2 + width / 16} ${(points[i][1] + y) / 2}`).join(' ');
    return `<path d="M0 ${points[0][1]} ${path} L${width} ${points[8][1]} V${height} H0Z" fill="${color}"/>`;
  };
  const patches = Array.from({ length: 70 }, () => {
    const depth = chance();
    const y = horizon + 24 + depth * (height - horizon);
    return `<ellipse cx="${chance() * width}" cy="${y}" rx="${(18 + chance() * 46) * (0.6 + depth)}" ry="${(4 + chance() * 9) * (0.6 + depth)}" fill="${ground.patches[chance() < 0.5 ? 0 : 1]}" opacity="${0.12 + chance() * 0.16}"/>`;
  }).join('');
  // Sorted by `y`, so nearer things are painted over farther ones. Sizes run from 0.6 at the back
  // to almost 1.15.
  const things = Array.from({ length: 26 }, () => chance()).map((x) => [x * width, horizon + 2 + chance() * 22] as const)
    .sort((a, b) => a[1] - b[1]).map(([x, y]) => ground.things(x, y, 0.55 + (y - horizon) / 40)).join('');
  const edge = Array.from({ length: 8 }, (_, i) => ground.things((i % 2 ? 0.94 : 0.02) * width + chance() * 40, height * (0.35 + i * 0.085), 1 + i * 0.08)).join('');
  return `<defs><linearGradient id="s" x2="0" y2="1"><stop offset="0" stop-color="${ground.sky[0]}"/><stop offset="1" stop-color="${ground.sky[1]}"/></linearGradient>`
    + `<linearGradient id="g" x2="0" y2="1">${ground.ground.map((color, i) => `<stop offset="${i / 2}" stop-color="${color}"/>`).join('')}</linearGradient>`
    + '<radialGradient id="v" cx=".5" cy=".55" r=".75"><stop offset=".55" stop-color="#000" stop-opacity="0"/><stop offset="1" stop-color="#000" stop-opacity=".5"/></radialGradient></defs>'
    + `<rect width="${width}" height="${height}" fill="url(#s)"/>${hill(horizon - 26, 34, ground.hills[1])}${hill(horizon, 22, ground.hills[0])}`
    + `<path d="M0 ${horizon + 16} Q${width * 0.3} ${horizon - 6} ${width * 0.55} ${horizon + 10} T${width} ${horizon}V${height}H0Z" fill="url(#g)"/>${patches}${things}${edge}`
    + `<rect width="${width}" height="${height}" fill="url(#v)"/>`;
}

export async function buildField(id: number, width: number, height: number, out: string): Promise<void> {
  const picture = await loadImage(rasterize({ name: '', width, height, body: drawField(id, width, height) }, SCALE));
  // A height of 1100 gives rows 0, 1 and 2, because 1024 is still below it; the last tile keeps
  // its full size.
  for (let row = 0; row * TILE < height; row++) {
    for (let column = 0; column * TILE < width; column++) {
      const canvas = createCanvas(TILE * SCALE, TILE * SCALE);
      canvas.getContext('2d').drawImage(picture, -column * TILE * SCALE, -row * TILE * SCALE);
      writeWhole(`${out}/res/bg/BattleMap/${id}/${id}_${row}x${column}.jpg`, await canvas.encode('jpeg', 88));
    }
  }
}
