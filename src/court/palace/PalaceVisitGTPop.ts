import type { ComPublicData } from '../../core/ComPublicData';
import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { mayInterrupt } from '../../core/mayInterrupt';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import { QF_Window } from '../../ui/framework/QF_Window';
import { newsSince, NEWS_TEXTS, timeOfLogEntry } from '../courtNews';
import { logText } from './posts';

const POWER_TEXT = 1106118;
const GROW_MS = 400;
const SEEN_KEY = SysGameConfig.GAME_STORAGE_PALACE_POP_VIEW_TIME;

/** Numbers of the window's layouts in the UI controller "c_type": ordinary news, and a favour of the king. */
const NEWS_PAGE = 0;
const FAVOUR_PAGE = 3;

/**
 * Name of the power that an appointed player gets with his post; empty for other news, and while the player has not
 * unlocked powers. An appointment is "text:time:legion:name:title:post".
 */
function powerGained(line: string): string {
  const [kind, , , , , post] = line.split(':');
  const postRow = kind === NEWS_TEXTS.APPOINTED && TemplateReader.getTemplateById(TemplateReader.MINISTER, post);
  return postRow && isOpen(FunctionManageIdx.PALACE_MINISTER_INFORATION) ? postRow.name : '';
}

const isFavour = (line: string) => line.split(':')[0] === NEWS_TEXTS.FAVOURED;

/** The legion in an entry. Favours of the king are "text:time:name:legion:…", all others "text:time:legion:…". */
function legionOf(line: string): string {
  const [, , first, second] = line.split(':');
  return isFavour(line) ? second : first;
}

/** News of the court, one entry after the other, the oldest first. */
export class PalaceVisitGTPop extends QF_Window<'Common/win_canonization'> {
  private unseenNews: string[] = [];

  constructor() {
    super('Common/win_canonization');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    view.getChild('btn_next').onClick(this, this.showNext);
    view.getChild('btn_go').onClick(this, () => {
      openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION);
      this.closeInterface();
    });
  }

  /** Shows the oldest unseen news, unless the player is in the tutorial, in battle or between two scenes. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.unseenNews = newsSince(Number(GameLocalStorage.getItem(SEEN_KEY)));
    if (!mayInterrupt() || !this.unseenNews.length) {
      // Shows the button for news on the main page, or hides it. If the window opens, `onHide` does so.
      GameEventManager.event(GameEventType.PALACE_VISIT_GT_POP);
      return false;
    }
    this.showNext();
    this.growWindow();
    return true;
  }

  /** Grows the window to its full size, then plays the animation of the seal. */
  private growWindow(): void {
    const { view } = this;
    const tenthOfSize = { scaleX: view.scaleX / 10, scaleY: view.scaleY / 10 };
    const playSeal = Callback.of(null, () => view.getTransition('ani_show').play());
    Tween.from(view, tenthOfSize, GROW_MS, Ease.backInOut, playSeal);
  }

  /** Shrinks the window into the palace button of the main page if that button is visible. */
  override closeInterface(): void {
    const palace = ManageBasis.classes.MainUnderUI.inst?.getBtn('Palace');
    if (palace?.visible) this.playHideAnim2(0, palace);
    else super.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    Tween.clearAll(this.view);
    for (const name of ['img_sign_bg', 'img_sign_bg_shadow'] as const) this.view.getChild(name).alpha = 0;
    GameEventManager.event(GameEventType.PALACE_VISIT_GT_POP);
  }

  /** Shows the next unseen entry of the court's log, and stores that the player has seen it. */
  private showNext(): void {
    const line = this.unseenNews.shift();
    if (!line) return;
    const { view } = this;
    const power = powerGained(line);
    view.getChild('text_des').text = logText(line) + (power && TemplateReader.getLanguageById2(POWER_TEXT, power));
    view.getChild('text_legion').text = legionOf(line);
    view.setPage('c_type', isFavour(line) ? FAVOUR_PAGE : NEWS_PAGE);
    // Shows the button that leads to the powers of the court.
    view.setPage('c_open', !!power);
    const hasMoreNews = this.unseenNews.length > 0;
    view.setPage('c_next', hasMoreNews);
    GameLocalStorage.setItem(SEEN_KEY, timeOfLogEntry(line));
  }
}
