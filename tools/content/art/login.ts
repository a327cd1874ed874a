import { paint } from '../atlas';
import { writeWhole } from '../files';
import { emblem } from '../emblems';
import { FACES, familyFor, textWidth } from '../fonts';
import { translate } from '../../../server/core/translation';

/** The title of the game in the language of the build. */
export const gameName = (): string => translate('War of Cities').toUpperCase();
const WIDTH = 900;
/** A dark edge and a soft shadow, so that the gold can be read on the sand and on the sea. */
const EDGE = `<filter id="edge" x="0" y="0" width="100%" height="100%" filterUnits="userSpaceOnUse">
  <feMorphology in="SourceAlpha" operator="dilate" radius="2.4" result="wide"/>
  <feGaussianBlur in="wide" stdDeviation="0.7" result="line"/>
  <feOffset in="wide" dy="4" result="below"/>
  <feGaussianBlur in="below" stdDeviation="6" result="soft"/>
  <feFlood flood-color="#1a0f04" result="dark"/>
  <feComposite in="dark" in2="line" operator="in" result="edge"/>
  <feComposite in="dark" in2="soft" operator="in" result="shadow"/>
  <feMerge><feMergeNode in="shadow"/><feMergeNode in="edge"/><feMergeNode in="edge"/><feMergeNode in="SourceGraphic"/></feMerge>
</filter>`;
const FONT_SIZE = 70;
/** Greatest width of the title. A longer title gets smaller letters. */
const ROOM = 780;

/** Writes the logo of the login screen: the title of the game in golden letters, below a castle in a laurel wreath. */
export async function buildLogo(out: string, title: string): Promise<void> {
  const fontSize = FONT_SIZE * Math.min(1, ROOM / textWidth(title, FONT_SIZE, FACES.title));
  const icon = (name: string, x: number, y: number, size: number) =>
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 512 512">${emblem(name, 'bright', name)}</svg>`;
  const gold = `<linearGradient id="g" x2="0" y2="1"><stop offset="0" stop-color="#fff6dc"/><stop offset=".5" stop-color="#f2cd7c"/><stop offset="1" stop-color="#c98a35"/></linearGradient>`;
  const wreath = icon('laurels', 392, 4, 116);
  const castle = icon('castle', 423, 28, 54);
  const letters = `<text x="${WIDTH / 2}" y="187" text-anchor="middle" ${familyFor('title', title)} font-size="${fontSize}" letter-spacing="6" fill="url(#g)">${title}</text>`;
  const body = `<defs>${gold}${EDGE}</defs><g filter="url(#edge)">${wreath}${castle}${letters}</g>`;
  const picture = await paint({ name: '', width: WIDTH, height: 210, body }, 1.25);
  writeWhole(`${out}/res/bg/LoginBG/logo.webp`, await picture.encode('webp', 80));
}
