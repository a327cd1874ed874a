/*
 * Draws the creatures that have a body plan of their own, as SVG text for one moment of a
 * movement. `phase` drives what repeats, such as waves, steps and wing beats, while `pose` adds
 * what an action does: reaching ahead, leaning, hopping, opening the mouth. Each creature computes
 * its moving points first and then joins its pieces from the far side to the near one, so that far
 * limbs or wings disappear behind the body. Far pieces get a smaller `light`, which sets them
 * apart from the near ones. Nothing is kept between two calls.
 */
import { INK, join, move, part, path, type Piece, type Point, shade, stroke, times, tone, turn } from './drawing';
import type { Dress } from './equipment';
import { type Pose } from './poses';
import { Bend, reach } from './reach';
import { foot } from './walking';

const { sin, PI } = Math;

/** Points of a smooth curve through the given ones. The first and the last point only shape its ends. */
const smooth = (points: Point[], steps = 5): Point[] =>
  points.slice(1, -2).flatMap((b, i) =>
    Array.from({ length: steps }, (_, step): Point => {
      // With five steps, t runs through 0, 0.2, 0.4, 0.6 and 0.8. It leaves out 1, because the
      // next section starts with that point and would double it.
      const t = step / steps;
      // `i` counts in the shortened list, so `slice(i)` starts one point before `b`. Fewer than
      // four points give no section and an empty result.
      const [a, , c, d] = points.slice(i);
      // At t = 0 this gives exactly `b`, and at t = 1 exactly `c`, so neighbouring sections meet
      // without a gap.
      const on = (axis: 0 | 1) =>
        0.5 *
        (2 * b[axis] +
          (c[axis] - a[axis]) * t +
          (2 * a[axis] - 5 * b[axis] + 4 * c[axis] - d[axis]) * t * t +
          (3 * b[axis] - a[axis] - 3 * c[axis] + d[axis]) * t ** 3);
      return [on(0), on(1)];
    }),
  );

/**
 * Draws a creature that is neither a person nor a four-legged beast, looking to the right, with the ground at y = 40.
 */
type Creature = (pose: Pose, phase: number, dress: Dress, walks: boolean) => string;

/** A winged snake with horns. Waves run along its body. */
const wyrm: Creature = (pose, phase, dress) => {
  const skin = dress.hide ?? '#4f7f6c';
  // Each point lags 0.9 radians behind the one before it, so the wave travels from the tail to the
  // head as `phase` grows.
  const ripple = (i: number) => 3 * sin(phase * 2 * PI - i * 0.9);
  const ahead = pose.x * 1.6;
  // Width of the body at point `i` of `back`: 4 at the tail, 19.6 at point 24, then thinner again
  // to 11.9 at the last piece. Both formulas give 19.6 at 24, which avoids a step.
  const thick = (i: number) => (i < 24 ? 4 + i * 0.65 : 19.6 - (i - 24) * 0.55);
  const line: Point[] = [
    [-62, 34],
    [-56, 30],
    [-44, 36],
    [-30, 31],
    [-14, 36],
    [2, 33],
    [9, 16],
    [0, -2],
    [4 + ahead * 0.6, -20],
    [19 + ahead, -30],
    [30 + ahead, -31],
  ];
  // The eleven points of `line` become (11 - 3) * 5 = 40. The six that lie along the ground wave
  // up and down, the raised neck sideways and less.
  const back = smooth(line.map(([x, y], i) => (i < 6 ? [x, y + ripple(i)] : [x + ripple(i) * 0.6, y])));
  // `light` also scales the swing, so the far wing, at 0.7, moves less than the near one.
  const wing = (light: number) =>
    turn(
      (ripple(2) * 5 - pose.lean) * light,
      -2,
      6,
      part(
        'M0 8 C-8 -22 -26 -44 -52 -42 C-44 -34 -46 -26 -50 -18 C-40 -22 -34 -16 -34 -6 C-26 -12 -18 -6 -16 4 C-10 0 -4 2 0 8Z',
        shade(dress.team, light * 0.9),
      ) + stroke('M-4 2 C-18 -18 -32 -32 -50 -41 M-6 2 C-20 -10 -28 -10 -34 -7', INK, 1.6, 0.6),
    );
  // One spike on every fourth point from 9 to 37. Those at 9, 13, 17 and 21 point up from the
  // lying body, and the later four point back from the raised neck.
  const spikes = back
    .map(([x, y], i) =>
      i < 6 || i % 4 !== 1
        ? ''
        : part(i < 22 ? `M${x - 4} ${y - thick(i) / 2} l1 -9 l7 8Z` : `M${x - 7} ${y - 3} l-9 -3 l6 9Z`, '#e8c46a'),
    )
    .join('');
  const belly = stroke(path(back.slice(24, -4).map(([x, y]) => [x + 4, y + 2])), '#e4d3a0', 5);
  const jaw =
    turn(pose.open * 22, -4, 6, part('M-4 5 L20 8 L16 13 C8 14 0 14 -6 10Z', shade(skin, 0.75))) +
    part('M5 8 l2 -4 l2 4Z M13 8 l2 -4 l2 4Z', '#fff6dd');
  const head =
    part('M-6 -6 C-14 -10 -20 -18 -20 -26 C-12 -20 -4 -18 4 -10Z', '#e8dcc0') +
    jaw +
    part('M-10 -4 C-6 -13 6 -13 12 -7 L25 -3 C28 2 25 7 20 6 L-6 8 C-11 6 -12 0 -10 -4Z', skin) +
    stroke('M4 -5 L10 -3', '#ffd84a', 3.4) +
    stroke('M21 -1 l1 1', INK, 2.2);
  // All pieces of the body go into a single `join`, which paints every outline before any colour.
  // Separate calls would leave a dark ring at each of the 39 pieces.
  return (
    wing(0.7) +
    join(...back.slice(1).map((point, i): Piece => [path([back[i], point]), skin, thick(i)])) +
    spikes +
    belly +
    wing(1) +
    move(...back.at(-1)!, turn(pose.head + pose.lean * 0.6, 0, 0, head))
  );
};

/** A giant tortoise, which stretches out its neck to bite. */
const tortoise: Creature = (pose, phase, dress, walks) => {
  const skin = dress.hide ?? '#a3a86c';
  const shell = dress.team;
  const limb = (x: number, i: number, light: number): Piece[] => {
    // Each leg is a quarter of a cycle after another, so no two step at the same time. When the
    // creature stands, a hop lifts all four feet together.
    const { ahead, up } = walks ? foot(phase + i / 4, { stride: 8, lift: 5 }) : { ahead: 0, up: pose.hop * 0.4 };
    const [hip, knee, end] = reach([x, 14], [x + ahead, 35 - up], 11, Bend.AHEAD);
    return [
      [path([hip, knee, end]), shade(skin, light), 11],
      [path([end, [end[0] + 4, end[1] + 1]]), shade(skin, light * 0.8), 10],
    ];
  };
  // The neck starts at x = 18 to 20 and the shell, painted later, ends at 32. The neck can thus
  // slide out about 12 units before its root shows.
  const reaching = pose.x * 0.9;
  const head = move(
    reaching,
    pose.lean * 0.2,
    part('M18 4 C30 -2 34 -14 46 -16 C56 -17 62 -10 61 -4 C60 1 52 2 46 1 C40 8 32 14 20 14Z', skin) +
      turn(pose.open * 16, 48, 0, part('M46 1 L60 -2 L56 4 L47 5Z', shade(skin, 0.75))) +
      stroke('M51 -10 l4 1', INK, 3.2) +
      stroke('M36 -6 q3 4 1 8 M30 0 q3 4 1 8', INK, 1.3, 0.5),
  );
  return (
    join(...limb(-20, 2, 0.66), ...limb(22, 0, 0.66)) +
    part('M-34 10 C-44 8 -52 12 -58 20 C-50 20 -42 22 -32 18Z', skin) +
    head +
    join(...limb(-26, 3, 1), ...limb(16, 1, 1)) +
    part('M-36 10 C-38 -22 -14 -36 -2 -36 C14 -36 34 -20 32 10 Q-2 20 -36 10Z', shell) +
    tone('M6 -35 C20 -32 34 -16 32 10 Q18 15 2 15 C18 0 18 -20 6 -35Z', '#000', 0.18) +
    stroke(
      'M-18 -14 L-2 -24 L14 -14 L12 2 L-2 8 L-16 2Z M-2 -24 V-35 M14 -14 L26 -20 M-18 -14 L-29 -18 M12 2 L20 13 M-16 2 L-24 13',
      INK,
      1.8,
      0.75,
    ) +
    tone('M-24 -14 C-20 -26 -10 -31 -2 -32 C-12 -27 -18 -20 -20 -10Z', '#fff', 0.5) +
    part('M-39 9 Q-2 21 35 9 L34 16 Q-2 27 -38 16Z', dress.trim)
  );
};

/** A burning bird that flies above the ground. */
const phoenix: Creature = (pose, phase, dress, walks) => {
  const fire = dress.team;
  const gold = '#ffd35c';
  // Whole numbers of beats for each cycle of `phase`, so that the movement repeats without a jump.
  const beat = sin(phase * 2 * PI * (walks ? 2 : 1));
  const wing = (light: number) =>
    turn(
      beat * 20 * light - pose.lean,
      -2,
      -8,
      part(
        'M4 0 C2 -26 -14 -50 -44 -58 C-38 -50 -39 -44 -44 -40 C-35 -40 -32 -34 -35 -29 C-26 -30 -22 -24 -24 -17 C-16 -18 -12 -10 -10 2Z',
        shade(fire, light),
      ) + tone('M1 -4 C-4 -22 -16 -38 -32 -46 C-26 -34 -16 -22 -8 -2Z', gold, 0.85),
    );
  const plume = (bend: number, color: string, long: number) =>
    part(
      `M-12 2 C${-30} ${6 + bend} ${-40 - long} ${14 - bend} ${-54 - long} ${8 + bend} C${-46 - long} ${20 + bend} ${-28} ${20 + bend} -8 12Z`,
      color,
    );
  // The body floats between 5 and 11 units higher with the beat. Its claws reach down to y = 24
  // and so end between 13 and 19, well above the ground at 40.
  return move(
    pose.x,
    -8 - 3 * beat - pose.hop,
    wing(0.72) +
      plume(10 + 3 * beat, fire, 0) +
      plume(0 - 3 * beat, gold, 8) +
      part(
        'M-16 2 C-14 -12 4 -16 13 -12 C17 -24 28 -28 35 -21 L46 -16 L36 -12 C35 -4 26 10 10 14 C-2 16 -14 12 -16 2Z',
        fire,
      ) +
      tone('M-8 6 C4 14 22 8 30 -6 C26 10 12 14 2 13Z', gold, 0.9) +
      part(
        'M24 -25 C20 -34 14 -38 8 -38 C14 -32 14 -28 18 -24Z M29 -26 C28 -36 24 -42 18 -44 C22 -36 22 -32 23 -26Z',
        gold,
      ) +
      part('M35 -21 L48 -15 L35 -12Z', '#e8a03a') +
      stroke('M29 -18 l3 .6', INK, 3.2) +
      times(2, (i) => stroke(`M${2 + i * 8} 13 l-2 9 m-3 1 l3 -1 l4 2`, INK, 2)) +
      wing(1),
  );
};

export const creatures: Record<string, Creature> = { wyrm, tortoise, phoenix };
