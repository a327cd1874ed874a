/*
 * Draws short effects as SVG text, one string for each frame, and renders the frames into a sheet
 * with an atlas file. An effect is a function of the time `t`, in units whose origin is the middle
 * of the frame. Small helpers return SVG fragments around that origin, `at` moves, turns, scales
 * and fades them, and later fragments lie over earlier ones. Functions such as `strike` and
 * `hover` make whole effects from an emblem, a colour and a size, and `EFFECTS` collects these and
 * the single ones by name. The only state that changes between calls is the counter for gradient
 * ids.
 */
import { emblem } from '../emblems';
import { FrameSheet } from './FrameSheet';

interface Effect {
  size: [width: number, height: number];
  frames: number;
  scale?: number;
  /** What the frame shows at a time from 0 to below 1, around the middle of the frame. */
  draw(t: number): string;
}

const { sin, cos, PI, max, min, round } = Math;
/**
 * Starts fast and slows down towards 1: halfway through the time, `ease(0.5)` is already 1 - 0.125
 * = 0.875.
 */
const ease = (t: number) => 1 - (1 - t) ** 3;
/** Comes quickly and goes slowly. */
const flash = (t: number) => min(1, t * 6) * (1 - t) ** 0.8;
/**
 * Rounds to two decimals, which keeps the SVG text short. Scales are rounded as well: an emblem of
 * width 20 gets 20 / 512 = 0.039, written as 0.04, and so comes out 20.48 wide.
 */
const n = (value: number) => round(value * 100) / 100;

/**
 * How `at` places a fragment: `turn` is in degrees, clockwise on the screen. `size` scales both
 * axes, unless `wide` or `high` replaces it for one of them.
 */
interface Place {
  turn?: number;
  size?: number;
  wide?: number;
  high?: number;
  alpha?: number;
}

/**
 * SVG applies the transforms from right to left: the body is scaled, then turned, then moved, so
 * `x` and `y` are not affected by `turn` or the scale. Negative `alpha` values become 0, so
 * callers may let a fade run below zero.
 */
const at = (
  x: number,
  y: number,
  body: string,
  { turn = 0, size = 1, wide = size, high = size, alpha = 1 }: Place = {},
): string =>
  `<g transform="translate(${n(x)} ${n(y)}) rotate(${n(turn)}) scale(${n(wide)} ${n(high)})" opacity="${n(max(0, alpha))}">${body}</g>`;

/**
 * Gives each gradient an id of its own. One frame holds several gradients, and with equal ids all
 * shapes would take the colours of the first one. It is never reset, so ids stay unique across
 * effects too.
 */
let gradients = 0;
/** An emblem of that width around a point. */
const sign = (name: string, tone: string, width: number) =>
  `<g transform="scale(${n(width / 512)}) translate(-256 -256)">${emblem(name, tone, `g${gradients++}`)}</g>`;

/**
 * A round light that is strongest in the middle and reaches full transparency exactly at `radius`,
 * so it has no visible rim.
 */
const glow = (color: string, radius: number, alpha = 0.8) => {
  const id = `w${gradients++}`;
  return `<defs><radialGradient id="${id}"><stop offset="0" stop-color="${color}" stop-opacity="${alpha}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/></radialGradient></defs><circle r="${n(radius)}" fill="url(#${id})"/>`;
};

/**
 * The line is centred on the ellipse, so half of `width` lies outside of `rx` and `ry`. A ring
 * near the edge of a frame needs that room.
 */
const ring = (color: string, rx: number, ry: number, width: number) =>
  `<ellipse rx="${n(rx)}" ry="${n(ry)}" fill="none" stroke="${color}" stroke-width="${n(width)}"/>`;

/**
 * Lines that point away from the middle, evenly spread: 12 of them stand 30 degrees apart. Each
 * runs from the radius `from` to the radius `to`. `shift` turns them all and is in radians, unlike
 * `turn` in `at`.
 */
const sparks = (count: number, color: string, from: number, to: number, width: number, shift = 0) =>
  Array.from({ length: count }, (_, i) => {
    const angle = (i / count) * 2 * PI + shift;
    return `<line x1="${n(cos(angle) * from)}" y1="${n(sin(angle) * from)}" x2="${n(cos(angle) * to)}" y2="${n(sin(angle) * to)}" stroke="${color}" stroke-width="${n(width)}" stroke-linecap="round"/>`;
  }).join('');

/** A blade's trace. */
const crescent = (radius: number, thick: number, color: string) =>
  `<path d="M${-radius} 0 A${radius} ${radius} 0 0 1 ${radius} 0 A${n(radius * 1.25)} ${n(radius * 1.25)} 0 0 0 ${-radius} 0Z" transform="translate(0 ${n(thick)})" fill="${color}"/>`;

// Kinds of effects that differ only in emblem and colour.

/** A strike: a blade's trace and sparks. */
const strike = (size: number, color: string, turn = -35): Effect => ({
  size: [size, size],
  frames: 7,
  // In the first frame `flash(0)` is 0, so only the sparks show. For a size of 128 they then reach
  // from radius 10.24 to 17.92. The blade's trace turns by 70 degrees over the whole time while it
  // widens, and its coloured copy lies slightly lower over the pale one.
  draw: (t) =>
    at(
      0,
      0,
      crescent(size * 0.34, 0, '#fff8e2') + at(0, size * 0.05, crescent(size * 0.34, 0, color), { alpha: 0.7 }),
      {
        turn: turn + t * 70,
        wide: 0.7 + 0.5 * ease(t),
        high: 0.6 + 0.4 * t,
        alpha: flash(t),
      },
    ) +
    at(0, 0, sparks(7, color, size * (0.08 + 0.24 * t), size * (0.14 + 0.32 * t), size * 0.03 * (1 - t)), {
      alpha: 1 - t,
    }),
});

/** Something that hovers over or around a unit for as long as it lasts; ends as it begins. */
const hover = (name: string, tone: string, size: number, width: number, light?: string): Effect => ({
  size: [size, size],
  frames: 12,
  draw: (t) => {
    // One full wave over the time, so the frame after the last one would equal the first, and the
    // loop has no jump.
    const swing = sin(t * 2 * PI);
    // The light comes first and so lies behind the emblem. The emblem moves 2.5 units up and down
    // and changes its size by 5 percent.
    return (
      (light ? at(0, 0, glow(light, width * 0.8, 0.5), { alpha: 0.7 + 0.3 * swing }) : '') +
      at(0, swing * 2.5, sign(name, tone, width), { size: 1 + 0.05 * swing, alpha: 0.9 })
    );
  },
});

/** Small signs that rise and fade, over and over. */
const rising = (name: string, tone: string, size: number, width: number, light?: string): Effect => ({
  size: [size, size],
  frames: 12,
  // Four copies share one path, each a quarter of the time ahead of the one before.
  draw: (t) =>
    (light ? at(0, size * 0.1, glow(light, size * 0.42, 0.45)) : '') +
    [0, 1, 2, 3]
      .map((i) => {
        // The place of this copy on its way, from 0 to below 1. The jump from the end back to the
        // start cannot be seen, because `sin(own * PI)` makes the copy transparent at both.
        const own = (t + i / 4) % 1;
        // The first factor puts the copies in separate columns in a mixed order: -1.5, 1.5, 0.5
        // and -0.5. With a size of 96 that is x = -28.8, 28.8, 9.6 and -9.6, while y goes from
        // 28.8 up to almost -30.7.
        return at((((i * 3) % 4) - 1.5) * size * 0.2, size * (0.3 - own * 0.62), sign(name, tone, width), {
          size: 0.7 + 0.4 * sin(own * PI),
          alpha: sin(own * PI),
        });
      })
      .join(''),
});

/** A shell around a unit. */
const shell = (color: string, size: number): Effect => ({
  size: [size, size],
  frames: 12,
  draw: (t) => {
    // Goes from 0 to 1 and back, starting at 0.5, so the shell becomes stronger and weaker without
    // a jump when it repeats.
    const swing = 0.5 + 0.5 * sin(t * 2 * PI);
    // Less than half of the frame, to leave room for the line of the ring: with a size of 104 the
    // radius is 45.76, and the edge of the frame is at 52.
    const r = size * 0.44;
    return (
      at(0, 0, glow(color, r, 0.16) + ring(color, r, r, 2.5) + ring('#ffffff', r * 0.94, r * 0.94, 1), {
        alpha: 0.3 + 0.25 * swing,
      }) +
      at(
        0,
        0,
        `<path d="M${n(-r * 0.7)} ${n(-r * 0.4)} A${n(r * 0.8)} ${n(r * 0.8)} 0 0 1 ${n(-r * 0.1)} ${n(-r * 0.8)}" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round"/>`,
        { alpha: 0.3 + 0.3 * swing },
      )
    );
  },
});

/** Flies to the right; the front end lies at the right edge of the frame. */
const bolt = (color: string, light: string): Effect => ({
  size: [56, 40],
  frames: 6,
  // Four lights in a row, at x = 14, 3, -8 and -19, become smaller and fainter towards the tail.
  // The first has radius 13 and so ends at 27, one unit before the edge of the frame at 28. They
  // swing in a wave that closes after the last frame.
  draw: (t) =>
    [0, 1, 2, 3]
      .map((i) => at(14 - i * 11, 2 * sin((t + i / 3) * 2 * PI), glow(i ? color : light, 13 - i * 2.4, 0.95 - i * 0.2)))
      .join('') + at(14, 0, `<circle r="6" fill="${light}"/>`),
});

/** Over the whole field: a great sign with smaller ones that sweep past. */
const field = (name: string, tone: string, light: string, count = 5): Effect => ({
  size: [800, 450],
  frames: 10,
  scale: 0.65,
  // The small signs stand 150 apart around the middle, in two rows by turns, and sweep 140 to the
  // right. With a `count` of 3 they start out from x = -220, -70 and 80. The great sign is drawn
  // last, so it covers them. The light is flattened to 0.55 of its height, 209 units each way, to
  // fit into the 225 above and below the middle.
  draw: (t) =>
    at(0, 0, glow(light, 380, 0.55), { high: 0.55, alpha: flash(t) }) +
    Array.from({ length: count }, (_, i) =>
      at((i - (count - 1) / 2) * 150 + (ease(t) - 0.5) * 140, i % 2 ? 70 : -60, sign(name, tone, 90), {
        alpha: flash(t) * 0.65,
      }),
    ).join('') +
    at((ease(t) - 0.7) * 60, 0, sign(name, tone, 230), { size: 0.75 + 0.35 * ease(t), alpha: flash(t) }),
});

/** One of many things thrown about; it faces right. */
const piece = (name: string, tone: string, light: string, turn = 0): Effect => ({
  size: [80, 80],
  frames: 4,
  // Two lights trail to the left, and the larger one is nearer to the emblem. `turn` rotates only
  // the emblem, so that one drawn in another direction can point right while the trail stays
  // level.
  draw: (t) =>
    [2, 1].map((i) => at(-i * 10, 0, glow(light, 20 - i * 3, 0.5))).join('') +
    at(4, 0, sign(name, tone, 50), { turn, size: 0.97 + 0.05 * sin(t * 2 * PI) }),
});

/** Behind somebody who runs in one of the directions from up to down. */
const trail = (draw: (t: number, x: number, y: number) => string, size: [number, number]): Record<string, Effect> =>
  Object.fromEntries(
    [
      [0, 1],
      [-0.8, 0.5],
      [-1, 0],
      [-0.8, -0.5],
      [0, -1],
    ].map(([x, y], direction) => [direction, { size, frames: 10, draw: (t: number) => draw(t, x, y) }]),
  );

/**
 * `x` and `y` give the direction in which the dust drifts, against the run. Since y grows
 * downwards, direction 0 is dust that sinks behind somebody who runs up, and 2 is dust that goes
 * left behind somebody who runs right.
 */
const dust = trail(
  (t, x, y) =>
    [0, 1, 2, 3, 4]
      .map((i) => {
        // Five puffs, each a fifth of the time apart, so that there are fresh and fading ones in
        // each frame.
        const own = (t + i / 5) % 1;
        // The remainders scatter the puffs by a fixed amount for each `i`: sideways by -10, 0, 10,
        // -5 and 5. Random numbers would make a puff jump from frame to frame.
        return at(
          x * (6 + own * 34) + (((i * 7) % 5) - 2) * 5,
          y * (3 + own * 16) + (((i * 3) % 4) - 1.5) * 3,
          glow('#e6d3a4', 7 + own * 12, 0.75),
          { alpha: 1 - own },
        );
      })
      .join(''),
  [128, 64],
);

/** Air that parts before a charge to the right. */
const wind: Effect = {
  size: [128, 128],
  frames: 10,
  draw: (t) =>
    [-2, -1, 0, 1, 2]
      .map((i) => {
        // Steps of 0.37 let the five lines start at uneven times: 0, 0.37, 0.74, 0.11 and 0.48.
        // Even steps would look like one slanted front.
        const own = (t + (i + 2) * 0.37) % 1;
        const from = -4 - own * 30;
        return `<line x1="${n(from)}" y1="${i * 9}" x2="${n(from - 24)}" y2="${i * 9}" stroke="#fff3d0" stroke-width="2.5" stroke-linecap="round" opacity="${n(0.85 * (1 - own))}"/>`;
      })
      .join(''),
};

/** Falls on somebody and bursts; goes with a ground of its own. */
const impact = (name: string, tone: string, light: string, turn = 0): Effect => ({
  size: [160, 240],
  frames: 12,
  // The emblem falls from y = -100 to 70 and lands at a third of the time, which is frame 4 of 12.
  // The limit 0.34 keeps it opaque in that frame, and the light and the sparks, which begin at
  // 0.3, first show there. Only then does the emblem fade.
  draw: (t) =>
    at(0, 70 - 170 * max(0, 1 - t * 3), sign(name, tone, 96), { turn, alpha: t < 0.34 ? 1 : flash(t - 0.3) }) +
    at(0, 70, glow(light, 70, 0.9), { alpha: t < 0.3 ? 0 : flash(t - 0.3) }) +
    at(0, 70, sparks(12, light, 10 + 50 * t, 22 + 66 * t, 6 * (1 - t), 0.2), { alpha: t < 0.3 ? 0 : 1 - t }),
});
const shockwave = (light: string): Effect => ({
  size: [224, 112],
  frames: 12,
  draw: (t) =>
    [0, 0.18]
      .map((delay) => {
        // Progress of one ring, held between 0 and 1. The first ring grows from 0.25 to 0.8 of the
        // time and the second from 0.43 to 0.98, so both are finished before the last frame ends.
        const own = min(1, max(0, (t - 0.25 - delay) / 0.55));
        // `own && 1 - own` is 0 as long as the ring has not started. With `1 - own` alone, a small
        // ring would stand there at full strength from the first frame.
        return at(0, 0, ring(light, 20 + 86 * ease(own), 10 + 42 * ease(own), 7 * (1 - own) + 1), {
          alpha: own && 1 - own,
        });
      })
      .join('') + at(0, 0, glow(light, 90, 0.6), { high: 0.5, alpha: t < 0.25 ? t : flash(t - 0.2) }),
});

/**
 * The keys are the names by which `buildEffect` finds an effect. The five directions of the dust
 * are added at the end as "rush_dust_0" to "rush_dust_4".
 */
const EFFECTS: Record<string, Effect> = {
  slash: strike(128, '#ffd27a'),
  heavy_hit: {
    size: [160, 160],
    frames: 9,
    // Two traces, turned by -40 and 50 degrees, cross at a right angle. The second flashes 0.15
    // later, so they read as two blows.
    draw: (t) =>
      at(0, 0, glow('#ffb45e', 74, 0.9), { alpha: flash(t) }) +
      at(0, 0, crescent(52, 0, '#fff8e2'), { turn: -40, wide: 0.7 + 0.6 * ease(t), alpha: flash(t) }) +
      at(0, 0, crescent(52, 0, '#ffe0a0'), { turn: 50, wide: 0.7 + 0.6 * ease(t), alpha: flash(max(0, t - 0.15)) }) +
      at(0, 0, sparks(12, '#ffe6a8', 14 + 40 * t, 24 + 54 * t, 5 * (1 - t), 0.2), { alpha: 1 - t }),
  },
  arrow_hit: {
    size: [96, 96],
    frames: 6,
    draw: (t) =>
      at(0, 0, glow('#ffe9b8', 26, 0.9), { alpha: flash(t) }) +
      at(0, 0, sparks(8, '#fff4d4', 6 + 20 * t, 12 + 30 * t, 3.5 * (1 - t)), { alpha: 1 - t }),
  },
  rush_strike: wind,
  power_release: {
    size: [192, 192],
    frames: 9,
    // Five rays fan out to the right, from -24 to 24 degrees. The outer end hurries ahead by
    // `ease` while the inner end follows evenly, so a ray first stretches from its 20 units and
    // later shortens.
    draw: (t) =>
      at(0, 0, glow('#ffd98a', 60, 0.8), { alpha: flash(t) }) +
      [-24, -12, 0, 12, 24]
        .map((turn) =>
          at(
            0,
            0,
            `<line x1="${n(10 + 30 * t)}" y1="0" x2="${n(30 + 62 * ease(t))}" y2="0" stroke="#fff1c8" stroke-width="${n(7 * (1 - t) + 1)}" stroke-linecap="round"/>`,
            { turn, alpha: 1 - t },
          ),
        )
        .join(''),
  },
  power_ready: {
    size: [192, 96],
    frames: 10,
    // Two rings half the time apart, so one is spreading while the other fades. The light uses
    // half a wave: its strength goes from 0.5 to 1 and back to 0.5, which closes the loop.
    draw: (t) =>
      [0, 0.5]
        .map((shift) => {
          const own = (t + shift) % 1;
          return at(0, 0, ring('#ffe2a0', 22 + 66 * own, 11 + 33 * own, 5 * (1 - own) + 1), { alpha: 1 - own });
        })
        .join('') + at(0, 0, glow('#ffd27a', 70, 0.6), { high: 0.5, alpha: 0.5 + 0.5 * sin(t * PI) }),
  },
  stun: {
    size: [96, 96],
    frames: 12,
    draw: (t) =>
      [0, 1, 2]
        .map((i) => {
          // The three stars stay 120 degrees apart on a flat ellipse. The sine that lowers a star
          // also enlarges it, up to 1.25 at the lowest point, so the ring seems to lie around a
          // head, with the near side in front.
          const angle = (t + i / 3) * 2 * PI;
          return at(
            cos(angle) * 28,
            sin(angle) * 9,
            `<path d="M0 -9 L2.6 -3 9 -2.6 4 1.6 5.6 8 0 4.4 -5.6 8 -4 1.6 -9 -2.6 -2.6 -3Z" fill="#ffe28a" stroke="#7a5310" stroke-width="1.4"/>`,
            { size: 1 + 0.25 * sin(angle) },
          );
        })
        .join(''),
  },
  ice: {
    size: [110, 110],
    frames: 12,
    // The crystal and its light stand still. Only the white gleam moves, once around a small
    // ellipse, and is back at its start when the effect repeats.
    draw: (t) =>
      at(0, 0, glow('#aee0ff', 50, 0.4)) +
      at(0, 10, sign('crystal-growth', 'blue', 86), { alpha: 0.72 }) +
      at(18 * cos(t * 2 * PI), -14 + 8 * sin(t * 2 * PI), glow('#ffffff', 9, 0.9)),
  },
  roots: hover('root-tip', 'green', 96, 56, '#6fae5a'),
  sleep: {
    size: [96, 96],
    frames: 14,
    draw: (t) =>
      [0, 1, 2]
        .map((i) => {
          // The three letters follow each other a third of the time apart. Each drifts to the
          // upper right, grows from 0.6 to 1.3, and is transparent at both ends of its way.
          const own = (t + i / 3) % 1;
          return at(
            -8 + own * 30,
            22 - own * 52,
            '<path d="M-7 -7 H7 L-7 7 H7" fill="none" stroke="#cfe0ff" stroke-width="4" stroke-linejoin="round" stroke-linecap="round"/>',
            { size: 0.6 + own * 0.7, alpha: sin(own * PI) },
          );
        })
        .join(''),
  },
  silence: hover('silenced', 'silver', 96, 34, '#8f86c9'),
  doom: hover('death-skull', 'red', 96, 36, '#5b1d16'),
  ward: shell('#f3d48c', 104),
  shield: shell('#8fd0ff', 112),
  fire: {
    size: [96, 96],
    frames: 10,
    draw: (t) =>
      at(0, 16, glow('#ff8a3a', 42, 0.6)) +
      [-20, 0, 20]
        .map((x, i) => {
          // The flames flicker out of step. A flame becomes narrower when it grows taller, which
          // looks like stretching instead of a change of size. The middle one is larger and stands
          // 8 units higher.
          const swing = sin((t + i / 3) * 2 * PI);
          return at(x, 14 - (i === 1 ? 8 : 0), sign('small-fire', 'flame', i === 1 ? 46 : 32), {
            high: 1 + 0.14 * swing,
            wide: 1 - 0.06 * swing,
          });
        })
        .join(''),
  },
  poison: rising('bubbles', 'green', 96, 30, '#5fae4a'),
  blood: rising('drop', 'red', 96, 20),
  heal: rising('health-normal', 'green', 96, 22, '#7fe0a8'),
  spirit: rising('sparkles', 'gold', 96, 30, '#ffd27a'),
  mark: hover('targeted', 'red', 96, 34),
  phoenix: hover('fire-dash', 'flame', 110, 60, '#ff9a4a'),
  arrow: {
    size: [44, 12],
    frames: 1,
    // A single frame that does not depend on the time. The arrow points right, with its tip at x =
    // 20 in a frame that ends at 22.
    draw: () =>
      '<line x1="-20" y1="0" x2="14" y2="0" stroke="#6d4a1e" stroke-width="2.6"/><path d="M20 0 L10 -4.5 L12.500 0 L10 4.500Z" fill="#f2f4f8" stroke="#20262f" stroke-width=".8"/><path d="M-21 -4 L-14 0 L-21 4 L-17 0Z" fill="#e8d7b0"/>',
  },
  venom: bolt('#5fae3a', '#d4f7a0'),
  frost_bolt: bolt('#5aa0e0', '#e4f6ff'),
  full_phalanx: field('spears', 'gold', '#f0a94e'),
  full_testudo: field('roman-shield', 'gold', '#d0884a'),
  full_fire: field('flame', 'flame', '#ff7a2a'),
  full_sand: field('tornado', 'gold', '#d8b26a', 3),
  full_crown: field('laurel-crown', 'gold', '#ffd27a', 3),
  full_spear: field('thrown-spear', 'silver', '#b8d4f4', 3),
  full_decree: field('scroll-unfurled', 'gold', '#ffe2a0', 3),
  full_spears: field('spears', 'silver', '#a6c4ea', 7),
  full_desert: field('sun', 'gold', '#f0b45a', 3),
  piece_blade: piece('plain-dagger', 'silver', '#cfe0f7', -45),
  piece_sand: piece('dust-cloud', 'gold', '#d8b26a', -135),
  piece_dust: piece('wind-slap', 'gold', '#e6d3a4'),
  piece_light: piece('sparkles', 'gold', '#fff1c8'),
  piece_spear: piece('thrown-spear', 'silver', '#cfe0f7', -60),
  piece_rider: piece('mounted-knight', 'gold', '#e6c278'),
  joint_fire: impact('flame', 'flame', '#ff8a3a'),
  joint_fire_ground: shockwave('#ff9a4a'),
  joint_ice: impact('crystal-growth', 'blue', '#bfe6ff', 180),
  joint_ice_ground: shockwave('#9ad4ff'),
  joint_stun: impact('lightning-trio', 'gold', '#ffe28a'),
  joint_stun_ground: shockwave('#ffe9a8'),
  revive: {
    size: [192, 256],
    frames: 14,
    // The beam narrows from 68 to 8 units. Its left edge moves by half as much, so it stays
    // centred: at half the time it starts at -19 and is 38 wide. The wing rises through it from y
    // = 60 towards -70.
    draw: (t) =>
      at(0, 100, ring('#ffe9b0', 30 + 44 * ease(t), 14 + 20 * ease(t), 4 * (1 - t) + 1), { alpha: 1 - t }) +
      `<rect x="${n(-30 * (1 - t) - 4)}" y="-124" width="${n(60 * (1 - t) + 8)}" height="228" rx="8" fill="#ffe9b0" opacity="${n(0.55 * flash(t))}"/>` +
      at(0, 60 - 130 * ease(t), sign('feathered-wing', 'gold', 54), { alpha: flash(t) }),
  },
  summon_end: {
    size: [128, 128],
    frames: 8,
    // Six puffs of smoke, 1.05 radians or about 60 degrees apart, drift outwards on a flat ellipse
    // and rise together while they grow and fade.
    draw: (t) =>
      [0, 1, 2, 3, 4, 5]
        .map((i) =>
          at(cos(i * 1.05) * 34 * ease(t), sin(i * 1.05) * 22 * ease(t) - 20 * t, glow('#cfc6ea', 20 + 12 * t, 0.8), {
            alpha: 1 - t,
          }),
        )
        .join(''),
  },
  battlestart: {
    size: [638, 486],
    frames: 14,
    scale: 1,
    // The swords shrink from 1.5 to their normal size by 0.4 of the time, as if they struck the
    // screen. They are opaque from 0.2 to 0.65, and the fade that follows starts at (1 - 0.65) /
    // 0.35 = 1, so there is no jump.
    draw: (t) =>
      at(0, 0, glow('#ffb45e', 230, 0.8), { alpha: flash(t) }) +
      at(0, 0, sparks(18, '#ffe2a0', 90 + 120 * ease(t), 130 + 180 * ease(t), 9 * (1 - t)), { alpha: 1 - t }) +
      at(0, 0, sign('crossed-swords', 'gold', 250), {
        size: 1.5 - 0.5 * ease(min(1, t * 2.5)),
        alpha: min(1, t * 5) * (t < 0.65 ? 1 : (1 - t) / 0.35),
      }),
  },
  ...Object.fromEntries(Object.entries(dust).map(([direction, effect]) => [`rush_dust_${direction}`, effect])),
};

/** For effects that nobody has drawn: a plain burst. */
const OTHER = strike(128, '#cfe0f7', 0);

/**
 * Includes the names with a direction, such as "rush_dust_3", but not `OTHER`, which has no name.
 */
export const effectNames = (): string[] => Object.keys(EFFECTS);

export async function buildEffect(out: string, path: string, name: string): Promise<void> {
  const {
    size: [width, height],
    frames,
    scale = 1.5,
    draw,
  } = EFFECTS[name] ?? OTHER;
  // At the usual scale of 1.5, a frame of 128 units becomes 192 pixels wide. The sheet renders
  // whole frames, not just their used part, because the lights here have faint edges that would be
  // cut off.
  const sheet = new FrameSheet(width, height, scale);
  // The group moves the origin from the corner to the middle of the frame, which all `draw`
  // functions rely on. The time is `i / frames` and never reaches 1: with 12 frames the last is at
  // 11 / 12, so a repeating effect does not show its first picture twice.
  const drawn = await sheet.draw(
    Array.from(
      { length: frames },
      (_, i) => `<g transform="translate(${width / 2} ${height / 2})">${draw(i / frames)}</g>`,
    ),
  );
  await sheet.save(`${out}/${path}`, drawn);
}
