/*
 * Checks how a reward's status follows from the server's mark, platform progress and membership,
 * and how contacts and service pictures are picked. The tests share the progress map of
 * `ActivitySdkNewLogic.inst` and the global `hostPage`, so hooks refill the map before each test
 * and delete the host page fields after it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { superVipContact } from '../activity/channel/superVipContact';
import { hostPage } from '../core/hostPage';
import { ActivitySdkNewLogic } from './ActivitySdkNewLogic';
import { serviceAddress } from './CustomerService';
import { GiftStatus } from './giftStatus';
import { VipStatus, vipStatus } from './vipStatus';

const { CLAIMABLE, NOT_YET, TAKEN } = GiftStatus;
/**
 * Keys are gift ids: 1 is taken, 2 is reached, 3 is not reached yet. Gift and membership tests
 * both read these, so a changed status affects both.
 */
const activity = {
  mapItem: new Map([
    [1, { status: 2 }],
    [2, { status: 1 }],
    [3, { status: 0 }],
  ]),
};

beforeEach(() => {
  ActivitySdkNewLogic.inst.tempMap.clear();
  // Progress 2 for kind 5 satisfies `data: 1` but not `data: 3`. The key is a string, although the
  // rows give `type` as a number.
  ActivitySdkNewLogic.inst.tempMap.set('5', 2);
});

afterEach(() => {
  for (const name of ['hasMicro', 'showMicroGetAwardView', 'testchannel']) delete hostPage[name];
});

// Kind 3 depends on the desktop program: elsewhere, even gift 2, which the server marks as
// reached, is NOT_YET.
it.each([
  ['taken', { id: 1, type: 5, data: 1 }, false, TAKEN],
  ['marked by the server', { id: 2, type: 5, data: 9 }, false, CLAIMABLE],
  ['reached on the platform', { id: 3, type: 5, data: 1 }, false, CLAIMABLE],
  ['not reached', { id: 3, type: 5, data: 3 }, false, NOT_YET],
  ['of a kind that the page has not reported', { id: 3, type: 7, data: 0 }, false, NOT_YET],
  ['of the desktop program, elsewhere', { id: 2, type: 3, data: 1 }, false, NOT_YET],
  ['of the desktop program, there', { id: 3, type: 3, data: 1 }, true, CLAIMABLE],
])('a gift %s', (_, row, inClient, status) => {
  if (inClient) Object.assign(hostPage, { hasMicro: () => 'client.html', showMicroGetAwardView: () => true });
  expect(ActivitySdkNewLogic.getSdkStatusByTemp(row, activity)).toBe(status);
});

// The text `600` contains `60`, so a plain substring search would fail the first check.
it('compares whole entries in lists of channels', () => {
  hostPage.testchannel = 60;
  expect(ActivitySdkNewLogic.getChannelArrInTemp([{ operator: '410,600' }])).toEqual([]);
  hostPage.testchannel = 600;
  expect(ActivitySdkNewLogic.getChannelArrInTemp([{ operator: '410,600' }])).toHaveLength(1);
});

const member = (power: number, buleVipLevel: number) => ({ power, buleVipLevel }) as never;

// A taken gift stays TAKEN without a member, whereas a reached one still needs a member.
it.each([
  [member(22, 3), { id: 3, power: '22,24', lv: 3 }, false, VipStatus.CLAIMABLE],
  [member(21, 7), { id: 3, power: '22,24', lv: 3 }, false, VipStatus.NOT_ENTITLED],
  [null, { id: 1, power: '22' }, false, VipStatus.TAKEN],
  [member(21, 1), { id: 2 }, true, VipStatus.CLAIMABLE],
  [member(21, 1), { id: 3 }, true, VipStatus.LEVEL_TOO_LOW],
  [null, { id: 2 }, true, VipStatus.NOT_ENTITLED],
])('members of the platform: %o', (who, row, byLevel, status) => {
  expect(vipStatus(who, row, activity, byLevel)).toBe(status);
});

// Ten points of `vipExp` make one unit of the threshold, so 9995 still leaves 1 of 1000.
it.each([
  ['600,1,12345678,1000', 9995, { isCode: false, remaining: 1 }],
  ['600,1,old,5|600,2,pay_12,1000', 10_000, { isCode: true, remaining: 0, look: 2 }],
  ['5,1,x,1000', 0, { text: '', threshold: 0 }],
])('the personal service behind "%s"', (entries, vipExp, contact) => {
  expect(superVipContact(entries, '600', vipExp)).toMatchObject(contact);
});

// Server 300 lies outside both ranges and gets the picture of the last valid one; the key `wrong`
// is passed over.
it.each([
  [50, 'a.png'],
  [150, 'b.png'],
  [300, 'b.png'],
])('server %i has the service picture %s', (server, picture) => {
  const service = {
    qrcode: { '1-100': 'a.png', '101-200': 'b.png', wrong: 'c.png' },
    cdn_root: 'https://cdn.example/',
    ver: 3,
  };
  expect(serviceAddress(service, server)).toBe(`https://cdn.example/${picture}?3`);
});
