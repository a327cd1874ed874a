import { FIRST_SS_SLOT, firstEmptySlot, getWishHeroNumber, isChanged, newDraft, sendWishes } from './wishes';
import { getWishKaku } from './wishCandidates';
import { isOptionalHero } from './optionalHeroes';
import { PubData } from './PubData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { MessageBoxID } from '../core/MessageBoxID';
import { heroName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { SSS_SLOT } from './savedWishes';
import { isTroopPool, POOL_KINDS } from './poolRules';
import { WishTabs } from './WishTabs';
import { choiceText, choosePermanently, isLocked, mustChoose } from './permanentChoices';
import type { PubWishParam } from './PubParams';
import { PubTab } from './PubTab';
import { Added, addWish, applyLineUp, type Draft, type Grade } from './wishRules';
import { showUnit, showWishPlace, SlotStyle } from './wishSlots';
import { MessageBoxKind } from '../core/MessageBoxKind';

/** Titles of the tabs with the candidates of each grade. */
const HERO_TABS: Partial<Record<Grade, TextId>> = { s: 702240, ss: 702241, sss: 713045 };
const TROOP_TABS: Record<Grade, TextId> = {
  a: Text.A_TROOPS,
  s: Text.S_TROOPS,
  ss: Text.SS_TROOPS,
  sss: Text.SSS_TROOPS,
};
const CHOOSE_HERO_TEXT = 702235;
const CHOOSE_TROOPS_TEXT = 713058;
const CAME_TRUE_TEXT = 702234;
const ALL_STARS_TEXT = 702251;
const APPLIED_TEXT = 702248;
const NOTHING_CHANGES_TEXT = 702249;
/** `type` of the window with recommended line-ups that passes the heroes to `handler`. */
const FOR_WISHES = 1;

/** Pages of the controller `c_title`. */
enum CandidateList {
  FILLED,
  EMPTY,
}

/**
 * Window where the player selects the heroes or troop types that he wishes to draw from a pool. It shows a slot for
 * each wish, and the candidates of the grade whose tab is open. A tap on a candidate changes a draft of the wishes,
 * which is sent when the player confirms.
 *
 * In the senior pool, he also chooses some heroes for good (`permanentChoices`).
 */
export class PubWish extends QF_Window<'Pub/Com_wish'> {
  static readonly BOX_TYPE_A: Grade = 'a';
  static readonly BOX_TYPE_S: Grade = 's';
  static readonly BOX_TYPE_SS: Grade = 'ss';
  static readonly BOX_TYPE_SSS: Grade = 'sss';
  private m_param!: PubWishParam;
  private tabs!: WishTabs;
  /** Grade whose candidates were listed last. The list scrolls to the top when the grade changes. */
  private listedGrade: Grade = 's';
  /** The wishes as the player has changed them, which are not sent yet. */
  private draft!: Draft;
  /**
   * Whether the tab for the next empty slot opens after each selection. This guides the player until he has closed the
   * window for the first time.
   */
  private m_isAutoTab = false;

  constructor() {
    super('Pub/Com_wish');
    const { view } = this;
    view.getChild('Btn_Cancel').onClick(this, this.closeInterface);
    view.getChild('Btn_Confirm').onClick(this, () => this.onClickOK({ asksForMissing: true }));
    view.getChild('btn_nice').onClick(this, this.onClickNice);
    const tabList = view.getChild('lst_tab');
    tabList.setRenderer(this, this.drawTab);
    tabList.on('clickitem', this, () => this.openTab(this.tabs.m_aryBoxType[tabList.selectedIndex]?.grade));
    view.getChild('list_wish').setRenderer(this, this.drawSlot);
    const candidateList = view.getChild('list_hero');
    candidateList.setVirtual();
    candidateList.setRenderer(this, this.drawCandidate);
  }

  private get tab(): PubTab {
    return this.m_param.tab;
  }

  /** Opens with the saved wishes for the pool `record.tab`. */
  override onDisplay(record: PubWishParam): boolean {
    super.onDisplay(record);
    this.m_param = record;
    const { view, tab } = this;
    view.setPage('c_army', isTroopPool(tab));
    view.setPage('c_type', tab === PubTab.God);
    const hasClosedWindowOnce = !!GameLocalStorage.getJSON(SysGameConfig.GAME_STORAGE_FIRST_WISH)?.[tab];
    // Each selection opens the tab for the next empty slot until the player has closed the window once.
    this.m_isAutoTab = !hasClosedWindowOnce;
    this.tabs = new WishTabs(tab, record.strBoxType);
    this.draft = newDraft(tab);
    this.update();
    GameEventManager.on(GameEventType.PUB_OPTIONAL_HERO_UPDATE, this, this.eventPubOptionalHeroUpdate);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroSetWishReq, this, this.wishesSaved);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Opens the recommended line-ups over this window if the record asks for them. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (!this.m_param.isShowLineup) return;
    this.m_param.isShowLineup = false;
    this.onClickNice();
  }

  override onHide(): void {
    super.onHide();
    if (!this.m_isAutoTab) return;
    const key = SysGameConfig.GAME_STORAGE_FIRST_WISH;
    const closedPools = GameLocalStorage.getJSON<Record<string, boolean>>(key);
    GameLocalStorage.setJSON(key, { ...closedPools, [this.tab]: true });
  }

  // Drawing the tabs, slots and candidates

  /** Updates the tabs, the wishes and the candidates. `opensNextTab` opens the tab for the next empty slot. */
  private update({ opensNextTab = false } = {}): void {
    const { view, tab, tabs } = this;
    if (opensNextTab) this.autoSwitchTab();
    const tabList = view.getChild('lst_tab');
    tabList.numItems = tabs.m_aryBoxType.length;
    tabList.selectedIndex = tabs.openIndex;
    view.getChild('list_wish').numItems = getWishHeroNumber(tab);
    const candidateList = view.getChild('list_hero');
    candidateList.numItems = tabs.candidates.length;
    // The candidates of another grade are listed from the top.
    if (this.listedGrade !== tabs.m_strBoxType) candidateList.scrollPane?.scrollTop();
    this.listedGrade = tabs.m_strBoxType;
    view.setPage('c_title', tabs.candidates.length ? CandidateList.FILLED : CandidateList.EMPTY);
    view.getChild('text_sss').text = choiceText(tab);
  }

  private drawTab(index: number, item: UiButton): void {
    const { grade } = this.tabs.m_aryBoxType[index];
    item.title = TemplateReader.getLanguageById((isTroopPool(this.tab) ? TROOP_TABS : HERO_TABS)[grade]!);
  }

  private drawSlot(index: number, item: UiOf<'Pub/Com_wish.list_wish_item'>): void {
    showWishPlace(item, this.tab, index, this.draft.m_aryWishHero);
    item.offAll(this);
    item.onSwitch(this, () => this.onClickWithItem(index));
  }

  /** Draws a hero or troop type that the player can select as a wish. */
  private drawCandidate(index: number, item: UiOf<'Pub/Com_wish.list_hero_item'>): void {
    const id = this.tabs.candidates[index];
    const slot = item.getChild('btn_hero');
    showUnit(slot, this.tab, id);
    slot.setPage('nameShow', true);
    slot.setPage('c_select', this.draft.m_aryWishHero.includes(id));
    slot.setPage('c_style', isLocked(this.tab, id) ? SlotStyle.LOCKED : SlotStyle.PLAIN);
    item.offAll(this);
    item.onSwitch(this, () => this.onClickHeroItem(id));
  }

  // Selecting and sending wishes

  private openTab(grade: Grade | undefined): void {
    if (!grade || grade === this.tabs.m_strBoxType) return;
    this.tabs.m_strBoxType = grade;
    this.draft.m_selectSSIdx = FIRST_SS_SLOT;
    this.update();
  }

  private autoSwitchTab(): void {
    const slot = firstEmptySlot(this.tab, this.draft);
    if (slot >= 0) this.tabs.openFor(slot);
  }

  /**
   * Called when the player taps a slot: removes its wish or, if it is empty, asks him to select one in the open tab.
   */
  private onClickWithItem(slot: number): void {
    const { m_aryWishHero: wishes, states } = this.draft;
    const isClosed = slot >= wishes.length;
    const isFulfilled = !!states[slot];
    if (isClosed || isFulfilled) {
      prompt(isClosed ? Text.WISH_NOT_OPEN : CAME_TRUE_TEXT);
      return;
    }
    // The only slot of the gods' pool accepts both grades: keep the open tab.
    if (this.tab !== PubTab.God) this.tabs.openFor(slot);
    if (wishes[slot]) wishes[slot] = 0;
    else prompt(this.selectText);
    this.update();
  }

  /** Text that asks the player to select a hero or troop type. */
  private get selectText(): TextId {
    return isTroopPool(this.tab) ? CHOOSE_TROOPS_TEXT : CHOOSE_HERO_TEXT;
  }

  /**
   * Called when the player taps a candidate: adds it to his wishes, or removes it. While he has a permanent choice to
   * make, a tap on a hero who can be chosen makes this choice instead.
   */
  private onClickHeroItem(id: number): void {
    // A padlock on the hero's picture already says that he cannot be selected.
    if (isLocked(this.tab, id)) return;
    const isPermanentCandidate = isOptionalHero(id);
    const wishedSlot = this.draft.m_aryWishHero.indexOf(id);
    if (isPermanentCandidate && mustChoose(this.tab)) choosePermanently(id);
    else if (wishedSlot >= 0) this.removeWish(wishedSlot);
    else if (this.hasAllStars(id)) this.confirmWish(id);
    else this.onAddHero(id);
  }

  private hasAllStars(id: number): boolean {
    const star = isTroopPool(this.tab) ? 0 : (HeroData.getHeroById(id)?.star ?? 0);
    return star >= SysGameConfig.HERO_MAX_STAR_LEVEL;
  }

  /** Asks whether the player really wishes for a hero who already has all stars. */
  private confirmWish(id: number): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.PUB_WISH_MAX_STAR_CLICK,
      content: TemplateReader.getLanguageById(ALL_STARS_TEXT, [heroName(id)]),
      okHandler: Callback.of(this, this.onAddHero, [id]),
    });
  }

  /** Removes a wish, unless it is fulfilled. */
  private removeWish(slot: number): void {
    const { draft } = this;
    const isFulfilled = !!draft.states[slot];
    if (isFulfilled) {
      prompt(CAME_TRUE_TEXT);
      return;
    }
    draft.m_aryWishHero[slot] = 0;
    // `addWish` must know the slot that was changed last.
    draft.m_selectSSIdx = slot;
    this.update();
  }

  private onAddHero(id: number): void {
    const result = addWish(this.draft, this.tab, this.tabs.m_strBoxType, id);
    if (result !== Added.Done) prompt(result === Added.Closed ? Text.WISH_NOT_OPEN : CAME_TRUE_TEXT);
    else this.update({ opensNextTab: this.m_isAutoTab });
  }

  /**
   * Saves the wishes if all open slots are filled. Otherwise opens the tab for the first empty slot; with
   * `asksForMissing`, a message also asks for a wish.
   */
  private onClickOK({ asksForMissing }: { asksForMissing: boolean }): void {
    const slot = firstEmptySlot(this.tab, this.draft);
    const areAllFilled = slot < 0;
    if (areAllFilled) {
      this.saveAndClose();
      return;
    }
    if (asksForMissing) prompt(this.selectText);
    this.tabs.openFor(slot);
    this.update();
  }

  /** Sends changed wishes and closes the window. While the player has a permanent choice to make, it stays open. */
  private saveAndClose(): void {
    const mustSend = isChanged(this.tab, this.draft);
    if (mustSend) sendWishes(this.tab, this.draft);
    if (mustChoose(this.tab)) {
      prompt(choiceText(this.tab));
      this.openTab(PubWish.BOX_TYPE_SSS);
      return;
    }
    // `wishesSaved` closes the window when the server has saved a change.
    if (!mustSend) this.closeInterface();
  }

  /**
   * Called when the server has saved wishes. Closes the window only if it still shows the saved wishes, because the
   * player may have changed them or opened another pool since the request.
   */
  private wishesSaved({ type }: Reply<'ProtoHero_HeroSetWishReq'>): void {
    const areShownWishesSaved = type === POOL_KINDS[this.tab] && !isChanged(this.tab, this.draft);
    if (areShownWishesSaved && !mustChoose(this.tab)) this.closeInterface();
  }

  // Wishes from a recommended line-up

  /** Opens the recommended line-ups. The player can take one over as his wishes. */
  private onClickNice(): void {
    openPanel(PanelManageIdx.HERO_TEAM_LINE_UP, {
      type: FOR_WISHES,
      handler: Callback.of(this, this.onClickNiceCallback),
    });
  }

  /** Receives the heroes of the line-up that the player has selected: those of grade S, and those of higher grades. */
  private onClickNiceCallback(heroesOfS: number[], higherHeroes: number[]): void {
    prompt(APPLIED_TEXT);
    const candidates = getWishKaku(this.tab) ?? new Map<number, number[]>();
    const couldChange = applyLineUp(this.draft, heroesOfS, higherHeroes, candidates);
    this.update();
    if (!couldChange) prompt(NOTHING_CHANGES_TEXT);
    this.onClickOK({ asksForMissing: false });
  }

  /** Updates the candidates after a permanent choice. The first hero chosen also becomes the wish in the SSS slot. */
  private eventPubOptionalHeroUpdate(): void {
    if (this.tab !== PubTab.Senior) return;
    this.tabs.readCandidates();
    const { m_aryOptionalHero: chosenHeroes } = PubData.current;
    const { m_aryWishHero: wishes, states } = this.draft;
    const canChangeSssWish = wishes.length > SSS_SLOT && !states[SSS_SLOT];
    if (chosenHeroes.length === 1 && canChangeSssWish) wishes[SSS_SLOT] = chosenHeroes[0];
    this.update();
  }
}
