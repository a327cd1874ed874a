import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiObject } from '../../engine/ui/UiObject';
import { QF_Window } from '../framework/QF_Window';
import { closeOnTapBeside } from './bubble';
import { BubblePosition, type CommonBoxReviewData } from './CommonBoxReviewData';
import { ComSlot } from './ComSlot';

const SLOTS = ['com_item1', 'com_item2', 'com_item3', 'com_item4', 'com_item5'] as const;
const SLOT_STEP = 108;
const BORDER = 28;
const MIN_WIDTH = 190;
/** Distance of the bubble from the middle of the chest or button. */
const DISTANCE = 70;
/** For `HIGH_ABOVE`: distance between the positions below and above, in heights of the chest or button. */
const HIGH_DISTANCE = 1.5;
/** Height of the title above the slots. A tap there closes the bubble, like a tap beside it. */
const TITLE_HEIGHT = 40;

/** Pivots of the bubble, as shares of its width. With `NEAR_RIGHT_EDGE`, most of the bubble is left of the target. */
const MIDDLE = 0.5;
const NEAR_RIGHT_EDGE = 0.9;

/** The middle of a component, in coordinates of the stage. Some components have their origin in their pivot. */
function centerOf(component: UiObject): { x: number; y: number } {
  const { width, height, pivotX, pivotY, pivotAsAnchor } = component;
  return component.localToStage(
    width * (pivotAsAnchor ? 0.5 - pivotX : 0.5),
    height * (pivotAsAnchor ? 0.5 - pivotY : 0.5),
  );
}

/** Lower edge of a bubble above the chest or button. Null if the bubble belongs below. */
function bottomAbove(target: UiObject, position: BubblePosition, scale: number): number | null {
  const { y: middle } = centerOf(target);
  if (position === BubblePosition.ABOVE) return middle - DISTANCE * scale;
  if (position !== BubblePosition.HIGH_ABOVE) return null;
  const topOfBubbleBelow = middle + DISTANCE * scale;
  return topOfBubbleBelow - HIGH_DISTANCE * target.height;
}

/** A small bubble that shows the content of a chest. */
export class CommonBoxReview extends QF_Window<'Common/com_boxReview'> {
  private record: CommonBoxReviewData | null = null;

  constructor() {
    super('Common/com_boxReview');
    this.removeMask();
  }

  override onDisplay(record: CommonBoxReviewData): boolean {
    this.record = record;
    this.fill(record);
    super.onDisplay(record);
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    closeOnTapBeside(this, (info) => this.isInside(info));
  }

  /** Places the bubble beside the chest or button to which it points, or without one in the middle of the screen. */
  override resize(): void {
    if (!this.record) return;
    const { BoxCom: target, resizeOffScreen, scale } = this.record;
    const { view } = this;
    view.setScale(scale, scale);
    view.setPivot(0.5, 0.5, true);
    if (!target || target.isDisposed) {
      view.setXY(stage.width / 2, stage.height / 2);
      return;
    }
    this.placeBeside(target, this.record);
    if (!resizeOffScreen) return;
    // Move the bubble back if it extends over the right or the lower edge of the screen.
    const right = view.x + view.width * scale * (1 - view.pivotX);
    const bottom = view.y + view.height * scale * (1 - view.pivotY);
    view.setXY(view.x - Math.max(right - stage.width, 0), view.y - Math.max(bottom - stage.height, 0));
  }

  /**
   * Places the bubble above or below the chest or button `target`, as the record asks for. If there is no room above,
   * the bubble is placed below.
   */
  private placeBeside(target: UiObject, { ArrowState: position, scale }: CommonBoxReviewData): void {
    const { view } = this;
    const { x, y } = centerOf(target);
    const pivotX = position === BubblePosition.BELOW_LEFT ? NEAR_RIGHT_EDGE : MIDDLE;
    const bottom = bottomAbove(target, position, scale);
    const fitsAbove = bottom !== null && bottom >= view.height * scale;
    if (fitsAbove) {
      view.setPivot(pivotX, 1, true);
      view.setXY(x, bottom);
    } else {
      view.setPivot(pivotX, 0, true);
      view.setXY(x, y + DISTANCE * scale);
    }
  }

  /** Shows the rewards, and makes the bubble as wide as they are. */
  private fill(record: CommonBoxReviewData): void {
    const allRewards = ComFunConfig.StringToArray(record.reward);
    if (allRewards.length > SLOTS.length) report(`A bubble has no slot for some of these rewards: ${record.reward}`);
    const rewards = allRewards.slice(0, SLOTS.length);
    const { view } = this;
    // The first page shows one slot.
    view.setPage('c_num', Math.max(rewards.length - 1, 0));
    view.width = Math.max(rewards.length * SLOT_STEP + BORDER, MIN_WIDTH);
    view.getChild('text_title').text = record.title || TemplateReader.getLanguageById(Text.REWARDS);
    rewards.forEach((entry, i) => ComSlot.setComSlot(view.getChild(SLOTS[i]), entry));
  }

  /** Whether a tap hits the slots of the bubble. */
  private isInside({ stageX, stageY }: PointerInfo): boolean {
    const { view } = this;
    const fromPivot = view.stageToLocal(stageX, stageY);
    const x = fromPivot.x + view.pivotX * view.width;
    const y = fromPivot.y + view.pivotY * view.height;
    return x >= 0 && x < view.width && y >= TITLE_HEIGHT && y < view.height;
  }
}
