import { type Canvas, createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { type Drawing, paint } from '../atlas';
import type { Role } from '../figures/cast';
import { Outline, withOutline } from '../figures/drawing';
import { figure, reliefOf } from '../figures/figure';
import { writeWhole } from '../files';
import { drawPlace } from './drawPlace';
import { HEIGHT, WIDTH } from './stage';

// Pictures of battle modes, events and loading screens: a place, with figures in front of it.

/**
 * The picture of a battle mode, an event or a loading screen: a background from `PLACES`, with figures in front of it.
 */
export interface Card {
  place: string;
  /** Position of this part in the background, from its left end (0) to its right end (1). */
  at: number;
  cast: (Role & { turned: boolean })[];
  /**
   * Where the picture is shown. `formatOf` returns its size in pixels, and `FIGURE_PLACES` where its figures stand.
   *
   * - `card`: one of four cards in a row
   * - `slim`: one of five cards in a row
   * - `tile`: one of several tiles in two rows
   * - `page`: as wide as a page
   * - `screen`: fills the screen
   */
  size: 'card' | 'slim' | 'tile' | 'page' | 'screen';
}

type FigurePlace = [x: number, y: number, scale: number];

/**
 * Positions for one, two or three persons in the picture: x, y of the feet, and scale. All are in the upper half, as
 * there is text on the lower one.
 */
const CARD_FIGURE_PLACES: FigurePlace[][] = [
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
const SLIM_FIGURE_PLACES: FigurePlace[][] = [[[92, 360, 1.75]]];
const TILE_FIGURE_PLACES: FigurePlace[][] = [[[168, 262, 1.7]]];
const PAGE_FIGURE_PLACES: FigurePlace[][] = [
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
/** Here the text is at the lower edge. */
const SCREEN_FIGURE_PLACES: FigurePlace[][] = [
  [[650, 440, 2.6]],
  [
    [530, 440, 2.4],
    [790, 440, 2.4],
  ],
  [
    [430, 410, 2],
    [870, 410, 2],
    [650, 445, 2.5],
  ],
];
/** Distance of the feet from the origin of a figure, in units of the figure. */
const FEET_BELOW_MIDDLE = 37;
/** Pixels of the file per pixel of the layout. */
const DENSITY = 1.5;

/**
 * How much a figure is enlarged. Soldiers and beasts are smaller than heroes, so they are enlarged more, unless they
 * are alone: the place of a single figure is large already.
 */
function enlargementOf({ kind, dress }: Role, isAlone: boolean): number {
  if (kind === 'hero') return dress.steed ? 0.85 : 1;
  return isAlone ? 1.15 : 1.45;
}

/**
 * Draws a person or beast and its shadow, with its feet at x, y. The drawing is as large as the whole card, so that it
 * can be laid over the background.
 */
function drawFigure(person: Card['cast'][number], [x, y, placeScale]: FigurePlace, card: Card): Drawing {
  const { kind, turned } = person;
  // Monsters of all sizes fill the picture.
  const dress = { ...person.dress, scale: 1 };
  const isAlone = card.cast.length === 1;
  const { width, height } = formatOf(card);
  const scale = placeScale * enlargementOf(person, isAlone);
  const shadow = `<ellipse cx="${x}" cy="${y}" rx="${40 * scale}" ry="${8 * scale}" fill="#0b0f15" opacity=".4"/>`;
  const body = withOutline(Outline.LARGE_FIGURE, () => figure(kind, dress, 'stand', 0.2));
  const middleY = y - FEET_BELOW_MIDDLE * scale;
  return {
    name: '',
    width,
    height,
    body: `${shadow}<g transform="translate(${x} ${middleY}) scale(${turned ? -scale : scale} ${scale})">${body}</g>`,
    // Light and shade that give the figure volume.
    relief: reliefOf(kind, dress, scale),
  };
}

/** A kind of picture, with the part of the background that it shows. All lengths are in pixels of the layout. */
interface CardFormat {
  width: number;
  height: number;
  /** Scale of the background. */
  zoom: number;
  /** y of the background's upper edge. */
  top: number;
}
const PAGE: CardFormat = { width: 1000, height: 420, zoom: 0.75, top: -90 };
const SCREEN: CardFormat = { width: 1300, height: 600, zoom: 0.98, top: -70 };
const CARD_WITH_FIGURES: CardFormat = { width: 300, height: 600, zoom: 0.95, top: -110 };
const SLIM: CardFormat = { width: 180, height: 590, zoom: 0.95, top: -110 };
const TILE: CardFormat = { width: 300, height: 330, zoom: 0.75, top: -90 };
const CARD_WITHOUT_FIGURES: CardFormat = { width: 480, height: 360, zoom: 0.6, top: -50 };

/** Paints a part of a place. `at` chooses the part, from 0 at the left end of the place to 1 at its right end. */
async function paintBackground(place: string, at: number, { width, height, zoom, top }: CardFormat): Promise<Canvas> {
  const drawing = { name: place, width: WIDTH, height: HEIGHT, body: drawPlace(place) };
  const background = await paint(drawing, zoom * DENSITY);
  const picture = createCanvas(width * DENSITY, height * DENSITY);
  const context = picture.getContext('2d');
  context.fillStyle = '#141a24';
  context.fillRect(0, 0, picture.width, picture.height);
  const hiddenWidth = background.width - picture.width;
  context.drawImage(background, -hiddenWidth * at, top * DENSITY);
  return picture;
}

function formatOf({ cast, size }: Card): CardFormat {
  if (size === 'page') return PAGE;
  if (size === 'screen') return SCREEN;
  if (size === 'slim') return SLIM;
  if (size === 'tile') return TILE;
  return cast.length ? CARD_WITH_FIGURES : CARD_WITHOUT_FIGURES;
}

const FIGURE_PLACES = {
  card: CARD_FIGURE_PLACES,
  slim: SLIM_FIGURE_PLACES,
  tile: TILE_FIGURE_PLACES,
  page: PAGE_FIGURE_PLACES,
  screen: SCREEN_FIGURE_PLACES,
};

function encode(picture: Canvas, path: string): Promise<Buffer> {
  if (path.endsWith('.png')) return picture.encode('png');
  return path.endsWith('.webp') ? picture.encode('webp', 74) : picture.encode('jpeg', 82);
}

/** Paints a part of the background, and the figures in front of it. */
export async function paintCard(out: string, path: string, card: Card): Promise<void> {
  const { cast, size } = card;
  const picture = await paintBackground(card.place, card.at, formatOf(card));
  const context = picture.getContext('2d');
  const places = FIGURE_PLACES[size][cast.length - 1];
  for (const [i, person] of cast.entries())
    context.drawImage(await paint(drawFigure(person, places[i], card), DENSITY), 0, 0);
  writeWhole(join(out, path), await encode(picture, path));
}
