import './features';
import { BattleTemplate } from '../battle/sim/BattleTemplate';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { loginWaves } from './loginWaves';
import { fillManagers } from './managers';

export { GuideMain } from '../tasks/tutorial/GuideMain';

/** All that stands behind the login takes its place. It needs the tables. */
export function joinGame(): void {
  fillManagers();
  LoginLogic.waves = loginWaves;
  BattleTemplate.TemplateReader = TemplateReader;
  BattleTemplate.initConfig();
}
