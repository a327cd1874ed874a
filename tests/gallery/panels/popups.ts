import { BattleType } from '../../../src/core/BattleType';
import type { PanelSamples } from '../panels';

const hero = (nHeroID: number, nHeroLv: number, nHeroStar: number) => ({
  nHeroID,
  nHeroLv,
  nHeroStar,
  nHeroHp: 0,
  nArmyID: 101,
  nArmyLv: 30,
  potential: 0,
});

export const panels: PanelSamples = {
  COMMON_ITEM_VIEWINFOPOPUP: () => ({ str: '3:70001:5' }),
  COMMON_BOX_VIEWINFOPOPUP: () => ({ boxID: 30104 }),
  COMMON_ITEM_ACCESSPOPUP: () => ({ itemID: 70001, demandNum: 40, memo: 'Needed to raise Leandros to 4 stars' }),
  'COMMON_ITEM_ACCESSPOPUP.levels': () => ({ itemID: 12101 }),
  COMMON_DESCRIPTIONWINDOW: () => ({ LgID: 9900170, titleLgID: 105235 }),
  COMMON_NOTICE: () => ({ noticeID: 1005, noticeParam: '1_5', aryTextParam: ['Great Hall', '5'] }),
  COMMON_ACHIEVE: () => ({ tab: 2, strTitle: 'Conquer three cities' }),
  COMMON_TEAM_VIEW: () => ({
    nPlayerName: 'Leandros of the hill',
    nPlayerLv: 68,
    nMaxPower: 1284910,
    nShowBtnSelect: 5,
    btn4Obj: {},
    btn5Obj: {},
    aryMember: [hero(1001, 60, 5), hero(1002, 55, 4), hero(1003, 50, 4), hero(1004, 44, 3), hero(1005, 40, 3)],
  }),
  COMMON_BATTLE_TEAM: () => ({ BatleType: BattleType.COMBAT_TYPE_GODOFWAR, mapHero: {} }),
};
