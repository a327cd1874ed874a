import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { onActivity } from '../activities/state';
import { steps } from '../activities/steps';
import { Deed, deedsToday } from '../tasks/deeds';
import { paidSinceStart } from './offerRecords';

// Rewards for money paid on one day, and for money paid in all

const dailyPaymentRewards = steps({
  table: 'PayTime_1',
  isDaily: true,
  goal: ({ money }) => money,
  count: (context) => deedsToday(context, Deed.PAID),
});
onActivity(ACTIVITY_TAB.ACTIVITY_DAILY_RECHARGE, dailyPaymentRewards);
onActivity(PanelManageIdx.ACTIVITY_CS_PAY_ONE_DAY, dailyPaymentRewards);
onActivity(
  ACTIVITY_TAB.ACTIVITY_DOUBLEPAY,
  steps({ table: 'PayTime_1', goal: ({ money }) => money, count: paidSinceStart, sendsExcess: true }),
);
