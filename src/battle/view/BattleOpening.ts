import { ResConfig } from '../../core/ResConfig';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BattleConfig } from '../sim/BattleConfig';
import { loadFrames, loadedFrames } from '../../engine/atlasFrames';

const OPENING_SLIDE_MS = 180;
/** Distance in pixels from the right edge of the screen at which the opening words begin, outside the screen. */
const WORDS_START = 244;
const BEGIN_PIVOT = { x: 319, y: 243 };

/** `beginAniPlaying`: state of the opening animation. */
export enum Opening {
  NOT_STARTED = 0,
  LOADING = 1,
  SLIDING_IN = 2,
  PLAYING = 3,
  ENDED = 4,
}

/**
 * The opening animation of a battle: a banner and the opening words slide to the middle of the screen, and a flash
 * appears over them. Then the fight begins.
 */
export class BattleOpening {
  beginAniPlaying = Opening.NOT_STARTED;
  /** The flash. Its file is loaded when the first battle begins. */
  private ani_begin: FrameAnimation | null = null;
  /** Starts the fight. */
  private beginEnd: Callback | null = null;

  constructor(
    private readonly view: UiOf<'Battle/BattleUI'>,
    /** Darkens the field. */
    private readonly mask: UiOf<'Common/DialogMask'>,
  ) {}

  /** Darkens the field and plays the opening animation of a battle. Then runs `end`. */
  playBeginAni(end: Callback): void {
    this.beginAniPlaying = Opening.LOADING;
    this.mask.visible = true;
    this.mask.alpha = 0.6;
    this.beginEnd = end;
    this.showBeginImages(false);
    const wasLoadedBefore = !!this.ani_begin;
    if (wasLoadedBefore) this.loadBeginAniCom();
    else this.loadOpening();
  }

  /** Loads the flash over the opening words. Then `loadBeginAniCom` starts the opening. */
  private loadOpening(): void {
    const ani = new FrameAnimation();
    this.ani_begin = ani;
    ani.pivot.copyFrom(BEGIN_PIVOT);
    ani.blendMode = 'add';
    ani.events.on('complete', this, this.playBeginEnd, [false]);
    // The animation is placed below the text, so that its flash does not hide it.
    const words = this.view.getChild('img_ani_text').node;
    words.parent!.addChildAt(ani, words.parent!.getChildIndex(words));
    // The callback also runs if loading fails: then the battle begins without the animation.
    loadFrames(ResConfig.getEffectUrl('battlestart'), Callback.of(this, this.loadBeginAniCom));
  }

  private showBeginImages(visible: boolean): void {
    this.view.getChild('img_ani_bg').visible = visible;
    this.view.getChild('img_ani_text').visible = visible;
  }

  /** A banner from the left and the opening words from the right slide to the middle of the screen. */
  loadBeginAniCom(): void {
    // The player may have skipped the battle while the file was loading.
    if (this.beginAniPlaying !== Opening.LOADING) return;
    this.beginAniPlaying = Opening.SLIDING_IN;
    this.showBeginImages(true);
    const { width } = this.view;
    const banner = this.view.getChild('img_ani_bg');
    const words = this.view.getChild('img_ani_text');
    const middle = width / 2;
    // Both begin outside the screen.
    banner.x = -width / 2;
    words.x = width + WORDS_START;
    Tween.to(banner, { x: middle }, OPENING_SLIDE_MS, undefined, Callback.of(this, this.playBeginAni1));
    Tween.to(words, { x: middle }, OPENING_SLIDE_MS);
  }

  /** Plays the flash over the opening words. `playBeginEnd` follows. */
  private playBeginAni1(): void {
    this.beginAniPlaying = Opening.PLAYING;
    const ani = this.ani_begin!;
    const url = ResConfig.getEffectUrl('battlestart');
    const isLoaded = !!loadedFrames(url);
    if (!isLoaded) {
      this.playBeginEnd();
      return;
    }
    ani.visible = true;
    ani.position.set(this.view.width / 2, this.view.height / 2);
    ani.interval = Math.ceil(BattleConfig.EFF_PLAY_FRAME_TIME / BattleConfig.PLAY_SPEED_NOW);
    ani.play(url, 0, false);
  }

  /** Ends the opening animation. Then the fight begins, unless the player has skipped the battle (`cut`). */
  playBeginEnd(cut = false): void {
    const end = this.beginEnd;
    this.beginEnd = null;
    this.beginAniPlaying = Opening.ENDED;
    this.mask.visible = false;
    Tween.clearAll(this.view.getChild('img_ani_bg'));
    Tween.clearAll(this.view.getChild('img_ani_text'));
    this.ani_begin?.stop();
    if (this.ani_begin) this.ani_begin.visible = false;
    this.showBeginImages(false);
    if (!cut) end?.run();
  }
}
