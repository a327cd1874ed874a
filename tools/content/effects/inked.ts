import { INK, shade, shape, stroke, times, tone, turn } from '../draw/ink';
import { join, move, path, type Point } from '../figures/drawing';

// All effects are drawn around 0,0, with x to the right and y down, in pixels of a frame. `t` is the time of the
// effect, from 0 at its beginning to 1 at its end. Angles are in radians, clockwise from the right.

const { sin, cos, PI, max, min, abs, hypot } = Math;

/** y of the ground on which effects stand. Such effects are about 100 high, with their middle at 0,0. */
export const GROUND = 40;

/** Movement from 0 to 1 that begins fast and ends slowly. */
export const ease = (t: number): number => 1 - (1 - min(1, max(0, t))) ** 3;
/** A value that rises from 0 to 1 and falls back to 0 between two moments. */
export const swell = (t: number, from = 0, to = 1): number =>
  t <= from || t >= to ? 0 : sin(((t - from) / (to - from)) * PI);
/** Draws something with an opacity. Values above 1 count as 1, so "2 - 2 * t" fades only in the second half. */
export const fade = (opacity: number, body: string): string =>
  opacity > 0.01 ? `<g opacity="${min(1, opacity).toFixed(2)}">${body}</g>` : '';

/** A point of a circle around x, y. With a `flatness` below 1, the circle is a ring that lies on the ground. */
const pointOnCircle = (angle: number, radius: number, x = 0, y = 0, flatness = 1): Point => [
  x + radius * cos(angle),
  y + radius * sin(angle) * flatness,
];
const pointText = (point: Point): string => point.map((value) => value.toFixed(1)).join(' ');
/** The path of an arc around 0,0, clockwise from one angle to the other. */
const arc = (from: number, to: number, radius: number): string =>
  `M${pointText(pointOnCircle(from, radius))} A${radius} ${radius} 0 0 1 ${pointText(pointOnCircle(to, radius))}`;
const disc = (x: number, y: number, radius: number, color: string, opacity = 1): string =>
  `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${max(0, radius).toFixed(1)}" fill="${color}" opacity="${opacity}"/>`;
const oval = (y: number, rx: number, ry: number, color: string, width: number, fill = 'none', opacity = 1): string =>
  `<ellipse cy="${y}" rx="${rx.toFixed(1)}" ry="${ry.toFixed(1)}" fill="${fill}" fill-opacity=".35" stroke="${color}" stroke-width="${width.toFixed(1)}" opacity="${opacity}"/>`;
/** The path of a star around 0,0. Every second of its points is a little shorter. */
const star = (points: number, outerRadius: number, innerRadius: number, angle = 0): string =>
  `${path(
    Array.from({ length: 2 * points }, (_, i) =>
      pointOnCircle((i * PI) / points + angle, i % 2 ? innerRadius : outerRadius * (i % 4 ? 1 : 0.72)),
    ),
  )}Z`;

const SLASH_RADIUS = 42;
/** The angle at which a slash begins: at the upper left. */
const SLASH_START = -2.5;

/**
 * The path of a crescent between two angles. Its inner edge is an arc of a larger circle: the larger `innerFactor`, the
 * thicker the crescent. With 1, nothing is left of it.
 */
const crescent = (tail: number, tip: number, innerFactor: number): string => {
  const innerRadius = SLASH_RADIUS * innerFactor;
  const backToTail = `A${innerRadius} ${innerRadius} 0 0 0 ${pointText(pointOnCircle(tail, SLASH_RADIUS))}Z`;
  return `${arc(tail, tip, SLASH_RADIUS)} ${backToTail}`;
};

/** Draws the bright crescent that a blade leaves in the air, from the upper left to the right. `t` is from 0 to 1. */
export function slash(t: number, light = '#fffdf0', edge = '#ffc23d'): string {
  // The tip turns by 3 radians in the first third of the time. The tail follows slowly, by half of that.
  const tip = SLASH_START + 3 * ease(t * 3.4);
  const tail = SLASH_START + 1.5 * t * t;
  // The crescent becomes thinner until nothing is left of it.
  const innerFactor = 1 + 0.42 * (1 - t) ** 1.5;
  const factorOfHalfThickness = 1 + (innerFactor - 1) / 2;
  const wholeCrescent = join([crescent(tail, tip, innerFactor), edge]);
  const brightPart = tone(crescent(tail, tip, factorOfHalfThickness), light, 1);
  const lineAround = stroke(arc(tail + 0.5, tip - 0.3, SLASH_RADIUS + 6), '#fff3c0', 2.2);
  // The crescent is opaque until this is below 1, and fades in the last 60 percent of the time.
  const opacity = 2.5 - 2.5 * t;
  return fade(opacity, wholeCrescent + brightPart + lineAround);
}

/**
 * A star with eight points that grows quickly, shrinks, and disappears when 80 percent of the time have passed. `t` is
 * from 0 to 1, and `colors` are from the edge of the star to its middle.
 */
function burst(t: number, [edge, inside, middle]: readonly string[]): string {
  const isOver = t >= 0.8;
  if (isOver) return '';
  const growth = ease(t * 3.5);
  const shrinking = 1 - t ** 3;
  const size = growth * shrinking;
  const angle = 0.2 + t * 0.5;
  const turningStar = (outerRadius: number, innerRadius: number) =>
    star(8, outerRadius * size, innerRadius * size, angle);
  const wholeStar = join([turningStar(40, 18), edge]);
  const smallerStar = tone(turningStar(29, 13), inside, 1);
  const brightMiddle = tone(star(8, 17 * size * (1 - t), 9 * size * (1 - t), 0.2), middle, 1);
  return wholeStar + smallerStar + brightMiddle;
}

/** Seven splinters that turn while they fly away with a ring, and sink. */
const splinters = (t: number, ringRadius: number): string =>
  times(7, (i) => {
    const angle = (i * 2 * PI) / 7;
    const [x, y] = pointOnCircle(angle + 0.4, 12 + ringRadius * 0.85);
    const sunkBy = 16 * t * t;
    const degrees = angle * 57 + t * 300;
    const splinter = turn(degrees, 0, 0, join(['M-4 -3 L5 0 L-3 4Z', '#e9d9b0']));
    return fade(2 - 2 * t, move(x, y + sunkBy, splinter, 1 - t * 0.4));
  });

/** Draws a hit: a ring that spreads, a star that bursts, and splinters. `colors` are those of the star. */
export function impact(t: number, colors: readonly string[] = ['#ff8a34', '#ffd35c', '#ffffff']): string {
  const radius = 46 * ease(t * 1.3);
  const ring = `<circle r="${radius.toFixed(1)}" fill="none" stroke="#fff3c0" stroke-width="${9 * (1 - t)}"/>`;
  return fade(1.5 - 1.7 * t, ring) + burst(t, colors) + splinters(t, radius);
}

/** The path of a level streak that is pointed at both ends: above to the tip, and below back to the tail. */
function streak(tailX: number, tipX: number, thickness: number): string {
  const curveTo = (x: number, bend: number) => `Q${tipX * 0.4} ${bend.toFixed(1)} ${x.toFixed(1)} 0`;
  return `M${tailX.toFixed(1)} 0 ${curveTo(tipX, -thickness)} ${curveTo(tailX, thickness)}Z`;
}

/** Draws the thrust of a spear to the right and a little upwards: a streak, and a small hit at its end. */
export function thrust(t: number): string {
  const start = -50;
  // The tip arrives after a quarter of the time, and the tail follows slowly.
  const tipX = start + 78 * ease(t * 4);
  const tailX = start + 44 * t;
  const thickness = 9 * (1 - t);
  const goldenStreak = join([streak(tailX, tipX, thickness), '#ffc23d']);
  const brightMiddle = tone(streak(tailX, tipX, thickness * 0.6), '#fffdf0', 1);
  const risingStreak = turn(-16, 0, 0, goldenStreak + brightMiddle);
  const smallHit = move(26, -7, impact(t), 0.42);
  return fade(2.4 - 2.4 * t, risingStreak) + smallHit;
}

/** Round clouds with a common outline. */
export const puffs = (list: readonly (readonly [x: number, y: number, radius: number])[], color: string): string =>
  list.map(([x, y, radius]) => disc(x, y, radius > 0 ? radius + 2 : 0, shade(color, 0.5))).join('') +
  list.map(([x, y, radius]) => disc(x, y, radius, color)).join('') +
  list.map(([x, y, radius]) => disc(x - radius * 0.14, y - radius * 0.16, radius * 0.78, shade(color, 1.13))).join('');

/** Dust that rises from the ground and spreads. */
export const dust = (t: number, color = '#d3bc8e'): string =>
  fade(
    2.6 - 2.7 * t,
    puffs(
      [-1, -0.62, -0.25, 0.15, 0.55, 1].map((side, i) => [
        side * (12 + 26 * ease(t * 1.4)),
        GROUND - 5 - (i % 2 ? 14 : 5) * ease(t) - 6 * t,
        (i % 2 ? 13 : 10) * swell(t * 0.7 + 0.16) * (1.15 - abs(side) * 0.4),
      ]),
      color,
    ),
  );

/**
 * The path of one flame that stands on the ground at `x`. `lean` moves its tip sideways. The side to which it leans is
 * hollow, and the other one round.
 */
const tongue = (x: number, height: number, halfWidth: number, lean: number): string => {
  const bottom = GROUND - 2;
  const pointAt = (across: number, up: number, shareOfLean = 0): string =>
    `${(x + across * halfWidth + shareOfLean * lean).toFixed(1)} ${(bottom - up * height).toFixed(1)}`;
  const side = lean < 0 ? -1 : 1;
  const roundSide = `C${pointAt(-1.7 * side, 0.4)} ${pointAt(-0.7 * side, 0.66, 0.4)} ${pointAt(0, 1, 1)}`;
  const hollowSide = `C${pointAt(-0.1 * side, 0.62, 0.5)} ${pointAt(1.6 * side, 0.5)} ${pointAt(side, 0)}`;
  return `M${pointAt(-side, 0)} ${roundSide} ${hollowSide} Q${x} ${bottom + 5} ${pointAt(-side, 0)}Z`;
};
const FLAMES = [
  { x: -21, height: 34 },
  { x: 20, height: 40 },
  { x: -1, height: 60 },
];

/** Dark red: a black outline would make flames look solid. */
const EDGE_OF_FIRE = '#7c1c14';

/** Six sparks that sway while they rise from a fire. */
const sparks = (t: number, size: number): string =>
  times(6, (i) => {
    const phase = (t + i / 6) % 1;
    const sway = 5 * sin(phase * 6 + i);
    return disc(-26 + i * 10 + sway, 30 - 72 * phase, 2.6 * (1 - phase) * size, '#ffb347');
  });

/**
 * Draws red flames on the ground, with smaller orange and yellow ones in them. `size` 0 is no flame. The flicker repeats
 * when `t` reaches 1.
 */
export function flames(t: number, size = 1): string {
  const isInvisible = size < 0.03;
  if (isInvisible) return '';
  /** From -1 to 1. Each flame flickers at another time. */
  const flicker = (i: number) => sin(t * 4 * PI + i * 2);
  const halfWidth = 11 * size + 1;
  /** The paths of all flames. The flames inside the red ones have the same shape, but a smaller `scale`. */
  const tongues = (scale: number) =>
    FLAMES.map(({ x, height }, i) => {
      const heightNow = height * size * scale * (1 + 0.14 * flicker(i));
      const lean = 5 * flicker(i + 1) * scale;
      // Small flames stand close together, so that they still look like one fire.
      return tongue(x * (0.3 + 0.7 * size), heightNow, halfWidth * scale, lean);
    });
  const inside = (scale: number, color: string) =>
    tongues(scale)
      .map((path) => tone(path, color, 1))
      .join('');
  const outline = tongues(1)
    .map((path) => stroke(path, EDGE_OF_FIRE, 3.4))
    .join('');
  const light = `<ellipse cy="${GROUND - 2}" rx="${44 * size}" ry="${11 * size}" fill="#ff8a2a" opacity=".3"/>`;
  const body = outline + inside(1, '#e2492d') + inside(0.76, '#ff8f2a') + inside(0.5, '#ffd964');
  return light + fade(0.86, body) + sparks(t, size);
}
/** Flames that grow quickly to this size, burn and go out. */
export const fire = (t: number, size = 1): string =>
  flames(t, size * ease(t * 3) * (t > 0.7 ? 1 - (t - 0.7) * 2.8 : 1));

/** A crystal of ice that stands on the ground at `x`, with a bright left side. */
const crystal = (x: number, height: number): string =>
  join([
    `M${x - 7} 38 V${38 - height * 0.62} L${x} ${38 - height} L${x + 7} ${38 - height * 0.62} V38 L${x} 42Z`,
    '#8fd6f7',
  ]) + tone(`M${x - 6} 37 V${38 - height * 0.6} L${x} ${40 - height} L${x - 1} 40Z`, '#fff', 0.65);
/** Five crystals that lean outwards. `growthOf` returns how far each has grown, from 0 to 1. */
export const crystals = (growthOf: (i: number) => number): string =>
  [
    [-30, 24, -26],
    [30, 26, 24],
    [-16, 44, -12],
    [17, 40, 12],
    [0, 60, 0],
  ]
    .map(([x, height, angle], i) => (growthOf(i) < 0.2 ? '' : turn(angle, x, 38, crystal(x, height * growthOf(i)))))
    .join('');
/** Ice spreads over the ground, crystals grow from it and shrink again, and five snowflakes sink. */
export const frost = (t: number): string =>
  fade(
    5 - 5 * t,
    `<ellipse cy="38" rx="${(42 * ease(t * 2.5)).toFixed(1)}" ry="9" fill="#d8f4ff" opacity=".7"/>` +
      crystals((i) => ease(t * 3.6 - (4 - i) * 0.2) * (t > 0.75 ? 1 - (t - 0.75) * 3.2 : 1)),
  ) +
  times(5, (i) =>
    fade(
      swell(t, 0.2 + i * 0.08, 0.75 + i * 0.05),
      move(
        -36 + i * 18,
        -20 - (i % 2) * 14 + 16 * t,
        stroke('M0 -5 V5 M-4.3 -2.5 L4.3 2.5 M-4.3 2.5 L4.3 -2.5', '#fff', 1.8),
      ),
    ),
  );

/** Signs that rise from the ground while a state lasts. */
export const risers = (t: number, light: string, signs: readonly (readonly [path: string, color: string])[]): string =>
  `<ellipse cy="38" rx="34" ry="8.500" fill="${light}" opacity=".4"/>` +
  times(6, (i) => {
    const phase = (t + i * 0.37) % 1;
    return fade(
      swell(phase) * 1.5,
      move(-30 + i * 12, 34 - 70 * phase, join(signs[i % signs.length]), 0.8 + 0.175 * (i % 3)),
    );
  });
const PLUS = 'M-2 -6 H2 V-2 H6 V2 H2 V6 H-2 V2 H-6 V-2 H-2Z';
/** A spiral of light around a unit, with rising plus signs. */
export const healing = (t: number): string =>
  stroke(
    path(
      Array.from({ length: 26 }, (_, i) => pointOnCircle(i * 0.42 + t * 2 * PI, 30 - i * 0.75, 0, 36 - i * 2.6, 0.26)),
    ),
    '#eaffc2',
    2.6,
    0.8,
  ) +
  risers(t, '#b9f29a', [
    [PLUS, '#7fdc6a'],
    [PLUS, '#ffe58a'],
  ]);

/** Middles of the hexagons in a circle of this radius. Every second row is shifted by half a hexagon. */
const hexagonsIn = (radius: number): Point[] =>
  [-2, -1, 0, 1, 2]
    .flatMap((column) => [-2, -1, 0, 1, 2].map((row): Point => [(column + row / 2) * 17, row * 14.7]))
    .filter(([x, y]) => hypot(x, y) < radius - 8);

const hexagon = ([x, y]: Point, opacity: number): string => {
  const corners = [0, 1, 2, 3, 4, 5].map((i) => pointOnCircle((i * PI) / 3 + PI / 6, 8.8, x, y));
  return tone(`${path(corners)}Z`, '#fff', opacity);
};

/** Radius at which the bright wave of a shell ends. */
const WAVE_REACH = 60;
/** Distance from the wave up to which hexagons are lit. */
const WAVE_WIDTH = 14;

/** Opacity of a hexagon when the wave of light has reached `waveRadius`. Far from the wave, it is nearly invisible. */
function opacityInWave([x, y]: Point, waveRadius: number): number {
  const distanceFromWave = abs(hypot(x, y) - waveRadius);
  const brightness = max(0, 1 - distanceFromWave / WAVE_WIDTH);
  return Number((0.02 + 0.2 * brightness).toFixed(2));
}

/** Draws a shell of light around a unit, made of hexagons. A bright wave runs over them from the middle to the edge. */
export function shell(t: number, color: string, radius = 44): string {
  const hexagons = hexagonsIn(radius).map((middle) => hexagon(middle, opacityInWave(middle, WAVE_REACH * t)));
  const circle = (lineColor: string, width: number) =>
    `<circle r="${radius}" fill="none" stroke="${lineColor}" stroke-width="${width}"/>`;
  const rim = circle(shade(color, 0.35), 4.2) + circle(color, 2.4);
  const reflectionAtUpperLeft = stroke(arc(-2.7, -1.9, radius * 0.82), '#fff', 3.6);
  return disc(0, 0, radius, color, 0.1) + hexagons.join('') + fade(0.6, rim) + reflectionAtUpperLeft;
}

let beams = 0;
let halos = 0;

/** A ring of light on the ground. */
const groundRing = (color: string): string =>
  oval(38, 38, 10, shade(color, 0.4), 6.4, color) + oval(38, 38, 10, color, 3.6) + oval(38, 38, 10, '#fff', 1.2);

/** Five points of light that rise from the ground. */
const risingLights = (t: number): string =>
  times(5, (i) => {
    const phase = (t + i * 0.41) % 1;
    return disc(-28 + i * 14, 34 - 70 * phase, 3 * swell(phase), '#fff6cf');
  });

/** A ray of light, 14 wide, that stands at this angle on a ring on the ground. `fill` is its gradient. */
function ray(angle: number, height: number, fill: string): string {
  const [x, y] = pointOnCircle(angle, 31, 0, 38, 0.29);
  return `<path d="M${(x - 7).toFixed(1)} ${y.toFixed(1)} v${(-height).toFixed(1)} h14 v${height.toFixed(1)} q-7 3 -14 0Z" fill="${fill}"/>`;
}

const RAYS = 10;

/** The rays of an aura, which turn slowly. Each becomes higher and lower at another time. */
const turningRays = (t: number, height: number, fill: string): { isInFront: boolean; svg: string }[] =>
  Array.from({ length: RAYS }, (_, i) => {
    // At the end, each ray has come to the place at which the next one began.
    const turnedBy = (t * 2 * PI) / RAYS;
    const angle = (i * 2 * PI) / RAYS + turnedBy;
    const rayHeight = height + 18 * sin(t * 2 * PI + i * 2.4);
    return { isInFront: sin(angle) > 0, svg: ray(angle, rayHeight, fill) };
  });

/**
 * Draws a column of light that rises from a ring on the ground, about `height` pixels high. The animation repeats when
 * `t` reaches 1. Without a ring, it leaves the disc under a unit visible, whose colour shows the unit's side.
 */
export function aura(t: number, color = '#ffd76a', height = 52, { hasRing = true } = {}): string {
  const gradientId = `beam${beams++}`;
  const gradient = `<linearGradient id="${gradientId}" x2="0" y2="1"><stop stop-color="${color}" stop-opacity="0"/><stop offset="1" stop-color="${color}" stop-opacity=".6"/></linearGradient>`;
  const rays = turningRays(t, height, `url(#${gradientId})`);
  const raysBehind = rays.filter(({ isInFront }) => !isInFront).map(({ svg }) => svg);
  const raysInFront = rays.filter(({ isInFront }) => isInFront).map(({ svg }) => svg);
  return gradient + raysBehind.join('') + (hasRing ? groundRing(color) : '') + raysInFront.join('') + risingLights(t);
}

/** Rays of light behind a unit that stands on the ground, 40 below 0,0. They turn slowly. */
export function halo(t: number): string {
  const gradientId = `halo${halos++}`;
  const gradient = `<radialGradient id="${gradientId}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="56"><stop offset=".2" stop-color="#fff6cf" stop-opacity=".95"/><stop offset=".65" stop-color="#ffd45e" stop-opacity=".7"/><stop offset="1" stop-color="#ffb52e" stop-opacity="0"/></radialGradient>`;
  const fill = `fill="url(#${gradientId})"`;
  const rays = times(12, (i) => turn(i * 30 + t * 30, 0, 0, `<path d="M0 0 L-8 -56 H8Z" ${fill}/>`));
  return gradient + move(0, 4, `<circle r="36" ${fill}/>${rays}`);
}

/** Two rings that spread over the ground, the second a little later, and get thinner. */
export const shockwave = (t: number, color: string): string =>
  [0, 0.2]
    .map((delay) => {
      const phase = min(1, max(0, (t - delay) / 0.8));
      const size = ease(phase);
      return fade(
        phase && 1.6 - 1.6 * phase,
        oval(0, 14 + 84 * size, 6 + 40 * size, INK, 9 * (1 - phase) + 2.4) +
          oval(0, 14 + 84 * size, 6 + 40 * size, color, 9 * (1 - phase) + 0.6),
      );
    })
    .join('');

/** An arrow that flies to the right, with a trail. Its tip is at the right edge of a field of 64. */
export const arrow = (): string =>
  tone('M-32 -1.200 L2 -3 V3 L-32 1.200Z', '#fffbe6', 0.55) +
  join(
    ['M-12 0 H18', '#8a6236', 2.6],
    ['M18 -5 L30 0 L18 5Z', '#dbe4ee'],
    ['M-14 -5 L-7 0 L-14 5 L-20 5 L-15 0 L-20 -5Z', '#f6eeda'],
  );

/** A ball of magic that flies to the right. Its front is at the right edge of a field of 64. */
export function bolt(t: number, color: string, light: string): string {
  const tail = [3, 2, 1].map((i) => [16 - i * 12, 3 * sin((t + i / 3) * 2 * PI), 10.5 - i * 2.2] as const);
  return fade(0.75, puffs(tail, color)) + disc(18, 0, 12.5, INK) + disc(18, 0, 10.4, color) + disc(20, -2, 6, light);
}

/**
 * A thing that falls from the upper right, `startHeight` pixels above 0,0, and arrives there when `t` is 1. Light follows
 * it.
 */
export const falling = (t: number, body: string, color: string, startHeight = 150): string => {
  const heightLeft = startHeight * (1 - t * t);
  return move(heightLeft * 0.35, -heightLeft, turn(19, 0, 0, tone('M-13 6 L0 -96 L13 6Z', color, 0.55)) + body);
};

/** A spear with a pennant. Its head points down. */
export const spear = (): string =>
  join(['M0 -52 V30', '#8a6236', 4], ['M-7 26 L0 50 L7 26 L0 30Z', '#e6ecf4'], ['M0 -44 L22 -38 L0 -30Z', '#f0c25a']);
/** A sword whose blade points down. */
export const blade = (): string =>
  join(['M-7 -26 H7 V22 L0 40 L-7 22Z', '#e6ecf4'], ['M-15 -27 H15', '#e2b04a', 5], ['M0 -30 V-42', '#8a4a2a', 6]);
export const thunderbolt = (): string =>
  join(['M-4 -60 H20 L6 -22 H24 L-12 40 L-2 -6 H-20Z', '#ffe04a']) + tone('M0 -56 H12 L-1 -18 L-10 -10Z', '#fff', 0.7);
/** A tall shield, seen from the front. */
export const scutum = (): string =>
  join(['M-22 -40 Q0 -48 22 -40 V30 Q0 40 -22 30Z', '#8a6236']) +
  shape('M-8 -6 L0 -16 L8 -6 L0 4Z', '#e2b04a') +
  stroke('M0 -38 V-18 M0 6 V30 M-18 -6 H-10 M10 -6 H18', '#e2b04a', 3);
