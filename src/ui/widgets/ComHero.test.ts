/*
 * Fills hero portraits from different parameters and reads the resulting texts and pages back from
 * the component. Both tests use the one owned hero registered beforehand, while expected names
 * come from the game tables. The second test depends on its order of calls, because it fills,
 * empties and refills a single component.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { startPanels } from '../framework/testing/panels';
import { ComHero } from './ComHero';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroDataClass } from '../../hero/heroes/HeroDataClass';
import type { ComHeroParam } from './ComHeroParam';

const HERO = 1001;
const TROOP = 101;

beforeAll(() => {
  startPanels();
  Object.assign(ManageBasis.classes, { HeroData });
  // `showTroop` leaves out the troop line while the barracks are locked, so the troop expectations
  // need this.
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  HeroData.getHero()[HERO] = Object.assign(new HeroDataClass(), {
    id: HERO,
    uid: 5,
    lv: 12,
    star: 6,
    rank: 3,
    potential: 6,
    itArmy: TROOP,
  });
});

/**
 * A hidden level or troop counts as empty, whatever its field still holds. Bracketed markup is cut
 * out, leaving the troop's plain name.
 */
function shown(param: ComHeroParam) {
  const view = ComHero.create(param).m_comBase;
  const text = (name: string) => view.getChild(name).text as string;
  const page = (name: string, of: UiComponent = view) => of.findController(name)!.selectedIndex;
  return {
    level: view.getChild('text_lv').visible ? text('text_lv') : '',
    name: text('text_name'),
    star: page('c_star', view.getChild('com_star')),
    animated: !!view.getChild('lod_ani').url,
    troop: page('cArmy') ? text('text_army').replace(/\[.*?\]/g, '') : '',
  };
}

it('shows an owned hero with his troops, a hero from the table, and a troop type', () => {
  const name = (table: string, id: number) => String(TemplateReader.getTemplateById(table, id)!.name);
  const hero = name(TemplateReader.HERO, HERO);
  const star = TemplateReader.getTemplateById(TemplateReader.HERO, HERO)!.star;
  // Potential 6 selects a row with a grade high enough for the glow, and rank 3 reads as "+2".
  expect(shown({ heroUID: 5, isShowAddLevel: true })).toEqual({
    level: '12',
    name: `${hero}+2`,
    star: 6,
    animated: true,
    troop: name(TemplateReader.ARMY, TROOP),
  });
  // The explicit 0 overrides the default 1 that `create` sets for `isShowArmy`.
  expect(shown({ heroUID: 5, isUseDefaultPotential: true, isShowArmy: 0 })).toMatchObject({
    name: hero,
    animated: false,
    troop: '',
  });
  expect(shown({ heroID: HERO })).toEqual({
    level: '',
    name: hero,
    star,
    animated: false,
    troop: TemplateReader.getLanguageById(105441),
  });
  expect(shown({ heroID: TROOP, type: 3 })).toMatchObject({
    name: name(TemplateReader.ARMY, TROOP),
    level: '',
    troop: '',
  });
});

it('clears the previous hero of a cell, and shows the remaining hit points', () => {
  const head = ComHero.create({ heroUID: 5 });
  const com = head.m_comBase;
  expect(shown({ com, heroID: HERO }).level).toBe('');
  ComHero.create({ com, heroUID: 5 });
  const traces = () =>
    (['text_name', 'text_lv', 'text_army', 'lod_frame', 'lod_job', 'lod_quality'] as const).filter(
      (name) => com.getChild(name).text || com.getChild(name).icon,
    );
  expect(traces()).toHaveLength(6);
  ComHero.clearSlot(com);
  expect(traces()).toEqual([]);
  ComHero.create({ com, heroUID: 5 });
  const bar = () => [com.findController('status')!.selectedIndex, com.getChild('com_hp').value];
  // A share of 0.4 gives 100 * 0.4 = 40. `undefined` only hides the bar, so the 0 in the last pair
  // is left from the step before.
  expect([0.4, 0, undefined].map((share) => (head.setArmyHP(share), bar()))).toEqual([
    [1, 40],
    [2, 0],
    [0, 0],
  ]);
});
