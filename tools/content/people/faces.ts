/*
 * Turns the name of a beard or face mark into a string of SVG shapes laid over the face. Beards
 * take a single colour, while marks take the whole set of colours and use `paint`, `trim` or fixed
 * ones. SVG paints in the order of the string, so the order in which pieces are joined decides
 * what covers what.
 */
import { GOLD, INK, shade, times } from '../draw/ink';
import { line, part, type Part, tint } from './parts';

/**
 * The upper edge of the larger beards, running back over the upper lip from 742,540 to 318,540. It
 * has no `M` of its own, so a path must have reached 742,540 before this is appended.
 */
const jaw = 'C720 600 690 620 650 618 C625 596 600 600 585 616 C540 592 470 612 430 642 C380 630 345 590 318 540Z',
  lips = line('M535 694 Q590 708 640 688', INK, 12);
/** Beards on the field of the face, 980 x 980. The mouth is at about 590,690. */
export const beards: Record<string, (colour: string) => string> = {
  none: () => '',
  // The filled beard covers the mouth, so `lips` draws it again and has to come last.
  short: (colour) => part(`M318 540 C335 700 430 792 565 792 C700 788 750 690 742 540 ${jaw}`, colour) + lips,
  full: (colour) =>
    part(`M318 540 C300 720 400 862 560 866 C720 860 790 700 742 540 ${jaw}`, colour) +
    line('M430 760 Q460 810 510 830 M670 790 Q640 820 600 832', INK, 7) +
    lips,
  long: (colour) =>
    part(`M318 540 C310 760 440 940 550 1080 C680 960 790 740 742 540 ${jaw}`, colour) +
    line('M430 780 Q480 900 540 990 M590 800 Q590 900 562 980 M680 770 Q650 880 610 940', INK, 7) +
    lips,
  // Five wavy rows start at y 740, 788 and so on down to 932, each 4 further right. `t` mirrors
  // the previous control point, so dips and crests alternate.
  curls: (colour) =>
    part(`M318 540 L350 960 C480 1000 640 1000 730 950 L742 540 ${jaw}`, colour) +
    times(5, (r) =>
      line(
        `M${350 + r * 4} ${740 + r * 48} q24 34 48 0 t48 0 t48 0 t48 0 t48 0 t48 0 t48 0 t40 0`,
        shade(colour, 2.2),
        9,
      ),
    ) +
    lips,
  // `full` comes last because it hides the tops of the braids, which begin near y 780.
  braids: (colour) =>
    part('M430 780 L450 1010 L490 1060 L520 1010 L540 800Z M590 800 L610 1010 L645 1060 L680 1010 L700 770Z', colour) +
    line('M440 900 H530 M450 980 H522 M600 900 H695 M612 980 H682', GOLD, 20) +
    beards.full(colour),
  // Two separate shapes leave a gap for the mouth, from about y 655 to 725, so `lips` is not
  // needed.
  goatee: (colour) =>
    part('M520 742 C550 722 625 722 655 740 C665 810 620 870 588 905 C550 870 520 810 520 742Z', colour) +
    part(
      'M588 622 C540 612 490 640 462 672 C510 680 560 668 592 652 C630 670 670 668 702 655 C680 626 640 610 588 622Z',
      colour,
    ),
  moustache: (colour) =>
    part(
      'M588 612 C520 590 450 640 395 620 C400 700 520 720 592 662 C650 710 740 690 765 612 C710 640 650 592 588 612Z',
      colour,
    ),
  droop: (colour) =>
    part(
      'M588 615 C500 600 440 680 425 900 C490 820 500 710 592 660 C660 700 680 780 705 870 C755 720 690 600 588 615Z',
      colour,
    ),
  wisp: (colour) =>
    beards.droop(colour) +
    part('M540 752 C570 735 620 735 645 750 C650 860 620 960 575 1040 C560 950 535 850 540 752Z', colour),
  // At an opacity of 0.34 the mouth still shows through.
  stubble: (colour) =>
    tint(
      'M340 590 C370 690 450 748 560 752 C670 748 716 690 718 590 C700 620 680 630 650 628 C620 605 560 605 520 625 C470 645 390 645 340 590Z',
      0.34,
      colour,
    ),
};
/** Scars, face paint, glasses, veils and the like. */
export const marks: Record<string, Part> = {
  // The strap comes first, so that the patch covers its inner ends.
  patch: () =>
    line('M225 300 L420 430 M548 425 L735 320', INK, 18) +
    part('M398 418 C440 395 530 398 556 428 C560 505 515 545 472 540 C430 530 398 488 398 418Z', '#3a2c28'),
  scar: () => line('M440 345 L505 600', '#a8463c', 17) + line('M440 545 L525 520', '#a8463c', 11),
  gash: () => line('M350 560 L470 650 M375 615 L405 565 M415 645 L445 595', '#a8463c', 14),
  stripes: (colours) =>
    line('M385 545 L520 565 M395 595 L505 612 M655 545 L725 530 M662 590 L722 578', colours.paint, 24),
  runes: (colours) =>
    line('M365 520 V640 M365 550 L405 580 M365 590 L405 620 M690 520 V610 M690 540 L720 560', colours.paint, 16),
  dots: (colours) =>
    [
      [400, 560],
      [450, 585],
      [500, 600],
      [660, 590],
      [705, 570],
    ]
      .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="14" fill="${colours.paint}" stroke="none"/>`)
      .join(''),
  chin: (colours) =>
    line('M560 715 V752 M590 718 V758 M620 715 V752', colours.paint, 13) +
    line('M560 240 L590 330 L625 240', colours.paint, 15),
  brow: (colours) => `<circle cx="590" cy="310" r="20" fill="${colours.paint}" stroke="none"/>`,
  monk: () =>
    [0, 1]
      .map((i) =>
        [0, 1, 2]
          .map((j) => `<circle cx="${510 + j * 62}" cy="${205 + i * 48}" r="11" fill="#8a4a34" stroke="none"/>`)
          .join(''),
      )
      .join(''),
  // The arc ends 4 units beside its start, because SVG draws nothing for an arc whose ends
  // coincide. Gold 13 wide over ink 26 wide leaves an outline of 6.5 on each side.
  hoop: () => line('M255 610 a38 42 0 1 0 4 0', INK, 26) + line('M255 610 a38 42 0 1 0 4 0', GOLD, 13),
  glasses: () =>
    `<circle cx="478" cy="458" r="84" fill="#fff" fill-opacity=".18" stroke-width="17"/><circle cx="672" cy="452" r="66" fill="#fff" fill-opacity=".18" stroke-width="17"/>` +
    line('M560 440 Q582 425 606 440 M396 445 L290 470', INK, 15),
  veil: (colours) =>
    part('M270 575 C420 600 600 575 748 535 C765 720 720 880 570 950 C430 920 300 790 270 575Z', colours.trim) +
    line('M350 640 C430 740 500 790 560 800 M700 620 C690 700 650 770 600 800', INK, 7),
  wrinkles: () =>
    line(
      'M385 540 Q420 565 470 560 M350 470 L380 455 M352 500 L384 492 M450 262 Q520 245 600 262 M470 232 Q530 220 590 232',
      INK,
      6,
    ),
};
