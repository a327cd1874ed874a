import { ManageBasis } from '../../../src/core/ManageBasis';
import { SceneType } from '../../../src/core/SceneType';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { functionTargets } from '../../../src/core/functionTargets';
import { LoginLogic } from '../../../src/net/LoginLogic';
import { CharData } from '../../../src/player/CharData';
import { TimeAxisLogic } from '../../../src/events/TimeAxisLogic';
import { ReputationLogic } from '../../../src/player/ReputationLogic';
import type { PanelSamples } from '../panels';
import { bag } from './bag';
import { heroes, tactic } from './heroes';

/** A player who has played for some time. */
function experiencedPlayer(): void {
  heroes();
  CharData.FunGotIds = [];
  Object.assign(ReputationLogic.inst, { m_nLv: 2, m_nExp: 60 });
}

/** An experienced player who looks at the own city. */
function inCity(): void {
  experiencedPlayer();
  // Samples of other panels may have made the player a member of a platform, whose icons are not part of the game.
  LoginLogic.PlayerBlueVipInfo = null;
  Object.defineProperty(ManageBasis.SceneManage, 'CurrSceneID', { value: SceneType.HOME, configurable: true });
}

/** Sample of the window BAG_DLG. `idx` is the number of the page that the window shows first. */
const bagPage = (idx: number) => () => {
  bag();
  experiencedPlayer();
  tactic();
  return { idx };
};

export const panels: PanelSamples = {
  BAG_DLG: bagPage(0),
  'BAG_DLG.noBeast': bagPage(3),
  'BAG_DLG.reputation': bagPage(4),
  'BAG_DLG.renowned': () => {
    const fields = bagPage(4)();
    Object.assign(ReputationLogic.inst, { m_nLv: 10, m_nExp: 60 });
    return fields;
  },
  'BAG_DLG.rank': bagPage(5),
  PLAYER_HEAD: experiencedPlayer,
  PLAYER_HEAD_SELECT: experiencedPlayer,
  PLAYER_HERO_FRAME: experiencedPlayer,
  PLAYER_CDK: () => ({}),
  MAIN_INTERFACE: inCity,
  MAIN_RESSHOW: inCity,
  COMMON_WARNEFFECT: () => {
    inCity();
    return { static: 1 };
  },
  PLAYER_UPLEVEL: () => {
    inCity();
    return { lastPlayerLv: CharData.lv - 2 };
  },
  COM_FUNOPEN_WINDOW: () => {
    experiencedPlayer();
    return { aryFun: functionTargets() };
  },
  FUNCTION_OPEN: () => ({ funInfo: functionTargets()[0] }),
  REPUTATION_UNLOCK: () => ({ lastTemID: 3, curTemID: 7 }),
  MILITARY_STAR: () => ({ lastTemID: 102, lastExp: 0, curTemID: 103, curExp: 0 }),
  COMMON_BUY_COUNT: () => ({ nPurchaseID: TemplateReader.getTemplateArray(TemplateReader.PURCHASE)[0].id }),
  COM_CODE_SHOW: () => ({ param: 'res/bg/LoginBG/logo.webp' }),
  CUSTOMER_SERVICE: () => ({}),
  TIME_AXIS: () => ({}),
  TIME_AXIS_INFO: () => {
    TimeAxisLogic.updateData();
    return { data: [...TimeAxisLogic.m_mapMap.values()][0], index: 0 };
  },
  COMMON_USE_BUFF: () => ({
    playerUID: 7,
    playerName: 'Ysolde',
    itemID: 30160,
    itemValue: 1,
    serverID: 1,
    endTime: 1000 * (CharData.time + 3600),
  }),
};
