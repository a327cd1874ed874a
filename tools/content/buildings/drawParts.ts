import { COLORS } from '../draw/colors';
import { type Flat, type Part, type Parts, type Point, flatten, outlinePath, project } from './slant';
import { hull } from './hull';
import { sortByDepth } from './depthOrder';

// Draws a whole building from its parts, with its shadow and its outline.

/** Higher points cast no longer shadow, so that the shadow of a tower stays in the picture. */
const SHADOW_LENGTH = 60;
/** Width in the picture from which a part gets a thicker outline. */
const WIDE = 22;

/** The outline of a part, after `place` has put its corners into the picture. Thin parts have none. */
const silhouette = (part: Part, place: (point: Point) => Flat): string =>
  part.thin ? '' : (part.shapes ?? [part.points]).map((points) => outlinePath(hull(points.map(place)))).join('');
const outlineOf = (part: Part) => silhouette(part, (point) => project(...point));
/** The shadow of a part on the ground. The light comes from the left. */
const shadowOf = (part: Part) =>
  silhouette(part, ([x, y, z]) => {
    const reach = Math.min(z, SHADOW_LENGTH);
    return project(x + reach * 0.46 + 1, y - reach * 0.14 + 1);
  });
const ink = (path: string, width: number) =>
  path &&
  `<path d="${path}" fill="${COLORS.ink}" stroke="${COLORS.ink}" stroke-width="${width}" stroke-linejoin="round"/>`;
function isWide(part: Part): boolean {
  const columns = part.points.map((point) => project(...point)[0]);
  return Math.max(...columns) - Math.min(...columns) > WIDE;
}

/** Draws a whole building. 0,0 is the upper corner of its plot. The picture must contain `DEFS` once. */
export function drawParts(list: Parts): string {
  const allParts = flatten(list);
  const ground = allParts.filter((part) => part.flat);
  const parts = sortByDepth(allParts.filter((part) => !part.flat));
  // From below to above: the ground, the shadow, a thick outline around the building, and its parts with thin outlines.
  return (
    ground.map((part) => part.svg).join('') +
    `<path fill="${COLORS.shade}" opacity=".34" filter="url(#soft)" d="${parts.map(shadowOf).join('')}"/>` +
    ink(parts.filter(isWide).map(outlineOf).join(''), 3.8) +
    parts.map((part) => ink(outlineOf(part), 2) + part.svg).join('')
  );
}

/** The soft edge of shadows and the light of windows and fires, which the drawings refer to. */
export const DEFS =
  '<defs><filter id="soft" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="1.8"/></filter>' +
  '<radialGradient id="glow"><stop offset="0" stop-color="#ffb640" stop-opacity=".8"/><stop offset="1" stop-color="#ff8a20" stop-opacity="0"/></radialGradient></defs>';
