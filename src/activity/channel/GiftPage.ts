import { ResConfig } from '../../core/ResConfig';
import { Page } from '../../ui/framework/Page';
import type { ChannelActivity } from './channelActivity';

/** A page inside a gift window. The window creates it once, then shows and hides it. */
export abstract class GiftPage<Record = ChannelActivity> extends Page {
  /** Shows the gifts of an activity. Listeners that are added here are removed when the page hides. */
  abstract open(record: Record): void;

  /** Moves the page to the area that the window reserves for pages. */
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
