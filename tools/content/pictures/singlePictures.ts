import type { Drawing } from '../atlas';
import { mix, SIDES } from '../draw/ink';
import { drawItem } from '../items/icons';
import { figureOf } from '../people/portraits';
import { drawPlace } from '../places/drawPlace';
import { halo, HALO_RANKS } from '../skins/halos';

const WIDE = 1334;
const GOLD = '#e3bb6a';
const DARK_GOLD = '#6d4a1c';
const PAPER = '#efe3c8';

const placePicture = (name: string): Drawing => ({ name: '', width: WIDE, height: 750, body: drawPlace(name) });

const placeAt = ({ body }: Drawing, x: number, y: number): string => `<g transform="translate(${x} ${y})">${body}</g>`;

/** The place of the hero whom the cloth presents, in pixels and as a share of the width. */
const HERO_X = 385;
const HERO_SHARE = 0.29;

/** Gold lozenges that repeat in both directions. */
const LOZENGES = `<pattern id="lozenges" width="64" height="90" patternUnits="userSpaceOnUse"><path d="M32 0 64 45 32 90 0 45Z" fill="none" stroke="${GOLD}" stroke-width="1.5"/><path d="M32 37 38 45 32 53 26 45Z" fill="${GOLD}"/></pattern>`;

/** Cloth with woven lozenges, brightest at the left, where the presented hero stands. */
function patternedCloth(color: string): Drawing {
  const height = 450;
  const bright = mix(color, '#fff1d0', 0.3);
  const dark = mix(color, '#0b0f15', 0.62);
  const shades = `<linearGradient id="cloth"><stop offset="0" stop-color="${dark}"/><stop offset="${HERO_SHARE}" stop-color="${color}"/><stop offset=".7" stop-color="${dark}"/><stop offset="1" stop-color="${dark}"/></linearGradient>`;
  const light = `<radialGradient id="light" gradientUnits="userSpaceOnUse" cx="${HERO_X}" cy="225" r="380"><stop offset="0" stop-color="${bright}" stop-opacity=".75"/><stop offset="1" stop-color="${bright}" stop-opacity="0"/></radialGradient>`;
  const cover = (id: string, opacity = 1) =>
    `<rect width="${WIDE}" height="${height}" fill="url(#${id})" opacity="${opacity}"/>`;
  const layers = cover('cloth') + cover('light') + cover('lozenges', 0.14);
  return { name: '', width: WIDE, height, body: `<defs>${shades}${light}${LOZENGES}</defs>${layers}` };
}

/** The golden hem of the cloth, as a picture of its own. */
const hem = (): Drawing => ({
  name: '',
  width: WIDE,
  height: 30,
  body:
    `<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#ffe7b0"/><stop offset="1" stop-color="#b07a30"/></linearGradient>` +
    `<pattern id="d" width="46" height="30" patternUnits="userSpaceOnUse"><path d="M23 7 33 15 23 23 13 15Z" fill="url(#g)"/><circle cy="15" r="2.5" fill="${GOLD}"/><circle cx="46" cy="15" r="2.5" fill="${GOLD}"/></pattern></defs>` +
    `<rect width="${WIDE}" height="30" fill="#2a1710"/><rect width="${WIDE}" height="30" fill="url(#d)"/>` +
    [0, 26].map((y) => `<rect y="${y}" width="${WIDE}" height="4" fill="url(#g)"/>`).join(''),
});

/** A sheet of paper with drawings of its subject, for distribution channels that have no picture of their own. */
function sheet(words: string[], width: number, height: number): Drawing {
  const size = height * 0.5;
  const gap = (width - size * words.length) / (words.length + 1);
  return {
    name: '',
    width,
    height,
    body:
      `<rect width="${width}" height="${height}" fill="${PAPER}"/><rect x="12" y="12" width="${width - 24}" height="${height - 24}" rx="10" fill="none" stroke="${DARK_GOLD}" stroke-opacity=".5" stroke-width="3"/>` +
      words.map((item, i) => placeAt(drawItem(item, size), gap + i * (size + gap), (height - size) / 2)).join(''),
  };
}

/** Stands for the code of the distribution channel's own account on a messaging service. */
const codeOfAccount = (): Drawing => sheet(['letter'], 360, 360);

/** The adviser in the window for the best customers of a distribution channel. */
function adviser(): Drawing {
  const figure = figureOf(1001, 300);
  return {
    name: '',
    width: 360,
    height: 360,
    body: `<rect width="360" height="360" fill="${mix(SIDES.blue, PAPER, 0.55)}"/>${placeAt(figure, 30, -40)}`,
  };
}

/** The ribbon behind the text of an achievement. */
export const achievementRibbon = (): Drawing => ({
  name: '',
  width: 620,
  height: 84,
  body: '<defs><linearGradient id="r"><stop offset="0" stop-color="#8a3324" stop-opacity="0"/><stop offset=".2" stop-color="#8a3324" stop-opacity=".95"/><stop offset=".8" stop-color="#8a3324" stop-opacity=".95"/><stop offset="1" stop-color="#8a3324" stop-opacity="0"/></linearGradient></defs><rect y="8" width="620" height="68" fill="url(#r)"/><rect y="8" width="620" height="2" fill="#e3bb6a" opacity=".7"/><rect y="74" width="620" height="2" fill="#e3bb6a" opacity=".7"/>',
});

/** Pictures with a rule of their own, by path. */
export const singlePictures: Record<string, () => Drawing> = {
  'res/Img/bg_banner1.png': () => patternedCloth('#8a3324'),
  'res/Img/bg_banner2.png': hem,
  'res/Img/bg_banner3.png': hem,
  'res/Img/bg_banner4.png': () => patternedCloth('#3d4f96'),
  'res/Img/function.png': () => placePicture('courtyard'),
  'res/Img/img_bg_name3.png': achievementRibbon,
  'res/Img/img_canonization_bg.png': () => placePicture('throne'),
  'res/Img/img_heroBg.png': () => placePicture('arena'),
  'res/Img/img_heroBlue.png': () => drawItem('banner blue sword', 360),
  'res/Img/img_heroRed.png': () => drawItem('banner red sword', 360),
  'res/Pic/CodeQuillo/600.jpg': codeOfAccount,
  // The table `SDKWelfareTitle` has one row for these three channels.
  'res/Pic/CodeQuillo/301,410,600.jpg': codeOfAccount,
  'res/Pic/SDK/3communication/img_3communication_600.png': () =>
    sheet(['letter', 'bubble blue', 'gift red gold'], 840, 500),
  'res/Pic/Svip/600.jpg': adviser,
  ...Object.fromEntries(HALO_RANKS.map((rank) => [`res/Pic/Halo/${rank}.webp`, () => halo(rank)])),
};
