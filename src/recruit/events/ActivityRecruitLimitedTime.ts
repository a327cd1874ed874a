import { showTroop } from '../../activity/showTroop';
import type { ActivityInfo } from '../../activity/ActivityInfo';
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

const TOKEN = 20158;
const GOLD_FOR_MISSING_TOKEN = 50;
const TEN = 10;
/** Number of digits in the id of a troop type. Ids of heroes have four. */
const TROOP_DIGITS = 3;
const ENDS_IN_TEXT = 108002;
const LUCK_RULE_TEXT = 108036;
const AFTER_DRAWS_TEXT = 108045;
const PAY_FOR_MISSING_TEXT = 1106008;
const SHOWN_STEPS = [1, 2, 3, 4, 5] as const;
const PACE = 60;
const PACE_OF_TEN = 30;
const LOOK_AT_IT = 1000;
const FIGURE = 0.36;
const SHOWN_RECORDS = 4;
const BETWEEN_WINNERS = ' '.repeat(5);
const PIXELS_A_SECOND = 75;
const CLAIMABLE = 1;
const TAKEN = 2;

enum Run {
  IDLE,
  ONE,
  TEN,
  LATER,
}

/** Wheel with sixteen prizes. Each draw wins one of them. Luck and the number of draws bring further rewards. */
export class ActivityRecruitLimitedTime extends QF_Window<'RecruitLimitedTime/RecruitLimitedTime'> {
  private activityId = 0;
  private prizes: WheelRow[] = [];
  private m_aryAccReward: WheelRow[] = [];
  /** Index of the prize that the moving frame marks now, from 0 to 15. */
  private m_curIdx = 0;
  /** Prizes that were drawn and are not shown yet. */
  private m_aryRecruitResource: WheelRow[] = [];
  private figure: Skeleton | null = null;
  /** Id of the hero or troop type that the window shows as the main prize. */
  private m_nTargetID = 0;
  private m_nTargetType: number = GameDataConfig.COST_TYPE_HERO;
  private m_strRewardTDJ = '';
  /** Last received `aryGMReplace`; null before the first update. The wheel is drawn again when the value changes. */
  private featured: string | null = null;

  constructor() {
    super('RecruitLimitedTime/RecruitLimitedTime');
    const { view } = this;
    view.getChild('btn_once').onClick(this, this.drawOnce);
    view.getChild('btn_many').onClick(this, this.drawTen);
    view.getChild('btn_hero').onClick(this, this.lookAtTarget);
    view.getChild('lst_many_result').setRenderer(this, this.drawResult);
    view
      .getChild('btn_text')
      .onClick(this, () => openPanel(P.ACTIVITY_RECRUIT_RECORD, { activityId: this.activityId }));
  }

  private get activity(): ActivityInfo | null {
    const activity = ActivityLogic.inst.getData(this.activityId);
    return activity?.isShow ? activity : null;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    this.activityId = record?.tab || (ActivityLogic.inst.getDataByPanelID(P.ACTIVITY_RECRUIT)?.activityId ?? 0);
    if (!this.activity) {
      prompt(Text.EVENT_CLOSED);
      return false;
    }
    super.onDisplay(record);
    this.setMaskClick(false);
    ActivityLogic.inst.openActionWnd(this.activityId);
    this.prizes = prizes();
    this.m_aryAccReward = steps();
    this.view.setPage('run', Run.IDLE);
    this.view.getChild('lst_many_result').numItems = 0;
    this.featured = null;
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTime);
    GameEventManager.on(
      E.ACTIVITY_UPDATE,
      this,
      (changed) => (!changed || changed.activityId === this.activityId) && this.update(),
    );
    GameEventManager.on(E.ACTIVITY_RECRUIT, this, this.reveal);
    GameEventManager.on(E.SKELETON_TEMPLET_COMPLETE, this, this.showFigure);
    // While the frame moves, the window itself receives no taps. This listener shows the result after a tap anywhere.
    stage.on('click', this, this.skip);
    this.update();
    this.showTime();
    return true;
  }

  override onHide(): void {
    // Ends a running animation, so that the player also sees his prizes if the window closes early.
    this.skip();
    super.onHide();
    Tween.clearAll(this.view.getChild('com_text').getChild('text_des'));
    this.dropFigure();
  }

  private dropFigure(): void {
    this.figure?.destroy();
    this.figure = null;
  }

  /** Reward text of a row. Empty until the server has sent the featured hero or troop type. */
  private textOf({ rewards }: WheelRow): string {
    const text = this.activity?.filled(rewards) ?? '';
    return text.split(':')[1] ? text : '';
  }

  private showWheel(): void {
    const { view } = this;
    this.prizes.forEach((prize, i) =>
      ComSlot.setComSlot(view.getChild(`g${i}` as 'g0'), this.textOf(prize)).setOnClick(true),
    );
    this.m_strRewardTDJ = this.textOf(this.prizes[0]);
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, this.m_strRewardTDJ.split(':')[1]);
    const [unit = ''] = item?.data.split(':') ?? [];
    const isTroop = unit.length === TROOP_DIGITS;
    this.m_nTargetType = isTroop ? GameDataConfig.COST_TYPE_ARMY : GameDataConfig.COST_TYPE_HERO;
    this.m_nTargetID = Number(unit) || 0;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, this.m_nTargetID);
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, this.m_nTargetID);
    const grade = (isTroop ? troop?.quality : hero?.potential) ?? 0;
    view.getChild('text_banner').text = ComFunConfig.formate(
      this.prizes[0].banner,
      TemplateReader.getLanguageById(isTroop ? Text.TROOPS : Text.HEROES),
    );
    const place = view.getChild('btn_hero');
    place.getChild('text_name').text = (isTroop ? troop : hero)?.name ?? '';
    place.getChild('text_name').color = ResConfig.getTxtQulityColor(grade + 1);
    ComFunConfig.getzZICON(place.getChild('log_bg2'), grade);
    view.getChild('text_ms').text = TemplateReader.getLanguageById2(
      LUCK_RULE_TEXT,
      numberSetting(Setting.WHEEL_LUCK),
      numberSetting(Setting.WHEEL_FULL_LUCK),
    );
    this.dropFigure();
    this.showFigure();
  }

  private showFigure(): void {
    const isTroop = this.m_nTargetType === GameDataConfig.COST_TYPE_ARMY;
    this.view.getChild('btn_hero').getChild('lod_army').url = isTroop ? ResConfig.getArmyBustUrl(this.m_nTargetID) : '';
    if (this.figure || isTroop || !this.m_nTargetID) return;
    this.figure = SkeletonTemplet.inst.createSkeleton(this.m_nTargetID);
    if (!this.figure) return;
    this.figure.scale.set(FIGURE);
    this.view.getChild('btn_hero').getChild('lod_icon').node.addChild(this.figure);
    this.figure.play(0, true);
  }

  /** Opens the page of the featured hero or, for a troop type that the player does not have, its preview. */
  private lookAtTarget(): void {
    const id = this.m_nTargetID;
    if (!id) return;
    if (this.m_nTargetType === GameDataConfig.COST_TYPE_HERO) openPanel(P.HERO_CAMP_UI, { type: 0, selectID: id });
    else showTroop(id);
  }

  private update(): void {
    const { activity, view } = this;
    if (!activity) {
      this.closeWithPopups();
      return;
    }
    const featured = activity.aryGMReplace.join();
    if (featured !== this.featured) {
      this.featured = featured;
      this.showWheel();
    }
    const { lucky = 0, freeTime = 0, recruitTime = 0 } = activity.mapOtherInfo;
    view.getChild('bar_value').max = numberSetting(Setting.WHEEL_FULL_LUCK);
    view.getChild('bar_value').value = lucky;
    view.setPage('extract', freeTime > 0 ? 0 : 1);
    view.getChild('text_frequency').text = TemplateReader.getLanguageById2(Text.DRAWS, recruitTime);
    const statusOf = (index: number) => {
      const { id, target } = this.m_aryAccReward[index];
      return activity.mapItem.get(id)?.status ?? (recruitTime >= target ? CLAIMABLE : 0);
    };
    const first = firstStep(this.m_aryAccReward.length, (index) => statusOf(index) === TAKEN);
    const targets = this.m_aryAccReward.map(({ target }) => target);
    view.getChild('bar_time').max = 100;
    view.getChild('bar_time').value = stepProgress(targets, first, recruitTime);
    SHOWN_STEPS.forEach((n, i) => this.showStep(view.getChild(`btn_rewards${n}`), first + i, statusOf(first + i)));
    const { m_aryRecord1: greatest, m_aryRecord2: others } = splitRecords(
      activity.resultInfo.aryRecord,
      this.m_strRewardTDJ,
    );
    view.setPage('c_log', (others.length ? 1 : 0) + (greatest.length ? 2 : 0));
    rollRecords(this, view.getChild('lst_info'), others, SHOWN_RECORDS);
    this.playTDJAni(greatest.join(BETWEEN_WINNERS));
    this.showPrices();
  }

  protected override belongingsChanged(): void {
    this.showPrices();
  }

  private showPrices(): void {
    const { view } = this;
    const hasTokens = this.tokens > 0;
    for (const icon of ['lod_cost', 'lod_cost1'] as const)
      view.getChild(icon).url = ComFunConfig.getIconUrl(hasTokens ? TOKEN : GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('text_num1').text = String(hasTokens ? 1 : numberSetting(Setting.WHEEL_PRICE));
    view.getChild('text_num2').text = String(hasTokens ? TEN : numberSetting(Setting.WHEEL_PRICE_OF_TEN));
  }

  /** Shows the winners of the main prize in a text that moves across the window repeatedly. */
  private playTDJAni(winners: string): void {
    const place = this.view.getChild('com_text');
    const line = place.getChild('text_des');
    if (line.text === winners && Tween.has(line)) return;
    Tween.clearAll(line);
    line.text = winners;
    if (!winners) return;
    line.x = place.width;
    const way = place.width + line.width;
    Tween.to(
      line,
      { x: -line.width },
      (1000 * way) / PIXELS_A_SECOND,
      Ease.linear,
      Callback.of(this, this.playTDJAni, [winners]),
    );
  }

  private showStep(button: UiOf<'RecruitLimitedTime/step'>, index: number, status: number): void {
    const step = this.m_aryAccReward[index];
    const text = this.textOf(step);
    const [, item, count] = text.split(':');
    button.setPage('c_state', status);
    button.getChild('title').text = TemplateReader.getLanguageById2(AFTER_DRAWS_TEXT, step.target);
    button.getChild('text_reward').text = text && `${itemName(item)} x${count}`;
    button.offAll(this);
    button.onClick(this, () => {
      if (status === CLAIMABLE && isStart(this.activityId)) ActivityLogic.sendGetReward(this.activityId, step.id);
      else if (text) openPanel(P.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: text });
    });
  }

  private showTime(): void {
    const { activity, view } = this;
    if (!activity) {
      this.closeWithPopups();
      return;
    }
    const now = CharData.time;
    const started = now >= activity.startTime;
    if (!started) view.setPage('run', Run.LATER);
    else if (view.getController('run').selectedIndex === Run.LATER) view.setPage('run', Run.IDLE);
    view.getChild('text_tip_time').text = TemplateReader.getLanguageById(started ? ENDS_IN_TEXT : Text.STARTS_IN);
    const until = started ? activity.endTime : activity.startTime;
    view.getChild('text_time').text = until > now ? ComFunConfig.frameTime(Math.ceil(until - now)) : '';
  }

  // Buying draws and showing their prizes

  private get tokens(): number {
    return CharData.getResValue(TOKEN);
  }

  private get canDraw(): boolean {
    return !this.m_aryRecruitResource.length && this.view.getController('run').selectedIndex === Run.IDLE;
  }

  private drawOnce(): void {
    if (!this.canDraw) return;
    const isPaid = !this.activity?.mapOtherInfo.freeTime && !this.tokens;
    if (!isPaid || hasGold(numberSetting(Setting.WHEEL_PRICE))) ActivityLogic.sendRecruit(this.activityId, 1);
  }

  private drawTen(): void {
    if (!this.canDraw) return;
    const missing = TEN - Math.min(this.tokens, TEN);
    const draw = (gold: number) => hasGold(gold) && ActivityLogic.sendRecruit(this.activityId, TEN);
    if (!missing) draw(0);
    else if (missing === TEN) draw(numberSetting(Setting.WHEEL_PRICE_OF_TEN));
    else {
      const gold = GOLD_FOR_MISSING_TOKEN * missing;
      const name = itemName(TOKEN);
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        about: () => this.tokens,
        content: TemplateReader.getLanguageById2(PAY_FOR_MISSING_TEXT, gold, missing, name),
        okHandler: Callback.of(this, () => draw(gold)),
      });
    }
  }

  /** Moves the frame to each drawn prize, one after the other. */
  private reveal({ activityId, strIdx }: { activityId: number; strIdx: string }): boolean {
    if (activityId !== this.activityId) return false;
    this.m_aryRecruitResource = strIdx.split(',').flatMap((id) => TemplateReader.getTemplateById('Recruit', id) ?? []);
    if (!this.m_aryRecruitResource.length) return false;
    this.view.setPage('run', this.m_aryRecruitResource.length === 1 ? Run.ONE : Run.TEN);
    this.view.getChild('g_select').visible = true;
    this.view.touchable = false;
    const pace = this.m_aryRecruitResource.length === 1 ? PACE : PACE_OF_TEN;
    let start = 0;
    let from = this.m_curIdx;
    for (const [n, { sort }] of this.m_aryRecruitResource.entries()) {
      const { visits, end } = turnTo(from, sort - 1, pace);
      for (const { place, at } of visits) timer.once(start + at, this, this.stand, [place], false);
      timer.once(start + visits.at(-1)!.at, this, this.arrive, [n + 1], false);
      start += end;
      from = sort - 1;
    }
    return true;
  }

  /** Called when the frame has reached `count` of the drawn prizes. */
  private arrive(count: number): void {
    const { length } = this.m_aryRecruitResource;
    if (length === 1) {
      timer.once(LOOK_AT_IT, this, this.showDrawn);
      return;
    }
    const list = this.view.getChild('lst_many_result');
    list.numItems = count;
    list.scrollToView(count - 1, true);
    if (count === length) this.showDrawn();
  }

  private drawResult(index: number, slot: UiComponent): void {
    ComSlot.setComSlot(slot, this.textOf(this.m_aryRecruitResource[index]));
  }

  private stand(place: number): void {
    this.m_curIdx = place % MAX_NUMBER;
    const slot = this.view.getChild(`g${this.m_curIdx}` as 'g0');
    this.view.getChild('g_select').setXY(slot.x - 5, slot.y - 5);
  }

  private skip(): void {
    if (!this.m_aryRecruitResource.length) return;
    timer.clear(this, this.stand);
    timer.clear(this, this.arrive);
    timer.clear(this, this.showDrawn);
    this.stand(this.m_aryRecruitResource.at(-1)!.sort - 1);
    this.showDrawn();
  }

  private showDrawn(): void {
    const rewards = this.m_aryRecruitResource.map((prize) => this.textOf(prize));
    this.m_aryRecruitResource = [];
    this.view.touchable = true;
    this.view.getChild('g_select').visible = false;
    this.view.getChild('lst_many_result').numItems = 0;
    this.view.setPage('run', Run.IDLE);
    const itemOf = (text: string) => Number(text.split(':')[1]);
    const quality = (text: string) => TemplateReader.getTemplateById(TemplateReader.ITEM, itemOf(text))?.quality ?? 0;
    showRewards(rewards.sort((a, b) => quality(b) - quality(a) || itemOf(a) - itemOf(b)));
  }
}

function hasGold(amount: number): boolean {
  if (CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD) >= amount) return true;
  openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_GOLD, demandNum: amount });
  return false;
}
