import { COLORS, tone } from '../draw/colors';
import {
  interpolate,
  card,
  chance,
  joined,
  drawOnWall,
  outlined,
  type Part,
  type Parts,
  type Point,
  project,
  range,
} from './slant';
import { type Axis, beams, box, withDrawing, flag, gable, rock, round } from './solids';
import { shape, stroke } from './walls';
import { type Face, solid } from './faces';

// Things that stand around buildings. `x` and `y` are the position on the plot, and `z` is the height of the foot above
// the ground, all in units of which a plot is 100 wide. `axis` is the direction in which a long thing extends.

export const smoke = (x: number, y: number, z: number, color = '#f3eee4', scale = 1) =>
  card(
    x,
    y,
    z,
    30,
    `<g transform="scale(${scale})" opacity=".72" fill="${color}">` +
      [
        [0, -4, 3],
        [3, -9, 4.4],
        [7, -16, 5.6],
        [14, -22, 6.6],
        [23, -26, 4.5],
      ]
        .map(([left, top, radius]) => `<circle cx="${left}" cy="${top}" r="${radius}"/>`)
        .join('') +
      '</g>',
  );
export const fire = (x: number, y: number, z: number, scale = 1) =>
  card(
    x,
    y,
    z,
    16 * scale,
    `<g transform="scale(${scale})"><circle cy="-7" r="17" fill="url(#glow)"/>` +
      shape('M-6 0q-4 -7 1 -12q1 4 3 4q-1 -7 4 -11q0 6 4 9q3 4 0 10Z', '#f0752a') +
      '<path d="M-3 0q-2 -5 2 -9q4 5 3 9Z" fill="#ffe07a"/></g>',
  );
export const chimney = (
  x: number,
  y: number,
  z: number,
  height = 20,
  color = COLORS.dark,
  width = 8,
  drawSmoke: (x: number, y: number, z: number) => Parts = smoke,
): Parts => [
  box(x, y, z, width, width, height, color, { make: 'brick' }),
  box(x - 1.2, y - 1.2, z + height, width + 2.4, width + 2.4, 3, color),
  drawSmoke(x + width / 2, y + width / 2, z + height + 3),
];
export const barrel = (x: number, y: number, z = 0, color = COLORS.wood) =>
  joined([
    round(x, y, z, 3.6, 4.5, 5, color),
    withDrawing(
      round(x, y, z + 5, 4.5, 3.6, 5, color, { top: tone(color, 0.6) }),
      [x, y, z],
      stroke('M-4.9 0q4.9 4.4 9.8 0M-4.9 -6q4.9 4.4 9.8 0', COLORS.iron, 1.3),
    ),
  ]);
export const crate = (x: number, y: number, z = 0, size = 9, color = COLORS.wood) =>
  box(x, y, z, size, size, size, color, {
    left: stroke(`M1 -1L${size - 1} ${1 - size}M1 ${1 - size}L${size - 1} -1`, tone(color, 0.65), 1.2),
    right: stroke(`M1 -1L${size - 1} ${1 - size}`, tone(color, 0.5), 1.2),
  });
export const sack = (x: number, y: number, z = 0, color = '#d9c08c') =>
  card(x, y, z, 9, shape('M-4.5 0q-2 -6 2.6 -8l-1.4 -3h6.6l-1.4 3q4.6 2 2.6 8Z', color));
export const wheel = (x: number, y: number, radius = 5) =>
  card(
    x,
    y,
    0,
    radius * 2,
    `<circle cy="${-radius}" r="${radius}" fill="${COLORS.beam}" stroke="${COLORS.ink}" stroke-width="1.2"/>` +
      stroke(`M0 0V${-2 * radius}M${-radius} ${-radius}h${2 * radius}`, tone(COLORS.wood, 1.2), 1.1),
    'left',
  );
export const cart = (x: number, y: number, load: string): Parts => [
  box(x, y, 5, 20, 11, 5, COLORS.wood, { make: 'plank' }),
  wheel(x + 4, y + 12),
  wheel(x + 16, y + 12),
  range(3).map((i) => rock(x + 5 + i * 5, y + 5.5, 4, 5, load, 10)),
  beams([
    [
      [x + 20, y + 3, 6],
      [x + 29, y + 3, 3],
    ],
    [
      [x + 20, y + 9, 6],
      [x + 29, y + 9, 3],
    ],
  ]),
];
/** A trunk that lies on its side. Its cut face is turned to the viewer. */
export const log = (x: number, y: number, z: number, length: number, radius = 4, axis: Axis = 'x') => {
  const ring = (along: number): Point[] =>
      range(9).map((i) => {
        const angle = i * 0.698,
          across = Math.cos(angle) * radius,
          up = z + radius + Math.sin(angle) * radius;
        return axis === 'x' ? [x + along, y + across, up] : [x + across, y + along, up];
      }),
    backRing = ring(0),
    frontRing = ring(length),
    trunk = solid(
      [
        ...range(9).map((i) => [backRing[i], backRing[(i + 1) % 9], frontRing[(i + 1) % 9], frontRing[i]]),
        { points: frontRing, color: '#e8c48c' },
      ],
      COLORS.beam,
      { smooth: true },
    );
  trunk.svg += drawOnWall(
    axis === 'x' ? 'right' : 'left',
    axis === 'x' ? [x + length, y, z + radius] : [x, y + length, z + radius],
    `<circle r="${radius}" fill="#e8c48c" stroke="${COLORS.ink}"/><circle r="${radius * 0.5}" fill="none" stroke="${COLORS.wood}"/>`,
  );
  return trunk;
};
/** A pile of trunks. Each row has one less than the row below. */
export const logs = (x: number, y: number, lowestRow: number, length: number, axis: Axis = 'x', radius = 4) =>
  range(lowestRow).map((row) =>
    range(lowestRow - row).map((i) =>
      axis === 'x'
        ? log(x, y + radius + (i * 2 + row) * radius, row * radius * 1.7, length, radius)
        : log(x + radius + (i * 2 + row) * radius, y, row * radius * 1.7, length, radius, 'y'),
    ),
  );
export const fence = (x: number, y: number, length: number, axis: Axis = 'x', height = 8) => {
  const at = (along: number, z: number): Point => (axis === 'x' ? [x + along, y, z] : [x, y + along, z]),
    sections = Math.round(length / 11);
  return range(sections).map((i) =>
    beams(
      [
        [at((i * length) / sections, height * 0.45), at(((i + 1) * length) / sections, height * 0.45)],
        [at((i * length) / sections, height * 0.85), at(((i + 1) * length) / sections, height * 0.85)],
        [at((i * length) / sections, 0), at((i * length) / sections, height + 1.5)],
        ...(i === sections - 1 ? [[at(length, 0), at(length, height + 1.5)]] : []),
      ],
      COLORS.wood,
      1.8,
    ),
  );
};
/** A palisade of pointed stakes with slightly different heights. */
export const stakes = (x: number, y: number, length: number, axis: Axis = 'x', height = 17, color = COLORS.wood) =>
  range(Math.round(length / 5)).map((i) => {
    const [stakeX, stakeY] = axis === 'x' ? [x + i * 5 + 2.5, y] : [x, y + i * 5 + 2.5],
      stakeHeight = height + chance(i + x) * 3;
    return [
      round(stakeX, stakeY, 0, 2.6, 2.6, stakeHeight, color, { sides: 6 }),
      round(stakeX, stakeY, stakeHeight, 2.6, 0, 4.5, tone(color, 1.2), { sides: 6 }),
    ];
  });
export const tree = (x: number, y: number, scale = 1, color = COLORS.leaf) =>
  card(
    x,
    y,
    0,
    30 * scale,
    `<g transform="scale(${scale})"><ellipse cx="6" cy="1" rx="12" ry="4" fill="#20122b" opacity=".28"/>` +
      shape('M-2 0v-9h4v9Z', COLORS.beam) +
      [
        [0, -8, 11, 13],
        [0, -15, 9, 12],
        [0, -22, 6.5, 11],
      ]
        .map(
          ([, foot, halfWidth, height]) =>
            shape(
              `M${-halfWidth} ${foot}L0 ${foot - height}L${halfWidth} ${foot}Q0 ${foot + 4} ${-halfWidth} ${foot}Z`,
              color,
            ) +
            `<path d="M1 ${foot + 1.6}L1 ${foot - height + 3}L${halfWidth - 1} ${foot}Z" fill="#20122b" opacity=".22"/>`,
        )
        .join('') +
      '</g>',
  );
export const bush = (x: number, y: number, scale = 1, color = COLORS.leaf) =>
  card(
    x,
    y,
    0,
    9 * scale,
    `<g transform="scale(${scale})">` +
      shape('M-8 0q-4 -6 2 -8q2 -6 7 -3q7 -1 6 5q4 4 0 6Z', color) +
      '<path d="M1 0q5 -3 4 -8q5 2 3 7Z" fill="#20122b" opacity=".2"/></g>',
  );
/** A small person. With a spear, the person is a soldier and wears a helmet. */
export const folk = (x: number, y: number, coat = COLORS.blue, spear?: boolean) =>
  card(
    x,
    y,
    0,
    16,
    '<ellipse cx="2" rx="5" ry="2" fill="#20122b" opacity=".3"/>' +
      (spear ? stroke('M5 1V-19', COLORS.ink, 2) + shape('M3.4 -18l1.6 -5l1.6 5Z', '#e8edf2', 0.8) : '') +
      shape('M-3.4 0l.6 -9q2.8 -2 5.6 0l.6 9Z', coat) +
      `<circle cy="-11.5" r="3" fill="${spear ? '#cfd6de' : '#eec49a'}" stroke="${COLORS.ink}"/>`,
  );
/** A tent with two slopes and a dark entrance in its front, which faces along `axis`. */
export const tent = (
  x: number,
  y: number,
  width: number,
  depth: number,
  height: number,
  color: string,
  axis: Axis = 'y',
) => {
  const frontWidth = axis === 'y' ? width : depth;
  const entrance = `M${frontWidth * 0.3} 0L${frontWidth / 2} ${-height * 0.72}L${frontWidth * 0.7} 0Z`;
  return [
    gable(x, y, 1, width, depth, height, color, {
      axis,
      over: 0,
      rows: 1,
      wall: color,
      trim: COLORS.cloth,
      gable: shape(entrance, '#3a2733'),
    }),
  ];
};
/** A round tent with striped walls and a flag. */
export const pavilion = (x: number, y: number, radius: number, color: string, flagColor = color) => [
  round(x, y, 0, radius, radius, radius * 0.9, [color, COLORS.cloth], { sides: 12 }),
  round(x, y, radius * 0.9, radius * 1.16, 0, radius * 1.25, [color, COLORS.cloth], { sides: 12 }),
  card(x, y + radius, 0, radius, shape(`M-3 -1L0 ${-radius * 0.85}L4 1Z`, '#3a2733')),
  flag(x, y, radius * 2.1, flagColor, 13),
];
/** A market stall: a table with goods of the given colours, under a striped roof. */
export const stall = (x: number, y: number, width: number, color: string, goods: string[], depth = 20) => [
  box(x, y + 4, 0, width, depth - 6, 8, COLORS.wood, {
    make: 'plank',
    top: range(Math.floor(width / 5) * 2)
      .map(
        (i) =>
          `<circle cx="${3.5 + (i >> 1) * 5}" cy="${3.5 + (i % 2) * 5}" r="2.5" fill="${goods[i % goods.length]}" stroke="${COLORS.ink}" stroke-width=".8"/>`,
      )
      .join(''),
  }),
  beams([
    [
      [x, y + depth, 0],
      [x, y + depth, 19],
    ],
    [
      [x + width, y + depth, 0],
      [x + width, y + depth, 19],
    ],
    [
      [x + width, y, 0],
      [x + width, y, 26],
    ],
  ]),
  solid(
    [
      ...range(6).map((i): Face => ({
        points: [
          [x - 2 + (i * (width + 4)) / 6, y + depth + 3, 18],
          [x - 2 + ((i + 1) * (width + 4)) / 6, y + depth + 3, 18],
          [x - 2 + ((i + 1) * (width + 4)) / 6, y - 2, 29],
          [x - 2 + (i * (width + 4)) / 6, y - 2, 29],
        ],
        color: i % 2 ? COLORS.cloth : color,
      })),
      [
        [x - 2, y - 2, 17],
        [x + width + 2, y - 2, 17],
        [x + width + 2, y + depth + 3, 17],
      ],
    ],
    color,
  ),
];
/** Scaffolding in front of both visible sides of a building of the given size. */
export const scaffold = (x: number, y: number, width: number, depth: number, height: number) =>
  [0, 1].map((side) => {
    const at = (along: number, z: number): Point =>
        side ? [x + width, y + depth - along, z] : [x + along, y + depth, z],
      length = side ? depth : width,
      sections = Math.max(1, Math.round(length / 22));
    return beams(
      [
        ...range(sections + 1).map((i) => [at((i * length) / sections, 0), at((i * length) / sections, height + 4)]),
        ...range(Math.floor(height / 16)).map((i) => [at(-2, (i + 1) * 16), at(length + 2, (i + 1) * 16)]),
        [at(0, 2), at(length / sections, 16)],
      ],
      COLORS.wood,
      2,
    );
  });
/** A crane that lifts a block. `reach` is the length of its arm; a negative arm points to the left. */
export const crane = (x: number, y: number, height = 50, load = COLORS.rock, reach = 24) => [
  beams(
    [
      [
        [x, y, 0],
        [x, y, height],
      ],
      [
        [x - 8, y, 0],
        [x, y, 16],
      ],
      [
        [x + 8, y, 0],
        [x, y, 16],
      ],
    ],
    COLORS.wood,
    3.4,
  ),
  beams(
    [
      [
        [x - 8, y + 8, height - 5],
        [x, y, height],
        [x + reach * 0.5, y - reach * 0.5, height + 7],
      ],
      [
        [x, y, height - 16],
        [x + reach * 0.3, y - reach * 0.3, height + 4],
      ],
    ],
    COLORS.wood,
    2.8,
  ),
  card(
    x + reach * 0.5,
    y - reach * 0.5,
    height - 21,
    26,
    stroke('M0 -28V-9', COLORS.ink, 1.3) +
      shape('M-6 -9l6 -3l6 3v8l-6 3l-6 -3Z', load) +
      stroke('M-6 -9l6 3l6 -3M0 -6v8', COLORS.ink, 0.9),
  ),
];
export const coins = (x: number, y: number, count: number) =>
  range(count).map((i) =>
    round(x, y, i * 2.2, 4.6, 4.6, 2.2, i % 2 ? COLORS.gold : tone(COLORS.gold, 1.25), { sides: 12 }),
  );
/** A row of pillars along `axis`, with `step` between their middles. */
export const pillars = (
  x: number,
  y: number,
  z: number,
  count: number,
  step: number,
  height: number,
  axis: Axis = 'x',
  color = COLORS.plaster,
) =>
  range(count).map((i) => {
    const [pillarX, pillarY] = axis === 'x' ? [x + i * step, y] : [x, y + i * step];
    return [
      box(pillarX - 3, pillarY - 3, z, 6, 6, 2, color),
      round(pillarX, pillarY, z + 2, 2.6, 2.2, height - 4, color),
      box(pillarX - 3, pillarY - 3, z + height - 2, 6, 6, 2, color),
    ];
  });
const SEGMENTS = 20;

/** Corners of an arch, as shares of the width of its wall and of its own height. */
const ARCH_OUTLINE = [
  [0.25, 0],
  [0.75, 0],
  [0.75, 0.7],
  [0.5, 1],
  [0.25, 0.7],
];

/**
 * Draws an arch in each storey of a segment of an arena's outer wall, from the corner `start` to the corner `end`. The
 * gate of the arena is an arch in the lowest storey.
 */
function wallArches(start: Point, end: Point, height: number, storeys: number, hasGate: boolean): string {
  const wallBelow = 2;
  const wallAbove = 3;
  const archHeight = height / storeys - (wallBelow + wallAbove);
  return range(storeys)
    .map((storey) => {
      const foot = (storey * height) / storeys + wallBelow;
      const outline = ARCH_OUTLINE.map(([along, up]) => {
        const [x, y] = interpolate(start, end, along);
        return project(x, y, foot + up * archHeight);
      });
      const isGate = hasGate && storey === 0;
      return outlined(outline, isGate ? COLORS.beam : '#4b3440');
    })
    .join('');
}

/**
 * An arena around `x` and `y`: rings of seats around a floor of sand with two fighters. The rings are listed from the
 * outer to the inner one. The outer wall has `storeys` rows of arches.
 */
export function bowl(
  x: number,
  y: number,
  rings: [outerRadius: number, innerRadius: number, height: number][],
  color: string,
  banner: string,
  storeys: number,
): Part {
  const at = (segment: number, radius: number, z: number): Point => [
    x + Math.cos((segment / SEGMENTS) * 2 * Math.PI) * radius,
    y + Math.sin((segment / SEGMENTS) * 2 * Math.PI) * radius,
    z,
  ];
  const pieces: { nearness: number; svg: string }[] = [];
  for (const i of range(SEGMENTS))
    rings.forEach(([outerRadius, innerRadius, height], ring) => {
      const [a, b] = [at(i, outerRadius, 0), at(i + 1, outerRadius, 0)];
      const [c, d] = [at(i + 1, innerRadius, 0), at(i, innerRadius, 0)];
      const raised = (point: Point): Point => [point[0], point[1], height];
      const hasBanner = ring === 1 && i % 4 === 1;
      const seats = solid(
        [
          [a, b, raised(b), raised(a)],
          [c, d, raised(d), raised(c)],
          { points: [raised(a), raised(b), raised(c), raised(d)], color: hasBanner ? banner : color },
        ],
        ring ? tone(color, 1.25) : color,
      ).svg;
      const [middleX, middleY] = at(i + 0.5, outerRadius, 0);
      const nearness = middleX + middleY;
      const showsOuterWall = !ring && nearness > x + y + 4;
      const arches = showsOuterWall ? wallArches(a, b, height, storeys, i === 2) : '';
      // In the half near the viewer, the outer rings hide the inner ones. In the far half, the inner ones are in front.
      const isNear = nearness > x + y;
      pieces.push({ nearness: nearness + (isNear ? -ring : ring) * 0.01, svg: seats + arches });
    });
  const [outerRadius, , wallHeight] = rings[0];
  const floorRadius = rings[rings.length - 1][1];
  const fighters = [folk(x - 7, y + 2, COLORS.blue, true), folk(x + 6, y - 3, COLORS.red, true)];
  return {
    points: range(12).flatMap((i) =>
      [0, wallHeight].map((z): Point => [
        x + Math.cos(i * 0.524) * outerRadius,
        y + Math.sin(i * 0.524) * outerRadius,
        z,
      ]),
    ),
    svg: [
      round(x, y, 0, floorRadius, floorRadius, 1, COLORS.sand),
      ...fighters,
      ...pieces.sort((a, b) => a.nearness - b.nearness),
    ]
      .map(({ svg }) => svg)
      .join(''),
  };
}
