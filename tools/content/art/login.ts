import { rasterize } from '../atlas';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { FACES, familyFor, textWidth } from '../fonts';
import { translate } from '../../../server/core/translation';

/** The title of the game in the language of the build. */
export const gameName = (): string => translate('War of Cities').toUpperCase();
const WIDTH = 900;
const SHADOW = '#1a0f04';
const FONT_SIZE = 70;
/** Greatest width of the title. A longer title gets smaller letters. */
const ROOM = 780;

/** Writes the logo of the login screen: the title of the game in golden letters, below a castle in a laurel wreath. */
export async function buildLogo(out: string, title: string): Promise<void> {
  const fontSize = FONT_SIZE * Math.min(1, ROOM / textWidth(title, FONT_SIZE, FACES.title));
  const icon = (name: string, x: number, y: number, size: number) =>
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 512 512">${emblem(name, 'bright', name)}</svg>`;
  const words = (fill: string, y: number) =>
    `<text x="${WIDTH / 2}" y="${y}" text-anchor="middle" ${familyFor('title', title)} font-size="${fontSize}" letter-spacing="6" fill="${fill}">${title}</text>`;
  const gold = `<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#fff2d0"/><stop offset="1" stop-color="#d9a650"/></linearGradient></defs>`;
  const wreath = icon('laurels', 392, 0, 116);
  const castle = icon('castle', 423, 24, 54);
  const shadow = words(SHADOW, 189);
  const letters = words('url(#g)', 185);
  const body = gold + wreath + castle + shadow + letters;
  writeWhole(`${out}/res/bg/LoginBG/logo.png`, rasterize({ name: '', width: WIDTH, height: 210, body }, 1.5));
}
