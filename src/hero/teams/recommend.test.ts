/*
 * Checks the window that lists recommended heroes: which of them it shows and counts, and where
 * the button in a hero's row leads. The second test clicks in the window that the first one opened
 * and left open, so the two must run in this order.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { World } from '../../engine/testing/headless';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { HeroData } from '../heroes/HeroData';
import { HeroDataClass } from '../heroes/HeroDataClass';
import { HeroLogic } from '../heroes/HeroLogic';
import '../register';

const OWNED = 1001;
const SOLD = 1012;
const HIDDEN = 1002;

let world: World;
const view = () => PanelManage.inst.getPanelById(Idx.RECOMMEND_WND)!.m_comBase;
const item = (index: number) => view().getChild('lst_hero').rowAt(index) as UiOf<'Common/Recommend.lst_hero_item'>;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  HeroData.getHero()[OWNED] = Object.assign(new HeroDataClass(), { id: OWNED, uid: 1 });
  vi.spyOn(HeroLogic, 'getIsShowHero').mockImplementation((id) => id !== HIDDEN);
  Object.assign(ManageBasis.classes, { BagData: { inst: { getItemNum: () => 0 } } });
});

it('counts the visible heroes, also one whom the player gets while the window is open', () => {
  // HIDDEN drops out, so row 0 is OWNED, row 1 SOLD and row 2 hero 1006. The title therefore
  // counts one owned hero of three, not of four.
  const aryHero = [OWNED, HIDDEN, SOLD, 1006].map((id) => ({ heroid: String(id), title: 'shield', tips: 'why' }));
  openPanel(Idx.RECOMMEND_WND, { type: Idx.HERO_TEAM_WND, aryHero: aryHero as never });
  world.advance(50);
  const title = view().getChild('com_window').getChild('title');
  expect(title.text).toBe(TemplateReader.getLanguageById(109100, [1, 3]));
  expect([0, 1, 2].map((index) => item(index).findController('c_state')!.selectedIndex)).toEqual([1, 0, 0]);

  // The roster is changed before the event, so that a handler which looks the hero up finds him.
  // The owned heroes then number two of three.
  HeroData.getHero()[1006] = Object.assign(new HeroDataClass(), { id: 1006, uid: 2 });
  GameEventManager.event(GameEventType.HERO_ACTIVE, 1006);
  world.frame();
  expect(item(2).findController('c_state')!.selectedIndex).toBe(1);
  expect(title.text).toBe(TemplateReader.getLanguageById(109100, [2, 3]));
});

it('opens the shop for heroes who can only be bought, otherwise the sources of their souls', () => {
  const asked = vi.spyOn(PanelManage.inst, 'getPanelUIParam');
  for (const index of [1, 2]) item(index).getChild('btn_get').dispatch('click');
  const ids = asked.mock.calls.map(([id]) => id);
  expect(ids).toEqual(expect.arrayContaining([Idx.RECHARGE_DLG, Idx.COMMON_ITEM_ACCESSPOPUP]));
  // `indexOf` gives -1 for an absent id, which would pass as smaller, so this comparison relies on
  // the check above. The order ties the shop to row 1, SOLD, and the sources to row 2.
  expect(ids.indexOf(Idx.RECHARGE_DLG)).toBeLessThan(ids.indexOf(Idx.COMMON_ITEM_ACCESSPOPUP));
});
