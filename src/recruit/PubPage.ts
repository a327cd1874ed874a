import type { ActivityInfo } from '../activity/ActivityInfo';
import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';

const ENDS_IN = 108343;

/**
 * A page of the tavern. It is made once and kept. `onDisplay` runs whenever its tab is opened (with the record of the window if the window
 * has just opened), `onHide` when another tab is or the window closes. The page covers the whole window: its head is 64 high, the tabs take
 * the first 200 units of the width.
 */
export abstract class PubPage<K extends string = string> extends ComponentBasis<K> {
  constructor(holder: UiComponent, component: string) {
    super();
    this.opaque = false;
    this.m_comBase = UiPackage.create('Pub', component) as UiComponent<K>;
    this.addChild(this.m_comBase);
    holder.addChild(this);
  }

  /** How long the event of the page still runs. */
  protected timeLeft(event: ActivityInfo | null): string {
    return TemplateReader.getLanguageById(ENDS_IN, [
      ComFunConfig.frameTime(Math.max((event?.endTime ?? 0) - ManageBasis.CharData.time, 0)),
    ]);
  }

  /** The window has another size. */
  resize(): void {}
}
