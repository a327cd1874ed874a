/*
 * Checks that prices set in yuan appear as ten times as much colour gold, and that the recharge
 * window shows a bonus only on its colour gold page. Each test puts data straight into the shared
 * game state, opens a real window or page on it, and reads the labels back. That state is not
 * reset between tests, so the switches and the clock from the setup hold for all of them.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { TemplateReader } from '../core/TemplateReader';
import { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityParam } from '../activity/ActivityParam';
import { activities } from '../activity/heldActivities';
import { ActivityGift } from '../activity/pages/ActivityGift';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { PlayerLogic } from '../player/PlayerLogic';
import { WMapReputationMain } from '../worldmap/offices/WMapReputationMain';
import { RechargeUI, GoldPage } from './recharge/RechargeUI';
import { TriggerGift } from './gifts/TriggerGift';
import { TriggerGiftLogic } from './gifts/TriggerGiftLogic';

const {
  ColorGoldSwitchType_DEFAULT: DEFAULT,
  ColorGoldSwitchType_R2C: FOR_MONEY,
  ColorGoldSwitchType_C2G: FOR_COLOR_GOLD,
} = ColorGoldSwitchType;
const NOW = 1_700_000_000;

beforeAll(() => {
  startPanels();
  vi.spyOn(CharData, 'getCurServerTime').mockReturnValue(NOW);
  // The three pack tests expect colour gold prices although the DEFAULT list names no product.
  CharData.m_mapColorGoldSwitch = { [DEFAULT]: [], [FOR_MONEY]: ['1'], [FOR_COLOR_GOLD]: ['21'] };
});

it('shows both prices of an offer for ¥6 instead of ¥20 in colour gold', () => {
  const pack = { uid: 2, id: 1, state: 0, extraItem: '', planid: 1 };
  // The offer starts at the mocked time, so none of its time has passed when `onDisplay` calls
  // `updateList`; without a running group the window would not open.
  TriggerGiftLogic.recvAddInfo({ info: { id: 1, uid: 1, startTime: NOW, times: 1, isFirst: true, infos: [pack] } });
  const window = new TriggerGift();
  window.onDisplay();
  // The old price is 20 × 10 = 200, and the button asks 6 × 10 = 60.
  expect(window.view.getChild('lbl_cost').title).toBe('200');
  expect(window.view.getChild('btn_buy').getChild('costLabel').title).toBe('60');
});

it('shows both prices of a pack for ¥6 instead of ¥12 in colour gold', () => {
  const define = TemplateReader.getTemplateArray(TemplateReader.ACTIVITY_DEFINE).find(
    ({ panelid }) => panelid === ACTIVITY_TAB.ACTIVITY_GIFT,
  )!;
  const activity = Object.assign(new ActivityInfo(), {
    activityId: 62,
    status: 1,
    temActivityPlan: TemplateReader.getTemplateById(TemplateReader.ACTIVITY_PLAN, 62)!,
    temActivityDefine: define,
    mapItem: new Map(TemplateReader.getTemplateArray('GiftPackage_1').map(({ id }) => [id, { status: 0 }])),
  });
  // Must come before `onDisplay`, which gets only the id 62 and no activity object.
  activities.set(62, activity);
  const page = new ActivityGift();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: 62 }));
  const card = page.view.getChild('lst_shop').rowAt(0)!;
  expect(card.getChild('com_before').getChild('title').text).toBe('120');
  expect(card.getChild('btn_buy').getChild('costLabel').title).toBe('60');
});

it('the pack of an officer rank for ¥12 costs 120 colour gold', () => {
  CharData.PosLv = 201;
  // The only entry is for 202, one above `PosLv`, and has no units. The cast lets this partial
  // object stand in for the full type.
  PlayerLogic.funcMissDt.CityOfficerLevel = { procs: new Map([[202, { units: [] }]]) } as never;
  const window = new WMapReputationMain();
  window.onDisplay();
  expect(window.view.getChild('btn_recharge').getChild('costLabel').title).toBe('120');
});

it('colour gold has no bonus; gold bought with it has one', () => {
  const bonusOf = (kind: GoldPage) => {
    const page = new RechargeUI(kind);
    page.onDisplay();
    // Hidden children stay in the list, so they are dropped before counting.
    const shown = page.view
      .getChild('lst_goods')
      .rowAt(0)!
      .children.filter(({ node }) => node.visible);
    return shown.filter(({ name, text }) => name === 'com_goods_more' || text === 'Bonus').length;
  };
  // The results keep the order of the kinds: 0 for money, 2 for colour gold.
  expect([GoldPage.FOR_MONEY, GoldPage.FOR_COLOUR_GOLD].map(bonusOf)).toEqual([0, 2]);
});
