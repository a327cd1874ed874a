/*
 * Checks what the skill block shows for heroes and troops, and which panels its clicks open. One
 * block serves all tests, so each `setData` must replace what the previous unit left there. Panels
 * are not really opened: a mock collects their ids and records in `opened`, which is not emptied
 * between tests. The first test compares that whole list and therefore has to run first; the later
 * ones look at the last entry.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { CharData } from '../../../player/CharData';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { startPanels } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { ArmyClassData } from '../../troops/ArmyClassData';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { HeroUI_SkillCombine } from './HeroUI_SkillCombine';
import { partOf } from '../../../core/testing/partOf';
import { ItemId } from '../../../core/testing/ids';

const opened: unknown[] = [];
let block: HeroUI_SkillCombine;

/**
 * `active` is a separate parameter because it lies inside `armyData`: overriding that through
 * `fields` would replace `sk` and `addition` as well. The four shares in `addition` (40, 15, 20,
 * 25) add up to 100.
 */
const troop = (fields: Partial<ArmyClassData>, active = `3:${ItemId.STANDARD_OF_THE_SHIELD_LINE}:10`) =>
  Object.assign(new ArmyClassData(), {
    id: 101,
    star: 6,
    skills: [10101, 12101, 0, 0, 0],
    armyData: { sk: 10101, active, addition: 'all:0:40,country:2:15,job:3:20,id:1001:25' },
    ...fields,
  });
const part = () => block.m_comBase.getChild('Com_Property');

beforeAll(() => {
  // The step's own condition asks for level 9 and its tree root 3 for level 7, so the text shows
  // which one was used.
  startPanels({
    [TemplateReader.TECH_PROGRESS]: { key: ['id', 'parent', 'unlock'], data: [[3000102, 30001, '1:4:9']] },
    [TemplateReader.TECH_TREE]: {
      key: ['id', 'prebuilding'],
      data: [
        [3, '1:4:7'],
        [30001, ''],
      ],
    },
  });
  // Less than the 10 items needed for activation.
  vi.spyOn(CharData, 'getResValue').mockReturnValue(4);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // `push` returns the new length, so the mock reports true.
  vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation((id, record) => !!opened.push([id, record]));
  block = new HeroUI_SkillCombine();
});

it('shows when skills awaken only for a hero the player does not own', () => {
  const hint = () => block.m_comBase.getChild('text_tips').visible;
  const row = TemplateReader.getTemplateById(TemplateReader.HERO, 1001)!;
  // A copy, so that the template row stays unchanged.
  block.setData({ ...row, hadNeedSoul: 0 });
  const skills = block.m_comBase.getChild('lst_skill');
  expect([block.m_comBase.getController('c_status').selectedIndex, hint()]).toEqual([2, true]);
  skills.rowAt(1)!.dispatch('click');
  const ownedHero = Object.assign(new HeroDataClass(), { id: 1001, uid: 5, potential: 4, FSkLv: [3, 0, 0, 0] });
  HeroData.getHero()[1001] = ownedHero;
  block.setData(ownedHero);
  expect([block.m_comBase.getController('c_status').selectedIndex, hint()]).toEqual([0, false]);
  // The 3 in the expected string is the first entry of `FSkLv`.
  skills.rowAt(0)!.dispatch('click');
  expect(opened).toEqual([
    [Idx.COMMON_HERO_SKILL_TIPS, expect.objectContaining({ str: '9:1421001:1:1:1:1001', type: 1 })],
    [Idx.COMMON_HERO_SKILL_TIPS, expect.objectContaining({ str: '9:1411001:3:0:0:1001', type: 0 })],
  ]);
});

// The last two columns are the page of "activeType" and the number of item rows. The technology
// stands first in the mixed case, since the block looks for it only in the first cost.
it.each([
  ['items', `3:${ItemId.STANDARD_OF_THE_SHIELD_LINE}:10`, 0, 1],
  ['a technology', '6:3000102:1', 3, 0],
  ['both', `6:3000102:1,3:${ItemId.STANDARD_OF_THE_SHIELD_LINE}:10`, 1, 1],
])('shows what activates troops: %s', (_what, active, page, items) => {
  block.setData(troop({}, active), 1);
  expect([part().getController('activeType').selectedIndex, part().getChild('lst_item').numItems]).toEqual([
    page,
    items,
  ]);
  // Page 0 means items alone, so there is no technology to check.
  if (!page) return;
  expect(part().getChild('text_techtitle2').text).toContain('9');
  const panelRow = vi.spyOn(PanelManage.inst, 'getPanelUIParam').mockReturnValue(partOf({}));
  part().getChild('btn_tech').dispatch('click');
  // Restored before the check, so that a failed expectation cannot leave the mock behind.
  panelRow.mockRestore();
  expect(opened.at(-1)).toEqual([Idx.TECH_DLG, expect.objectContaining({ techID: 3, uplevelTechID: 30001 })]);
});

// The hero meets all conditions but the job: 40 + 15 + 25 = 80. A low star darkens the rows but
// leaves the match at 80; without a hero it counts as 100.
it.each([
  ['a hero of the right country', {}, 1, [1, 1, 0, 1], 80],
  ['a star that is too low', { star: 2 }, 2, [0, 0, 0, 0], 80],
  ['no hero', { ithero: 0 }, 1, [0, 0, 0, 0], 100],
] as const)('lights the conditions that the leader of troops meets: %s', (_what, fields, page, lit, match) => {
  // `islock` 1 marks the troops as owned, which shows support instead of activation.
  block.setData(troop({ islock: 1, ithero: 1001, ...fields }), 1);
  const rows = [0, 1, 2, 3].map((index) => part().getChild('lis_addition').rowAt(index)!);
  expect([
    part().getController('c_open').selectedIndex,
    rows.map((row) => row.findController('c_open')!.selectedIndex),
  ]).toEqual([page, lit]);
  const shown = vi.spyOn(PanelManage.inst, 'getPanelUIParam').mockReturnValue(partOf({}));
  rows[0].dispatch('click');
  shown.mockRestore();
  // `talentRoot` counts from 1, so row 0 gives 1.
  expect(opened.at(-1)).toEqual([Idx.CAMP_SUP_TIPS, expect.objectContaining({ talentRoot: 1, pipeiNum: match })]);
});
