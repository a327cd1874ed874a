import { clamp } from '../engine/clamp';
import { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';

/**
 * Map of the cities: either small with a viewfinder, or large and draggable. A tap on the small map moves the viewfinder,
 * and `showLarge` opens the part of the map in it.
 */
export class LandView {
  isSmall = true;
  private smallScale: number;

  /**
   * The small map is scaled to fit into its view, but never below `leastScale`. `cornerRadius` is that of the frame around
   * the map, in pixels.
   */
  constructor(
    private readonly map: UiComponent,
    private readonly land: UiComponent,
    private readonly finder: UiObject,
    private readonly leastScale: number,
    private readonly cornerRadius = 8,
  ) {
    this.smallScale = leastScale;
    map.makeScroll({ direction: 'both', clip: true });
    map.on('up', this, this.moveFinder);
  }

  private setScale(scale: number): void {
    this.land.setScale(scale, scale);
    this.map.scrollPane?.setContentSize(this.land.width * scale, this.land.height * scale);
    this.map.clipCorner = this.cornerRadius;
    this.showDetails(this.land);
  }

  /**
   * Texts beside the cities would be unreadable on the small map. State 1 of the UI controller `c_far` hides them and
   * enlarges the city.
   */
  private showDetails(layer: UiComponent): void {
    for (const child of layer.children)
      if (child instanceof UiComponent && !child.setPage('c_far', this.isSmall)) this.showDetails(child);
  }

  /**
   * Switches to the small map, and shows the viewfinder in the size of what the large map would show. `wantedScale` can
   * enlarge the small map, which then does not show all of the land.
   */
  showSmall(wantedScale = 0): void {
    const { map, land, finder, leastScale } = this;
    const scaleToFit = Math.min(map.width / land.width, map.height / land.height);
    const smallScale = Math.max(leastScale, scaleToFit, wantedScale);
    this.smallScale = smallScale;
    this.isSmall = true;
    this.setScale(smallScale);
    map.scrollPane!.touchEffect = false;
    map.scrollPane!.scrollTo(0, 0);
    // The large map has scale 1.
    finder.setSize(map.width * smallScale, map.height * smallScale);
    finder.visible = true;
  }

  /** Switches to the large map, and scrolls to the part in the viewfinder. */
  showLarge(): void {
    const { map, finder, smallScale } = this;
    const x = (finder.x - map.x) / smallScale;
    const y = (finder.y - map.y) / smallScale;
    this.isSmall = false;
    this.setScale(1);
    map.scrollPane!.touchEffect = true;
    map.scrollPane!.scrollTo(x, y);
    finder.visible = false;
  }

  toggle(): void {
    if (this.isSmall) this.showLarge();
    else this.showSmall();
  }

  /** Centres the viewfinder on a point of the small map. */
  frame(x: number, y: number): void {
    const { map, finder } = this;
    // The viewfinder stays inside the map.
    const left = clamp(x - finder.width / 2, 0, map.width - finder.width);
    const top = clamp(y - finder.height / 2, 0, map.height - finder.height);
    finder.setXY(map.x + left, map.y + top);
  }

  /** Centres the viewfinder on a point given in pixels of the large map. */
  frameLand(x: number, y: number): void {
    this.frame(x * this.smallScale, y * this.smallScale);
  }

  /** Called when the player taps the map. */
  private moveFinder(info: { stageX: number; stageY: number }): void {
    if (!this.isSmall) return;
    const { x, y } = this.map.stageToLocal(info.stageX, info.stageY);
    this.frame(x, y);
  }
}
