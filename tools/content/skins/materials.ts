import { gradient, GILDED, inCorners, inset, type Skin, type Stop } from './skin';

/** Red cloth with soft folds in a double gold line, for the most precious thing of a window. */
function velvet(): Skin {
  const size = 120;
  const border = 30;
  // The folds lie between the borders, so that a stretched box has wider folds instead of more of them.
  const folds: Stop[] = Array.from({ length: 13 }, (_, i): Stop => {
    const at = border / size + (i / 12) * (1 - (2 * border) / size);
    const [color, opacity] = [
      ['#16020a', 0],
      ['#16020a', 0.2],
      ['#ffb090', 0],
      ['#ffb090', 0.16],
    ][i % 4] as [string, number];
    return [at, color, opacity];
  });
  // The inner line turns away from a small jewel in each corner.
  const innerLine = `M20 9H${size - 20}A11 11 0 0 0 ${size - 9} 20V${size - 20}A11 11 0 0 0 ${size - 20} ${size - 9}H20A11 11 0 0 0 9 ${size - 20}V20A11 11 0 0 0 20 9Z`;
  const jewel =
    '<path d="M11 5.6 16.4 11 11 16.4 5.6 11Z" fill="url(#gold)" stroke="#2b0a0c" stroke-width=".8"/><path d="M11 8.6 13.4 11 11 13.4 8.6 11Z" fill="#c2392f"/>' +
    '<path d="M20.5 20.5Q27 19.5 29.5 12.5Q25 16 20 15.5Q19.5 18 20.5 20.5Q19.5 27 12.5 29.5Q16 25 15.5 20Q18 19.5 20.5 20.5Z" fill="url(#gold)" opacity=".75"/>';
  return {
    width: size,
    height: size,
    grid: [border, border, border, border],
    svg:
      `<defs>${gradient('cloth', [
        [0, '#74202a'],
        [0.5, '#551520'],
        [1, '#380c16'],
      ])}${gradient('folds', folds, 'across')}${gradient('gold', GILDED, 'diagonal')}</defs>` +
      inset(size, size, 0.5, 9, 'fill="#1a0508"') +
      inset(size, size, 2.5, 7, 'fill="url(#cloth)"') +
      inset(size, size, 2.5, 7, 'fill="url(#folds)"') +
      inset(size, size, 2.5, 7, 'fill="none" stroke="url(#gold)" stroke-width="2.6"') +
      inset(size, size, 4.6, 5, 'fill="none" stroke="#1a0508" stroke-opacity=".6"') +
      `<path d="${innerLine}" fill="none" stroke="#e3b25c" stroke-opacity=".8" stroke-width="1.2"/>` +
      inCorners(size, size, jewel),
  };
}

/** Warm boards with a dark edge and nails, for columns of tabs and quiet panels at the side. */
function wood(): Skin {
  const [width, height] = [200, 64];
  const border = 14;
  const boardWidth = (width - 2 * border) / 4;
  const boards = ['#49331f', '#3f2b1a', '#4d3621', '#43301d'].map((color, i) => {
    const x = border + i * boardWidth;
    // Grain runs along the board. Its lines are straight, since a stretched panel would bend others differently.
    const grain = [6, 11, 19, 26, 33].map(
      (across, j) =>
        `<rect x="${x + across}" width="${0.8 + 0.5 * ((i + j) % 2)}" height="${height}" fill="#241508" opacity="${0.16 + 0.08 * ((i + j) % 3)}"/>`,
    );
    const joint = `<rect x="${x}" width="1" height="${height}" fill="#170d05" opacity=".75"/><rect x="${x + 1}" width=".8" height="${height}" fill="#c9965a" opacity=".22"/>`;
    return `<rect x="${x}" width="${boardWidth}" height="${height}" fill="${color}"/>${grain.join('')}${joint}`;
  });
  const nail =
    '<circle cx="9.5" cy="9.8" r="2.6" fill="#120a04"/><circle cx="9.3" cy="9.2" r="2" fill="#b98a4a"/><circle cx="8.8" cy="8.6" r=".8" fill="#ffe6b0"/>';
  return {
    width,
    height,
    grid: [border, border, border, border],
    svg:
      `<defs><clipPath id="panel">${inset(width, height, 1, 8, '')}</clipPath>${gradient('shade', [
        [0, '#ffcf8a', 0.1],
        [0.25, '#000', 0],
        [1, '#000', 0.34],
      ])}</defs>` +
      `<g clip-path="url(#panel)"><rect width="${width}" height="${height}" fill="#45301d"/>${boards.join('')}<rect width="${width}" height="${height}" fill="url(#shade)"/></g>` +
      inset(width, height, 2, 7, 'fill="none" stroke="#1c1007" stroke-width="4"') +
      inset(width, height, 4, 5.5, 'fill="none" stroke="#a8733a" stroke-opacity=".6"') +
      inCorners(width, height, nail),
  };
}

/** Dark warm stone with veins and a carved edge, for temples and palaces. */
function marble(): Skin {
  const size = 160;
  const border = 22;
  // Veins run from the lower left to the upper right and become thinner at both ends.
  const veins = [
    ['M22 92C50 82 66 60 96 52S130 30 138 24C126 34 114 48 97 54S52 86 22 92Z', 0.13],
    ['M22 126C44 120 58 104 84 98S120 74 138 66C124 76 106 94 85 100S48 122 22 126Z', 0.1],
    ['M66 74C74 84 88 86 96 96C86 90 74 88 66 74Z', 0.1],
    ['M62 138C78 130 92 122 104 120S130 106 138 100C130 110 118 120 104 122S80 134 62 138Z', 0.09],
    ['M22 50C36 46 46 34 58 32S74 24 78 22C74 28 68 34 58 34S40 48 22 50Z', 0.1],
  ].map(([path, opacity]) => `<path d="${path}" fill="#f5dcb4" opacity="${opacity}"/>`);
  const corner =
    '<rect x="5" y="5" width="13" height="13" rx="1.5" fill="#4a4038" stroke="#15100c"/><path d="M5.8 17.2V5.8H17.2" fill="none" stroke="#a8947a" stroke-opacity=".7"/><circle cx="11.5" cy="11.5" r="3.4" fill="#2a231d"/><circle cx="11.5" cy="11.5" r="2" fill="#c99a52"/>';
  return {
    width: size,
    height: size,
    grid: [border, border, border, border],
    svg:
      `<defs><clipPath id="slab">${inset(size, size, 1, 4, '')}</clipPath>${gradient('stone', [
        [0, '#4b4037'],
        [0.5, '#362e28'],
        [1, '#261f1b'],
      ])}${gradient(
        'polish',
        [
          [0.15, '#ffe2b0', 0],
          [0.4, '#ffe2b0', 0.09],
          [0.5, '#ffe2b0', 0.03],
          [0.6, '#ffe2b0', 0.07],
          [0.8, '#ffe2b0', 0],
        ],
        'diagonal',
      )}${gradient('edge', [
        [0, '#a8957c'],
        [0.45, '#5d5044'],
        [1, '#2f2721'],
      ])}</defs>` +
      `<g clip-path="url(#slab)"><rect width="${size}" height="${size}" fill="url(#stone)"/><rect width="${size}" height="${size}" fill="url(#polish)"/>${veins.join('')}</g>` +
      inset(size, size, 0.8, 4, 'fill="none" stroke="#120e0b" stroke-width="1.6"') +
      inset(size, size, 2.4, 3, 'fill="none" stroke="url(#edge)" stroke-width="1.8"') +
      // A groove: dark where the light does not reach, bright at its far side.
      inset(size, size, 11, 1, 'fill="none" stroke="#120e0b" stroke-width="2" stroke-opacity=".8"') +
      inset(size, size, 12.4, 1, 'fill="none" stroke="#bca589" stroke-width=".9" stroke-opacity=".45"') +
      inCorners(size, size, corner),
  };
}

/** A cloth banner with notched ends, for the title of a window or section. */
function ribbonTitle(): Skin {
  const [width, height] = [200, 52];
  const tail =
    '<path d="M2 12H40V50H2L14 31Z" fill="url(#tail)" stroke="#1a0508" stroke-width="1.6" stroke-linejoin="round"/><path d="M5 15H36M5 47H36" stroke="#d9a548" stroke-width="1.2" opacity=".7"/>';
  const fold = '<path d="M26 44H40V50Z" fill="#1f060a"/>';
  const ends = [0, 1].map(
    (side) => `<g transform="${side ? `translate(${width} 0) scale(-1 1)` : 'translate(0 0)'}">${tail}${fold}</g>`,
  );
  return {
    width,
    height,
    grid: [48, 12, 48, 14],
    svg:
      `<defs>${gradient('cloth', [
        [0, '#a8392f'],
        [0.45, '#8a2727'],
        [1, '#5f1620'],
      ])}${gradient('tail', [
        [0, '#6d1c20'],
        [1, '#3f0e15'],
      ])}${gradient(
        'shine',
        [
          [0, '#000', 0.25],
          [0.5, '#ffd9a0', 0.2],
          [1, '#000', 0.25],
        ],
        'across',
      )}</defs>${ends.join('')}` +
      `<rect x="26" y="2" width="${width - 52}" height="42" rx="1.5" fill="url(#cloth)" stroke="#1a0508" stroke-width="1.6"/>` +
      `<rect x="27" y="3" width="${width - 54}" height="40" fill="url(#shine)"/>` +
      `<path d="M27 6.5H${width - 27}M27 39.5H${width - 27}" stroke="#f0c670" stroke-width="1.6"/>`,
  };
}

export const MATERIALS: Record<string, Skin> = {
  velvet: velvet(),
  wood: wood(),
  marble: marble(),
  ribbon_title: ribbonTitle(),
};
