/*
 * Builds props from two kinds of pieces: solids such as box, round and beams, placed in plot units
 * with z growing upwards, and flat SVG drawings that card sets at a point of the plot, with 0,0 at
 * that point and negative y going up. Within a drawing, later markup paints over earlier markup,
 * so outlines and backs come first. The signs, post and blade are bare markup and need a card
 * around them, while the other builders return one part or an array, sometimes nested. No state is
 * kept, but the pieces of a prop share fixed offsets: whatever changes height also moves what
 * rests on it.
 */
import { COLORS, tone } from '../draw/colors';
import { interpolate, card, chance, type Point, project, range } from './slant';
import { ball, beams, box, cone, dome, rock, round } from './solids';
import { fire, folk, log, wheel } from './things';
import { arch, door, pane, shape, shield, stroke } from './walls';

// Things that show what a building is for, such as a shop sign or an anvil. `x` and `y` are the position on the plot,
// and `z` is the height of the foot above the ground, all in units of which a plot is 100 wide.

/** A round plate with a drawing, such as one of `signs`. */
export const emblem = (x: number, y: number, z: number, color: string, drawing: string) =>
  card(
    x,
    y,
    z,
    26,
    `<circle cx="1.6" cy="1.4" r="14" fill="${tone(color, 0.6)}" stroke="${COLORS.ink}" stroke-width="1.6"/>` +
      `<circle r="14" fill="${color}" stroke="${COLORS.ink}" stroke-width="1.6"/><circle r="11.4" fill="none" stroke="${color === COLORS.gold ? tone(color, 0.72) : COLORS.gold}" stroke-width="1.6"/>` +
      drawing,
  );
/** Drawings for plates and signposts, with their middle at 0,0. */
export const signs = {
  book:
    shape('M-9 5q5 -3 9 0q4 -3 9 0v-10q-5 -3 -9 0q-4 -3 -9 0Z', COLORS.blue) +
    shape('M-7.6 3q4 -2 7.6 0q3.6 -2 7.6 0v-8.6q-4 -2 -7.6 0q-3.6 -2 -7.6 0Z', '#fffaf0', 0.8) +
    stroke('M0 3v-8.6M-5 -2.5h3M2 -2.5h3M-5 0h3M2 0h3', COLORS.ink, 0.8),
  crown: shape('M-6.5 5v-9l3.6 4l2.9 -6l2.9 6l3.6 -4v9Z', tone(COLORS.gold, 1.6), 1.1),
  eagle: shape(
    'M0 2q-5 -3 -5 -9q-9 3 -17 -9q7 1 10 0q-5 -3 -6 -8q7 5 14 5q0 -7 5 -7q4 0 5 3l-3 1q0 2 -1 3q7 0 14 -5q-1 5 -6 8q3 1 10 0q-8 12 -17 9q0 6 -3 9Z',
    COLORS.gold,
    1.5,
  ),
  mug:
    shape('M7 5h6q3 0 3 4v3q0 4 -3 4h-6', 'none', 2.6) +
    shape('M-8 2h15v17h-15Z', COLORS.gold, 1.5) +
    stroke('M-4 8v8M0 8v8M4 8v8', tone(COLORS.gold, 0.7), 1.4) +
    shape('M-9 4q-3 -5 2 -6q2 -4 6 -2q5 -3 7 2q5 2 2 6q-3 3 -5 0q-4 3 -7 0q-3 2 -5 0Z', '#fffaf0', 1.3),
  hammer:
    stroke('M-5 7L4 -5', COLORS.ink, 4) +
    stroke('M-5 7L4 -5', COLORS.cloth, 2.2) +
    shape('M-4 -9l5 -3l10 8l-4 4Z', COLORS.steel, 1.3),
  lock:
    '<g transform="scale(1.45)">' +
    stroke('M-24 -9q24 14 48 0', COLORS.ink, 4) +
    stroke('M-24 -9q24 14 48 0', COLORS.dark, 2) +
    shape('M-8 -4v-7a8 8 0 0 1 16 0v7h-4v-7a4 4 0 0 0 -8 0v7Z', COLORS.steel, 1.4) +
    shape('M-12 -5h24v18h-24Z', COLORS.gold, 1.6) +
    `<circle cy="2" r="2.6" fill="${COLORS.ink}"/>` +
    stroke('M0 3v5', COLORS.ink, 2.2) +
    '</g>',
};
/** A wooden pole along an SVG path. */
export const post = (path: string, width = 2.2) =>
  stroke(path, COLORS.ink, width + 2) + stroke(path, COLORS.wood, width);
/**
 * The dark line is laid down first and stays visible as an outline around the narrower steel. The
 * steel is 1 shorter, which leaves a dark tip. With x 5 and length 14, the outline runs from -18
 * to -4, the steel ends at -5, and the gold guard crosses at -15 from 3.5 to 6.5.
 */
const blade = (x: number, length: number) =>
  stroke(`M${x} -18v${length}`, COLORS.ink, 3.4) +
  stroke(`M${x} -18v${length - 1}`, COLORS.steel, 1.7) +
  stroke(`M${x - 1.5} -15h3`, COLORS.gold, 1.6);
/** A signpost. */
export const sign = (x: number, y: number, drawing: string, height = 20) =>
  card(x, y, 0, height, post(`M0 0V${-height}`) + `<g transform="translate(0 ${-height})">${drawing}</g>`);
/**
 * The mug drawing is not centred on 0,0: its body reaches from 2 to 19 below that point. Moved to
 * -35, just under the arm at -38, the body hangs between -33 and -16.
 */
export const mugSign = (x: number, y: number) =>
  card(x, y, 0, 40, post('M0 0V-38H17') + `<g transform="translate(13 -35)">${signs.mug}</g>`);
/** A straw man on a pole, for sword training. */
export const dummy = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    20,
    post('M0 0V-18M-9 -12H9', 2.4) +
      shape('M-5.5 -5q-1 -9 5.5 -9t5.5 9Z', COLORS.thatch) +
      `<circle cy="-18" r="3.8" fill="${COLORS.thatch}" stroke="${COLORS.ink}"/>`,
  );
/**
 * The order of the shapes matters: the coat covers the middle of the crossbar, so only the ends
 * stick out as arms, and the head and hat cover the top of the pole. The last small dark shape
 * sits on the right arm, so it has to move if the crossbar does.
 */
export const scarecrow = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    26,
    post('M0 0V-20M-9 -14H9') +
      shape('M-6 -5l1 -10h10l1 10Z', COLORS.blue) +
      `<circle cy="-18" r="3.6" fill="${COLORS.cloth}" stroke="${COLORS.ink}"/>` +
      shape('M-7 -20h14l-4 -2l-3 -6l-3 6Z', COLORS.beam) +
      shape('M7 -15q1 -4 4 -3l3 1l-3 1q-1 2 -4 1Z', COLORS.ink, 0.5),
  );
/**
 * Each shaft leans 2 to the right over its height of 21, and its head is shifted to match. For i =
 * 0 the shaft goes from -8 at the ground to -6 at the top, and the head spans -8 to -4 with its
 * tip above -6. The rail comes last so that it crosses in front of all four shafts.
 */
export const spears = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    18,
    range(4)
      .map((i) => post(`M${i * 5 - 8} 0l2 -21`, 1.3) + shape(`M${i * 5 - 8} -20l2 -8l2 8Z`, COLORS.steel, 0.9))
      .join('') + stroke('M-10 -8h19', COLORS.beam, 2.6),
  );
/**
 * The blades start at the top bar, at -18, and with length 14 they stop 4 above the ground.
 */
export const swordRack = (x: number, y: number) =>
  card(x, y, 0, 18, post('M-10 0v-18h20v18') + [-5, 0, 5].map((i) => blade(i, 14)).join(''));
/**
 * The upper outline closes on the base: from the right end at 12,-18 it drops to 12,-12, curves in
 * to 5,-7, runs back to -6,-7 and curves out to -15,-18. Its underside at -7 is the top of the
 * base, so both shapes must change together.
 */
export const anvil = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    18,
    shape('M-7 0v-7h13v7Z', COLORS.beam) +
      shape('M-15 -18h27v6q-7 1 -7 5h-11q0 -5 -9 -11Z', '#868d9b', 1.5) +
      stroke('M-7 -16.2h17', '#e3eaf1', 1.4),
  );
/**
 * The tool is a separate card, set further along both x and y than the person and so nearer to the
 * viewer. Only 'pick' selects the pick; a missing or different value gives the block-headed tool.
 * Without a spear argument, folk draws a bare head.
 */
export const worker = (x: number, y: number, coat: string, tool?: string) => [
  folk(x, y, coat),
  card(
    x + 2,
    y + 4,
    0,
    20,
    post('M3 -7L11 -21', 1.8) +
      (tool === 'pick'
        ? stroke('M3 -21q8 -5 15 3', COLORS.ink, 3.2) + stroke('M3 -21q8 -5 15 3', COLORS.steel, 1.5)
        : shape('M6 -25h10v7h-10Z', COLORS.iron)),
  ),
];
/**
 * The foot narrows to 2.5 where the bowl begins with 2.5, and the fire stands at 11, which is the
 * 7 of the foot plus the 4 of the bowl.
 */
export const brazier = (x: number, y: number) => [
  round(x, y, 0, 4, 2.5, 7, COLORS.stone),
  round(x, y, 7, 2.5, 5, 4, COLORS.gold),
  fire(x, y, 11, 0.8),
];
/**
 * The three points form a single bent line, two legs that meet at a height of 20. The pot is drawn
 * around a height of 10, with its rim at 14 and its bottom at 7, between the fire and the peak.
 */
export const cauldron = (x: number, y: number) => [
  fire(x, y, 0, 0.9),
  beams(
    [
      [
        [x - 8, y, 0],
        [x, y, 20],
        [x + 8, y, 0],
      ],
    ],
    COLORS.beam,
    1.8,
  ),
  card(x, y, 10, 6, shape('M-5 -4h10q0 7 -5 7t-5 -7Z', COLORS.iron)),
];
/**
 * The card starts at 9, the height of the plinth. The banner colour reaches only the shield; the
 * figure itself stays gold.
 */
export const statue = (x: number, y: number, banner: string) => [
  box(x - 5, y - 5, 0, 11, 11, 9, COLORS.stone),
  card(
    x,
    y,
    9,
    20,
    stroke('M7 1V-22', COLORS.ink, 2.4) +
      stroke('M7 1V-22', COLORS.gold, 1) +
      shape('M-4.5 0l1 -12q3.5 -2 7 0l1 12Z', COLORS.gold) +
      `<circle cy="-15" r="3.7" fill="${COLORS.gold}" stroke="${COLORS.ink}"/>` +
      shield(-4, 6, banner, 3.6),
  ),
];
/**
 * The pieces are stacked: basin from 0 to 6, column to 18, upper bowl to 20, and the water starts
 * there. The outer jets end 10 to the side and 6 below their start, past the upper bowl with its
 * radius of 6. An optional figure is painted over the water.
 */
export const fountain = (x: number, y: number, figure: boolean) => [
  round(x, y, 0, 12, 12, 6, COLORS.stone, { top: COLORS.water }),
  round(x, y, 6, 3, 2.4, 12, COLORS.stone),
  round(x, y, 18, 6, 6, 2, COLORS.stone, { top: COLORS.water }),
  card(
    x,
    y,
    20,
    16,
    stroke('M0 0q-7 -9 -10 6M0 0q7 -9 10 6M0 0v-6', '#e3f2f8', 1.8) +
      (figure
        ? shape('M-3 0l1 -10q2 -2 4 0l1 10Z', COLORS.gold) +
          `<circle cy="-13" r="3" fill="${COLORS.gold}" stroke="${COLORS.ink}"/>`
        : ''),
  ),
];
/** Seven pennants on a sagging rope between two poles of the height `z`. */
export const pennants = (from: [x: number, y: number], to: [x: number, y: number], z: number, color: string) => {
  // The card puts its origin at the projected start, so each pennant needs its position relative
  // to that point, not to the whole drawing.
  const [fromLeft, fromTop] = project(...from);
  return card(
    ...from,
    0,
    z,
    range(7)
      .map((i) => {
        // Dividing by 8 instead of 7 keeps the pennants off both ends: the shares run from 1/8 to
        // 7/8, with the fourth pennant exactly halfway.
        const share = (i + 1) / 8;
        // Interpolating after the projection gives positions on the straight line between the ends
        // as seen on screen; height and sag are added afterwards.
        const [left, top] = interpolate(project(...from), project(...to), share);
        // Half a sine wave is 0 at the ends and largest in the middle: about 2.7 for the first and
        // last pennant and 7 for the fourth.
        const sag = Math.sin(share * Math.PI) * 7;
        // Subtracting z lifts the pennant, because up is negative, while the 6 and the sag lower
        // it. With left 50, top 30, a start at 20,10, z 40 and sag 7, the upper left corner is at
        // 26,-7, and the tip hangs 8 lower.
        return shape(
          `M${left - 4 - fromLeft} ${top - fromTop - z + 6 + sag}h8l-4 8Z`,
          i % 2 ? COLORS.gold : color,
          0.9,
        );
      })
      .join(''),
  );
};
/**
 * The two details use different directions: on the left wall, negative y goes up and the straps
 * span the full height of 7, while the top is measured with positive numbers inside its 17 by 11
 * area. The coins alternate between 4 and 7 and overlap, since their centres are closer than two
 * radii.
 */
export const chest = (x: number, y: number) =>
  box(x, y, 0, 17, 11, 7, COLORS.beam, {
    left: stroke('M4 0v-7M13 0v-7', COLORS.gold, 1.6),
    top:
      `<rect x="1" y="1" width="15" height="9" fill="${COLORS.gold}"/>` +
      range(6)
        .map(
          (i) =>
            `<circle cx="${3 + i * 2.3}" cy="${4 + (i % 2) * 3}" r="2.2" fill="${tone(COLORS.gold, 1.3)}" stroke="${COLORS.ink}" stroke-width=".7"/>`,
        )
        .join(''),
  });
/**
 * The ring is rotated around 0,-12, the middle of the ball. Without that centre it would turn
 * about the foot and slide off the ball.
 */
export const globe = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    14,
    shape('M-4 0l2 -6h4l2 6Z', COLORS.beam) +
      `<circle cy="-12" r="6.5" fill="${COLORS.water}" stroke="${COLORS.ink}" stroke-width="1.2"/>` +
      shape('M-4 -14q3 -4 6 -1q-1 4 -4 4Z', COLORS.leaf, 0.6) +
      `<ellipse cy="-12" rx="9.5" ry="3" transform="rotate(-24 0 -12)" fill="none" stroke="${COLORS.gold}" stroke-width="1.7"/>`,
  );
/** A round tower with a dome and a telescope. */
export const observatory = (x: number, y: number, height: number, domeColor: string) => [
  round(x, y, 0, 20, 18, height, COLORS.stone),
  round(x, y, height, 20, 20, 3, COLORS.plaster),
  dome(x, y, height + 3, 17, domeColor),
  card(x + 14, y + 18, 0, 18, door(-6, 12, 16) + (height > 25 ? pane(-3, height - 11, 6, 8) : '')),
  beams(
    [
      [
        [x, y + 4, height + 8],
        [x - 6, y + 30, height + 24],
      ],
    ],
    COLORS.gold,
    5,
  ),
  beams(
    [
      [
        [x - 4, y + 21, height + 18],
        [x - 6, y + 30, height + 24],
      ],
    ],
    COLORS.gold,
    7,
  ),
];
/**
 * The frame stands at 9, the top of the platform that starts at 5 and is 4 high. The arm passes
 * just under the frame's peak of 26 and ends at 38, which is why the rock is placed at 37 beside
 * that end.
 */
export const catapult = (x: number, y: number) => [
  box(x, y, 5, 28, 14, 4, COLORS.wood, { make: 'plank' }),
  wheel(x + 4, y + 15, 6),
  wheel(x + 24, y + 15, 6),
  beams(
    [
      [
        [x + 6, y + 8, 9],
        [x + 14, y + 8, 26],
        [x + 22, y + 8, 9],
      ],
    ],
    COLORS.wood,
    3.4,
  ),
  beams(
    [
      [
        [x + 26, y + 8, 8],
        [x + 4, y + 8, 38],
      ],
    ],
    COLORS.wood,
    3.4,
  ),
  rock(x + 2, y + 8, 5, 7, COLORS.rock, 37),
  range(3).map((i) => ball(x + 14 + i * 6, y + 28 - i * 3, 0, 3.4, COLORS.dark)),
];
/**
 * Scaling the foot by 0.6 makes the stalks fan out: for u = 4, a stalk goes from 2.4 at the ground
 * to 4 at the top. The brighter ear covers its upper half.
 */
export const wheat = (x: number, y: number) =>
  card(
    x,
    y,
    0,
    9,
    [-4, -1.4, 1.4, 4]
      .map((u) => stroke(`M${u * 0.6} 0L${u} -9`, '#9c7420', 2.6) + stroke(`M${u * 0.8} -5L${u} -10`, '#f4cf58', 2.6))
      .join(''),
  );
/**
 * One sail is drawn pointing up and repeated at steps of 90 degrees, starting at 20 so that the
 * cross stands askew. The rotation is around 0,0, so the sail has to start there. The hub comes
 * last to hide where the four arms meet.
 */
export const mill = (x: number, y: number, height: number) => [
  round(x, y, 0, 13, 9, height, COLORS.plaster),
  cone(x, y, height, 8, 16, COLORS.red),
  card(x, y + 10, 0, 12, arch(-4, 0, 8, 12, COLORS.beam)),
  card(
    x + 3,
    y + 13,
    height + 2,
    1,
    [20, 110, 200, 290]
      .map(
        (angle) =>
          `<g transform="rotate(${angle})">` +
          stroke('M0 0V-27', COLORS.ink, 3) +
          shape('M0 -6h8v-21h-8Z', COLORS.cloth, 1.2) +
          stroke('M0 -11h8M0 -16h8M0 -21h8M4 -6v-21', COLORS.wood, 0.9) +
          '</g>',
      )
      .join('') + `<circle r="3" fill="${COLORS.gold}" stroke="${COLORS.ink}"/>`,
  ),
];
/**
 * The log lies at 7, just above the bench of height 6, and its length of 28 leaves the bench free
 * at both ends.
 */
export const saw = (x: number, y: number) => [
  box(x, y, 0, 34, 12, 6, COLORS.wood, { make: 'plank' }),
  log(x + 2, y + 4, 7, 28, 3.5),
  card(
    x + 18,
    y + 11,
    4,
    14,
    shape(
      range(16)
        .map((i) => {
          // Alternating radii make eight teeth from sixteen corners, 22.5 degrees apart. The count
          // must stay even, or two corners of equal radius would meet where the outline closes.
          const radius = i % 2 ? 9 : 12.5,
            angle = (i * Math.PI) / 8;
          // The shift of -9 lifts the middle of the blade to the hub. The first corner gives M12.5
          // -9.0 and the second L8.3 -5.6.
          return `${i ? 'L' : 'M'}${(Math.cos(angle) * radius).toFixed(1)} ${(Math.sin(angle) * radius - 9).toFixed(1)}`;
        })
        .join('') + 'Z',
      COLORS.steel,
      1.4,
    ) + `<circle cy="-9" r="2.6" fill="${COLORS.iron}"/>`,
  ),
];
/** A block of rock with traces of chisels, as workers leave it in a quarry. */
export const cut = (x: number, y: number, width: number, depth: number, height: number) => {
  // Marks start 3 below the top edge and run downwards, 7 apart. A length of 30 gives four, at 4,
  // 11, 18 and 25, so the last keeps at least 3 from the edge. Lengths under 7 give no marks.
  const marks = (length: number, color: string) =>
    stroke(
      range(Math.floor(length / 7))
        .map((i) => `M${4 + i * 7} ${3 - height}v${3 + chance(i + length) * height * 0.4}`)
        .join(''),
      color,
      1.1,
    );
  // The left wall extends along x and the right one along y, hence width for one and depth for the
  // other. When both are equal, the two walls pass the same values to chance.
  return box(x, y, 0, width, depth, height, '#dccfb2', {
    left: marks(width, COLORS.dark),
    right: marks(depth, '#857a74'),
  });
};
/** The mouth of a mine, with rails and a cart of ore. */
export const mine = (x: number, y: number, ore: string) => [
  box(x, y, 0, 28, 6, 26, COLORS.beam, {
    left:
      shape('M3 0v-22h22v22Z', '#1f1a22') +
      '<circle cx="14" cy="-11" r="12" fill="url(#glow)"/>' +
      stroke('M1.5 0v-24M26.5 0v-24M-1 -24.5h30', COLORS.wood, 4) +
      '<circle cx="14" cy="-18" r="2" fill="#ffe07a"/>',
  }),
  beams(
    range(5).map((i): Point[] => [
      [x + 5, y + 9 + i * 7, 0],
      [x + 23, y + 9 + i * 7, 0],
    ]),
    COLORS.beam,
    1.6,
  ),
  beams(
    [
      [
        [x + 9, y + 6, 0.5],
        [x + 9, y + 40, 0.5],
      ],
      [
        [x + 19, y + 6, 0.5],
        [x + 19, y + 40, 0.5],
      ],
    ],
    COLORS.iron,
    1.4,
  ),
  box(x + 5, y + 15, 4, 18, 16, 10, COLORS.wood, { make: 'plank' }),
  [
    [10, 20],
    [18, 20],
    [14, 27],
    [19, 28],
  ].map(([left, back]) => rock(x + left, y + back, 5, 7, ore, 13)),
  wheel(x + 9, y + 32, 3.5),
  wheel(x + 19, y + 32, 3.5),
];
/** A wooden tower over a shaft, with the wheel that lifts the ore. */
export const winch = (x: number, y: number) => [
  beams(
    [
      [
        [x, y, 0],
        [x + 8, y + 8, 56],
      ],
      [
        [x + 22, y, 0],
        [x + 12, y + 8, 56],
      ],
      [
        [x, y + 26, 0],
        [x + 8, y + 14, 56],
      ],
      [
        [x + 22, y + 26, 0],
        [x + 12, y + 14, 56],
      ],
      [
        [x + 1, y + 22, 14],
        [x + 21, y + 22, 14],
      ],
      [
        [x + 3, y + 20, 32],
        [x + 19, y + 20, 32],
      ],
    ],
    COLORS.wood,
    3,
  ),
  card(
    x + 10,
    y + 12,
    52,
    14,
    (
      [
        [COLORS.ink, 4.4],
        [COLORS.iron, 2],
      ] as const
    )
      .map(([color, width]) => `<circle cy="-3" r="10" fill="none" stroke="${color}" stroke-width="${width}"/>`)
      .join('') + stroke('M0 -13v20M-10 -3h20M-7 -10l14 14M7 -10l-14 14', COLORS.ink, 1.2),
  ),
];
