import type { Role } from '../figures/cast';
import { figure, reliefOf } from '../figures/figure';
import type { Move } from '../figures/poses';
import { giveVolume } from '../relief/relief';
import { FrameSheet } from './FrameSheet';

const FRAME = 300;
const MIDDLE = FRAME / 2;
const SCALE = 2;
/** Scale of the drawings, by kind of unit. A drawing is 100 high, and its ground lies 40 below its middle. */
const SIZES: Record<string, number> = { hero: 0.72, army: 0.62, horse: 0.8 };
const GROUND = 40;

interface DrawnMove {
  /** Names of the animations that show this move. */
  animations: string[];
  move: Move;
  /** The moments of the move that are drawn, from 0 to 1. */
  moments: number[];
  /** The drawing that each frame of the animation shows, as an index in `moments`. */
  drawingOfFrame: number[];
}

const MOVES: DrawnMove[] = [
  {
    animations: ['stand'],
    move: 'stand',
    moments: [0, 0.25, 0.5],
    drawingOfFrame: [0, 0, 0, 1, 1, 2, 2, 2, 2, 1, 1, 0, 0],
  },
  {
    animations: ['run', 'walk'],
    move: 'walk',
    moments: [0, 0.166, 0.333, 0.5, 0.666, 0.833],
    drawingOfFrame: [0, 1, 2, 3, 4, 5],
  },
  {
    animations: ['attack'],
    move: 'strike',
    moments: [0.14, 0.3, 0.42, 0.5, 0.62, 0.75, 0.9],
    drawingOfFrame: [0, 1, 1, 2, 3, 4, 5, 6],
  },
  { animations: ['hit'], move: 'hit', moments: [0.2, 0.5], drawingOfFrame: [0, 0, 1] },
  { animations: ['die'], move: 'fall', moments: [0.2, 0.4, 0.58, 0.75, 1], drawingOfFrame: [0, 1, 2, 3, 4, 4, 4, 4] },
  { animations: ['win'], move: 'cheer', moments: [0.2, 0.4, 0.6, 0.8], drawingOfFrame: [0, 0, 1, 1, 2, 2, 3, 3, 2, 2] },
];
/** Number of directions, from up to down. The client mirrors the drawings for the opposite directions. */
const DIRECTIONS = 5;

/** The frames of an animation by direction, such as "run_0". All directions show the same side view. */
const inAllDirections = (animation: string, frames: number[]): Record<string, number[]> =>
  Object.fromEntries(Array.from({ length: DIRECTIONS }, (_, direction) => [`${animation}_${direction}`, frames]));

const placeInFrame = (body: string, scale: number): string =>
  `<g transform="translate(${MIDDLE} ${MIDDLE + 3 - GROUND * scale}) scale(${scale})">${body}</g>`;

/**
 * Writes the frames of all animations of a hero, soldier or beast on the map and in battles. `unitKind` is a key of
 * `SIZES`.
 */
export async function drawRole(out: string, path: string, { kind, dress }: Role, unitKind: string): Promise<void> {
  const scale = SIZES[unitKind];
  const isSparse = true;
  const sheet = new FrameSheet(FRAME, FRAME, SCALE, isSparse);
  const relief = reliefOf(kind, dress, scale * SCALE);
  const sequences: Record<string, number[]> = {};
  for (const { animations, move, moments, drawingOfFrame } of MOVES) {
    const bodies = moments.map((moment) => placeInFrame(figure(kind, dress, move, moment), scale));
    const drawings = await sheet.draw(bodies, (pixels) => giveVolume(pixels, relief));
    // An animation can show the same drawing in several frames: [0, 1, 1, 2].
    const frames = drawingOfFrame.map((index) => drawings[index]);
    for (const animation of animations) Object.assign(sequences, inAllDirections(animation, frames));
  }
  const firstDrawing = 0;
  const framesWithoutAnimation = [firstDrawing];
  await sheet.save(`${out}/${path}`, framesWithoutAnimation, sequences, 'webp');
}
