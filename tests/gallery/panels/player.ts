import { ManageBasis } from '../../../src/core/ManageBasis';
import { SceneType } from '../../../src/core/SceneType';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { functionTargets } from '../../../src/core/functionTargets';
import { CharData } from '../../../src/player/CharData';
import { ReputationLogic } from '../../../src/player/ReputationLogic';
import type { PanelSamples } from '../panels';
import { bag } from './bag';
import { heroes, tactic } from './heroes';

/** Somebody who has played for a while. */
function player(): void {
  heroes();
  CharData.FunGotIds = [];
  Object.assign(ReputationLogic.inst, { m_nLv: 2, m_nExp: 60 });
}

/** One page of the lord's screen. */
const lord = (idx: number) => () => {
  bag();
  player();
  tactic();
  return { idx };
};

export const panels: PanelSamples = {
  BAG_DLG: lord(0),
  'BAG_DLG.noBeast': lord(3),
  'BAG_DLG.reputation': lord(4),
  'BAG_DLG.renowned': () => {
    const fields = lord(4)();
    Object.assign(ReputationLogic.inst, { m_nLv: 10, m_nExp: 60 });
    return fields;
  },
  'BAG_DLG.rank': lord(5),
  PLAYER_HEAD: player,
  PLAYER_HEAD_SELECT: player,
  PLAYER_HERO_FRAME: player,
  PLAYER_CDK: () => ({}),
  PLAYER_UPLEVEL: () => {
    Object.defineProperty(ManageBasis.SceneManage, 'CurrSceneID', { value: SceneType.HOME, configurable: true });
    return { lastPlayerLv: CharData.lv - 2 };
  },
  COM_FUNOPEN_WINDOW: () => {
    player();
    return { aryFun: functionTargets() };
  },
  FUNCTION_OPEN: () => ({ funInfo: functionTargets()[0] }),
  REPUTATION_UNLOCK: () => ({ lastTemID: 3, curTemID: 7 }),
  MILITARY_STAR: () => ({ lastTemID: 102, lastExp: 0, curTemID: 103, curExp: 0 }),
  COMMON_BUY_COUNT: () => ({ nPurchaseID: TemplateReader.getTemplateArray(TemplateReader.PURCHASE)[0].id }),
  COM_CODE_SHOW: () => ({ param: 'res/bg/LoginBG/logo.png' }),
  CUSTOMER_SERVICE: () => ({}),
  TIME_AXIS: () => ({}),
};
