import { ResConfig } from '../../core/ResConfig';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ResetShow } from './ResetShow';

enum Phase {
  /** Taps have no effect yet. */
  BEGINS,
  /** A tap shows the end of the animation. */
  CAN_BE_SKIPPED,
  /** The animation has ended. A tap continues with the next part. */
  WAITS,
}

/** First part of the reset animation: a picture that fills the screen. */
export class Writingoff extends QF_Dialog<'Rise/com_prelude'> {
  private phase = Phase.BEGINS;
  private readonly pictureAnimation = this.view.getTransition('ani_layer');
  private readonly tapHint = this.view.getTransition('ani_add');

  constructor() {
    super('Rise/com_prelude');
    this.view.getChild('lod').url = ResConfig.getActivityOpenBg2('CityReset.jpg');
    this.fillScreen(this.view.getChild('lod'));
    // The listener is on the whole window: on tall screens the picture does not cover all of it.
    this.onClick(this, this.onTap);
    this.pictureAnimation.setHook(
      'jump',
      Callback.of(this, () => (this.phase = Math.max(this.phase, Phase.CAN_BE_SKIPPED)), [], false),
    );
  }

  /** Starts the animation of the reset. During a battle or the tutorial it is put off. */
  override onDisplay(): boolean {
    if (ResetShow.isBadTime()) {
      CharData.m_bCityShowReset = true;
      ResetShow.beginWhenFree();
      return false;
    }
    super.onDisplay();
    ResetShow.beginAnimation();
    this.phase = Phase.BEGINS;
    this.view.getChild('text_add').alpha = 0;
    this.pictureAnimation.play(
      Callback.of(this, () => {
        this.phase = Phase.WAITS;
        this.tapHint.repeat();
      }),
    );
    return true;
  }

  private onTap(): void {
    if (this.phase === Phase.CAN_BE_SKIPPED) this.pictureAnimation.stop(true, true);
    else if (this.phase === Phase.WAITS) {
      this.closeInterface();
      ResetShow.callForHelp();
    }
  }

  override onHide(): void {
    super.onHide();
    this.pictureAnimation.stop();
    this.tapHint.stop();
  }
}
