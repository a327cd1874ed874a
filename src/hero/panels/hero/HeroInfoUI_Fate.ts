import { ComFunConfig } from '../../../core/ComFunConfig';
import { costCount } from '../../../core/costs';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { TimeUtil } from '../../../core/TimeUtil';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { EXCHANGE_SEEN } from '../../heroes/skillExchange';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { type Fate, fateOf, propLines, showCompanions, showOwnHero, skillDesc } from '../shared/fates';
import { press } from '../shared/press';
import { explainSkill, Look, NO_PORTRAIT, showSkillOf } from '../shared/skillCell';
import { Page } from '../../../ui/framework/Page';
import { Exchange, type ExchangePlace, exchangePlace, exchangeSetting } from './exchange';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { SkillKind } from '../../heroes/skillOpenings';

type FateRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_Fate_item'>;
type SkillRow = UiOf<'Hero3/HeroInfoUI_Fate.lst_skill_item'>;

const { API } = Proto;
const fataMaxLv = GameDataConfig.HERO_MAX_FATE_LENGTH;
const ASK_CANCEL_TEXT = 110255;
const ASK_UNLOCK_TEXT = 110256;
const WAIT_TEXT = 110257;
const REASON_TEXTS: Partial<Record<Exchange, TextId>> = {
  [Exchange.NEEDS_STAR]: 110259,
  [Exchange.FOR_SALE]: 110259,
  [Exchange.NOT_LEARNED]: 110260,
  [Exchange.NOBODY]: 110261,
};
/** `type` of the request: ends an exchange. */
const CANCEL = 1;

/** Pages of "c_tab". */
enum Tab {
  /** The list of bonds without tabs, until the player has unlocked exchanges of skills. */
  ONLY_FATES,
  FATES,
  EXCHANGES,
}

interface FateState {
  level: number;
  /** Silver that the next level costs. */
  price: number;
  isActive: boolean;
  canRise: boolean;
  hasSilver: boolean;
}

/** Bonds between heroes, and skills that related heroes exchange. */
export class HeroInfoUI_Fate extends Page<'Hero3/HeroInfoUI_Fate'> {
  private _heroAttributes: HeroDataClass | undefined;
  private _FateDataArr: Fate[] = [];
  /** Seconds until a skill can be exchanged again, by the position of the skill. */
  private readonly waitSeconds = new Map<number, number>();

  constructor() {
    super('Hero3/HeroInfoUI_Fate');
    const { view } = this;
    view.getChild('lst_Fate').setVirtual();
    view.getChild('lst_Fate').setRenderer(this, this.onFateRender);
    view.getChild('lst_skill').setRenderer(this, this.onRenderSkill);
    view.getChild('btn_skill1').onClick(this, this.onClickTab, [Tab.FATES]);
    view.getChild('btn_skill2').onClick(this, this.onClickTab, [Tab.EXCHANGES]);
  }

  private get tab(): Tab {
    return this.view.findController('c_tab')!.selectedIndex;
  }

  /** Shows the bonds of a hero, and the skills that he can exchange. Called again after each change. */
  setData(hero: HeroDataClass | undefined = this._heroAttributes): void {
    this._heroAttributes = hero;
    // Plays an effect over a skill when the player has bought its exchange.
    GameEventManager.onMsg(API.ProtoHero_HeroOpen3sResonanceLocationReq, this, this.eventUnlockLocation);
    const { view } = this;
    // The player must unlock exchanges before he sees tabs. The tab with the exchanges stays open if it was open.
    const hasUnlockedExchanges = FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_CHANGE_SK);
    if (!hasUnlockedExchanges) view.setPage('c_tab', Tab.ONLY_FATES);
    else if (this.tab !== Tab.EXCHANGES) view.setPage('c_tab', Tab.FATES);

    this._FateDataArr = splitList(hero?.heroYuan)
      .map(fateOf)
      .filter((fate) => !!fate);
    view.getChild('lst_Fate').numItems = this._FateDataArr.length;
    view.getChild('empty').visible = !this._FateDataArr.length && this.tab !== Tab.EXCHANGES;
    this.drawSkills();
    this.showTabRedDots();
    GameEventManager.event(GameEventType.HERO_IN_RED_DOT);
  }

  UpdataSilver(): void {
    this.view.getChild('lst_Fate').refreshVirtualList();
    this.showTabRedDots();
  }

  private showTabRedDots(): void {
    const { view, _heroAttributes: hero } = this;
    view.getChild('btn_skill1').showRedPoint(!!hero && HeroData.getFateHero(hero));
    view.getChild('btn_skill2').showRedPoint(!!hero && HeroData.getSkChangeRedp(hero));
  }

  onClickTab(tab: number): void {
    this.view.setPage('c_tab', tab);
    this.setData();
    guideDone();
  }

  // List of the hero's bonds

  /**
   * Draws a bond with its heroes, and what its current level gives. A bond that is not active shows its first level.
   */
  private onFateRender(index: number, row: FateRow): void {
    const fate = this._FateDataArr[index];
    const { id: heroId } = this._heroAttributes!;
    const state = getIsAcTive(fate);
    const shownLevelIndex = Math.max(state.level - 1, 0);
    const attributeLines = propLines(fate.props[shownLevelIndex]);
    const skillLine = skillDesc(fate.skills[shownLevelIndex]);
    row.getChild('com_xin').setPage('c_star', shownLevelIndex);
    row.setPage('c_full', state.level >= fataMaxLv);
    row.setPage('c_active', state.isActive);
    row.getChild('text_name').text = fate.name;
    showOwnHero(row.getChild('icon_hero'), heroId);
    showCompanions(row.getChild('lst_icon'), fate, heroId);
    row.getChild('text_attributes').title = [...attributeLines, skillLine].filter(Boolean).join('\n');
    this.showNextLevel(row, fate, state);
    press(row.getChild('btn_more'), this, () => this.openFateDetail(fate.id));
  }

  /** Shows the price of the next level and the button that raises the bond, or the star that the heroes still need. */
  private showNextLevel(row: FateRow, fate: Fate, { level, canRise, price, hasSilver }: FateState): void {
    const lacksHero = fate.heroes.some((id) => !HeroData.getHeroAttributes(id));
    const label = row.getChild('text_NNum');
    const icon = row.getChild('lod_ItemIcon');
    // "type:item:count"; undefined after the last level.
    const currency = fate.costs[level]?.split(':')[1] ?? GameDataConfig.RESOURCE_ID_SILVER;
    label.text = price ? ComFunConfig.frameColorCurrSilver(price) : '';
    icon.url = ResConfig.getUItemIconUrl(currency);
    const isShowCon = canRise || lacksHero;
    label.visible = icon.visible = isShowCon;
    const lacksOnlyStars = !canRise && !lacksHero && level < fataMaxLv;
    // A bond with 3 levels rises when its heroes have 3 stars.
    row.getChild('text_star').text = lacksOnlyStars ? TemplateReader.getLanguageById(Text.NEEDS_STAR, level) : '';
    const button = row.getChild('btn_chakan_ltx');
    button.enabled = canRise;
    button.showRedPoint(canRise && hasSilver);
    press(button, this, () => this.ShowFateUi(fate));
  }

  private openFateDetail(fateID: number): void {
    openPanel(PanelManageIdx.HERO_FATE_DETAIL, { fateID, heroId: this._heroAttributes!.id });
  }

  /**
   * Activates or raises a bond. Without enough silver, shows the player where he gets it. The request keeps the old and
   * new values for the window that shows the result.
   */
  private ShowFateUi(fate: Fate): void {
    const { level, canRise, price, hasSilver } = getIsAcTive(fate);
    if (!canRise) return;
    if (!hasSilver) {
      HeroData.getMoneyFrom(price);
      return;
    }
    const { id, lv } = this._heroAttributes!;
    const highestLevel = fate.props.length;
    HeroLogic.sendHeroUpFate(fate.id, {
      id,
      lv,
      name: fate.name,
      star: level,
      maxLv: highestLevel,
      ...valuesOfUpgrade(fate, level),
    });
  }

  // Skills that the hero exchanges with others

  /**
   * Lists the hero's skills. Skills that he can exchange are highlighted until the player has seen that, once a day.
   */
  private drawSkills(): void {
    // The rows of the list add the skills that must wait for their next exchange.
    this.waitSeconds.clear();
    const hero = this._heroAttributes;
    const skillCount = hero?.uid ? hero.FSkId.length : 0;
    this.highlightedSkills = [...Array(skillCount).keys()].filter((index) => this.isWorthHighlighting(index));
    this.view.getChild('lst_skill').numItems = skillCount;
    const areSkillsVisible = this.tab === Tab.EXCHANGES;
    if (!areSkillsVisible || !this.highlightedSkills.length) return;
    ComFunConfig.SaveLocalUserData(EXCHANGE_SEEN, String(Math.floor(TimeUtil.curStimeStamp)));
    GameEventManager.event(GameEventType.HERO_RED_POINT);
  }

  /** Positions of the skills whose button is highlighted. */
  private highlightedSkills: number[] = [];

  /** Whether the hero can exchange the skill now or the player can buy this option, and has not seen that today. */
  private isWorthHighlighting(index: number): boolean {
    const seenAt = Number(ComFunConfig.LoadLocalUserData(EXCHANGE_SEEN)) || 0;
    const wasSeenToday = seenAt > 0 && TimeUtil.isToday(seenAt);
    if (wasSeenToday) return false;
    const hero = this._heroAttributes!;
    const { state } = exchangePlace(hero, index);
    const canExchange = state === Exchange.FREE && HeroData.getCanChanged(hero.id, index, hero.potential);
    return canExchange || state === Exchange.FOR_SALE;
  }

  /** Draws one of the hero's skills, which he can exchange with another hero: each then uses the other's skill. */
  private onRenderSkill(index: number, row: SkillRow): void {
    const exchange = exchangePlace(this._heroAttributes!, index);
    const { state, partner } = exchange;
    row.setPage('c_tab', state);
    this.showUsedSkill(row, index, state);
    if (state === Exchange.EXCHANGED) this.showLentSkill(row, index, partner);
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

  /** Says why a skill cannot be exchanged now, for example how long the hero must wait, or the star that he needs. */
  private showObstacle(row: SkillRow, index: number, { state, restSeconds }: ExchangePlace): void {
    const neededStar = exchangeSetting(Setting.EXCHANGE_STARS, index);
    const reason = row.getChild('text_star');
    if (state !== Exchange.RESTING) {
      reason.text = TemplateReader.getLanguageById(REASON_TEXTS[state] ?? 0, neededStar);
      return;
    }
    reason.text = TemplateReader.getLanguageById(WAIT_TEXT, TimeUtil.numberToTime1(restSeconds));
    // `cutDown` counts the time down.
    this.waitSeconds.set(index, restSeconds);
  }

  /** Shows the skill that the hero uses now. During an exchange, his list `FSkId` has that of the other hero. */
  private showUsedSkill(row: SkillRow, index: number, state: Exchange): void {
    const hero = this._heroAttributes!;
    const skill = hero.FSkId[index];
    const level = hero.FSkLv[index];
    const cell = row.getChild('btn_skillslot');
    // The row then has two skills, each with the portrait of the hero who uses it.
    const portrait = state === Exchange.EXCHANGED ? hero.id : NO_PORTRAIT;
    showSkillOf(cell, portrait, skill, level, lookOf(state, level));
    const unlockText = HeroData.getSkillMask(index, hero.id, SkillKind.BATTLE);
    cell.getChild('comSlot').getChild('txt_mask').text = unlockText;
    explainSkill(cell, skill, level);
  }

  /** Shows the hero's own skill, which the hero `partner` uses during the exchange. */
  private showLentSkill(row: SkillRow, index: number, partner: number): void {
    const cell = row.getChild('btn_skillslot2');
    const lentSkill = HeroData.getSkillID(this._heroAttributes!.id, index);
    const level = HeroData.getHeroById(partner)?.FSkLv[index] ?? 0;
    showSkillOf(cell, partner, lentSkill, level);
    explainSkill(cell, lentSkill, level);
  }

  /** Starts an exchange of the skill, or leads to what unlocks it: a purchase or a higher star. */
  private onClickChange(index: number, { state, related: relatedHeroes }: ExchangePlace): void {
    const { id, potential } = this._heroAttributes!;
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
      Callback.of(this, this.confirmCancel, [this._heroAttributes!.uid, index]),
    );
  }

  private confirmCancel(uid: number, index: number): void {
    HeroLogic.sendHeroResonanceReq(uid, 0, index + 1, CANCEL);
  }

  /** Called once a second while the page is shown. Counts down the time until a skill can be exchanged again. */
  cutDown(): void {
    for (const [index, secondsLeft] of this.waitSeconds) {
      if (secondsLeft <= 0) {
        this.setData();
        return;
      }
      this.waitSeconds.set(index, secondsLeft - 1);
      const row = this.view.getChild('lst_skill').rowAt(index) as SkillRow | null;
      if (row)
        row.getChild('text_star').text = TemplateReader.getLanguageById(WAIT_TEXT, TimeUtil.numberToTime1(secondsLeft));
    }
  }

  private eventUnlockLocation({ skillIndex }: { skillIndex: number }): void {
    (this.view.getChild('lst_skill').rowAt(skillIndex - 1) as SkillRow | null)?.getTransition('ani_unlock').play();
  }
}

/** Look of a skill on the page of exchanges. A skill whose exchange the player must first buy is barred. */
function lookOf(state: Exchange, level: number): Look {
  if (state === Exchange.FOR_SALE || state === Exchange.NOT_LEARNED) return Look.barred;
  return level > 0 ? Look.learned : Look.locked;
}

function ask(content: string, okHandler: Callback): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, okHandler });
}

/**
 * Level and price of a bond, and whether the player can raise it. He needs all heroes of the bond, each with at least
 * as many stars as the bond has levels.
 */
function getIsAcTive(fate: Fate): FateState {
  const level = HeroData.getHeroFateLv(fate.id);
  const heroes = fate.heroes.map((id) => HeroData.getHeroAttributes(id));
  const ownsAllHeroes = heroes.every((hero) => !!hero);
  const hasNextLevel = level < fataMaxLv && !!fate.costs[level];
  const price = costCount(fate.costs[level]);
  return {
    level,
    price,
    isActive: ownsAllHeroes && level > 0,
    canRise: ownsAllHeroes && hasNextLevel && heroes.every((hero) => hero!.star >= level),
    hasSilver: CharData.silver >= price,
  };
}

/**
 * Attributes and skill of a bond before and after it rises from `level`. An activation, from level 0, has only the
 * values of the first level, as the old ones.
 */
function valuesOfUpgrade({ props, skills }: Fate, level: number) {
  if (level === 0) return { lastProp: props[0], lastskillId: skills[0] ?? 0 };
  return {
    lastProp: props[level - 1],
    lastskillId: skills[level - 1] ?? 0,
    newProp: props[level],
    newskillId: skills[level] ?? 0,
  };
}
