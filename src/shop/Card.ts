/*
 * Sells the cards and shows for how long a held one still runs. `upDate` rebuilds the product list
 * after recharge news or a change of belongings, and `timeUpdate` redraws the rows from that list
 * every second. The row renderer works out whether a card is held, in its free first week or for
 * sale, and the page, the time text and the buy button follow from that. A tap ends in `gotoPay`,
 * which either explains a refusal or sends the request.
 */
import { GloryState } from '../activity/ActivityPrivilegeData';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { ColorGoldSwitchType } from '../player/ColorGoldSwitchType';
import { Proto } from '../proto/Proto';

import { Page } from '../ui/framework/Page';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CARDS, cardTerms, daysLeft, LIFE, MONTH, renewalRefusal, WEEK } from './cardRules';
import { type Product, RechargeLogic } from './RechargeLogic';

/**
 * The order matters twice: it is the order of the rows, and the index of a kind is its page in
 * `c_name`.
 */
const KINDS = [WEEK, MONTH, LIFE];
const LIFE_HERO = 2024;
const QUICKER = `${GameDataConfig.COST_TYPE_ITEM}:10037:-1`;
const MORE_DISPATCHES = 105042;

/**
 * Pages of the controller `c_buy`.
 */
const FOR_SALE = 0;
const HELD = 1;
const FIRST_WEEK = 2;

type Row = UiOf<'Recharge/Card.lst_card_item'>;

/** Page that sells the week, month and life cards (paid subscriptions). */
export class Card extends Page<'Recharge/Card'> {
  private m_aryCard: Product[] = [];

  constructor() {
    super('Recharge/Card');
    this.view.getChild('lst_card').setRenderer(this, this.onRenderRechargeCard);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.upDate();
    GameEventManager.on(GameEventType.RECHARGE_UPDATA, this, this.upDate);
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRechargeInfoReq, this, this.upDate);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.timeUpdate);
    return true;
  }

  protected override belongingsChanged(): void {
    this.upDate();
  }

  upDate(): void {
    // The life card is left out until the player has it (`count` above 0), unless `iosVerify` is
    // set.
    this.m_aryCard = KINDS.flatMap((kind) => RechargeLogic.getRechargeData(CARDS, [kind])).filter(
      ({ fun, count }) => fun !== LIFE || count > 0 || GameConfig.iosVerify,
    );
    this.timeUpdate();
  }

  timeUpdate(): void {
    // Setting the count again redraws the rows even if it is unchanged, which keeps the remaining
    // days up to date.
    this.view.getChild('lst_card').numItems = this.m_aryCard.length;
  }

  private onRenderRechargeCard(index: number, item: Row): void {
    const card = this.m_aryCard[index];
    const { id, fun, num, money, data, expire } = card;
    const { days, task } = cardTerms(data);
    const remainingDays = daysLeft(expire, CharData.time);
    // A week card that expires exactly at `FirstTime` is in its free week and does not count as
    // held. With 3 days left, the row shows those 3 days, yet `refusal` stays 0 and the card can
    // be bought.
    const isFirstWeek = fun === WEEK && remainingDays > 0 && expire === RechargeLogic.FirstTime;
    // The life card goes by `count`, since it has no remaining days to go by.
    const isHeld = fun === LIFE ? card.count > 0 : remainingDays > 0 && !isFirstWeek;
    item.setPage('c_name', KINDS.indexOf(fun));
    item.setPage(
      'c_buy',
      isHeld ? HELD : fun === WEEK && hasFreeWeek(remainingDays, isFirstWeek) ? FIRST_WEEK : FOR_SALE,
    );
    // Passing 0 as the days left makes `timeText` show the length of the card on offer instead.
    item.getChild('text_time').text = timeText(fun, isHeld, days, isHeld || isFirstWeek ? remainingDays : 0);
    item.getChild('text_gift').text = String(money);
    this.showHeroOf(item, fun);
    ComSlot.setComSlot(item.getChild('btn_quick'), QUICKER, true);
    const rewards = splitList(TemplateReader.getTemplateById(TemplateReader.MISSION, task)?.rewards);
    (['btn_item2', 'btn_item3'] as const).forEach((name, i) => {
      const slot = item.getChild(name);
      // A card with fewer than two rewards hides the slots left over.
      slot.visible = !!rewards[i];
      if (rewards[i]) ComSlot.setComSlot(slot, rewards[i], true);
    });
    item.getChild('text_tips11').text = privilegeOf(fun);
    // The id of the text that says why a held card cannot be renewed yet; 0 lets the purchase go
    // ahead.
    const refusal = isHeld ? renewalRefusal(fun, remainingDays, TemplateReader.getGameConfig(Setting.CARD_RENEWAL)) : 0;
    const button = item.getChild('btn_buy');
    button.title = TemplateReader.getLanguageById2(Text.BUY_FOR_MONEY, num);
    CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, -1, button, num);
    // Rows are redrawn every second, so old handlers are removed first. Otherwise they could pile
    // up, and one tap could send several requests or use an outdated `refusal`.
    button.offAll(this);
    button.onClick(this, this.gotoPay, [id, refusal]);
  }

  private showHeroOf(item: Row, fun: number): void {
    const hero = item.getChild('com_hero');
    // Picture and tap are reset for the other kinds too, because a redrawn row may have shown the
    // life card before.
    hero.getChild('lod_hero').url = fun === LIFE ? ResConfig.getHeroPicUrl(LIFE_HERO, 'a') : '';
    hero.offAll(this);
    if (fun === LIFE) hero.onClick(this, this.showHero, [LIFE_HERO]);
  }

  gotoPay(cardId: number | string, refusal: TextId): void {
    if (refusal) prompt(refusal);
    else RechargeLogic.sendPlayerRechargeReq({ id: Number(cardId) });
  }

  showHero(id: number): void {
    openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });
  }
}

/** Whether the week card is shown with a free week. The server offers a free week only while `IsFirst` is 0. */
function hasFreeWeek(left: number, isFirstWeek: boolean): boolean {
  const { stateRYTX, isGetPrerogative } = ActivityPrivilegeLogic.inst.m_data;
  const isGiven = stateRYTX === GloryState.RUNNING && isGetPrerogative === 1;
  // Once `IsFirst` is set, there is no free week. Before that, a player with 0 days left sees the
  // offer, while one with 3 days left in the first week sees it only if `isGiven` holds.
  return !RechargeLogic.IsFirst && (!left || (isFirstWeek && isGiven));
}

function timeText(fun: number, isHeld: boolean, days: number, left: number): string {
  if (fun === LIFE) return TemplateReader.getLanguageById(isHeld ? 1003037 : 1003036);
  // With `days` 7 and `left` 0 the text gets 7, the length on offer. With `left` 3 it gets a
  // coloured 3 instead.
  if (!left) return TemplateReader.getLanguageById2(1003034, days);
  return TemplateReader.getLanguageById2(1003035, `[color=${GameDataConfig.RGB_C_JiaChengColor}]${left}[/color]`);
}

function privilegeOf(fun: number): string {
  // The week card's text takes its number from the game config; the month card's text is fixed,
  // and the life card has none.
  if (fun === WEEK) return TemplateReader.getLanguageById2(110179, TemplateReader.getGameConfig(MORE_DISPATCHES));
  return fun === MONTH ? TemplateReader.getLanguageById(713048) : '';
}
