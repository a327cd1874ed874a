import { emblem } from '../emblems';
import { INK, shape, stroke, times, turn } from '../draw/ink';
import { join, move, type Piece } from '../figures/drawing';
import { FrameSheet } from '../art/FrameSheet';
import {
  arrow,
  aura,
  blade,
  bolt,
  crystals,
  dust,
  ease,
  fade,
  falling,
  fire,
  flames,
  frost,
  halo,
  healing,
  impact,
  puffs,
  risers,
  scutum,
  shell,
  shockwave,
  slash,
  spear,
  swell,
  thrust,
  thunderbolt,
} from './inked';

interface Effect {
  /** Size of a frame in pixels. */
  size: [width: number, height: number];
  frames: number;
  /** Pixels of the file per pixel of the frame. */
  scale?: number;
  /** Draws the frame for a time from 0 to below 1. 0,0 is the middle of the frame. */
  draw(t: number): string;
}

const { sin, cos, PI, min } = Math;

/** An effect around the middle of a unit, or above its head. */
const body = (drawAt: (t: number) => string, frames: number, size = 124): Effect => ({
  size: [size, size],
  frames,
  draw: drawAt,
});
/** An effect on the ground, which lies 24 above the lower edge of the frame. */
const ground = (drawAt: (t: number) => string, frames: number): Effect => ({ size: [116, 128], frames, draw: drawAt });
/** Enlarges a drawing around 0,0. */
const scaled = (size: number, drawing: string): string => move(0, 0, drawing, size);

let signs = 0;
/** An emblem around 0,0, `width` wide, with the same outline as all drawings. */
const sign = (name: string, tone: string, width: number): string =>
  `<g transform="scale(${(width / 512).toFixed(4)}) translate(-256 -256)" stroke="${INK}" stroke-width="${(3200 / width).toFixed(0)}" stroke-linejoin="round" paint-order="stroke">${emblem(name, tone, `sign${signs++}`)}</g>`;

/** A sign that floats above a unit while a state lasts. The animation can repeat without a jump. */
const floatingSign = (drawing: string): Effect =>
  body((t) => move(0, sin(t * 2 * PI) * 2.5, drawing, 1 + 0.05 * sin(t * 2 * PI)), 12, 64);

/** A small effect that is shown beside the effect of a blow. */
const smallEffect = (draw: (t: number) => string): Effect => body((t) => fade(2.8 - 2.8 * t, draw(t)), 11, 84);

const HALF_HEART = 'M0 -10 C5 -20 22 -19 20 -4 C19 6 9 13 0 20 L4 9 -3 3 5 -4Z';
const DROP = 'M0 -9 C5 -2 6 1 6 3 A6 6 0 0 1 -6 3 C-6 1 -5 -2 0 -9Z';
const BUBBLE = 'M-6 0 A6 6 0 1 1 6 0 A6 6 0 1 1 -6 0Z';

/**
 * Things that fall all over the battlefield, one after the other, from the back to the front. The middle of the field
 * is 40 below that of the frame.
 */
const fallingOverField = (drawThing: (t: number) => string, size: number, shareOfTime = 0.6): Effect => ({
  size: [880, 760],
  frames: 12,
  scale: 0.8,
  draw: (t) =>
    [0, -250, 180, -110, 290, 70, -310, 140, -190, 240, -50]
      .map((x, i) => {
        const thingTime = (t - (((i * 7) % 11) / 11) * (1 - shareOfTime)) / shareOfTime;
        return thingTime < 0 || thingTime >= 1 ? '' : move(x, -70 + i * 26, drawThing(thingTime), size);
      })
      .join(''),
});

/** A thing that falls, hits the ground and stays for a moment. */
const thingThatLands =
  (drawThing: () => string) =>
  (t: number): string =>
    t < 0.35
      ? falling(t / 0.35, drawThing(), '#fff3c0', 70)
      : move(0, 22, dust((t - 0.35) / 0.65), 0.7) + fade(3.4 - 3.4 * t, drawThing());

/** A large emblem that rises in a circle of light, for skills that affect the whole battlefield. */
const largeEmblem = (name: string, color: string): Effect => ({
  size: [800, 450],
  frames: 12,
  scale: 0.8,
  draw: (t) =>
    fade(
      min(1, t * 6) * (2.4 - 2.4 * t),
      move(0, 40, aura(t, color, 90), 3.4) +
        move(0, 60 - 70 * ease(t * 2), sign(name, 'gold', 170), 0.7 + 0.3 * ease(t * 3)),
    ),
});

/** A single thing that flies to the right, such as a blade or a spear. A skill throws many of them. */
const thrownThing = (drawing: string, turned = 0, size = 1): Effect => ({
  size: [96, 80],
  frames: 1,
  draw: () =>
    `<path d="M-46 -2 L4 -8 V8 L-46 2Z" fill="#fffbe6" opacity=".6"/>${move(8, 0, turn(turned, 0, 0, drawing), size)}`,
});

/** A thing that falls on a unit and bursts. `groundShock` is the effect on the ground below it. */
const strikeDown = (drawThing: () => string, drawBurst: (t: number) => string): Effect => ({
  size: [200, 300],
  frames: 14,
  draw: (t) =>
    t < 0.3 ? move(0, 70, falling(t / 0.3, drawThing(), '#fff3c0', 130)) : move(0, 54, drawBurst((t - 0.3) / 0.7), 1.5),
});
/** Rings that spread over the ground when the thing of `strikeDown` has landed. */
const groundShock = (color: string): Effect => ({
  size: [224, 112],
  frames: 14,
  draw: (t) => (t < 0.3 ? '' : shockwave((t - 0.3) / 0.7, color)),
});

/** Dust behind a running unit, by direction from up to down. */
const trail = Object.fromEntries(
  [
    [0, 1],
    [-0.8, 0.5],
    [-1, 0],
    [-0.8, -0.5],
    [0, -1],
  ].map(([x, y], direction): [string, Effect] => [
    `rush_dust_${direction}`,
    {
      size: [128, 76],
      frames: 10,
      draw: (t) =>
        [0, 1, 2, 3]
          .map((i) => {
            const phase = (t + i / 4) % 1;
            const dx = x * (6 + phase * 38) + ((i * 7) % 5) - 2;
            const dy = y * (3 + phase * 16) - phase * 7;
            return fade(
              1.5 * swell(phase, -0.25),
              puffs(
                [
                  [dx, dy, 4 + phase * 6],
                  [dx + 7, dy + 2, 3 + phase * 5],
                ],
                '#d8c396',
              ),
            );
          })
          .join(''),
    },
  ]),
);

const SPARK = 'M0 -5 L1.6 -1.6 5 0 1.6 1.6 0 5 -1.6 1.6 -5 0 -1.6 -1.6Z';
/** Drops and sparks that rise from a unit which recovers from its fatigue. */
const REFRESHMENT: readonly (readonly [path: string, color: string])[] = [
  [DROP, '#6db7f2'],
  [SPARK, '#f2fbff'],
];
/** Sparks that rise around a unit, and sparks that it leaves behind when it moves to the right. */
const sparks = (name: string, groundColor: string, colors: readonly [string, string]): Record<string, Effect> => ({
  [`${name}_sparks`]: ground(
    (t) =>
      risers(t, groundColor, [
        [SPARK, colors[0]],
        [SPARK, colors[1]],
      ]),
    12,
  ),
  [`${name}_trail`]: {
    size: [128, 64],
    frames: 12,
    draw: (t) =>
      times(8, (i) => {
        const phase = (t + i * 0.37) % 1;
        const x = -6 - phase * 52;
        const y = ((i * 13) % 25) - 12 - phase * 8;
        return fade(1.4 * swell(phase, -0.25), move(x, y, shape(SPARK, colors[i % 2], 1.4), 1.3 - phase * 0.6));
      }),
  },
});

/** All effects by name. In `draw`, `t` is the time from 0 to below 1, x runs to the right and y down. */
export const EFFECTS: Record<string, Effect> = {
  ...sparks('ember', '#ff7a2a', ['#ff7a2a', '#ffd27a']),
  ...sparks('gold', '#ffe58a', ['#ffe58a', '#fff8dc']),
  slash: body(slash, 8, 104),
  thrust: body(thrust, 8, 112),
  arrow_hit: body((t) => scaled(0.62, impact(t)), 7, 84),
  heavy_hit: body((t) => scaled(1.2, impact(t)) + scaled(1.25, slash(t)), 10, 160),
  fire_hit: ground((t) => fire(t, 0.8), 12),
  frost_hit: ground(frost, 12),
  venom_hit: body((t) => impact(t, ['#5f9a2e', '#a9d84a', '#f2ffc8']), 10, 132),
  cross_cut: body((t) => slash(min(1, t * 1.4)) + (t > 0.3 ? turn(95, 0, 0, slash((t - 0.3) / 0.7)) : ''), 10, 112),
  avenge: body(
    (t) =>
      t < 0.35
        ? move(0, -8, falling(t / 0.35, blade(), '#ff9a8a', 50), 0.8)
        : impact((t - 0.35) / 0.65, ['#a5221c', '#e8503c', '#ffe0d0']),
    12,
    240,
  ),
  retort: body(
    (t) =>
      fade(1.6 - 2.4 * t, shell(t, '#8fd0ff', 40)) +
      (t > 0.2 ? impact((t - 0.2) / 0.8, ['#3f78b8', '#8fd0ff', '#ffffff']) : ''),
    11,
    132,
  ),
  sweep: body((t) => move(0, 18, shockwave(t, '#fff3c0'), 0.62) + turn(t * 150, 0, 0, slash(t)), 10, 140),
  rend: body(
    (t) =>
      times(3, (i) => {
        const phase = ease((t - i * 0.1) * 2.6);
        const x = -22 + i * 19;
        const claw = `M${x + 10} -34 Q${x + 14} ${-34 + 34 * phase} ${x + 10 - 20 * phase} ${-34 + 68 * phase}`;
        return phase > 0
          ? fade(2.4 - 2.4 * t, stroke(claw, INK, 9) + stroke(claw, '#e8503c', 5.4) + stroke(claw, '#ffe6d6', 2))
          : '';
      }),
    10,
    104,
  ),
  thunder: body(
    (t) =>
      t < 0.3
        ? move(0, -6, falling(t / 0.3, thunderbolt(), '#fff3c0', 50), 0.75)
        : impact((t - 0.3) / 0.7, ['#e0a020', '#ffe04a', '#ffffff']),
    11,
    224,
  ),
  salt: smallEffect((t) =>
    times(9, (i) => {
      const phase = min(1, t * 1.5 - i * 0.05);
      const x = ((i * 17) % 44) - 22;
      const grain = shape('M0 -6 L6 0 0 6 -6 0Z', i % 3 ? '#ffffff' : '#d3332a', 2);
      return phase > 0
        ? move(x * (0.4 + 0.6 * phase), -34 + 58 * phase * phase, turn(phase * 200 + i * 40, 0, 0, grain))
        : '';
    }),
  ),
  grudge: smallEffect((t) =>
    [-1, 1]
      .map((side) => {
        const apart = side * ease(t * 2 - 0.6);
        const half = `<g transform="scale(${side} 1)">${shape(HALF_HEART, side < 0 ? '#a5221c' : '#d3332a', 2.6)}</g>`;
        return move(11 * apart, 14 * t * t, turn(24 * apart, 0, 0, half), ease(t * 5));
      })
      .join(''),
  ),
  last_word: smallEffect((t) => {
    const x = -36 + 44 * ease(t * 2);
    const line = `M-36 16 Q${((x - 36) / 2).toFixed(1)} 24 ${x.toFixed(1)} 14`;
    return stroke(line, INK, 7) + stroke(line, '#d3332a', 3.6) + move(x + 11, -6, sign('quill', '#fbf6e8', 40));
  }),
  bare_blade: smallEffect((t) => turn(-70 + 120 * ease(t * 2), 0, 0, sign('katana', '#e8f2fa', 62))),
  manners: smallEffect((t) =>
    move(-26 + 34 * ease(t * 3), -4, turn(-50 + 70 * ease(t * 3), 0, 0, sign('gloves', '#fbf6e8', 44))),
  ),
  thousand_cuts: smallEffect((t) =>
    times(7, (i) => {
      const phase = t * 2 - i * 0.13;
      const end = -20 + 40 * ease(phase * 3);
      const cut = shape(`M-20 0 Q0 -5 ${end.toFixed(1)} 0 Q0 5 -20 0Z`, i % 2 ? '#d8f08a' : '#fffdf0', 1.8);
      const [x, y] = [((i * 31) % 40) - 20, ((i * 17) % 46) - 23];
      return phase > 0 ? fade(2 - 1.4 * phase, move(x, y, turn(((i * 53) % 120) - 60, 0, 0, cut))) : '';
    }),
  ),
  fall_dust: ground(dust, 10),
  cheer: ground(
    (t) =>
      fade(
        2.4 - 2.4 * t,
        move(0, 40, shockwave(t, '#ffe58a'), 0.52) +
          move(6, 26 - 10 * ease(t * 2), sign('flying-flag', 'gold', 46), ease(t * 5)),
      ),
    12,
  ),
  rest: ground((t) => fade(2.6 - 2.6 * t, risers(t, '#a9dcff', REFRESHMENT)), 14),
  deep_rest: ground((t) => fade(2.6 - 2.6 * t, aura(t, '#8fd0ff') + risers(t, '#a9dcff', REFRESHMENT)), 14),
  city_sinks: {
    size: [200, 200],
    frames: 14,
    draw: (t) =>
      move(0, 20, fade(2.2 - 2.2 * t, move(0, -40 + 34 * ease(t), sign('tower-fall', '#e6d3a4', 74)))) +
      move(0, 0, dust(t), 1.7),
  },
  beast_strike: {
    size: [300, 180],
    frames: 12,
    draw: (t) => move(0, 0, shockwave(t, '#ffd27a'), 1.3) + move(0, -42, dust(t), 1.4),
  },
  rush_strike: body(
    (t) =>
      times(5, (i) => {
        const phase = (t + i * 0.37) % 1;
        const x = -4 - phase * 30;
        const y = (i - 2) * 10;
        return fade(1 - phase, stroke(`M${x} ${y} h-26`, INK, 5) + stroke(`M${x} ${y} h-26`, '#fff3d0', 2.8));
      }),
    10,
    128,
  ),
  power_release: body(
    (t) =>
      fade(
        2 - 2 * t,
        [0, 1]
          .map((i) => move(8 + 44 * ease(t * 1.3) - i * 22, 0, turn(90, 0, 0, slash(0.3 + t * 0.4)), 0.8 - i * 0.25))
          .join(''),
      ),
    9,
    192,
  ),
  power_ready: {
    ...ground((t) => fade(min(1, 0.5 + t * 5) * (3 - 3 * t), halo(t) + aura(t, '#ffe07a', 40)), 10),
    scale: 1,
  },
  stun: body(
    (t) =>
      times(3, (i) => {
        const angle = (t + i / 3) * 2 * PI;
        return move(
          cos(angle) * 28,
          sin(angle) * 9,
          join(['M0 -9 L2.6 -3 9 -2.6 4 1.6 5.6 8 0 4.4 -5.6 8 -4 1.6 -9 -2.6 -2.6 -3Z', '#ffe04a']),
          1 + 0.25 * sin(angle),
        );
      }),
    12,
    96,
  ),
  ice: ground(
    (t) =>
      fade(
        0.82,
        scaled(
          0.9,
          move(
            0,
            4,
            crystals((i) => 1 + 0.03 * sin(t * 2 * PI + i)),
          ),
        ),
      ),
    8,
  ),
  roots: ground(
    (t) =>
      join(
        ...[-22, 0, 20].map((x, i): Piece => {
          const high = 8 - (i % 2) * 10 + 2 * sin(t * 2 * PI + i);
          return [`M${x - 15} 40 C${x - 12} ${high} ${x + 12} ${high} ${x + 15} 42`, '#7d5a34', 6 - i];
        }),
        ['M-30 22 L-37 12 M6 12 L12 2 M28 22 L37 16', '#6f9a3a', 4],
      ),
    8,
  ),
  sleep: body(
    (t) =>
      times(3, (i) => {
        const phase = (t + i / 3) % 1;
        const z = 'M-7 -7 H7 L-7 7 H7';
        return fade(
          1.6 * swell(phase),
          move(-8 + phase * 30, 22 - phase * 52, stroke(z, INK, 7.5) + stroke(z, '#dfe9ff', 3.6), 0.6 + phase * 0.6),
        );
      }),
    14,
    96,
  ),
  silence: floatingSign(
    shape('M-15 -12 H15 V8 H2 L-7 17 V8 H-15Z', '#f7f1e0', 2.6) + stroke('M-5 -7 L5 3 M5 -7 L-5 3', '#c0483a', 4),
  ),
  doom: floatingSign(sign('death-skull', '#c3a5ea', 34)),
  mark: floatingSign(
    [
      [INK, 8],
      ['#e8503c', 4],
    ]
      .map(([color, width]) =>
        stroke(
          'M-12 0 A12 12 0 1 1 12 0 A12 12 0 1 1 -12 0Z M0 -19 V-7 M0 7 V19 M-19 0 H-7 M7 0 H19',
          `${color}`,
          Number(width),
        ),
      )
      .join(''),
  ),
  ward: body((t) => fade(0.7, shell(t, '#f3c95c')), 12, 100),
  shield: body((t) => fade(0.7, shell(t, '#e4ebf3')), 12, 100),
  fire: ground((t) => flames(t, 0.7), 10),
  poison: ground(
    (t) =>
      risers(t, '#8fce3a', [
        [BUBBLE, '#8fce3a'],
        [BUBBLE, '#5f9a2e'],
      ]),
    12,
  ),
  blood: ground(
    (t) =>
      risers(1 - t, '#b0302a', [
        [DROP, '#d3332a'],
        [DROP, '#a5221c'],
      ]),
    12,
  ),
  heal: ground(healing, 14),
  spirit: ground((t) => aura(t, '#ffd76a', 52, { hasRing: false }), 12),
  phoenix: ground((t) => aura(t, '#ff9a4a', 52, { hasRing: false }) + flames(t, 0.45), 12),
  arrow: { size: [64, 16], frames: 1, scale: 2, draw: arrow },
  venom: { size: [64, 36], frames: 6, draw: (t) => bolt(t, '#7fb83a', '#e9ffb0') },
  frost_bolt: { size: [64, 36], frames: 6, draw: (t) => bolt(t, '#6db7f2', '#f2fbff') },
  full_phalanx: fallingOverField(thingThatLands(spear), 0.95),
  full_spears: fallingOverField(thingThatLands(spear), 1),
  full_spear: fallingOverField(thingThatLands(spear), 1.25, 0.75),
  full_testudo: fallingOverField(thingThatLands(scutum), 0.65, 0.7),
  full_fire: fallingOverField(fire, 1.1),
  full_sand: fallingOverField((t) => dust(t, '#d8b26a'), 1.8),
  full_crown: largeEmblem('laurel-crown', '#ffd76a'),
  full_decree: largeEmblem('scroll-unfurled', '#ffe2a0'),
  full_desert: largeEmblem('sun', '#ffb45a'),
  piece_blade: thrownThing(blade(), -90, 0.8),
  piece_spear: thrownThing(spear(), -90, 0.8),
  piece_sand: thrownThing(
    puffs(
      [
        [-18, 6, 10],
        [-4, -6, 13],
        [12, 3, 14],
      ],
      '#d8b26a',
    ),
  ),
  piece_dust: thrownThing(
    puffs(
      [
        [-16, 4, 9],
        [-2, -5, 12],
        [12, 3, 11],
      ],
      '#e6d3a4',
    ),
  ),
  piece_light: thrownThing(join(['M0 -26 L6 -6 26 0 6 6 0 26 -6 6 -26 0 -6 -6Z', '#ffe58a'])),
  piece_rider: thrownThing(sign('mounted-knight', 'gold', 60)),
  joint_fire: strikeDown(() => puffs([[0, 0, 22]], '#ff7a2a'), fire),
  joint_fire_ground: groundShock('#ffb04a'),
  joint_ice: strikeDown(
    () =>
      move(
        0,
        -20,
        turn(
          180,
          0,
          0,
          crystals(() => 1),
        ),
      ),
    frost,
  ),
  joint_ice_ground: groundShock('#a9dcff'),
  joint_stun: strikeDown(thunderbolt, (t) => move(0, -6, impact(t, ['#f2b01e', '#ffe04a', '#ffffff']))),
  joint_stun_ground: groundShock('#ffe04a'),
  revive: {
    size: [192, 256],
    frames: 14,
    draw: (t) =>
      fade(
        min(1, t * 6) * (2.5 - 2.5 * t),
        move(0, 38, aura(t, '#ffe9a0', 80), 1.6) + move(0, 60 - 130 * ease(t), sign('feathered-wing', 'gold', 54)),
      ),
  },
  summon_end: body(
    (t) =>
      fade(
        1.6 - 1.6 * t,
        puffs(
          [0, 1, 2, 3, 4, 5].map((i) => [
            cos(i * 1.05) * 32 * ease(t),
            sin(i * 1.05) * 22 * ease(t) - 14 * t,
            8 + 10 * swell(t * 0.8 + 0.1),
          ]),
          '#cfc6ea',
        ),
      ),
    9,
    128,
  ),
  battlestart: {
    size: [638, 486],
    frames: 14,
    scale: 1,
    draw: (t) =>
      fade(
        2.6 - 2.6 * t,
        scaled(3.8, impact(min(0.75, t * 0.9))) +
          fade(min(1, t * 5), scaled(1.5 - 0.5 * ease(t * 2.5), sign('crossed-swords', 'gold', 250))),
      ),
  },
  ...trail,
};

/** The effect that is shown for names without a drawing of their own. */
const DEFAULT_EFFECT = EFFECTS.arrow_hit;

export const effectNames = (): string[] => Object.keys(EFFECTS);

/** Draws all frames of an effect side by side and writes them as one picture with its list of frames. */
export async function buildEffect(out: string, path: string, name: string): Promise<void> {
  const {
    size: [width, height],
    frames,
    scale = 1.5,
    draw,
  } = EFFECTS[name] ?? DEFAULT_EFFECT;
  const sheet = new FrameSheet(width, height, scale);
  const drawn = await sheet.draw(
    Array.from(
      { length: frames },
      // The first frame is not at time 0, as many effects are still invisible then.
      (_, i) => `<g transform="translate(${width / 2} ${height / 2})">${draw((i + 0.6) / frames)}</g>`,
    ),
  );
  const hasNoSequences = undefined;
  await sheet.save(`${out}/${path}`, drawn, hasNoSequences, 'webp');
}
