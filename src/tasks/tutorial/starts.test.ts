/*
 * Checks which step a request for a tutorial step leads to, before and after the first city battle
 * is won. Table rows become a chain of steps that stands in for the guide table. The mocked map
 * data reads `won` at each call, so one chain serves both states.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import '../../player/testing/player';
import { CharData } from '../../player/CharData';
import { GuideType as T } from './GuideType';
import { stepToStartFor } from './starts';
import { BATTLE_SCENE } from './steps';
import { partOf } from '../../core/testing/partOf';

const TALK = { scene: 1, type: T.GUIDE_TALK, param: '0:1003' };
const HOME = { scene: 2, type: T.GUIDE_MASK, param: 'home:14' };
const FIRST_CITY = 3;
const CITY = { scene: 1, type: T.GUIDE_MASK, param: `wmap:City:${FIRST_CITY}` };
const ATTACK = { scene: -1, type: T.GUIDE_MASK, param: '20605:btn_ok' };
const SHOWN = { scene: BATTLE_SCENE, type: T.GUIDE_BATTLE, param: '1001' };
/**
 * Lacks a `param` just as `BATTLE` does, but follows a step without a tap, so it must not count as
 * the real battle.
 */
const PAUSE = { scene: BATTLE_SCENE, type: T.GUIDE_TALK, param: '' };
const BATTLE = { scene: BATTLE_SCENE, type: T.GUIDE_BATTLE, param: '' };

// In the first row, the way to the battle is steps 1 to 7 and its last city is step 5, so 8 and 9
// lead to 5.
it.each([
  { opening: [SHOWN, PAUSE, TALK, HOME, CITY, ATTACK, BATTLE, TALK, HOME], leads: [1, 2, 3, 4, 5, 6, 7, 5, 5] },
  { opening: [TALK, SHOWN, PAUSE, HOME, TALK], leads: [1, 2, 3, 4, 5] },
])('later steps lead back to the first battle until it is won; without such a battle every step starts', (table) => {
  const rows = table.opening.map((row, i) => ({ ...row, step: i + 1, next: i + 2 }));
  vi.spyOn(TemplateReader, 'getTemplateArray').mockReturnValue(partOf(rows));
  vi.spyOn(TemplateReader, 'getTemplateById').mockImplementation((_, step) => rows[Number(step) - 1] as never);
  onTestFinished(() => void vi.restoreAllMocks());
  let won = 0;
  const getCityHeroIdx = (city: number) => (city === FIRST_CITY ? won : 0);
  Object.assign(ManageBasis.classes, { WorldMapData: { getPreCityData: () => ({ id: FIRST_CITY }), getCityHeroIdx } });
  // At 0, no battle would hold back later steps.
  CharData.GuideStep = 1;
  expect(rows.map(({ step }) => stepToStartFor(step))).toEqual(table.leads);
  won = 1;
  expect(rows.map(({ step }) => stepToStartFor(step))).toEqual(rows.map(({ step }) => step));
});
