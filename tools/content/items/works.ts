import { FrameSheet } from '../art/FrameSheet';
import { paint } from '../atlas';
import type { Work } from '../kept/keptDrawings';
import { rowsOf } from '../tables';
import { drawItem, itemWords } from './icons';

const WIDTH = 460;
const HEIGHT = 560;
/** Side length of the artifact in the middle of the picture. */
const SIZE = 300;
const SCALE = 0.75;
/** How far the floating artifact is from its middle position in each frame, from -1 to 1. */
const RISE_BY_FRAME = [0, 1, 2, 3, 4, 5].map((i) => Math.sin((i / 6) * 2 * Math.PI));

/** The light behind an artifact: a disc and twelve rays, which turn and get brighter while the artifact rises. */
function drawLight(rise: number): string {
  const rays = Array.from({ length: 12 }, (_, i) => i * 30 + rise * 6)
    .map((angle) => `<path d="M0 0L-16 -230H16Z" transform="rotate(${angle})"/>`)
    .join('');
  return (
    `<radialGradient id="rays"><stop offset="0" stop-color="#ffe9b0" stop-opacity="${0.5 + 0.1 * rise}"/><stop offset="1" stop-color="#ffe9b0" stop-opacity="0"/></radialGradient>` +
    `<g transform="translate(${WIDTH / 2} ${HEIGHT / 2})"><circle r="230" fill="url(#rays)"/><g fill="url(#rays)" opacity=".5">${rays}</g></g>`
  );
}

/**
 * Draws the large animated picture of an artifact, which floats up and down in front of a light. `description` names its
 * drawing and colour, such as "orb blue".
 */
export async function drawArtifact(out: string, index: string, description: string): Promise<void> {
  const sheet = new FrameSheet(WIDTH, HEIGHT, SCALE);
  const artifact = (await paint(drawItem(description, SIZE), 1)).toDataURL('image/png');
  const left = WIDTH / 2 - SIZE / 2;
  const frames = RISE_BY_FRAME.map((rise) => {
    const top = HEIGHT / 2 + 8 * rise - SIZE / 2;
    return `${drawLight(rise)}<image x="${left}" y="${top}" width="${SIZE}" height="${SIZE}" href="${artifact}"/>`;
  });
  await sheet.save(`${out}/res/atlas/artifact/${index}`, await sheet.draw(frames));
}

/** The animated pictures of all artifacts. The id of an artifact ends in 00. Other rows are its levels. */
export const artifactWorks = (): Work[] =>
  rowsOf('TempleWeapon')
    .filter(({ id }) => Number(id) % 100 === 0)
    .map(({ id }) => {
      const index = String(Number(id) / 100);
      return {
        files: ['atlas', 'png'].map((type) => `res/atlas/artifact/${index}.${type}`),
        source: 'items/works.ts',
        name: 'drawArtifact',
        args: [index, itemWords(`Temple/${id}`) ?? 'orb blue'],
      };
    });
