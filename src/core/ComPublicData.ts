import type { Callback } from '../engine/Callback';

/** Data that a panel is opened with. Panels derive their own class from this one. */
export class ComPublicData {
  tab = 0;
  smallTab = 0;
  /** The panel reopens because the player has returned to an earlier scene. */
  isSceneBack = false;
  /** The panel reopens because another panel has closed. */
  isPanelBack = false;
  /** Name of a child that blinks while the panel is open. */
  flash = '';
  /** Name of a child that an arrow points at. */
  arrow = '';
  /** Run once when the panel closes itself. */
  cHandler: Callback | null = null;
  param: any = '';
  /** For the panel `FUNCTION_OPEN`: opens at once and leaves the other panels open. */
  ignoreHidePanle = false;
  ext: any = '';
  /** Name of a transition that repeats while the panel is open. */
  playTra?: string;
  /** Name of the component that the tutorial's frame closes in on. */
  playFrameAni?: string;

  /** Whether the panel was open before. Then it keeps its state instead of starting anew. */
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
