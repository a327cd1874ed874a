import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Side } from '../../worldmap/cityRules';

/** Seconds of the final countdown that are highlighted, before a war and at the end of a battle. */
const LAST_SECONDS_BEFORE_WAR = 10;
const LAST_SECONDS_OF_BATTLE = 60;
const JOIN_ATTACK_TEXT = 501106;
const JOIN_DEFENCE_TEXT = 501116;

/** What the clock counts down to; `goal` is a server time in seconds. */
export interface Phase {
  goal: number;
  text: TextId;
  /** Name of the attacker. */
  name: string;
  fights: boolean;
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

  show({ goal, text, name, fights }: Phase, offer: Side, now: number): void {
    const { view } = this;
    view.visible = goal > now;
    if (!view.visible) return;
    const secondsLeft = Math.ceil(goal - now);
    const isLast = secondsLeft < (fights ? LAST_SECONDS_OF_BATTLE : LAST_SECONDS_BEFORE_WAR);
    view.setPage('c_time', isLast);
    const digits = view.getTransition('ani_number');
    if (!isLast) digits.stop(true);
    else if (!digits.playing) digits.play(undefined, -1);
    this.offer = offer;
    view.setPage('c_join', offer);
    view.getChild('btn_join').text = TemplateReader.getLanguageById(
      offer === Side.DEFENCE ? JOIN_DEFENCE_TEXT : JOIN_ATTACK_TEXT,
    );
    view.getChild('txt_countdown').text = TemplateReader.getLanguageById2(text, name);
    view.getChild('txt_timeDefete').text =
      isLast && !fights ? String(secondsLeft) : TimeUtil.getTimeStr(secondsLeft, TimeUtil.hms);
  }
}
