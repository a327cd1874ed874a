import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ExpBonus } from '../../player/rules';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResetShow } from './ResetShow';
import { lostCities } from './lostCities';

const CLOSE_DELAY_SETTING = 915036;
const LOST_TEXT = 108453;
const NEW_AGE_TEXT = 108461;
const SERVER_LEVEL_TEXT = 108459;
const EXPERIENCE_TEXT = 108460;
const TAP_TEXT = 108463;
const SECONDS_TEXT = 108464;
/** Number of lines that fade in one by one. All further lines scroll in faster. */
const LINES_SHOWN_ONE_BY_ONE = 6;
const SLOW_LINE_MS = 500;
const FAST_LINE_MS = 50;
const FADE_MS = 400;

/** After the first tap a countdown begins. Only at its end can a tap close the window. */
enum Phase {
  OPEN,
  COUNTS_DOWN,
  MAY_CLOSE,
}

/** Last part of the reset animation: the lost cities with the legions that held them, and the new server level. */
export class CitySubmerge extends QF_Window<'Common/com_citysubmerge'> {
  private lostCities: string[] = [];
  private phase = Phase.OPEN;
  private isLevelShown = false;

  constructor() {
    super('Common/com_citysubmerge', { mode: 'full' });
    const { view } = this;
    const language = TemplateReader.getLanguageById;
    view.getChild('img_bg').url = ResConfig.getBg('img_citysubmerge');
    view.getChild('text_tips1').text = language(LOST_TEXT);
    view.getChild('text_tips2').text = language(NEW_AGE_TEXT);
    view.getChild('lst_message').setRenderer(this, this.drawLostCity);
    view.getChild('lst_message').onClick(this, this.onTap);
    view.getChild('BgMask').onClick(this, this.onTap);
  }

  /** Lists the lost cities one after another. The new server level fades in after the last one. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.setMaskClick(false);
    const { view } = this;
    this.phase = Phase.OPEN;
    this.isLevelShown = false;
    this.lostCities = lostCities();
    view.getChild('text_lv1').text = TemplateReader.getLanguageById2(SERVER_LEVEL_TEXT, CharData.severLv);
    const experienceBonusPercent = CharData.getAddPer(ExpBonus.SERVER_LEVEL) / 100;
    view.getChild('text_lv2').text = TemplateReader.getLanguageById2(EXPERIENCE_TEXT, experienceBonusPercent);
    for (const name of ['text_tips2', 'text_lv1', 'text_lv2'] as const) view.getChild(name).alpha = 0;
    view.getChild('text_time').visible = false;
    view.getChild('lst_message').numItems = this.lostCities.length;
    this.scrollThroughFurtherLines();
    return true;
  }

  /** When the first lines have faded in, the list scrolls quickly through all others. */
  private scrollThroughFurtherLines(): void {
    const msOfFirstLines = SLOW_LINE_MS * (LINES_SHOWN_ONE_BY_ONE - 1);
    for (let line = LINES_SHOWN_ONE_BY_ONE; line < this.lostCities.length; line++) {
      const delay = msOfFirstLines + FAST_LINE_MS * (line - LINES_SHOWN_ONE_BY_ONE + 1);
      timer.once(delay, this, this.scrollTo, [line], false);
    }
  }

  /** Shows a lost city. The first lines fade in one after another. */
  private drawLostCity(index: number, item: UiOf<'Common/com_citysubmerge.lst_message_item'>): void {
    const title = item.getChild('title');
    title.text = this.lostCities[index];
    const fadesIn = index < LINES_SHOWN_ONE_BY_ONE;
    if (!fadesIn) return;
    Tween.clearAll(title);
    title.alpha = 0;
    Tween.to(title, { alpha: 1 }, FADE_MS, undefined, undefined, SLOW_LINE_MS * index);
  }

  private scrollTo(line: number): void {
    this.view.getChild('lst_message').scrollToView(line, true);
    if (line === this.lostCities.length - 1) this.showServerLevel();
  }

  private showServerLevel(): void {
    if (this.isLevelShown) return;
    this.isLevelShown = true;
    this.view.getTransition('ani_lv').play();
  }

  private onTap(): void {
    if (this.phase === Phase.MAY_CLOSE) this.closeInterface();
    else this.startCountdown();
  }

  private startCountdown(): void {
    if (this.phase !== Phase.OPEN) return;
    this.phase = Phase.COUNTS_DOWN;
    this.view.getChild('text_time').visible = true;
    this.showCountdown(Math.round(Number(TemplateReader.getGameConfig(CLOSE_DELAY_SETTING)) / 1000));
  }

  /** Counts the seconds until the player may close the window. Then the rest of the animation is skipped. */
  private showCountdown(secondsLeft: number): void {
    const mustWait = secondsLeft > 0;
    const tapToClose = TemplateReader.getLanguageById(TAP_TEXT);
    this.view.getChild('text_time').text = mustWait
      ? tapToClose + TemplateReader.getLanguageById2(SECONDS_TEXT, secondsLeft)
      : tapToClose;
    const replacesTimer = false;
    if (mustWait) timer.once(1000, this, this.showCountdown, [secondsLeft - 1], replacesTimer);
    else {
      this.skipToEnd();
      this.phase = Phase.MAY_CLOSE;
    }
  }

  /** Shows the end of the animation at once: the last of the lost cities, and the new server level. */
  private skipToEnd(): void {
    timer.clearAll(this);
    this.view.getChild('lst_message').scrollToView(this.lostCities.length - 1, true);
    this.showServerLevel();
  }

  /** The animation of the reset continues with its last talk. */
  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    ResetShow.showLastTalk();
  }
}
