/**
 * Defines small animations as functions from a time to SVG markup, collected by name in `CLIPS`.
 * `draw` keeps no state between calls, so frames can be drawn in any order. Many clips use whole
 * waves or a remainder of 1, which makes the end join the start, while others, such as `burst` and
 * `clouds`, run once and fade out. `coin`, `goods` and `die` hold the drawing that several entries
 * or frames share. The gradients have fixed ids that differ from clip to clip, and must stay
 * different if drawings of several clips share a document.
 */
interface Clip {
  frames: number;
  interval: number;
  /**
   * Returns the whole content of one frame, without an `svg` element around it. An empty string is
   * a valid frame, as in `burst`.
   */
  draw(t: number): string;
}

/**
 * The circles of `log` repeat this value as plain text, so a new colour has to be entered there
 * too.
 */
const INK = '#2a2023';
const outlined = (d: string, fill: string) =>
  `<path d="${d}" fill="${fill}" stroke="${INK}" stroke-width="5" stroke-linejoin="round"/>`;

/** A coin that turns around its vertical axis. */
const coin = (metal: string, bright: string): Clip => ({
  frames: 8,
  interval: 60,
  // One clip is half a turn, which is enough to loop because both sides look the same.
  draw: (t) => {
    // The absolute value keeps the coin from being mirrored. At t = 0.5 the cosine is 0, and the
    // minimum of 0.16 leaves a thin edge visible instead of nothing.
    const wide = Math.max(0.16, Math.abs(Math.cos(t * Math.PI)));
    return `<g transform="translate(50 50) scale(${wide} 1)"><circle r="38" fill="${metal}" stroke="${INK}" stroke-width="6"/><circle r="26" fill="${bright}" opacity=".75"/><path d="M-16 10V-10L-7 -2L0 -14L7 -2L16 -10V10Z" fill="${metal}" stroke="${INK}" stroke-width="3"/></g>`;
  },
});

/** A thing that sways while it flies. */
const goods = (drawing: string): Clip => ({
  frames: 8,
  interval: 70,
  // One full sine wave: upright at t = 0, 14 degrees one way at 0.25 and the other way at 0.75, so
  // the loop has no jump.
  draw: (t) => `<g transform="rotate(${14 * Math.sin(t * 2 * Math.PI)} 50 50)">${drawing}</g>`,
});

/** Places of the pips on a die's face with 1 to 6 pips, in steps from its middle. */
const PIPS = [
  [[0, 0]],
  [
    [-1, -1],
    [1, 1],
  ],
  [
    [-1, -1],
    [0, 0],
    [1, 1],
  ],
  [
    [-1, -1],
    [1, -1],
    [-1, 1],
    [1, 1],
  ],
  [
    [-1, -1],
    [1, -1],
    [0, 0],
    [-1, 1],
    [1, 1],
  ],
  [
    [-1, -1],
    [1, -1],
    [-1, 0],
    [1, 0],
    [-1, 1],
    [1, 1],
  ],
];

/** A die with its face `pips`, turned by `angle` degrees around its middle. */
const die = (pips: number, angle: number, y: number): string =>
  `<g transform="translate(50 ${y}) rotate(${angle})"><rect x="-29" y="-29" width="58" height="58" rx="12" fill="#f6edd6" stroke="${INK}" stroke-width="6"/>${PIPS[
    pips - 1
  ]
    .map(([column, row]) => `<circle cx="${16 * column}" cy="${16 * row}" r="6" fill="#a8382a"/>`)
    .join('')}</g>`;

/** Small animations by name. `draw(t)` draws the frame at time t, from 0 to 1, in a square of 100. */
export const CLIPS: Record<string, Clip> = {
  coin: coin('#c3cdd9', '#eef3f8'),
  gold: coin('#eab642', '#ffe28a'),
  sheaf: goods(
    `<path d="M50 92L50 30M50 92L30 34M50 92L70 34" stroke="#8a6a28" stroke-width="6" stroke-linecap="round"/>${[
      [50, 24, 0],
      [27, 30, -22],
      [73, 30, 22],
    ]
      .map(
        ([x, y, turn]) =>
          `<g transform="translate(${x} ${y}) rotate(${turn})">${outlined('M0 -22C12 -10 12 12 0 26C-12 12 -12 -10 0 -22Z', '#f0c552')}</g>`,
      )
      .join('')}${outlined('M34 60H66L62 72H38Z', '#ba4a3b')}`,
  ),
  log: goods(
    outlined('M28 24H84V50H28Z', '#b08150') +
      outlined('M14 52H72V78H14Z', '#b08150') +
      '<circle cx="28" cy="37" r="13" fill="#eac68c" stroke="#2a2023" stroke-width="5"/><circle cx="16" cy="65" r="13" fill="#eac68c" stroke="#2a2023" stroke-width="5"/><circle cx="16" cy="65" r="5" fill="#b08150"/><circle cx="28" cy="37" r="5" fill="#b08150"/>',
  ),
  block: goods(
    outlined('M50 12L88 32L50 52L12 32Z', '#e6dfcc') +
      outlined('M12 32L50 52V92L12 70Z', '#c3baa2') +
      outlined('M88 32L50 52V92L88 70Z', '#9c937e'),
  ),
  /** A grazing sheep. */
  sheep: {
    frames: 10,
    interval: 240,
    draw: (t) => {
      // The head is lowered by 7 to 13 in the first 6 of 10 frames, where the fast sine makes it
      // nibble. In the other 4 it is raised.
      const down = t < 0.6 ? 10 + 3 * Math.sin(t * 20) : 0;
      return `<ellipse cx="54" cy="86" rx="36" ry="9" fill="${INK}" opacity=".22"/><path d="M38 66V84M48 70V86M64 70V86M72 66V84" stroke="${INK}" stroke-width="6" stroke-linecap="round"/>${outlined('M30 58C22 44 32 32 42 36C48 26 62 26 68 34C80 30 90 44 82 54C86 66 74 74 66 70C58 78 46 76 42 70C34 72 28 66 30 58Z', '#f4ecd8')}<g transform="translate(0 ${down})">${outlined('M34 40C24 34 12 42 14 54C18 62 30 60 36 52Z', '#5a4a44')}</g>`;
    },
  },
  bird: {
    frames: 8,
    interval: 80,
    draw: (t) => {
      // The wing tips move between 28 and 72. The points that bend the wings follow by a half or a
      // third of `up`, and the body in the middle stays in place.
      const up = 22 * Math.cos(t * 2 * Math.PI);
      return `<path d="M8 ${50 - up}Q32 ${42 - up / 2} 50 54Q68 ${42 - up / 2} 92 ${50 - up}Q68 ${56 - up / 3} 50 64Q32 ${56 - up / 3} 8 ${50 - up}Z" fill="#f6f1e4" stroke="${INK}" stroke-width="4" stroke-linejoin="round"/>`;
    },
  },
  ingot: goods(outlined('M26 34H80L92 70H10Z', '#8d9db2') + outlined('M26 34H80L74 48H30Z', '#c3cfdc')),
  spin: {
    frames: 16,
    interval: 50,
    // Each of the 16 frames turns the bright quarter by 22.5 degrees, and a full turn closes the
    // loop.
    draw: (t) =>
      `<g transform="rotate(${t * 360} 50 50)"><circle cx="50" cy="50" r="38" fill="none" stroke="#3b475c" stroke-width="8" opacity=".6"/><path d="M50 12 A38 38 0 0 1 88 50" fill="none" stroke="#ffe0a0" stroke-width="8" stroke-linecap="round"/></g>`,
  },
  /** A die that rolls for 12 frames. Each of the last 6 frames shows one of its faces. */
  die: {
    frames: 18,
    interval: 50,
    draw: (t) => {
      // Turns the time back into a frame number. Rounding removes the small errors of fractions,
      // and 18 must equal `frames`.
      const frame = Math.round(t * 18);
      const isRolling = frame < 12;
      // Frames 12 to 17 show the faces 1 to 6. `t` has to stay below 1, because frame 18 would ask
      // for a face that `PIPS` lacks.
      if (!isRolling) return die(frame - 11, 0, 52);
      // Two hops in 12 frames: on the ground at frames 0 and 6, and 14 high at 3 and 9.
      const height = 14 * Math.abs(Math.sin((frame / 12) * 2 * Math.PI));
      // Steps of 5 modulo 6 show 1, 6, 5, 4, 3, 2, so two rolling frames in a row never have the
      // same face.
      return die(((frame * 5) % 6) + 1, frame * 60 + 30, 54 - height);
    },
  },
  pulse: {
    frames: 12,
    interval: 70,
    draw: (t) => {
      // Runs from 1 down to 0 at half time and back, so the frame is widest and brightest where
      // the loop restarts.
      const a = 0.5 + 0.5 * Math.cos(t * 2 * Math.PI);
      return `<rect x="5" y="5" width="90" height="90" rx="12" fill="none" stroke="#ffe2a0" stroke-width="${3 + 4 * a}" opacity="${0.35 + 0.6 * a}"/>`;
    },
  },
  glint: {
    frames: 16,
    interval: 60,
    draw: (t) => {
      // `pathLength` makes the outline 100 long, so `length` is a percentage. Dash and gap add up
      // to 100, which gives exactly one dash, and a `from` above 1 simply goes round again.
      const round = (from: number, length: number, width: number, alpha: number) =>
        `<rect x="4" y="4" width="92" height="92" rx="11" fill="none" stroke="#fff3cf" stroke-width="${width}" stroke-linecap="round" pathLength="100" stroke-dasharray="${length} ${100 - length}" stroke-dashoffset="${-from * 100}" opacity="${alpha}"/>`;
      // Two glints run half an outline apart. In each, the thick dash covers 6 to 16 of the thin
      // one's 0 to 22, so it sits in its middle.
      return `<rect x="4" y="4" width="92" height="92" rx="11" fill="none" stroke="#ffb24a" stroke-width="4" opacity=".45"/>${round(t, 22, 4, 0.9)}${round(t + 0.06, 10, 7, 0.8)}${round(t + 0.5, 22, 4, 0.9)}${round(t + 0.56, 10, 7, 0.8)}`;
    },
  },
  /** The last frame is empty, so that nothing stays on the screen when the clip stops there. */
  burst: {
    frames: 14,
    interval: 50,
    // With 14 frames, the last one is at 13/14, about 0.93, and is empty. The one before, at 0.86,
    // is still drawn.
    draw: (t) =>
      t > 0.9
        ? ''
        : Array.from({ length: 12 }, (_, i) => {
            const angle = (i / 12) * 2 * Math.PI;
            const from = 10 + 34 * t;
            // The ray is 15 long at first and gets shorter on its way out. The limit of 49 keeps
            // its end inside the square, whose edge is 50 from the middle.
            const to = Math.min(from + 12 * (1 - t) + 3, 49);
            return `<line x1="${50 + from * Math.cos(angle)}" y1="${50 + from * Math.sin(angle)}" x2="${50 + to * Math.cos(angle)}" y2="${50 + to * Math.sin(angle)}" stroke="#ffdf94" stroke-width="${4 * (1 - t) + 0.5}" stroke-linecap="round" opacity="${1 - t * 0.8}"/>`;
          }).join('') +
          `<defs><radialGradient id="l"><stop offset="0" stop-color="#fff1c8"/><stop offset="1" stop-color="#ffc765" stop-opacity="0"/></radialGradient></defs><circle cx="50" cy="50" r="${12 + 36 * t}" fill="url(#l)" opacity="${0.8 * (1 - t)}"/>`,
  },
  rise: {
    frames: 14,
    interval: 60,
    draw: (t) =>
      Array.from({ length: 7 }, (_, i) => {
        // The dots are a seventh of a round apart. The remainder sends a dot that reaches the top
        // back to the bottom.
        const at = (t + i / 7) % 1;
        // The opacity is 0 at both ends of the way, which hides the jump from the top to the
        // bottom.
        return `<circle cx="${14 + i * 12}" cy="${92 - at * 80}" r="${3.4 * (1 - at) + 0.8}" fill="#ffe2a0" opacity="${Math.sin(at * Math.PI)}"/>`;
      }).join(''),
  },
  ripple: {
    frames: 24,
    interval: 50,
    draw: (t) =>
      [0, 0.5]
        .map((start) => {
          // The second ring is half a round behind the first. A ring has faded out by the time it
          // starts again at radius 8.
          const at = (t + start) % 1;
          return `<circle cx="50" cy="50" r="${8 + 38 * at}" fill="none" stroke="#ffe2a0" stroke-width="${5 * (1 - at) + 1}" opacity="${1 - at}"/>`;
        })
        .join(''),
  },
  press: {
    frames: 20,
    interval: 30,
    // The dash covers `t` of the ring, a quarter at t = 0.25. A circle's outline starts at the
    // right, so the turn by -90 degrees makes it fill from the top.
    draw: (t) =>
      `<circle cx="50" cy="50" r="40" fill="none" stroke="#12161d" stroke-width="9" opacity=".5"/><circle cx="50" cy="50" r="40" fill="none" stroke="#ffe2a0" stroke-width="7" stroke-linecap="round" pathLength="100" stroke-dasharray="${100 * t} 100" transform="rotate(-90 50 50)"/>`,
  },
  finger: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      // Goes from 0 to 12 at half time and back to 0.
      const push = Math.abs(Math.sin(t * Math.PI)) * 12;
      // The ring is outside the moving group, so it stays in place while the finger moves. It
      // tightens from 16 to 4 and appears as the finger goes in.
      return `<g transform="translate(${push} ${push})"><path d="M30 22 l22 46 7-17 17-7z" fill="#fff1cf" stroke="#7a4d12" stroke-width="4" stroke-linejoin="round"/></g><circle cx="28" cy="20" r="${16 - push}" fill="none" stroke="#ffe2a0" stroke-width="3" opacity="${push / 12}"/>`;
    },
  },
  dust: {
    frames: 14,
    interval: 70,
    // The hammer comes after the dust to lie over it. The absolute value of the sine gives two
    // blows in a clip, with a sharp turn at -30 degrees and a soft one at 30.
    draw: (t) =>
      Array.from({ length: 9 }, (_, i) => {
        const at = (t + i / 9) % 1;
        // -1, 0 or 1: puffs drift left, rise straight or drift right. The three puffs of one side
        // are a third of a round apart.
        const side = (i % 3) - 1;
        return `<circle cx="${50 + side * (14 + at * 26)}" cy="${84 - at * 34}" r="${4 + at * 9}" fill="#d9c8a0" opacity="${0.5 * Math.sin(at * Math.PI)}"/>`;
      }).join('') +
      `<g transform="translate(50 52) rotate(${-30 + 60 * Math.abs(Math.sin(t * Math.PI * 2))}) scale(.8)" stroke="${INK}" stroke-width="2.5" stroke-linejoin="round"><path d="M-2.6 -14H2.6V18H-2.6Z" fill="#a8713c"/><path d="M-12 -22H9L14 -15L9 -9H-12Z" fill="#7f8b9c"/></g>`,
  },
  /** A cloud of dust with sparks, in which somebody fights. */
  brawl: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      const puffs = Array.from({ length: 11 }, (_, i) => {
        const angle = (i / 11) * 2 * Math.PI;
        // The shift of 0.37 for each puff keeps neighbours from swelling together, and the full
        // wave still closes the loop.
        const swell = Math.sin((t + i * 0.37) * 2 * Math.PI);
        const far = 25 + 4 * swell;
        return { x: 50 + far * 1.15 * Math.cos(angle), y: 40 + far * 0.8 * Math.sin(angle), r: 13 + 3 * swell };
      });
      // Draws the whole cloud in one colour. The ellipse fills the middle that the ring of puffs
      // surrounds.
      const drawPuffs = (grow: number, fill: string) =>
        puffs.map(({ x, y, r }) => `<circle cx="${x}" cy="${y}" r="${r + grow}" fill="${fill}"/>`).join('') +
        `<ellipse cx="50" cy="40" rx="${30 + grow}" ry="${22 + grow}" fill="${fill}"/>`;
      const sparks = [0, 1, 2].map((i) => {
        // A spark flares up twice in a clip, and the three are a third of a flare apart.
        const at = (t * 2 + i / 3) % 1;
        // The second half of the clip adds 1.3 half turns, so the sparks appear in other places
        // than in the first half.
        const angle = (i * 2.4 + (t < 0.5 ? 0 : 1.3)) * Math.PI;
        const place = `${50 + 24 * Math.cos(angle)} ${36 + 16 * Math.sin(angle)}`;
        const size = Math.sin(at * Math.PI);
        return `<path transform="translate(${place}) scale(${size})" d="M0 -17L4 -5L15 -8L7 2L13 12L2 7L-6 16L-5 4L-16 2L-6 -4Z" fill="#ffe08a" stroke="${INK}" stroke-width="2.5" stroke-linejoin="round"/>`;
      });
      // The larger cloud in ink must be complete before the light one covers it. That leaves an
      // outline around the cloud as a whole and no lines between its puffs.
      return drawPuffs(2.5, INK) + drawPuffs(0, '#d9c8a0') + sparks.join('');
    },
  },
  /** The weapons of two people meet: sparks at each blow, and dust at their feet. */
  clash: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      const dust = Array.from({ length: 10 }, (_, i) => {
        const at = (t + i / 10) % 1;
        // Odd puffs drift to the right and even ones to the left.
        const side = i % 2 ? 1 : -1;
        const place = `cx="${50 + side * (6 + 36 * at)}" cy="${86 - 8 * at - (i % 3) * 3}"`;
        return `<circle ${place} r="${4 + 6 * at}" fill="#ecd9b0" opacity="${0.85 * Math.sin(at * Math.PI)}"/>`;
      });
      // Two blows in each round. Between them, the star shrinks to a glow.
      const sinceBlow = (t * 2) % 1;
      // Largest at the blow, 0.76, and down to about 0.49 in the last frame before the next one.
      const size = 0.76 - 0.32 * sinceBlow;
      // Star and sparks share this turn, which makes the second blow look different from the
      // first.
      const turn = t < 0.5 ? 0 : 24;
      const sparks = Array.from({ length: 9 }, (_, i) => {
        // The sparks fly outwards from 11 towards 26, while their length shrinks from 10 towards
        // 2.
        const from = 11 + 15 * sinceBlow;
        const to = from + 8 * (1 - sinceBlow) + 2;
        return `<path transform="rotate(${40 * i + turn})" d="M${from} 0H${to}" stroke="#ffd35c" stroke-width="${2.8 - 1.6 * sinceBlow}" stroke-linecap="round"/>`;
      });
      const star = 'M0 -21L5 -7L18 -12L9 -1L20 8L6 7L2 21L-4 8L-18 12L-9 1L-20 -8L-6 -7Z';
      // Drawn from back to front: dust, glow, sparks, star and its bright core.
      return `<defs><radialGradient id="g"><stop offset="0" stop-color="#fff3c4" stop-opacity=".9"/><stop offset=".5" stop-color="#ffb93c" stop-opacity=".35"/><stop offset="1" stop-color="#ff8a1e" stop-opacity="0"/></radialGradient></defs>${dust.join('')}<g transform="translate(50 50)"><circle r="22" fill="url(#g)"/>${sparks.join('')}<path transform="rotate(${turn}) scale(${size})" d="${star}" fill="#ffe08a" stroke="${INK}" stroke-width="3" stroke-linejoin="round"/><circle r="${6 * size}" fill="#fffbe8"/></g>`;
    },
  },
  /** Fire on a roof. */
  flames: {
    frames: 10,
    interval: 80,
    draw: (t) => {
      // Path of one flame. Its foot stays at 92, and `sway` moves only the tip and the points near
      // it.
      const tongue = (x: number, height: number, width: number, phase: number) => {
        const sway = 5 * Math.sin((t + phase) * 2 * Math.PI);
        // The flame reaches 72 to 100 percent of `height`: 57.6 to 80 for the middle one. It
        // flickers twice in a clip, a whole number, so the loop closes.
        const top = 92 - height * (0.86 + 0.14 * Math.sin((t * 2 + phase) * 2 * Math.PI));
        return `M${x - width} 92C${x - width * 1.3} ${92 - height * 0.4} ${x - width * 0.2 + sway} ${92 - height * 0.5} ${x + sway} ${top}C${x + width * 0.5 + sway} ${92 - height * 0.55} ${x + width * 1.3} ${92 - height * 0.4} ${x + width} 92Z`;
      };
      // `share` scales height and width but not place or phase, so the layers move in step and
      // stay nested.
      const tongues = (share: number) =>
        [
          [30, 48, 13, 0.1],
          [70, 54, 13, 0.6],
          [50, 80, 17, 0.35],
        ]
          .map(([x, height, width, phase]) => tongue(x, height * share, width * share, phase))
          .join('');
      // The layers must go from the largest to the smallest, or the red one would hide the yellow
      // ones.
      return `<defs><radialGradient id="f"><stop offset="0" stop-color="#ffb347" stop-opacity=".6"/><stop offset="1" stop-color="#ff7a1e" stop-opacity="0"/></radialGradient></defs><circle cx="50" cy="62" r="50" fill="url(#f)"/><path d="${tongues(1)}" fill="#e8562a" stroke="${INK}" stroke-width="3.4" stroke-linejoin="round"/><path d="${tongues(0.92)}" fill="#f2702c"/><path d="${tongues(0.62)}" fill="#ffc247"/><path d="${tongues(0.34)}" fill="#fff0b0"/>`;
    },
  },
  /** Smoke that rises and drifts to the right. */
  smoke: {
    frames: 16,
    interval: 110,
    draw: (t) => {
      // Puffs that are further on their way are higher and larger. Sorting puts them first, so the
      // young ones are drawn over them.
      const puffs = Array.from({ length: 11 }, (_, i) => {
        const at = (t + i / 11) % 1;
        return {
          at,
          x: 26 + 44 * at ** 1.4 + 4 * Math.sin(i * 2.4),
          y: 92 - 76 * at,
          radius: 5 + 11 * at,
        };
      }).sort((a, b) => b.at - a.at);
      return puffs
        .map(({ at, x, y, radius }) => {
          // Fades in during the first sixth of the way and out from about 0.62 on. It is 0 at both
          // ends, which hides the return to the bottom.
          const opacity = Math.min(1, 6 * at) * Math.min(1, 2.6 * (1 - at));
          // The opacity is on the group, so that the dark circle does not shine through the
          // lighter one on it.
          return `<g opacity="${opacity}"><circle cx="${x}" cy="${y}" r="${radius}" fill="#4d454f"/><circle cx="${x - radius * 0.2}" cy="${y - radius * 0.22}" r="${radius * 0.72}" fill="#6f656c"/></g>`;
        })
        .join('');
    },
  },
  beam: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      // Opens the beam until half time and closes it again. The ring at its foot uses `t` itself,
      // so it spreads once and fades.
      const high = Math.sin(t * Math.PI);
      return (
        `<defs><linearGradient id="b" x2="0" y2="1"><stop offset="0" stop-color="#bfe2ff" stop-opacity="0"/><stop offset=".7" stop-color="#bfe2ff" stop-opacity=".85"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient></defs>` +
        `<path d="M${50 - 20 * high - 2} 2 H${50 + 20 * high + 2} L${52 + 12 * high} 92 H${48 - 12 * high}Z" fill="url(#b)" opacity="${0.2 + 0.8 * high}"/><ellipse cx="50" cy="90" rx="${10 + 34 * t}" ry="${3 + 6 * t}" fill="none" stroke="#e6f4ff" stroke-width="2" opacity="${1 - t}"/>`
      );
    },
  },
  /** A cloud that spreads from the middle and dissolves. */
  clouds: {
    frames: 14,
    interval: 70,
    draw: (t) => {
      // Fast at first and slow at the end: at t = 0.5 the cloud has done 0.75 of its way.
      const spread = 1 - (1 - t) ** 2;
      const puffs = Array.from({ length: 30 }, (_, i) => {
        // 2.4 radians between two puffs distribute them evenly.
        const angle = 2.4 * i;
        // The remainders vary the distance from puff to puff, so the edge is uneven: 4 to 12 at
        // the start and 20 to 36 at the end.
        const distance = 4 + (i % 5) * 2 + (16 + (i % 3) * 4) * spread;
        const radius = (9 + (i % 4) * 1.6) * (0.8 + 0.5 * spread);
        // The cloud is wider than high. Sorting by `y` draws lower puffs over upper ones.
        return { x: 50 + 1.1 * distance * Math.cos(angle), y: 50 + 0.75 * distance * Math.sin(angle), radius };
      }).sort((a, b) => a.y - b.y);
      const drawing = puffs.map(({ x, y, radius }) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="url(#p)"/>`);
      // The opacity starts at 0.5. The first factor is full from t = 0.125 on, and the second
      // takes the cloud to 0 at the end.
      return `<defs><radialGradient id="p" cx=".42" cy=".36" r=".64"><stop offset="0" stop-color="#fffaee"/><stop offset=".5" stop-color="#efecea" stop-opacity=".9"/><stop offset="1" stop-color="#c2c3d4" stop-opacity="0"/></radialGradient></defs><g opacity="${Math.min(1, 0.5 + 4 * t) * (1 - t) ** 0.9}">${drawing.join('')}</g>`;
    },
  },
};
