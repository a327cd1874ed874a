/*
 * Supplies samples for windows that depend on the distribution channel. Most entries go through
 * startActivity, which sets the host page, the VIP record and a single running activity in shared
 * singletons, then returns the tab that points at that activity. The remaining entries return
 * plain fields, and one of them also sets the channel on QF_SdkProcess.
 */
import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { hostPage } from '../../../src/core/hostPage';
import { LoginLogic } from '../../../src/net/LoginLogic';
import { ActivitySdkNewLogic } from '../../../src/platform/ActivitySdkNewLogic';
import { QF_SdkProcess } from '../../../src/platform/QF_SdkProcess';
import type { PanelSamples } from '../panels';

const CHANNEL = '600';

/** Starts a sample activity of a channel (a distributor of the game). `tables` names the tables with its rewards. */
function startActivity(id: number, tables: string, type = id + 100): { tab: number } {
  hostPage.testchannel = CHANNEL;
  hostPage.hasMicro = () => 'client.html';
  hostPage.showMicroGetAwardView = () => true;
  ActivitySdkNewLogic.inst.tempMap.set('1', 3);
  LoginLogic.PlayerBlueVipInfo = {
    isBuleVip: true,
    isBuleYearVip: false,
    isSuperBuleVip: true,
    buleVipLevel: 3,
    power: 22,
    key: '22003',
  };
  // The statuses differ so that a window has entries in several states at once. Entries 61 and 62
  // also carry progress, the first complete at 100 of 100 and the second at 100 of 1000.
  const mapItem = new Map([
    [1, { status: 2 }],
    [11, { status: 1 }],
    [22, { status: 1 }],
    [61, { status: 1, proc: 100, totalproc: 100 }],
    [62, { status: 0, proc: 100, totalproc: 1000 }],
  ]);
  // Only a handful of fields are given, which is why the cast to never is needed below. The type
  // defaults to id + 100, so activity 75 gets type 175.
  const activity = {
    activityId: 7,
    isShow: true,
    mapItem,
    temActivityDefine: { id, type, param: '' },
    getTemplateName: () => tables,
  };
  // Clearing first leaves this activity as the only one, whichever panel was opened before. The
  // map key, activityId and the returned tab must all be 7, or the tab would not lead to it.
  ActivityLogic.inst.m_mapAcivity.clear();
  ActivityLogic.inst.m_mapAcivity.set(7, activity as never);
  return { tab: 7 };
}

export const panels: PanelSamples = {
  ACTIVITY_KX_BLUEVIP: () => startActivity(75, 'KXVip,KXVipDaily,KXVipLevel'),
  ACTIVITY_KX_HALL: () => startActivity(75, 'KXVip,KXVipDaily,KXVipLevel'),
  ACTIVITY_SDK_FULI: () => startActivity(202, 'GiftVarn'),
  ACTIVITY_PLANTFORM_FULI: () => startActivity(252, 'PlatformWelfare'),
  ACTIVITY_PLANTFORM_SHARE: () => startActivity(203, 'PlatformWelfare'),
  ACTIVITY_SDK_CHAT: () => startActivity(204, ''),
  ACTIVITY_SDK_KX: () => startActivity(205, ''),
  ACTIVITY_SUP_VIP: () => startActivity(206, ''),
  ACTIVITY_WEIDUAN: () => startActivity(207, 'GiftVarn'),
  PLAT_THREE_CHANNEL: () => startActivity(208, ''),
  COMMON_USER_AGREEMENT: () => ({ tab: 1 }),
  ANTI_ADDICTION_TIPS: () => ({ state: 2, content: 'You have played for two hours today. A break would do you good.' }),
  PAY_SDK_POP: () => ({ panelType: 0, qcode: 'res/bg/LoginBG/logo.webp', currencyAmount: '6.00' }),
  FOLLOW_QUILLO_GIFTS: () => ({}),
  COMMON_WELL_COMMENT: () => {
    // This entry does not pass through startActivity, so it sets the channel itself, on a
    // different object than hostPage.
    QF_SdkProcess.inst.channel = CHANNEL;
    return { tab: -1 };
  },
};
