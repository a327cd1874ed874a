import type { Callback } from '../engine/Callback';

/** What a panel is opened with. Each panel's own record derives from it. */
export class ComPublicData {
  tab = 0;
  smallTab = 0;
  /** Comes back with a return to an earlier scene. */
  isSceneBack = false;
  /** Comes back because another panel has closed. */
  isPanelBack = false;
  /** A child that blinks while the panel shows. */
  flash = '';
  /** A child that an arrow points at. */
  arrow = '';
  /** Run once when the panel closes itself. */
  cHandler: Callback | null = null;
  param: any = '';
  /** Does not make other panels wait. */
  ignoreHidePanle = false;
  ext: any = '';
  /** A transition of the content to repeat while the panel shows. */
  playTra?: string;
  /** The component that the tutorial's frame closes in on. */
  playFrameAni?: string;

  /** The panel was open before: it keeps its state and sets nothing up again. */
  isBack(): boolean {
    return this.isPanelBack || this.isSceneBack;
  }

  reset(): void {
    this.tab = 0;
    this.smallTab = 0;
    this.isSceneBack = false;
    this.isPanelBack = false;
    this.flash = '';
    this.arrow = '';
    this.cHandler = null;
    this.param = '';
    this.ignoreHidePanle = false;
    this.ext = '';
    this.playTra = undefined;
    this.playFrameAni = undefined;
  }
}
