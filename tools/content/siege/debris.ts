/*
 * Builds SVG markup for battlefield litter once, when the module loads, and offers it as a list of
 * drawings. Small functions join strings of shapes in painting order, so what comes first lies
 * underneath. `paintTraces` picks entries with seeded random numbers and the list's length, so
 * adding, removing or reordering entries changes its picture.
 */
import type { Drawing } from '../atlas';
import { BONE, GOLD, INK, move, shade, shape, stroke, tone, turn, WOOD } from '../draw/ink';

// What fighting leaves on the field: broken weapons, shields, wheels and planks. Each drawing is 100 wide and 60 high, and its
// middle lies on the ground.

const IRON = '#aab3bd';
const CLOTHS = ['#7d8a99', '#8a5a44', '#6f7c5a'];

/**
 * `width` is half the real width: `shadow(24)` gives an ellipse 48 wide and 14.4 high. It has to
 * come first in a drawing, or it would darken the thing itself.
 */
const shadow = (width: number): string =>
  `<ellipse cx="50" cy="38" rx="${width}" ry="${width * 0.3}" fill="#2a1a20" opacity=".3"/>`;

/** A round shield that lies on the ground, split at its edge. */
const shield = (cloth: string): string =>
  shadow(24) +
  shape(
    'M26 32C26 22 36 15 50 15C64 15 74 22 74 32L68 36L71 41C66 46 58 48 50 48C36 48 26 42 26 32Z',
    shade(cloth, 0.7),
  ) +
  shape('M26 29C26 19 36 12 50 12C64 12 74 19 74 29L66 32L70 38C65 43 58 45 50 45C36 45 26 39 26 29Z', cloth) +
  tone('M30 27C32 19 40 15 50 15C58 15 64 18 67 22C56 18 40 20 30 27Z', '#fff', 0.3) +
  shape('M43 28C43 25 46 23 50 23C54 23 57 25 57 28C57 31 54 33 50 33C46 33 43 31 43 28Z', GOLD, 1.8);

/** Two halves of a spear. */
const spear = (): string =>
  stroke('M12 40L46 30M56 36L84 24', INK, 6) +
  stroke('M12 40L46 30M56 36L84 24', WOOD, 3) +
  shape('M82 21L96 18L86 28Z', IRON, 1.8);

/**
 * The shadow stays outside `turn`, so that it lies level while the sword is tilted.
 */
const sword = (): string =>
  shadow(16) +
  turn(
    -18,
    50,
    34,
    shape('M30 32H72L80 34L72 37H30Z', IRON, 1.8) +
      shape('M27 27H31V42H27Z', GOLD, 1.6) +
      shape('M17 32H27V37H17Z', WOOD, 1.6),
  );

/**
 * Ink goes under narrower wood: rim widths of 8 and 4 leave an ink edge of 2 on both sides.
 */
const wheel = (): string =>
  shadow(22) +
  `<ellipse cx="50" cy="32" rx="22" ry="12" fill="none" stroke="${INK}" stroke-width="8"/><ellipse cx="50" cy="32" rx="22" ry="12" fill="none" stroke="${WOOD}" stroke-width="4"/>` +
  stroke('M50 32L34 25M50 32L66 39M50 32L36 40M50 32L52 21', INK, 5) +
  stroke('M50 32L34 25M50 32L66 39M50 32L36 40M50 32L52 21', WOOD, 2.4);

const planks = (): string =>
  shape('M18 38L52 24L56 28L22 43Z', WOOD, 1.8) +
  shape('M40 42L82 34L83 39L42 47Z', shade(WOOD, 0.82), 1.8) +
  shape('M50 22L70 42L66 45L46 26Z', shade(WOOD, 1.12), 1.8);

const helmet = (): string =>
  shadow(13) +
  shape('M38 38C36 24 44 18 52 18C61 18 66 26 64 38Z', IRON, 2) +
  tone('M42 34C41 26 45 21 50 21C46 25 45 29 46 34Z', '#fff', 0.45) +
  shape('M35 37H67V41H35Z', BONE, 1.8);

/**
 * With the spear in twice, an even pick takes it in 2 of 9 cases.
 */
const THINGS = [...CLOTHS.map((cloth) => shield(cloth)), spear(), sword(), wheel(), planks(), helmet(), spear()];

export const DEBRIS: Drawing[] = THINGS.map((thing) => ({ name: '', width: 100, height: 60, body: move(0, 0, thing) }));
