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
import { BOX_OF_SLOT, Choice, emptySlot, isTroopPool, POOL_KINDS, wishText } from './poolRules';
import { PubLogic } from './PubLogic';
import type { PubWishParam } from './PubParams';
import { PubTab } from './PubTab';
import { Added, addWish, applyLineUp, type Box, BOXES, type Draft, type Grade, SSS_SLOT } from './wishRules';
import { showUnit, showWishSlot } from './wishSlots';
import { MessageBoxKind } from '../core/MessageBoxKind';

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
const SSS_BOX = 3;
const FOR_WISHES = 1;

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
  private m_aryBoxType: Box[] = [];
  private boxes = new Map<number, number[]>();
  private m_strBoxType: Grade = 's';
  /** Grade whose candidates were listed last. The list scrolls to the top when the grade changes. */
  private listedGrade: Grade = 's';
  private draft: Draft = { m_aryWishHero: [], states: [], m_selectSSIdx: 1 };
  private m_isAutoTab = false;

  constructor() {
    super('Pub/Com_wish');
    const { view } = this;
    view.getChild('Btn_Cancel').onClick(this, this.closeInterface);
    view.getChild('Btn_Confirm').onClick(this, () => this.onClickOK(true));
    view.getChild('btn_nice').onClick(this, this.onClickNice);
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.drawTab);
    tabs.on('clickitem', this, () => this.choose(this.m_aryBoxType[tabs.selectedIndex]?.grade));
    view.getChild('list_wish').setRenderer(this, this.drawSlot);
    const list = view.getChild('list_hero');
    list.setVirtual();
    list.setRenderer(this, this.drawCandidate);
  }

  private get tab(): PubTab {
    return this.m_param.tab;
  }

  private get candidates(): number[] {
    return this.boxes.get(this.m_aryBoxType.find(({ grade }) => grade === this.m_strBoxType)?.id ?? -1) ?? [];
  }

  override onDisplay(record: PubWishParam): boolean {
    super.onDisplay(record);
    this.m_param = record;
    const { view, tab } = this;
    view.setPage('c_army', isTroopPool(tab));
    view.setPage('c_type', tab === PubTab.God);
    this.m_isAutoTab = !GameLocalStorage.getJSON(SysGameConfig.GAME_STORAGE_FIRST_WISH)?.[tab];
    this.readBoxes();
    this.m_aryBoxType = (BOXES[tab] ?? []).filter(({ id, always }) => always || this.boxes.get(id)?.length);
    const asked = record.strBoxType as Grade;
    this.m_strBoxType = this.m_aryBoxType.some(({ grade }) => grade === asked)
      ? asked
      : (this.m_aryBoxType[0]?.grade ?? 's');
    this.draft = {
      m_aryWishHero: PubLogic.inst.getWishHero(tab),
      states: PubLogic.inst.getWishHeroStates(tab),
      m_selectSSIdx: 1,
    };
    this.update();
    GameEventManager.on(GameEventType.PUB_OPTIONAL_HERO_UPDATE, this, this.eventPubOptionalHeroUpdate);
    GameEventManager.onMsg(Proto.API.ProtoHero_HeroSetWishReq, this, this.wishesSaved);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (!this.m_param.isShowLineup) return;
    this.m_param.isShowLineup = false;
    this.onClickNice();
  }

  override onHide(): void {
    super.onHide();
    if (this.m_isAutoTab)
      GameLocalStorage.setJSON(SysGameConfig.GAME_STORAGE_FIRST_WISH, {
        ...GameLocalStorage.getJSON<Record<string, boolean>>(SysGameConfig.GAME_STORAGE_FIRST_WISH),
        [this.tab]: true,
      });
  }

  /**
   * Reads the candidates for wishes, by box (a box holds the candidates of one grade). While the player has a permanent
   * choice to make, heroes that he has already chosen are left out.
   */
  private readBoxes(): void {
    const boxes =
      PubLogic.getWishKaku(this.tab, this.hasChoice ? Choice.Left : Choice.All) ?? new Map<number, number[]>();
    if (this.tab === PubTab.Senior) {
      boxes.set(
        SSS_BOX,
        [...(boxes.get(SSS_BOX) ?? [])].sort(
          (a, b) => Number(PubLogic.isOptionalLock(a)) - Number(PubLogic.isOptionalLock(b)) || a - b,
        ),
      );
    }
    this.boxes = boxes;
  }

  /** Number of heroes that the player can still choose permanently for the senior pool. */
  private get choicesLeft(): number {
    return this.tab === PubTab.Senior ? PubLogic.getOptionalValue() - PubLogic.inst.m_data.m_aryOptionalHero.length : 0;
  }

  private get hasChoice(): boolean {
    return this.choicesLeft > 0;
  }

  // Drawing the tabs, slots and candidates

  private update(goOn = false): void {
    const { view, tab } = this;
    if (goOn) this.autoSwitchTab();
    const tabs = view.getChild('lst_tab');
    tabs.numItems = this.m_aryBoxType.length;
    tabs.selectedIndex = this.m_aryBoxType.findIndex(({ grade }) => grade === this.m_strBoxType);
    view.getChild('list_wish').numItems = PubLogic.inst.getWishHeroNumber(tab);
    const list = view.getChild('list_hero');
    list.numItems = this.candidates.length;
    if (this.listedGrade !== this.m_strBoxType) list.scrollPane?.scrollTop();
    this.listedGrade = this.m_strBoxType;
    view.setPage('c_title', this.candidates.length ? 0 : 1);
    const { m_aryOptionalHero: chosen, m_aryOptionalLv: levels } = PubLogic.inst.m_data;
    const ended = tab !== PubTab.Senior || chosen.length >= levels.length;
    view.getChild('text_sss').text = ended
      ? ''
      : this.hasChoice
        ? TemplateReader.getLanguageById(CHOICE_WAITS_TEXT, [this.choicesLeft])
        : TemplateReader.getLanguageById(NEXT_CHOICE_TEXT, [levels[chosen.length]]);
  }

  private drawTab(index: number, item: UiButton): void {
    const { grade } = this.m_aryBoxType[index];
    item.title = TemplateReader.getLanguageById((isTroopPool(this.tab) ? TROOP_TABS : HERO_TABS)[grade]!);
  }

  private drawSlot(index: number, item: UiOf<'Pub/Com_wish.list_wish_item'>): void {
    const { tab, draft } = this;
    showWishSlot(item.getChild('btn_hero'), tab, index, draft.m_aryWishHero[index] ?? 0);
    const locked = index >= draft.m_aryWishHero.length;
    const left = PubLogic.getOpenWishPosRecruitNumber(index) - PubLogic.inst.m_data.getRecruitTotalValue(PubTab.Senior);
    item.getChild('text_tips').text = locked ? TemplateReader.getLanguageById(OPENS_IN_TEXT, [left]) : '';
    const label = item.getChild('text_grade');
    const box = isTroopPool(tab) ? BOXES[tab]?.[index] : undefined;
    label.text = box?.grade.toUpperCase() ?? '';
    if (box) label.color = ResConfig.getTxtQulityColor(index + (tab === PubTab.Army_Normal ? 4 : 5));
    item.offAll(this);
    item.onSwitch(this, () => this.onClickWithItem(index));
  }

  private drawCandidate(index: number, item: UiOf<'Pub/Com_wish.list_hero_item'>): void {
    const id = this.candidates[index];
    const slot = item.getChild('btn_hero');
    showUnit(slot, this.tab, id);
    slot.setPage('c_add', 0);
    slot.setPage('nameShow', 1);
    slot.setPage('c_select', this.draft.m_aryWishHero.includes(id));
    const isLocked = this.tab === PubTab.Senior && !this.hasChoice && PubLogic.isOptionalLock(id);
    slot.setPage('c_style', isLocked ? 2 : 0);
    item.offAll(this);
    item.onSwitch(this, () => this.onClickHeroItem(id));
  }

  // Selecting and sending wishes

  private choose(grade: Grade | undefined): void {
    if (!grade || grade === this.m_strBoxType) return;
    this.m_strBoxType = grade;
    this.draft.m_selectSSIdx = 1;
    this.update();
  }

  /** Selects the tab with the candidates for a slot. */
  private showBoxOf(slot: number): void {
    const ids = BOX_OF_SLOT[this.tab]?.[slot] ?? [];
    const box = this.m_aryBoxType.find(({ id }) => ids.includes(id));
    if (box) this.m_strBoxType = box.grade;
  }

  private get empty(): number {
    return emptySlot(
      this.draft.m_aryWishHero,
      this.draft.m_aryWishHero.length,
      this.tab,
      PubLogic.getWishKaku(this.tab),
    );
  }

  private autoSwitchTab(): void {
    if (this.empty >= 0) this.showBoxOf(this.empty);
  }

  private onClickWithItem(slot: number): void {
    const { draft } = this;
    if (slot >= draft.m_aryWishHero.length) return prompt(Text.WISH_NOT_OPEN);
    if (draft.states[slot]) return prompt(CAME_TRUE_TEXT);
    if (this.tab !== PubTab.God) this.showBoxOf(slot);
    if (draft.m_aryWishHero[slot]) draft.m_aryWishHero[slot] = 0;
    else prompt(isTroopPool(this.tab) ? CHOOSE_TROOPS_TEXT : CHOOSE_HERO_TEXT);
    this.update();
  }

  private onClickHeroItem(id: number): void {
    const { draft, tab } = this;
    const name = heroName(id);
    if (PubLogic.isOptionalHero(id) && this.hasChoice) {
      if (!PubLogic.isOptionalLock(id)) prompt(ALREADY_CHOSEN_TEXT);
      else {
        openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
          content: TemplateReader.getLanguageById(CHOICE_IS_FINAL_TEXT, [name]),
          okHandler: Callback.of(null, () => PubLogic.sendOptionalHero(id)),
        });
      }
      return;
    }
    if (tab === PubTab.Senior && PubLogic.isOptionalLock(id)) return;
    const slot = draft.m_aryWishHero.indexOf(id);
    if (slot >= 0) {
      if (draft.states[slot]) return prompt(CAME_TRUE_TEXT);
      draft.m_aryWishHero[slot] = 0;
      draft.m_selectSSIdx = slot;
      this.update();
      return;
    }
    const star = isTroopPool(tab) ? 0 : (HeroData.getHeroById(id)?.star ?? 0);
    if (star < SysGameConfig.HERO_MAX_STAR_LEVEL) {
      this.onAddHero(id);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.PUB_WISH_MAX_STAR_CLICK,
      content: TemplateReader.getLanguageById(ALL_STARS_TEXT, [name]),
      okHandler: Callback.of(this, this.onAddHero, [id]),
    });
  }

  private onAddHero(id: number): void {
    const added = addWish(this.draft, this.tab, this.m_strBoxType, id);
    if (added !== Added.Done) prompt(added === Added.Closed ? Text.WISH_NOT_OPEN : CAME_TRUE_TEXT);
    else this.update(this.m_isAutoTab);
  }

  private onClickOK(prompts: boolean): void {
    const { draft, tab, empty, isChanged } = this;
    if (empty >= 0) {
      if (prompts) prompt(isTroopPool(tab) ? CHOOSE_TROOPS_TEXT : CHOOSE_HERO_TEXT);
      this.showBoxOf(empty);
      this.update();
      return;
    }
    if (isChanged)
      PubLogic.sendWishReq(tab, wishText(draft.m_aryWishHero.map((id, slot) => ({ id, state: draft.states[slot] }))));
    if (this.hasChoice) {
      prompt(TemplateReader.getLanguageById(CHOICE_WAITS_TEXT, [this.choicesLeft]));
      this.choose(PubWish.BOX_TYPE_SSS);
    } else if (!isChanged) this.closeInterface();
  }

  /** Whether the wishes differ from those on the server. */
  private get isChanged(): boolean {
    const kept = PubLogic.inst.getWishHero(this.tab);
    return this.draft.m_aryWishHero.some((id, slot) => id !== kept[slot]);
  }

  /**
   * Called when the server has saved wishes. Closes the window only if it still shows the saved wishes, because the
   * player may have changed them or opened another pool since the request.
   */
  private wishesSaved({ type }: Reply<'ProtoHero_HeroSetWishReq'>): void {
    if (type === POOL_KINDS[this.tab] && !this.isChanged && !this.hasChoice) this.closeInterface();
  }

  // Wishes from a recommended line-up

  private onClickNice(): void {
    openPanel(PanelManageIdx.HERO_TEAM_LINE_UP, {
      type: FOR_WISHES,
      handler: Callback.of(this, this.onClickNiceCallback),
    });
  }

  private onClickNiceCallback(lower: number[], higher: number[]): void {
    prompt(APPLIED_TEXT);
    const changed = applyLineUp(
      this.draft,
      lower,
      higher,
      PubLogic.getWishKaku(this.tab) ?? new Map<number, number[]>(),
    );
    this.update();
    if (!changed) prompt(NOTHING_CHANGES_TEXT);
    this.onClickOK(false);
  }

  /** Updates the candidates after a permanent choice. The first hero chosen also becomes the wish in the SSS slot. */
  private eventPubOptionalHeroUpdate(): void {
    if (this.tab !== PubTab.Senior) return;
    this.readBoxes();
    const { m_aryOptionalHero: chosen } = PubLogic.inst.m_data;
    const { draft } = this;
    if (chosen.length === 1 && draft.m_aryWishHero.length > SSS_SLOT && !draft.states[SSS_SLOT])
      draft.m_aryWishHero[SSS_SLOT] = chosen[0];
    this.update();
  }
}
