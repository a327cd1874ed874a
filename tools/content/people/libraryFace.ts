import { createAvatar } from '@dicebear/core';
import * as lorelei from '@dicebear/lorelei';
import { shade } from '../draw/ink';
import type { Look } from './looks';

const BALD_HAIR = 34;

/**
 * What the library draws around the face: the `<svg>` element itself, metadata and masks. Transparent paths, such as the
 * hair of a bald head, are removed as well.
 */
const AROUND_FACE =
  /^<svg[^>]*>|<metadata.*<\/metadata>|<mask.*?<\/mask>| mask="[^"]*"|<\/svg>$|<path [^>]*fill="transparent"\/>/g;

/** The face and hair alone, as SVG on a field of 980 x 980. */
export function faceOf(look: Look): string {
  /** The name that the library gives to a form of the nose, eyes and so on: "variant07". */
  const variant = (number: number) => [`variant${String(number).padStart(2, '0')}`] as never;
  const avatar = createAvatar(lorelei, {
    seed: look.name,
    // The library always draws hair. For a bald head, the hair is transparent, and `AROUND_FACE` removes it.
    hair: variant(look.hair || BALD_HAIR),
    hairColor: [look.hair ? look.hairColour : 'transparent'],
    skinColor: [look.skin],
    head: variant(look.head),
    eyes: variant(look.eyes),
    eyebrows: variant(look.eyebrows),
    eyebrowsColor: [shade(`#${look.hairColour}`, 0.6).slice(1)],
    mouth: [look.mouth] as never,
    nose: variant(look.nose),
    beardProbability: 0,
    glassesProbability: 0,
    earringsProbability: 0,
    hairAccessoriesProbability: 0,
    frecklesProbability: 0,
  });
  return avatar.toString().replace(AROUND_FACE, '');
}
