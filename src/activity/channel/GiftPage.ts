import { GameEventManager } from '../../core/GameEventManager';
import { ResConfig } from '../../core/ResConfig';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { ChannelActivity } from './channelActivity';

/** A page inside a gift window: made once, shown and hidden by its window. */
export abstract class GiftPage<Record = ChannelActivity> extends UiComponent {
  protected readonly view: UiComponent;

  constructor(pkg: string, component: string) {
    super();
    this.view = UiPackage.create(pkg, component) as UiComponent;
    this.addChild(this.view);
  }

  abstract onDisplay(record: Record): void;

  onHide(): void {
    GameEventManager.offAllCaller(this);
  }

  /** Takes the place that the window keeps for its pages. */
  fit(place: { x: number; y: number; width: number; height: number }): void {
    this.setXY(place.x, place.y);
    this.setSize(place.width, place.height);
    this.view.setSize(place.width, place.height);
  }

  protected picture(child: string, file: string): void {
    const loader = this.view.findChild(child);
    if (loader) loader.url = ResConfig.getActivityOpenBg2(file);
  }
}
