import type { Drawing } from '../atlas';
import { INK } from '../draw/ink';

/** Size of a card. Screens stretch its ground and its frame to their own sizes. */
const WIDTH = 216;
const HEIGHT = 300;

/** How precious a card looks. Each rank adds something: silver, then gold, then enamel and jewels, then a crown. */
interface Rank {
  /** Colours of the ground, from its middle to its edge. */
  ground: [middle: string, ring: string, edge: string];
  /** Colours of the metal, from its upper left to its lower right corner. */
  metal: [bright: string, main: string, dark: string];
  /** Width of the metal frame. */
  width: number;
  /** Colour of the line inside the metal, and of the jewels. */
  enamel: string;
  /** Number of rays behind the hero. */
  rays: number;
}

const STEEL: Rank['metal'] = ['#cfd6e0', '#8f98a6', '#555e6c'];
const SILVER: Rank['metal'] = ['#ffffff', '#c3c9d8', '#767e94'];
const GOLD: Rank['metal'] = ['#fff3c4', '#e2ac48', '#8a5a1c'];

/** Ranks by the number of the colour that shows the grade of a hero: 4 is grade A, 7 is grade SSS. */
const RANKS: Rank[] = [
  { ground: ['#8d95a1', '#4d5563', '#1b2029'], metal: STEEL, width: 5, enamel: '#3b424e', rays: 0 },
  { ground: ['#86b894', '#3c6a4b', '#17241d'], metal: STEEL, width: 5, enamel: '#56a36b', rays: 0 },
  { ground: ['#8fb6e6', '#3a629a', '#161f30'], metal: STEEL, width: 6, enamel: '#4f86c9', rays: 0 },
  { ground: ['#c9a3ea', '#6d4498', '#231733'], metal: SILVER, width: 7, enamel: '#8d55bd', rays: 0 },
  { ground: ['#ffdf9e', '#c47a26', '#4a260c'], metal: GOLD, width: 8, enamel: '#b4661c', rays: 12 },
  { ground: ['#ffc59a', '#c2372a', '#460d12'], metal: GOLD, width: 11, enamel: '#c9302a', rays: 18 },
  { ground: ['#fffbe0', '#f0b93f', '#6d1420'], metal: GOLD, width: 13, enamel: '#a3182c', rays: 24 },
];
const rankOf = (quality: number): Rank => RANKS[Math.min(Math.max(quality, 1), RANKS.length) - 1];
/** Qualities of the grades S, SS and SSS. */
const S = 5;
const SS = 6;
const SSS = 7;

/** Rays around a point, alternately wide and narrow. */
function rays(count: number, x: number, y: number, length: number, paint: string): string {
  const step = (2 * Math.PI) / count;
  return Array.from({ length: count }, (_, i) => {
    const angle = i * step + 0.13;
    const half = step * (i % 2 ? 0.14 : 0.27);
    const point = (at: number) => `${(x + length * Math.cos(at)).toFixed(1)} ${(y + length * Math.sin(at)).toFixed(1)}`;
    return `<path d="M${x} ${y}L${point(angle - half)}L${point(angle + half)}Z" fill="${paint}"/>`;
  }).join('');
}

/** A star with four points. */
const sparkle = (x: number, y: number, size: number, opacity = 0.9): string => {
  const waist = size * 0.16;
  return `<path d="M${x} ${y - size}L${x + waist} ${y - waist}L${x + size} ${y}L${x + waist} ${y + waist}L${x} ${y + size}L${x - waist} ${y + waist}L${x - size} ${y}L${x - waist} ${y - waist}Z" fill="#fffbe6" opacity="${opacity}"/>`;
};

/** The ground of a card, behind the hero: a light in the colour of the rank, with rays for the higher ones. */
export function cardGround(quality: number): Drawing {
  const { ground, rays: count } = rankOf(quality);
  const [middle, ring, edge] = ground;
  const [x, y] = [WIDTH / 2, 118];
  const parts = [
    `<defs><radialGradient id="q" gradientUnits="userSpaceOnUse" cx="${x}" cy="${y}" r="205"><stop offset="0" stop-color="${middle}"/><stop offset=".5" stop-color="${ring}"/><stop offset="1" stop-color="${edge}"/></radialGradient>`,
    `<radialGradient id="y" gradientUnits="userSpaceOnUse" cx="${x}" cy="${y}" r="215"><stop offset="0" stop-color="#fff6d2" stop-opacity=".75"/><stop offset="1" stop-color="#fff6d2" stop-opacity="0"/></radialGradient>`,
    `<clipPath id="k"><rect width="${WIDTH}" height="${HEIGHT}" rx="14"/></clipPath></defs><g clip-path="url(#k)"><rect width="${WIDTH}" height="${HEIGHT}" fill="url(#q)"/>`,
    count ? rays(count, x, y, 260, 'url(#y)') : '',
  ];
  // A ring of light behind the head.
  if (quality >= SS)
    parts.push(
      `<circle cx="${x}" cy="${y}" r="84" fill="none" stroke="#ffe9a8" stroke-width="3" opacity=".8"/><circle cx="${x}" cy="${y}" r="92" fill="none" stroke="#ffe9a8" stroke-width="1.2" opacity=".7"/>`,
    );
  if (quality >= SSS)
    parts.push(
      sparkle(34, 62, 11),
      sparkle(184, 44, 8),
      sparkle(190, 176, 12),
      sparkle(26, 190, 8),
      sparkle(58, 28, 6, 0.7),
    );
  return { name: '', width: WIDTH, height: HEIGHT, body: `${parts.join('')}</g>` };
}

/** A jewel in a setting of gold. */
const jewel = (x: number, y: number, size: number, color: string): string =>
  `<path d="M${x} ${y - size}L${x + size} ${y}L${x} ${y + size}L${x - size} ${y}Z" fill="url(#m)" stroke="${INK}" stroke-width="1.6"/>` +
  `<path d="M${x} ${y - size * 0.58}L${x + size * 0.58} ${y}L${x} ${y + size * 0.58}L${x - size * 0.58} ${y}Z" fill="${color}"/>` +
  `<path d="M${x} ${y - size * 0.58}L${x} ${y}L${x - size * 0.58} ${y}Z" fill="#fff" opacity=".5"/>`;

/** A metal corner with a scroll on each side, for the upper left corner of a card. */
const cornerPiece = (size: number): string =>
  `<path d="M2 ${size}V12Q2 2 12 2H${size}Q${size - 3} 13 ${size * 0.62} 13Q${size * 0.55} 25 ${size * 0.36} ${size * 0.36}Q25 ${size * 0.55} 13 ${size * 0.62}Q13 ${size - 3} 2 ${size}Z" fill="url(#m)" stroke="${INK}" stroke-width="1.6" stroke-linejoin="round"/>`;

/** Repeats a drawing for the upper left corner at all four corners. */
const atCorners = (drawing: string): string =>
  [
    '',
    `translate(${WIDTH} 0) scale(-1 1)`,
    `translate(0 ${HEIGHT}) scale(1 -1)`,
    `translate(${WIDTH} ${HEIGHT}) scale(-1 -1)`,
  ]
    .map((place) => `<g transform="${place}">${drawing}</g>`)
    .join('');

/** The frame of a card: from a plain line of steel to gold with jewels. */
export function cardFrame(quality: number): Drawing {
  const { metal, width, enamel } = rankOf(quality);
  const [bright, main, dark] = metal;
  const line = (inset: number, lineWidth: number, paint: string, more = '') =>
    `<rect x="${inset}" y="${inset}" width="${WIDTH - 2 * inset}" height="${HEIGHT - 2 * inset}" rx="${Math.max(14 - inset, 4)}" fill="none" stroke="${paint}" stroke-width="${lineWidth}"${more}/>`;
  const parts = [
    `<defs><linearGradient id="m" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="${WIDTH}" y2="${HEIGHT}"><stop offset="0" stop-color="${bright}"/><stop offset=".22" stop-color="${main}"/><stop offset=".42" stop-color="${bright}"/><stop offset=".62" stop-color="${main}"/><stop offset="1" stop-color="${dark}"/></linearGradient></defs>`,
    line(1 + width / 2, width + 2, INK),
    line(1 + width / 2, width - 1, 'url(#m)'),
    // The coloured line inside the metal.
    line(width + 2.5, 2.5, enamel),
    line(width + 4.4, 1.2, INK, ' stroke-opacity=".6"'),
  ];
  if (quality >= SS) parts.push(line(1 + width / 2, 3, enamel));
  if (quality >= S) parts.push(atCorners(cornerPiece(quality >= SS ? 44 : 30)));
  if (quality === S) parts.push(atCorners(`<circle cx="11" cy="11" r="3.6" fill="${enamel}" stroke="${INK}"/>`));
  if (quality >= SS) parts.push(atCorners(jewel(15, 15, 10, enamel)));
  if (quality === SS) parts.push(jewel(WIDTH / 2, 9, 11, enamel), jewel(WIDTH / 2, HEIGHT - 9, 11, enamel));
  if (quality >= SSS) parts.push(crown(WIDTH / 2, 22, enamel), jewel(WIDTH / 2, HEIGHT - 10, 13, enamel));
  return { name: '', width: WIDTH, height: HEIGHT, body: parts.join('') };
}

/** A crown whose lower edge has its middle at this point. */
const crown = (x: number, y: number, color: string): string =>
  `<g transform="translate(${x} ${y})"><path d="M-30 0L-34 -17L-19 -8L-10 -20L0 -9L10 -20L19 -8L34 -17L30 0Q0 7 -30 0Z" fill="url(#m)" stroke="${INK}" stroke-width="1.8" stroke-linejoin="round"/>${[-18, 0, 18].map((at) => `<circle cx="${at}" cy="-3" r="3.2" fill="${color}" stroke="${INK}" stroke-width=".8"/>`).join('')}</g>`;
