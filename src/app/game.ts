import './features';
import { BattleConfig } from '../battle/sim/BattleConfig';
import { BattleTemplate } from '../battle/sim/BattleTemplate';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { loginWaves } from './loginWaves';
import { fillManagers } from './managers';

export { GuideMain } from '../tasks/tutorial/GuideMain';

const FIGURE_SIZE_SETTING = 10003;

/**
 * Sets up the managers, login requests and battle settings that are needed after the login. The tables must already be
 * loaded.
 */
export function joinGame(): void {
  fillManagers();
  LoginLogic.waves = loginWaves;
  BattleTemplate.TemplateReader = TemplateReader;
  BattleTemplate.initConfig();
  placeFigures();
}

/**
 * Sets the pivot of the animated heroes and soldiers to the centre of their pictures. Screens outside battles use this
 * pivot, too.
 */
function placeFigures(): void {
  const [width, height] = TemplateReader.getGameConfig(FIGURE_SIZE_SETTING).split(',').map(Number);
  if (width && height) Object.assign(BattleConfig, { UINIT_PIVOTX: width / 2, UINIT_PIVOTY: height / 2 });
}
