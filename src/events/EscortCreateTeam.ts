import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { gameDay } from '../core/day';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitList, splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { TweenEffect } from '../ui/framework/TweenEffect';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CartRoll } from './CartRoll';
import { EscortData } from './EscortData';
import { EscortLogic } from './EscortLogic';
import { BEST_CART, cargo, rateOf } from './escortRules';
import { MessageBoxKind } from '../core/MessageBoxKind';

const { API } = Proto;

const QUALITIES = [1, 2, 3, 4, 5] as const;
const DURATION_TEXT = 1128011;
const CONFIRM_TEXTS = [1128016, 1128017] as const;
const NOT_DOUBLED_TEXT = 1128027;
/** Kinds of requests for a better cart: `SEARCH` may find one, `BEST` takes the best one. */
const SEARCH = 0;
const BEST = 1;
const MS_BETWEEN_ROWS = 250;
const COUNT_UP_MS = 600;

const rowOf = (quality: number) => TemplateReader.getTemplateById(TemplateReader.EXPRESS, quality);
const areaName = (id: number | string | undefined) =>
  TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, id ?? 0)?.name ?? '';

/** The player chooses the quality of his next cart and the heroes who escort it. */
export class EscortCreateTeam extends QF_Window<'AcEvent/Com_expressquility'> {
  /** Quality of the highlighted cart. During the search animation this is not the player's cart. */
  CurrShowQuality = 1;
  private RewardArr: string[] = [];
  private RewardRate = 1;
  private readonly roll = new CartRoll((quality) => this.choose(quality));
  private readonly rewards = this.view.getChild('lst_item');

  constructor() {
    super('AcEvent/Com_expressquility');
    const { view } = this;
    for (const quality of QUALITIES) {
      const cart = view.getChild(`com_quality${quality}`);
      const row = rowOf(quality);
      cart.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(row?.picture ?? '');
      cart.getChild('text_pressname').text = row?.name ?? '';
      cart.getChild('text_end').text = areaName(row?.city);
      cart.getChild('text_start').text = areaName(row?.start);
      cart.getChild('com_star').setPage('c_star', quality);
      cart.onClick(this, () => this.preview(quality));
    }
    const gold = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    view.getChild('lab_money').icon = view.getChild('lab_money1').icon = gold;
    view.getChild('lab_money').title = TemplateReader.getGameConfig(Setting.ESCORT_REFRESH);
    this.rewards.setRenderer(this, this.drawReward);
    view.getChild('btn_improve').onClick(this, () => this.refresh(SEARCH));
    view.getChild('btn_best_improve').onClick(this, () => this.refresh(BEST));
    view.getChild('btn_go').onClick(this, this.confirmHours);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.showOwnCart();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.RateUpData);
    GameEventManager.onMsg(API.ProtoEscort_EscortGetBaseEscortInfoReq, this, this.showOwnCart);
    GameEventManager.onMsg(API.ProtoEscort_EscortEscortMarchSetOffReq, this, this.closeInterface);
    GameEventManager.onMsg(API.ProtoEscort_EscortRefreshEscortQualityReq, this, this.refreshed);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.roll.stop();
  }

  private showOwnCart(): void {
    this.roll.stop();
    this.CurrShowQuality = EscortData.inst.escortQuality;
    this.RateUpData();
    this.UpData();
  }

  /** Rewards that a cart of this quality would bring now. */
  private cargoOf(quality: number): string[] {
    const row = rowOf(quality);
    return splitList(cargo([row?.reward1 ?? '', row?.reward2 ?? ''], this.RewardRate));
  }

  private RateUpData(): void {
    const { time } = CharData;
    const data = EscortData.inst;
    const isDouble = data.IsDoubleHours();
    const out = data.MyEscortRouteArr.filter(
      ({ createTime, estimateTime }) => estimateTime > time && gameDay(createTime) === gameDay(time),
    );
    const factor = rateOf(TemplateReader.getGameConfig(Setting.ESCORT_RATES), out.length);
    this.view.getChild('text_des1').text = `${isDouble ? 100 : 0}%`;
    this.view.getChild('text_des2').text = `${Math.round(100 * factor - 100)}%`;
    this.RewardRate = (isDouble ? 2 : 1) * factor;
  }

  private bestPrice(): number {
    return Number(
      splitPlaces(TemplateReader.getGameConfig(Setting.ESCORT_BEST))[EscortData.inst.escortQuality - 1] ?? 0,
    );
  }

  private UpData(): void {
    timer.clear(this, this.UpData);
    const { view } = this;
    const { overEscortNum, maxEscortNum, refreshEscortNum, escortQuality, escortTime } = EscortData.inst;
    const isBest = escortQuality >= BEST_CART;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(Text.ESCORTS_LEFT, overEscortNum, maxEscortNum);
    for (const quality of QUALITIES)
      view.getChild(`com_quality${quality}`).getChild('text_time').text = TemplateReader.getLanguageById2(
        DURATION_TEXT,
        ComFunConfig.frameTime((escortTime[quality] ?? 0) / 1000),
      );
    view.setPage('c_type', refreshEscortNum ? 1 : 0);
    view.getChild('lab_money1').title = String(this.bestPrice());
    view.setPage('c_quility', isBest);
    view.getChild('btn_go').setPage('c_ani', isBest);
    this.choose(this.CurrShowQuality);
    this.showRewards(this.cargoOf(this.CurrShowQuality));
    this.allowRefresh(!isBest);
  }

  private choose(shown: number): void {
    this.CurrShowQuality = shown;
    for (const quality of QUALITIES) this.view.getChild(`com_quality${quality}`).setPage('c_select', quality === shown);
  }

  private showRewards(entries: string[]): void {
    this.RewardArr = entries;
    this.rewards.numItems = entries.length;
  }

  private drawReward(index: number, item: UiOf<'AcEvent/Com_expressquility.lst_item_item'>): void {
    item.getChild('ani_item').visible = false;
    item.getChild('ani_item').playing = false;
    ComSlot.setComSlot(item.getChild('btn_item'), this.RewardArr[index]);
  }

  private allowRefresh(allowed: boolean): void {
    this.view.getChild('btn_improve').enabled = this.view.getChild('btn_best_improve').enabled = allowed;
  }

  private preview(quality: number): void {
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      title: TemplateReader.getLanguageById(Text.CART_REWARDS),
      ArrowState: 2,
      BoxCom: this.view.getChild(`com_quality${quality as 1}`),
      reward: this.cargoOf(quality).join(','),
    });
  }

  // Searching for a better cart

  private refresh(kind: number): void {
    const send = () => EscortLogic.sendRefreshEscortQuality(kind);
    if (kind === SEARCH && !EscortData.inst.refreshEscortNum) {
      send();
      return;
    }
    const price = kind === SEARCH ? Number(TemplateReader.getGameConfig(Setting.ESCORT_REFRESH)) : this.bestPrice();
    if (!CharData.isShortOfGold(price))
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        content: TemplateReader.getLanguageById2(CONFIRM_TEXTS[kind as 0], price),
        popupID: kind === SEARCH ? MessageBoxID.ESCORT_USE_GOLD : MessageBoxID.ESCORT_BEST,
        price,
        about: () => EscortData.inst.escortQuality,
        okHandler: Callback.of(null, send),
      });
  }

  private refreshed(kind: number): void {
    this.allowRefresh(false);
    const before = this.CurrShowQuality;
    const now = EscortData.inst.escortQuality;
    if (kind === SEARCH) {
      this.roll.start(before, now, () => this.showGain(before, now));
      return;
    }
    this.choose(now);
    this.showGain(before, now);
  }

  /** Animates the amounts of the rewards from those of the previous cart to those of the better one. */
  private showGain(before: number, now: number): void {
    if (before >= now) {
      this.UpData();
      return;
    }
    const amounts = (quality: number) =>
      new Map(
        this.cargoOf(quality).map((entry) => {
          const [kind, id, count] = entry.split(':');
          return [`${kind}:${id}`, Number(count)];
        }),
      );
    const old = amounts(before);
    const next = amounts(now);
    if (old.size !== next.size) this.showRewards([...next.keys()].map((thing) => `${thing}:${old.get(thing) ?? 0}`));
    [...next].forEach(([thing, count], i) =>
      timer.once(MS_BETWEEN_ROWS * i, this, () => this.growRow(i, old.get(thing) ?? 0, count), [], false),
    );
    timer.once(MS_BETWEEN_ROWS * (next.size - 1) + COUNT_UP_MS, this, this.UpData);
  }

  private growRow(index: number, from: number, to: number): void {
    const item = this.rewards.getChildAt(index) as UiOf<'AcEvent/Com_expressquility.lst_item_item'> | null;
    if (!item) return;
    const flash = item.getChild('ani_item');
    flash.playOnce();
    const amount = item.getChild('btn_item').findChild('text_num');
    if (amount) TweenEffect.inst.playNum(from, to, amount, COUNT_UP_MS, false, 2);
  }

  // Sending the cart

  private confirmHours(): void {
    if (EscortData.inst.IsDoubleHours()) {
      this.chooseTeam();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      content: TemplateReader.getLanguageById(NOT_DOUBLED_TEXT),
      popupID: MessageBoxID.ESCORT_NO_DOUBLE_HOURS,
      okHandler: Callback.of(this, this.chooseTeam),
    });
  }

  private chooseTeam(): void {
    const away = EscortData.inst.MyEscortRouteArr.filter(({ estimateTime }) => estimateTime > CharData.time).flatMap(
      ({ ownHeroIdsStr }) => ownHeroIdsStr.split(',').filter((uid) => Number(uid) > 0),
    );
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_ESCORT,
      aryHero: heroCandidates('', away),
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: Callback.of(null, (uids: readonly (number | string)[]) =>
        EscortLogic.sendEscortMarchSetOff(uids.filter((uid) => Number(uid) > 0).join(',')),
      ),
    });
  }
}
