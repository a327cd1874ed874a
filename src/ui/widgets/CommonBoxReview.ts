import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../framework/QF_Window';
import { closeOnTapBeside } from './bubble';
import { BubblePosition, type CommonBoxReviewData } from './CommonBoxReviewData';
import { ComSlot } from './ComSlot';

const SLOTS = ['com_item1', 'com_item2', 'com_item3', 'com_item4'] as const;
const SLOT_STEP = 108;
const BORDER = 28;
const MIN_WIDTH = 190;
const DISTANCE = 70;
/** Height of the title above the slots. A tap there closes the bubble, like a tap beside it. */
const TITLE_HEIGHT = 40;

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

  override resize(): void {
    if (!this.record) return;
    const { BoxCom: target, ArrowState: arrow, resizeOffScreen, scale } = this.record;
    const { view } = this;
    view.setScale(scale, scale);
    view.setPivot(0.5, 0.5, true);
    if (!target || target.isDisposed) {
      view.setXY(stage.width / 2, stage.height / 2);
      return;
    }
    const middle = target.localToStage(
      target.width * (target.pivotAsAnchor ? 0.5 - target.pivotX : 0.5),
      target.height * (target.pivotAsAnchor ? 0.5 - target.pivotY : 0.5),
    );
    const below = middle.y + DISTANCE * scale;
    const above =
      arrow === BubblePosition.ABOVE
        ? middle.y - DISTANCE * scale
        : arrow === BubblePosition.HIGH_ABOVE
          ? below - target.height * 1.5
          : 0;
    // For a chest at the top of a window, there is no room above: show the bubble below.
    const isAbove = above >= view.height * scale;
    view.setPivot(arrow === BubblePosition.BELOW_LEFT ? 0.9 : 0.5, isAbove ? 1 : 0, true);
    view.setXY(middle.x, isAbove ? above : below);
    if (!resizeOffScreen) return;
    const right = view.x + view.width * scale * (1 - view.pivotX);
    const bottom = view.y + view.height * scale * (1 - view.pivotY);
    view.setXY(view.x - Math.max(right - stage.width, 0), view.y - Math.max(bottom - stage.height, 0));
  }

  private fill(record: CommonBoxReviewData): void {
    const rewards = ComFunConfig.StringToArray(record.reward).slice(0, SLOTS.length);
    const { view } = this;
    view.setPage('c_num', Math.max(rewards.length - 1, 0));
    view.width = Math.max(rewards.length * SLOT_STEP + BORDER, MIN_WIDTH);
    view.getChild('text_title').text = record.title || TemplateReader.getLanguageById(Text.REWARDS);
    rewards.forEach((entry, i) => ComSlot.setComSlot(view.getChild(SLOTS[i]), entry));
  }

  private isInside({ stageX, stageY }: PointerInfo): boolean {
    const { view } = this;
    const at = view.stageToLocal(stageX, stageY);
    const x = at.x + view.pivotX * view.width;
    const y = at.y + view.pivotY * view.height;
    return x >= 0 && x < view.width && y >= TITLE_HEIGHT && y < view.height;
  }
}
