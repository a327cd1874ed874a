import type { Role } from '../figures/cast';
import { figure } from '../figures/figure';
import type { Move } from '../figures/poses';
import { FrameSheet } from './FrameSheet';

const FRAME = 300;
const MIDDLE = FRAME / 2;
const SCALE = 2;
/** Scale of the drawings, by kind of unit. A drawing is 100 high, and its ground lies 40 below its middle. */
const SIZES: Record<string, number> = { hero: 0.72, army: 0.62, horse: 0.8 };
const GROUND = 40;

/**
 * For each animation: the moments of the move that are drawn, from 0 to 1, and the order in which the drawings are
 * shown.
 */
const MOVES: Record<string, { move: Move; drawn: number[]; order: number[] }> = {
  stand: { move: 'stand', drawn: [0, 0.25, 0.5], order: [0, 0, 0, 1, 1, 2, 2, 2, 2, 1, 1, 0, 0] },
  run: { move: 'walk', drawn: [0, 0.166, 0.333, 0.5, 0.666, 0.833], order: [0, 1, 2, 3, 4, 5] },
  walk: { move: 'walk', drawn: [], order: [0, 1, 2, 3, 4, 5] },
  attack: { move: 'strike', drawn: [0.14, 0.3, 0.42, 0.5, 0.62, 0.75, 0.9], order: [0, 1, 1, 2, 3, 4, 5, 6] },
  hit: { move: 'hit', drawn: [0.2, 0.5], order: [0, 0, 1] },
  die: { move: 'fall', drawn: [0.2, 0.4, 0.58, 0.75, 1], order: [0, 1, 2, 3, 4, 4, 4, 4] },
  win: { move: 'cheer', drawn: [0.2, 0.4, 0.6, 0.8], order: [0, 0, 1, 1, 2, 2, 3, 3, 2, 2] },
};
/**
 * Number of directions, from up to down. All of them show the same side view. The client mirrors the view for the
 * opposite directions.
 */
const DIRECTIONS = 5;

const placeInFrame = (body: string, scale: number): string =>
  `<g transform="translate(${MIDDLE} ${MIDDLE + 3 - GROUND * scale}) scale(${scale})">${body}</g>`;

/**
 * Writes the frames of all animations of a hero, soldier or beast on the map and in battles. `unitKind` is a key of
 * `SIZES`.
 */
export async function drawRole(out: string, path: string, { kind, dress }: Role, unitKind: string): Promise<void> {
  const scale = SIZES[unitKind];
  const sheet = new FrameSheet(FRAME, FRAME, SCALE, true);
  const sequences: Record<string, [number, number, number][]> = {};
  // Indices in the sheet. "walk" has no drawings of its own and shows those of "run", which stands before it.
  let frames: number[] = [];
  for (const [animation, { move, drawn, order }] of Object.entries(MOVES)) {
    if (drawn.length)
      frames = await sheet.draw(drawn.map((phase) => placeInFrame(figure(kind, dress, move, phase), scale)));
    for (let direction = 0; direction < DIRECTIONS; direction++)
      sequences[`${animation}_${direction}`] = order.map((step) => [frames[step], 0, 0]);
  }
  // The first drawing is shown where the client selects no animation.
  await sheet.save(`${out}/${path}`, [0], sequences);
}
