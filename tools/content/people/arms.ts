/*
 * Draws the things that figures hold, as strings of SVG. Each entry of `arms` is a function that
 * joins filled shapes and strokes laid out around x = 0. SVG paints in the order of the string, so
 * a later term covers an earlier one. Entries take steel, trim or team colour from their argument
 * where they need it, and fix the other colours themselves. `snake` has coordinates on the scale
 * of a body instead, and its dashes depend on the text `/>` in what `line` returns.
 */
import { BONE, GOLD, INK, SILK, times, WOOD } from '../draw/ink';
import { at, line, part, type Part, tint } from './parts';

/**
 * A shaft 10 wide, from y = 0 down to 480. The entries that use it put it first, so that the head
 * is painted over its upper end.
 */
const pole = (colour = WOOD) => part('M-5 0 V480 H5 V0Z', colour);
/** Weapons, with the point at 0,-60 and the shaft downwards. */
export const arms: Record<string, Part> = {
  // The blade ends at y = 262 and the grip begins at 270. The guard, from 262 to 276, comes last
  // and covers the gap.
  sword: (colours) =>
    part('M-13 262 V-30 L0 -62 L13 -30 V262Z', colours.steel) +
    line('M0 -30 V262', INK, 2) +
    part('M-7 270 H7 V420 H-7Z', WOOD) +
    part('M-38 262 H38 V276 H-38Z', GOLD),
  sabre: (colours) =>
    part('M-8 260 C14 130 10 30 -26 -62 C30 -10 44 130 16 260Z', colours.steel) +
    line('M12 220 C24 120 18 40 -4 -20', '#fff', 4) +
    part('M-4 268 H10 V420 H-4Z', WOOD) +
    part('M-24 260 H32 V273 H-24Z', GOLD),
  axe: (colours) =>
    pole() +
    part(
      'M4 -40 C44 -66 58 10 40 56 C32 30 16 24 4 26Z M-4 -30 C-34 -46 -42 6 -30 40 C-24 24 -12 20 -4 20Z',
      colours.steel,
    ),
  halberd: (colours) =>
    pole() +
    part('M-9 0 L0 -64 L9 0Z M5 6 C40 -10 46 40 36 70 C26 52 14 48 5 50Z M-5 12 L-34 30 L-5 44Z', colours.steel),
  spear: (colours) =>
    pole() +
    part('M-19 6 L0 -64 L19 6 L0 22Z', colours.steel) +
    part('M-8 22 q-20 26 -4 54 q6 -12 12 -12 q8 0 14 12 q14 -28 -6 -54Z', colours.team),
  lance: (colours) =>
    pole(BONE) + part('M-10 6 L0 -62 L10 6Z', colours.steel) + part('M5 14 L58 26 L36 44 L58 64 L5 70Z', colours.team),
  glaive: (colours) =>
    pole('#8c3a30') +
    part('M-8 60 C-34 10 -24 -44 18 -68 C14 -30 34 20 9 60Z', colours.steel) +
    part('M-12 56 H13 V70 H-12Z', GOLD),
  trident: (colours) =>
    pole() + part('M-30 -50 L-22 6 H22 L30 -50 L36 20 Q0 44 -36 20Z M-6 10 L0 -66 L6 10Z', colours.steel),
  club: () =>
    part('M-8 420 L-20 -20 C-16 -60 16 -60 20 -20 L8 420Z', '#7a5635') +
    times(3, (i) => part(`M-18 ${-20 + i * 34} l-16 8 l18 10Z M18 ${-20 + i * 34} l16 8 l-18 10Z`, BONE)),
  // The same curve, 18 wide in ink and then 10 wide in brown, leaves an edge of 4 on both sides.
  // The two paths must stay equal.
  bow: () =>
    line('M-24 -60 C60 40 60 250 -24 360', INK, 18) +
    line('M-24 -60 C60 40 60 250 -24 360', '#a8703a', 10) +
    line('M-24 -60 V360', BONE, 3),
  // The term with `i % 2` raises just the middle arrow by 24: its shaft ends at y = -34, the
  // others at -10. The quiver starts at 70 and is painted later, so it hides the shafts' lower
  // ends at 120.
  quiver: (colours) =>
    [-20, 0, 20]
      .map(
        (x, i) =>
          line(`M${x} 120 V${-10 - (i % 2) * 24}`, INK, 5) +
          part(`M${x - 9} ${10 - (i % 2) * 24} l9 -34 l9 34 l-9 -10Z`, [colours.trim, BONE, colours.trim][i]),
      )
      .join('') +
    part('M-32 70 H32 L22 420 H-22Z', '#8a5a36') +
    part('M-33 84 H33 V104 H-32Z M-30 190 H30 V206 H-29Z', colours.team),
  crossbow: (colours) =>
    part('M-9 -20 H9 V420 H-9Z', WOOD) +
    line('M-50 40 C-30 -20 30 -20 50 40', INK, 17) +
    line('M-50 40 C-30 -20 30 -20 50 40', colours.steel, 9) +
    line('M-50 40 L0 80 L50 40', BONE, 3),
  gun: () =>
    part('M-8 -64 H8 V200 H-8Z', '#59606e') +
    part('M-14 20 H14 L22 420 H-20Z', '#7a4a2c') +
    line('M-14 60 H14 M-15 110 H15', GOLD, 7),
  staff: () =>
    pole('#6f4a2c') +
    part('M-24 10 C-38 -60 38 -60 24 10 L8 24 H-8Z', GOLD) +
    `<circle cy="-22" r="19" fill="#7cc8f5"/>` +
    tint('M-10 -26 q4 -10 12 -10 q-4 6 -4 12Z', 0.8, '#fff'),
  crook: () =>
    line('M0 480 V10 C0 -70 -62 -50 -46 -8 C-40 8 -24 4 -24 -10', INK, 18) +
    line('M0 480 V10 C0 -70 -62 -50 -46 -8 C-40 8 -24 4 -24 -10', '#a8763e', 9),
  // The translucent glow must come before the body, or it would tint the lantern instead of
  // shining around it.
  lantern: () =>
    pole() +
    line('M0 0 H-4', INK, 4) +
    `<circle cy="34" r="52" fill="#ffd76a" opacity=".4" stroke="none"/>` +
    part('M-24 4 H24 L32 34 L24 66 H-24 L-32 34Z', '#f08a3c') +
    line('M-10 6 L-14 34 L-10 64 M10 6 L14 34 L10 64', INK, 2.5) +
    part('M-16 -8 H16 V4 H-16Z M-16 66 H16 V76 H-16Z', GOLD),
  brush: () =>
    pole('#b98a4e') +
    part('M-14 22 C-28 -18 -6 -36 0 -66 C6 -36 28 -18 14 22Z', '#3c3a48') +
    part('M-15 20 H15 V40 H-15Z', '#c8402f'),
  balance: () =>
    pole() +
    line('M-44 -24 H44 M-44 -24 L-60 36 M-44 -24 L-28 36 M44 -24 L28 36 M44 -24 L60 36', INK, 4) +
    part('M-64 36 H-24 Q-44 62 -64 36Z M24 36 H64 Q44 62 24 36Z M0 -48 L14 -24 L0 0 L-14 -24Z', GOLD),
  key: () => part('M-7 480 V-62 H7 V-50 H38 V-28 H24 V-14 H38 V8 H7 V480Z', GOLD),
  // The blades get values from -48 to 48 in steps of 16, so the middle one, with i = 3, has 0. The
  // handle is painted over them.
  fan: (colours) =>
    times(7, (i) =>
      at(0, 100, -48 + i * 16, part('M0 0 C-20 -60 -18 -120 0 -150 C18 -120 20 -60 0 0Z', i % 2 ? SILK : colours.trim)),
    ) + part('M-6 90 H6 V420 H-6Z', WOOD),
  star: () =>
    pole('#6f4a2c') +
    `<circle cy="-14" r="34" fill="none" stroke="${INK}" stroke-width="13"/><circle cy="-14" r="34" fill="none" stroke="${GOLD}" stroke-width="6"/>` +
    part('M0 -40 L7 -21 L26 -14 L7 -7 L0 12 L-7 -7 L-26 -14 L-7 -21Z', '#ffe58a'),
};
/** A snake around the shoulders. */
export const snake = () =>
  (
    [
      [INK, 34],
      ['#3f9a5a', 24],
    ] as const
  )
    .map(([k, w]) => line('M70 470 C20 380 90 330 160 370 C230 410 300 400 318 350 C326 322 300 306 284 318', k, w))
    .join('') +
  line('M66 440 C40 380 100 346 160 372 C230 410 296 396 314 350', '#e9c33f', 5).replace(
    '/>',
    ' stroke-dasharray="4 14"/>',
  ) +
  part('M296 300 C272 292 250 306 246 322 C262 336 290 336 302 322Z', '#3f9a5a') +
  line('M246 322 l-16 4 m0 0 l-8 -5 m8 5 l-6 7', '#c8342c', 3) +
  `<circle cx="268" cy="312" r="4" fill="#ffe58a" stroke-width="2"/>`;
