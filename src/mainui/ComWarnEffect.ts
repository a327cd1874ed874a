import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { report } from '../engine/report';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import type { ComWarnEffectData } from './ComWarnEffectData';

const NO_WARNING = -1;
const ATTACK_ON_FIELD_MAP = 0;
const ATTACK_ON_CITY = 1;
/** Pictures by kind of warning: see `ComWarnEffectData`. */
const PICTURES = ['ui://Common/warn_red', 'ui://Common/warn_yellow', 'ui://Common/warn_red'];

/** A pulsing frame around the screen that warns of an attack on the player or the legion. */
export class ComWarnEffect extends QF_Window<'Common/com_warnEffect'> {
  CurrStatic = NO_WARNING;

  constructor() {
    super('Common/com_warnEffect', { maskAlpha: 0, mode: 'full' });
    this.removeMask();
    this.touchable = false;
  }

  static getShowTime(): number {
    return 1000 * numberSetting(Setting.WARNING_SECONDS);
  }

  override resize(): void {
    this.view?.setScale(1, 1);
    this.view?.setSize(stage.width, stage.height);
  }

  /** Shows a warning for a few seconds. A more serious warning that is already shown stays instead. */
  override onDisplay(record: ComWarnEffectData | null = null): boolean {
    super.onDisplay(record);
    if (!record || ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN || isSwitchedOff(record.static))
      return false;
    const { static: warning } = record;
    const isMoreSeriousShown = this.CurrStatic > warning;
    if (isMoreSeriousShown) return true;
    const picture = PICTURES[warning];
    if (picture) this.view.getChild('lod_warning').url = picture;
    else report(`no warning ${warning}`);
    this.CurrStatic = warning;
    const pulse = this.view.getTransition('ani_open');
    if (!pulse.playing) pulse.repeat();
    timer.once(ComWarnEffect.getShowTime(), this, this.closeSuccess);
    GameEventManager.on(GameEventType.COM_WARN_EFFECT, this, this.showOrHide);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.CurrStatic = NO_WARNING;
    this.view.getTransition('ani_open').stop();
  }

  /** Called when the player has changed the settings of the warnings. */
  private showOrHide(): void {
    if (isSwitchedOff(this.CurrStatic)) this.closeSuccess();
  }
}

/** Whether the player has switched off this warning. */
function isSwitchedOff(warning: number): boolean {
  return (
    (warning === ATTACK_ON_FIELD_MAP && GameLocalStorage.getItem('mapflash') === '1') ||
    (warning === ATTACK_ON_CITY && CharData.CityFlash === '1')
  );
}
