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
import { FIELD } from './targets';

const TAPS_TO_SKIP = 10;
const HOLE_MARGIN = 10;
const TOUCH_MARGIN = 20;
const SPACE_FOR_ARROW = 120;
const ARROW_GAP = 44;
/**
 * Gap between the arrow and a building, in pixels. The gap is smaller than `ARROW_GAP`, because a building has no frame
 * and is lower than its component.
 */
const BUILDING_GAP = 12;
/** Size of the hole, by target name: a city without the landscape in its picture, and an object on the field map. */
const HOLE_SIZES: Record<string, { width: number; height: number } | undefined> = {
  Com_City: { width: 180, height: 140 },
  [FIELD]: { width: 140, height: 110 },
};
/** Size of the hole for a building, without the margin of its picture. */
const BUILDING_HOLE_SIZE = { width: 200, height: 150 };

enum Side {
  LEFT,
  BELOW,
  RIGHT,
  ABOVE,
}

/** Dims the whole screen except one target. Only this target can be tapped. */
export class GuideDialogMask extends QF_Window<'Guide/GuideMask'> {
  static inst: GuideDialogMask | null = null;

  private m_comCom: UiObject | null = null;
  private m_nJumpGCount = 0;
  private record!: GuideDialogMaskData;
  private place = '';
  private readonly proxy = UiPackage.createComponent('Common/btn_label')!;

  constructor() {
    super('Guide/GuideMask', { mode: 'full', maskAlpha: 0 });
    this.removeMask();
    GuideDialogMask.inst = this;
    const { view, proxy } = this;
    proxy.name = 'fakeLabel';
    // The dark areas catch taps, so that they don't reach the game below.
    view.onClick(this, () => {});
    view.addChildAt(proxy, 0);
    for (const type of ['down', 'up'] as const)
      proxy.on(type, this, (finger: PointerInfo) => this.m_comCom?.dispatch(type, finger));
    // The next step may highlight the same spot: `onSwitch` ignores the second press of a double tap.
    proxy.onSwitch(this, this.fakeMouseClick);
    view.getChild('btn_jump').onClick(this, () => GameEventManager.event(GameEventType.GUIDE_STEP_JUMP));
    view.getChild('btn_jumpG').onClick(this, this.onClickJumpG);
  }

  override onDisplay(record: GuideDialogMaskData): boolean {
    super.onDisplay(record);
    timer.clearAll(this);
    this.record = record;
    this.m_nJumpGCount = 0;
    this.place = '';
    this.view.getChild('img_markBg').alpha = record.maskAlpha / 100;
    const skip = this.view.getChild('btn_jump');
    skip.visible = false;
    if (record.step >= FIRST_SKIPPABLE_STEP)
      timer.once(SysGameConfig.GUIDE_GUIDEMASK_TIME, this, () => void (skip.visible = true));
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

  /** Places the hole over the target. Called repeatedly, because the target may move. */
  action(target: UiObject | null = this.m_comCom): void {
    this.m_comCom = target;
    if (!target) return;
    const { view } = this;
    const { width, height } = HOLE_SIZES[target.name] ?? (isBuilding(target) ? BUILDING_HOLE_SIZE : target);
    const [pivotX, pivotY] = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
    const left = target.width * (0.5 - pivotX) - width / 2;
    const top = target.height * (0.5 - pivotY) - height / 2;
    const [from, to] = [target.localToStage(left, top), target.localToStage(left + width, top + height)].map((corner) =>
      view.stageToLocal(corner.x, corner.y),
    );
    const place = [from, to, view.width, view.height].map((part) => JSON.stringify(part)).join();
    if (place === this.place) return;
    this.place = place;
    const hole = {
      x: Math.min(from.x, to.x) - HOLE_MARGIN,
      y: Math.min(from.y, to.y) - HOLE_MARGIN,
      width: Math.abs(to.x - from.x) + 2 * HOLE_MARGIN,
      height: Math.abs(to.y - from.y) + 2 * HOLE_MARGIN,
    };
    this.cutHole(hole);
    this.showBuilding(target);
    this.placeArrow(hole, isBuilding(target) ? BUILDING_GAP : ARROW_GAP);
  }

  private cutHole({ x, y, width, height }: Rect): void {
    const { view, proxy } = this;
    const frame = view.getChild('window');
    frame.setXY(x, y);
    frame.setSize(width, height);
    proxy.setXY(x - TOUCH_MARGIN, y - TOUCH_MARGIN);
    proxy.setSize(width + 2 * TOUCH_MARGIN, height + 2 * TOUCH_MARGIN);
    view.getChild('btn_jumpG').x = x;
    const cover = view.getChild('img_markBg');
    const put = (
      name: 'above' | 'below' | 'before' | 'behind' | 'edge' | 'inside',
      a: number,
      b: number,
      w: number,
      h: number,
    ) => {
      const part = cover.getChild(name);
      part.setXY(a, b);
      part.setSize(w, h);
    };
    put('above', 0, 0, view.width, y);
    put('below', 0, y + height, view.width, view.height - y - height);
    put('before', 0, y, x, height);
    put('behind', x + width, y, view.width - x - width, height);
    put('edge', x, y, width, height);
    put('inside', x, y, width, height);
  }

  /** Buildings stand close together, so only the building's own picture is lit, not a rectangle around it. */
  private showBuilding(target: UiObject): void {
    const { view } = this;
    const single = isBuilding(target);
    const cover = view.getChild('img_markBg');
    cover.getChild('inside').visible = single;
    cover.getChild('edge').visible = !single;
    view.getChild('window').visible = !single;
    const buildingImage = view.getChild('lod_building');
    buildingImage.visible = single;
    if (!single) return;
    const picture = (target as UiComponent).findChild('lod_icon') as UiLoader;
    const [from, to] = [picture.localToStage(0, 0), picture.localToStage(picture.width, picture.height)].map((corner) =>
      view.stageToLocal(corner.x, corner.y),
    );
    buildingImage.url = picture.url;
    buildingImage.setXY(from.x, from.y);
    buildingImage.setSize(to.x - from.x, to.y - from.y);
  }

  private placeArrow({ x, y, width, height }: Rect, gap: number): void {
    const arrow = this.view.getChild('com_arrow');
    const wanted = this.record.arrow.split(':')[0];
    const side =
      wanted !== ''
        ? Number(wanted)
        : y > SPACE_FOR_ARROW
          ? Side.ABOVE
          : y + height < this.view.height - SPACE_FOR_ARROW
            ? Side.BELOW
            : x > SPACE_FOR_ARROW
              ? Side.LEFT
              : Side.RIGHT;
    arrow.setPage('c_arrowside', side);
    const middleX = x + width / 2;
    const middleY = y + height / 2;
    if (side === Side.ABOVE) arrow.setXY(middleX, y - gap);
    else if (side === Side.BELOW) arrow.setXY(middleX, y + height + gap);
    else if (side === Side.LEFT) arrow.setXY(x - gap, middleY);
    else arrow.setXY(x + width + gap, middleY);
  }

  /** Closes the window without ending the step. */
  onClickAlpha(): void {
    this.closeInterface();
  }

  private fakeMouseClick(event: PointerInfo): void {
    event.stop();
    const { m_comCom: target, record } = this;
    if (!target) return;
    this.onClickAlpha();
    if (target.name === 'lod_point2') Object.assign(target, { TrainClose: true });
    if (record.action === 'Guide_ForceAuto') Object.assign(target, { isGuide: true });
    console.debug(`tutorial: ${record.step} ${record.param}`);
    record.tapped?.();
    target.dispatch('click', event);
    if (target.name === FIELD) tapField(target as UiObject & { _Pos: Point });
    // A tap on these targets opens no panel that would end the step, so end the step here.
    if (target.name === FIELD || target.name === 'ChangeScene') guideDone();
  }

  private onClickJumpG(): void {
    if (++this.m_nJumpGCount >= TAPS_TO_SKIP) GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  }
}

const isBuilding = (target: UiObject) => !!target.parent?.name.startsWith('NAME_BUILD_');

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
