import { stage } from '../../engine/Stage';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiLoader } from '../../engine/ui/UiLoader';

const PIXELS_PER_SECOND = 141;
/** The landscape starts again if its first picture is farther to the left (in widths of the stage) or to the right. */
const MOST_WIDTHS_LEFT = 4;
const MOST_PIXELS_RIGHT = 50;

/** A landscape that scrolls behind a hero, so that he seems to run: two copies of a picture, side by side. */
export class RunningGround {
  private readonly pictures = [new UiLoader(), new UiLoader()] as const;

  /** Adds the pictures to the panel, directly behind its content. */
  constructor(panel: UiComponent, content: UiComponent, url: string) {
    for (const picture of this.pictures) {
      picture.fill = 'stretch';
      picture.touchable = false;
      picture.url = url;
      panel.addChildAt(picture, panel.getChildIndex(content));
    }
    this.resize();
  }

  /** Scrolls the landscape to the left. Called once a frame. */
  move(): void {
    const [first, second] = this.pictures;
    const { width } = stage;
    const movedX = this.firstX - (PIXELS_PER_SECOND * stage.lastFrameMs) / 1000;
    // The pictures are equal, so the second one can be replaced by the first one without a jump.
    const hasFirstLeftScreen = movedX <= -width;
    const x = hasFirstLeftScreen ? movedX + width : movedX;
    first.setXY(x, 0);
    second.setXY(x + width, 0);
  }

  /** Position of the first picture. After the stage has become much narrower, the landscape starts again at 0. */
  private get firstX(): number {
    const { x } = this.pictures[0];
    const isFarAway = x < -MOST_WIDTHS_LEFT * stage.width || x > MOST_PIXELS_RIGHT;
    return isFarAway ? 0 : x;
  }

  resize(): void {
    const [first, second] = this.pictures;
    first.setSize(stage.width, stage.height);
    second.setSize(stage.width, stage.height);
    second.setXY(first.x + stage.width, 0);
  }
}
