import { WheelSteps } from './WheelSteps';
import { rewardsOf, prizes, type WheelRow } from './wheel';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showRewards } from '../../ui/widgets/showRewards';
import { WheelFrame } from './WheelFrame';
import { DRAWS_OF_TEN, payForOne, payForTen, showPrices } from './wheelPayment';
import { FeaturedUnit } from './FeaturedUnit';
import { showWinners, stopWinners } from './wheelWinners';
import { numberedName } from '../../core/numberedName';

const ENDS_IN_TEXT = 108002;
const LUCK_RULE_TEXT = 108036;
/** Time for which the frame marks a single prize before the reward window opens. */
const MS_ON_PRIZE = 1000;

/** State of the wheel. The values are the pages of the controller `run`. */
enum Wheel {
  /** The player can buy draws. */
  READY,
  /** The frame moves to the prize of a single draw, or to those of several draws. */
  SHOWS_PRIZE,
  SHOWS_PRIZES,
  /** The event has not begun yet. */
  CLOSED,
}

/** Pages of the controller `extract`: what the next draw costs. */
enum NextDraw {
  FREE,
  PAID,
}

/**
 * Wheel with sixteen prizes. Each draw wins one of them. Luck and the number of draws bring further rewards.
 *
 * `update` shows the wheel and the player's progress. When the prizes of a draw arrive, `revealPrizes` moves a frame
 * around the wheel to each of them, and `showWonRewards` opens the reward window at the end.
 */
export class ActivityRecruitLimitedTime extends QF_Window<'RecruitLimitedTime/RecruitLimitedTime'> {
  private readonly frame = new WheelFrame(this.view);
  private readonly steps = new WheelSteps(this.view);
  private readonly featuredUnit = new FeaturedUnit(this.view.getChild('btn_hero'));
  private activityId = 0;
  private state = Wheel.READY;
  private prizes: WheelRow[] = [];
  /** Drawn prizes, from `revealPrizes` until `showWonRewards` opens the reward window; otherwise empty. */
  private m_aryRecruitResource: WheelRow[] = [];
  /** The main prize, souls of a hero or troop type, as "type:item:count". */
  private m_strRewardTDJ = '';
  /** The `aryGMReplace` of the event for which the wheel was drawn last; null if `update` must draw it in any case. */
  private drawnReplacements: string | null = null;

  constructor() {
    super('RecruitLimitedTime/RecruitLimitedTime');
    const { view } = this;
    view.getChild('btn_once').onClick(this, this.buyOne);
    view.getChild('btn_many').onClick(this, this.buyTen);
    view.getChild('lst_many_result').setRenderer(this, this.drawPrize);
    view
      .getChild('btn_text')
      .onClick(this, () => openPanel(P.ACTIVITY_RECRUIT_RECORD, { activityId: this.activityId }));
  }

  private get activity(): ActivityInfo | null {
    const activity = ActivityLogic.inst.getData(this.activityId);
    return activity?.isShow ? activity : null;
  }

  /** Opens the event `record.tab`, or the running event of this kind. Without one, a message says that it is closed. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.activityId = record?.tab || (ActivityLogic.inst.getDataByPanelID(P.ACTIVITY_RECRUIT)?.activityId ?? 0);
    if (!this.activity) {
      prompt(Text.EVENT_CLOSED);
      return false;
    }

    super.onDisplay(record);
    // A tap beside the window must not close it.
    this.setMaskClick(false);
    // Hides the event's red dot for today.
    ActivityLogic.inst.openActionWnd(this.activityId);
    this.prizes = prizes();
    this.setState(Wheel.READY);
    this.view.getChild('lst_many_result').numItems = 0;
    this.drawnReplacements = null;

    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTime);
    GameEventManager.on(
      E.ACTIVITY_UPDATE,
      this,
      (changed) => (!changed || changed.activityId === this.activityId) && this.update(),
    );
    GameEventManager.on(E.ACTIVITY_RECRUIT, this, this.revealPrizes);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, () => this.featuredUnit.showPicture());
    // While the frame moves, the window itself receives no taps. This listener shows the result after a tap anywhere.
    stage.on('click', this, this.skipAnimation);

    this.update();
    this.showTime();
    return true;
  }

  override onHide(): void {
    // Ends a running animation, so that the player also sees his prizes if the window closes early.
    this.skipAnimation();
    super.onHide();
    stopWinners(this.view);
    this.featuredUnit.removeFigure();
  }

  /** Shows the prizes on the wheel, and the main prize beside it. */
  private showWheel(): void {
    const { view, prizes: prizeRows } = this;
    prizeRows.forEach((prize, i) =>
      ComSlot.setComSlot(view.getChild(numberedName('g', i)), rewardsOf(this.activity, prize)).setOnClick(true),
    );
    view.getChild('text_ms').text = TemplateReader.getLanguageById2(
      LUCK_RULE_TEXT,
      numberSetting(Setting.WHEEL_LUCK),
      numberSetting(Setting.WHEEL_FULL_LUCK),
    );
    const [mainPrize] = prizeRows;
    this.m_strRewardTDJ = rewardsOf(this.activity, mainPrize);
    const [, soul] = this.m_strRewardTDJ.split(':');
    this.featuredUnit.showOwnerOf(soul);
    const unitText = TemplateReader.getLanguageById(this.featuredUnit.isTroop ? Text.TROOPS : Text.HEROES);
    view.getChild('text_banner').text = ComFunConfig.formate(mainPrize.banner, unitText);
  }

  /** Shows the player's progress and the latest winners. */
  private update(): void {
    const { activity, view } = this;
    if (!activity) {
      this.closeWithPopups();
      return;
    }
    // The server can replace the hero or troop type whose souls are the main prize.
    const replacements = activity.aryGMReplace.join();
    if (replacements !== this.drawnReplacements) {
      this.drawnReplacements = replacements;
      this.showWheel();
    }
    const { lucky: luck = 0, freeTime: freeDraws = 0, recruitTime: drawCount = 0 } = activity.mapOtherInfo;
    view.getChild('bar_value').max = numberSetting(Setting.WHEEL_FULL_LUCK);
    view.getChild('bar_value').value = luck;
    view.setPage('extract', freeDraws > 0 ? NextDraw.FREE : NextDraw.PAID);
    view.getChild('text_frequency').text = TemplateReader.getLanguageById2(Text.DRAWS, drawCount);
    this.steps.show(activity, drawCount);
    showWinners(view, this, activity.resultInfo.aryRecord, this.m_strRewardTDJ);
    showPrices(this.view);
  }

  protected override belongingsChanged(): void {
    showPrices(this.view);
  }

  /** Called every second: shows how long the event lasts, or when it begins. */
  private showTime(): void {
    const { activity, view } = this;
    if (!activity) {
      this.closeWithPopups();
      return;
    }
    const now = CharData.time;
    const hasBegun = now >= activity.startTime;
    const hasJustBegun = hasBegun && this.state === Wheel.CLOSED;
    if (!hasBegun) this.setState(Wheel.CLOSED);
    else if (hasJustBegun) this.setState(Wheel.READY);
    view.getChild('text_tip_time').text = TemplateReader.getLanguageById(hasBegun ? ENDS_IN_TEXT : Text.STARTS_IN);
    const nextTime = hasBegun ? activity.endTime : activity.startTime;
    view.getChild('text_time').text = nextTime > now ? ComFunConfig.frameTime(Math.ceil(nextTime - now)) : '';
  }

  private setState(state: Wheel): void {
    this.state = state;
    this.view.setPage('run', state);
  }

  // Buying draws and showing their prizes

  /** Whether the event is running and no animation plays. Tells the player if the event has not begun yet. */
  private checkIsReady(): boolean {
    if (this.state === Wheel.CLOSED) prompt(Text.STARTS_SOON);
    return this.state === Wheel.READY;
  }

  private buyOne(): void {
    if (!this.checkIsReady()) return;
    const buy = () => ActivityLogic.sendRecruit(this.activityId, 1);
    const isFree = !!this.activity?.mapOtherInfo.freeTime;
    if (isFree) buy();
    else payForOne(buy);
  }

  private buyTen(): void {
    if (this.checkIsReady()) payForTen(() => ActivityLogic.sendRecruit(this.activityId, DRAWS_OF_TEN));
  }

  /**
   * Called when the prizes of a draw have arrived: moves the frame to each of them, one after the other. `strIdx` has
   * the ids of their table rows, "id,…". Returns false if this window does not show them.
   */
  private revealPrizes({ activityId, strIdx }: { activityId: number; strIdx: string }): boolean {
    if (activityId !== this.activityId) return false;
    const drawnPrizes = strIdx.split(',').flatMap((id) => TemplateReader.getTemplateById('Recruit', id) ?? []);
    this.m_aryRecruitResource = drawnPrizes;
    if (!drawnPrizes.length) return false;
    this.setState(drawnPrizes.length === 1 ? Wheel.SHOWS_PRIZE : Wheel.SHOWS_PRIZES);
    this.view.getChild('g_select').visible = true;
    // `showWonRewards` lets the player tap again after the animation.
    this.view.touchable = false;
    this.frame.run(drawnPrizes, (count) => this.prizeReached(count));
    return true;
  }

  /**
   * Called each time the frame that moves around the wheel stops at a drawn prize. `count` is the number of prizes that
   * it has reached.
   */
  private prizeReached(count: number): void {
    const { length: prizeCount } = this.m_aryRecruitResource;
    const isSinglePrize = prizeCount === 1;
    if (isSinglePrize) {
      // The player has time to see the prize on the wheel. Several prizes are listed instead.
      timer.once(MS_ON_PRIZE, this, this.showWonRewards);
      return;
    }
    const list = this.view.getChild('lst_many_result');
    list.numItems = count;
    list.scrollToView(count - 1, true);
    if (count === prizeCount) this.showWonRewards();
  }

  private drawPrize(index: number, slot: UiComponent): void {
    ComSlot.setComSlot(slot, rewardsOf(this.activity, this.m_aryRecruitResource[index]));
  }

  /** Ends the animation: moves the frame to the last prize and shows the rewards. */
  private skipAnimation(): void {
    const lastPrize = this.m_aryRecruitResource.at(-1);
    if (!lastPrize) return;
    this.frame.stopAt(lastPrize);
    timer.clear(this, this.showWonRewards);
    this.showWonRewards();
  }

  /** Opens the reward window with the drawn prizes, the best first, and lets the player draw again. */
  private showWonRewards(): void {
    const rewards = this.m_aryRecruitResource.map((prize) => rewardsOf(this.activity, prize));
    this.m_aryRecruitResource = [];
    this.view.touchable = true;
    this.view.getChild('g_select').visible = false;
    this.view.getChild('lst_many_result').numItems = 0;
    this.setState(Wheel.READY);
    const itemIn = (reward: string) => Number(reward.split(':')[1]);
    const qualityOf = (reward: string) =>
      TemplateReader.getTemplateById(TemplateReader.ITEM, itemIn(reward))?.quality ?? 0;
    showRewards(rewards.sort((a, b) => qualityOf(b) - qualityOf(a) || itemIn(a) - itemIn(b)));
  }
}
