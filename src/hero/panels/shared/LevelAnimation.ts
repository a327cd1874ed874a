import { Callback } from '../../../engine/Callback';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { Tween } from '../../../engine/Tween';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { countingTime, levelPlan } from './levelPlan';
import { timer } from '../../../engine/Timers';

const LEVEL_SOUND = 116;

/** How a unit has gained levels. */
interface Rise {
  from: number;
  to: number;
  /** Share of the bar for the experience in the new level. */
  presentShare: number;
  /** Whether the new level is the highest one, at which the bar is full. */
  endsAtTop: boolean;
  /** Whether the player has asked for all possible levels. */
  isQuick: boolean;
}

/**
 * The animation for gained levels: it fills the bar once for each level and counts the number up. `sliderBar` begins it,
 * and `onEnd` is called at its end.
 */
export class LevelAnimation {
  /** Level that the animation shows now, with decimals. */
  private readonly counted = { level: 0 };

  constructor(
    private readonly view: UiOf<'Hero3/HeroInfoUI_Up'>,
    private readonly levelText: (level: number) => string,
    private readonly onEnd: () => void,
  ) {}

  /** Animates the experience bar and the shown level after a unit has risen from the level `from` to the level `to`. */
  sliderBar({ from, to, presentShare, endsAtTop, isQuick }: Rise): void {
    // The bar counts from 0 to 1 instead of showing experience, since every level needs a different amount. It looks
    // the same as before.
    const bar = this.view.getChild('bar_expProgress');
    const filledShare = bar.max ? Math.min(bar.value / bar.max, 1) : 0;
    bar.max = 1;
    bar.value = filledShare;

    // Each gained level fills the bar, which is then emptied for the next one. The last movement stops at the unit's
    // present experience.
    const plan = levelPlan(to - from, isQuick, endsAtTop);
    for (const movement of plan) {
      const { msUntilEmpty, msUntilStart, durationMs, fillsBar, hasSound } = movement;
      if (msUntilEmpty !== undefined) timer.once(msUntilEmpty, this, () => (bar.value = 0));
      const isLast = movement === plan.at(-1);
      const onEnd = Callback.of(this, this.endMovement, [hasSound, isLast]);
      Tween.to(bar, { value: fillsBar ? 1 : presentShare }, durationMs, undefined, onEnd, msUntilStart);
    }
    this.tweenEffectLv(from, to, countingTime(to - from, isQuick));
  }

  private endMovement(hasSound: boolean | undefined, isLast: boolean): void {
    if (hasSound) this.getSoundPlay();
    if (isLast) this.onEnd();
  }

  private getSoundPlay(): void {
    QF_SoundManager.playOtherSound(LEVEL_SOUND);
  }

  /** Counts the shown level up. */
  private tweenEffectLv(from: number, to: number, time: number): void {
    const { view, counted } = this;
    const showCounted = () => {
      const level = Math.floor(counted.level);
      view.getChild('text_lv').text = this.levelText(level);
      view.getChild('text_lv2').text = this.levelText(Math.min(level + 1, SysGameConfig.HERO_LV_MAX));
    };
    counted.level = from;
    showCounted();
    Tween.to(counted, { level: to }, time).onUpdate = showCounted;
  }

  stop(): void {
    timer.clearAll(this);
    Tween.clearAll(this.counted);
    Tween.clearAll(this.view.getChild('bar_expProgress'));
  }
}
