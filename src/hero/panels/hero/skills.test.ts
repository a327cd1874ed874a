/*
 * Drives the skill page of a hero through its buttons and its list, and checks what the page
 * displays and what it asks for. Requests, opened panels and jumps to another tab all go into one
 * list, `happened`, in the order in which they occur, so a test can compare the whole outcome of
 * its taps at once. The page is created once, and each test puts its own hero on it with `show`,
 * which also empties that list. The number of books and the player's level are set back before
 * each test.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { PanelManageIdx as Idx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { TemplateReader } from '../../../core/TemplateReader';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { PanelManage } from '../../../ui/framework/PanelManage';
import { startPanels } from '../../../ui/framework/testing/panels';
import '../../../ui/widgets/register';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import '../../register';
import { HeroInfoUI_Skill } from './HeroInfoUI_Skill';

const { API } = Proto;
const OWN_SKILLS = [1411001, 1421001, 1431001, 1441001];
const BOOKS = 20024;
/** Number of books that the second level of a skill costs. */
const SECOND_LEVEL = 14;

const itemCounts: Record<string, number> = {};
/**
 * Entries have three shapes: [request code, body], [panel id, record] and ['tab', tab].
 */
const happened: unknown[] = [];
let page: HeroInfoUI_Skill;

/** Shows a hero with these skill levels. A skill may gain one level for every five levels of its hero. */
function show(levels: number[], fields: Partial<HeroDataClass> = {}): HeroDataClass {
  // At hero level 20 the limit is 20 / 5 = 4, so a skill at level 4 waits for the hero, while one
  // at level 3 can still rise. `fields` is merged last and therefore wins over these defaults.
  const hero = Object.assign(
    new HeroDataClass(),
    {
      id: 1001,
      uid: 9,
      lv: 20,
      star: 4,
      potential: 4,
      job: 1,
      FSkId: [...OWN_SKILLS],
      ASkId: [201, 211],
      ASkLv: [1, 0],
      FSkLv: levels,
      OldFSkLv: levels.map((level) => HeroData.getTMLv(level)),
    },
    fields,
  );
  HeroData.getHero()[hero.id] = hero;
  page.setData(hero);
  // Drops what the filling of the page may have recorded, so that a test sees only the effects of
  // its own taps.
  happened.length = 0;
  return hero;
}

const press = (name: 'btn_UpLevel' | 'btn_UpLevel10' | 'btn_UpLevelAll' | 'btn_R') =>
  page.m_comBase.getChild(name).dispatch('click');
const pageAt = (name: 'c_all' | 'c_unactive' | 'c_change') => page.m_comBase.getController(name).selectedIndex;
const cell = (index: number) => page.m_comBase.getChild('lst_Skill').rowAt(index)!;

beforeAll(() => {
  startPanels({}, { getResValue: (id: number) => itemCounts[id] ?? 0 });
  ManageBasis.CharData = CharData;
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[id] ?? 0);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // `push` returns the new length, which is at least 1, so the mock answers true to its caller.
  vi.spyOn(Requests, 'send').mockImplementation((code, body) => !!happened.push([code, body]));
  vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation((id, record) => !!happened.push([id, record]));
  GameEventManager.on(GameEventType.HERO_CAMP_GOTOPAGE, happened, (tab: number) => happened.push(['tab', tab]));
  page = new HeroInfoUI_Skill();
});

beforeEach(() => {
  // Above the hero's level of 20, so that the player's level does not hold the hero back. This
  // also undoes the 20 that one test sets.
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(30);
  itemCounts[BOOKS] = 1000;
});

const source = (count: number) => [
  [Idx.COMMON_ITEM_ACCESSPOPUP, expect.objectContaining({ itemID: BOOKS, demandNum: count })],
];
/**
 * `site` 1 stands for the first skill, which is selected when the page is opened. `mode` tells the
 * two buttons apart: 1 for a single level, 2 for as many as possible.
 */
const raised = (mode: number) => [[API.ProtoHero_HeroUpSkillReq, { heroUid: 9, site: 1, mode }]];
const all = [[API.ProtoHero_HeroOneKeyUpSkillReq, { heroUid: 9 }]];

it('describes the next level, even if its text does not change', () => {
  show([1, 1, 1, 1]);
  // The description follows the selected cell, so each text has to be read before the next cell is
  // clicked.
  const next = (place: number) => {
    cell(place).dispatch('click');
    return page.m_comBase.getChild('text_desc2').text;
  };
  expect([0, 2].map(next)).toEqual([expect.stringContaining('161.33%'), 'The same, a little stronger.']);
});

// With 14 books and levels [3, 1, 1, 1], the three skills at level 1 are affordable, so the
// request goes out. With [4, 1, 1, 1] and one book, the first skill is at the hero's limit, and
// the popup asks for the 14 books of the others.
it.each([
  ['one level', 'btn_UpLevel', [1, 1, 1, 1], 1000, raised(1)],
  ["as many levels as the hero's level allows", 'btn_UpLevel10', [1, 1, 1, 1], 1000, raised(2)],
  ['too few books', 'btn_UpLevel', [1, 1, 1, 1], SECOND_LEVEL - 1, source(SECOND_LEVEL)],
  [
    "the hero's level is too low",
    'btn_UpLevel',
    [4, 1, 1, 1],
    1000,
    [[Idx.COMMON_PROMPT_TEXT, expect.objectContaining({ des: "Raise the hero's level first." })]],
  ],
  ['not learned', 'btn_UpLevel', [0, 1, 1, 1], 1000, []],
  ['at the top', 'btn_UpLevel10', [12, 1, 1, 1], 1000, []],
  ['all, with enough books for the cheapest skill only', 'btn_UpLevelAll', [3, 1, 1, 1], SECOND_LEVEL, all],
  ['all, without enough books for any skill', 'btn_UpLevelAll', [4, 1, 1, 1], 1, source(SECOND_LEVEL)],
  ["all, when the hero's level is too low", 'btn_UpLevelAll', [4, 4, 4, 4], 1000, [['tab', FunctionManageIdx.HERO_LV]]],
  [
    'all, when only a new star opens more skills',
    'btn_UpLevelAll',
    [12, 12, 0, 0],
    1000,
    [['tab', FunctionManageIdx.HERO_ASCEND_STAR]],
  ],
] as const)('a tap raises skills or shows what is missing: %s', (_what, button, levels, books, expected) => {
  show([...levels]);
  // Set after the page has been filled with 1000 books in stock, so the tap itself has to look at
  // the current number.
  itemCounts[BOOKS] = books;
  press(button);
  expect(happened).toEqual(expected);
});

it("shows what to do next when the hero has reached the player's level", () => {
  // Equal to the hero's level, so raising the hero is no way out for skills at level 4.
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(20);
  const stars = vi.spyOn(HeroData, 'HeroGetRed').mockReturnValue(true);
  show([4, 4, 4, 0]);
  // Both taps below add to the same list: the first gives the prompt, the second, with
  // `HeroGetRed` false, the popup for an item.
  expect([pageAt('c_all'), page.m_comBase.getChild('text_lv2').visible]).toEqual([2, true]);
  press('btn_UpLevelAll');
  stars.mockReturnValue(false);
  press('btn_UpLevelAll');
  expect(happened).toEqual([
    [Idx.COMMON_PROMPT_TEXT, expect.objectContaining({ des: TemplateReader.getLanguageById(212126) })],
    [Idx.COMMON_ITEM_ACCESSPOPUP, expect.objectContaining({ itemID: 10021 })],
  ]);
  stars.mockRestore();
});

it('sends nothing while a request is open', () => {
  const open = vi.spyOn(Requests, 'isOpen').mockReturnValue(true);
  show([1, 1, 1, 1]);
  press('btn_UpLevel');
  press('btn_UpLevelAll');
  expect(happened).toEqual([]);
  open.mockRestore();
});

it('shows who owns a borrowed skill, and marks a new skill until it is selected', () => {
  const mark = (index: number) => cell(index).getChild('comSlot').findController('c_tips')!.selectedIndex;
  // The key is the hero's id followed by the skill's id: 1001 and 1421001.
  HeroData.HeroSkillNew['10011421001'] = true;
  const hero = show([1, 1, 0, 12], { FSkId: [1411006, ...OWN_SKILLS.slice(1)] });
  expect([0, 1].map((index) => cell(index).findController('c_fate')!.selectedIndex)).toEqual([1, 0]);
  // 2 marks the new skill and 1 the skill at level 12, the top. Levels 0 and 1 give no mark.
  expect([0, 1, 2, 3].map(mark)).toEqual([0, 2, 0, 1]);
  const list = page.m_comBase.getChild('lst_Skill');
  list.selectedIndex = 1;
  list.event('clickitem', [cell(1)]);
  expect([mark(1), HeroData.HeroSkillNew, list.selectedIndex]).toEqual([0, {}, 1]);

  // The selected skill stays after a reply or a reconnection. When the page is opened, the first skill is selected.
  for (const mode of [1, false]) {
    page.setData(hero, mode);
    expect(list.selectedIndex).toBe(1);
  }
  page.setData(hero);
  expect(list.selectedIndex).toBe(0);
});

it('shows home skills but does not raise them', () => {
  show([1, 1, 1, 1]);
  press('btn_R');
  // The list has two rows because `ASkId` holds two skills.
  expect([page.m_comBase.getChild('lst_Skill').numItems, pageAt('c_unactive'), pageAt('c_change')]).toEqual([2, 3, 1]);
  press('btn_UpLevel');
  expect(happened).toEqual([]);
});
