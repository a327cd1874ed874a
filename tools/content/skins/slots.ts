import { lit, mix, shade } from '../draw/ink';
import { QUALITY } from '../palette';
import { gradient, inCorners, inset, light, type Skin } from './skin';

const SIZE = 96;

/** The lowest quality with corners of metal, and the lowest one with golden corners and more light. */
const WITH_CORNERS = 4;
const WITH_GOLD = 5;

/** The frame of an item, in the colour of its quality. High qualities have golden corners and more light. */
export function slot(quality: number): Skin {
  const color = QUALITY[quality];
  const isPrecious = quality >= WITH_GOLD;
  // The corners are no wider than the frame, because numbers and marks stand beside them.
  const corner =
    quality < WITH_CORNERS
      ? ''
      : `<path d="M2 17V10Q2 2 10 2H17L13.5 6.6H10.5Q6.6 6.6 6.6 10.5V13.5Z" fill="${isPrecious ? 'url(#metal)' : lit(color, 0.4)}" stroke="#0d0906" stroke-width=".9"/>`;
  const at = (distance: number, round: number, paint: string) => inset(SIZE, SIZE, distance, round, paint);
  return {
    width: SIZE,
    height: SIZE,
    grid: [20, 20, 20, 20],
    svg:
      `<defs>${light(
        'glow',
        [
          [0, lit(color, isPrecious ? 0.5 : 0.2), isPrecious ? 0.85 : 0.62],
          [0.6, color, isPrecious ? 0.42 : 0.25],
          [1, '#12141c', 0.2],
        ],
        'cx=".5" cy=".4" r=".72"',
      )}${gradient(
        'edge',
        [
          [0, lit(color, 0.5)],
          [0.45, color],
          [1, shade(color, 0.55)],
        ],
        'diagonal',
      )}${gradient(
        'metal',
        [
          [0, '#fff0bd'],
          [1, '#b37d33'],
        ],
        'diagonal',
      )}</defs>` +
      at(0.3, 12, 'fill="#0a0807"') +
      at(2, 10.5, `fill="${mix('#14161e', color, 0.08)}"`) +
      at(2, 10.5, 'fill="url(#glow)"') +
      at(3, 9.8, 'fill="none" stroke="url(#edge)" stroke-width="3"') +
      at(5.2, 8, 'fill="none" stroke="#0a0807" stroke-opacity=".6" stroke-width="1.4"') +
      inCorners(SIZE, SIZE, corner),
  };
}
