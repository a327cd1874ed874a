/*
 * Checks how typed ids and skills change a battle side, using plain objects without a view.
 */
import { expect, it } from 'vitest';
import { editSide, firstSkills } from './sandbox';

const unit = (defId: number) => ({ defId, skill: { 7: 2 }, props: { atk: 5 } });
const slot = (hero: string, troop = '') => ({ hero: { id: hero, skill: '9:1,8:3' }, troop: { id: troop, skill: '' } });

it('applies the fields to a side: the second hero can be removed, the first cannot, and a hero can lose its troop', () => {
  const side = [1, 2, 3, 4, 5, 6].map((id) => ({ pos: id, heroInfo: unit(id), armyInfo: unit(100 + id) }));
  // Five slots meet six places, so the sixth place has no texts and passes through unchanged.
  const edited = editSide(side, [slot('', '101'), slot(''), slot('33', '103'), slot('4'), slot('5', '105')]);
  expect(edited.map(({ pos, heroInfo, armyInfo }) => [pos, heroInfo.defId, armyInfo?.defId])).toEqual([
    [1, 1, 101],
    [3, 33, 103],
    [4, 4, undefined],
    [5, 5, 105],
    [6, 6, 106],
  ]);
  // The typed skills replace `{ 7: 2 }` instead of merging with it.
  expect(edited[1].heroInfo).toEqual({ defId: 33, skill: { 8: 3, 9: 1 }, props: { atk: 5 } });
});

it('gives a new unit the skills of its row', () => {
  // The third group, `2:207|212`, is left out.
  expect(firstSkills('0:1501023,1:1511023|1521023,2:207|212')).toBe('1501023:1,1511023:1,1521023:1');
});
