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
import { SKIPPED_FROM } from './starts';
import { FIELD } from './targets';

const TAPS_TO_SKIP = 10;
const ROOM = 10;
const TOUCH_ROOM = 20;
const ARROW_ROOM = 120;
const ARROW_GAP = 44;
/** Many buildings are lower than their place, and nothing frames them. */
const BUILDING_GAP = 12;
/** What is tapped of a city without the land in its picture, and of what stands on a field map. */
const SIZES: Record<string, { width: number; height: number } | undefined> = {
  Com_City: { width: 180, height: 140 },
  [FIELD]: { width: 140, height: 110 },
};
/** Without the room around a building in its picture. */
const BUILDING = { width: 200, height: 150 };

enum Side {
  LEFT,
  BELOW,
  RIGHT,
  ABOVE,
}

/** Dims everything but one thing, which alone can be tapped. */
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
    // Its dark parts take the taps that would else reach the game.
    view.onClick(this, () => {});
    view.addChildAt(proxy, 0);
    for (const type of ['down', 'up'] as const)
      proxy.on(type, this, (finger: PointerInfo) => this.m_comCom?.dispatch(type, finger));
    // The next step may put its light where the finger is.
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
    if (record.step >= SKIPPED_FROM)
      timer.once(SysGameConfig.GUIDE_GUIDEMASK_TIME, this, () => void (skip.visible = true));
    GameEventManager.on(GameEventType.GUIDE_PLAYANIMATION, this, this.onClickAlpha);
    this.m_comCom = record.com;
    return true;
  }

  /** Only on the stage it has its scale, and knows where its target is. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.action();
  }

  /** Where the hole is now; it follows its target. */
  action(target: UiObject | null = this.m_comCom): void {
    this.m_comCom = target;
    if (!target) return;
    const { view } = this;
    const { width, height } = SIZES[target.name] ?? (isBuilding(target) ? BUILDING : target);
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
      x: Math.min(from.x, to.x) - ROOM,
      y: Math.min(from.y, to.y) - ROOM,
      width: Math.abs(to.x - from.x) + 2 * ROOM,
      height: Math.abs(to.y - from.y) + 2 * ROOM,
    };
    this.cutHole(hole);
    this.showBuilding(target);
    this.point(hole, isBuilding(target) ? BUILDING_GAP : ARROW_GAP);
  }

  private cutHole({ x, y, width, height }: Rect): void {
    const { view, proxy } = this;
    const frame = view.getChild('window');
    frame.setXY(x, y);
    frame.setSize(width, height);
    proxy.setXY(x - TOUCH_ROOM, y - TOUCH_ROOM);
    proxy.setSize(width + 2 * TOUCH_ROOM, height + 2 * TOUCH_ROOM);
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

  /** Buildings stand close together: the light falls on the one alone, not on a box around it. */
  private showBuilding(target: UiObject): void {
    const { view } = this;
    const single = isBuilding(target);
    const cover = view.getChild('img_markBg');
    cover.getChild('inside').visible = single;
    cover.getChild('edge').visible = !single;
    view.getChild('window').visible = !single;
    const lit = view.getChild('lod_building');
    lit.visible = single;
    if (!single) return;
    const picture = (target as UiComponent).findChild('lod_icon') as UiLoader;
    const [from, to] = [picture.localToStage(0, 0), picture.localToStage(picture.width, picture.height)].map((corner) =>
      view.stageToLocal(corner.x, corner.y),
    );
    lit.url = picture.url;
    lit.setXY(from.x, from.y);
    lit.setSize(to.x - from.x, to.y - from.y);
  }

  private point({ x, y, width, height }: Rect, gap: number): void {
    const arrow = this.view.getChild('com_arrow');
    const wanted = this.record.arrow.split(':')[0];
    const side =
      wanted !== ''
        ? Number(wanted)
        : y > ARROW_ROOM
          ? Side.ABOVE
          : y + height < this.view.height - ARROW_ROOM
            ? Side.BELOW
            : x > ARROW_ROOM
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

  /** Closes at once, without an end of the step. */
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
    // These open nothing that could tell of it.
    if (target.name === FIELD || target.name === 'ChangeScene') guideDone();
  }

  private onClickJumpG(): void {
    if (++this.m_nJumpGCount >= TAPS_TO_SKIP) GameEventManager.event(GameEventType.GUIDE_STEP_JUMP);
  }
}

const isBuilding = (target: UiObject) => !!target.parent?.name.startsWith('NAME_BUILD_');

/** The map itself takes the taps on what stands on it. */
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
