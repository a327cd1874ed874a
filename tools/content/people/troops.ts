import type { Drawing } from '../atlas';
import { SIDES } from '../draw/ink';
import { type Dress, kinds } from '../figures/equipment';
import { Outline, withOutline } from '../figures/drawing';
import { figure, reliefOf } from '../figures/figure';
import { beastRole, troopRole } from '../figures/cast';

const isMounted = (kind: string) => !!(kinds[kind]?.steed ?? kinds[kind]?.beast);

/** The background of a soldier's head: a field and hills in morning light. */
const field = (size: number) =>
  `<rect width="${size}" height="${size}" fill="#c9bb8d"/><circle cx="${size * 0.62}" cy="${size * 0.36}" r="${size * 0.42}" fill="#e5dab0"/><path d="M0 ${size * 0.72} L${size * 0.3} ${size * 0.5} L${size * 0.55} ${size * 0.7} L${size * 0.8} ${size * 0.54} L${size} ${size * 0.7} V${size} H0Z" fill="#8f9a66" opacity=".7"/>`;

/** A standing figure in front of a field, as a square picture. The middle of the figure is at `x`, `y`. */
const inSlot = (size: number, x: number, y: number, scale: number, kind: string, dress: Partial<Dress>): Drawing => ({
  name: '',
  width: size,
  height: size,
  body: `<g transform="translate(${x} ${y}) scale(${scale})">${withOutline(Outline.LARGE_FIGURE, () => figure(kind, dress, 'stand', 0.2))}</g>`,
  relief: reliefOf(kind, dress, scale),
  behind: field(size),
});

/** A soldier of the troop type from the waist up, for slots and lists. */
export function troopHead(id: string, size = 128): Drawing {
  const { kind, dress } = troopRole(id, SIDES.blue);
  // The square of the figure that the picture shows, in units of the figure.
  const side = isMounted(kind) ? 78 : 62;
  const [x, y] = isMounted(kind) ? [30, 74] : [28, 50];
  const scale = size / side;
  return inSlot(size, x * scale, y * scale, scale, kind, dress);
}

/** A monster for slots and lists. Monsters have different sizes on the map, but all of them fill the picture. */
export function monsterHead(id: number, size = 128): Drawing {
  const { kind, dress } = beastRole(id);
  // A figure is about 100 high without its own scale.
  return inSlot(size, size / 2, size * 0.56, size / 104, kind, { ...dress, scale: 1 });
}

/** A god beast as a large square picture without a background. */
export function beastPicture(id: number, size = 440): Drawing {
  const { kind, dress: ownDress } = beastRole(id);
  const dress = { ...ownDress, scale: 1 };
  const scale = size / 142;
  return {
    name: '',
    width: size,
    height: size,
    body: `<g transform="translate(${size * 0.52} ${size * 0.62}) scale(${scale})">${withOutline(Outline.LARGE_FIGURE, () => figure(kind, dress, 'stand', 0.2))}</g>`,
    relief: reliefOf(kind, dress, scale),
  };
}

/** Three soldiers, the front one last. `phase` is the moment of their movement, so that they do not look alike. */
const SQUAD = [
  { x: -38, y: -10, scale: 0.9, phase: 0.1 },
  { x: 38, y: -10, scale: 0.9, phase: 0.6 },
  { x: 0, y: 8, scale: 1.15, phase: 0.3 },
];

/** Three soldiers of the troop type, one of them in front. */
export function troopPicture(id: string, size = 440): Drawing {
  const { kind, dress } = troopRole(id, SIDES.blue);
  // Riders need more room beside each other.
  const spread = isMounted(kind) ? 1.5 : 1;
  const soldiers = SQUAD.map(({ x, y, scale, phase }) => {
    const soldier = withOutline(Outline.LARGE_FIGURE, () => figure(kind, dress, 'stand', phase));
    return `<g transform="translate(${x * spread} ${y}) scale(${scale})">${soldier}</g>`;
  });
  const scale = size / (150 * spread);
  return {
    name: '',
    width: size,
    height: size,
    body: `<g transform="translate(${size / 2} ${size * 0.62}) scale(${scale})">${soldiers.join('')}</g>`,
    relief: reliefOf(kind, dress, scale),
  };
}
