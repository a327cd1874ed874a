import { seeded } from '../../../src/core/seeded';
import { emblem } from '../emblems';

type Point = [number, number];

const fade = (id: string, ...colors: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${colors.map((color, i) => `<stop offset="${i / (colors.length - 1)}" stop-color="${color}"/>`).join('')}</linearGradient>`;

const SKIES = [
  ['#8fb4cc', '#c9d8d6', '#e8d9b4'], ['#29324a', '#6d5b6b', '#d99a62'], ['#1a2136', '#34456a', '#7f93b0'], ['#6f9fbf', '#a9c6d0', '#dfe3cf'], ['#3c3350', '#8a5a5e', '#e3a86c'],
];
const LANDS = [['#7c8ea3', '#5d7f76', '#5c7f4a', '#3d5a33'], ['#5b5670', '#4c5550', '#4a5a38', '#27331f'], ['#38486a', '#2f4660', '#2b4450', '#16252d'], ['#8e8a78', '#8a8a5a', '#7d7f45', '#55592e']];

function ridge(width: number, height: number, base: number, rough: number, steps: number, random: () => number, sharp: boolean): string {
  const points: Point[] = Array.from({ length: steps + 1 }, (_, i) => [(i / steps) * width, base - (i % 2 ? rough : rough * 0.25) * (0.55 + random() * 0.45)]);
  const line = sharp
    ? points.map(([x, y]) => `L${x.toFixed(0)} ${y.toFixed(0)}`).join('')
    : points.slice(1).map(([x, y], i) => `Q${points[i][0].toFixed(0)} ${points[i][1].toFixed(0)} ${((points[i][0] + x) / 2).toFixed(0)} ${((points[i][1] + y) / 2).toFixed(0)}`).join('') + `L${width} ${points[steps][1].toFixed(0)}`;
  return `M0 ${height}L0 ${points[0][1].toFixed(0)}${line}V${height}Z`;
}

/** Sky, mountains, hills and an emblem that stands in them: covers between scenes, backgrounds of events. */
export function landscape(width: number, height: number, seed: number, sign?: string): string {
  const random = seeded(seed);
  const sky = SKIES[Math.floor(random() * SKIES.length)];
  const land = LANDS[Math.floor(random() * LANDS.length)];
  const sun: Point = [width * (0.2 + random() * 0.6), height * (0.16 + random() * 0.2)];
  return `<defs>${fade('sky', ...sky)}${land.map((color, i) => fade(`l${i}`, color, i < 3 ? land[i + 1] : '#141d17')).join('')}`
    + '<radialGradient id="sun"><stop offset="0" stop-color="#fff3d2"/><stop offset=".25" stop-color="#ffe3a6" stop-opacity=".8"/><stop offset="1" stop-color="#ffd08a" stop-opacity="0"/></radialGradient>'
    + '<radialGradient id="edge" cx=".5" cy=".45" r=".75"><stop offset=".5" stop-color="#000" stop-opacity="0"/><stop offset="1" stop-color="#05070b" stop-opacity=".7"/></radialGradient></defs>'
    + `<rect width="${width}" height="${height}" fill="url(#sky)"/><circle cx="${sun[0]}" cy="${sun[1]}" r="${height * 0.3}" fill="url(#sun)"/>`
    + `<path d="${ridge(width, height, height * 0.56, height * 0.3, 11, random, true)}" fill="url(#l0)"/><path d="${ridge(width, height, height * 0.62, height * 0.18, 9, random, true)}" fill="url(#l1)"/>`
    + (sign ? `<g transform="translate(${width / 2 - height * 0.26} ${height * 0.17}) scale(${(height * 0.52) / 512})"><g opacity=".4" transform="translate(0 14)">${emblem(sign, '#0b0f15', 'sh')}</g>${emblem(sign, 'gold', 'si')}</g>` : '')
    + `<path d="${ridge(width, height, height * 0.74, height * 0.12, 6, random, false)}" fill="url(#l2)"/><path d="${ridge(width, height, height * 0.9, height * 0.12, 5, random, false)}" fill="url(#l3)"/>`
    + `<rect width="${width}" height="${height}" fill="url(#edge)"/>`;
}

/** A landscape that goes on at its sides, for grounds that pass by. */
export function passing(width: number, height: number, seed: number): string {
  const half = landscape(width / 2, height, seed).replace(/<rect[^>]*url\(#edge\)"\/>$/, '');
  return `<g id="half">${half}</g><use href="#half" transform="translate(${width}) scale(-1 1)"/>`;
}

/** Quiet ground behind a whole screen of content: dark, with a large emblem that one hardly sees. */
export function hall(width: number, height: number, seed: number, sign: string): string {
  const tint = ['#33405c', '#4a3326', '#2c4a44', '#43304f', '#54402a'][seed % 5];
  const size = height * 0.86;
  return `<defs><radialGradient id="h" cx=".62" cy=".42" r=".8"><stop offset="0" stop-color="${tint}"/><stop offset=".6" stop-color="#1a212d"/><stop offset="1" stop-color="#0c1016"/></radialGradient>`
    + `<pattern id="p" width="64" height="64" patternUnits="userSpaceOnUse"><path d="M32 0 L64 32 L32 64 L0 32Z" fill="none" stroke="#e3bb6a" stroke-opacity=".035"/></pattern></defs>`
    + `<rect width="${width}" height="${height}" fill="url(#h)"/><rect width="${width}" height="${height}" fill="url(#p)"/>`
    + `<g opacity=".1" transform="translate(${width * 0.62 - size / 2} ${height * 0.07}) scale(${size / 512})">${emblem(sign, 'gold', 'hs')}</g>`;
}

/** What stands at random places of a large map, but for those where `free` says no. */
function scatter(seed: number, [width, height]: Point, count: number, free: (x: number, y: number) => boolean): [number, number, number][] {
  const random = seeded(seed);
  const places: [number, number, number][] = [];
  for (let i = 0; i < count; i++) {
    const place: [number, number, number] = [random() * width, random() * height, random()];
    if (free(place[0], place[1])) places.push(place);
  }
  return places.sort((a, b) => a[1] - b[1]);
}

/** Land as seen from above: fields, woods, paths and a river; home cities and the field map stand on it. */
export function land(width: number, height: number, [left, top]: Point, [wide, high]: Point, seed: number): string {
  const near = (x: number, y: number, by: number) => x > left - by && x < left + width + by && y > top - by && y < top + height + by;
  const bed = (x: number) => high * 0.83 - x * 0.12 + Math.sin(x / 420) * 90;
  const bank = Array.from({ length: Math.ceil(wide / 64) + 1 }, (_, i) => `${i * 64} ${bed(i * 64).toFixed(0)}`).join(' L');
  const middle = (x: number, y: number) => ((x - wide / 2) / (wide * 0.4)) ** 2 + ((y - high * 0.48) / (high * 0.3)) ** 2 < 1;
  const patches = scatter(seed, [wide, high], 260, (x, y) => near(x, y, 420)).map(([x, y, r]) =>
    `<ellipse cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" rx="${(180 + r * 260).toFixed(0)}" ry="${(80 + r * 120).toFixed(0)}" fill="${['#6f9150', '#587a40', '#7f9c58'][Math.floor(r * 3)]}" fill-opacity=".28"/>`).join('');
  const trees = scatter(seed + 1, [wide, high], 1500, (x, y) => near(x, y, 90) && !middle(x, y) && Math.abs(bed(x) - y) > 150).map(([x, y, r]) =>
    `<g transform="translate(${x.toFixed(0)} ${y.toFixed(0)}) scale(${(1 + r).toFixed(2)})"><ellipse cy="3" rx="19" ry="7" fill="#24351f" fill-opacity=".45"/><path d="M0 -62 L17 -18 H-17Z M0 -44 L21 2 H-21Z" fill="${r > 0.5 ? '#3c5f3a' : '#476b3d'}"/><path d="M0 -62 L17 -18 H2Z M0 -44 L21 2 H2Z" fill="#2d4a2f"/></g>`).join('');
  return `<g transform="translate(${-left} ${-top})"><rect x="${left}" y="${top}" width="${width}" height="${height}" fill="#66894a"/>${patches}`
    + `<defs><radialGradient id="clear"><stop offset=".55" stop-color="#a9a768" stop-opacity=".5"/><stop offset="1" stop-color="#a9a768" stop-opacity="0"/></radialGradient></defs>`
    + `<ellipse cx="${wide / 2}" cy="${high * 0.48}" rx="${wide * 0.46}" ry="${high * 0.34}" fill="url(#clear)"/>`
    + `<path d="M${bank}" fill="none" stroke="#b5a36e" stroke-width="210" stroke-opacity=".55"/><path d="M${bank}" fill="none" stroke="#3f6c85" stroke-width="170"/><path d="M${bank}" fill="none" stroke="#5088a4" stroke-width="140"/><path d="M${bank}" transform="translate(0 -26)" fill="none" stroke="#86b4c6" stroke-width="5" stroke-opacity=".5" stroke-dasharray="120 160"/>`
    + `${trees}</g>`;
}
