/*
 * Checks the calculations behind several team windows: the price of reviving a team, the order of
 * heroes for a wish, the choice of units for sites and the steps of a skill preview. The functions
 * get plain arguments, so no tables or engine are set up.
 */
import { expect, it } from 'vitest';
import { revivalCost } from '../../citywar/rules';
import { wishesOf } from './HeroTeamLineUp';
import { canBeRevived } from './HeroTeamRebirth';
import { HeroTeamRebirth_TeamData } from './HeroTeamRebirthData';
import { skillSteps } from '../tactics/TacticalSkillPreview';
import { fillSites } from '../tactics/fillSites';

it.each([
  [0, 3, 30],
  [2, 3, 120],
  // All further revivals cost the last price of the list.
  [5, 3, 120],
  [1, 5, 100],
])('a team revived %i times with %i heroes costs %i', (nRebirthValue, heroes, cost) => {
  const team = Object.assign(new HeroTeamRebirth_TeamData(), {
    nRebirthValue,
    nMaxRebirthValue: 2,
    aryHeroID: Array.from({ length: heroes }, (_, i) => 1001 + i),
  });
  // The price for the revivals so far is multiplied by the number of heroes: 40 * 3 = 120 after
  // two.
  expect(revivalCost('10,20,40', nRebirthValue, heroes)).toBe(cost);
  expect(canBeRevived(team)).toBe(nRebirthValue < 2);
});

it('sorts the heroes of a line-up for a wish: leaders, then own heroes, then by id', () => {
  // Heroes of one grade form one list; hero 4, alone with grade 3, is left out.
  const grades: Record<number, number> = { 1: 4, 2: 5, 3: 4, 4: 3, 5: 4, 6: 5 };
  expect(
    wishesOf(
      [6, 5, 4, 3, 2, 1],
      [5],
      (id) => grades[id],
      (id) => id === 3 || id === 6,
    ),
  ).toEqual([
    [5, 3, 1],
    [6, 2],
  ]);
});

it('fills every site with the best unit that is still free', () => {
  const units = [
    { uid: 1, fits: [1001] },
    { uid: 2, fits: [1001, 1002] },
  ];
  const bestFor = (site: number, free: typeof units) =>
    [...free].sort((a, b) => Number(b.fits.includes(site)) - Number(a.fits.includes(site)) || b.uid - a.uid);
  // Unit 2 wins site 1001 by its higher uid, so site 1002 gets unit 1, which does not fit, and
  // site 1003 gets none.
  expect(fillSites([1001, 1002, 1003], units, bestFor)).toEqual({ 1001: 2, 1002: 1 });
  expect(fillSites([1001], [], bestFor)).toEqual({});
});

it('shows each level of a skill at the first step that reaches it', () => {
  expect(
    skillSteps([
      { lv: 1, skilllv: 1 },
      { lv: 2, skilllv: 1 },
      { lv: 3, skilllv: 2 },
    ]).map((step) => step.lv),
  ).toEqual([1, 3]);
});
