import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CARDS, cardTerms, LIFE, MONTH, WEEK } from './cardRules';
import { type Product, RechargeLogic } from './RechargeLogic';
import { remainingDays, isOwned, hasFreeWeek, refusalFor } from './cardState';

const KINDS = [WEEK, MONTH, LIFE];
/** Hero on the picture of the life card. */
const LIFE_HERO = 2024;
/** Item that only explains, in a slot, that cards bring privileges. The count -1 is not shown. */
const PRIVILEGE_ITEM = `${GameDataConfig.COST_TYPE_ITEM}:10037:-1`;
/** Setting with the number of additional automatic dispatches that the week card gives. */
const MORE_DISPATCHES = 105042;
const MORE_DISPATCHES_TEXT = 110179;
const SECOND_BUILDING_QUEUE_TEXT = 713048;
const OWNED_FOR_EVER_TEXT = 1003037;
const LASTS_FOR_EVER_TEXT = 1003036;
const RUNS_FOR_DAYS_TEXT = 1003034;
const DAYS_LEFT_TEXT = 1003035;

/** Pages of the controller "c_buy", which marks a card. */
enum Mark {
  NONE,
  OWNED,
  FIRST_WEEK,
}

type Row = UiOf<'Recharge/Card.lst_card_item'>;

/**
 * Page that sells the week, month and life cards (paid subscriptions). A card brings gold at once, items each day and a
 * privilege. The list is drawn again every second, because it shows the time left.
 */
export class Card extends Page<'Recharge/Card'> {
  /** The listed cards. */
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

  /** Chooses the cards to list. Called when the page opens and when the player's cards may have changed. */
  upDate(): void {
    // The life card is shown only to players who own it, and while an app store reviews the game.
    const isListed = (card: Product) => card.fun !== LIFE || isOwned(card) || GameConfig.iosVerify;
    this.m_aryCard = KINDS.flatMap((kind) => RechargeLogic.getRechargeData(CARDS, [kind])).filter(isListed);
    this.timeUpdate();
  }

  /** Draws the list again. Called every second. */
  timeUpdate(): void {
    this.view.getChild('lst_card').numItems = this.m_aryCard.length;
  }

  /** Draws a card with its remaining time, what it gives, and the button to buy or renew it. */
  private onRenderRechargeCard(index: number, item: Row): void {
    const card = this.m_aryCard[index];
    const { id, fun: kind, num: price, money: gold } = card;
    item.setPage('c_name', KINDS.indexOf(kind));
    item.setPage('c_buy', markOf(card));
    item.getChild('text_time').text = timeText(card);
    item.getChild('text_gift').text = String(gold);
    item.getChild('text_tips11').text = privilegeOf(kind);
    const hero = item.getChild('com_hero');
    hero.getChild('lod_hero').url = kind === LIFE ? ResConfig.getHeroPicUrl(LIFE_HERO, 'a') : '';
    hero.offAll(this);
    if (kind === LIFE) hero.onClick(this, this.showHero, [LIFE_HERO]);
    showItems(item, card);
    const button = item.getChild('btn_buy');
    button.title = TemplateReader.getLanguageById2(Text.BUY_FOR_MONEY, price);
    // Replaces the price on servers where players pay with colour gold.
    const allProducts = -1;
    CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, allProducts, button, price);
    button.offAll(this);
    button.onClick(this, this.gotoPay, [id, refusalFor(card)]);
  }

  /** Starts the payment. `refusal` is the text that says why the player cannot renew the card yet; 0 if he can. */
  gotoPay(cardId: number | string, refusal: TextId): void {
    if (refusal) prompt(refusal);
    else RechargeLogic.sendPlayerRechargeReq({ id: Number(cardId) });
  }

  showHero(id: number): void {
    openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });
  }
}

function markOf(card: Product): Mark {
  if (isOwned(card)) return Mark.OWNED;
  return card.fun === WEEK && hasFreeWeek(card) ? Mark.FIRST_WEEK : Mark.NONE;
}

/** How long a card runs or, if it is running, how many days are left. */
function timeText(card: Product): string {
  if (card.fun === LIFE)
    return TemplateReader.getLanguageById(isOwned(card) ? OWNED_FOR_EVER_TEXT : LASTS_FOR_EVER_TEXT);
  const left = remainingDays(card);
  if (!left) return TemplateReader.getLanguageById2(RUNS_FOR_DAYS_TEXT, cardTerms(card.data).days);
  const colouredDays = `[color=${GameDataConfig.RGB_C_JiaChengColor}]${left}[/color]`;
  return TemplateReader.getLanguageById2(DAYS_LEFT_TEXT, colouredDays);
}

/** Text about what a card permits, besides its items and gold. */
function privilegeOf(kind: number): string {
  if (kind === WEEK)
    return TemplateReader.getLanguageById2(MORE_DISPATCHES_TEXT, TemplateReader.getGameConfig(MORE_DISPATCHES));
  return kind === MONTH ? TemplateReader.getLanguageById(SECOND_BUILDING_QUEUE_TEXT) : '';
}

/** Shows what a card gives: its privilege, and the items of each day. */
function showItems(item: Row, card: Product): void {
  ComSlot.setComSlot(item.getChild('btn_quick'), PRIVILEGE_ITEM, true);
  const dailyTask = TemplateReader.getTemplateById(TemplateReader.MISSION, cardTerms(card.data).task);
  const rewards = splitList(dailyTask?.rewards);
  (['btn_item2', 'btn_item3'] as const).forEach((name, i) => {
    const slot = item.getChild(name);
    slot.visible = !!rewards[i];
    if (rewards[i]) ComSlot.setComSlot(slot, rewards[i], true);
  });
}
