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

const HIDDEN = -1;
const FIELD_WARNING = 0;
const CITY_WARNING = 1;
const PICTURES = ['ui://Common/warn_red', 'ui://Common/warn_yellow', 'ui://Common/warn_red'];

/** A pulsing frame around the screen that warns of an attack on the player or the legion. */
export class ComWarnEffect extends QF_Window<'Common/com_warnEffect'> {
  CurrStatic = HIDDEN;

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

  override onDisplay(record: ComWarnEffectData | null = null): boolean {
    super.onDisplay(record);
    if (!record || ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN || isSwitchedOff(record.static))
      return false;
    if (this.CurrStatic > record.static) return true;
    const picture = PICTURES[record.static];
    if (picture) this.view.getChild('lod_warning').url = picture;
    else report(`no warning ${record.static}`);
    this.CurrStatic = record.static;
    const pulse = this.view.getTransition('ani_open');
    if (!pulse.playing) pulse.play(undefined, -1);
    timer.once(ComWarnEffect.getShowTime(), this, this.closeSuccess);
    GameEventManager.on(GameEventType.COM_WARN_EFFECT, this, this.showOrHide);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.CurrStatic = HIDDEN;
    this.view.getTransition('ani_open').stop();
  }

  private showOrHide(): void {
    if (isSwitchedOff(this.CurrStatic)) this.closeSuccess();
  }
}

/** Whether the player has switched off this warning. */
function isSwitchedOff(level: number): boolean {
  return (
    (level === FIELD_WARNING && GameLocalStorage.getItem('mapflash') === '1') ||
    (level === CITY_WARNING && CharData.CityFlash === '1')
  );
}
