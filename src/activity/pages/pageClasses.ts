import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import type { ActivityPage } from '../ActivityPage';
import { ActivityExchangeLimitedTime } from './ActivityExchangeLimitedTime';
import { ActivityGetBack } from './ActivityGetBack';
import { ActivityLateLog } from './ActivityLateLog';
import { ActivityLimitedTimeTarget } from './ActivityLimitedTimeTarget';
import { ActivityPublicList } from './ActivityPublicList';
import { ActivitySign } from './ActivitySign';

/** What the activity dialogs show, by the `panelid` of an activity's kind. */
export const pageClasses: Partial<Record<number, new () => ActivityPage>> = {
  [ACTIVITY_TAB.ACTIVITY_EXCHANGE_LIMITED_TIME]: ActivityExchangeLimitedTime,
  [ACTIVITY_TAB.ACTIVITY_PUBLIC_LIST]: ActivityPublicList,
  [ACTIVITY_TAB.ACTIVITY_GETBACK]: ActivityGetBack,
  [ACTIVITY_TAB.ACTIVITY_SIGN_DAY]: ActivitySign,
  [ACTIVITY_TAB.ACTIVITY_LATELOG]: ActivityLateLog,
  [ACTIVITY_TAB.ACTIVITY_LIMITED_TIME_TARGET]: ActivityLimitedTimeTarget,
};
