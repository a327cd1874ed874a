import { FrameSheet } from '../art/FrameSheet';
import type { Work } from '../kept/keptDrawings';
import { rowsOf } from '../tables';
import { drawItem, itemWords } from './icons';

const WIDTH = 460;
const HEIGHT = 560;
/** Side length of the artifact in the middle of the picture. */
const SIZE = 300;
const SCALE = 0.75;
/** Height of the floating artifact in each frame, from -1 to 1. The light behind it changes with the height. */
const HEIGHT_BY_FRAME = [0, 1, 2, 3, 4, 5].map((i) => Math.sin((i / 6) * 2 * Math.PI));

/** Draws the large animated picture of an artifact, which floats up and down in front of rays. */
export async function drawArtifact(out: string, index: string, words: string): Promise<void> {
  const sheet = new FrameSheet(WIDTH, HEIGHT, SCALE);
  const { body } = drawItem(words, SIZE);
  const drawings = await sheet.draw(
    HEIGHT_BY_FRAME.map((height) => {
      const x = WIDTH / 2;
      const y = HEIGHT / 2 + 8 * height;
      const rays = Array.from({ length: 12 }, (_, i) => i * 30 + height * 6)
        .map((angle) => `<path d="M0 0L-16 -230H16Z" transform="rotate(${angle})"/>`)
        .join('');
      return (
        `<radialGradient id="rays"><stop offset="0" stop-color="#ffe9b0" stop-opacity="${0.5 + 0.1 * height}"/><stop offset="1" stop-color="#ffe9b0" stop-opacity="0"/></radialGradient>` +
        `<g transform="translate(${x} ${HEIGHT / 2})"><circle r="230" fill="url(#rays)"/><g fill="url(#rays)" opacity=".5">${rays}</g></g>` +
        `<g transform="translate(${x - SIZE / 2} ${y - SIZE / 2})">${body}</g>`
      );
    }),
  );
  await sheet.save(`${out}/res/atlas/artifact/${index}`, drawings);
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
