import { GameDataConfig } from '../core/GameDataConfig';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { refreshQuestion } from '../ui/widgets/refreshQuestion';
import { hasGold } from './hasGold';
import { InnLogic } from './InnLogic';
import { MOST_LOCKS } from './innRules';
import { UnitGrade } from './poolRules';

const { RESOURCE_ID_GOLD } = GameDataConfig;
const MAY_LEAVE_TEXT = 702205;
const STRONG_POTENTIAL = UnitGrade.SS;
const SECONDS_BETWEEN_CARDS = 0.25;
const ONCE = 1;
/** Value of the setting `MOST_REFRESHES` without a limit. */
const UNLIMITED = -1;
/** Children of the page with the heroes at the inn. */
export const HERO_PLACES = ['com_hero_0', 'com_hero_1', 'com_hero_2'] as const;

const heroRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HERO, id);

/**
 * The part of the inn's page that replaces the visiting heroes by others: the button with its price, the question
 * before a strong hero leaves, and the animation with the new heroes.
 */
export class InnRefresh {
  /** Number of heroes that the animation shows. */
  private m_nValue = 0;

  constructor(private readonly view: UiOf<'Pub/PubInn'>) {
    view.getChild('btn_refresh').onClick(this, this.onClickRefresh);
  }

  /** Shows the number of free refreshes or, if none is left, the price of a refresh. */
  showRefreshPrice(): void {
    const { leftRefreshTimes: freeRefreshes } = InnLogic.innData;
    const freeText = this.view.getChild('text_free_refresh_num');
    freeText.text = TemplateReader.getLanguageById(Text.FREE_LEFT, [freeRefreshes]);
    freeText.visible = freeRefreshes > 0;
    const price = this.view.getChild('btn_refresh_need_res');
    price.visible = !freeText.visible;
    price.icon = ResConfig.getUItemIconUrl(RESOURCE_ID_GOLD);
    price.title = String(InnLogic.getInnRefreshNeedGold());
  }

  /** Replaces the heroes who are not locked. If a strong one would leave whom the player can still lock, asks first. */
  onClickRefresh(): void {
    const { innData } = InnLogic;
    const heroes = innData.innHero
      .map((hero, place) => ({ row: heroRow(hero), isLocked: innData.isLocked(place) }))
      .filter(({ row }) => row);
    const canLockAnother = heroes.filter(({ isLocked }) => isLocked).length < MOST_LOCKS;
    const losesStrongHero = heroes.some(({ row, isLocked }) => !isLocked && row!.potential >= STRONG_POTENTIAL);
    const asksFirst = losesStrongHero && canLockAnother;
    if (!asksFirst) {
      this.onMessageRefresh();
      return;
    }
    const price = innData.leftRefreshTimes > 0 ? 0 : InnLogic.getInnRefreshNeedGold();
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.INN_REFRESH,
      price,
      content: refreshQuestion(MAY_LEAVE_TEXT, price),
      okHandler: Callback.of(this, this.onMessageRefresh),
    });
  }

  /** Requests other heroes, unless the player lacks gold or has used up his refreshes. */
  onMessageRefresh(): void {
    const { leftRefreshTimes: freeRefreshesLeft, refreshTimes: paidRefreshes } = InnLogic.innData;
    const isPaid = freeRefreshesLeft <= 0;
    const price = InnLogic.getInnRefreshNeedGold();
    const limit = numberSetting(Setting.MOST_REFRESHES);
    const isLimitReached = limit !== UNLIMITED && paidRefreshes >= limit;
    if (isPaid && !hasGold(price)) return;
    if (isPaid && isLimitReached) prompt(Text.NO_REFRESHES_LEFT);
    else if (InnLogic.sendHeroRefreshInnHeroReq()) this.view.getChild('btn_refresh').enabled = false;
  }

  /**
   * Plays the refresh animation for each hero that is not locked, one after the other. The refresh button is disabled
   * until the last one has appeared.
   */
  eventRefeshAni(): void {
    const { view } = this;
    const newPlaces = HERO_PLACES.filter((_name, place) => !InnLogic.innData.isLocked(place));
    // `heroAppeared` compares the number of each new hero with this one.
    this.m_nValue = newPlaces.length;
    if (!newPlaces.length) {
      this.showHeroesAgain();
      return;
    }
    view.getChild('btn_refresh').enabled = false;
    for (const [n, name] of newPlaces.entries()) {
      const place = view.getChild(name);
      // The transition makes the card visible again.
      place.getChild('com_hero').alpha = 0;
      const whenShown = Callback.of(this, this.heroAppeared, [n + 1]);
      place.getTransition('ni_shuaxin').play(whenShown, ONCE, n * SECONDS_BETWEEN_CARDS);
    }
  }

  /** Called for the first new hero, the second one and so on. The last one enables the refresh button again. */
  heroAppeared(number: number): void {
    const isLast = number === this.m_nValue;
    if (isLast) this.view.getChild('btn_refresh').enabled = true;
  }

  /** Stops the refresh animation, shows all heroes and enables the refresh button. */
  showHeroesAgain(): void {
    for (const name of HERO_PLACES) {
      const place = this.view.getChild(name);
      place.getTransition('ni_shuaxin').stop();
      place.getChild('com_hero').alpha = 1;
    }
    this.view.getChild('btn_refresh').enabled = true;
  }
}
