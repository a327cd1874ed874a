import { rasterize } from '../atlas';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { FACES, familyFor, textWidth } from '../fonts';
import { translate } from '../../../server/core/translation';

/** The title of the game in the language of the build. */
export const gameName = (): string => translate('War of Cities').toUpperCase();
const SIZE = 70;
const ROOM = 780;

export async function buildLogo(out: string, title: string): Promise<void> {
  const size = SIZE * Math.min(1, ROOM / textWidth(title, SIZE, FACES.title));
  const icon = (name: string, x: number, y: number, size: number) =>
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 512 512">${emblem(name, 'bright', name)}</svg>`;
  const words = (fill: string, y: number) =>
    `<text x="450" y="${y}" text-anchor="middle" ${familyFor('title', title)} font-size="${size}" letter-spacing="6" fill="${fill}">${title}</text>`;
  const body =
    `<defs><linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#fff2d0"/><stop offset="1" stop-color="#d9a650"/></linearGradient></defs>` +
    `${icon('laurels', 392, 0, 116)}${icon('castle', 423, 24, 54)}${words('#1a0f04', 189)}${words('url(#g)', 185)}`;
  writeWhole(`${out}/res/bg/LoginBG/logo.png`, rasterize({ name: '', width: 900, height: 210, body }, 1.5));
}
