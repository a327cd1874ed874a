/*
 * Runs the unit label and the attribute popup in a headless world and checks the texts, controller
 * pages and requests they produce. Setup happens once, so its mocks and the list of sent requests
 * last through both tests. The first test puts an owned hero, a hero taken from the templates and
 * a troop type into the same label, one after another. The second opens the popup with two sets of
 * attributes and reads its rows.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { ManageBasis } from '../../../core/ManageBasis';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { catchRequests, sent } from '../../../core/testing/sentRequests';
import type { World } from '../../../engine/testing/headless';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { LegionData } from '../../../legion/LegionData';
import { CharData } from '../../../player/CharData';
import { loadPanelCode, startPanels, viewOf } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { HeroUI_Label } from './HeroUI_Label';
import { partOf } from '../../../core/testing/partOf';

let world: World;
/**
 * The mocked `isCrossService` reads this at each call, so a test can switch it after setup.
 */
let crossServer = false;

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  // Matches the number behind the slash in the level texts, such as "Lv. 12/30".
  CharData.m_aryBaseAttr = { 20199: 30 };
  Object.assign(CharData, { m_playerUid: 7, m_name: 'Nikias' });
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  catchRequests();
  ManageBasis.CrossServerLogic = partOf({ isCrossService: () => crossServer });
  vi.spyOn(LegionData, 'isHaveLegion').mockReturnValue(true);
  ManageBasis.classes.LegionData = partOf({ inst: { legionID: 3 } });
});

it('shows owned heroes, other heroes and troop types differently, and shares only what the player owns', () => {
  const label = new HeroUI_Label();
  const view = label.m_comBase;
  // A function, because the one view is redrawn for each unit and must be read again.
  const shown = () => [
    view.getChild('text_name').text,
    view.getChild('text_lv').text,
    view.findController('c_tips')!.selectedIndex,
    view.getChild('btn_share').visible,
    view.getChild('lst_goodAtList').numItems,
  ];
  const hero = Object.assign(new HeroDataClass(), {
    id: 1001,
    uid: 11,
    name: 'Leandros',
    lv: 12,
    rank: 3,
    star: 2,
    potential: 4,
    attributes: { atk: 1234 },
  });
  HeroData.getHero()[1001] = hero;
  label.ondisplay();

  label.setData(hero);
  label.changeState(0);
  expect(shown()).toEqual(['Leandros+2', 'Lv. 12/30', 0, true, 2]);
  view.getChild('btn_share').getChild('btn_world').dispatch('click');
  // From here the same world button must use channel 10 instead of 1.
  crossServer = true;
  Object.assign(ManageBasis.CharData, { time: ManageBasis.CharData.time + 1000 });
  view.getChild('btn_share').getChild('btn_world').dispatch('click');
  view.getChild('btn_share').getChild('btn_faction').dispatch('click');
  // `lineValue` joins player 7, hero uid 11, id 1001, rank 3, level 12, star 2 and potential 4.
  const card = { text: 'Nikias shows a hero.', lineId: 4, lineValue: '7:11:1001:3:12:2:4' };
  // Compares the whole list, so an additional request or another click order fails too.
  expect(sent.map(([, body]) => body)).toEqual([1, 10, 2].map((channelId) => ({ channelId, ...card })));

  const aldric = TemplateReader.getTemplateById(TemplateReader.HERO, 1002)!;
  // Hero 1002 was not added to `HeroData`, hence page 2 and no share button.
  label.setData(partOf(aldric));
  label.changeState(0);
  expect(shown()).toEqual(['Aldric', 'Lv. 1/30', 2, false, 2]);
  // The expected attack comes from the template's own `prop`, so changed table values do not break
  // the check.
  expect(
    (view.getChild('lst_prop').rowAt(0) as UiOf<'Hero3/HeroInfoPart.lst_prop_item'>).getChild('text_prop').text,
  ).toBe(/atk_0_(\d+)/.exec(aldric.prop)![1]);

  label.setData(
    Object.assign(new ArmyClassData(), {
      id: 101,
      uid: 5,
      lv: 8,
      quality: 3,
      armyData: { name: 'Shield Line', country: 1 },
    }),
    1,
  );
  label.changeState(1);
  expect(shown()).toEqual(['Shield Line', 'Lv. 8/30', 1, true, 0]);
});

it('lists every attribute as the sum of two sources, with one decimal for percentages', () => {
  openPanel(Idx.HEROPROPPOP, { prop: { atk: 100, bdmg: 1234 }, second: { atk: 20, def: 7 } });
  world.advance(50);
  const list = viewOf(Idx.HEROPROPPOP).getChild('lst_prop');
  // Rows follow the order of `getNewProp`, so a key's position there is its row.
  const value = (key: string) =>
    (
      list.rowAt(
        HeroData.getNewProp().findIndex(([known]) => known === key),
      ) as UiOf<'Hero3/com_propDetail.lst_prop_item'>
    ).getChild('text_prop').text;
  expect(list.numItems).toBe(HeroData.getNewProp().length);
  // 100 + 20 gives 120; `def` is in one source only, `maxhp` in neither. 1234 stands for 12.34%
  // and is shown as 12.3%, while zero has no decimal.
  expect(['atk', 'def', 'maxhp', 'bdmg', 'debdmg'].map(value)).toEqual(['120', '7', '0', '12.3%', '0%']);
});
