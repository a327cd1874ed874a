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
const CLAIMABLE = 0;
const NO_STARS = 1;
const CLAIMED = 2;
const RATE_ANIMATION_MS = 100;

/**
 * Daily reward of a mode. Its amounts are multiplied by a rate, which the player can raise before he claims the reward.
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

  override onDisplay(record: InstanceDFRewardData): boolean {
    super.onDisplay(record);
    this.showReward(record);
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

  private showReward(record: InstanceDFRewardData): void {
    this.reward = record;
    const { view } = this;
    const { starTotalNum, isHadGift, refreshCost, rate, maxPer, ItemData } = record;
    view.setPage('c_type', !starTotalNum ? NO_STARS : isHadGift ? CLAIMED : CLAIMABLE);
    view.getChild('txt_beishu').text = TemplateReader.getLanguageById2(UP_TO_TEXT, maxPer);
    view.getChild('text_star').text = String(starTotalNum);
    this.lastRandNum = rate;
    view.getChild('text_cost').title = String(refreshCost);
    view.getChild('text_cost').visible = refreshCost > 0;
    view.getChild('text_free').visible = refreshCost === 0;
    view.getChild('btn_refresh').showRedPoint(refreshCost === 0 && !isHadGift && starTotalNum > 0);
    fillRewards(view.getChild('list_reward'), ratedReward(ItemData, rate));
  }

  private onRateChanged(record: InstanceDFRewardData): void {
    if (record.rate > record.maxPer) return prompt(HIGHEST_TEXT);
    const { lastRandNum } = this;
    this.showReward(record);
    Tween.clearAll(this);
    this.lastRandNum = lastRandNum;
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

  private askPlayer(question: TextId, onConfirm: () => void, price = 0, popupID = 0): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: popupID ? MessageBoxKind.HIDEABLE_QUESTION : MessageBoxKind.QUESTION,
      popupID,
      price,
      PanelId: this.panelID,
      about: () => this.reward.refreshCost,
      content: TemplateReader.getLanguageById2(question, price),
      okHandler: Callback.of(null, onConfirm),
    });
  }

  private raiseRate(): void {
    const { refreshCost, rate, maxPer, messageID } = this.reward;
    const refreshRate = () => this.reward.RefreshHandler?.run();
    if (rate >= maxPer) return prompt(HIGHEST_TEXT);
    if (CharData.isShortOfGold(refreshCost)) return;
    if (refreshCost && messageID) this.askPlayer(PAY_FOR_RATE_TEXT, refreshRate, refreshCost, messageID);
    else refreshRate();
  }

  private claim(): void {
    const { isStill, refreshCost, rate, maxPer } = this.reward;
    const claimReward = () => {
      this.reward.GetRewardHandler?.run();
      this.closeInterface();
    };
    if (isStill) this.askPlayer(FIGHTS_ARE_OPEN_TEXT, claimReward);
    else if (refreshCost && rate < maxPer) this.askPlayer(RATE_CAN_RISE_TEXT, claimReward);
    else claimReward();
  }
}
