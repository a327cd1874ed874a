import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';

const SECONDS_SETTING = 105003;

/** The seconds that the player has left to choose reward cards. The tutorial gives him as much time as he needs. */
export class TurnCountdown {
  private seconds = 0;

  /** `onEnd` is called when the player's time is over. */
  constructor(
    private readonly view: UiOf<'FuBen/TurnOver'>,
    private readonly onEnd: () => void,
  ) {}

  get isOver(): boolean {
    return this.seconds <= 0;
  }

  start(): void {
    this.giveFullTime();
    this.show();
    if (!SysGameConfig.GUIDE_ONGOING) timer.loop(1000, this, this.tick);
  }

  giveFullTime(): void {
    this.seconds = numberSetting(SECONDS_SETTING);
  }

  /** Ends the player's time without calling `onEnd`. */
  end(): void {
    this.stop();
    this.seconds = 0;
    this.show();
  }

  /** Stops the countdown at its present number. */
  stop(): void {
    timer.clear(this, this.tick);
  }

  hide(): void {
    this.stop();
    this.view.getChild('text_cutdown').text = '';
  }

  private tick(): void {
    if (this.isPaused) return;
    this.seconds--;
    this.show();
    if (!this.isOver) return;
    this.stop();
    this.onEnd();
  }

  /** The countdown pauses while the player answers a question, buys gold, is disconnected or has left the page. */
  private get isPaused(): boolean {
    const { PanelManage, GameSocket } = ManageBasis;
    return (
      !stage.shown ||
      !this.view.effectivelyVisible ||
      PanelManage.IsPanelShow(PanelManageIdx.COMMON_MESSAGEBOX) ||
      !GameSocket.isConnected()
    );
  }

  private show(): void {
    this.view.getChild('text_cutdown').text = SysGameConfig.GUIDE_ONGOING ? '' : String(Math.max(0, this.seconds));
  }
}
