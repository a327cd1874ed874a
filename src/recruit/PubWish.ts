import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { MessageBoxID } from '../core/MessageBoxID';
import { heroName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { BOX_OF_SLOT, Choice, BoxId } from './wishBoxes';
import { emptySlot, wishText, SSS_SLOT } from './savedWishes';
import { isTroopPool, POOL_KINDS } from './poolRules';
import { PubLogic } from './PubLogic';
import type { PubWishParam } from './PubParams';
import { PubTab } from './PubTab';
import { Added, addWish, applyLineUp, type Box, BOXES, type Draft, type Grade } from './wishRules';
import { showUnit, showWishSlot, SlotStyle } from './wishSlots';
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
const CHOICE_WAITS_TEXT = 110302;
const NEXT_CHOICE_TEXT = 110303;
const CHOICE_IS_FINAL_TEXT = 110282;
const ALREADY_CHOSEN_TEXT = 110304;
const OPENS_IN_TEXT = 713040;
const ALL_STARS_TEXT = 702251;
const APPLIED_TEXT = 702248;
const NOTHING_CHANGES_TEXT = 702249;
/** `type` of the window with recommended line-ups that passes the heroes to `handler`. */
const FOR_WISHES = 1;
/** `m_selectSSIdx` after the window or another tab has opened. */
const FIRST_SS_SLOT = 1;
/** Quality whose colour the grade A has. Higher grades have the next colours. */
const QUALITY_OF_A = 4;

/** Pages of the controller `c_title`. */
enum CandidateList {
  FILLED,
  EMPTY,
}

/** Says how many more draws open a slot for wishes. Only the senior pool has closed slots. */
function closedSlotText(slot: number): string {
  const drawsMade = PubLogic.inst.m_data.getRecruitTotalValue(PubTab.Senior);
  return TemplateReader.getLanguageById(OPENS_IN_TEXT, [PubLogic.getOpenWishPosRecruitNumber(slot) - drawsMade]);
}

/**
 * Window where the player selects the heroes or troop types that he wishes to draw from a pool. The selection is sent
 * when he confirms.
 */
export class PubWish extends QF_Window<'Pub/Com_wish'> {
  static readonly BOX_TYPE_A: Grade = 'a';
  static readonly BOX_TYPE_S: Grade = 's';
  static readonly BOX_TYPE_SS: Grade = 'ss';
  static readonly BOX_TYPE_SSS: Grade = 'sss';
  private m_param!: PubWishParam;
  /** The tabs: one for each grade with candidates. */
  private m_aryBoxType: Box[] = [];
  /** Candidates for wishes, by the id of their box. */
  private boxes = new Map<number, number[]>();
  /** Grade whose tab is open. */
  private m_strBoxType: Grade = 's';
  /** Grade whose candidates were listed last. The list scrolls to the top when the grade changes. */
  private listedGrade: Grade = 's';
  /** The wishes as the player has changed them, which are not sent yet. */
  private draft: Draft = { m_aryWishHero: [], states: [], m_selectSSIdx: FIRST_SS_SLOT };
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
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, () => this.openTab(this.m_aryBoxType[tabs.selectedIndex]?.grade));
    view.getChild('list_wish').setRenderer(this, this.drawSlot);
    const candidateList = view.getChild('list_hero');
    candidateList.setVirtual();
    candidateList.setRenderer(this, this.drawCandidate);
  }

  private get tab(): PubTab {
    return this.m_param.tab;
  }

  /** Candidates of the grade whose tab is open. */
  private get candidates(): number[] {
    const openBox = this.m_aryBoxType.find(({ grade }) => grade === this.m_strBoxType);
    return (openBox && this.boxes.get(openBox.id)) ?? [];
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
    this.readBoxes();
    this.selectFirstTab(record.strBoxType);
    this.draft = {
      m_aryWishHero: PubLogic.inst.getWishHero(tab),
      states: PubLogic.inst.getWishHeroStates(tab),
      m_selectSSIdx: FIRST_SS_SLOT,
    };
    this.update();
    GameEventManager.on(GameEventType.PUB_OPTIONAL_HERO_UPDATE, this, this.eventPubOptionalHeroUpdate);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroSetWishReq, this, this.wishesSaved);
    return true;
  }

  /** Lists a tab for each grade of the pool, and selects that of the wanted grade if there is one. */
  private selectFirstTab(wantedGrade: string): void {
    const hasTab = ({ id, always }: Box) => always || !!this.boxes.get(id)?.length;
    this.m_aryBoxType = (BOXES[this.tab] ?? []).filter(hasTab);
    const wantedTab = this.m_aryBoxType.find(({ grade }) => grade === wantedGrade);
    const selectedTab = wantedTab ?? this.m_aryBoxType[0];
    this.m_strBoxType = selectedTab?.grade ?? PubWish.BOX_TYPE_S;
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

  /**
   * Reads the candidates of each grade. Some SSS heroes are locked: they join the senior pool only if the player
   * chooses them for good, which he can do at some recruit levels. While he has such a choice to make, only heroes whom
   * he has not chosen yet are listed.
   */
  private readBoxes(): void {
    const listedHeroes = this.mustChoosePermanently ? Choice.NOT_CHOSEN_YET : Choice.ALL;
    this.boxes = PubLogic.getWishKaku(this.tab, listedHeroes) ?? new Map<number, number[]>();
    if (this.tab !== PubTab.Senior) return;
    const sssHeroes = this.boxes.get(BoxId.SENIOR_SSS) ?? [];
    this.boxes.set(BoxId.SENIOR_SSS, lockedLast(sssHeroes));
  }

  /** Number of heroes that the player can still choose permanently for the senior pool. */
  private get choicesLeft(): number {
    return this.tab === PubTab.Senior ? PubLogic.getOptionalValue() - PubLogic.inst.m_data.m_aryOptionalHero.length : 0;
  }

  /** Whether the player has yet to choose a hero who joins the senior pool permanently. */
  private get mustChoosePermanently(): boolean {
    return this.choicesLeft > 0;
  }

  /** Whether a hero can only join the senior pool by a permanent choice, and the player has none to make now. */
  private isLocked(id: number): boolean {
    return this.tab === PubTab.Senior && !this.mustChoosePermanently && PubLogic.isOptionalLock(id);
  }

  // Drawing the tabs, slots and candidates

  /** Updates the tabs, the wishes and the candidates. `opensNextTab` opens the tab for the next empty slot. */
  private update({ opensNextTab = false } = {}): void {
    const { view, tab } = this;
    if (opensNextTab) this.autoSwitchTab();
    const tabs = view.getChild('lst_tab');
    tabs.numItems = this.m_aryBoxType.length;
    tabs.selectedIndex = this.m_aryBoxType.findIndex(({ grade }) => grade === this.m_strBoxType);
    view.getChild('list_wish').numItems = PubLogic.inst.getWishHeroNumber(tab);
    const candidateList = view.getChild('list_hero');
    candidateList.numItems = this.candidates.length;
    if (this.listedGrade !== this.m_strBoxType) candidateList.scrollPane?.scrollTop();
    this.listedGrade = this.m_strBoxType;
    view.setPage('c_title', this.candidates.length ? CandidateList.FILLED : CandidateList.EMPTY);
    view.getChild('text_sss').text = this.choiceText;
  }

  /** Text about permanent choices: how many the player can make now, or the recruit level that allows the next one. */
  private get choiceText(): string {
    const { m_aryOptionalHero: chosenHeroes, m_aryOptionalLv: choiceLevels } = PubLogic.inst.m_data;
    const hasFurtherChoices = this.tab === PubTab.Senior && chosenHeroes.length < choiceLevels.length;
    if (!hasFurtherChoices) return '';
    if (this.mustChoosePermanently) return TemplateReader.getLanguageById(CHOICE_WAITS_TEXT, [this.choicesLeft]);
    return TemplateReader.getLanguageById(NEXT_CHOICE_TEXT, [choiceLevels[chosenHeroes.length]]);
  }

  private drawTab(index: number, item: UiButton): void {
    const { grade } = this.m_aryBoxType[index];
    item.title = TemplateReader.getLanguageById((isTroopPool(this.tab) ? TROOP_TABS : HERO_TABS)[grade]!);
  }

  /** Draws a wish. A closed slot says how many more draws open it. In troop pools, each slot shows its grade. */
  private drawSlot(index: number, item: UiOf<'Pub/Com_wish.list_wish_item'>): void {
    const { tab, draft } = this;
    showWishSlot(item.getChild('btn_hero'), tab, index, draft.m_aryWishHero[index] ?? 0);
    const isClosed = index >= draft.m_aryWishHero.length;
    item.getChild('text_tips').text = isClosed ? closedSlotText(index) : '';
    this.showGrade(index, item);
    item.offAll(this);
    item.onSwitch(this, () => this.onClickWithItem(index));
  }

  /** In troop pools, shows the grade for which a slot is, in the colour of the grade. */
  private showGrade(slot: number, item: UiOf<'Pub/Com_wish.list_wish_item'>): void {
    const { tab } = this;
    const gradeText = item.getChild('text_grade');
    const troopBox = isTroopPool(tab) ? BOXES[tab]?.[slot] : undefined;
    gradeText.text = troopBox?.grade.toUpperCase() ?? '';
    // Each slot is for the next higher grade. The senior pool begins one grade higher than the common one.
    const firstQuality = tab === PubTab.Army_Normal ? QUALITY_OF_A : QUALITY_OF_A + 1;
    if (troopBox) gradeText.color = ResConfig.getTxtQulityColor(firstQuality + slot);
  }

  /** Draws a hero or troop type that the player can select as a wish. */
  private drawCandidate(index: number, item: UiOf<'Pub/Com_wish.list_hero_item'>): void {
    const id = this.candidates[index];
    const slot = item.getChild('btn_hero');
    showUnit(slot, this.tab, id);
    slot.setPage('nameShow', true);
    slot.setPage('c_select', this.draft.m_aryWishHero.includes(id));
    slot.setPage('c_style', this.isLocked(id) ? SlotStyle.LOCKED : SlotStyle.PLAIN);
    item.offAll(this);
    item.onSwitch(this, () => this.onClickHeroItem(id));
  }

  // Selecting and sending wishes

  private openTab(grade: Grade | undefined): void {
    if (!grade || grade === this.m_strBoxType) return;
    this.m_strBoxType = grade;
    this.draft.m_selectSSIdx = FIRST_SS_SLOT;
    this.update();
  }

  /** Selects the tab with the candidates for a slot. */
  private selectTabFor(slot: number): void {
    const boxesOfSlot = BOX_OF_SLOT[this.tab]?.[slot] ?? [];
    const tabOfSlot = this.m_aryBoxType.find(({ id }) => boxesOfSlot.includes(id));
    if (tabOfSlot) this.m_strBoxType = tabOfSlot.grade;
  }

  /** First open slot without a wish; -1 for none. */
  private get firstEmptySlot(): number {
    const { m_aryWishHero: wishes } = this.draft;
    return emptySlot(wishes, wishes.length, this.tab, PubLogic.getWishKaku(this.tab));
  }

  private autoSwitchTab(): void {
    if (this.firstEmptySlot >= 0) this.selectTabFor(this.firstEmptySlot);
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
    if (this.tab !== PubTab.God) this.selectTabFor(slot);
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
    if (this.isLocked(id)) return;
    const isPermanentCandidate = PubLogic.isOptionalHero(id);
    const wishedSlot = this.draft.m_aryWishHero.indexOf(id);
    if (isPermanentCandidate && this.mustChoosePermanently) this.choosePermanently(id);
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

  /** Asks whether the hero shall join the player's senior pool. This cannot be undone. */
  private choosePermanently(id: number): void {
    const canBeChosen = PubLogic.isOptionalLock(id);
    if (!canBeChosen) {
      prompt(ALREADY_CHOSEN_TEXT);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(CHOICE_IS_FINAL_TEXT, [heroName(id)]),
      okHandler: Callback.of(null, () => PubLogic.sendOptionalHero(id)),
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
    const result = addWish(this.draft, this.tab, this.m_strBoxType, id);
    if (result !== Added.Done) prompt(result === Added.Closed ? Text.WISH_NOT_OPEN : CAME_TRUE_TEXT);
    else this.update({ opensNextTab: this.m_isAutoTab });
  }

  /**
   * Saves the wishes if all open slots are filled. Otherwise opens the tab for the first empty slot; with
   * `asksForMissing`, a message also asks for a wish.
   */
  private onClickOK({ asksForMissing }: { asksForMissing: boolean }): void {
    const { firstEmptySlot } = this;
    const areAllFilled = firstEmptySlot < 0;
    if (areAllFilled) {
      this.saveAndClose();
      return;
    }
    if (asksForMissing) prompt(this.selectText);
    this.selectTabFor(firstEmptySlot);
    this.update();
  }

  /** Sends changed wishes and closes the window. While the player has a permanent choice to make, it stays open. */
  private saveAndClose(): void {
    const { isChanged } = this;
    if (isChanged) this.sendWishes();
    if (this.mustChoosePermanently) {
      prompt(TemplateReader.getLanguageById(CHOICE_WAITS_TEXT, [this.choicesLeft]));
      this.openTab(PubWish.BOX_TYPE_SSS);
      return;
    }
    // `wishesSaved` closes the window when the server has saved a change.
    if (!isChanged) this.closeInterface();
  }

  private sendWishes(): void {
    const { m_aryWishHero, states } = this.draft;
    const wishes = m_aryWishHero.map((id, slot) => ({ id, state: states[slot] }));
    PubLogic.sendWishReq(this.tab, wishText(wishes));
  }

  /** Whether the wishes differ from those on the server. */
  private get isChanged(): boolean {
    const savedWishes = PubLogic.inst.getWishHero(this.tab);
    return this.draft.m_aryWishHero.some((id, slot) => id !== savedWishes[slot]);
  }

  /**
   * Called when the server has saved wishes. Closes the window only if it still shows the saved wishes, because the
   * player may have changed them or opened another pool since the request.
   */
  private wishesSaved({ type }: Reply<'ProtoHero_HeroSetWishReq'>): void {
    if (type === POOL_KINDS[this.tab] && !this.isChanged && !this.mustChoosePermanently) this.closeInterface();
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
    const candidates = PubLogic.getWishKaku(this.tab) ?? new Map<number, number[]>();
    const couldChange = applyLineUp(this.draft, heroesOfS, higherHeroes, candidates);
    this.update();
    if (!couldChange) prompt(NOTHING_CHANGES_TEXT);
    this.onClickOK({ asksForMissing: false });
  }

  /** Updates the candidates after a permanent choice. The first hero chosen also becomes the wish in the SSS slot. */
  private eventPubOptionalHeroUpdate(): void {
    if (this.tab !== PubTab.Senior) return;
    this.readBoxes();
    const { m_aryOptionalHero: chosenHeroes } = PubLogic.inst.m_data;
    const { m_aryWishHero: wishes, states } = this.draft;
    const canChangeSssWish = wishes.length > SSS_SLOT && !states[SSS_SLOT];
    if (chosenHeroes.length === 1 && canChangeSssWish) wishes[SSS_SLOT] = chosenHeroes[0];
    this.update();
  }
}

/** Sorts heroes by their ids, with the locked ones at the end. */
function lockedLast(heroes: readonly number[]): number[] {
  const lockRank = (hero: number) => Number(PubLogic.isOptionalLock(hero));
  return [...heroes].sort((a, b) => lockRank(a) - lockRank(b) || a - b);
}
