import { INK } from '../draw/ink';
import { arms, snake } from './arms';
import { coats } from './coats';
import { beards, marks } from './faces';
import { hats } from './hats';
import { faceOf } from './libraryFace';
import { coloursOf, type Look } from './looks';
import { at, type Colours, tint } from './parts';

const NECK_SHADOW = tint('M350 680 C420 750 500 775 600 772 L612 800 C520 850 400 830 345 760Z', 0.22);

/** What a person wears on the head and face, and his beard. A veil covers the beard. */
function headDetails(look: Look, colours: Colours): string {
  const { marks: faceMarks = [], beard = 'none', headgear = 'none' } = look;
  const marksBelowBeard = faceMarks.filter((mark) => mark !== 'veil').map((mark) => marks[mark](colours));
  const veil = faceMarks.includes('veil') ? marks.veil(colours) : '';
  return [...marksBelowBeard, beards[beard](`#${look.hairColour}`), veil, hats[headgear](colours)].join('');
}

/** Places a drawing of 980 x 980 on the head, with outlines of the given width. */
const onHead = (body: string, lineWidth = 13): string =>
  `<g transform="translate(18 -28) scale(.3714)" stroke-width="${lineWidth}">${body}</g>`;

/** Places a weapon beside the head, leaning a little to the right. */
const besideHead = (weapon: string): string => at(340, 14, 7, weapon);

/** The face with thick lines around it. Its black lines are left out, as they would become thick too. */
const thickFace = (face: string): string => onHead(face.replace(/<path [^>]*fill="#0+"\/>/g, ''), 24);

/** A person from the belt up, 400 x 480. Hats and weapons reach up to 90 above this field. */
export function person(look: Look): string {
  const colours = coloursOf(look);
  const face = faceOf(look);
  const weapon = besideHead(arms[look.weapon](colours));
  // Only the edge of the thick face remains visible around the other one.
  const outlineOfFace = thickFace(face);
  const faceWithoutOutline = `<g stroke="none">${onHead(face)}</g>`;
  const fromBackToFront = [
    weapon,
    outlineOfFace,
    faceWithoutOutline,
    onHead(NECK_SHADOW),
    coats[look.armour](colours),
    look.snake ? snake() : '',
    onHead(headDetails(look, colours)),
  ];
  return `<g fill="none" stroke="${INK}" stroke-width="4" stroke-linejoin="round" stroke-linecap="round">${fromBackToFront.join('')}</g>`;
}
