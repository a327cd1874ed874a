import type { Work } from '../kept/keptDrawings';
import { EFFECTS } from './effects';
import { lookOf } from '../people/looks';
import { rowsOf } from '../tables';
import { MUSIC } from './music';
import type { Speaker } from './voices';

const soundWork = (name: string, maker: string): Work => {
  const path = `res/Audio/${name}.mp3`;
  return { files: [path], source: 'sound/make.ts', name: maker, args: [path, name] };
};

/** The sentences of all heroes. The table names their files. */
function voices(): Work[] {
  return rowsOf('Hero').flatMap((row) =>
    String(row.audio)
      .split(',')
      // 0 means that there is no voice.
      .filter((name) => name !== '0')
      .map((name, sentence): Work => {
        const { realm, job, sex, quality, mouth } = lookOf(Number(row.id));
        const path = `res/Audio/hero/${name}.mp3`;
        const speaker: Speaker = { id: Number(row.id), realm, job, sex, quality, mouth };
        return { files: [path], source: 'sound/make.ts', name: 'makeVoice', args: [path, speaker, sentence] };
      }),
  );
}

/** Music and sounds, played by a small synthesizer. */
export const soundWorks = (): Work[] => [
  ...Object.keys(MUSIC).map((name) => soundWork(name, 'makeMusic')),
  ...Object.keys(EFFECTS).map((name) => soundWork(name, 'makeEffect')),
  ...voices(),
];
