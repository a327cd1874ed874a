import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ratedReward } from './duelRules';
import type { InstanceDFRewardData } from './InstanceDFRewardData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const UP_TO_TEXT = 901021;
const HIGHEST_TEXT = 901020;
const PAY_FOR_RATE_TEXT = 907028;
const FIGHTS_ARE_OPEN_TEXT = 901019;
const RATE_CAN_RISE_TEXT = 901043;
enum RewardState {
  CLAIMABLE,
  /** The player has not won a star today, so there is no reward yet. */
  NO_STARS,
  CLAIMED,
}

const RATE_ANIMATION_MS = 100;

/**
 * Daily reward of a mode: of the peak duels or of the monster hunt. The stars that the player has won today decide its
 * amounts. They are multiplied by a rate, for example 1.5, which he can raise before he claims the reward
 * (`raiseRate`). The reply to that calls `onRateChanged`. `record` has the functions that send the requests, since the
 * two modes have different ones.
 */
export class InstanceDFReward extends QF_Window<'Common/Win2_BuyRewards'> {
  private reward!: InstanceDFRewardData;
  private shownRate = 1;

  constructor() {
    super('Common/Win2_BuyRewards');
    const { view } = this;
    view.getChild('text_cost').icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('btn_refresh').onClick(this, this.raiseRate);
    view.getChild('btn_getrewards').onClick(this, this.claim);
  }

  /** Shows the reward of the day. `record` also says how to raise its rate and how to claim it. */
  override onDisplay(record: InstanceDFRewardData): boolean {
    super.onDisplay(record);
    this.showReward(record);
    // Two modes have a daily reward: the peak duels and the monster hunt.
    GameEventManager.onMsg(API.ProtoDianFeng_DianFengRateRefreshReq, this, this.onRateChanged as () => void);
    GameEventManager.onMsg(
      API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq,
      this,
      this.onRateChanged as () => void,
    );
    // When a new day begins, the server sends the old reward by mail. It can no longer be claimed here.
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.closeInterface);
    return true;
  }

  /** Draws the reward multiplied by its rate, and the price for raising the rate. */
  private showReward(record: InstanceDFRewardData): void {
    this.reward = record;
    const { view } = this;
    const { starTotalNum: stars, isHadGift: isClaimed, refreshCost: price, rate, maxPer, ItemData } = record;
    const rewardState = isClaimed ? RewardState.CLAIMED : RewardState.CLAIMABLE;
    view.setPage('c_type', stars ? rewardState : RewardState.NO_STARS);
    view.getChild('txt_beishu').text = TemplateReader.getLanguageById2(UP_TO_TEXT, maxPer);
    view.getChild('text_star').text = String(stars);
    // The setter writes the rate in the window.
    this.lastRandNum = rate;

    const isFree = price === 0;
    view.getChild('text_cost').title = String(price);
    view.getChild('text_cost').visible = price > 0;
    view.getChild('text_free').visible = isFree;
    view.getChild('btn_refresh').showRedPoint(isFree && !isClaimed && stars > 0);
    fillRewards(view.getChild('list_reward'), ratedReward(ItemData, rate));
  }

  /** Shows the raised rate. The number rises gradually from the old rate to the new one. */
  private onRateChanged(record: InstanceDFRewardData): void {
    if (record.rate > record.maxPer) return prompt(HIGHEST_TEXT);
    const { lastRandNum: rateBefore } = this;
    this.showReward(record);
    Tween.clearAll(this);
    this.lastRandNum = rateBefore;
    Tween.to(this, { lastRandNum: record.rate }, RATE_ANIMATION_MS);
  }

  /** The rate that the window shows. An animation changes it gradually from the old rate to the new one. */
  private get lastRandNum(): number {
    return this.shownRate;
  }

  private set lastRandNum(rate: number) {
    this.shownRate = rate;
    this.view.getChild('text_beishu').text = rate.toFixed(1);
  }

  /** Asks a question. With a `popupID`, the player can tick "Do not ask again". */
  private askPlayer(question: TextId, onConfirm: () => void, price = 0, popupID = 0): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: popupID ? MessageBoxKind.HIDEABLE_QUESTION : MessageBoxKind.QUESTION,
      popupID,
      price,
      PanelId: this.panelID,
      // The question closes if the price changes.
      about: () => this.reward.refreshCost,
      content: TemplateReader.getLanguageById2(question, price),
      okHandler: Callback.of(null, onConfirm),
    });
  }

  /** Raises the rate of the reward. If this costs gold, asks first. */
  private raiseRate(): void {
    const { refreshCost: price, rate, maxPer, messageID } = this.reward;
    const requestRate = () => this.reward.RefreshHandler?.run();
    if (rate >= maxPer) return prompt(HIGHEST_TEXT);
    if (CharData.isShortOfGold(price)) return;
    if (price && messageID) this.askPlayer(PAY_FOR_RATE_TEXT, requestRate, price, messageID);
    else requestRate();
  }

  /** Claims the reward. Asks first if further fights, or a higher rate for gold, could still raise it. */
  private claim(): void {
    const { isStill: hasOpenFights, refreshCost: priceOfRate, rate, maxPer: highestRate } = this.reward;
    const canPayForHigherRate = priceOfRate > 0 && rate < highestRate;
    const claimReward = () => {
      this.reward.GetRewardHandler?.run();
      this.closeInterface();
    };
    if (hasOpenFights) this.askPlayer(FIGHTS_ARE_OPEN_TEXT, claimReward);
    else if (canPayForHigherRate) this.askPlayer(RATE_CAN_RISE_TEXT, claimReward);
    else claimReward();
  }
}
