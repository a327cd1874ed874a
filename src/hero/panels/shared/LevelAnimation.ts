import { Callback } from '../../../engine/Callback';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { Tween } from '../../../engine/Tween';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { timer } from '../../../engine/Timers';

const LEVEL_SOUND = 116;

/** How a unit has gained levels. */
interface Rise {
  from: number;
  to: number;
  /** Where the bar stops, from 0 to 1: the unit's experience in the new level. */
  finalShare: number;
  /** Whether the new level is the highest one, at which the bar is full. */
  atTop: boolean;
  /** Whether the player has asked for all possible levels, not for one. The animation is then quicker. */
  all: boolean;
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
  sliderBar({ from, to, finalShare, atTop, all }: Rise): void {
    // Every level needs another amount of experience. So the bar now goes from 0 to 1, and stays where it was.
    const bar = this.view.getChild('bar_expProgress');
    const filledShare = bar.max ? Math.min(bar.value / bar.max, 1) : 0;
    bar.max = 1;
    bar.value = filledShare;

    const plan = levelPlan(to - from, all, atTop);
    for (const movement of plan) {
      const { msUntilEmpty, msUntilStart, durationMs, fillsBar, hasSound } = movement;
      if (msUntilEmpty !== undefined) timer.once(msUntilEmpty, this, () => (bar.value = 0));
      const isLast = movement === plan.at(-1);
      const onEnd = Callback.of(this, this.endMovement, [hasSound, isLast]);
      Tween.to(bar, { value: fillsBar ? 1 : finalShare }, durationMs, undefined, onEnd, msUntilStart);
    }
    this.tweenEffectLv(from, to, countingTime(to - from, all));
  }

  private endMovement(hasSound: boolean | undefined, isLast: boolean): void {
    if (hasSound) this.getSoundPlay();
    if (isLast) this.onEnd();
  }

  /** Plays the sound of a gained level. */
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

// The movements of the experience bar. Each gained level fills the bar, which is then emptied for the next one. The last
// movement stops at the unit's experience in the new level (`finalShare`).

/** A movement of the bar. `msUntilStart` and `msUntilEmpty` count from the start of the animation. */
interface Fill {
  /** When the bar is emptied before this movement. */
  msUntilEmpty?: number;
  msUntilStart: number;
  durationMs: number;
  /** Whether the bar fills to its end. If not, it stops at `finalShare`. */
  fillsBar?: boolean;
  hasSound?: boolean;
}

const MS_PER_LEVEL = 200;

/** The unit has gained experience, but no level. */
const SAME_LEVEL: readonly Fill[] = [{ msUntilStart: 0, durationMs: 500 }];
/** The player has asked for one level. */
const ONE_LEVEL: readonly Fill[] = [
  { msUntilStart: 0, durationMs: 500, fillsBar: true },
  { msUntilEmpty: 500, msUntilStart: 510, durationMs: 500 },
];
/** The player has asked for all possible levels, and the unit has gained one. */
const ONE_QUICK_LEVEL: readonly Fill[] = [
  { msUntilStart: 50, durationMs: 100, fillsBar: true, hasSound: true },
  { msUntilEmpty: 150, msUntilStart: 160, durationMs: 35 },
];
/** As `ONE_QUICK_LEVEL`, but the new level is the highest one: the bar fills and stays full. */
const QUICK_TOP_LEVEL: readonly Fill[] = [{ msUntilStart: 100, durationMs: 50 }];

/** The movements after a unit has gained `levels`. */
function levelPlan(levels: number, all: boolean, atTop: boolean): readonly Fill[] {
  if (!levels) return SAME_LEVEL;
  if (!all) return ONE_LEVEL;
  if (levels !== 1) return quickPlan(levels);
  return atTop ? QUICK_TOP_LEVEL : ONE_QUICK_LEVEL;
}

/** A quick movement for each of several levels. */
function quickPlan(levels: number): Fill[] {
  return Array.from({ length: levels }, (_, i) => {
    const levelStart = i * MS_PER_LEVEL;
    const msUntilEmpty = i ? levelStart : undefined;
    const isLastLevel = i === levels - 1;
    if (isLastLevel) return { msUntilEmpty, msUntilStart: levelStart + 100, durationMs: 50 };
    return { msUntilEmpty, msUntilStart: levelStart + 50, durationMs: 100, fillsBar: true, hasSound: true };
  });
}

/** Milliseconds in which the shown level counts up. */
function countingTime(levels: number, all: boolean): number {
  return all ? MS_PER_LEVEL * levels : 1000;
}
