import type { SKRSContext2D } from '@napi-rs/canvas';
import { COLORS, tone } from '../draw/colors';
import { type Spot, trace } from './lines';
import type { Season } from './palettes';

const BROWN_ROCKS = ['#c4a987', '#bb9f7e', '#cbb393'];
const ROCKS: Record<Season, string[]> = {
  summer: BROWN_ROCKS,
  autumn: BROWN_ROCKS,
  winter: ['#a9abb4', '#b2b2b8', '#a2a6b2'],
  desert: ['#dba56c', '#cf955f', '#e0b07a'],
};
/** Peaks larger than this have snow on their summits. */
const SNOW_SIZE: Record<Season, number> = { summer: 0.85, autumn: 0.85, winter: 0, desert: Infinity };

/**
 * Draws a mountain as on old maps: lit from the north-west, with its foot fading into the ground. x, y is the middle of
 * its foot. Its east side, right of the crest, is in the shade.
 */
export function drawPeak(
  context: SKRSContext2D,
  x: number,
  y: number,
  size: number,
  season: Season,
  random: () => number,
): void {
  const halfWidth = 50 * size * (0.85 + random() * 0.3);
  const height = 54 * size * (0.8 + random() * 0.3);
  const summitShift = (random() - 0.5) * halfWidth * 0.3;
  const color = ROCKS[season][Math.floor(random() * ROCKS[season].length)];
  /** Points down a slope, from the summit to the foot. */
  const slope = (footX: number, roughness: number): Spot[] =>
    [0.2, 0.42, 0.66, 1].map((share, i) => [
      x + summitShift + (footX - summitShift) * (share + (i < 3 ? (random() - 0.5) * roughness : 0)),
      y - height * (1 - share ** 0.92),
    ]);
  const summit: Spot = [x + summitShift, y - height];
  const west = slope(-halfWidth, 0.12);
  const east = slope(halfWidth, 0.12);
  const crest = slope(halfWidth * 0.12, 1.6);
  const fade = (shade: string) => {
    const gradient = context.createLinearGradient(0, y - height, 0, y);
    gradient.addColorStop(0.62, shade);
    gradient.addColorStop(1, `${shade}00`);
    return gradient;
  };
  const fillFace = (points: Spot[], fill: ReturnType<typeof fade> | string) => {
    trace(context, points);
    context.fillStyle = fill;
    context.fill();
  };
  // The whole mountain, then its shaded east side.
  fillFace([summit, ...west, ...east.toReversed()], fade(color));
  fillFace([summit, ...crest, ...east.toReversed()], fade(tone(color, 0.66)));
  if (size > SNOW_SIZE[season]) {
    // In winter the snow reaches further down.
    const lowest = season === 'winter' ? 2 : 1;
    const [crestX, crestY] = crest[lowest - 1];
    const snowEdge = ([u, v]: Spot): Spot => [(u + crestX) / 2, (v + crestY) / 2 - 4 * size];
    const shaded: Spot[] = [
      [crestX, crestY + 9 * size],
      snowEdge(east[lowest]),
      ...east.slice(0, lowest + 1).toReversed(),
    ];
    fillFace([summit, ...west.slice(0, lowest + 1), snowEdge(west[lowest]), ...shaded], '#f6f1e4');
    fillFace([summit, ...crest.slice(0, lowest), ...shaded], '#c3c6d2');
  }
  context.lineJoin = context.lineCap = 'round';
  const drawOutline = (points: Spot[], lineWidth: number) => {
    trace(context, points);
    context.strokeStyle = fade(COLORS.ink);
    context.lineWidth = lineWidth;
    context.stroke();
  };
  drawOutline([...west.toReversed(), summit, ...east], 1.7);
  drawOutline([summit, ...crest.slice(0, 3)], 1);
}
