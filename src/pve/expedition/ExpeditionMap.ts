import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BubblePosition } from '../../ui/widgets/CommonBoxReviewData';
import { repeatWhile } from '../repeatWhile';
import type { ValourBox } from './expeditionRules';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';

const STAGES = [
  'btn_d0',
  'btn_d1',
  'btn_d2',
  'btn_d3',
  'btn_d4',
  'btn_d5',
  'btn_d6',
  'btn_d7',
  'btn_d8',
  'btn_d9',
  'btn_d10',
  'btn_d11',
] as const;
/** The first chests have more and more splendid pictures. Any further chests share one picture. */
const CHEST_PICTURES = 4;
const FURTHER_CHEST = 0;

enum ChestState {
  LOCKED,
  CLAIMABLE,
  CLAIMED,
}

/**
 * The map of the expedition: a mark for each stage (battle), with a chest behind some of them. A tap on a chest opens
 * it, or shows what it contains while its stage is ahead. Stages are given by their index.
 */
export class ExpeditionMap {
  constructor(
    private readonly view: UiOf<'FuBen/ChapterYuanZheng'>,
    onClickStage: (stage: number) => void,
  ) {
    STAGES.forEach((name, stage) => {
      const place = view.getChild(name);
      place.getChild('com_dungeon').onClick(this, () => onClickStage(stage));
      place.getChild('com_box').onClick(this, this.onClickPreviewBox, [stage]);
    });
  }

  /** Draws all stages and chests with the player's progress. */
  draw(): void {
    const chests = this.run.boxRewards;
    STAGES.forEach((_name, stage) => this.drawStage(stage, chests.get(stage + 1)));
  }

  /** Marks the stage whose enemies are shown. */
  select(selected: number): void {
    STAGES.forEach((name, stage) =>
      this.view
        .getChild(name)
        .getChild('com_dungeon')
        .setPage('c_chosen', stage === selected),
    );
  }

  private get run() {
    return InstanceYXYZLogic.data;
  }

  /** Draws a stage, and the chest behind it if there is one. */
  private drawStage(stage: number, box: ValourBox | undefined): void {
    const { run } = this;
    const place = this.view.getChild(STAGES[stage]);
    place.visible = stage < run.objDenguon.length;
    const mark = place.getChild('com_dungeon');
    mark.title = String(stage + 1);
    const isPassed = stage < run.curPro;
    mark.setPage('status', !isPassed);
    const isCurrent = stage === run.curPro;
    mark.setPage('c_now', isCurrent);
    repeatWhile(isCurrent, mark.getTransition('ani_sowrd'));
    mark.setPage('isTop', stage === run.maxPass);

    place.setPage('c_box', !!box);
    if (!box) return;
    const chest = place.getChild('com_box');
    chest.setPage('cBox', box.idx < CHEST_PICTURES ? box.idx + 1 : FURTHER_CHEST);
    const chestState = this.chestState(stage);
    chest.setPage('cState', chestState);
    repeatWhile(chestState === ChestState.CLAIMABLE, chest.getTransition('box'));
  }

  private chestState(stage: number): ChestState {
    const { run } = this;
    if (stage >= run.curPro) return ChestState.LOCKED;
    return run.rewards.has(stage) ? ChestState.CLAIMED : ChestState.CLAIMABLE;
  }

  /** Called for a tap on the chest behind a stage. */
  private onClickPreviewBox(stage: number): void {
    const state = this.chestState(stage);
    if (state === ChestState.CLAIMABLE) InstanceYXYZLogic.sendCampaignExpeditionPassRewardReq(stage);
    else if (state === ChestState.LOCKED)
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
        reward: this.run.boxRewards.get(stage + 1)?.rewards ?? '',
        ArrowState: BubblePosition.BELOW,
        BoxCom: this.view.getChild(STAGES[stage]).getChild('com_box'),
      });
  }
}
