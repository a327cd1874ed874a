import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Side } from '../../worldmap/cityRules';

/** Length of the final countdown, which is highlighted. */
const LAST_SECONDS_BEFORE_WAR = 10;
const LAST_SECONDS_OF_BATTLE = 60;
/** Usual width of the time, and pixels between its caption and the time. */
const TIME_WIDTH = 64;
const CAPTION_GAP = 8;
const JOIN_ATTACK_TEXT = 501106;
const JOIN_DEFENCE_TEXT = 501116;

/** What the clock counts down to; `goal` is a server time in seconds. */
export interface Phase {
  goal: number;
  text: TextId;
  /** Name of the attacker. */
  name: string;
  /** Whether the battle is in progress. */
  isFighting: boolean;
}

/**
 * Countdown above the battlefield. The clock can also offer a side (attack or defence), which the player joins by a tap
 * on the clock.
 */
export class CityWarClock {
  /** Side that the player joins by a tap on the clock; also the page of the controller `c_join`. */
  private offer = Side.NONE;

  constructor(
    private readonly view: UiOf<'CityWar/CityWarScene.com_ui.com_time'>,
    private readonly join: (side: Side) => void,
  ) {
    view.onClick(this, this.quickDeploy);
  }

  private quickDeploy(): void {
    if (this.offer) this.join(this.offer);
  }

  /**
   * Shows the time that is left, or hides the clock if there is none. `offeredSide`: side that the player can join by a
   * tap on the clock. `now`: server time in seconds.
   */
  show({ goal, text, name, isFighting }: Phase, offeredSide: Side, now: number): void {
    const { view } = this;
    view.visible = goal > now;
    if (!view.visible) return;
    const secondsLeft = Math.ceil(goal - now);
    const isFinalCountdown = secondsLeft < (isFighting ? LAST_SECONDS_OF_BATTLE : LAST_SECONDS_BEFORE_WAR);
    this.highlight(isFinalCountdown);
    this.offerSide(offeredSide);
    const caption = view.getChild('txt_countdown');
    caption.text = TemplateReader.getLanguageById2(text, name);
    // The last seconds before a war are counted without minutes and hours.
    const showsOnlySeconds = isFinalCountdown && !isFighting;
    const time = showsOnlySeconds ? String(secondsLeft) : TimeUtil.getTimeStr(secondsLeft, TimeUtil.hms);
    view.getChild('txt_timeDefete').text = time;
    view.getChild('txt_deadTime').text = time;

    // The caption and the time are in the middle together.
    const captionWidth = Math.min(caption.width, caption.textWidth);
    caption.x = Math.round((view.width - captionWidth - CAPTION_GAP - TIME_WIDTH) / 2);
    const timeX = caption.x + captionWidth + CAPTION_GAP;
    view.getChild('txt_timeDefete').x = view.getChild('txt_deadTime').x = timeX;
  }

  /** Shows the time in large, pulsing digits during the final countdown. */
  private highlight(isFinalCountdown: boolean): void {
    const { view } = this;
    view.setPage('c_time', isFinalCountdown);
    const pulse = view.getTransition('ani_number');
    if (!isFinalCountdown) pulse.stop(true);
    else if (!pulse.playing) pulse.repeat();
  }

  private offerSide(side: Side): void {
    const { view } = this;
    this.offer = side;
    view.setPage('c_join', side);
    const text = side === Side.DEFENCE ? JOIN_DEFENCE_TEXT : JOIN_ATTACK_TEXT;
    view.getChild('btn_join').text = TemplateReader.getLanguageById(text);
  }
}
