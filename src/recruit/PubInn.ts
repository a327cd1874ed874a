import { hasGold } from './hasGold';
import { HERO_PLACES, InnRefresh } from './InnRefresh';
import { explain } from '../core/explain';
import { ActivityLogic } from '../activity/ActivityLogic';
import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { InnLogic } from './InnLogic';
import { INN_EVENT, MOST_LOCKS } from './innRules';
import { timeLeft } from '../activity/timeLeft';
import { Page } from '../ui/framework/Page';
import { rewardTarget } from '../ui/widgets/flyRewards';
import type { CountedItem } from '../platform/QF_DataStatistics';
import { countedItem } from './drawRecord';
import { showVisitor } from './visitorCard';

const { API } = Proto;
const { RESOURCE_ID_GOLD } = GameDataConfig;
const RULES_TEXT = 9900023;
const DRAW_TEXT = 702173;
const DRAWS_LEFT_TEXT = 702065;
const ONLY_TWO_LOCKS_TEXT = 703013;
const MS_BETWEEN_REWARDS = 375;
/** Children of the page from which the rewards of a feast fly away. */
const REWARD_PLACES = ['gra_dropCom0', 'gra_dropCom1', 'gra_dropCom2', 'gra_dropCom3', 'gra_dropCom4'] as const;

const ownedCount = (id: number) => CharData.getResValue(id);
const heroRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HERO, id);

/** How the next feast is paid. */
enum Payment {
  FREE,
  VOUCHER,
  /** The player has no voucher. */
  GOLD,
}

/**
 * Page of the inn: shows three visiting heroes and sells feasts, which give their souls. The player can lock heroes
 * whom he wants to stay. `InnRefresh` replaces the others.
 */
export class PubInn extends Page<'Pub/PubInn'> {
  /** Id of the voucher, an item that pays for a feast. */
  private readonly m_cardId = 20164;
  /** The button that replaces the visiting heroes, and its animation. */
  private readonly refresh = new InnRefresh(this.view);

  constructor() {
    super('Pub/PubInn');
    const { view } = this;
    view.getChild('btn_buy').onClick(this, this.onClickBuy);
    view.getChild('btn_preview').onClick(this, this.onClickPreview);
    view.getChild('btn_help').onClick(this, this.onClickHelp);
    for (const [place, name] of HERO_PLACES.entries()) {
      const card = view.getChild(name).getChild('com_hero');
      card.getChild('btn_lock').onClick(this, () => this.onClickHeroLock(place));
      card.getChild('lod_quality_frame').onClick(this, () => this.onClickHero(InnLogic.innData.innHero[place]));
    }
  }

  /** Called when the player opens the tab of the inn. */
  override onDisplay(): boolean {
    super.onDisplay();
    // The window may have been closed during the animation of a refresh.
    this.refresh.showHeroesAgain();
    this.update();
    GameEventManager.on(GameEventType.INN_UPDATE, this, this.update);
    GameEventManager.onMsg(API.ProtoHero_HeroFeteInnReq, this, this.flyRewards);
    GameEventManager.on(GameEventType.INN_REFRESH_ANI, this, () => this.refresh.eventRefeshAni());
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.requestFailed);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Called when any request has failed. A failed refresh has disabled the button, and no animation follows. */
  private requestFailed(code: number): void {
    if (code === API.ProtoHero_HeroRefreshInnHeroReq) this.refresh.showHeroesAgain();
  }

  // Drawing the heroes, prices and buttons

  /** Shows the visiting heroes, and what a refresh and a feast cost. */
  update(): void {
    const { view } = this;
    const { innData } = InnLogic;
    for (const [place, name] of HERO_PLACES.entries()) {
      const visitor = heroRow(innData.innHero[place]);
      // The places are empty until the server has sent the heroes.
      if (visitor) showVisitor(view.getChild(name).getChild('com_hero'), visitor, innData.isLocked(place));
    }
    this.refresh.showRefreshPrice();
    view.getChild('text_buy_num').text = TemplateReader.getLanguageById(DRAWS_LEFT_TEXT, [InnLogic.getInnBuyNum()]);
    const feastButton = view.getChild('btn_buy');
    feastButton.enabled = this.payment !== Payment.GOLD || InnLogic.getInnBuyNum() > 0;
    feastButton.showRedPoint(this.payment === Payment.FREE);
    this.timeUpdate();
  }

  /** Lets the rewards of a feast fly to the main interface, one after the other. */
  private flyRewards({ Item: rewards }: Reply<'ProtoHero_HeroFeteInnReq'>): void {
    const targetCom = rewardTarget();
    for (const [n, { type, id, num }] of rewards.entries()) {
      const start = REWARD_PLACES[Math.min(n, REWARD_PLACES.length - 1)];
      ManageBasis.TweenEffect.createGetItemEffect(
        Object.assign(new ItemEffectTweenData(), {
          data: [type, id, num].join(':'),
          dropCom: this.view.getChild(start),
          targetCom,
          delay: MS_BETWEEN_REWARDS * n,
        }),
      );
    }
  }

  /** Called every second: shows when the next feast is free and when the inn closes. */
  timeUpdate(): void {
    const { view } = this;
    const { freeTimes, nextFreeTime } = InnLogic.innData;
    const secondsLeft = InnLogic.getInnNextBuyFreeTime();
    // The waiting time has ended, and the server has not sent yet that a feast is free.
    const isOutdated = freeTimes <= 0 && !!nextFreeTime && !secondsLeft;
    if (isOutdated) askWhenDue(API.ProtoHero_HeroGetInnInfoReq, InnLogic.sendHeroGetInnInfoReq);
    const countdown = view.getChild('text_buy_free_time');
    countdown.text = TemplateReader.getLanguageById(Text.NEXT_FREE_DRAW, [ComFunConfig.frameTime(secondsLeft)]);
    countdown.visible = freeTimes === 0;
    this.showFeastPrice();
    view.getChild('text_time').text = timeLeft(ActivityLogic.inst.getDataByDefineID(INN_EVENT));
  }

  /** Shows how the next feast is paid. */
  private showFeastPrice(): void {
    const { view } = this;
    const { payment } = this;
    const isFree = payment === Payment.FREE;
    const freeText = view.getChild('text_buy_free');
    freeText.text = TemplateReader.getLanguageById(Text.FREE_LEFT, [InnLogic.innData.freeTimes]);
    freeText.visible = isFree;
    const buttonText = TemplateReader.getLanguageById(DRAW_TEXT);
    view.getChild('btn_buy').title = isFree
      ? TemplateReader.getLanguageById(Text.FREE_COUNT, [buttonText])
      : buttonText;
    const price = view.getChild('btn_buy_need_res');
    price.visible = !isFree;
    const isGold = payment === Payment.GOLD;
    price.icon = ResConfig.getUItemIconUrl(isGold ? RESOURCE_ID_GOLD : this.m_cardId);
    price.title = isGold ? String(InnLogic.getInnBuyNeedGold()) : `${ownedCount(this.m_cardId)}/1`;
  }

  // Taps on the buttons

  /** Requests a feast, or shows where to get gold if the player cannot pay. */
  onClickBuy(): void {
    const canPay = this.payment !== Payment.GOLD || hasGold(InnLogic.getInnBuyNeedGold());
    if (!canPay) return;
    // The argument is the record of this feast for the analytics.
    InnLogic.sendHeroFeteInnReq({
      turnplate_type: '客栈',
      turnplate_id: '1',
      turnplate_times: 1,
      turnplate_total_times: 0,
      turnplate_result: [],
      turnplate_cost: [this.feastCost()],
    });
  }

  private get payment(): Payment {
    if (InnLogic.innData.freeTimes > 0) return Payment.FREE;
    return ownedCount(this.m_cardId) ? Payment.VOUCHER : Payment.GOLD;
  }

  /** What the next feast costs, for its analytics record. */
  private feastCost(): CountedItem {
    const price = InnLogic.getInnBuyNeedGold();
    switch (this.payment) {
      case Payment.FREE:
        return countedItem(this.m_cardId, 0);
      case Payment.VOUCHER:
        return countedItem(this.m_cardId, 1, ownedCount(this.m_cardId) - 1);
      case Payment.GOLD:
        return countedItem(RESOURCE_ID_GOLD, price, ownedCount(RESOURCE_ID_GOLD) - price);
    }
  }

  /** Locks or unlocks a hero. The tap has already toggled the button. */
  onClickHeroLock(place: number): void {
    const button = this.view.getChild(HERO_PLACES[place]).getChild('com_hero').getChild('btn_lock');
    const otherLocks = InnLogic.innData.innHeroState.filter((state, i) => state && i !== place).length;
    if (button.selected && otherLocks >= MOST_LOCKS) prompt(ONLY_TWO_LOCKS_TEXT);
    else InnLogic.sendHeroState(place, button.selected ? 1 : 0);
    // Toggles the button back. It changes when the server has saved the lock.
    this.update();
  }

  onClickHero(id: number): void {
    if (heroRow(id)) openPanel(PanelManageIdx.HERO_SHARE, { id });
  }

  onClickPreview(): void {
    openPanel(PanelManageIdx.PUB_INN_PREVIEW_WND);
  }

  onClickHelp(): void {
    explain(RULES_TEXT, this.view.getChild('btn_help'));
  }
}
