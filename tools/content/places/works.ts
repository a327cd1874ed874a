import type { Work } from '../draw/keptDrawings';
import { PLACES } from './scenes';

/** The places behind windows: `res/bg/place/tavern.webp`. */
export const placeWorks = (): Work[] =>
  Object.keys(PLACES).map((name) => {
    const path = `res/bg/place/${name}.webp`;
    return { files: [path], source: 'places/paint.ts', name: 'paintPlace', args: [path, name] };
  });
