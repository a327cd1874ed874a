import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { drawTrackStep } from '../rewardTrack';
import { type OrderProgress, type LevelRow, openAwards, freeAward, paidAward } from './warOrderRules';

const UNLOCK_FIRST_TEXT = 108142;
const OPENS_AT_TEXT = 108143;
const REWARDS_OF_TEXT = 108359;
/** Value of `type` for levels with especially good rewards. */
const MILESTONE = 2;

/**
 * The levels of a war order with their rewards, in a long row. Beside the row are the rewards of the next milestone, a
 * level with especially good rewards. They change while the player scrolls.
 */
export class WarOrderTrack {
  private cfgs: readonly LevelRow[] = [];
  private progress: OrderProgress | null = null;
  /** Index to which the list of levels was scrolled. The list scrolls again when another reward can be claimed. */
  private scrolledTo = -1;

  constructor(
    private readonly view: UiOf<'WarOrder/CrossWar_type1'>,
    private readonly claim: (awardId: number) => void,
  ) {
    view.getChild('lst_rewards').scrollPane?.on('scroll', this, this.updateRight);
  }

  /** Called when the board opens: the list scrolls again. */
  reset(): void {
    this.scrolledTo = -1;
  }

  /** Lists the levels, and scrolls to the first reward that can be claimed, otherwise to the player's level. */
  drawTrack(cfgs: readonly LevelRow[], progress: OrderProgress): void {
    const { view: track } = this;
    this.cfgs = cfgs;
    this.progress = progress;
    track.getChild('btn_buy').setPage('c_lock', !progress.isBuy);
    const list = track.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/track_column'>) =>
      this.updateRwds(item, cfgs[index], progress),
    );
    list.numItems = cfgs.length;

    const firstClaimable = cfgs.findIndex((row) => openAwards(row, progress).length);
    const ownLevel = cfgs.findLastIndex(({ warlv }) => warlv <= progress.level);
    const scrollTo = firstClaimable >= 0 ? firstClaimable : Math.max(ownLevel, 0);
    const isAnimated = false;
    const toBeginningOfView = true;
    if (scrollTo !== this.scrolledTo) list.scrollToView(scrollTo, isAnimated, toBeginningOfView);
    this.scrolledTo = scrollTo;
    this.updateRight();
  }

  /** Draws a level with its free and its paid rewards. */
  private updateRwds(item: UiOf<'Activity/track_column'>, row: LevelRow, progress: OrderProgress): void {
    const { records: claimedAwards, level, isBuy } = progress;
    const statusOf = (award: number, isUnlocked: boolean) => {
      if (claimedAwards.includes(award)) return CLAIMED;
      return isUnlocked && level >= row.warlv ? CLAIMABLE : WAITING;
    };
    const free = freeAward(row.id);
    const paid = paidAward(row.id);
    const explainLevel = () => prompt(TemplateReader.getLanguageById2(OPENS_AT_TEXT, row.warlv));
    drawTrackStep(item, {
      title: TemplateReader.getLanguageById2(Text.LEVEL_IN_FULL, row.warlv),
      free: row.freerewards,
      paid: row.payrewards,
      freeStatus: statusOf(free, true),
      paidStatus: statusOf(paid, isBuy),
      claimFree: () => this.claim(free),
      claimPaid: () => this.claim(paid),
      refuseFree: explainLevel,
      refusePaid: isBuy ? explainLevel : () => prompt(UNLOCK_FIRST_TEXT),
    });
  }

  /**
   * Shows the rewards of the next milestone to the right of the visible levels. Called when the player scrolls. Behind
   * the last milestone, shows that one.
   */
  private updateRight(): void {
    const { view: track } = this;
    const list = track.getChild('lst_rewards');
    const columnWidth = list.roomFor(1).width + list.columnGap;
    const rightEdge = (list.scrollPane?.posX ?? 0) + list.width;
    // A level counts as visible when the player sees at least half of it.
    const lastVisible = Math.floor((rightEdge - columnWidth / 2) / columnWidth);
    const milestones = this.cfgs.filter(({ type }) => type === MILESTONE);
    const next = milestones.find((row) => this.cfgs.indexOf(row) > lastVisible) ?? milestones.at(-1);
    const box = track.getChild('com_next');
    box.visible = !!next;
    if (!next) return;

    const isClaimed = (award: number) => !!this.progress?.records.includes(award);
    box.getChild('text_title2').text = TemplateReader.getLanguageById2(REWARDS_OF_TEXT, next.warlv);
    const freeReward = box.getChild('com_best');
    freeReward.visible = !!next.freerewards;
    if (next.freerewards) ComSlot.setComSlot(freeReward, next.freerewards).setReceive(isClaimed(freeAward(next.id)));
    fillPrizes(box.getChild('lst_rewardshow'), next.payrewards, isClaimed(paidAward(next.id)));
  }
}
