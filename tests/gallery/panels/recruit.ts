import { recvRecruitLevelReq } from '../../../src/recruit/recruitLevelRequests';
import { PubData } from '../../../src/recruit/PubData';
import { recvWishReq } from '../../../src/recruit/wishes';
import { ActivityLogic } from '../../../src/activity/ActivityLogic';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import { PubLogic } from '../../../src/recruit/PubLogic';
import { PubTab } from '../../../src/recruit/PubTab';
import type { PanelSamples } from '../panels';
import { startActivity } from './activities';
import { campaign, heroes } from './heroes';

/**
 * The tavern after sixty senior recruitments. The player has wished for three heroes and has already got one of them.
 */
function tavern(): void {
  heroes();
  campaign();
  PubLogic.recvRecruitInfo(
    Object.assign(decode('ProtoHero.HeroGetRecruitInfoResp', new Uint8Array()), {
      goldRecruitTotalTimes: 60,
      sjInfo: [1017],
    }),
  );
  PubData.current.isInitLevelMs = true;
  recvRecruitLevelReq({ level: 5, freeLevel: 4, paidLevel: 2, recruitCount: 120n });
  recvWishReq({ type: 1, wishHeroStr: '0:1005:1,1:1023:0,2:1009:0' });
}

function wheel(): number {
  const { defaultActID: activityId } = startActivity(32, { counters: { lucky: 40, recruitTime: 12 } });
  const activity = ActivityLogic.inst.getData(activityId)!;
  activity.aryGMReplace = ['70016'];
  activity.resultInfo.aryRecord = [
    'Anna,70016,10',
    'Bert,70016,2',
    'Cleo,20079,1',
    'Dion,70016,3',
    'Emma,70016,2',
    'Finn,70016,2',
  ];
  return activityId;
}

function callOfHeroes(): number {
  const { defaultActID: activityId } = startActivity(33, {
    rows: { 101: [2, 12, 5], 102: [1, 12, 10], 103: [0, 12, 20], 104: [0, 12, 50] },
  });
  const activity = ActivityLogic.inst.getData(activityId)!;
  activity.aryGMReplace = ['1016:1017'];
  activity.resultInfo.aryRecord = ['Anna,70016,2', 'Bert,20078,2'];
  return activityId;
}

export const panels: PanelSamples = {
  PUB_DLG: () => tavern(),
  'PUB_DLG.troops': () => {
    tavern();
    return { param: 'tab_1' };
  },
  'PUB_DLG.realms': () => {
    startActivity(79, { counters: { season: 1, card: 1, value: 12, free: CharData.getCurServerTime() + 5000 } });
    tavern();
    return { defineId: 71 };
  },
  ACTIVITY_RECRUIT: () => ({ tab: wheel() }),
  ACTIVITY_RECRUIT_RECORD: () => ({ activityId: wheel() }),
  ACTIVITY_HERO_RECRUIT: () => ({ tab: callOfHeroes() }),
  ACTIVITY_HERO_RECRUIT_SHOP: () => ({ activityId: callOfHeroes(), type: 1 }),
  ACTIVITY_HERO_RECRUIT_CHALLENGE: () => ({ activityId: callOfHeroes() }),
  HOLIDAY_CHANGE_WND: () => ({
    activityId: 33,
    tempId: 1,
    shopStr: '3:70011:1',
    costStr: '3:10001:30',
    maxNum: 7,
    ...startActivity(33),
  }),
  PUB_WISH: () => {
    tavern();
    return { tab: PubTab.Senior };
  },
  PUB_KAKU_PREVIEW: () => {
    tavern();
    return { tab: PubTab.Senior };
  },
  PUB_PREVIEW: () => {},
  PUB_SHOW: () => {
    tavern();
    const souls = { itemType: 3, itemId: 70008, itemNum: 3, owned: 0 };
    return {
      tab: PubTab.Senior,
      buyType: 1,
      reward: [
        souls,
        { ...souls, itemId: 20078 },
        souls,
        { ...souls, itemId: 70005, itemNum: 4 },
        { ...souls, itemId: 20078 },
      ],
      gift: ['3:10002:5000'],
    };
  },
  'PUB_SHOW.ten': () => {
    tavern();
    const hero = (itemId: number) => ({ itemType: 4, itemId, itemNum: 1, owned: 0 });
    const souls = (itemId: number) => ({ itemType: 3, itemId, itemNum: 3, owned: 0 });
    const reward = [
      souls(70008),
      hero(1002),
      souls(20078),
      hero(1001),
      souls(70005),
      hero(1023),
      hero(1006),
      souls(70016),
      souls(20078),
      hero(1016),
    ];
    return { tab: PubTab.Senior, buyType: 1, reward, gift: [], isPanelBack: true };
  },
  'PUB_SHOW.one': () => {
    tavern();
    const reward = [{ itemType: 4, itemId: 1006, itemNum: 1, owned: 0 }];
    return { tab: PubTab.Senior, buyType: 0, reward, gift: [], isPanelBack: true };
  },
};
