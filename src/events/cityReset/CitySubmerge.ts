import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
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

enum Phase {
  OPEN,
  COUNTS_DOWN,
  MAY_CLOSE,
}

/** Last part of the reset animation: the lost cities with the legions that held them, and the new server level. */
export class CitySubmerge extends QF_Window<'Common/com_citysubmerge'> {
  private lines: string[] = [];
  private phase = Phase.OPEN;
  private hasLevel = false;

  constructor() {
    super('Common/com_citysubmerge', { mode: 'full' });
    const { view } = this;
    const language = TemplateReader.getLanguageById;
    view.getChild('img_bg').url = ResConfig.getBg('img_citysubmerge');
    view.getChild('text_tips1').text = language(LOST_TEXT);
    view.getChild('text_tips2').text = language(NEW_AGE_TEXT);
    view.getChild('lst_message').setRenderer(this, this.drawLine);
    view.getChild('lst_message').onClick(this, this.onTap);
    view.getChild('BgMask').onClick(this, this.onTap);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.setMaskClick(false);
    const { view } = this;
    const list = view.getChild('lst_message');
    this.phase = Phase.OPEN;
    this.hasLevel = false;
    this.lines = lostCities();
    view.getChild('text_lv1').text = TemplateReader.getLanguageById2(SERVER_LEVEL_TEXT, CharData.severLv);
    view.getChild('text_lv2').text = TemplateReader.getLanguageById2(EXPERIENCE_TEXT, CharData.getAddPer(2) / 100);
    for (const name of ['text_tips2', 'text_lv1', 'text_lv2'] as const) view.getChild(name).alpha = 0;
    view.getChild('text_time').visible = false;
    list.numItems = this.lines.length;
    for (let line = LINES_SHOWN_ONE_BY_ONE; line < this.lines.length; line++)
      timer.once(
        SLOW_LINE_MS * (LINES_SHOWN_ONE_BY_ONE - 1) + FAST_LINE_MS * (line - LINES_SHOWN_ONE_BY_ONE + 1),
        this,
        this.scrollTo,
        [line],
        false,
      );
    return true;
  }

  private drawLine(index: number, item: UiOf<'Common/com_citysubmerge.lst_message_item'>): void {
    const title = item.getChild('title');
    title.text = this.lines[index];
    if (index >= LINES_SHOWN_ONE_BY_ONE) return;
    Tween.clearAll(title);
    title.alpha = 0;
    Tween.to(title, { alpha: 1 }, FADE_MS, undefined, undefined, SLOW_LINE_MS * index);
  }

  private scrollTo(line: number): void {
    this.view.getChild('lst_message').scrollToView(line, true);
    if (line === this.lines.length - 1) this.showLevel();
  }

  private showLevel(): void {
    if (this.hasLevel) return;
    this.hasLevel = true;
    this.view.getTransition('ani_lv').play();
  }

  private onTap(): void {
    if (this.phase === Phase.MAY_CLOSE) this.closeInterface();
    else this.countDown();
  }

  private countDown(): void {
    if (this.phase !== Phase.OPEN) return;
    this.phase = Phase.COUNTS_DOWN;
    this.view.getChild('text_time').visible = true;
    this.tick(Math.round(Number(TemplateReader.getGameConfig(CLOSE_DELAY_SETTING)) / 1000));
  }

  private tick(seconds: number): void {
    const tap = TemplateReader.getLanguageById(TAP_TEXT);
    this.view.getChild('text_time').text =
      seconds > 0 ? tap + TemplateReader.getLanguageById2(SECONDS_TEXT, seconds) : tap;
    if (seconds > 0) {
      timer.once(1000, this, this.tick, [seconds - 1], false);
      return;
    }
    timer.clearAll(this);
    this.view.getChild('lst_message').scrollToView(this.lines.length - 1, true);
    this.showLevel();
    this.phase = Phase.MAY_CLOSE;
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    ResetShow.showLastTalk();
  }
}
