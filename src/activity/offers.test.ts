/*
 * Checks, one table row per case, whether `activityOffers` finds a panel worth showing. Every case
 * starts from the same clock and the same small pack table. It then replaces the lookup by panel
 * id with one that knows a single made-up activity, takes the panel's check out of the real list
 * and calls it.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import { ActivityInfo, STATUS_CLOSED, STATUS_RUNNING } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { ActivityLogic } from './ActivityLogic';
import { activityOffers } from './offers';
import { partOf } from '../core/testing/partOf';
import '../player/testing/player';

const {
  ACTIVITY_DOUBLEPAY: DOUBLE,
  ACTIVITY_FUND: FUND,
  ACTIVITY_GIFT: GIFT,
  ACTIVITY_PAY_DISCOUNT: DISCOUNT,
  ACTIVITY_RECHARGE_REBATE: REBATE,
} = ACTIVITY_TAB;
const NOW = 1000;

/** The second digit of a pack's id is the number of its tab. */
const PACKS = [11001, 11002, 12001];
/**
 * Statuses go to the packs by position. `packs(CLAIMED, 0, 0)` claims 11001, which leaves 11002 in
 * tab 1 and 12001 in tab 2, so two tabs are expected to remain. `packs(0, 0, CLAIMED)` leaves tab
 * 1 alone.
 */
const packs = (...statuses: number[]) => ({
  temActivityDefine: { template: 'GiftPackage_1' },
  mapItem: new Map(PACKS.map((id, i) => [id, { status: statuses[i] }])),
});

beforeEach(() => {
  ManageBasis.CharData = partOf({ time: NOW });
  // The table's name must match `template` in `packs`.
  TemplateReader.useTables({ GiftPackage_1: { key: ['id'], data: PACKS.map((id) => [id]) } });
});

it.each<
  [
    string,
    number,
    { status?: number; mapOtherInfo?: Record<string, number>; mapItem?: Map<number, { status: number }> } | null,
    boolean,
  ]
>([
  ['no activity', FUND, null, false],
  ['one fund left', FUND, { mapOtherInfo: { fund1: 1, fund2: 0 } }, true],
  ['a fund that is closed', FUND, { status: STATUS_CLOSED, mapOtherInfo: {} }, false],
  ['both funds bought', FUND, { mapOtherInfo: { fund1: 1, fund2: 1 } }, false],
  ['a card that has run out', DISCOUNT, { mapOtherInfo: { buyTime: NOW - 1 } }, true],
  ['a card that still runs', DISCOUNT, { mapOtherInfo: { buyTime: NOW + 1 } }, false],
  ['a rebate to buy', REBATE, { mapOtherInfo: { buyId: 2, buyTime: 0 }, mapItem: new Map([[2, { status: 0 }]]) }, true],
  ['a rebate taken', REBATE, { mapOtherInfo: { buyId: 2, buyTime: 0 }, mapItem: new Map([[2, { status: 1 }]]) }, false],
  ['a rebate without its row', REBATE, { mapOtherInfo: { buyId: 3, buyTime: 0 }, mapItem: new Map() }, false],
  ['packs in two tabs', GIFT, packs(CLAIMED, 0, 0), true],
  ['packs in one tab only', GIFT, packs(0, 0, CLAIMED), false],
  ['steps of payment', DOUBLE, {}, true],
])('decides whether offers are worth showing: %s', (_name, tab, activity, worth) => {
  // The fields of the case are copied last, so a case can override the running status, as the
  // closed fund does.
  vi.spyOn(ActivityLogic.inst, 'getDataByPanelID').mockImplementation((id) =>
    id === tab && activity ? Object.assign(new ActivityInfo(), { status: STATUS_RUNNING }, activity) : null,
  );
  // `toBe` is strict: a check that returned undefined instead of false would fail.
  expect(new Map(activityOffers).get(tab)!()).toBe(worth);
});
