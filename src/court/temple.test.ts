import { readFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { TemplateReader } from '../core/TemplateReader';
import { decode } from '../proto/Proto';
import { DrumSpectrumDt } from './DrumSpectrumDt';
import { TempleArtifactLogic } from './TempleArtifactLogic';

const table = (name: string) => JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8'));

beforeAll(() =>
  TemplateReader.useTables(
    Object.fromEntries(['MusicScore', 'TempleLevel', 'Item'].map((name) => [name, table(name)])),
  ),
);

const answer = (type: number, musicScoreInfos: string) =>
  Object.assign(decode('ProtoPlayer.PlayerOperateZhanguMusicScoreResp', new Uint8Array()), {
    type,
    musicScoreInfos,
    sign: '1:0:0:0:0:0',
  });

it('knows what a step of a score has brought, and whose it was', () => {
  const scores = new DrumSpectrumDt();
  scores.init(answer(0, '9:111111,19:111111,13:000000,0:000000,0:000000,0:000000'));
  const kinds = [
    [1, '10:000000', 3],
    [2, '20:000000', 2],
    [3, '14:000000', 1],
    [1, '0:000000', 0],
  ] as const;
  for (const [type, info, kind] of kinds) {
    scores.update(answer(type, info));
    expect(scores.curState, info).toBe(kind);
    expect(scores.changed).toBe(type - 1);
  }
  expect(scores.upPropArr).toEqual([]);
  scores.update(answer(1, '0:010010'));
  expect(scores.dts[0].changeActs).toEqual([1, 4]);
  expect(scores.actPropArr).toHaveLength(2);
  expect(scores.getMinIdx()).toBe(0);
});

it('offers several levels at once when the bag pays for them, else five at their price', () => {
  // Five oils a level up to the tenth, then one more for each.
  const offers = [
    [0, 1, 5, 25],
    [9, 1, 5, 25],
    [10, 1, 2, 10],
    [19, 1, 3, 15],
    [25, 1, 5, 25],
    [100, 29, 4, 100],
    [125, 29, 5, 125],
  ];
  for (const [count, level, steps, price] of offers)
    expect([TempleArtifactLogic.getLv(count, level), TempleArtifactLogic.getLv(count, level, 1)], `${count}`).toEqual([
      steps,
      price,
    ]);
});
