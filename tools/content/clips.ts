/** Small generated animations: each draws frame t (0 to 1) in a square of 100. */
export const CLIPS: Record<string, { frames: number; interval: number; draw(t: number): string }> = {
  spin: {
    frames: 16,
    interval: 50,
    draw: (t) =>
      `<g transform="rotate(${t * 360} 50 50)"><circle cx="50" cy="50" r="38" fill="none" stroke="#3b475c" stroke-width="8" opacity=".6"/><path d="M50 12 A38 38 0 0 1 88 50" fill="none" stroke="#ffe0a0" stroke-width="8" stroke-linecap="round"/></g>`,
  },
  pulse: {
    frames: 12,
    interval: 70,
    draw: (t) => {
      const a = 0.5 + 0.5 * Math.cos(t * 2 * Math.PI);
      return `<rect x="5" y="5" width="90" height="90" rx="12" fill="none" stroke="#ffe2a0" stroke-width="${3 + 4 * a}" opacity="${0.35 + 0.6 * a}"/>`;
    },
  },
  glint: {
    frames: 16,
    interval: 60,
    draw: (t) => {
      const round = (from: number, length: number, width: number, alpha: number) =>
        `<rect x="4" y="4" width="92" height="92" rx="11" fill="none" stroke="#fff3cf" stroke-width="${width}" stroke-linecap="round" pathLength="100" stroke-dasharray="${length} ${100 - length}" stroke-dashoffset="${-from * 100}" opacity="${alpha}"/>`;
      return `<rect x="4" y="4" width="92" height="92" rx="11" fill="none" stroke="#ffb24a" stroke-width="4" opacity=".45"/>${round(t, 22, 4, 0.9)}${round(t + 0.06, 10, 7, 0.8)}${round(t + 0.5, 22, 4, 0.9)}${round(t + 0.56, 10, 7, 0.8)}`;
    },
  },
  burst: {
    frames: 14,
    interval: 50,
    draw: (t) =>
      Array.from({ length: 12 }, (_, i) => {
        const angle = (i / 12) * 2 * Math.PI;
        const from = 10 + 34 * t;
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
        const at = (t + i / 7) % 1;
        return `<circle cx="${14 + i * 12}" cy="${92 - at * 80}" r="${3.4 * (1 - at) + 0.8}" fill="#ffe2a0" opacity="${Math.sin(at * Math.PI)}"/>`;
      }).join(''),
  },
  ripple: {
    frames: 24,
    interval: 50,
    draw: (t) =>
      [0, 0.5]
        .map((start) => {
          const at = (t + start) % 1;
          return `<circle cx="50" cy="50" r="${8 + 38 * at}" fill="none" stroke="#ffe2a0" stroke-width="${5 * (1 - at) + 1}" opacity="${1 - at}"/>`;
        })
        .join(''),
  },
  press: {
    frames: 20,
    interval: 30,
    draw: (t) =>
      `<circle cx="50" cy="50" r="40" fill="none" stroke="#12161d" stroke-width="9" opacity=".5"/><circle cx="50" cy="50" r="40" fill="none" stroke="#ffe2a0" stroke-width="7" stroke-linecap="round" pathLength="100" stroke-dasharray="${100 * t} 100" transform="rotate(-90 50 50)"/>`,
  },
  finger: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      const push = Math.abs(Math.sin(t * Math.PI)) * 12;
      return `<g transform="translate(${push} ${push})"><path d="M30 22 l22 46 7-17 17-7z" fill="#fff1cf" stroke="#7a4d12" stroke-width="4" stroke-linejoin="round"/></g><circle cx="28" cy="20" r="${16 - push}" fill="none" stroke="#ffe2a0" stroke-width="3" opacity="${push / 12}"/>`;
    },
  },
  dust: {
    frames: 14,
    interval: 70,
    draw: (t) =>
      Array.from({ length: 9 }, (_, i) => {
        const at = (t + i / 9) % 1;
        const side = (i % 3) - 1;
        return `<circle cx="${50 + side * (14 + at * 26)}" cy="${84 - at * 34}" r="${4 + at * 9}" fill="#d9c8a0" opacity="${0.5 * Math.sin(at * Math.PI)}"/>`;
      }).join('') +
      `<g transform="translate(50 46) rotate(${-38 + 56 * Math.abs(Math.sin(t * Math.PI * 2))})"><rect x="-2.5" y="-4" width="5" height="30" rx="2" fill="#8b5d2b"/><path d="M-14 -12 H14 V0 H-14Z" fill="#e8edf5" stroke="#55617a" stroke-width="1.5"/></g>`,
  },
  beam: {
    frames: 12,
    interval: 60,
    draw: (t) => {
      const high = Math.sin(t * Math.PI);
      return (
        `<defs><linearGradient id="b" x2="0" y2="1"><stop offset="0" stop-color="#bfe2ff" stop-opacity="0"/><stop offset=".7" stop-color="#bfe2ff" stop-opacity=".85"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient></defs>` +
        `<path d="M${50 - 20 * high - 2} 2 H${50 + 20 * high + 2} L${52 + 12 * high} 92 H${48 - 12 * high}Z" fill="url(#b)" opacity="${0.2 + 0.8 * high}"/><ellipse cx="50" cy="90" rx="${10 + 34 * t}" ry="${3 + 6 * t}" fill="none" stroke="#e6f4ff" stroke-width="2" opacity="${1 - t}"/>`
      );
    },
  },
  clouds: {
    frames: 14,
    interval: 70,
    draw: (t) =>
      Array.from({ length: 12 }, (_, i) => {
        const angle = (i / 12) * 2 * Math.PI;
        const far = 12 + 32 * t;
        return `<ellipse cx="${50 + Math.cos(angle) * far * 1.1}" cy="${50 + Math.sin(angle) * far * 0.7}" rx="${15 - 4 * t}" ry="${10 - 3 * t}" fill="#f4efe2" opacity="${0.85 * (1 - t)}"/>`;
      }).join(''),
  },
};
