import { explain } from '../core/explain';
import { ActivityLogic } from '../activity/ActivityLogic';
import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import type { DrawRecord } from '../platform/QF_DataStatistics';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { countItem } from './drawRecord';
import { InnLogic } from './InnLogic';
import { INN_EVENT, MOST_LOCKS } from './innRules';
import { timeLeft } from '../activity/timeLeft';
import { Page } from '../ui/framework/Page';
import { rewardTarget } from '../ui/widgets/flyRewards';
import { refreshQuestion } from '../ui/widgets/refreshQuestion';
import { MessageBoxKind } from '../core/MessageBoxKind';

const { API } = Proto;
const { RESOURCE_ID_GOLD } = GameDataConfig;
const RULES_TEXT = 9900023;
const DRAW_TEXT = 702173;
const DRAWS_LEFT_TEXT = 702065;
const SOULS_TEXT = 702282;
const MAY_LEAVE_TEXT = 702205;
const ONLY_TWO_TEXT = 703013;
const STRONG = 5;
const TOP_STAR = 10;
const BETWEEN_FACES = 0.25;
const BETWEEN_REWARDS = 375;
const OFFERS = ['com_hero_0', 'com_hero_1', 'com_hero_2'] as const;
const DROPS = ['gra_dropCom0', 'gra_dropCom1', 'gra_dropCom2', 'gra_dropCom3', 'gra_dropCom4'] as const;

type Card = UiOf<'Pub/inn_offer.com_hero'>;

const ownedCount = (id: number) => CharData.getResValue(id);
const heroRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HERO, id);
const showGoldSources = (price: number) =>
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: RESOURCE_ID_GOLD, demandNum: price });

/** Page of the inn: shows three visiting heroes and sells feasts, which give their souls. */
export class PubInn extends Page<'Pub/PubInn'> {
  private readonly m_cardId = 20164;
  private m_nValue = 0;

  constructor() {
    super('Pub/PubInn');
    const { view } = this;
    view.getChild('btn_buy').onClick(this, this.onClickBuy);
    view.getChild('btn_refresh').onClick(this, this.onClickRefresh);
    view.getChild('btn_preview').onClick(this, this.onClickPreview);
    view.getChild('btn_help').onClick(this, this.onClickHelp);
    for (const [i, name] of OFFERS.entries()) {
      const card = view.getChild(name).getChild('com_hero');
      card.getChild('btn_lock').onClick(this, () => this.onClickHeroLock(i));
      card.getChild('lod_quality_frame').onClick(this, () => this.onClickHero(InnLogic.innData.innHero[i]));
    }
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.showHeroesAgain();
    this.update();
    GameEventManager.on(GameEventType.INN_UPDATE, this, this.update);
    GameEventManager.onMsg(API.ProtoHero_HeroFeteInnReq, this, this.flyRewards);
    GameEventManager.on(GameEventType.INN_REFRESH_ANI, this, this.eventRefeshAni);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    GameEventManager.on(
      GameEventType.REQUEST_FAILED,
      this,
      (code: number) => code === API.ProtoHero_HeroRefreshInnHeroReq && this.showHeroesAgain(),
    );
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Stops the refresh animation, shows all heroes and enables the refresh button. Needed when a refresh has failed. */
  private showHeroesAgain(): void {
    for (const name of OFFERS) {
      const offer = this.view.getChild(name);
      offer.getTransition('ni_shuaxin').stop();
      offer.getChild('com_hero').alpha = 1;
    }
    this.view.getChild('btn_refresh').enabled = true;
  }

  // Drawing the heroes, prices and buttons

  update(): void {
    const { view } = this;
    const { innData } = InnLogic;
    for (const [i, name] of OFFERS.entries()) this.drawOffer(i, view.getChild(name).getChild('com_hero'));
    const free = view.getChild('text_free_refresh_num');
    free.text = TemplateReader.getLanguageById(Text.FREE_LEFT, [innData.leftRefreshTimes]);
    free.visible = innData.leftRefreshTimes > 0;
    const price = view.getChild('btn_refresh_need_res');
    price.visible = !free.visible;
    price.icon = ResConfig.getUItemIconUrl(RESOURCE_ID_GOLD);
    price.title = String(InnLogic.getInnRefreshNeedGold());
    view.getChild('text_buy_num').text = TemplateReader.getLanguageById(DRAWS_LEFT_TEXT, [InnLogic.getInnBuyNum()]);
    const feast = view.getChild('btn_buy');
    feast.enabled = ownedCount(this.m_cardId) > 0 || innData.freeTimes !== 0 || InnLogic.getInnBuyNum() > 0;
    feast.showRedPoint(innData.freeTimes > 0);
    this.timeUpdate();
  }

  private flyRewards({ Item: rewards }: Reply<'ProtoHero_HeroFeteInnReq'>): void {
    const targetCom = rewardTarget();
    for (const [n, { type, id, num }] of rewards.entries()) {
      ManageBasis.TweenEffect?.createGetItemEffect(
        Object.assign(new ItemEffectTweenData(), {
          data: [type, id, num].join(':'),
          dropCom: this.view.getChild(DROPS[Math.min(n, DROPS.length - 1)]),
          targetCom,
          delay: BETWEEN_REWARDS * n,
        }),
      );
    }
  }

  timeUpdate(): void {
    const { view } = this;
    const { freeTimes, nextFreeTime } = InnLogic.innData;
    const isFree = freeTimes > 0;
    const wait = InnLogic.getInnNextBuyFreeTime();
    if (!isFree && nextFreeTime && !wait) askWhenDue(API.ProtoHero_HeroGetInnInfoReq, InnLogic.sendHeroGetInnInfoReq);
    const next = view.getChild('text_buy_free_time');
    next.text = TemplateReader.getLanguageById(Text.NEXT_FREE_DRAW, [ComFunConfig.frameTime(wait)]);
    next.visible = freeTimes === 0;
    const free = view.getChild('text_buy_free');
    free.text = TemplateReader.getLanguageById(Text.FREE_LEFT, [freeTimes]);
    free.visible = isFree;
    const draw = TemplateReader.getLanguageById(DRAW_TEXT);
    view.getChild('btn_buy').title = isFree ? TemplateReader.getLanguageById(Text.FREE_COUNT, [draw]) : draw;
    const tokens = ownedCount(this.m_cardId);
    const cost = view.getChild('btn_buy_need_res');
    cost.visible = !isFree;
    cost.icon = ResConfig.getUItemIconUrl(tokens > 0 ? this.m_cardId : RESOURCE_ID_GOLD);
    cost.title = tokens > 0 ? `${tokens}/1` : String(InnLogic.getInnBuyNeedGold());
    view.getChild('text_time').text = timeLeft(ActivityLogic.inst.getDataByDefineID(INN_EVENT));
  }

  private drawOffer(index: number, card: Card): void {
    const { innHero, innHeroState } = InnLogic.innData;
    const row = heroRow(innHero[index]);
    if (!row) return;
    const own = HeroData.getHeroById(row.id);
    this.heroShowFromData({ id: row.id, rank: own?.rank ?? 1, lv: own?.lv ?? 1, star: own?.star ?? row.star }, card);
    card.getChild('btn_lock').selected = innHeroState[index] === 1;
    card.setPage('c_state', !own ? 1 : own.star >= TOP_STAR ? 2 : 0);
    const souls = ownedCount(row.needSoul);
    card.getChild('text_tip3').text = TemplateReader.getLanguageById(SOULS_TEXT, [souls]);
    if (own && own.star >= TOP_STAR) return;
    const step = TemplateReader.getHeroStarById(own ? own.star + 1 : row.star);
    const bar = card.getChild('bar_fragment');
    if (step)
      bar.max = Number(splitPlaces(own ? step.count : step.active)[row.potential - GameDataConfig.AANDH_DEFUALT]);
    bar.value = souls;
  }

  heroShowFromData({ id, rank, lv, star }: { id: number; rank: number; lv: number; star: number }, card: Card): void {
    const row = heroRow(id)!;
    card.getChild('lod_quality_frame').url = ResConfig.getHeroHalfBgUrl(row.potential + 1);
    card.getChild('lod_icon').url = ResConfig.getHeroHalfUrl(id);
    card.getChild('text_zi_zhi').text = ComFunConfig.zZTranslate(row.potential);
    ComFunConfig.getzZICON(card.getChild('lod_zi_zhi'), row.potential);
    card.getChild('text_lv').text = String(lv);
    card.getChild('text_name').text = ComFunConfig.withRank(row.name, rank);
    card.getChild('com_star').setPage('c_star', star);
    card.getChild('lod_job').url = ResConfig.getJobIconById(id);
    card.getChild('Com_army').visible = false;
  }

  /** Plays the refresh animation for each hero that is not locked, one after the other. */
  eventRefeshAni(): void {
    const { view } = this;
    const fresh = OFFERS.filter((_name, i) => InnLogic.innData.innHeroState[i] !== 1);
    this.m_nValue = fresh.length;
    view.getChild('btn_refresh').enabled = false;
    if (!fresh.length) this.showHeroesAgain();
    for (const [n, name] of fresh.entries()) {
      const offer = view.getChild(name);
      offer.getChild('com_hero').alpha = 0;
      offer.getTransition('ni_shuaxin').play(
        Callback.of(this, () => {
          if (n + 1 === this.m_nValue) view.getChild('btn_refresh').enabled = true;
        }),
        1,
        n * BETWEEN_FACES,
      );
    }
  }

  // Taps on the buttons

  onClickBuy(): void {
    const tokens = ownedCount(this.m_cardId);
    const gold = ownedCount(RESOURCE_ID_GOLD);
    const price = InnLogic.getInnBuyNeedGold();
    const isFree = InnLogic.innData.freeTimes > 0;
    if (!isFree && !tokens && gold < price) {
      showGoldSources(price);
      return;
    }
    const cost = isFree
      ? countItem(this.m_cardId, 0, tokens)
      : tokens
        ? countItem(this.m_cardId, 1, tokens - 1)
        : countItem(RESOURCE_ID_GOLD, price, gold - price);
    const counted: DrawRecord = {
      turnplate_type: '客栈',
      turnplate_id: '1',
      turnplate_times: 1,
      turnplate_total_times: 0,
      turnplate_result: [],
      turnplate_cost: [cost],
    };
    InnLogic.sendHeroFeteInnReq(counted);
  }

  onClickRefresh(): void {
    const { innHero, innHeroState, leftRefreshTimes } = InnLogic.innData;
    const known = innHero
      .map((hero, i) => ({ row: heroRow(hero), locked: innHeroState[i] === 1 }))
      .filter(({ row }) => row);
    const locks = known.filter(({ locked }) => locked).length;
    const loses = known.some(({ row, locked }) => !locked && row!.potential >= STRONG);
    if (!loses || locks >= MOST_LOCKS) {
      this.onMessageRefresh();
      return;
    }
    const price = leftRefreshTimes > 0 ? 0 : InnLogic.getInnRefreshNeedGold();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.INN_REFRESH,
      price,
      content: refreshQuestion(MAY_LEAVE_TEXT, price),
      okHandler: Callback.of(this, this.onMessageRefresh),
    });
  }

  onMessageRefresh(): void {
    const { leftRefreshTimes, refreshTimes } = InnLogic.innData;
    const price = InnLogic.getInnRefreshNeedGold();
    const most = numberSetting(Setting.MOST_REFRESHES);
    if (leftRefreshTimes <= 0 && ownedCount(RESOURCE_ID_GOLD) < price) showGoldSources(price);
    else if (leftRefreshTimes <= 0 && most !== -1 && refreshTimes >= most) prompt(Text.NO_REFRESHES_LEFT);
    else if (InnLogic.sendHeroRefreshInnHeroReq()) this.view.getChild('btn_refresh').enabled = false;
  }

  onClickHeroLock(index: number): void {
    const button = this.view.getChild(OFFERS[index]).getChild('com_hero').getChild('btn_lock');
    const others = InnLogic.innData.innHeroState.filter((state, i) => state && i !== index).length;
    if (button.selected && others >= MOST_LOCKS) prompt(ONLY_TWO_TEXT);
    else InnLogic.sendHeroState(index, button.selected ? 1 : 0);
    this.update();
  }

  onClickHero(id: number): void {
    if (heroRow(id)) openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1 });
  }

  onClickPreview(): void {
    openPanel(PanelManageIdx.PUB_INN_PREVIEW_WND);
  }

  onClickHelp(): void {
    explain(RULES_TEXT, this.view.getChild('btn_help'));
  }
}
