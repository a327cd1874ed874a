import { dim, INK, lit } from '../draw/ink';

export { dim, INK, lit, mix } from '../draw/ink';

// Simple shapes, materials and shades from which the pictures of items are drawn, as SVG.
//
// Light comes from the north-west. `solid` and `rod` draw it by copies that are shifted a little. Such a shift is
// written with a comma, "translate(2,2)", every other one with a space: when a drawing is turned or mirrored, `relight`
// finds the shifts for light by their comma and turns them back.

/** Positions on the field of 96 x 96 on which all items are drawn. */
export type Spot = [x: number, y: number];

export const MATERIALS = {
  gold: '#f3b934',
  silver: '#cbd6e2',
  iron: '#8391a3',
  bronze: '#cf8445',
  wood: '#b0743c',
  bark: '#7d4f2c',
  leather: '#a5623a',
  stone: '#aaa79e',
  paper: '#f5e5bd',
  bone: '#efe7d2',
  glass: '#cdeaf0',
  wax: '#c93a34',
  red: '#d2453c',
  blue: '#3f7fd0',
  green: '#4fa457',
  purple: '#9259c9',
  orange: '#ea8a2f',
  teal: '#35a39a',
  pink: '#ec8fae',
  night: '#2f3f66',
};
/** Colours of items by grade, from 1. */
const GRADES = ['#a3a9b0', '#62b558', '#4a94e0', '#a766dc', '#f2a02e', '#e64c3f'];
export const grade = (level: number): string => GRADES[level - 1] ?? GRADES[0];

// Outlines, as SVG paths. `x` and `y` are the middle, except for `box`, which begins there.

/** A circle, or an ellipse if its height differs from its width. */
export const disc = (x: number, y: number, radius: number, radiusDown = radius): string =>
  `M${x - radius} ${y}a${radius} ${radiusDown} 0 1 1 ${2 * radius} 0a${radius} ${radiusDown} 0 1 1 ${-2 * radius} 0Z`;

export const box = (x: number, y: number, width: number, height: number, radius = 3): string =>
  `M${x + radius} ${y}h${width - 2 * radius}q${radius} 0 ${radius} ${radius}v${height - 2 * radius}q0 ${radius} ${-radius} ${radius}h${2 * radius - width}q${-radius} 0 ${-radius} ${-radius}v${2 * radius - height}q0 ${-radius} ${radius} ${-radius}Z`;

export const poly = (points: Spot[]): string =>
  `M${points.map((p) => p.map((v) => v.toFixed(1)).join(' ')).join('L')}Z`;

/**
 * Points on a circle, clockwise from an angle in degrees. With `inner`, there are as many points between them on a
 * smaller circle, whose radius is this share of the larger one.
 */
export const circlePoints = (x: number, y: number, radius: number, count: number, inner = 0, from = -90): Spot[] =>
  Array.from({ length: inner ? 2 * count : count }, (_, i) => {
    const angle = ((from + (i * 360) / (inner ? 2 * count : count)) * Math.PI) / 180;
    const distance = inner && i % 2 ? radius * inner : radius;
    return [x + distance * Math.cos(angle), y + distance * Math.sin(angle)];
  });

/** The outline of a flower. */
export const petals = (x: number, y: number, radius: number, count: number): string =>
  `${circlePoints(x, y, radius, count)
    .map((p, i) => `${i ? `A${radius * 0.62} ${radius * 0.62} 0 0 1 ` : 'M'}${p.join(' ')}`)
    .join('')}A${radius * 0.62} ${radius * 0.62} 0 0 1 ${x} ${y - radius}Z`;

export const star = (x: number, y: number, radius: number, count = 5, inner = 0.46): string =>
  poly(circlePoints(x, y, radius, count, inner));

// Fills and lines, as SVG elements

/** The id of a clipping path. Equal outlines have equal ids, so that a drawing is the same in every build. */
function nameOf(path: string): string {
  let hash = 7;
  for (let i = 0; i < path.length; i++) hash = (Math.imul(hash, 31) + path.charCodeAt(i)) >>> 0;
  return `k${hash.toString(36)}`;
}

/** Shows a drawing only inside an outline. */
export const clipTo = (path: string, body: string): string =>
  `<clipPath id="${nameOf(path)}"><path d="${path}"/></clipPath><g clip-path="url(#${nameOf(path)})">${body}</g>`;

export const tint = (path: string, colour: string, opacity = 1): string =>
  `<path d="${path}" fill="${colour}" opacity="${opacity}"/>`;

export const line = (path: string, width = 3, colour = INK): string =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/**
 * A solid body with an outline. Its bright colour shows at the edge in the north-west, where the usual colour is
 * shifted away from it. The shade on the other side is everything around the body, shifted over it by `depth`.
 */
export const solid = (path: string, colour: string, depth = 6, width = 4): string =>
  clipTo(
    path,
    `${tint(path, lit(colour))}<g transform="translate(2.6,2.6)">${tint(path, colour)}</g>` +
      `<path d="M-99-99H199V199H-99Z${path}" fill-rule="evenodd" fill="${dim(colour)}" transform="translate(${-depth},${-depth})"/>`,
  ) + line(path, width);

/** A round bar along a path. */
export const rod = (path: string, colour: string, width = 6): string =>
  `${line(path, width + 7) + line(path, width, colour)}<g transform="translate(${-width / 5},${-width / 5})">${line(path, width / 3.5, lit(colour))}</g>`;

export const at = (x: number, y: number, scale: number, body: string): string =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${body}</g>`;

/**
 * Keeps the light in the north-west when a drawing is turned or mirrored: turns back all shifts written with a comma.
 */
const relight = (body: string, back: (x: number, y: number) => number[]): string =>
  body.replace(
    /translate\(([-\d.]+),([-\d.]+)\)/g,
    (_, x, y) => `translate(${back(Number(x), Number(y)).map((v) => v.toFixed(2))})`,
  );

/** Turns a drawing clockwise by an angle in degrees, around the middle of the field or another point. */
export function turn(angle: number, body: string, x = 48, y = 48): string {
  const cos = Math.cos((angle * Math.PI) / 180);
  const sin = Math.sin((angle * Math.PI) / 180);
  const back = (u: number, v: number) => [u * cos + v * sin, v * cos - u * sin];
  return `<g transform="rotate(${angle} ${x} ${y})">${relight(body, back)}</g>`;
}

/** A drawing together with its mirror image. */
export const withMirrorImage = (body: string): string =>
  `${body}<g transform="translate(96 0) scale(-1 1)">${relight(body, (u, v) => [-u, v])}</g>`;

export const glow = (x: number, y: number, radius: number, colour: string): string =>
  tint(disc(x, y, radius), colour, 0.28) + tint(disc(x, y, radius * 0.74), colour, 0.4);

const middleOf = (points: Spot[]): Spot => {
  const average = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  return [average(points.map(([x]) => x)), average(points.map(([, y]) => y))];
};

/** Direction of the light, in radians: the north-west. */
const LIGHT_ANGLE = -2.2;

/** The colour of a facet that looks in a direction, in radians. A facet is brighter the more it faces the light. */
function facetColour(colour: string, direction: number): string {
  // From 1, towards the light, to -1.
  const facing = Math.cos(direction - LIGHT_ANGLE);
  return facing > 0 ? lit(colour, facing * 0.5) : dim(colour, -facing * 0.55);
}

/**
 * A cut gem with the given corners. Several colours alternate between its facets. `table` is the size of the flat face
 * in the middle, as a share of the whole gem.
 */
export function cutGem(corners: Spot[], colours: string | string[], table = 0.52): string {
  const [x, y] = middleOf(corners);
  const tableCorners = corners.map(([cornerX, cornerY]): Spot => [
    x + (cornerX - x) * table,
    y + (cornerY - y) * table,
  ]);
  const alternating = [colours].flat();
  const facets = corners.map((corner, i) => {
    const next = (i + 1) % corners.length;
    const colour = alternating[i % alternating.length];
    return drawFacet([corner, corners[next], tableCorners[next], tableCorners[i]], [x, y], colour);
  });
  const flatFace = tint(poly(tableCorners), lit(alternating[0], 0.12)) + clipTo(poly(tableCorners), reflectionOn(x, y));
  return facets.join('') + flatFace + line(poly(corners), 4);
}

/** Draws a slanted face of a gem. Its first two corners are at the edge of the gem, the others at the flat face. */
function drawFacet(corners: Spot[], [gemX, gemY]: Spot, colour: string): string {
  const [edgeX, edgeY] = middleOf(corners.slice(0, 2));
  const direction = Math.atan2(edgeY - gemY, edgeX - gemX);
  const fill = facetColour(colour, direction);
  return `<path d="${poly(corners)}" fill="${fill}" stroke="${fill}"/>`;
}

/** A pale reflection on the left half of a gem with this middle. Its right edge is slanted. */
const reflectionOn = (x: number, y: number): string =>
  tint(`M${x - 30} ${y - 30}H${x + 4}L${x - 16} ${y + 30}H${x - 30}Z`, '#fff', 0.38);
