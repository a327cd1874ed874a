import { shade } from '../draw/ink';
import { chance, each, type Flat, pick, range, rect, ring, shape, type Surface, wall } from './stage';

// The functions below draw flat things on walls: banners, weapons, and shelves with their contents. All lengths are in
// metres. `wallSurface` is the wall; positions on it are counted along the wall and upwards from the floor.

/** Draws a banner that hangs from a rod at the height `top`, with a diamond as its emblem and a shaded right side. */
export const banner = (
  wallSurface: Surface,
  middle: number,
  top: number,
  width: number,
  height: number,
  color: string,
  emblemColor = '#e0b860',
) =>
  shape(
    wallSurface,
    [
      [middle - width / 2, top],
      [middle + width / 2, top],
      [middle + width / 2, top - height],
      [middle, top - height + width * 0.35],
      [middle - width / 2, top - height],
    ],
    color,
  ) +
  shape(
    wallSurface,
    [
      [middle + width * 0.18, top],
      [middle + width / 2, top],
      [middle + width / 2, top - height],
      [middle + width * 0.18, top - height + width * 0.22],
    ],
    shade(color, 0.8),
    0,
  ) +
  shape(
    wallSurface,
    [
      [middle, top - height * 0.25],
      [middle + width * 0.26, top - height * 0.44],
      [middle, top - height * 0.63],
      [middle - width * 0.26, top - height * 0.44],
    ],
    emblemColor,
    0.6,
  ) +
  shape(wallSurface, ring(middle, top - height * 0.44, width * 0.1, 10), color, 0.6) +
  shape(wallSurface, rect(middle - width * 0.6, middle + width * 0.6, top - 0.05, top + 0.06), '#b98a42');
/** Draws a small flag that flies to the right. x, y, z is the upper end of its edge at the pole. */
export const pennant = (x: number, y: number, z: number, length: number, color: string) =>
  shape(
    wall(z),
    [
      [x, y],
      [x + length, y - length * 0.2],
      [x + length * 0.7, y - length * 0.38],
      [x + length, y - length * 0.6],
      [x, y - length * 0.62],
    ],
    color,
    0.8,
  );
/**
 * Draws 15 small flags on a string that sags in the middle. The string runs across the room at depth `z`, from
 * -`halfWidth` to `halfWidth`.
 */
export const bunting = (halfWidth: number, top: number, z: number, colors: string[]) =>
  each(range(0, 15), (i) => {
    const middle = -halfWidth + (i * halfWidth) / 7,
      string = top - 0.7 * Math.sin((i / 14) * Math.PI);
    return shape(
      wall(z),
      [
        [middle - 0.25, string],
        [middle + 0.25, string],
        [middle, string - 0.5],
      ],
      colors[i % colors.length],
      0.8,
    );
  });
/** Draws bars through the middle of a round window or a wheel, which is at x = 0 and the height `middle`. */
export const spokes = (z: number, middle: number, radius: number, bars: number, halfThickness: number, color: string) =>
  each(range(0, bars), (i) => {
    const angle = (i / bars) * Math.PI,
      sine = Math.sin(angle),
      cosine = Math.cos(angle);
    return shape(
      wall(z),
      [
        [-halfThickness, -radius],
        [halfThickness, -radius],
        [halfThickness, radius],
        [-halfThickness, radius],
      ].map(([u, v]): Flat => [u * cosine - v * sine, middle + u * sine + v * cosine]),
      color,
      0.6,
    );
  });
/** The parts of a weapon that stands upright. 0,0 is the middle of its lower end. */
type Arm = [color: string, points: Flat[]][];
const ARMS: Record<string, Arm> = {
  sword: [
    [
      '#b8c2cc',
      [
        [-0.04, 0.3],
        [0.04, 0.3],
        [0.04, 1.1],
        [0, 1.2],
        [-0.04, 1.1],
      ],
    ],
    ['#c99a48', rect(-0.15, 0.15, 0.25, 0.31)],
    ['#5a3a26', rect(-0.03, 0.03, 0, 0.25)],
  ],
  spear: [
    ['#8a6236', rect(-0.02, 0.02, 0, 1.7)],
    [
      '#b8c2cc',
      [
        [-0.07, 1.7],
        [0, 2.05],
        [0.07, 1.7],
        [0, 1.62],
      ],
    ],
  ],
  axe: [
    ['#7a5230', rect(-0.025, 0.025, 0, 1.2)],
    [
      '#aeb8c2',
      [
        [0.02, 0.85],
        [0.3, 0.75],
        [0.34, 1],
        [0.28, 1.22],
        [0.02, 1.08],
      ],
    ],
  ],
  shield: [
    [
      '#c99a48',
      [
        [-0.34, 0.8],
        [0.34, 0.8],
        [0.32, 0.35],
        [0, 0],
        [-0.32, 0.35],
      ],
    ],
    [
      '#8c3a34',
      [
        [-0.27, 0.74],
        [0.27, 0.74],
        [0.25, 0.38],
        [0, 0.1],
        [-0.25, 0.38],
      ],
    ],
  ],
};
/**
 * Draws a weapon from `ARMS`, with its lower end at the given position. `lean` is how far it leans to the right, in
 * metres per metre of height.
 */
export const arm = (wallSurface: Surface, weapon: string, left: number, bottom: number, scale = 1, lean = 0) =>
  each(ARMS[weapon], ([color, outline]) =>
    shape(
      wallSurface,
      outline.map(([across, up]): Flat => [left + (across + up * lean) * scale, bottom + up * scale]),
      color,
      0.8,
    ),
  );
/** Draws weapons side by side in front of two boards, between two positions on a wall. */
export const rack = (wallSurface: Surface, left: number, right: number, weapons: string[]) =>
  each([0.5, 1.25], (height) => shape(wallSurface, rect(left, right, height, height + 0.1), '#6a4428')) +
  each(weapons, (weapon, i) =>
    arm(wallSurface, weapon, left + ((i + 0.5) * (right - left)) / weapons.length, 0.18, 1.05),
  );
/** Draws a shelf on a wall, and fills each of its boards from left to right with things that `drawThing` draws. */
export const shelf = (
  wallSurface: Surface,
  left: number,
  right: number,
  bottom: number,
  top: number,
  boards: number,
  drawThing: Filling,
  color = '#6b4630',
) => {
  const boardDistance = (top - bottom) / boards;
  return (
    shape(wallSurface, rect(left, right, bottom, top), shade(color, 0.5)) +
    each(range(0, boards), (board) => {
      let things = '',
        position = left + 0.06;
      while (position < right - 0.16) {
        const [width, thing] = drawThing(
          wallSurface,
          position,
          bottom + board * boardDistance + 0.05,
          boardDistance - 0.12,
        );
        things += thing;
        position += width;
      }
      return (
        things +
        shape(
          wallSurface,
          rect(left, right, bottom + board * boardDistance - 0.02, bottom + board * boardDistance + 0.05),
          color,
          0.8,
        )
      );
    }) +
    each([left, right], (u) => shape(wallSurface, rect(u - 0.06, u + 0.06, bottom, top + 0.05), shade(color, 1.1))) +
    shape(wallSurface, rect(left - 0.12, right + 0.12, top, top + 0.12), shade(color, 1.2))
  );
};
/**
 * Draws one thing on a shelf at the position `left`. `room` is the height that is free for it. Returns its width, after
 * which the next thing follows, and its drawing.
 */
type Filling = (wallSurface: Surface, left: number, bottom: number, room: number) => [width: number, drawing: string];
/** Fills a shelf with books of random colour, width and height, and a few gaps. */
export const books =
  (colors: string[]): Filling =>
  (wallSurface, left, bottom, room) => {
    const width = 0.1 + chance() * 0.1;
    return chance() < 0.1
      ? [0.2, '']
      : [
          width,
          shape(
            wallSurface,
            rect(left, left + width, bottom, bottom + room * (0.65 + chance() * 0.3)),
            pick(colors),
            0.6,
          ),
        ];
  };
/** Fills a shelf with jugs that have a narrow neck. */
export const jugs =
  (colors: string[]): Filling =>
  (wallSurface, left, bottom, room) => {
    const width = 0.18 + chance() * 0.08,
      height = Math.min(room * 0.9, 0.5);
    return [
      width + 0.08,
      shape(
        wallSurface,
        [
          [left, bottom],
          [left + width, bottom],
          [left + width, bottom + height * 0.55],
          [left + width * 0.65, bottom + height * 0.7],
          [left + width * 0.65, bottom + height],
          [left + width * 0.35, bottom + height],
          [left + width * 0.35, bottom + height * 0.7],
          [left, bottom + height * 0.55],
        ],
        pick(colors),
        0.7,
      ),
    ];
  };
/** Fills a shelf with rolled papers, seen from their ends: one, or two above each other. */
export const scrolls: Filling = (wallSurface, left, bottom) => [
  0.28,
  each(
    chance() < 0.55
      ? [
          [0.13, 0.12],
          [0.27, 0.33],
        ]
      : [[0.13, 0.12]],
    ([across, up]) =>
      shape(wallSurface, ring(left + across, bottom + up, 0.12, 12), pick(['#d9c08c', '#c8aa74', '#e2cfa2']), 0.7) +
      shape(wallSurface, ring(left + across, bottom + up, 0.05, 8), '#9a7c50', 0.4),
  ),
];
