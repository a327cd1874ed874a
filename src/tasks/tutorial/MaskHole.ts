import type { UiOf, UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { localMiddleOf } from './reach';
import { FIELD } from './targets';

/** Distance between the target and the edge of the hole, in pixels. */
const HOLE_MARGIN = 10;
/** Distance from the edge of the hole within which taps still reach the target, in pixels. */
const TOUCH_MARGIN = 20;
/** Space that the arrow needs beside the hole, in pixels. */
const SPACE_FOR_ARROW = 120;
/** Gap between the arrow and the hole, in pixels. */
const ARROW_GAP = 44;
/**
 * Gap between the arrow and a building, in pixels. The gap is smaller than `ARROW_GAP`, because a building has no frame
 * and is lower than its component.
 */
const BUILDING_GAP = 12;
/** Size of the hole, by target name: a city without the landscape in its picture, and an object on the field map. */
const HOLE_SIZES: Record<string, { width: number; height: number } | undefined> = {
  Com_City: { width: 180, height: 160 },
  [FIELD]: { width: 140, height: 110 },
};
/** Size of the hole for a building, without the margin of its picture. */
const BUILDING_HOLE_SIZE = { width: 200, height: 150 };

/** Side of the target on which the arrow stands: pages of the controller `c_arrowside`. */
enum Side {
  LEFT,
  BELOW,
  RIGHT,
  ABOVE,
}

interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The hole in the tutorial's dark layer, through which the player sees his target, with a frame and an arrow. */
export class MaskHole {
  /** Place of the target when the hole was cut, as text. The hole is cut again only if it changes. */
  private lastPlace = '';

  /** `touchArea` receives the taps on the target. */
  constructor(
    private readonly view: UiOf<'Guide/GuideMask'>,
    private readonly touchArea: UiObject,
  ) {}

  /** Lets the next `moveTo` cut the hole even if the target is where the last one was. */
  reset(): void {
    this.lastPlace = '';
  }

  /**
   * Places the hole, its frame and the arrow at the target, if it has moved or is a new one. `wantedSide` is the side
   * of the arrow (`Side`), or empty to choose the first side with enough space.
   */
  moveTo(target: UiObject, wantedSide: string): void {
    // The area around the centre of the target that stays bright, in coordinates of the window. Usually, it has the
    // size of the target itself.
    const { width, height } = HOLE_SIZES[target.name] ?? (isBuilding(target) ? BUILDING_HOLE_SIZE : target);
    const { x, y } = localMiddleOf(target);
    const area = this.toLocal(target, { x: x - width / 2, y: y - height / 2, width, height });
    const hole = widened(area, HOLE_MARGIN);
    const place = JSON.stringify([hole, this.view.width, this.view.height]);
    if (place === this.lastPlace) return;
    this.lastPlace = place;
    this.cutHole(hole);
    this.lightTarget(target);
    const side = wantedSide === '' ? this.sideWithSpace(hole) : Number(wantedSide);
    this.placeArrow(hole, side, isBuilding(target) ? BUILDING_GAP : ARROW_GAP);
  }

  /** Converts an area of `object` to the coordinates of the window. */
  private toLocal(object: UiObject, { x, y, width, height }: Rect): Rect {
    const [first, second] = [object.localToStage(x, y), object.localToStage(x + width, y + height)].map((corner) =>
      this.view.stageToLocal(corner.x, corner.y),
    );
    return {
      // Mirrored objects have their first corner on the right.
      x: Math.min(first.x, second.x),
      y: Math.min(first.y, second.y),
      width: Math.abs(second.x - first.x),
      height: Math.abs(second.y - first.y),
    };
  }

  /** Arranges the dark areas around the hole, its frame, and the area that receives the taps on the target. */
  private cutHole(hole: Rect): void {
    const { view, touchArea } = this;
    const { x, y, width, height } = hole;
    placeAt(view.getChild('window'), hole);
    placeAt(touchArea, widened(hole, TOUCH_MARGIN));
    view.getChild('btn_jumpG').x = x;
    const [right, bottom] = [x + width, y + height];
    const darkAreas = view.getChild('img_markBg');
    placeAt(darkAreas.getChild('above'), { x: 0, y: 0, width: view.width, height: y });
    placeAt(darkAreas.getChild('below'), { x: 0, y: bottom, width: view.width, height: view.height - bottom });
    // Left and right of the hole.
    placeAt(darkAreas.getChild('before'), { x: 0, y, width: x, height });
    placeAt(darkAreas.getChild('behind'), { x: right, y, width: view.width - right, height });
    // `lightTarget` chooses between the two: a bright hole with soft edges, or a dark one.
    placeAt(darkAreas.getChild('edge'), hole);
    placeAt(darkAreas.getChild('inside'), hole);
  }

  /**
   * Lights the target. Usually, the player sees it through a hole in the dark layer. A hole over a building would also
   * light the buildings beside it: there the hole is closed, and the building's picture is drawn above the dark layer.
   */
  private lightTarget(target: UiObject): void {
    const { view } = this;
    const isHoleClosed = isBuilding(target);
    const darkAreas = view.getChild('img_markBg');
    darkAreas.getChild('inside').visible = isHoleClosed;
    darkAreas.getChild('edge').visible = !isHoleClosed;
    view.getChild('window').visible = !isHoleClosed;
    const litPicture = view.getChild('lod_building');
    litPicture.visible = isHoleClosed;
    if (!isHoleClosed) return;
    const picture = (target as UiComponent).findChild('lod_icon') as UiLoader;
    litPicture.url = picture.url;
    placeAt(litPicture, this.toLocal(picture, { x: 0, y: 0, width: picture.width, height: picture.height }));
  }

  private sideWithSpace({ x, y, height }: Rect): Side {
    if (y > SPACE_FOR_ARROW) return Side.ABOVE;
    if (y + height < this.view.height - SPACE_FOR_ARROW) return Side.BELOW;
    return x > SPACE_FOR_ARROW ? Side.LEFT : Side.RIGHT;
  }

  /** Places the arrow beside the middle of the hole. */
  private placeArrow({ x, y, width, height }: Rect, side: Side, gap: number): void {
    const arrow = this.view.getChild('com_arrow');
    arrow.setPage('c_arrowside', side);
    const middleX = x + width / 2;
    const middleY = y + height / 2;
    if (side === Side.ABOVE) arrow.setXY(middleX, y - gap);
    else if (side === Side.BELOW) arrow.setXY(middleX, y + height + gap);
    else if (side === Side.LEFT) arrow.setXY(x - gap, middleY);
    else arrow.setXY(x + width + gap, middleY);
  }
}

const isBuilding = (target: UiObject) => !!target.parent?.name.startsWith('NAME_BUILD_');

/** An area that is larger by `margin` on each side. */
const widened = ({ x, y, width, height }: Rect, margin: number): Rect => ({
  x: x - margin,
  y: y - margin,
  width: width + 2 * margin,
  height: height + 2 * margin,
});

function placeAt(object: UiObject, { x, y, width, height }: Rect): void {
  object.setXY(x, y);
  object.setSize(width, height);
}
