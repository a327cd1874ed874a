/*
 * Builds SVG strings for the details of a wall and the patterns of its material. The drawings are
 * put together from `shape` for filled outlines and `stroke` for bare lines, and later parts of a
 * string cover earlier ones. The vertical axis of SVG points down, so heights enter the paths as
 * negative numbers.
 */
import { COLORS, tone } from '../draw/colors';
import { chance, range } from './slant';

// Drawings for walls. `u` is the distance from the left corner of the wall, and `up` the height above its foot.

export const shape = (path: string, fill: string, width = 1): string =>
  `<path d="${path}" fill="${fill}" stroke="${COLORS.ink}" stroke-width="${width}" stroke-linejoin="round"/>`;
export const stroke = (path: string, color: string, width: number): string =>
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/**
 * The sides rise by `height - width / 2` and a half circle adds the rest: for 12 by 17, 11 and 6.
 * `height` must be at least half of `width`, or the sides run downwards.
 */
export const arch = (u: number, up: number, width: number, height: number, fill: string): string =>
  shape(`M${u} ${-up}v${width / 2 - height}a${width / 2} ${width / 2} 0 0 1 ${width} 0v${height - width / 2}Z`, fill);

/**
 * The dark arch must come first. It is 1.8 wider on both sides and 2.2 higher, so its rim stays
 * visible as a frame.
 */
export const door = (u: number, width = 12, height = 17, color = COLORS.beam): string =>
  arch(u - 1.8, 0, width + 3.6, height + 2.2, COLORS.dark) +
  arch(u, 0, width, height, color) +
  stroke(`M${u + width / 2} 0v${-height + 1}`, COLORS.ink, 0.8) +
  `<circle cx="${u + width / 2 + 2}" cy="${-height * 0.4}" r=".9" fill="${COLORS.gold}"/>`;

/** A lit window. */
export const pane = (u: number, up = 11, width = 5.5, height = 9): string =>
  `<circle cx="${u + width / 2}" cy="${-up - height / 2}" r="${height}" fill="url(#glow)" opacity=".55"/>${arch(u, up, width, height, '#ffdc7c')}` +
  stroke(`M${u + width / 2} ${-up}v${-height + 1}M${u} ${-up - height * 0.45}h${width}`, COLORS.ink, 0.7);
/** A row of `count` lit windows. The first one is at `u`, and each next one is `step` further right. */
export const windows = (count: number, u: number, step: number, up?: number, width?: number, height?: number): string =>
  range(count)
    .map((i) => pane(u + i * step, up, width, height))
    .join('');

/** A hanging banner. */
export const cloth = (u: number, up: number, color: string, width = 8, height = 20): string =>
  shape(`M${u} ${-up}v${height}l${width / 2} -4l${width / 2} 4v${-height}Z`, color) +
  `<circle cx="${u + width / 2}" cy="${-up + height * 0.4}" r="${width * 0.22}" fill="${COLORS.gold}"/>` +
  stroke(`M${u - 1.5} ${-up}h${width + 3}`, COLORS.ink, 1.8);

/**
 * `up` is where the straight sides end. The shield reaches `size` above that and 1.5 times `size`
 * below: 4.5 and 6.75 by default.
 */
export const shield = (u: number, up: number, color: string, size = 4.5): string =>
  shape(
    `M${u - size} ${-up - size}h${2 * size}v${size}q0 ${size} ${-size} ${size * 1.5}q${-size} ${-size * 0.5} ${-size} ${-size * 1.5}Z`,
    color,
  ) + stroke(`M${u} ${-up - size + 1}v${size * 1.9}`, COLORS.gold, 1.3);

/**
 * The blades cross at `u` and `up`. The light line starts later than the dark one below it, which
 * leaves a dark grip.
 */
export const swords = (u: number, up: number, size = 9): string =>
  [1, -1]
    .map(
      (side) =>
        stroke(`M${u - side * size} ${-up + size}L${u + side * size} ${-up - size}`, COLORS.ink, 3.4) +
        stroke(`M${u - side * size * 0.6} ${-up + size * 0.6}L${u + side * size} ${-up - size}`, '#e8edf2', 1.8) +
        stroke(`M${u - side * size} ${-up + size * 0.25}L${u - side * size * 0.25} ${-up + size}`, COLORS.gold, 2),
    )
    .join('');

/** Patterns for the materials of walls. `color` is that of the wall, in its light or shade. */
export const WALL_PATTERNS: Record<string, (width: number, height: number, color: string) => string> = {
  brick: (width, height, color) => {
    // One mark for each 110 units of area, so a wall of 60 by 30 gets 16.
    const stones = range(Math.round((width * height) / 110)).map(
      (i) =>
        `M${(2 + chance(i + width) * (width - 10)).toFixed(1)} ${(-3 - chance(i * 3 + height) * (height - 7)).toFixed(1)}h6v2.6`,
    );
    return `<path d="${stones.join('')}" fill="none" stroke="${tone(color, 0.76)}" stroke-width="1"/>`;
  },
  // Seams are 6 apart. Rounding up and taking one off keeps a seam off the right edge: a width of
  // 60 gives 9, the last at 54.
  plank: (width, height, color) =>
    `<path d="${range(Math.ceil(width / 6) - 1)
      .map((i) => `M${i * 6 + 6} 0v${-height}`)
      .join('')}" stroke="${tone(color, 0.7)}" stroke-width=".9"/>`,
  timber: (width, height) => {
    // Fields are about 17 wide: a width of 60 gives 4 of 15. The minimum of 1 prevents a division
    // by zero on narrow walls.
    const fields = Math.max(1, Math.round(width / 17));
    const step = width / fields;
    // Braces stand in the first and last field only. With a single field, they cross in it.
    return stroke(
      `M0 -1.4H${width}M0 ${1.4 - height}H${width}${range(fields + 1)
        .map((i) => `M${i * step} 0v${-height}`)
        .join('')}M0 0L${step} ${-height}M${width} 0L${width - step} ${-height}`,
      COLORS.beam,
      2.3,
    );
  },
};
