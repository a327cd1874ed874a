/*
 * Shows the exchange page with a prepared activity and clicks its controls as a player would, from
 * the list of sources to the window for several exchanges. Each test calls `openMarket`, which
 * stores the activity and then displays a page for it. The tests share `ownSilver`, the balance
 * that the mocked player reports, so a test that lowers it must raise it again for the next one.
 */
import { updateActivityBaseInfo } from '../receivedActivities';
import { beforeAll, expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { decode, encode } from '../../proto/codec';
import { childAt, loadPanelCode, rowOf, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityParam } from '../ActivityParam';
import { ActivityExchangeLimitedTime } from './ActivityExchangeLimitedTime';
import '../../player/testing/player';
import '../../ui/widgets/register';
import '../register';

const MARKET = 22;
const SILVER = 10002;
const PAYABLE = 1;
let ownSilver = 70_000;
let world: World;

/**
 * The activity passes through the codec before it is stored, so the page works with a decoded
 * message and not with this plain object. The entry with key 2 has three exchanges left, and the
 * last test relies on that number.
 */
function openMarket() {
  const info = {
    activityId: MARKET,
    planid: MARKET,
    status: 1,
    endTime: -1,
    showTime: -1,
    selfInfo: { detailInfos: { 2: { leftnum: 3 } } },
  };
  updateActivityBaseInfo(
    decode('ProtoActivity.ActivityBaseInfo', encode('ProtoActivity.ActivityBaseInfo', info)),
    true,
  );
  const page = new ActivityExchangeLimitedTime();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: MARKET }));
  return page;
}

beforeAll(async () => {
  await loadPanelCode();
  // `getResValue` reads `ownSilver` at each call, so a later assignment changes the balance. It
  // ignores which resource is asked for, so all resources have the same amount.
  world = startPanels({}, { getResValue: () => ownSilver });
  ManageBasis.ActivityLogic = ActivityLogic.inst;
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
});

it('links a required resource to the warehouse', () => {
  const jump = vi.spyOn(ManageBasis.PanelManage, 'Jump').mockReturnValue();
  const page = openMarket();
  childAt(page.m_comBase, 'btn_from').dispatch('click');
  // Rows count from 0, so this is the second source. The click on `btn_from` comes first because
  // `onClickFrom` draws the sources when it shows the list.
  const silver = rowOf(childAt(page.m_comBase, 'com_tips'), 'lst_item', 1);
  const ways = childAt<UiList<UiComponent>>(silver, 'lst_tips').children as UiComponent[];
  childAt(
    ways.find((way) => childAt(way, 'text_tips').text === 'Warehouse')!,
    'btn_in',
  ).dispatch('click');
  expect(jump).toHaveBeenCalledWith('-1:20913', `resID:${SILVER}`);
});

it('enables an offer when the player gets enough silver while the page is open', () => {
  ownSilver = 0;
  const { m_comBase: view } = openMarket();
  const state = () => rowOf(view, 'lst_exchange', 1).getController('cState')!.selectedIndex;
  const poor = state();
  ownSilver = 70_000;
  GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
  // Gives the page time to redraw after the event. `poor` is a number saved earlier, so it still
  // holds the state for zero silver.
  world.advance(100);
  expect([poor, state()]).toEqual([0, PAYABLE]);
});

it('shows the total cost of several exchanges, also when the operators have set up the activity', () => {
  openMarket();
  const reward = { id: 1, aim: 5, oldPrice: '', price: '', rewards: '3:60:1', limit: 0 };
  // These rewards name no cost, so the amounts expected below can't come from them. The second
  // page is created after this change and therefore draws the changed activity.
  Object.assign(ActivityLogic.inst.getData(MARKET)!, { isGM: true, aryGMReward: [reward, reward] });
  const page = new ActivityExchangeLimitedTime();
  page.onDisplay(Object.assign(new ActivityParam(), { defaultActID: MARKET }));
  const row = rowOf(page.m_comBase, 'lst_exchange', 1);
  childAt(row, 'btn_cost').dispatch('click');
  const window = viewOf(PanelManageIdx.ACTIVITY_EXCHANGE_VALUE);
  const costs = () =>
    (childAt<UiList>(window, 'lst_cost').children as UiComponent[]).map((cost) => childAt(cost, 'title').text);
  const ofOne = costs();
  childAt(window, 'btn_batchuse').dispatch('click');
  // The costs triple because three exchanges are left: 3 × 20000 = 60000 and 3 × 10000 = 30000.
  // The balance of 70000 covers either total.
  expect([ofOne, costs()]).toEqual([
    ['20000', '10000'],
    ['60000', '30000'],
  ]);
});
