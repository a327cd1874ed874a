/*
 * Checks on a bare `InstanceZSXYData` how a battle result's text changes the run, and when a buff
 * offer is waiting.
 */
import { expect, it } from 'vitest';
import '../../player/testing/player';
import { TemplateReader } from '../../core/TemplateReader';
import { InstanceZSXYData } from './InstanceZSXYData';

it.each([
  ['a victory', 1, '1,9,6,102:3,102:2', [9, 6, 102], false],
  ['a victory that beats no record', 1, '1,,6,,102:2', [8, 6, 102], false],
  ['a victory that changes nothing', 1, '', [8, 4, 101], true],
  ['a defeat', 0, '', [8, 4, 101], false],
])('%s in the western campaign changes only the listed values', (_, star, params, run, isSettled) => {
  // These start values differ from all the new ones in the cases, so an empty field shows as the
  // old number, such as 8 in the second case.
  const data = Object.assign(new InstanceZSXYData(), { maxStar: 8, curStar: 4, curPass: 101 });
  data.setBattleResult(star, params);
  // `battleFlag` decides whether the player is asked before a reset.
  expect([[data.maxStar, data.curStar, data.curPass], data.battleFlag]).toEqual([run, isSettled]);
});

it('buff offers are open only while there are further stages', () => {
  const data = [101, 102].map((id) => [id, '1,2,3']);
  TemplateReader.useTables({ [TemplateReader.FB_WEST]: { key: ['id', 'buff'], data } });
  const waiting = (curPass: number) => Object.assign(new InstanceZSXYData(), { curPass }).checkBuffCanBuyTimes();
  // Stage 102 is the last row, so after it `isAllPass` holds and no offer is left, although
  // `curBuff` is still 0.
  expect([waiting(101), waiting(102)]).toEqual([true, false]);
});
