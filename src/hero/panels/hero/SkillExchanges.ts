import { ComFunConfig } from '../../../core/ComFunConfig';
import { costCount } from '../../../core/costs';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { type TextId } from '../../../core/texts';
import { TimeUtil } from '../../../core/TimeUtil';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { EXCHANGE_SEEN } from '../../heroes/skillExchange';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { press } from '../shared/press';
import { explainSkill, Look, NO_PORTRAIT, showSkillOf } from '../shared/skillCell';
import { Exchange, type ExchangePlace, exchangePlace, exchangeSetting } from './exchange';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { SkillKind } from '../../heroes/skillOpenings';

type SkillRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_skill_item'>;

const ASK_CANCEL_TEXT = 110255;
const ASK_UNLOCK_TEXT = 110256;
const WAIT_TEXT = 110257;
/** Why a skill cannot be exchanged. A skill whose exchange is for sale shows the price instead. */
const REASON_TEXTS: Partial<Record<Exchange, TextId>> = {
  [Exchange.NEEDS_STAR]: 110259,
  [Exchange.NOT_LEARNED]: 110260,
  [Exchange.NOBODY]: 110261,
};
/** `type` of the request: ends an exchange. */
const CANCEL = 1;

/**
 * The list of a hero's skills that he can exchange with related heroes: each then uses the other's skill. Skills are
 * named by their index in the list, and both heroes exchange those with the same index. The player must buy the
 * exchange for some of them. After an exchange has ended, the skill must rest for some time. `exchangePlace` returns the
 * state of a skill.
 *
 * `drawSkills` lists the skills. The buttons of a skill call `onClickChange`, which starts an exchange, and
 * `onClickCancel`, which ends it.
 */
export class SkillExchanges {
  private hero: HeroDataClass | undefined;
  /** Indexes of the skills whose button is highlighted: those that can be exchanged, until the player has seen that. */
  private highlightedSkills: number[] = [];
  /** Seconds until a skill can be exchanged again, by its index. */
  private waitSeconds = new Map<number, number>();

  constructor(private readonly view: UiOf<'Hero3/HeroInfoUI_Fate'>) {
    view.getChild('lst_skill').setRenderer(this, this.onRenderSkill);
  }

  /** Lists the skills of a hero. Each day, those that he can exchange are highlighted until the player has seen them. */
  drawSkills(hero: HeroDataClass | undefined): void {
    this.hero = hero;
    const exchanges = hero?.uid ? hero.FSkId.map((_skill, index) => exchangePlace(hero, index)) : [];
    const restingSkills = [...exchanges.entries()].filter(([, { state }]) => state === Exchange.RESTING);
    this.waitSeconds = new Map(restingSkills.map(([index, { restSeconds }]) => [index, restSeconds]));

    const seenAt = Number(ComFunConfig.LoadLocalUserData(EXCHANGE_SEEN)) || 0;
    const wasSeenToday = seenAt > 0 && TimeUtil.isToday(seenAt);
    // Whether the hero can exchange a skill now, or the player can buy this option.
    const isExchangeOffered = (index: number) => {
      const { state } = exchanges[index];
      const canExchange = state === Exchange.FREE && HeroData.getCanChanged(hero!.id, index, hero!.potential);
      return canExchange || state === Exchange.FOR_SALE;
    };
    this.highlightedSkills = wasSeenToday ? [] : [...exchanges.keys()].filter(isExchangeOffered);
    this.view.getChild('lst_skill').numItems = exchanges.length;
  }

  /** Called when the list is visible: the highlighted skills no longer cause a red dot today. */
  markSeen(): void {
    if (!this.highlightedSkills.length) return;
    ComFunConfig.SaveLocalUserData(EXCHANGE_SEEN, String(Math.floor(TimeUtil.curStimeStamp)));
    GameEventManager.event(GameEventType.HERO_RED_POINT);
  }

  /** Draws one of the hero's skills, which he can exchange with another hero: each then uses the other's skill. */
  private onRenderSkill(index: number, row: SkillRow): void {
    const exchange = exchangePlace(this.hero!, index);
    const { state } = exchange;
    row.setPage('c_tab', state);
    this.showSkills(row, index, exchange);
    this.showObstacle(row, index, exchange);
    // The price that unlocks the exchange of the skill. Only visible in the state `FOR_SALE`.
    const price = exchangeSetting(Setting.EXCHANGE_PLACE_PRICES, index);
    const priceLabel = row.getChild('com_cost');
    priceLabel.title = ComFunConfig.frameValue(costCount(price));
    ComSlot.setComSlot(priceLabel.getChild('icon'), price, false).setOnClick(false);

    const startButton = row.getChild('btn_skill');
    startButton.setPage('c_ani', this.highlightedSkills.includes(index));
    press(startButton, this, () => this.onClickChange(index, exchange));
    const endButton = row.getChild('btn_skillchange');
    press(endButton, this, () => this.onClickCancel(index));
  }

  /**
   * Shows the skill that the hero uses now. During an exchange, `FSkId` has the skill of the other hero (`partner`). The
   * row then also shows the hero's own skill, which he has lent, and each skill has the portrait of the hero who uses it.
   */
  private showSkills(row: SkillRow, index: number, { state, partner }: ExchangePlace): void {
    const hero = this.hero!;
    const isExchanged = state === Exchange.EXCHANGED;
    const skill = hero.FSkId[index];
    const level = hero.FSkLv[index];
    const cell = row.getChild('btn_skillslot');
    showSkillOf(cell, isExchanged ? hero.id : NO_PORTRAIT, skill, level, lookOf(state, level));
    cell.getChild('comSlot').getChild('txt_mask').text = HeroData.getSkillMask(index, hero.id, SkillKind.BATTLE);
    explainSkill(cell, skill, level);
    if (!isExchanged) return;
    const lentCell = row.getChild('btn_skillslot2');
    const lentSkill = HeroData.getSkillID(hero.id, index);
    const lentLevel = HeroData.getHeroById(partner)?.FSkLv[index] ?? 0;
    showSkillOf(lentCell, partner, lentSkill, lentLevel);
    explainSkill(lentCell, lentSkill, lentLevel);
  }

  /** Says why a skill cannot be exchanged now, for example how long the hero must wait, or the star that he needs. */
  private showObstacle(row: SkillRow, index: number, { state, restSeconds }: ExchangePlace): void {
    const neededStar = exchangeSetting(Setting.EXCHANGE_STARS, index);
    const reason = row.getChild('text_star');
    reason.text =
      state === Exchange.RESTING
        ? waitText(restSeconds)
        : TemplateReader.getLanguageById(REASON_TEXTS[state] ?? 0, neededStar);
  }

  /** Starts an exchange of the skill, or leads to what unlocks it: a purchase or a higher star. */
  private onClickChange(index: number, { state, related: relatedHeroes }: ExchangePlace): void {
    const { id, potential } = this.hero!;
    if (state === Exchange.FREE)
      openPanel(PanelManageIdx.HERO_SKCHANGE, { idx: index, strHero: relatedHeroes.join(','), potential, heroId: id });
    else if (state === Exchange.FOR_SALE) {
      const price = costCount(exchangeSetting(Setting.EXCHANGE_PLACE_PRICES, index));
      ask(
        TemplateReader.getLanguageById(ASK_UNLOCK_TEXT, [price, index + 1]),
        Callback.of(this, this.confirmBuy, [price, index]),
      );
    } else if (state === Exchange.NEEDS_STAR || state === Exchange.NOT_LEARNED)
      GameEventManager.event(GameEventType.HERO_CAMP_GOTOPAGE, FunctionManageIdx.HERO_ASCEND_STAR);
  }

  private confirmBuy(price: number, index: number): void {
    if (CharData.getResValue(GameDataConfig.RESOURCE_ID_GOLD) < price)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_GOLD, demandNum: price });
    else HeroLogic.sendHeroOpen3sResonanceLocationReq(index + 1);
  }

  private onClickCancel(index: number): void {
    ask(
      TemplateReader.getLanguageById(ASK_CANCEL_TEXT, TemplateReader.getGameConfig(Setting.EXCHANGE_REST)),
      Callback.of(this, this.confirmCancel, [this.hero!.uid, index]),
    );
  }

  private confirmCancel(uid: number, index: number): void {
    HeroLogic.sendHeroResonanceReq(uid, 0, index + 1, CANCEL);
  }

  /**
   * Called once a second. Counts down the time until a skill can be exchanged again. Returns true if this time is over
   * for a skill: its row must then offer the exchange.
   */
  countDown(): boolean {
    for (const [index, secondsLeft] of this.waitSeconds) {
      if (secondsLeft <= 0) return true;
      const row = this.view.getChild('lst_skill').rowAt(index) as SkillRow | null;
      if (row) row.getChild('text_star').text = waitText(secondsLeft);
      this.waitSeconds.set(index, secondsLeft - 1);
    }
    return false;
  }
}

const waitText = (seconds: number): string =>
  TemplateReader.getLanguageById(WAIT_TEXT, TimeUtil.numberToTime1(seconds));

/** Look of a skill on the page of exchanges. A skill whose exchange the player must first buy is barred. */
function lookOf(state: Exchange, level: number): Look {
  if (state === Exchange.FOR_SALE || state === Exchange.NOT_LEARNED) return Look.barred;
  return level > 0 ? Look.learned : Look.locked;
}

function ask(content: string, okHandler: Callback): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, okHandler });
}
