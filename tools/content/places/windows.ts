import {
  air,
  depthOf,
  each,
  type Flat,
  mood,
  nextName,
  outline,
  range,
  rect,
  scaleAt,
  shape,
  type Surface,
} from './stage';

// Windows and doors through which one sees what is behind a wall.

/** Draws the bars of a window: upright ones that divide it into `columns`, and others across it every 80 cm. */
function windowBars(wallSurface: Surface, points: Flat[], columns: number): string {
  const positions = points.map(([u]) => u);
  const heights = points.map(([, v]) => v);
  const left = Math.min(...positions);
  const right = Math.max(...positions);
  const low = Math.min(...heights);
  const high = Math.max(...heights);
  const upright = each(range(1, columns), (i) => {
    const u = left + ((right - left) * i) / columns;
    return shape(wallSurface, rect(u - 0.03, u + 0.03, low, high), '#5a4636', 0.4);
  });
  const across = each(range(low + 0.8, high, 0.8), (v) =>
    shape(wallSurface, rect(left, right, v - 0.025, v + 0.025), '#5a4636', 0.4),
  );
  return upright + across;
}

/** Widths of the three lines that form a frame, in metres. The widest remains visible as the outer edge. */
const OUTER_EDGE = 0.36;
const FRAME = 0.3;
const INNER_EDGE = 0.05;

/** The line along which the frame of an opening is drawn. A door begins at the floor, and has no frame there. */
function framePath(points: Flat[], closedPath: string): string {
  const isDoor = points[0][1] < 0.05;
  return isDoor ? closedPath.replace(/Z$/, '') : closedPath;
}

/**
 * Draws a window or a door in a wall, with the drawing `view` behind it. `points` are its corners in metres, `trim` is
 * the colour of the frame, and `bars` the number of columns into which bars divide a window.
 */
export function opening(wallSurface: Surface, points: Flat[], view: string, trim = '#b8a88c', bars = 0): string {
  const edge = outline(wallSurface, points);
  const z = depthOf(wallSurface, points);
  const clipName = nextName();
  const strokeFrame = (color: string, width: number) =>
    `<path d="${framePath(points, edge)}" fill="none" stroke="${air(color, z)}" stroke-width="${width * scaleAt(z)}" stroke-linejoin="round"/>`;
  const drawnBars = bars ? windowBars(wallSurface, points, bars) : '';
  return [
    strokeFrame(mood.ink, OUTER_EDGE),
    strokeFrame(trim, FRAME),
    `<clipPath id="${clipName}"><path d="${edge}"/></clipPath><g clip-path="url(#${clipName})">${view}${drawnBars}</g>`,
    strokeFrame(mood.ink, INNER_EDGE),
  ].join('');
}
