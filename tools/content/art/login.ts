import { createCanvas, loadImage } from '@napi-rs/canvas';
import { rasterize } from '../atlas';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { FAMILIES } from '../fonts';

const WIDTH = 1668;
const HEIGHT = 938;
const SCALE = 1.2;

/** The country behind the login, a little wider than the widest screens need. */
function drawCountry(): string {
  const stops = (colors: string[]) => colors.map((color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`).join('');
  const fade = (id: string, ...colors: string[]) => `<linearGradient id="${id}" x2="0" y2="1">${stops(colors)}</linearGradient>`;
  return `<defs>${fade('sky', '#171d2c', '#2b2f42', '#6d5347', '#c08a55')}${fade('far', '#46566c', '#3a4858')}${fade('mid', '#3c5f57', '#2f4a45')}`
    + `${fade('near', '#4c6b3f', '#2c4229')}${fade('front', '#3a5433', '#151f18')}${fade('river', '#54829c', '#27465c')}`
    + '<radialGradient id="sun"><stop offset="0" stop-color="#ffe9bd"/><stop offset=".22" stop-color="#ffd895" stop-opacity=".85"/><stop offset="1" stop-color="#ffbe70" stop-opacity="0"/></radialGradient>'
    + '<radialGradient id="edge" cx=".5" cy=".45" r=".72"><stop offset=".5" stop-color="#000" stop-opacity="0"/><stop offset="1" stop-color="#05070b" stop-opacity=".72"/></radialGradient></defs>'
    + `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/><circle cx="1210" cy="330" r="270" fill="url(#sun)"/>`
    + '<path d="M0 420 L150 250 L240 330 L410 170 L560 330 L690 240 L800 350 L980 210 L1130 340 L1290 230 L1450 360 L1560 280 L1668 350 V938 H0Z" fill="url(#far)"/>'
    + '<path d="M410 170 L470 234 L430 240 L400 222 L368 212Z M980 210 L1034 258 L996 262 L962 244 L938 246Z M150 250 L186 283 L150 288 L118 286Z M1290 230 L1332 274 L1288 276 L1254 266Z" fill="#d6dbe4" opacity=".5"/>'
    + '<path d="M0 470 Q220 330 430 430 T860 420 T1240 410 T1668 440 V938 H0Z" fill="url(#mid)"/>'
    + '<path d="M0 560 Q300 450 640 530 T1180 520 T1668 540 V938 H0Z" fill="url(#near)"/>'
    + '<path d="M1668 640 C1440 700 1260 640 1040 700 S700 790 480 770 S160 800 0 850 V898 C190 830 330 846 520 832 S900 800 1080 752 S1440 770 1668 706Z" fill="url(#river)" opacity=".85"/>'
    + '<g fill="#1c2430"><path d="M1262 520 V430 H1272 V420 H1280 V430 H1290 V420 H1298 V430 H1308 V520Z M1308 520 V462 H1374 V520Z M1374 520 V408 H1384 V396 H1393 V408 H1403 V396 H1412 V408 H1422 V520Z M1422 520 V470 H1480 V520Z M1480 520 V440 H1489 V430 H1497 V440 H1507 V430 H1515 V440 H1524 V520Z"/>'
    + '<path d="M1398 396 V352 L1426 362 L1398 372Z" fill="#b8422e"/><path d="M1285 420 V386 L1306 394 L1285 401Z" fill="#b8422e"/></g>'
    + '<g fill="#ffd895" opacity=".8"><rect x="1281" y="452" width="7" height="12" rx="3"/><rect x="1394" y="436" width="8" height="13" rx="3"/><rect x="1498" y="462" width="7" height="11" rx="3"/></g>'
    + `<path d="M0 760 Q330 690 700 800 T1300 830 T1668 780 V${HEIGHT} H0Z" fill="url(#front)"/>`
    + [[60, 770, 2], [150, 752, 1.5], [236, 744, 1.2], [1460, 816, 1.5], [1560, 800, 2], [1630, 790, 1.6]].map(([x, y, s]) =>
      `<g transform="translate(${x} ${y}) scale(${s})"><rect x="-2" y="-8" width="4" height="12" fill="#1a140c"/><path d="M0 -58 L15 -8 H-15Z M0 -40 L18 0 H-18Z" fill="#1e3325"/></g>`).join('')
    + `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#edge)"/>`;
}

export async function buildLoginCountry(out: string, file = 'LoginBG/bg.jpg'): Promise<void> {
  const picture = await loadImage(rasterize({ name: '', width: WIDTH, height: HEIGHT, body: drawCountry() }, SCALE));
  const canvas = createCanvas(picture.width, picture.height);
  canvas.getContext('2d').drawImage(picture, 0, 0);
  writeWhole(`${out}/res/bg/${file}`, await canvas.encode('jpeg', 88));
}

const NAME = 'WAR OF CITIES';

export async function buildLogo(out: string): Promise<void> {
  const icon = (name: string, x: number, y: number, size: number) =>
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 512 512">${emblem(name, 'bright', name)}</svg>`;
  const words = (fill: string, y: number) => `<text x="450" y="${y}" text-anchor="middle" ${FAMILIES.title} font-size="70" letter-spacing="6" fill="${fill}">${NAME}</text>`;
  const body = `<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#fff2d0"/><stop offset="1" stop-color="#d9a650"/></linearGradient></defs>`
    + `${icon('laurels', 392, 0, 116)}${icon('castle', 423, 24, 54)}${words('#1a0f04', 189)}${words('url(#g)', 185)}`;
  writeWhole(`${out}/res/bg/LoginBG/logo.png`, rasterize({ name: '', width: 900, height: 210, body }, 1.5));
}
