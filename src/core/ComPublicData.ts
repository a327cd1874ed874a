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
  /** Callback that runs once when the panel closes itself. */
  cHandler: Callback | null = null;
  param: any = '';
  /** Only for the panel `FUNCTION_OPEN`: the panel opens at once and does not close the other panels. */
  ignoreHidePanle = false;
  ext: any = '';
  /** Name of a transition that repeats while the panel is open. */
  playTra?: string;
  /** Path for `getCompent` to the component that the tutorial highlights with a shrinking frame. */
  playFrameAni?: string;

  /** Whether the panel was open before. Such a panel keeps its tab, its selection and its scroll position. */
  isBack(): boolean {
    return this.isPanelBack || this.isSceneBack;
  }

  /** Restores the defaults, for panels that reuse their record. */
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
