/*
 * Checks the text, list, time and geometry helpers of ComFunConfig against literal results. A
 * single setup starts the headless engine and installs small tables, which the later cases share
 * and only read. Names, time texts and skills in the expected results therefore come from those
 * rows, so changing a row can break several tests.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { startHeadless } from '../engine/testing/headless';
import { ComFunConfig } from './ComFunConfig';
import { GameDataConfig } from './GameDataConfig';
import { TemplateReader } from './TemplateReader';

const { SPECIAL_PROPERTY } = GameDataConfig;

beforeAll(() => {
  startHeadless();
  // The empty third place in the first Horse list is deliberate: it keeps 4:0:13 at place four,
  // because the two skill columns are matched by position.
  TemplateReader.useTables({
    Language: {
      key: ['id', 'name'],
      data: [
        [105677, '{s1}d {s2}h'],
        [105678, '{s1}h {s2}min'],
        [105679, '{s1}min {s2}s'],
        [105119, '{s1} min ago'],
        [105120, '{s1} h ago'],
        [105122, '{s1} d ago'],
        [7, 'Get {s1} of {s2}'],
      ],
    },
    Property: {
      key: ['id', 'prop', 'name'],
      data: [
        [1, 'atk', 'Attack'],
        [2, 'def', 'Defence'],
      ],
    },
    Item: { key: ['id', 'name'], data: [[1001, 'Jade']] },
    Horse: { key: ['id', 'extraskill', 'extraskills'], data: [[1, '1:0:11,2:0:0,,4:0:13', '1:0:21,2:11:22,3:0:23']] },
  });
});

// Cutting keeps four digits, so 12345 gives 12.34K. Rounding does not move on to the next unit:
// 9999999 becomes 10000K, not 10M.
it.each([
  [9999, '9999', '9999'],
  [10000, '10K', '10K'],
  [12345, '12.34K', '12.35K'],
  [123456, '123.4K', '123.5K'],
  [9999999, '9999K', '10000K'],
  [1e7, '10M', '10M'],
  [1e10, '10G', '10G'],
  [-25000, '-25K', '-25K'],
  [1234.56, '1234', '1235'],
  [56.784, '56.78', '56.78'],
  [56.789, '56.79', '56.79'],
  [0, '0', '0'],
])('shortens %d to %s, or to %s when it rounds', (value, cut, rounded) => {
  expect([ComFunConfig.frameValue(value), ComFunConfig.frameValue(value, true)]).toEqual([cut, rounded]);
});

describe('skill texts', () => {
  const green = (text: string) => `[color=#54FFA0]${text}[/color]`;
  // Values lose their sign, and whole numbers round up: -12.5 gives 13 and 0.13%. A zero vanishes
  // with its plus sign, but the space after the sign stays, hence the leading blank. A word fills
  // only {p1}.
  it.each([
    ['{p1} and {s1}', [7], `${green('7')} and ${green('0.07%')}`],
    ['{p1} and {s1}', [-12.5], `${green('13')} and ${green('0.13%')}`],
    ['{p1}+{s2}', [5, 0], green('5')],
    ['{p1} + {s2} damage', [0, 300], ` ${green('3%')} damage`],
    ['{p1}{s1}', ['fire'], `${green('fire')}{s1}`],
  ] as [string, (number | string)[], string][])('%s with %j', (text, values, result) => {
    expect(ComFunConfig.formateSkill(text, values)).toBe(result);
  });
});

it('reads attribute texts and shows exact shares', () => {
  // The later atk entry replaces the earlier one; adding 3 and 700 would show 7.03%.
  expect(ComFunConfig.StringToStr('atk_3_0,def_150_20,,atk_700_-5')).toBe('Attack +7%-5 Defence +1.5%+20');
  expect(ComFunConfig.StringToPropStr('atk_3_0,def_0_0')).toEqual(['Attack', '+0.03%', 'Defence', '']);
  // toEqual compares numbers exactly, so the floating-point result is pinned, not 0.3.
  expect(ComFunConfig.StringToAttributes(`${SPECIAL_PROPERTY[0]}_5000_2000_`)).toEqual({
    [SPECIAL_PROPERTY[0]]: { Per: 0.30000000000000004, base: 0 },
  });
  expect([ComFunConfig.StringToAttributes(''), ComFunConfig.StringToAttributes(null)]).toEqual([{}, undefined]);
});

it('splits lists of rewards into their fields', () => {
  // Only a comma makes the result nested; a single reward stays a flat list.
  expect([
    ComFunConfig.StringToArray2('3:1001:5'),
    ComFunConfig.StringToArray2('3:1:5,3:2:1'),
    ComFunConfig.StringToArray2('3_5'),
    ComFunConfig.StringToArray2(''),
  ]).toEqual([
    ['3', '1001', '5'],
    [
      ['3', '1', '5'],
      ['3', '2', '1'],
    ],
    ['3', '5'],
    [],
  ]);
  expect([ComFunConfig.StringToArray3('1:2:3'), ComFunConfig.StringToArray3('')]).toEqual([[['1', '2', '3']], []]);
  expect(ComFunConfig.combineAry(['3:1:5', '4:1:1', '3:1:7'])).toEqual(['3:1:12', '4:1:1']);
});

// Minutes ago round up, so 59 seconds count as 1; hours and days round down.
it.each([
  [59, '0min 59s', '1 min ago'],
  [3600, '1h 0min', '1 h ago'],
  [90061, '1d 1h', '1 d ago'],
])('writes %d seconds as a duration and as a time ago', (seconds, long, ago) => {
  expect([ComFunConfig.getTimesText(seconds), ComFunConfig.frameTimeOffline(seconds)]).toEqual([long, ago]);
});

it('adds the progress to the title of a mission', () => {
  // The target holds id then count, but the title receives count then name. Reached progress stays
  // uncoloured.
  expect(
    ComFunConfig.formateTitleByMissionType({ missiontype: 8, lan: '7', target: '1001,5', proc: 5, totalproc: 5 }),
  ).toBe('Get 5 of Jade(5/5)');
});

it('takes each extra skill of a god beast from the column that has one in this position', () => {
  const skills = ComFunConfig.getHorseExtraskill(1);
  expect(skills?.map((skill) => skill.skId)).toEqual([11, 22, 23, 13]);
  // No skill needs 0 stars; 9 stars select the highest unlocked, at 4.
  expect([0, 2, 9].map((star) => ComFunConfig.getSkillByStar(star, skills)?.skId)).toEqual([undefined, 22, 13]);
});

it('detects whether a line crosses a rectangle', () => {
  const rect = { x: 0, y: 0, width: 10, height: 10 };
  const meets = (...p: [number, number, number, number]) =>
    ComFunConfig.isLineIntersectRectangle({ x: p[0], y: p[1] }, { x: p[2], y: p[3] }, rect);
  // The fourth line passes beyond the corner (10, 10), although its bounding box overlaps the
  // rectangle.
  expect([
    meets(2, 2, 8, 8),
    meets(-5, 5, 15, 5),
    meets(-5, -5, -1, 20),
    meets(30, 0, 0, 30),
    meets(5, 5, 30, 5),
  ]).toEqual([true, true, false, false, true]);
});
