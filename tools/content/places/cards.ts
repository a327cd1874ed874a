import { createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { paint } from '../atlas';
import type { Role } from '../figures/cast';
import { figure } from '../figures/figure';
import { writeWhole } from '../files';
import { drawPlace } from './drawPlace';
import { HEIGHT, WIDTH } from './stage';

/**
 * The picture of a battle mode or event: a part of a background from `PLACES`, with heroes, soldiers or monsters in
 * front of it.
 */
export interface Card {
  place: string;
  /** Position of this part in the background, from its left end (0) to its right end (1). */
  at: number;
  cast: (Role & { turned: boolean })[];
  /** Whether the picture is as wide as a page, and not one of several cards in a row. */
  wide: boolean;
}

type FigurePlace = [x: number, y: number, scale: number];

/**
 * Positions for one, two or three persons in the picture: x, y of the feet, and scale. All are in the upper half, as
 * there is text on the lower one.
 */
const FIGURE_PLACES: FigurePlace[][] = [
  [[150, 352, 2]],
  [
    [92, 340, 1.5],
    [208, 356, 1.5],
  ],
  [
    [76, 332, 1.2],
    [224, 332, 1.2],
    [150, 358, 1.5],
  ],
];
const WIDE_FIGURE_PLACES: FigurePlace[][] = [
  [[500, 346, 1.9]],
  [
    [390, 346, 1.7],
    [610, 346, 1.7],
  ],
  [
    [350, 340, 1.4],
    [650, 340, 1.4],
    [500, 352, 1.7],
  ],
  [
    [230, 340, 1.4],
    [410, 352, 1.4],
    [590, 352, 1.4],
    [770, 340, 1.4],
  ],
];
/** Distance of the feet from the origin of a figure, in units of the figure. */
const FEET_BELOW_MIDDLE = 37;
/** Pixels of the file per pixel of the layout. */
const DENSITY = 1.5;

/**
 * Draws a person or beast and its shadow. `x` and `y` are the position of the feet. Soldiers and beasts are drawn
 * smaller than heroes elsewhere, so they are enlarged more here.
 */
function drawFigure(
  { kind, dress, turned }: Card['cast'][number],
  [x, y, placeScale]: FigurePlace,
  isAlone: boolean,
): string {
  const heroScale = dress.steed ? 0.85 : 1;
  const otherScale = isAlone ? 1.15 : 1.45;
  const scale = placeScale * (kind === 'hero' ? heroScale : otherScale);
  return (
    `<ellipse cx="${x}" cy="${y}" rx="${40 * scale}" ry="${8 * scale}" fill="#0b0f15" opacity=".4"/>` +
    `<g transform="translate(${x} ${y - FEET_BELOW_MIDDLE * scale}) scale(${turned ? -scale : scale} ${scale})">${figure(kind, { ...dress, scale: 1 }, 'stand', 0.2)}</g>`
  );
}

/** Size of a picture, scale of the background in it, and y of the background's upper edge, in pixels. */
type CardFormat = [width: number, height: number, zoom: number, top: number];
const PAGE_WIDE: CardFormat = [1000, 420, 0.75, -90];
const WITH_FIGURES: CardFormat = [300, 600, 0.95, -110];
const PLACE_ONLY: CardFormat = [480, 360, 0.6, -50];

/**
 * Paints the picture of a battle mode or event: a part of its background, and the figures in front of it. `at` chooses
 * the part, from 0 at the left end of the background to 1 at the right end.
 */
export async function paintCard(out: string, path: string, { place, at, cast, wide }: Card): Promise<void> {
  const narrowFormat = cast.length ? WITH_FIGURES : PLACE_ONLY;
  const [width, height, zoom, top] = wide ? PAGE_WIDE : narrowFormat;
  const figurePlaces = (wide ? WIDE_FIGURE_PLACES : FIGURE_PLACES)[cast.length - 1];
  const scale = zoom * DENSITY;
  const background = await paint({ name: place, width: WIDTH, height: HEIGHT, body: drawPlace(place) }, scale);
  const picture = createCanvas(width * DENSITY, height * DENSITY);
  const context = picture.getContext('2d');
  context.fillStyle = '#141a24';
  context.fillRect(0, 0, picture.width, picture.height);
  context.drawImage(background, -(background.width - picture.width) * at, top * DENSITY);
  const figures = cast.map((person, i) => drawFigure(person, figurePlaces[i], cast.length === 1)).join('');
  if (figures) context.drawImage(await paint({ name: '', width, height, body: figures }, DENSITY), 0, 0);
  writeWhole(join(out, path), await (path.endsWith('.png') ? picture.encode('png') : picture.encode('jpeg', 82)));
}
