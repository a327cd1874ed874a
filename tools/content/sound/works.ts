import type { Work } from '../draw/keptDrawings';
import { EFFECTS } from './effects';
import { MUSIC } from './music';

const made = (name: string, how: string): Work => {
  const path = `res/Audio/${name}.mp3`;
  return { files: [path], source: 'sound/make.ts', name: how, args: [path, name] };
};

/** Music and sounds, played by a small synthesizer. */
export const soundWorks = (): Work[] => [
  ...Object.keys(MUSIC).map((name) => made(name, 'makeMusic')),
  ...Object.keys(EFFECTS).map((name) => made(name, 'makeEffect')),
];
