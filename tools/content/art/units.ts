import { emblem } from '../emblems';
import { figureEmblem } from './figures';
import { FrameSheet } from './FrameSheet';

const FRAME = 300;
const FOOT = FRAME / 2;
const SCALE = 2;
const HEIGHTS: Record<string, number> = { hero: 82, army: 42, horse: 150 };

/** How a figure can stand: turned by degrees, stretched in width and height. */
const POSES = {
  up: [0, 1, 1], low: [0, 1.06, 0.93], tall: [0, 0.95, 1.07], back: [-12, 1, 1], lean: [10, 1, 1], strike: [24, 1.06, 1], fall: [48, 1, 1], down: [84, 1, 1],
} as const;

type Pose = keyof typeof POSES;
/** Pose, steps ahead in the direction of view, height over the ground. */
type Step = [pose: Pose, ahead?: number, up?: number];

const repeat = (times: number, ...steps: Step[]): Step[] => Array.from({ length: times }, () => steps).flat();

const MOVES: Record<string, Step[]> = {
  stand: [...repeat(7, ['up']), ['low'], ['low'], ['low'], ['low'], ['low'], ['low']],
  run: [['lean', 0, 0], ['lean', 0, 4], ['up', 0, 7], ['up', 0, 8], ['lean', 0, 6], ['lean', 0, 2], ['low', 0, 0]],
  walk: [['up', 0, 0], ['up', 0, 2], ['lean', 0, 4], ['lean', 0, 4], ['up', 0, 2], ['up', 0, 0]],
  attack: [['back', -3], ['back', -7], ['lean', 6], ['strike', 17, 2], ['strike', 20], ['lean', 12], ['up', 5], ['up', 0]],
  hit: [['back', -4], ['back', -6], ['up', -2]],
  die: [['back', -4], ['back', -8], ['fall', -4, 2], ['fall', 0], ['down', 2, 2], ['down', 2], ['down', 2], ['down', 2]],
  win: [['low'], ['tall', 0, 8], ['up', 0, 18], ['up', 0, 22], ['up', 0, 18], ['tall', 0, 8], ['low'], ['low'], ['up'], ['up']],
};

/** Steps to the side and down for one step ahead, for the directions from up to down; the others are mirrored. */
const AHEAD = [[0, -0.6], [0.75, -0.45], [1, 0], [0.75, 0.45], [0, 0.6]];

/** The figure in light metal with a dark edge: the sides of a battle colour it. */
function figure(name: string, height: number, [turn, wide, high]: readonly [number, number, number]): string {
  const size = height / 512;
  return `<g transform="translate(${FOOT} ${FOOT + 3}) rotate(${turn}) scale(${wide * size} ${high * size}) translate(-256 -500)">`
    + `<g stroke="#15110c" stroke-width="26" stroke-linejoin="round">${emblem(name, '#15110c', 'o')}</g>${emblem(name, 'figure', 'f')}</g>`;
}

export async function buildUnit(kind: string, id: string, out: string): Promise<void> {
  const sheet = new FrameSheet(FRAME, FRAME, SCALE);
  const name = figureEmblem(kind, id);
  const poses = Object.keys(POSES) as Pose[];
  const numbers = await sheet.draw(poses.map((pose) => figure(name, HEIGHTS[kind], POSES[pose])));
  const drawn = new Map(poses.map((pose, i) => [pose, numbers[i]]));
  const sequences: Record<string, [number, number, number][]> = {};
  for (const [move, steps] of Object.entries(MOVES)) {
    AHEAD.forEach(([dx, dy], direction) => {
      sequences[`${move}_${direction}`] = steps.map(([pose, ahead = 0, up = 0]) => [drawn.get(pose)!, dx * ahead, dy * ahead - up]);
    });
  }
  await sheet.save(`${out}/res/atlas/${kind}/${id}`, 'figure', [drawn.get('up')!], sequences);
}
