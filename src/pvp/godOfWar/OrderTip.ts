import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { hasBetterOrder } from './teamOrder';

const ORDER_TIP_TEXT = 105690;
const SPEAKING_HERO = 1023;
const SHOWN_KEY = SysGameConfig.GAME_STORAGE_GOD_OF_WAR_TEAM_TIP;

/**
 * Advice before a God of War match: the player would win more fights if his teams had another order. It is given only
 * once. A hand moves from one team to another, as the player must do to swap them.
 */
export class OrderTip {
  constructor(private readonly view: UiOf<'Arena/GodArrangment'>) {}

  /** Gives the advice if it helps against teams with these powers. */
  show(ownPowers: number[], enemyPowers: number[]): void {
    const wasShown = GameLocalStorage.getItem(SHOWN_KEY);
    if (SysGameConfig.GUIDE_ONGOING || wasShown || !hasBetterOrder(ownPowers, enemyPowers)) return;
    GameLocalStorage.setItem(SHOWN_KEY, '1');
    this.view.getChild('finger').visible = true;
    this.view.getTransition('ani_finger').repeat();
    openPanel(P.GUIDE_DIALOG_TALK, {
      heroid: SPEAKING_HERO,
      side: 1,
      talk: TemplateReader.getLanguageById(ORDER_TIP_TEXT),
      isNeedClosk: true,
      successCallback: Callback.of(this, this.hide),
    });
  }

  hide(): void {
    this.view.getTransition('ani_finger').stop();
    this.view.getChild('finger').visible = false;
  }
}
