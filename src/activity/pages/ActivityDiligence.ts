import {
  openTypes,
  getTypeRed,
  targetsOf,
  getMaxTab,
  getTabRed,
  getProc,
  getBought,
  getCurVal,
  statusOf,
  FREE,
  PAID,
  type Track,
  type Target,
} from '../diligenceTracks';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ActivityCultivateLogic } from '../ActivityCultivateLogic';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { drawTrackStep } from '../rewardTrack';
import { drawSaleButton } from '../stateButton';
import { productOfStage } from './stageProduct';

const STAGE_TEXT = 108363;
const TOTAL_TEXT = 108356;
const MISSED_TEXT = 108357;
const UNLOCK_FIRST_TEXT = 108367;
/** Value used instead of the id of a target: requests the claimed rewards of all stages. */
const ALL_STAGES = 0;

/** The two kinds of rewards, with their columns in the table and the slots that show their sums. */
const FREE_REWARDS = { kind: FREE, column: 'freeRewards', slot: 'com_itemNormal' } as const;
const PAID_REWARDS = { kind: PAID, column: 'payRewards', slot: 'com_itemAdd' } as const;

/**
 * Page of the diligence tracks: rewards for things that the player does often. A track, such as battles won, has
 * several stages, and a stage has several targets, such as 30 battles. Each target has a free reward and a paid one.
 * The player buys the paid rewards of a stage together.
 *
 * When the page opens, it requests the claims. Their reply causes another `refresh`.
 */
export class ActivityDiligence extends ActivityPage<'Activity/Diligence'> {
  protected override readonly background = 'camp';
  protected override readonly hero = 1005;
  /** Id of the selected track. */
  private type = 0;
  /** The selected stage of the track, from 1. */
  private tab = 0;
  /** Whether a stage of the track is selected, by the player or because it has a reward to claim. */
  private isStageFixed = false;
  /**
   * Track, stage and claimable reward to which the list was scrolled last. The list scrolls again when one of them
   * changes.
   */
  private lastScroll = '';

  constructor() {
    super('Activity/Diligence', [GameEventType.CULTIVATE_INIT, GameEventType.CULTIVATE_UPDATE]);
    const { view } = this;
    view.getChild('lst_type').on('clickitem', this, this.sltType);
    view.getChild('lst_class').on('clickitem', this, this.sltClass);
  }

  /** Opens the track `record.tab`. */
  override onDisplay(record: ActivityParam): boolean {
    this.type = record.tab;
    this.isStageFixed = false;
    this.lastScroll = '';
    const isShown = super.onDisplay(record);
    ActivityCultivateLogic.sendCultivateGetReq(ALL_STAGES, 0);
    return isShown;
  }

  /**
   * Called when the page opens and after each change: draws the tabs of the tracks and stages, and the selected stage.
   */
  refresh(): void {
    const tracks = openTypes();
    const track = tracks.find(({ id }) => id === this.type) ?? tracks[0];
    this.view.getChild('com_road').visible = !!track;
    if (!track) return;
    this.type = track.id;
    if (!this.isStageFixed) {
      this.tab = stageToShow(track.id);
      // Once the server has sent the claims, the stage changes only when the player taps another one.
      this.isStageFixed = ActivityCultivateLogic.isKnown;
    }

    this.drawTrackTabs(tracks);
    this.updateClass();
    const targets = targetsOf(this.type, this.tab);
    this.drawRoad(track, targets);
    this.drawTargets(track, targets);
  }

  private drawTrackTabs(tracks: readonly Track[]): void {
    const list = this.view.getChild('lst_type');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/Diligence.lst_type_item'>) => {
      item.getChild('title').text = tracks[index].tab;
      item.showRedPoint(getTypeRed(tracks[index].id));
    });
    list.numItems = tracks.length;
    list.selectedIndex = tracks.findIndex(({ id }) => id === this.type);
  }

  /** Draws a tab for each open stage if there are several. */
  private updateClass(): void {
    const openStages = getMaxTab(this.type);
    const list = this.view.getChild('lst_class');
    list.visible = openStages > 1;
    list.setRenderer(this, (index: number, item: UiOf<'Activity/Diligence.lst_class_item'>) => {
      item.getChild('title').text = TemplateReader.getLanguageById2(STAGE_TEXT, index + 1);
      item.showRedPoint(getTabRed(this.type, index + 1));
    });
    list.numItems = openStages;
    list.selectedIndex = this.tab - 1;
  }

  /** Draws the player's progress in the stage, the sums of all rewards, and the offer of the paid rewards. */
  private drawRoad({ text: picture, textMission: deedText }: Track, targets: readonly Target[]): void {
    const { type, tab: stage } = this;
    const area = this.view.getChild('com_road');
    const reachedTargets = targets.filter(({ data: goal }) => getProc(type, goal));
    const isBought = getBought(type, stage);
    area.getChild('lod_title').url = ResConfig.getMainInterfaceRes(picture);
    area.getChild('text_mission').text = `${deedText}: ${getCurVal(type)}`;

    const total = sumOf(targets, 'freeRewards') + sumOf(targets, 'payRewards');
    area.getChild('text_sum').text = TemplateReader.getLanguageById2(TOTAL_TEXT, total);
    // The player misses the paid rewards of the targets that he has reached until he buys them.
    const missed = sumOf(reachedTargets, 'payRewards');
    area.getChild('text_tips').text = isBought ? '' : TemplateReader.getLanguageById2(MISSED_TEXT, missed);
    this.drawSum(targets, FREE_REWARDS);
    this.drawSum(targets, PAID_REWARDS);
    const bar = area.getChild('bar_lv');
    bar.max = targets.length;
    bar.value = reachedTargets.length;

    drawSaleButton(area.getChild('btn_buy2'), isBought ? CLAIMED : WAITING, {
      product: productOfStage(type, stage)?.id,
      ext: String(targets[0]?.id ?? ''),
      text: Text.UNLOCK,
      taken: Text.BOUGHT,
    });
  }

  /** Shows the sum of the rewards that are not claimed yet, or of all rewards once they are claimed. */
  private drawSum(targets: readonly Target[], { kind, column, slot }: typeof FREE_REWARDS | typeof PAID_REWARDS): void {
    const unclaimed = targets.filter((target) => statusOf(target, kind) !== CLAIMED);
    const count = sumOf(unclaimed.length ? unclaimed : targets, column);
    // All rewards of a kind are the same item.
    const [type, id] = (targets[0]?.[column] ?? '').split(':');
    ComSlot.setComSlot(this.view.getChild('com_road').getChild(slot), `${type}:${id}:${count}`);
  }

  /**
   * Lists the targets of the stage, and scrolls to the last reward that can be claimed. While nothing has changed, the
   * list stays where it is.
   */
  private drawTargets({ title, tips }: Track, targets: readonly Target[]): void {
    const { type, tab: stage } = this;
    const isBought = getBought(type, stage);
    const list = this.view.getChild('com_road').getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) => {
      const target = targets[index];
      const claim = (kind: number) => () => ActivityCultivateLogic.sendCultivateGetReq(target.id, kind);
      drawTrackStep(item, {
        title: ComFunConfig.formate(title, target.data),
        free: target.freeRewards,
        paid: target.payRewards,
        freeStatus: statusOf(target, FREE),
        paidStatus: statusOf(target, PAID),
        claimFree: claim(FREE),
        claimPaid: claim(PAID),
        refuseFree: () => prompt(tips),
        refusePaid: () => prompt(isBought ? tips : UNLOCK_FIRST_TEXT),
      });
    });
    list.numItems = targets.length;

    const isClaimable = (target: Target) => [FREE, PAID].some((kind) => statusOf(target, kind) === CLAIMABLE);
    const lastClaimable = targets.findLastIndex(isClaimable);
    const scroll = `${type} ${stage} ${lastClaimable}`;
    const isAnimated = false;
    const toBeginningOfView = true;
    if (scroll !== this.lastScroll) list.scrollToView(Math.max(lastClaimable, 0), isAnimated, toBeginningOfView);
    this.lastScroll = scroll;
  }

  /** Called when the player taps the tab of a track. */
  private sltType(): void {
    const { selectedIndex } = this.view.getChild('lst_type');
    this.type = openTypes()[selectedIndex].id;
    this.isStageFixed = false;
    this.binding.refreshView();
  }

  /** Called when the player taps the tab of a stage. */
  private sltClass(): void {
    this.tab = this.view.getChild('lst_class').selectedIndex + 1;
    this.isStageFixed = true;
    this.binding.refreshView();
  }
}

/** The first stage of a track with a reward to claim, otherwise the highest open stage. */
function stageToShow(track: number): number {
  const openStages = getMaxTab(track);
  const stages = Array.from({ length: openStages }, (_, index) => index + 1);
  return stages.find((stage) => getTabRed(track, stage)) ?? openStages;
}

/** Adds up the counts of the targets' rewards, "type:id:count". */
function sumOf(targets: readonly Target[], rewards: 'freeRewards' | 'payRewards'): number {
  return targets.reduce((sum, target) => sum + Number(target[rewards].split(':')[2]), 0);
}
