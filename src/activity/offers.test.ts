import { beforeEach, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ManageBasis } from '../core/ManageBasis';
import { ActivityInfo } from './ActivityInfo';
import { ActivityLogic } from './ActivityLogic';
import { activityOffers } from './offers';

const { ACTIVITY_FUND: FUND, ACTIVITY_PAY_DISCOUNT: DISCOUNT, ACTIVITY_RECHARGE_REBATE: REBATE } = ACTIVITY_TAB;
const NOW = 1000;

beforeEach(() => void (ManageBasis.CharData = { time: NOW } as never));

it.each<
  [string, number, { mapOtherInfo: Record<string, number>; mapItem?: Map<number, { status: number }> } | null, boolean]
>([
  ['no activity', FUND, null, false],
  ['one fund left', FUND, { mapOtherInfo: { fund1: 1, fund2: 0 } }, true],
  ['both funds bought', FUND, { mapOtherInfo: { fund1: 1, fund2: 1 } }, false],
  ['a card that has run out', DISCOUNT, { mapOtherInfo: { buyTime: NOW - 1 } }, true],
  ['a card that still runs', DISCOUNT, { mapOtherInfo: { buyTime: NOW + 1 } }, false],
  ['a rebate to buy', REBATE, { mapOtherInfo: { buyId: 2, buyTime: 0 }, mapItem: new Map([[2, { status: 0 }]]) }, true],
  ['a rebate taken', REBATE, { mapOtherInfo: { buyId: 2, buyTime: 0 }, mapItem: new Map([[2, { status: 1 }]]) }, false],
  ['a rebate without its row', REBATE, { mapOtherInfo: { buyId: 3, buyTime: 0 }, mapItem: new Map() }, false],
])('%s', (_name, tab, activity, worth) => {
  vi.spyOn(ActivityLogic.inst, 'getDataByPanelID').mockImplementation((id) =>
    id === tab && activity ? Object.assign(new ActivityInfo(), activity) : null,
  );
  expect(new Map(activityOffers).get(tab)!()).toBe(worth);
});
