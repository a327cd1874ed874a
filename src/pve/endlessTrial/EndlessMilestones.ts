import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { findStageAry, milestoneOf } from './endlessRules';
import type { EndlessStage } from './InstanceWJSLLogic';

const AWARDS = ['com_award1', 'com_award2', 'com_award3'] as const;
const BARS = ['bar_progress1', 'bar_progress2', 'bar_progress3'] as const;

/** The next milestones of the endless trial: stages with a special reward that is announced in advance. */
export class EndlessMilestones {
  private readonly nowShowStageAry = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN).filter(
    ({ bigReward_show }) => bigReward_show,
  );

  constructor(private readonly view: UiOf<'FuBen/ChapterWJSL'>) {}

  /** Shows the milestones that a player with this record (his highest stage) reaches next. */
  show(record: number): void {
    const milestones = this.nowShowStageAry;
    const nextMilestones = findStageAry(milestones, record);
    const areAllReached = !nextMilestones.length;
    this.view.setPage('c_award', areAllReached);
    for (const milestone of nextMilestones) {
      const previousMilestone = milestones[milestones.indexOf(milestone) - 1];
      this.showMilestone(milestone, previousMilestone?.id ?? 0, record);
    }
  }

  /** Shows the reward of a milestone, and a bar with the player's way to it from the previous milestone. */
  private showMilestone({ id, bigReward_show }: EndlessStage, previousMilestone: number, record: number): void {
    const { view } = this;
    // "slot|reward": the window has three slots for milestones.
    const { slot, reward } = milestoneOf(bigReward_show);
    const award = view.getChild(AWARDS[slot - 1]);
    ComSlot.setComSlot(award.getChild('com_item'), reward);
    award.getChild('text_num').text = TemplateReader.getLanguageById2(Text.NUMBER_OF_STAGE, id);
    const isReached = record >= id;
    award.setPage('c_state', isReached);
    const bar = view.getChild(BARS[slot - 1]);
    const distance = id - previousMilestone;
    bar.max = distance;
    bar.value = clamp(record - previousMilestone, 0, distance);
  }
}
