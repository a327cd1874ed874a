import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { GuideDialogMaskData } from './GuideDialogMaskData';
import { FIRST_SKIPPABLE_STEP } from './starts';
import { localMiddleOf } from './reach';
import { FIELD } from './targets';

/** Number of taps on the hidden button `btn_jumpG` that skip the lesson. */
const TAPS_TO_SKIP = 10;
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

/**
 * Dims the whole screen except one target. Only this target can be tapped.
 *
 * `GuideRunManage` opens the mask for each step that asks for a tap, and then calls `action` ten times a second,
 * because the target may move. A tap closes the mask, and `fakeMouseClick` passes it on to the target.
 */
export class GuideDialogMask extends QF_Window<'Guide/GuideMask'> {
  static inst: GuideDialogMask | null = null;

  private m_comCom: UiObject | null = null;
  private m_nJumpGCount = 0;
  private record!: GuideDialogMaskData;
  /** Place of the target when the hole was cut, as text. The hole is cut again only if it changes. */
  private lastPlace = '';
  /** Receives the taps on the hole and passes them on to the target. */
  private readonly touchArea = UiPackage.createComponent('Common/btn_label')!;

  constructor() {
    super('Guide/GuideMask', { mode: 'full', maskAlpha: 0 });
    this.removeMask();
    GuideDialogMask.inst = this;
    const { view, touchArea } = this;
    touchArea.name = 'fakeLabel';
    // The dark areas catch taps, so that they don't reach the game below.
    view.onClick(this, () => {});
    view.addChildAt(touchArea, 0);
    for (const type of ['down', 'up'] as const)
      touchArea.on(type, this, (finger: PointerInfo) => this.m_comCom?.dispatch(type, finger));
    // The next step may highlight the same spot: `onSwitch` ignores the second press of a double tap.
    touchArea.onSwitch(this, this.fakeMouseClick);
    view.getChild('btn_jump').onClick(this, () => GameEventManager.event(GameEventType.GUIDE_STEP_JUMP));
    view.getChild('btn_jumpG').onClick(this, this.onClickJumpG);
  }

  /** Opens the mask for the target of a step. */
  override onDisplay(record: GuideDialogMaskData): boolean {
    super.onDisplay(record);
    timer.clearAll(this);
    this.record = record;
    this.m_nJumpGCount = 0;
    // Makes `action` place the hole even if the target is where the last one was.
    this.lastPlace = '';
    this.view.getChild('img_markBg').alpha = record.maskAlpha / 100;

    // After a while, a button to skip the lesson appears, except in the first steps of the tutorial.
    const skipButton = this.view.getChild('btn_jump');
    skipButton.visible = false;
    if (record.step >= FIRST_SKIPPABLE_STEP)
      timer.once(SysGameConfig.GUIDE_GUIDEMASK_TIME, this, () => void (skipButton.visible = true));

    // Features send this event to close the mask when the player has used them.
    GameEventManager.on(GameEventType.GUIDE_PLAYANIMATION, this, this.onClickAlpha);
    this.m_comCom = record.com;
    return true;
  }

  /**
   * The window is scaled when it is added to the stage. The position of the target can be calculated only after that.
   */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.action();
  }

  /** Places the hole, its frame and the arrow at the target, if the target has moved or is a new one. */
  action(target: UiObject | null = this.m_comCom): void {
    this.m_comCom = target;
    if (!target) return;
    const hole = this.holeFor(target);
    const place = JSON.stringify([hole, this.view.width, this.view.height]);
    if (place === this.lastPlace) return;
    this.lastPlace = place;
    this.cutHole(hole);
    this.lightTarget(target);
    this.placeArrow(hole, isBuilding(target) ? BUILDING_GAP : ARROW_GAP);
  }

  /** The area around the centre of the target that stays bright, in coordinates of this window. */
  private holeFor(target: UiObject): Rect {
    const { width, height } = holeSize(target);
    const centre = localMiddleOf(target);
    const area = this.toLocal(target, { x: centre.x - width / 2, y: centre.y - height / 2, width, height });
    return widened(area, HOLE_MARGIN);
  }

  /** Converts an area of `object` to the coordinates of this window. */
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

  /** Places the arrow beside the middle of the hole. */
  private placeArrow(hole: Rect, gap: number): void {
    const { x, y, width, height } = hole;
    const arrow = this.view.getChild('com_arrow');
    const side = this.arrowSide(hole);
    arrow.setPage('c_arrowside', side);
    const middleX = x + width / 2;
    const middleY = y + height / 2;
    if (side === Side.ABOVE) arrow.setXY(middleX, y - gap);
    else if (side === Side.BELOW) arrow.setXY(middleX, y + height + gap);
    else if (side === Side.LEFT) arrow.setXY(x - gap, middleY);
    else arrow.setXY(x + width + gap, middleY);
  }

  /** The side that the step asks for, otherwise the first side with enough space. */
  private arrowSide({ x, y, height }: Rect): Side {
    const [wantedSide] = this.record.arrow.split(':');
    if (wantedSide !== '') return Number(wantedSide);
    if (y > SPACE_FOR_ARROW) return Side.ABOVE;
    if (y + height < this.view.height - SPACE_FOR_ARROW) return Side.BELOW;
    return x > SPACE_FOR_ARROW ? Side.LEFT : Side.RIGHT;
  }

  /** Closes the window without ending the step. */
  onClickAlpha(): void {
    this.closeInterface();
  }

  /** The player has tapped the target: closes the mask and passes the tap on. */
  private fakeMouseClick(event: PointerInfo): void {
    event.stop();
    const { m_comCom: target, record } = this;
    if (!target) return;
    this.onClickAlpha();
    markTarget(target, record.action);
    console.debug(`tutorial: ${record.step} ${record.param}`);
    record.tapped?.();
    target.dispatch('click', event);
    const isOnFieldMap = target.name === FIELD;
    if (isOnFieldMap) tapField(target as UiObject & { _Pos: Point });
    // Usually, the panel that the tap opens ends the step.
    const changesScene = target.name === 'ChangeScene';
    const opensNoPanel = isOnFieldMap || changesScene;
    if (opensNoPanel) guideDone();
  }

  /** Skips the lesson after many taps on a hidden button, also where `btn_jump` is not shown. */
  private onClickJumpG(): void {
    if (++this.m_nJumpGCount >= TAPS_TO_SKIP) GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  }
}

const isBuilding = (target: UiObject) => !!target.parent?.name.startsWith('NAME_BUILD_');

/** Size of the hole for a target: usually that of the target itself. */
function holeSize(target: UiObject): { width: number; height: number } {
  return HOLE_SIZES[target.name] ?? (isBuilding(target) ? BUILDING_HOLE_SIZE : target);
}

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

/** Marks some targets, so that the window to which they belong knows that the tutorial has tapped them. */
function markTarget(target: UiObject, action: string): void {
  // The window `HeroTrainUpgrade` then closes even during its opening animation.
  if (target.name === 'lod_point2') Object.assign(target, { TrainClose: true });
  // A group for automatic dispatch. `ForceAutoSend` needs no mark: during the tutorial, it keeps every chosen group.
  if (action === 'Guide_ForceAuto') Object.assign(target, { isGuide: true });
}

/** Passes the tap to the map, which handles the taps on all its objects. */
function tapField({ _Pos: cell }: { _Pos: Point }): void {
  const map = ManageBasis.classes.TiledResouMap.inst;
  if (!map) return;
  map.MouseIsMove = false;
  map.MapOnClick(cell);
}

interface Point {
  x: number;
  y: number;
}

interface Rect extends Point {
  width: number;
  height: number;
}
