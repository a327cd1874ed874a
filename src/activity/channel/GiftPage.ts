import { ResConfig } from '../../core/ResConfig';
import { Page } from '../../ui/framework/Page';
import type { ChannelActivity } from './channelActivity';

/** A page inside a gift window: made once, shown and hidden by its window. */
export abstract class GiftPage<Record = ChannelActivity> extends Page {
  /** Shows the gifts of an activity; what it listens to ends when the page hides. */
  abstract open(record: Record): void;

  /** Takes the place that the window keeps for its pages. */
  fit(place: { x: number; y: number; width: number; height: number }): void {
    this.setXY(place.x, place.y);
    this.setSize(place.width, place.height);
    this.view.setSize(place.width, place.height);
  }

  protected picture(child: string, file: string): void {
    const loader = this.view.findChild(child);
    if (loader) loader.icon = ResConfig.getActivityOpenBg2(file);
  }
}
