/*
 * Checks the card that presents a hero or troops the player has just received, from the mark for
 * something new to the closing click and the question that may follow it. `show` opens the card
 * and `tap` clicks on it after moving a mocked clock, because the card refuses to close too early.
 * Whether something is new comes from the maps in `HeroLogic` and `CampLogic`, which the tests set
 * before they open the card. The last test calls `troopSkills` directly and needs no panel.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as Idx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { World } from '../../engine/testing/headless';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, isShown, loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { MessageBox } from '../../ui/widgets/MessageBox';
import '../../ui/widgets/register';
import { CampLogic } from '../troops/CampLogic';
import { troopSkills } from './CommonHeroShow';
import { HeroData } from './HeroData';
import { HeroDataClass } from './HeroDataClass';
import { HeroLogic } from './HeroLogic';
import '../register';
import { LegionData } from '../../legion/LegionData';

Object.assign(ManageBasis.classes, { LegionData });

const HERO = 1006;
const TROOPS = 105;

let world: World;
/**
 * Server time in seconds. It moves just in `tap`; `world.advance` runs the panels but leaves it as
 * it is.
 */
let now = 1_700_000_000;
const card = () => viewOf(Idx.COMMON_HERO_SHOW);
const isNew = () => pageOf(card(), 'c_hero') === 0;

function show(fields: object): void {
  openPanel(Idx.COMMON_HERO_SHOW, fields);
  world.advance(50);
}

function tap(after: number): void {
  // The clock must move before the click, since the card compares the time at that moment.
  now += after;
  childAt(card(), 'lod_pos').dispatch('click');
  world.advance(50);
}

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  vi.spyOn(TimeUtil, 'curStimeStamp', 'get').mockImplementation(() => now);
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  MessageBox.clearAllMessageBox();
});

it('shows a hero as new once, then the souls that a duplicate of this star returns', () => {
  // Marks the hero as newly received. The first card uses this up, so the second one treats him as
  // a duplicate.
  HeroLogic.getHeroMap[HERO] = true;
  show({ heroID: HERO });
  expect(isNew()).toBe(true);
  PanelManage.inst.hidePanel(Idx.COMMON_HERO_SHOW);
  show({ heroID: HERO, heroStar: 3 });
  // The 2 is `SoulsFor.DUPLICATE`, so the number comes from the `backNum` column of star 3.
  const souls = HeroData.getHeroSoulNum(
    TemplateReader.getTemplateById(TemplateReader.HERO, HERO)!,
    TemplateReader.getTemplateById(TemplateReader.HEROSTAR, 3),
    2,
  );
  // Guards the text check below: a missing table value would give 0, which could match by chance.
  expect(souls).toBeGreaterThan(0);
  expect([isNew(), pageOf(childAt(card(), 'com_star'), 'c_star')]).toEqual([false, 3]);
  expect(childAt(card(), 'text_change').text).toContain(String(souls));
});

it('offers to share a new hero as soon as his record has arrived', () => {
  const isOffered = () => childAt(card(), 'btn_share').visible;
  show({ heroID: HERO });
  const before = isOffered();
  HeroData.getHero()[HERO] = Object.assign(new HeroDataClass(), { id: HERO, uid: 7 });
  GameEventManager.event(GameEventType.HERO_UPDATA);
  world.advance(50);
  // Removed before the assertion, so that a failure cannot leave an owned hero to later tests. The
  // button keeps its state, as no further event is sent.
  delete HeroData.getHero()[HERO];
  expect([before, isOffered()]).toEqual([false, true]);
});

it('can be closed after a second, and then sends its event', () => {
  const onHide = vi.fn();
  GameEventManager.on(GameEventType.COMMON_HERO_SHOW_HIDE, null, onHide);
  show({ heroID: HERO });
  // One second after opening is still too early; the second tap comes at two seconds and closes
  // the card.
  tap(1);
  expect([isShown(Idx.COMMON_HERO_SHOW), onHide.mock.calls.length]).toEqual([true, 0]);
  tap(1);
  expect([isShown(Idx.COMMON_HERO_SHOW), onHide.mock.calls.length]).toEqual([false, 1]);
});

it.each([
  ['new troops, and a hero of the team has none', true, false, true],
  ['every hero of the team leads troops', true, true, false],
  ['the troops are a duplicate', false, false, false],
])('asks whether a hero should lead the new troops: %s', (_what, fresh, everybodyLeads, asks) => {
  vi.spyOn(HeroData, 'getZXIsEmptyArmy').mockReturnValue(everybodyLeads);
  CampLogic.getCampMap[TROOPS] = fresh;
  show({ armyID: TROOPS });
  // Two seconds are enough to close the card, so if it stays open, the question is the reason.
  tap(2);
  const [box] = PanelManage.inst.getPanelById(Idx.COMMON_MESSAGEBOX)?.BoxShowMap.values() ?? [];
  expect([!!box, isShown(Idx.COMMON_HERO_SHOW)]).toEqual([asks, asks]);
  if (!box) return;
  // Mocked so that the click on OK just records the request and the camp window does not open.
  const opened = vi.spyOn(ManageBasis.PanelManage, 'showPanel').mockReturnValue(true);
  box.com.getChild('butn_ok_ltx').dispatch('click');
  world.advance(50);
  expect(opened.mock.calls.map(([id, record]) => [id, record])).toEqual([
    [Idx.HERO_CAMP_UI, expect.objectContaining({ bindArmyID: TROOPS, selectTopJobPt: 1 })],
  ]);
  opened.mockRestore();
  expect(isShown(Idx.COMMON_HERO_SHOW)).toBe(false);
});

// The third group gives the main skill from its first number, 14 to 1402, and 15 is left out. The
// earlier groups give the others from last to first: 13, 12, 11 become 1302, 1202, 1102. Without a
// third group, the main skill is the second argument, 7.
it.each([
  ['11,12|13|14,15', { main: 1402, others: [1302, 1202, 1102] }],
  ['11|12', { main: 7, others: [1202, 1102] }],
])('finds the skills of troops in %s', (refining, skills) => expect(troopSkills(refining, 7)).toEqual(skills));
