import { showTroop } from '../../activity/showTroop';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../../activity/ActivityItemInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { isStart } from '../../activity/runningActivities';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { itemName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { Skeleton } from '../../engine/Skeleton';
import { stage } from '../../engine/Stage';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showRewards } from '../../ui/widgets/showRewards';
import { rollRecords } from './rollRecords';
import { firstStep, MAX_NUMBER, prizes, splitRecords, stepProgress, steps, turnTo, type WheelRow } from './wheel';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { gradeColor } from '../gradeColor';

/** Item that pays for a draw. */
const TOKEN = 20158;
const GOLD_FOR_MISSING_TOKEN = 50;
const DRAWS_OF_TEN = 10;
/** Number of digits in the id of a troop type. Ids of heroes have four. */
const TROOP_DIGITS = 3;
const ENDS_IN_TEXT = 108002;
const LUCK_RULE_TEXT = 108036;
const AFTER_DRAWS_TEXT = 108045;
const PAY_FOR_MISSING_TEXT = 1106008;
/** Numbers in the names of the buttons with rewards for numbers of draws. */
const STEP_BUTTONS = [1, 2, 3, 4, 5] as const;
/** Time that the frame stays on each place of the wheel. */
const MS_PER_PLACE = 60;
const MS_PER_PLACE_OF_TEN = 30;
/** Time for which the frame marks a single prize before the reward window opens. */
const MS_ON_PRIZE = 1000;
const FIGURE_SCALE = 0.5;
const SHOWN_RECORDS = 4;
const BETWEEN_WINNERS = ' '.repeat(5);
const PIXELS_PER_SECOND = 75;
/** Width of the frame's border, which lies outside the marked prize. */
const FRAME_BORDER = 5;

/** Pages of the controller `run`. */
enum Run {
  IDLE,
  ONE,
  TEN,
  /** The event has not begun yet. */
  LATER,
}

/** Pages of the controller `extract`: what the next draw costs. */
enum NextDraw {
  FREE,
  PAID,
}

/** Pages of the controller `c_log`: which prizes players have won. */
enum Winners {
  NONE,
  OF_OTHER_PRIZES,
  OF_MAIN_PRIZE,
  OF_BOTH,
}

/** Wheel with sixteen prizes. Each draw wins one of them. Luck and the number of draws bring further rewards. */
export class ActivityRecruitLimitedTime extends QF_Window<'RecruitLimitedTime/RecruitLimitedTime'> {
  private activityId = 0;
  private prizes: WheelRow[] = [];
  /** Rewards for numbers of draws. */
  private m_aryAccReward: WheelRow[] = [];
  /** Index of the prize that the moving frame marks now, from 0 to 15. */
  private m_curIdx = 0;
  /** Prizes that were drawn and are not shown yet. */
  private m_aryRecruitResource: WheelRow[] = [];
  private figure: Skeleton | null = null;
  /** Id of the hero or troop type that the window shows as the main prize. */
  private m_nTargetID = 0;
  private m_nTargetType: number = GameDataConfig.COST_TYPE_HERO;
  /** The main prize as "type:item:count". */
  private m_strRewardTDJ = '';
  /** Last received `aryGMReplace`; null before the first update. The wheel is drawn again when the value changes. */
  private featured: string | null = null;

  constructor() {
    super('RecruitLimitedTime/RecruitLimitedTime');
    const { view } = this;
    view.getChild('btn_once').onClick(this, this.drawOnce);
    view.getChild('btn_many').onClick(this, this.drawTen);
    view.getChild('btn_hero').onClick(this, this.showTargetDetails);
    view.getChild('lst_many_result').setRenderer(this, this.drawResult);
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
    this.setMaskClick(false);
    // Hides the event's red dot for today.
    ActivityLogic.inst.openActionWnd(this.activityId);
    this.prizes = prizes();
    this.m_aryAccReward = steps();
    this.view.setPage('run', Run.IDLE);
    this.view.getChild('lst_many_result').numItems = 0;
    // Makes `update` draw the wheel.
    this.featured = null;
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTime);
    GameEventManager.on(
      E.ACTIVITY_UPDATE,
      this,
      (changed) => (!changed || changed.activityId === this.activityId) && this.update(),
    );
    GameEventManager.on(E.ACTIVITY_RECRUIT, this, this.revealPrizes);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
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
    Tween.clearAll(this.view.getChild('com_text').getChild('text_des'));
    this.removeFigure();
  }

  private removeFigure(): void {
    this.figure?.destroy();
    this.figure = null;
  }

  /** Rewards "type:id:count" of a row. Empty until the server has sent the featured hero or troop type. */
  private rewardsOf({ rewards }: WheelRow): string {
    const text = this.activity?.filled(rewards) ?? '';
    const isFilled = !!text.split(':')[1];
    return isFilled ? text : '';
  }

  /** Shows the prizes on the wheel, and the main prize beside it. */
  private showWheel(): void {
    const { view, prizes: prizeRows } = this;
    prizeRows.forEach((prize, i) =>
      ComSlot.setComSlot(view.getChild(`g${i}` as 'g0'), this.rewardsOf(prize)).setOnClick(true),
    );
    const [mainPrize] = prizeRows;
    this.nameMainPrize(mainPrize);
    view.getChild('text_ms').text = TemplateReader.getLanguageById2(
      LUCK_RULE_TEXT,
      numberSetting(Setting.WHEEL_LUCK),
      numberSetting(Setting.WHEEL_FULL_LUCK),
    );
    this.removeFigure();
    this.showFigure();
  }

  /** The main prize is souls: stores whose souls they are, and shows this hero or troop type. */
  private nameMainPrize(mainPrize: WheelRow): void {
    // "type:id:count". The column `data` of a soul begins with the id of its owner.
    this.m_strRewardTDJ = this.rewardsOf(mainPrize);
    const [, soul] = this.m_strRewardTDJ.split(':');
    const [owner = ''] = TemplateReader.getTemplateById(TemplateReader.ITEM, soul)?.data.split(':') ?? [];
    const isTroop = owner.length === TROOP_DIGITS;
    this.m_nTargetType = isTroop ? GameDataConfig.COST_TYPE_ARMY : GameDataConfig.COST_TYPE_HERO;
    this.m_nTargetID = Number(owner) || 0;
    const unitText = TemplateReader.getLanguageById(isTroop ? Text.TROOPS : Text.HEROES);
    this.view.getChild('text_banner').text = ComFunConfig.formate(mainPrize.banner, unitText);
    this.showTargetName();
  }

  /** Shows the name, the grade and a description of the hero or troop type. */
  private showTargetName(): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, this.m_nTargetID);
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, this.m_nTargetID);
    const grade = (this.isTargetTroop ? troop?.quality : hero?.potential) ?? 0;
    const targetArea = this.view.getChild('btn_hero');
    targetArea.getChild('text_name').text = (this.isTargetTroop ? troop : hero)?.name ?? '';
    targetArea.getChild('text_name').color = gradeColor(grade);
    targetArea.getChild('text_story').text = (this.isTargetTroop ? troop?.desc : hero?.Desc) ?? '';
    ComFunConfig.getzZICON(targetArea.getChild('log_bg2'), grade);
  }

  /** Shows the picture of the troop type or, when it is loaded, the animated figure of the hero. */
  private showFigure(): void {
    const { isTargetTroop, m_nTargetID: id } = this;
    const targetArea = this.view.getChild('btn_hero');
    targetArea.getChild('lod_army').url = isTargetTroop ? ResConfig.getArmyBustUrl(id) : '';
    if (this.figure || isTargetTroop || !id) return;
    this.figure = SkeletonTemplet.inst.createSkeleton(id);
    if (!this.figure) return;
    this.figure.scale.set(FIGURE_SCALE);
    targetArea.getChild('lod_icon').node.addChild(this.figure);
    this.figure.play(0, true);
  }

  /** Opens the page of the featured hero or, for a troop type that the player does not have, its preview. */
  private showTargetDetails(): void {
    const id = this.m_nTargetID;
    if (!id) return;
    if (this.isTargetTroop) showTroop(id);
    else openPanel(P.HERO_CAMP_UI, { type: 0, selectID: id });
  }

  /** Shows the player's progress and the latest winners. */
  private update(): void {
    const { activity, view } = this;
    if (!activity) {
      this.closeWithPopups();
      return;
    }
    const featured = activity.aryGMReplace.join();
    // The server can change the hero or troop type whose souls are the main prize.
    if (featured !== this.featured) {
      this.featured = featured;
      this.showWheel();
    }
    const { lucky: luck = 0, freeTime: freeDraws = 0, recruitTime: drawCount = 0 } = activity.mapOtherInfo;
    view.getChild('bar_value').max = numberSetting(Setting.WHEEL_FULL_LUCK);
    view.getChild('bar_value').value = luck;
    view.setPage('extract', freeDraws > 0 ? NextDraw.FREE : NextDraw.PAID);
    view.getChild('text_frequency').text = TemplateReader.getLanguageById2(Text.DRAWS, drawCount);
    this.showSteps(activity, drawCount);
    this.showWinners(activity);
    this.showPrices();
  }

  /** Shows five of the rewards for numbers of draws, and the progress to them. */
  private showSteps(activity: ActivityInfo, drawCount: number): void {
    const { view, m_aryAccReward: allSteps } = this;
    // If the server has not sent the state of a reward, the number of draws decides.
    const statusOf = (index: number) => {
      const { id, target } = allSteps[index];
      return activity.mapItem.get(id)?.status ?? (drawCount >= target ? CLAIMABLE : WAITING);
    };
    const first = firstStep(allSteps.length, (index) => statusOf(index) === CLAIMED);
    const targets = allSteps.map(({ target }) => target);
    view.getChild('bar_time').max = 100;
    view.getChild('bar_time').value = stepProgress(targets, first, drawCount);
    STEP_BUTTONS.forEach((n, i) => this.showStep(view.getChild(`btn_rewards${n}`), first + i, statusOf(first + i)));
  }

  /** Shows the winners of the main prize in a moving text, and those of other prizes in a list. */
  private showWinners(activity: ActivityInfo): void {
    const { m_aryRecord1: mainWinners, m_aryRecord2: otherWinners } = splitRecords(
      activity.resultInfo.aryRecord,
      this.m_strRewardTDJ,
    );
    this.view.setPage('c_log', winnersPage(mainWinners, otherWinners));
    rollRecords(this, this.view.getChild('lst_info'), otherWinners, SHOWN_RECORDS);
    this.playTDJAni(mainWinners.join(BETWEEN_WINNERS));
  }

  protected override belongingsChanged(): void {
    this.showPrices();
  }

  /** Shows the prices of one draw and of ten: in tokens if the player has any, otherwise in gold. */
  private showPrices(): void {
    const { view } = this;
    const hasTokens = this.tokens > 0;
    const currencyIcon = ComFunConfig.getIconUrl(hasTokens ? TOKEN : GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('lod_cost').url = currencyIcon;
    view.getChild('lod_cost1').url = currencyIcon;
    view.getChild('text_num1').text = String(hasTokens ? 1 : numberSetting(Setting.WHEEL_PRICE));
    view.getChild('text_num2').text = String(hasTokens ? DRAWS_OF_TEN : numberSetting(Setting.WHEEL_PRICE_OF_TEN));
  }

  /** Shows the winners of the main prize in a text that moves across the window repeatedly. */
  private playTDJAni(winners: string): void {
    const textArea = this.view.getChild('com_text');
    const movingText = textArea.getChild('text_des');
    const isMoving = movingText.text === winners && Tween.has(movingText);
    if (isMoving) return;
    Tween.clearAll(movingText);
    movingText.text = winners;
    if (!winners) return;
    movingText.x = textArea.width;
    const distance = textArea.width + movingText.width;
    const playAgain = Callback.of(this, this.playTDJAni, [winners]);
    Tween.to(movingText, { x: -movingText.width }, (1000 * distance) / PIXELS_PER_SECOND, Ease.linear, playAgain);
  }

  /** Shows the reward for a number of draws. A tap claims it or, if that is not possible, lists what it contains. */
  private showStep(button: UiOf<'RecruitLimitedTime/step'>, index: number, status: number): void {
    const step = this.m_aryAccReward[index];
    // "type:id:count", or empty.
    const reward = this.rewardsOf(step);
    const [, item, count] = reward.split(':');
    button.setPage('c_state', status);
    button.getChild('title').text = TemplateReader.getLanguageById2(AFTER_DRAWS_TEXT, step.target);
    button.getChild('text_reward').text = reward && `${itemName(item)} x${count}`;
    button.offAll(this);
    button.onClick(this, () => {
      const canClaim = status === CLAIMABLE && isStart(this.activityId);
      if (canClaim) ActivityLogic.sendGetReward(this.activityId, step.id);
      else if (reward) openPanel(P.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: reward });
    });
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
    const hasJustBegun = hasBegun && view.getController('run').selectedIndex === Run.LATER;
    if (!hasBegun) view.setPage('run', Run.LATER);
    else if (hasJustBegun) view.setPage('run', Run.IDLE);
    view.getChild('text_tip_time').text = TemplateReader.getLanguageById(hasBegun ? ENDS_IN_TEXT : Text.STARTS_IN);
    const nextTime = hasBegun ? activity.endTime : activity.startTime;
    view.getChild('text_time').text = nextTime > now ? ComFunConfig.frameTime(Math.ceil(nextTime - now)) : '';
  }

  // Buying draws and showing their prizes

  private get tokens(): number {
    return CharData.getResValue(TOKEN);
  }

  private get isTargetTroop(): boolean {
    return this.m_nTargetType === GameDataConfig.COST_TYPE_ARMY;
  }

  /** Whether the event is running and no animation plays. Tells the player if the event has not begun yet. */
  private checkCanDraw(): boolean {
    const { selectedIndex: run } = this.view.getController('run');
    if (run === Run.LATER) prompt(Text.STARTS_SOON);
    return !this.m_aryRecruitResource.length && run === Run.IDLE;
  }

  private drawOnce(): void {
    if (!this.checkCanDraw()) return;
    const costsGold = !this.activity?.mapOtherInfo.freeTime && !this.tokens;
    if (!costsGold || hasGold(numberSetting(Setting.WHEEL_PRICE))) ActivityLogic.sendRecruit(this.activityId, 1);
  }

  /** Draws ten times. Gold replaces missing tokens: if the player has some of them, he is asked first. */
  private drawTen(): void {
    if (!this.checkCanDraw()) return;
    const missingTokens = DRAWS_OF_TEN - Math.min(this.tokens, DRAWS_OF_TEN);
    const drawFor = (gold: number) => hasGold(gold) && ActivityLogic.sendRecruit(this.activityId, DRAWS_OF_TEN);
    if (!missingTokens) {
      drawFor(0);
      return;
    }
    const hasNoTokens = missingTokens === DRAWS_OF_TEN;
    if (hasNoTokens) {
      drawFor(numberSetting(Setting.WHEEL_PRICE_OF_TEN));
      return;
    }
    const gold = GOLD_FOR_MISSING_TOKEN * missingTokens;
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      // The question closes if the number of tokens changes, because the price depends on it.
      about: () => this.tokens,
      content: TemplateReader.getLanguageById2(PAY_FOR_MISSING_TEXT, gold, missingTokens, itemName(TOKEN)),
      okHandler: Callback.of(this, () => drawFor(gold)),
    });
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
    this.view.setPage('run', drawnPrizes.length === 1 ? Run.ONE : Run.TEN);
    this.view.getChild('g_select').visible = true;
    // `showDrawn` lets the player tap again after the animation.
    this.view.touchable = false;
    this.scheduleTurns(drawnPrizes);
    return true;
  }

  /** Moves the frame from one drawn prize to the next. For each of them, the frame turns around the wheel. */
  private scheduleTurns(drawnPrizes: readonly WheelRow[]): void {
    const msPerPlace = drawnPrizes.length === 1 ? MS_PER_PLACE : MS_PER_PLACE_OF_TEN;
    // All timers of the animation run side by side.
    const replacesEarlierTimers = false;
    let turnStart = 0;
    let framePlace = this.m_curIdx;
    for (const [i, { sort }] of drawnPrizes.entries()) {
      // The column `sort` numbers the places from 1.
      const prizePlace = sort - 1;
      const { visits, duration } = turnTo(framePlace, prizePlace, msPerPlace);
      for (const { place, at } of visits)
        timer.once(turnStart + at, this, this.moveFrame, [place], replacesEarlierTimers);
      timer.once(turnStart + visits.at(-1)!.at, this, this.prizeReached, [i + 1], replacesEarlierTimers);
      turnStart += duration;
      framePlace = prizePlace;
    }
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
      timer.once(MS_ON_PRIZE, this, this.showDrawn);
      return;
    }
    const list = this.view.getChild('lst_many_result');
    list.numItems = count;
    list.scrollToView(count - 1, true);
    if (count === prizeCount) this.showDrawn();
  }

  private drawResult(index: number, slot: UiComponent): void {
    ComSlot.setComSlot(slot, this.rewardsOf(this.m_aryRecruitResource[index]));
  }

  /** Moves the frame to a place of the wheel. */
  private moveFrame(place: number): void {
    this.m_curIdx = place % MAX_NUMBER;
    const slot = this.view.getChild(`g${this.m_curIdx}` as 'g0');
    this.view.getChild('g_select').setXY(slot.x - FRAME_BORDER, slot.y - FRAME_BORDER);
  }

  /** Ends the animation: moves the frame to the last prize and shows the rewards. */
  private skipAnimation(): void {
    const lastPrize = this.m_aryRecruitResource.at(-1);
    if (!lastPrize) return;
    timer.clear(this, this.moveFrame);
    timer.clear(this, this.prizeReached);
    timer.clear(this, this.showDrawn);
    this.moveFrame(lastPrize.sort - 1);
    this.showDrawn();
  }

  /** Opens the reward window with the drawn prizes, the best first, and lets the player draw again. */
  private showDrawn(): void {
    const rewards = this.m_aryRecruitResource.map((prize) => this.rewardsOf(prize));
    this.m_aryRecruitResource = [];
    this.view.touchable = true;
    this.view.getChild('g_select').visible = false;
    this.view.getChild('lst_many_result').numItems = 0;
    this.view.setPage('run', Run.IDLE);
    const itemIn = (reward: string) => Number(reward.split(':')[1]);
    const qualityOf = (reward: string) =>
      TemplateReader.getTemplateById(TemplateReader.ITEM, itemIn(reward))?.quality ?? 0;
    showRewards(rewards.sort((a, b) => qualityOf(b) - qualityOf(a) || itemIn(a) - itemIn(b)));
  }
}

/** Page for the winners of the main prize and those of other prizes, of which there may be none. */
function winnersPage(mainWinners: readonly string[], otherWinners: readonly string[]): Winners {
  if (mainWinners.length) return otherWinners.length ? Winners.OF_BOTH : Winners.OF_MAIN_PRIZE;
  return otherWinners.length ? Winners.OF_OTHER_PRIZES : Winners.NONE;
}

/** Whether the player has enough gold. If not, shows where to get it. */
function hasGold(amount: number): boolean {
  if (CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD) >= amount) return true;
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_GOLD, demandNum: amount });
  return false;
}
