import { isOpen } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting, type SettingId } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { Marked } from '../../core/Marked';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { fillPrizes } from '../../ui/widgets/rewardStrip';
import { showRewards } from '../../ui/widgets/showRewards';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { ActivityRecruitData } from '../ActivityRecruitData';
import { ActivityRecruitSubLogic, BOTH_PASSES } from '../ActivityRecruitSubLogic';
import { getDataByPanelID } from '../heldActivities';
import { drawDayBox } from '../offerCard';
import { drawSaleButton, drawStateButton } from '../stateButton';

/** Id of the reward box for owners of both passes. */
const BOTH_PASSES_BOX = 41009;

// Types of passes
const SMALL = 1;
const GREAT = 2;

/** Texts and settings of a pass. */
interface Pass {
  name: TextId;
  rewards: SettingId;
  /** Rewards for players who cannot choose their recruits. */
  otherRewards: SettingId;
  /** Number of days for which the pass is valid. */
  days: SettingId;
  product: number;
}

const PASSES: Record<number, Pass> = {
  [SMALL]: {
    name: 108503,
    rewards: 915087,
    otherRewards: 915031,
    days: 915030,
    product: GameDataConfig.ACTIVTYU_RECRUIT_SUB,
  },
  [GREAT]: {
    name: 108504,
    rewards: 915088,
    otherRewards: Setting.GREAT_PASS_WITHOUT_CHOICE,
    days: 920003,
    product: GameDataConfig.ACTIVTYU_RECRUIT_SUB_2,
  },
};

/**
 * Sells two passes. A pass gives recruitment rewards at once, and again every day. Owners of both passes can also claim
 * a reward box every day.
 *
 * After a payment or a claim, the page only receives the new state of the pass. `showNewRewards` compares it with the
 * state that was shown last, and opens a window with the new rewards.
 */
export class ActivityRecruitSub extends ActivityPage<'Activity/RecruitSub'> {
  protected override readonly background = 'tavern';
  protected override readonly hero = 1001;
  /** The selected pass. */
  private type = SMALL;

  constructor() {
    super('Activity/RecruitSub');
    const tabs = this.view.getChild('lst_rewards3');
    tabs.on('clickitem', this, () => this.choose(tabs.selectedIndex + 1));
  }

  /** Opens a pass (`record.tab` is its type). */
  override onDisplay(record: ActivityParam): boolean {
    const { m_data: passes } = ActivityRecruitSubLogic;
    // Rewards that the player received before the page opened are not shown again.
    for (const pass of Object.values(passes)) markShown(pass);
    this.type = record.tab || SMALL;
    const isShown = super.onDisplay(record);
    // The reply arrives after a claim of the reward box for owners of both passes.
    const redraw = () => this.binding.refreshView();
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerGetComRwdSignReq, this, redraw);
    return isShown;
  }

  /**
   * Called when the page opens and after each change: draws the selected pass. The great pass is unlocked later than
   * the small pass.
   */
  refresh(): void {
    const types = isOpen(FunctionManageIdx.ACTIVITY_RECRUIT_SUB2) ? [SMALL, GREAT] : [SMALL];
    if (!types.includes(this.type)) this.type = SMALL;
    const { view, type } = this;
    const { m_data: passes } = ActivityRecruitSubLogic;
    // The server has not sent the passes yet.
    if (!passes[type]) return;

    const tabs = view.getChild('lst_rewards3');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/RecruitSub.lst_rewards3_item'>) => {
      const { isOpen: isOwned, isGetRewrad: isClaimedToday } = passes[types[index]];
      item.getChild('title').text = TemplateReader.getLanguageById(PASSES[types[index]].name);
      item.showRedPoint(!!isOwned && !isClaimedToday);
    });
    tabs.numItems = types.length;
    tabs.selectedIndex = types.indexOf(type);

    this.drawPass(passes[type]);
    showNewRewards(type, passes[type]);
    // The reward box for owners of both passes
    view.getChild('com_both').visible = types.length > 1;
    this.upRwdBtn();
  }

  /** Draws the selected pass with its rewards, and the button that buys it or claims its daily rewards. */
  private drawPass(pass: ActivityRecruitData): void {
    const { type } = this;
    const { days: daysSetting, product } = PASSES[type];
    const [rewardsAtOnce, dailyRewards] = getPageData(PASSES[type]);
    const isOwned = !!pass.isOpen;
    const isClaimedToday = !!pass.isGetRewrad;
    const area = this.view.getChild('com_pass');
    fillPrizes(area.getChild('lst_rewards'), rewardsAtOnce, isOwned);
    fillPrizes(area.getChild('lst_rewards2'), dailyRewards, isClaimedToday);

    const daysLeft = isOwned ? pass.leftDay : numberSetting(daysSetting);
    area.getChild('text_time').text = TemplateReader.getLanguageById2(Text.DAYS, daysLeft);

    const button = area.getChild('btn_add');
    const claim = () => ActivityRecruitSubLogic.sendGetRewardRecruitSub(type);
    if (isOwned) drawStateButton(button, isClaimedToday ? CLAIMED : CLAIMABLE, { go: null }, claim);
    else drawSaleButton(button, WAITING, { product });
  }

  /** Draws the daily reward box for owners of both passes. Until it can be claimed, a tap shows its contents. */
  private upRwdBtn(): void {
    const status = this.boxStatus;
    const box = this.view.getChild('com_both').getChild('btn_reward');
    drawDayBox(box, { title: '', rewards: '', status }, () => PlayerLogic.sendPlayerComRwdSign('recruitSpe', ''));
    if (status === CLAIMABLE) return;
    // The box has random contents, which need a window of their own.
    const param = JSON.stringify({ rwds: TemplateReader.getRateBoxItemArray(BOTH_PASSES_BOX) ?? [] });
    box.offAll(box);
    box.onClick(box, () => openPanel(PanelManageIdx.ACTIVITY_RWDPRETIP, { param }));
  }

  private get boxStatus(): number {
    if (ActivityRecruitSubLogic.getSpeRedPoint()) return CLAIMABLE;
    const { m_data: passes } = ActivityRecruitSubLogic;
    const hadBothPasses = [SMALL, GREAT].every((type) => passes[type].invalidTime > 0);
    const isClaimedToday = hadBothPasses && CharData.checkComRwdSign(BOTH_PASSES, Marked.THIS_GAME_DAY);
    return isClaimedToday ? CLAIMED : WAITING;
  }

  private choose(type: number): void {
    this.type = type;
    this.binding.refreshView();
  }
}

/** Opens a window with the rewards that the player has received since the page last showed them. */
function showNewRewards(type: number, pass: ActivityRecruitData): void {
  const [rewardsAtOnce, dailyRewards] = getPageData(PASSES[type]);
  const wasJustBought = pass.isOpen && !pass.oldOpen;
  if (wasJustBought) showRewards(rewardsAtOnce);
  const wasJustClaimed = pass.isGetRewrad && !pass.oldGetReward;
  if (wasJustClaimed) showRewards(dailyRewards);
  markShown(pass);
}

/** Remembers which rewards of a pass have been shown, so that only later rewards are shown as new. */
function markShown(pass: ActivityRecruitData): void {
  pass.oldOpen = pass.isOpen;
  pass.oldGetReward = pass.isGetRewrad;
}

/** Rewards of a pass: first those that are paid at once, then those of every day. */
function getPageData({ rewards, otherRewards }: Pass): string[] {
  const canChooseRecruits = HeroData.heroIDary.length || getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT);
  const setting = CharData.isTV() || !canChooseRecruits ? otherRewards : rewards;
  return TemplateReader.getGameConfig(setting).split('|');
}
