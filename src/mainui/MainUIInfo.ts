import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import type { SceneType } from '../core/SceneType';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import type { HudComponent } from '../ui/framework/hudGroups';
import type { MainInterface } from './MainInterface';

/** When one part of the main interface shows. */
export class MainUIInfo {
  /** Others may ask to hide it for a while. */
  controlShow = true;
  private component: HudComponent | null = null;

  constructor(
    readonly name: string,
    readonly ShowScene: readonly SceneType[],
    readonly uiCalss: (new () => HudComponent) | undefined,
    readonly functionId = 0,
    readonly isCrossServer = false,
    /** What else must hold. */
    private readonly wanted: () => boolean = () => true,
  ) {}

  /** Built when it is first needed, then kept. */
  get Com(): HudComponent | null {
    if (!this.component && this.uiCalss) {
      this.component = new this.uiCalss();
      this.component.name = this.name;
    }
    return this.component;
  }

  /** Without building it. */
  get built(): HudComponent | null {
    return this.component;
  }

  get visible(): boolean {
    return !!this.component?.parent;
  }

  get functionOpen(): boolean {
    return !this.functionId || FunctionManage.inst.IsOpen(this.functionId);
  }

  get isVisible(): boolean {
    return (
      !!this.uiCalss &&
      this.functionOpen &&
      this.wanted() &&
      (!this.isCrossServer || CrossServerLogic.inst.isCrossService()) &&
      this.controlShow &&
      this.ShowScene.includes(ManageBasis.SceneManage.CurrSceneID as SceneType)
    );
  }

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
