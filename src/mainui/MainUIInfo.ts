import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import type { SceneType } from '../core/SceneType';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import type { HudComponent } from '../ui/framework/hudGroups';
import type { MainInterface } from './MainInterface';

/** One part of the main interface, and the conditions for showing it. */
export class MainUIInfo {
  /** False while another feature hides this part. */
  controlShow = true;
  private component: HudComponent | null = null;

  constructor(
    readonly name: string,
    readonly ShowScene: readonly SceneType[],
    readonly uiCalss: (new () => HudComponent) | undefined,
    readonly functionId = 0,
    readonly isCrossServer = false,
    /** Additional condition for showing the part. */
    private readonly isNeeded: () => boolean = () => true,
  ) {}

  /** The component. It is created on first use. */
  get Com(): HudComponent | null {
    if (!this.component && this.uiCalss) {
      this.component = new this.uiCalss();
      this.component.name = this.name;
    }
    return this.component;
  }

  /** The component if it exists already, otherwise null. */
  get built(): HudComponent | null {
    return this.component;
  }

  /** Whether the part is on the screen. */
  get visible(): boolean {
    return !!this.component?.parent;
  }

  get functionOpen(): boolean {
    return !this.functionId || FunctionManage.inst.IsOpen(this.functionId);
  }

  /** Whether the part should be visible now. */
  get isVisible(): boolean {
    return (
      !!this.uiCalss &&
      this.functionOpen &&
      this.isNeeded() &&
      (!this.isCrossServer || CrossServerLogic.inst.isCrossService()) &&
      this.controlShow &&
      this.ShowScene.includes(ManageBasis.SceneManage.CurrSceneID as SceneType)
    );
  }

  /** Shows or hides the part after one of its conditions may have changed. */
  UpData(parent: MainInterface): void {
    if (this.isVisible) this.onDisplay(parent);
    else if (this.visible) this.onHide();
  }

  onDisplay(parent: MainInterface): void {
    const component = this.Com;
    if (!component) return;
    parent.addChild(component);
    parent.resizeCom(component.view);
    component.onDisplay();
  }

  onHide(): void {
    if (!this.component) return;
    this.component.removeFromParent();
    this.component.onHide();
  }
}
