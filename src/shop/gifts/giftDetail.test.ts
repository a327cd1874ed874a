/*
 * Checks how a gift's items are grouped, using the JSON tables on disk, so edited table data can
 * also change the result.
 */
import { readFileSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { TemplateReader } from '../../core/TemplateReader';
import { CommonGiftDetailLogic as Kind } from './CommonGiftDetailLogic';

const TABLES = [
  'Item',
  'HeroTrain',
  'Method',
  'MethodItem',
  'HorseLv',
  'Military',
  'MinistePower',
  'TempleLevel',
  'TempleWepCL',
  'TempleWepCLUpgrade',
];

// The relative path resolves against the working directory, which must contain `content`.
beforeAll(() =>
  TemplateReader.useTables(
    Object.fromEntries(TABLES.map((name) => [name, JSON.parse(readFileSync(`content/tables/${name}.json`, 'utf8'))])),
  ),
);

it('sorts the items of a gift by what they improve', () => {
  // Order matters here: 20880 comes first in the gift but its section last, while 20703 stays
  // before 20702 within theirs. 10002 appears in no section.
  expect(Kind.inst.getInitData('3:20880:20,3:20703:1,3:20701:5,3:12101:20,3:20702:2,3:10002:5')).toEqual([
    [Kind.TYPE_ARMY_STAR, [['3', '12101', '20']]],
    [Kind.TYPE_SHENQI_ZHULI, [['3', '20701', '5']]],
    [
      Kind.TYPE_SHENQI_CUILIAN,
      [
        ['3', '20703', '1'],
        ['3', '20702', '2'],
      ],
    ],
    [Kind.TYPE_MINISTER_POWER, [['3', '20880', '20']]],
  ]);
});
